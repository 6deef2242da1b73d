// What a control has told its owner, for the handlers that tell the kinds of control apart.
#pragma once
#include "ictlevt.hpp"
#include "platform/window/window.h"
#include <algorithm>

// A notification code of a window class.
struct Notification
{
    ClassNumber windowClass;
    unsigned code;
    bool operator==(const Notification&) const = default;
};

ClassNumber classOf(WindowHandle window); // 0 for a class with a name

// A control that does not report to the event's window has no class, and so no notification.
Notification notificationOf(const IControlEvent& event);

template <std::size_t Count>
bool isAmong(const Notification (&list)[Count], const Notification& notification)
{
    return std::ranges::find(list, notification) != std::end(list);
}
