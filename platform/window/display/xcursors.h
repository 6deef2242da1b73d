// Mouse pointers on the X server: the user's own theme for the system's, pictures for the rest.
#pragma once
#include "platform/graphics/pictures/pointer.h"
#include "platform/window/records.h"
#include <vector>
#include <xcb/render.h>
#include <xcb/xcb_cursor.h>

// False also for a picture that no request to the server can hold; trying ends the connection.
bool queryPictureForServer(xcb_connection_t* connection, PointerHandle pointer,
                           graphics::Artwork& picture);

class XCursors
{
public:
    void use(xcb_connection_t* connection, xcb_screen_t* screen);
    xcb_cursor_t find(PointerHandle pointer);

private:
    void open();
    xcb_cursor_t make(PointerHandle pointer);

    xcb_connection_t* connection = nullptr;
    xcb_screen_t* screen = nullptr;
    xcb_cursor_context_t* theme = nullptr;
    xcb_render_pictformat_t format = 0; // of pictures with alpha; 0 = the server has none
    std::vector<std::pair<PointerHandle, xcb_cursor_t>> known; // the newest last
};
