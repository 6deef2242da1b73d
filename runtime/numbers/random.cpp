/*
 * rand steps a linear congruential generator whose state srand sets in crtLocal.
 */
#include "runtime/core/crtlocaldata.hpp"
#include <stdlib.h>

int rand()
{
    crtLocal.randomState = crtLocal.randomState * 1103515245 + 12345;
    return crtLocal.randomState >> 16 & RAND_MAX;
}

void srand(unsigned seed) { crtLocal.randomState = seed; }
