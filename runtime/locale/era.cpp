/*
 * Reads a locale's list of eras and places dates in them. EraList::next takes one era at a time
 * from the text, and contains and yearOf then work on the result. Names and formats are pointers
 * into the list's text, which must outlive the eras.
 */
#include "runtime/locale/era.hpp"
#include <stdlib.h>
#include <string.h>

static bool isEarlierInYear(const EraDate& one, const EraDate& other)
{
    return one.month < other.month || (one.month == other.month && one.day < other.day);
}

bool EraDate::operator<=(const EraDate& other) const
{
    // Within one year, a date is not later if the other one is not earlier.
    return year < other.year || (year == other.year && !isEarlierInYear(other, *this));
}

// An era that counts down lies open towards the past.
bool Era::contains(const EraDate& date) const
{
    if (isOpen)
        return isForwards ? start.year <= date.year : date <= start;
    return start <= date && date <= end;
}

long Era::yearOf(const EraDate& date) const
{
    // Counts as 1 while the year's anniversary of the start is still to come. With offset 1 and a
    // start of 2019/5/1, 2020/3/1 gives 1 + 2020 - 2019 - 1 = 1, and 2020/6/1 gives 2.
    int lacking = isEarlierInYear(date, start);
    return isForwards ? offset + date.year - start.year - lacking
                      : (isOpen ? 0 : end.year) - date.year - lacking;
}

static EraDate readDate(const char* text)
{
    // Fields that the text lacks stay 0.
    EraDate date = {};
    char* end;
    date.year = strtol(text, &end, 10);
    if (*end == '/')
        date.month = strtol(end + 1, &end, 10);
    if (*end == '/')
        date.day = strtol(end + 1, &end, 10);
    return date;
}

// The last field may hold colons of its own.
static TextPart takeField(const char*& rest, const char* end)
{
    // The search stops at end, so a short era does not take fields from the next one.
    const void* colon = memchr(rest, ':', end - rest);
    TextPart field = {rest, colon ? static_cast<const char*>(colon) : end};
    rest = colon ? field.end + 1 : end;
    return field;
}

bool EraList::next(Era& era)
{
    if (!*rest)
        return false;
    const char* end = rest + strcspn(rest, ";");
    // Each call moves rest, so the fields must be taken in the order of the text: direction,
    // offset, start, end, name, format.
    era.isForwards = *takeField(rest, end).begin != '-';
    // strtol needs no end, as it stops at the colon by itself.
    era.offset = strtol(takeField(rest, end).begin, nullptr, 10);
    era.start = readDate(takeField(rest, end).begin);
    TextPart last = takeField(rest, end);
    // Two characters with a star second, such as "+*", mean an era without an end.
    era.isOpen = last.length() == 2 && last.begin[1] == '*';
    era.end = era.isOpen ? EraDate{} : readDate(last.begin);
    era.name = takeField(rest, end);
    era.format = {rest, end};
    // Steps over the semicolon but not over the closing zero, where the next call finds the list
    // at its end.
    rest = *end ? end + 1 : end;
    return true;
}
