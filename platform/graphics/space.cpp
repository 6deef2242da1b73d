/*
 * Keeps the drawing spaces and memory devices behind their handles, and turns the attributes of a
 * space into what drawing needs: inks, brushes and the transform to pels. Spaces come in two
 * kinds, told apart by their device: those of the screen, from openSpace to closeSpace, and those
 * of memory devices, from GpiCreatePS to GpiDestroyPS. Neither closing call accepts the other
 * kind. Calls that fail record an error and return a value that says so.
 */
#include "platform/graphics/space.h"
#include "platform/graphics/font.h"
#include "platform/window/errors.h"
#include <algorithm>

using namespace graphics;

namespace graphics {
namespace {

// Set up before constructors of globals run, so that even these may ask for a space.
constinit HandleTable<Space> spaces(HandleKind::space, 64);

// A device has no state here; all that counts is whether its handle is valid.
struct Device
{
    void clear() {}
};
constinit HandleTable<Device> devices(HandleKind::device, 64);
// This number is not handed out by the table, so code that accepts the screen has to compare with
// it before looking there.
constexpr DeviceHandle screenDevice = 0x100;

}

// The error is already recorded when this returns null, so callers just give up.
Space* findSpace(SpaceHandle handle)
{
    Space* space = spaces.find(handle);
    if (!space)
        fail(GPIERR_INVALID_SPACE);
    return space;
}

const Space& spaceOrScreen(SpaceHandle handle)
{
    static const Space& screen = *new Space;
    const Space* space = spaces.find(handle);
    return space ? *space : screen;
}

// The clip, the device and the surface stay; clear() drops these too.
void Space::resetAttributes()
{
    attributes = {};
    sets.clear();
    path.clear();
    pathState = PathState::none;
    forgetFont();
}

// Takes back all that openSpace and GpiCreatePS set. A field added to either has to be reset here
// as well.
void Space::clear()
{
    resetAttributes();
    dropClip();
    device = 0;
    place = nullptr;
    surface = nullptr;
    windowFont.clear();
    bitmap = 0;
    picture = nullptr;
    limit.clear();
    isLimited = false;
}

void Space::clipTo(RegionHandle region, const Area& shape)
{
    clipRegion = region;
    clip = shape;
    // An empty shape is still a clip. Only this flag tells it from no clip at all, as dropClip()
    // leaves an empty area too.
    isClipped = true;
    isStale = true;
}

void Space::dropClip()
{
    clipRegion = 0;
    clip.clear();
    isClipped = false;
    isStale = true;
}

// The same outline is handed out at each call, so a second call empties what the first caller may
// still be using. The same goes for emptyPels().
Outline& Space::emptyOutline()
{
    workOutline.clear();
    return workOutline;
}

Pels& Space::emptyPels()
{
    workPels.clear();
    return workPels;
}

// The result points into sets and is gone once resetAttributes() clears them.
SetEntry* Space::findSet(int32_t id)
{
    auto found = std::find_if(sets.begin(), sets.end(),
                              [id](const SetEntry& entry) { return entry.id == id; });
    return found == sets.end() ? nullptr : &*found;
}

Ink Space::ink() const { return rasterOf(codeOfMix(attributes.mix)).with(foreground()); }

Ink Space::backInk() const
{
    // The default differs for the background: it leaves alone what is below. codeOfMix cannot know
    // which of the two it is asked for, so the choice is made here.
    int32_t mix = attributes.backMix == MIX_DEFAULT ? MIX_LEAVE_ALONE : attributes.backMix;
    return rasterOf(codeOfMix(mix)).with(background());
}

Brush Space::fillBrush() const { return patternBrush(ink(), backInk(), codeOfMix(attributes.mix)); }

// Neither mix has a say here, unlike in fillBrush(): colours and pictures simply replace what is
// below.
Brush Space::patternBrush() const
{
    return patternBrush({0, foreground()}, {0, background()}, ROP_SRCCOPY);
}

// The code is for pictures that bring their own colours.
Brush Space::patternBrush(Ink front, Ink back, uint8_t code) const
{
    const PelPoint origin = attributes.patternOrigin;
    const SetEntry* entry = attributes.patternSet ? findSet(attributes.patternSet) : nullptr;
    // A set that is unknown or has no picture is no error; the numbered pattern takes its place.
    if (!entry || !entry->picture)
        return Brush::pattern(attributes.pattern, origin, front, back);
    // Pictures of one bit take their colours from the two inks, and the code goes unused. For
    // others it is the other way round.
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
        // Other units count as pels, which makes the scale below exactly 1. The lambda's return
        // type is deduced, so each branch has to give a double.
        return double(fontResolution());
    };
    Transform result;
    // Pels per unit: at 96 pels per inch and 254 low metric units per inch, a unit is about 0.38
    // pels.
    result.a = result.d = fontResolution() / unitsPerInch(attributes.units);
    if (attributes.hasViewport) {
        const PelRect& port = attributes.viewport;
        result.e = port.left;
        result.f = port.bottom;
        // A page stretched over the viewport replaces the scale of the units: with a page 400 wide
        // and a viewport from 100 to 300, the scale is 0.5 and x = 400 lands on 300. Without a
        // usable page size the viewport only moves the origin; an empty one would squeeze
        // everything to nothing.
        if (attributes.page.cx > 0 && attributes.page.cy > 0 && !isEmpty(port)) {
            result.a = (double(port.right) - port.left) / attributes.page.cx;
            result.d = (double(port.top) - port.bottom) / attributes.page.cy;
        }
    }
    return result;
}

Transform Space::transform() const { return Transform::of(attributes.model).then(pageTransform()); }

}

SpaceHandle openSpace(std::shared_ptr<WindowPlace> place, const char* font,
                      const pixman_region32_t* limit)
{
    auto [handle, space] = spaces.add();
    if (!space) {
        fail(WINERR_SYSTEM_LIMIT);
        return 0;
    }
    space->device = screenDevice;
    space->place = std::move(place);
    if (font)
        space->windowFont = font;
    if (limit) {
        // The space gets its own copy, so the caller keeps its region. The cast only suits the
        // signature, as the source is just read.
        pixman_region32_copy(space->limit.get(), const_cast<pixman_region32_t*>(limit));
        space->isLimited = true;
    }
    return handle;
}

bool closeSpace(SpaceHandle handle)
{
    const Space* space = findSpace(handle);
    if (!space)
        return false;
    if (space->device != screenDevice)
        return fail(GPIERR_INVALID_SPACE);
    return spaces.remove(handle);
}

DeviceHandle DevOpenDC(uint32_t, int32_t type, const char*, int32_t, const char* const*,
                       DeviceHandle)
{
    if (type != DEVICE_MEMORY) {
        fail(GPIERR_INVALID_PARAMETER);
        return 0;
    }
    // The handle is 0 when the table is full.
    DeviceHandle device = devices.add().handle;
    if (!device)
        fail(WINERR_SYSTEM_LIMIT);
    return device;
}

// Unlike the other calls here, this one returns 0 for success.
DeviceHandle DevCloseDC(DeviceHandle device)
{
    if (devices.remove(device))
        return 0;
    fail(GPIERR_INVALID_DEVICE);
    return 0xFFFFFFFF;
}

bool DevQueryCaps(DeviceHandle device, int32_t first, int32_t count, int32_t* values)
{
    if (device != screenDevice && !devices.find(device))
        return fail(GPIERR_INVALID_DEVICE);
    if (first < 0 || count < 0 || !values)
        return fail(GPIERR_INVALID_PARAMETER);
    for (int32_t i = 0; i < count; ++i) {
        // Added in 64 bits, as first + i could overflow near the largest number. Values not listed
        // here are answered with 0, not with an error.
        switch (int64_t{first} + i) {
        case CAPS_COLOR_BITCOUNT:
            values[i] = 24;
            break;
        case CAPS_HORIZONTAL_FONT_RES:
        case CAPS_VERTICAL_FONT_RES:
            values[i] = fontResolution();
            break;
        default:
            values[i] = 0;
        }
    }
    return true;
}

// A space that is gone measured text for the screen.
DeviceHandle GpiQueryDevice(SpaceHandle handle)
{
    const Space* space = spaces.find(handle);
    return space ? space->device : screenDevice;
}

SpaceHandle GpiCreatePS(uint32_t, DeviceHandle device, const PelSize* page, uint32_t options)
{
    if (!devices.find(device)) {
        fail(GPIERR_INVALID_DEVICE);
        return 0;
    }
    auto [handle, space] = spaces.add();
    if (!space) {
        fail(WINERR_SYSTEM_LIMIT);
        return 0;
    }
    space->device = device;
    if (page)
        space->attributes.page = *page;
    // Only the bits for the units are used; when these are zero, the default units stay.
    if (options & UNITS_MASK)
        space->attributes.units = options & UNITS_MASK;
    return handle;
}

// Memory spaces stay usable without their device: only a bitmap is drawn on.
bool GpiAssociate(SpaceHandle handle, DeviceHandle device)
{
    Space* space = findSpace(handle);
    if (!space)
        return false;
    // Device 0 is accepted and detaches the space. A space of the screen cannot change its device,
    // or closeSpace would no longer know it.
    if (space->device == screenDevice || (device && !devices.find(device)))
        return fail(GPIERR_INVALID_DEVICE);
    space->device = device;
    return true;
}

bool GpiDestroyPS(SpaceHandle handle)
{
    const Space* space = findSpace(handle);
    if (!space)
        return false;
    // A detached space has device 0 and so can still be destroyed.
    if (space->device == screenDevice)
        return fail(GPIERR_INVALID_SPACE);
    return spaces.remove(handle);
}
