// The calls that shape, measure and draw text.
#include "platform/graphics/errors.h"
#include "platform/graphics/text/text.h"
#include <cmath>

using namespace graphics;

namespace {

// Sets what the font follows from.
template <class Value>
bool setShape(SpaceHandle handle, Value Attributes::*member, const Value* value)
{
    if (!setAttribute(handle, member, value))
        return false;
    findSpace(handle)->forgetFont();
    return true;
}

// Along the baseline and up the strokes, as angle and shear of a scalable font say.
Transform slantOf(const Attributes& attributes)
{
    const PelPoint& angle = attributes.charAngle;
    const PelPoint& shear = attributes.charShear;
    Transform slant;
    if (shear.y)
        slant.c = double(shear.x) / shear.y;
    const double length = std::hypot(angle.x, angle.y);
    if (length == 0)
        return slant;
    const double cosine = angle.x / length, sine = angle.y / length;
    return slant.then({cosine, sine, -sine, cosine, 0, 0});
}

class Writing
{
public:
    Writing(const Space& space, int32_t count, const char* text)
        : line{space.font(),
               {text, static_cast<size_t>(count)},
               space.bidi,
               space.attributes.charDirection}
    {
        if (line.font.isScalable())
            slant = slantOf(space.attributes);
        if (space.attributes.verticalAlignment == ALIGN_BOTTOM)
            rise = line.font.descent();
    }

    TextLine line;
    Transform slant;
    int32_t rise = 0; // from the point given to the baseline
};

bool isText(int32_t count, const char* text) { return count >= 0 && (count == 0 || text); }

Pels clipOf(const PelRect& r, const Transform& transform)
{
    if (!transform.keepsBoxes())
        return pelsOf(r, transform, false);
    const PelPoint a = nearestPoint(transform.point(PelPoint{r.left, r.bottom}));
    const PelPoint b = nearestPoint(transform.point(PelPoint{r.right, r.top}));
    Pels pels;
    pels.add({std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)});
    return pels;
}

}

bool GpiSetCharMode(SpaceHandle space, int32_t mode)
{
    return setAttribute(space, &Attributes::charMode, &mode);
}

bool GpiSetCharBox(SpaceHandle space, const FixedSize* box)
{
    return setShape(space, &Attributes::charBox, box);
}
bool GpiQueryCharBox(SpaceHandle handle, FixedSize* box)
{
    if (!box)
        return fail(GPIERR_INVALID_PARAMETER);
    const Space& space = spaceOrScreen(handle);
    const FontMetrics& metrics = space.font().metrics();
    const FixedSize& set = space.attributes.charBox;
    *box = set.cx && set.cy ? set
                            : FixedSize{metrics.lEmInc * FIXED_ONE, metrics.lEmHeight * FIXED_ONE};
    return true;
}

bool GpiSetCharAngle(SpaceHandle space, const PelPoint* angle)
{
    return setAttribute(space, &Attributes::charAngle, angle);
}
bool GpiSetCharShear(SpaceHandle space, const PelPoint* shear)
{
    return setAttribute(space, &Attributes::charShear, shear);
}

bool GpiSetCharDirection(SpaceHandle space, int32_t direction)
{
    if (direction < DIRECTION_DEFAULT || direction > DIRECTION_UP)
        return fail(GPIERR_INVALID_PARAMETER);
    return setAttribute(space, &Attributes::charDirection, &direction);
}
bool GpiSetTextAlignment(SpaceHandle space, int32_t horizontal, int32_t vertical)
{
    return setAttribute(space, &Attributes::horizontalAlignment, &horizontal) &&
           setAttribute(space, &Attributes::verticalAlignment, &vertical);
}

bool GpiQueryAttrs(SpaceHandle handle, int32_t kind, uint32_t, CharacterAttributes* record)
{
    const Space* space = findSpace(handle);
    if (!space)
        return false;
    if (kind != ATTRIBUTES_CHARACTER || !record)
        return fail(GPIERR_INVALID_PARAMETER);
    const Attributes& a = space->attributes;
    *record = {a.color,
               a.backColor,
               a.mix,
               a.backMix,
               a.fontId,
               a.charMode,
               a.charBox,
               a.charAngle,
               a.charShear,
               a.charDirection,
               a.horizontalAlignment,
               a.verticalAlignment};
    return true;
}

// A font that was deleted meanwhile gives way to the default one.
bool GpiSetAttrs(SpaceHandle handle, int32_t kind, uint32_t, uint32_t,
                 const CharacterAttributes* record)
{
    Space* space = findSpace(handle);
    if (!space)
        return false;
    if (kind != ATTRIBUTES_CHARACTER || !record)
        return fail(GPIERR_INVALID_PARAMETER);
    if (!space->isColor(record->color) || !space->isColor(record->backColor) ||
        record->mix < MIX_DEFAULT || record->mix > MIX_ONE || record->backMix < MIX_DEFAULT ||
        record->backMix > MIX_LEAVE_ALONE)
        return fail(GPIERR_INVALID_PARAMETER);
    Attributes& a = space->attributes;
    a.color = record->color;
    a.backColor = record->backColor;
    a.mix = record->mix;
    a.backMix = record->backMix;
    a.fontId = record->set && space->findSet(record->set) ? record->set : 0;
    a.charMode = record->mode;
    a.charBox = record->box;
    a.charAngle = record->angle;
    a.charShear = record->shear;
    a.charDirection = record->direction;
    a.horizontalAlignment = record->horizontalAlignment;
    a.verticalAlignment = record->verticalAlignment;
    space->forgetFont();
    return true;
}

int32_t GpiCharStringAt(SpaceHandle space, const PelPoint* point, int32_t count, const char* text)
{
    return std::max(GpiCharStringPosAt(space, point, nullptr, 0, count, text, nullptr), 0);
}

int32_t GpiCharStringPosAt(SpaceHandle handle, const PelPoint* point, const PelRect* rectangle,
                           uint32_t options, int32_t count, const char* text, const int32_t*)
{
    constexpr int32_t error = -1;
    Space* space = findSpace(handle);
    if (!space)
        return error;
    if (!point || !isText(count, text) || (options & CHARS_CLIP && !rectangle))
        return fail(GPIERR_INVALID_PARAMETER, error);

    const Writing writing(*space, count, text);
    const Transform transform = space->transform();
    // Strikes move with the transform, but keep their size and stand upright. All letters are
    // measured in pels, whatever the page's units.
    Transform turn;
    if (writing.line.font.isScalable()) {
        turn = writing.slant.then(Transform::of(space->attributes.model));
        turn.e = turn.f = 0;
    }
    const Vector start = transform.point(*point) + turn.direction({0, double(writing.rise)});

    TextPaint paint = {space->ink(), space->foreground()};
    paint.overpaints = space->overpaints();
    paint.background = space->backInk();
    Pels clip;
    if (options & CHARS_CLIP) {
        clip = clipOf(*rectangle, transform);
        paint.clip = clip.all();
    }
    return drawText(*space, writing.line, nearestPoint(start), turn, paint);
}

std::vector<CharacterPlace> graphics::placesOf(SpaceHandle handle, std::string_view text)
{
    const Space& space = spaceOrScreen(handle);
    return TextLine{space.font(), text, space.bidi}.places();
}

bool GpiQueryTextBox(SpaceHandle handle, int32_t count, const char* text, int32_t pointCount,
                     PelPoint* points)
{
    if (!isText(count, text) || pointCount < 0 || !points)
        return fail(GPIERR_INVALID_PARAMETER);
    const Writing writing(spaceOrScreen(handle), count, text);
    const PelRect box = writing.line.box();
    const PelPoint corners[] = {{box.left, box.top},
                                {box.left, box.bottom},
                                {box.right, box.top},
                                {box.right, box.bottom},
                                writing.line.end()};
    for (int32_t i = 0; i < pointCount && i < std::ssize(corners); ++i)
        points[i] =
            nearestPoint(writing.slant.point(PelPoint{corners[i].x, corners[i].y + writing.rise}));
    return true;
}
