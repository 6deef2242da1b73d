#include "check.h"
#include "ierrinfo.hpp"
#include "imsgbox.hpp"
#include "iobjwin.hpp"
#include "isetcv.hpp"
#include "testframe.h"

// An owner that presses keys, or the close button, as soon as it has shown a message box.
struct Asker
{
    Asker() { handler.handleEventsFor(&frame); }
    template <class Text, class Kind>
    IMessageBox::Response ask(const Text& text, const Kind& kind, const char* keys)
    {
        pressed = keys;
        frame.postEvent(TestHandler::testMessage);
        return box.show(text, kind);
    }

    TestFrame frame{"Sales"};
    ISetCanvas client{1, &frame, &frame};
    IMessageBox box{&client}; // has no title of its own
    std::string caption;
    const char* pressed = nullptr;
    TestHandler handler{[this](IEvent& event) {
        if (event.eventId() != TestHandler::testMessage)
            return false;
        char text[100] = "";
        WinQueryWindowText(WinQueryActiveWindow(WINDOW_DESKTOP), sizeof text, text);
        caption = text;
        testStroke(pressed);
        return true;
    }};
};

TEST("a message box answers what the user chose")
{
    static constexpr struct
    {
        IMessageBox::Style style;
        const char* keys;
        IMessageBox::Response response;
    } cases[] = {
        {IMessageBox::okButton, "Return", IMessageBox::ok},
        {IMessageBox::yesNoButton | IMessageBox::queryIcon, "y", IMessageBox::yes},
        {IMessageBox::yesNoCancelButton | IMessageBox::defButton2, "Return", IMessageBox::no},
        {IMessageBox::abortRetryIgnoreButton, "i", IMessageBox::ignore},
        {IMessageBox::enterCancelButton, "Escape", IMessageBox::cancel},
        {IMessageBox::enterButton, "Return", IMessageBox::enter},
    };
    Asker asker;
    asker.frame.show();
    for (const auto& test : cases) {
        check::Case label(static_cast<long>(test.style.windowBits()));
        CHECK_EQUAL(asker.ask("Text", test.style, test.keys), test.response);
        CHECK_EQUAL(asker.caption, "Sales");
    }
    asker.box.setTitle("Question");
    CHECK_EQUAL(asker.ask(IResourceId(300), IMessageBox::action, "r"), IMessageBox::retry);
    CHECK_EQUAL(asker.caption, "Question");
}

TEST("a box for a window that is never shown belongs to the frame that the user works with")
{
    Asker asker;
    TestFrame behind("Behind");
    behind.show();
    asker.frame.show().setFocus();
    IObjectWindow hidden;
    asker.box = IMessageBox(&hidden);
    WindowHandle owner = 0;
    TestHandler handler([&](IEvent&) {
        owner = WinQueryWindow(WinQueryActiveWindow(WINDOW_DESKTOP), QW_OWNER);
        return false;
    });
    handler.handleEventsFor(&asker.frame);
    CHECK_EQUAL(asker.ask("Text", IMessageBox::okButton, "Return"), IMessageBox::ok);
    CHECK_EQUAL(owner, asker.frame.handle());
    CHECK_EQUAL(asker.caption, "Sales");
    handler.stopHandlingEventsFor(&asker.frame);
}

TEST("unknown severities, missing texts and help that nobody gives are refused")
{
    TestFrame frame;
    IMessageBox box(&frame);
    CHECK_THROWS(IInvalidParameter, box.show("x", static_cast<IMessageBox::Severity>(5)));
    CHECK_THROWS(IAccessError, box.show(IResourceId(9999), IMessageBox::warning));
    CHECK_THROWS(IInvalidRequest, box.show("x", IMessageBox::warning, 7));
}
