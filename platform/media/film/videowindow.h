// A window for pictures, with a frame and a thread of its own. The user may close it; it comes back
// when it is asked for.
#pragma once
#include "platform/window/window.h"
#include <functional>
#include <future>
#include <thread>

class VideoWindow
{
public:
    using Paint = std::function<void(SpaceHandle space, WindowHandle window)>;

    // The size is that of the pictures.
    VideoWindow(const char* title, PelPoint size, Paint paint);
    ~VideoWindow();
    VideoWindow(const VideoWindow&) = delete;

    WindowHandle picture() const { return client; }
    void appear() const;

private:
    static MessageWord procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2);
    void run(const char* title, PelPoint size, std::promise<void>& isOpen);

    const Paint paint;
    QueueHandle queue = 0;
    WindowHandle frame = 0, client = 0;
    std::thread thread;
};
