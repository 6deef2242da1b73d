/*
 * Plays the reader of the trace queue: it creates the queue, prints through traceQueuePrintf and
 * ITrace, and compares each line that arrives. The first test needs the queue to be absent; the
 * second creates it, uses it up to its limit and closes it.
 */
#include "check.h"
#include "istring.hpp"
#include "itrace.hpp"
#include "platform/kernel/memory.h"
#include "platform/kernel/queues.h"
#include <cstdlib>
#include <cstring>

// The process keeps its queues to itself, so that no other program's trace comes in between.
static const int ownQueues = setenv("XDG_RUNTIME_DIR", "/proc/self", true);
static uint32_t queue;

// The next line that the queue holds, with "!" in front of one with a bell.
static IString nextLine()
{
    QueueElement element;
    if (DosReadQueue(queue, &element, 0) != NO_ERROR)
        return "(nothing)";
    IString line = static_cast<const char*>(element.address);
    // The size includes the final null, and a negative sign marks a bell, hence abs.
    CHECK_EQUAL(line.length() + 1, abs(element.size));
    // The reader frees the element's memory, so the text has to be copied into line before.
    DosFreeMem(element.address);
    return element.size < 0 ? "!" + line : line;
}

TEST("without a queue nothing is printed") { CHECK_EQUAL(traceQueuePrintf("%s\n", "text"), 0); }

TEST("the queue gets one line at a time")
{
    CHECK_EQUAL(ownQueues, 0);
    CHECK_EQUAL(DosCreateQueue(&queue, "\\QUEUES\\PRINTF32"), NO_ERROR);
    struct
    {
        // The rows run in order and depend on each other: "begun " stays unsent until the next row
        // ends the line. A carriage return goes back to the start, so "abc\rX" gives "Xbc", and a
        // form feed ends a line like a line break.
        const char *printed, *line;
    } const cases[] = {
        {"ab\tc\n", "ORVIK: ab   c"},
        {"abc\rX\n", "ORVIK: Xbc"},
        {"a\ab\n", "!ORVIK: ab"},
        {"ab\bc\f", "ORVIK: ac"},
        {"\n", "ORVIK: "},
        {"begun ", "(nothing)"},
        {"and\v ended\n", "ORVIK: begun and ended"},
    };
    for (const auto& each : cases) {
        check::Case row(each.line);
        // The result counts the characters given, without the prefix and whatever the control
        // characters do to the line.
        CHECK_EQUAL(traceQueuePrintf("%s", each.printed), std::strlen(each.printed));
        CHECK_EQUAL(nextLine(), each.line);
    }

    ITrace::enableTrace();
    ITrace::write(IString(nullptr, 2000, 'x'));
    ITrace::write("next");
    // 7 is the length of "ORVIK: ", and 1025 is all that one line holds of the 2000 characters.
    CHECK_EQUAL(nextLine().length(), 7 + 1025);
    ITrace::disableTrace();
    while (nextLine() != "(nothing)") {
    }
    // Fills the queue until it refuses a line. Taking one line out then makes room for "last".
    while (traceQueuePrintf("waits\n") > 0) {
    }
    CHECK_EQUAL(nextLine(), "ORVIK: waits");
    CHECK_EQUAL(traceQueuePrintf("last\n"), 5);
    IString last, line;
    while ((line = nextLine()) != "(nothing)")
        last = line;
    CHECK_EQUAL(last, "ORVIK: last");
    DosCloseQueue(queue);
}
