/*
 * Corrects the length of a line that was broken behind a blank which belongs to the letter beside
 * it. The break moves back to the nearest place that allows one, or forward when the line has
 * none.
 */
#include "arabicline.h"
#include <cstring>

static bool isLineEnd(char character) { return character == '\r' || character == '\n'; }

static bool isBlank(const IString& text, std::int32_t place)
{
    return 0 <= place && place < static_cast<std::int32_t>(text.length()) &&
           static_cast<const char*>(text)[place] == ' ';
}

bool isKeptBlank(const IString& text, std::int32_t place, bool keepsBlankBehind)
{
    static constexpr char keepers[] = "\x99\x9A\x9D\x9E\xF9\xFA";
    const char* const characters = text;
    const std::int32_t beside = keepsBlankBehind ? place - 1 : place + 1;
    // strchr() would also find the zero that ends the list, so a zero character beside the blank
    // is ruled out first.
    return isBlank(text, place) && 0 <= beside &&
           beside < static_cast<std::int32_t>(text.length()) && characters[beside] &&
           std::strchr(keepers, characters[beside]);
}

std::int32_t arabicLineLength(const IString& text, std::int32_t start, std::int32_t length,
                              bool keepsBlankBehind)
{
    const char* const characters = text;
    const std::int32_t end = text.length();
    const auto isKept = [&](std::int32_t place) {
        return isKeptBlank(text, place, keepsBlankBehind);
    };
    if (length < 2 || length >= end - start || !isKept(start + length - 1))
        return length;

    // With K for a keeping letter and blanks kept behind it, "ab cK de" broken at length 6 goes
    // back to the blank at place 2 and gets length 2.
    for (std::int32_t place = start + length - 2; place > start; --place)
        if (isLineEnd(characters[place]) ||
            (isBlank(text, place) && (isBlank(text, place + 1) || !isKept(place))))
            return place - start;
    std::int32_t place = start + length;
    while (place < end && !isLineEnd(characters[place]) &&
           !(isBlank(text, place) && (isBlank(text, place - 1) || !isKept(place))))
        ++place;
    return place - start;
}
