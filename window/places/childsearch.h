// Searches among the children of a window, topmost first, and what a layout asks each of them.
#pragma once
#include "icoordsy.hpp"
#include "iwindow.hpp"
#include "mirroring.h"

// The first child that the predicate accepts, or none.
template <class Predicate>
IWindowHandle findChild(const IWindow& window, const Predicate& accepts)
{
    IWindow::ChildCursor cursor(const_cast<IWindow&>(window));
    for (bool more = cursor.setToFirst(); more; more = cursor.setToNext())
        if (const IWindowHandle child = IWindow::childAt(cursor); accepts(child))
            return child;
    return {};
}

// For a window that whoever was asked before may have ended.
template <class Predicate>
IWindowHandle findChild(const IWindowHandle& window, const Predicate& accepts)
{
    const IWindow* object = IWindow::windowWithHandle(window, true);
    return object ? findChild(*object, accepts) : IWindowHandle();
}

template <class Window, class Action>
void forEachChild(const Window& window, const Action& act)
{
    findChild(window, [&](const IWindowHandle& child) { return act(child), false; });
}

// Children of other origin have no object. The window system goes by the style, which the answer of
// a class of a program's own may differ from.
inline bool isTabStopWindow(const IWindowHandle& child)
{
    const IWindow* object = IWindow::windowWithHandle(child);
    const bool isStop = object && object->isTabStop();
    const unsigned long style = WinQueryWindowULong(child, QWL_STYLE);
    if (isStop && !(style & WS_TABSTOP))
        WinSetWindowULong(child, QWL_STYLE, style | WS_TABSTOP);
    return object ? isStop : style & WS_TABSTOP;
}

// Whether the user can reach what lies in the window.
inline bool isInUse(const IWindowHandle& window)
{
    return (WinQueryWindowULong(window, QWL_STYLE) & (WS_VISIBLE | WS_DISABLED)) == WS_VISIBLE;
}

// The first window that the query finds by asking the objects of the children that are in use.
template <class Window, class Query>
IWindowHandle askChildren(const Window& window, const Query& query)
{
    IWindowHandle answer;
    findChild(window, [&](const IWindowHandle& child) {
        if (const IWindow* object = IWindow::windowWithHandle(child); object && isInUse(child))
            answer = query(*object);
        return answer != 0;
    });
    return answer;
}

// How the window of a child differs from the place that it seems to take, in native coordinates.
inline IRectangle adjustmentOf(const IWindow& child)
{
    const IRectangle extra = child.defaultEmptyRectangle();
    if (!ICoordinateOrigin::isConversionNeeded())
        return extra;
    return {extra.left(), 2 * extra.bottom() - extra.top(), extra.right(), extra.bottom()};
}
