/*
 * Enumerates the items of a dialog, and for the tab codes passes over those that cannot take the
 * focus. enumDialogItem() asks canTakeFocus() about each candidate, which calls enumDialogItem()
 * again for a canvas, so canvases within canvases are searched too.
 */
#include "idlgitem.hpp"
#include "iwcname.hpp"
#include "iwindow.hpp"
#include "platform/controls/static.h"
#include "platform/window/dialogs.h"

// A canvas that is a tab stop holds one. Without children it may be a control of the program's own.
static bool canTakeFocus(const IWindowHandle& window)
{
    IWindow* object = IWindow::windowWithHandle(window, true);
    if (!object || !object->isEnabled())
        return false;
    const uint32_t style = WinQueryWindowULong(window, QWL_STYLE);
    if (!(IWindowClassName(window) == className(CLASS_STATIC)) || !(style & WS_TABSTOP))
        return true;
    const bool isOwnControl = (style & SS_KIND) == SS_BACKGROUND &&
                              !IWindow::ChildCursor(*object).setToFirst() && object->isTabStop();
    return isOwnControl || enumDialogItem(window, 0, DLGITEM_FIRSTTAB);
}

IWindowHandle enumDialogItem(const IWindowHandle& dialog, const IWindowHandle& item,
                             unsigned long code)
{
    if (code > DLGITEM_PREVIOUS)
        return {};
    const IWindowHandle first = WinEnumDlgItem(dialog, item, code);
    // These codes ask for a place in the order, not for a tab stop, so the focus does not matter.
    if (code >= DLGITEM_FIRST)
        return first;
    const bool isForwards = code == DLGITEM_FIRSTTAB || code == DLGITEM_NEXTTAB;
    const bool isStep = code == DLGITEM_NEXTTAB || code == DLGITEM_PREVIOUSTAB;
    // The step led back to where it began: there is no other tab stop.
    if (isStep && first == item)
        return {};
    IWindowHandle candidate = first;
    while (candidate && !canTakeFocus(candidate)) {
        candidate =
            WinEnumDlgItem(dialog, candidate, isForwards ? DLGITEM_NEXTTAB : DLGITEM_PREVIOUSTAB);
        // Once round without success. Without this check the loop would not end when no item can
        // take the focus.
        if (candidate == first)
            return {};
    }
    return candidate;
}
