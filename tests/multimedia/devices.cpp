/*
 * Checks how a device object is opened, loaded, closed, given up and questioned, and what it tells
 * meanwhile. A command's end and the gain of use reach the object as messages, so a device whose
 * open command has succeeded isn't open until a loop has run, be it testRun or the one inside
 * openOnThread. Several tests post a message before such a call, so that a handler runs in the
 * middle of it and may start its own loop or delete the device.
 */
#include "check.h"
#include "immamix.hpp"
#include "immdev.hpp"
#include "immdvhdr.hpp"
#include "immowin.hpp"
#include "immwave.hpp"
#include "iobservr.hpp"
#include "platform/media/mediaservices.h"
#include "tests/window/testwindow.h"
#include <malloc.h>
#include <memory>
#include <thread>

// Writes down what a device tells: the notification and, for commands, their number.
class Listener : public IObserver
{
public:
    // The device is kept by reference and used again by the destructor, so it has to be declared
    // before its listener and outlive it.
    explicit Listener(IMMDevice& device) : device(device)
    {
        device.enableNotification().addObserver(*this);
    }
    ~Listener() override { device.removeObserver(*this); }
    IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
    {
        const IString id = event.id();
        // Positions in an IString count from 1. In X::passDevice the colons begin at 2, and 2 + 2
        // = 4 is where passDevice begins.
        heard += id.subString(id.indexOf("::") + 2);
        if (event.id() == IMMDevice::commandNotifyId) {
            const auto* end = reinterpret_cast<const IMMNotifyEvent*>(event.eventData().word());
            heard += IString(static_cast<int>(end->command()));
            if (end->notificationType() != IMMNotifyEvent::successful)
                heard += "!" + IString(end->errorId());
        }
        heard += " ";
        return *this;
    }
    IString heard;

private:
    IMMDevice& device;
};

static bool prepare() { return testScreenOpen(800, 600); }

TEST("a device is open once its thread has heard that it can be used")
{
    CHECK(prepare());
    IMMDevice one("WAVEAUDIO"), other("WAVEAUDIO");
    Listener listener(one);
    one.open("", true, IMMDevice::wait);
    // The waiting open returns with the command done and a number given, but the message that
    // grants the use is still in the queue.
    CHECK(!one.isOpen() && one.openState() == IMMDevice::opened && one.deviceId() != 0);
    testRun();
    CHECK(one.isOpen());
    CHECK_EQUAL(listener.heard, "commandNotify1 passDevice ");

    // This form runs a loop itself until the device is usable, so no testRun is needed. The number
    // 1 becomes the 01 at the end of the name.
    other.openOnThread(1, true);
    CHECK(other.isOpen() && other.deviceName() == "WAVEAUDIO01");
    CHECK(one.alias().indexOf("IMMDevice") == 1 && one.alias() != other.alias());

    const IString alias = one.alias();
    one.open("nothing", true);
    CHECK(one.alias() == alias && one.deviceName() == "WAVEAUDIO");
    one.close();
    CHECK(!one.isOpen() && one.deviceName() == "" && one.openState() == IMMDevice::closed);
    // A closed object refuses with IInvalidRequest, whereas an object whose device has gone behind
    // its back gets an IAccessError, as the next test shows.
    CHECK_THROWS(IInvalidRequest, one.close());
    CHECK_THROWS(IInvalidRequest, one.mode());
    one.openOnThread("waveaudio", true);
    CHECK(one.isOpen() && one.alias() != alias);

    // Two objects stand for one device from here on, so this one must not close it when it is
    // destroyed.
    one.setCloseOnDestroy(false);
    IMMDevice again(one.deviceId(), one.alias());
    CHECK(again.isOpen() && again.mode() == IMMDevice::stopped);
}

TEST("a device that goes is closed, and a program that has to end meanwhile still ends")
{
    CHECK(prepare());
    unsigned long number = 0;
    {
        IMMDevice device("WAVEAUDIO");
        number = device.open("", true).deviceId();
    }
    IMMDevice gone(number, "gone");
    CHECK_THROWS(IAccessError, gone.mode());
    gone.setCloseOnDestroy(false);

    IMMDevice device("WAVEAUDIO");
    // The quit message is in the queue before openOnThread begins its loop. That loop has to go on
    // until the device is open and still leave the quit for the program, which the false result of
    // testRun below proves.
    WinPostQueueMsg(QUEUE_CURRENT, WM_QUIT, 0, 0);
    CHECK(device.openOnThread("", true).isOpen());
    CHECK(!testRun());
}

TEST("a device is open or loaded whichever loop hears of it")
{
    CHECK(prepare());
    struct : IMMDeviceHandler
    {
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            hasEnded = hasEnded || event.eventId() == MM_COMMAND_ENDED;
            return IMMDeviceHandler::dispatchHandlerEvent(event);
        }
        // As a modal dialog does, and the making of another device.
        Boolean deviceEvent(IMMDeviceEvent& event) override
        {
            // This runs inside the loop of openOnThread or loadOnThread and takes the messages
            // they wait for. When they get control back, they must see from what the device has
            // noted that they are done.
            while (!hasEnded || !event.device()->isOpen())
                testRun();
            return true;
        }
        bool hasEnded = false;
    } dialog;
    IMMWaveAudio device(false);
    dialog.handleEventsFor(&device);
    device.messageWindow()->postEvent(MM_DEVICE_EVENT);
    device.openOnThread("", true);
    CHECK(device.isOpen());
    device.load("new.wav", false, IMMDevice::notify); // whose end isn't that of the next one
    // Still true from the opening; without the reset the nested loop would end at once, since the
    // device is open.
    dialog.hasEnded = false;
    device.messageWindow()->postEvent(MM_DEVICE_EVENT);
    device.loadOnThread("missing.wav", true);
    CHECK_EQUAL(device.lastError(), MEDIA_FILE_NOT_FOUND);
    dialog.stopHandlingEventsFor(&device);
}

TEST("other threads than its own open and load a device, too")
{
    CHECK(prepare());
    IMMWaveAudio device(false);
    // The join blocks the thread that made the device, so it dispatches nothing meanwhile. The
    // calls must come to their end without its loop.
    std::thread([&] {
        CHECK(device.openOnThread("", true).isOpen());
        device.loadOnThread("missing.wav", true);
        CHECK_EQUAL(device.lastError(), MEDIA_FILE_NOT_FOUND);
    }).join();
}

TEST("a device that was opened isn't opened again before it has heard of it")
{
    CHECK(prepare());
    IMMDevice device("WAVEAUDIO");
    const unsigned long id = device.open("", true).deviceId();
    CHECK(!device.isOpen());
    // While the first opening waits to be heard of, another one gives back the same number instead
    // of starting a second device.
    CHECK_EQUAL(device.open("", true).deviceId(), id);
    CHECK_EQUAL(device.openOnThread("", true).deviceId(), id);
    CHECK(device.isOpen());
}

TEST("the program may delete a device that it opens or loads on a thread")
{
    CHECK(prepare());
    struct : IMMDeviceHandler
    {
        Boolean deviceEvent(IMMDeviceEvent&) override
        {
            // The handler lets go first, while the device is still there. After the reset, the
            // call that runs the loop belongs to an object that no longer exists.
            stopHandlingEventsFor(device.get());
            device.reset();
            return true;
        }
        std::unique_ptr<IMMWaveAudio> device;
    } owner;
    for (const bool isLoaded : {false, true}) {
        owner.device = std::make_unique<IMMWaveAudio>(isLoaded);
        owner.handleEventsFor(owner.device.get());
        owner.device->messageWindow()->postEvent(MM_DEVICE_EVENT, 0ul, 0ul);
        if (isLoaded)
            owner.device->loadOnThread("none.wav");
        else
            owner.device->openOnThread("", true);
        CHECK(!owner.device);
    }
}

TEST("who hears that a command has ended may delete the device")
{
    mallopt(M_PERTURB, 0xA5); // what is gone can't be used by chance
    struct : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
        {
            // Resetting a unique_ptr clears it before the object is destroyed, so a notification
            // sent from the destructor finds nothing left to delete.
            if (event.id() == IMMDevice::commandNotifyId)
                device.reset();
            return *this;
        }
        std::unique_ptr<IMMWaveAudio> device;
    } observer;
    // The lambdas capture nothing and so convert to plain function pointers. The last four have to
    // return the right answer although the device is deleted before they can hand it over.
    static constexpr void (*commands[])(IMMWaveAudio&) = {
        [](auto& device) { device.close(); },
        [](auto& device) { device.setTimeFormat(IMMTime::millisecondFormat); },
        [](auto& device) { device.load("new.wav", false, IMMDevice::wait); },
        [](auto& device) { device.undo(); },
        [](auto& device) { device.play(IMMTime(), IMMTime(), true, IMMDevice::wait); },
        [](auto& device) { CHECK_EQUAL(device.filename(), ""); },
        [](auto& device) { CHECK_EQUAL(device.mode(), IMMDevice::stopped); },
        [](auto& device) { CHECK(device.supportsPlay()); },
        [](auto& device) { CHECK_EQUAL(device.length(), 0); },
    };
    for (const auto command : commands) {
        observer.device = std::make_unique<IMMWaveAudio>();
        IMMWaveAudio& device = *observer.device;
        // Done before the observer is added, or the end of this command would delete the device
        // too early.
        device.deleteSelection(); // something to undo
        device.enableNotification().addObserver(observer);
        command(device);
        CHECK(!observer.device);
    }
}

TEST("a device that can't be opened says why")
{
    CHECK(prepare());
    IMMDevice device("GRAMOPHONE");
    Listener listener(device);
    const auto check = [&](auto open) {
        try {
            open();
            CHECK(false);
        } catch (const IAccessError& error) {
            CHECK_EQUAL(error.text(), "sendCommand:There is no such media device.");
            CHECK(error.errorId() == device.lastError() && error.isRecoverable());
        }
    };
    check([&] { device.open("", false, IMMDevice::wait); });
    check([&] { device.openOnThread("", false); });
    device.setOpenState(IMMDevice::closed);
    // With notify the call returns before the outcome is known, so it doesn't throw; the failure
    // arrives in testRun.
    device.open("", false, IMMDevice::notify);
    testRun();
    CHECK_EQUAL(device.openState(), IMMDevice::openFailed);
    CHECK_EQUAL(listener.heard, "commandNotify1!5002 commandNotify1!5002 ");
    CHECK_EQUAL(IMMNotifyEvent::errorText(5002), "There is no such media device.");
    CHECK_EQUAL(IMMNotifyEvent::errorText(3), "");
}

TEST("a device that was given up is taken back by the next command")
{
    CHECK(prepare());
    IMMDevice device("WAVEAUDIO");
    device.openOnThread("", true);
    CHECK(!device.release().isAcquired());
    // Asking for the mode is a command as well, and sending it acquires the device again.
    CHECK(device.mode() == IMMDevice::stopped && device.isAcquired());
    CHECK_EQUAL(device.lastError(), 0);
    CHECK(device.release().acquire().isAcquired());
}

TEST("handlers hear of a device before it does, and only of devices")
{
    CHECK(prepare());
    struct : IMMDeviceHandler
    {
        Boolean passDevice(IMMPassDeviceEvent& event) override
        {
            heard += event.isGainingUse() ? "use " : "no use ";
            // True ends the handling here, so the device itself doesn't hear of its use; false
            // lets the event go on to it.
            return keepsUse;
        }
        Boolean positionChange(IMMPositionChangeEvent& event) override
        {
            // Media time has 3000 units a second, so the posted 3000 is written as 0:00:01.000.
            heard += event.position().asString() + " " + IString(event.userParameter()) + " ";
            return true;
        }
        Boolean cuePoint(IMMCuePointEvent& event) override
        {
            heard += "cue " + IString(event.position().mediaTime()) + " ";
            return true;
        }
        Boolean deviceEvent(IMMDeviceEvent& event) override
        {
            heard += IString(event.eventCode()) + "=" + IString(event.eventData()) + " ";
            return true;
        }
        IString heard;
        bool keepsUse = true;
    } handler;
    IMMDevice device("WAVEAUDIO");
    handler.handleEventsFor(&device);
    device.open("", true);
    testRun();
    // The message was dispatched, but the handler kept it, so the device isn't open yet.
    CHECK(!device.isOpen());
    handler.keepsUse = false;
    const IMMMessageWindow& window = *device.messageWindow();
    window.postEvent(MM_USE, device.deviceId(), 2ul);
    window.postEvent(MM_POSITION, 7ul, 3000ul);
    window.postEvent(MM_CUE_POINT, 7ul, 6000ul);
    window.postEvent(0x504, 7ul, 1ul);
    window.postEvent(MM_DEVICE_EVENT, 8ul, 9ul);
    testRun();
    CHECK(device.isOpen());
    CHECK_EQUAL(handler.heard, "use use 0:00:01.000 7 cue 6000 8=9 ");

    window.postEvent(MM_POSITION, 7ul, 3000ul);
    window.postEvent(MM_CUE_POINT, 7ul, 3000ul);
    // Takes position messages that are already waiting out of the queue, so the cue point posted
    // after one is the next thing heard.
    device.removeNotifications(MM_POSITION);
    testRun();
    CHECK_EQUAL(handler.heard, "use use 0:00:01.000 7 cue 6000 8=9 cue 3000 ");
    handler.stopHandlingEventsFor(&device);
    TestWindow plain;
    CHECK_THROWS(IInvalidRequest, handler.handleEventsFor(&plain));
    CHECK_THROWS(IInvalidRequest, device.setNotificationHandler(nullptr));
}

TEST("a device tells what it can do and keeps its settings")
{
    CHECK(prepare());
    IMMDevice device("WAVEAUDIO");
    device.openOnThread("", true);
    CHECK(device.supportsPlay() && device.supportsRecord() && device.supportsSave());
    CHECK(device.supportsAudio() && device.requiresFiles() && device.supportsVolumeAdjustment());
    CHECK(!device.supportsEject() && !device.supportsVideo());
    CHECK(device.supportsCommand(IMMNotifyEvent::undo));
    for (const unsigned long item : {13, 14, 15}) // time and type of the preroll, files
        CHECK_EQUAL(device.itemCapability(item, IMMDevice::wait), item == 15);
    CHECK(!device.supportsCommand(IMMNotifyEvent::discTable));
    CHECK(device.deviceType() == IMMDevice::waveAudio && !device.prerollTime().isValid());
    CHECK_EQUAL(device.description(), "Orvik wave audio");

    Listener listener(device);
    device.setVolume(30, IMMDevice::right).setTimeFormat(IMMTime::minSecFrameFormat);
    CHECK_EQUAL(listener.heard, "commandNotify12 commandNotify12 ");
    CHECK(device.volume(IMMDevice::left) == 100 && device.volume(IMMDevice::right) == 30);
    CHECK_EQUAL(device.timeFormat(), IMMTime::minSecFrameFormat);
    CHECK_THROWS(IAccessError, device.setTimeFormat(static_cast<IMMTime::Format>(77)));
    device.disableAudio(IMMDevice::left, IMMMillisecondTime(200));
    // Without a channel the question is about both, so one silent channel makes the answer no.
    CHECK(!device.isAudioEnabled() && device.isAudioEnabled(IMMDevice::right));

    CHECK(device.isConnectionSupported(IMMDevice::waveStream));
    CHECK(!device.isConnectionSupported(static_cast<IMMDevice::ConnectorType>(9)));
    CHECK(device.isConnectorEnabled(IMMDevice::waveStream));
    device.disableConnector(IMMDevice::waveStream);
    CHECK(!device.isConnectorEnabled(IMMDevice::waveStream));
    IMMAmpMixer amplifier(device.connectedDeviceId(IMMDevice::waveStream), "");
    CHECK(amplifier.deviceType() == IMMDevice::amplifierMixer);
    CHECK_EQUAL(amplifier.deviceId(), device.connectedDeviceId(IMMDevice::waveStream));
}
