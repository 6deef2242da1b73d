/*
 * Runs functions at intervals by the system's window timers. ITimer objects are counted handles to
 * slots in a table, and a timer's id is its slot plus 1000. Starting one makes an object window on
 * the calling thread; that thread's message loop brings WM_TIMER to a shared handler, which looks
 * up the slot by the id and runs its function. The slots are shared by the threads under one lock,
 * but functions are run and let go outside of it.
 */
#include "itimer.hpp"
#include "iexcept.hpp"
#include "iobjwin.hpp"
#include "istring.hpp"
#include "ithread.hpp"
#include "librarymessages.h"
#include "platform/kernel/timeouts.h"
#include "platform/window/window.h"
#include "tablelock.h"
#include <vector>

// Slot 1 has the id 1001, and the last possible slot is 31759.
static constexpr unsigned long idOfSlot0 = 1000, lastId = 32759;

namespace {
struct Slot
{
    // A running timer keeps its slot when the last object is gone, and an object keeps the slot of
    // a stopped one.
    bool isFree() const { return !function && uses == 0; }

    unsigned long interval = 1000;
    IReference<ITimerFn> function; // while it runs
    IWindowHandle window;
    unsigned long uses = 0; // by objects
};

struct SlotTable
{
    ITableLock lock;
    std::vector<Slot> slots{1}; // slot 0 is never given out
};

// Turns the messages of the timers' windows into calls of their functions.
class ITimerHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
}

static SlotTable& table()
{
    static SlotTable& table = *new SlotTable;
    return table;
}

static ITimerHandler& timerHandler()
{
    static ITimerHandler& handler = *new ITimerHandler;
    return handler;
}

// Does something with a slot under the lock.
template <class Work>
static auto withSlot(unsigned long slot, const Work& work)
{
    // The result is returned by value, so it stays good after the lock opens. A reference to the
    // slot would not: the vector may move its slots when it grows.
    IResourceLock lock(table().lock);
    return work(table().slots[slot]);
}

static unsigned long takeFreeSlot()
{
    IResourceLock lock(table().lock);
    auto& slots = table().slots;
    unsigned long slot = 1;
    while (slot < slots.size() && !slots[slot].isFree())
        ++slot;
    // Checked before the table grows: slot 31759 still gets the id 32759, slot 31760 throws.
    if (slot + idOfSlot0 > lastId)
        IException::throwLibraryError(LibraryMessage::noRoomForTimer,
                                      IExceptionLocation::in("itimer", "ITimer::ITimer()"),
                                      IException::outOfSystemResource);
    if (slot == slots.size())
        slots.emplace_back();
    slots[slot] = {.uses = 1}; // with nothing left of the timer before it
    return slot;
}

ITimer::ITimer() : slot(takeFreeSlot()) {}

// The other constructor has finished by the time start runs, so if start throws, the destructor
// still gives the slot back.
ITimer::ITimer(const IReference<ITimerFn>& function, unsigned long milliseconds) : ITimer()
{
    start(function, milliseconds);
}

ITimer::ITimer(unsigned long id) : slot(id - idOfSlot0)
{
    IResourceLock lock(table().lock);
    // An id below 1000 makes the subtraction wrap round, but the first test catches it before the
    // slot is used. 1000 itself is slot 0, which is no timer.
    if (id <= idOfSlot0 || slot >= table().slots.size() || !table().slots[slot].function)
        IException::throwLibraryError(
            LibraryMessage::noSuchTimer,
            IExceptionLocation::in("itimer", "ITimer::ITimer(unsigned long)"),
            IException::invalidParameter);
    ++table().slots[slot].uses;
}

ITimer::ITimer(const ITimer& other) : IVBase(), slot(other.slot)
{
    withSlot(slot, [](Slot& slot) { ++slot.uses; });
}

ITimer& ITimer::operator=(const ITimer& other)
{
    IResourceLock lock(table().lock);
    // Both counts change under one lock, so on assignment to itself the slot goes from 1 use to 0
    // and back without another thread taking it.
    --table().slots[slot].uses;
    slot = other.slot;
    ++table().slots[slot].uses;
    return *this;
}

ITimer::~ITimer()
{
    // Doesn't stop the timer: a function that runs goes on without an object.
    withSlot(slot, [](Slot& slot) { --slot.uses; });
}

IString ITimer::asString() const { return "ITimer(" + IString(id()) + ")"; }

IString ITimer::asDebugInfo() const
{
    return "ITimer: id = " + IString(id()) + ", interval = " + IString(interval()) +
           (isStarted() ? ", timer started" : "");
}

unsigned long ITimer::id() const { return slot + idOfSlot0; }

IBase::Boolean ITimer::isStarted() const
{
    return withSlot(slot, [](Slot& slot) { return static_cast<bool>(slot.function); });
}

unsigned long ITimer::interval() const
{
    return withSlot(slot, [](Slot& slot) { return slot.interval; });
}

ITimer& ITimer::setInterval(unsigned long milliseconds)
{
    IReference<ITimerFn> running;
    const bool isNew = withSlot(slot, [&](Slot& slot) {
        running = slot.function;
        return std::exchange(slot.interval, milliseconds) != milliseconds;
    });
    // A running timer takes a new interval only by a restart, which moves it to the calling
    // thread. The reference in running keeps the function alive between stop and start. With the
    // same interval nothing is disturbed.
    if (isNew && running) {
        stop();
        start(running);
    }
    return *this;
}

ITimer& ITimer::start(const IReference<ITimerFn>& function, unsigned long milliseconds)
{
    setInterval(milliseconds);
    return start(function);
}

ITimer& ITimer::start(const IReference<ITimerFn>& function)
{
    static const char name[] = "ITimer::start(const IReference<ITimerFn>&)";
    if (isStarted())
        IException::throwLibraryError(LibraryMessage::timerStarted,
                                      IExceptionLocation::in("itimer", name));
    *function; // an empty reference throws before anything has changed

    auto* window = new IObjectWindow;
    window->setAutoDeleteObject();
    timerHandler().handleEventsFor(window);
    // Filled in before the system timer starts, so the first WM_TIMER already finds its function.
    withSlot(slot, [&](Slot& slot) {
        slot.function = function;
        slot.window = window->handle();
    });
    if (!WinStartTimer(IThread::current().anchorBlock(), window->handle(), id(),
                       timeOutOf(interval()))) {
        // Makes the timer count as stopped again, so that a later start is possible.
        withSlot(slot, [](Slot& slot) { slot.function = nullptr; });
        delete window;
        IException::throwGUIError("WinStartTimer", IExceptionLocation::in("itimer", name));
    }
    return *this;
}

ITimer& ITimer::stop()
{
    if (!isStarted())
        return *this;
    const IWindowHandle window = withSlot(slot, [](Slot& slot) { return slot.window; });
    if (window.isValid() && !WinStopTimer(IThread::current().anchorBlock(), window, id()))
        IException::throwGUIError("WinStopTimer",
                                  IExceptionLocation::in("itimer", "ITimer::stop()"));

    IReference<ITimerFn> function; // let go outside of the lock
    // From here on the timer counts as stopped. The WM_DESTROY that follows finds no function in
    // forgetTimerOf, and a WM_TIMER still on its way runs nothing unless the slot has been started
    // again.
    withSlot(slot, [&](Slot& slot) { std::swap(slot.function, function); });
    // Another thread may just be waiting for this one.
    if (IWindow::windowWithHandle(window))
        WinDestroyWindow(window);
    else
        WinPostMsg(window, IObjectWindow::closeRequest, 0, 0);
    return *this;
}

// A thread that ends takes the windows of its timers along.
static void forgetTimerOf(const IWindowHandle& window)
{
    // Declared before the lock, so it is destroyed after the lock has opened.
    IReference<ITimerFn> function; // let go outside of the lock
    IResourceLock lock(table().lock);
    for (Slot& slot : table().slots)
        if (slot.function && slot.window == window)
            std::swap(slot.function, function);
}

IBase::Boolean ITimerHandler::dispatchHandlerEvent(IEvent& event)
{
    // The message isn't used up: the result below is false, and it goes on its way.
    if (event.eventId() == WM_DESTROY)
        forgetTimerOf(event.handle());
    if (event.eventId() != WM_TIMER)
        return false;
    const unsigned long id = event.parameter1();
    // A reference of its own, so the function may stop its timer while it runs without being
    // deleted under itself. With the lock open by then, it can also start others.
    IReference<ITimerFn> function;
    {
        IResourceLock lock(table().lock);
        if (id > idOfSlot0 && id - idOfSlot0 < table().slots.size())
            function = table().slots[id - idOfSlot0].function;
    }
    if (!function)
        return false;
    function->run(id);
    return true;
}

static unsigned long runningFrom(unsigned long slot)
{
    IResourceLock lock(table().lock);
    for (; slot < table().slots.size(); ++slot)
        if (table().slots[slot].function)
            return slot;
    // Slot 0 is never given out, so 0 can mean that no timer is left.
    return 0;
}

IBase::Boolean ITimer::Cursor::setToFirst() { return (slot = runningFrom(1)); }
IBase::Boolean ITimer::Cursor::setToNext() { return (slot = runningFrom(slot + 1)); }
// Depends on this one timer alone: others may start or stop without ending the cursor.
IBase::Boolean ITimer::Cursor::isValid() const { return slot && runningFrom(slot) == slot; }

ITimer ITimer::timerAt(const Cursor& cursor)
{
    if (!cursor.isValid())
        IException::assertParameter(
            "cursor.isValid()", IExceptionLocation::in("itimer", "ITimer::timerAt(const Cursor&)"));
    // Looks the timer up once more and throws if it has stopped since the test above.
    return ITimer(cursor.slot + idOfSlot0);
}
