/*
 * Sleeps on a futex word and serves requests to the thread before and after.
 */
#include "platform/kernel/threads/blocking.h"
#include "platform/kernel/threads/blockingcall.h"

ReturnCode sleepOn(FutexWord& word, uint32_t expected, const Deadline& deadline, Reach reach)
{
    if (doWhatIsAsked() == ERROR_INTERRUPT)
        return ERROR_INTERRUPT;
    ReturnCode result =
        interruptibleCall([&] { return futexWait(word, expected, deadline, reach); });
    if (doWhatIsAsked() == ERROR_INTERRUPT)
        return ERROR_INTERRUPT;
    // A request ended the sleep and is served; the caller must look at its word again.
    return result == ERROR_INTERRUPT ? ReturnCode{NO_ERROR} : result;
}
