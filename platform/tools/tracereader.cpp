// Shows the trace lines of all programs that send theirs to the trace queue, until it is stopped.
#include "platform/kernel/memory.h"
#include "platform/kernel/queues.h"
#include "platform/kernel/threads.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>

static void show(const QueueElement& line)
{
    auto* text = static_cast<const char*>(line.address);
    size_t length = strnlen(text, std::abs(static_cast<long>(line.size)));
    bool isComplete = length > 0 && text[length - 1] == '\n';
    bool hasBell = line.size < 0;
    std::printf("%.*s%s%s", static_cast<int>(length), text, hasBell ? "\a" : "",
                isComplete ? "" : "\n");
    std::fflush(stdout);
}

// Programs would have to wake a reader that waits for each single line.
static bool read(uint32_t queue, QueueElement* line)
{
    if (!DosReadQueue(queue, line, 0))
        return true;
    DosSleep(2);
    return !DosReadQueue(queue, line, WAIT_FOREVER);
}

int main()
{
    uint32_t queue;
    if (DosCreateQueue(&queue, "\\QUEUES\\PRINTF32")) {
        std::fputs("The trace queue cannot be made; it may have a reader already.\n", stderr);
        return 1;
    }
    QueueElement line;
    while (read(queue, &line)) {
        show(line);
        DosFreeMem(line.address);
    }
    return 0;
}
