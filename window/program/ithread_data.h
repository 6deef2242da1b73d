// What the library keeps for each thread that uses it.
#pragma once
#include "ihshkb.hpp"
#include "ithread.hpp"
#include "platform/kernel/threads.h"
#include <atomic>
#include <memory>
#include <vector>

class IWindow;

struct IWindowEntry
{
    unsigned long handle;
    IWindow* window;
};
// Changed and searched under the window lock.
using IWindowSet = IHashKeySet<IWindowEntry, &IWindowEntry::handle>;

class IStartedThread : public IRefCounted
{
public:
    explicit IStartedThread(unsigned long id = 0);
    ~IStartedThread() override;
    IString asDebugInfo() const override;

    // The calling thread's record. The thread itself keeps it alive.
    static IStartedThread& current();
    // The record of a thread that runs, made when there is none. The caller gets a use of its own.
    static IStartedThread* locate(unsigned long id);
    // The same when there is one, else null.
    static IStartedThread* known(unsigned long id);
    static bool isAlive(unsigned long id);
    bool isStarted();
    // The thread's block while it runs, else null.
    const ThreadInfo* info();

    // Begins a new life.
    void enterTable();
    // On a started thread: makes the record of that life its own and tells what to run. Null when
    // it was stopped before.
    static IThreadFn* begin(unsigned long life);
    // The thread has ended, or will not start. The record may then serve another start; whoever
    // comes too late for a life changes nothing.
    void cleanUp(unsigned long endedLife);
    // The same for a thread that is about to end. What it still needs lives on in a record of its
    // own.
    void letGo(unsigned long stoppedLife);

    IString variable(const IString& name) const;
    void setVariable(const IString& name, const IString& value);

    // The thread's windows; null when it never had any.
    static IWindowSet* windowsOf(unsigned long threadId);
    // Whether there is one that keeps the thread's message loop running.
    static bool hasPrimaryWindow(unsigned long threadId);
    // The last frame goes. False when no message loop runs that has to end.
    static bool endLoops(unsigned long threadId);
    // The sets of every thread. Good as long as the window lock is held.
    static std::vector<const IWindowSet*> allWindows();
    IWindowSet& windows();

    const unsigned long serialNumber;
    std::atomic<unsigned long> life = 0; // the latest in the table
    std::atomic<unsigned long> id;
    std::atomic<bool> started;
    std::atomic<bool> startedHere = false;
    std::atomic<unsigned> loopDepth = 0;
    // Of them, the outer ones in which the last frame has gone while another one ran inside.
    std::atomic<unsigned> loopsToEnd = 0;
    std::atomic<unsigned long> queue = 0; // the message queue that the library made
    std::atomic<unsigned long> anchor = 0;
    std::atomic<bool> autoInitGUI;
    long queueSize;
    unsigned long stackSize;
    IApplication::PriorityClass priorityClass = IApplication::noChange;
    int priorityLevel = -1;
    IReference<IThreadFn> function;
    bool isStopped = false; // and about to end; cursors pass it over

private:
    friend class IThread;
    struct Variable
    {
        IString name, value;
    };
    static constexpr unsigned maxVariables = 16;

    void leaveTable();

    std::unique_ptr<IWindowSet> windowSet;
    Variable variables[maxVariables];
    unsigned variableCount = 0;
    bool inTable = false;
};

// Guards the window sets and the handler lists. Taken before the lock of the thread table, never
// after it.
class IPrivateResource;
IPrivateResource& windowLock();
