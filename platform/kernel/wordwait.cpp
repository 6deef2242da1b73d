#include "platform/kernel/wordwait.h"
#include "platform/kernel/blocking.h"

static FutexWord& asFutex(const uint32_t* word)
{
    return *reinterpret_cast<FutexWord*>(const_cast<uint32_t*>(word));
}

static Reach reachOf(WordScope scope)
{
    return scope == WORD_IN_PROCESS ? Reach::process : Reach::machine;
}

ReturnCode sleepOnWord(const uint32_t* word, uint32_t value, uint32_t timeout, WordScope scope)
{
    return sleepOn(asFutex(word), value, Deadline(timeout), reachOf(scope));
}

void wakeSleepers(const uint32_t* word, uint32_t most, WordScope scope)
{
    futexWake(asFutex(word), most, reachOf(scope));
}
