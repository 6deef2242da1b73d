// The storage of strings: a header, the text, a NUL. Strings that are copies of each other share
// one. What works on the text is virtual, so that a buffer that knows double-byte characters can
// take this one's place. Positions count from 1; a search answers 0 for "not found".
#pragma once
#include "istrtest.hpp"
#include <atomic>
#include <cstddef>
#include <cstring>
#include <ext/atomicity.h>
#include <new>
#include <span>

class IBuffer : public IVBase
{
public:
    enum Comparison { equal, greaterThan, lessThan };
    enum StripMode { leading, trailing, both };
    static constexpr unsigned lengthLimit = 0xFFFFFFEF;

    // The buffer that all empty strings share. Nobody counts its uses.
    static IBuffer* nullBuffer() { return nullBufferInstance; }
    static void setNullBuffer(IBuffer* buffer);
    static IBuffer* initialize();

    static IBuffer* fromContents(const char* text)
    {
        return reinterpret_cast<IBuffer*>(const_cast<char*>(text)) - 1;
    }
    char* contents() const { return reinterpret_cast<char*>(const_cast<IBuffer*>(this) + 1); }
    unsigned length() const { return textLength; }

    unsigned useCount() const { return uses.load(std::memory_order_acquire); }
    // A process with one thread counts without a lock.
    void addRef() noexcept
    {
        const unsigned count = uses.load(std::memory_order_relaxed);
        if (count == notCounted)
            return;
        if (__gnu_cxx::__is_single_threaded())
            uses.store(count + 1, std::memory_order_relaxed);
        else
            uses.fetch_add(1, std::memory_order_relaxed);
    }
    void removeRef() noexcept
    {
        const unsigned count = useCount();
        if (count == notCounted)
            return;
        if (count != 1 && __gnu_cxx::__is_single_threaded())
            uses.store(count - 1, std::memory_order_relaxed);
        else if (count == 1 || uses.fetch_sub(1, std::memory_order_acq_rel) == 1)
            operator delete(this, std::destroying_delete_t()); // the same for all kinds
    }

    // Errors when a length does not fit.
    [[noreturn]] static void overflow();
    static unsigned checkAddition(unsigned a, unsigned b)
    {
        return a < ~b ? a + b : (overflow(), 0);
    }
    static unsigned checkMultiplication(unsigned a, unsigned b)
    {
        return a < 0xFFFFFFFF / b ? a * b : (overflow(), 0);
    }

    // A buffer of this one's kind with the text, or with the pieces in order. A null piece stands
    // for pads.
    IBuffer* newBuffer(const void* text, unsigned length) const;
    IBuffer* newBuffer(const void* first, unsigned firstLength, const void* second,
                       unsigned secondLength, const void* third = nullptr, unsigned thirdLength = 0,
                       char pad = ' ') const;
    IBuffer* emptyBuffer() const;

    // False when others use the text or there is no room.
    Boolean appendInPlace(const void* text, unsigned length)
    {
        if (!isUnshared() || length > room - textLength)
            return false;
        std::memcpy(contents() + textLength, text, length);
        setLength(textLength + length);
        return true;
    }
    // A buffer with this text and another behind it, and with room to go on growing when nobody
    // else uses this one.
    IBuffer* newLongerBuffer(const void* text, unsigned length) const;

    // clang-format off
    IString asDebugInfo() const override;
    virtual int charType(unsigned position) const;
    // Steps in a double-byte code page only. Else, as in UTF-8, both answer the same place, and a
    // loop with them never ends.
    virtual const char* nextCharacter(const char* character) const;
    virtual const char* nextCharacterStart(const char* character) const;
    // Answers a Comparison. The kinds of buffers agree here.
    virtual int compare(const void* text, unsigned length) const
    {
        int difference = std::memcmp(contents(), text, textLength < length ? textLength : length);
        if (difference == 0 && textLength == length)
            return equal;
        return difference > 0 || (difference == 0 && textLength > length) ? greaterThan : lessThan;
    }
    virtual IBuffer* subString(unsigned start, unsigned count, char pad) const;

    virtual Boolean isAlphanumeric() const;
    virtual Boolean isAlphabetic() const;
    virtual Boolean isASCII() const;
    virtual Boolean isControl() const;
    virtual Boolean isDigits() const;
    virtual Boolean isGraphics() const;
    virtual Boolean isHexDigits() const;
    virtual Boolean isLowerCase() const;
    virtual Boolean isPrintable() const;
    virtual Boolean isPunctuation() const;
    virtual Boolean isUpperCase() const;
    virtual Boolean isWhiteSpace() const;
    virtual Boolean isDBCS() const;
    virtual Boolean isMBCS() const;
    virtual Boolean isSBCS() const;
    virtual Boolean isValidDBCS() const;
    virtual Boolean isValidMBCS() const;
    virtual Boolean includesDBCS() const;
    virtual Boolean includesMBCS() const;
    virtual Boolean includesSBCS() const;

    virtual unsigned indexOf(const char* pattern, unsigned length, unsigned start) const;
    virtual unsigned indexOf(const IStringTest& test, unsigned start) const;
    virtual unsigned indexOfAnyBut(const char* set, unsigned length, unsigned start) const;
    virtual unsigned indexOfAnyBut(const IStringTest& test, unsigned start) const;
    virtual unsigned indexOfAnyOf(const char* set, unsigned length, unsigned start) const;
    virtual unsigned indexOfAnyOf(const IStringTest& test, unsigned start) const;
    virtual unsigned lastIndexOf(const char* pattern, unsigned length, unsigned start) const;
    virtual unsigned lastIndexOf(const IStringTest& test, unsigned start) const;
    virtual unsigned lastIndexOfAnyBut(const char* set, unsigned length, unsigned start) const;
    virtual unsigned lastIndexOfAnyBut(const IStringTest& test, unsigned start) const;
    virtual unsigned lastIndexOfAnyOf(const char* set, unsigned length, unsigned start) const;
    virtual unsigned lastIndexOfAnyOf(const IStringTest& test, unsigned start) const;

    // Each answers a new buffer, or this one with one more use. A text that nobody else uses may be
    // changed where it lies.
    virtual IBuffer* center(unsigned length, char pad);
    virtual IBuffer* change(const char* pattern, unsigned patternLength, const char* replacement, unsigned replacementLength, unsigned start, unsigned maxChanges);
    virtual IBuffer* replicate(unsigned count);
    virtual IBuffer* insert(const char* text, unsigned length, unsigned position, char pad);
    virtual IBuffer* leftJustify(unsigned length, char pad);
    virtual IBuffer* lowerCase();
    virtual IBuffer* overlayWith(const char* text, unsigned length, unsigned position, char pad);
    virtual IBuffer* remove(unsigned start, unsigned count);
    virtual IBuffer* reverse();
    virtual IBuffer* rightJustify(unsigned length, char pad);
    virtual IBuffer* strip(const char* set, unsigned length, int mode);
    virtual IBuffer* strip(const IStringTest& test, int mode);
    virtual IBuffer* translate(const char* input, unsigned inputLength, const char* output, unsigned outputLength, char pad);
    virtual IBuffer* upperCase();

    // Where a search for a pattern of this length begins, 0 when there is no room for it.
    virtual unsigned startSearch(unsigned start, unsigned patternLength) const;
    virtual unsigned startBackwardsSearch(unsigned start, unsigned patternLength) const;

    // A new buffer of this one's class with room for a text of this length.
    virtual IBuffer* allocate(unsigned length) const;
    virtual const char* className() const;
    // clang-format on

    static void* operator new(std::size_t size, unsigned length);
    static void operator delete(IBuffer* buffer, std::destroying_delete_t);

protected:
    explicit IBuffer(unsigned length);

    Boolean isUnshared() const { return useCount() == 1; }
    // This buffer with one more use.
    IBuffer* unchanged()
    {
        addRef();
        return this;
    }
    // The same, or a copy when others use it too: what may be changed in place.
    IBuffer* changeable();
    // A buffer with a piece of the text; the offset counts from 0.
    IBuffer* part(unsigned offset, unsigned length) const
    {
        return newBuffer(contents() + offset, length);
    }
    // The text from the first to the last position, nothing when one of them is 0.
    IBuffer* between(unsigned first, unsigned last);
    std::span<char> characters() const { return {contents(), textLength}; }

    static unsigned char leadByteTable[256];

private:
    friend class IString;
    static constexpr unsigned notCounted = 0;
    static constexpr unsigned smallestRoom = 31;

    static Boolean readLeadBytes();
    void setLength(unsigned length)
    {
        textLength = length;
        contents()[length] = '\0';
    }
    Boolean allPass(IStringTest::Function function) const;
    unsigned positionOf(const void* found) const;
    IBuffer* flipCase(char firstLetter);

    static IBuffer* nullBufferInstance;
    static IBuffer* sbcsNullBufferInstance;

    std::atomic<unsigned> uses = 1;
    unsigned textLength;
    unsigned room; // the longest text that fits
};
