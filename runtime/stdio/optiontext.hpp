// Reads options from a text, piece by piece. Letters match in either case.
#pragma once
#include "runtime/core/localetext.hpp"

class OptionText
{
public:
    explicit OptionText(const char* text) : next(text) {}

    bool isAtEnd() const { return !*next; }
    bool isAtSpace() const { return isSpace(static_cast<unsigned char>(*next)); }
    const char* rest() const { return next; }

    void skipSpace()
    {
        while (isAtSpace())
            ++next;
    }
    bool passIf(char character)
    {
        if (*next != character)
            return false;
        ++next;
        return true;
    }
    bool passWord(const char* word)
    {
        const char* place = next;
        for (; *word; ++word, ++place)
            if (lower(*place) != *word)
                return false;
        next = place;
        return true;
    }
    // Numbers that are far too large stay so.
    bool passNumber(long* number)
    {
        constexpr int FAR_TOO_LARGE = 1'000'000;
        const char* start = next;
        for (*number = 0; *next >= '0' && *next <= '9'; ++next)
            if (*number < FAR_TOO_LARGE)
                *number = *number * 10 + *next - '0';
        return next > start;
    }

private:
    static char lower(char letter)
    {
        return letter >= 'A' && letter <= 'Z' ? letter | 0x20 : letter;
    }
    const char* next;
};

// What reads the value behind an option's word.
template <class Owner>
struct Option
{
    const char* word;
    bool (*read)(Owner& owner, OptionText& text);
};

// Passes over the word of an option; null when there is none.
template <class Owner, size_t COUNT>
const Option<Owner>* passOptionWord(OptionText& text, const Option<Owner> (&options)[COUNT])
{
    for (const Option<Owner>& option : options)
        if (text.passWord(option.word))
            return &option;
    return nullptr;
}
