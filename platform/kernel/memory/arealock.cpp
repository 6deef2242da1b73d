// The lock of the area that all programs of a user share. Who holds it up holds up all of them.
#include "platform/kernel/memory/uses.h"
#include "platform/kernel/threads/requests.h"
#include "platform/kernel/threads/thread.h"
#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <fcntl.h>
#include <linux/futex.h>
#include <unistd.h>

// Taken before the area's own, so that one thread of the process at a time changes what the host
// does at Ctrl-Z.
Lock ownAreaLock;

static std::atomic<bool> isStopDue;
static struct sigaction usualStop;

// Only a terminal's user stops programs in passing. Those without one need no calls of the host.
static bool hasTerminal()
{
    static const bool has = [] {
        const int terminal = open("/dev/tty", O_RDWR | O_CLOEXEC);
        close(terminal);
        return terminal >= 0;
    }();
    return has;
}

static void noteStop(int) { isStopDue = true; }

static void postponeStop()
{
    if (!hasTerminal())
        return;
    struct sigaction later = {};
    later.sa_handler = noteStop;
    later.sa_flags = SA_RESTART;
    sigaction(SIGTSTP, &later, &usualStop);
    if (usualStop.sa_handler == noteStop) // another thread found it here once, and put it back
        usualStop.sa_handler = SIG_DFL;
}

static void allowStop()
{
    if (!hasTerminal())
        return;
    struct sigaction current;
    sigaction(SIGTSTP, &usualStop, &current);
    if (current.sa_handler != noteStop) // another thread has chosen its own meanwhile
        sigaction(SIGTSTP, &current, nullptr);
    if (isStopDue.exchange(false))
        kill(getpid(), SIGTSTP);
}

void makeRobustLock(pthread_mutex_t& lock)
{
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_setpshared(&attributes, PTHREAD_PROCESS_SHARED);
    pthread_mutexattr_setrobust(&attributes, PTHREAD_MUTEX_ROBUST);
    pthread_mutex_init(&lock, &attributes);
    pthread_mutexattr_destroy(&attributes);
}

int lockBefore(pthread_mutex_t& lock, const Deadline& end)
{
#ifdef __SANITIZE_THREAD__ // cannot follow a lock that waits with a time-out while its owner dies
    usleep(std::min<uint32_t>(end.left(), 1) * 1000);
    return pthread_mutex_trylock(&lock);
#else
    return pthread_mutex_clocklock(&lock, CLOCK_MONOTONIC, end.moment());
#endif
}

// The host finds the thread in the lock's first word when that ends.
static pid_t holderOf(const pthread_mutex_t& lock)
{
    const pid_t thread = lock.__data.__lock & FUTEX_TID_MASK;
    char text[60];
    snprintf(text, sizeof text, "/proc/%d/status", thread);
    pid_t process = thread;
    if (FILE* status = fopen(text, "re")) {
        while (fgets(text, sizeof text, status) && sscanf(text, "Tgid: %d", &process) != 1)
            ;
        fclose(status);
    }
    return process;
}

// Nothing tells beforehand of a stop by SIGSTOP or a debugger.
static void tellHolder()
{
    static std::atomic<bool> isTold;
    if (isTold.exchange(true))
        return;
    fprintf(stderr,
            "This program waits for process %d, which has locked what programs share. If that "
            "was stopped, let it go on or end it.\n",
            holderOf(area().lock));
}

// Between two slices the thread holds nothing, and takes its signals: their handlers may need the
// area, too.
static int awaitArea()
{
    enum { SLICE = 100, PATIENCE = 3000 };
    const Deadline patience(PATIENCE);
    Thread& self = currentThread();
    for (;;) {
        ++self.undisturbed;
        const int code = lockBefore(area().lock, Deadline(SLICE));
        --self.undisturbed;
        if (code != ETIMEDOUT && code != EBUSY)
            return code;
        allowStop();
        ownAreaLock.giveBack();
        if (!patience.left())
            tellHolder();
        if (self.requests == TAKE_SIGNALS)
            doWhatIsAsked();
        ownAreaLock.take();
        postponeStop();
    }
}

AreaLocked::AreaLocked()
{
    area(); // may have to be mapped first
    ownAreaLock.take();
    postponeStop();
    int code = pthread_mutex_trylock(&area().lock);
    if (code == EBUSY)
        code = awaitArea();
    openBlocks(area().endOfBlocks);
    if (code != EOWNERDEAD)
        return;
    pthread_mutex_consistent(&area().lock);
    endUnusedObjects(); // whoever died inside may have been making or ending one
}

AreaLocked::~AreaLocked()
{
    pthread_mutex_unlock(&area().lock);
    allowStop();
    ownAreaLock.giveBack();
}
