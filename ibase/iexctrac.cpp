/*
 * Turns an exception into a series of text blocks: where it was thrown, its error id, its error
 * group and its texts. One template walks the exception and hands each format with its values to a
 * callable, so the same walk serves to measure, to write and to fall back. logException() measures
 * first, allocates one buffer for the longest block and then passes block after block to write().
 */
#include "iexctrac.hpp"
#include "iexcept.hpp"
#include "runtel.hpp"
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>

constinit IExceptionTraceFn IExceptionTraceFn::standard;

void IExceptionTraceFn::write(const char* text) { std::fprintf(stderr, "%s\n", text); }

void IExceptionTraceFn::exceptionLogged() {}

namespace {
struct Formats
{
    // Filled by position, so both tables must keep this order. report() passes three strings and
    // an int with thrown, an int with id, and one string each with thrownSomewhere, group and
    // text; the conversions have to match.
    const char *thrown, *thrownSomewhere, *id, *noId, *group, *noGroup, *textsFollow, *text,
        *noText;
};
}

static constexpr Formats blocks = {
    "%s exception thrown.\n   function: %s\n   file: %s\n   line: %d",
    "\n%s exception thrown.\n   Location information is unavailable.",
    "   Error Id is %d",
    "   Error Id is unavailable.",
    "   Error Code group is %s",
    "    Error Code group is unavailable.",
    "   Exception text is:",
    "      %s",
    "   Exception text is unavailable.",
};

// For printing without a buffer: these end their own lines, which write() does for the blocks.
static constexpr Formats lines = {
    "%s exception thrown.\n   function: %s\n   file: %s\n   line: %d.\n",
    "\n%s exception thrown.\n   Location information is unavailable.\n",
    "   Error ID is %d\n",
    "   Error ID is unavailable.\n",
    "  Error Code group is %s\n",
    "   Error Code group is unavailable.\n",
    "   Exception text is:\n",
    "      %s\n",
    "   Exception text is unavailable.\n",
};

template <class Print>
static void report(const IException& exception, const Formats& formats, Print print)
{
    if (unsigned long count = exception.locationCount()) {
        const IExceptionLocation& latest = *exception.locationAtIndex(count - 1);
        print(formats.thrown, exception.name(), latest.functionName(), latest.fileName(),
              static_cast<int>(latest.lineNumber()));
    } else {
        print(formats.thrownSomewhere, exception.name());
    }

    if (exception.errorId())
        print(formats.id, static_cast<int>(exception.errorId()));
    else
        print(formats.noId);

    if (exception.errorCodeGroup())
        print(formats.group, exception.errorCodeGroup());
    else
        print(formats.noGroup);

    if (exception.textCount())
        print(formats.textsFollow);
    else
        print(formats.noText);
    for (unsigned long older = exception.textCount(); older > 0; --older)
        print(formats.text, exception.text(older - 1));
}

// Lack of memory may be what is reported: nothing here may throw.
void IExceptionTraceFn::logException(const IException& exception)
{
    int longest = 0;
    report(exception, blocks, [&](const char* format, auto... values) {
        // Only measures: "   Error Id is 5" gives 16, so that block needs 17 bytes with its
        // terminating zero.
        longest = std::max(longest, runtel::snprintf(nullptr, 0, format, values...));
    });

    struct Free
    {
        void operator()(char* memory) { std::free(memory); }
    };
    // malloc reports failure as null, where a plain new would throw.
    std::unique_ptr<char, Free> block(static_cast<char*>(std::malloc(longest + 1)));
    if (!block) {
        report(exception, lines,
               [](const char* format, auto... values) { std::fprintf(stderr, format, values...); });
        return;
    }
    report(exception, blocks, [&](const char* format, auto... values) {
        runtel::snprintf(block.get(), longest + 1, format, values...);
        // Goes to the function that is set now, which may be another object than this one.
        IException::traceFunction().write(block.get());
    });
    exceptionLogged();
}
