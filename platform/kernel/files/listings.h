// What folders hold, for names in another case. A folder is read again only when it has changed,
// and large ones that go on changing are followed.
#pragma once
#include "platform/kernel/base/futex.h"
#include "platform/kernel/errors.h"

// Overwrites the last part of the path with the name of a file that differs only in case.
ReturnCode adoptCase(const char* path, char* lastPart);

// Guards the listings that are kept.
extern Lock listingsLock;
