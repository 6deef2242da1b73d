// Plays written music on instruments of its own.
#pragma once
#include "platform/media/devices/midifile.h"
#include "platform/media/devices/player.h"

// Keeps the song shared and constant, so that a run can read it on its own thread without a lock.
class Sequencer : public Player
{
public:
    using Player::Player;
    // Has to happen here: the run calls playOn() and the virtual functions of this class, which
    // are gone once Player's destructor begins.
    ~Sequencer() override { halt(END_ABORTED); }

private:
    // Places are times.
    size_t length() const override { return song->length; }
    uint32_t timeAt(size_t place) const override { return static_cast<uint32_t>(place); }
    size_t placeAt(uint32_t time) const override { return time; }

    uint32_t performOwn(MediaRequest& request) override;
    uint32_t load(const MediaRequest& request);
    SoundRun::Work preparePlaying() override;
    void playOn(SoundRun& run, const Song& what) const;
    uint32_t answerCapability(const MediaRequest& request) const;

    // Starts as an empty song of length 0, so length() works before anything is loaded.
    std::shared_ptr<const Song> song = std::make_shared<const Song>();
    std::string fileName;
};
