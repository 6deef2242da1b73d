// Plays audio discs. ORVIK_DISC names the folder or cue sheet that serves as the disc; it may
// change at any time.
#pragma once
#include "platform/media/devices/disc.h"
#include "platform/media/devices/player.h"

class DiscDrive : public Player
{
public:
    DiscDrive(uint16_t number, WindowHandle user, MediaDeviceType type)
        : Player(number, user), type(type)
    {}
    // Halted here and not only in the base class, because the thread of the run calls playOn of
    // this object, which must still be whole.
    ~DiscDrive() override { halt(END_ABORTED); }

    static bool isThere();
    static std::string place();

private:
    // Places are times.
    size_t length() const override { return disc->length(); }
    uint32_t timeAt(size_t place) const override { return static_cast<uint32_t>(place); }
    size_t placeAt(uint32_t time) const override { return time; }
    uint32_t encode(uint32_t time) const override;
    uint32_t decode(uint32_t word) const override;

    uint32_t perform(MediaRequest& request) override;
    uint32_t performOwn(MediaRequest& request) override;
    void lookForDisc();
    // An empty disc stands for none, so the pointer is never null and length() is 0 without a
    // disc.
    bool hasDisc() const { return !disc->tracks.empty(); }
    SoundRun::Work preparePlaying() override;
    // Gets the disc as a parameter and not from the member, which may be replaced by another while
    // the run goes on.
    void playOn(SoundRun& run, const Disc& what) const;
    void playTrack(SoundRun& run, SoundOutput& output, const Disc::Track& track,
                   size_t& written) const;
    uint32_t inform(const MediaRequest& request) const;
    uint32_t answerCapability(const MediaRequest& request) const;
    uint32_t answerDiscStatus(const MediaRequest& request) const;
    uint32_t answerTable(const MediaRequest& request) const;
    uint32_t setDrive(const MediaRequest& request);

    const MediaDeviceType type;
    // Empty until the first request looks for a disc.
    std::shared_ptr<const Disc> disc = std::make_shared<const Disc>();
    // Counts the changes of disc; it is given out only while there is one.
    uint32_t discNumber = 0;
};
