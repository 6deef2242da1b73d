// Portable bit, grey and pixel maps, as text or as bytes.
#include "imagefile.h"
#include "librarymessages.h"
#include <cctype>

static constexpr IImageError damaged{LibraryMessage::badPixelMap};

// Numbers in text, between blanks and comments.
static unsigned nextNumber(IByteReader& reader)
{
    unsigned digit = reader.byte();
    while (!std::isdigit(static_cast<int>(digit))) {
        if (digit == '#')
            while (reader.byte() != '\n')
                ;
        else if (!std::isspace(static_cast<int>(digit)))
            throw damaged;
        digit = reader.byte();
    }
    unsigned number = 0;
    // Stopping at 0x10000 keeps long rows of digits from overflowing: the result is at most
    // 655,359, and the rest stays unread.
    while (std::isdigit(static_cast<int>(digit)) && number < 0x10000) {
        number = number * 10 + digit - '0';
        // The one byte behind a number is used up with it, so binary pels begin right after the
        // header's last number. A blank stands in at the end of the file, where a number may be
        // the last thing.
        digit = reader.left() ? reader.byte() : ' ';
    }
    return number;
}

IImage readPortableMap(IByteView file)
{
    // These are the characters behind the "P". The three text kinds come first, so kind < bits
    // means text.
    enum Kind : unsigned { bitsAsText = '1', greyAsText, colorsAsText, bits, grey, colors };
    IByteReader reader(file, true);
    if (file.size() < 2 || reader.byte() != 'P')
        throw damaged;
    const unsigned kind = reader.byte();
    if (kind < bitsAsText || kind > colors)
        throw damaged;
    const long width = nextNumber(reader), height = nextNumber(reader);
    const bool isTwoColored = kind == bits || kind == bitsAsText;
    // Bit maps state no highest value, so asking for one would eat their first pels.
    const unsigned most = isTwoColored ? 1 : nextNumber(reader);
    if (most < 1 || most > 0xFFFF)
        throw damaged;

    const bool isFull = kind == colors || kind == colorsAsText;
    IImage image(width, height, isFull ? 24 : isTwoColored ? 1 : 8);
    // In these files a 1 is black.
    if (isTwoColored)
        image.palette = {0xFFFFFF, 0x000000};
    else
        for (unsigned i = 0; i < 256; ++i)
            image.palette[i] = 0x010101 * i;

    // The digits may stand without blanks between them, as in "0110", which nextNumber would take
    // for one number.
    const auto nextBit = [&] {
        unsigned digit;
        do
            digit = reader.byte();
        while (std::isspace(static_cast<int>(digit)));
        return digit == '1';
    };
    // Stretches a value to 0 to 255: with a highest value of 15, 5 becomes 85. Larger values than
    // the highest count as the highest. Binary values take two bytes if the highest is above 255.
    const auto next = [&] {
        const unsigned value = kind < bits  ? nextNumber(reader)
                               : most > 255 ? reader.half()
                                            : reader.byte();
        return (value < most ? value : most) * 255 / most;
    };
    for (long y = height - 1; y >= 0; --y) {
        if (kind == bits) {
            // Each row starts with a new byte, so 9 pels take 2.
            const IByteView row = reader.take((width + 7) / 8);
            for (long x = 0; x < width; ++x)
                image.setPel(x, y, packedNumber(row.data(), x, 1));
            continue;
        }
        for (long x = 0; x < width; ++x) {
            std::uint32_t pel = kind == bitsAsText ? nextBit() : next();
            if (isFull) {
                pel = pel << 8 | next();
                pel = pel << 8 | next();
            }
            image.setPel(x, y, pel);
        }
    }
    return image;
}
