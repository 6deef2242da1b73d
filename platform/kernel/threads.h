// Threads, their information blocks, the critical section, and the bell that wakes a thread.
#pragma once
#include "platform/kernel/errors.h"

struct ExceptionRegistration;

struct ThreadInfo2
{
    uint32_t id;
    uint16_t priority; // low byte level, high byte class
};

// Stays readable after the thread has ended.
struct ThreadInfo
{
    void* stackBase;  // lowest address
    void* stackLimit; // highest address
    ThreadInfo2* second;
    ExceptionRegistration* exceptionChain; // newest first
};

enum ProcessType : uint32_t { PROCESS_TEXT = 2, PROCESS_WINDOWS = 3 };

struct ProcessInfo
{
    uint32_t id;
    const char* commandLine; // the program's name as it was started, a NUL, the rest
    const char* environment; // "NAME=value" texts, an empty one at the end
    ProcessType type;
};

enum ExitScope : uint32_t { EXIT_THREAD, EXIT_PROCESS };
enum PriorityScope : uint32_t { PRIORITY_PROCESS, PRIORITY_PROCESS_TREE, PRIORITY_THREAD };
enum PriorityClass : uint32_t {
    PRIORITY_NO_CHANGE,
    PRIORITY_IDLE_TIME,
    PRIORITY_REGULAR,
    PRIORITY_TIME_CRITICAL,
    PRIORITY_FOREGROUND_SERVER
};
enum WaitOption : uint32_t { WAIT_UNTIL_ENDED, WAIT_NOT };

using ThreadFunction = void (*)(void* argument);

// The host clears it before a second thread starts.
extern "C" char __libc_single_threaded;
// Whether the calling thread is alone in the process, so that it needs no locks.
inline bool isOnlyThread() { return __libc_single_threaded; }

LAYER_CALLS_BEGIN

// The calling thread's id, for the price of a thread-local read.
uint32_t currentThreadId();
ReturnCode DosGetInfoBlocks(ThreadInfo** thread, ProcessInfo** process);
// The block of any thread that lives or has lived; null for an id never given out.
ThreadInfo* threadInfo(uint32_t id);

ReturnCode DosCreateThread(uint32_t* id, ThreadFunction function, void* argument, uint32_t flags,
                           uint32_t stackSize);
// The process ends with its main thread.
[[noreturn]] void DosExit(ExitScope scope, uint32_t result);
// Ends the process where it stands: no exit functions, no static objects, no detach.
[[noreturn]] void leaveProcess(uint32_t result);
ReturnCode DosKillThread(uint32_t id);
ReturnCode DosSuspendThread(uint32_t id);
ReturnCode DosResumeThread(uint32_t id);
ReturnCode DosSetPriority(PriorityScope scope, PriorityClass priorityClass, int32_t delta,
                          uint32_t id);
// Id 0 waits for any thread that was started here, and receives the id of the one that ended.
ReturnCode DosWaitThread(uint32_t* id, WaitOption option);
ReturnCode DosSleep(uint32_t milliseconds);

ReturnCode DosEnterCritSec();
ReturnCode DosExitCritSec();

// For the layer's own threads that have windows: they don't wait for the user.
void workUnseen();
bool worksUnseen();

// Called on every thread that ends, whatever way it ends, newest registration first.
using ThreadExitHook = void (*)(uint32_t id);
void addThreadExitHook(ThreadExitHook hook);

// Called by a thread that forks, the second one in both processes. What they lock in between is not
// left locked by threads that the new process doesn't have. There is one pair.
using BeforeFork = void (*)();
using AfterFork = void (*)(bool isNewProcess);
void setForkHooks(BeforeFork before, AfterFork after);

// Each thread has one bell. Who has news for a thread rings it. The thread notes the count, looks
// for news, and sleeps until the count has moved on; so no ring is lost between the look and the
// sleep.
uint32_t bellCount();
void ringBell(uint32_t threadId);
// NO_ERROR after a ring, ERROR_TIMEOUT, or ERROR_INTERRUPT.
ReturnCode awaitBell(uint32_t seenCount, uint32_t timeout);
LAYER_CALLS_END
