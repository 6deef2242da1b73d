// Colours chosen by number: each class of controls has a list of its areas.
#pragma once
#include "ichoice.h"
#include "icolor.hpp"
#include "iwindow.hpp"

// Holds the getter and the setter of one colour as pointers to members of IWindow, so a colour
// that only a derived class knows does not fit in.
struct ColorAreaCalls
{
    IColor (IWindow::*color)() const;
    IWindow& (IWindow::*setColor)(const IColor& color);
};

// These are the entries for the tables of the control classes. The place in a table is the number
// of the area, so a new order there changes what the numbers mean.
constexpr ColorAreaCalls foregroundArea{&IWindow::foregroundColor, &IWindow::setForegroundColor};
constexpr ColorAreaCalls backgroundArea{&IWindow::backgroundColor, &IWindow::setBackgroundColor};
constexpr ColorAreaCalls borderArea{&IWindow::borderColor, &IWindow::setBorderColor};
constexpr ColorAreaCalls disabledForegroundArea{&IWindow::disabledForegroundColor,
                                                &IWindow::setDisabledForegroundColor};
constexpr ColorAreaCalls hiliteForegroundArea{&IWindow::hiliteForegroundColor,
                                              &IWindow::setHiliteForegroundColor};

template <std::size_t Count>
const ColorAreaCalls& callsFor(unsigned long area, const ColorAreaCalls (&areas)[Count],
                               const IExceptionLocation& location)
{
    // Answers a reference into the caller's table and no copy, so the table has to outlive its
    // use.
    return entryFor(area, areas, location);
}
