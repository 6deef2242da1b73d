#include "check.h"
#include "icmdhdr.hpp"
#include "icolor.hpp"
#include "ictlhdr.hpp"
#include "ikeyhdr.hpp"
#include "imoushdr.hpp"
#include "ipainhdr.hpp"
#include "ireshndl.hpp"
#include "isizehdr.hpp"
#include "testwindow.h"
#include <memory>
#include <string>

static constexpr unsigned character = 0x1, virtualKey = 0x2, scanCode = 0x4, ctrl = 0x10, up = 0x40;

TEST("a key stroke goes to the callbacks in order until one takes it")
{
    struct Keys : IKeyboardHandler
    {
        Boolean scanCodeKeyPress(IKeyboardEvent&) override { return tell('s'); }
        Boolean virtualKeyPress(IKeyboardEvent&) override { return tell('v'); }
        Boolean characterKeyPress(IKeyboardEvent&) override { return tell('c'); }
        Boolean key(IKeyboardEvent&) override { return tell('k'); }
        bool tell(char callback) { return log += callback, callback == taking; }
        std::string log;
        char taking = 0;
    } handler;
    static constexpr struct
    {
        const char* name;
        unsigned short flags, typed, key;
        char taking;
        const char* log;
    } strokes[] = {
        {"a letter", character | scanCode, 'a', 0, 0, "sck"},
        {"taken by its scan code", character | scanCode, 'a', 0, 's', "s"},
        {"with Ctrl", ctrl, 'a', 0, 0, "ck"},
        {"released", character | up, 'a', 0, 0, "k"},
        {"Enter is no character", character | virtualKey, '\r', 0x1E, 0, "vk"},
        {"Space is one", character | virtualKey, ' ', 0x10, 0, "vck"},
        {"a digit of the numeric pad", character | virtualKey, '4', 0x15, 0, "ck"},
        {"an arrow", virtualKey, 0, 0x15, 'v', "v"},
    };
    TestWindow window;
    handler.handleEventsFor(&window);
    for (const auto& stroke : strokes) {
        check::Case label(stroke.name);
        handler.log.clear();
        handler.taking = stroke.taking;
        window.sendEvent(WM_CHAR, stroke.flags, IEventData(stroke.typed, stroke.key));
        CHECK_EQUAL(handler.log, stroke.log);
    }
}

TEST("a stroke has only the parts that it says it has")
{
    const auto stroke = [](unsigned short flags, unsigned short typed, unsigned short key) {
        return IKeyboardEvent(
            IEvent(IWindowHandle(), WM_CHAR, IEventData(flags, 2, 30), IEventData(typed, key)));
    };
    const IKeyboardEvent letter = stroke(character | scanCode, 'a', 0);
    CHECK(letter.character() == 'a' && letter.scanCode() == 30 && letter.repeatCount() == 2);
    CHECK_THROWS(IInvalidRequest, letter.virtualKey());
    const IKeyboardEvent pair = stroke(character | scanCode, 0x4281, 0);
    CHECK_EQUAL(pair.mixedCharacter(), "\x81\x42");
    CHECK_THROWS(IInvalidRequest, pair.character());
    CHECK_THROWS(IInvalidRequest, pair.scanCode());
    CHECK_THROWS(IInvalidRequest, stroke(virtualKey, 0, 0x20).mixedCharacter());
    const IKeyboardEvent umlaut(IEvent(IWindowHandle(), WM_CHAR,
                                       IEventData(character | scanCode, 1, 39),
                                       uint64_t{U'ö'} << 32 | 0xB6C3));
    CHECK(umlaut.scanCode() == 39 && umlaut.mixedCharacter() == "ö" && umlaut.character() == 0);
    static constexpr struct
    {
        unsigned short code;
        IKeyboardEvent::VirtualKey key;
    } keys[] = {
        {0x01, IKeyboardEvent::mouseButton1},
        {0x0F, IKeyboardEvent::esc},
        {0x1A, IKeyboardEvent::insert},
        {0x1F, IKeyboardEvent::sysRq},
        {0x20, IKeyboardEvent::unknownKey},
        {0x21, IKeyboardEvent::f2},
        {0x28, IKeyboardEvent::f9},
        {0x29, IKeyboardEvent::unknownKey},
        {0x2A, IKeyboardEvent::f11},
        {0x37, IKeyboardEvent::f24},
        {0x38, IKeyboardEvent::endDrag},
        {0x39, IKeyboardEvent::unknownKey},
        {0x100, IKeyboardEvent::firstUserKey},
    };
    for (const auto& row : keys) {
        check::Case label(row.code);
        CHECK_EQUAL(stroke(virtualKey, 0, row.code).virtualKey(), row.key);
    }
}

TEST("the mouse clicks, moves, and may change its pointer")
{
    struct Mouse : IMouseHandler
    {
        Boolean mouseClicked(IMouseClickEvent& event) override
        {
            log = IString(event.mouseButton()) + "/" + IString(event.mouseAction());
            return false;
        }
        Boolean mouseMoved(IMouseEvent& event) override
        {
            log = event.mousePosition().asString() + (event.isShiftKeyDown() ? " shift" : "");
            return false;
        }
        Boolean mousePointerChange(IMousePointerEvent& event) override
        {
            event.setMousePointer(IPointerHandle(77));
            return false;
        }
        IString log;
    } handler;
    TestWindow window;
    handler.handleEventsFor(&window);
    static constexpr struct
    {
        unsigned long message;
        const char* log;
    } clicks[] = {
        {WM_BUTTON1DOWN, "0/2"}, {WM_BUTTON2DBLCLK, "1/1"}, {WM_BUTTON3CLICK, "2/0"},
        {WM_CHORD, "3/2"},       {WM_CHORD + 1, ""},
    };
    for (const auto& click : clicks) {
        check::Case label(click.message);
        handler.log = "";
        window.sendEvent(click.message, IEventData(5, 6));
        CHECK_EQUAL(handler.log, click.log);
    }
    window.sendEvent(WM_MOUSEMOVE, IEventData(5, 0xFFFF), IEventData(0, 0x8));
    CHECK_EQUAL(handler.log, "(5,-1) shift");
    IEvent request(&window, WM_CONTROLPOINTER, 1, 12);
    CHECK(!handler.dispatchHandlerEvent(request) && request.result().word() == 77);
}

TEST("a command's result counts when its handler took it")
{
    struct Commands : ICommandHandler
    {
        Boolean command(ICommandEvent& event) override
        {
            event.setResult(event.commandId() + event.source());
            return event.isForwarded();
        }
    } handler;
    TestWindow window;
    handler.handleEventsFor(&window);
    CHECK_EQUAL(window.sendEvent(WM_COMMAND, IEventData(100, 0x12), 0x8002).word(), 101);
    CHECK_EQUAL(window.sendEvent(WM_COMMAND, 100, 2).word(), 0);
    CHECK_EQUAL(window.sendEvent(WM_SYSCOMMAND, 100, 0x8002).word(), 0);
}

namespace {
struct Painter : IPaintHandler
{
    explicit Painter(std::function<bool(IPaintEvent&)> paint) : paint(std::move(paint)) {}
    Boolean paintWindow(IPaintEvent& event) override { return ++calls, paint(event); }
    std::function<bool(IPaintEvent&)> paint;
    int calls = 0;
};
}

static bool needsPaint(const IWindow& window)
{
    PelRect area{};
    return WinQueryUpdateRect(window.handle(), &area) && area.right > area.left;
}

TEST("a painted area is valid; one that fails to be painted as well")
{
    TestWindow window;
    Painter below([](IPaintEvent& event) {
        CHECK_EQUAL(event.rect().asString(), "IRectangle(10,20,30,40)");
        const IPresSpaceHandle space = event.presSpaceHandle();
        CHECK(space && event.presSpaceHandle() == space);
        event.clearBackground(IColor::Color::red);
        return true;
    });
    bool isFailing = false;
    Painter above([&](IPaintEvent&) -> bool {
        if (isFailing)
            throw IInvalidRequest("no paint left");
        return false;
    });
    window.refresh(IWindow::immediate);
    below.handleEventsFor(&window);
    above.handleEventsFor(&window);

    window.refresh(IRectangle(10, 20, 30, 40), true);
    CHECK(above.calls == 1 && below.calls == 1 && !needsPaint(window));
    isFailing = true;
    CHECK_THROWS(IInvalidRequest, window.refresh(IRectangle(10, 20, 30, 40), true));
    CHECK(above.calls == 2 && !needsPaint(window));
    window.sendEvent(WM_PAINT);
    CHECK_EQUAL(above.calls, 2);
}

TEST("a space of the caller's is lent to a paint event and stays his")
{
    TestWindow window;
    TestWindow other;
    const IPresSpaceHandle space = other.presSpace();
    Painter painter([&](IPaintEvent& event) {
        event.presSpaceHandle();
        event.setGraphicContext(space, false);
        CHECK(event.presSpaceHandle() == space);
        return true;
    });
    painter.handleEventsFor(&window);
    window.refresh(IWindow::paintAllImmediate);
    CHECK_EQUAL(painter.calls, 1);
    other.releasePresSpace(space);
}

TEST("a new size is handled once, and the window may go with it")
{
    struct Sizes : IResizeHandler
    {
        Boolean windowResize(IResizeEvent& event) override
        {
            log += event.oldSize().asString() + event.newSize().asString();
            if (event.newSize().width() == 1)
                delete event.window();
            return true;
        }
        IString log;
    } handler;
    auto* window = new TestWindow;
    handler.handleEventsFor(window);
    window->moveTo({5, 5}).sizeTo({200, 50});
    CHECK_EQUAL(handler.log, "(100,100)(200,50)");
    const IWindowHandle handle = window->handle();
    WinSetWindowPos(handle, 0, 0, 0, 1, 1, POS_SIZE);
    CHECK(!handle.isValid());
}

TEST("each kind of control has its own codes for what they all tell")
{
    struct Log
    {
        bool add(const char* what) { return text += what, false; }
        std::string text;
    } log;
    struct Selects : ISelectHandler
    {
        explicit Selects(Log& log) : log(log) {}
        Boolean selected(IControlEvent&) override { return log.add("selected "); }
        Log& log;
    } selects(log);
    struct Edits : IEditHandler
    {
        explicit Edits(Log& log) : log(log) {}
        Boolean edit(IControlEvent&) override { return log.add("edit "); }
        Log& log;
    } edits(log);
    struct Focus : IFocusHandler
    {
        explicit Focus(Log& log) : log(log) {}
        Boolean gotFocus(IControlEvent&) override { return log.add("got "); }
        Boolean lostFocus(IControlEvent&) override { return log.add("lost "); }
        Log& log;
    } focus(log);

    static constexpr struct
    {
        ClassNumber kind;
        uint32_t style;
        unsigned short code;
        const char* log;
    } rows[] = {
        {CLASS_BUTTON, 0, 1, ""}, // a push button
        {CLASS_BUTTON, 2, 1, "selected "},
        {CLASS_BUTTON, 2, 2, "selected "},
        {CLASS_LISTBOX, 0, 1, "selected "},
        {CLASS_LISTBOX, 0, 5, ""}, // chosen, which nobody here asks for
        {CLASS_LISTBOX, 0, 2, "got "},
        {CLASS_COMBOBOX, 0, 1, "edit "},
        {CLASS_COMBOBOX, 0, 4, "selected "},
        {CLASS_ENTRYFIELD, 0, 4, "edit "},
        {CLASS_ENTRYFIELD, 0, 2, "lost "},
        {CLASS_MLE, 0, 7, "edit "},
        {CLASS_SPINBUTTON, 0, 0x20D, "edit "},
        {CLASS_SLIDER, 0, 1, "edit "},
        {CLASS_DIAL, 0, 1353, "edit "},
        {CLASS_DIAL, 0, 1352, "lost "},
    };
    TestWindow owner;
    for (IHandler* handler : {static_cast<IHandler*>(&selects), static_cast<IHandler*>(&edits),
                              static_cast<IHandler*>(&focus)})
        handler->handleEventsFor(&owner);
    for (const auto& row : rows) {
        check::Case label(&row - rows);
        log.text.clear();
        const WindowHandle control =
            WinCreateWindow(owner.handle(), className(row.kind), "", row.style, 0, 0, 5, 5,
                            owner.handle(), WINDOW_TOP, 9, nullptr, nullptr);
        CHECK(control);
        owner.sendEvent(WM_CONTROL, IEventData(9, row.code));
        CHECK_EQUAL(log.text, row.log);
        WinDestroyWindow(control);
    }
    log.text.clear();
    owner.sendEvent(WM_CONTROL, IEventData(9, 1)); // from no control
    CHECK_EQUAL(log.text, "");
}
