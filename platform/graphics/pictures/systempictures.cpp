/*
 * Blends a finished picture pel by pel into the canvases of a space, and hands its rectangle to
 * measure first when the space is measuring.
 */
#include "platform/graphics/pictures/systempictures.h"
#include "platform/graphics/spaces/canvas.h"

namespace graphics {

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
        canvas.within(whole, [&](const PelRect& r) {
            for (int32_t y = r.bottom; y < r.top; ++y) {
                // The artwork's rows run from the top down, y upwards: for 16 rows placed at y
                // 100, y 115 reads row 0 and y 100 row 15.
                const uint32_t* from = artwork.pels.data() +
                                       ptrdiff_t{whole.top - 1 - y} * artwork.size.cx +
                                       (r.left - whole.left);
                for (uint32_t *to = canvas.at(r.left, y), *end = to + (r.right - r.left); to < end;
                     ++to)
                    *to = space->drawnColor(over(*from++, *to) & PEL_BITS);
            }
            canvas.touch(r);
        });
    });
    return true;
}

}
