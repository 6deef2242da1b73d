// Which of several programs can use a device.
#include "immcdda.hpp"
#include "immcdxa.hpp"
#include "immdvhdr.hpp"
#include "tests/multimedia/disc.h"
#include <cstdio>
#include <thread>
#include <unistd.h>

struct Listener : IMMDeviceHandler
{
    explicit Listener(IMMDevice& device) : device(device) { handleEventsFor(&device); }
    ~Listener() override { stopHandlingEventsFor(&device); }

    Boolean passDevice(IMMPassDeviceEvent& event) override
    {
        heard += event.isGainingUse() ? "+" : "-";
        // False lets the event go on to the device, so that isAcquired follows the text heard.
        return false;
    }
    void waitFor(const char* expected) const
    {
        QueueMessage message;
        // The text has to match exactly: once it is "-+", a wait for "-" finds no match. WinGetMsg
        // sleeps until a message comes and gives 0 on WM_QUIT, which ends the wait early.
        while (heard != expected && WinGetMsg(0, &message, 0, 0, 0))
            WinDispatchMsg(0, &message);
    }
    IMMDevice& device;
    IString heard;
};

TEST("a drive has one user at a time, and what he plays pauses when another takes it")
{
    const TestDisc disc;
    disc.addTrack("a", 2000);
    IMMAudioCD first;
    Listener firstListener(first);
    first.play();
    IMMCDXA second;
    Listener secondListener(second);
    firstListener.waitFor("-");
    CHECK(!first.isAcquired() && second.isAcquired());

    second.release();
    firstListener.waitFor("-+");
    secondListener.waitFor("-");
    CHECK(first.isAcquired() && first.mode() == IMMDevice::playing);
    // The request stands while first keeps the drive and is met once first releases it.
    second.acquire(IMMDevice::anyUse, true);
    CHECK(first.isAcquired() && !second.isAcquired());
    first.lockDoor().release();
    secondListener.waitFor("-+");
    // The lock on the door outlasts the release, and second may undo what first locked.
    CHECK_THROWS(IAccessError, second.openDoor());
    CHECK(!second.unlockDoor().openDoor().isMediaPresent());
    CHECK(!first.isMediaPresent() && first.isAcquired()); // any command takes the drive
}

// There until the other program has heard that it lost the drive.
static std::string mark() { return getenv("XDG_RUNTIME_DIR") + std::string("/mark"); }

CHILD(takesDrive)
{
    CHECK(testScreenOpen(800, 600));
    IMMCDXA drive;
    const bool hasUse = drive.isAcquired();
    try {
        IMMWaveAudio sound;
    } catch (const IAccessError& error) {
        puts(error.text());
    }
    // _exit neither flushes the output nor runs destructors, so the text has to be written here
    // and the drive is left unreleased.
    fflush(stdout);
    while (std::filesystem::exists(mark()))
        usleep(1000);
    _exit(hasUse ? 7 : 1); // as if it crashed
}

CHILD(holdsDevices)
{
    CHECK(testScreenOpen(800, 600));
    IMMAudioCD drive;
    Listener listener(drive);
    const IMMWaveAudio sound(true, 0, false);
    // The mark exists before the other program starts, or that one could end before the loss is
    // heard.
    std::filesystem::create_directory(mark());
    // check::run waits for the other program, so it gets a thread of its own; this one must
    // dispatch messages to hear that the drive is lost and comes back.
    std::thread other([] {
        const check::Ending ending = check::run(takesDrive);
        printf("%d %s", ending.exitCode, ending.output);
    });
    listener.waitFor("-");
    std::filesystem::remove(mark());
    listener.waitFor("-+");
    other.join();
    return drive.isAcquired() ? 0 : 1;
}

TEST("programs take devices from each other, and one that dies gives them up")
{
    const TestDisc disc;
    disc.addTrack("a", 2);
    // Other tests shall find their sound devices free.
    const std::string ownUses = std::string("XDG_RUNTIME_DIR=") + getenv("ORVIK_DISC");
    const char* const variables[] = {ownUses.c_str(), nullptr};
    const check::Ending ending = check::run(holdsDevices, "", variables);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.output,
                "7 sendCommand:Another program keeps the media device to itself.\n");
}
