#include "runtime/core/crtlocaldata.hpp"
#include "platform/kernel/memory.h"
#include <stdlib.h>

constinit thread_local CrtLocalData crtLocal = {.wideBufferSize = 0x8000, .randomState = 1};

int* _errno() { return &crtLocal.error; }
int* __doserrno() { return &crtLocal.platformError; }

void releaseLocalData() {}
