// How a space draws: what programs set and ask.
#include "platform/graphics/errors.h"
#include "platform/graphics/spaces/canvas.h"

using namespace graphics;

namespace {

// A plain attribute: its place, its table of values and the answer when there is no such space.
using Member = int32_t Attributes::*;

// The handle is checked before the value, and both limits are themselves allowed. A refused value
// leaves the attribute as it was.
bool set(SpaceHandle handle, Member member, int32_t value, int32_t lowest, int32_t highest)
{
    Space* space = findSpace(handle);
    if (!space)
        return false;
    if (value < lowest || value > highest)
        return fail(GPIERR_INVALID_PARAMETER);
    space->attributes.*member = value;
    return true;
}

// The default answer of -1 can't be mistaken for a value that set() let in, as the lowest limit
// passed to it here is 0. The colour queries pass COLOR_ERROR instead, because -1 is COLOR_BLACK.
int32_t query(SpaceHandle handle, Member member, int32_t error = -1)
{
    const Space* space = findSpace(handle);
    return space ? space->attributes.*member : error;
}

// The mixes are numbered with a gap at 3, between MIX_OVERPAINT (2) and MIX_XOR (4), which the
// range check in set() would let through. That number is refused before the handle is even looked
// at.
bool setMix(SpaceHandle handle, Member member, int32_t mix, int32_t highest)
{
    constexpr int32_t unused = 3;
    return mix == unused ? fail(GPIERR_INVALID_PARAMETER)
                         : set(handle, member, mix, MIX_DEFAULT, highest);
}

// Which colours are valid depends on the mode of the space, so there is no fixed range to hand to
// set(). The number is stored unresolved, and rgbOf() reads it by the mode at the time of its
// call: 5 stored in index mode means 0x00FFFF, but 0x000005 once the space is in RGB mode.
bool setColor(SpaceHandle handle, Member member, int32_t color)
{
    Space* space = findSpace(handle);
    if (!space)
        return false;
    if (!space->isColor(color))
        return fail(GPIERR_INVALID_PARAMETER);
    space->attributes.*member = color;
    return true;
}

// Maps a control to the flag that holds it. The answer is a null member pointer for other numbers,
// which callers must test before they apply it to a space.
bool Attributes::*controlMember(int32_t control)
{
    switch (control) {
    case DRAW_DISPLAY:
        return &Attributes::display;
    case DRAW_BOUNDARY:
        return &Attributes::boundary;
    case DRAW_CORRELATE:
        return &Attributes::correlate;
    }
    return nullptr;
}

}

bool GpiSetColor(SpaceHandle space, int32_t color)
{
    return setColor(space, &Attributes::color, color);
}
int32_t GpiQueryColor(SpaceHandle space) { return query(space, &Attributes::color, COLOR_ERROR); }
bool GpiSetBackColor(SpaceHandle space, int32_t color)
{
    return setColor(space, &Attributes::backColor, color);
}
int32_t GpiQueryBackColor(SpaceHandle space)
{
    return query(space, &Attributes::backColor, COLOR_ERROR);
}

bool GpiSetMix(SpaceHandle space, int32_t mix)
{
    return setMix(space, &Attributes::mix, mix, MIX_ONE);
}
int32_t GpiQueryMix(SpaceHandle space) { return query(space, &Attributes::mix); }
bool GpiSetBackMix(SpaceHandle space, int32_t mix)
{
    // The background takes only the mixes up to MIX_LEAVE_ALONE, that is 0, 1, 2, 4 and 5.
    return setMix(space, &Attributes::backMix, mix, MIX_LEAVE_ALONE);
}
int32_t GpiQueryBackMix(SpaceHandle space) { return query(space, &Attributes::backMix); }

bool GpiSetLineType(SpaceHandle space, int32_t type)
{
    return set(space, &Attributes::lineType, type, LINE_DEFAULT, LINE_ALTERNATE);
}
int32_t GpiQueryLineType(SpaceHandle space) { return query(space, &Attributes::lineType); }
bool GpiSetLineWidthGeom(SpaceHandle space, int32_t width)
{
    return set(space, &Attributes::lineWidth, width, 0, INT32_MAX);
}
int32_t GpiQueryLineWidthGeom(SpaceHandle space) { return query(space, &Attributes::lineWidth); }
bool GpiSetLineEnd(SpaceHandle space, int32_t end)
{
    return set(space, &Attributes::lineEnd, end, END_DEFAULT, END_ROUND);
}
int32_t GpiQueryLineEnd(SpaceHandle space) { return query(space, &Attributes::lineEnd); }
bool GpiSetLineJoin(SpaceHandle space, int32_t join)
{
    return set(space, &Attributes::lineJoin, join, JOIN_DEFAULT, JOIN_MITRE);
}
int32_t GpiQueryLineJoin(SpaceHandle space) { return query(space, &Attributes::lineJoin); }

bool GpiSetPattern(SpaceHandle space, int32_t pattern)
{
    return set(space, &Attributes::pattern, pattern, PATTERN_DEFAULT, PATTERN_DIAGONAL_HATCH);
}
int32_t GpiQueryPattern(SpaceHandle space) { return query(space, &Attributes::pattern); }
bool GpiSetPatternSet(SpaceHandle space, int32_t set)
{
    // The parameter hides the function of the same name, hence the qualified call.
    return ::set(space, &Attributes::patternSet, set, 0, 254);
}
int32_t GpiQueryPatternSet(SpaceHandle space) { return query(space, &Attributes::patternSet); }
bool GpiSetPatternRefPoint(SpaceHandle space, const PelPoint* point)
{
    return setAttribute(space, &Attributes::patternOrigin, point);
}
bool GpiQueryPatternRefPoint(SpaceHandle space, PelPoint* point)
{
    return queryAttribute(space, &Attributes::patternOrigin, point);
}

bool GpiSetDrawControl(SpaceHandle handle, int32_t control, int32_t value)
{
    Space* space = findSpace(handle);
    bool Attributes::*member = controlMember(control);
    if (!space)
        return false;
    // Just 0 and 1 pass, so the conversion to bool below loses nothing.
    if (!member || value < 0 || value > 1)
        return fail(GPIERR_INVALID_PARAMETER);
    space->attributes.*member = value;
    return true;
}

// Answers 0 or 1 for a known control, and -1 for a bad handle or control, so the result must not
// be tested as a plain truth value.
int32_t GpiQueryDrawControl(SpaceHandle handle, int32_t control)
{
    const Space* space = findSpace(handle);
    bool Attributes::*member = controlMember(control);
    if (!space)
        return -1;
    if (!member)
        return fail(GPIERR_INVALID_PARAMETER, -1);
    return space->attributes.*member;
}

bool GpiResetBoundaryData(SpaceHandle space)
{
    // An empty rectangle stands for "nothing measured yet"; GpiQueryBoundaryData tests for it.
    constexpr PelRect nothing{};
    return setAttribute(space, &Attributes::bounds, &nothing);
}

// The boundary is kept in the space's pels with right and top exclusive, but is answered in page
// coordinates with all edges inclusive.
bool GpiQueryBoundaryData(SpaceHandle handle, PelRect* boundary)
{
    const Space* space = findSpace(handle);
    if (!space)
        return false;
    if (!boundary)
        return fail(GPIERR_INVALID_PARAMETER);
    const PelRect& bounds = space->attributes.bounds;
    // An inclusive rectangle of zeros would still hold one point, so emptiness is told by a left
    // edge greater than the right and a bottom greater than the top.
    if (isEmpty(bounds)) {
        *boundary = {1, 1, 0, 0};
        return true;
    }
    // Going from pels to page units needs the inverse of the transform used for drawing. The last
    // pel is taken before the conversion: bounds of {10, 20, 30, 40} convert the corners (10, 20)
    // and (29, 39).
    Transform toPage = space->pageTransform().inverse();
    PelPoint low = nearestPoint(toPage.point(PelPoint{bounds.left, bounds.bottom}));
    PelPoint high = nearestPoint(toPage.point(PelPoint{bounds.right - 1, bounds.top - 1}));
    *boundary = {low.x, low.y, high.x, high.y};
    return true;
}

bool GpiSetPickAperturePosition(SpaceHandle space, const PelPoint* center)
{
    return setAttribute(space, &Attributes::aperture, center);
}
bool GpiQueryPickAperturePosition(SpaceHandle space, PelPoint* center)
{
    return queryAttribute(space, &Attributes::aperture, center);
}
// The options are ignored; the size given is stored as it is.
bool GpiSetPickApertureSize(SpaceHandle space, int32_t, const PelSize* size)
{
    return setAttribute(space, &Attributes::apertureSize, size);
}
bool GpiQueryPickApertureSize(SpaceHandle space, PelSize* size)
{
    return queryAttribute(space, &Attributes::apertureSize, size);
}

bool GpiSetPS(SpaceHandle handle, const PelSize* page, uint32_t options)
{
    Space* space = findSpace(handle);
    if (!space)
        return false;
    if (!page)
        return fail(GPIERR_INVALID_PARAMETER);
    // The reset has to come before the new page and units are stored, or it could wipe them out
    // again.
    if (!(options & SPACE_KEEP_ATTRIBUTES))
        space->resetAttributes();
    Attributes& attributes = space->attributes;
    attributes.page = *page;
    // The other option bits are masked off, so 0x801C is stored as UNITS_TWIPS (0x1C). Without any
    // unit bits the space works in pels.
    attributes.units = options & UNITS_MASK ? options & UNITS_MASK : UNITS_PELS;
    // A viewport set for the former page no longer counts, even when the attributes are kept.
    attributes.hasViewport = false;
    return true;
}

// The page may be null when just the units are wanted. The answer holds no SPACE_ bits, and
// GpiSetPS never stores units of 0, which leaves 0 to mean a bad handle.
uint32_t GpiQueryPS(SpaceHandle handle, PelSize* page)
{
    const Space* space = findSpace(handle);
    if (!space)
        return 0;
    if (page)
        *page = space->attributes.page;
    return space->attributes.units;
}

bool GpiSetPageViewport(SpaceHandle handle, const PelRect* viewport)
{
    if (!setAttribute(handle, &Attributes::viewport, viewport))
        return false;
    // The flag is raised only after the rectangle was stored. The handle was good a moment ago in
    // setAttribute, so the pointer isn't tested again.
    findSpace(handle)->attributes.hasViewport = true;
    return true;
}

bool GpiQueryPageViewport(SpaceHandle handle, PelRect* viewport)
{
    const Space* space = findSpace(handle);
    if (!space)
        return false;
    if (!viewport)
        return fail(GPIERR_INVALID_PARAMETER);
    const Attributes& attributes = space->attributes;
    // Without a viewport of its own the space answers with the page's far corner in pels, and 0, 0
    // as the near one.
    PelPoint end = nearestPoint(
        space->pageTransform().point(PelPoint{attributes.page.cx, attributes.page.cy}));
    *viewport = attributes.hasViewport ? attributes.viewport : PelRect{0, 0, end.x, end.y};
    return true;
}
