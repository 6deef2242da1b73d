/*
 * Reads and writes picture files through one table, which gives each type its extensions, reader,
 * writer and depths. A read settles the type, takes the whole file into memory, has the type's
 * reader make the picture from the bytes, and then weighs the picture's size against the amount of
 * data. A write first brings the picture to a depth that the type holds and encodes it in memory;
 * only then does it turn to the path and the disk. Failures leave as IImageError exceptions.
 */
#include "imagefile.h"
#include "igbitmap.hpp"
#include "imagecolors.h"
#include "istring.hpp"
#include "librarymessages.h"
#include "platform/graphics/pels/picture.h"
#include "platform/services/filereplacement.h"
#include "platform/services/plainfiles.h"
#include "runtel.hpp"
#include <algorithm>
#include <cerrno>
#include <cstring>
#include <iterator>
#include <optional>
#include <strings.h>

namespace {
struct FileType
{
    // Places left over are null, and typeOf skips them.
    const char* extensions[8];
    IImage (*read)(IByteView file);
    // Null where a type can only be read; isImageFormat goes by this.
    void (*write)(const IImage& image, IByteWriter& file);
    // Places left over are 0, which fitted skips.
    unsigned depths[4];    // that it can hold
    unsigned long isOther; // the error when a file begins as none of this type
};
}

// A type's number is its index here, so the order has to stay that of IGBitmap's formats. The
// assertion below stops the build if a row is moved.
static constexpr FileType types[] = {
    {{"BMP", "VGA", "BGA", "RLE", "DIB", "RL4", "RL8"},
     readBmp,
     writeBmp,
     {1, 4, 8, 24},
     LibraryMessage::notBmp},
    {{"GIF"}, readGif, writeGif, {1, 4, 8}, LibraryMessage::notGif},
    {{"PCX"}, readPcx, writePcx, {1, 4, 8, 24}, LibraryMessage::notPcx},
    {{"TIF", "TIFF"}, readTiff, writeTiff, {1, 4, 8, 24}, LibraryMessage::notTiff},
    {{"TGA", "VST", "AFI"}, readTarga, writeTarga, {8, 24}, LibraryMessage::notTarga},
    {{"IFF", "LBM"}, readIlbm, writeIlbm, {1, 4, 8, 24}, LibraryMessage::notIlbm},
    {{"XBM"}, readXBitmap, writeXBitmap, {1}, LibraryMessage::notXBitmap},
    {{"SPR", "SPRITE"}, readSprite, writeSprite, {1, 4, 8}, LibraryMessage::notSprite},
    {{"PBM", "PGM", "PPM", "PNM"}, readPortableMap, nullptr, {}, LibraryMessage::badPixelMap},
};
static_assert(types[IGBitmap::bmp].read == readBmp && types[IGBitmap::gif].read == readGif &&
              types[IGBitmap::pcx].read == readPcx && types[IGBitmap::tiff].read == readTiff &&
              types[IGBitmap::targa].read == readTarga && types[IGBitmap::iff].read == readIlbm &&
              types[IGBitmap::xbitmap].read == readXBitmap &&
              types[IGBitmap::sprite].read == readSprite);

bool isImageFormat(int type) { return type >= 0 && type < std::ssize(types) && types[type].write; }

static constexpr IImageError unknownType{LibraryMessage::imageTypeUnknown};

// Takes what follows the last point, in either case: "a.b.Tif" gives the index of the TIFF row. A
// name without a point or with an unknown extension throws.
static int typeOf(const char* name)
{
    const char* point = std::strrchr(name, '.');
    if (point)
        for (int type = 0; type < std::ssize(types); ++type)
            for (const char* extension : types[type].extensions)
                if (extension && strcasecmp(extension, point + 1) == 0)
                    return type;
    throw unknownType;
}

// A large file of another type is known by its first part. Other errors may come from what that
// lacks.
static void requireType(const FileType& type, IByteView start)
{
    // The picture is thrown away; the reader runs here only for the error it may raise.
    try {
        type.read(start);
    } catch (const IImageError& error) {
        if (error.message == type.isOther)
            throw;
    }
}

namespace {
class OpenFile
{
public:
    explicit OpenFile(const HeldFile& held)
        : handle(held.name() ? runtel::_open(held.name(), runtel::READ_ONLY | runtel::BINARY) : -1)
    {
        // When a constructor throws, the destructor doesn't run, so -1 is never closed.
        if (handle == -1)
            throw IImageError{LibraryMessage::imageFileNotOpened};
    }
    ~OpenFile() { runtel::_close(handle); }
    OpenFile(const OpenFile&) = delete;
    operator int() const { return handle; }

private:
    const int handle;
};
}

static IBytes contentsOf(const char* name, const FileType& type)
{
    // Declared before the handle, so that it is destroyed after the handle is closed.
    const HeldFile held(name);
    const OpenFile file(held);
    constexpr long most = 1 << 30; // that are believed before they come
    IBytes contents;
    // The length is only a hint for the reservation: a failed seek gives -1 and so 0, and more
    // than 1 GiB isn't reserved in advance. The loop below still takes whatever comes.
    contents.reserve(std::clamp(runtel::_lseek(file, 0, SEEK_END), 0l, most));
    runtel::_lseek(file, 0, SEEK_SET);
    std::uint8_t part[0x8000];
    int length;
    while ((length = runtel::_read(file, part, sizeof part)) > 0) {
        // Spares reading the rest of a large file of the wrong type. A first part that doesn't
        // fill the buffer is left to the full read.
        if (contents.empty() && length == sizeof part)
            requireType(type, part);
        contents.insert(contents.end(), part, part + length);
    }
    if (length < 0)
        throw IImageError{LibraryMessage::imageFileNotRead};
    return contents;
}

// The type goes in and out: anyImageType is replaced by the extension's type before the file is
// opened, so it stays set even if reading fails.
IImage readImageFile(const char* name, int& type)
{
    if (type == anyImageType)
        type = typeOf(name);
    if (type < 0 || type >= std::ssize(types))
        throw unknownType;
    const IBytes contents = contentsOf(name, types[type]);
    IImage image = types[type].read(contents);
    // Widened before multiplying, so that large sides don't overflow.
    const std::uint64_t pels = static_cast<std::uint64_t>(image.width()) * image.height();
    // The limit is 67,108,864 pels, such as 8192 by 8192. Up to that, a picture of one bit isn't
    // measured against the file's size.
    const bool isPage = image.bits() == 1 && pels <= 1 << 26; // next to nothing as a fax if blank
    if (!isPage && !graphics::canHold(contents.size(), pels))
        throw IImageError{LibraryMessage::imageEndsEarly};
    return image;
}

// The picture with as many bits as the type can hold, where it has more: in its own colours if
// these are few enough. Nothing when it can be written as it is.
static std::optional<IImage> fitted(const IImage& image, const FileType& type)
{
    const unsigned most = *std::ranges::max_element(type.depths);
    if (std::ranges::find(type.depths, image.bits()) != std::end(type.depths))
        return std::nullopt;
    if (image.bits() < most)
        throw IImageError{LibraryMessage::tooManyColorsForType};
    // The depths stand from the least up, so a 24-bit picture of 12 colours goes into a GIF with 4
    // bits, not 8.
    for (unsigned bits : type.depths)
        if (bits)
            if (std::optional<IImage> numbered = modNumberColors(image, bits))
                return numbered;
    return most == 1
               ? modConvertBpp(image, IColorMapping::blackAndWhite, IColorMethod::errorDiffusion)
               : modCommonColors(image);
}

static std::string_view textOf(IByteView bytes)
{
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// The type must be one that isImageFormat accepts: it is used as an index unchecked, and its
// writer is called.
void writeImageFile(const IImage& image, const char* name, int type)
{
    const FileType& fileType = types[type];
    const std::optional<IImage> other = fitted(image, fileType);
    IByteWriter writer;
    fileType.write(other ? *other : image, writer);
    char path[PATH_LIMIT];
    if (hostPathAsGiven(name, path, sizeof path) != NO_ERROR)
        throw IImageError{LibraryMessage::imageFileNotCreated};
    // The encoded file lies in two parts that must follow each other. If the first fails, the
    // second isn't tried.
    const auto write = [&](int file) {
        return writeAll(file, textOf(writer.bytes)) && writeAll(file, textOf(writer.rest));
    };
    // A full disk or quota is told apart from a file that couldn't be made by errno, so nothing
    // may come between the failure and this test.
    if (!writeFileAnew(path, 0666, write))
        throw IImageError{errno == ENOSPC || errno == EDQUOT ? LibraryMessage::imageFileNotWritten
                                                             : LibraryMessage::imageFileNotCreated};
}
