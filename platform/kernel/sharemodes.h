// Which files are open in which way, in all processes of the user.
#pragma once
#include "platform/kernel/errors.h"
#include <sys/types.h>

// Notes an open file. The mode's access and deny bits are those of DosOpen.
// ERROR_SHARING_VIOLATION when another handle, here or in another process, denies the access or has
// one that the mode denies. The claims of a process end with it.
ReturnCode claimFile(dev_t device, ino_t file, uint32_t mode, uint32_t* claim);
void giveFileBack(uint32_t claim);
