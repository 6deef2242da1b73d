// A host library that lives on the host's C library draws what the run time has written.
#include "greeting.h"
#include <cairo.h>
#include <cstring>
#include <vector>

// cairo calls this for each piece of the PNG in turn; bytes is the vector whose address draw hands
// over, so the pieces join in order.
static cairo_status_t append(void* bytes, const unsigned char* data, unsigned length)
{
    auto& file = *static_cast<std::vector<unsigned char>*>(bytes);
    file.insert(file.end(), data, data + length);
    return CAIRO_STATUS_SUCCESS;
}

static std::vector<unsigned char> draw(const char* text)
{
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 300, 50);
    cairo_t* context = cairo_create(surface);
    cairo_select_font_face(context, "Liberation Sans", CAIRO_FONT_SLANT_NORMAL,
                           CAIRO_FONT_WEIGHT_BOLD);
    cairo_set_font_size(context, 30);
    cairo_move_to(context, 10, 35);
    cairo_show_text(context, text);
    cairo_destroy(context);
    std::vector<unsigned char> png;
    cairo_surface_write_to_png_stream(surface, append, &png);
    cairo_surface_destroy(surface);
    return png;
}

int main()
{
    char text[100];
    greet(text, "Ada");
    // An empty text gives a picture of the same size with nothing drawn, so only the greeting's
    // letters can make the two differ.
    std::vector<unsigned char> picture = draw(text), blank = draw("");
    // The size is tested first, so that memcmp has its four bytes to read.
    bool isPicture = picture.size() > 8 && std::memcmp(picture.data(), "\x89PNG", 4) == 0;
    return isPicture && picture != blank ? 0 : 1;
}
