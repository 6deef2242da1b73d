/*
 * Finds dialog items with the window system's enumeration and, for tab codes only, goes on until
 * one can take the focus. A canvas is judged by a nested search for its own first tab item, so
 * canvases within canvases are followed down.
 */
#include "idlgitem.hpp"
#include "iwcname.hpp"
#include "iwindow.hpp"
#include "platform/window/dialogs.h"

// A canvas that is a tab stop mostly holds one.
static bool canTakeFocus(const IWindowHandle& window)
{
    const IWindow* object = IWindow::windowWithHandle(window, true);
    if (!object || !object->isEnabled())
        return false;
    const bool isCanvas = IWindowClassName(window) == className(CLASS_STATIC) &&
                          WinQueryWindowULong(window, QWL_STYLE) & WS_TABSTOP;
    return !isCanvas || enumDialogItem(window, 0, DLGITEM_FIRSTTAB) ||
           window.sendEvent(WM_QUERYTABSTOP);
}

IWindowHandle enumDialogItem(const IWindowHandle& dialog, const IWindowHandle& item,
                             unsigned long code)
{
    if (code > DLGITEM_PREVIOUS)
        return {};
    const IWindowHandle first = WinEnumDlgItem(dialog, item, code);
    if (code >= DLGITEM_FIRST)
        return first;
    const bool isForwards = code == DLGITEM_FIRSTTAB || code == DLGITEM_NEXTTAB;
    const bool isStep = code == DLGITEM_NEXTTAB || code == DLGITEM_PREVIOUSTAB;
    // The only tab stop leads back to itself, which counts as no further item.
    if (isStep && first == item)
        return {};
    IWindowHandle candidate = first;
    while (candidate && !canTakeFocus(candidate)) {
        candidate =
            WinEnumDlgItem(dialog, candidate, isForwards ? DLGITEM_NEXTTAB : DLGITEM_PREVIOUSTAB);
        // The enumeration goes round in a circle; back at its start, no item can take the focus.
        if (candidate == first)
            return {};
    }
    return candidate;
}
