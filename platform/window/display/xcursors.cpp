#include "platform/window/display/xcursors.h"
#include "platform/graphics/pointers.h"
#include "platform/window/display/xreply.h"
#include "platform/window/window.h"

void XCursors::use(xcb_connection_t* itsConnection, xcb_screen_t* itsScreen)
{
    connection = itsConnection;
    screen = itsScreen;
}

void XCursors::open()
{
    std::unique_lock lock(answerMutex);
    xcb_cursor_context_new(connection, screen, &theme);
    const xcb_query_extension_reply_t* render = xcb_get_extension_data(connection, &xcb_render_id);
    lock.unlock();
    if (!render || !render->present)
        return;
    auto formats = answerOf(xcb_render_query_pict_formats_reply, connection,
                            xcb_render_query_pict_formats(connection));
    if (!formats)
        return;
    for (auto f = xcb_render_query_pict_formats_formats_iterator(formats.get()); f.rem;
         xcb_render_pictforminfo_next(&f))
        if (f.data->depth == 32 && f.data->direct.alpha_mask == 0xFF &&
            f.data->direct.alpha_shift == 24 && f.data->direct.red_shift == 16)
            format = f.data->id;
}

static const char* themeName(int32_t id)
{
    switch (id) {
    case POINTER_ARROW:
        return "left_ptr";
    case POINTER_TEXT:
        return "xterm";
    case POINTER_WAIT:
        return "watch";
    case POINTER_MOVE:
        return "fleur";
    case POINTER_SIZE_NWSE:
        return "bottom_right_corner";
    case POINTER_SIZE_NESW:
        return "bottom_left_corner";
    case POINTER_SIZE_WE:
        return "sb_h_double_arrow";
    case POINTER_SIZE_NS:
        return "sb_v_double_arrow";
    case POINTER_NOT_ALLOWED:
        return "crossed_circle";
    default:
        return nullptr;
    }
}

static xcb_cursor_t themeCursor(xcb_cursor_context_t* theme, PointerHandle pointer)
{
    for (int32_t id = POINTER_ARROW; theme && id <= POINTER_NOT_ALLOWED; ++id)
        if (const char* name = themeName(id))
            if (WinQuerySysPointer(WINDOW_DESKTOP, id, false) == pointer)
                return xcb_cursor_load_cursor(theme, name);
    return XCB_NONE;
}

bool queryPictureForServer(xcb_connection_t* connection, PointerHandle pointer,
                           graphics::Artwork& picture)
{
    constexpr size_t besides = 16; // the request's own numbers, in 32 bits like the pels
    return queryPointerArtwork(pointer, picture) &&
           picture.pels.size() + besides <= xcb_get_maximum_request_length(connection);
}

xcb_cursor_t XCursors::make(PointerHandle pointer)
{
    if (xcb_cursor_t cursor = themeCursor(theme, pointer))
        return cursor;
    graphics::Artwork picture;
    if (!format || !queryPictureForServer(connection, pointer, picture) || picture.pels.empty())
        return XCB_NONE;

    constexpr uint8_t depth = 32;
    const auto width = static_cast<uint16_t>(picture.size.cx);
    const auto height = static_cast<uint16_t>(picture.size.cy);
    const xcb_pixmap_t pixmap = xcb_generate_id(connection);
    const xcb_gcontext_t graphics = xcb_generate_id(connection);
    const xcb_render_picture_t source = xcb_generate_id(connection);
    const xcb_cursor_t cursor = xcb_generate_id(connection);
    xcb_create_pixmap(connection, depth, pixmap, screen->root, width, height);
    xcb_create_gc(connection, graphics, pixmap, 0, nullptr);
    xcb_put_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, pixmap, graphics, width, height, 0, 0, 0,
                  depth, static_cast<uint32_t>(picture.pels.size() * 4),
                  reinterpret_cast<const uint8_t*>(picture.pels.data()));
    xcb_render_create_picture(connection, source, pixmap, format, 0, nullptr);
    xcb_render_create_cursor(connection, cursor, source, static_cast<uint16_t>(picture.hotSpot.x),
                             static_cast<uint16_t>(height - 1 - picture.hotSpot.y));
    xcb_render_free_picture(connection, source);
    xcb_free_gc(connection, graphics);
    xcb_free_pixmap(connection, pixmap);
    return cursor;
}

xcb_cursor_t XCursors::find(PointerHandle pointer)
{
    constexpr size_t most = 32;
    if (known.empty())
        open();
    for (const auto& [itsPointer, cursor] : known)
        if (itsPointer == pointer)
            return cursor;
    if (known.size() == most) {
        if (known.front().second)
            xcb_free_cursor(connection, known.front().second);
        known.erase(known.begin());
    }
    return known.emplace_back(pointer, make(pointer)).second;
}
