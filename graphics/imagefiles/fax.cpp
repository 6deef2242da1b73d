// Black and white rows as fax machines send them: the lengths of white and black runs in turn, or
// how a row differs from the one above.
#include "imagebytes.h"
#include "librarymessages.h"
#include <algorithm>

namespace {
// Codes in the order of their numbers. Runs have 0 to 63 pels, then 64, 128 … 1728.
constexpr const char whiteRuns[] =
    "00110101 000111 0111 1000 1011 1100 1110 1111 10011 10100 00111 01000 001000 000011 110100 "
    "110101 101010 101011 0100111 0001100 0001000 0010111 0000011 0000100 0101000 0101011 "
    "0010011 0100100 0011000 00000010 00000011 00011010 00011011 00010010 00010011 00010100 "
    "00010101 00010110 00010111 00101000 00101001 00101010 00101011 00101100 00101101 00000100 "
    "00000101 00001010 00001011 01010010 01010011 01010100 01010101 00100100 00100101 01011000 "
    "01011001 01011010 01011011 01001010 01001011 00110010 00110011 00110100 11011 10010 010111 "
    "0110111 00110110 00110111 01100100 01100101 01101000 01100111 011001100 011001101 011010010 "
    "011010011 011010100 011010101 011010110 011010111 011011000 011011001 011011010 011011011 "
    "010011000 010011001 010011010 011000 010011011 ";
constexpr const char blackRuns[] =
    "0000110111 010 11 10 011 0011 0010 00011 000101 000100 0000100 0000101 0000111 00000100 "
    "00000111 000011000 0000010111 0000011000 0000001000 00001100111 00001101000 00001101100 "
    "00000110111 00000101000 00000010111 00000011000 000011001010 000011001011 000011001100 "
    "000011001101 000001101000 000001101001 000001101010 000001101011 000011010010 000011010011 "
    "000011010100 000011010101 000011010110 000011010111 000001101100 000001101101 000011011010 "
    "000011011011 000001010100 000001010101 000001010110 000001010111 000001100100 000001100101 "
    "000001010010 000001010011 000000100100 000000110111 000000111000 000000100111 000000101000 "
    "000001011000 000001011001 000000101011 000000101100 000001011010 000001100110 000001100111 "
    "0000001111 000011001000 000011001001 000001011011 000000110011 000000110100 000000110101 "
    "0000001101100 0000001101101 0000001001010 0000001001011 0000001001100 0000001001101 "
    "0000001110010 0000001110011 0000001110100 0000001110101 0000001110110 0000001110111 "
    "0000001010010 0000001010011 0000001010100 0000001010101 0000001011010 0000001011011 "
    "0000001100100 0000001100101 ";
// In both colours, 1792, 1856 … 2560 pels.
constexpr const char longRuns[] =
    "00000001000 00000001100 00000001101 000000010010 000000010011 000000010100 000000010101 "
    "000000010110 000000010111 000000011100 000000011101 000000011110 000000011111 ";

struct Code
{
    // Pels of a run, or a `Step` in the table of steps.
    short value;
    unsigned short length; // in bits, 0 where there is no such code
};
constexpr unsigned longestCode = 13;
using CodeTable = std::array<Code, 1 << longestCode>; // by the bits that come next

// Spreads the codes over a table so that one look at the next 13 bits finds the code they begin
// with, however short it is. A code is entered only at the space behind it, so each text must end
// in one.
constexpr CodeTable tableOf(std::string_view codes, std::string_view more = {})
{
    CodeTable table{};
    unsigned number = 0, bits = 0, length = 0;
    for (std::string_view text : {codes, more})
        for (char digit : text) {
            // Zeros in front count too, so the length is kept beside the bits.
            if (digit != ' ') {
                bits = bits << 1 | (digit == '1');
                ++length;
                continue;
            }
            // Number 63 still means 63 pels, 64 means 64, and 91, the first of `longRuns`, means
            // 64 * 28 = 1792.
            const unsigned value = number < 64 ? number : 64 * (number - 63);
            // Fills each entry that begins with this code, whatever bits follow. Black's `11` has
            // 2 bits, so it takes the 2048 entries from 3 << 11 = 6144 on.
            std::fill_n(&table[bits << (longestCode - length)], 1u << (longestCode - length),
                        Code{static_cast<short>(value), static_cast<unsigned short>(length)});
            ++number;
            bits = length = 0;
        }
    return table;
}

constexpr CodeTable runCodes[] = {tableOf(whiteRuns, longRuns), tableOf(blackRuns, longRuns)};

// How a row goes on that is told by the one above. Around `straight`, its colour changes up to 3
// pels left or right of where it does above.
enum Step { skipped, twoRuns, straight = 5 };
// In the order of `Step`: numbers 2 to 8 are the changes from 3 pels left to 3 pels right, with
// `straight` in the middle.
constexpr CodeTable stepCodes = tableOf("0001 001 0000010 000010 010 1 011 000011 0000011 ");

constexpr IImageError endsTooEarly{LibraryMessage::faxEndsEarly},
    noSuchCode{LibraryMessage::faxCode};

class FaxReader
{
public:
    explicit FaxReader(IByteView bytes) : bytes(bytes) {}

    long next(const CodeTable& codes)
    {
        // Near the end the missing bits are zeros, so a short last code is still found.
        const Code code = codes[peek(longestCode)];
        // With fewer than 13 bits left, the zeros filled in may be what spoils the code, so that
        // counts as an early end.
        if (!code.length)
            throw left() < longestCode ? endsTooEarly : noSuchCode;
        // Throws if the code found needed some of the zeros behind the end.
        skip(code.length);
        return code.value;
    }
    long run(bool isBlack);
    bool bit()
    {
        const bool isSet = peek(1);
        skip(1);
        return isSet;
    }
    // Bit 17 becomes 24, while 16 stays. The end is a whole byte too, so `place` can't pass it.
    void skipToByte() { place = (place + 7) / 8 * 8; }
    // Rows may be parted by 11 zeros or more and a 1.
    void skipRowEnds()
    {
        // No code in the tables begins with 11 zeros, so a row's own codes aren't taken for a row
        // end. Behind the last byte `peek` gives zeros for good; there `bit` throws and so ends
        // the loop.
        while (peek(11) == 0)
            while (!bit()) {
            }
    }

private:
    std::size_t left() const { return bytes.size() * 8 - place; }
    void skip(std::size_t count)
    {
        if (count > left())
            throw endsTooEarly;
        place += count;
    }
    // The next bits, zeros behind the end.
    unsigned peek(unsigned count) const
    {
        // Four bytes hold the bits asked for even when up to 7 of the first are used up, so
        // `count` may be 1 to 25. At place 10, bytes 1 to 4 are joined, 2 bits fall out on the
        // left, and a shift by 19 leaves 13.
        std::uint32_t bits = 0;
        for (std::size_t i = place / 8; i < place / 8 + 4; ++i)
            bits = bits << 8 | (i < bytes.size() ? bytes[i] : 0);
        return bits << place % 8 >> (32 - count);
    }

    IByteView bytes;
    std::size_t place = 0;
};

// Where the colour changes, from white on. So the number of changes tells the colour behind them.
class FaxRow
{
public:
    explicit FaxRow(long width) : width(width) {}

    void readRuns(FaxReader& reader);
    void readSteps(FaxReader& reader, const FaxRow& above);
    void paint(std::uint8_t* pels) const;

private:
    // Each change flips the colour, so an odd number of them means black.
    bool isBlack() const { return changes.size() % 2; }
    void change(long place);
    long changeAt(std::size_t index) const
    {
        // Behind the last change the row keeps its colour up to its end, so the width stands in
        // for the missing ones.
        return index < changes.size() ? changes[index] : width;
    }

    long width;
    std::vector<long> changes;
};
}

// Adds up parts until one is below 64, which closes the run: 200 pels come as 192 and 8, and 64
// pels as 64 and 0.
long FaxReader::run(bool isBlack)
{
    long length = 0, part;
    do
        length += part = next(runCodes[isBlack]);
    while (part >= 64);
    return length;
}

void FaxRow::change(long place)
{
    // Both ways of reading rows come through here, so no change lies behind the row's end and
    // `paint` stays within its bytes.
    if (place > width)
        throw noSuchCode;
    // Two changes at one place cancel out, and the run before them goes on. At the start there is
    // nothing to cancel: a white run of 0 puts a change at 0, and the row begins black.
    if (!changes.empty() && changes.back() == place) // a run of no pels
        changes.pop_back();
    else
        changes.push_back(place);
}

void FaxRow::readRuns(FaxReader& reader)
{
    // `change` flips what `isBlack` says, so it must come after the run is read. Runs of 0 don't
    // move `place`, but they use up bits, so the loop ends with the data at the latest.
    for (long place = 0; place < width; change(place))
        place += reader.run(isBlack());
}

void FaxRow::readSteps(FaxReader& reader, const FaxRow& above)
{
    std::size_t index = 0;
    // Starts in front of the row, so that a change above at pel 0 still counts as lying to the
    // right.
    for (long place = -1; place < width;) {
        // The next change above from this colour to the other.
        while (index > 0 && above.changeAt(index - 1) > place)
            --index;
        // The index is kept from step to step. It may have to go back first, as a change can lie
        // left of the one above.
        while (index < above.changes.size() && above.changes[index] <= place)
            ++index;
        // Even indexes above turn to black, odd ones to white. A white row needs an even one, a
        // black row an odd one.
        if (index % 2 != isBlack())
            ++index;

        // Runs count from pel 0, not from the -1 that only serves the search.
        const long start = std::max(place, 0l), step = reader.next(stepCodes);
        if (step == skipped) {
            // Passes over a whole run above and keeps the colour, so no change is noted. With
            // black above from 10 to 14 and white here at 5, the row goes on at 14, still white.
            place = above.changeAt(index + 1);
        } else if (step == twoRuns) {
            // Taken before the first `change`, which would flip it.
            const bool color = isBlack();
            change(place = start + reader.run(color));
            change(place += reader.run(!color));
        } else {
            // With a change above at 20, step 3 gives 20 + 3 - 5 = 18.
            place = above.changeAt(index) + step - straight;
            // A change may not go back behind what has been read; `change` checks the other side.
            if (place < start)
                throw noSuchCode;
            change(place);
        }
    }
}

void FaxRow::paint(std::uint8_t* pels) const
{
    // Black runs begin at the even indexes. Bits are only set here, so the row must come as zeros.
    // Pel 10 is bit 0x20 of byte 1.
    for (std::size_t i = 0; i < changes.size(); i += 2)
        for (long x = changes[i]; x < changeAt(i + 1); ++x)
            pels[x / 8] |= 0x80 >> x % 8;
}

IBytes unpackedFax(IByteView codes, IFaxCode code, long width, long height)
{
    const std::size_t rowSize = (width + 7) / 8;
    FaxReader reader(codes);
    IBytes result;
    // The first row is compared with an all white one.
    FaxRow above(width);
    for (long y = 0; y < height; ++y) {
        if (code == IFaxCode::wholeBytes)
            reader.skipToByte();
        if (code != IFaxCode::group4)
            reader.skipRowEnds();
        // The bit stands behind the row end, so it is read after `skipRowEnds`, and only where the
        // kind of code has one.
        const bool hasSteps =
            code == IFaxCode::group4 || (code == IFaxCode::group3Mixed && !reader.bit());
        FaxRow row(width);
        if (hasSteps)
            row.readSteps(reader, above);
        else
            row.readRuns(reader);
        // The new bytes are zeros, that is white, as `paint` needs them.
        result.resize(result.size() + rowSize);
        row.paint(&result[rowSize * y]);
        above = std::move(row);
    }
    return result;
}
