/*
 * Opens, closes and commands a media device and keeps its state in step with what its message
 * window hears. Commands pass through sendCommand or sendString, which keep the error and, when
 * the use of the device was lost, acquire it again and retry. Ends of commands come back as
 * events: noteEndOfCommand and noteEndOfCompanion turn them into state and into results for
 * runBeside, which lets a second thread send a command while the calling one dispatches messages.
 * An observer may delete the device meanwhile; an IWindowWatch tells whether members may still be
 * touched.
 */
#include "immdev.hpp"
#include "devicesteps.h"
#include "immdvhdr.hpp"
#include "immdvnot.hpp"
#include "immerror.hpp"
#include "immowin.hpp"
#include "ithread.hpp"
#include "mediamodules.h"
#include "platform/media/mediaservices.h"
#include "windowwatch.h"
#include <algorithm>
#include <cstdlib>
#include <mutex>
#include <utility>

constinit const INotificationId IMMDevice::commandNotifyId = "IMMDevice::commandNotify";
constinit const INotificationId IMMDevice::passDeviceId = "IMMDevice::passDevice";
constinit const INotificationId IMMDevice::positionChangeId = "IMMDevice::positionChange";
constinit const INotificationId IMMDevice::cuePointId = "IMMDevice::cuePoint";
constinit const INotificationId IMMDevice::deviceEventId = "IMMDevice::deviceEvent";

// ---- Making

IMMDevice::IMMDevice(const IString& deviceName)
    : window(std::make_unique<IMMMessageWindow>(this)),
      handler(std::make_unique<IMMDeviceHandler>()), typeName(deviceName), name(deviceName)
{
    handler->handleEventsFor(this);
}

// Takes over a device that has been opened elsewhere: it counts as open at once, without a command
// or an event. The destructor closes it like any other unless setCloseOnDestroy(false) has been
// called.
IMMDevice::IMMDevice(unsigned long deviceId, const IString& alias) : IMMDevice(IString())
{
    aliasName = alias;
    id = static_cast<std::uint32_t>(deviceId);
    state = opened;
    hasUse = true;
}

IMMDevice::~IMMDevice()
{
    // The device may be deleted by a message that runBeside dispatches, while the companion's
    // thread is still sending. That thread uses this object, so it has to end first.
    waitForCompanions();
    if (id && closesOnDestroy) // open, or about to be
        try {
            // With notify, sendCommand doesn't go on to notifyOfEnd, so observers aren't called
            // from here with a device that is half gone. An exception leaving the destructor would
            // end the program.
            shut(notify);
        } catch (const IException&) { // has been logged
        }
    // The handler is declared after the window and so destroyed before it; it has to be detached
    // while both exist.
    handler->stopHandlingEventsFor(this);
}

IBase::Boolean IMMDevice::isValidDeviceName(const IString&) const { return true; }

// The id alone isn't enough: during an opening it is beingOpened, and it can be known before the
// device's thread has heard of the end and set the state. The use is granted and lost separately.
IBase::Boolean IMMDevice::isOpen() const { return id != 0 && state == opened && hasUse; }

// ---- Names that no other device has

void IMMDevice::nextUniqueAlias(IString& alias)
{
    // Never destroyed, so aliases can still be made while static objects are being destroyed. It
    // guards the counter among the threads of this program.
    static std::mutex& lock = *new std::mutex;
    static unsigned long latest = 0;
    const std::lock_guard guard(lock);
    const auto table = WinQuerySystemAtomTable();
    // The system atom table is common to all programs, so a name found there is taken. With
    // IMMDevice1 and IMMDevice2 in it, the first call passes both, answers IMMDevice3 and leaves
    // the counter at 3.
    do
        alias = "IMMDevice" + IString(++latest);
    while (WinFindAtom(table, alias));
    WinAddAtom(table, alias);
}

void IMMDevice::makeUniqueAlias() { nextUniqueAlias(aliasName); }

void IMMDevice::releaseAlias(const IString& alias)
{
    // An alias that isn't in the table gives atom 0, and nothing is deleted.
    const auto table = WinQuerySystemAtomTable();
    if (const auto atom = WinFindAtom(table, alias))
        WinDeleteAtom(table, atom);
}

// ---- Opening and closing

static IEventParameter2 commandWord(unsigned short command)
{
    // The command goes into the upper half: 3 gives 0x30000. The lower half, where
    // noteEndOfOpening looks for a device id, stays 0.
    return static_cast<unsigned long>(command) << 16;
}

// The id goes from 0 through beingOpened to the number of the device. Only the caller that turns 0
// into beingOpened goes on; if the device is open or being opened already, the call returns
// without an error and without a command.
IMMDevice& IMMDevice::open(const IString& newName, Boolean shareable, CallType call)
{
    const IString wanted = newName.length() ? newName : name;
    std::uint32_t none = 0;
    if (!isValidDeviceName(wanted) || !id.compare_exchange_strong(none, beingOpened))
        return *this;
    name = wanted;
    makeUniqueAlias();
    IString answer;
    try {
        // With the name disc02, shareable and wait, the text is "open disc02 shareable alias
        // IMMDevice1 wait".
        sendString("open " + name + (shareable ? " shareable" : "") + " alias " + aliasName +
                       (call == wait ? " wait" : " notify"),
                   answer);
    } catch (...) {
        // Otherwise the id would stay beingOpened, and later calls of open would return without
        // doing anything.
        id = 0;
        throw;
    }
    // The device's own thread may have heard of it, and closed it, before this one.
    std::uint32_t before = beingOpened;
    // The answer is the id in digits; strtoul stops at the blanks behind them and gives 0 for a
    // text without digits. Only beingOpened is replaced, so an id that the event has set, or the 0
    // of a device shut meanwhile, stays.
    id.compare_exchange_strong(before,
                               static_cast<std::uint32_t>(std::strtoul(answer, nullptr, 10)));
    // A failed opening doesn't get as far as shut, which gives the alias back otherwise.
    if (lastError())
        releaseAlias(aliasName);

    // Nobody waits for an exception with notify, so the failure takes the way of an event, as
    // failures reported later do.
    if (call == notify && lastError())
        tellOfFailure(MEDIA_OPEN, lastError());
    if (call != wait)
        return *this;
    requireSuccess(lastError(),
                   IExceptionLocation::in(
                       "immdev", "IMMDevice::open(const IString&,IBase::Boolean,CallType)"));
    state = opened;
    // The waiting caller knows the end already. The event tells the window the same: user word
    // above, error 0 below.
    window->sendEvent(MM_COMMAND_ENDED, static_cast<unsigned long>(userWord) << 16,
                      commandWord(MEDIA_OPEN));
    return *this;
}

// For what the services don't tell of, because they answered it at once or were never asked.
void IMMDevice::tellOfFailure(unsigned short command, unsigned long failure) const
{
    // The user word goes into the upper half and the error into the lower: 2 and 7 give 0x20007.
    // The error has to fit into 16 bits, or it would change the user word. Posting lets a
    // companion's thread call this, while the event is handled on the thread of the window.
    window->postEvent(MM_COMMAND_ENDED, static_cast<unsigned long>(userWord) << 16 | failure,
                      commandWord(command));
}

// The thread that opens the device may not have got its id yet.
void IMMDevice::noteEndOfOpening(const IMMNotifyEvent& event)
{
    if (event.notificationType() != IMMNotifyEvent::successful) {
        setLastError(event.errorId());
        state = openFailed;
        return;
    }
    // An event without an id, as commandWord makes it, has 0 here and must not wipe out the id
    // that open has stored.
    if (const auto number = static_cast<std::uint16_t>(event.parameter2()))
        id = number;
    state = opened;
}

IString IMMDevice::numberedName(unsigned long deviceNumber) const
{
    // For the type name disc, 2 gives disc02 and 12 gives disc12; 0 stands for the plain name.
    return deviceNumber ? typeName + IString(deviceNumber).rightJustify(2, '0') : typeName;
}

IMMDevice& IMMDevice::open(unsigned long deviceNumber, Boolean shareable, CallType call)
{
    return open(numberedName(deviceNumber), shareable, call);
}

// A thread that sends a command, and so ends before the device. Last it tells the device's window:
// whichever loop dispatches that message has dispatched those of the command before.
struct IMMDevice::Companion
{
    Companion(IMMDevice& device, unsigned short command, const std::function<void(CallType)>& send)
        : device(device), command(command), send(send), watch(*device.window),
          thread(run, this, true), outer(std::exchange(device.companion, this))
    {}
    ~Companion()
    {
        // The thread reads this object, so it must have ended before the object goes, even if the
        // device has been deleted.
        IThread::current().waitFor(thread);
        // Calls of runBeside nest, so the latest companion goes first and puts back the one before
        // it. A deleted device has no chain to mend.
        if (!watch.isGone())
            device.companion = outer;
        if (hasToQuit) // a request to end the program is put back
            WinPostQueueMsg(QUEUE_CURRENT, WM_QUIT, 0, 0);
    }
    static void run(void* companion);

    IMMDevice& device;
    const unsigned short command;
    // Not a copy: the caller's function has to last until the thread has ended, which the wait in
    // the destructor ensures.
    const std::function<void(CallType)>& send;
    const IWindowWatch watch;
    // Starts as soon as it is constructed, when the members below don't exist yet. So what run
    // uses, which is device, command and send, has to stand above it.
    const IThread thread;
    Companion* const outer;
    unsigned long result = MEDIA_OK; // of the command
    bool isHeard = false, hasToQuit = false;
};

// What isn't an error of the services has kept the command from them.
static unsigned long errorIn(const IException& exception, unsigned short command)
{
    // Errors from MEDIA_BAD_TEXT to UINT16_MAX pass unchanged. One of 70000 becomes
    // MEDIA_NO_SUCH_DEVICE for an opening and MEDIA_NOT_OPEN for another command.
    const unsigned long error = exception.errorId();
    if (error >= MEDIA_BAD_TEXT && error <= UINT16_MAX)
        return error;
    return command == MEDIA_OPEN ? MEDIA_NO_SUCH_DEVICE : MEDIA_NOT_OPEN;
}

void IMMDevice::Companion::run(void* companion)
{
    const auto& self = *static_cast<Companion*>(companion);
    try {
        self.send(notify);
    } catch (const IException& exception) {
        // Nobody could catch the exception on this thread. As an event it reaches the thread that
        // waits in runBeside.
        self.device.tellOfFailure(self.command, errorIn(exception, self.command));
    }
    self.device.window->postEvent(DM_COMPANION_ENDED, reinterpret_cast<unsigned long>(companion),
                                  0ul);
}

void IMMDevice::waitForCompanions()
{
    // The companions live in calls of runBeside further up the stack. They are only waited for
    // here; their own destructors find the device gone and leave its chain alone.
    for (const Companion* each = companion; each; each = each->outer)
        IThread::current().waitFor(each->thread);
}

void IMMDevice::noteEndOfCommand(const IMMNotifyEvent& event)
{
    if (event.command() == IMMNotifyEvent::open)
        noteEndOfOpening(event);
    tellFollowers(event.command());
    // Nested calls can wait for the same command, so the whole chain is searched. The result is
    // only stored; runBeside goes on until its companion's own last message has come.
    for (Companion* each = companion; each; each = each->outer)
        if (each->command == event.command())
            each->result = event.errorId();
}

void IMMDevice::noteEndOfCompanion(const IEvent& event)
{
    // The address is merely compared, not followed, so a message about a companion that is no
    // longer in the chain changes nothing.
    for (Companion* each = companion; each; each = each->outer)
        if (reinterpret_cast<unsigned long>(each) == event.parameter1())
            each->isHeard = true;
}

std::optional<unsigned long> IMMDevice::runBeside(unsigned short command,
                                                  const std::function<void(CallType)>& send)
{
    // The ends of commands go to the queue of the device's thread. A thread with another queue
    // would wait for them in vain, so it sends the command itself and waits.
    if (window->messageQueue() != IThread::current().messageQueue())
        try {
            const IWindowWatch watch(*window);
            send(wait);
            // The last error is a member and can't be read once an observer has deleted the
            // device.
            return watch.isGone() ? std::optional<unsigned long>() : lastError();
        } catch (const IException& exception) {
            return errorIn(exception, command);
        }

    Companion beside(*this, command, send);
    constexpr std::uint32_t last = UINT32_MAX; // all messages, but it isn't the user who is awaited
    QueueMessage message;
    while (!beside.isHeard) {
        // WinGetMsg answers false for WM_QUIT. The loop still has to go on, since the companion's
        // thread isn't done; the destructor posts the message again.
        if (!WinGetMsg(0, &message, 0, 0, last)) {
            beside.hasToQuit = true;
            continue;
        }
        WinDispatchMsg(0, &message);
        // The watch is on this stack and can be asked after the device is gone. Nothing is
        // answered then, and the caller must not touch a member.
        if (beside.watch.isGone())
            return {};
    }
    // Still MEDIA_OK if no failure of this command has been heard.
    return beside.result;
}

IMMDevice& IMMDevice::openOnThread(const IString& newName, Boolean shareable, CallType)
{
    const IString wanted = newName.length() ? newName : name;
    if (isOpen() || !isValidDeviceName(wanted))
        return *this;
    // The function refers to variables of this call. That works because runBeside doesn't return
    // before the companion's thread has ended.
    const std::optional<unsigned long> error =
        runBeside(MEDIA_OPEN, [&](CallType) { open(wanted, shareable, notify); });
    if (!error)
        return *this;
    requireSuccess(
        *error, IExceptionLocation::in(
                    "immdev", "IMMDevice::openOnThread(const IString&,IBase::Boolean,CallType)"));
    if (id) { // else the program has closed it as soon as it heard that it is open
        state = opened;
        hasUse = true;
    }
    return *this;
}

IMMDevice& IMMDevice::openOnThread(unsigned long deviceNumber, Boolean shareable)
{
    return openOnThread(numberedName(deviceNumber), shareable, wait);
}

// Whatever the services answer, the device is closed then.
IMMDevice& IMMDevice::close(CallType call)
{
    const IExceptionLocation here = IExceptionLocation::in("immdev", "IMMDevice::close(CallType)");
    requireOpen(here);
    // An observer may delete the device in here. The error and the location are therefore locals,
    // and requireSuccess is static.
    const unsigned long error = shut(call);
    if (call == wait)
        requireSuccess(error, here);
    return *this;
}

unsigned long IMMDevice::shut(CallType call)
{
    MediaBlock block;
    const IWindowWatch watch(*window);
    const unsigned long answer = send(MEDIA_CLOSE, call, block, userWord);
    // A close that waits tells the observers within send. If one of them has deleted the device,
    // the members below no longer exist.
    if (watch.isGone())
        return answer;
    releaseAlias(aliasName);
    // With 0 the device can be opened again. The name goes too, so a later open without a name
    // doesn't find the old one.
    id = 0;
    name = "";
    hasUse = false;
    state = closed;
    return answer;
}

IMMDevice& IMMDevice::acquire(ShareMode mode, Boolean queue, CallType call)
{
    MediaBlock block;
    perform(
        MEDIA_ACQUIRE, call | static_cast<unsigned long>(mode) | (queue ? ACQUIRE_IN_LINE : 0u),
        block,
        IExceptionLocation::in("immdev", "IMMDevice::acquire(ShareMode,IBase::Boolean,CallType)"));
    return *this;
}

IMMDevice& IMMDevice::release(CallType call)
{
    requireOpen(IExceptionLocation::in("immdev", "IMMDevice::release(CallType)"));
    MediaBlock block;
    // Unlike acquire, this doesn't throw an error of the services; lastError has it.
    send(MEDIA_RELEASE, call, block, userWord);
    return *this;
}

IMMDevice& IMMDevice::removeNotifications(unsigned short messageId)
{
    const std::uint32_t first = messageId ? messageId : +MM_COMMAND_ENDED;
    const std::uint32_t last = messageId ? messageId : +MM_DEVICE_EVENT;
    QueueMessage message;
    // Each call takes one message out of the queue, until none of the range is left. A single kind
    // is a range of one.
    while (WinPeekMsg(0, &message, static_cast<WindowHandle>(window->handle()), first, last, true))
        ;
    return *this;
}

// ---- Commands

static constexpr int mostAttempts = 10; // at a device that others take again and again

unsigned long IMMDevice::sendCommand(unsigned short command, unsigned long flags, void* block,
                                     unsigned short userParameter) const
{
    const auto number = static_cast<unsigned short>(id);
    unsigned long answer = mmSendCommand(number, command, flags, block, userParameter);
    // The first attempt can be followed by ten more, each after taking the device back. Acquiring
    // waits and may call observers, so the watch is asked before the next attempt.
    for (int i = 0; answer == MEDIA_USE_LOST && i < mostAttempts; ++i) {
        const IWindowWatch watch(*window);
        const_cast<IMMDevice*>(this)->acquire(anyUse, false, wait);
        if (watch.isGone())
            return MEDIA_OK;
        answer = mmSendCommand(number, command, flags, block, userWord);
    }
    // Stored before anyone is told, so an observer finds it in lastError. Commands that the
    // observer sends may replace it, hence the local answer is returned.
    error = static_cast<std::uint32_t>(answer);
    tellFollowers(command);
    // Comes last, because an observer may delete the device; after it only the local answer is
    // used.
    if (!answer && flags & CALL_WAIT)
        notifyOfEnd(command);
    return answer;
}

unsigned long IMMDevice::sendCommand(unsigned short command, unsigned long flags, void* block) const
{
    return sendCommand(command, flags, block, userWord);
}

unsigned long IMMDevice::send(unsigned short command, unsigned long flags, MediaBlock& block,
                              unsigned short userParameter) const
{
    block.window = static_cast<WindowHandle>(window->handle());
    // The services get the address of the MediaBlock part, so it has to be the first part of each
    // larger record.
    return sendCommand(command, flags, &block, userParameter);
}

void IMMDevice::tellFollowers(unsigned short command) const
{
    static constexpr unsigned short questions[] = {MEDIA_STATUS, MEDIA_CAPABILITY,
                                                   MEDIA_INFORMATION};
    // Questions are left out: a follower that asks for the mode on hearing of a change would
    // otherwise cause the next message itself, without end.
    if (isFollowed && !std::ranges::count(questions, command))
        window->postEvent(DM_MODE_CHANGED);
}

void IMMDevice::notifyOfEnd(unsigned short command) const
{
    auto& self = const_cast<IMMDevice&>(*this);
    const IMMNotifyEvent event(IEvent(window->handle(), MM_COMMAND_ENDED,
                                      static_cast<unsigned long>(userWord) << 16,
                                      commandWord(command)));
    // The event is copied into the function, because IMMDeviceSteps may keep it until long after
    // this call. The device is only referred to; the steps drop what waits once its window is
    // gone.
    IMMDeviceSteps::notify(self, [&self, event] {
        self.notifyObservers(INotificationEvent(commandNotifyId, self, true, &event));
    });
}

void IMMDevice::sendString(const IString& text, IString& answer, unsigned short userParameter) const
{
    char buffer[513];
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
    // The answer has the length of the whole buffer, blanks included where nothing was written.
    // Errors aren't thrown; callers such as open look at lastError.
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
    // Works even if an observer deletes the device during send: the error comes as a value, and
    // the check needs no member.
    requireSuccess(send(command, flags, block, userWord), location);
}

void IMMDevice::requireOpen(const IExceptionLocation& location) const
{
    if (!isOpen())
        IException::assertState("isOpen()", location);
}

void IMMDevice::requireSuccess(unsigned long error, const IExceptionLocation& location,
                               const char* callName)
{
    if (error)
        throwMediaError(error, callName, location);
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
    // A handler that has been chosen stays; the default one only fills the gap.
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
            IExceptionLocation::in("immdev1",
                                   "IMMDevice::setNotificationHandler(IMMDeviceNotifyHandler*)"));
    window->setNotificationHandler(notifyHandler);
    return *this;
}

IMMDeviceNotifyHandler* IMMDevice::notificationHandler() const
{
    // Gives 0 if the window has no handler or one of another class.
    return dynamic_cast<IMMDeviceNotifyHandler*>(window->notificationHandler());
}
