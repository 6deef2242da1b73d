/*
 * Keeps a record of each thread the library deals with: its id, queue, windows and variables. A
 * table under one lock holds the records, and thread-local pointers lead a thread straight to its
 * own. A thread gets its record through IThreadLife::begin(), or through current(), which adopts a
 * thread that has none yet. Both end in takeOver(), so that forgetThread() runs when the thread
 * exits, destroys its windows and ends that life. cleanUp() takes windowLock() before the lock of
 * the table; taking them the other way round elsewhere could block both threads for good.
 */
#include "istthrd.h"
#include "iexcept.hpp"
#include "ireslock.hpp"
#include "platform/window/window.h"
#include <algorithm>

namespace {
struct Table
{
    IPrivateResource lock;
    std::vector<IStartedThread*> threads; // null for a free place
};
}

static Table& table()
{
    // Never deleted, so that threads which end late still find it.
    static Table& table = *new Table;
    return table;
}

static constinit thread_local const IThreadLife* ownLife = nullptr;
static constinit thread_local IStartedThread* own = nullptr; // its record
// Changes when a thread leaves the table, which ends the cursors.
static constinit std::atomic<unsigned long> generation = 1;

// The windows that a thread leaves behind go while their objects can still be found.
static void destroyWindows()
{
    try {
        WinDestroyMsgQueue(QUEUE_CURRENT);
    } catch (...) { // nobody is left to hear of it
    }
}

static void forgetThread(uint32_t)
{
    // Comes first, while the thread-local record still leads windowsOf() to the objects of these
    // windows.
    if (own)
        destroyWindows();
    if (const IThreadLife* life = std::exchange(ownLife, nullptr)) {
        // Cleared before the life ends, since the record may go with it.
        own = nullptr;
        life->end();
        delete life;
    }
}

// Takes ownership: forgetThread() deletes the life, so it must have been made with new. The hook
// is added just once for the whole process, by whichever thread comes here first.
static void takeOver(const IThreadLife* life)
{
    static const bool isWatching = (addThreadExitHook(forgetThread), true);
    static_cast<void>(isWatching);
    ownLife = life;
    own = &*life->record;
}

static constinit std::atomic<unsigned long> recordsMade = 0;

// An id of 0 makes a record for a thread that has yet to start.
IStartedThread::IStartedThread(unsigned long id)
    : serialNumber(++recordsMade), id(id), started(id != 0),
      autoInitGUI(IThread::defaultAutoInitGUI()), queueSize(IThread::defaultQueueSize()),
      stackSize(IThread::defaultStackSize())
{}

IStartedThread::~IStartedThread()
{
    // Another thread may be looking for a window in it.
    IResourceLock lock(windowLock());
    windowSet.reset();
}

IStartedThread& IStartedThread::current()
{
    if (!own) {
        IStartedThread* thread = locate(currentThreadId());
        // locate() has added a count for its caller, and the new life takes charge of it.
        takeOver(new IThreadLife{thread, {}, thread->life});
    }
    return *own;
}

bool IThreadLife::begin() const
{
    // Done even if the record has moved on to another life, because the exit hook then still
    // deletes this object.
    takeOver(this);
    if (record->life != number)
        return false;
    record->id = currentThreadId();
    return true;
}

// The lock is held from the search to the entry, so two callers cannot make two records for one
// thread. enterTable() takes it again, so the lock must let the same thread in twice.
IStartedThread* IStartedThread::locate(unsigned long id)
{
    Table& table = ::table();
    IResourceLock lock(table.lock);
    for (IStartedThread* thread : table.threads)
        if (thread && thread->id == id) {
            thread->addRef();
            return thread;
        }
    if (!isAlive(id))
        IException::throwLibraryError(
            46, {"ithread", "IStartedThread::locate(const IThreadId&)", __LINE__},
            IException::invalidParameter);
    auto* thread = new IStartedThread(id);
    thread->enterTable();
    return thread;
}

bool IStartedThread::isAlive(unsigned long id)
{
    uint32_t thread = id;
    // Thread 1 and the caller count as alive without asking. WAIT_NOT makes the call return at
    // once, and its error says that the thread still runs. An id of 0 must not get that far,
    // because there it does not name a particular thread.
    return id == 1 || id == currentThreadId() ||
           (id != 0 && DosWaitThread(&thread, WAIT_NOT) == ERROR_THREAD_NOT_TERMINATED);
}

bool IStartedThread::isStarted()
{
    // For a thread that was not started here the system is asked each time until it reports the
    // end. After that the answer stays false.
    if (!startedHere && started)
        started = isAlive(id);
    return startedHere || started;
}

const ThreadInfo* IStartedThread::info() { return isStarted() ? threadInfo(id) : nullptr; }

void IStartedThread::enterTable()
{
    Table& table = ::table();
    IResourceLock lock(table.lock);
    if (inTable)
        return;
    // The first free place is used again, so the table grows only when it is full. insert() may
    // move the elements, which is why its result replaces the old iterator.
    auto place = std::find(table.threads.begin(), table.threads.end(), nullptr);
    if (place == table.threads.end())
        place = table.threads.insert(place, nullptr);
    *place = this;
    inTable = true;
    started = true;
    // The table holds a count of its own, which leaveTable() gives back.
    addRef();
}

void IStartedThread::leaveTable()
{
    Table& table = ::table();
    IResourceLock lock(table.lock);
    if (!inTable)
        return;
    *std::find(table.threads.begin(), table.threads.end(), this) = nullptr;
    inTable = false;
    // This may be the last count, so a caller that goes on using the record needs one of its own,
    // as cleanUp() has.
    removeRef();
}

void IStartedThread::cleanUp(unsigned endedLife)
{
    // These end after the locks are open again.
    IReference<IStartedThread> keepAlive = (addRef(), this);
    IReference<IThreadFn> endedFunction;
    std::unique_ptr<IWindowSet> oldWindows;

    IResourceLock windows(windowLock()), lock(table().lock);
    // Each life is cleaned up once. If life is 3, a call with 3 raises it to 4, and a second call
    // with 3 changes nothing, even if the record serves a new thread by then.
    if (life != endedLife)
        return;
    ++life;
    // Raised under the lock and before the place becomes free, so a cursor that is still valid
    // does not point to an empty place.
    ++generation;
    std::swap(windowSet, oldWindows);
    std::swap(function, endedFunction);
    // No search for a real thread finds the record any more.
    id = static_cast<unsigned long>(-1);
    queue = anchor = 0;
    loopDepth = 0;
    leaveTable();
    started = startedHere = false;
}

// A variable that was never set reads as empty, just like one that was set to an empty text.
IString IStartedThread::variable(const IString& name) const
{
    IResourceLock lock(table().lock);
    auto end = variables + variableCount;
    auto found =
        std::find_if(variables, end, [&](auto& variable) { return variable.name == name; });
    return found == end ? IString() : found->value;
}

void IStartedThread::setVariable(const IString& name, const IString& value)
{
    IResourceLock lock(table().lock);
    auto end = variables + variableCount;
    auto found =
        std::find_if(variables, end, [&](auto& variable) { return variable.name == name; });
    if (found == end) {
        if (variableCount == maxVariables)
            IException::throwLibraryError(
                66, {"ithread", "IStartedThread::setVariable(const IString&,const IString&)",
                     __LINE__});
        // The search ended at the first unused element: with 3 variables that is the one at index
        // 3. The check above makes sure that it exists.
        found->name = name;
        ++variableCount;
    }
    found->value = value;
}

// The pointer is used after the lock of the table is open again. For the windows of another thread
// the caller should hold windowLock(), which cleanUp() needs before it takes the set away.
IWindowSet* IStartedThread::windowsOf(unsigned long threadId)
{
    if (own && own->id == threadId)
        return own->windowSet.get();
    IResourceLock lock(table().lock);
    for (IStartedThread* thread : table().threads)
        if (thread && thread->id == threadId)
            return thread->windowSet.get();
    return nullptr;
}

std::vector<const IWindowSet*> IStartedThread::allWindows()
{
    IResourceLock lock(table().lock);
    std::vector<const IWindowSet*> sets;
    for (IStartedThread* thread : table().threads)
        if (thread && thread->windowSet)
            sets.push_back(thread->windowSet.get());
    return sets;
}

IWindowSet& IStartedThread::windows()
{
    // The set is made on first use. Until then windowsOf() gives null, and a cursor that does not
    // want all threads passes this one over.
    IResourceLock lock(table().lock);
    if (!windowSet)
        windowSet = std::make_unique<IWindowSet>(300);
    return *windowSet;
}

IString IStartedThread::asDebugInfo() const
{
    IResourceLock lock(table().lock);
    const auto& threads = table().threads;
    const unsigned long place = std::find(threads.begin(), threads.end(), this) - threads.begin();
    const IThreadFn* fnObj = function ? &*function : nullptr;
    const auto number = [](unsigned long value) { return IString(value); };
    const auto address = [](const void* object) {
        return IString(reinterpret_cast<unsigned long>(object));
    };
    // Slot 0 is printed for the first place as well as for a record outside the table; inArray
    // tells them apart.
    return "IStartedThread(" + IRefCounted::asDebugInfo() + ",useCount=" + number(useCount) +
           ",id=" + IThreadId(id).asDebugInfo() +
           ",hmq=" + IMessageQueueHandle(queue).asDebugInfo() +
           ",hab=" + IAnchorBlockHandle(anchor).asDebugInfo() + ",inArray=" + number(inTable) +
           ",started=" + number(started) + ",startedHere=" + number(startedHere) +
           ",xwStartedHere=" + number(startedHere && autoInitGUI) +
           ",autoInitXW=" + number(autoInitGUI) + ",slot=" + number(inTable ? place : 0) +
           ",pTIB=" + address(threadInfo(id)) + ",queueSize=" + number(queueSize) +
           ",stkSize=" + number(stackSize) + ",fCount=" + number(serialNumber) +
           ",priorityClass=" + number(priorityClass) + ",priorityLevel=" + IString(priorityLevel) +
           ",fnObj=" + address(fnObj) + ",windowList=" + address(windowSet.get()) + ")";
}

IString IStartedThread::tableDebugInfo()
{
    IResourceLock lock(table().lock);
    const auto& threads = table().threads;
    IString texts;
    // By reference, because the address of the element shows whether it is the first and needs no
    // comma.
    for (IStartedThread* const& thread : threads)
        texts += (&thread == &threads.front() ? "" : ",") +
                 (thread ? thread->asDebugInfo() : IString("0"));
    return "IStartedThread::(arraySize=" + IString(threads.size()) +
           ",threads=" + IString(reinterpret_cast<unsigned long>(threads.data())) + "->[" + texts +
           "])";
}

IBase::Boolean IThread::Cursor::setToFirst()
{
    index = 0;
    generation = ::generation;
    // One before the first place, so that setToNext() begins at 0. The generation is set before
    // that call, which would otherwise refuse an outdated cursor.
    --index;
    return setToNext();
}

IBase::Boolean IThread::Cursor::setToNext()
{
    IResourceLock lock(table().lock);
    auto& threads = table().threads;
    // Checked under the lock, so that no thread can be cleaned up between this check and the
    // search.
    if (!isValid())
        return false;
    while (++index < threads.size())
        if (threads[index] && threads[index]->id != 0 && (allThreads || threads[index]->windowSet))
            return true;
    invalidate();
    return false;
}

IBase::Boolean IThread::Cursor::isValid() const { return generation == ::generation; }

IThreadId IThread::Cursor::threadId() const
{
    IResourceLock lock(table().lock);
    if (!isValid())
        IException::assertParameter("this->isValid()",
                                    {"ithread", "IThread::Cursor::threadId() const", __LINE__});
    return table().threads[index]->id.load();
}
