// The processor's registers in the host's records and in ours.
#include "platform/kernel/dispatch.h"

// Pairs an index into the host's gregs with the field of ExceptionContext for the same register,
// so that one table serves copying both ways.
struct Register
{
    int host;
    uint64_t ExceptionContext::*own;
};

// REG_CSGSFS is left out: it is read on its own below and isn't written back, so the host's
// segments stay as they were.
static constexpr Register registers[] = {
    {REG_RAX, &ExceptionContext::rax}, {REG_RBX, &ExceptionContext::rbx},
    {REG_RCX, &ExceptionContext::rcx}, {REG_RDX, &ExceptionContext::rdx},
    {REG_RSI, &ExceptionContext::rsi}, {REG_RDI, &ExceptionContext::rdi},
    {REG_R8, &ExceptionContext::r8},   {REG_R9, &ExceptionContext::r9},
    {REG_R10, &ExceptionContext::r10}, {REG_R11, &ExceptionContext::r11},
    {REG_R12, &ExceptionContext::r12}, {REG_R13, &ExceptionContext::r13},
    {REG_R14, &ExceptionContext::r14}, {REG_R15, &ExceptionContext::r15},
    {REG_RIP, &ExceptionContext::rip}, {REG_RSP, &ExceptionContext::rsp},
    {REG_RBP, &ExceptionContext::rbp}, {REG_EFL, &ExceptionContext::flags},
};

ExceptionContext fromHostContext(const ucontext_t& host)
{
    ExceptionContext context = {};
    context.parts = CONTEXT_CONTROL | CONTEXT_INTEGER;
    for (const Register& each : registers)
        context.*each.own = host.uc_mcontext.gregs[each.host];
    context.segments = host.uc_mcontext.gregs[REG_CSGSFS];
    // Without a state from the host, CONTEXT_FLOAT stays out of parts and the float fields are
    // zero.
    if (const _libc_fpstate* state = host.uc_mcontext.fpregs) {
        context.parts |= CONTEXT_FLOAT;
        context.mxcsr = state->mxcsr;
        context.floatControl = state->cwd;
        context.floatStatus = state->swd;
    }
    return context;
}

// Does not look at parts: all registers in the table are written, so a field left at zero puts
// zero into its register.
void toHostContext(const ExceptionContext& context, ucontext_t& host)
{
    for (const Register& each : registers)
        host.uc_mcontext.gregs[each.host] = context.*each.own;
    if (_libc_fpstate* state = host.uc_mcontext.fpregs) {
        state->mxcsr = context.mxcsr;
        state->cwd = context.floatControl;
        state->swd = context.floatStatus;
    }
}
