/*
 * Works the door of a device, asks about its medium and notices when that changes. The
 * constructors attach a handler, which starts a poll; checkMedia then compares the number of the
 * medium with knownMedium and sends the device's own window a removed event, a loaded event or
 * both. Handlers and observers learn of the change from these events. startMediaPoll sets
 * knownMedium afresh, so a medium that is in the drive at that moment is not announced.
 */
#include "immremed.hpp"
#include "devicesteps.h"
#include "devicetimer.h"
#include "immowin.hpp"
#include "immremhd.hpp"
#include "immremnh.hpp"
#include "platform/media/mediaservices.h"
#include <utility>

constinit const INotificationId IMMRemovableMedia::mediaLoadedId = "IMMRemovableMedia::mediaLoaded";

IMMRemovableMedia::IMMRemovableMedia(const IString& deviceType, Boolean openNow,
                                     unsigned long deviceNumber, Boolean shareable)
    : IMMPlayableDevice(deviceType, openNow, deviceNumber, shareable)
{
    attachHandler();
}
IMMRemovableMedia::IMMRemovableMedia(unsigned long deviceId, const IString& alias)
    : IMMPlayableDevice(deviceId, alias)
{
    attachHandler();
}

// Attaching also starts the poll if the device is open already. If not, the handler starts it when
// the device gains use.
void IMMRemovableMedia::attachHandler()
{
    handler = std::make_unique<IMMRemovableMediaHandler>();
    handler->handleEventsFor(this);
}

IMMRemovableMedia::~IMMRemovableMedia()
{
    // The timer calls checkMedia on this object, so it has to stop before the members go. The
    // handler is detached while the base class and its window still exist.
    stopMediaPoll();
    handler->stopHandlingEventsFor(this);
}

// ---- The door

IMMRemovableMedia& IMMRemovableMedia::openDoor(Boolean open, CallType call)
{
    MediaSetting setting{};
    perform(MEDIA_SET, call | +(open ? SET_DOOR_OPEN : SET_DOOR_CLOSED), setting,
            IExceptionLocation::in(
                "immremed", "IMMRemovableMedia::openDoor(IBase::Boolean,IMMDevice::CallType)"));
    return *this;
}
// Goes through the virtual openDoor, so a class that overrides that changes closing too.
// unlockDoor depends on lockDoor in the same way.
IMMRemovableMedia& IMMRemovableMedia::closeDoor(CallType call) { return openDoor(false, call); }

IMMRemovableMedia& IMMRemovableMedia::lockDoor(Boolean lock, CallType call)
{
    MediaSetting setting{};
    perform(MEDIA_SET, call | +(lock ? SET_DOOR_LOCKED : SET_DOOR_UNLOCKED), setting,
            IExceptionLocation::in(
                "immremed", "IMMRemovableMedia::lockDoor(IBase::Boolean,IMMDevice::CallType)"));
    return *this;
}
IMMRemovableMedia& IMMRemovableMedia::unlockDoor(CallType call) { return lockDoor(false, call); }

// ---- The medium

IBase::Boolean IMMRemovableMedia::isMediaPresent(CallType call) const
{
    const IExceptionLocation here = IExceptionLocation::in(
        "immremed", "IMMRemovableMedia::isMediaPresent(IMMDevice::CallType) const");
    requireOpen(here);
    MediaQuestion question{{}, 0, STATUS_MEDIUM, 0};
    const unsigned long error = askStatus(question, call);
    // An empty drive is an answer here and not a failure, so this error must be caught before
    // requireSuccess sees it.
    if (error == MEDIA_NO_MEDIUM)
        return false;
    requireSuccess(error, here);
    return question.answer != 0;
}

// A medium that takes the place of another within a second has another number.
unsigned long IMMRemovableMedia::mediumNumber() const
{
    return statusOf(STATUS_MEDIUM_NUMBER, wait,
                    IExceptionLocation::in("immremed", "IMMRemovableMedia::checkMedia()"));
}

IString IMMRemovableMedia::discText(unsigned long flag, unsigned long room, CallType call,
                                    const IExceptionLocation& location) const
{
    requireOpen(location);
    std::string text(room, '\0');
    MediaText question{{}, text.data(), static_cast<std::uint32_t>(room)};
    const unsigned long error = send(MEDIA_INFORMATION, call | flag, question, userParameter());
    // Text that is too long is cut, not refused: what fitted is kept, and the error is cleared so
    // that it does not stay behind as the device's last one.
    if (error == MEDIA_BUFFER_TOO_SMALL)
        const_cast<IMMRemovableMedia*>(this)->setLastError(MEDIA_OK);
    else
        requireSuccess(error, location);
    // Ends the text at its first zero. A code of 13 digits in a room of 256 gives 13 characters,
    // without the zeros that fill the rest.
    return IString(text.c_str());
}

void IMMRemovableMedia::startMediaPoll()
{
    // A second handler that is attached must not set knownMedium again: a change since the last
    // look would then go unnoticed.
    if (!isOpen() || pollTimer.isStarted())
        return;
    const IMMDeviceSteps steps(*this);
    knownMedium = mediumNumber();
    pollTimer.start(IReference<ITimerFn>(
        new IMMTimerFn<IMMRemovableMedia>(*this, &IMMRemovableMedia::checkMedia)));
}

void IMMRemovableMedia::stopMediaPoll()
{
    if (pollTimer.isStarted())
        pollTimer.stop();
}

void IMMRemovableMedia::checkMedia()
{
    const IWindowWatch self(*messageWindow());
    // A closed device is not asked; it counts as unchanged.
    const unsigned long found = isOpen() ? mediumNumber() : knownMedium;
    if (self.isGone() || found == knownMedium)
        return;
    // The new number is stored before any event is sent, so a look that happens inside a handler
    // does not tell the same change twice. From 3 to 5 sends removed, then loaded; from 0 to 5
    // just loaded; from 3 to 0 just removed.
    const unsigned long before = std::exchange(knownMedium, found);
    if (before)
        messageWindow()->sendEvent(IMMRemovableMediaHandler::removed, {}, {});
    // A handler of the removal may have deleted this object. From here on found, a local, can be
    // read, but members need the test of self first.
    if (found && !self.isGone())
        messageWindow()->sendEvent(IMMRemovableMediaHandler::loaded, {}, {});
}

// ---- Observers

IMMRemovableMedia& IMMRemovableMedia::enableNotification(Boolean enable)
{
    // Without a handler on the window the default one is put in; one that the user has set stays.
    if (!messageWindow()->notificationHandler())
        messageWindow()->setNotificationHandler(&IMMRemovableMediaNotifyHandler::defaultHandler());
    IMMDevice::enableNotification(enable);
    return *this;
}

IMMRemovableMedia&
IMMRemovableMedia::setNotificationHandler(IMMRemovableMediaNotifyHandler* notifyHandler)
{
    if (!notifyHandler)
        IException::assertState("notifyHandler!=0",
                                IExceptionLocation::in("immreme1",
                                                       "IMMRemovableMedia::setNotificationHandler("
                                                       "IMMRemovableMediaNotifyHandler*)"));
    messageWindow()->setNotificationHandler(notifyHandler);
    return *this;
}

IMMRemovableMediaNotifyHandler* IMMRemovableMedia::notificationHandler() const
{
    // Null also when the window's handler is of another kind.
    return dynamic_cast<IMMRemovableMediaNotifyHandler*>(messageWindow()->notificationHandler());
}
