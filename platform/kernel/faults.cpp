/*
 * Turns hardware faults, which the host reports as signals, into exceptions for the program's
 * handlers. takeFault describes the fault, copies the registers, and hands both to
 * dispatchException. If that returns true, the registers go back with their changes and the thread
 * goes on; otherwise the host's earlier action is put back and the fault is left to happen again.
 * A thread calls catchFaults to have its faults taken on a stack of their own, and releaseFaults
 * on the same thread puts the earlier signal stack back.
 */
#include "platform/kernel/dispatch.h"
#include "platform/kernel/terminal.h"
#include "platform/kernel/thread.h"
#include <cerrno>
#include <csignal>
#include <pthread.h>
#include <sys/mman.h>
#include <unistd.h>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/common_interface_defs.h>
#endif

enum : size_t { PAGE = 4096, FAULT_STACK_SIZE = 256 * 1024, STACK_GAP = 1 << 20 };

// The processor's numbers for two traps.
enum { GENERAL_PROTECTION = 13, PAGE_FAULT = 14 };
enum { FAULT_WAS_WRITE = 2 }; // in the error code of a page fault

static constexpr int faultSignals[] = {SIGSEGV, SIGBUS, SIGILL, SIGFPE};
// Indexed by signal number; filled by installHandlers and read when a fault is left to the host.
static struct sigaction previousActions[NSIG];

ExceptionContext fromHostContext(const ucontext_t& host)
{
    const greg_t* r = host.uc_mcontext.gregs;
    ExceptionContext context = {};
    context.parts = CONTEXT_CONTROL | CONTEXT_INTEGER;
    context.rax = r[REG_RAX], context.rbx = r[REG_RBX], context.rcx = r[REG_RCX];
    context.rdx = r[REG_RDX], context.rsi = r[REG_RSI], context.rdi = r[REG_RDI];
    context.r8 = r[REG_R8], context.r9 = r[REG_R9], context.r10 = r[REG_R10];
    context.r11 = r[REG_R11], context.r12 = r[REG_R12], context.r13 = r[REG_R13];
    context.r14 = r[REG_R14], context.r15 = r[REG_R15];
    context.rip = r[REG_RIP], context.rsp = r[REG_RSP], context.rbp = r[REG_RBP];
    context.flags = r[REG_EFL];
    context.segments = r[REG_CSGSFS];
    if (const _libc_fpstate* state = host.uc_mcontext.fpregs) {
        context.parts |= CONTEXT_FLOAT;
        context.mxcsr = state->mxcsr;
        context.floatControl = state->cwd;
        context.floatStatus = state->swd;
    }
    return context;
}

// The host loads the registers from here when the signal handler returns, so a changed rip is
// where the thread goes on.
void toHostContext(const ExceptionContext& context, ucontext_t& host)
{
    greg_t* r = host.uc_mcontext.gregs;
    r[REG_RAX] = context.rax, r[REG_RBX] = context.rbx, r[REG_RCX] = context.rcx;
    r[REG_RDX] = context.rdx, r[REG_RSI] = context.rsi, r[REG_RDI] = context.rdi;
    r[REG_R8] = context.r8, r[REG_R9] = context.r9, r[REG_R10] = context.r10;
    r[REG_R11] = context.r11, r[REG_R12] = context.r12, r[REG_R13] = context.r13;
    r[REG_R14] = context.r14, r[REG_R15] = context.r15;
    r[REG_RIP] = context.rip, r[REG_RSP] = context.rsp, r[REG_RBP] = context.rbp;
    r[REG_EFL] = context.flags;
    if (_libc_fpstate* state = host.uc_mcontext.fpregs) {
        state->mxcsr = context.mxcsr;
        state->cwd = context.floatControl;
        state->swd = context.floatStatus;
    }
}

static bool isStackOverflow(const void* address)
{
    // With a base of 0x7000000, addresses from 0x6F00000 to 0x7000FFF count: the lowest page of
    // the stack and the megabyte below it.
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
    // si_addr doesn't name the place for this trap, so the first byte of the instruction at rip
    // decides.
    if (machine.gregs[REG_TRAPNO] == GENERAL_PROTECTION) {
        auto* instruction = reinterpret_cast<const uint8_t*>(machine.gregs[REG_RIP]);
        return isPrivileged(*instruction) ? XCPT_PRIVILEGED_INSTRUCTION : XCPT_ACCESS_VIOLATION;
    }
    return isStackOverflow(signal.si_addr) ? XCPT_UNABLE_TO_GROW_STACK : XCPT_ACCESS_VIOLATION;
}

static uint32_t arithmeticFault(int code)
{
    switch (code) {
    case FPE_INTDIV:
        return XCPT_INTEGER_DIVIDE_BY_ZERO;
    case FPE_INTOVF:
        return XCPT_INTEGER_OVERFLOW;
    case FPE_FLTDIV:
        return XCPT_FLOAT_DIVIDE_BY_ZERO;
    case FPE_FLTOVF:
        return XCPT_FLOAT_OVERFLOW;
    case FPE_FLTUND:
        return XCPT_FLOAT_UNDERFLOW;
    case FPE_FLTRES:
        return XCPT_FLOAT_INEXACT_RESULT;
    case FPE_FLTSUB:
        return XCPT_ARRAY_BOUNDS_EXCEEDED;
    default:
        return XCPT_FLOAT_INVALID_OPERATION;
    }
}

static uint32_t exceptionNumber(const siginfo_t& signal, const mcontext_t& machine)
{
    switch (signal.si_signo) {
    case SIGSEGV:
        return accessFault(signal, machine);
    case SIGBUS:
        return signal.si_code == BUS_ADRALN ? XCPT_DATATYPE_MISALIGNMENT : XCPT_IN_PAGE_ERROR;
    case SIGILL:
        return signal.si_code == ILL_PRVOPC ? XCPT_PRIVILEGED_INSTRUCTION
                                            : XCPT_ILLEGAL_INSTRUCTION;
    default:
        return arithmeticFault(signal.si_code);
    }
}

static ExceptionReport describe(const siginfo_t& signal, const mcontext_t& machine)
{
    ExceptionReport report = {};
    report.number = exceptionNumber(signal, machine);
    report.address = reinterpret_cast<void*>(machine.gregs[REG_RIP]);
    // Only a page fault has an address to tell. Error code 6 has the bit 2 set, so the first
    // parameter is 1 for a write; with 4 it is 0.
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
    // The default action must be back and the signal unblocked before raise, or it would call a
    // handler or stay pending instead of ending the process.
    std::signal(signal, SIG_DFL);
    pthread_sigmask(SIG_UNBLOCK, &set, nullptr);
    raise(signal);
    // Reached only if raise returns; signal 11 would give 139.
    _exit(128 + signal);
}

// The address sanitizer reports the fault and would end the process with an exit code.
static void keepSignalForParent(int signal)
{
#ifdef __SANITIZE_ADDRESS__
    static int last;
    // The callback can't capture anything, so the number reaches it through a static.
    last = signal;
    __sanitizer_set_death_callback([] { endBySignal(last); });
#else
    (void)signal;
#endif
}

// Back on the thread, the fault happens again and the host deals with it.
static void leaveToHost(int signal)
{
    unwindForEnd();
    leaveKeyMode();
    keepSignalForParent(signal);
    // Comes last, so that a fault in the steps above still reaches takeFault.
    sigaction(signal, &previousActions[signal], nullptr);
}

static void takeFault(int number, siginfo_t* signal, void* place)
{
    // Codes above zero come from the kernel. A signal sent with kill would not come again after
    // the handler returns, so leaveToHost could not end the process; it is ended here.
    bool isSentByProgram = signal->si_code <= 0;
    if (isSentByProgram)
        endBySignal(number);

    ucontext_t& host = *static_cast<ucontext_t*>(place);
    // The fault may interrupt code between a failed call and its look at errno.
    int savedError = errno;
    ExceptionReport report = describe(*signal, host.uc_mcontext);
    ExceptionContext context = fromHostContext(host);
    if (dispatchException(report, context))
        toHostContext(context, host);
    else
        leaveToHost(number);
    errno = savedError;
}

static void installHandlers()
{
    // Faults inside a handler arrive as nested exceptions, so nothing is blocked meanwhile.
    struct sigaction action = {};
    action.sa_sigaction = takeFault;
    // SA_ONSTACK lets the handler run even when the thread's own stack is used up.
    action.sa_flags = SA_SIGINFO | SA_ONSTACK | SA_NODEFER;
    for (int signal : faultSignals)
        sigaction(signal, &action, &previousActions[signal]);
}

// Stays with the thread's id, for the next thread that gets it.
struct FaultStack
{
    void* memory;
    // What sigaltstack replaced, for releaseFaults to put back.
    stack_t previous;
};
static FaultStack faultStacks[THREAD_LIMIT];

// The lowest page catches an overflow of the fault stack itself.
static void* allocateStack()
{
    void* memory = mmap(nullptr, FAULT_STACK_SIZE, PROT_READ | PROT_WRITE,
                        MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | MAP_STACK, -1, 0);
    if (memory == MAP_FAILED)
        return nullptr;
    mprotect(memory, PAGE, PROT_NONE);
    return memory;
}

void catchFaults()
{
    static pthread_once_t installed = PTHREAD_ONCE_INIT;
    // A second run would save takeFault as its own previous action, and leaveToHost would then
    // repeat the fault for ever.
    pthread_once(&installed, installHandlers);

    FaultStack& own = faultStacks[currentThreadId()];
    if (!own.memory)
        own.memory = allocateStack();
    // The handlers are installed already; the thread goes on with the signal stack it had, if it
    // had one.
    if (!own.memory)
        return;
    // Starts above the protected page: 262144 - 4096 leaves 258048 bytes.
    stack_t stack = {static_cast<char*>(own.memory) + PAGE, 0, FAULT_STACK_SIZE - PAGE};
    sigaltstack(&stack, &own.previous);
}

void releaseFaults() { sigaltstack(&faultStacks[currentThreadId()].previous, nullptr); }
