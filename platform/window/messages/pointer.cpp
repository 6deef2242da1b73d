// Where the mouse pointer is, and how it looks.
#include "platform/graphics/errors.h"
#include "platform/window/core/core.h"
#include "platform/window/dialogs.h"
#include "platform/window/messages/input.h"
#include <algorithm>

bool WinQueryPointerPos(WindowHandle, PelPoint* point)
{
    if (!point)
        return fail(WINERR_INVALID_PARAMETER);
    if (Host* host = screen().host) {
        *point = host->pointerPosition(); // it may be outside our windows
        return true;
    }
    CoreLock lock(coreMutex);
    *point = inputFocus.pointer;
    return true;
}

bool WinSetPointerPos(WindowHandle, int32_t x, int32_t y)
{
    const PelRect area = screenArea();
    const PelPoint to{std::clamp(x, area.left, area.right - 1),
                      std::clamp(y, area.bottom, area.top - 1)};
    if (Host* host = screen().host) {
        CoreLock lock(coreMutex);
        inputFocus.pointer = to;
        host->movePointer(to);
    } else {
        queueInput({.kind = InputEvent::moved, .position = to});
    }
    return true;
}

bool WinSetPointer(WindowHandle, PointerHandle pointer)
{
    CoreLock lock(coreMutex);
    inputFocus.shape = pointer;
    if (Host* host = screen().host)
        host->setPointer(pointer);
    return true;
}
