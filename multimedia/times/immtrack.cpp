/*
 * Ties a time within a track to the absolute time on the disc. The packed value holds the track
 * and the offset in it, while the inherited media time counts from the start of the disc. The
 * constructor looks up the track's limits in the contents and adds its start; later moves go
 * through moveTo(), which checks those limits and packs the offset again.
 */
#include "immtrack.hpp"
#include "immcdcon.hpp"
#include "platform/media/sound/mediatime.h"

IMMTrackMinSecFrameTime::IMMTrackMinSecFrameTime(const IMMAudioCDContents& contents,
                                                 unsigned long packed)
    : packed(static_cast<std::uint32_t>(packed))
{
    // The shift removes the track byte and leaves minutes, seconds and frames for unpackDiscTime.
    IMMTime time(unpackDiscTime(this->packed >> 8));
    if (track() != 0 && track() <= contents.numberOfTracks()) {
        start = contents.timeAt(track(), true);
        end = contents.timeAt(track(), false);
        // With a track that starts at 180000 units, an offset of 30 seconds (90000) gives 270000.
        time = time + start;
    }
    setMediaTime(time.mediaTime());
    // Compares plain counts, since operator<= would raise if end was never set. The flag must be
    // set here because the base starts out invalid.
    setValid(time.mediaTime() <= end.mediaTime());
}

// The fields are not masked, so each must fit in a byte. Track 2 at 0:30 packs to 0x1E0002.
IMMTrackMinSecFrameTime::IMMTrackMinSecFrameTime(const IMMAudioCDContents& contents,
                                                 unsigned long track, unsigned long minutes,
                                                 unsigned long seconds, unsigned long frames)
    : IMMTrackMinSecFrameTime(contents, track | minutes << 8 | seconds << 16 | frames << 24)
{}

unsigned long IMMTrackMinSecFrameTime::track() const { return fieldOf(packed, 0); }
unsigned long IMMTrackMinSecFrameTime::minutes() const { return fieldOf(packed, 1); }
unsigned long IMMTrackMinSecFrameTime::seconds() const { return fieldOf(packed, 2); }
unsigned long IMMTrackMinSecFrameTime::frames() const { return fieldOf(packed, 3); }

IString IMMTrackMinSecFrameTime::asString() const
{
    return IString(track()) + " " + IString(minutes()) + ":" +
           IString(seconds()).rightJustify(2, '0') + "." + IString(frames()).rightJustify(3, '0');
}

void IMMTrackMinSecFrameTime::moveTo(unsigned long newTime)
{
    setMediaTime(newTime);
    // A subtraction that goes below 0 has wrapped to a large count. Outside the track the packed
    // fields keep their former values.
    if (mediaTime() > end.mediaTime() || mediaTime() < start.mediaTime())
        return setValid(false);
    // Keeps the track byte and puts the new offset above it.
    packed = fieldOf(packed, 0) | packDiscTime(mediaTime() - start.mediaTime()) << 8;
}

IMMTrackMinSecFrameTime& IMMTrackMinSecFrameTime::operator+=(const IMMTime& time)
{
    // Unlike the base operator, this does not raise for an invalid time. It is not virtual:
    // through an IMMTime reference the base version runs and leaves the packed fields alone.
    moveTo(mediaTime() + time.mediaTime());
    return *this;
}
IMMTrackMinSecFrameTime& IMMTrackMinSecFrameTime::operator-=(const IMMTime& time)
{
    moveTo(mediaTime() - time.mediaTime());
    return *this;
}
IMMTrackMinSecFrameTime IMMTrackMinSecFrameTime::operator+(const IMMTime& time) const
{
    return IMMTrackMinSecFrameTime(*this) += time;
}
IMMTrackMinSecFrameTime IMMTrackMinSecFrameTime::operator-(const IMMTime& time) const
{
    return IMMTrackMinSecFrameTime(*this) -= time;
}
