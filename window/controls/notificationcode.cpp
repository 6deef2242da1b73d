/*
 * Reduces a control's event to a comparable pair of window class and code.
 */
#include "notificationcode.h"
#include <cstdlib>

ClassNumber classOf(WindowHandle window)
{
    char name[16] = "";
    WinQueryClassName(window, sizeof name, name);
    // The class name "#3" becomes 0xFFFF0003; other names give 0.
    return *name == '#' ? static_cast<ClassNumber>(0xFFFF0000 + std::atoi(name + 1))
                        : ClassNumber{};
}

Notification notificationOf(const IControlEvent& event)
{
    return {classOf(event.controlHandle()), static_cast<unsigned>(event.notificationCode())};
}
