/*
 * Converts clipboard data between what a program holds, a block of shared memory or a bitmap
 * handle, and the strings of bytes that pass between programs under travel names. On the way out
 * travelNames lists the names for a format, and packed makes the bytes for one of them. On the way
 * in formatsOf turns a name into formats, and unpacked builds new data that freeClipboardData can
 * release. Both ways read one table of known names; a format outside it travels under the name of
 * its system atom, as plain bytes.
 */
#include "platform/services/clipboardformats.h"
#include "platform/graphics/errors.h"
#include "platform/graphics/pictures/bitmap.h"
#include "platform/graphics/pictures/bmpfile.h"
#include "platform/kernel/characters.h"
#include "platform/kernel/memory.h"
#include "platform/services/clipboard.h"
#include <algorithm>
#include <png.h>
#include <string.h>

using graphics::Picture;

namespace {
struct KnownName
{
    uint32_t format;
    const char* name;
};
}

// What old programs ask for. In a text, each byte is one of the first 256 characters.
static constexpr char westernText[] = "STRING", bmpFile[] = "image/bmp";

// Searched in both directions, so an entry here adds a name to what is offered and to what is
// understood. The names of one format are offered in the order in which they stand.
static constexpr KnownName knownNames[] = {
    {CLIPBOARD_TEXT, "UTF8_STRING"}, {CLIPBOARD_TEXT, "text/plain;charset=utf-8"},
    {CLIPBOARD_TEXT, "text/plain"},  {CLIPBOARD_TEXT, westernText},
    {CLIPBOARD_BITMAP, "image/png"}, {CLIPBOARD_BITMAP, bmpFile},
};
// Other names for the same, and questions about the clipboard itself.
static constexpr const char* meaninglessNames[] = {
    "TARGETS", "MULTIPLE", "TIMESTAMP", "SAVE_TARGETS", "DELETE", "TEXT", "COMPOUND_TEXT", "INCR",
};

static std::string atomName(uint32_t atom)
{
    char name[256];
    const uint32_t length = WinQueryAtomName(WinQuerySystemAtomTable(), atom, name, sizeof name);
    return {name, length};
}

std::vector<std::string> travelNames(uint32_t format, uint32_t form)
{
    std::vector<std::string> names;
    for (const KnownName& known : knownNames)
        if (known.format == format)
            names.emplace_back(known.name);
    // Only memory can go out under an atom's name, because its bytes can be copied. A handle of an
    // unknown format gets an empty list.
    if (names.empty() && form == CLIPBOARD_MEMORY)
        names.push_back(atomName(format));
    return names;
}

std::vector<uint32_t> formatsOf(const std::string& travelName)
{
    if (travelName.empty() || std::ranges::count(meaninglessNames, travelName))
        return {};
    std::vector<uint32_t> formats;
    for (const KnownName& known : knownNames)
        if (travelName == known.name)
            formats.push_back(known.format);
    const uint32_t table = WinQuerySystemAtomTable();
    // A known name is looked up but not added: "image/png" gives CLIPBOARD_BITMAP, and its atom as
    // well only if that exists already. A name that is new in both respects gets an atom here, so
    // that its bytes have a format at all.
    uint32_t atom = WinFindAtom(table, travelName.c_str());
    if (!atom && formats.empty())
        atom = WinAddAtom(table, travelName.c_str());
    if (atom)
        formats.push_back(atom);
    return formats;
}

// ---- Bitmaps as PNG and BMP

static std::string asBmp(const Picture& picture)
{
    // The two letters and the 13 numbers of four bytes below: 2 + 52 = 54.
    constexpr uint32_t start = 54;
    // Each row is filled up to a multiple of four bytes. A width of 5 needs 15 bytes, so rowSize
    // is 18 / 4 * 4 = 16 and one zero follows the pels.
    const auto width = static_cast<uint32_t>(picture.width),
               height = static_cast<uint32_t>(picture.height), rowSize = (3 * width + 3) / 4 * 4,
               size = rowSize * height;
    // The seventh number holds two fields of 16 bits: one plane in the low half, 24 bits per pel
    // in the high half.
    const uint32_t header[] = {start + size, 0, start, 40, width, height, 1 | 24 << 16, 0,
                               size,         0, 0,     0,  0};
    std::string file = "BM";
    file.reserve(start + size);
    file.append(reinterpret_cast<const char*>(header), sizeof header);
    // A BMP with a positive height begins with its lowest row, and so does the picture, so the
    // rows keep their order.
    for (int32_t y = 0; y < picture.height; ++y) {
        for (uint32_t x = 0; x < width; ++x)
            file.append(reinterpret_cast<const char*>(picture.row(y) + x), 3);
        file.append(rowSize - 3 * width, '\0');
    }
    return file;
}

static BitmapHandle fromBmp(const std::string& file)
{
    const DecodedPicture decoded = decodeBmp(file);
    std::shared_ptr<Picture> picture = Picture::make(decoded.width, decoded.height, 24);
    // Compared before the loop, which reads width times height pels: a file that yielded another
    // number of them is refused.
    if (!picture || decoded.pels.size() != picture->pelCount())
        return 0;
    for (int32_t y = 0; y < picture->height; ++y)
        for (int32_t x = 0; x < picture->width; ++x)
            picture->row(y)[x] = decoded.pels[size_t(y) * decoded.width + x] & 0xFFFFFF;
    return graphics::addBitmap(std::move(picture));
}

// Whoever pastes waits for it: the least compression takes a tenth of the time, and the file is
// hardly larger.
static std::optional<std::string> asPng(const Picture& picture)
{
    std::string file;
    png_structp writer = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(writer);
    // libpng reports an error by jumping back to this setjmp, which then cleans up and returns
    // nothing. Without a writer there is no info either, so the first test keeps png_jmpbuf from a
    // null writer.
    if (!info || setjmp(png_jmpbuf(writer))) {
        png_destroy_write_struct(&writer, &info);
        return {};
    }
    const auto append = [](png_structp self, png_bytep bytes, size_t size) {
        static_cast<std::string*>(png_get_io_ptr(self))
            ->append(reinterpret_cast<const char*>(bytes), size);
    };
    png_set_write_fn(writer, &file, append, nullptr);
    png_set_IHDR(writer, info, static_cast<uint32_t>(picture.width),
                 static_cast<uint32_t>(picture.height), 8, PNG_COLOR_TYPE_RGB, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_set_compression_level(writer, 1);
    // Stores each row as its difference from the row before, which costs little time and suits
    // areas that repeat downwards.
    png_set_filter(writer, PNG_FILTER_TYPE_BASE, PNG_FILTER_UP);
    png_write_info(writer, info);
    // The pels lie in memory as blue, green, red and a spare byte. These two calls swap the colors
    // and drop the fourth byte, so that the file gets the RGB its header announces. They have to
    // follow png_write_info, which sets up the row layout that they change.
    png_set_bgr(writer);
    png_set_filler(writer, 0, PNG_FILLER_AFTER);
    // PNG begins with the top row, which is the last one here: a height of 2 writes row 1, then
    // row 0.
    for (int32_t y = picture.height; y-- > 0;)
        png_write_row(writer, reinterpret_cast<const uint8_t*>(picture.row(y)));
    png_write_end(writer, info);
    png_destroy_write_struct(&writer, &info);
    return file;
}

static BitmapHandle fromPng(const std::string& file)
{
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size()))
        return 0;
    std::shared_ptr<Picture> picture;
    // Only the header has been read so far. Its dimensions are checked against the size of the
    // file before memory is taken for them, and the product is formed in 64 bits so that it can't
    // wrap.
    if (graphics::canHold(file.size(), uint64_t{image.width} * image.height))
        picture = Picture::make(image.width, image.height, 24);
    if (!picture) {
        // png_image_finish_read frees the reader's state itself, even when it fails. Leaving
        // before that call has to do it here.
        png_image_free(&image);
        return 0;
    }
    image.format = PNG_FORMAT_BGR;
    const png_color white{0xFF, 0xFF, 0xFF}; // behind what shines through
    std::vector<uint8_t> colors(PNG_IMAGE_SIZE(image));
    if (!png_image_finish_read(&image, &white, colors.data(), 0, nullptr))
        return 0;
    // Three bytes become one pel with red on top: 0x10, 0x20, 0x30 give 0x302010.
    for (size_t i = 0; i < picture->pelCount(); ++i)
        picture->pels[i] = colors[3 * i + 2] << 16 | colors[3 * i + 1] << 8 | colors[3 * i];
    return graphics::addBitmap(std::move(picture));
}

// ---- Texts

static std::string inWestern(std::string_view text)
{
    std::string bytes;
    while (!text.empty()) {
        const char32_t character = takeCharacter(text);
        // U+00E9 becomes the byte 0xE9, while U+20AC has no byte and becomes a question mark.
        bytes += character < 0x100 ? static_cast<char>(character) : '?';
    }
    return bytes;
}

static std::string fromWestern(const std::string& bytes)
{
    std::string text;
    // Without the cast a byte from 0x80 up would be negative where char is signed, and would name
    // the wrong character.
    for (const char byte : bytes)
        text += textOfCharacter(static_cast<unsigned char>(byte));
    return text;
}

// Edit controls end their lines with two characters, other programs with one.
static std::string withPlainLineEnds(const char* text)
{
    std::string plain;
    // Drops a carriage return only before a line feed: "a\r\nb" becomes "a\nb", and a single one
    // stays. Looking one ahead reaches the closing zero at most.
    for (; *text; ++text)
        if (text[0] != '\r' || text[1] != '\n')
            plain += *text;
    return plain;
}

// ---- All formats

void* sharedCopy(const std::string& bytes)
{
    void* memory;
    // The extra byte takes the string's closing zero, so even empty data asks for a block of one
    // byte.
    if (DosAllocSharedMem(&memory, nullptr, bytes.size() + 1,
                          MEMORY_GIVEABLE | MEMORY_COMMIT | MEMORY_WRITE) != NO_ERROR)
        return fail<void*>(WINERR_NO_MEMORY, nullptr);
    memcpy(memory, bytes.c_str(), bytes.size() + 1);
    return memory;
}

// Without the zero that stands behind all data, and that which some programs add to their texts.
static std::string packedMemory(const std::string& travelName, const char* bytes)
{
    size_t size = sizeOfSharedMem(bytes);
    // Takes off two zeros at most, and one for names outside "text/". The bytes h, i, 0, 0 leave
    // "hi" as text/html, but keep one zero under another name. Zeros further inside stay.
    for (int zeros = travelName.starts_with("text/") ? 2 : 1; zeros && size && !bytes[size - 1];
         --zeros)
        --size;
    return {bytes, size};
}

std::optional<std::string> packed(uint32_t format, const std::string& travelName, MessageWord data)
{
    if (format == CLIPBOARD_BITMAP) {
        const auto picture =
            graphics::inOwnColors(graphics::pictureOf(static_cast<BitmapHandle>(data)));
        if (!picture)
            return {};
        return travelName == bmpFile ? asBmp(*picture) : asPng(*picture);
    }
    const auto* bytes = reinterpret_cast<const char*>(data);
    if (format != CLIPBOARD_TEXT)
        return packedMemory(travelName, bytes);
    // A text ends at its first zero, whatever the size of its block; other memory goes by its
    // size.
    const std::string text = withPlainLineEnds(bytes);
    return travelName == westernText ? inWestern(text) : inUtf8(text);
}

// The caller owns the result. The name decides how the bytes are read: a bitmap is taken for PNG
// unless it is named as BMP, and a text is converted to the code page of the process unless it
// came as STRING.
MessageWord unpacked(uint32_t format, const std::string& travelName, const std::string& data)
{
    if (format == CLIPBOARD_BITMAP)
        return travelName == bmpFile ? fromBmp(data) : fromPng(data);
    if (format != CLIPBOARD_TEXT)
        return reinterpret_cast<MessageWord>(sharedCopy(data));
    return reinterpret_cast<MessageWord>(
        sharedCopy(travelName == westernText ? fromWestern(data) : inProcessCodePage(data)));
}

// The form is looked at first, so memory is freed as memory whatever its format. A promise, 0, and
// handles of other formats are left alone.
void freeClipboardData(uint32_t format, uint32_t form, MessageWord data)
{
    if (data && form == CLIPBOARD_MEMORY)
        DosFreeMem(reinterpret_cast<void*>(data));
    else if (data && format == CLIPBOARD_BITMAP)
        GpiDeleteBitmap(static_cast<BitmapHandle>(data));
}
