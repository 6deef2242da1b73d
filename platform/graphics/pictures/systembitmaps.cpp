// The small pictures that the system brings along, on fields of 16 by 16. They take the system
// colours as they are at the moment.
#include "platform/graphics/look.h"
#include "platform/graphics/pictures/vectorart.h"
#include "platform/graphics/pointers.h"
#include "platform/graphics/screen.h"
#include <algorithm>

namespace graphics {
namespace {

// Stand in the drawings for system colours.
enum Color : uint32_t { TEXT = 1, FADED, LINE, FACE, PAPER, ACCENT, ACCENT_TEXT, PRESSED, GROUND };

// Looked up by a Color's number, so the order must follow the enum: ACCENT is 6 and finds
// SYSCLR_HILITE_BACKGROUND. The 0 in front fills the place of number 0, which means no colour.
constexpr int32_t systemColors[] = {0,
                                    SYSCLR_MENU_TEXT,
                                    SYSCLR_MENU_DISABLED,
                                    SYSCLR_SHADOW,
                                    SYSCLR_BUTTON_FACE,
                                    SYSCLR_FIELD_BACKGROUND,
                                    SYSCLR_HILITE_BACKGROUND,
                                    SYSCLR_HILITE_TEXT,
                                    SYSCLR_BUTTON_DARK,
                                    SYSCLR_DIALOG};

constexpr Layer check[] = {{"M 3.5 8.5 L 6.5 11.5 L 12.5 4.5", 0, TEXT, 2}};
constexpr Layer corners[] = {{"R 0.5 0.5 15 15 2.5", FACE, LINE, 1}};
constexpr Layer drive[] = {{"R 1.5 4.5 13 7 1", PAPER, LINE, 1},
                           {"M 4 9.5 L 8 9.5", 0, LINE, 1},
                           {"O 11.5 9 1", ACCENT, 0}};
constexpr Layer file[] = {
    {"M 3.5 1.5 L 9.5 1.5 L 12.5 4.5 L 12.5 14.5 L 3.5 14.5 Z", PAPER, LINE, 1},
    {"M 9.5 1.5 L 9.5 4.5 L 12.5 4.5", 0, LINE, 1}};
// Both colours are complete, with alpha, and so far above the numbers of Color that colorOf leaves
// them as they are.
constexpr Layer folder[] = {
    {"M 1.5 13.5 L 1.5 3.5 L 6 3.5 L 7.5 5.5 L 14.5 5.5 L 14.5 13.5 Z", 0xFFF3CF7A, 0xFFA77F2B, 1}};
constexpr Layer program[] = {{"R 1.5 2.5 13 11 1", 0xFF2B3440, TEXT, 1},
                             {"M 4.5 6 L 6.5 8 L 4.5 10 M 8.5 10.5 L 11.5 10.5", 0, 0xFFFFFFFF, 1}};
constexpr Layer expand[] = {{"R 3.5 3.5 8 8 1", PAPER, LINE, 1},
                            {"M 6 7.5 L 9 7.5 M 7.5 6 L 7.5 9", 0, TEXT, 1}};
constexpr Layer collapse[] = {{"R 3.5 3.5 8 8 1", PAPER, LINE, 1}, {"M 6 7.5 L 9 7.5", 0, TEXT, 1}};
constexpr Layer sizeBox[] = {
    {"M 14.5 4.5 L 4.5 14.5 M 14.5 8.5 L 8.5 14.5 M 14.5 12.5 L 12.5 14.5", 0, LINE, 1}};
constexpr Layer systemMenu[] = {
    {"M 4 5.5 L 12 5.5 M 4 8.5 L 12 8.5 M 4 11.5 L 12 11.5", 0, TEXT, 1}};
constexpr Layer childMenu[] = {{"M 4 8.5 L 12 8.5", 0, TEXT, 1}};
constexpr Layer minimize[] = {{"M 4 11.5 L 12 11.5", 0, TEXT, 1}};
constexpr Layer maximize[] = {{"M 3.5 3.5 L 12.5 3.5 L 12.5 12.5 L 3.5 12.5 Z", 0, TEXT, 1}};
constexpr Layer restore[] = {{"M 3.5 5.5 L 10.5 5.5 L 10.5 12.5 L 3.5 12.5 Z M 5.5 5 L 5.5 3.5 L "
                              "12.5 3.5 L 12.5 10.5 L 11 10.5",
                              0, TEXT, 1}};
constexpr Layer close[] = {{"M 4 4 L 12 12 M 12 4 L 4 12", 0, TEXT, 1.2}};
// Points up, as y grows downwards: the tip is at 5.5, the base at 10. The other directions come
// from turning it around the middle of the field, (8, 8): a quarter turn puts the tip at (10.5,
// 8), to the right.
constexpr Layer arrow[] = {{"M 8 5.5 L 12 10 L 4 10 Z", TEXT, 0}};
constexpr Layer dropDown[] = {{"M 4.5 6.5 L 8 10 L 11.5 6.5", 0, TEXT, 1.5}};
// Four fields in one drawing, starting at x 0, 16, 32 and 48: an empty box, a checked one, an
// empty circle and one with a dot. The first circle's middle, 39.5, is thus 7.5 into its field.
constexpr Layer boxes[] = {{"R 1.5 1.5 12 12 2", PAPER, LINE, 1},
                           {"R 17 1 13 13 2.5", ACCENT, 0},
                           {"M 20 7.5 L 22.5 10 L 27 5", 0, ACCENT_TEXT, 2},
                           {"O 39.5 7.5 6", PAPER, LINE, 1},
                           {"O 55.5 7.5 6.5", ACCENT, 0},
                           {"O 55.5 7.5 2.5", ACCENT_TEXT, 0}};

struct BitmapArt
{
    int32_t id;
    std::span<const Layer> layers;
    double turned = 0;
    // The ink takes the place of TEXT alone, so layers in LINE or ACCENT keep their colours.
    // drawSystemGlyph uses neither of the two.
    Color ground = FACE, ink = TEXT;
    int32_t fields = 1;
};

// Each number may stand here once, as findArt stops at the first. The pressed buttons, 5 on, take
// 30 to 34 and end right before SYSBITMAP_UP, 35; the pressed and disabled arrows fill 39 to 46.
constexpr BitmapArt bitmaps[] = {
    {SYSBITMAP_MENU_CHECK, check},
    {SYSBITMAP_BUTTON_CORNERS, corners, 0, GROUND},
    {SYSBITMAP_DRIVE, drive, 0, PAPER},
    {SYSBITMAP_FILE, file, 0, PAPER},
    {SYSBITMAP_FOLDER, folder, 0, PAPER},
    {SYSBITMAP_TREE_EXPAND, expand, 0, PAPER},
    {SYSBITMAP_TREE_COLLAPSE, collapse, 0, PAPER},
    {SYSBITMAP_PROGRAM, program, 0, PAPER},
    {SYSBITMAP_MENU_CASCADE, arrow, 1},
    {SYSBITMAP_SIZE_BOX, sizeBox},
    {SYSBITMAP_SYSTEM_MENU, systemMenu},
    {SYSBITMAP_MINIMIZE, minimize},
    {SYSBITMAP_MAXIMIZE, maximize},
    {SYSBITMAP_RESTORE, restore},
    {SYSBITMAP_CHILD_SYSTEM_MENU, childMenu},
    {SYSBITMAP_SYSTEM_MENU + 5, systemMenu, 0, PRESSED},
    {SYSBITMAP_MINIMIZE + 5, minimize, 0, PRESSED},
    {SYSBITMAP_MAXIMIZE + 5, maximize, 0, PRESSED},
    {SYSBITMAP_RESTORE + 5, restore, 0, PRESSED},
    {SYSBITMAP_CHILD_SYSTEM_MENU + 5, childMenu, 0, PRESSED},
    {SYSBITMAP_UP, arrow},
    {SYSBITMAP_DOWN, arrow, 2},
    {SYSBITMAP_LEFT, arrow, 3},
    {SYSBITMAP_RIGHT, arrow, 1},
    {SYSBITMAP_UP + 4, arrow, 0, PRESSED},
    {SYSBITMAP_DOWN + 4, arrow, 2, PRESSED},
    {SYSBITMAP_LEFT + 4, arrow, 3, PRESSED},
    {SYSBITMAP_RIGHT + 4, arrow, 1, PRESSED},
    {SYSBITMAP_UP + 8, arrow, 0, FACE, FADED},
    {SYSBITMAP_DOWN + 8, arrow, 2, FACE, FADED},
    {SYSBITMAP_LEFT + 8, arrow, 3, FACE, FADED},
    {SYSBITMAP_RIGHT + 8, arrow, 1, FACE, FADED},
    {SYSBITMAP_DROP_DOWN, dropDown},
    {SYSBITMAP_CHECK_BOXES, boxes, 0, GROUND, TEXT, 4},
    {GLYPH_CLOSE, close},
};

// drawLayers takes 0 for no colour at all, so without these bits a black system colour would not
// be drawn.
constexpr uint32_t opaque = 0xFF000000;

uint32_t colorOf(uint32_t color)
{
    // 0 stays none, and from 10 on the number is a colour already.
    if (color == 0 || color >= std::size(systemColors))
        return color;
    screen(); // where other programs may have changed it
    return opaque | static_cast<uint32_t>(systemColor(systemColors[color]));
}

// Over what is in the layers already, with the ink where the drawing has text colour.
Artwork drawArt(const BitmapArt& art, std::vector<Layer> layers, uint32_t ink,
                int32_t size = scaled(16))
{
    // TEXT is caught before colorOf sees it. The ink must come as a finished colour, since it is
    // not looked up again.
    auto inked = [=](uint32_t color) { return color == TEXT ? ink : colorOf(color); };
    for (const Layer& layer : art.layers)
        layers.push_back({layer.path, inked(layer.fill), inked(layer.stroke), layer.width});
    constexpr int32_t field = 16;
    Artwork artwork;
    // The size is that of one field: four fields at 24 give 96 by 24 pels, at a scale of 1.5.
    artwork.size = {size * art.fields, size};
    drawLayers(artwork, layers, double(size) / field, art.turned);
    return artwork;
}

const BitmapArt* findArt(int32_t id)
{
    const BitmapArt* found = std::ranges::find(bitmaps, id, &BitmapArt::id);
    return found == std::end(bitmaps) ? nullptr : found;
}

}

Artwork drawSystemBitmap(int32_t id)
{
    const BitmapArt* art = findArt(id);
    // The first layer is the ground. Reaching from -1 to 98, it covers even four fields of 16, and
    // a single field also after a turn around its middle; the overhang keeps its soft edges out of
    // the picture.
    return art ? drawArt(*art, {{"R -1 -1 99 99 0", colorOf(art->ground), 0}}, colorOf(art->ink))
               : Artwork{};
}

Artwork drawSystemGlyph(int32_t id, int32_t color, int32_t size)
{
    const BitmapArt* art = findArt(id);
    // No ground layer, so pels stay transparent where nothing is drawn. Color 0 is black here, as
    // the alpha bits keep it from counting as none.
    return art ? drawArt(*art, {}, opaque | static_cast<uint32_t>(color), size) : Artwork{};
}

}
