#include "check.h"
#include "iobservr.hpp"
#include "testwindow.h"
#include <memory>
#include <string>
#include <thread>

static constexpr unsigned long message = TestHandler::testMessage;

TEST("the latest handler sees an event first, and may end its way")
{
    std::string log;
    TestWindow window;
    TestHandler first([&](IEvent& event) { return log += 'a', event.setResult(7), true; });
    TestHandler second([&](IEvent&) { return log += 'b', false; });
    TestHandler third([&](IEvent& event) { return log += 'c', event.eventId() == message + 1; });
    for (TestHandler* handler : {&first, &second, &third, &second})
        handler->handleEventsFor(&window);

    CHECK_EQUAL(window.sendEvent(message).word(), 7);
    CHECK_EQUAL(log, "cba");
    window.sendEvent(message + 1);
    CHECK_EQUAL(log, "cbac");
    second.disable();
    window.sendEvent(message);
    CHECK_EQUAL(log, "cbacca");
    second.enable();
    third.stopHandlingEventsFor(&window);
    window.sendEvent(message);
    CHECK_EQUAL(log, "cbaccaba");
    CHECK(second.asDebugInfo().includes(",windows=1)"));
}

TEST("handlers come and go during a dispatch without harm")
{
    std::string log;
    TestWindow window;
    std::function<void()> change;
    auto last = std::make_unique<TestHandler>([&](IEvent&) { return log += 'z', false; });
    TestHandler middle([&](IEvent&) { return log += 'm', false; });
    TestHandler changer([&](IEvent&) {
        log += '!';
        if (change)
            std::exchange(change, {})();
        return false;
    });
    last->handleEventsFor(&window);
    middle.handleEventsFor(&window);
    changer.handleEventsFor(&window);
    auto send = [&](std::function<void()> next) {
        log.clear();
        change = std::move(next);
        window.sendEvent(message);
        return log;
    };

    CHECK_EQUAL(send([&] { middle.stopHandlingEventsFor(&window); }), "!z");
    CHECK_EQUAL(send([&] { middle.handleEventsFor(&window); }), "!z");
    CHECK_EQUAL(send({}), "m!z");
    middle.stopHandlingEventsFor(&window).handleEventsFor(&window);
    CHECK_EQUAL(send([&] {
                    last->stopHandlingEventsFor(&window).handleEventsFor(&window);
                    last->stopHandlingEventsFor(&window).handleEventsFor(&window);
                }),
                "m!z");
    CHECK_EQUAL(send([&] { changer.stopHandlingEventsFor(&window); }), "m!z");
    changer.handleEventsFor(&window);
    // In a nested dispatch a removed handler is passed over as well.
    CHECK_EQUAL(send([&] {
                    middle.stopHandlingEventsFor(&window);
                    window.sendEvent(message);
                }),
                "!!zz");
    CHECK_EQUAL(send([&] { last.reset(); }), "!");
    CHECK_EQUAL(send({}), "!");
}

TEST("a handler that replaces another one does not inherit its place")
{
    std::string log;
    TestWindow window;
    auto replaced = std::make_unique<TestHandler>([&](IEvent&) { return log += '1', false; });
    TestHandler other([&](IEvent&) { return log += 'o', false; });
    TestHandler changer([&](IEvent&) {
        replaced->stopHandlingEventsFor(&window);
        replaced.reset(); // the next one probably gets the same memory
        replaced = std::make_unique<TestHandler>([&](IEvent&) { return log += '2', false; });
        replaced->handleEventsFor(&window);
        return false;
    });
    for (TestHandler* handler : {replaced.get(), &other, &changer})
        handler->handleEventsFor(&window);
    window.sendEvent(message);
    changer.stopHandlingEventsFor(&window);
    log.clear();
    window.sendEvent(message);
    CHECK_EQUAL(log, "2o");
}

TEST("a handler that another thread has destroyed is reported once")
{
    TestWindow window;
    auto handler = std::make_unique<TestHandler>([](IEvent&) { return true; });
    handler->handleEventsFor(&window);
    std::thread([&] { handler.reset(); }).join();
    CHECK_THROWS(IInvalidRequest, window.sendEvent(message));
    window.sendEvent(message);
}

namespace {
struct Hook : IWindowExceptionHook
{
    Boolean handleException(IException&, IEvent&) override { return ++count, consumes; }
    int count = 0;
    bool consumes = true;
};
}

TEST("an exception out of a handler goes to the hook, or leaves the window procedure")
{
    TestWindow window;
    int served = 0;
    TestHandler behind([&](IEvent&) { return ++served, true; });
    TestHandler failing([](IEvent&) -> bool { throw IInvalidRequest("no"); });
    behind.handleEventsFor(&window);
    failing.handleEventsFor(&window);

    try {
        window.sendEvent(message);
        check::fail(__FILE__, __LINE__, "the exception arrives");
    } catch (const IInvalidRequest& exception) {
        CHECK_EQUAL(exception.locationAtIndex(exception.locationCount() - 1)->functionName(),
                    "IWindow::dispatch(IEvent&)");
    }
    Hook hook;
    IWindow::setExceptionHook(&hook);
    window.sendEvent(message);
    CHECK(hook.count == 1 && served == 1);
    hook.consumes = false;
    CHECK_THROWS(IInvalidRequest, window.sendEvent(message));
    CHECK(IWindow::setExceptionHook(nullptr) == &hook);
}

TEST("a handler can let those behind it go first")
{
    std::string log;
    TestWindow window;
    TestHandler last([&](IEvent& event) { return log += 'a', event.setResult(5), true; });
    TestHandler middle([&](IEvent&) { return log += 'b', false; });
    TestHandler first([&](IEvent& event) {
        const bool isHandled = window.dispatchRemainingHandlers(event, false);
        log += 'c';
        return isHandled;
    });
    for (TestHandler* handler : {&last, &middle, &first})
        handler->handleEventsFor(&window);
    CHECK_EQUAL(window.sendEvent(message).word(), 5);
    CHECK_EQUAL(log, "bac");
}

TEST("a window may be deleted or destroyed in its own handlers; the others don't see it dead")
{
    int served = 0;
    TestHandler behind([&](IEvent&) { return ++served, false; });
    auto sendTo = [&](std::function<void(TestWindow*)> end, bool autoDelete) {
        auto* window = new TestWindow;
        const IWindowHandle handle = window->handle();
        window->setAutoDeleteObject(autoDelete);
        TestHandler ending([&](IEvent&) { return end(window), false; });
        behind.handleEventsFor(window);
        ending.handleEventsFor(window);
        handle.sendEvent(message);
        CHECK(!handle.isValid() && !IWindow::isWindowObject(window));
    };
    sendTo([](TestWindow* window) { delete window; }, false);
    CHECK_EQUAL(served, 0);
    sendTo([](TestWindow* window) { WinDestroyWindow(window->handle()); }, true);
    CHECK_EQUAL(served, 0);
    sendTo(
        [](TestWindow* window) {
            TestHandler inner([=](IEvent&) { return delete window, true; });
            inner.handleEventsFor(window);
            window->sendEvent(message + 1);
        },
        false);
    CHECK_EQUAL(served, 0);
}

TEST("handlers hear the end of a window, but never meet an object that is being deleted")
{
    int farewells = 0;
    struct Farewell : IHandler
    {
        explicit Farewell(int& farewells) : farewells(farewells) {}
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            farewells += event.eventId() == WM_DESTROY;
            return false;
        }
        int& farewells;
    } handler(farewells);
    TestWindow destroyed;
    auto* deleted = new TestWindow;
    handler.handleEventsFor(&destroyed);
    handler.handleEventsFor(deleted);
    WinDestroyWindow(destroyed.handle());
    CHECK_EQUAL(farewells, 1);
    delete deleted;
    CHECK_EQUAL(farewells, 1);
}

TEST("a window goes whatever its handlers do at its end")
{
    struct Failing : IHandler
    {
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            if (event.eventId() == WM_DESTROY)
                throw IInvalidRequest("not yet");
            return false;
        }
    } failing;
    auto* destroyed = new TestWindow;
    failing.handleEventsFor(destroyed);
    destroyed->setAutoDeleteObject();
    CHECK_THROWS(IInvalidRequest, WinDestroyWindow(destroyed->handle()));
    CHECK(!IWindow::isWindowObject(destroyed));
}

TEST("a control's own handlers see its messages before its owner's")
{
    std::string log;
    TestWindow owner;
    auto control = std::make_unique<TestWindow>(&owner, IRectangle(0, 0, 10, 10), 5, &owner);
    struct ControlHandler : IHandler
    {
        ControlHandler(std::string& log, char name, bool takes) : log(log), name(name), takes(takes)
        {}
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            if (event.eventId() != WM_CONTROL)
                return false;
            log += name;
            log += event.dispatchingWindow() == event.window() ? "o" : "c";
            return takes;
        }
        std::string& log;
        char name;
        bool takes;
    };
    ControlHandler ofOwner(log, '1', true), ofControl(log, '2', false);
    ofOwner.handleEventsFor(&owner);
    ofControl.handleEventsFor(control.get());
    owner.sendEvent(WM_CONTROL, IEventParameter1(5, 1));
    owner.sendEvent(WM_CONTROL, IEventParameter1(6, 1));
    ofControl.takes = true;
    owner.sendEvent(WM_CONTROL, IEventParameter1(5, 1));
    control.reset();
    owner.sendEvent(WM_CONTROL, IEventParameter1(5, 1));
    CHECK_EQUAL(log, "2c1o1o2c1o");
}

TEST("observers hear what happens to a window")
{
    struct Observer : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
        {
            log += std::string(event.id()).substr(sizeof "IWindow::" - 1) + " ";
            return *this;
        }
        std::string log;
    } observer;
    {
        TestWindow window;
        observer.handleNotificationsFor(window);
        window.moveTo({10, 10});
        window.enableNotification();
        window.moveSizeTo({20, 20, 50, 50});
        window.moveTo({30, 30});
        window.hide().disable();
        window.disableNotification().moveTo({1, 1});
        window.enableNotification();
    }
    CHECK_EQUAL(observer.log, "size position position visible enable delete ");
}
