/*
 * Keeps a table of reference-counted records through which threads find each other's windows,
 * message loops and variables. A thread reaches its own record by a thread-local pointer, that of
 * another one by a search for the id under the table lock. Entering the table begins a numbered
 * life, and a clean-up names the life it means, so that a late one can't touch a record that
 * serves another start. When a thread exits, a hook first destroys its windows, then takes its
 * record out, which also ends the cursors.
 */
#include "ithread_data.h"
#include "iexcept.hpp"
#include "iwindow.hpp"
#include "librarymessages.h"
#include "platform/window/window.h"
#include "tablelock.h"
#include <algorithm>

static void forgetThread(uint32_t id);

namespace {
struct Table
{
    // The hook is in place before the first record can enter the table.
    Table() { addThreadExitHook(forgetThread); }

    ITableLock lock;
    std::vector<IStartedThread*> threads; // null for a free place
};
}

static Table& table()
{
    // Never deleted, so that a thread that ends while static objects are being destroyed still
    // finds the table and its lock.
    static Table& table = *new Table;
    return table;
}

static constinit thread_local IStartedThread* own = nullptr; // its record, one use held
// Changes when a thread leaves the table, which ends the cursors.
static constinit std::atomic<unsigned long> generation = 1;

static constinit std::atomic<unsigned long> recordsMade = 0;

IStartedThread::IStartedThread(unsigned long id)
    : serialNumber(++recordsMade), id(id), started(id != 0),
      autoInitGUI(IThread::defaultAutoInitGUI()), queueSize(IThread::defaultQueueSize()),
      stackSize(IThread::defaultStackSize())
{}

IStartedThread::~IStartedThread()
{
    // Another thread may be looking for a window in it.
    IResourceLock lock(windowLock());
    // Done by hand, because members are destroyed after this body, when the lock is open again.
    windowSet.reset();
}

// Under the lock of the table.
static IStartedThread* find(unsigned long id)
{
    // Several records may have the id 0 at once, those whose threads have not begun to run, so 0
    // finds none of them.
    for (IStartedThread* thread : table().threads)
        if (id != 0 && thread && thread->id == id)
            return thread;
    return nullptr;
}

// The windows that a thread leaves behind go while their objects can still be found.
static void destroyWindows(unsigned long) { WinDestroyMsgQueue(QUEUE_CURRENT); }

// Whoever made the record. A destructor that runs here may ask for it once more.
static void forgetRecords(unsigned long id)
{
    while (IReference<IStartedThread> ended = IStartedThread::known(id)) {
        if (IStartedThread* left = std::exchange(own, nullptr))
            left->removeRef();
        // Takes the record out of the table, so the loop goes round again only if a destructor has
        // made a new one.
        ended->cleanUp(ended->life);
    }
}

static void forgetThread(uint32_t id)
{
    // The windows go first, as their objects are found through the record that the second step
    // clears. Each step has its own try, so a failure in the first doesn't keep the second from
    // running.
    for (const auto step : {destroyWindows, forgetRecords})
        try {
            step(id);
        } catch (...) { // nobody is left to hear of it
        }
}

IStartedThread& IStartedThread::current()
{
    const unsigned long id = currentThreadId();
    // The ids differ once cleanUp has set the record's to -1, as after letGo. The thread then
    // moves on to the record that locate finds or makes, and gives up its use of the former one.
    if (!own || own->id != id)
        if (IStartedThread* former = std::exchange(own, locate(id)))
            former->removeRef();
    return *own;
}

IThreadFn* IStartedThread::begin(unsigned long life)
{
    IResourceLock lock(table().lock);
    // Searches by life, since the id is not in the record until the new thread writes it here. A
    // record cleaned up before has left the table and isn't found.
    for (IStartedThread* thread : table().threads)
        if (thread && thread->life == life) {
            thread->id = currentThreadId();
            // This use belongs to the thread's own pointer; the table has another.
            thread->addRef();
            own = thread;
            return &*thread->function;
        }
    return nullptr;
}

IStartedThread* IStartedThread::known(unsigned long id)
{
    IResourceLock lock(table().lock);
    IStartedThread* thread = find(id);
    // Counted while the lock is held, else the record could be deleted between the search and the
    // use.
    if (thread)
        thread->addRef();
    return thread;
}

IStartedThread* IStartedThread::locate(unsigned long id)
{
    // Held from the search to the entry, so two callers can't make two records for one id. The
    // lock is taken again inside known and enterTable.
    IResourceLock lock(table().lock);
    if (IStartedThread* thread = known(id))
        return thread;
    if (!isAlive(id))
        IException::throwLibraryError(
            LibraryMessage::noSuchThread,
            IExceptionLocation::in("ithread", "IStartedThread::locate(const IThreadId&)"),
            IException::invalidParameter);
    auto* thread = new IStartedThread(id);
    thread->enterTable();
    return thread;
}

bool IStartedThread::isAlive(unsigned long id)
{
    uint32_t thread = id;
    // WAIT_NOT makes this a question, not a wait: the error says that the thread still runs.
    // Thread 1 and the caller count as alive without asking.
    return id == 1 || id == currentThreadId() ||
           (id != 0 && DosWaitThread(&thread, WAIT_NOT) == ERROR_THREAD_NOT_TERMINATED);
}

bool IStartedThread::isStarted()
{
    // A thread started here counts as started until cleanUp says otherwise. For others the system
    // is asked, and once the answer is no, it stays so until the record enters the table again.
    if (!startedHere && started)
        started = isAlive(id);
    return startedHere || started;
}

const ThreadInfo* IStartedThread::info() { return isStarted() ? threadInfo(id) : nullptr; }

void IStartedThread::enterTable()
{
    static constinit unsigned long lives = 0;
    Table& table = ::table();
    IResourceLock lock(table.lock);
    if (inTable)
        return;
    // Free places are used again and the vector never shrinks, so the index of a record holds for
    // as long as it is in the table.
    auto place = std::find(table.threads.begin(), table.threads.end(), nullptr);
    if (place == table.threads.end())
        place = table.threads.insert(place, nullptr);
    *place = this;
    inTable = true;
    started = true;
    // The first life is 1, so 0 marks a record that was never in the table.
    life = ++lives;
    addRef();
}

// The caller holds the table lock and has seen that inTable is set, as the place found is written
// to unchecked. It also needs a use of its own: the table's may be the last.
void IStartedThread::leaveTable()
{
    Table& table = ::table();
    *std::find(table.threads.begin(), table.threads.end(), this) = nullptr;
    inTable = false;
    removeRef();
}

void IStartedThread::cleanUp(unsigned long endedLife)
{
    // These end after the locks are open again.
    IReference<IStartedThread> keepAlive = (addRef(), this);
    IReference<IThreadFn> endedFunction;
    std::unique_ptr<IWindowSet> oldWindows;

    IResourceLock windows(windowLock()), lock(table().lock);
    if (!inTable || life != endedLife)
        return;
    ++generation;
    std::swap(windowSet, oldWindows);
    std::swap(function, endedFunction);
    // As 32 bits this is 4294967295, not the 0 of a record yet to run. The ended thread's id no
    // longer leads here.
    id = static_cast<std::uint32_t>(-1);
    queue = anchor = 0;
    loopDepth = loopsToEnd = 0;
    leaveTable();
    started = startedHere = false;
}

void IStartedThread::letGo(unsigned long stoppedLife)
{
    // Made before the locks are taken, so if the life is already over, the spare record is
    // destroyed after they are open.
    const IReference<IStartedThread> rest(new IStartedThread(id));

    IResourceLock windows(windowLock()), lock(table().lock);
    if (!inTable || life != stoppedLife)
        return;
    std::swap(windowSet, rest->windowSet);
    // The thread may still be inside this function. The swap leaves null behind, so cleanUp
    // doesn't release it.
    std::swap(function, rest->function);
    rest->queue = queue.load();
    rest->anchor = anchor.load();
    rest->loopDepth = loopDepth.load();
    rest->isStopped = true;
    // Enters before the old record leaves, both under one lock: nobody else sees the thread
    // without a record or with two.
    rest->enterTable();
    cleanUp(stoppedLife);
}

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
    // The search ends at the first unused place, so a new name goes there: with 3 variables it
    // becomes variables[3]. At 16 a new name throws, while a known one can still get another
    // value.
    if (found == end) {
        if (variableCount == maxVariables)
            IException::throwLibraryError(
                LibraryMessage::noRoomForVariable,
                IExceptionLocation::in(
                    "ithread", "IStartedThread::setVariable(const IString&,const IString&)"));
        found->name = name;
        ++variableCount;
    }
    found->value = value;
}

IWindowSet* IStartedThread::windowsOf(unsigned long threadId)
{
    if (own && own->id == threadId)
        return own->windowSet.get();
    IResourceLock lock(table().lock);
    const IStartedThread* thread = find(threadId);
    return thread ? thread->windowSet.get() : nullptr;
}

bool IStartedThread::hasPrimaryWindow(unsigned long threadId)
{
    IResourceLock lock(windowLock());
    const IWindowSet* windows = windowsOf(threadId);
    // Turned round twice: it is not so that each window is something other than a primary one,
    // hence there is a primary one.
    return windows && !windows->allElementsDo([](const IWindowEntry& entry) {
        return !entry.window->isPrimaryWindow();
    });
}

bool IStartedThread::endLoops(unsigned long threadId)
{
    IResourceLock lock(table().lock);
    IStartedThread* thread = find(threadId);
    if (!thread || thread->loopDepth == 0)
        return false;
    // The innermost loop is left to the caller. At a depth of 3 the 2 outer loops are marked, at 1
    // none.
    thread->loopsToEnd = thread->loopDepth - 1;
    return true;
}

std::vector<const IWindowSet*> IStartedThread::allWindows()
{
    IResourceLock lock(table().lock);
    std::vector<const IWindowSet*> sets;
    // The plain pointers outlast this lock because cleanUp, letGo and the destructor take the
    // window lock before they touch a set.
    for (IStartedThread* thread : table().threads)
        if (thread && thread->windowSet)
            sets.push_back(thread->windowSet.get());
    return sets;
}

IWindowSet& IStartedThread::windows()
{
    IResourceLock lock(table().lock);
    if (!windowSet)
        windowSet = std::make_unique<IWindowSet>(300);
    return *windowSet;
}

IString IStartedThread::asDebugInfo() const
{
    IResourceLock lock(table().lock);
    const auto& threads = table().threads;
    // For a record outside the table this is the table's size, and the slot is shown as 0. The
    // first place shows 0 too; inArray tells them apart.
    const unsigned long place = std::find(threads.begin(), threads.end(), this) - threads.begin();
    const IThreadFn* fnObj = function ? &*function : nullptr;
    const auto number = [](unsigned long value) { return IString(value); };
    const auto address = [](const void* object) {
        return IString(reinterpret_cast<unsigned long>(object));
    };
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

IBase::Boolean IThread::Cursor::setToFirst()
{
    index = 0;
    generation = ::generation;
    // Wraps round to the highest number, so that the ++index in setToNext begins at place 0.
    --index;
    return setToNext();
}

IBase::Boolean IThread::Cursor::setToNext()
{
    IResourceLock lock(table().lock);
    auto& threads = table().threads;
    if (!isValid())
        return false;
    while (++index < threads.size())
        if (const IStartedThread* thread = threads[index];
            thread && thread->id != 0 && !thread->isStopped && (allThreads || thread->windowSet))
            return true;
    invalidate();
    return false;
}

IBase::Boolean IThread::Cursor::isValid() const { return generation == ::generation; }

IThreadId IThread::Cursor::threadId() const
{
    IResourceLock lock(table().lock);
    if (!isValid())
        IException::assertParameter(
            "this->isValid()",
            IExceptionLocation::in("ithread", "IThread::Cursor::threadId() const"));
    // Not null while the cursor is valid: a record that leaves changes the generation, and a new
    // one takes a free place or a new one at the end.
    return table().threads[index]->id.load();
}
