/*
 * Turns pels of the form 0xRRGGBB into the layout that an X screen wants. Choosing a visual has to
 * come first: it settles depth, colormap and row padding and fills a table of 256 values for each
 * colour. Converting then just looks up three values for each pel and joins them.
 */
#include "platform/window/display/xcolors.h"
#include <bit>
#include <string.h>

// The root's own visual, or else one beside it: displays of 8 bits prefer palettes.
static const xcb_visualtype_t* trueColorsOf(const xcb_screen_t& screen)
{
    const xcb_visualtype_t* found = nullptr;
    for (auto depth = xcb_screen_allowed_depths_iterator(&screen); depth.rem;
         xcb_depth_next(&depth))
        for (auto visual = xcb_depth_visuals_iterator(depth.data); visual.rem;
             xcb_visualtype_next(&visual)) {
            // Visuals with a palette have no masks, so a red mask of 0 rules out the root's own.
            if (visual.data->visual_id == screen.root_visual && visual.data->red_mask)
                return visual.data;
            if (!found && depth.data->depth == screen.root_depth &&
                visual.data->_class == XCB_VISUAL_CLASS_TRUE_COLOR)
                found = visual.data;
        }
    return found;
}

// A colour's highest bits in the mask's place. Displays that have more bits get them again below.
static void fill(uint32_t (&values)[256], uint32_t mask)
{
    // The byte is doubled to 16 bits and cut to the mask's width, so 0xFF fills the whole mask.
    // With 0xF800, 0x80 becomes 0x8080 >> 11 << 11 = 0x8000. The mask must not be 0 or wider than
    // 16 bits.
    const int shift = std::countr_zero(mask), width = std::popcount(mask);
    for (uint32_t value = 0; value < 256; ++value)
        values[value] = (value << 8 | value) >> (16 - width) << shift;
}

bool XColors::use(xcb_connection_t* connection, const xcb_screen_t& screen)
{
    const xcb_visualtype_t* found = trueColorsOf(screen);
    if (!found)
        return false;
    bits = screen.root_depth;
    itsVisual = found->visual_id;
    itsMap = screen.default_colormap;
    // A window needs a colormap made for its visual, and the default one is for the root's.
    if (itsVisual != screen.root_visual) {
        itsMap = xcb_generate_id(connection);
        xcb_create_colormap(connection, XCB_COLORMAP_ALLOC_NONE, itsMap, screen.root, itsVisual);
    }

    const xcb_setup_t* setup = xcb_get_setup(connection);
    for (auto format = xcb_setup_pixmap_formats_iterator(setup); format.rem;
         xcb_format_next(&format))
        if (format.data->depth == bits) {
            pelBits = format.data->bits_per_pixel;
            padBits = format.data->scanline_pad;
        }
    // Such pels already have the screen's layout; converting would only clear their top byte.
    ours = pelBits == 32 && found->red_mask == 0xFF0000 && found->green_mask == 0xFF00 &&
           found->blue_mask == 0xFF;
    fill(reds, found->red_mask);
    fill(greens, found->green_mask);
    fill(blues, found->blue_mask);
    // Converting steps by whole bytes, so a pel must fill at least one.
    return pelBits >= 8;
}

size_t XColors::rowSize(int32_t pels) const
{
    // Rounds up to the server's padding: 3 pels of 24 bits are 72 bits, padded to 96, so 12 bytes.
    return (static_cast<size_t>(pels) * pelBits + padBits - 1) / padBits * padBits / 8;
}

// Each pel writes four bytes, so the row needs room behind its last one: two bytes at 16 bits,
// three at 8.
void XColors::convert(const uint32_t* pels, int32_t count, uint8_t* row) const
{
    const size_t step = pelBits / 8;
    for (int32_t i = 0; i < count; ++i, row += step) {
        const uint32_t pel = pels[i];
        const uint32_t value = reds[pel >> 16 & 0xFF] | greens[pel >> 8 & 0xFF] | blues[pel & 0xFF];
        memcpy(row, &value, sizeof value); // the next pel covers what is too much
    }
}
