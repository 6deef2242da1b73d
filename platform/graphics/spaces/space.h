// A presentation space from the inside.
#pragma once
#include "platform/graphics/bidi.h"
#include "platform/graphics/errors.h"
#include "platform/graphics/fonts.h"
#include "platform/graphics/pels/area.h"
#include "platform/graphics/pels/brush.h"
#include "platform/graphics/pels/outline.h"
#include "platform/graphics/pels/transform.h"
#include "platform/graphics/regions.h"
#include "platform/graphics/spaces.h"
#include "platform/graphics/spaces/handles.h"
#include "platform/graphics/spaces/softlines.h"
#include "platform/graphics/surface.h"
#include <string>

namespace graphics {

class Font;

// All that a program sets, with the values of a fresh space.
struct Attributes
{
    bool rgbColors = false;
    int32_t color = COLOR_DEFAULT, backColor = COLOR_DEFAULT;
    int32_t mix = MIX_DEFAULT, backMix = MIX_DEFAULT;
    int32_t lineType = LINE_DEFAULT, lineWidth = 1, lineEnd = END_FLAT, lineJoin = JOIN_BEVEL;
    int32_t pattern = PATTERN_DEFAULT, patternSet = 0;
    PelPoint patternOrigin{};
    ArcParams arc = {1, 1, 0, 0};
    PelPoint position{};

    int32_t fontId = 0, charMode = 1;
    FixedSize charBox{}; // zeros: the font's own size
    PelPoint charAngle = {1, 0}, charShear = {0, 1};
    int32_t charDirection = DIRECTION_DEFAULT;
    int32_t horizontalAlignment = 0, verticalAlignment = 0;

    TransformMatrix model = IDENTITY;
    uint32_t units = UNITS_PELS;
    PelSize page{};
    PelRect viewport{};
    bool hasViewport = false;

    bool display = true, boundary = false, correlate = false;
    bool expectsFrames = false;
    PelRect bounds{};
    PelPoint aperture{};
    PelSize apertureSize = {1, 1};
};

// What a program keeps under a set id: a font or a bitmap for patterns.
struct SetEntry
{
    int32_t id;
    FontAttributes font;
    std::shared_ptr<const Picture> picture; // null for a font
};

// Of all spaces that are not made on a memory device.
inline constexpr DeviceHandle SCREEN_DEVICE = 0x100;

enum class PathState { none, open, ended };

class Space
{
public:
    Attributes attributes;
    std::vector<SetEntry> sets;
    DeviceHandle device = 0;

    // A window's space has a place in a surface, a memory space maybe a picture.
    std::shared_ptr<WindowPlace> place;
    std::string windowFont;
    uint32_t bidi = BIDI_STANDARD;
    BitmapHandle bitmap = 0;
    std::shared_ptr<Picture> picture;

    void turnTo(std::shared_ptr<WindowPlace> other)
    {
        place = std::move(other);
        isStale = true;
    }

    Outline path;
    PathState pathState = PathState::none;

    void clear();
    void resetAttributes();

    // In the space's own pels.
    void clipTo(RegionHandle region, const Area& shape);
    void dropClip();
    RegionHandle clipRegion = 0;

    SetEntry* findSet(int32_t id);
    const SetEntry* findSet(int32_t id) const { return const_cast<Space*>(this)->findSet(id); }
    // An id that is in use is redefined.
    bool keepSet(SetEntry entry);

    Transform pageTransform() const; // from page to device
    Transform transform() const;     // with the model transform in front

    bool isColor(int32_t color) const;
    uint32_t rgbOf(int32_t color, uint32_t standard) const;
    // As the pels of the target can have them.
    uint32_t foreground() const { return drawnColor(rgbOf(attributes.color, BLACK)); }
    uint32_t background() const { return drawnColor(rgbOf(attributes.backColor, WHITE)); }
    uint32_t drawnColor(uint32_t rgb) const { return isOneBit() ? blackOrWhite(rgb) : rgb; }
    bool isMemory() const { return device != SCREEN_DEVICE; }
    bool isOneBit() const { return picture && picture->bits == 1; }

    Ink ink() const;
    Ink backInk() const;
    Brush lineBrush() const { return Brush::solid(ink()); }
    Brush fillBrush() const; // with the pattern
    // Simply overpaints with the pattern in its colours.
    Brush patternBrush() const;

    const Font& font() const;
    void forgetFont() { knownFont.reset(); } // after a change of anything that it follows from

    bool overpaints() const
    {
        return attributes.mix == MIX_DEFAULT || attributes.mix == MIX_OVERPAINT;
    }
    // Pictures of few colours keep hard edges.
    bool hasShades() const;
    // Whether the picture was filled with pink, which programs make transparent. What lies on pink
    // has hard edges: shades would stay as a fringe.
    bool isToBeCutOut() const;
    // Whether shapes have shades at their edges: not in windows outside of painting, where lines
    // may be taken back by drawing over them.
    bool isSoft() const;

    // Working memory of one drawing call, kept because it has grown.
    Outline& emptyOutline();
    Pels& emptyPels(const PelRect& box);
    SoftLines softLines;

    bool isMeasuring() const { return attributes.boundary || attributes.correlate; }

private:
    friend class Canvas;
    friend SpaceHandle(::openSpace)(std::shared_ptr<WindowPlace>, const char*,
                                    const pixman_region32_t*);

    Brush patternBrush(Ink front, Ink back, uint8_t code) const;

    bool knowsPlace() const { return !isStale && seenChanges == place->changes.load(); }
    void followPlace();
    // Where drawing lands, of the pels that there are.
    std::span<const PelRect> drawableIn(const PelRect& all);

    Area limit, clip;
    bool isLimited = false, isClipped = false;

    // What the place said last.
    std::shared_ptr<Surface> surface;
    PelPoint origin{};
    Area visible;
    uint32_t seenChanges = 0;
    bool isStale = true;

    static constexpr PelRect notKnown = {1, 1, 0, 0};
    Area drawable;
    PelRect drawableOf = notKnown;
    mutable std::shared_ptr<const Font> knownFont;
    Outline workOutline;
    Pels workPels;
};

// Sets the last error when there is no such space.
Space* findSpace(SpaceHandle handle);
// For questions about fonts, which the screen answers when the space is gone.
const Space& spaceOrScreen(SpaceHandle handle);

// The many calls that set one attribute or ask for it by an address.
template <class Value>
bool setAttribute(SpaceHandle handle, Value Attributes::*member, const Value* value)
{
    Space* space = findSpace(handle);
    if (!space)
        return false;
    if (!value)
        return fail(GPIERR_INVALID_PARAMETER);
    space->attributes.*member = *value;
    return true;
}
template <class Value>
bool queryAttribute(SpaceHandle handle, Value Attributes::*member, Value* value)
{
    const Space* space = findSpace(handle);
    if (!space)
        return false;
    if (!value)
        return fail(GPIERR_INVALID_PARAMETER);
    *value = space->attributes.*member;
    return true;
}

}
