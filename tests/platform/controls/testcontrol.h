// A control whose messages are written down before its class gets them, and an owner around it that
// writes down what it is told.
#pragma once
#include "platform/window/frames.h"
#include "platform/window/testscreen.h"
#include "tests/check.h"
#include <algorithm>
#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

inline MessageWord send(WindowHandle window, uint32_t message, MessageWord p1 = 0,
                        MessageWord p2 = 0)
{
    return WinSendMsg(window, message, p1, p2);
}

// The pointer travels as a bare number and nothing is copied here, so the record has to stay alive
// until the call that carries it has returned.
template <class Record>
MessageWord address(Record* record)
{
    return reinterpret_cast<MessageWord>(record);
}

// One log serves the owner and the wrapped controls alike, so its words stand in the order in
// which the messages came in. While words is empty, a control adds nothing and the log holds the
// owner's reports alone.
struct ControlLog
{
    // "down lit1 up lit0 control7:1": messages with their telling parameter, the owner's with the
    // control's id, too.
    static inline std::string text;
    // The messages to write down.
    static inline std::map<uint32_t, const char*> words;
    static void add(const std::string& word) { text += (text.empty() ? "" : " ") + word; }
    // Reading empties the log, so the next check sees just what came after this one.
    static std::string taken() { return std::exchange(text, {}); }
};

using MessageHandler = std::function<bool(uint32_t message, MessageWord p1, MessageWord p2)>;

// A top-level window of 400 by 300 at (100, 100), with the focus.
class ControlOwner
{
public:
    ControlOwner()
    {
        // The static runs its lambda for the first owner in a process; later owners find the
        // screen, the queue and the window class already there.
        static const bool opened = [] {
            testScreenOpen(800, 600);
            WinCreateMsgQueue(WinInitialize(0), 0);
            return WinRegisterClass(0, "ControlOwner", procedure, 0, 0);
        }();
        (void)opened;
        handle = WinCreateWindow(WINDOW_DESKTOP, "ControlOwner", "", WS_VISIBLE, 100, 100, 400, 300,
                                 0, WINDOW_TOP, 0, nullptr, nullptr);
        WinSetFocus(WINDOW_DESKTOP, handle);
        CHECK(testRun());
    }
    // The handler goes first: it may refer to locals of a test that were declared after the owner
    // and are gone by now, while destroying the window can still send messages. The log is emptied
    // last, so that nothing written on the way out shows up in the next test.
    ~ControlOwner()
    {
        handler = nullptr;
        WinDestroyWindow(handle);
        ControlLog::taken();
    }
    ControlOwner(const ControlOwner&) = delete;
    ControlOwner& operator=(const ControlOwner&) = delete;
    operator WindowHandle() const { return handle; }

    // Sees every message first; true: the message is dealt with, with the answer 1.
    static inline MessageHandler handler;

private:
    // A report is logged before the handler sees it, so it is in the log even if the handler deals
    // with it.
    static MessageWord procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2)
    {
        static const std::map<uint32_t, const char*> reports = {
            {WM_CONTROL, "control"}, {WM_COMMAND, "command"}, {WM_SYSCOMMAND, "syscommand"},
            {WM_HELP, "help"},       {WM_VSCROLL, "vscroll"}, {WM_HSCROLL, "hscroll"},
        };
        if (auto report = reports.find(message); report != reports.end()) {
            // The low half of p1 is the id and, for WM_CONTROL, the high half is the code: id 7
            // with code 4 becomes "control7:4".
            std::string word = report->second + std::to_string(lowHalf(p1));
            if (message == WM_CONTROL)
                word += ":" + std::to_string(highHalf(p1));
            if (message == WM_VSCROLL || message == WM_HSCROLL)
                word += ":" + std::to_string(highHalf(p2)) + "@" + std::to_string(lowHalf(p2));
            ControlLog::add(word);
        }
        // A copy of the handler is called, so that the running function stays alive even if it
        // replaces or clears the handler.
        if (handler && MessageHandler(handler)(message, p1, p2))
            return 1;
        return WinDefWindowProc(window, message, p1, p2);
    }

    WindowHandle handle;
};

// Wraps a real control by putting a procedure of its own before that of the class. There is no
// destructor: the window goes when the owner, its parent, is destroyed.
class TestControl
{
public:
    // The place is given by its edges, but the window call wants a corner and a size: {20, 20,
    // 140, 44} becomes 120 by 24 at (20, 20).
    TestControl(WindowHandle owner, ClassNumber kind, const char* text, uint32_t style,
                PelRect place, uint32_t id = 7, const void* controlData = nullptr)
        : handle(WinCreateWindow(owner, className(kind), text, WS_VISIBLE | style, place.left,
                                 place.bottom, place.right - place.left, place.top - place.bottom,
                                 owner, WINDOW_BOTTOM, id, controlData, nullptr))
    {
        CHECK(handle);
        // The procedure is put in place after the window exists, so messages sent during creation
        // reach neither the log nor a handler.
        all()[handle].classProcedure = WinSubclassWindow(handle, procedure);
        CHECK(testRun());
    }
    TestControl(const TestControl&) = delete;
    TestControl& operator=(const TestControl&) = delete;
    operator WindowHandle() const { return handle; }

    // Sees every message first; true: the message is dealt with, with the answer 1.
    void on(MessageHandler handler) { all()[handle].handler = std::move(handler); }

private:
    struct Wrapped
    {
        WindowProcedure classProcedure;
        MessageHandler handler;
    };
    // The window procedure is a static function that gets nothing but a handle, so it looks up
    // here what belongs to that window.
    static std::map<WindowHandle, Wrapped>& all()
    {
        static std::map<WindowHandle, Wrapped> only;
        return only;
    }
    static MessageWord procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2)
    {
        if (auto word = ControlLog::words.find(message); word != ControlLog::words.end()) {
            // Messages in this range get the low half of p1 behind their word, as in "lit1";
            // others, such as "down", are written bare.
            const bool isOfClass = message >= 0x100 && message < WM_CHORD;
            ControlLog::add(word->second + (isOfClass ? std::to_string(lowHalf(p1)) : ""));
        }
        // A copy, because the handler may set another one or create controls while it runs.
        const Wrapped wrapped = all()[window];
        if (wrapped.handler && wrapped.handler(message, p1, p2))
            return 1;
        return wrapped.classProcedure(window, message, p1, p2);
    }

    const WindowHandle handle;
};

inline PelPoint onDesktop(WindowHandle window, PelPoint point)
{
    WinMapWindowPoints(window, WINDOW_DESKTOP, &point, 1);
    return point;
}

inline int32_t pixelOf(WindowHandle window, PelPoint point)
{
    point = onDesktop(window, point);
    return testPixel(point.x, point.y);
}

// Between the lightest and the darkest green there: whether something is seen.
inline int32_t contrastIn(WindowHandle window, const PelRect& place)
{
    // These start at the wrong ends so that the first pel sets both. An empty place leaves them as
    // they are and gives -255.
    int32_t least = 0xFF, most = 0;
    for (int32_t y = place.bottom; y < place.top; ++y)
        for (int32_t x = place.left; x < place.right; ++x) {
            // The shift binds before the mask, so this takes the middle byte: 0x123456 gives 0x34.
            const int32_t green = pixelOf(window, {x, y}) >> 8 & 0xFF;
            least = std::min(least, green);
            most = std::max(most, green);
        }
    return most - least;
}

// The rows follow one another from the bottom up, so the pel at (x, y) has the index y * width +
// x.
inline std::vector<int32_t> pictureOf(WindowHandle window)
{
    PelRect place;
    WinQueryWindowRect(window, &place);
    std::vector<int32_t> pels;
    for (int32_t y = 0; y < place.top; ++y)
        for (int32_t x = 0; x < place.right; ++x)
            pels.push_back(pixelOf(window, {x, y}));
    return pels;
}

// Three dots below a letter and a vowel below those.
inline constexpr char HIGH_LETTERS[] = "\u067E\u0650";
// Whether such letters, which reach out of their rows, stay whole when the selection passes.
inline bool keepsHighLetters(WindowHandle window)
{
    WinSetFocus(WINDOW_DESKTOP, window);
    for (const char* key : {"Down", "Down", "Up"}) {
        testStroke(key);
        CHECK(testRun());
        // The picture as the key left it is compared with one painted anew as a whole. Where they
        // differ, the partial painting cut something off or left something behind.
        const std::vector<int32_t> changed = pictureOf(window);
        WinInvalidateRect(window, nullptr, true);
        CHECK(testRun());
        if (changed != pictureOf(window))
            return false;
    }
    return true;
}

inline void pointTo(WindowHandle window, PelPoint point)
{
    point = onDesktop(window, point);
    testPointerTo(point.x, point.y);
    CHECK(testRun());
}

inline void button(bool down)
{
    testButton(1, down);
    CHECK(testRun());
}

inline void clickOn(WindowHandle window, PelPoint point)
{
    pointTo(window, point);
    button(true);
    button(false);
}

inline void stroke(const char* key)
{
    testStroke(key);
    CHECK(testRun());
}
