// Whether a window object is still there after a call that reached the program, which may have
// deleted it.
#pragma once
#include "iwindow.hpp"

class IWindowWatch
{
public:
    explicit IWindowWatch(const IWindow& window) : object(&window), handle(window.handle()) {}
    bool isGone() const { return IWindow::windowWithHandle(handle, true) != object; }

private:
    const IWindow* const object;
    const IWindowHandle handle;
};
