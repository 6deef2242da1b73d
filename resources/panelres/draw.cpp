// Draws the pictures of the user-interface library and writes the resource file that names them:
//
//   draw FOLDER
//
// Where the bitmaps of buttons are empty they have the colour that lets the button show. They and
// the pointers come in several sizes, the usual one first.
#include "pictures.h"
#include "platform/graphics/pictures/vectorart.h"
#include <fstream>
#include <png.h>
#include <string>

using graphics::Layer;

namespace {

// Values are 0xAARRGGBB, and the ones listed are opaque. In the layers below, 0 stands for no fill
// or no edge.
enum Color : uint32_t {
    INK = 0xFF1D2229,
    FADED = 0xFF9AA2AE,
    LINE = 0xFF5F6B7A,
    FACE = 0xFFE9EBEE,
    PAPER = 0xFFFFFFFF,
    ACCENT = 0xFF2867B2,
    RED = 0xFFC9372C,
    // No layer of a bitmap may use this colour, or that part of the picture would vanish together
    // with the ground.
    SEE_THROUGH = 0xFFFF00FF,
};

// For buttons, on a field of 20 by 17.

constexpr Layer nothing = {"", 0, 0};

constexpr Layer rewinding[] = {
    {"M 10 3.5 L 10 13.5 L 4 8.5 Z M 16 3.5 L 16 13.5 L 10 8.5 Z", INK, 0}};
constexpr Layer winding[] = {{"M 4 3.5 L 10 8.5 L 4 13.5 Z M 10 3.5 L 16 8.5 L 10 13.5 Z", INK, 0}};
constexpr Layer pausing[] = {{"R 6 4 3 9 0.5", INK, 0}, {"R 11 4 3 9 0.5", INK, 0}};
constexpr Layer stopping[] = {{"R 6 4 9 9 0.5", INK, 0}};
constexpr Layer stepForward[] = {{"M 5 3.5 L 11.5 8.5 L 5 13.5 Z", INK, 0},
                                 {"R 13 3.5 2 10 0.5", INK, 0}};
constexpr Layer stepBackward[] = {{"M 15 3.5 L 15 13.5 L 8.5 8.5 Z", INK, 0},
                                  {"R 5 3.5 2 10 0.5", INK, 0}};
constexpr Layer nextTrack[] = {{"M 3 4 L 8.5 8.5 L 3 13 Z M 8.5 4 L 14 8.5 L 8.5 13 Z", INK, 0},
                               {"R 15 4 2 9 0.5", INK, 0}};
constexpr Layer previousTrack[] = {
    {"M 17 4 L 17 13 L 11.5 8.5 Z M 11.5 4 L 11.5 13 L 6 8.5 Z", INK, 0},
    {"R 3 4 2 9 0.5", INK, 0}};
constexpr Layer recording[] = {{"O 10 8.5 4.8", RED, 0}};
constexpr Layer ejecting[] = {{"M 10 3.5 L 15.5 9.5 L 4.5 9.5 Z", INK, 0},
                              {"R 4.5 11 11 2 0.5", INK, 0}};

// It glows, since a button that is down has a bar below.
constexpr char play[] = "M 6.5 3.5 L 14.5 8.5 L 6.5 13.5 Z";
// The first frame has the colour of most other buttons. The next four go from ACCENT to the
// lightest tone and one step back, so repeating those four gives a pulse without a jump.
constexpr Layer playing[][1] = {
    {{play, INK, 0}},        {{play, ACCENT, 0}},     {{play, 0xFF4A84C6, 0}},
    {{play, 0xFF6FA0D8, 0}}, {{play, 0xFF4A84C6, 0}},
};

#define SPEAKER "M 2.5 6.5 L 5 6.5 L 9 3 L 9 14 L 5 10.5 L 2.5 10.5 Z"
constexpr Layer speaker = {SPEAKER, INK, 0};
constexpr Layer louder[] = {speaker, {"M 14.5 5.5 L 14.5 11.5 M 11.5 8.5 L 17.5 8.5", 0, INK, 1.6}};
constexpr Layer softer[] = {speaker, {"M 11.5 8.5 L 17.5 8.5", 0, INK, 1.6}};
constexpr Layer silent[] = {speaker, {"M 12 6 L 17 11 M 17 6 L 12 11", 0, RED, 1.6}};
#define NEAR "M 11.2 6.5 C 12.5 7.5 12.5 9.5 11.2 10.5"
// MIDDLE and FAR begin with a space because these strings are joined into one path, and the space
// keeps the last number of one arc apart from the M of the next.
#define MIDDLE " M 13.2 4.8 C 15.6 6.8 15.6 10.2 13.2 12.2"
#define FAR " M 15.2 3.2 C 18.7 6 18.7 11 15.2 13.8"
constexpr Layer sounding[][2] = {
    {speaker, nothing},
    {speaker, {NEAR, 0, ACCENT, 1.4}},
    {speaker, {NEAR MIDDLE, 0, ACCENT, 1.4}},
    {speaker, {NEAR MIDDLE FAR, 0, ACCENT, 1.4}},
};

// The two white wedges lie opposite each other about the middle of the field, at 10, 8.5, so the
// disc looks the same after half a turn. That is why six frames, 30 degrees apart, are enough.
constexpr Layer disc[] = {
    {"O 10 8.5 6.8", 0xFFD3D9E1, LINE, 1},
    {"M 10 8.5 L 8.2 2.2 L 11.8 2.2 Z M 10 8.5 L 8.2 14.8 L 11.8 14.8 Z", PAPER, 0},
    {"O 10 8.5 2.2", FACE, LINE, 1},
};

// Stands for a picture that a button does not have.
constexpr Layer plain[] = {{"R 4.5 2.5 11 12 2", PAPER, LINE, 1},
                           {"O 7.5 8.5 0.9", ACCENT, 0},
                           {"O 10 8.5 0.9", ACCENT, 0},
                           {"O 12.5 8.5 0.9", ACCENT, 0}};

// For the title bars of floating tool bars, on a field of 13 by 13.
constexpr Layer pin[] = {
    {"M 4.5 1.5 L 8.5 1.5 L 8 6 L 10 8 L 3 8 L 5 6 Z", ACCENT, ACCENT, 0.8},
    {"M 6.5 8 L 6.5 11.8", 0, INK, 1.2},
};
constexpr Layer loosePin[] = {
    {"M 4.5 1.5 L 8.5 1.5 L 8 6 L 10 8 L 3 8 L 5 6 Z", PAPER, LINE, 1},
    {"M 6.5 8 L 6.5 11.8", 0, LINE, 1.2},
};
constexpr Layer unfold[] = {{"M 3 5 L 6.5 8.5 L 10 5", 0, INK, 1.6}};
constexpr Layer fold[] = {{"M 3 8 L 6.5 4.5 L 10 8", 0, INK, 1.6}};
// 19 by 19.
constexpr Layer menu[] = {{"M 5 6.5 L 14 6.5 M 5 9.5 L 14 9.5 M 5 12.5 L 14 12.5", 0, INK, 1}};

struct Bitmap
{
    unsigned long id;
    std::span<const Layer> layers;
    const char* text = nullptr; // of a tool-bar button with this id
    double turned = 0;          // in quarter turns
    PelSize size = {20, 17};
};

constexpr PelSize SMALL = {13, 13};

// Frames follow their first id without a gap, and the next picture begins right after: the disc
// takes 0x711D to 0x7122 and the sound starts at 0x7123, so one more frame of the disc would
// clash. The sound rises and falls through its four pictures as 0, 1, 2, 3, 2, 1. The turns are
// divided by 3.0, since 1 / 3 in whole numbers would be 0.
constexpr Bitmap bitmaps[] = {
    {LibraryPicture::plain, plain},
    {LibraryPicture::pinned, pin, nullptr, 0, SMALL},
    {LibraryPicture::loose, loosePin, nullptr, 1, SMALL},
    {LibraryPicture::unfold, unfold, nullptr, 0, SMALL},
    {LibraryPicture::fold, fold, nullptr, 0, SMALL},
    {LibraryPicture::systemMenu, menu, nullptr, 0, {19, 19}},
    {LibraryPicture::fastForward, winding, "Fast forward"},
    {LibraryPicture::rewind, rewinding, "Rewind"},
    {LibraryPicture::record, recording, "Record"},
    {LibraryPicture::pause, pausing, "Pause"},
    {LibraryPicture::softer, softer, "Softer"},
    {LibraryPicture::louder, louder, "Louder"},
    {LibraryPicture::stop, stopping, "Stop"},
    {LibraryPicture::stepForward, stepForward, "Step forward"},
    {LibraryPicture::stepBackward, stepBackward, "Step back"},
    {LibraryPicture::mute, silent, "Mute"},
    {LibraryPicture::disc, disc, "Disc", 0 / 3.0},
    {LibraryPicture::disc + 1, disc, nullptr, 1 / 3.0},
    {LibraryPicture::disc + 2, disc, nullptr, 2 / 3.0},
    {LibraryPicture::disc + 3, disc, nullptr, 3 / 3.0},
    {LibraryPicture::disc + 4, disc, nullptr, 4 / 3.0},
    {LibraryPicture::disc + 5, disc, nullptr, 5 / 3.0},
    {LibraryPicture::sound, sounding[0], "Sound"},
    {LibraryPicture::sound + 1, sounding[1]},
    {LibraryPicture::sound + 2, sounding[2]},
    {LibraryPicture::sound + 3, sounding[3]},
    {LibraryPicture::sound + 4, sounding[2]},
    {LibraryPicture::sound + 5, sounding[1]},
    {LibraryPicture::play, playing[0], "Play"},
    {LibraryPicture::play + 1, playing[1]},
    {LibraryPicture::play + 2, playing[2]},
    {LibraryPicture::play + 3, playing[3]},
    {LibraryPicture::play + 4, playing[4]},
    {LibraryPicture::eject, ejecting, "Eject"},
    {LibraryPicture::previousTrack, previousTrack, "Previous"},
    {LibraryPicture::nextTrack, nextTrack, "Next"},
};

// Pointers, on a field of 32 by 32: the arrow, and what would happen on release.

constexpr char arrowPath[] =
    "M 1.5 1.5 L 1.5 14.5 L 4.6 11.8 L 6.6 16.4 L 8.8 15.4 L 6.8 10.9 L 11 10.9 Z";
// The same path twice: first with a white edge 2.4 wide, of which 1.2 stands out round the shape,
// then in ink on top. The rim keeps the arrow visible on dark ground.
constexpr Layer arrow[] = {{arrowPath, PAPER, PAPER, 2.4}, {arrowPath, INK, 0}};
constexpr Layer window = {"R 11.5 13.5 19 17 1.5", PAPER, LINE, 1};
constexpr Layer sheet[] = {
    {"M 13.5 11.5 L 22.5 11.5 L 27.5 16.5 L 27.5 30.5 L 13.5 30.5 Z", PAPER, LINE, 1},
    {"M 22.5 11.5 L 22.5 16.5 L 27.5 16.5", 0xFFE4E8ED, LINE, 1},
    {"M 16.5 20.5 L 24.5 20.5 M 16.5 23.5 L 24.5 23.5 M 16.5 26.5 L 21.5 26.5", 0, FADED, 1}};

// The new tool bar alone at its side of the window, and behind one that is there already.
#define OUTER_TOP "R 13 15 16 4 0.5"
// Bars are 4 thick with a gap of 1: the outer one at the top covers 15 to 19, this one 20 to 24,
// and the outer one at the bottom begins at 25. So the same place serves as the inner one for both
// sides.
#define INNER_TOP "R 13 20 16 4 0.5"
#define OUTER_BOTTOM "R 13 25 16 4 0.5"
#define INNER_BOTTOM "R 13 20 16 4 0.5"
#define OUTER_LEFT "R 13 15 4 14 0.5"
#define INNER_LEFT "R 18 15 4 14 0.5"
#define OUTER_RIGHT "R 25 15 4 14 0.5"
#define INNER_RIGHT "R 20 15 4 14 0.5"
constexpr Layer besideTop[] = {window, {OUTER_TOP, FADED, 0}, {INNER_TOP, ACCENT, 0}};
constexpr Layer besideBottom[] = {window, {OUTER_BOTTOM, FADED, 0}, {INNER_BOTTOM, ACCENT, 0}};
constexpr Layer besideLeft[] = {window, {OUTER_LEFT, FADED, 0}, {INNER_LEFT, ACCENT, 0}};
constexpr Layer besideRight[] = {window, {OUTER_RIGHT, FADED, 0}, {INNER_RIGHT, ACCENT, 0}};
constexpr Layer atTop[] = {window, {OUTER_TOP, ACCENT, 0}};
constexpr Layer atBottom[] = {window, {OUTER_BOTTOM, ACCENT, 0}};
constexpr Layer atLeft[] = {window, {OUTER_LEFT, ACCENT, 0}};
constexpr Layer atRight[] = {window, {OUTER_RIGHT, ACCENT, 0}};

struct Pointer
{
    unsigned long id;
    std::span<const Layer> layers;
};

// Within each four the order must stay top, bottom, left, right, because programs add 0 to 3 to
// the first id.
constexpr Pointer pointers[] = {
    {LibraryPointer::besideToolBar, besideTop},
    {LibraryPointer::besideToolBar + 1, besideBottom},
    {LibraryPointer::besideToolBar + 2, besideLeft},
    {LibraryPointer::besideToolBar + 3, besideRight},
    {LibraryPointer::atSide, atTop},
    {LibraryPointer::atSide + 1, atBottom},
    {LibraryPointer::atSide + 2, atLeft},
    {LibraryPointer::atSide + 3, atRight},
    {LibraryPointer::dragged, sheet},
};

// Colours in files are not multiplied by their alpha.
uint32_t plainPel(uint32_t pel)
{
    // Divides each channel by alpha, rounding to the nearest. For 0x80400000 alpha is 128 and red
    // 64, so (64 * 255 + 64) / 128 = 128 and the result is 0x80800000. Opaque colours come out
    // unchanged. With alpha 0 the loop is left out, which avoids a division by zero. A channel
    // must not be above alpha, or its result could spill into the next one.
    const uint32_t alpha = pel >> 24;
    uint32_t result = alpha << 24;
    for (int shift = 0; alpha && shift < 24; shift += 8)
        result |= ((pel >> shift & 0xFF) * 255 + alpha / 2) / alpha << shift;
    return result;
}

// Converts the pels in place, so an artwork is to be written once only; a second call would divide
// half-transparent colours again.
bool write(graphics::Artwork& artwork, const std::string& file)
{
    for (uint32_t& pel : artwork.pels)
        pel = plainPel(pel);
    // The format names the bytes in memory order, which for 0xAARRGGBB on a little-endian machine
    // is blue, green, red, alpha. Members not named here become zero, as libpng needs for a new
    // image.
    png_image image{.version = PNG_IMAGE_VERSION,
                    .width = static_cast<png_uint_32>(artwork.size.cx),
                    .height = static_cast<png_uint_32>(artwork.size.cy),
                    .format = PNG_FORMAT_BGRA};
    return png_image_write_to_file(&image, file.c_str(), false, artwork.pels.data(), 0, nullptr);
}

// Draws the layers twice: alone, to learn which pels they touch, and on the colour of a button.
// Pels they leave untouched become SEE_THROUGH. Edges that cover a pel in part are blended with
// FACE, since blending them with SEE_THROUGH would leave a coloured fringe.
bool draw(const Bitmap& bitmap, double scale, const std::string& file)
{
    // Starts outside the field so that its own edge does not show. It is scaled like the picture,
    // so 99 covers every size in the table.
    constexpr Layer ground[] = {{"R -1 -1 99 99 0", FACE, 0}};
    // Parts of a pel are dropped: a height of 17 at 1.75 is 29.75 and gives 29. The layers still
    // use the exact scale.
    const auto scaled = [=](int32_t usual) { return static_cast<int32_t>(usual * scale); };
    graphics::Artwork lines{.size = {scaled(bitmap.size.cx), scaled(bitmap.size.cy)}};
    graphics::Artwork artwork = lines;
    graphics::drawLayers(lines, bitmap.layers, scale, bitmap.turned);
    graphics::drawLayers(artwork, ground, scale);
    graphics::drawLayers(artwork, bitmap.layers, scale, bitmap.turned);
    for (size_t pel = 0; pel < lines.pels.size(); ++pel)
        if (!lines.pels[pel])
            artwork.pels[pel] = SEE_THROUGH;
    return write(artwork, file);
}

// A pointer keeps the alpha of its edges, so it needs neither ground nor key colour. The arrow
// comes last to lie over the picture.
bool draw(const Pointer& pointer, int scale, const std::string& file)
{
    graphics::Artwork artwork{.size = {32 * scale, 32 * scale}};
    graphics::drawLayers(artwork, pointer.layers, scale);
    graphics::drawLayers(artwork, arrow, scale);
    return write(artwork, file);
}

}

int main(int, char** arguments)
{
    const std::string folder = arguments[1] + std::string("/");
    std::ofstream resources(folder + "panelres.resdef");
    bool isDone = true;
    for (const Bitmap& bitmap : bitmaps) {
        resources << "BITMAP " << bitmap.id;
        for (const int percent : {100, 125, 150, 175, 200}) {
            const std::string file =
                std::to_string(bitmap.id) + "x" + std::to_string(percent) + ".png";
            // With &= the remaining pictures are still drawn after a failure, and the exit code
            // tells of it at the end.
            isDone &= draw(bitmap, percent / 100.0, folder + file);
            resources << " \"" << file << "\"";
        }
        resources << '\n';
        if (bitmap.text)
            resources << "STRINGS { " << bitmap.id << " \"" << bitmap.text << "\" }\n";
    }
    for (const Pointer& pointer : pointers) {
        resources << "POINTER " << pointer.id;
        for (const int scale : {1, 2}) {
            const std::string file =
                std::to_string(pointer.id) + "x" + std::to_string(scale) + ".png";
            isDone &= draw(pointer, scale, folder + file);
            // The hot spot grows with the scale to stay at the tip of the arrow, which is near the
            // top left. Its height counts from the bottom, so scale 2 gives 2, 62 in a field of
            // 64.
            resources << " \"" << file << "\" HOTSPOT " << scale << ", " << 31 * scale;
        }
        resources << '\n';
    }
    // Writes out what is still in the buffer, so that a failure shows in the stream before it is
    // tested.
    resources.flush();
    return isDone && resources ? 0 : 1;
}
