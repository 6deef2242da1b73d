// What the run time keeps for each thread. A thread's record is there before its first use and
// needs no start-up; the buffers that it owns come from malloc and go when the thread ends.
#pragma once
#include "platform/kernel/errors.h"
#include <errno.h>
#include <stddef.h>

struct CrtHeap;
struct CxxLocalData;

struct CrtLocalData
{
    int error;               // errno
    int platformError;       // _doserrno, set together with EPLATFORM
    char* tokens;            // where strtok goes on
    char* timeText;          // asctime (owned)
    void* timeRecord;        // gmtime, localtime (owned)
    char* temporaryName;     // tmpnam (owned)
    char* numberMessage;     // the message for an explicitly given error number (owned)
    char* errorMessage;      // the message for errno (owned)
    char* floatText;         // _ecvt, _fcvt (owned)
    void* wideBuffer;        // wide formatting (owned)
    size_t wideBufferSize;   // its usual size
    char* conversionBuffer;  // text-mode reads: pages of the platform, on first use
    uint32_t randomState;    // rand
    bool fatalReportWritten; // once for each thread
    void* userWord;          // _threadstore: the application's own
    CxxLocalData* cpp;       // __cppstore: exceptions and handlers (owned)
    void* signalActions;     // signal (owned)
    CrtHeap* defaultHeap;    // null means the run-time heap
};

extern constinit thread_local CrtLocalData crtLocal [[gnu::tls_model("initial-exec")]];

inline void setPlatformError(ReturnCode code)
{
    crtLocal.error = EPLATFORM;
    crtLocal.platformError = code;
}

// Frees what the calling thread's record owns.
void releaseLocalData();
