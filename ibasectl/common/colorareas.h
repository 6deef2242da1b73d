// Colours chosen by number: each class of windows has a table of its areas.
#pragma once
#include "icolor.hpp"
#include "iwindow.hpp"
#include "tablechoice.h"

// Reads and sets one colour of a window through plain function pointers. The setter's result is
// dropped, so that setters of different window classes fit the same type.
struct AreaColor
{
    IColor (*color)(const IWindow& window);
    void (*setColor)(IWindow& window, const IColor& color);
};

// The member functions are template arguments, so the lambdas capture nothing and can become
// function pointers. The casts to Window are not checked at run time: an entry may only be used
// with windows of the class it was made for.
template <class Window, IColor (Window::*query)() const, Window& (Window::*setter)(const IColor&)>
constexpr AreaColor colorArea{
    [](const IWindow& window) { return (static_cast<const Window&>(window).*query)(); },
    [](IWindow& window, const IColor& color) { (static_cast<Window&>(window).*setter)(color); }};

constexpr AreaColor foregroundArea =
    colorArea<IWindow, &IWindow::foregroundColor, &IWindow::setForegroundColor>;
constexpr AreaColor backgroundArea =
    colorArea<IWindow, &IWindow::backgroundColor, &IWindow::setBackgroundColor>;
constexpr AreaColor borderArea =
    colorArea<IWindow, &IWindow::borderColor, &IWindow::setBorderColor>;
constexpr AreaColor shadowArea =
    colorArea<IWindow, &IWindow::shadowColor, &IWindow::setShadowColor>;
constexpr AreaColor disabledForegroundArea =
    colorArea<IWindow, &IWindow::disabledForegroundColor, &IWindow::setDisabledForegroundColor>;
constexpr AreaColor disabledBackgroundArea =
    colorArea<IWindow, &IWindow::disabledBackgroundColor, &IWindow::setDisabledBackgroundColor>;
constexpr AreaColor hiliteForegroundArea =
    colorArea<IWindow, &IWindow::hiliteForegroundColor, &IWindow::setHiliteForegroundColor>;
constexpr AreaColor hiliteBackgroundArea =
    colorArea<IWindow, &IWindow::hiliteBackgroundColor, &IWindow::setHiliteBackgroundColor>;
constexpr AreaColor activeArea =
    colorArea<IWindow, &IWindow::activeColor, &IWindow::setActiveColor>;
constexpr AreaColor inactiveArea =
    colorArea<IWindow, &IWindow::inactiveColor, &IWindow::setInactiveColor>;

// What stands in no table is refused in the name of the caller, in the file that logs know.
template <std::size_t Count>
IColor colorOf(const IWindow& window, unsigned long area, const AreaColor (&areas)[Count],
               const ICaller& caller, const char* file = "ibctlobs",
               IException::ExceptionType type = IException::invalidParameter)
{
    // The area is the index into the table: of three entries, 0 to 2 are found and 3 is refused
    // with the given type of exception. The order of a table must therefore follow the numbers
    // that programs use.
    return entryFor(area, areas, IExceptionLocation::in(file, caller), type).color(window);
}

// The table is taken as an array by reference, so its size comes along and the check of the range
// needs no count from the caller.
template <std::size_t Count>
void setColorOf(IWindow& window, unsigned long area, const AreaColor (&areas)[Count],
                const IColor& color, const ICaller& caller, const char* file = "ibctlobs",
                IException::ExceptionType type = IException::invalidParameter)
{
    // The entry is looked up first, so an area outside the table throws before the window is
    // touched.
    entryFor(area, areas, IExceptionLocation::in(file, caller), type).setColor(window, color);
}

// For classes with a single area.
inline void requireOnlyArea(unsigned long area, const char* condition, const ICaller& caller)
{
    // Zero is the number of the single area and passes; any other number goes to assertParameter()
    // with the caller's location.
    if (area != 0)
        IException::assertParameter(condition, IExceptionLocation::in("ibctlobs", caller));
}
