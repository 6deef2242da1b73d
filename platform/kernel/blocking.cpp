/*
 * Sleeps as futexWait() does, but reports a signal as an ordinary wake-up.
 */
#include "platform/kernel/blocking.h"

ReturnCode sleepOn(FutexWord& word, uint32_t expected, const Deadline& deadline, Reach reach)
{
    ReturnCode result = futexWait(word, expected, deadline, reach);
    return result == ERROR_INTERRUPT ? ReturnCode{NO_ERROR} : result;
}
