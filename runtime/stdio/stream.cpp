// The standard streams, and the chain of all that are open.
#include "runtime/stdio/stream.hpp"
#include "runtime/core/crtglobaldata.hpp"

// Keeps all open streams in a chain that runs from the newest to the oldest, and sets up the three
// standard ones. The lock for the chain guards the links; each stream has its own lock, which is
// taken after that of the chain. Flushing at the end of the process walks the chain with limited
// patience, and a fork holds it together with the streams it can get.
constexpr size_t DEFAULT_BUFFER = BUFSIZ;

#define STANDARD_STREAM(number, mode)                                                              \
    {                                                                                              \
        .buffer = standard[number].smallBuffer, .access = mode, .buffering = _IONBF,               \
        .isText = true, .isStandard = true, .handle = number, .handlePosition = __file::UNKNOWN    \
    }

// Until the run time has started they have no buffers.
static constinit __file standard[3] = {
    STANDARD_STREAM(0, MODE_READ),
    STANDARD_STREAM(1, MODE_WRITE),
    STANDARD_STREAM(2, MODE_WRITE),
};
constinit FILE* stdin = &standard[0];
constinit FILE* stdout = &standard[1];
constinit FILE* stderr = &standard[2];

static constinit FILE* newest = nullptr;

void addStream(FILE* stream)
{
    CrtSemGuard guard(crtGlobal.locks.streams);
    // The link to a newer stream is not set here and must be null already, since unlinking takes
    // null to mean the newest.
    stream->older = newest;
    if (newest)
        newest->newer = stream;
    newest = stream;
}

// The caller owns the lock for the chain.
static void unlink(FILE* stream)
{
    (stream->newer ? stream->newer->older : newest) = stream->older;
    if (stream->older)
        stream->older->newer = stream->newer;
    stream->newer = stream->older = nullptr;
}

bool removeStream(FILE* stream)
{
    CrtSemGuard guard(crtGlobal.locks.streams);
    FILE* place = newest;
    // Only addresses are compared until the stream is found, so a pointer to a stream that was
    // closed before is not followed.
    while (place && place != stream)
        place = place->older;
    if (place && !place->isStandard)
        unlink(place);
    return place;
}

static bool isWaitingForInput(const FILE* stream)
{
    // Read without the stream's lock, which the waiting thread holds. It is a hint for whom to
    // skip and guards no data.
    return __atomic_load_n(&stream->waitsForInput, __ATOMIC_RELAXED);
}

FILE* removeNewest(bool (*isWanted)(const FILE* stream))
{
    CrtSemGuard guard(crtGlobal.locks.streams);
    FILE* stream = newest;
    // Closing a stream that waits for input would block on its lock, so it is passed over.
    while (stream && (stream->isStandard || isWaitingForInput(stream) || !isWanted(stream)))
        stream = stream->older;
    if (stream)
        unlink(stream);
    return stream;
}

constexpr uint32_t PATIENCE = 10; // milliseconds of each try

// The flag is looked at after each failed try. With 2 tries there are up to three waits, 30
// milliseconds in all; a negative number counts away from zero and so sets no limit.
static bool ownUnlessWaiting(FILE* stream, int tries)
{
    for (; requestSem(&stream->lock, PATIENCE) != NO_ERROR; --tries)
        if (isWaitingForInput(stream) || tries == 0)
            return false;
    return true;
}

int countStreams(bool (*function)(FILE* stream), int tries)
{
    SignalHold hold;
    CrtSem& chain = crtGlobal.locks.streams;
    // With 50 tries the wait for the chain is 500 milliseconds; after that no stream is visited.
    if (requestSem(&chain, tries < 0 ? WAIT_FOREVER : tries * PATIENCE) != NO_ERROR)
        return 0;
    int count = 0;
    for (FILE *stream = newest, *older; stream; stream = older) {
        older = stream->older;
        if (!ownUnlessWaiting(stream, tries))
            continue;
        count += function(stream);
        releaseSem(&stream->lock);
    }
    releaseSem(&chain);
    return count;
}

static bool isChainHeldForFork = false;

void holdStreams()
{
    constexpr uint32_t LONG = 100; // milliseconds; a shorter use may be in the middle of a change
    isChainHeldForFork = requestSem(&crtGlobal.locks.streams, LONG) == NO_ERROR;
    // A stream waiting for input is tried once without delay. What was really obtained is noted,
    // for letGoOfStreams to release.
    for (FILE* stream = isChainHeldForFork ? newest : nullptr; stream; stream = stream->older)
        stream->isHeldForFork =
            requestSem(&stream->lock, isWaitingForInput(stream) ? 0 : LONG) == NO_ERROR;
}

void letGoOfStreams(bool isNewProcess)
{
    if (!isChainHeldForFork && !isNewProcess)
        return;
    // The old process releases just what it took. In the new one the threads that held the other
    // streams do not exist, so every lock is released.
    for (FILE* stream = newest; stream; stream = stream->older)
        if (stream->isHeldForFork || isNewProcess)
            releaseSem(&stream->lock);
    releaseSem(&crtGlobal.locks.streams);
}

bool startStreams()
{
    for (__file& stream : standard) {
        stream.buffering = &stream == stderr ? _IOLBF : _IOFBF;
        // May change the buffering just set to lines, so it comes after it. It comes before
        // giveBuffer, which makes the stream unbuffered when memory is short.
        testDevice(&stream);
        addStream(&stream);
        if (!giveBuffer(&stream, DEFAULT_BUFFER))
            return false;
    }
    return true;
}

// A thread that is stuck in a stream must not keep the process from ending.
constexpr int TRIES_AT_THE_END = 50;

void flushStandardOutput()
{
    countStreams([](FILE* stream) { return stream->isStandard && writeOut(stream); },
                 TRIES_AT_THE_END);
}

// Other threads may still use them, so none is closed.
void endStreams() { countStreams(writeOut, TRIES_AT_THE_END); }
