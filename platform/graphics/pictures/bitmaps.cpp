/*
 * Keeps bitmaps as handles to shared pictures and answers the calls that make, select, describe
 * and copy them. A handle is looked up through pictureOf, which sets the error, and new pictures
 * get theirs through addBitmap. Spaces and patterns hold the picture itself besides the handle, so
 * it outlives a deleted handle for as long as one of them needs it.
 */
#include "platform/graphics/errors.h"
#include "platform/graphics/pictures/bitmap.h"
#include "platform/graphics/pictures/rows.h"
#include "platform/graphics/spaces/canvas.h"
#include <algorithm>
#include <string.h>

using namespace graphics;

namespace {

struct Bitmap
{
    std::shared_ptr<Picture> picture;
    void clear() { picture = nullptr; }
};
constinit HandleTable<Bitmap> bitmaps(HandleKind::bitmap, 1024);

// The colours stand behind the header, whatever its length.
const BitmapColor* colorsOf(const BitmapInfo* info)
{
    return reinterpret_cast<const BitmapColor*>(reinterpret_cast<const char*>(info) +
                                                info->header.length);
}

}

namespace graphics {

BitmapHandle addBitmap(std::shared_ptr<Picture> picture)
{
    // Callers pass on what Picture::make gave them without a check, so a failure there is reported
    // here.
    if (!picture)
        return fail(GPIERR_NO_MEMORY, BitmapHandle{0});
    auto [handle, bitmap] = bitmaps.add();
    if (!bitmap)
        return fail(WINERR_SYSTEM_LIMIT, BitmapHandle{0});
    bitmap->picture = std::move(picture);
    return handle;
}

std::shared_ptr<Picture> pictureOf(BitmapHandle handle)
{
    const Bitmap* bitmap = bitmaps.find(handle);
    return bitmap ? bitmap->picture : fail(GPIERR_INVALID_BITMAP, std::shared_ptr<Picture>());
}

}

BitmapHandle GpiCreateBitmap(SpaceHandle space, const void* header, uint32_t options,
                             const void* data, const BitmapInfo* info)
{
    if (!findSpace(space))
        return 0;
    PictureFormat format;
    if (!readHeader(header, format))
        return fail(GPIERR_INVALID_PARAMETER, BitmapHandle{0});
    // Checked before the picture is made, so that a bad format is told apart from a lack of
    // memory. A size beyond the limits of Picture::make still ends up as the latter.
    if (!isDepth(format.bits) || format.width == 0 || format.height == 0)
        return fail(GPIERR_INVALID_PARAMETER, BitmapHandle{0});

    std::shared_ptr<Picture> picture = Picture::make(format.width, format.height, format.bits);
    // Without options or data the bitmap stays black. When the description of the data is bad, the
    // picture just made goes away with its pointer.
    if (picture && options && data) {
        PictureFormat given;
        if (!readHeader(info, given) || !isDepth(given.bits) || given.width == 0)
            return fail(GPIERR_INVALID_PARAMETER, BitmapHandle{0});
        readRows(*picture, given, data, colorsOf(info));
        // Only between one-bit formats do two colours say it all: the first is shown for black,
        // the second for white.
        if (options & BITMAP_WITH_COLORS && format.bits == 1 && given.bits == 1)
            picture->colors = {rgbOf(colorsOf(info)[0]), rgbOf(colorsOf(info)[1])};
    }
    return addBitmap(std::move(picture));
}

bool GpiDeleteBitmap(BitmapHandle bitmap)
{
    return bitmaps.remove(bitmap) || fail(GPIERR_INVALID_BITMAP);
}

BitmapHandle GpiSetBitmap(SpaceHandle handle, BitmapHandle selected)
{
    constexpr BitmapHandle error = 0xFFFFFFFF;
    Space* space = findSpace(handle);
    if (!space)
        return error;
    if (!space->isMemory())
        return fail(GPIERR_INVALID_SPACE, error);
    // Zero takes the bitmap out of the space. A handle that is not found leaves the space as it
    // was, since nothing has been changed yet.
    std::shared_ptr<Picture> picture = selected ? pictureOf(selected) : nullptr;
    if (selected && !picture)
        return error;
    // The earlier bitmap may have been deleted while selected. Its handle is then no longer found,
    // and 0 is returned in place of a dead handle.
    BitmapHandle previous = bitmaps.find(space->bitmap) ? space->bitmap : 0;
    space->bitmap = selected;
    space->picture = std::move(picture);
    return previous;
}

// The pattern keeps its pels when the bitmap is gone.
bool GpiSetBitmapId(SpaceHandle handle, BitmapHandle tagged, int32_t id)
{
    Space* space = findSpace(handle);
    std::shared_ptr<Picture> picture = space ? pictureOf(tagged) : nullptr;
    return picture && space->keepSet({id, {}, std::move(picture)});
}

bool GpiQueryBitmapParameters(BitmapHandle handle, BitmapHeaderShort* header)
{
    const std::shared_ptr<Picture> picture = pictureOf(handle);
    if (!picture)
        return false;
    if (!header)
        return fail(GPIERR_INVALID_PARAMETER);
    *header = {sizeof *header, static_cast<uint16_t>(picture->width),
               static_cast<uint16_t>(picture->height), 1, picture->bits};
    return true;
}

bool GpiQueryBitmapInfoHeader(BitmapHandle handle, void* header)
{
    const std::shared_ptr<Picture> picture = pictureOf(handle);
    if (!picture)
        return false;
    // The caller tells by the first field how much room there is. Without a header the length
    // stays 0, which fits no form and is refused below.
    uint32_t length = 0;
    if (header)
        memcpy(&length, header, sizeof length);
    if (length == sizeof(BitmapHeaderShort))
        return GpiQueryBitmapParameters(handle, static_cast<BitmapHeaderShort*>(header));
    // Two forms are filled here: the full header and one that ends just before dataSize.
    if (length != sizeof(BitmapHeader) && length != offsetof(BitmapHeader, dataSize))
        return fail(GPIERR_INVALID_PARAMETER);
    // Fields that are not set below are handed out as zero.
    BitmapHeader full{};
    full.length = length;
    full.width = static_cast<uint32_t>(picture->width);
    full.height = static_cast<uint32_t>(picture->height);
    full.planes = 1;
    full.bits = picture->bits;
    full.dataSize = static_cast<uint32_t>(rowSize(full.width, full.bits) * full.height);
    // Only as much as the caller has room for; the shorter form gets no dataSize.
    memcpy(header, &full, length);
    return true;
}

int32_t GpiQueryBitmapBits(SpaceHandle handle, int32_t first, int32_t count, void* data,
                           BitmapInfo* info)
{
    constexpr int32_t error = -1;
    const Space* space = findSpace(handle);
    if (!space)
        return error;
    PictureFormat format;
    const Picture* picture = space->picture.get();
    if (!picture || !data || !readHeader(info, format) || !isDepth(format.bits) || first < 0 ||
        count < 0)
        return fail(GPIERR_INVALID_PARAMETER, error);
    // Keeps to rows that exist: of 100 rows, 50 from row 90 on become 10, and a start at or beyond
    // 100 gives 0, which is no error.
    count = std::min(count, picture->height - std::min(first, picture->height));
    writeRows(*picture, first, count, format.bits, data, const_cast<BitmapColor*>(colorsOf(info)));
    return count;
}

bool GpiQueryDeviceBitmapFormats(SpaceHandle space, int32_t count, int32_t* formats)
{
    static constexpr int32_t known[] = {1, 24, 1, 8, 1, 4, 1, 1}; // planes and bits, ours first
    if (!findSpace(space))
        return false;
    if (count < 0 || (count && !formats))
        return fail(GPIERR_INVALID_PARAMETER);
    // The count is of numbers, not of pairs, so an odd one ends after the planes. What goes beyond
    // the table is filled with zeros.
    for (int32_t i = 0; i < count; ++i)
        formats[i] = i < std::ssize(known) ? known[i] : 0;
    return true;
}

// Takes over the pels, which the picture releases with free, so they must come from malloc or
// calloc. That holds on failure too: without a handle the picture ends here and frees them. The
// depth stays at the default of 24.
BitmapHandle bitmapOfPels(uint32_t* pels, PelSize size)
{
    const auto picture = std::make_shared<Picture>();
    picture->width = size.cx;
    picture->height = size.cy;
    picture->pels.reset(pels);
    return addBitmap(picture);
}

// The pointer owns nothing and is good only while the bitmap or another holder keeps the picture.
// The top row comes first.
const uint32_t* pelsOfBitmap(BitmapHandle bitmap)
{
    const std::shared_ptr<Picture> picture = pictureOf(bitmap);
    return picture ? picture->pels.get() : nullptr;
}

BitmapHandle similarBitmap(BitmapHandle bitmap, PelSize size)
{
    const std::shared_ptr<Picture> other = pictureOf(bitmap);
    return other ? addBitmap(other->makeSimilar(size.cx, size.cy)) : 0;
}

BitmapHandle reorderedBitmap(BitmapHandle bitmap, const PelOrder& order)
{
    const std::shared_ptr<Picture> from = pictureOf(bitmap);
    if (!from)
        return 0;
    // The order gives the pel of the source for the target's lower left one, and the steps in the
    // source for one pel to the right and one up. When a step to the right leaves x alone, rows
    // come from columns and the sides change places.
    const bool isTurned = order.right.x == 0;
    const int32_t width = isTurned ? from->height : from->width;
    const int32_t height = isTurned ? from->width : from->height;
    auto to = from->makeSimilar(width, height);
    // Where rows come from columns, narrow strips keep near what is near.
    const int32_t strip = isTurned ? 16 : width;
    // Rows are stored from the top, so one pel up is a whole width back. In a source 100 wide, a
    // step right of (0, 1) gives -100 and one of (-1, 0) gives -1.
    const ptrdiff_t step = order.right.x - ptrdiff_t{order.right.y} * from->width;
    // If the new picture could not be made, nothing runs and addBitmap reports it.
    for (int32_t left = 0; to && left < width; left += strip)
        for (int32_t y = 0; y < height; ++y) {
            // For a source of 3 by 2 with start (2, 0), right (0, 1) and up (-1, 0), the target's
            // pel (0, 2) comes from (0, 0), and the one to its right from (0, 1).
            const int32_t x = order.start.x + left * order.right.x + y * order.up.x;
            const uint32_t* pel =
                from->row(order.start.y + left * order.right.y + y * order.up.y) + x;
            uint32_t* row = to->row(y) + left;
            for (int32_t i = 0, count = std::min(strip, width - left); i < count; ++i)
                row[i] = pel[i * step];
        }
    return addBitmap(std::move(to));
}
