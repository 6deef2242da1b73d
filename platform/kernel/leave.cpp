/*
 * Ends the process without exit handlers; 256 is reported as 0.
 */
#include "platform/kernel/threads.h"
#include <unistd.h>

void leaveProcess(uint32_t result) { _exit(result & 0xFF); }
