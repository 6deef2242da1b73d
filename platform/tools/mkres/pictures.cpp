/*
 * Compiles ICON, POINTER and BITMAP entries, which differ in their hot spots and in how they treat
 * transparency. compilePictures decodes the named files in turn, writes size, hot spot, bits and
 * pels for each, and puts their number in front. Bitmaps have their pels blended with white by
 * onPaper, while icons and pointers keep their alpha.
 */
#include "pictures.h"
#include "compile.h"
#include "platform/graphics/pictures/resourcepicture.h"
#include "writer.h"

static uint32_t onPaper(uint32_t pel)
{
    constexpr uint32_t white = 0xFFFFFFFF;
    const uint32_t alpha = pel >> 24;
    if (alpha == 0)
        return BARE_PAPER;
    uint32_t color = 0xFF000000;
    // The 127 rounds the division. Black at alpha 128 gives (255 * 127 + 127) / 255 = 127, so
    // 0x80000000 becomes 0xFF7F7F7F.
    for (int shift = 0; shift < 24; shift += 8)
        color |= ((pel >> shift & 0xFF) * alpha + 255 * (255 - alpha) + 127) / 255 << shift;
    // A blended color that equals BARE_PAPER would pass for a clear pel.
    return color == BARE_PAPER ? white : color;
}

enum class Kind { icon, pointer, bitmap };

// One file for each size.
static std::string compilePictures(Script& script, Kind kind)
{
    Writer pictures;
    int count = 0;
    // Asking for a file while count is 0 makes an entry without one a syntax error.
    for (; script.isText() || !count; ++count) {
        const Place place = script.place();
        const DecodedPicture picture = decodePicture(readNamedFile(script));
        // readNamedFile has told of a file it couldn't read, so no second error follows.
        if (picture.pels.empty() && !script.hasErrors())
            script.error(place, "this is no PNG or BMP file that can be read");

        // Rows count from the bottom, so the default is the top left corner: 0, 31 for a height of
        // 32.
        int64_t hotSpotX = 0, hotSpotY = int64_t{picture.height} - 1;
        if (kind == Kind::pointer && script.take("HOTSPOT")) {
            hotSpotX = script.number(0, picture.width);
            script.expect(",");
            hotSpotY = script.number(0, picture.height);
        }
        if (kind != Kind::pointer)
            hotSpotX = hotSpotY = NO_HOTSPOT;

        for (const int64_t value : {int64_t{picture.width}, int64_t{picture.height}, hotSpotX,
                                    hotSpotY, int64_t{picture.bits}})
            pictures.put32(value);
        for (const uint32_t pel : picture.pels)
            pictures.put32(kind == Kind::bitmap ? onPaper(pel) : pel);
    }
    Writer data;
    data.put32(count);
    data.putBytes(pictures.bytes());
    return data.bytes();
}

std::string compileIcon(Script& script) { return compilePictures(script, Kind::icon); }
std::string compilePointer(Script& script) { return compilePictures(script, Kind::pointer); }
std::string compileBitmap(Script& script) { return compilePictures(script, Kind::bitmap); }
