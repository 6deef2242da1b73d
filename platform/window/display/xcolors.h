// The colours of an X server's display, and our pictures in them. Those have a byte for each
// colour, red highest.
#pragma once
#include <cstddef>
#include <cstdint>
#include <xcb/xcb.h>

class XColors
{
public:
    // False when the display has no place for red, green and blue in each pel.
    bool use(xcb_connection_t* connection, const xcb_screen_t& screen);

    uint8_t depth() const { return bits; }
    xcb_visualid_t visual() const { return itsVisual; }
    xcb_colormap_t map() const { return itsMap; }

    // The display takes our pictures as they are.
    bool areOurs() const { return ours; }
    // Bytes of a row on the server.
    size_t rowSize(int32_t pels) const;
    // The row's last pel may need SPARE bytes behind it.
    void convert(const uint32_t* pels, int32_t count, uint8_t* row) const;
    static constexpr size_t SPARE = 3;

private:
    uint8_t bits = 0;
    xcb_visualid_t itsVisual = 0;
    xcb_colormap_t itsMap = 0;
    bool ours = false;
    size_t pelBits = 0, padBits = 0;
    uint32_t reds[256]{}, greens[256]{}, blues[256]{}; // where the server has them
};
