// What the run time keeps for the process.
#pragma once
#include "platform/kernel/threads.h"
#include "runtime/core/crtsem.hpp"

enum CrtFlags : uint32_t {
    CRT_MEMORY_TEMPORARY_FILES = 0x1,
    CRT_ABORTING = 0x2,
    CRT_EXITING = 0x4,
    CRT_TERMINATING = 0x40000000,
    CRT_INITIALISED = 0x80000000,
};

// Where several are held, they are taken in this order: streams, one stream, fileNames, then a
// memory file or uniqueNames.
struct CrtLocks
{
    CrtSem uniqueNames;       // making names for temporary files
    CrtSem environment;       // the array behind _environ
    CrtSem streams;           // the chain of open streams
    CrtSem fileNames;         // remove, rename, _tempnam, closing a temporary stream, "dd:" names
    CrtSem exceptionHandlers; // the program's handlers
    CrtSem console;           // console state
    CrtSem codeSets;          // modules of converters
    CrtSem handles;           // the table of file handles and the file-creation mask
    CrtSem catalogs;          // those that are open
    CrtSem locale;            // the choice of locales
    CrtSem ownLocales;        // copies in the process's code page
    CrtSem timeZone;          // its first choice
    CrtSem regexClasses;      // members of character classes
    CrtSem exitFunctions;     // their list
    CrtSem heapChecks;        // one debug check or walk at a time; before all others
};

constexpr int LEAD_BYTE_SIZE = 16;

struct CrtGlobalData
{
    char eyeCatcher[8]; // "RKM3GLOB"
    uint32_t version;
    int32_t defaultTimeZone; // seconds west of UTC when the locale gives none
    uint32_t startTime;      // seconds since 1970
    int64_t startMilliseconds;
    uint32_t temporaryNames; // how many were made
    uint32_t flags;
    uint8_t* leadByteRanges; // null without double-byte characters
    ProcessInfo* process;
    CrtLocks locks;
};

extern constinit CrtGlobalData crtGlobal;

inline bool hasFlag(CrtFlags flag)
{
    return __atomic_load_n(&crtGlobal.flags, __ATOMIC_RELAXED) & flag;
}
// Answers whether it was set before.
inline bool setFlag(CrtFlags flag)
{
    return __atomic_fetch_or(&crtGlobal.flags, flag, __ATOMIC_ACQ_REL) & flag;
}
