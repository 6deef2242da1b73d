/*
 * Prints the report on a fatal exception as a series of numbered messages. writeFatalReport lets
 * only the first report of a thread through, holds a lock so that reports of several threads do
 * not mix, and calls the print functions in the order of the output. On the way it searches the
 * stack for the program code that called into the run time. Registers that the context does not
 * hold are printed as unknown.
 */
#include "platform/kernel/threads.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/messages.hpp"
#include "runtime/core/numbertext.hpp"
#include "runtime/exceptions/signals.hpp"
#include <unwind.h>

constexpr uint32_t REPORT_PATIENCE = 30000;

static constinit CrtSem reportLock{};

// The run time's own code lies between these.
extern "C" [[gnu::visibility("hidden")]] const char __ehdr_start[];
// The linker defines both symbols for each module it links. Hidden visibility ties them to this
// module, where another's would give the wrong range.
extern "C" [[gnu::visibility("hidden")]] const char _end[];

static bool isOurs(const void* code) { return code >= __ehdr_start && code < _end; }

struct CallerSearch
{
    const void* fault;
    bool passedFault;
    const void* caller;
};

static _Unwind_Reason_Code lookAtFrame(_Unwind_Context* frame, void* parameter)
{
    auto* search = static_cast<CallerSearch*>(parameter);
    auto* code = reinterpret_cast<const void*>(_Unwind_GetIP(frame));
    if (!search->passedFault) {
        // The walk starts in the code that handles the exception, so frames are skipped up to the
        // one that stands exactly at the fault. That frame is not a candidate itself; the search
        // begins with its caller.
        search->passedFault = code == search->fault;
        return _URC_NO_REASON;
    }
    if (isOurs(code))
        return _URC_NO_REASON;
    search->caller = code;
    // Any answer but _URC_NO_REASON stops the walk, so the nearest frame outside the run time is
    // kept.
    return _URC_END_OF_STACK;
}

// Where the program called what failed; the fault itself when that cannot be found.
static const void* callerOf(const void* fault)
{
    CallerSearch search = {fault, false, nullptr};
    _Unwind_Backtrace(lookAtFrame, &search);
    return search.caller ? search.caller : fault;
}

// The figures of a context, as far as it holds them.
class RegisterTexts
{
public:
    RegisterTexts(const ExceptionContext& context, uint32_t part) : known(context.parts & part) {}
    NumberText operator()(uint64_t value, int width = 16) const
    {
        return known ? NumberText::hex(value, width) : NumberText::unknown(width);
    }

private:
    bool known;
};

// The numbers are those of the lines in the message file.
static void printRegisters(const ExceptionContext& context)
{
    RegisterTexts general(context, CONTEXT_INTEGER), control(context, CONTEXT_CONTROL);
    // Four selectors of 16 bits are packed into one number: selector(2) takes bits 32 to 47.
    auto selector = [&](int index) { return control(context.segments >> 16 * index & 0xFFFF, 4); };
    NumberText noSelector = NumberText::unknown(4), noLimit = NumberText::unknown(8);
    printMessage(116);
    printMessage(117, general(context.rax), general(context.rbx), general(context.rcx),
                 general(context.rdx));
    // The frame and stack pointers belong to the control part, so they can be known when their
    // neighbours on the line are not.
    printMessage(118, control(context.rbp), general(context.rdi), general(context.rsi),
                 control(context.rsp));
    printMessage(147, general(context.r8), general(context.r9), general(context.r10),
                 general(context.r11));
    printMessage(148, general(context.r12), general(context.r13), general(context.r14),
                 general(context.r15));
    printMessage(149, control(context.rip), control(context.flags));
    printMessage(119, selector(0), noLimit, noSelector, noLimit);
    printMessage(120, noSelector, noLimit, selector(2), noLimit);
    printMessage(121, selector(1), noLimit, selector(3), noLimit);
}

// Empty ones are left out.
static void printFloatRegisters(const ExceptionContext& context)
{
    enum : uint16_t { ALL_EMPTY = 0xFFFF, EMPTY = 3, SIGN = 0x8000 };
    if (context.floatTags == ALL_EMPTY) {
        printMessage(130);
        return;
    }
    // Bits 11 to 13 of the status word tell which physical register is the top of the stack. The
    // tags are in physical order but the saved registers count from the top, so with a top of 6,
    // register 3 has the tag of (6 + 3) % 8 = 1, in bits 2 and 3.
    int top = context.floatStatus >> 11 & 7;
    for (int i = 0; i < 8; ++i) {
        if ((context.floatTags >> 2 * ((top + i) % 8) & EMPTY) == EMPTY)
            continue;
        auto [mantissa, exponent] = context.floatRegisters[i];
        // The highest bit of the 16-bit exponent field is the sign of the number, so it is printed
        // apart and masked out.
        printMessage(128, NumberText::decimal(i), exponent & SIGN ? "-" : "+",
                     NumberText::hex(exponent & ~SIGN, 4), NumberText::hex(mantissa >> 32, 8),
                     NumberText::hex(mantissa & 0xFFFFFFFF, 8));
    }
}

static void printFloatState(const ExceptionContext& context)
{
    NumberText noSelector = NumberText::unknown(4);
    printMessage(124);
    printMessage(125, NumberText::hex(context.floatControl, 4),
                 NumberText::hex(context.floatTags, 4),
                 NumberText::hex(context.floatInstruction, 16), noSelector);
    printMessage(126, NumberText::hex(context.floatStatus, 4),
                 NumberText::hex(context.floatOpcode, 4), NumberText::hex(context.floatOperand, 16),
                 noSelector);
    printMessage(150, NumberText::hex(context.mxcsr, 8));
    printMessage(127);
    printFloatRegisters(context);
}

static NumberText addressText(const void* place)
{
    return NumberText::hex(reinterpret_cast<uintptr_t>(place), 16);
}

void writeFatalReport(ExceptionReport* report, const ExceptionContext* context, int message)
{
    // Either mark is enough: the exception may come by again in another handler, or the thread may
    // fail anew after its report.
    if (report->reported || crtLocal.fatalReportWritten)
        return;
    setFlag(CRT_ABORTING);
    // The wait is limited, since the holder may itself be stuck. After that the report is written
    // without the lock, which must then not be released.
    bool locked = requestSem(&reportLock, REPORT_PATIENCE) == NO_ERROR;
    // Set before anything is printed, so that a fault while printing does not start another report
    // on this thread.
    report->reported = crtLocal.fatalReportWritten = true;

    printMessage(message, addressText(report->address), NumberText::hex(currentThreadId(), 4));
    if (context->parts & CONTEXT_CONTROL)
        printMessage(129, addressText(callerOf(report->address)));
    printRegisters(*context);
    if (context->parts & CONTEXT_FLOAT)
        printFloatState(*context);
    if (report->flags & EXCEPTION_NESTED)
        printMessage(114);
    printMessage(115);
    if (locked)
        releaseSem(&reportLock);
}
