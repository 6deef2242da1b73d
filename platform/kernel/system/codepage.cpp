/*
 * Tells the process's code page and which bytes begin a two-byte character in a page. The
 * environment is read at the first question, and the answer is kept for the life of the process.
 */
#include "platform/kernel/system.h"
#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <cstring>

struct LeadBytes
{
    uint32_t codePage;
    uint8_t ranges[4];
};

// Code pages that are not listed have none. The host's conversion tables know only half of these.
static constexpr LeadBytes leadBytes[] = {
    {932, {0x81, 0x9F, 0xE0, 0xFC}},
    {934, {0x81, 0xBF}},
    {936, {0x81, 0xFE}},
    {938, {0x81, 0xFC}},
    {942, {0x81, 0x9F, 0xE0, 0xFC}},
    {944, {0x81, 0xBF}},
    {946, {0x81, 0xFC}},
    {948, {0x81, 0xFC}},
    {949, {0x81, 0xFE}},
    {950, {0x81, 0xFE}},
    {1381, {0x8C, 0xFE}},
};

// ORVIK_CODEPAGE switches the process to a classic code page.
ReturnCode DosQueryCp(uint32_t* codePage)
{
    static constinit std::atomic<uint32_t> known = 0;
    if (!known) {
        const char* wanted = getenv("ORVIK_CODEPAGE");
        // Text without a number gives 0, which like a number above 0xFFFF means UTF-8. So known is
        // never 0 once it is set.
        uint32_t number = wanted ? strtoul(wanted, nullptr, 10) : 0;
        known = number && number <= 0xFFFF ? number : UTF_8;
    }
    *codePage = known;
    return NO_ERROR;
}

ReturnCode DosQueryDBCSEnv(size_t size, const CountryCode* country, uint8_t* ranges)
{
    if (size < 2)
        return ERROR_BUFFER_OVERFLOW;
    uint32_t codePage = country ? country->codePage : 0;
    if (!codePage)
        DosQueryCp(&codePage);

    // The zeros end the list. The copy below spares the last two bytes and splits no pair: a size
    // of 5 leaves room for one pair, (5 - 2) & ~1 = 2.
    memset(ranges, 0, size);
    for (const LeadBytes& entry : leadBytes)
        if (entry.codePage == codePage)
            memcpy(ranges, entry.ranges, std::min(sizeof entry.ranges, (size - 2) & ~size_t{1}));
    return NO_ERROR;
}
