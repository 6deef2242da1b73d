// An open stream. Its buffer holds the bytes as the file has them, line ends included, so that its
// position is always exact.
#pragma once
#include "runtime/core/crtsem.hpp"
#include "runtime/exceptions/signalhold.hpp"
#include "runtime/files/memoryfile.hpp"
#include <stdint.h>
#include <stdio.h>

enum StreamAccess : uint8_t { MODE_READ = 1, MODE_WRITE = 2, MODE_APPEND = 4, MODE_UPDATE = 8 };

enum StreamOperation : uint8_t { NOT_USED, HAS_READ, HAS_WRITTEN, HAS_POSITIONED, HAS_FLUSHED };

struct __file
{
    enum : size_t { PUSHBACK_LIMIT = 2, LONGEST_PUSHBACK = 6 };
    static constexpr int64_t UNKNOWN = -1;

    bool mayRead() const { return access & (MODE_READ | MODE_UPDATE); }
    bool mayWrite() const { return access & ~MODE_READ; }
    bool isUnbuffered() const { return buffering == _IONBF; }
    // Whether line ends may differ between the file and the program. Memory files keep them.
    bool translates() const { return isText && !memory; }
    size_t unread() const { return operation != HAS_WRITTEN ? dataEnd - next : 0; }
    size_t unwritten() const { return operation == HAS_WRITTEN ? next - buffer : 0; }

    char* next;       // where the next byte is taken from or put
    char* readLimit;  // up to here fgetc takes bytes without a look at the rest; null while writing
    char* writeLimit; // the same for fputc; null while reading
    char* dataEnd;    // behind what was read
    char* buffer;     // unbuffered streams use the small one
    size_t bufferSize;
    char smallBuffer[2];
    CrtSem lock;

    bool hasEnded;
    bool hasFailed;
    StreamOperation operation; // the last one
    uint8_t access;            // bits of StreamAccess
    uint8_t buffering;         // as for setvbuf
    bool isText;
    signed char width; // as fwide answers it; 0 also for a stream that only bytes have used
    bool isStandard;
    bool isTemporary;
    bool isDevice;
    bool ownsBuffer;
    bool isEndCut;        // a Ctrl-Z was removed from the file's end when it was opened
    bool mayHoldReturns;  // text in the buffer may have carriage returns before line feeds
    bool isLogicallyOver; // text from a device has met a Ctrl-Z
    bool waitsForInput;   // in a call that may take for ever; read without the lock
    bool isHeldForFork;

    int lossError; // errno and _doserrno of the first write that failed; 0 when none has
    int lossCode;

    uint8_t pushedCount;
    char pushedBack[LONGEST_PUSHBACK]; // the last one is read first

    uint32_t handle;
    int64_t handlePosition; // UNKNOWN where others may move the handle, and for devices
    bool isHandleElsewhere; // it was not moved there yet, which only writing needs
    MemoryFile* memory;     // instead of the handle
    size_t memoryPosition;

    FILE* newer; // the chain of open streams
    FILE* older;
    char* ddName;   // the "dd:" name that it was opened by (owned)
    char* fileName; // the full path, or the name of a memory file (owned)
};

// Owns a stream for a call. A signal that ends a transfer is raised when the call returns. False
// for a null stream.
class StreamGuard
{
public:
    explicit StreamGuard(FILE* stream) : stream(stream)
    {
        if (stream)
            acquireSem(stream->lock);
        else
            errno = ENULLSTREAM;
        outer = crtLocal.innermostGuard;
        crtLocal.innermostGuard = this;
    }
    ~StreamGuard() noexcept(false)
    {
        letGo();
        if (crtLocal.heldBackSignals)
            SignalHold::raiseHeldBack();
    }
    StreamGuard(const StreamGuard&) = delete;
    explicit operator bool() const { return stream; }

    // Ends the guards of calls that a jump leaves: those below its target on the stack.
    static void endBelow(const void* target)
    {
        while (crtLocal.innermostGuard && static_cast<void*>(crtLocal.innermostGuard) < target)
            crtLocal.innermostGuard->letGo();
    }

private:
    void letGo()
    {
        crtLocal.innermostGuard = outer;
        if (stream)
            dropSem(stream->lock);
    }

    FILE* stream;
    StreamGuard* outer;
};

// Marks the stream as failed, sets errno and answers -1.
int failStream(FILE* stream, int error);
int failStreamCall(FILE* stream, ReturnCode code);

// The chain of open streams.
void addStream(FILE* stream);
// False for a stream that is not in the chain. Standard streams stay there.
bool removeStream(FILE* stream);
// Removes the newest stream that is wanted, is no standard one and does not wait for input. Null
// when there is none.
FILE* removeNewest(bool (*isWanted)(const FILE* stream));
// Calls a function for each stream that is not waiting for input, and owns it meanwhile. Answers
// how often the function said yes. Tries last 10 milliseconds each; -1 is for ever.
int countStreams(bool (*function)(FILE* stream), int tries = -1);

// Around a fork: owns the chain and the streams. One that another thread uses for long, as while it
// waits for input, is in order then, and free in the new process.
void holdStreams();
void letGoOfStreams(bool isNewProcess);

// Brings the standard streams up, and writes what waits in all streams when the process ends.
bool startStreams();
void flushStandardOutput();
void endStreams();

// All that follows expects the stream to be owned, or known to nobody else.

// 0 to 255, or EOF after the end or a failure.
int readByte(FILE* stream);
size_t readBytes(FILE* stream, char* to, size_t size);
// Takes back the byte that was just read.
void unreadByte(FILE* stream, int byte);
// False with errno set when no further character can be pushed back.
bool mayPushBack(FILE* stream);
// Bytes to be read next, before all others.
bool pushBytesBack(FILE* stream, const char* bytes, int count);

// Answers how many bytes the file and the buffer have taken.
size_t writeBytes(FILE* stream, const char* bytes, size_t size);

// Writes what waits, or gives back what was read ahead.
bool flushStream(FILE* stream);
// Only writes, also after a failure. Temporary files are spared.
bool writeOut(FILE* stream);
// Forgets what is in the buffer.
void emptyBuffer(FILE* stream, StreamOperation operation);
// Without memory the answer is false and the stream unbuffered.
bool giveBuffer(FILE* stream, size_t size);
void dropBuffer(FILE* stream);
// Between these, an unbuffered stream on a disk file reads whole blocks. What is left of them then
// goes back to the file. The first one fails without memory.
bool startReadingAhead(FILE* stream);
void stopReadingAhead(FILE* stream);
// Notes whether the handle is a device; a character device gets lines at once. The type is one of
// HandleType.
void setDevice(FILE* stream, uint32_t type);
void testDevice(FILE* stream);
// Ends all use of the file. False when data was lost on the way or the handle could not be closed.
bool closeStream(FILE* stream);

// The file itself. These hold signals back, for who owns the stream to raise.
size_t readFile(FILE* stream, char* to, size_t size);
size_t writeFile(FILE* stream, const char* from, size_t size);
ReturnCode moveInFile(FILE* stream, int64_t offset, int origin, int64_t* position);
// Puts the handle where the stream has it.
ReturnCode moveHandle(FILE* stream);
