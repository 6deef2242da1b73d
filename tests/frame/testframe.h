// Frames on a screen in memory, and what is in them.
#pragma once
#include "iframe.hpp"
#include "iobservr.hpp"
#include "platform/window/frames.h"
#include "tests/window/testwindow.h"
#include <string>

// The base class gets its id from screenId(), so the screen is open before the window is made.
class TestFrame : public IFrameWindow
{
public:
    explicit TestFrame(const char* title = "Frame", const Style& style = defaultStyle(),
                       IWindow* owner = nullptr, const IRectangle& place = {100, 100, 500, 400})
        : IFrameWindow(screenId(), nullptr, owner, place, style, title)
    {}

    static IResourceId screenId()
    {
        // A static is initialized once, so later frames in the same process share this screen.
        static const bool isOpen = testScreenOpen(800, 600);
        CHECK(isOpen);
        return 7;
    }
};

// Keeps the ids of the notifications it hears.
class Listener : public IObserver
{
public:
    explicit Listener(IWindow& window) : window(&window)
    {
        window.enableNotification().addObserver(*this);
    }
    ~Listener() override
    {
        // The window may have gone first, so its pointer is checked before it is used.
        if (IWindow::isWindowObject(window))
            window->removeObserver(*this);
    }
    IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
    {
        // The semicolon keeps neighbouring ids apart, and an empty text means that nothing was
        // heard.
        heard += std::string(event.id()) + ";";
        return *this;
    }
    bool hasHeard(const char* id) const { return heard.find(id) != std::string::npos; }
    std::string heard;

private:
    IWindow* window;
};

inline PelPoint middleOf(WindowHandle window)
{
    PelRect r;
    WinQueryWindowRect(window, &r);
    PelPoint middle{(r.left + r.right) / 2, (r.bottom + r.top) / 2};
    // Turns the window's own coordinates into those of the screen, which testPixel() and
    // testClick() take.
    WinMapWindowPoints(window, WINDOW_DESKTOP, &middle, 1);
    return middle;
}

inline void click(const PelPoint& point)
{
    testClick(point.x, point.y, 1);
    CHECK(testRun());
}
