/*
 * Starts and controls threads, and runs the message loops of those that have windows. An IThread
 * is a counted reference to an IStartedThread, which holds the settings, the id and the state of
 * the loops, and which copies share. start() fills it in, creates the system's thread and records
 * its id; on the new thread runStartedThread() makes a message queue if wanted, sets the priority,
 * runs the function and takes the queue down. Settings made before the start wait in the shared
 * object. The single ICurrentThread looks up the calling thread's object at each call, so it
 * serves all threads.
 */
#include "ithread.hpp"
#include "iexcept.hpp"
#include "ithread_data.h"
#include "librarymessages.h"
#include "platform/kernel/timeouts.h"
#include "platform/window/messages.h"
#include "platform/window/window.h"
#include "runtel.hpp"

// Atomic, as threads may read and set these at the same time, and constinit, so that they have
// their values before the constructor of another static object can start a thread.
static constinit std::atomic<unsigned long> newStackSize = 32768;
static constinit std::atomic<long> newQueueSize = 30;
static constinit std::atomic<int> guiProcess = -1; // not known yet

namespace {
// Gives a plain function the interface that start() works with. The argument is only passed on: it
// must stay valid until the thread has used it, and is not deleted here.
class IThreadFunctionAdapter : public IThreadFn
{
public:
    IThreadFunctionAdapter(IThread::Function function, void* argument)
        : function(function), argument(argument)
    {}
    void run() override { function(argument); }

private:
    IThread::Function function;
    void* argument;
};

// The same for functions that take a number instead of a pointer.
class IThreadSystemFunctionAdapter : public IThreadFn
{
public:
    IThreadSystemFunctionAdapter(IThread::SystemFunction function, unsigned long argument)
        : function(function), argument(argument)
    {}
    void run() override { function(argument); }

private:
    IThread::SystemFunction function;
    unsigned long argument;
};
}

static void requireDone(ReturnCode code, const char* callName, const ICaller& caller)
{
    if (code != NO_ERROR)
        IException::throwSystemError(code, callName, IExceptionLocation::in("ithread", caller));
}

// A thread may end just before it is asked for something, which is no failure. One that was never
// started has no id.
static ReturnCode unlessEnded(ReturnCode code, const IThreadId& id)
{
    // So stop() on a thread that was never started throws, and on one that has ended it doesn't.
    return code == ERROR_INVALID_THREADID && id ? ReturnCode{NO_ERROR} : code;
}

// The destructor gives up one reference and neither constructor adds one, so a new object and the
// one from locate() must come with theirs already counted.
IThread::IThread() : thread(new IStartedThread) {}
IThread::IThread(const IThreadId& id) : thread(IStartedThread::locate(id)) {}

// IThread() has finished when start() runs, so if that throws, the destructor still gives the
// reference back.
IThread::IThread(const IReference<IThreadFn>& function, Boolean withQueue) : IThread()
{
    start(function, withQueue);
}
IThread::IThread(Function function, void* argument, Boolean withQueue) : IThread()
{
    start(function, argument, withQueue);
}
IThread::IThread(SystemFunction function, unsigned long argument, Boolean withQueue) : IThread()
{
    start(function, argument, withQueue);
}

// Asks startedThread() instead of taking the member: a copy of IThread::current() then stays with
// the thread that made it, whichever thread uses it later.
IThread::IThread(const IThread& other) : IVBase(), thread(other.startedThread())
{
    thread->addRef();
}

IThread& IThread::operator=(const IThread& other)
{
    IStartedThread* taken = other.startedThread();
    // The new reference is counted before the old one is given up. Otherwise assigning an object
    // to itself could delete what it is about to keep.
    taken->addRef();
    std::exchange(thread, taken)->removeRef();
    return *this;
}

IThread::~IThread() { thread->removeRef(); }

IString IThread::asString() const { return "IThread(" + IString(id().asUnsigned()) + ")"; }

IString IThread::asDebugInfo() const
{
    return "IThread(" + IVBase::asDebugInfo() +
           ",thread=" + IString(reinterpret_cast<unsigned long>(startedThread())) + "->" +
           startedThread()->asDebugInfo() + ")";
}

ICurrentThread& IThread::current()
{
    // Never deleted, so that the destructors of static objects can still use it at the end of the
    // program.
    static ICurrentThread& current = *new ICurrentThread;
    return current;
}

IThreadId IThread::currentId() { return currentThreadId(); }

// Runs on the new thread.
static void runStartedThread(void* life)
{
    // What arrives is the number of this life of the thread, not a pointer. Without a function
    // there is nothing to run, and the thread ends before it has made a queue.
    IThreadFn* function = IStartedThread::begin(reinterpret_cast<unsigned long>(life));
    if (!function)
        return;
    ICurrentThread& current = IThread::current();
    // Read once: the function may call setAutoInitGUI(), and the queue must be taken down just
    // when it was made here.
    const bool hasQueue = current.autoInitGUI();
    if (hasQueue)
        current.initializeGUI();
    const IStartedThread& thread = IStartedThread::current();
    // A priority set before the start could only be noted, as there was no system thread yet. Here
    // it takes effect. A level of -1 means that none was set.
    if (thread.priorityClass != IApplication::noChange || thread.priorityLevel != -1)
        current.setPriority(thread.priorityClass, thread.priorityLevel);
    function->run();
    if (hasQueue)
        current.terminateGUI();
}

// The order matters: the new thread may run before _beginthread() returns, so all that it reads
// must be in place by then, and its id can only be noted afterwards.
void IThread::start(const IReference<IThreadFn>& function, Boolean withQueue)
{
    prepareToStart(function, withQueue);
    IStartedThread* thread = startedThread();
    // Stays -1 if the stack size doesn't fit into 32 bits, which threadStarted() then reports like
    // a failure of _beginthread().
    int id = -1;
    if (thread->stackSize <= UINT32_MAX)
        id = runtel::_beginthread(runStartedThread, nullptr, thread->stackSize,
                                  reinterpret_cast<void*>(thread->life.load()));
    threadStarted(thread, id);
}

// Refuses a thread that is already started, then stores what the new one needs. The checks come
// first, so that a refused start leaves the object as it was.
void IThread::prepareToStart(const IReference<IThreadFn>& function, Boolean withQueue)
{
    IStartedThread& thread = *startedThread();
    if (thread.isStarted())
        IException::throwLibraryError(
            LibraryMessage::threadStarted,
            IExceptionLocation::in(
                "ithread", "IThread::prepareToStart(const IReference<IThreadFn>&,IBase::Boolean)"));
    *function; // an empty reference throws before anything has changed
    thread.function = function;
    thread.autoInitGUI = withQueue;
    // threadStarted() stores the new id only over a 0, so an id from an earlier run would stay.
    thread.id = 0;
    thread.enterTable();
    thread.startedHere = true;
}

void IThread::threadStarted(IStartedThread* thread, int result)
{
    if (result == -1) {
        // Takes back what prepareToStart() has entered for a thread that never came to be.
        thread->cleanUp(thread->life);
        IException::throwSystemError(
            static_cast<std::uint32_t>(-1), "DosCreateThread",
            IExceptionLocation::in("ithread", "IThread::threadStarted(IStartedThread*,int)"),
            IException::outOfSystemResource);
    }
    // The thread stores its id too; it may even have ended already.
    unsigned long unknown = 0;
    // Only a 0 is replaced. If the thread has been faster, what it stored stays.
    thread->id.compare_exchange_strong(unknown, result);
}

void IThread::start(Function function, void* argument, Boolean withQueue)
{
    // The reference owns the adapter, so the caller has nothing to delete.
    start(IReference<IThreadFn>(new IThreadFunctionAdapter(function, argument)), withQueue);
}

void IThread::start(SystemFunction function, unsigned long argument, Boolean withQueue)
{
    start(IReference<IThreadFn>(new IThreadSystemFunctionAdapter(function, argument)), withQueue);
}

void IThread::stop()
{
    IStartedThread& thread = *startedThread();
    // Read before the thread is killed, so that letGo() gets the life that was meant, even if the
    // object is started anew in the meantime.
    const unsigned long life = thread.life;
    requireDone(unlessEnded(DosKillThread(id()), id()), "DosKillThread", "IThread::stop()");
    thread.letGo(life);
}

void IThread::suspend()
{
    requireDone(unlessEnded(DosSuspendThread(id()), id()), "DosSuspendThread",
                "IThread::suspend()");
}
void IThread::resume()
{
    requireDone(unlessEnded(DosResumeThread(id()), id()), "DosResumeThread", "IThread::resume()");
}

IThreadId IThread::id() const { return startedThread()->id.load(); }
IBase::Boolean IThread::isStarted() const { return startedThread()->isStarted(); }

// Can be called from another thread, as the message goes to the queue noted for this one. It ends
// one loop, the innermost that takes it. Without a loop nobody would take it, hence the exception.
void IThread::stopProcessingMsgs()
{
    IStartedThread& thread = *startedThread();
    if (thread.loopDepth == 0)
        IException::throwLibraryError(
            LibraryMessage::noMessageLoop,
            IExceptionLocation::in("ithread", "IThread::stopProcessingMsgs()"));
    IMessageQueueHandle(thread.queue).postEvent(WM_QUIT);
}

unsigned long IThread::messageLoopDepth() const { return startedThread()->loopDepth; }

IBase::Boolean IThread::autoInitGUI() const { return startedThread()->autoInitGUI; }
void IThread::setAutoInitGUI(Boolean withQueue) { startedThread()->autoInitGUI = withQueue; }
// Unless told otherwise, threads get a queue just when the program is one with windows.
IBase::Boolean IThread::defaultAutoInitGUI() { return ICurrentThread::isGUIProcess(); }

// For a running thread this is the size of its real stack, for others the one they will start
// with. setStackSize() therefore changes nothing for a thread that runs.
unsigned long IThread::stackSize() const
{
    const ThreadInfo* info = startedThread()->info();
    return info ? static_cast<char*>(info->stackLimit) - static_cast<char*>(info->stackBase)
                : startedThread()->stackSize;
}
void IThread::setStackSize(unsigned long size) { startedThread()->stackSize = size; }
unsigned long IThread::defaultStackSize() { return newStackSize; }
void IThread::setDefaultStackSize(unsigned long size) { newStackSize = size; }

long IThread::queueSize() const { return startedThread()->queueSize; }
void IThread::setQueueSize(long size) { startedThread()->queueSize = size; }
long IThread::defaultQueueSize() { return newQueueSize; }
void IThread::setDefaultQueueSize(long size) { newQueueSize = size; }

// The system keeps class and level in one number, the level in the low byte: 0x021F is class 2,
// regular, with level 31. If the thread isn't running, the noted level counts, and 0 if none was
// set.
unsigned IThread::priorityLevel() const
{
    if (const ThreadInfo* info = startedThread()->info())
        return info->second->priority & 0xFF;
    return startedThread()->priorityLevel == -1 ? 0 : startedThread()->priorityLevel;
}

IApplication::PriorityClass IThread::priorityClass() const
{
    if (const ThreadInfo* info = startedThread()->info())
        return static_cast<IApplication::PriorityClass>(info->second->priority >> 8);
    return startedThread()->priorityClass;
}

void IThread::setPriority(IApplication::PriorityClass newClass, unsigned level)
{
    IStartedThread& thread = *startedThread();
    // The present class is named instead of noChange, so that the level is taken as the new level
    // and not as a change to the old one, as in adjustPriority().
    thread.priorityClass = newClass == IApplication::noChange ? priorityClass() : newClass;
    thread.priorityLevel = level;
    // If it isn't started, runStartedThread() sets the noted priority later.
    if (isStarted())
        requireDone(unlessEnded(DosSetPriority(PRIORITY_THREAD,
                                               static_cast<PriorityClass>(thread.priorityClass),
                                               level, id()),
                                id()),
                    "DosSetPriority",
                    "IThread::setPriority(IApplication::PriorityClass,unsigned int)");
}

void IThread::adjustPriority(int change)
{
    startedThread()->priorityLevel = change;
    if (isStarted())
        requireDone(
            unlessEnded(DosSetPriority(PRIORITY_THREAD, PRIORITY_NO_CHANGE, change, id()), id()),
            "DosSetPriority", "IThread::adjustPriority(int)");
}

IString IThread::variable(const IString& name) const { return startedThread()->variable(name); }
void IThread::setVariable(const IString& name, const IString& value)
{
    startedThread()->setVariable(name, value);
}

ICurrentThread::ICurrentThread() : IThread(IThreadId(1)) {} // cursors find the main thread at once
// This is what makes the methods of IThread work on the calling thread when they are called
// through IThread::current().
IStartedThread* ICurrentThread::startedThread() const { return &IStartedThread::current(); }
IThreadId ICurrentThread::id() const { return currentThreadId(); }

// A thread with a message queue must not stop: its windows would no longer answer.
void ICurrentThread::suspend()
{
    if (isGUIInitialized())
        IException::throwLibraryError(
            LibraryMessage::threadServesWindows,
            IExceptionLocation::in("ithread", "ICurrentThread::suspend()"));
    IThread::suspend();
}

// Made at the first call and kept until terminateGUI(). If WinInitialize() fails, 0 stays and the
// next call tries again.
IAnchorBlockHandle ICurrentThread::anchorBlock() const
{
    std::atomic<unsigned long>& anchor = startedThread()->anchor;
    if (!anchor && !(anchor = WinInitialize(0)))
        IException::throwGUIError(
            "WinInitialize",
            IExceptionLocation::in("ithread", "ICurrentThread::anchorBlock() const"),
            IException::accessError, IException::unrecoverable);
    return anchor.load();
}

// The noted queue is checked, as it may have been destroyed since. Failing that, the thread may
// have a queue that initializeGUI() didn't make, which QUEUE_CURRENT stands for. The handle is
// empty if there is neither.
IMessageQueueHandle ICurrentThread::messageQueue() const
{
    const unsigned long queue = startedThread()->queue;
    if (queue && WinQueryQueueInfo(queue, nullptr, 0))
        return queue;
    return WinQueryQueueInfo(QUEUE_CURRENT, nullptr, 0) ? IMessageQueueHandle(QUEUE_CURRENT)
                                                        : IMessageQueueHandle();
}

// The queue decides. Asking has a side effect: anchorBlock() makes the anchor block if there is
// none yet.
IBase::Boolean ICurrentThread::isGUIInitialized() const { return anchorBlock() && messageQueue(); }

// Can be called repeatedly: if the thread has a queue, whoever made it, nothing is created. A size
// of 0 takes the one from setQueueSize().
void ICurrentThread::initializeGUI(long size)
{
    const IAnchorBlockHandle anchor = anchorBlock();
    if (messageQueue())
        return;
    const unsigned long queue = WinCreateMsgQueue(anchor, size ? size : queueSize());
    if (!queue)
        IException::throwGUIError(
            "WinCreateMsgQueue",
            IExceptionLocation::in("ithread", "ICurrentThread::initializeGUI(long)"),
            IException::accessError, IException::unrecoverable);
    startedThread()->queue = queue;
}

// The queue goes first, while its anchor block still exists. The anchor is set to 0 as it is
// taken, so that a second call doesn't end it again and anchorBlock() can make a new one.
void ICurrentThread::terminateGUI()
{
    if (IMessageQueueHandle queue = messageQueue())
        WinDestroyMsgQueue(queue);
    startedThread()->queue = 0;
    if (unsigned long anchor = startedThread()->anchor.exchange(0))
        WinTerminate(anchor);
}

namespace {
// Counts a message loop for as long as it runs, whatever ends it.
class LoopScope
{
public:
    LoopScope() { ++IStartedThread::current().loopDepth; }
    ~LoopScope()
    {
        IStartedThread& thread = IStartedThread::current();
        // No more loops can be due to end than still run. With 2 due, the loop at depth 2 leaves
        // 1, and the one at depth 1 leaves 0. Without this the 2 would stay, and the next loop, at
        // depth 1, would end at once.
        thread.loopsToEnd = std::min(thread.loopsToEnd.load(), --thread.loopDepth);
    }
};
}

// The thread's last frame went while another loop ran inside this one, and took the quit message. A
// handler may have opened a new frame since.
static bool mustEndLoop(IStartedThread& thread)
{
    // Loops at a depth up to loopsToEnd have to end. With 2 due and three running, the innermost
    // goes on and the two outer ones end when control comes back to them.
    if (thread.loopDepth > thread.loopsToEnd)
        return false;
    // With a primary window there again, the thread has work to do, so the outer loops go on as
    // well.
    if (IStartedThread::hasPrimaryWindow(thread.id))
        thread.loopsToEnd = 0;
    return thread.loopsToEnd;
}

// A quit message can name one window, which is then asked to close.
static void closeWindow(const IWindowHandle& window)
{
    // The window may have gone while the message waited. SC_CLOSE is what the system menu sends,
    // so its handlers are asked as if the user had closed it.
    if (window.isValid())
        window.postEvent(WM_SYSCOMMAND, SC_CLOSE);
}

// Runs until a quit message that names no window, or until mustEndLoop() says so. Handlers may
// call it again from inside, for a loop within this one.
void ICurrentThread::processMsgs()
{
    if (!isGUIInitialized())
        initializeGUI();
    const IAnchorBlockHandle anchor = anchorBlock();
    const LoopScope scope;
    QueueMessage message;
    // Asked before each wait: if an inner loop has taken the quit message, WinGetMsg() would wait
    // for one that doesn't come again.
    while (!mustEndLoop(*startedThread())) {
        // It returns false for WM_QUIT alone. If that names a window in p2, only the window is
        // asked to close and the loop goes on.
        if (WinGetMsg(anchor, &message, 0, 0, 0))
            WinDispatchMsg(anchor, &message);
        else if (message.p2)
            closeWindow(message.p2);
        else
            return;
    }
    // The loop inside may have ended for another reason, and have left the quit message.
    WinPeekMsg(anchor, &message, 0, WM_QUIT, WM_QUIT, true);
}

unsigned long ICurrentThread::remainingStack() const
{
    char here;
    ThreadInfo* info;
    ProcessInfo* process;
    DosGetInfoBlocks(&info, &process);
    // The stack grows down towards stackBase, so the distance from a local variable to it is what
    // is left.
    return &here - static_cast<char*>(info->stackBase);
}

void ICurrentThread::sleep(unsigned long milliseconds) { DosSleep(timeOutOf(milliseconds)); }

void ICurrentThread::waitFor(const IThread& other)
{
    static const char function[] = "ICurrentThread::waitFor(const IThread&)";
    const IThreadId tid = other.id();
    // Thread 1 is the main thread, which ends with the program: the wait would have no end. The
    // same holds for a thread that waits for itself.
    if (tid == 1)
        IException::assertParameter("tid.asUnsigned() != 1",
                                    IExceptionLocation::in("ithread", function));
    if (tid == id())
        IException::assertParameter("tid != IThread::current().id()",
                                    IExceptionLocation::in("ithread", function));
    uint32_t thread = tid;
    // To DosWaitThread() a 0 means whichever thread ends next, so one that was never started must
    // not get that far.
    if (thread == 0)
        return;
    const ReturnCode code = DosWaitThread(&thread, WAIT_UNTIL_ENDED);
    // An unknown id means that the thread has already ended, which is all that was wanted.
    if (code != ERROR_INVALID_THREADID)
        requireDone(code, "DosWaitThread", function);
}

void ICurrentThread::waitForAllThreads()
{
    if (id() != 1)
        IException::assertParameter(
            "this->id().asUnsigned() == 1",
            IExceptionLocation::in("ithread", "ICurrentThread::waitForAllThreads()"));
    uint32_t any = 0;
    // The call stores the id of the thread that ended, so it is set back to 0 to ask for another.
    // The loop ends when the call fails, as it does when no thread is left.
    while (DosWaitThread(&any, WAIT_UNTIL_ENDED) == NO_ERROR)
        any = 0;
}

// Returns the id of the thread that ended. Unlike in waitForAllThreads(), having none to wait for
// is an exception here.
IThreadId ICurrentThread::waitForAnyThread()
{
    uint32_t ended = 0;
    requireDone(DosWaitThread(&ended, WAIT_UNTIL_ENDED), "DosWaitThread",
                "ICurrentThread::waitForAnyThread()");
    return ended;
}

// On the main thread this ends the whole program with the status, on others just the calling
// thread.
void ICurrentThread::exit(unsigned long status)
{
    if (id() == 1)
        runtel::exit(status);
    DosExit(EXIT_THREAD, status);
}

IBase::Boolean ICurrentThread::isGUIProcess()
{
    // The system is asked once and the answer kept. If two threads get here together, both store
    // the same.
    if (guiProcess == -1) {
        ThreadInfo* thread;
        ProcessInfo* process;
        DosGetInfoBlocks(&thread, &process);
        guiProcess = process->type == PROCESS_WINDOWS;
    }
    return guiProcess != 0;
}

// Overrides what the system says, and with it the default for queues of threads made later.
void ICurrentThread::setGUIProcess(Boolean isGUIProcess) { guiProcess = isGUIProcess; }
