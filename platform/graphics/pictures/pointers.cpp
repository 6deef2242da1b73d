/*
 * Keeps pointers and icons in a handle table and gives them out in two forms. The artwork, with
 * alpha and its top row first, is what gets shown; the mask and colour bitmaps are for programs
 * that ask. WinCreatePointerIndirect joins bitmaps into artwork, and WinQueryPointerInfo splits
 * artwork into bitmaps when there is no mask yet. Each pointer owns the bitmaps in its info.
 * System pointers are made once, shared and kept from being destroyed, unless a copy is asked for.
 */
#include "platform/graphics/pointers.h"
#include "platform/graphics/errors.h"
#include "platform/graphics/pels/ink.h"
#include "platform/graphics/pictures/bitmap.h"
#include "platform/graphics/pictures/pointer.h"
#include "platform/graphics/spaces/handles.h"
#include <algorithm>
#include <string.h>

using namespace graphics;

namespace {

struct Pointer
{
    PointerInfo info{}; // without mask and colours until somebody asks for them
    Artwork artwork;
    Artwork resizedArtwork; // the latest, if any
    bool isShared = false;

    // The bitmaps belong to the pointer, so they go before their handles are overwritten.
    void clear()
    {
        for (BitmapHandle bitmap : {info.mask, info.color, info.smallMask, info.smallColor})
            if (bitmap)
                GpiDeleteBitmap(bitmap);
        *this = {};
    }
};
constinit HandleTable<Pointer> pointers(HandleKind::pointer, 256);

Pointer* findPointer(PointerHandle handle)
{
    Pointer* pointer = pointers.find(handle);
    if (!pointer)
        fail(GPIERR_INVALID_POINTER);
    return pointer;
}

std::shared_ptr<Picture> copyOf(const Picture& picture)
{
    auto copy = picture.makeSimilar(picture.width, picture.height);
    if (copy)
        std::copy_n(picture.pels.get(), picture.pelCount(), copy->pels.get());
    return copy;
}

// The colour before it was multiplied by the alpha.
uint32_t plainColor(uint32_t pel)
{
    // No alpha gives black and spares the division. A part of 0x40 under alpha 0x80 becomes 0x7F;
    // min keeps a part larger than its alpha from spilling into the next one.
    const uint32_t alpha = pel >> 24;
    uint32_t color = 0;
    for (int shift = 0; alpha && shift < 24; shift += 8)
        color |= std::min((pel >> shift & 0xFF) * 0xFF / alpha, 0xFFu) << shift;
    return color;
}

// The mask's upper half lets through what is more than half transparent; nothing is inverted.
void splitArtwork(const Artwork& artwork, PointerInfo& info)
{
    const auto width = static_cast<uint32_t>(artwork.size.cx);
    const auto height = static_cast<uint32_t>(artwork.size.cy);
    auto mask = Picture::make(width, 2 * height, 1), color = Picture::make(width, height, 24);
    if (!mask || !color)
        return;
    for (size_t i = 0; i < artwork.pels.size(); ++i) {
        const bool isOpaque = artwork.pels[i] >> 24 >= 0x80;
        // The first half of the pels is the upper half of the mask, since pels lie top row first
        // while row() counts from the bottom.
        mask->pels[i] = isOpaque ? BLACK : WHITE;
        color->pels[i] = isOpaque ? plainColor(artwork.pels[i]) : BLACK;
    }
    info.mask = addBitmap(std::move(mask));
    info.color = addBitmap(std::move(color));
}

// Which only the mask itself can tell.
bool invertsPels(const Picture& mask)
{
    // The lower half lies last in memory. White there either inverts, under an open mask, or
    // paints white where there is no colour picture.
    const uint32_t* end = mask.pels.get() + mask.pelCount();
    return std::any_of(end - mask.pelCount() / 2, end, [](uint32_t pel) { return pel != BLACK; });
}

// Where nothing is let through, the colour picture, or the mask's lower half, shows.
Artwork joinBitmaps(const PointerInfo& info)
{
    const std::shared_ptr<Picture> mask = pictureOf(info.mask);
    const auto color = info.color ? inOwnColors(pictureOf(info.color)) : nullptr;
    if (!mask)
        return {};
    Artwork artwork;
    artwork.size = {mask->width, mask->height / 2};
    artwork.hotSpot = {info.hotSpotX, info.hotSpotY};
    artwork.pels.reserve(mask->pelCount() / 2);
    for (int32_t y = artwork.size.cy - 1; y >= 0; --y)
        for (int32_t x = 0; x < artwork.size.cx; ++x) {
            // row() starts at the bottom, so the upper half is one pointer height further up.
            const bool isOpen = mask->row(y + artwork.size.cy)[x] != BLACK;
            const uint32_t inverted = mask->row(y)[x];
            const bool hasColor = color && x < color->width && y < color->height;
            // Open and inverted gives opaque black, as artwork can't invert. Where the mask is
            // closed, the lower half flips the colour, and a missing or smaller colour picture
            // counts as black, so that white in the lower half shows white.
            const uint32_t shown = isOpen ? BLACK : (hasColor ? color->row(y)[x] : 0) ^ inverted;
            constexpr uint32_t opaque = 0xFF000000;
            artwork.pels.push_back(isOpen && !inverted ? 0 : opaque | shown);
        }
    return artwork;
}

}

PointerHandle addPointer(Artwork artwork, bool isPointer)
{
    auto [handle, pointer] = pointers.add();
    if (!pointer)
        return fail(WINERR_SYSTEM_LIMIT, 0);
    pointer->info.isPointer = isPointer;
    pointer->info.hotSpotX = artwork.hotSpot.x;
    pointer->info.hotSpotY = artwork.hotSpot.y;
    pointer->artwork = std::move(artwork);
    return handle;
}

bool queryPointerArtwork(PointerHandle handle, Artwork& artwork)
{
    const Pointer* pointer = findPointer(handle);
    if (!pointer)
        return false;
    artwork = pointer->artwork;
    return true;
}

bool queryPointerSize(PointerHandle handle, PelSize& size)
{
    const Pointer* pointer = findPointer(handle);
    if (!pointer)
        return false;
    size = pointer->artwork.size;
    return true;
}

bool queryPointerArtwork(PointerHandle handle, Artwork& artwork, PelSize size)
{
    static constinit std::mutex resizing;
    Pointer* pointer = findPointer(handle);
    if (!pointer)
        return false;
    // Its own size needs neither the lock nor the kept copy.
    if (size == pointer->artwork.size)
        return queryPointerArtwork(handle, artwork);
    // Held until the copy is out, or another thread could put a different size in its place.
    std::lock_guard guard(resizing);
    if (size != pointer->resizedArtwork.size)
        pointer->resizedArtwork = resized(pointer->artwork, size);
    artwork = pointer->resizedArtwork;
    return true;
}

PointerHandle WinCreatePointerIndirect(uint32_t, const PointerInfo* info)
{
    if (!info)
        return fail(GPIERR_INVALID_PARAMETER, 0);
    const BitmapHandle rest[] = {info->color, info->smallMask, info->smallColor};
    const auto isThere = [](BitmapHandle bitmap) { return !bitmap || pictureOf(bitmap); };
    if (!pictureOf(info->mask) || !std::all_of(std::begin(rest), std::end(rest), isThere))
        return 0;

    auto [handle, pointer] = pointers.add();
    if (!pointer)
        return fail(WINERR_SYSTEM_LIMIT, 0);
    pointer->artwork = joinBitmaps(*info);
    pointer->info = *info;
    // Without inverted pels the artwork says enough, and WinQueryPointerInfo makes both bitmaps
    // anew from it when asked.
    if (!invertsPels(*pictureOf(info->mask)))
        pointer->info.mask = pointer->info.color = 0;
    // info still has the caller's handles here. Copies take their place, so the caller may delete
    // its own and clear won't touch them.
    for (BitmapHandle PointerInfo::*bitmap : {&PointerInfo::mask, &PointerInfo::color,
                                              &PointerInfo::smallMask, &PointerInfo::smallColor})
        if (BitmapHandle& taken = pointer->info.*bitmap)
            taken = addBitmap(copyOf(*pictureOf(taken)));
    return handle;
}

bool WinQueryPointerInfo(PointerHandle handle, PointerInfo* info)
{
    static constinit std::mutex splitting;
    Pointer* pointer = findPointer(handle);
    if (!pointer)
        return false;
    if (!info)
        return fail(GPIERR_INVALID_PARAMETER);
    // Two first queries at once would otherwise both split, and one pair of bitmaps would be lost.
    std::lock_guard guard(splitting);
    if (!pointer->info.mask)
        splitArtwork(pointer->artwork, pointer->info);
    *info = pointer->info;
    return true;
}

bool WinDestroyPointer(PointerHandle handle)
{
    const Pointer* pointer = findPointer(handle);
    if (!pointer)
        return false;
    // Shared system pointers are refused, since WinQuerySysPointer gives the same handle to later
    // callers too.
    return (!pointer->isShared && pointers.remove(handle)) || fail(GPIERR_INVALID_POINTER);
}

PointerHandle WinQuerySysPointer(uint32_t, int32_t id, bool copy)
{
    static constinit std::mutex lock;
    static constinit PointerHandle shared[POINTER_PROGRAM + 1]{};
    if (id < POINTER_ARROW || id > POINTER_PROGRAM)
        return fail(GPIERR_INVALID_PARAMETER, 0);
    std::lock_guard guard(lock);
    if (!copy && shared[id])
        return shared[id];
    Artwork artwork = drawSystemPointer(id);
    if (artwork.pels.empty())
        return fail(GPIERR_INVALID_PARAMETER, 0);
    const bool isPointer = id < POINTER_APPLICATION || id == POINTER_NOT_ALLOWED;
    const PointerHandle made = addPointer(std::move(artwork), isPointer);
    // Marked as shared before the handle gets out. A failed one isn't kept, so the next call tries
    // again.
    if (!copy && made) {
        pointers.find(made)->isShared = true;
        shared[id] = made;
    }
    return made;
}

BitmapHandle WinGetSysBitmap(uint32_t, int32_t id)
{
    const Artwork artwork = drawSystemBitmap(id);
    if (artwork.pels.empty())
        return fail(GPIERR_INVALID_PARAMETER, 0);
    auto picture = Picture::make(static_cast<uint32_t>(artwork.size.cx),
                                 static_cast<uint32_t>(artwork.size.cy), 24);
    // Artwork and picture both have the top row first, so the index is the same.
    for (size_t i = 0; picture && i < artwork.pels.size(); ++i)
        picture->pels[i] = artwork.pels[i] & PEL_BITS;
    return addBitmap(std::move(picture));
}
