// A time on an audio disc that is told from the start of its track. It is valid within the track.
//
//   #include <immcdda.hpp>
//   IMMAudioCD player;
//   player.seek(IMMTrackMinSecFrameTime(player.program(), 2, 0, 30, 0)); // 30 s into track 2
#pragma once
#include "immtime.hpp"

class IMMAudioCDContents;

class IMMTrackMinSecFrameTime : public IMMTime
{
public:
    // The fields of the packed value, from the lowest byte: track, minutes, seconds, frames.
    IMMTrackMinSecFrameTime(const IMMAudioCDContents& contents, unsigned long packed);
    IMMTrackMinSecFrameTime(const IMMAudioCDContents& contents, unsigned long track,
                            unsigned long minutes, unsigned long seconds, unsigned long frames);

    IString asString() const override;
    unsigned long minutes() const override;
    unsigned long seconds() const override;
    unsigned long commandValue() const override { return packed; }
    virtual unsigned long frames() const;
    virtual unsigned long track() const;

    // Leaving the track makes the time invalid.
    IMMTrackMinSecFrameTime& operator+=(const IMMTime& time);
    IMMTrackMinSecFrameTime& operator-=(const IMMTime& time);
    IMMTrackMinSecFrameTime operator+(const IMMTime& time) const;
    IMMTrackMinSecFrameTime operator-(const IMMTime& time) const;

private:
    void moveTo(unsigned long newTime);

    IMMTime start, end; // of the track
    std::uint32_t packed;
};
