// Starting other programs and waiting for them.
#pragma once
#include "platform/kernel/errors.h"
#include <stddef.h>

// An asynchronous start keeps the result for DosWaitChild.
enum ExecMode : uint32_t { EXEC_SYNC, EXEC_ASYNC_RESULT };
enum ChildScope : uint32_t { CHILD_PROCESS, CHILD_TREE };

struct ProgramResult
{
    uint32_t reason; // 0 a normal end; after an asynchronous start the child's process id
    uint32_t result;
};

LAYER_CALLS_BEGIN

// Arguments: the program's name, a NUL, all others joined by blanks, two NULs.
ReturnCode DosExecPgm(char* failedModule, size_t failedModuleSize, ExecMode mode,
                      const char* arguments, const char* environment, ProgramResult* result,
                      const char* program);
// Process 0 is any child. With wait 0 the answer is ERROR_TIMEOUT while none has ended.
ReturnCode DosWaitChild(ChildScope scope, uint32_t wait, ProgramResult* result, uint32_t* ended,
                        uint32_t process);

// Something that the calling program needs has gone: it doesn't end with 0, whatever it says
// itself.
void markAsFailed(bool failed);
LAYER_CALLS_END
