/*
 * Posts and awaits an event through one futex word, which holds the state, a mark for waiters and
 * a count of posts.
 */
#include "platform/kernel/threads/event.h"
#include "platform/kernel/threads/blocking.h"

void Event::post(Reach reach)
{
    uint32_t seen = word;
    while (!(seen & POSTED)) {
        // From 2, awaited and never posted, the word becomes 5: one post, posted, nobody waiting.
        uint32_t posted = ((seen & ~AWAITED) + ONE_POST) | POSTED;
        if (!word.compare_exchange_weak(seen, posted))
            continue;
        if (seen & AWAITED)
            futexWake(word, EVERYBODY, reach);
        return;
    }
}

ReturnCode Event::wait(uint32_t timeout, Reach reach)
{
    uint32_t seen = word;
    if (seen & POSTED)
        return NO_ERROR;

    const uint32_t posts = seen / ONE_POST;
    const Deadline deadline(timeout);
    for (;;) {
        // A failed exchange has put the current word into seen, so it is judged again before any
        // sleep.
        if (!(seen & AWAITED) && !word.compare_exchange_weak(seen, seen | AWAITED)) {
            if (seen & POSTED || seen / ONE_POST != posts)
                return NO_ERROR;
            continue;
        }
        ReturnCode result = sleepOn(word, seen | AWAITED, deadline, reach);
        seen = word;
        if (seen & POSTED || seen / ONE_POST != posts)
            return NO_ERROR;
        if (result)
            return result;
    }
}
