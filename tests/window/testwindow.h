// A plain window for tests, on a screen in memory, and handlers made of a function.
#pragma once
#include "iexcept.hpp"
#include "ihandler.hpp"
#include "ithread.hpp"
#include "iwindow.hpp"
#include "platform/window/testscreen.h"
#include <functional>

class TestWindow : public IWindow
{
public:
    explicit TestWindow(IWindow* parent = nullptr, const IRectangle& place = {0, 0, 100, 100},
                        unsigned long id = 1, IWindow* owner = nullptr)
    {
        static const bool isReady =
            testScreenOpen(800, 600) && WinRegisterClass(0, "TEST", WinDefWindowProc, 0, 8);
        CHECK(isReady);
        IThread::current().initializeGUI();
        startHandlingEventsFor(create(id, "", WS_VISIBLE, "TEST",
                                      (parent ? parent : desktopWindow())->handle(),
                                      owner ? owner->handle() : IWindowHandle(), place));
    }
};

class TestHandler : public IHandler
{
public:
    using Reaction = std::function<bool(IEvent&)>;
    explicit TestHandler(Reaction reaction) : reaction(std::move(reaction)) {}
    TestHandler(unsigned long message, Reaction reaction)
        : message(message), reaction(std::move(reaction))
    {}
    Boolean dispatchHandlerEvent(IEvent& event) override
    {
        const unsigned long id = event.eventId();
        return (message ? id == message : id >= testMessage) && reaction(event);
    }

    static constexpr unsigned long testMessage = 0x1000; // and up: messages of tests

private:
    const unsigned long message = 0; // the only one that reaches the reaction; 0: those of tests
    const Reaction reaction;
};
