// Where the characters of a line are when they take their places from their neighbours, as where
// letters run from right to left. What users take for one character has one place. Positions are
// bytes and count from the line's start, places from its left end.
#pragma once
#include "platform/graphics/text/text.h"
#include "platform/window/window.h"

struct Span
{
    int32_t left, right;
};

// Text in the order of the screen isn't, on whatever side it begins.
inline bool isReadFromRight(uint32_t bidi)
{
    return bidi & BIDI_AS_READ && (bidi & BIDI_ORIENTATION) == BIDI_FROM_RIGHT;
}

class OrderedLine
{
public:
    // What is appended stands on the right of what is there, or on the left.
    explicit OrderedLine(bool isFromRight = false) : isFromRight(isFromRight) {}
    void append(SpaceHandle space, std::string_view text);
    void appendGap(int32_t width); // for one byte

    int32_t width() const { return right - left; }
    int32_t widthAt(size_t position) const; // of the character that begins there
    // Of a cursor: where the character behind it begins.
    int32_t cursorAt(size_t position) const;
    size_t positionAt(int32_t x) const; // between two characters
    std::vector<Span> spans(size_t from, size_t to) const;

    // From the side where the line is read first, to a cursor and to a letter. The first letter
    // stands for that side, though a number there begins further in.
    int32_t wayTo(size_t position) const;
    int32_t wayToLetter(size_t position) const;
    size_t letterFrom(int32_t way) const; // the first one that begins there or further on
    // What is out of sight on the left of so much room when a letter is the first one in it.
    int32_t hiddenOnLeft(size_t first, int32_t room) const;

private:
    int32_t takeRoom(int32_t width); // answers its left end
    int32_t wayTo(const graphics::CharacterPlace& place) const;

    bool isFromRight;
    std::vector<graphics::CharacterPlace> places; // in the order of reading, from where it begins
    size_t length = 0;
    int32_t left = 0, right = 0;
};
