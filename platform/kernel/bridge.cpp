// Bare forms of calls that the run time needs to come up, until their own files are there.
#include "platform/kernel/threads.h"
#include <cstdlib>

#define UNTIL_BUILT [[gnu::weak]]

UNTIL_BUILT void DosExit(ExitScope, uint32_t result) { std::exit(result); }
