// The pointers and icons that the system brings along, on a field of 32 by 32.
#include "platform/graphics/look.h"
#include "platform/graphics/pictures/vectorart.h"
#include "platform/graphics/pointers.h"

namespace graphics {
namespace {

// Finished colours with full alpha, which go into the layers without any lookup.
enum Color : uint32_t {
    INK = 0xFF1D2229,
    PAPER = 0xFFFFFFFF,
    SHADE = 0xFFE4E8ED,
    EDGE = 0xFF5F6B7A,
    BLUE = 0xFF2867B2,
    RED = 0xFFC9372C,
    DARK_RED = 0xFF9B2318,
    AMBER = 0xFFF2B01E,
    DARK_AMBER = 0xFF9A6A00,
    DARK_BLUE = 0xFF1A4A85,
    MANILA = 0xFFF3CF7A,
    DARK_MANILA = 0xFFA77F2B,
};

constexpr char arrowPath[] =
    "M 5 3 L 5 21.5 L 9.5 17.4 L 12.4 24.2 L 15.4 22.9 L 12.5 16.2 L 18.5 16.2 Z";
// The same path twice: the wide stroke below reaches 1.5 units beyond the outline, half its width,
// and stays visible as a light rim around the dark shape, so that it shows on dark ground too.
constexpr Layer arrow[] = {{arrowPath, PAPER, PAPER, 3}, {arrowPath, INK, 0}};

constexpr char beamPath[] = "M 12.5 6.5 L 15.5 6.5 M 17.5 6.5 L 20.5 6.5 M 16.5 7.5 L 16.5 24.5 "
                            "M 12.5 25.5 L 15.5 25.5 M 17.5 25.5 L 20.5 25.5";
// Open lines are only stroked, so the rim is (3.6 - 1.4) / 2 = 1.1 units on each side.
constexpr Layer beam[] = {{beamPath, 0, PAPER, 3.6}, {beamPath, 0, INK, 1.4}};

// The first ring reaches to radius 11, the second covers 8 to 10, which leaves a rim of one unit.
constexpr Layer clock[] = {{"O 16 16 9", PAPER, PAPER, 4},
                           {"O 16 16 9", PAPER, INK, 2},
                           {"M 16 10.5 L 16 16 L 19.5 18", 0, BLUE, 2}};

constexpr char twoWayPath[] =
    "M 4 16 L 10 10 L 10 14.5 L 22 14.5 L 22 10 L 28 16 L 22 22 L 22 17.5 L 10 17.5 L 10 22 Z";
// Lies level, with tips left and right; the table turns it for the other three directions.
constexpr Layer twoWay[] = {{twoWayPath, PAPER, PAPER, 2.6}, {twoWayPath, INK, 0}};

constexpr char fourWayPath[] =
    "M 16 3 L 21 8.5 L 17.5 8.5 L 17.5 14.5 L 23.5 14.5 L 23.5 11 L 29 16 L 23.5 21 L 23.5 17.5 "
    "L 17.5 17.5 L 17.5 23.5 L 21 23.5 L 16 29 L 11 23.5 L 14.5 23.5 L 14.5 17.5 L 8.5 17.5 "
    "L 8.5 21 L 3 16 L 8.5 11 L 8.5 14.5 L 14.5 14.5 L 14.5 8.5 L 11 8.5 Z";
constexpr Layer fourWay[] = {{fourWayPath, PAPER, PAPER, 2.6}, {fourWayPath, INK, 0}};

// The bar ends on the ring: 6.4 across and 6.4 down from the middle is about 9.05 away, against a
// radius of 9.
constexpr Layer notAllowed[] = {{"O 16 16 9 M 9.6 9.6 L 22.4 22.4", 0, PAPER, 6},
                                {"O 16 16 9 M 9.6 9.6 L 22.4 22.4", 0, RED, 3}};

// The title bar starts at x 4 because the frame's stroke, one wide around 3.5, covers 3 to 4.
constexpr Layer application[] = {
    {"R 3.5 5.5 25 21 2.5", PAPER, EDGE, 1},
    {"M 4 11 L 4 8 C 4 6.5 4.5 6 6 6 L 26 6 C 27.5 6 28 6.5 28 8 L 28 11 Z", BLUE, 0},
    {"M 7.5 15.5 L 24.5 15.5 M 7.5 18.5 L 24.5 18.5 M 7.5 21.5 L 18.5 21.5", 0, 0xFFB4BAC3, 1}};

constexpr Layer information[] = {{"O 16 16 13", BLUE, DARK_BLUE, 1},
                                 {"O 16 9.8 1.9", PAPER, 0},
                                 {"M 16 15 L 16 22.6", 0, PAPER, 3.2}};

constexpr Layer question[] = {
    {"O 16 16 13", BLUE, DARK_BLUE, 1},
    {"M 11.8 12.4 C 11.8 7.4 20.2 7.4 20.2 12.2 C 20.2 15.4 16 15.4 16 18.6", 0, PAPER, 2.8},
    {"O 16 23.2 1.8", PAPER, 0}};

constexpr Layer error[] = {{"O 16 16 13", RED, DARK_RED, 1},
                           {"M 11 11 L 21 21 M 21 11 L 11 21", 0, PAPER, 3.2}};

// The second layer hides the inner part of the dark stroke: that one reaches 1.5 units outwards,
// the amber one 0.5, so a dark edge one unit wide remains.
constexpr Layer warning[] = {{"M 16 4.5 L 28.5 26.5 L 3.5 26.5 Z", AMBER, DARK_AMBER, 3},
                             {"M 16 4.5 L 28.5 26.5 L 3.5 26.5 Z", AMBER, AMBER, 1},
                             {"M 16 12 L 16 18.6", 0, INK, 3},
                             {"O 16 23.2 1.7", INK, 0}};

constexpr char pagePath[] = "M 7.5 3.5 L 19.5 3.5 L 25.5 9.5 L 25.5 28.5 L 7.5 28.5 Z";
constexpr char linesPath[] = "M 11 14.5 L 22 14.5 M 11 18.5 L 22 18.5 M 11 22.5 L 18 22.5";
constexpr Layer file[] = {{pagePath, PAPER, EDGE, 1},
                          {"M 19.5 3.5 L 19.5 9.5 L 25.5 9.5 Z", SHADE, EDGE, 1},
                          {linesPath, 0, 0xFFB4BAC3, 1}};

constexpr Layer folder[] = {{"M 3.5 8.5 C 3.5 7 4 6.5 5.5 6.5 L 12 6.5 L 15 9.5 L 26.5 9.5 C 28 "
                             "9.5 28.5 10 28.5 11.5 L 28.5 25.5 L 3.5 25.5 Z",
                             0xFFE2B655, DARK_MANILA, 1},
                            {"R 3.5 12.5 25 14 1.5", MANILA, DARK_MANILA, 1}};

// Later layers cover earlier ones, so the page behind must come first.
constexpr Layer severalFiles[] = {
    {"M 11.5 2.5 L 21.5 2.5 L 27.5 8.5 L 27.5 24.5 L 11.5 24.5 Z", SHADE, EDGE, 1},
    {"M 5.5 7.5 L 15.5 7.5 L 21.5 13.5 L 21.5 29.5 L 5.5 29.5 Z", PAPER, EDGE, 1},
    {"M 15.5 7.5 L 15.5 13.5 L 21.5 13.5 Z", SHADE, EDGE, 1},
    {"M 9 18.5 L 18 18.5 M 9 22.5 L 18 22.5", 0, 0xFFB4BAC3, 1}};

constexpr Layer program[] = {{"R 3.5 5.5 25 21 2.5", 0xFF2B3440, INK, 1},
                             {"M 8.5 12 L 12.5 16 L 8.5 20", 0, PAPER, 2},
                             {"M 15.5 20 L 22 20", 0, 0xFF8FB6E4, 2}};

struct PointerArt
{
    int32_t id;
    std::span<const Layer> layers;
    double turned = 0;
    // Not turned along with the drawing. A turned entry therefore needs the middle, which stays
    // where it is.
    PelPoint hotSpot = {16, 16}; // from the upper left
};

// The arrow's hot spot is the tip where its path starts. Half a quarter turn to the right takes
// the left tip of twoWay up, which gives NWSE.
constexpr PointerArt pointers[] = {
    {POINTER_ARROW, arrow, 0, {5, 3}},
    {POINTER_TEXT, beam},
    {POINTER_WAIT, clock},
    {POINTER_MOVE, fourWay},
    {POINTER_SIZE_NWSE, twoWay, 0.5},
    {POINTER_SIZE_NESW, twoWay, -0.5},
    {POINTER_SIZE_WE, twoWay},
    {POINTER_SIZE_NS, twoWay, 1},
    {POINTER_APPLICATION, application},
    {POINTER_INFORMATION, information},
    {POINTER_QUESTION, question},
    {POINTER_ERROR, error},
    {POINTER_WARNING, warning},
    {POINTER_NOT_ALLOWED, notAllowed},
    {POINTER_FILE, file},
    {POINTER_FOLDER, folder},
    {POINTER_SEVERAL_FILES, severalFiles},
    {POINTER_PROGRAM, program},
};

}

Artwork drawSystemPointer(int32_t id)
{
    constexpr int32_t field = 32;
    Artwork artwork;
    // Goes on after a hit, so each number may stand in the table once. An unknown one leaves the
    // artwork without pels.
    for (const PointerArt& art : pointers) {
        if (art.id != id)
            continue;
        artwork.size = {scaled(field), scaled(field)};
        // The artwork counts y from the bottom: at 32 pels, 3 from the top becomes 32 - 1 - 3 =
        // 28.
        artwork.hotSpot = {scaled(art.hotSpot.x), artwork.size.cy - 1 - scaled(art.hotSpot.y)};
        // The scale comes from the size in whole pels, so that the drawing fills just that.
        drawLayers(artwork, art.layers, double(artwork.size.cx) / field, art.turned);
    }
    return artwork;
}

}
