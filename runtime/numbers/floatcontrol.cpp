// The floating-point environment of the calling thread.
#include <float.h>

enum : unsigned {
    ALL_MASKED = 0x3F,
    ROUNDING = 0x0C00,
    DEFAULT_WORD = 0x0322,  // of every thread
    HARDWARE_WORD = 0x037F, // after the unit's own initialisation
};

// What the program has asked for. The hardware keeps all exceptions masked.
static thread_local constinit unsigned controlWord = DEFAULT_WORD;

// Whole numbers and texts are converted by the vector unit, long doubles by the older one; both
// have the same bits for flags and rounding, the latter in another place.
static void apply(unsigned word)
{
    controlWord = word;
    unsigned short hardware = static_cast<unsigned short>(word | ALL_MASKED);
    __asm__ volatile("fldcw %0" : : "m"(hardware));
    constexpr unsigned VECTOR_ROUNDING = ROUNDING << 3;
    unsigned vector = __builtin_ia32_stmxcsr();
    __builtin_ia32_ldmxcsr((vector & ~VECTOR_ROUNDING) | (word & ROUNDING) << 3);
}

unsigned _control87(unsigned word, unsigned mask)
{
    unsigned old = controlWord;
    if (mask != 0)
        apply(((word & mask) | (old & ~mask)) & 0xFFFF);
    return old;
}

unsigned _status87()
{
    unsigned short status;
    __asm__ volatile("fnstsw %0" : "=m"(status));
    return status | (__builtin_ia32_stmxcsr() & ALL_MASKED);
}

unsigned _clear87()
{
    unsigned status = _status87();
    __asm__ volatile("fnclex");
    __builtin_ia32_ldmxcsr(__builtin_ia32_stmxcsr() & ~ALL_MASKED);
    return status;
}

static void reset(unsigned word)
{
    __asm__ volatile("fninit");
    _clear87();
    apply(word);
}

void _fpreset() { reset(DEFAULT_WORD); }

void _fpninit() { reset(HARDWARE_WORD); }

int _ilog2(unsigned number) { return 31 - __builtin_clz(number | 1); }
