/*
 * Holds the state of a space and works out from it what a drawing call needs: where pels may land,
 * the inks and brushes, the font and the transforms. The drawable area, the font and what the
 * place last said are kept between calls and marked as out of date when their sources change. So a
 * new clip has to come through clipTo or dropClip, and a change to the sets or the character box
 * has to be followed by forgetFont. drawableIn reads the copy of the visible region that
 * followPlace makes, so followPlace has to run first for a window that has moved.
 */
#include "platform/graphics/spaces/space.h"
#include "platform/graphics/fonts/font.h"
#include "platform/graphics/look.h"
#include <algorithm>
#include <atomic>

// One switch for all spaces, atomic because it may be turned while other threads draw.
static constinit std::atomic<bool> isSmooth = true;

void setSmoothing(bool smooth) { isSmooth = smooth; }

namespace graphics {
void Space::resetAttributes()
{
    attributes = {};
    sets.clear();
    path.clear();
    pathState = PathState::none;
    // The font may come from a set or the character box, which have just been reset.
    forgetFont();
}

void Space::clear()
{
    resetAttributes();
    // This also marks the drawable area as unknown, which covers the limit and the place that are
    // taken away below.
    dropClip();
    device = 0;
    place = nullptr;
    surface = nullptr;
    isStale = true;
    windowFont.clear();
    bidi = BIDI_STANDARD;
    bitmap = 0;
    picture = nullptr;
    limit.clear();
    isLimited = false;
    // Many closed spaces wait for their next use.
    workPels = {};
    softLines = {};
}

void Space::clipTo(RegionHandle region, const Area& shape)
{
    clipRegion = region;
    clip = shape;
    isClipped = true;
    drawableOf = notKnown;
}

void Space::dropClip()
{
    clipRegion = 0;
    clip.clear();
    isClipped = false;
    drawableOf = notKnown;
}

void Space::followPlace()
{
    // Needs a place, since neither this test nor the lock below checks for null.
    if (knowsPlace())
        return;
    // Under the lock the surface, origin, region and count belong together. A later change raises
    // the count, and the next call copies again.
    std::lock_guard guard(place->lock);
    surface = place->surface;
    origin = place->origin;
    pixman_region32_copy(visible.get(), &place->visible);
    // From the surface's coordinates into the window's: with the origin at (100, 50), the pel
    // (120, 60) becomes (20, 10).
    visible.move({-origin.x, -origin.y});
    seenChanges = place->changes.load();
    isStale = false;
    drawableOf = notKnown;
}

// The picture's size counts too: nothing is ever drawn outside it.
std::span<const PelRect> Space::drawableIn(const PelRect& all)
{
    // The result is kept for the box it was made for. The value notKnown has its corners the wrong
    // way round, so no real box equals it and the area is worked out anew.
    if (drawableOf != all) {
        drawable = Area(all);
        if (place)
            drawable.intersect(visible);
        if (isLimited)
            drawable.intersect(limit);
        if (isClipped)
            drawable.intersect(clip);
        drawableOf = all;
    }
    // The rectangles belong to the kept area, so they hold only until it is worked out again.
    return drawable.rectangles();
}

bool Space::isToBeCutOut() const { return picture && picture->pels[0] == PINK; }

bool Space::hasShades() const
{
    constexpr uint16_t fewColors = 8; // bits for each pel
    // Any window will do, but a memory space needs a picture of more than 8 bits; with neither
    // there are no shades.
    return isSmooth && (place || (picture && picture->bits > fewColors));
}

bool Space::isSoft() const
{
    return hasShades() && (!place || place->isPainted) && !isMeasuring() && overpaints();
}

Outline& Space::emptyOutline()
{
    workOutline.clear();
    return workOutline;
}

Pels& Space::emptyPels(const PelRect& box)
{
    workPels.begin(box);
    return workPels;
}

SetEntry* Space::findSet(int32_t id)
{
    // The result points into the vector, so adding or clearing sets may leave it dangling.
    auto found = std::find_if(sets.begin(), sets.end(),
                              [id](const SetEntry& entry) { return entry.id == id; });
    return found == sets.end() ? nullptr : &*found;
}

bool Space::keepSet(SetEntry entry)
{
    constexpr int32_t largestId = 254;
    // Zero has to stay out, because in the attributes it means that no set is chosen.
    if (entry.id < 1 || entry.id > largestId)
        return fail(GPIERR_INVALID_PARAMETER);
    if (SetEntry* known = findSet(entry.id))
        *known = std::move(entry);
    else
        sets.push_back(std::move(entry));
    // The entry may be the very one that the kept font was made from.
    forgetFont();
    return true;
}

const Font& Space::font() const
{
    if (knownFont)
        return *knownFont;
    // No id, an unknown id and the id of a bitmap all lead to the window's font, or to the
    // system's when the window has none.
    const SetEntry* entry = attributes.fontId ? findSet(attributes.fontId) : nullptr;
    FontRequest request = entry && !entry->picture
                              ? requestFont(entry->font)
                              : parseFontText(windowFont.empty() ? lookFont() : windowFont.c_str());
    const FixedSize& box = attributes.charBox;
    // The character box counts only for a font without a point size, and only when both sides are
    // given.
    if (request.points == 0 && box.cx && box.cy) {
        auto pels = [](Fixed length) {
            // Rounds to the nearest pel without the sign: 10.5 gives 11, -12 gives 12, and 0.2 is
            // raised to 1. The wider type keeps the sum and the lowest negative value from
            // overflowing.
            const int64_t rounded = (std::abs(int64_t{length}) + FIXED_ONE / 2) / FIXED_ONE;
            return static_cast<int32_t>(std::clamp<int64_t>(rounded, 1, largestEm));
        };
        request.em = {pels(box.cx), pels(box.cy)};
    }
    knownFont = Font::find(request);
    return *knownFont;
}

Ink Space::ink() const { return rasterOf(codeOfMix(attributes.mix)).with(foreground()); }

Ink Space::backInk() const
{
    // By default the background leaves alone what is there, so only the front of a pattern or text
    // is drawn.
    int32_t mix = attributes.backMix == MIX_DEFAULT ? MIX_LEAVE_ALONE : attributes.backMix;
    return rasterOf(codeOfMix(mix)).with(background());
}

Brush Space::fillBrush() const { return patternBrush(ink(), backInk(), codeOfMix(attributes.mix)); }

Brush Space::patternBrush() const
{
    return patternBrush({0, foreground()}, {0, background()}, ROP_SRCCOPY);
}

// The code is for pictures that bring their own colours.
Brush Space::patternBrush(Ink front, Ink back, uint8_t code) const
{
    // Patterns go along with a drawing that is moved or zoomed, so that its parts fit together when
    // each is painted by itself. In one that turns they would jump with each degree.
    const Transform transform = this->transform();
    const PelPoint origin = transform.keepsBoxes()
                                ? nearestPoint(transform.point(attributes.patternOrigin))
                                : attributes.patternOrigin;
    const SetEntry* entry = attributes.patternSet ? findSet(attributes.patternSet) : nullptr;
    // A set that is gone or holds a font falls back to the built-in pattern of the attributes.
    if (!entry || !entry->picture)
        return Brush::pattern(attributes.pattern, origin, front, back);
    // Pictures of one bit have no colours of their own and take both inks; deeper ones keep
    // theirs, unless the target itself has one bit.
    if (entry->picture->bits == 1)
        return Brush::twoColorPicture(entry->picture, origin, front, back);
    return Brush::picture(isOneBit() ? oneBitCopy(*entry->picture) : entry->picture, origin, code);
}

Transform Space::pageTransform() const
{
    constexpr double millimetres = 25.4;
    auto unitsPerInch = [](uint32_t units) {
        switch (units) {
        case UNITS_LOW_METRIC:
            return millimetres * 10;
        case UNITS_HIGH_METRIC:
            return millimetres * 100;
        case UNITS_LOW_ENGLISH:
            return 100.0;
        case UNITS_HIGH_ENGLISH:
            return 1000.0;
        case UNITS_TWIPS:
            return 1440.0;
        }
        return double(fontResolution());
    };
    Transform result;
    // Pels for each unit: at 120 pels an inch, low metric gives 120 / 254, about 0.47. Unlisted
    // units divide the resolution by itself, which gives 1.
    result.a = result.d = fontResolution() / unitsPerInch(attributes.units);
    if (attributes.hasViewport) {
        const PelRect& port = attributes.viewport;
        result.e = port.left;
        result.f = port.bottom;
        // The viewport stretches the page only when both have a size, which also avoids dividing
        // by zero; otherwise it just moves the origin. A page 100 wide in a port from 10 to 210
        // has scale 2, so 50 lands on 110.
        if (attributes.page.cx > 0 && attributes.page.cy > 0 && !isEmpty(port)) {
            result.a = (double(port.right) - port.left) / attributes.page.cx;
            result.d = (double(port.top) - port.bottom) / attributes.page.cy;
        }
    }
    return result;
}

Transform Space::transform() const { return Transform::of(attributes.model).then(pageTransform()); }

}
