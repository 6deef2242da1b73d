// The processor's registers in the host's records and in ours.
#include "platform/kernel/threads/dispatch.h"
#include <cstring>
#include <iterator>

// Pairs an index in the host's register array with the member for the same register, so that one
// table serves both directions of copying.
struct Register
{
    int host;
    uint64_t ExceptionContext::*own;
};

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

// The host has one bit for each place: whether it is in use.
static uint16_t floatTags(uint16_t inUse)
{
    // The result has two bits for each place, 3 for an empty one and 0 for one in use. With inUse
    // 0x81, places 0 and 7 stay 0 and the six between them give 0x3FFC.
    enum { PLACES = 8, EMPTY = 3 };
    uint16_t tags = 0;
    for (int place = 0; place < PLACES; ++place)
        if (!(inUse >> place & 1))
            tags |= EMPTY << 2 * place;
    return tags;
}

static void noteFloatState(ExceptionContext& context, const _libc_fpstate& state)
{
    context.parts |= CONTEXT_FLOAT;
    context.mxcsr = state.mxcsr;
    context.floatControl = state.cwd;
    context.floatStatus = state.swd;
    context.floatTags = floatTags(state.ftw);
    context.floatOpcode = state.fop;
    context.floatInstruction = state.rip;
    context.floatOperand = state.rdp;
    for (size_t i = 0; i < std::size(context.floatRegisters); ++i) {
        // The host keeps the mantissa as four 16-bit parts, which together are the eight bytes
        // copied here.
        std::memcpy(&context.floatRegisters[i].mantissa, state._st[i].significand,
                    sizeof(uint64_t));
        context.floatRegisters[i].exponent = state._st[i].exponent;
    }
}

// Writes through fpregs, which must point to storage already, as it does after getcontext.
void addFloatState(ucontext_t& here)
{
    // The instruction demands an area aligned to 16 bytes, hence the local one that is copied
    // afterwards.
    alignas(16) _libc_fpstate state = {};
    __asm__("fxsave64 %0" : "+m"(state));
    *here.uc_mcontext.fpregs = state;
}

ExceptionContext fromHostContext(const ucontext_t& host)
{
    ExceptionContext context = {};
    context.parts = CONTEXT_CONTROL | CONTEXT_INTEGER;
    for (const Register& each : registers)
        context.*each.own = host.uc_mcontext.gregs[each.host];
    context.segments = host.uc_mcontext.gregs[REG_CSGSFS];
    // Without a floating-point record, CONTEXT_FLOAT stays unset and those members stay zero.
    if (host.uc_mcontext.fpregs)
        noteFloatState(context, *host.uc_mcontext.fpregs);
    return context;
}

// Takes back less than fromHostContext reads: a handler's changes to the segments, the tags or the
// floating-point registers don't reach the host. The parts are not consulted.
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
