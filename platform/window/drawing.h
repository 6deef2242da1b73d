// Drawing that windows of all classes share. Colours are red << 16 | green << 8 | blue.
#pragma once
#include "platform/graphics/bidi.h"
#include "platform/graphics/look.h"
#include "platform/graphics/records.h"
#include "platform/graphics/regions.h"
#include "platform/kernel/calls.h"
#include <string>
#include <string_view>
#include <vector>

LAYER_CALLS_BEGIN
// The line lies inside the place. Fill or line may be NO_COLOR.
enum class Corner { round, cut };
void drawPlate(SpaceHandle space, const PelRect& place, int32_t radius, int32_t fill,
               int32_t line = NO_COLOR, Corner corner = Corner::round);
// What is there fades halfway into the colour.
void drawVeil(SpaceHandle space, const PelRect& place, int32_t color);
// The bitmap fills the place, smoothly. Pels of the clear colour, and those that were transparent
// in a resource's picture file, let the ground show; with NO_COLOR all are drawn.
void drawStretched(SpaceHandle space, const PelRect& place, BitmapHandle bitmap, int32_t clear);
// The same for one of the library's own, which are drawn for light buttons: on a dark ground light
// and dark change places.
void drawLibraryPicture(SpaceHandle space, const PelRect& place, BitmapHandle bitmap);
// One line of text, in the middle of the place's height. Dots stand for what has no room. The flags
// are DrawTextFlag bits.
void drawLabel(SpaceHandle space, const PelRect& place, const char* text, int32_t color,
               uint32_t flags = 0);
// From one row of text to the next.
int32_t rowHeight(SpaceHandle space, bool needsHighRows);
// The same where all rows of a text have to find room.
int32_t rowHeightIn(SpaceHandle space, const char* text, int32_t room, int32_t rows);
// Between the two, so many percent of the way to the other.
int32_t mixColors(int32_t one, int32_t other, int32_t percent);
// From 0 to 100, as the eye sees it.
int32_t lightnessOf(int32_t color);
// Programs may give each window its own ground, and colours for another one come there from around
// it. What is drawn on a ground asks these.
bool isDark(int32_t ground);
bool isSeenOn(int32_t ground, int32_t letters);
// Letters take more than marks do: amber and bright green ones are hard to read on a light ground.
bool isReadOn(int32_t ground, int32_t letters);
// Letters that are seen on every ground.
int32_t inkOn(int32_t ground);
// For marks: the accent, or on a dark ground, where it would be lost, a brighter one.
int32_t accentOn(int32_t ground, int32_t accent = systemColor(SYSCLR_BUTTON_DEFAULT));
// How large a picture can be there in its own proportions.
PelSize largestIn(PelSize room, PelSize own);
LAYER_CALLS_END
// The lines of a SystemBitmap or of GLYPH_CLOSE, in the middle of the place, on what is there.
void drawGlyph(SpaceHandle space, const PelRect& place, int32_t glyph, int32_t color,
               int32_t size = scaled(16));
// In the middle of the place, made smaller where it doesn't fit, or as large as it can be. False
// when there is no such icon.
enum class IconSize { own, largest };
bool drawIcon(SpaceHandle space, const PelRect& place, PointerHandle icon,
              IconSize wanted = IconSize::own);
// A bitmap or an icon, in the middle of the place; nothing for a handle that is gone.
void drawPicture(SpaceHandle space, const PelRect& place, uint32_t picture);
PelSize labelSize(SpaceHandle space, const char* text, uint32_t flags = 0);

// A text as it fits a width, without the blanks at which it is parted. The space draws a row as the
// line that it belongs to when it has its attributes.
struct LabelRow
{
    std::string text;
    uint32_t bidi;
    bool isFromRight() const { return (bidi & BIDI_ORIENTATION) == BIDI_FROM_RIGHT; }
};
std::vector<LabelRow> rowsOfLabel(SpaceHandle space, std::string_view text, int32_t width,
                                  uint32_t flags = 0);

// What is drawn during its life stays in the place, and in that of a clip around it.
class Clip
{
public:
    Clip(SpaceHandle space, const PelRect& place);
    ~Clip();
    Clip(const Clip&) = delete;
    Clip& operator=(const Clip&) = delete;

private:
    const SpaceHandle space;
    const RegionHandle before, region;
};
