// Devices and spaces: how they come and go.
#include "platform/graphics/spaces.h"
#include "platform/graphics/fonts/font.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/spaces/space.h"

using namespace graphics;

namespace graphics {
namespace {

constinit HandleTable<Space> spaces(HandleKind::space, 64);

// A device is no more than its handle, so there is nothing to empty.
struct Device
{
    void clear() {}
};
constinit HandleTable<Device> devices(HandleKind::device, 64);

}

Space* findSpace(SpaceHandle handle)
{
    Space* space = spaces.find(handle);
    if (!space)
        fail(GPIERR_INVALID_SPACE);
    return space;
}

// Unlike findSpace, this sets no error. The space for the screen is made at the first need and
// never deleted, so the reference stays good.
const Space& spaceOrScreen(SpaceHandle handle)
{
    if (const Space* space = spaces.find(handle))
        return *space;
    // Its font is looked up before other threads see it.
    static const Space& screen = *[] {
        const auto* made = new Space;
        made->font();
        return made;
    }();
    return screen;
}

}

SpaceHandle openSpace(std::shared_ptr<WindowPlace> place, const char* font,
                      const pixman_region32_t* limit)
{
    auto [handle, space] = spaces.add();
    if (!space)
        return fail(WINERR_SYSTEM_LIMIT, 0);
    // This value alone tells window spaces from memory spaces, and so which call may close them.
    space->device = SCREEN_DEVICE;
    space->place = std::move(place);
    if (font)
        space->windowFont = font;
    // The flag tells an empty limit, which lets nothing be drawn, from no limit at all.
    if (limit) {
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
    // Memory spaces go through GpiDestroyPS, which in turn refuses those of the screen.
    if (space->isMemory())
        return fail(GPIERR_INVALID_SPACE);
    return spaces.remove(handle);
}

DeviceHandle DevOpenDC(uint32_t, int32_t type, const char*, int32_t, const char* const*,
                       DeviceHandle)
{
    // The screen needs no opening: its handle is a constant.
    if (type != DEVICE_MEMORY)
        return fail(GPIERR_INVALID_PARAMETER, 0);
    DeviceHandle device = devices.add().handle;
    if (!device)
        fail(WINERR_SYSTEM_LIMIT);
    return device;
}

DeviceHandle DevCloseDC(DeviceHandle device)
{
    // Success is zero here, and failure has all bits set. Spaces made on the device stay open.
    if (devices.remove(device))
        return 0;
    fail(GPIERR_INVALID_DEVICE);
    return 0xFFFFFFFF;
}

bool DevQueryCaps(DeviceHandle device, int32_t first, int32_t count, int32_t* values)
{
    if (device != SCREEN_DEVICE && !devices.find(device))
        return fail(GPIERR_INVALID_DEVICE);
    if (first < 0 || count < 0 || !values)
        return fail(GPIERR_INVALID_PARAMETER);
    for (int32_t i = 0; i < count; ++i) {
        // Added in 64 bits, because a first index near the largest 32-bit number would overflow.
        switch (int64_t{first} + i) {
        case CAPS_COLOR_BITCOUNT:
            values[i] = device == SCREEN_DEVICE ? screen().colorBits : 24; // bitmaps have all
            break;
        case CAPS_HORIZONTAL_FONT_RES:
        case CAPS_VERTICAL_FONT_RES:
            values[i] = fontResolution();
            break;
        default:
            // An unknown capability is answered with zero and does not make the call fail.
            values[i] = 0;
        }
    }
    return true;
}

// A space that is gone measured text for the screen.
DeviceHandle GpiQueryDevice(SpaceHandle handle)
{
    // Looked up without findSpace, so that a missing space leaves no error behind.
    const Space* space = spaces.find(handle);
    return space ? space->device : SCREEN_DEVICE;
}

SpaceHandle GpiCreatePS(uint32_t, DeviceHandle device, const PelSize* page, uint32_t options)
{
    if (!devices.find(device))
        return fail(GPIERR_INVALID_DEVICE, 0);
    auto [handle, space] = spaces.add();
    if (!space)
        return fail(WINERR_SYSTEM_LIMIT, 0);
    space->device = device;
    // Without a page the size stays zero, and pageTransform then scales by the units alone.
    if (page)
        space->attributes.page = *page;
    // No unit bits leave the default, which is pels.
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
    // Zero is allowed and takes the device away. The space still counts as one of memory, since
    // zero is not the screen's handle.
    if (!space->isMemory() || (device && !devices.find(device)))
        return fail(GPIERR_INVALID_DEVICE);
    space->device = device;
    return true;
}

bool GpiDestroyPS(SpaceHandle handle)
{
    const Space* space = findSpace(handle);
    if (!space)
        return false;
    if (!space->isMemory())
        return fail(GPIERR_INVALID_SPACE);
    return spaces.remove(handle);
}
