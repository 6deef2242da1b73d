// The operations that leave a text as it is and answer a changed copy.
#include "istring.hpp"

// Builds the static forms of the changing operations from their member forms, so each rule about
// lengths, sets or words stays in the member alone. A call makes a temporary that shares the
// caller's text, runs the member of the same name on it and hands the temporary's text to the
// result. The member answers an lvalue reference, so without std::move the result would be a
// further copy with its own use count. Both lists come with their brackets, which keep their
// commas inside one macro argument.
#define CHANGED_COPY(operation, parameters, arguments)                                             \
    IString IString::operation parameters { return std::move(IString(text).operation arguments); }

// The second list leaves out the text, and this picks the overload: center(text, 9, '*') runs
// IString(text).center(9, '*'), an exact match for the member. Where the list is (), only the
// member fits, since the static form needs a text. Default values stand in the class and must not
// be repeated here.
CHANGED_COPY(center, (const IString& text, unsigned length, char pad), (length, pad))
CHANGED_COPY(leftJustify, (const IString& text, unsigned length, char pad), (length, pad))
CHANGED_COPY(rightJustify, (const IString& text, unsigned length, char pad), (length, pad))
CHANGED_COPY(lowerCase, (const IString& text), ())
CHANGED_COPY(upperCase, (const IString& text), ())
CHANGED_COPY(reverse, (const IString& text), ())
CHANGED_COPY(replicate, (const IString& text, unsigned count), (count))
CHANGED_COPY(remove, (const IString& text, unsigned start, unsigned count), (start, count))

CHANGED_COPY(strip, (const IString& text, ITextView set), (set))
CHANGED_COPY(strip, (const IString& text, const IStringTest& test), (test))
CHANGED_COPY(stripLeading, (const IString& text, ITextView set), (set))
CHANGED_COPY(stripLeading, (const IString& text, const IStringTest& test), (test))
CHANGED_COPY(stripTrailing, (const IString& text, ITextView set), (set))
CHANGED_COPY(stripTrailing, (const IString& text, const IStringTest& test), (test))

CHANGED_COPY(charsToHex, (const IString& text), ())
CHANGED_COPY(hexToChars, (const IString& text), ())
CHANGED_COPY(charsToDecimal, (const IString& text), ())
CHANGED_COPY(decimalToChars, (const IString& text), ())
CHANGED_COPY(charsToBinary, (const IString& text), ())
CHANGED_COPY(binaryToChars, (const IString& text), ())
CHANGED_COPY(hexToDecimal, (const IString& text), ())
CHANGED_COPY(hexToBinary, (const IString& text), ())
CHANGED_COPY(decimalToHex, (const IString& text), ())
CHANGED_COPY(decimalToBinary, (const IString& text), ())
CHANGED_COPY(binaryToHex, (const IString& text), ())
CHANGED_COPY(binaryToDecimal, (const IString& text), ())

CHANGED_COPY(removeWords, (const IString& text, unsigned first, unsigned count), (first, count))
CHANGED_COPY(normalizeSpacing, (const IString& text, unsigned separatorLength, char pad),
             (separatorLength, pad))
