// ILBM files: pieces with a name and a length, the picture's rows in planes.
#include "imagefile.h"
#include "librarymessages.h"
#include <algorithm>

namespace {
struct Header
{
    // A width of 0 also tells `readIlbm` that no header has come yet.
    long width = 0, height = 0;
    unsigned planes = 0, masking = 0, compression = 0;
};
}
static constexpr unsigned halfBright = 0x80, holdAndModify = 0x800; // ways to show a picture

// Takes the fields by their order in the piece, so the reader must be set to the highest byte
// first.
static Header readHeader(IByteReader piece)
{
    if (piece.left() < 20)
        throw IImageError{LibraryMessage::ilbmHeader};
    Header header;
    header.width = piece.half();
    header.height = piece.half();
    // The 4 bytes skipped are the picture's position.
    header.planes = piece.skip(4).byte();
    header.masking = piece.byte();
    header.compression = piece.byte();
    return header;
}

static void readBody(IByteReader body, const Header& header, bool isPacked, IImage& image)
{
    // A mask is one plane more. Packed pictures have a byte for each pel instead.
    const unsigned planes = header.planes + (header.masking == 1);
    // Rows fill whole pairs of bytes. A width of 21 takes 22 bytes when packed, or 4 bytes for
    // each plane.
    const std::size_t planeSize =
        isPacked ? (header.width + 1) / 2 * 2 : (header.width + 15) / 16 * 2;
    const std::size_t rowSize = isPacked ? planeSize : planeSize * planes;
    // The file begins with the top row, which has the highest y.
    for (long y = header.height - 1; y >= 0; --y) {
        IBytes row;
        // Each plane of a row is unpacked by itself, up to its own size. The mask has to be read
        // too, or the next row would begin in the wrong place; the loop over the pels then leaves
        // it out.
        for (std::size_t done = 0; done < rowSize; done += planeSize) {
            IBytes plane;
            if (header.compression) {
                plane = unpackedRuns(body, planeSize);
            } else {
                const IByteView plain = body.take(planeSize);
                plane.assign(plain.begin(), plain.end());
            }
            row.insert(row.end(), plane.begin(), plane.end());
        }
        for (long x = 0; x < header.width; ++x) {
            std::uint32_t pel = isPacked ? row[x] : 0;
            if (!isPacked)
                for (unsigned plane = 0; plane < header.planes; ++plane)
                    pel |= packedNumber(&row[plane * planeSize], x, 1) << plane;
            // Plane 0 became the lowest bit, so red is at the bottom, while the image wants it on
            // top: 0x332211 turns into 0x112233.
            if (image.bits() == 24) // red comes first, and so lowest
                pel = (pel & 0xFF) << 16 | (pel & 0xFF00) | pel >> 16;
            image.setPel(x, y, pel);
        }
    }
}

// Goes through the pieces, remembers header, colours and mode, and returns the picture as soon as
// the body comes. What those pieces say counts only if they stand in front of the body.
IImage readIlbm(IByteView file)
{
    IByteReader reader(file, true);
    if (!reader.startsWith("FORM") || file.size() < 12)
        throw IImageError{LibraryMessage::notIlbm};
    // Passes the name and the length of the whole, which isn't compared with the file's size.
    reader.skip(8);
    const bool isPacked = reader.startsWith("PBM ");
    if (!isPacked && !reader.startsWith("ILBM"))
        throw IImageError{LibraryMessage::notIlbm};
    reader.skip(4);

    Header header;
    IByteView colors;
    unsigned mode = 0;
    while (reader.left() >= 8) {
        // A copy that stays at the name while `reader` moves on behind the piece.
        const IByteReader name = reader;
        const std::size_t length = reader.skip(4).word();
        if (length > reader.left())
            throw IImageError{LibraryMessage::ilbmPartLength};
        const IByteView piece = reader.take(length);
        // A piece of odd length has a byte more that its length doesn't count. At the end of the
        // file it may be absent.
        if (length % 2 && reader.left())
            reader.skip(1);
        if (name.startsWith("BMHD"))
            header = readHeader(IByteReader(piece, true));
        if (name.startsWith("CMAP"))
            colors = piece;
        if (name.startsWith("CAMG") && length >= 4)
            mode = IByteReader(piece, true).word();
        if (!name.startsWith("BODY"))
            continue;

        if (!header.width)
            throw IImageError{LibraryMessage::ilbmWithoutHeader};
        const unsigned planes = header.planes;
        // Up to 8 planes number the colours in a table, 24 are the colours themselves. Pictures
        // with a byte for each pel have to name 8. Hold and modify is refused below 24 planes.
        if (!planes || (planes > 8 && planes != 24) || (isPacked && planes != 8) ||
            (mode & holdAndModify && planes < 24))
            throw IImageError{LibraryMessage::ilbmColors};
        // 0 is plain, 1 is runs.
        if (header.compression > 1)
            throw IImageError{LibraryMessage::ilbmCompression};
        if (planes < 24 && colors.size() < 3)
            throw IImageError{LibraryMessage::ilbmWithoutColorTable};
        IImage image(header.width, header.height,
                     planes == 1   ? 1
                     : planes <= 4 ? 4
                     : planes <= 8 ? 8
                                   : 24);
        // Only whole colours count, and no more than 8 planes can number.
        const std::size_t count = std::min<std::size_t>(colors.size() / 3, 256);
        for (std::size_t i = 0; i < count; ++i)
            image.palette[i] = colors[3 * i] << 16 | colors[3 * i + 1] << 8 | colors[3 * i + 2];
        // The sixth plane picks a darker twin: colours 32 to 63 are the first 32 at half strength.
        // The mask drops the bit that each part would shift into the one below, so 0xFF8040 gives
        // 0x7F4020.
        if (mode & halfBright && planes == 6)
            for (unsigned i = 0; i < 32; ++i)
                image.palette[32 + i] = image.palette[i] >> 1 & 0x7F7F7F;
        readBody(IByteReader(piece, true), header, isPacked, image);
        return image;
    }
    throw IImageError{LibraryMessage::ilbmWithoutImage};
}

void writeIlbm(const IImage& image, IByteWriter& result)
{
    constexpr bool isBigEndian = true;
    const unsigned planes = image.bits();
    // Built apart from `result`, as the length is set at byte 4 counted from the start of this
    // file.
    IByteWriter file(isBigEndian);
    const auto writePiece = [&](const char* name, const IBytes& piece) {
        // The length leaves out the zero that fills an odd piece, just as `readIlbm` expects.
        file.text(name).word(static_cast<std::uint32_t>(piece.size())).data(piece);
        file.zeros(piece.size() % 2);
    };

    // `colors` and `body` get single bytes only, so their byte order doesn't matter.
    IByteWriter header(isBigEndian), colors, body;
    // Position 0, no mask, and compression 1 for the runs that `packRuns` writes. With the next
    // line this makes the 20 bytes that `readHeader` asks for.
    header.half(image.width()).half(image.height()).zeros(4).byte(planes).byte(0).byte(1).byte(0);
    header.half(0).byte(1).byte(1).half(image.width()).half(image.height());
    if (planes < 24)
        for (unsigned i = 0; i < 1u << planes; ++i)
            colors.color(image.palette[i]);
    for (long y = image.height() - 1; y >= 0; --y)
        for (unsigned plane = 0; plane < planes; ++plane) {
            // Red's planes come first, each colour's lowest bit in front.
            const unsigned shift = planes == 24 ? 8 * (2 - plane / 8) + plane % 8 : plane;
            IBytes row((image.width() + 15) / 16 * 2);
            for (long x = 0; x < image.width(); ++x)
                row[x / 8] |=
                    static_cast<std::uint8_t>((image.pel(x, y) >> shift & 1) << (7 - x % 8));
            // Packed plane by plane, so that no run goes over from one into the next; `readBody`
            // unpacks them singly.
            packRuns(row, body);
        }

    file.text("FORM").word(0).text("ILBM");
    writePiece("BMHD", header.bytes);
    if (planes < 24)
        writePiece("CMAP", colors.bytes);
    writePiece("BODY", body.bytes);
    // The length wasn't known before. It leaves out the first 8 bytes, the name and the length
    // itself.
    file.setWord(4, static_cast<std::uint32_t>(file.bytes.size() - 8));
    result.data(file.bytes);
}
