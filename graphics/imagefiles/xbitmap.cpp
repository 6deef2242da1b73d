// X bitmaps: pictures as sources of C programs.
#include "imagefile.h"
#include "librarymessages.h"
#include "runtel.hpp"
#include <string>

// The number behind a word, as in "#define name_width 16".
static long numberBehind(const std::string& text, const char* word, unsigned long noWord,
                         unsigned long noNumber)
{
    // The search takes the first place in the whole text where the word stands, so the two sizes
    // may come in either order.
    const std::size_t place = text.find(word);
    if (place == std::string::npos)
        throw IImageError{noWord};
    // Steps over the word itself: for "name_width 16" the conversion starts at " 16". Base 0 lets
    // the number be decimal, octal or hexadecimal.
    const char* start = text.c_str() + place + std::char_traits<char>::length(word);
    char* end;
    const long number = runtel::strtol(start, &end, 0);
    if (end == start)
        throw IImageError{noNumber};
    return number;
}

IImage readXBitmap(IByteView file)
{
    const std::string text(file.begin(), file.end());
    if (text.find("#define") == std::string::npos)
        throw IImageError{LibraryMessage::notXBitmap};
    const long width = numberBehind(text, "_width", LibraryMessage::xBitmapWithoutWidth,
                                    LibraryMessage::xBitmapWidth);
    const long height = numberBehind(text, "_height", LibraryMessage::xBitmapWithoutHeight,
                                     LibraryMessage::xBitmapHeight);
    const std::size_t start = text.find('{');
    // Without a brace, the text decides the message: if "_bits" occurs, the array was begun and
    // only its brace is missing; else there are no pixels at all.
    if (start == std::string::npos)
        throw IImageError{text.find("_bits") == std::string::npos
                              ? LibraryMessage::xBitmapWithoutPixels
                              : LibraryMessage::xBitmapBrace};

    IImage image(width, height, 1);
    image.palette = {0xFFFFFF, 0x000000};
    const char* place = text.c_str() + start + 1;
    // The rows in the file run from the top down, so y counts down to 0. Every row begins with a
    // new byte: at a width of 10 a row takes two bytes, and the upper six bits of the second are
    // ignored.
    for (long y = height - 1; y >= 0; --y)
        for (long x = 0; x < width; x += 8) {
            char* end;
            const long byte = runtel::strtol(place, &end, 0);
            if (end == place)
                throw IImageError{text.find('}') == std::string::npos
                                      ? LibraryMessage::xBitmapNumber
                                      : LibraryMessage::xBitmapTooFewNumbers};
            // The conversion skips blanks and line breaks before a number, but not a comma, so the
            // one right behind the number is stepped over here.
            place = end + (*end == ',');
            // The lowest bit is the leftmost pel: 0x05 makes the pels at x and x + 2 black.
            for (long bit = 0; bit < 8 && x + bit < width; ++bit)
                image.setPel(x + bit, y, byte >> bit & 1);
        }
    return image;
}

void writeXBitmap(const IImage& image, IByteWriter& file)
{
    const auto writeSize = [&](const char* name, long size) {
        file.text("#define image_").text(name).text(" ").text(std::to_string(size)).text("\n");
    };
    writeSize("width", image.width());
    writeSize("height", image.height());
    file.text("static unsigned char image_bits[] = {");
    // The separator goes before each number, not behind it, so no comma follows the last one.
    const char* separator = "\n    ";
    for (long y = image.height() - 1; y >= 0; --y) {
        for (long x = 0; x < image.width(); x += 8) {
            unsigned byte = 0;
            // Dark pels become set bits, and bits beyond the width stay 0: ten dark pels give
            // 0xff, 0x03.
            for (long bit = 0; bit < 8 && x + bit < image.width(); ++bit)
                byte |= !image.isLightAt(x + bit, y) << bit;
            char number[8];
            runtel::sprintf(number, "0x%02x", byte);
            file.text(separator).text(number);
            separator = ", ";
        }
        separator = ",\n    ";
    }
    file.text("};\n");
}
