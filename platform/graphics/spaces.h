// Devices and presentation spaces, and how a space draws: colours, mixes, lines, patterns.
#pragma once
#include "platform/graphics/records.h"
#include "platform/kernel/calls.h"

enum DeviceType : int32_t { DEVICE_MEMORY = 8 };

enum DeviceCapability : int32_t {
    CAPS_COLOR_BITCOUNT = 16,
    CAPS_HORIZONTAL_FONT_RES = 37, // dots per inch
    CAPS_VERTICAL_FONT_RES = 38,
};

// The units of a space and how it is made. One of the units, with the rest added.
enum SpaceOption : uint32_t {
    UNITS_ARBITRARY = 0x4,
    UNITS_PELS = 0x8,
    UNITS_LOW_METRIC = 0xC,
    UNITS_HIGH_METRIC = 0x10,
    UNITS_LOW_ENGLISH = 0x14,
    UNITS_HIGH_ENGLISH = 0x18,
    UNITS_TWIPS = 0x1C,
    UNITS_MASK = 0xFC,
    SPACE_MICRO = 0x1000,
    SPACE_ASSOCIATE = 0x4000,
    SPACE_KEEP_ATTRIBUTES = 0x8000,
};

// An RGB colour is red << 16 | green << 8 | blue. In index mode colours 0 to 15 are indices. These
// hold in both modes.
enum SpecialColor : int32_t {
    COLOR_BLACK = -1,
    COLOR_WHITE = -2,
    COLOR_DEFAULT = -3,
    COLOR_ERROR = -255,
};
enum : int32_t {
    COLOR_TABLE_RGB = 3,     // GpiCreateLogColorTable
    COLOR_QUERY_TABLE = 2,   // GpiQueryLogColorTable
    COLOR_TABLE_IS_RGB = -2, // its answer
};

// S is what is drawn, D what is there.
enum Mix : int32_t {
    MIX_ERROR = -1,
    MIX_DEFAULT,
    MIX_OR,
    MIX_OVERPAINT,
    MIX_XOR = 4,
    MIX_LEAVE_ALONE,
    MIX_AND,
    MIX_SUBTRACT,     // ~S & D
    MIX_MASK_SRC_NOT, // S & ~D
    MIX_ZERO,
    MIX_NOT_MERGE_SRC, // ~(S | D)
    MIX_NOT_XOR_SRC,   // ~(S ^ D)
    MIX_INVERT,        // ~D
    MIX_MERGE_SRC_NOT, // S | ~D
    MIX_NOT_COPY_SRC,  // ~S
    MIX_MERGE_NOT_SRC, // ~S | D
    MIX_NOT_MASK_SRC,  // ~(S & D)
    MIX_ONE,
};

enum LineType : int32_t {
    LINE_DEFAULT,
    LINE_DOT,
    LINE_SHORT_DASH,
    LINE_DASH_DOT,
    LINE_DOUBLE_DOT,
    LINE_LONG_DASH,
    LINE_DASH_DOUBLE_DOT,
    LINE_SOLID,
    LINE_INVISIBLE,
    LINE_ALTERNATE, // every other pel of the space, so that neighbouring lines interlock
};
enum LineEnd : int32_t { END_DEFAULT, END_FLAT, END_SQUARE, END_ROUND };
enum LineJoin : int32_t { JOIN_DEFAULT, JOIN_BEVEL, JOIN_ROUND, JOIN_MITRE };

enum Pattern : int32_t {
    PATTERN_DEFAULT,
    PATTERN_DENSE1, // the darkest of eight shades
    PATTERN_DENSE8 = 8,
    PATTERN_VERTICAL,
    PATTERN_HORIZONTAL,
    PATTERN_DIAGONAL1, // rising to the right, close
    PATTERN_DIAGONAL2, // rising to the right, wide
    PATTERN_DIAGONAL3, // falling to the right, close
    PATTERN_DIAGONAL4, // falling to the right, wide
    PATTERN_NO_SHADE,
    PATTERN_SOLID,
    PATTERN_HALFTONE,
    PATTERN_HATCH,
    PATTERN_DIAGONAL_HATCH,
};

enum DrawControl : int32_t { DRAW_DISPLAY = 2, DRAW_BOUNDARY = 3, DRAW_CORRELATE = 5 };

LAYER_CALLS_BEGIN

DeviceHandle DevOpenDC(uint32_t anchorBlock, int32_t type, const char* token, int32_t count,
                       const char* const* openRecord, DeviceHandle compatible);
DeviceHandle DevCloseDC(DeviceHandle device);
bool DevQueryCaps(DeviceHandle device, int32_t first, int32_t count, int32_t* values);
DeviceHandle GpiQueryDevice(SpaceHandle space);

// The space draws into the bitmap that GpiSetBitmap selects; without one drawing goes nowhere.
SpaceHandle GpiCreatePS(uint32_t anchorBlock, DeviceHandle device, const PelSize* page,
                        uint32_t options);
bool GpiAssociate(SpaceHandle space, DeviceHandle device);
bool GpiDestroyPS(SpaceHandle space);
bool GpiErase(SpaceHandle space);

bool GpiSetPS(SpaceHandle space, const PelSize* page, uint32_t options);
uint32_t GpiQueryPS(SpaceHandle space, PelSize* page);
bool GpiSetPageViewport(SpaceHandle space, const PelRect* viewport);
bool GpiQueryPageViewport(SpaceHandle space, PelRect* viewport);

bool GpiCreateLogColorTable(SpaceHandle space, uint32_t options, int32_t format, int32_t start,
                            int32_t count, const int32_t* table);
int32_t GpiQueryLogColorTable(SpaceHandle space, uint32_t options, int32_t start, int32_t count,
                              int32_t* table);
int32_t GpiQueryRGBColor(SpaceHandle space, uint32_t options, int32_t color);
int32_t GpiQueryColorIndex(SpaceHandle space, uint32_t options, int32_t rgb);

bool GpiSetColor(SpaceHandle space, int32_t color);
int32_t GpiQueryColor(SpaceHandle space);
bool GpiSetBackColor(SpaceHandle space, int32_t color);
int32_t GpiQueryBackColor(SpaceHandle space);
bool GpiSetMix(SpaceHandle space, int32_t mix);
int32_t GpiQueryMix(SpaceHandle space);
bool GpiSetBackMix(SpaceHandle space, int32_t mix);
int32_t GpiQueryBackMix(SpaceHandle space);

bool GpiSetLineType(SpaceHandle space, int32_t type);
int32_t GpiQueryLineType(SpaceHandle space);
bool GpiSetLineWidthGeom(SpaceHandle space, int32_t width);
int32_t GpiQueryLineWidthGeom(SpaceHandle space);
bool GpiSetLineEnd(SpaceHandle space, int32_t end);
int32_t GpiQueryLineEnd(SpaceHandle space);
bool GpiSetLineJoin(SpaceHandle space, int32_t join);
int32_t GpiQueryLineJoin(SpaceHandle space);

// Set 0 holds the symbols above, another set is a bitmap tagged with GpiSetBitmapId.
bool GpiSetPattern(SpaceHandle space, int32_t pattern);
int32_t GpiQueryPattern(SpaceHandle space);
bool GpiSetPatternSet(SpaceHandle space, int32_t set);
int32_t GpiQueryPatternSet(SpaceHandle space);
bool GpiSetPatternRefPoint(SpaceHandle space, const PelPoint* point);
bool GpiQueryPatternRefPoint(SpaceHandle space, PelPoint* point);

// Measuring and hit testing: with the display off, shapes still widen the boundary (inclusive, in
// page coordinates) and answer DRAW_HIT when they touch the aperture.
bool GpiSetDrawControl(SpaceHandle space, int32_t control, int32_t value);
int32_t GpiQueryDrawControl(SpaceHandle space, int32_t control);
bool GpiResetBoundaryData(SpaceHandle space);
bool GpiQueryBoundaryData(SpaceHandle space, PelRect* boundary);
bool GpiSetPickAperturePosition(SpaceHandle space, const PelPoint* center);
bool GpiQueryPickAperturePosition(SpaceHandle space, PelPoint* center);
bool GpiSetPickApertureSize(SpaceHandle space, int32_t options, const PelSize* size);
bool GpiQueryPickApertureSize(SpaceHandle space, PelSize* size);

// Text and the edges of shapes have shades of grey, unless these are switched off for the whole
// process.
void setSmoothing(bool smooth);

LAYER_CALLS_END
