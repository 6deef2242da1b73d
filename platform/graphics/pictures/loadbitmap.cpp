// Bitmaps from resources.
#include "platform/graphics/errors.h"
#include "platform/graphics/pels/ink.h"
#include "platform/graphics/pictures/bitmap.h"
#include "platform/graphics/pictures/resourcepicture.h"
#include "platform/graphics/spaces/space.h"
#include "platform/kernel/modules.h"

using namespace graphics;

// Scales by picking the source pel at or below the place, without blending: from 4 pels to 3 it
// takes 0, 1 and 2; from 2 to 4 it takes 0, 0, 1 and 1. Null when the picture can't be made.
static std::shared_ptr<Picture> pictureFrom(const ResourcePicture& from, PelSize size)
{
    auto picture = Picture::make(static_cast<uint32_t>(size.cx), static_cast<uint32_t>(size.cy),
                                 from.header.bits);
    if (!picture)
        return nullptr;
    const uint64_t width = from.header.width, height = from.header.height;
    for (int32_t y = 0; y < size.cy; ++y) {
        const uint64_t fromY = static_cast<uint64_t>(y) * height / static_cast<uint64_t>(size.cy);
        const uint32_t* row = from.pels + fromY * width;
        for (int32_t x = 0; x < size.cx; ++x) {
            const uint64_t fromX =
                static_cast<uint64_t>(x) * width / static_cast<uint64_t>(size.cx);
            const uint32_t pel = row[fromX] & PEL_BITS;
            // A one-bit picture holds nothing but black and white, so its pels are reduced here.
            picture->row(y)[x] = picture->bits == 1 ? blackOrWhite(pel) : pel;
        }
    }
    return picture;
}

BitmapHandle GpiLoadBitmap(SpaceHandle space, ModuleHandle module, uint32_t id, int32_t width,
                           int32_t height)
{
    if (!findSpace(space))
        return 0;
    const Resource* resource = neededResource(module, RESOURCE_BITMAP, id);
    ResourcePicture found;
    // found points into the resource's own data, which must stay until pictureFrom has copied the
    // pels.
    if (!resource || !findResourcePicture(resource->data, resource->size, {width, height}, found))
        return fail(WINERR_RESOURCE_NOT_FOUND, 0);
    PelSize size = {width, height};
    // One side that isn't positive drops both: 32 by 0 gives the found picture's own size.
    if (width <= 0 || height <= 0)
        size = {static_cast<int32_t>(found.header.width),
                static_cast<int32_t>(found.header.height)};
    return addBitmap(pictureFrom(found, size));
}
