// The text value of the whole system. A string is one pointer; copies share their text until one of
// them changes. Positions count from 1, searches answer 0 for "not found", and a string may hold
// NUL characters.
//
// For the standard library: std::string text(name) with brackets, since "= name" doesn't compile.
//
//   IString name = "Ada Byron";
//   name.change("Byron", "Lovelace").upperCase();
//   const unsigned blank = name.indexOf(' ');   // 4
//   const IString first = name.subString(1, 3); // "ADA"
#pragma once
#include "ibuffer.hpp"
#include <compare>
#include <concepts>
#include <cstring>
#include <iosfwd>
#include <string_view>
#include <utility>

class IString;

// A text that an operation reads: a string, a C text (null is empty) or one character.
struct ITextView
{
    ITextView(const IString& text) noexcept;
    ITextView(const char* text) : ITextView(text ? text : "", text ? std::strlen(text) : 0) {}
    template <std::same_as<char> Character>
    ITextView(const Character& character) noexcept : data(&character), length(1)
    {}
    ITextView(const char* data, std::size_t length)
        : data(data), length(static_cast<unsigned>(length))
    {
        if (length >= IBuffer::lengthLimit)
            IBuffer::overflow();
    }

    const char* data;
    unsigned length;
};

template <class Type>
concept ITextual = std::convertible_to<const Type&, ITextView>;

// What counts and indexes of the standard library are.
template <class Type>
concept IWideNumber = std::integral<Type> &&(sizeof(Type) > sizeof(int));

class IString
{
public:
    using Boolean = IBase::Boolean;
    static constexpr unsigned toEnd = 0xFFFFFFFF;

    IString() noexcept : text(nullBufferData) {}
    IString(const IString& other) noexcept : text(other.text) { buffer()->addRef(); }
    IString(IString&& other) noexcept : text(std::exchange(other.text, nullBufferData)) {}
    ~IString() { buffer()->removeRef(); }
    IString& operator=(const IString& other) noexcept { return *this = IString(other); }
    IString& operator=(IString&& other) noexcept
    {
        std::swap(text, other.text);
        return *this;
    }

    IString(std::nullptr_t) noexcept : IString() {}
    IString(const char* text) : IString(ITextView(text)) {}
    IString(const unsigned char* text) : IString(reinterpret_cast<const char*>(text)) {}
    IString(const signed char* text) : IString(reinterpret_cast<const char*>(text)) {}
    IString(char character) : IString(&character, 1) {}
    IString(unsigned char character) : IString(&character, 1) {}
    IString(signed char character) : IString(&character, 1) {}
    IString(int number) : IString(static_cast<long>(number)) {}
    IString(long number);
    IString(unsigned number) : IString(static_cast<unsigned long>(number)) {}
    IString(unsigned long number);
    IString(double number); // for a number of decimals there is std::snprintf

    // Pieces one behind the other. A null piece stands for as many pads.
    IString(const void* data, unsigned length, char pad = ' ');
    IString(const void* first, unsigned firstLength, const void* second, unsigned secondLength,
            char pad = ' ');
    IString(const void* first, unsigned firstLength, const void* second, unsigned secondLength,
            const void* third, unsigned thirdLength, char pad = ' ');

    operator const char*() const noexcept { return text; }
    unsigned length() const noexcept { return buffer()->length(); }
    unsigned size() const noexcept { return length(); }
    IBuffer* buffer() const noexcept { return IBuffer::fromContents(text); }

    // The number that the text begins with, with the locale's decimal sign; 0 when there is none.
    long asInt() const;
    unsigned long asUnsigned() const;
    double asDouble() const;
    IString asString() const { return *this; }
    IString asDebugInfo() const;

    // A position of 0 means the first character. Writing behind the end makes the string longer.
    // Reading there, also the first character of an empty constant, is an IInvalidRequest: ask
    // length() first.
    const char& operator[](unsigned position) const;
    const char& operator[](int position) const;
    char& operator[](unsigned position);
    char& operator[](int position);
    const char& operator[](IWideNumber auto position) const { return at(*this, position); }
    char& operator[](IWideNumber auto position) { return at(*this, position); }

    // Joining.
    IString& operator+=(const IString& other) { return append(other); }
    IString& operator+=(const char* other) { return append(other); }
    IString& operator+=(std::same_as<char> auto character) { return append(ITextView(character)); }
    IString operator+(const IString& other) const&;
    IString operator+(const char* other) const&;
    IString operator+(const IString& other) && { return std::move(*this += other); }
    IString operator+(const char* other) && { return std::move(*this += other); }
    friend IString operator+(const char* left, const IString& right);
    friend IString operator+(IString left, std::same_as<char> auto right)
    {
        return std::move(left += right);
    }
    friend IString operator+(std::same_as<char> auto left, const IString& right)
    {
        return IString(left) += right;
    }

    // Comparing, byte by byte. compare() answers 0 for equal, 1 for greater and 2 for less: sort by
    // <=> or <.
    int compare(ITextView other) const { return buffer()->compare(other.data, other.length); }
    friend bool operator==(const IString& left, const IString& right) noexcept
    {
        return left.text == right.text || left.equals(right.text, right.length());
    }
    friend bool operator==(const IString& left, const char* right) noexcept
    {
        return right ? left.equals(right, std::strlen(right)) : !left.length();
    }
    friend std::strong_ordering operator<=>(const IString& left, const IString& right)
    {
        return left.order(right);
    }
    friend std::strong_ordering operator<=>(const IString& left, const char* right)
    {
        return left.order(right);
    }

    // Searching for a text, or for what passes a test. An empty text is found nowhere.
    unsigned indexOf(ITextView pattern, unsigned start = 1) const;
    unsigned indexOf(const IStringTest& test, unsigned start = 1) const;
    unsigned indexOfAnyOf(ITextView set, unsigned start = 1) const;
    unsigned indexOfAnyOf(const IStringTest& test, unsigned start = 1) const;
    unsigned indexOfAnyBut(ITextView set, unsigned start = 1) const;
    unsigned indexOfAnyBut(const IStringTest& test, unsigned start = 1) const;
    unsigned lastIndexOf(ITextView pattern, unsigned start = toEnd) const;
    unsigned lastIndexOf(const IStringTest& test, unsigned start = toEnd) const;
    unsigned lastIndexOfAnyOf(ITextView set, unsigned start = toEnd) const;
    unsigned lastIndexOfAnyOf(const IStringTest& test, unsigned start = toEnd) const;
    unsigned lastIndexOfAnyBut(ITextView set, unsigned start = toEnd) const;
    unsigned lastIndexOfAnyBut(const IStringTest& test, unsigned start = toEnd) const;
    unsigned occurrencesOf(ITextView pattern, unsigned start = 1) const;
    unsigned occurrencesOf(const IStringTest& test, unsigned start = 1) const;
    Boolean includes(ITextView pattern) const { return indexOf(pattern) != 0; }
    Boolean includes(const IStringTest& test) const { return indexOf(test) != 0; }

    // Testing. The classes of characters are those of the current locale, and each byte has to be
    // of the class: in UTF-8 no text with an "ü" is alphabetic or printable.
    Boolean isAlphanumeric() const { return buffer()->isAlphanumeric(); }
    Boolean isAlphabetic() const { return buffer()->isAlphabetic(); }
    Boolean isASCII() const { return buffer()->isASCII(); }
    Boolean isControl() const { return buffer()->isControl(); }
    Boolean isDigits() const { return buffer()->isDigits(); }
    Boolean isGraphics() const { return buffer()->isGraphics(); }
    Boolean isHexDigits() const { return buffer()->isHexDigits(); }
    Boolean isLowerCase() const { return buffer()->isLowerCase(); }
    Boolean isPrintable() const { return buffer()->isPrintable(); }
    Boolean isPunctuation() const { return buffer()->isPunctuation(); }
    Boolean isUpperCase() const { return buffer()->isUpperCase(); }
    Boolean isWhiteSpace() const { return buffer()->isWhiteSpace(); }
    Boolean isDBCS() const { return buffer()->isDBCS(); }
    Boolean isMBCS() const { return buffer()->isMBCS(); }
    Boolean isSBCS() const { return buffer()->isSBCS(); }
    Boolean isValidDBCS() const { return buffer()->isValidDBCS(); }
    Boolean isValidMBCS() const { return buffer()->isValidMBCS(); }
    Boolean includesDBCS() const { return buffer()->includesDBCS(); }
    Boolean includesMBCS() const { return buffer()->includesMBCS(); }
    Boolean includesSBCS() const { return buffer()->includesSBCS(); }
    int charType(unsigned position) const { return buffer()->charType(position); }
    Boolean isBinaryDigits() const;
    Boolean isAbbreviationOf(ITextView fullText, unsigned minimumLength = 0) const;
    Boolean matchesPattern(ITextView pattern, char zeroOrMore = '*', char anyOne = '?') const;

    // Changing. The static forms change a copy. Lengths count bytes, of which "ü" has two: columns
    // of text line up by tabs. The first three also cut what is longer: rightJustify(3, '0') makes
    // "000" of "1000".
    IString& center(unsigned length, char pad = ' ');
    IString& leftJustify(unsigned length, char pad = ' ');
    IString& rightJustify(unsigned length, char pad = ' ');
    IString& lowerCase(); // A to Z only; after std::setlocale(), std::towlower() knows all letters
    IString& upperCase();
    IString& reverse();
    IString& replicate(unsigned count);
    IString& remove(unsigned start, unsigned count = toEnd);
    static IString center(const IString& text, unsigned length, char pad = ' ');
    static IString leftJustify(const IString& text, unsigned length, char pad = ' ');
    static IString rightJustify(const IString& text, unsigned length, char pad = ' ');
    static IString lowerCase(const IString& text);
    static IString upperCase(const IString& text);
    static IString reverse(const IString& text);
    static IString replicate(const IString& text, unsigned count);
    static IString remove(const IString& text, unsigned start, unsigned count = toEnd);

    // Without a set, white space is stripped.
    IString& strip();
    IString& strip(ITextView set);
    IString& strip(const IStringTest& test);
    IString& strip(const char* set, unsigned length, int mode);
    IString& stripLeading();
    IString& stripLeading(ITextView set);
    IString& stripLeading(const IStringTest& test);
    IString& stripTrailing();
    IString& stripTrailing(ITextView set);
    IString& stripTrailing(const IStringTest& test);
    static IString strip(const IString& text, ITextView set);
    static IString strip(const IString& text, const IStringTest& test);
    static IString stripLeading(const IString& text, ITextView set);
    static IString stripLeading(const IString& text, const IStringTest& test);
    static IString stripTrailing(const IString& text, ITextView set);
    static IString stripTrailing(const IString& text, const IStringTest& test);

    // clang-format off
    IString& change(const ITextual auto& pattern, const ITextual auto& replacement,
                    unsigned start = 1, unsigned maxChanges = toEnd)
        { return changeText(pattern, replacement, start, maxChanges); }
    IString& change(const char* pattern, unsigned patternLength, const char* replacement,
                    unsigned replacementLength, unsigned start, unsigned maxChanges)
        { return changeText({pattern, patternLength}, {replacement, replacementLength}, start, maxChanges); }
    static IString change(const IString& text, const ITextual auto& pattern, const ITextual auto& replacement,
                          unsigned start = 1, unsigned maxChanges = toEnd)
        { return std::move(IString(text).change(pattern, replacement, start, maxChanges)); }

    // Inserts behind the position, 0 means in front.
    IString& insert(const ITextual auto& inserted, unsigned position = 0, char pad = ' ')
        { return insertText(inserted, position, pad); }
    static IString insert(const IString& text, const ITextual auto& inserted, unsigned position = 0, char pad = ' ')
        { return std::move(IString(text).insert(inserted, position, pad)); }

    IString& overlayWith(const ITextual auto& overlay, unsigned position = 1, char pad = ' ')
        { return overlayText(overlay, position, pad); }
    IString& overlayWith(const char* overlay, unsigned length, unsigned position, char pad)
        { return overlayText({overlay, length}, position, pad); }
    static IString overlayWith(const IString& text, const ITextual auto& overlay, unsigned position = 1, char pad = ' ')
        { return std::move(IString(text).overlayWith(overlay, position, pad)); }

    // Characters of the input become those at the same place of the output, or pads.
    IString& translate(const ITextual auto& input, const ITextual auto& output, char pad = ' ')
        { return translateText(input, output, pad); }
    template <ITextual Output> requires(!std::same_as<Output, char>)
    static IString translate(const IString& text, const ITextual auto& input, const Output& output, char pad = ' ')
        { return std::move(IString(text).translate(input, output, pad)); }
    // clang-format on

    // All from there on, or exactly so many bytes, with pads behind the end.
    IString subString(unsigned start) const;
    IString subString(unsigned start, unsigned count, char pad = ' ') const;

    // Converting between characters and the digits of the number that their bytes make. What is no
    // such number becomes empty.
    IString& charsToHex();
    IString& hexToChars();
    IString& charsToDecimal();
    IString& decimalToChars();
    IString& charsToBinary();
    IString& binaryToChars();
    IString& hexToDecimal() { return hexToChars().charsToDecimal(); }
    IString& hexToBinary() { return hexToChars().charsToBinary(); }
    IString& decimalToHex() { return decimalToChars().charsToHex(); }
    IString& decimalToBinary() { return decimalToChars().charsToBinary(); }
    IString& binaryToHex() { return binaryToChars().charsToHex(); }
    IString& binaryToDecimal() { return binaryToChars().charsToDecimal(); }
    static IString charsToHex(const IString& text);
    static IString hexToChars(const IString& text);
    static IString charsToDecimal(const IString& text);
    static IString decimalToChars(const IString& text);
    static IString charsToBinary(const IString& text);
    static IString binaryToChars(const IString& text);
    static IString hexToDecimal(const IString& text);
    static IString hexToBinary(const IString& text);
    static IString decimalToHex(const IString& text);
    static IString decimalToBinary(const IString& text);
    static IString binaryToHex(const IString& text);
    static IString binaryToDecimal(const IString& text);

    // Words are what stands between white space. They count from 1.
    unsigned wordCount() const;
    IString word(unsigned number) const;
    IString words(unsigned first, unsigned count = toEnd) const;
    unsigned wordLength(unsigned number) const;
    unsigned indexOfWord(unsigned number) const;
    unsigned indexOfPhrase(const IString& phrase, unsigned startWord = 1) const;
    unsigned wordNumberOfPhrase(const IString& phrase, unsigned startWord = 1) const;
    IString& removeWords(unsigned first, unsigned count = toEnd);
    IString& normalizeSpacing(unsigned separatorLength = 1, char pad = ' ');
    static IString removeWords(const IString& text, unsigned first, unsigned count = toEnd);
    static IString normalizeSpacing(const IString& text, unsigned separatorLength = 1,
                                    char pad = ' ');

    // Combining bit by bit. A short operand repeats; the result is as long as the left text.
    IString& operator&=(ITextView mask);
    IString& operator|=(ITextView mask);
    IString& operator^=(ITextView mask);
    IString operator~() const;
    friend IString operator&(IString left, ITextView right) { return std::move(left &= right); }
    friend IString operator|(IString left, ITextView right) { return std::move(left |= right); }
    friend IString operator^(IString left, ITextView right) { return std::move(left ^= right); }

    // The next characters of a stream up to the delimiter, which is taken and not kept.
    template <class Stream>
    static IString lineFrom(Stream& stream, char delimiter = '\n')
    {
        return readUntil(stream, [delimiter](char character) { return character == delimiter; });
    }
    // One word, or nothing when white space comes first. ">>" reads so, also from the run time's
    // streams.
    template <class Stream>
    void readWord(Stream& stream)
    {
        *this = readUntil(stream, isSpace);
    }
    template <class Character, class Traits>
    friend std::basic_istream<Character, Traits>&
    operator>>(std::basic_istream<Character, Traits>& stream, IString& text)
    {
        text.readWord(stream);
        return stream;
    }

    // What separates words.
    static constexpr char whiteSpace[] = "\t\n\v\f\r ";
    static const char* const emptyText;
    static const char* const zeroText;
    static const char* const maxLongText;
    static char* nullBufferText() { return nullBufferData; }
    static void setNullBufferData(char* data) { nullBufferData = data; }

private:
    // Takes over the use that the caller holds.
    explicit IString(IBuffer* buffer) noexcept : text(buffer->contents()) {}
    explicit IString(ITextView view)
        : IString(IBuffer::nullBuffer()->newBuffer(view.data, view.length))
    {}

    IString& take(IBuffer* changed) noexcept
    {
        buffer()->removeRef();
        text = changed->contents();
        return *this;
    }
    IString& append(ITextView added)
    {
        if (buffer()->appendInPlace(added.data, added.length) || !added.length)
            return *this;
        return take(buffer()->newLongerBuffer(added.data, added.length));
    }
    template <class Number>
    static IBuffer* decimal(Number number);
    static auto& at(auto& string, auto position)
    {
        return std::in_range<unsigned>(position) ? string[static_cast<unsigned>(position)]
                                                 : string[-1];
    }
    IString& clear();
    void makeUnique();
    bool equals(const char* data, std::size_t length) const noexcept
    {
        return this->length() == length && std::memcmp(text, data, length) == 0;
    }
    std::strong_ordering order(ITextView other) const noexcept
    {
        int comparison = buffer()->IBuffer::compare(other.data, other.length);
        return comparison == IBuffer::lessThan ? std::strong_ordering::less : comparison <=> 0;
    }

    IString& changeText(ITextView pattern, ITextView replacement, unsigned start,
                        unsigned maxChanges);
    IString& insertText(ITextView inserted, unsigned position, char pad);
    IString& overlayText(ITextView overlay, unsigned position, char pad);
    IString& translateText(ITextView input, ITextView output, char pad);

    template <class Combine>
    IString& combine(ITextView mask, Combine combineBytes);

    class WordCursor;

    static bool isSpace(char character);
    template <class Stream, class Predicate>
    static IString readUntil(Stream& stream, Predicate isEnd)
    {
        IString result;
        for (char character; stream.get(character) && !isEnd(character);)
            result += character;
        return result;
    }

    static char* nullBufferData;

    char* text;
};

inline ITextView::ITextView(const IString& text) noexcept : data(text), length(text.length()) {}

template <>
struct std::hash<IString>
{
    std::size_t operator()(const IString& text) const noexcept
    {
        return std::hash<std::string_view>()({text, text.length()});
    }
};

// Writes every object that has a text. The run time's streams do the same by themselves. A
// program's own operator for a class, or for streams of its own, comes first.
template <class Character, class Traits, class Object>
requires requires(const Object& object)
{
    {
        object.asString()
        } -> std::same_as<IString>;
}
std::basic_ostream<Character, Traits>& operator<<(std::basic_ostream<Character, Traits>& stream,
                                                  const Object& object)
{
    return stream << static_cast<const char*>(object.asString());
}
