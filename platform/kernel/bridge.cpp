// Bare forms of calls that others need to come up, until their own files are there.
#include "platform/kernel/requests.h"

#define UNTIL_BUILT [[gnu::weak]]

UNTIL_BUILT void takeSignals(ucontext_t&) {}
