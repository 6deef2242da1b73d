/*
 * Blends a picture of 32-bit pels into the canvases of a space, one clip rectangle at a time. The
 * place is bounded first, then the whole rectangle is measured if the space is measuring, and only
 * a space with display set goes on to draw.
 */
#include "platform/graphics/artwork.h"
#include "platform/graphics/canvas.h"

namespace graphics {

static uint32_t over(uint32_t pel, uint32_t below)
{
    // The colours of pel have to be multiplied by its alpha already, as they are added unscaled:
    // 0x80800000 over white gives red 0x80 + 127 = 0xFF.
    const uint32_t rest = 0xFF - (pel >> 24);
    uint32_t result = 0;
    for (int shift = 0; shift < 24; shift += 8)
        result |= ((pel >> shift & 0xFF) + ((below >> shift & 0xFF) * rest + 127) / 255) << shift;
    return result;
}

bool drawArtwork(SpaceHandle handle, PelPoint place, const Artwork& artwork)
{
    Space* space = findSpace(handle);
    if (!space)
        return false;
    const PelRect whole = moved({0, 0, artwork.size.cx, artwork.size.cy}, bounded(place));
    if (space->isMeasuring())
        measure(*space, std::span(&whole, 1));
    if (!space->attributes.display)
        return true;

    onEachCanvas(*space, [&](Canvas& canvas) {
        for (const PelRect& clip : canvas.clip()) {
            const PelRect r = intersect(whole, clip);
            if (isEmpty(r))
                continue;
            for (int32_t y = r.bottom; y < r.top; ++y) {
                // Rows are stored from the top down while y grows upwards: with whole.top 10, y =
                // 9 reads row 0.
                const uint32_t* from = artwork.pels.data() +
                                       ptrdiff_t{whole.top - 1 - y} * artwork.size.cx +
                                       (r.left - whole.left);
                for (uint32_t *to = canvas.at(r.left, y), *end = to + (r.right - r.left); to < end;
                     ++to)
                    *to = space->drawnColor(over(*from++, *to));
            }
            canvas.touch(r);
        }
    });
    return true;
}

}
