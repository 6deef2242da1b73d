// Mutex and event semaphores against what the host's threads offer.
#include "bench/race.h"
#include "bench/turns.h"
#include "platform/kernel/semaphores.h"
#include "platform/kernel/threads.h"
#include <fcntl.h>
#include <pthread.h>
#include <semaphore.h>

// Times our mutexes, critical section and events against pthread and POSIX semaphores. The two
// plain locks are globals, so that lambdas without captures reach them, and main has to create
// ours before the first race. The other races make what they need on every pass.
static uint32_t ours;
static pthread_mutex_t hosts = PTHREAD_MUTEX_INITIALIZER;

static void makeOurEvent()
{
    uint32_t event;
    DosCreateEventSem(nullptr, &event, SEMAPHORE_PRIVATE, false);
    DosCloseEventSem(event);
}

// What an event is made of where there is none.
struct HostEvent
{
    pthread_mutex_t lock;
    pthread_cond_t changed;
    // A condition variable does not remember a signal, so the state has to be kept beside it.
    bool posted;
};

static void makeHostEvent()
{
    auto* event = new HostEvent;
    pthread_mutex_init(&event->lock, nullptr);
    pthread_cond_init(&event->changed, nullptr);
    event->posted = false;
    // Keeps the compiler from dropping the event, which nobody waits for.
    keep(*event);
    pthread_cond_destroy(&event->changed);
    pthread_mutex_destroy(&event->lock);
    delete event;
}

// Observer lists do this for every single operation.
static void useOurNamedLock()
{
    uint32_t mutex;
    createOrOpenMutexSem("\\SEM32\\BENCH", &mutex);
    WinRequestMutexSem(mutex, WAIT_FOREVER);
    DosReleaseMutexSem(mutex);
    DosCloseMutexSem(mutex);
}

static void useHostNamedLock()
{
    // The starting value of 1 lets one holder in, which makes it a lock. It counts only when the
    // name is new; sem_close leaves the name in place until main unlinks it.
    sem_t* semaphore = sem_open("/orvik-bench", O_CREAT, 0600, 1);
    sem_wait(semaphore);
    sem_post(semaphore);
    sem_close(semaphore);
}

int main()
{
    DosCreateMutexSem(nullptr, &ours, 0, false);
    raceTurns([] { WinRequestMutexSem(ours, WAIT_FOREVER); }, [] { DosReleaseMutexSem(ours); },
              [] { pthread_mutex_lock(&hosts); }, [] { pthread_mutex_unlock(&hosts); });
    pthread_mutexattr_t recursive;
    pthread_mutexattr_init(&recursive);
    // Recursive, so a thread that is inside may enter again.
    pthread_mutexattr_settype(&recursive, PTHREAD_MUTEX_RECURSIVE);
    pthread_mutex_t section;
    pthread_mutex_init(&section, &recursive);
    raceOften(
        "pass the critical section",
        [] {
            DosEnterCritSec();
            DosExitCritSec();
        },
        [&section] {
            pthread_mutex_lock(&section);
            pthread_mutex_unlock(&section);
        });
    raceOften("create and close an event", makeOurEvent, makeHostEvent);
    raceOften("open, use, close a named lock", useOurNamedLock, useHostNamedLock);
    sem_unlink("/orvik-bench");
}
