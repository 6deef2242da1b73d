#include "check.h"
#include "icolor.hpp"
#include "icoordsy.hpp"
#include "ifont.hpp"
#include "iobservr.hpp"
#include "irecohdr.hpp"
#include "isizehdr.hpp"
#include "iwcname.hpp"
#include "iwposbuf.hpp"
#include "testwindow.h"

TEST("a style is a truth and no number")
{
    const IWindow::Style style = IWindow::visible | IWindow::clipChildren;
    const IBase::Boolean isVisible = style & IWindow::visible;
    const IBase::Boolean isDisabled = style & IWindow::disabled;
    CHECK(isVisible && !isDisabled);
    CHECK(!(std::is_convertible_v<IWindow::Style, int>));
}

TEST("objects are found by their windows, in this thread or all")
{
    TestWindow parent;
    TestWindow child(&parent, {1, 2, 11, 22}, 7);
    CHECK(IWindow::windowWithHandle(child.handle()) == &child);
    CHECK(IWindow::windowWithParent(7, &parent) == &child &&
          !IWindow::windowWithParent(8, &parent));
    CHECK(child.parent() == &parent && parent.parent() == IWindow::desktopWindow());
    CHECK(parent.isPrimaryWindow() && !child.isPrimaryWindow());
    IThread other(
        [](void* window) {
            auto handle = static_cast<IWindow*>(window)->handle();
            CHECK(!IWindow::windowWithHandle(handle));
            CHECK(IWindow::windowWithHandle(handle, true) == window);
        },
        &child, false);
    IThread::current().waitFor(other);
    CHECK_THROWS(IInvalidRequest, IWindow(99, &parent));
    CHECK_THROWS(IInvalidRequest, IWindow(child.handle()));
    CHECK_THROWS(IInvalidParameter, IWindow(IWindowHandle()));
}

TEST("a window class is known by name or by number, whatever the number was before")
{
    const auto text = [](long number) { return reinterpret_cast<const char*>(number); };
    TestWindow window;
    CHECK(IWindowClassName(window.handle()) == "TEST");
    for (const long number : {0xFFFF0005L, static_cast<long>(static_cast<int>(0xFFFF0005))}) {
        check::Case label(number);
        const IWindowHandle staticControl = WinCreateWindow(
            window.handle(), text(number), "", 0, 0, 0, 5, 5, 0, WINDOW_TOP, 3, nullptr, nullptr);
        CHECK(IWindowClassName(staticControl) == text(number));
        CHECK_EQUAL(IWindowClassName(text(number)).asString(), "#5");
        CHECK(IWindowClassName("#5") == text(number) && IWindowClassName("#6") != text(number));
    }
}

TEST("an object that wraps a window leaves it alive")
{
    TestWindow parent;
    const IWindowHandle child = WinCreateWindow(parent.handle(), "TEST", "", 0, 0, 0, 5, 5, 0,
                                                WINDOW_TOP, 3, nullptr, nullptr);
    {
        IWindow wrapper(3, &parent);
        CHECK(wrapper.handle() == child);
    }
    CHECK(child.isValid() && !IWindow::windowWithHandle(child));
    const unsigned long number = child; // as it comes in a message
    IWindow again(number);
    IEvent event(&again, 1, 2, 3);
    CHECK_EQUAL(event.setResult(again.handle()).result().word(), number);
    WinDestroyWindow(child);
    CHECK(!again.isValid());
    CHECK_THROWS(IInvalidRequest, again.handle());
}

TEST("with the upper left origin windows keep their distance from the top")
{
    ICoordinateOrigin::setApplicationOrigin(0);
    TestWindow parent(nullptr, {0, 0, 500, 400});
    IRecoordHandler::defaultHandler().handleEventsFor(&parent);
    TestWindow child(&parent, {10, 20, 110, 100});
    CHECK_EQUAL(child.nativeRect().asString(), "IRectangle(10,300,110,380)");
    CHECK_EQUAL(child.rect().asString(), "IRectangle(10,20,110,100)");
    child.sizeTo({100, 120});
    CHECK_EQUAL(child.position().asString(), "(10,20)");
    parent.sizeTo({500, 450});
    CHECK_EQUAL(child.rect().asString(), "IRectangle(10,20,110,140)");
    CHECK_EQUAL(IWindow::mapPoint({0, 0}, child.handle(), parent.handle()).asString(), "(10,20)");
    IWindowPosBuffer buffer(&parent); // speaks the window system's coordinates
    buffer.moveTo(&child, buffer.position(&child)).apply();
    CHECK_EQUAL(child.position().asString(), "(10,20)");

    struct : IResizeHandler
    {
        Boolean windowResize(IResizeEvent& event) override
        {
            child->moveTo({0, event.newSize().height() - child->size().height()});
            return isDealtWith;
        }
        TestWindow* child;
        bool isDealtWith = false;
    } layout;
    layout.child = &child;
    layout.handleEventsFor(&parent);
    for (const bool isDealtWith : {false, true}) {
        check::Case label(isDealtWith);
        layout.isDealtWith = isDealtWith;
        parent.sizeTo({500, isDealtWith ? 300 : 600});
        CHECK_EQUAL(child.nativeRect().bottom(), 0);
    }
    layout.stopHandlingEventsFor(&parent);
    IRecoordHandler::defaultHandler().stopHandlingEventsFor(&parent);
    ICoordinateOrigin::setApplicationOrigin(ICoordinateOrigin::nativeOrigin());
    CHECK_EQUAL(child.rect().asString(), child.nativeRect().asString());
}

TEST("a handler for new sizes hears of each, wherever positions count from")
{
    struct : IRecoordHandler
    {
        Boolean windowSizeChanged(IWindowHandle, const IRectangle& now,
                                  const IRectangle& before) override
        {
            heard += before.size().asString() + now.size().asString();
            return false;
        }
        IString heard;
    } handler;
    TestWindow window(nullptr, {0, 0, 50, 40});
    handler.handleEventsFor(&window);
    for (const unsigned char origin : {ICoordinateOrigin::nativeOrigin(), uint8_t{0}}) {
        ICoordinateOrigin::setApplicationOrigin(origin);
        window.sizeTo({50, 60}).moveTo({1, 1}).sizeTo({50, 40});
        CHECK_EQUAL(handler.heard, "(50,40)(50,60)(50,60)(50,40)");
        handler.heard = "";
    }
    ICoordinateOrigin::setApplicationOrigin(ICoordinateOrigin::nativeOrigin());
    handler.stopHandlingEventsFor(&window);
}

TEST("colours are set, inherited and given back")
{
    TestWindow parent;
    TestWindow child(&parent);
    const IColor standard = child.foregroundColor();
    parent.setForegroundColor(IColor::Color::red);
    CHECK(child.foregroundColor() == IColor::Color::red);
    child.setForegroundColor(IColor(1, 2, 3));
    CHECK_EQUAL(child.foregroundColor().asRGBLong(), 0x010203);
    child.resetForegroundColor();
    parent.resetForegroundColor();
    CHECK(child.foregroundColor() == standard);
    CHECK_THROWS(IAccessError, child.resetForegroundColor());
}

TEST("the first word of a window holds an address")
{
    TestWindow window;
    const auto address = reinterpret_cast<unsigned long>(&window);
    CHECK_EQUAL(window.setWindowData(0, address).windowULong(0), address);
    window.setWindowData(0, 5u);
    CHECK_EQUAL(window.windowULong(0), 5);
    window.setWindowData(0, address).setWindowData(0, static_cast<unsigned short>(5));
    CHECK_EQUAL(window.windowULong(0), (address & ~0xFFFFul) | 5);
}

TEST("a window may be deleted by whoever hears that it changes")
{
    struct Deleter : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
        {
            if (event.id() != IWindow::deleteId)
                delete static_cast<IWindow*>(&event.notifier());
            return *this;
        }
    } deleter;
    TestHandler paintDeleter(WM_PAINT, [](IEvent& event) {
        delete event.window();
        return false;
    });
    void (*const changes[])(IWindow&) = {
        [](IWindow& window) { window.resetFont(); },
        [](IWindow& window) { window.disable(); },
        [](IWindow& window) { window.setParent(IWindow::objectWindow()); },
        [](IWindow& window) { window.refresh(IWindow::paintAllImmediate); },
        [](IWindow& window) { window.refresh(IRectangle(0, 0, 5, 5), true); },
    };
    for (const auto change : changes) {
        auto* window = new TestWindow;
        window->setFont(IFont(window).setBold());
        window->setStyle(window->style() | WS_SYNCPAINT);
        window->refresh(IWindow::immediate).setFocus();
        paintDeleter.handleEventsFor(window);
        window->enableNotification().addObserver(deleter);
        change(*window);
        CHECK(!IWindow::isWindowObject(window));
    }
}

TEST("a window may be destroyed by a handler that hears of its new size")
{
    TestHandler destroyer(WM_SIZE, [](IEvent& event) {
        WinDestroyWindow(event.window()->parent()->handle());
        return false;
    });
    TestWindow parent, child(&parent);
    destroyer.handleEventsFor(&child);
    child.sizeTo({20, 20});
    CHECK(!child.isValid());
}

TEST("what changes a layout travels to the parent")
{
    TestWindow parent;
    TestWindow child(&parent, {0, 0, 10, 10}, 1, &parent);
    auto changed = [&] {
        unsigned long flags = 0;
        for (unsigned long flag = 1; flag <= 0x800; flag <<= 1)
            flags |= parent.isLayoutChanged(flag) ? flag : 0;
        parent.setLayoutChanged(0, 0xFFF);
        return flags;
    };
    changed();
    child.setLayoutChanged(IWindow::sizeChanged);
    CHECK_EQUAL(changed(), IWindow::childSizeChanged);
    child.setMinimumSize({50, 20});
    CHECK_EQUAL(changed(), IWindow::childMinimumSizeChanged);
    CHECK(child.minimumSize() == ISize(50, 20) && child.minimumSize(true) == ISize(100, 100));
    parent.setFont(IFont("Courier", 12));
    CHECK(changed() & IWindow::fontChanged);
    child.setFont(IFont("Helv", 8));
    CHECK(!(changed() & IWindow::childFontChanged));
}

TEST("a window's font is the one that was set, styles included")
{
    TestWindow window;
    IFont font("Helv", 12);
    const ISize before = window.characterSize();
    window.setFont(font.setBold().setItalic());
    const IFont is = window.font();
    CHECK_EQUAL(is.name(), "Helv");
    CHECK(is.pointSize() == 12 && is.isBold() && is.isItalic() && !is.isUnderscore());
    CHECK(window.characterSize() == ISize(font.avgCharWidth(), font.maxCharHeight()));
    window.resetFont();
    CHECK(window.characterSize() == before);
}

TEST("a layout is done at once, and only where it changes something")
{
    TestWindow parent(nullptr, {0, 0, 200, 200});
    TestWindow first(&parent, {0, 0, 10, 10}, 1), second(&parent, {10, 0, 20, 10}, 2);
    int changes = 0;
    struct PositionHandler : IHandler
    {
        explicit PositionHandler(int& changes) : changes(changes) {}
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            changes += event.eventId() == WM_WINDOWPOSCHANGED;
            return false;
        }
        int& changes;
    } handler(changes);
    handler.handleEventsFor(&first);
    handler.handleEventsFor(&second);

    IWindowPosBuffer buffer(&parent);
    buffer.moveTo(&first, {50, 50}).moveTo(&first, {0, 0}).sizeTo(&first, {10, 10}).show(&first);
    buffer.apply();
    CHECK_EQUAL(changes, 0);
    buffer.moveTo(&second, {30, 40}).hide(&first);
    CHECK_EQUAL(buffer.rect(&second).asString(), "IRectangle(30,40,40,50)");
    buffer.apply();
    CHECK_EQUAL(changes, 2);
    CHECK(!first.isVisible() && second.position() == IPoint(30, 40));
}
