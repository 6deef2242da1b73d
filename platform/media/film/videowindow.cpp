/*
 * Runs a frame and its picture area on a thread of their own, which makes, paints and destroys
 * them. The constructor returns once both exist; after that, other threads ask for changes by
 * posting messages. Closing only hides the frame, so that it can be shown again, and WM_QUIT ends
 * the thread.
 */
#include "platform/media/film/videowindow.h"
#include "platform/graphics/rectangles.h"
#include "platform/kernel/threads.h"
#include "platform/window/frames.h"

VideoWindow::VideoWindow(const char* title, PelPoint size, Paint paint) : paint(std::move(paint))
{
    std::promise<void> isOpen;
    thread = std::thread([&, this] { run(title, size, isOpen); });
    // After this the handles no longer change until the end, so other threads read them without a
    // lock. It also keeps title and size alive while run uses them by reference.
    isOpen.get_future().wait();
}

VideoWindow::~VideoWindow()
{
    // Ends the loop in run. The caller must not hold a lock that the paint function takes, or join
    // could wait forever.
    WinPostQueueMsg(queue, WM_QUIT, 0, 0);
    thread.join();
}

// By a message, so that the caller never waits for this thread.
static constexpr uint32_t APPEAR = 0x1000;

void VideoWindow::appear() const { WinPostMsg(client, APPEAR, 0, 0); }

MessageWord VideoWindow::procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                   MessageWord p2)
{
    switch (message) {
    case WM_PAINT: {
        const SpaceHandle space = WinBeginPaint(window, 0, nullptr);
        // Null for messages that arrive while the window is still being created.
        if (const auto* self = static_cast<VideoWindow*>(WinQueryWindowPtr(window, 0)))
            self->paint(space, window);
        WinEndPaint(space);
        return 0;
    }
    case WM_SIZE:
        WinInvalidateRect(window, nullptr, true);
        return 0;
    case APPEAR:
        WinShowWindow(WinQueryWindow(window, QW_PARENT), true);
        return 0;
    case WM_CLOSE:
        WinShowWindow(WinQueryWindow(window, QW_PARENT), false);
        return 0;
    }
    return WinDefWindowProc(window, message, p1, p2);
}

void VideoWindow::run(const char* title, PelPoint size, std::promise<void>& isOpen)
{
    workUnseen();
    queue = WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "VideoPicture", procedure, 0, sizeof(void*));
    const FrameCreation parts{.flags = FCF_TITLEBAR | FCF_SYSMENU | FCF_MINBUTTON | FCF_MAXBUTTON};
    frame =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), title, FS_SIZEBORDER | FS_TASKLIST,
                        0, 0, 0, 0, 0, WINDOW_TOP, 0, &parts, nullptr);
    client = WinCreateWindow(frame, "VideoPicture", "", WS_VISIBLE, 0, 0, 0, 0, frame, WINDOW_TOP,
                             FID_CLIENT, nullptr, nullptr);
    WinSetWindowPtr(client, 0, this);
    PelRect desktop, place{0, 0, size.x, size.y};
    WinQueryWindowRect(WINDOW_DESKTOP, &desktop);
    // Turns the area for the pictures into the larger rectangle of the frame around it.
    WinCalcFrameRect(frame, &place, false);
    const int32_t width = widthOf(place), height = heightOf(place);
    WinSetWindowPos(frame, 0, (desktop.right - width) / 2, (desktop.top - height) / 2, width,
                    height, POS_MOVE | POS_SIZE);
    isOpen.set_value();

    QueueMessage message;
    while (WinGetMsg(0, &message, 0, 0, 0))
        WinDispatchMsg(0, &message);
    WinDestroyWindow(frame);
    WinDestroyMsgQueue(queue);
}
