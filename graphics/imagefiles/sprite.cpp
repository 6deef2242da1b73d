// Sprite files. Of several sprites the first counts. The leftmost pel lies in the lowest bits.
#include "imagefile.h"
#include "librarymessages.h"
#include <string_view>

static constexpr std::size_t headerSize = 44;
// New mode words have a type from this bit up. In numbered modes these bits are 0.
static constexpr unsigned newModeShift = 27;

// The bits of a pel in the numbered screen modes, as powers of 2.
static constexpr std::string_view modeDepths = "01200102123123232201232030123012301230123012012323";

static unsigned depthOf(std::uint32_t mode)
{
    const std::uint32_t type = mode >> newModeShift;
    // Mode 13 has the digit 3 and so 8 bits; a new mode word of type 4 has the power 3 too. The 9
    // stands for numbers beyond the table and fails the test below.
    const unsigned power = type ? type - 1 : mode < modeDepths.size() ? modeDepths[mode] - '0' : 9;
    if (power > 3)
        throw IImageError{LibraryMessage::spriteMode};
    return 1u << power;
}

// The colours of sprites that bring none.
static void takeStandardColors(unsigned depth, IImage& image)
{
    static constexpr std::uint32_t desktop[] = {
        0xFFFFFF, 0xDDDDDD, 0xBBBBBB, 0x999999, 0x777777, 0x555555, 0x333333, 0x000000,
        0x004499, 0xEEEE00, 0x00CC00, 0xDD0000, 0xEEEEBB, 0x558800, 0xFFBB00, 0x00BBFF};
    for (unsigned i = 0; i < 1u << depth; ++i)
        switch (depth) {
        case 1:
            // The two ends of the greys: 0 is white and 1 is black.
            image.palette[i] = desktop[7 * i];
            break;
        case 2:
            // Takes the places 0, 2, 4 and 7: white, two greys and black.
            image.palette[i] = desktop[i == 3 ? 7 : 2 * i];
            break;
        case 4:
            image.palette[i] = desktop[i];
            break;
        default: // two bits are common to all three colours, each has two of its own
            const unsigned common = i & 3;
            const unsigned red = common | (i & 0x04) | (i & 0x10) >> 1;
            const unsigned green = common | (i & 0x20) >> 3 | (i & 0x40) >> 3;
            const unsigned blue = common | (i & 0x08) >> 1 | (i & 0x80) >> 4;
            // Multiplying by 0x11 doubles each hexadecimal digit, so that 15 becomes 255. For i =
            // 0x13, red is 11 and the others are 3, which gives 0xBB3333.
            image.palette[i] = 0x11 * (red << 16 | green << 8 | blue);
        }
}

IImage readSprite(IByteView file)
{
    // Places in the file count from the word that stands before its start in memory.
    constexpr std::size_t missingWord = 4;
    IByteReader reader(file);
    if (file.size() < 12)
        throw IImageError{LibraryMessage::notSprite};
    if (!reader.word())
        throw IImageError{LibraryMessage::spriteFileEmpty};
    // A place of 16 means byte 12 of the file. Places below 4 wrap round here, but the next test
    // refuses them before start is used.
    const std::size_t place = reader.word(), start = place - missingWord;
    if (place < 8 + missingWord || start + headerSize > file.size())
        throw IImageError{LibraryMessage::notSprite};

    // Passes the sprite's length and its name of 12 bytes.
    reader.seek(start + 16);
    // Words in a row and rows are both stored less one.
    const std::size_t words = std::size_t{reader.word()} + 1;
    const long height = long{reader.word()} + 1;
    const unsigned firstBit = reader.word(), lastBit = reader.word();
    const std::size_t data = reader.word();
    const unsigned depth = depthOf(reader.skip(4).word());
    // The unused bits at both ends of a row are taken off: two words with first bit 0 and last bit
    // 7 hold 64 - 24 = 40 bits.
    const long bitsInRow = static_cast<long>(words) * 32 - firstBit - (31 - lastBit);
    if (firstBit > 31 || lastBit > 31 || data < headerSize)
        throw IImageError{LibraryMessage::spritePixels};

    // Two bits are kept as 4, since IImage is given no depth of 2 here.
    IImage image(bitsInRow / depth, height, depth == 2 ? 4 : depth);
    // What lies between the header and the pels is the colour table, with 8 bytes for each colour.
    // One that is too short for the depth isn't used at all.
    const std::size_t colors = (data - headerSize) / 8;
    if (colors < 1u << depth)
        takeStandardColors(depth, image);
    else
        for (unsigned i = 0; i < 1u << depth; ++i) { // each stands twice, for flashing
            // The reader now stands right behind the header, where the table begins. The first
            // byte of the 8 is no colour, and the last four are the second copy.
            const IByteView color = reader.take(8);
            image.palette[i] = color[1] << 16 | color[2] << 8 | color[3];
        }

    reader.seek(start).skip(data);
    for (long y = height - 1; y >= 0; --y) {
        const IByteView row = reader.take(words * 4);
        for (long x = 0; x < image.width(); ++x) {
            // Counted in bits from the row's start: with 4 bits and first bit 0, pel 5 starts at
            // bit 20, which is byte 2 shifted by 4.
            const std::size_t place = firstBit + x * depth;
            image.setPel(x, y, row[place / 8] >> place % 8 & ((1u << depth) - 1));
        }
    }
    return image;
}

void writeSprite(const IImage& image, IByteWriter& file)
{
    const unsigned bits = image.bits(), colors = 1u << bits;
    const std::size_t rowBits = image.width() * bits, words = (rowBits + 31) / 32;
    // With 4 bits the pels start at 44 + 8 * 16 = 172 from the sprite's start.
    const auto data = static_cast<std::uint32_t>(headerSize + 8 * colors);
    const auto size = static_cast<std::uint32_t>(data + 4 * words * image.height());
    constexpr unsigned dotsPerInch = 90;
    // One more than the power of 2 that gives the depth, as depthOf expects.
    const unsigned type = bits == 1 ? 1 : bits == 4 ? 3 : 4;

    // One sprite, at byte 12 of the file; the last word is the end. Both places are 4 too high, by
    // the word that the file lacks.
    file.word(1).word(16).word(16 + size);
    file.word(size).text("image").zeros(7).word(words - 1).word(image.height() - 1);
    // The last used bit of 40 is 39 % 32 = 7. Giving the same place for pels and mask says that
    // there is no mask.
    file.word(0).word((rowBits - 1) % 32).word(data).word(data);
    file.word(type << newModeShift | dotsPerInch << 14 | dotsPerInch << 1 | 1);
    for (unsigned i = 0; i < colors; ++i)
        for (int twice = 0; twice < 2; ++twice)
            file.byte(0).color(image.palette[i]);
    for (long y = image.height() - 1; y >= 0; --y) {
        // Rows fill whole words, and the bits left over stay 0.
        IBytes row(4 * words);
        for (long x = 0; x < image.width(); ++x)
            row[x * bits / 8] |= static_cast<std::uint8_t>(image.pel(x, y) << x * bits % 8);
        file.data(row);
    }
}
