#include "itrace.hpp"
#include "platform/kernel/memory.h"
#include "platform/kernel/queues.h"
#include "platform/kernel/threads.h"
#include "runtel.hpp"
#include <algorithm>
#include <atomic>
#include <cstdarg>
#include <cstring>
#include <ctime>
#include <new>

// What a reader on the other side of the queue gets is one line, with a prefix that says whose it
// is. A thread collects its line here until it ends.

enum : int { LONGEST_TEXT = 1024, LAST_COLUMN = 1032, TAB_WIDTH = 5, THREADS_WITH_LINES = 55 };

namespace {
struct TraceQueueLine
{
    static constexpr int firstColumn = 7;

    void put(char character);
    int flush(uint32_t queue, uint32_t ownerId);

    int column = firstColumn;
    int lastWritten = firstColumn - 1;
    bool beep = false;
    char line[LAST_COLUMN + 1] = "ORVIK: ";
};
}

// By thread id. A thread's line serves the next one with its id.
static constinit TraceQueueLine* lines[THREADS_WITH_LINES] = {};

// The calling thread's, null without memory.
static TraceQueueLine* currentLine()
{
    TraceQueueLine*& line = lines[currentThreadId()];
    if (!line)
        line = new (std::nothrow) TraceQueueLine;
    return line;
}

void TraceQueueLine::put(char character)
{
    switch (character) {
    case '\a':
        beep = true;
        break;
    case '\b':
        column = std::max(column - 1, firstColumn);
        break;
    case '\t':
        column =
            std::min(column + TAB_WIDTH - (column - firstColumn) % TAB_WIDTH, int(LAST_COLUMN));
        while (lastWritten + 1 < column)
            line[++lastWritten] = ' ';
        break;
    case '\v':
        break;
    case '\r':
        column = firstColumn;
        break;
    default:
        line[column] = character;
        lastWritten = std::max(lastWritten, column);
        ++column;
    }
}

// The queue's error codes for each step that can fail.
enum : int { NO_MEMORY = -2, NOT_GIVEN = -3, NOT_WRITTEN = -4, NOT_RELEASED = -5 };

static void* allocateElement(size_t size)
{
    constexpr uint32_t flags = MEMORY_GIVEABLE | MEMORY_COMMIT | MEMORY_READ | MEMORY_WRITE;
    void* element = nullptr;
    if (DosAllocSharedMem(&element, nullptr, size, flags) == NO_ERROR)
        return element;
    DosSleep(200);
    return DosAllocSharedMem(&element, nullptr, size, flags) == NO_ERROR ? element : nullptr;
}

// A full queue gets some time in which its reader can catch up, but only once when it does not.
static bool write(uint32_t queue, int size, void* element)
{
    enum : int { PAUSE = 5, LONGEST_WAIT = 200 };
    static constinit std::atomic<bool> isReaderStuck = false;
    const auto now = static_cast<uint32_t>(std::time(nullptr));
    ReturnCode code = DosWriteQueue(queue, now, size, element, 0);
    for (int left = isReaderStuck ? 0 : LONGEST_WAIT; code == ERROR_NOT_ENOUGH_MEMORY && left;
         left -= PAUSE) {
        DosSleep(PAUSE);
        code = DosWriteQueue(queue, now, size, element, 0);
    }
    isReaderStuck = code == ERROR_NOT_ENOUGH_MEMORY;
    return code == NO_ERROR;
}

static int send(uint32_t queue, uint32_t ownerId, const char* line, int size, bool beep)
{
    void* element = allocateElement(size);
    if (!element)
        return NO_MEMORY;
    std::memcpy(element, line, size);

    ThreadInfo* thread;
    ProcessInfo* process;
    DosGetInfoBlocks(&thread, &process);
    bool isForeign = ownerId != process->id;
    if (isForeign && DosGiveSharedMem(element, ownerId, MEMORY_READ) != NO_ERROR) {
        DosFreeMem(element);
        return NOT_GIVEN;
    }
    if (!write(queue, beep ? -size : size, element)) {
        if (isForeign)
            takeBackSharedMem(element, ownerId);
        DosFreeMem(element);
        return NOT_WRITTEN;
    }
    // Within one process the reader frees it.
    return isForeign && DosFreeMem(element) != NO_ERROR ? NOT_RELEASED : 0;
}

// A line that cannot be sent is lost.
int TraceQueueLine::flush(uint32_t queue, uint32_t ownerId)
{
    line[lastWritten + 1] = '\0';
    const int result = send(queue, ownerId, line, lastWritten + 2, beep);
    column = firstColumn;
    lastWritten = firstColumn - 1;
    beep = false;
    return result;
}

int traceQueuePrintf(const char* format, ...)
{
    uint32_t ownerId, queue;
    ReturnCode code = DosOpenQueue(&ownerId, &queue, "\\QUEUES\\PRINTF32");
    if (code != NO_ERROR)
        return code == ERROR_QUEUE_NOT_FOUND ? 0 : -1;
    if (currentThreadId() >= THREADS_WITH_LINES)
        return 0;
    TraceQueueLine* line = currentLine();
    if (!line)
        return -1;

    char text[LONGEST_TEXT + 1];
    va_list arguments;
    va_start(arguments, format);
    int length = runtel::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    if (length < 0)
        return length - 1000;
    length = std::min(length, int(LONGEST_TEXT));

    for (const char* character = text; character != text + length; ++character) {
        bool endsLine = *character == '\n' || *character == '\f';
        if (!endsLine)
            line->put(*character);
        if (endsLine || line->column >= LAST_COLUMN)
            if (int failure = line->flush(queue, ownerId))
                return failure;
    }
    return length;
}
