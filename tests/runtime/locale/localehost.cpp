// Dates and UTF-8 with the host's functions as the judge.
#include "check.h"
#include "tests/runtime/randomvalues.h"
#include <locale.h>
#include <stdint.h>
#include <stdlib.h>
#include <string.h>
#include <time.h>

extern "C" {
// The host's structure has two more fields behind those of the runtime's tm. They have to exist
// here, since the host's strftime may read them.
struct HostTime : tm
{
    long offset;
    const char* zone;
};
size_t hostStrftime(char*, size_t, const char*, const HostTime*) __asm__("strftime");
char* hostSetlocale(int, const char*) __asm__("setlocale");
// The host's wide characters have 32 bits, unlike the runtime's 16, hence the uint32_t.
size_t hostMbstowcs(uint32_t*, const char*, size_t) __asm__("mbstowcs");
}
constexpr int HOST_LC_CTYPE = 0;

TEST("dates are written as the host writes them")
{
    static constexpr const char* formats[] = {"%a %A %b %B %h %p", "%x|%X|%r|%R|%T|%D",
                                              "%C %d %e %H %I %j %m %M %S", "%u %U %w %W %y %Y"};
    Random random;
    for (int i = 0; i < 20'000; ++i) {
        // The largest value falls in the year 9892, so every year has four digits.
        time_t seconds = random.word() % 250'000'000'000;
        HostTime date = {};
        // Assigns only the inherited part; offset and zone keep their zeros.
        static_cast<tm&>(date) = *gmtime(&seconds);
        check::Case label(seconds);
        for (const char* format : formats) {
            char ours[200], theirs[200];
            CHECK_EQUAL(strftime(ours, sizeof ours, format, &date),
                        hostStrftime(theirs, sizeof theirs, format, &date));
            CHECK_EQUAL(ours, theirs);
        }
    }
}

TEST("bytes are UTF-8 where the host says so, and mean the same characters")
{
    CHECK(hostSetlocale(HOST_LC_CTYPE, "C.UTF-8") && setlocale(LC_CTYPE, "C.UTF-8"));
    Random random;
    for (int i = 0; i < 200'000; ++i) {
        // Mostly bytes that begin or continue a character, and the edges of their ranges.
        static constexpr unsigned char likely[] = {0x80, 0xBF, 0x9F, 0xA0, 0x8F, 0x90, 0xC1, 0xC2,
                                                   0xE0, 0xED, 0xEF, 0xF0, 0xF4, 0xF5, 'a'};
        // At most five of the six bytes are filled, so the text always has its end.
        char text[6] = {};
        for (unsigned at = 0, length = 1 + random.below(5); at < length; ++at)
            text[at] = likely[random.below(sizeof likely)];
        check::Case label(text);
        uint32_t theirs[8];
        wchar_t ours[12];
        // The host counts characters, the runtime 16-bit units, so the two results may be compared
        // only for failure.
        size_t count = hostMbstowcs(theirs, text, 8), units = mbstowcs(ours, text, 12);
        bool isValid = count != size_t(-1);
        for (size_t at = 0; isValid && at < count; ++at)
            isValid = theirs[at] <= 0x10FFFF; // the host takes more
        CHECK_EQUAL(units != size_t(-1), isValid);
        if (units == size_t(-1) || !isValid)
            continue;
        const wchar_t* next = ours;
        for (size_t at = 0; at < count; ++at) {
            uint32_t character = *next++;
            // Characters above 0xFFFF take two units, which are joined here: 0xD83C and 0xDC00
            // give 0x10000 + (0x3C << 10) + 0 = 0x1F000.
            if (theirs[at] > 0xFFFF)
                character = 0x10000 + ((character - 0xD800) << 10) + (*next++ - 0xDC00);
            CHECK_EQUAL(character, theirs[at]);
        }
        // No unit may be left over once all the host's characters are matched.
        CHECK_EQUAL(next - ours, units);
        char back[20];
        CHECK_EQUAL(wcstombs(back, ours, sizeof back), strlen(text));
        CHECK_EQUAL(back, text);
    }
    setlocale(LC_CTYPE, "C");
}
