/*
 * Draws the dragged images once, faded, into a square of 256 pels a side with the hot spot in its
 * middle. For each sign, show() lays a system pointer over a copy of that square at its first use,
 * trims the result and keeps the handle for later calls. The destructor puts back the pointer that
 * was shown before and destroys those made here. Positions count from the bottom, while the pels
 * are stored from the top row down.
 */
#include "platform/services/dragpointer.h"
#include "platform/graphics/pictures/bitmap.h"
#include "platform/graphics/pictures/pointer.h"
#include "platform/graphics/pictures/vectorart.h"
#include "platform/window/core/core.h"
#include "platform/window/drawing.h"
#include <algorithm>
#include <stdlib.h>

using graphics::Artwork, graphics::Layer;

// Farther from the pointer nothing shows: hosts bear no pointers of any size.
constexpr int32_t REACH = 128;

static Artwork bitmapArtwork(BitmapHandle bitmap)
{
    constexpr uint32_t opaque = 0xFF000000;
    Artwork artwork;
    const auto picture = graphics::inOwnColors(graphics::pictureOf(bitmap));
    if (!picture)
        return artwork;
    artwork.size = {picture->width, picture->height};
    // The alpha byte is set for all pels, so that black ones don't count as empty.
    for (size_t i = 0; i < picture->pelCount(); ++i)
        artwork.pels.push_back(opaque | picture->pels[i]);
    return artwork;
}

// Its points may lie on all sides of the hot spot, which they count from.
static Artwork polygonArtwork(const DragImage& image)
{
    const auto* first = reinterpret_cast<const PelPoint*>(image.image);
    const std::span points(first, first ? image.pointCount : 0);
    if (points.empty())
        return {};
    // Starts at the hot spot, so that this is always inside. The points are clamped only for the
    // box, which keeps the picture small and the sums from overflowing. The margin fits the line
    // of width 3: around the middle of pel x it covers x - 1 up to x + 2.
    PelRect box{};
    for (const PelPoint& point : points) {
        const int32_t x = std::clamp(point.x, -2 * REACH, 2 * REACH);
        const int32_t y = std::clamp(point.y, -2 * REACH, 2 * REACH);
        box = {std::min(box.left, x - 1), std::min(box.bottom, y - 1), std::max(box.right, x + 2),
               std::max(box.top, y + 2)};
    }
    std::string path;
    // The path counts from the top and goes through the pels' middles. Points (0,0) and (10,5)
    // give a box from (-1,-1) to (12,7) and the path "M 1.5 6.5 L 11.5 1.5".
    for (const PelPoint& point : points)
        path += (path.empty() ? "M " : " L ") + std::to_string(int64_t{point.x} - box.left) +
                ".5 " + std::to_string(int64_t{box.top} - 1 - point.y) + ".5";
    if (image.flags & DRAGIMAGE_CLOSED)
        path += " Z";
    // The broad white line lies under the narrow dark one, so that the shape shows on light and
    // dark ground.
    const Layer lines[] = {{path.c_str(), 0, 0xFFFFFFFF, 3}, {path.c_str(), 0, 0xFF1D2229, 1}};
    Artwork artwork{.size = sizeOf(box), .hotSpot = {-box.left, -box.bottom}};
    drawLayers(artwork, lines, 1);
    return artwork;
}

static Artwork artworkOf(const DragImage& image)
{
    Artwork artwork;
    if (image.flags & DRAGIMAGE_ICON) {
        queryPointerArtwork(static_cast<PointerHandle>(image.image), artwork);
        artwork.hotSpot = {}; // that of a pointer doesn't count here
    } else if (image.flags & DRAGIMAGE_BITMAP) {
        artwork = bitmapArtwork(static_cast<BitmapHandle>(image.image));
    } else {
        artwork = polygonArtwork(image);
    }
    const PelSize size = image.size;
    if (image.flags & DRAGIMAGE_STRETCH && size.cx > 0 && size.cy > 0 && !artwork.pels.empty())
        artwork = resized(artwork, {std::min(size.cx, 2 * REACH), std::min(size.cy, 2 * REACH)});
    return artwork;
}

// The target has to be seen through it.
static void fade(Artwork& artwork, uint32_t percent)
{
    for (uint32_t& pel : artwork.pels) {
        uint32_t faded = 0;
        // Alpha shrinks along with the colours, as premultiplied pels need it. Each byte is
        // rounded down: 0xFFFFFFFF at 50 percent becomes 0x7F7F7F7F.
        for (int shift = 0; shift < 32; shift += 8)
            faded |= (pel >> shift & 0xFF) * percent / 100 << shift;
        pel = faded;
    }
}

// Without the empty rows and columns at the edges, the pointer's own place always inside.
static Artwork trimmed(const Artwork& artwork)
{
    // Begins with the one pel of the hot spot, so even an empty picture keeps a size of 1 by 1.
    PelRect used{artwork.hotSpot.x, artwork.hotSpot.y, artwork.hotSpot.x + 1,
                 artwork.hotSpot.y + 1};
    for (int32_t y = 0; y < artwork.size.cy; ++y)
        for (int32_t x = 0; x < artwork.size.cx; ++x)
            if (artwork.pels[size_t{1} * (artwork.size.cy - 1 - y) * artwork.size.cx + x])
                used = {std::min(used.left, x), std::min(used.bottom, y),
                        std::max(used.right, x + 1), std::max(used.top, y + 1)};
    Artwork result{.size = sizeOf(used),
                   .hotSpot = {artwork.hotSpot.x - used.left, artwork.hotSpot.y - used.bottom}};
    result.pels.resize(size_t{1} * result.size.cx * result.size.cy);
    layOver(result, {-used.left, -used.bottom}, artwork);
    return result;
}

static PointerHandle shownPointer()
{
    CoreLock lock(coreMutex);
    return inputFocus.shape;
}

DragPointer::DragPointer(std::span<const DragImage> images)
    : things{.size = {2 * REACH, 2 * REACH}, .hotSpot = {REACH, REACH}}, before(shownPointer())
{
    things.pels.resize(size_t{1} * things.size.cx * things.size.cy);
    // Runs from the last to the first, since what is laid later covers what is there. Testing
    // before counting down also lets an empty span through.
    for (size_t i = images.size(); i-- > 0;) { // the first on top
        Artwork artwork = artworkOf(images[i]);
        fade(artwork, images[i].flags & DRAGIMAGE_TRANSPARENT ? 50 : 80);
        // An image's offset says where its hot spot goes, not its corner. With x = 10 and a hot
        // spot at 1, the left edge lands at 128 + 10 - 1 = 137.
        layOver(things,
                {REACH + images[i].x - artwork.hotSpot.x, REACH + images[i].y - artwork.hotSpot.y},
                artwork);
    }
}

DragPointer::~DragPointer()
{
    // First, so that none of the pointers destroyed below is still the one shown.
    WinSetPointer(WINDOW_DESKTOP, before);
    for (const auto& [sign, pointer] : made)
        WinDestroyPointer(pointer);
}

// A mark at the arrow's foot.
static constexpr Layer plus[] = {{"O 23 23 6", 0xFFFFFFFF, 0xFF1D2229, 1},
                                 {"M 19.5 23 L 26.5 23 M 23 19.5 L 23 26.5", 0, 0xFF1D2229, 1.6}};
static constexpr Layer chain[] = {
    {"O 23 23 6", 0xFFFFFFFF, 0xFF1D2229, 1},
    {"M 20.5 25.5 L 25.5 20.5 M 21.5 20.5 L 25.5 20.5 L 25.5 24.5", 0, 0xFF1D2229, 1.6}};

static void mark(Artwork& pointer, std::span<const Layer> layers)
{
    // The marks are drawn for a field of 32 units; a pointer 64 pels wide gets them at twice the
    // size.
    constexpr double field = 32;
    drawLayers(pointer, layers, pointer.size.cx / field);
}

PointerHandle DragPointer::make(Sign sign) const
{
    Artwork pointer =
        graphics::drawSystemPointer(sign == REFUSED ? POINTER_NOT_ALLOWED : POINTER_ARROW);
    if (sign == COPIES)
        mark(pointer, plus);
    else if (sign == LINKS)
        mark(pointer, chain);
    // A copy, because the other signs need the things without this arrow.
    Artwork all = things;
    layOver(all, {REACH - pointer.hotSpot.x, REACH - pointer.hotSpot.y}, pointer);
    return addPointer(trimmed(all), true);
}

void DragPointer::show(Sign sign)
{
    // A sign not seen before gets a zero handle here, which means that its pointer is still to be
    // made.
    PointerHandle& pointer = made[sign];
    if (!pointer)
        pointer = make(sign);
    WinSetPointer(WINDOW_DESKTOP, pointer);
}
