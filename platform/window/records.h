// Records that window calls and messages take. Coordinates grow upwards from the lower left corner.
#pragma once
#include "platform/graphics/pointers.h"
#include "platform/graphics/records.h"
#include <stddef.h>

using WindowHandle = uint32_t;
using QueueHandle = uint32_t;
using AnchorBlock = uint32_t;

// A message parameter or a message's answer. It may carry an address.
using MessageWord = uintptr_t;

constexpr uint16_t lowHalf(MessageWord word) { return static_cast<uint16_t>(word); }
constexpr uint16_t highHalf(MessageWord word) { return static_cast<uint16_t>(word >> 16); }
constexpr MessageWord halves(uint32_t low, uint32_t high)
{
    return (low & 0xFFFF) | (high & 0xFFFF) << 16;
}
// A point of a mouse message: signed halves, and above them what is left of each coordinate in a
// window that is larger than these can tell.
constexpr MessageWord pointWord(PelPoint point)
{
    const auto rest = [](int32_t coordinate) {
        return (static_cast<uint32_t>(coordinate) - static_cast<int16_t>(coordinate)) >> 16;
    };
    return halves(point.x, point.y) | halves(rest(point.x), rest(point.y)) << 32;
}
constexpr PelPoint pointOf(MessageWord word)
{
    const auto whole = [](uint16_t half, uint32_t rest) {
        return static_cast<int32_t>((rest << 16) + static_cast<int16_t>(half));
    };
    // All bits are set above a signed number that a program made of the halves.
    const MessageWord above = word >> 32 == UINT32_MAX ? 0 : word >> 32;
    return {whole(lowHalf(word), lowHalf(above)), whole(highHalf(word), highHalf(above))};
}
// A negative answer, as wide as the word.
constexpr MessageWord signedWord(intptr_t value) { return static_cast<MessageWord>(value); }

// The whole character of a key message; 0 = none, or only the two bytes of one made by a program.
constexpr uint32_t characterOf(MessageWord p2) { return static_cast<uint32_t>(p2 >> 32); }
// What else the key stands for in shortcuts: a Latin letter where its layout has none, or a digit
// that needs the shift key there; else 0.
constexpr uint32_t shortcutCharacterOf(MessageWord p1) { return static_cast<uint32_t>(p1 >> 32); }

using WindowProcedure = MessageWord (*)(WindowHandle window, uint32_t message, MessageWord p1,
                                        MessageWord p2);

enum PositionFlag : uint32_t {
    POS_SIZE = 0x01,
    POS_MOVE = 0x02,
    POS_ORDER = 0x04,
    POS_SHOW = 0x08,
    POS_HIDE = 0x10,
    POS_NOADJUST = 0x40, // the window is not asked
};

// Lies in arrays; a call may take two of them as one block.
struct WindowPosition
{
    uint32_t flags;
    int32_t cy, cx;
    int32_t y, x;
    WindowHandle behind; // the sibling in front, or WINDOW_TOP, WINDOW_BOTTOM
    WindowHandle window;
    uint32_t reserved[2];
};
static_assert(sizeof(WindowPosition) == 36);

struct QueueMessage
{
    WindowHandle window;
    uint32_t id;
    MessageWord p1, p2;
    uint32_t time;
    PelPoint pointer; // in desktop coordinates
};

enum TrackFlag : uint32_t {
    TF_LEFT = 0x1,
    TF_BOTTOM = 0x2,
    TF_RIGHT = 0x4,
    TF_TOP = 0x8,
    TF_MOVE = 0xF,
    TF_INSIDE = 0x80, // stays inside the boundary
};

struct TrackInfo
{
    int32_t cxBorder, cyBorder;
    int32_t cxGrid, cyGrid;
    int32_t cxKeyboard, cyKeyboard; // distance of an arrow key
    PelRect track;
    PelRect boundary;
    PelSize minimum, maximum;
    uint32_t flags;
};

enum WindowParamsStatus : uint32_t {
    PARAMS_TEXT = 0x01,
    PARAMS_CONTROLDATA = 0x02,
    PARAMS_PRESPARAMS = 0x04,
    PARAMS_TEXTLENGTH = 0x08,
    PARAMS_CONTROLDATASIZE = 0x10,
    PARAMS_PRESPARAMSSIZE = 0x20,
};

struct WindowParams
{
    uint32_t status;
    uint32_t textLength;
    char* text;
    uint32_t presParamsSize;
    void* presParams;
    uint32_t controlDataSize;
    void* controlData;
};

// What an owner is asked to draw or measure.
struct OwnerItem
{
    WindowHandle window;
    SpaceHandle space;
    uint32_t state, attribute;
    uint32_t oldState, oldAttribute;
    PelRect rectangle;
    int32_t item;
    MessageWord handle;
};

enum SwitchVisibility : uint32_t { SWITCH_HIDDEN = 1, SWITCH_VISIBLE = 4 };
enum SwitchJump : uint32_t { SWITCH_NOT_JUMPABLE = 1, SWITCH_JUMPABLE = 2 };

struct SwitchEntry
{
    WindowHandle window;
    PointerHandle icon;
    uint32_t program;
    uint32_t process;
    uint32_t session;
    uint32_t visibility;
    uint32_t jump;
    char title[64]; // maybe padded with blanks, maybe without a NUL
};

struct ErrorInfo
{
    uint32_t detailCount;
    uint32_t error;
    const char* text;
};

struct SystemColor
{
    int32_t index;
    int32_t color;
};
