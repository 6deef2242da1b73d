// Threads. An IThread names a thread, or one that is yet to be started; IThread::current() is
// always the calling one. A thread that owns windows runs a message loop.
//
// An exception that leaves a thread's function ends the program. A thread tells a window something
// by IWindow::postEvent(), with a number from 0x1000 to 0xBFFF. That throws an IInvalidRequest when
// the user has just closed the window, even right behind isValid(): catch it. Where the window's
// object may be deleted meanwhile, the thread keeps its handle() and posts by that.
// Posted events come before keys, clicks and painting: a thread with news all the time posts again
// only when the window has taken the last, as a std::atomic<bool> tells. Else the window freezes.
//
//   #include <atomic>
//   struct Count : IThreadFn
//   {
//       void run() override { ++number; }
//       std::atomic<int> number = 0;
//   };
//   IReference<Count> count = new Count;
//   IThread one(count), two(count); // both hold it
//   IThread::current().waitForAllThreads();
#pragma once
#include "iapp.hpp"
#include "iguihndl.hpp"
#include "irefcnt.hpp"

class ICurrentThread;
class IStartedThread;

// What a started thread runs. A window keeps a reference to it and asks it by a timer how far it
// is: so neither minds when the other one is gone.
class IThreadFn : public IRefCounted
{
public:
    virtual void run() = 0;
};

class IThread : public IVBase
{
public:
    using SystemFunction = void (*)(unsigned long argument);
    using Function = void (*)(void* argument);

    // Not started yet.
    IThread();
    // A thread that runs.
    explicit IThread(const IThreadId& id);
    // Starts at once. With a message queue the thread can have windows.
    explicit IThread(const IReference<IThreadFn>& function,
                     Boolean withQueue = defaultAutoInitGUI());
    IThread(Function function, void* argument, Boolean withQueue = defaultAutoInitGUI());
    IThread(SystemFunction function, unsigned long argument,
            Boolean withQueue = defaultAutoInitGUI());
    IThread(const IThread& other);
    IThread& operator=(const IThread& other);
    ~IThread() override;
    IString asString() const override;
    IString asDebugInfo() const override;

    static ICurrentThread& current();
    static IThreadId currentId();

    // With a message queue or without one as autoInitGUI() says, unless told otherwise. For a
    // thread that runs it is an IInvalidRequest: ask isStarted() first.
    void start(const IReference<IThreadFn>& function) { start(function, autoInitGUI()); }
    void start(const IReference<IThreadFn>& function, Boolean withQueue);
    void start(Function function, void* argument) { start(function, argument, autoInitGUI()); }
    void start(Function function, void* argument, Boolean withQueue);
    void start(SystemFunction function, unsigned long argument)
    {
        start(function, argument, autoInitGUI());
    }
    void start(SystemFunction function, unsigned long argument, Boolean withQueue);
    // These do nothing to a thread that has ended, and throw for one that was never started.
    virtual void stop();
    virtual void suspend();
    virtual void resume();
    virtual IThreadId id() const;
    virtual Boolean isStarted() const;
    // Ends the innermost message loop of the thread. Without one it throws: ask messageLoopDepth().
    virtual void stopProcessingMsgs();
    unsigned long messageLoopDepth() const;

    virtual Boolean autoInitGUI() const;
    virtual void setAutoInitGUI(Boolean withQueue);
    Boolean autoInitXW() const { return autoInitGUI(); } // the older names
    void setAutoInitXW(Boolean withQueue) { setAutoInitGUI(withQueue); }
    static Boolean defaultAutoInitGUI();
    virtual unsigned long stackSize() const;
    virtual void setStackSize(unsigned long size);
    static unsigned long defaultStackSize();
    static void setDefaultStackSize(unsigned long size);
    virtual long queueSize() const;
    virtual void setQueueSize(long size);
    static long defaultQueueSize();
    static void setDefaultQueueSize(long size);

    virtual unsigned priorityLevel() const;
    virtual IApplication::PriorityClass priorityClass() const;
    virtual void setPriority(IApplication::PriorityClass priorityClass, unsigned level);
    virtual void adjustPriority(int change);

    // Up to 16 named texts for each thread.
    IString variable(const IString& name) const;
    void setVariable(const IString& name, const IString& value);

    // Walks the threads that the library knows. Invalid once one of them has gone.
    class Cursor : public IVBase
    {
    public:
        explicit Cursor(Boolean allThreads = true) : allThreads(allThreads) {}
        Boolean setToFirst();
        Boolean setToNext();
        Boolean isValid() const;
        virtual void invalidate() { generation = 0; }
        IThreadId threadId() const;

    private:
        Boolean allThreads; // else those with windows
        unsigned long index = 0;
        unsigned long generation = 0;
    };

protected:
    virtual IStartedThread* startedThread() const { return thread; }

    // Before and after the new thread is made. A result of -1 is none, any other one its id.
    void prepareToStart(const IReference<IThreadFn>& function, Boolean withQueue);
    void threadStarted(IStartedThread* thread, int result);

private:
    IStartedThread* thread; // one use held
};

class ICurrentThread : public IThread
{
public:
    IThreadId id() const override;
    void suspend() override;

    // The anchor block is made on first use, the queue by initializeGUI or the message loop.
    virtual void initializeGUI(long queueSize = 0);
    virtual void terminateGUI();
    virtual Boolean isGUIInitialized() const;
    void initializeXW(long queueSize = 0) { initializeGUI(queueSize); } // the older names
    void terminateXW() { terminateGUI(); }
    Boolean isXWInitialized() const { return isGUIInitialized(); }
    virtual IAnchorBlockHandle anchorBlock() const;
    virtual IMessageQueueHandle messageQueue() const;
    // The message loop. Ends with stopProcessingMsgs, or when the thread's last primary window
    // goes. A frame with an owner is none: where a thread has only such ones, as one that stays in
    // front of another thread's frame, IFrameHandler::closed calls stopProcessingMsgs.
    virtual void processMsgs();

    virtual unsigned long remainingStack() const;
    virtual void sleep(unsigned long milliseconds);
    // The calling thread's windows answer nothing meanwhile: who sends them a message waits, too.
    virtual void waitFor(const IThread& thread);
    // Threads of the standard library are joined by their own means.
    virtual void waitForAllThreads();
    virtual IThreadId waitForAnyThread();
    // On the main thread the process ends.
    [[noreturn]] virtual void exit(unsigned long status);

    // Whether the process shows windows.
    static Boolean isGUIProcess();
    static void setGUIProcess(Boolean isGUIProcess);

protected:
    IStartedThread* startedThread() const override;

private:
    friend class IThread;
    ICurrentThread();
};
