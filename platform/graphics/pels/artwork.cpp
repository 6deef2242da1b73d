/*
 * Blends and scales pictures whose colours are already multiplied by alpha. layOver puts each pel
 * through over, and resized weighs the old pels by the shares that sharesOf finds for columns and
 * rows apart. The sums are in whole numbers and round to the nearest.
 */
#include "platform/graphics/pels/artwork.h"
#include <algorithm>

namespace graphics {

uint32_t over(uint32_t pel, uint32_t below)
{
    // Alpha goes through the same sum as the colours. As long as no colour exceeds its alpha, a
    // byte stays within 255 and carries nothing into the next: alpha 128 over 255 gives 128 + 127
    // = 255.
    const uint32_t rest = 0xFF - (pel >> 24);
    uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8)
        result |= ((pel >> shift & 0xFF) + ((below >> shift & 0xFF) * rest + 127) / 255) << shift;
    return result;
}

namespace {
// A pel of the old size that a new one covers, and how much of it.
struct Share
{
    int32_t index;
    int64_t part;
};
}

static std::vector<Share> sharesOf(int64_t pel, int64_t oldSize, int64_t newSize)
{
    std::vector<Share> shares;
    // Measured so that all borders are whole numbers: an old pel is newSize long, a new one
    // oldSize. From 3 pels to 2, new pel 0 reaches from 0 to 3 and takes 2 parts of old pel 0 and
    // 1 of old pel 1.
    const int64_t start = pel * oldSize, end = start + oldSize;
    for (int64_t i = start / newSize; i * newSize < end; ++i)
        shares.push_back({static_cast<int32_t>(i),
                          std::min((i + 1) * newSize, end) - std::max(i * newSize, start)});
    return shares;
}

Artwork resized(const Artwork& from, PelSize size)
{
    if (size.cx == from.size.cx && size.cy == from.size.cy)
        return from;
    Artwork to{.size = size,
               .hotSpot = {from.hotSpot.x * size.cx / from.size.cx,
                           from.hotSpot.y * size.cy / from.size.cy}};
    std::vector<std::vector<Share>> columns;
    for (int32_t x = 0; x < size.cx; ++x)
        columns.push_back(sharesOf(x, from.size.cx, size.cx));
    // The parts of a new pel add up to the old width across and the old height down, so this
    // product is the divisor.
    const int64_t whole = int64_t{from.size.cx} * from.size.cy;
    for (int32_t y = 0; y < size.cy; ++y) {
        const std::vector<Share> rows = sharesOf(y, from.size.cy, size.cy);
        for (const std::vector<Share>& column : columns) {
            int64_t sums[4]{};
            for (const Share& row : rows)
                for (const Share& each : column) {
                    const uint32_t pel =
                        from.pels[size_t{1} * row.index * from.size.cx + each.index];
                    for (int part = 0; part < 4; ++part)
                        sums[part] += (pel >> part * 8 & 0xFF) * row.part * each.part;
                }
            uint32_t pel = 0;
            for (int part = 0; part < 4; ++part)
                pel |= static_cast<uint32_t>((sums[part] + whole / 2) / whole) << part * 8;
            to.pels.push_back(pel);
        }
    }
    return to;
}

void layOver(Artwork& ground, PelPoint place, const Artwork& picture)
{
    const PelSize& size = picture.size;
    const int32_t left = std::max(place.x, 0), right = std::min(place.x + size.cx, ground.size.cx);
    // A picture 4 high at y = 2 on a ground 10 high begins in row 4.
    const int32_t top = ground.size.cy - place.y - size.cy; // rows come from there
    for (int32_t y = std::max(top, 0); y < std::min(top + size.cy, ground.size.cy); ++y)
        for (int32_t x = left; x < right; ++x) {
            uint32_t& pel = ground.pels[size_t{1} * y * ground.size.cx + x];
            pel = over(picture.pels[size_t{1} * (y - top) * size.cx + x - place.x], pel);
        }
}

}
