/*
 * Offers the futex calls for plain 32-bit words. Sleeper and waker must name the same scope,
 * because the host keeps private and shared waits apart.
 */
#include "platform/kernel/wordwait.h"
#include "platform/kernel/base/futex.h"

static FutexWord& futexWord(uint32_t* word) { return *reinterpret_cast<FutexWord*>(word); }

static Reach reachOf(WordScope scope)
{
    return scope == WORD_IN_PROCESS ? Reach::process : Reach::machine;
}

ReturnCode sleepOnWord(uint32_t* word, uint32_t value, uint32_t timeout, WordScope scope)
{
    // The time-out starts anew with each call.
    return futexWait(futexWord(word), value, Deadline(timeout), reachOf(scope));
}

void wakeSleepers(uint32_t* word, uint32_t most, WordScope scope)
{
    futexWake(futexWord(word), most, reachOf(scope));
}
