#include "platform/kernel/base/pages.h"
#include "platform/kernel/memory.h"
#include "platform/kernel/threads/dispatch.h"
#include "platform/kernel/threads/terminal.h"
#include "platform/kernel/threads/thread.h"
#include <cerrno>
#include <csignal>
#include <pthread.h>
#include <sys/mman.h>
#include <unistd.h>

#if defined __SANITIZE_ADDRESS__ || defined __SANITIZE_THREAD__
#define WITH_SANITIZER
#include <sanitizer/common_interface_defs.h>
#endif

constexpr size_t STACK_GAP = 1 << 20;
enum : size_t { FAULT_STACK_SIZE = 320 * 1024, FAULT_STACK_GUARD = 64 * 1024 };

// The processor's numbers for some traps.
enum { GENERAL_PROTECTION = 13, PAGE_FAULT = 14, X87_FAULT = 16 };
constexpr int FAULT_WAS_WRITE = 2; // in the error code of a page fault

static constexpr int faultSignals[] = {SIGSEGV, SIGBUS, SIGILL, SIGFPE};
static struct sigaction previousActions[NSIG];

static bool isStackOverflow(const void* address)
{
    const char* base = static_cast<const char*>(currentThread().info.stackBase);
    return address < base + PAGE && address >= base - STACK_GAP;
}

// Input, output, and the switching of interrupts and the processor.
static bool isPrivileged(uint8_t instruction)
{
    return (instruction >= 0x6C && instruction <= 0x6F) ||
           (instruction >= 0xE4 && instruction <= 0xE7) ||
           (instruction >= 0xEC && instruction <= 0xEF) || instruction == 0xF4 ||
           instruction == 0xFA || instruction == 0xFB;
}

static uint32_t accessFault(const siginfo_t& signal, const mcontext_t& machine)
{
    if (machine.gregs[REG_TRAPNO] == GENERAL_PROTECTION) {
        auto* instruction = reinterpret_cast<const uint8_t*>(machine.gregs[REG_RIP]);
        return isPrivileged(*instruction) ? XCPT_PRIVILEGED_INSTRUCTION : XCPT_ACCESS_VIOLATION;
    }
    return isStackOverflow(signal.si_addr) ? XCPT_UNABLE_TO_GROW_STACK : XCPT_ACCESS_VIOLATION;
}

// In the order of the processor's status bits.
static constexpr uint32_t floatExceptions[] = {
    XCPT_FLOAT_INVALID_OPERATION, XCPT_FLOAT_DENORMAL_OPERAND, XCPT_FLOAT_DIVIDE_BY_ZERO,
    XCPT_FLOAT_OVERFLOW,          XCPT_FLOAT_UNDERFLOW,        XCPT_FLOAT_INEXACT_RESULT,
};

// Both floating-point units hold status bits and, elsewhere, the mask bits that belong to them.
static uint32_t floatFault(const mcontext_t& machine)
{
    enum { INVALID = 0x01, ALL_EXCEPTIONS = 0x3F, STACK_FAULT = 0x40, MASKS_IN_MXCSR = 7 };
    const _libc_fpstate& state = *machine.fpregs;
    bool isX87 = machine.gregs[REG_TRAPNO] == X87_FAULT;
    uint32_t raised =
        isX87 ? state.swd & ~state.cwd : state.mxcsr & ~(state.mxcsr >> MASKS_IN_MXCSR);
    if (isX87 && raised & INVALID && state.swd & STACK_FAULT)
        return XCPT_FLOAT_STACK_CHECK;
    raised &= ALL_EXCEPTIONS;
    return floatExceptions[raised ? __builtin_ctz(raised) : 0];
}

static uint32_t exceptionNumber(const siginfo_t& signal, const mcontext_t& machine)
{
    switch (signal.si_signo) {
    case SIGSEGV:
        return accessFault(signal, machine);
    case SIGBUS:
        return signal.si_code == BUS_ADRALN ? XCPT_DATATYPE_MISALIGNMENT : XCPT_IN_PAGE_ERROR;
    case SIGILL:
        return XCPT_ILLEGAL_INSTRUCTION;
    default:
        return signal.si_code == FPE_INTDIV ? XCPT_INTEGER_DIVIDE_BY_ZERO : floatFault(machine);
    }
}

static ExceptionReport describe(const siginfo_t& signal, const mcontext_t& machine)
{
    ExceptionReport report = {};
    report.number = exceptionNumber(signal, machine);
    report.address = reinterpret_cast<void*>(machine.gregs[REG_RIP]);
    if (machine.gregs[REG_TRAPNO] == PAGE_FAULT) {
        report.parameterCount = 2;
        report.parameters[0] = machine.gregs[REG_ERR] & FAULT_WAS_WRITE ? 1 : 0;
        report.parameters[1] = reinterpret_cast<uintptr_t>(signal.si_addr);
    }
    return report;
}

void endBySignal(int signal)
{
    leaveKeyMode();
    sigset_t set;
    sigemptyset(&set);
    sigaddset(&set, signal);
    std::signal(signal, SIG_DFL);
    pthread_sigmask(SIG_UNBLOCK, &set, nullptr);
    raise(signal);
    _exit(128 + signal);
}

// A sanitizer reports the fault and would end the process with an exit code.
static void keepSignalForParent(int signal)
{
#ifdef WITH_SANITIZER
    static int last;
    last = signal;
    __sanitizer_set_death_callback([] { endBySignal(last); });
#else
    (void)signal;
#endif
}

void unblockSignals(const ucontext_t& place)
{
    pthread_sigmask(SIG_SETMASK, &place.uc_sigmask, nullptr);
}

// A call of a null pointer fails where no function is, so that an exception which a handler throws
// would find no way out. It starts from the call itself.
static void returnToCall(const siginfo_t& signal, mcontext_t& machine)
{
    greg_t &instruction = machine.gregs[REG_RIP], &stack = machine.gregs[REG_RSP];
    const auto* returnAddress = reinterpret_cast<const greg_t*>(stack);
    const bool isInstructionMissing = machine.gregs[REG_TRAPNO] == PAGE_FAULT &&
                                      signal.si_addr == reinterpret_cast<void*>(instruction);
    if (!isInstructionMissing || !isReadable(returnAddress))
        return;
    instruction = *returnAddress - 1;
    stack += sizeof *returnAddress;
}

static bool isHandled(const siginfo_t& signal, ucontext_t& place)
{
    unblockSignals(place);
    ExceptionReport report = describe(signal, place.uc_mcontext);
    const ExceptionContext fault = fromHostContext(place);
    ExceptionContext context = fault;
    returnToCall(signal, place.uc_mcontext);
    const bool canGoOn = dispatchException(report, context);
    if (!canGoOn)
        unwindForEnd();
    toHostContext(canGoOn ? context : fault, place);
    return canGoOn;
}

// Stays with the thread's id, for the next thread that gets it. Its lowest bytes catch an overflow.
struct FaultStack
{
    char* memory;
    stack_t previous;
};
static FaultStack faultStacks[THREAD_LIMIT];

static char* allocateStack()
{
    void* memory = mmap(nullptr, FAULT_STACK_SIZE, PROT_READ | PROT_WRITE,
                        MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | MAP_STACK, -1, 0);
    if (memory == MAP_FAILED)
        return nullptr;
    mprotect(memory, FAULT_STACK_GUARD, PROT_NONE);
    return static_cast<char*>(memory);
}

// As by a handler that fails whenever it is called. The host would start over at the stack's top.
static bool isFaultStackFull(const void* address)
{
    const char* memory = faultStacks[currentThreadId()].memory;
    return memory && address >= memory && address < memory + FAULT_STACK_GUARD;
}

static void takeFault(int number, siginfo_t* signal, void* place)
{
    bool isSentByProgram = signal->si_code <= 0;
    bool isOfLayer = callingThread; // else it has no handlers
    if (isSentByProgram || (isOfLayer && isFaultStackFull(signal->si_addr)))
        endBySignal(number);

    int savedError = errno;
    if (isNewBlock(signal->si_addr))
        return;
    if (!isOfLayer || !isHandled(*signal, *static_cast<ucontext_t*>(place))) {
        // Back on the thread, the fault happens again and the host deals with it.
        leaveKeyMode();
        keepSignalForParent(number);
        sigaction(number, &previousActions[number], nullptr);
    }
    errno = savedError;
}

static void installHandlers()
{
    struct sigaction action = {};
    action.sa_sigaction = takeFault;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (int signal : faultSignals)
        sigaction(signal, &action, &previousActions[signal]);
}

void catchFaults()
{
    static pthread_once_t installed = PTHREAD_ONCE_INIT;
    pthread_once(&installed, installHandlers);

    FaultStack& own = faultStacks[currentThreadId()];
    if (!own.memory)
        own.memory = allocateStack();
    if (!own.memory)
        return;
    stack_t stack = {own.memory + FAULT_STACK_GUARD, 0, FAULT_STACK_SIZE - FAULT_STACK_GUARD};
    sigaltstack(&stack, &own.previous);
}

void releaseFaults() { sigaltstack(&faultStacks[currentThreadId()].previous, nullptr); }
