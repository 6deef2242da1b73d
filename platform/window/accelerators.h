// Tables of keys that give a command before the focus window sees them. A table is set on a window,
// where it serves all windows inside, or on a thread's queue. It belongs to who made or loaded it
// and may be destroyed while it is in force.
#pragma once
#include "platform/kernel/modules.h"
#include "platform/window/window.h"
#include <string_view>

using AccelTableHandle = uint32_t;

enum AcceleratorFlag : uint16_t {
    AF_CHAR = 0x0001, // the key is a character; of two bytes the first one is the low one
    AF_VIRTUALKEY = 0x0002,
    AF_SCANCODE = 0x0004,
    AF_SHIFT = 0x0008,
    AF_CONTROL = 0x0010,
    AF_ALT = 0x0020,
    AF_LONEKEY = 0x0040,    // pressed and released with no other in between
    AF_SYSCOMMAND = 0x0100, // gives WM_SYSCOMMAND
    AF_HELP = 0x0200,       // gives WM_HELP
    // With a character above U+07FF, whose code point the key holds the lower half of: one more
    // than the upper half.
    AF_PLANE = 0xF800,
};

struct Accelerator
{
    uint16_t flags; // AcceleratorFlag bits
    uint16_t key;   // character, VirtualKey or scan code
    uint16_t command;
};
static_assert(sizeof(Accelerator) == 6);

constexpr int32_t planeShift = 11;

// The key for one character, by its bytes in UTF-8 or a classic code page.
inline Accelerator acceleratorFor(std::string_view character)
{
    const auto byte = [=](size_t i) { return static_cast<uint8_t>(character[i]); };
    const size_t length = character.size();
    if (length <= 2)
        return {AF_CHAR, static_cast<uint16_t>(byte(0) | (length == 2 ? byte(1) << 8 : 0)), 0};
    uint32_t codePoint = byte(0) & 0x7F >> length;
    for (size_t i = 1; i < length; ++i)
        codePoint = codePoint << 6 | (byte(i) & 0x3F);
    const uint32_t plane = (codePoint >> 16) + 1;
    return {static_cast<uint16_t>(AF_CHAR | plane << planeShift), static_cast<uint16_t>(codePoint),
            0};
}
// 0 for one that the key alone holds.
inline char32_t codePointIn(const Accelerator& entry)
{
    const uint32_t plane = entry.flags >> planeShift;
    return plane ? (plane - 1) << 16 | entry.key : 0;
}

// The entries follow.
struct AcceleratorTable
{
    uint16_t count;
    uint16_t codePage;

    const Accelerator* entries() const { return reinterpret_cast<const Accelerator*>(this + 1); }
};
static_assert(sizeof(AcceleratorTable) == 4);

// To the active window: which one gets the commands of the thread's keys.
constexpr uint32_t WM_QUERYCOMMANDED = 0x42E;

LAYER_CALLS_BEGIN
AccelTableHandle WinLoadAccelTable(AnchorBlock anchor, ModuleHandle module, uint32_t id);
AccelTableHandle WinCreateAccelTable(AnchorBlock anchor, const AcceleratorTable* table);
// The bytes copied; without a buffer, the bytes there are.
uint32_t WinCopyAccelTable(AccelTableHandle table, AcceleratorTable* buffer, uint32_t size);
bool WinDestroyAccelTable(AccelTableHandle table);
// Window 0 stands for the thread's queue, table 0 for none.
bool WinSetAccelTable(AnchorBlock anchor, AccelTableHandle table, WindowHandle window);
// The one that was set on this very window.
AccelTableHandle WinQueryAccelTable(AnchorBlock anchor, WindowHandle window);
LAYER_CALLS_END
