// What all kinds of media device have in common: who uses them, and how their commands end.
#pragma once
#include "platform/kernel/devicelines.h"
#include "platform/media/mediaservices.h"
#include "platform/media/sound/soundrun.h"
#include "platform/media/sound/volume.h"
#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <vector>

// The end of a command, which its window hears of or its caller waits for.
class CommandEnd
{
public:
    CommandEnd(uint16_t device, uint16_t command, CallType call, WindowHandle window,
               uint16_t userWord);

    void reach(uint32_t end); // MediaEnd or MediaError
    // Answers a MediaError.
    uint32_t wait() const;

private:
    const WindowHandle listener; // 0: nobody listens
    const MessageWord userWord, commandWord;
    static constexpr uint32_t notYet = UINT32_MAX;
    std::atomic<uint32_t> reached = notYet;
};

struct MediaRequest
{
    uint16_t command;
    uint32_t flags;
    MediaBlock* block;
    uint16_t userWord;
    std::shared_ptr<CommandEnd> end; // a command that goes on takes it
    // What a command leaves to be done because it takes long: beside the caller, unless that waits.
    // Answers a MediaError.
    std::function<uint32_t()> rest = {};

    bool has(uint32_t flag) const { return flags & flag; }
    template <class Block>
    Block& as() const
    {
        return *static_cast<Block*>(block);
    }
};

class MediaDevice
{
public:
    MediaDevice(uint16_t number, WindowHandle user) : number(number), users{user} {}
    virtual ~MediaDevice() = default;

    // Answers a MediaError.
    uint32_t obey(MediaRequest request);
    void close();
    void finishFile(); // that is read or written beside the program

    // The line in which the device's users stand; 0 for a device that nobody else has.
    void startUse(uint64_t newLine);
    // Whether the device can be used now. Who has opened or acquired it hears when that has
    // changed.
    bool settleUse();
    uint32_t changeUse(DeviceWish wish, WindowHandle window);

protected:
    virtual uint32_t perform(MediaRequest& request) = 0;
    // After a command, when the next one may come: what makes the program's code run.
    virtual void finish() {}
    virtual void stop() = 0;
    // What goes on pauses while the device can't be used.
    virtual void interrupt() {}
    virtual void goOn() {}
    // What most devices do alike.
    static uint32_t answerText(const MediaRequest& request, const std::string& utf8);
    using Numbers = std::span<const uint32_t>;
    static uint32_t answerAbility(const MediaRequest& request, MediaDeviceType type,
                                  Numbers commands, Numbers abilities);
    // The error for a command that the device doesn't have.
    static uint32_t refuse(const MediaRequest& request);
    static void setSound(const MediaRequest& request, Volume& volume);
    bool isInUse() const { return hasUse; }

    uint64_t line = 0;

private:
    bool lookForUse();
    bool isBusy() const { return beside && !beside->hasEnded(); }
    bool answerWhileBusy(const MediaRequest& request) const;
    void tellUsers(MediaUse use) const;

    const uint16_t number;
    std::vector<WindowHandle> users;
    bool hasUse = false, isClosed = false;
    std::mutex lock;                  // one command after the other
    std::unique_ptr<SoundRun> beside; // does the rest of the latest command
};
