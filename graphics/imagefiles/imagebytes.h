// The bytes of picture files, as they are read and written.
#pragma once
#include "image.h"
#include <span>
#include <string_view>
#include <vector>

using IBytes = std::vector<std::uint8_t>;
using IByteView = std::span<const std::uint8_t>;

// Reads from the front on. The end comes as an error, and as zeros to those who ask for it.
class IByteReader
{
public:
    explicit IByteReader(IByteView bytes, bool isBigEndian = false)
        : bytes(bytes), isBigEndian(isBigEndian)
    {}

    std::size_t left() const { return bytes.size() - place; }
    std::size_t position() const { return place; }
    IByteReader& seek(std::size_t position);
    IByteReader& skip(std::size_t count);
    IByteView take(std::size_t count);
    unsigned byte() { return take(1)[0]; }
    unsigned half() { return number(2); }
    std::uint32_t word() { return number(4); }
    bool startsWith(std::string_view text) const;

private:
    std::uint32_t number(unsigned length);

    IByteView bytes;
    std::size_t place = 0;
    bool isBigEndian;
};

class IByteWriter
{
public:
    explicit IByteWriter(bool isBigEndian = false) : isBigEndian(isBigEndian) {}

    IByteWriter& byte(unsigned value) { return number(value, 1); }
    IByteWriter& half(unsigned value) { return number(value, 2); }
    IByteWriter& word(std::uint32_t value) { return number(value, 4); }
    IByteWriter& text(std::string_view text);
    IByteWriter& data(IByteView data);
    // Red, green, blue.
    IByteWriter& color(std::uint32_t color);
    IByteWriter& zeros(std::size_t count);
    // Sets a word that was written before.
    void setWord(std::size_t position, std::uint32_t value);

    IBytes bytes;
    // What comes behind them and needs no copy.
    IByteView rest;

private:
    IByteWriter& number(std::uint32_t value, unsigned length);

    bool isBigEndian;
};

// Runs of equal bytes, as ILBM and TIFF files have them: a count, then one byte or that many.
IBytes unpackedRuns(IByteReader& reader, std::size_t length);
void packRuns(IByteView bytes, IByteWriter& writer);

// Codes that stand for ever longer texts. GIF files have the lowest bits first; TIFF files the
// highest, and lengthen the codes one code earlier.
enum class ICodeOrder { lowestFirst, highestFirst };
IBytes unpackedCodes(IByteView codes, unsigned bits, ICodeOrder order, std::size_t length);
IBytes packedCodes(IByteView bytes, unsigned bits);

// Rows of black and white as fax machines send them, each filled to whole bytes; black is 1.
enum class IFaxCode {
    wholeBytes, // runs, each row from a new byte on
    group3,
    group3Mixed, // a bit tells whether a row has runs or the differences to the one above
    group4,
};
IBytes unpackedFax(IByteView codes, IFaxCode code, long width, long height);
