// Moves through something that lasts: plays, pauses, seeks, and tells windows where it comes to.
// What there is, and how it sounds, is up to the kind of device.
#pragma once
#include "platform/media/devices/mediadevice.h"
#include "platform/media/devices/positionwatch.h"
#include "platform/media/sound/mediatime.h"
#include "platform/media/sound/soundoutput.h"
#include "platform/media/sound/soundrun.h"

class Player : public MediaDevice
{
protected:
    using MediaDevice::MediaDevice;

    // Places are numbers of the device's own; times are in 1/3000 s.
    struct Stretch
    {
        size_t from, to;
    };
    virtual size_t length() const = 0;
    virtual uint32_t timeAt(size_t place) const = 0;
    virtual size_t placeAt(uint32_t time) const = 0; // so that timeAt answers the same time
    virtual uint32_t encode(uint32_t time) const { return encodeTime(timeFormat, time); }
    virtual uint32_t decode(uint32_t word) const { return decodeTime(timeFormat, word); }

    // What is not the same for all. Questions and settings come here first, too.
    virtual uint32_t performOwn(MediaRequest& request) = 0;
    // What a run does to play what there is now.
    virtual SoundRun::Work preparePlaying() = 0;
    virtual bool playsBackwards() const { return false; } // to an earlier place
    virtual MediaMode modeOfRun() const { return MODE_PLAYING; }
    virtual uint32_t step(const MediaRequest& request); // by the units of the time format
    virtual void keep(size_t) {} // what a run has done from the position to here

    uint32_t perform(MediaRequest& request) override;
    void stop() override { halt(END_ABORTED); }
    void interrupt() override;
    void goOn() override;
    uint32_t play(MediaRequest& request);
    void begin(const Stretch& stretch, SoundRun::Work newWork, MediaRequest& request);
    void halt(MediaEnd end);
    uint32_t answerStatus(const MediaRequest& request) const;
    uint32_t set(const MediaRequest& request);
    MediaMode mode() const;
    size_t currentPlace() const { return run ? run->position() : position; }
    // From where the device is, unless the request says otherwise.
    bool findStretch(const MediaRequest& request, size_t endIfNone, Stretch& stretch) const;

    // On the thread of a run.
    void pass(SoundRun& run, size_t next) const;
    void passBack(SoundRun& run, size_t next) const;
    void passEnd(SoundRun& run, SoundOutput& output) const;
    void fail(MediaError error) { failure = error; } // what is told when the run has ended
    // For devices whose places are times. The function makes the samples from a frame on.
    using MakeSamples = std::function<int16_t*(size_t first, size_t frames)>;
    void playTimes(SoundRun& run, SoundOutput& output, const SoundFormat& format, size_t& written,
                   size_t end, const MakeSamples& makeSamples) const;

    size_t position = 0; // when nothing goes on
    size_t goal = 0;     // of what goes on or is paused
    std::unique_ptr<SoundRun> run;
    MediaTimeFormat timeFormat = TIME_MEDIA;
    Volume volume;

private:
    uint32_t seek(const MediaRequest& request);
    void pause();
    void go();
    void settle();
    uint32_t setCuePoint(const MediaRequest& request);
    uint32_t setPositionMessages(const MediaRequest& request);

    SoundRun::Work work;
    bool isPaused = false, isInterrupted = false;
    std::shared_ptr<CommandEnd> pending;
    MediaError failure = MEDIA_OK; // of the run
    mutable PositionWatch watch;
};
