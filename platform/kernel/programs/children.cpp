#include "platform/kernel/programs/children.h"
#include "platform/kernel/base/fork.h"
#include "platform/kernel/base/hosterrors.h"
#include "platform/kernel/threads/blockingcall.h"
#include <cstdlib>
#include <poll.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

struct Child
{
    pid_t id;
    int end;    // readable when the child has ended
    int family; // hangs up when its descendants have ended, too; then -1
    bool hasEnded;
    ProgramResult result;
    Child* next;
};

Lock childrenLock;
static Child* children;

static ProgramResult resultOf(int status)
{
    if (WIFSIGNALED(status))
        return {uint32_t(WTERMSIG(status)), uint32_t(WTERMSIG(status))};
    return {0, uint32_t(WEXITSTATUS(status))};
}

// Of what has ended, only the result stays.
static void letGoOfEnded(Child& child)
{
    int status = 0;
    if (!child.hasEnded && waitpid(child.id, &status, WNOHANG) != 0) {
        child.hasEnded = true;
        child.result = resultOf(status);
        close(child.end);
    }
    pollfd family = {child.family, 0, 0};
    if (child.hasEnded && child.family >= 0 && poll(&family, 1, 0) > 0) {
        close(child.family);
        child.family = -1;
    }
}

ProgramResult awaitEnd(pid_t id)
{
    int status = 0;
    while (blockingCall([&] { return waitpid(id, &status, 0); }) < 0 && errno == EINTR)
        ;
    return resultOf(status);
}

// They stay the parent's.
void loseChildren()
{
    while (Child* child = children) {
        if (!child->hasEnded)
            close(child->end);
        if (child->family >= 0)
            close(child->family);
        children = child->next;
        free(child);
    }
}

static bool isWanted(const Child& child, pid_t wanted) { return !wanted || child.id == wanted; }

static bool takeEnded(pid_t wanted, Child* taken)
{
    for (Child** place = &children; *place; place = &(*place)->next) {
        Child* child = *place;
        if (!isWanted(*child, wanted))
            continue;
        letGoOfEnded(*child);
        if (!child->hasEnded)
            continue;
        *taken = *child;
        *place = child->next;
        free(child);
        return true;
    }
    return false;
}

void addChild(pid_t id, int family)
{
    auto* child = static_cast<Child*>(malloc(sizeof(Child)));
    if (!child)
        return;
    Locked lock(childrenLock);
    for (Child* older = children; older; older = older->next)
        letGoOfEnded(*older);
    // Nobody waited for an earlier one, and the host has given its number anew.
    Child namesake;
    if (takeEnded(id, &namesake) && namesake.family >= 0)
        close(namesake.family);
    *child = {id, int(syscall(SYS_pidfd_open, id, 0)), family, false, {}, children};
    children = child;
}

// The ends of one child or of all, in memory for the caller to free. Null when there is none.
static pollfd* listEnds(pid_t wanted, nfds_t* count)
{
    *count = 0;
    for (Child* child = children; child; child = child->next)
        *count += isWanted(*child, wanted);
    auto* ends = *count ? static_cast<pollfd*>(malloc(*count * sizeof(pollfd))) : nullptr;
    pollfd* next = ends;
    for (Child* child = children; ends && child; child = child->next)
        if (isWanted(*child, wanted))
            *next++ = {child->end, POLLIN, 0};
    return ends;
}

static void awaitFamily(int family)
{
    pollfd end = {family, 0, 0};
    while (family >= 0 && blockingCall([&] { return poll(&end, 1, -1); }) < 0 && errno == EINTR)
        ;
}

// Children that other threads start during the wait join at the next round.
static ReturnCode awaitAny(pid_t wanted, bool wait, Child* ended)
{
    constexpr int ROUND = 500; // milliseconds
    for (;;) {
        nfds_t count;
        pollfd* ends;
        {
            Locked lock(childrenLock);
            if (takeEnded(wanted, ended))
                return NO_ERROR;
            ends = listEnds(wanted, &count);
        }
        if (!ends)
            return wanted ? ERROR_NO_CHILD_PROCESS : ERROR_WAIT_NO_CHILDREN;
        int ready = wait ? blockingCall([&] { return poll(ends, count, ROUND); }) : 0;
        free(ends);
        if (ready < 0)
            return lastHostError();
        if (!wait)
            return ERROR_TIMEOUT;
    }
}

ReturnCode DosWaitChild(ChildScope scope, uint32_t wait, ProgramResult* result, uint32_t* ended,
                        uint32_t process)
{
    doWhatIsAsked(); // who starts many programs always finds one that has ended, and never blocks
    Child child = {};
    ReturnCode code = awaitAny(process, wait, &child);
    if (code != NO_ERROR)
        return code;
    *ended = child.id;
    *result = child.result;
    if (scope == CHILD_TREE)
        awaitFamily(child.family);
    if (child.family >= 0)
        close(child.family);
    return NO_ERROR;
}
