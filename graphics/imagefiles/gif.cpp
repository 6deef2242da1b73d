// GIF files. Of several pictures the first counts.
#include "imagefile.h"
#include "librarymessages.h"
#include <algorithm>
#include <bit>

static constexpr unsigned hasColors = 0x80, isInterlaced = 0x40;

// The lowest 3 bits give 2 colours for 0 and 256 for 7.
static unsigned numberOfColors(unsigned flags) { return 2u << (flags & 7); }

// Pieces, each with its length in front, up to an empty one.
static IBytes joinedBlocks(IByteReader& reader)
{
    IBytes result;
    while (const unsigned length = reader.byte()) {
        // A last piece cut short gives what is there. Whether that is enough shows when the codes
        // are unpacked.
        const IByteView block = reader.take(std::min<std::size_t>(length, reader.left()));
        result.insert(result.end(), block.begin(), block.end());
        // Without this the next length would be read behind the end and throw.
        if (!reader.left())
            break;
    }
    return result;
}

// In which order the rows come.
static std::vector<long> rowOrder(long height, bool interlaced)
{
    // Each row comes once. Ten interlaced rows come as 0, 8, 4, 2, 6, 1, 3, 5, 7, 9.
    std::vector<long> order;
    const auto add = [&](long first, long step) {
        for (long row = first; row < height; row += step)
            order.push_back(row);
    };
    if (interlaced) {
        add(0, 8);
        add(4, 8);
        add(2, 4);
        add(1, 2);
    } else {
        add(0, 1);
    }
    return order;
}

IImage readGif(IByteView file)
{
    enum Block : unsigned { picture = ',', extension = '!', end = ';' };
    IByteReader reader(file);
    if (!reader.startsWith("GIF8"))
        throw IImageError{LibraryMessage::notGif};
    // Behind 6 bytes of name and version and 4 of screen size. The two bytes skipped next aren't
    // used.
    unsigned flags = reader.skip(10).byte();
    reader.skip(2);
    IByteView colors;
    if (flags & hasColors)
        colors = reader.take(3 * numberOfColors(flags));

    unsigned block;
    // Extensions are passed over: a byte for their kind, then pieces up to the empty one. Any
    // other block before a picture is an error, the end mark too.
    while ((block = reader.byte()) != picture) {
        if (block != extension)
            throw IImageError{LibraryMessage::gifWithoutImage};
        reader.skip(1);
        joinedBlocks(reader);
    }
    // The picture's place on the screen, which isn't kept.
    reader.skip(4);
    const long width = reader.half(), height = reader.half();
    flags = reader.byte();
    // The picture's own colours replace those for the whole file.
    if (flags & hasColors)
        colors = reader.take(3 * numberOfColors(flags));
    if (colors.empty())
        throw IImageError{LibraryMessage::gifWithoutColors};

    // 6 bytes are 2 colours, 48 are 16.
    IImage image(width, height, colors.size() <= 6 ? 1 : colors.size() <= 48 ? 4 : 8);
    for (std::size_t i = 0; i < colors.size() / 3; ++i)
        image.palette[i] = colors[3 * i] << 16 | colors[3 * i + 1] << 8 | colors[3 * i + 2];

    const unsigned bits = reader.byte();
    if (bits < 2 || bits > 8)
        throw IImageError{LibraryMessage::gifPixels};
    // Gives exactly one number for each pel or throws, so the loop below can't run past them.
    const IBytes numbers = unpackedCodes(joinedBlocks(reader), bits, ICodeOrder::lowestFirst,
                                         static_cast<std::size_t>(width * height));
    const std::uint8_t* number = numbers.data();
    // Numbers are used in the file's order. Row 0 of the file is the top one, while y counts from
    // the bottom.
    for (long row : rowOrder(height, flags & isInterlaced))
        for (long x = 0; x < width; ++x)
            image.setPel(x, height - 1 - row, *number++);
    return image;
}

void writeGif(const IImage& image, IByteWriter& file)
{
    const unsigned bits = image.bits();
    file.text("GIF87a").half(image.width()).half(image.height());
    // The reader takes 2 << (bits - 1) colours from this, as many as are written below. The field
    // has 3 bits, so images may have 8 bits a pel at most.
    file.byte(hasColors | (bits - 1) << 4 | (bits - 1)).byte(0).byte(0);
    for (unsigned i = 0; i < 1u << bits; ++i)
        file.color(image.palette[i]);
    file.byte(',').half(0).half(0).half(image.width()).half(image.height()).byte(0);

    IBytes numbers;
    numbers.reserve(static_cast<std::size_t>(image.width() * image.height()));
    for (long y = image.height() - 1; y >= 0; --y)
        for (long x = 0; x < image.width(); ++x)
            numbers.push_back(static_cast<std::uint8_t>(image.pel(x, y)));
    // `readGif` refuses fewer than 2, so pictures of two colours are packed with 2 as well.
    const unsigned codeBits = std::max(bits, 2u);
    const IBytes codes = packedCodes(numbers, codeBits);
    file.byte(codeBits);
    // A length must fit a byte: 600 bytes go out as 255, 255 and 90. None is empty, as that would
    // end the picture.
    for (std::size_t place = 0; place < codes.size();) {
        const std::size_t length = std::min<std::size_t>(codes.size() - place, 255);
        file.byte(static_cast<unsigned>(length)).data({&codes[place], length});
        place += length;
    }
    file.byte(0).text(";");
}
