#include "platform/kernel/threads.h"
#include "runtime/core/messages.hpp"
#include "runtime/exceptions/signalhold.hpp"
#include "runtime/stdio/stream.hpp"
#include <setjmp.h>

// setjmp keeps the registers that a function must preserve, the stack pointer as its caller will
// have it, and the way back; the rest is left to noteThreadState, which answers 0 to that caller.
__asm__(R"(
    .text
    .globl _R_setjmp
    .type _R_setjmp, @function
_R_setjmp:
    .cfi_startproc
    endbr64
    mov %rbx, 0(%rdi)
    mov %rbp, 8(%rdi)
    mov %r12, 16(%rdi)
    mov %r13, 24(%rdi)
    mov %r14, 32(%rdi)
    mov %r15, 40(%rdi)
    lea 8(%rsp), %rdx
    mov %rdx, 48(%rdi)
    mov (%rsp), %rdx
    mov %rdx, 56(%rdi)
    jmp noteThreadState
    .cfi_endproc
    .size _R_setjmp, . - _R_setjmp
)");

extern "C" [[gnu::used]] int noteThreadState(jmp_buf place)
{
    ThreadInfo* thread;
    DosGetInfoBlocks(&thread, nullptr);
    place->_exceptionChain = thread->exceptionChain;
    __asm__ volatile("fnstcw %0" : "=m"(place->_floatControl));
    __asm__ volatile("stmxcsr %0" : "=m"(place->_vectorControl));
    return 0;
}

// Changing the state of the floating-point units takes far longer than looking whether it must be.
static void restoreFloatState(const jmp_buf place)
{
    constexpr uint16_t SIGN_OF_TOP = 0x200, NOTHING_IN_IT = 0x4100; // as fxam finds it
    uint16_t status, control;
    uint32_t vectorControl;
    __asm__ volatile("fxam\n\tfnstsw %0\n\tfnstcw %1" : "=a"(status), "=m"(control));
    if ((status & ~SIGN_OF_TOP) != NOTHING_IN_IT || control != place->_floatControl) {
        __asm__ volatile("fninit");
        __asm__ volatile("fldcw %0" ::"m"(place->_floatControl));
    }
    __asm__ volatile("stmxcsr %0" : "=m"(vectorControl));
    if (vectorControl != place->_vectorControl)
        __asm__ volatile("ldmxcsr %0" ::"m"(place->_vectorControl));
}

[[noreturn]] static void restoreRegisters(const jmp_buf place, int value)
{
    __asm__ volatile(R"(
        mov 0(%0), %%rbx
        mov 8(%0), %%rbp
        mov 16(%0), %%r12
        mov 24(%0), %%r13
        mov 32(%0), %%r14
        mov 40(%0), %%r15
        mov 48(%0), %%rsp
        jmp *56(%0))" ::"D"(place),
                     "a"(value));
    __builtin_unreachable();
}

void longjmp(jmp_buf place, int value)
{
    auto* chain = static_cast<ExceptionRegistration*>(place->_exceptionChain);
    if (DosUnwindException(chain) != NO_ERROR) {
        printMessage(MESSAGE_JUMP_FAILED);
        leaveProcess(99);
    }
    constexpr int STACK_POINTER = 6;
    StreamGuard::endBelow(reinterpret_cast<void*>(place->_registers[STACK_POINTER]));
    if (crtLocal.heldBackSignals)
        SignalHold::raiseHeldBack();
    restoreFloatState(place);
    restoreRegisters(place, value ? value : 1);
}
