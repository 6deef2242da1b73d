// Bitmaps and copying between them and spaces.
#pragma once
#include "platform/graphics/records.h"
#include "platform/kernel/calls.h"
#include "platform/kernel/modules.h"

// Calls take and fill any of three headers; the length in front says which.
struct BitmapHeaderShort
{
    uint32_t length; // 12
    uint16_t width, height, planes, bits;
};
struct BitmapHeader
{
    uint32_t length; // 16 for the fields up to bits, 64 for all
    uint32_t width, height;
    uint16_t planes, bits; // 1, 4, 8 or 24 bits
    uint32_t dataSize;
    uint32_t colorEncoding;
    uint32_t reserved[10];
};
static_assert(sizeof(BitmapHeaderShort) == 12 && sizeof(BitmapHeader) == 64);

struct BitmapColor
{
    uint8_t blue, green, red, reserved;
};
struct BitmapInfo
{
    BitmapHeader header;
    BitmapColor colors[256]; // as many as the depth has; none at 24 bits
};

enum : uint32_t {
    BITMAP_WITH_DATA = 4,
    // A one-bit bitmap shows those of its table, not those of the space that it is drawn in.
    BITMAP_WITH_COLORS = 8,
};

// The result's bit for pattern P, source S and target D is bit 4P + 2S + D of the code.
enum RasterOperation : int32_t {
    ROP_NOTSRCCOPY = 0x33,
    ROP_SRCINVERT = 0x66,
    ROP_SRCAND = 0x88,
    ROP_SRCCOPY = 0xCC,
    ROP_SRCPAINT = 0xEE,
};

// What becomes of rows and columns that a smaller target has no room for.
enum ShrinkOption : uint32_t { SHRINK_OR, SHRINK_AND, SHRINK_IGNORE };
// Beside it: a one-bit bitmap takes the colours of the space, even if it has its own.
constexpr uint32_t IN_SPACE_COLORS = 0x10;

// Turns and mirrors: where the new picture's lower left pel comes from, and the way there to the
// pels on its right and above it.
struct PelOrder
{
    PelPoint start, right, up;
};

LAYER_CALLS_BEGIN

BitmapHandle GpiCreateBitmap(SpaceHandle space, const void* header, uint32_t options,
                             const void* data, const BitmapInfo* info);
BitmapHandle GpiLoadBitmap(SpaceHandle space, ModuleHandle module, uint32_t id, int32_t width,
                           int32_t height);
bool GpiDeleteBitmap(BitmapHandle bitmap);

// Selects into a memory space. Answers the bitmap selected before, REGION_ERROR's value on error.
BitmapHandle GpiSetBitmap(SpaceHandle space, BitmapHandle bitmap);
bool GpiSetBitmapId(SpaceHandle space, BitmapHandle bitmap, int32_t id);

bool GpiQueryBitmapParameters(BitmapHandle bitmap, BitmapHeaderShort* header);
bool GpiQueryBitmapInfoHeader(BitmapHandle bitmap, void* header);
int32_t GpiQueryBitmapBits(SpaceHandle space, int32_t first, int32_t count, void* data,
                           BitmapInfo* info);
bool GpiQueryDeviceBitmapFormats(SpaceHandle space, int32_t count, int32_t* formats);
int32_t GpiQueryPel(SpaceHandle space, const PelPoint* point);
// Takes over memory from calloc() as a bitmap of 24 bits: pels of red << 16 | green << 8 | blue,
// the top row first.
BitmapHandle bitmapOfPels(uint32_t* pels, PelSize size);
// Those of a bitmap, as long as it is there.
const uint32_t* pelsOfBitmap(BitmapHandle bitmap);
// A new bitmap with the pels of another.
BitmapHandle reorderedBitmap(BitmapHandle bitmap, const PelOrder& order);
// A black one that otherwise is like another.
BitmapHandle similarBitmap(BitmapHandle bitmap, PelSize size);

// Points: target lower left, target upper right (exclusive), source lower left.
int32_t GpiBitBlt(SpaceHandle target, SpaceHandle source, int32_t count, const PelPoint* points,
                  int32_t operation, uint32_t option);
// Points: target lower left, target upper right (inclusive), source lower left, source upper right
// (exclusive). Stretches when the sizes differ.
int32_t GpiWCBitBlt(SpaceHandle target, BitmapHandle source, int32_t count, const PelPoint* points,
                    int32_t operation, uint32_t option);

LAYER_CALLS_END
