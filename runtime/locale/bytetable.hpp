/*
 * Builds, at compile time, one table that gives a byte's classes and its upper and lower case. The
 * three parts follow each other with 257 entries each, so counted from the first class entry the
 * upper part's bytes begin at 257 and the lower part's at 514. Readers add these offsets, which
 * makes the order and size of the parts a fixed layout.
 */
#pragma once
#include <ctype.h>

// The "C" locale's table, with the entry for the end of a file in front of each part.
struct ByteTable
{
    struct Part
    {
        unsigned short endOfFile = 0;
        unsigned short of[256] = {};
    };

    constexpr ByteTable()
    {
        // As unsigned short this is 0xFFFF, which a reader's cast to short turns back into -1.
        upper.endOfFile = lower.endOfFile = -1;
        for (int c = 0; c < 256; ++c) {
            bool isUpper = c >= 'A' && c <= 'Z', isLower = c >= 'a' && c <= 'z';
            classes.of[c] = classesOf(c, isUpper, isLower);
            upper.of[c] = isLower ? c - 'a' + 'A' : c;
            lower.of[c] = isUpper ? c - 'A' + 'a' : c;
        }
    }

    static constexpr int classesOf(int c, bool isUpper, bool isLower)
    {
        constexpr int VISIBLE = _CTYPE_GRAPH | _CTYPE_PRINT, SPACE_ITSELF = 0x4;
        if (isUpper || isLower) {
            // Setting 0x20 makes a capital small: 'F' becomes 'f' and passes, 'G' becomes 'g' and
            // does not.
            bool isHex = (c | 0x20) <= 'f';
            return VISIBLE | _CTYPE_ALNUM | _CTYPE_ALPHA | (isUpper ? _CTYPE_UPPER : _CTYPE_LOWER) |
                   (isHex ? _CTYPE_XDIGIT : 0);
        }
        if (c >= '0' && c <= '9')
            return VISIBLE | _CTYPE_ALNUM | _CTYPE_DIGIT | _CTYPE_XDIGIT;
        if (c == ' ')
            return _CTYPE_PRINT | _CTYPE_SPACE | _CTYPE_BLANK | SPACE_ITSELF;
        if (c > ' ' && c < 127)
            return VISIBLE | _CTYPE_PUNCT;
        if (c > 127)
            return 0;
        // What is left is below the space, or 127.
        return _CTYPE_CNTRL | (c >= '\t' && c <= '\r' ? _CTYPE_SPACE : 0) |
               (c == '\t' ? _CTYPE_BLANK : 0);
    }

    Part classes, upper, lower;
};

inline constexpr ByteTable plainBytes;
