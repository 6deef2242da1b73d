// A memory space with a bitmap to draw on, whose pels can be looked at. With 8 bits its edges are
// hard.
#pragma once
#include "platform/graphics/graphics.h"

// Owns a device, a space on it and a bitmap, acquired in that order. The conversion to SpaceHandle
// lets a sheet be passed straight to the Gpi and Win calls. It cannot be copied, since both copies
// would release the same handles.
class Sheet
{
public:
    explicit Sheet(uint32_t width = 64, uint32_t height = 64, uint16_t bits = 8)
        : device(DevOpenDC(1, DEVICE_MEMORY, "*", 0, nullptr, 0))
    {
        const PelSize page{};
        space = GpiCreatePS(1, device, &page, UNITS_PELS | SPACE_MICRO | SPACE_ASSOCIATE);
        const BitmapHeader header = {sizeof header, width, height, 1, bits};
        bitmap = GpiCreateBitmap(space, &header, 0, nullptr, nullptr);
        GpiSetBitmap(space, bitmap);
        // Switches the space from colour indices to RGB values, so that tests can draw with
        // 0xRRGGBB and read the same number back with pel.
        GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    }
    ~Sheet()
    {
        // Undoes the constructor backwards: the bitmap leaves the space before it is deleted, and
        // the space goes before its device.
        GpiSetBitmap(space, 0);
        GpiDeleteBitmap(bitmap);
        GpiDestroyPS(space);
        DevCloseDC(device);
    }
    Sheet(const Sheet&) = delete;

    operator SpaceHandle() const { return space; }

    int32_t pel(int32_t x, int32_t y) const
    {
        const PelPoint point = {x, y};
        return GpiQueryPel(space, &point);
    }
    void fill(const PelRect& rectangle, int32_t color) { WinFillRect(space, &rectangle, color); }
    void moveTo(int32_t x, int32_t y)
    {
        const PelPoint point = {x, y};
        GpiMove(space, &point);
    }
    int32_t lineTo(int32_t x, int32_t y)
    {
        const PelPoint point = {x, y};
        return GpiLine(space, &point);
    }
    int32_t box(int32_t control, int32_t x, int32_t y, int32_t rounding = 0)
    {
        const PelPoint corner = {x, y};
        return GpiBox(space, control, &corner, rounding, rounding);
    }

    // How many pels of the area have the colour.
    int32_t count(int32_t color, const PelRect& area) const
    {
        int32_t sum = 0;
        // The top and right edges are exclusive: {0, 0, 20, 20} covers 400 pels.
        for (int32_t y = area.bottom; y < area.top; ++y)
            for (int32_t x = area.left; x < area.right; ++x)
                sum += pel(x, y) == color;
        return sum;
    }

    SpaceHandle space = 0;
    BitmapHandle bitmap = 0;

private:
    DeviceHandle device;
};
