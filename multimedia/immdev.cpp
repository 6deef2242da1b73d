/*
 * Drives a media device through the system's media services: a command string opens it, and
 * commands with parameter blocks do the rest. perform checks that the device is open, passes the
 * block through send and sendCommand, and throws the error that these have stored. The message
 * window takes the ends of commands; it is also watched, because code that runs during a command
 * may delete the device. openOnThread lets a thread open the device while messages are still
 * dispatched, and the destructor waits for such threads before it closes anything.
 */
#include "immdev.hpp"
#include "immdvhdr.hpp"
#include "immdvnot.hpp"
#include "immerror.hpp"
#include "immowin.hpp"
#include "immplat.h"
#include "ithread.hpp"
#include "iwinwtch.h"
#include "platform/media/mediaservices.h"
#include <cstdlib>
#include <mutex>
#include <utility>

// constinit has these ids set at compile time, so constructors of static objects can use them
// already.
constinit const INotificationId IMMDevice::commandNotifyId = "IMMDevice::commandNotify";
constinit const INotificationId IMMDevice::passDeviceId = "IMMDevice::passDevice";
constinit const INotificationId IMMDevice::positionChangeId = "IMMDevice::positionChange";
constinit const INotificationId IMMDevice::cuePointId = "IMMDevice::cuePoint";
constinit const INotificationId IMMDevice::deviceEventId = "IMMDevice::deviceEvent";

// Has to be a macro, so that __LINE__ gives the line of its use.
#define HERE(function)                                                                             \
    {                                                                                              \
        "immdev", "IMMDevice::" function, __LINE__                                                 \
    }

// ---- Making

IMMDevice::IMMDevice(const IString& deviceName)
    : window(std::make_unique<IMMMessageWindow>(this)),
      handler(std::make_unique<IMMDeviceHandler>()), name(deviceName)
{
    handler->handleEventsFor(this);
}

// Takes over a device that is open already, so isOpen holds at once if deviceId is not 0. The
// other constructor runs first and makes the window and the handler.
IMMDevice::IMMDevice(unsigned long deviceId, const IString& alias) : IMMDevice(IString())
{
    aliasName = alias;
    id = static_cast<std::uint32_t>(deviceId);
    state = opened;
    hasUse = true;
}

IMMDevice::~IMMDevice()
{
    // Has to come first: these threads still use the device, so nothing of it may be closed before
    // they end.
    waitForCompanions();
    if (id && closesOnDestroy) // open, or about to be
        try {
            // Closes without waiting for the end. No exception may leave a destructor, so a
            // failure stops at the catch below.
            shut(notify);
        } catch (const IException&) { // has been logged
        }
    handler->stopHandlingEventsFor(this);
}

IBase::Boolean IMMDevice::isValidDeviceName(const IString&) const { return true; }

// The id alone is not enough: open sets it as soon as its string is answered, while state changes
// only when the opening has ended.
IBase::Boolean IMMDevice::isOpen() const { return id != 0 && state == opened && hasUse; }

// ---- Names that no other device has

void IMMDevice::nextUniqueAlias(IString& alias)
{
    // Made with new and not deleted, so that it can still be locked while static objects are
    // destroyed.
    static std::mutex& lock = *new std::mutex;
    static unsigned long latest = 0;
    const std::lock_guard guard(lock);
    // All processes share this table, so a name in it may belong to another program. If IMMDevice1
    // and IMMDevice2 are taken, a first call ends at IMMDevice3 and enters it, which keeps it from
    // being chosen again until releaseAlias.
    const auto table = WinQuerySystemAtomTable();
    do
        alias = "IMMDevice" + IString(++latest);
    while (WinFindAtom(table, alias));
    WinAddAtom(table, alias);
}

void IMMDevice::makeUniqueAlias() { nextUniqueAlias(aliasName); }

void IMMDevice::releaseAlias(const IString& alias)
{
    const auto table = WinQuerySystemAtomTable();
    if (const auto atom = WinFindAtom(table, alias))
        WinDeleteAtom(table, atom);
}

// ---- Opening and closing

static IEventParameter2 commandWord(unsigned short command)
{
    // The command fills the upper 16 bits: 5 becomes 0x50000.
    return static_cast<unsigned long>(command) << 16;
}

IMMDevice& IMMDevice::open(const IString& newName, Boolean shareable, CallType call)
{
    const IString wanted = newName.length() ? newName : name;
    if (isOpen() || !isValidDeviceName(wanted))
        return *this;
    name = wanted;
    makeUniqueAlias();
    IString answer;
    sendString("open " + name + (shareable ? " shareable" : "") + " alias " + aliasName +
                   (call == wait ? " wait" : " notify"),
               answer);
    // The answer is padded with blanks. strtoul stops at the first character that is no digit, so
    // 7 and blanks give 7; text without a number gives 0, the id of a device that is not open.
    id = static_cast<std::uint32_t>(std::strtoul(answer, nullptr, 10));
    if (lastError())
        releaseAlias(aliasName);

    if (call == notify && lastError())
        mmTellOfFailure(*this, MEDIA_OPEN, lastError(), MEDIA_NO_SUCH_DEVICE);
    if (call != wait)
        return *this;
    throwLastError(HERE("open(const IString&,IBase::Boolean,CallType)"));
    state = opened;
    // Comes after the change of state, so that whoever gets the event finds the device opened. The
    // parameters are laid out as in notifyOfEnd.
    window->sendEvent(MM_COMMAND_ENDED, static_cast<unsigned long>(userWord) << 16,
                      commandWord(MEDIA_OPEN));
    return *this;
}

// The thread that opens the device may not have got its id yet.
void IMMDevice::noteEndOfOpening(const IMMNotifyEvent& event)
{
    if (event.notificationType() != IMMNotifyEvent::successful) {
        setLastError(event.errorId());
        state = openFailed;
        return;
    }
    // The id is in the lower 16 bits: 0x00050003 gives 3. If they are 0, the id from open stays.
    if (const auto number = static_cast<std::uint16_t>(event.parameter2()))
        id = number;
    state = opened;
}

IString IMMDevice::numberedName(unsigned long deviceNumber) const
{
    // With the name AB, number 2 gives AB02 and 12 gives AB12.
    return deviceNumber ? name + IString(deviceNumber).rightJustify(2, '0') : name;
}

IMMDevice& IMMDevice::open(unsigned long deviceNumber, Boolean shareable, CallType call)
{
    return open(numberedName(deviceNumber), shareable, call);
}

namespace {

// Ends with a message of no meaning, so that the thread that waits looks at the device once more.
class IMMDeviceOpenFn : public IThreadFn
{
public:
    IMMDeviceOpenFn(IMMDevice& device, const IString& name, bool shareable)
        : device(device), name(name), shareable(shareable)
    {}
    void run() override
    {
        try {
            device.open(name, shareable, IMMDevice::notify);
            device.messageWindow()->postEvent(WM_NULL, {}, {});
        } catch (const IException& exception) {
            mmTellOfFailure(device, MEDIA_OPEN, exception.errorId(), MEDIA_NO_SUCH_DEVICE);
        }
    }

private:
    IMMDevice& device;
    const IString name;
    const bool shareable;
};

}

// A thread that uses the device, and so ends before it.
struct IMMDevice::Companion
{
    // The newest companion heads a chain. A message dispatched in runBeside may start another one
    // for the same device, and outer leads back to the one before.
    Companion(IMMDevice& device, IThreadFn* work)
        : thread(work, true), device(device), watch(*device.window),
          outer(std::exchange(device.companion, this))
    {}
    ~Companion()
    {
        IThread::current().waitFor(thread);
        // If a dispatched message has deleted the device, its field is gone too and must not be
        // written.
        if (!watch.isGone())
            device.companion = outer;
        if (hasToQuit) // a request to end the program is put back
            WinPostQueueMsg(QUEUE_CURRENT, WM_QUIT, 0, 0);
    }
    const IThread thread;
    IMMDevice& device;
    const IWindowWatch watch;
    Companion* const outer;
    bool hasToQuit = false;
};

void IMMDevice::waitForCompanions()
{
    for (const Companion* each = companion; each; each = each->outer)
        IThread::current().waitFor(each->thread);
}

// Starts the work on a thread and dispatches messages until isEnough accepts one for the device's
// window. It is asked after the dispatch, when handlers have already changed the device. False
// means that the device is gone, and the caller must not touch it again.
bool IMMDevice::runBeside(IThreadFn* work, const std::function<bool(const IEvent&)>& isEnough)
{
    const IWindowHandle listener = window->handle();
    Companion beside(*this, work);
    bool isDone = false;
    QueueMessage message;
    while (!isDone) {
        if (!WinGetMsg(0, &message, 0, 0, 0)) {
            // WinGetMsg gives false for WM_QUIT. The loop goes on, as the thread still needs its
            // messages handled; beside keeps the request until it ends.
            beside.hasToQuit = true;
            continue;
        }
        WinDispatchMsg(0, &message);
        if (beside.watch.isGone())
            return false;
        isDone = message.window == listener &&
                 isEnough(IEvent(listener, message.id, message.p1, message.p2));
    }
    return true;
}

IMMDevice& IMMDevice::openOnThread(const IString& newName, Boolean shareable, CallType)
{
    const IString wanted = newName.length() ? newName : name;
    if (isOpen() || !isValidDeviceName(wanted))
        return *this;
    // An openFailed left by an earlier try would end the wait at the first message.
    state = closed;
    // The program may close it as soon as it hears that it is open.
    const auto isEnough = [this, hasEnded = false](const IEvent& event) mutable {
        hasEnded = hasEnded || (event.eventId() == MM_COMMAND_ENDED &&
                                IMMNotifyEvent(event).command() == IMMNotifyEvent::open);
        // Opened but without use fits none of these cases, so the wait goes on.
        return isOpen() || state == openFailed || (hasEnded && state == closed);
    };
    const bool isThere = runBeside(new IMMDeviceOpenFn(*this, wanted, shareable), isEnough);
    if (isThere && state == openFailed)
        throwLastError(HERE("openOnThread(const IString&,IBase::Boolean,CallType)"));
    return *this;
}

IMMDevice& IMMDevice::openOnThread(unsigned long deviceNumber, Boolean shareable)
{
    return openOnThread(numberedName(deviceNumber), shareable, wait);
}

// Whatever the services answer, the device is closed then.
IMMDevice& IMMDevice::close(CallType call)
{
    const IExceptionLocation here = HERE("close(CallType)");
    requireOpen(here);
    const IWindowWatch watch(*window);
    shut(call);
    if (call == wait && !watch.isGone())
        throwLastError(here);
    return *this;
}

void IMMDevice::shut(CallType call)
{
    MediaBlock block;
    const IWindowWatch watch(*window); // an observer of the command may delete the device
    send(MEDIA_CLOSE, call, block, userWord);
    if (watch.isGone())
        return;
    releaseAlias(aliasName);
    // error is left alone from here on, so that close can still throw it.
    id = 0;
    name = "";
    hasUse = false;
    state = closed;
}

IMMDevice& IMMDevice::acquire(ShareMode mode, Boolean queue, CallType call)
{
    MediaBlock block;
    perform(MEDIA_ACQUIRE, call | static_cast<unsigned long>(mode) | (queue ? ACQUIRE_IN_LINE : 0u),
            block, HERE("acquire(ShareMode,IBase::Boolean,CallType)"));
    return *this;
}

IMMDevice& IMMDevice::release(CallType call)
{
    requireOpen(HERE("release(CallType)"));
    MediaBlock block;
    send(MEDIA_RELEASE, call, block, userWord);
    return *this;
}

IMMDevice& IMMDevice::removeNotifications(unsigned short messageId)
{
    // 0 covers the whole range of the device's messages, another id just itself. Peeking with true
    // takes each message out, so the loop ends when none is left.
    const std::uint32_t first = messageId ? messageId : +MM_COMMAND_ENDED;
    const std::uint32_t last = messageId ? messageId : +MM_DEVICE_EVENT;
    QueueMessage message;
    while (WinPeekMsg(0, &message, static_cast<WindowHandle>(window->handle()), first, last, true))
        ;
    return *this;
}

// ---- Commands

static constexpr int mostAttempts = 10; // at a device that others take again and again

void IMMDevice::sendCommand(unsigned short command, unsigned long flags, void* block,
                            unsigned short userParameter) const
{
    const auto number = static_cast<unsigned short>(id);
    unsigned long answer = mmSendCommand(number, command, flags, block, userParameter);
    // At most 11 sends: the first and ten more. An acquire that fails throws, which ends the loop
    // early.
    for (int i = 0; answer == MEDIA_USE_LOST && i < mostAttempts; ++i) {
        const_cast<IMMDevice*>(this)->acquire(anyUse, false, wait);
        answer = mmSendCommand(number, command, flags, block, userWord);
    }
    error = static_cast<std::uint32_t>(answer);
    // Comes last, because an observer that hears of the end may delete the device.
    if (!answer && flags & CALL_WAIT)
        notifyOfEnd(command);
}

void IMMDevice::sendCommand(unsigned short command, unsigned long flags, void* block) const
{
    sendCommand(command, flags, block, userWord);
}

void IMMDevice::send(unsigned short command, unsigned long flags, MediaBlock& block,
                     unsigned short userParameter) const
{
    block.window = static_cast<WindowHandle>(window->handle());
    sendCommand(command, flags, &block, userParameter);
}

void IMMDevice::notifyOfEnd(unsigned short command) const
{
    auto& self = const_cast<IMMDevice&>(*this);
    const IMMNotifyEvent event(IEvent(window->handle(), MM_COMMAND_ENDED,
                                      static_cast<unsigned long>(userWord) << 16,
                                      commandWord(command)));
    self.notifyObservers(INotificationEvent(commandNotifyId, self, true, &event));
}

void IMMDevice::sendString(const IString& text, IString& answer, unsigned short userParameter) const
{
    char buffer[513];
    // answer takes all 513 bytes, however short the text is, so the rest must be blanks and not
    // leftovers.
    std::fill(std::begin(buffer), std::end(buffer), ' ');
    const auto send = [&](unsigned short word) {
        return mmSendString(text, buffer, sizeof buffer, window->handle(), word);
    };
    unsigned long result = send(userParameter);
    for (int i = 0; result == MEDIA_USE_LOST && i < mostAttempts; ++i) {
        const_cast<IMMDevice*>(this)->acquire(anyUse, false, wait);
        result = send(userParameter);
    }
    error = static_cast<std::uint32_t>(result);
    answer = IString(buffer, sizeof buffer);
}

void IMMDevice::sendString(const IString& text, IString& answer) const
{
    sendString(text, answer, userWord);
}

void IMMDevice::perform(unsigned short command, unsigned long flags, MediaBlock& block,
                        const IExceptionLocation& location) const
{
    requireOpen(location);
    const IWindowWatch watch(*window);
    send(command, flags, block, userWord);
    // After a deletion during send, even reading the last error would touch a dead object.
    if (!watch.isGone())
        throwLastError(location);
}

void IMMDevice::requireOpen(const IExceptionLocation& location) const
{
    if (!isOpen())
        IException::assertState("isOpen()", location);
}

void IMMDevice::throwLastError(const IExceptionLocation& location, const char* callName) const
{
    if (lastError())
        throwMediaError(lastError(), callName, location);
}

void IMMDevice::throwMediaError(unsigned long error, const char* callName,
                                const IExceptionLocation& location, IException::ExceptionType type,
                                IException::Severity severity)
{
    IException::throwError(IMMErrorInfo(error, callName), location, type, severity,
                           IException::classLibraryGroup);
}

// ---- Observers

IMMDevice& IMMDevice::enableNotification(Boolean enable)
{
    // The default handler comes in only where none is set, so one from setNotificationHandler
    // stays.
    if (!window->notificationHandler())
        window->setNotificationHandler(&IMMDeviceNotifyHandler::defaultHandler());
    window->enableNotification(enable);
    IStandardNotifier::enableNotification(enable);
    return *this;
}

IMMDevice& IMMDevice::setNotificationHandler(IMMDeviceNotifyHandler* notifyHandler)
{
    if (!notifyHandler)
        IException::assertState(
            "notifyHandler!=0",
            {"immdev1", "IMMDevice::setNotificationHandler(IMMDeviceNotifyHandler*)", __LINE__});
    window->setNotificationHandler(notifyHandler);
    return *this;
}

IMMDeviceNotifyHandler* IMMDevice::notificationHandler() const
{
    // Null if the window has no handler or one of another type.
    return dynamic_cast<IMMDeviceNotifyHandler*>(window->notificationHandler());
}
