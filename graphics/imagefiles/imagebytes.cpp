/*
 * Reads and writes the bytes of picture files, and packs and unpacks them as runs or as codes of
 * growing length. Readers move a place over bytes they don't own, and `take` checks the bounds for
 * the numbers and skips built on it. Writers append to their own bytes. Packer and unpacker of the
 * codes build the same table each on its own, so both must add texts, lengthen codes and start
 * afresh at the same points in the stream.
 */
#include "imagebytes.h"
#include "librarymessages.h"
#include <algorithm>
#include <unordered_map>

static constexpr IImageError endsTooEarly{LibraryMessage::imageEndsEarly};

// ---- Reading and writing

IByteReader& IByteReader::seek(std::size_t position)
{
    // The end itself is allowed; only reading there fails.
    if (position > bytes.size())
        throw endsTooEarly;
    place = position;
    return *this;
}

IByteReader& IByteReader::skip(std::size_t count) { return take(count), *this; }

// Gives a view, not a copy, so it lasts only as long as the bytes read from. A failing call leaves
// the place as it was.
IByteView IByteReader::take(std::size_t count)
{
    if (count > left())
        throw endsTooEarly;
    place += count;
    return bytes.subspan(place - count, count);
}

std::uint32_t IByteReader::number(unsigned length)
{
    const IByteView digits = take(length);
    std::uint32_t value = 0;
    // The highest byte goes in first, so the other order is read from the back: 34 12 gives
    // 0x1234. Up to 4 bytes fit.
    for (unsigned i = 0; i < length; ++i)
        value = value << 8 | digits[isBigEndian ? i : length - 1 - i];
    return value;
}

bool IByteReader::startsWith(std::string_view text) const
{
    // Too few bytes left is a plain no, not an error. The place doesn't move.
    return text.size() <= left() &&
           std::equal(text.begin(), text.end(), bytes.begin() + static_cast<long>(place));
}

IByteWriter& IByteWriter::number(std::uint32_t value, unsigned length)
{
    // Higher bits than `length` bytes can hold are dropped. `color` relies on that when it passes
    // shifted values to `byte`.
    for (unsigned i = 0; i < length; ++i)
        bytes.push_back(static_cast<std::uint8_t>(value >> 8 * (isBigEndian ? length - 1 - i : i)));
    return *this;
}

IByteWriter& IByteWriter::text(std::string_view text)
{
    bytes.insert(bytes.end(), text.begin(), text.end());
    return *this;
}

IByteWriter& IByteWriter::data(IByteView data)
{
    bytes.insert(bytes.end(), data.begin(), data.end());
    return *this;
}

IByteWriter& IByteWriter::color(std::uint32_t color)
{
    return byte(color >> 16).byte(color >> 8).byte(color);
}

IByteWriter& IByteWriter::zeros(std::size_t count)
{
    bytes.resize(bytes.size() + count);
    return *this;
}

void IByteWriter::setWord(std::size_t position, std::uint32_t value)
{
    // Uses the same byte order as the writer itself. The four bytes must be there already, as they
    // are overwritten.
    IByteWriter word(isBigEndian);
    word.word(value);
    std::ranges::copy(word.bytes, bytes.begin() + static_cast<long>(position));
}

// ---- Runs

IBytes unpackedRuns(IByteReader& reader, std::size_t length)
{
    constexpr std::size_t longestRun = 128; // of two bytes
    IBytes result;
    // Two bytes give 128 at most, so a large `length` reserves no more than the bytes left could
    // fill.
    result.reserve(std::min(length, reader.left() * longestRun / 2));
    while (result.size() < length) {
        // Below 128, one more than that many plain bytes follow: 2 stands for 3. Above, the next
        // byte is repeated: 254 gives 257 - 254 = 3. 128 itself does nothing.
        const unsigned control = reader.byte();
        if (control < 128) {
            const IByteView plain = reader.take(control + 1);
            result.insert(result.end(), plain.begin(), plain.end());
        } else if (control > 128) {
            result.insert(result.end(), 257 - control, static_cast<std::uint8_t>(reader.byte()));
        }
    }
    // The last run may reach too far; what is over is dropped, though the reader has passed it.
    result.resize(length);
    return result;
}

void packRuns(IByteView bytes, IByteWriter& writer)
{
    constexpr std::size_t longest = 128;
    // How many equal bytes begin here, from 1 to 128.
    const auto runAt = [&](std::size_t place) {
        std::size_t end = place + 1;
        while (end < bytes.size() && end - place < longest && bytes[end] == bytes[place])
            ++end;
        return end - place;
    };
    for (std::size_t place = 0; place < bytes.size();) {
        const std::size_t run = runAt(place);
        if (run > 1) {
            // Runs of 2 to 128 give 255 down to 129, so the idle 128 isn't written.
            writer.byte(static_cast<unsigned>(257 - run)).byte(bytes[place]);
            place += run;
            continue;
        }
        // Plain bytes go on until 3 equal ones come. A pair in between stays, as splitting costs
        // more: A B B C takes 5 bytes as one piece and 6 as three.
        std::size_t count = 1;
        while (place + count < bytes.size() && count < longest && runAt(place + count) < 3)
            ++count;
        writer.byte(static_cast<unsigned>(count - 1)).data(bytes.subspan(place, count));
        place += count;
    }
}

// ---- Codes

static constexpr unsigned mostCodes = 4096, longestCode = 12;

namespace {
// Each text is one that was written before, with one byte more.
struct Text
{
    // Places in the result rather than pointers, as the result moves when it grows.
    std::size_t start, length;
};

class CodeReader
{
public:
    CodeReader(IByteView bytes, ICodeOrder order) : bytes(bytes), order(order) {}

    // The end code when there is nothing more.
    unsigned next(unsigned length, unsigned end)
    {
        // Bits too few for a whole code are left unread.
        if (place + length > bytes.size() * 8)
            return end;
        unsigned code = 0;
        for (unsigned i = 0; i < length; ++i, ++place) {
            if (order == ICodeOrder::lowestFirst)
                code |= (bytes[place / 8] >> place % 8 & 1u) << i;
            else
                code = code << 1 | (bytes[place / 8] >> (7 - place % 8) & 1u);
        }
        return code;
    }

private:
    IByteView bytes;
    ICodeOrder order;
    std::size_t place = 0;
};
}

IBytes unpackedCodes(IByteView codes, unsigned bits, ICodeOrder order, std::size_t length)
{
    // With 8 bits, 0 to 255 are the bytes themselves, 256 clears, 257 ends, and texts start at
    // 258.
    const unsigned clear = 1u << bits, end = clear + 1;
    const unsigned early = order == ICodeOrder::highestFirst;
    CodeReader reader(codes, order);
    IBytes result;
    std::vector<Text> texts; // of the codes behind the end code
    unsigned codeLength = bits + 1;
    // A length of 0 means there is none, as at the start and after a clear code; the first code
    // then adds no text.
    Text previous{};

    // Stops once there is enough, so the end code may be absent. Coming sooner, it is an error.
    while (result.size() < length) {
        const unsigned code = reader.next(codeLength, end);
        if (code == end)
            throw endsTooEarly;
        if (code == clear) {
            texts.clear();
            codeLength = bits + 1;
            previous = {};
            continue;
        }

        // The previous text and the first byte of this one lie side by side: that is the new text.
        if (previous.length && end + 1 + texts.size() < mostCodes)
            texts.push_back({previous.start, previous.length + 1});
        const std::size_t start = result.size();
        if (code < clear) {
            result.push_back(static_cast<std::uint8_t>(code));
        } else {
            // The text added just now counts already, so a code may name the one it completes
            // itself.
            if (code - end - 1 >= texts.size())
                throw IImageError{LibraryMessage::imageFileNotRead};
            const Text text = texts[code - end - 1];
            // Byte by byte, as the newest text can reach into what is being written. After the
            // byte a, code 258 is the text of length 2 from place 0; its second byte is the one
            // just copied, and the result is aaa.
            for (std::size_t i = 0; i < text.length; ++i)
                result.push_back(result[text.start + i]);
        }
        previous = {start, result.size() - start};
        // Asks whether the next free number still fits. With 8 bits the codes grow to 10 bits at
        // 512, or at 511 with the highest bit first. At 12 bits they stay until a clear code.
        if (end + 1 + texts.size() + early >= 1u << codeLength && codeLength < longestCode)
            ++codeLength;
    }
    result.resize(length);
    return result;
}

IBytes packedCodes(IByteView bytes, unsigned bits)
{
    const unsigned clear = 1u << bits, end = clear + 1;
    IBytes result;
    std::size_t place = 0;
    // Lowest bit first, as `unpackedCodes` reads it with `lowestFirst`.
    const auto put = [&](unsigned code, unsigned length) {
        for (unsigned i = 0; i < length; ++i, ++place) {
            if (place % 8 == 0)
                result.push_back(0);
            result.back() |= static_cast<std::uint8_t>((code >> i & 1u) << place % 8);
        }
    };

    std::unordered_map<unsigned, unsigned> codes; // by the code before and the byte behind it
    unsigned next = end + 1, codeLength = bits + 1;
    put(clear, codeLength);
    unsigned text = bytes.empty() ? end : bytes[0];
    for (std::size_t i = 1; i < bytes.size(); ++i) {
        // Looks up and adds in one go. A known text grows by the byte and nothing is written. A
        // new one gets the next number, while the code of the text without the byte goes out.
        const auto [known, isNew] = codes.try_emplace(text << 8 | bytes[i], next);
        if (!isNew) {
            text = known->second;
            continue;
        }
        put(text, codeLength);
        text = bytes[i];
        // Tests the number just given, before it is raised. The unpacker adds the same text one
        // code later, and so lengthens its codes at the same point.
        if (next == 1u << codeLength)
            ++codeLength;
        // 4095 is the last number that fits 12 bits. The clear code still goes out in the old
        // length, and both sides begin anew.
        if (++next == mostCodes) {
            put(clear, codeLength);
            codes.clear();
            next = end + 1;
            codeLength = bits + 1;
        }
    }
    put(text, codeLength);
    // The unpacker adds a text on this last code too, and may then expect a longer end code.
    if (next == 1u << codeLength && codeLength < longestCode)
        ++codeLength;
    put(end, codeLength);
    return result;
}
