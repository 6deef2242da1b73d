/*
 * Rewrites a string as hexadecimal, binary or decimal digits, or turns such digits back into
 * bytes. Each conversion reads the old text while it builds the new one and calls take last, so
 * the source must stay untouched until then. The decimal pair goes through BigNumber: groups of
 * input enter from the left, and its digits are read out greatest first. Digits that fail their
 * check leave the string cleared.
 */
#include "istring.hpp"
#include <algorithm>
#include <string>
#include <vector>

// A number of any size: digits of a great base, the least one first.
namespace {
class BigNumber
{
public:
    explicit BigNumber(std::uint64_t base) : base(base) {}

    // Needs an addend below the factor. Each sum then stays below base * factor and the carry
    // below the factor. With a billion and 2^32 as the pair, that is about 4.3e18, which 64 bits
    // hold.
    void multiplyAndAdd(std::uint64_t factor, std::uint64_t addend)
    {
        for (std::uint32_t& digit : digits) {
            addend += digit * factor;
            digit = static_cast<std::uint32_t>(addend % base);
            addend /= base;
        }
        for (; addend; addend /= base)
            digits.push_back(static_cast<std::uint32_t>(addend % base));
    }

    std::vector<std::uint32_t> digits;

private:
    std::uint64_t base;
};
}

static constexpr std::uint64_t twoTo32 = std::uint64_t{1} << 32;
static constexpr std::uint64_t billion = 1'000'000'000;

IString& IString::clear() { return take(buffer()->newBuffer(nullptr, 0)); }

IString& IString::charsToHex()
{
    if (!length())
        return *this;
    IBuffer* result = buffer()->allocate(IBuffer::checkMultiplication(length(), 2));
    char* place = result->contents();
    for (unsigned char byte : buffer()->characters()) {
        *place++ = "0123456789ABCDEF"[byte >> 4];
        *place++ = "0123456789ABCDEF"[byte & 15];
    }
    return take(result);
}

// Relies on the check made before. The low three bits of a letter count from 1 in upper and lower
// case: 'A' is 0x41 and 'a' is 0x61, so both give 1 + 9 = 10.
static int hexValue(char digit) { return digit <= '9' ? digit - '0' : (digit & 7) + 9; }

IString& IString::hexToChars()
{
    if (!isHexDigits())
        return clear();
    IBuffer* result = buffer()->allocate(length() / 2 + length() % 2);
    char* place = result->contents();
    const char* digit = text;
    // An odd digit fills the first byte alone: "ABC" becomes 0A BC. The loop needs the even rest
    // to meet its end exactly.
    if (length() % 2)
        *place++ = static_cast<char>(hexValue(*digit++));
    for (; digit != text + length(); digit += 2)
        *place++ = static_cast<char>(hexValue(digit[0]) << 4 | hexValue(digit[1]));
    return take(result);
}

IString& IString::charsToBinary()
{
    if (!length())
        return *this;
    IBuffer* result = buffer()->allocate(IBuffer::checkMultiplication(length(), 8));
    char* place = result->contents();
    for (unsigned char byte : buffer()->characters())
        for (int bit = 7; bit >= 0; --bit)
            *place++ = static_cast<char>('0' + (byte >> bit & 1));
    return take(result);
}

IString& IString::binaryToChars()
{
    if (!length() || !isBinaryDigits())
        return clear();
    unsigned bits = length();
    IBuffer* result = buffer()->allocate(bits / 8 + (bits % 8 != 0));
    // The loop only ORs bits in, so the bytes must start at zero.
    std::fill_n(result->contents(), result->length(), '\0');
    // The last digit is the last bit, so the first byte may be filled in part.
    unsigned skipped = result->length() * 8 - bits;
    for (unsigned bit = 0; bit < bits; ++bit) {
        // Ten digits take 2 bytes and skip 6 bits, so the first digit is shifted left by 7 - 6 =
        // 1.
        unsigned place = bit + skipped;
        result->contents()[place / 8] |= static_cast<char>((text[bit] - '0') << (7 - place % 8));
    }
    return take(result);
}

IString& IString::decimalToChars()
{
    if (!isDigits())
        return clear();
    BigNumber number(twoTo32);
    for (unsigned at = 0; at < length();) {
        std::uint32_t value = 0, scale = 1;
        // Takes up to nine digits, with the scale as ten to their number: "12345678901" enters as
        // 123456789, then as 123456789 * 100 + 1.
        for (; at < length() && scale < billion; ++at, scale *= 10)
            value = value * 10 + static_cast<std::uint32_t>(text[at] - '0');
        number.multiplyAndAdd(scale, value);
    }

    std::string bytes;
    for (auto digit = number.digits.rbegin(); digit != number.digits.rend(); ++digit)
        for (int shift = 24; shift >= 0; shift -= 8)
            bytes += static_cast<char>(*digit >> shift);
    // Zero leaves nothing to find; npos then becomes the size, which the next test looks for.
    std::size_t first = std::min(bytes.find_first_not_of('\0'), bytes.size());
    if (first == bytes.size())
        return take(buffer()->newBuffer("", 1));
    return take(buffer()->newBuffer(bytes.data() + first, bytes.size() - first));
}

IString& IString::charsToDecimal()
{
    if (!length())
        return *this;
    BigNumber number(billion);
    for (unsigned at = 0; at < length();) {
        std::uint64_t value = 0, scale = 1;
        // Takes up to four bytes. The cast keeps bytes from 128 on from turning negative.
        for (; at < length() && scale < twoTo32; ++at, scale <<= 8)
            value = value << 8 | static_cast<unsigned char>(text[at]);
        number.multiplyAndAdd(scale, value);
    }

    std::string digits;
    // Each part gives all nine places, as zeros inside the number count: 1000000007 is held as 1
    // and 7. Only those in front are dropped below.
    for (auto part = number.digits.rbegin(); part != number.digits.rend(); ++part)
        for (std::uint32_t scale = billion / 10; scale; scale /= 10)
            digits += static_cast<char>('0' + *part / scale % 10);
    std::size_t first = std::min(digits.find_first_not_of('0'), digits.size());
    if (first == digits.size())
        return take(buffer()->newBuffer("0", 1));
    return take(buffer()->newBuffer(digits.data() + first, digits.size() - first));
}
