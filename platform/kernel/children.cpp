/*
 * Keeps a list of started children, each with a descriptor that becomes readable when it ends, and
 * waits for one or any of them. A wait copies the descriptors under the lock, polls without it,
 * then takes an ended child off the list. Whoever takes it reaps it and closes its descriptors.
 */
#include "platform/kernel/children.h"
#include "platform/kernel/blockingcall.h"
#include "platform/kernel/futex.h"
#include "platform/kernel/hosterrors.h"
#include <cstdlib>
#include <poll.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

struct Child
{
    pid_t id;
    int end; // readable when the child has ended
    int family;
    Child* next;
};

static Lock childrenLock;
static Child* children;

void addChild(pid_t id, int family)
{
    auto* child = static_cast<Child*>(malloc(sizeof(Child)));
    if (!child)
        return;
    Locked lock(childrenLock);
    *child = {id, int(syscall(SYS_pidfd_open, id, 0)), family, children};
    children = child;
}

ProgramResult awaitEnd(pid_t id)
{
    int status = 0;
    while (blockingCall([&] { return waitpid(id, &status, 0); }) < 0 && errno == EINTR)
        ;
    // A child killed by signal 9 gives 9 in both fields; one that exits with 3 gives 0 and 3.
    if (WIFSIGNALED(status))
        return {uint32_t(WTERMSIG(status)), uint32_t(WTERMSIG(status))};
    return {0, uint32_t(WEXITSTATUS(status))};
}

// The ends of one child or of all, in memory for the caller to free. Null when there is none.
static pollfd* listEnds(pid_t wanted, nfds_t* count)
{
    // One lock spans counting and filling, so a child added in between cannot overrun the array.
    Locked lock(childrenLock);
    *count = 0;
    for (Child* child = children; child; child = child->next)
        *count += !wanted || child->id == wanted;
    auto* ends = *count ? static_cast<pollfd*>(malloc(*count * sizeof(pollfd))) : nullptr;
    pollfd* next = ends;
    for (Child* child = children; ends && child; child = child->next)
        if (!wanted || child->id == wanted)
            *next++ = {child->end, POLLIN, 0};
    return ends;
}

static bool takeEnded(const pollfd* ends, nfds_t count, Child* taken)
{
    Locked lock(childrenLock);
    for (nfds_t i = 0; i < count; ++i) {
        Child** place = &children;
        // Another thread may have taken this child since the poll; the search then ends at null
        // and the entry is skipped.
        while (*place && (*place)->end != ends[i].fd)
            place = &(*place)->next;
        Child* child = *place;
        if (!ends[i].revents || !child)
            continue;
        *taken = *child;
        *place = child->next;
        free(child);
        return true;
    }
    return false;
}

static void awaitFamily(int family)
{
    // Asks for no events, yet poll still reports a hang-up, such as a pipe's when its last writer
    // has closed. Data to read does not end the wait.
    pollfd end = {family, 0, 0};
    while (blockingCall([&] { return poll(&end, 1, -1); }) < 0 && errno == EINTR)
        ;
}

// Children that other threads start during the wait join at the next round.
static ReturnCode awaitAny(pid_t wanted, bool wait, Child* ended)
{
    enum { ROUND = 500 }; // milliseconds
    for (;;) {
        nfds_t count;
        pollfd* ends = listEnds(wanted, &count);
        if (!ends)
            return wanted ? ERROR_NO_CHILD_PROCESS : ERROR_WAIT_NO_CHILDREN;
        // Any wait other than 0 polls in rounds, 0 looks just once. A new round lists the children
        // again, so a thread whose last child was taken by another gets an error and does not wait
        // forever.
        int ready = blockingCall([&] { return poll(ends, count, wait ? ROUND : 0); });
        bool isTaken = ready > 0 && takeEnded(ends, count, ended);
        free(ends);
        if (isTaken)
            return NO_ERROR;
        // A signal ends the wait here with ERROR_INTERRUPT, unlike the waits in awaitEnd() and
        // awaitFamily(), which start again.
        if (ready < 0)
            return lastHostError();
        if (!wait)
            return ERROR_TIMEOUT;
    }
}

ReturnCode DosWaitChild(ChildScope scope, uint32_t wait, ProgramResult* result, uint32_t* ended,
                        uint32_t process)
{
    Child child = {};
    ReturnCode code = awaitAny(process, wait, &child);
    if (code != NO_ERROR)
        return code;
    *ended = child.id;
    *result = awaitEnd(child.id);
    // The child is reaped already, but its family descriptor must stay open until this wait is
    // over.
    if (scope == CHILD_TREE)
        awaitFamily(child.family);
    close(child.end);
    close(child.family);
    return NO_ERROR;
}
