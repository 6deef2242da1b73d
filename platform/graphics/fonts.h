// Fonts, measuring and text. Text is UTF-8, counts are bytes.
#pragma once
#include "platform/graphics/drawingrecords.h"
#include "platform/graphics/records.h"
#include "platform/kernel/calls.h"

enum FontSelection : uint16_t {
    FONT_ITALIC = 0x01,
    FONT_UNDERSCORE = 0x02,
    FONT_OUTLINE = 0x08,
    FONT_STRIKEOUT = 0x10,
    FONT_BOLD = 0x20,
};
enum FontUse : uint16_t {
    FONT_USE_NOMIX = 0x2,
    FONT_USE_OUTLINE = 0x4, // scalable
    FONT_USE_TRANSFORMABLE = 0x8,
};
constexpr uint16_t FONT_TYPE_FIXED = 0x1;
constexpr uint16_t FONT_DEFN_OUTLINE = 0x1; // scalable; else a strike of one size

struct FixedSize
{
    Fixed cx, cy;
};

enum CharDirection : int32_t {
    DIRECTION_DEFAULT,
    DIRECTION_RIGHT,
    DIRECTION_DOWN,
    DIRECTION_LEFT,
    DIRECTION_UP,
};
enum TextAlignment : int32_t { ALIGN_STANDARD = 0x5, ALIGN_BOTTOM = 0x500 };
constexpr uint32_t CHARS_CLIP = 0x10;

constexpr int32_t ATTRIBUTES_CHARACTER = 2;
constexpr uint32_t CHARACTER_ALL = 0x1FFF;

// Everything that shapes text, for saving and restoring.
struct CharacterAttributes
{
    int32_t color, backColor, mix, backMix;
    int32_t set, mode;
    FixedSize box;
    PelPoint angle, shear;
    int32_t direction;
    int32_t horizontalAlignment, verticalAlignment;
};

enum DrawTextFlag : uint32_t {
    TEXT_MEASURE = 0x0002,
    TEXT_UNDERSCORE = 0x0010,
    TEXT_STRIKEOUT = 0x0020,
    TEXT_CENTER = 0x0100,
    TEXT_RIGHT = 0x0200,
    TEXT_VCENTER = 0x0400,
    TEXT_BOTTOM = 0x0800,
    TEXT_HALFTONE = 0x1000,
    TEXT_MNEMONIC = 0x2000,
    TEXT_WORDBREAK = 0x4000,
};

LAYER_CALLS_BEGIN

// With *count 0 answers how many fonts there are; else fills the records and sets *count.
int32_t GpiQueryFonts(SpaceHandle space, uint32_t options, const char* face, int32_t* count,
                      int32_t recordSize, FontMetrics* metrics);
// Whether the machine has the face in bold and italic as asked.
bool hasFontFor(const char* face, uint16_t selection);
// Of a face from the list, which names only the usual sizes.
void queryFontInSize(const char* face, uint32_t points, FontMetrics* metrics);
int32_t GpiCreateLogFont(SpaceHandle space, const char* logicalName, int32_t id,
                         const FontAttributes* attributes);
bool GpiSetCharSet(SpaceHandle space, int32_t id);
int32_t GpiQueryCharSet(SpaceHandle space);
bool GpiQueryFontMetrics(SpaceHandle space, int32_t size, FontMetrics* metrics);
bool GpiQueryWidthTable(SpaceHandle space, int32_t first, int32_t count, int32_t* widths);

bool GpiSetCharMode(SpaceHandle space, int32_t mode);
bool GpiSetCharBox(SpaceHandle space, const FixedSize* box);
bool GpiQueryCharBox(SpaceHandle space, FixedSize* box);
bool GpiSetCharAngle(SpaceHandle space, const PelPoint* angle);
bool GpiSetCharShear(SpaceHandle space, const PelPoint* shear);
bool GpiSetCharDirection(SpaceHandle space, int32_t direction);
bool GpiSetTextAlignment(SpaceHandle space, int32_t horizontal, int32_t vertical);

bool GpiQueryAttrs(SpaceHandle space, int32_t kind, uint32_t mask, CharacterAttributes* record);
bool GpiSetAttrs(SpaceHandle space, int32_t kind, uint32_t mask, uint32_t defaults,
                 const CharacterAttributes* record);

// Fonts and tagged bitmaps share the set ids 1 to 254 of a space.
int32_t GpiQueryNumberSetIds(SpaceHandle space);
bool GpiQuerySetIds(SpaceHandle space, int32_t count, int32_t* types, char (*names)[8],
                    int32_t* ids);
bool GpiDeleteSetId(SpaceHandle space, int32_t id);

int32_t GpiCharStringAt(SpaceHandle space, const PelPoint* point, int32_t count, const char* text);
int32_t GpiCharStringPosAt(SpaceHandle space, const PelPoint* point, const PelRect* rectangle,
                           uint32_t options, int32_t count, const char* text,
                           const int32_t* increments);
// Four corners, then where following text would start, all from the text's own start.
bool GpiQueryTextBox(SpaceHandle space, int32_t count, const char* text, int32_t pointCount,
                     PelPoint* points);

// One line of text in the rectangle. Answers how many bytes of the text it used.
int32_t WinDrawText(SpaceHandle space, int32_t count, const char* text, PelRect* rectangle,
                    int32_t color, int32_t backColor, uint32_t flags);
bool WinFillRect(SpaceHandle space, const PelRect* rectangle, int32_t color);

LAYER_CALLS_END
