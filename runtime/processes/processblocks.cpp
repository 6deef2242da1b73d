/*
 * Lists of texts are packed into one block each, in the form in which a new program takes them.
 * Each join measures its list, allocates once and then copies in the same order, so both passes
 * must agree on every byte. The destructor frees the block.
 */
#include "runtime/processes/processblocks.hpp"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/platformcall.hpp"
#include <errno.h>
#include <stdlib.h>
#include <string.h>

ProcessBlock::~ProcessBlock() { free(memory); }

// For one use per block, as earlier memory isn't freed.
bool ProcessBlock::allocate(size_t size)
{
    memory = static_cast<char*>(malloc(size));
    return memory || failWith(ENOMEM) == 0;
}

static char* putText(char* place, const char* text)
{
    size_t size = strlen(text) + 1;
    return static_cast<char*>(memcpy(place, text, size)) + size;
}

bool ProcessBlock::joinArguments(const char* const* arguments, const char* program)
{
    // An empty first argument is replaced by the program, but its place in the array is still
    // skipped.
    bool isNamed = arguments && *arguments && **arguments;
    const char* first = isNamed ? *arguments : program;
    const char* const* others = arguments && *arguments ? arguments + 1 : nullptr;
    // The 3 NULs that are needed when nothing follows the first text.
    size_t size = strlen(first) + 3;
    for (const char* const* each = others; each && *each; ++each)
        size += strlen(*each) + 1;
    if (!allocate(size))
        return false;

    char* place = putText(memory, first);
    char* start = place;
    for (const char* const* each = others; each && *each; ++each) {
        place = putText(place, *each);
        // The blank takes the place of the NUL: "a", "b", "c" become a, NUL, "b c", NUL, NUL.
        place[-1] = ' ';
    }
    if (place > start)
        place[-1] = '\0';
    else
        *place++ = '\0';
    *place = '\0';
    return true;
}

bool ProcessBlock::join(const char* const* entries)
{
    size_t size = 2;
    for (const char* const* each = entries; *each; ++each)
        size += strlen(*each) + 1;
    if (!allocate(size))
        return false;
    char* place = memory;
    for (const char* const* each = entries; *each; ++each)
        place = putText(place, *each);
    *place = '\0';
    return true;
}

// Measured now: programs change the array behind _environ themselves, too.
bool ProcessBlock::joinEnvironment(const char* const* entries)
{
    if (entries)
        return join(entries);
    // Held over both passes, so that _putenv can't change the array between measuring and copying.
    CrtSemGuard guard(crtGlobal.locks.environment);
    return join(_environ);
}
