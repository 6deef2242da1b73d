// Calls of the platform that deal with files, and what their failures mean to a program.
#pragma once
#include "platform/kernel/files.h"

struct ErrorMeaning
{
    ReturnCode code;
    int error; // errno
};

// Sets errno as the table says, else to EPLATFORM with the code beside it. Answers -1.
int failWith(ReturnCode code, const ErrorMeaning* meanings, size_t count);
template <size_t COUNT>
int failWith(ReturnCode code, const ErrorMeaning (&meanings)[COUNT])
{
    return failWith(code, meanings, COUNT);
}
// Sets errno itself and answers -1.
int failWith(int error);

// Raises the process's limit of open files when that is in the way.
template <class Call>
ReturnCode withEnoughHandles(Call call)
{
    constexpr int HANDLES_AT_ONCE = 64;
    ReturnCode code;
    do
        code = call();
    while (code == ERROR_TOO_MANY_OPEN_FILES && DosSetRelMaxFH(HANDLES_AT_ONCE) == NO_ERROR);
    return code;
}
