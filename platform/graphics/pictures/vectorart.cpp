/*
 * Draws layers of path text into an artwork's pels by way of cairo. The caller sets the artwork's
 * size first, as drawLayers makes room for the pels by it and lets cairo draw right into them;
 * they must not move until the surface is gone. For each layer followPath turns the text into
 * cairo's current path, which the fill and then the stroke use in the colours that setColor
 * unpacks.
 */
#include "platform/graphics/pictures/vectorart.h"
#include <cairo.h>
#include <charconv>
#include <memory>
#include <numbers>
#include <string.h>

namespace graphics {
namespace {

void followPath(cairo_t* cairo, const char* path)
{
    // Other calls would look for the comma of the program's language.
    auto number = [&path, end = path + strlen(path)] {
        // from_chars does not skip blanks; it would stop there and leave the value 0.
        while (*path == ' ')
            ++path;
        double value = 0;
        path = std::from_chars(path, end, value).ptr;
        return value;
    };
    while (*path) {
        double n[6];
        auto read = [&](int count) {
            for (int i = 0; i < count; ++i)
                n[i] = number();
        };
        // Anything but a known letter, such as the blank between two commands, is passed over.
        switch (*path++) {
        case 'M':
            read(2), cairo_move_to(cairo, n[0], n[1]);
            break;
        case 'L':
            read(2), cairo_line_to(cairo, n[0], n[1]);
            break;
        case 'C':
            read(6), cairo_curve_to(cairo, n[0], n[1], n[2], n[3], n[4], n[5]);
            break;
        case 'Z':
            cairo_close_path(cairo);
            break;
        case 'O':
            read(3);
            cairo_new_sub_path(cairo);
            cairo_arc(cairo, n[0], n[1], n[2], 0, 2 * std::numbers::pi);
            cairo_close_path(cairo);
            break;
        case 'R':
            read(5);
            cairo_new_sub_path(cairo);
            // Cairo joins each arc to the one before with a line, which makes the sides. It goes
            // clockwise from the lower right corner: for R 3.5 5.5 25 21 2.5 the first arc's
            // middle is (26, 24).
            for (int corner = 0; corner < 4; ++corner) {
                const double x = corner == 0 || corner == 3 ? n[0] + n[2] - n[4] : n[0] + n[4];
                const double y = corner < 2 ? n[1] + n[3] - n[4] : n[1] + n[4];
                const double start = corner * std::numbers::pi / 2;
                cairo_arc(cairo, x, y, n[4], start, start + std::numbers::pi / 2);
            }
            cairo_close_path(cairo);
            break;
        }
    }
}

void setColor(cairo_t* cairo, uint32_t color)
{
    auto part = [color](int shift) { return (color >> shift & 0xFF) / 255.0; };
    cairo_set_source_rgba(cairo, part(16), part(8), part(0), part(24));
}

}

void drawLayers(Artwork& artwork, std::span<const Layer> layers, double scale, double turned)
{
    auto [width, height] = artwork.size;
    artwork.pels.resize(static_cast<size_t>(width) * static_cast<size_t>(height));
    cairo_surface_t* surface =
        cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(artwork.pels.data()),
                                            CAIRO_FORMAT_ARGB32, width, height, width * 4);
    cairo_t* cairo = cairo_create(surface);
    // The last of these calls works on a point first: scale, middle to the origin, turn, and back.
    // At 32 by 32 pels, scale 2 and one quarter turn, (8, 5.5) becomes (16, 11), (0, -5), (5, 0)
    // and at last (21, 16).
    cairo_translate(cairo, width / 2.0, height / 2.0);
    cairo_rotate(cairo, turned * std::numbers::pi / 2);
    cairo_translate(cairo, -width / 2.0, -height / 2.0);
    cairo_scale(cairo, scale, scale);
    cairo_set_line_join(cairo, CAIRO_LINE_JOIN_ROUND);
    cairo_set_line_cap(cairo, CAIRO_LINE_CAP_ROUND);
    for (const Layer& layer : layers) {
        followPath(cairo, layer.path);
        if (layer.fill) {
            setColor(cairo, layer.fill);
            cairo_fill_preserve(cairo);
        }
        if (layer.stroke) {
            setColor(cairo, layer.stroke);
            cairo_set_line_width(cairo, layer.width);
            cairo_stroke_preserve(cairo);
        }
        // Else the next layer would draw this path again, as both calls above keep it.
        cairo_new_path(cairo);
    }
    cairo_destroy(cairo);
    cairo_surface_destroy(surface);
}

}
