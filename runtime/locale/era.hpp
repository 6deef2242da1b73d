// Eras of a calendar, as in "+:2:2020/01/01:+*:Reiwa:%EC%Ey": direction, number of the first year,
// first and last date, name, and how a year is written; segments are separated by semicolons.
#pragma once
#include <stddef.h>

struct TextPart
{
    const char* begin;
    const char* end;
    size_t length() const { return end - begin; }
};

struct EraDate
{
    long year, month, day;
    bool operator<=(const EraDate& other) const;
};

struct Era
{
    bool isForwards; // years count up
    int offset;
    EraDate start, end;
    bool isOpen; // has no end
    TextPart name, format;

    bool contains(const EraDate& date) const;
    long yearOf(const EraDate& date) const;
};

class EraList
{
public:
    explicit EraList(const char* description) : rest(description ? description : "") {}
    bool next(Era& era);

private:
    const char* rest;
};
