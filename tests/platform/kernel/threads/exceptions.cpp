/*
 * Provokes faults and raises exceptions, then checks which handlers are called, with what report,
 * and how the thread goes on: resumed, by a jump, by a throw, or not at all. Handlers form a chain
 * that is asked from the newest on, and Registered keeps one there for a scope. Handlers capture
 * nothing, so results travel through statics. The jumping tests share taken and wayOut, even
 * across threads, so a thread is joined before its result is read. Cases that end the process run
 * in children.
 */
#include "platform/kernel/exceptions.h"
#include "check.h"
#include "platform/kernel/threads.h"
#include <cfenv>
#include <cmath>
#include <csetjmp>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <initializer_list>
#include <pthread.h>
#include <sys/mman.h>
#include <unistd.h>

// A handler on the chain for as long as the object lives.
struct Registered : ExceptionRegistration
{
    explicit Registered(ExceptionHandler handler) : ExceptionRegistration{nullptr, handler}
    {
        DosSetExceptionHandler(this);
    }
    ~Registered() { DosUnsetExceptionHandler(this); }
};

static constexpr int hidden = 4711;

// Reads through a register that a handler can change.
static int readThrough(const int* address)
{
    int value;
    // The address is held in rax and marked as changed. A handler that replaces it lets the same
    // instruction run again with the new address.
    asm volatile("movl (%%rax), %0" : "=r"(value), "+a"(address)::"memory");
    return value;
}

static int divide(int one, int other)
{
    int quotient, rest;
    // The upper half of the dividend is set to 0, which is right only for a first number that is
    // not negative.
    asm volatile("idivl %3" : "=a"(quotient), "=&d"(rest) : "0"(one), "r"(other), "1"(0));
    return quotient;
}

static double divideFloats(int trap, double one, double other)
{
    // Old flags are cleared before the trap is switched on, so that only the division below can
    // spring it.
    feclearexcept(FE_ALL_EXCEPT);
    feenableexcept(trap);
    // Written as an instruction so that the compiler cannot work out the result beforehand or move
    // the division.
    asm volatile("divsd %1, %0" : "+x"(one) : "x"(other));
    return one;
}

TEST("a handler changes a register and the thread goes on")
{
    static ExceptionReport seen;
    Registered handler([](ExceptionReport* report, auto*, ExceptionContext* context, void*) {
        seen = *report;
        context->rax = reinterpret_cast<uintptr_t>(&hidden);
        return int32_t{XCPT_CONTINUE_EXECUTION};
    });
    auto* nowhere = reinterpret_cast<const int*>(16);
    CHECK_EQUAL(readThrough(nowhere), hidden);
    CHECK_EQUAL(seen.number, XCPT_ACCESS_VIOLATION);
    CHECK_EQUAL(seen.flags, 0);
    // Parameter 0 is 0 for a read, and parameter 1 is the address that was tried.
    CHECK_EQUAL(seen.parameters[0], 0);
    CHECK_EQUAL(seen.parameters[1], 16);
}

TEST("a handler masks a floating-point trap, and the calculation goes on")
{
    Registered handler([](auto*, auto*, ExceptionContext* context, void*) {
        // In mxcsr the mask bits lie seven places above the flags: division by zero is flag 0x4
        // and mask 0x200. Once it is masked, the repeated division gives infinity.
        context->mxcsr |= FE_ALL_EXCEPT << 7;
        return int32_t{XCPT_CONTINUE_EXECUTION};
    });
    CHECK(std::isinf(divideFloats(FE_DIVBYZERO, 1, 0)));
    // The handler changed only mxcsr, while the trap had been enabled for the older floating-point
    // unit as well.
    fedisableexcept(FE_ALL_EXCEPT);
}

static ExceptionReport taken;
static jmp_buf wayOut;

static int32_t jumpOut(ExceptionReport* report, ExceptionRegistration* registration,
                       ExceptionContext*, void*)
{
    // Calls for unwinding must not jump, or they would break off the unwinding that made them.
    if (report->flags & EXCEPTION_UNWINDING)
        return XCPT_CONTINUE_SEARCH;
    taken = *report;
    // longjmp knows nothing of the chain, so newer handlers are taken off while their frames still
    // exist. This handler itself stays on and can serve the next fault.
    DosUnwindException(registration);
    longjmp(wayOut, 1);
}

// Each call takes about a page, so the stack is used up step by step. The volatile frame is read
// after the inner call, which keeps the compiler from making a loop of it.
static int overflowStack(int depth)
{
    volatile char frame[4096];
    frame[depth % 4096] = 1;
    return depth < 0 ? 0 : overflowStack(depth + 1) + frame[0];
}

TEST("each fault of the processor has its exception, again and again")
{
    // Static, so that the faults below can use it without capturing anything.
    static void* page = mmap(nullptr, 4096, PROT_READ, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    const struct
    {
        const char* name;
        void (*fault)();
        uint32_t number;
    } cases[] = {
        {"write", [] { asm volatile("movl $0, (%0)" ::"r"(page)
                                    : "memory"); },
         XCPT_ACCESS_VIOLATION},
        {"no real address", [] { readThrough(reinterpret_cast<int*>(1ul << 62)); },
         XCPT_ACCESS_VIOLATION},
        {"division", [] { divide(1, 0); }, XCPT_INTEGER_DIVIDE_BY_ZERO},
        {"unknown instruction", [] { asm volatile("ud2"); }, XCPT_ILLEGAL_INSTRUCTION},
        {"privileged", [] { asm volatile("hlt"); }, XCPT_PRIVILEGED_INSTRUCTION},
        {"float division", [] { divideFloats(FE_DIVBYZERO, 1, 0); }, XCPT_FLOAT_DIVIDE_BY_ZERO},
        {"float overflow", [] { divideFloats(FE_OVERFLOW, 1e300, 1e-300); }, XCPT_FLOAT_OVERFLOW},
        {"stack", [] { overflowStack(0); }, XCPT_UNABLE_TO_GROW_STACK},
        {"stack again", [] { overflowStack(0); }, XCPT_UNABLE_TO_GROW_STACK},
    };
    Registered handler(jumpOut);
    for (auto& expected : cases) {
        check::Case name(expected.name);
        // Cleared so that the number of the case before cannot pass for this one.
        taken = {};
        // The jump comes back here with 1, which skips the fault.
        if (!setjmp(wayOut))
            expected.fault();
        // The jump left divideFloats with its trap still enabled.
        fedisableexcept(FE_ALL_EXCEPT);
        CHECK_EQUAL(taken.number, expected.number);
        CHECK_EQUAL(taken.flags, 0); // the jump ended the handling of the one before
    }
}

#ifdef __SANITIZE_THREAD__
// It takes any allocation in a handler of the host for a danger. These answer faults of code that
// holds no lock.
extern "C" const char* __tsan_default_options() { return "report_signal_unsafe=0"; }
#endif

static void useMissingAddress() { readThrough(nullptr); }

// Called in a way that lets the compiler expect an exception.
static void (*volatile opaqueUse)() = useMissingAddress;

TEST("a handler may throw, and the program catches it around the call that faulted")
{
    // Repeated, because a throw leaves the handler without returning and the next fault must still
    // be delivered.
    for (int times = 0; times < 3; ++times) {
        int caught = 0;
        try {
            Registered handler([](ExceptionReport* report, auto*, auto*, void*) -> int32_t {
                // A 2 shows that the throw came from the fault itself and not from a later call
                // for unwinding.
                throw report->flags ? 1 : 2;
            });
            opaqueUse();
        } catch (int value) {
            caught = value;
        }
        CHECK_EQUAL(caught, 2);
    }
}

TEST("a fault on another thread reaches that thread's handlers, also at the end of its stack")
{
    auto body = [](void*) -> void* {
        Registered handler(jumpOut);
        // Each thread has to fill the buffer itself, as a jump can only go to a frame on its own
        // stack.
        if (!setjmp(wayOut))
            overflowStack(0);
        return nullptr;
    };
    taken = {};
    pthread_t thread;
    pthread_create(&thread, nullptr, body, nullptr);
    pthread_join(thread, nullptr);
    CHECK_EQUAL(taken.number, XCPT_UNABLE_TO_GROW_STACK);
}

TEST("a raised exception goes up the chain, and one inside a handler is nested")
{
    static char order[200];
    order[0] = '\0';
    auto note = [](const char* who, ExceptionReport* report) {
        char text[40];
        snprintf(text, sizeof text, "%s%u%s ", who, report->number,
                 report->flags & EXCEPTION_NESTED ? "n" : "");
        strcat(order, text);
        return int32_t{XCPT_CONTINUE_SEARCH};
    };
    static auto noteStatic = note;
    Registered old(
        [](ExceptionReport* report, auto*, auto*, void*) { return noteStatic("old", report); });
    Registered young([](ExceptionReport* report, auto*, auto*, void*) {
        noteStatic("young", report);
        ExceptionReport second = {.number = 2};
        if (report->number == 1)
            DosRaiseException(&second);
        return int32_t{report->number == 3 ? XCPT_CONTINUE_EXECUTION : XCPT_CONTINUE_SEARCH};
    });
    for (uint32_t number : {1u, 3u}) {
        ExceptionReport report = {.number = number};
        CHECK_EQUAL(DosRaiseException(&report), NO_ERROR);
    }
    // While young handles 1 it raises 2, which goes through both handlers as nested. Only then
    // does 1 reach old. For 3 young says to continue, so old is not asked.
    CHECK_EQUAL(order, "young1 young2n old2n old1 young3 ");
}

TEST("unwinding calls and takes off what is newer than the target")
{
    static int calls;
    static uint32_t flags;
    calls = 0;
    auto count = [](ExceptionReport* report, auto*, auto*, void*) {
        ++calls;
        flags = report->flags;
        return int32_t{XCPT_CONTINUE_SEARCH};
    };
    Registered target(count);
    ExceptionRegistration newer[] = {{nullptr, count}, {nullptr, count}};
    for (auto& registration : newer)
        DosSetExceptionHandler(&registration);
    ExceptionRegistration stranger = {};
    // A registration that is not on the chain is refused, and the count below shows that no
    // handler was called for it.
    CHECK_EQUAL(DosUnwindException(&stranger), ERROR_INVALID_PARAMETER);
    CHECK_EQUAL(DosUnwindException(&target), NO_ERROR);
    // The two newer ones were called and the target was not. They are off the chain now, so
    // nothing has to remove them when the array ends.
    CHECK_EQUAL(calls, 2);
    CHECK_EQUAL(flags, EXCEPTION_UNWINDING);
}

CHILD(faultsWithoutHandler)
{
    {
        // Already taken off at the closing brace, so the fault below finds nobody.
        Registered gone(jumpOut);
    }
    return readThrough(nullptr);
}

CHILD(handlerOnlyLooks)
{
    Registered handler([](ExceptionReport* report, auto*, auto*, void*) {
        bool exit = report->flags == (EXCEPTION_UNWINDING | EXCEPTION_EXIT_UNWINDING);
        puts(exit ? "unwound" : "seen");
        // The process ends by a signal, which would lose what is still in the buffer.
        fflush(stdout);
        return int32_t{XCPT_CONTINUE_SEARCH};
    });
    return readThrough(nullptr);
}

// The second thread gets the first one's id and, as its stack is larger, a place below it.
CHILD(laterThreadFaults)
{
    uint32_t id;
    DosCreateThread(
        &id, [](void*) {}, nullptr, 0, 0);
    DosWaitThread(&id, WAIT_UNTIL_ENDED);
    DosCreateThread(
        &id, [](void*) { handlerOnlyLooks(); }, nullptr, 0, 8 << 20);
    return DosWaitThread(&id, WAIT_UNTIL_ENDED);
}

CHILD(handlerFaultsItself)
{
    // Every call faults again, and the process has to end all the same.
    Registered handler([](auto*, auto*, auto*, void*) { return int32_t{readThrough(nullptr)}; });
    return readThrough(nullptr);
}

TEST("the parent sees the signal of a fault that nobody takes")
{
    for (auto child : {faultsWithoutHandler, handlerOnlyLooks, handlerFaultsItself})
        CHECK_EQUAL(check::run(child).signal, SIGSEGV);
    for (auto child : {handlerOnlyLooks, laterThreadFaults})
        CHECK_EQUAL(check::run(child).output, "seen\nunwound\n");
}
