// Each thread's chain of exception handlers, hardware exceptions, and signals.
#pragma once
#include "platform/kernel/errors.h"
#include <stddef.h>

enum ExceptionNumber : uint32_t {
    XCPT_CPP_EXCEPTION = 0x00020000,
    XCPT_UNABLE_TO_GROW_STACK = 0x80010001,
    XCPT_ACCESS_VIOLATION = 0xC0000005,
    XCPT_IN_PAGE_ERROR = 0xC0000006,
    XCPT_ILLEGAL_INSTRUCTION = 0xC000001C,
    XCPT_INVALID_LOCK_SEQUENCE = 0xC000001D,
    XCPT_NONCONTINUABLE_EXCEPTION = 0xC0000024,
    XCPT_INVALID_DISPOSITION = 0xC0000025,
    XCPT_BAD_STACK = 0xC0000027,
    XCPT_INVALID_UNWIND_TARGET = 0xC0000028,
    XCPT_ARRAY_BOUNDS_EXCEEDED = 0xC0000093,
    XCPT_FLOAT_DENORMAL_OPERAND = 0xC0000094,
    XCPT_FLOAT_DIVIDE_BY_ZERO = 0xC0000095,
    XCPT_FLOAT_INEXACT_RESULT = 0xC0000096,
    XCPT_FLOAT_INVALID_OPERATION = 0xC0000097,
    XCPT_FLOAT_OVERFLOW = 0xC0000098,
    XCPT_FLOAT_STACK_CHECK = 0xC0000099,
    XCPT_FLOAT_UNDERFLOW = 0xC000009A,
    XCPT_INTEGER_DIVIDE_BY_ZERO = 0xC000009B,
    XCPT_INTEGER_OVERFLOW = 0xC000009C,
    XCPT_PRIVILEGED_INSTRUCTION = 0xC000009D,
    XCPT_DATATYPE_MISALIGNMENT = 0xC000009E,
    XCPT_ASYNC_PROCESS_TERMINATE = 0xC0010002,
    XCPT_SIGNAL = 0xC0010003,
};

// The first parameter of XCPT_SIGNAL.
enum SignalKind : uintptr_t {
    XCPT_SIGNAL_INTR = 1,
    XCPT_SIGNAL_KILLPROC = 3,
    XCPT_SIGNAL_BREAK = 4
};

enum ExceptionFlags : uint32_t {
    EXCEPTION_NONCONTINUABLE = 0x1,
    EXCEPTION_UNWINDING = 0x2,
    EXCEPTION_EXIT_UNWINDING = 0x4,
    EXCEPTION_NESTED = 0x10,
};

struct ExceptionReport
{
    uint32_t number;
    uint32_t flags;
    void* address;
    uint32_t parameterCount;
    uint32_t reported; // set by a handler that has told the user; older handlers see it
    uintptr_t parameters[4];
};

enum ContextParts : uint32_t { CONTEXT_CONTROL = 1, CONTEXT_INTEGER = 2, CONTEXT_FLOAT = 4 };

struct FloatRegister
{
    uint64_t mantissa;
    uint16_t exponent; // the highest bit is the sign
};

struct ExceptionContext
{
    uint32_t parts;
    uint64_t rax, rbx, rcx, rdx, rsi, rdi, r8, r9, r10, r11, r12, r13, r14, r15;
    uint64_t rip, rsp, rbp;
    uint64_t flags;
    uint64_t segments; // cs, gs, fs, ss, 16 bits each from the low end
    uint32_t mxcsr;
    uint16_t floatControl, floatStatus;
    uint16_t floatTags; // two bits for each place, both set in an empty one
    uint16_t floatOpcode;
    uint64_t floatInstruction, floatOperand; // addresses
    FloatRegister floatRegisters[8];         // from the top of their stack
};

enum ExceptionAnswer : int32_t { XCPT_CONTINUE_EXECUTION = -1, XCPT_CONTINUE_SEARCH = 0 };

struct ExceptionRegistration;
using ExceptionHandler = int32_t (*)(ExceptionReport*, ExceptionRegistration*, ExceptionContext*,
                                     void* dispatcher);

// Lies on the caller's stack; the caller may add fields behind it.
struct ExceptionRegistration
{
    ExceptionRegistration* older;
    ExceptionHandler handler;
};

LAYER_CALLS_BEGIN

ReturnCode DosSetExceptionHandler(ExceptionRegistration* registration);
ReturnCode DosUnsetExceptionHandler(ExceptionRegistration* registration);
ReturnCode DosRaiseException(ExceptionReport* report);
// Calls and takes off every registration newer than the target, which becomes the head. Null takes
// all.
ReturnCode DosUnwindException(ExceptionRegistration* target);
ReturnCode DosAcknowledgeSignalException(uintptr_t kind);
// For who has put a signal off: delivers it as if it came now.
ReturnCode repeatSignalException(uintptr_t kind);
// For a program that ends, and may be saving the user's work: signals wait from now on, so many
// milliseconds at most. Only the first call counts.
constexpr uint32_t TIME_TO_SAVE = 10'000;
void putOffSignals(uint32_t milliseconds);
bool areSignalsPutOff();
ReturnCode DosSetSignalExceptionFocus(uint32_t on);
// What the parent ignores, as shells do with Ctrl-C for programs in the background, stays ignored
// until the program wants to hear of it. The end of the terminal, which is a kill request, too,
// does so in any case.
bool isIgnoredByParent(uintptr_t kind);
void stopIgnoring(uintptr_t kind);
// Who writes to a pipe or a server that is gone learns it from the write, and lives on.
void endureClosedPipes();
LAYER_CALLS_END
