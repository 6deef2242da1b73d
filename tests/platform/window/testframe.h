// A frame whose messages are written down before its class gets them, and menus for it.
#pragma once
#include "platform/window/frames.h"
#include "platform/window/menus.h"
#include "recorder.h"
#include <stdio.h>
#include <utility>

constexpr uint32_t USUAL_PARTS = FCF_TITLEBAR | FCF_SYSMENU | FCF_MINBUTTON | FCF_MAXBUTTON;

class TestFrame
{
public:
    // "format syscommand:8004 close": the telling parameter in hexadecimal.
    static inline std::string log;
    // Empty until a test fills it; only messages listed here are logged. It is shared by all
    // frames and isn't cleared with them, so the entries stay for later tests.
    static inline std::map<uint32_t, const char*> texts;

    static std::string taken() { return std::exchange(log, {}); }

    explicit TestFrame(Place p = {100, 100, 300, 200}, uint32_t parts = USUAL_PARTS,
                       uint32_t style = FS_SIZEBORDER, WindowHandle owner = 0,
                       WindowHandle parent = WINDOW_DESKTOP)
    {
        openTestScreen();
        const FrameCreation creation{.flags = parts};
        handle = WinCreateWindow(parent, className(CLASS_FRAME), "Frame", style, p.x, p.y, p.cx,
                                 p.cy, owner, WINDOW_TOP, 0, &creation, nullptr);
        // The frame is subclassed only after its creation, so messages from the creation go
        // straight to its class. All test frames are of one class, which is why a single static
        // classProcedure serves them all.
        classProcedure = WinSubclassWindow(handle, procedure);
    }
    ~TestFrame()
    {
        // The handler goes before the window, as it may refer to variables that have died. What
        // the destruction still logs is dropped at the end.
        handlers().erase(handle);
        if (WinIsWindow(0, handle))
            WinDestroyWindow(handle);
        taken();
    }
    TestFrame(const TestFrame&) = delete;
    TestFrame& operator=(const TestFrame&) = delete;

    operator WindowHandle() const { return handle; }
    // Runs first; true: the message is dealt with, with the answer 1.
    void on(Handler handler) { handlers()[handle] = std::move(handler); }

    void show()
    {
        // With all flags set, the frame is laid out anew whichever parts it has. What is logged
        // meanwhile is dropped, so a test starts with a visible frame and an empty log.
        WinSendMsg(handle, WM_UPDATEFRAME, ~uint32_t{0}, 0);
        WinShowWindow(handle, true);
        WinSetFocus(WINDOW_DESKTOP, handle);
        CHECK(testRun());
        taken();
    }
    WindowHandle part(FramePart id) const { return WinWindowFromID(handle, id); }
    Place place() const
    {
        WindowPosition now{};
        WinQueryWindowPos(handle, &now);
        return {now.x, now.y, now.cx, now.cy};
    }

private:
    static std::map<WindowHandle, Handler>& handlers()
    {
        static std::map<WindowHandle, Handler> all;
        return all;
    }
    static MessageWord procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2)
    {
        if (auto text = texts.find(message); text != texts.end()) {
            char number[20] = "";
            // A low half of zero is left out. In WM_WINDOWPOSCHANGED p1 is an address, whose
            // digits could differ from run to run.
            if (lowHalf(p1) && message != WM_FORMATFRAME && message != WM_WINDOWPOSCHANGED)
                snprintf(number, sizeof number, ":%x", lowHalf(p1));
            log += (log.empty() ? "" : " ") + std::string(text->second) + number;
        }
        // Called from a copy, as the handler may erase or replace its own entry. Unless it answers
        // true, the class still gets the message.
        auto handler = handlers().find(window);
        if (handler != handlers().end() && Handler(handler->second)(message, p1, p2))
            return 1;
        return classProcedure(window, message, p1, p2);
    }

    static inline WindowProcedure classProcedure = nullptr;
    WindowHandle handle;
};

inline bool operator==(const Place& a, const Place& b)
{
    return a.x == b.x && a.y == b.y && a.cx == b.cx && a.cy == b.cy;
}

// The middle of a child or of a part of it, on the desktop.
inline PelPoint middleOf(WindowHandle window, const PelRect* part = nullptr)
{
    PelRect r;
    WinQueryWindowRect(window, &r);
    if (part)
        r = *part;
    PelPoint middle{(r.left + r.right) / 2, (r.bottom + r.top) / 2};
    WinMapWindowPoints(window, WINDOW_DESKTOP, &middle, 1);
    return middle;
}
