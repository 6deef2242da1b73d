// Pointers and icons from resources.
#include "platform/graphics/errors.h"
#include "platform/graphics/pictures/pointer.h"
#include "platform/graphics/pictures/resourcepicture.h"
#include "platform/window/resources.h"

// Its colours multiplied by its alpha, as smooth pictures have them.
static uint32_t multiplied(uint32_t pel)
{
    const uint32_t alpha = pel >> 24;
    uint32_t result = alpha << 24;
    // Adding 127 before the division rounds to the nearest value. With alpha 128, a colour byte of
    // 255 becomes (32640 + 127) / 255 = 128, and one of 100 becomes 50.
    for (int shift = 0; shift < 24; shift += 8)
        result |= ((pel >> shift & 0xFF) * alpha + 127) / 255 << shift;
    return result;
}

static graphics::Artwork artworkFrom(const ResourcePicture& picture)
{
    const ResourcePictureHeader& header = picture.header;
    graphics::Artwork artwork{
        {static_cast<int32_t>(header.width), static_cast<int32_t>(header.height)},
        {header.hotSpotX, header.hotSpotY}};
    // Widened before multiplying, as the product of two 32-bit numbers could overflow.
    artwork.pels.reserve(size_t{header.width} * header.height);
    // The rows change their order: of three, row 2 is appended first and row 0 last. The test
    // comes before the decrement takes effect, so the unsigned y ends the loop properly and a
    // height of 0 adds nothing.
    for (uint32_t y = header.height; y-- > 0;)
        for (uint32_t x = 0; x < header.width; ++x)
            artwork.pels.push_back(multiplied(picture.pels[size_t{y} * header.width + x]));
    return artwork;
}

PointerHandle WinLoadPointer(WindowHandle, ModuleHandle module, uint32_t id)
{
    const Resource* resource = neededResource(module, RESOURCE_POINTER, id);
    if (!resource)
        return 0;
    const PelSize usual = {WinQuerySysValue(WINDOW_DESKTOP, SV_CXPOINTER),
                           WinQuerySysValue(WINDOW_DESKTOP, SV_CYPOINTER)};
    ResourcePicture picture;
    if (!findResourcePicture(resource->data, resource->size, usual, picture))
        return fail(WINERR_RESOURCE_DAMAGED);

    graphics::Artwork artwork = artworkFrom(picture);
    // The marker in the horizontal hot spot tells an icon from a pointer. artworkFrom has copied
    // it as if it were a coordinate, so for icons the hot spot goes back to 0, 0.
    const bool isPointer = picture.header.hotSpotX != NO_HOTSPOT;
    if (!isPointer)
        artwork.hotSpot = {};
    return addPointer(std::move(artwork), isPointer);
}
