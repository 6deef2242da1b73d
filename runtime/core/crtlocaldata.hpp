// What the run time keeps for each thread. A thread's record is there before its first use and
// needs no start-up; the buffers that it owns go when the thread ends.
#pragma once
#include "platform/kernel/errors.h"
#include <errno.h>
#include <signal.h>
#include <stddef.h>

struct CrtHeap;
class StreamGuard;

struct CrtLocalData
{
    int error;         // errno
    int platformError; // _doserrno, set together with EPLATFORM
    void* userWord;    // the program's own, behind _threadstore

    CrtHeap* defaultHeap; // null means the run-time heap
    uint32_t randomState; // rand
    char* tokens;         // where strtok goes on

    // Results that stay until the next call (owned)
    char* timeText;      // asctime
    void* timeRecord;    // gmtime, localtime
    char* temporaryName; // tmpnam
    char* numberMessage; // strerror
    char* errorMessage;  // _strerror, perror
    char* floatText;     // _ecvt, _fcvt

    char* textLines; // text on its way to a disk file (owned)

    _SigFunc signalActions[SIGBREAK + 1];
    uint32_t heldBackSignals; // a bit for each kind; see SignalHold
    bool fatalReportWritten;
    StreamGuard* innermostGuard; // of the streams that the thread owns for its calls

    // Handlers that go before the process's own.
    void (*newHandler)();
    void (*terminateHandler)();
    void (*unexpectedHandler)();
    void* currentException; // behind __CurrentException
    void* caughtPointer;    // a thrown pointer as __CatchMatch has adjusted it
};

extern constinit thread_local CrtLocalData crtLocal [[gnu::tls_model("initial-exec")]];

// While it lives, the thread allocates from the run-time heap: what the run time keeps must outlive
// the heaps that programs make their default.
class OwnMemory
{
public:
    OwnMemory() { crtLocal.defaultHeap = nullptr; }
    ~OwnMemory() { crtLocal.defaultHeap = programs; }
    OwnMemory(const OwnMemory&) = delete;

private:
    CrtHeap* const programs = crtLocal.defaultHeap;
};

inline void setPlatformError(ReturnCode code)
{
    crtLocal.error = EPLATFORM;
    crtLocal.platformError = code;
}

// Memory for a buffer of the calling thread's record. Null when there is none. The run-time heap
// may be locked, as by a walk whose visitor prints.
void* allocateForThread(size_t size);
// Such a buffer, made on first use.
template <class T>
T* ownedBuffer(T*& buffer, size_t size = sizeof(T))
{
    if (!buffer)
        buffer = static_cast<T*>(allocateForThread(size));
    return buffer;
}

// Frees what the calling thread's record owns.
void releaseLocalData();
