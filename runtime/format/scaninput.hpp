// The characters that the scanning engine reads.
#pragma once
#include "runtime/core/localetext.hpp"
#include "runtime/format/scanengine.hpp"

constexpr int NO_CHARACTER = -1;

class ScanInput
{
public:
    explicit ScanInput(const char* text) : text(text) {}
    explicit ScanInput(const CharacterSource& source) : source(&source) {}

    int get()
    {
        int character = source          ? source->get(source->where)
                        : *text != '\0' ? static_cast<unsigned char>(*text++)
                                        : NO_CHARACTER;
        count += character != NO_CHARACTER;
        return character;
    }

    void giveBack(int character)
    {
        if (character == NO_CHARACTER)
            return;
        --count;
        if (source)
            source->giveBack(source->where, character);
        else
            --text;
    }

    // The first character that is not white space.
    int getBehindSpace()
    {
        int character;
        do
            character = get();
        while (isSpace(static_cast<unsigned>(character)));
        return character;
    }

    size_t position() const
    {
        return source && source->position ? source->position(source->where) : count;
    }

private:
    const CharacterSource* source = nullptr;
    const char* text = nullptr;
    size_t count = 0;
};

// The part of the input that one conversion may read. What it has not passed over stays unread.
class ScanField
{
public:
    ScanField(ScanInput& input, int first, int width) : input(input), current(first), left(width) {}
    ~ScanField() { input.giveBack(current); }
    ScanField(const ScanField&) = delete;

    // NO_CHARACTER at the end of the field.
    int character() const { return current; }
    void pass() { current = --left > 0 ? input.get() : NO_CHARACTER; }

    bool passIf(char one, char other)
    {
        if (current != one && current != other)
            return false;
        pass();
        return true;
    }

private:
    ScanInput& input;
    int current;
    int left;
};
