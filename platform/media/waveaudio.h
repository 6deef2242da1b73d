// Plays, records and edits one sound, which comes from a file and goes there.
#pragma once
#include "platform/media/player.h"
#include <string>

class WaveAudio : public Player
{
public:
    using Player::Player;
    ~WaveAudio() override { halt(END_ABORTED); }

private:
    // Places are offsets in bytes, always between two frames.
    size_t length() const override;
    uint32_t timeAt(size_t place) const override;
    size_t placeAt(uint32_t time) const override;

    uint32_t performOwn(MediaRequest& request) override;
    MediaMode modeOfRun() const override
    {
        return kind == Kind::playing ? MODE_PLAYING : MODE_RECORDING;
    }
    void keep(size_t end) override;
    uint32_t play(MediaRequest& request);
    uint32_t record(MediaRequest& request);
    void playOn(SoundRun& run, const Recording& what) const;
    void recordOn(SoundRun& run, const SoundFormat& what, std::vector<char>& taken) const;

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

    Recording recording;
    std::vector<Recording> undone, done;
    enum class Kind { playing, overwriting, inserting };
    Kind kind = Kind::playing; // of what goes on or is paused
    std::vector<char> taken;   // by the recording that goes on

    std::string fileName;
    bool isReadOnly = false;
    std::atomic<bool> isConnected = true;
};
