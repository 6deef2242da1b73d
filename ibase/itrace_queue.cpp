#include "itrace.hpp"
#include "platform/kernel/queues.h"
#include "platform/kernel/threads.h"
#include "runtel.hpp"
#include <algorithm>
#include <atomic>
#include <chrono>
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
    int flush(uint32_t queue);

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
enum : int { NO_MEMORY = -2, NOT_WRITTEN = -4 };

// A full queue gets some time in which its reader can catch up, but only once when it does not.
static int send(uint32_t queue, const char* line, int size)
{
    enum : int { PAUSE = 5, LONGEST_WAIT = 200 };
    static constinit std::atomic<bool> isReaderStuck = false;
    const auto isFull = [](ReturnCode code) {
        return code == ERROR_NOT_ENOUGH_MEMORY || code == ERROR_SYSTEM_LIMIT;
    };
    const auto now = static_cast<uint32_t>(std::time(nullptr));
    ReturnCode code = writeTextToQueue(queue, now, size, line);
    for (int left = isReaderStuck ? 0 : LONGEST_WAIT; isFull(code) && left; left -= PAUSE) {
        DosSleep(PAUSE);
        code = writeTextToQueue(queue, now, size, line);
    }
    isReaderStuck = isFull(code);
    if (code == NO_ERROR)
        return 0;
    return code == ERROR_NOT_ENOUGH_MEMORY ? NO_MEMORY : NOT_WRITTEN;
}

// A line that cannot be sent is lost.
int TraceQueueLine::flush(uint32_t queue)
{
    line[lastWritten + 1] = '\0';
    const int size = lastWritten + 2;
    const int result = send(queue, line, beep ? -size : size);
    column = firstColumn;
    lastWritten = firstColumn - 1;
    beep = false;
    return result;
}

// Whether a reader still lives takes longer to find out than to write a line, so a thread that
// found one relies on it for a moment.
static ReturnCode openQueue(uint32_t* queue)
{
    using namespace std::chrono;
    static constexpr milliseconds moment{10};
    static thread_local uint32_t known;
    static thread_local steady_clock::time_point end;
    const auto now = steady_clock::now();
    if (now >= end) {
        uint32_t ownerId;
        if (const ReturnCode code = DosOpenQueue(&ownerId, &known, "\\QUEUES\\PRINTF32"))
            return code;
        end = now + moment;
    }
    *queue = known;
    return NO_ERROR;
}

int traceQueuePrintf(const char* format, ...)
{
    uint32_t queue;
    if (const ReturnCode code = openQueue(&queue))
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
            if (int failure = line->flush(queue))
                return failure;
    }
    return length;
}
