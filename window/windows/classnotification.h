// For classes of windows whose observers hear through a handler of the class's own.
#pragma once
#include "iwindow.hpp"

// A handler that the program has chosen stays.
template <class Window>
Window& enableNotificationOf(Window& window, bool enable)
{
    if (!window.notificationHandler())
        window.setNotificationHandler(&Window::notifyHandler());
    window.IWindow::enableNotification(enable);
    return window;
}
