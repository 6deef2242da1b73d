// The settings that windows and spaces have for text that runs from right to left.
#include "platform/graphics/bidi.h"
#include "platform/window/frames.h"
#include "platform/window/messages.h"
#include "platform/window/window.h"
#include <vector>

namespace {
enum : uint32_t {
    ATTRIBUTES = 32, // the item of a window that programs ask for
    VALIDITY = 0xF0000000,
    WITH_CHILDREN = 2,
    WITH_REFRESH = 4,
};
}

// Gathers the handles before they are used, so the enumeration has ended when messages to a child
// make or delete windows. A handle may be stale by then, and Win32SetLangInfo tests it again.
static std::vector<WindowHandle> childrenOf(WindowHandle window)
{
    std::vector<WindowHandle> children;
    const uint32_t enumeration = WinBeginEnumWindows(window);
    while (const WindowHandle child = WinGetNextWindow(enumeration))
        children.push_back(child);
    WinEndEnumWindows(enumeration);
    return children;
}

LAYER_CALLS_BEGIN

uint32_t Win32QueryLangInfo(WindowHandle window, uint32_t item, uint32_t, uint32_t)
{
    return item == ATTRIBUTES ? WinQueryWindowULong(window, QWL_BIDI) : 0;
}

// A frame's client keeps settings of its own.
uint32_t Win32SetLangInfo(WindowHandle window, uint32_t item, uint32_t attributes, uint32_t mask,
                          uint32_t options, uint32_t)
{
    if (item != ATTRIBUTES || !WinIsWindow(0, window))
        return false;
    // The validity bits stay as the window has them, whatever the caller's mask says: 0xF0000003
    // becomes 3, and only the two lowest bits can change.
    mask &= ~VALIDITY;
    const uint32_t others = WinQueryWindowULong(window, QWL_BIDI) & ~mask;
    WinSetWindowULong(window, QWL_BIDI, others | (attributes & mask));
    // The options go along, so the children pass the change on to their own children. A client is
    // left out with what lies below it.
    if (options & WITH_CHILDREN)
        for (const WindowHandle child : childrenOf(window))
            if (WinQueryWindowUShort(child, QWS_ID) != FID_CLIENT)
                Win32SetLangInfo(child, item, attributes, mask, options, 0);
    // Sent after the new value is stored, so that a window which asks for it now gets the new one.
    WinSendMsg(window, WM_BIDI_ATTRIBUTES, 0, 0);
    if (options & WITH_REFRESH)
        WinInvalidateRect(window, nullptr, true);
    return true;
}

uint32_t Gpi32QueryBidiAttr(SpaceHandle space) { return querySpaceBidi(space); }
uint32_t Gpi32SetBidiAttr(SpaceHandle space, uint32_t attributes)
{
    return setSpaceBidi(space, attributes);
}

LAYER_CALLS_END
