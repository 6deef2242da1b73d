// Who has which file open, and what he lets others do with it meanwhile.
#pragma once
#include "platform/kernel/errors.h"
#include <sys/stat.h>
#include <sys/types.h>

// ERROR_SHARING_VIOLATION when somebody does not let the file be opened in this mode, or the mode
// does not allow what somebody does already. Only ordinary files are subject to it.
ReturnCode claimFile(int handle, const struct stat& status, uint32_t mode);
void releaseFile(int handle);
// Whether any process has the file of this host path open. A link to it is none.
bool isOpen(const char* path);
// The deny bits that the handle was opened with.
uint32_t claimedDenials(int handle);

// A copy of a handle holds the file as its original does, in this process or in a child.
void copyClaim(int handle, int copy);
void passClaimsTo(pid_t child);
