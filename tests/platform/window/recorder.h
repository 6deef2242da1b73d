// Windows whose messages are written down, for tests on the screen in memory.
#pragma once
#include "platform/window/testscreen.h"
#include "tests/check.h"
#include <functional>
#include <map>
#include <string>

using Handler = std::function<bool(uint32_t message, MessageWord p1, MessageWord p2)>;

// All members are static: the windows of a test share one log, and procedure() finds a window's
// name and handler by its handle. TestWindow enters and removes both.
struct Recorder
{
    // "a:show1 a:size b:paint": the window's name, the message, its telling parameter.
    static inline std::string log;
    // Windows that aren't in here leave no trace in the log. The handle is known only after
    // WinCreateWindow returns, so what a window hears during its creation isn't written down.
    static inline std::map<WindowHandle, std::string> names;
    // Runs first; true: the message is dealt with.
    static inline std::map<WindowHandle, Handler> handlers;
    static inline std::map<uint32_t, const char*> texts = {
        {WM_DESTROY, "destroy"},
        {WM_ENABLE, "enable"},
        {WM_SHOW, "show"},
        {WM_SIZE, "size"},
        {WM_ADJUSTWINDOWPOS, "adjust"},
        {WM_ACTIVATE, "activate"},
        {WM_SETFOCUS, "focus"},
        {WM_PAINT, "paint"},
        {WM_WINDOWPOSCHANGED, "pos"},
        {WM_TIMER, "timer"},
        {WM_PRESPARAMCHANGED, "param"},
        {WM_BUTTON1DOWN, "down"},
        {WM_BUTTON1UP, "up"},
        {WM_BUTTON1DBLCLK, "double"},
        {WM_BUTTON1CLICK, "click"},
        {WM_BUTTON2DOWN, "down2"},
        {WM_BUTTON2UP, "up2"},
        {WM_BUTTON2CLICK, "click2"},
        {WM_BEGINDRAG, "drag"},
        {WM_CONTEXTMENU, "menu"},
        {WM_SAVEAPPLICATION, "save"},
        {WM_SYSCOMMAND, "syscommand"},
        {WM_SYSCOLORCHANGE, "colors"},
    };

    // WM_SETFOCUS tells in p2 whether the focus comes or goes, unlike the messages above it. For
    // WM_WINDOWPOSCHANGED the flags of the new position are written in decimal, with "!" behind
    // them if the window is activated: "pos0!" is an activation that neither moves nor sizes.
    static std::string telling(uint32_t message, MessageWord p1, MessageWord p2)
    {
        switch (message) {
        case WM_SHOW:
        case WM_ENABLE:
        case WM_ACTIVATE:
            return std::to_string(lowHalf(p1));
        case WM_SETFOCUS:
            return std::to_string(lowHalf(p2));
        case WM_WINDOWPOSCHANGED: {
            const auto* position = reinterpret_cast<const WindowPosition*>(p1);
            return std::to_string(position->flags) + (p2 & AWP_ACTIVATE ? "!" : "");
        }
        default:
            return "";
        }
    }

    static MessageWord procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2)
    {
        auto text = texts.find(message);
        if (text != texts.end() && names.count(window))
            log += (log.empty() ? "" : " ") + names[window] + ":" + text->second +
                   telling(message, p1, p2);
        // The handler runs from a copy, since it may replace or erase its own entry, for instance
        // through on(), while it is still running.
        auto handler = handlers.find(window);
        if (handler != handlers.end() && Handler(handler->second)(message, p1, p2))
            return 1;
        return WinDefWindowProc(window, message, p1, p2);
    }

    // Empties the log as well, so that the next check sees only what came since.
    static std::string taken()
    {
        std::string text;
        text.swap(log);
        return text;
    }
};

// Opens the screen and the thread's queue, once for all tests.
inline void openTestScreen()
{
    static const bool opened = [] {
        testScreenOpen(800, 600);
        WinCreateMsgQueue(WinInitialize(0), 0);
        // The class gets 16 bytes of window words: a 16-bit word at 14 still fits, a 32-bit one
        // there doesn't.
        return WinRegisterClass(0, "Recorder", Recorder::procedure, 0, 16);
    }();
    (void)opened;
}

struct Place
{
    int32_t x, y, cx, cy;
};

// A recorded window that goes with the test.
class TestWindow
{
public:
    TestWindow(const char* name, WindowHandle parent, Place p, uint32_t style = WS_VISIBLE,
               WindowHandle owner = 0)
    {
        openTestScreen();
        handle = WinCreateWindow(parent, "Recorder", name, style, p.x, p.y, p.cx, p.cy, owner,
                                 WINDOW_TOP, 0, nullptr, nullptr);
        Recorder::names[handle] = name;
    }
    ~TestWindow()
    {
        // Handler and name go first: the handler may refer to variables of the test that have
        // already died, and the end of the window needn't be written down. The window itself may
        // be gone by now, with its parent or by the test's own call.
        Recorder::handlers.erase(handle);
        Recorder::names.erase(handle);
        if (WinIsWindow(0, handle))
            WinDestroyWindow(handle);
        Recorder::taken();
    }
    TestWindow(const TestWindow&) = delete;
    TestWindow& operator=(const TestWindow&) = delete;

    operator WindowHandle() const { return handle; }
    void on(Handler handler) { Recorder::handlers[handle] = std::move(handler); }

private:
    WindowHandle handle;
};
