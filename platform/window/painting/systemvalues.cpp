/*
 * Answers programs' questions about system colours and measures, and lets them change the colours
 * and the insert mode. A colour change is checked as a whole, made on a copy of the table while
 * its mutex is held, shared with the host if there is one, and then put into force. Only after
 * that are the windows told and the desktop repainted, so whoever asks on hearing the message
 * finds the new colours.
 */
#include "platform/window/painting/systemvalues.h"
#include "platform/graphics/errors.h"
#include "platform/window/drawing.h"
#include "platform/window/messages/delivery.h"
#include "platform/window/painting/painting.h"

constexpr int32_t SET_BY_PAIRS = 1; // format of WinSetSysColors

int32_t WinQuerySysColor(WindowHandle, int32_t index, uint32_t)
{
    screen(); // where others may have changed it
    return isSystemColor(index) ? systemColor(index) : fail(WINERR_INVALID_PARAMETER);
}

static void collectAll(const Window& window, std::vector<WindowHandle>& found)
{
    for (const Window* child = window.topChild; child; child = child->below) {
        found.push_back(child->handle);
        collectAll(*child, found);
    }
}

void tellOfSystemColors()
{
    // The handles are gathered under the lock, which keeps the tree steady during the walk. The
    // messages go out after its release, so no notification starts with this lock held.
    std::vector<WindowHandle> windows;
    {
        CoreLock lock(coreMutex);
        collectAll(desktop(), windows);
        collectAll(objectRoot(), windows);
    }
    for (WindowHandle window : windows)
        notifyWindow(window, WM_SYSCOLORCHANGE, 0, 0);
    repaint(WINDOW_DESKTOP);
}

bool WinSetSysColors(WindowHandle, uint32_t, uint32_t format, int32_t first, uint32_t count,
                     const SystemColor* table)
{
    // A count of 6 makes 3 pairs; 0 and odd counts are refused.
    const uint32_t pairs = count / 2;
    if (format != SET_BY_PAIRS || first || !table || !pairs || count % 2)
        return fail(WINERR_INVALID_PARAMETER);
    // All indexes are checked before the first change, so one bad pair leaves every colour as it
    // was. The subtraction below relies on this check too.
    for (uint32_t i = 0; i < pairs; ++i)
        if (!isSystemColor(table[i].index))
            return fail(WINERR_INVALID_PARAMETER);

    Host* const host = screen().host;
    {
        // Held from the copy to the replacement; otherwise two callers could start from the same
        // table and the later one would undo the other's colours.
        const std::lock_guard lock(changedColorsMutex);
        std::vector<uint32_t> colors = changedColors();
        // Where an index comes twice, the later pair wins. The top byte of a colour is dropped.
        for (uint32_t i = 0; i < pairs; ++i)
            colors[table[i].index - SYSCLR_FIRST] = table[i].color & 0xFFFFFF;
        if (host)
            host->shareColors(colors);
        useChangedColors(colors);
    }
    tellOfSystemColors();
    return true;
}

static std::atomic<bool> insertMode = true;

int32_t WinQuerySysValue(WindowHandle, int32_t value)
{
    switch (value) {
    case SV_CXSCREEN:
    case SV_CXFULLSCREEN:
        return screen().size.cx;
    case SV_CYSCREEN:
    case SV_CYFULLSCREEN:
        return screen().size.cy;
    case SV_INSERTMODE:
        return insertMode;
    case SV_CONTEXTMENU:
        return static_cast<int32_t>(halves(VK_F1 + 9, KEY_VIRTUAL | KEY_SHIFT)); // Shift+F10
    }
    int32_t metric = lookMetric(value);
    return metric < 0 ? fail(WINERR_INVALID_PARAMETER) : metric;
}

bool WinSetSysValue(WindowHandle, int32_t value, int32_t setting)
{
    if (value != SV_INSERTMODE)
        return fail(WINERR_INVALID_PARAMETER);
    insertMode = setting;
    return true;
}
