/*
 * Breaks a text into lines while it is in reading order, then lays out each line for drawing. A
 * caller adds the length of each line to its start to find the next one. In the Arabic code page,
 * a break that the system chose is corrected before the line is cut out.
 */
#include "ibidilin.h"
#include <cstring>

static constexpr std::uint32_t arabic = 864;

IBidiLines::IBidiLines(const IWindow& window) : settings(window)
{
    settings.disableSymmetricSwapping();
}

std::uint32_t IBidiLines::aligned(std::uint32_t flags) const
{
    // The exclusive or clears TEXT_RIGHT where it is set and sets it where it is missing. Centred
    // text has no side to change.
    return settings.shapeOption() == 1 && !(flags & TEXT_CENTER) ? flags ^ TEXT_RIGHT : flags;
}

static bool isLineEnd(char character) { return character == '\r' || character == '\n'; }

IBidiLines::Line IBidiLines::next(SpaceHandle space, const IString& text, std::int32_t start,
                                  PelRect area, std::uint32_t flags) const
{
    const char* const characters = text;
    // Only measures: nothing is drawn, and the answer is the number of characters in the first
    // line. The rectangle is a copy, so the caller's stays as it is.
    std::int32_t length = WinDrawText(space, text.length() - start, characters + start, &area, 0, 0,
                                      flags | TEXT_WORDBREAK | TEXT_MEASURE);
    if (WinQueryCp(QUEUE_CURRENT) == arabic)
        length = arabicLineLength(text, start, length,
                                  settings.textType() == 1 || settings.textShape() == 1);
    // The line end is not drawn but still counts in the length, so that the next line starts
    // behind it: for "ab\r\ncd" and a length of 4, two characters are shown.
    std::int32_t shown = length;
    while (shown > 0 && isLineEnd(characters[start + shown - 1]))
        --shown;

    IString line(characters + start, shown);
    // The mark must not take part in the layout, so it is removed before and inserted again after.
    // Positions count from 1, and 0 means none: the mark of "a~b" is found at 2 and goes back
    // behind character 1.
    const auto mnemonic = line.indexOf("~");
    if (mnemonic)
        line.remove(mnemonic, 1);
    line = layout.displayed(line, settings);
    if (mnemonic)
        line.insert("~", mnemonic - 1);
    return {line, length};
}

std::int32_t arabicLineLength(const IString& text, std::int32_t start, std::int32_t length,
                              bool keepsBlankBehind)
{
    const char* const characters = text;
    const std::int32_t end = text.length();
    // Checks the bounds itself, because the searches below also ask about neighbours.
    auto isBlank = [=](std::int32_t place) {
        return 0 <= place && place < end && characters[place] == ' ';
    };
    auto isKept = [=](std::int32_t place) {
        static constexpr char keepers[] = "\x99\x9A\x9D\x9E\xF9\xFA";
        const std::int32_t beside = keepsBlankBehind ? place - 1 : place + 1;
        return isBlank(place) && 0 <= beside && beside < end && characters[beside] &&
               std::strchr(keepers, characters[beside]);
    };
    if (length < 2 || length >= end - start || !isKept(start + length - 1))
        return length;

    for (std::int32_t place = start + length - 2; place > start; --place)
        if (isLineEnd(characters[place]) ||
            (isBlank(place) && (isBlank(place + 1) || !isKept(place))))
            return place - start;
    // No earlier break was found, so the line grows beyond the measured length. With K for a
    // keeping letter and blanks kept before it, "ab Kc de" grows from 3 to 5.
    std::int32_t place = start + length;
    while (place < end && !isLineEnd(characters[place]) &&
           !(isBlank(place) && (isBlank(place - 1) || !isKept(place))))
        ++place;
    return place - start;
}
