// Plays, records and edits one sound, which comes from a file and goes there.
#pragma once
#include "platform/media/mediadevice.h"
#include "platform/media/mediatime.h"
#include "platform/media/positionwatch.h"
#include "platform/media/sound.h"
#include "platform/media/soundrun.h"
#include "platform/media/volume.h"
#include <string>

class WaveAudio : public MediaDevice
{
public:
    using MediaDevice::MediaDevice;
    ~WaveAudio() override { halt(END_ABORTED); }

private:
    // Places in the sound are offsets in bytes, always between two frames.
    struct Stretch
    {
        size_t from, to;
    };
    enum class Kind { playing, overwriting, inserting };

    uint32_t perform(MediaRequest& request) override;
    void stop() override { halt(END_ABORTED); }

    // Moving.
    uint32_t play(MediaRequest& request);
    uint32_t record(MediaRequest& request);
    uint32_t seek(const MediaRequest& request);
    uint32_t step(const MediaRequest& request);
    uint32_t pause();
    uint32_t resume();
    void go();
    void playOn(SoundRun& run, const Recording& what) const;
    void recordOn(SoundRun& run, const SoundFormat& what, std::vector<char>& taken) const;
    void pass(SoundRun& run, size_t next) const;
    void settle();
    void halt(MediaEnd end);

    // The sound.
    uint32_t load(const MediaRequest& request);
    uint32_t save(const MediaRequest& request);
    uint32_t erase(const MediaRequest& request);
    uint32_t copy(const MediaRequest& request);
    uint32_t handOut(const MediaRequest& request, const Stretch& stretch) const;
    uint32_t paste(const MediaRequest& request);
    uint32_t goBack(std::vector<Recording>& from, std::vector<Recording>& to, MediaError ifEmpty);
    void remember();
    void replace(const Stretch& stretch, const Sound& other);

    // Questions and settings.
    uint32_t inform(const MediaRequest& request) const;
    uint32_t answerCapability(const MediaRequest& request) const;
    uint32_t answerStatus(const MediaRequest& request) const;
    uint32_t answerConnector(const MediaRequest& request);
    uint32_t set(const MediaRequest& request);
    uint32_t setFormat(const MediaRequest& request);
    uint32_t setCuePoint(const MediaRequest& request);
    uint32_t setPositionMessages(const MediaRequest& request);
    MediaMode mode() const;
    size_t length() const;

    uint32_t timeAt(size_t place) const;
    size_t placeOf(uint32_t word) const;
    bool findStretch(const MediaRequest& request, size_t endIfNone, Stretch& stretch) const;

    Recording recording;
    size_t position = 0; // when nothing goes on
    std::vector<Recording> undone, done;

    Kind kind = Kind::playing; // of what goes on or is paused, and where it will end
    size_t goal = 0;
    bool isPaused = false;
    std::unique_ptr<SoundRun> run;
    std::shared_ptr<CommandEnd> pending;
    std::vector<char> taken; // by the recording that goes on

    std::string fileName;
    bool isReadOnly = false;
    MediaTimeFormat timeFormat = TIME_MEDIA;
    Volume volume;
    mutable PositionWatch watch;
    std::atomic<bool> isConnected = true;
};
