/*
 * Frames are created, laid out, activated, run modally and closed, and the tests check what their
 * clients, owners, handlers and observers see of it. Much of this happens through posted messages,
 * so a test calls testRun() before it looks at the outcome. What ends the application's message
 * loop runs in a program of its own, whose exit code is the result. Many tests let a frame go in
 * the middle of its work, and therefore keep its handle or compare the mere pointer afterwards.
 */
#include "check.h"
#include "iapp.hpp"
#include "icmdhdr.hpp"
#include "icolor.hpp"
#include "icoordsy.hpp"
#include "ientryfd.hpp"
#include "iframe_data.h"
#include "iframhdr.hpp"
#include "imsgbox.hpp"
#include "ithread.hpp"
#include "ititle.hpp"
#include "platform/window/menus.h"
#include "testframe.h"
#include "user.h"
#include <malloc.h>
#include <memory>
#include <optional>
#include <stdexcept>

TEST("a frame comes up hidden, gets its client, and is laid out when it is shown")
{
    TestFrame frame("Hello");
    CHECK(!frame.isVisible() && frame.isFrameWindow() && !frame.isDialog());
    CHECK(frame.frameControlHandle(IFrameWindow::titleBar));
    CHECK(frame.frameControlHandle(IFrameWindow::systemMenu));
    CHECK(!frame.frameControlHandle(IFrameWindow::menuBar));
    CHECK(!frame.frameControlHandle(IFrameWindow::minimizeButton | IFrameWindow::maximizeButton));

    TestWindow client(nullptr, {0, 0, 10, 10});
    frame.setClient(&client);
    CHECK(frame.client() == &client && client.parent() == &frame);
    frame.show();
    CHECK(frame.isVisible());
    CHECK(client.size() == frame.clientRectFor(frame.rect()).size());
    // The two conversions between the frame's rectangle and the client's must undo each other.
    CHECK(frame.frameRectFor(frame.clientRectFor(frame.rect())) == frame.rect());
    frame.moveSizeToClient({50, 60, 250, 160});
    // 250 - 50 = 200 and 160 - 60 = 100: the rectangle given is the client's, and the frame comes
    // out larger.
    CHECK(client.size() == ISize(200, 100));

    TestWindow next(nullptr, {0, 0, 10, 10});
    client.setFocus();
    frame.setClient(&next);
    CHECK(next.hasFocus() && next.size() == ISize(200, 100));
    // The former client isn't destroyed. It moves below the object window, where it is not seen,
    // and the focus that it had passes to the new one.
    CHECK(client.parent() == IWindow::objectWindow());
    frame.setClient(nullptr);
    CHECK(!frame.client() && frame.isVisible());
}

TEST("a frame that was given no size comes up large enough for its client, as far as there is room")
{
    // Shows a frame whose client needs a certain size, and whose extension needs the width of bar.
    // If a size was wished, the frame's own size is the answer, otherwise the client's, so results
    // of the two kinds can't be compared with each other.
    const auto shownWith = [](const ISize& needed, const ISize& wished = ISize(), long bar = 0) {
        IFrameWindow frame("Form", 1);
        TestWindow client, tools;
        client.setMinimumSize(needed);
        tools.setMinimumSize({bar, 0});
        frame.setClient(&client).addExtension(&tools, IFrameWindow::aboveClient,
                                              IFrameWindow::none);
        if (wished != ISize())
            frame.sizeTo(wished);
        frame.show();
        return wished != ISize() ? frame.size() : client.size();
    };
    const ISize screen = IWindow::desktopWindow()->size(), usual = shownWith({10, 10});
    // A client with small needs gets the usual size, between half and three quarters of the
    // screen's width.
    CHECK(usual.width() > screen.width() / 2 && usual.width() < screen.width() * 3 / 4);
    const ISize wide(screen.width() - 50, usual.height());
    CHECK(shownWith({wide.width(), 10}) == wide);
    // The needs of an extension widen the frame just as those of the client do.
    CHECK(shownWith({10, 10}, {}, wide.width()) == wide);
    // Ten times the height of the screen is asked for, and the frame still stays within it.
    CHECK(shownWith({10, 10 * screen.height()}).height() < screen.height());
    CHECK(shownWith(screen, {200, 100}) == ISize(200, 100));
}

TEST("a client fills the screen where its program puts it so, and the title bar lies beyond")
{
    const IRectangle screen(0, 0, 800, 600);
    TestFrame frame;
    frame.moveSizeToClient(screen).show();
    CHECK_EQUAL(frame.clientRectFor(frame.rect()), screen);
}

TEST("frames lie right, too, when positions count from the upper left")
{
    // Restores the origin when the test is left. It is declared before the frame, so the frame is
    // gone by then.
    struct Flipped
    {
        Flipped() { ICoordinateOrigin::setApplicationOrigin(0); }
        ~Flipped() { ICoordinateOrigin::setApplicationOrigin(ICoordinateOrigin::nativeOrigin()); }
    } flipped;
    TestFrame frame;
    TestWindow client, above;
    frame.setClient(&client).addExtension(&above, IFrameWindow::aboveClient, 20);
    frame.show();
    CHECK(frame.rect() == IRectangle(100, 100, 500, 400));
    CHECK(frame.frameRectFor(frame.clientRectFor(frame.rect())) == frame.rect());
    frame.sizeTo({300, 250});
    CHECK(frame.clientRectFor(frame.rect()).size() == client.size());
    // The extension is 20 high and a line of 1 lies between, which makes 21. The sum is added
    // because heights count downwards here.
    CHECK_EQUAL(client.position().y(), above.position().y() + 21);
    frame.maximize();
    // The size before was 300 by 250 from the corner at 100, 100, which stays where it was: 100 +
    // 300 = 400 and 100 + 250 = 350.
    CHECK(frame.restoreRect() == IRectangle(100, 100, 400, 350));
}

TEST("the user can't size a frame below the minimum that its program set")
{
    TestFrame frame;
    frame.show();
    int32_t edge = 500;
    const auto sizeAfterDrag = [&] {
        edge += 10; // each press elsewhere, so that no two are a double click
        frame.moveSizeTo({100, 100, edge, 400});
        // The frame's right edge is at edge and its lower one at 100, so the press is on the lower
        // right corner.
        testPointerTo(edge - 1, 100);
        testButton(1, true);
        testPointerTo(450, 150);
        // The corner is pulled to 10 units from both opposite edges: 110 - 100 and 400 - 390. No
        // frame can become so small, so the result is its minimum.
        testPointerTo(110, 390);
        testButton(1, false);
        CHECK(testRun());
        return frame.size();
    };
    const ISize smallest = sizeAfterDrag();
    CHECK(smallest.width() > 100 && smallest.width() < 300 && smallest.height() < 100);
    frame.setMinimumSize({350, 250});
    CHECK(sizeAfterDrag() == ISize(350, 250));
    // Afterwards the frame's own minimum is valid again, the same as in the first drag.
    frame.resetMinimumSize();
    CHECK(sizeAfterDrag() == smallest);
}

TEST("styles become what the window system knows")
{
    TestFrame frame("");
    CHECK_EQUAL(frame.platformStyleBits(IFrameWindow::classDefaultStyle), 0x8808);
    CHECK_EQUAL(frame.platformStyleBits(IFrameWindow::classDefaultStyle, true), 0x80000033);
    // What the static method makes of a style is the same as what the frame answers when asked
    // with true.
    CHECK_EQUAL(IFrameWindow::creationFlags(IFrameWindow::classDefaultStyle), 0x80000033);
    TestFrame other("", IFrameWindow::titleBar | IFrameWindow::hideButton |
                            IFrameWindow::dialogBackground | IFrameWindow::minimized);
    CHECK_EQUAL(other.platformStyleBits(IFrameWindow::noStyle, true), 0x1000001);
    CHECK(other.backgroundColor() == IGUIColor(IColor::dialogBackground));
    CHECK(other.isMinimized() && !other.isVisible());
}

TEST("a frame with the ground of dialogs doesn't take light letters from its owner")
{
    TestFrame owner("");
    owner.setBackgroundColor(IColor::black).setForegroundColor(IColor::white);
    IFrameWindow plain(1, nullptr, &owner, IRectangle());
    CHECK(plain.backgroundColor() == IColor::black && plain.foregroundColor() == IColor::white);
    // The ground of dialogs comes with letters of its own. Had the frame kept the white ones of
    // its owner, they would hardly be seen on it.
    IFrameWindow dialog(1, nullptr, &owner, IRectangle(), IFrameWindow::dialogBackground);
    CHECK(dialog.backgroundColor() == IGUIColor(IColor::dialogBackground));
    CHECK(dialog.foregroundColor() == IGUIColor(IColor::windowText));
}

// Notes what a client hears from its frame.
class ClientWindow : public TestWindow
{
public:
    // The handler is attached in the body, when the member has been constructed.
    ClientWindow() : TestWindow(nullptr, {0, 0, 10, 10}) { handler.handleEventsFor(this); }
    std::string heard;

private:
    class Handler : public ICommandHandler
    {
    public:
        explicit Handler(ClientWindow& client) : client(client) {}

    protected:
        Boolean command(ICommandEvent& event) override { return note("command", event); }
        Boolean systemCommand(ICommandEvent& event) override { return note("system", event); }

    private:
        Boolean note(const char* kind, ICommandEvent& event)
        {
            // A command 12 that came by way of the frame is noted as "command forwarded 12;".
            client.heard += std::string(kind) + (event.isForwarded() ? " forwarded " : " ") +
                            std::to_string(event.commandId()) + ";";
            // A result that nobody else gives, so that a test can tell whether the client's answer
            // got back to the sender.
            event.setResult(5);
            return true;
        }
        ClientWindow& client;
    } handler{*this};
};

TEST("closing tells the observers and the client, and destroys the frame and its object")
{
    // 32772 is SC_CLOSE, which the client hears as a system command on each of the four ways.
    static constexpr char closeHeard[] = "system forwarded 32772;";
    enum Way { byMethod, byCommand, byHost, byDestruction };
    for (Way way : {byMethod, byCommand, byHost, byDestruction}) {
        check::Case label(way);
        ClientWindow client;
        auto* frame = new TestFrame;
        // The object deletes itself when its window is gone, so the test must not.
        frame->setAutoDeleteObject().show();
        frame->setClient(&client);
        Listener listener(*frame);
        const IWindowHandle window = frame->handle();
        switch (way) {
        case byMethod:
            frame->close();
            break;
        case byCommand:
            frame->postEvent(IWindow::systemCommand, SC_CLOSE);
            break;
        case byHost:
            testCloseRequest(window);
            break;
        case byDestruction:
            WinDestroyWindow(window);
            break;
        }
        CHECK(testRun());
        CHECK(!window.isValid());
        // The pointer may no longer be followed; it is only compared with the objects that still
        // exist.
        CHECK(!IWindow::isWindowObject(frame));
        CHECK_EQUAL(client.heard, closeHeard);
        CHECK(listener.hasHeard(IFrameWindow::closeId));
        // The first place where it is found is also the last one, so it was heard exactly once.
        CHECK(listener.heard.find(IFrameWindow::closeId) ==
              listener.heard.rfind(IFrameWindow::closeId));
    }
}

TEST("who hears of the end of a client can still set the title of its frame")
{
    // The order among the siblings decides whether the client goes before the title bar or after
    // it. Setting the title must do no harm either way.
    for (const bool isEarlier : {false, true}) { // than the frame's own parts, in their order
        TestFrame frame;
        TestWindow client(&frame);
        bool isSaved = false;
        TestHandler saver(WM_DESTROY, [&](IEvent&) {
            ITitle(&frame).setTitleText("Saved");
            isSaved = true;
            return false;
        });
        saver.handleEventsFor(&client);
        frame.setClient(&client).show();
        isEarlier ? client.positionOnSiblings() : client.positionBehindSiblings();
        frame.close();
        CHECK(testRun() && isSaved);
    }
}

TEST("a frame that is destroyed tells of its end once, whatever a program's handler answers")
{
    // Answers a question about closing either with a bare true, which keeps the frame open, or
    // with what the base class does.
    struct Closer : IFrameHandler
    {
        explicit Closer(bool callsDefault) : callsDefault(callsDefault) {}
        Boolean closed(IFrameEvent& event) override
        {
            return callsDefault ? IFrameHandler::closed(event) : Boolean(true);
        }
        const bool callsDefault;
    };
    for (const bool callsDefault : {false, true}) {
        check::Case label(callsDefault);
        TestFrame outer;
        TestWindow room;
        outer.setClient(&room);
        ClientWindow client;
        IFrameWindow inner(8, &room, &room, {0, 0, 100, 100});
        inner.setClient(&client);
        Closer closer(callsDefault);
        closer.handleEventsFor(&inner);
        Listener listener(inner);
        // A refused attempt must leave no trace: the checks below expect a single report, that of
        // the destruction.
        if (!callsDefault)
            inner.close(); // it refuses
        // The inner frame goes along with the outer one. Nobody is asked then, so a handler that
        // refuses can neither stop it nor suppress the report.
        WinDestroyWindow(outer.handle());
        CHECK_EQUAL(client.heard, "system forwarded 32772;");
        CHECK_EQUAL(listener.heard, "IFrameWindow::close;");
        inner.removeObserver(listener);
    }
}

CHILD(programWithTwoFrames)
{
    TestFrame main("Main");
    auto* other = new TestFrame("Other");
    other->setAutoDeleteObject().show();
    main.show();
    // Both frames are closed before the loop begins. The loop must work that off and return, and
    // not wait for further input.
    other->close();
    main.close();
    IApplication::current().run();
    return main.isValid() ? 1 : 0;
}

TEST("the application runs until its last frame is closed")
{
    CHECK_EQUAL(check::run(programWithTwoFrames).exitCode, 0);
}

// Its handlers wait in message loops of their own, one inside the other, as for a thread. Meanwhile
// the user closes the frame.
CHILD(programThatWaits)
{
    // The last round repeats the first, to show that the thread can run a loop again after the
    // round with the second frame.
    for (const bool opensNext : {false, true, false}) {
        TestFrame frame;
        std::optional<TestFrame> next;
        int loops = 0;
        TestHandler waiting(TestHandler::testMessage, [&](IEvent& event) {
            // Each call posts the message again and then enters a loop, so the third call runs
            // inside two others. That one posts the close, and all three loops have to end from
            // it.
            if (++loops < 3)
                event.window()->postEvent(TestHandler::testMessage);
            else
                event.window()->postEvent(IWindow::systemCommand, SC_CLOSE);
            IThread::current().processMsgs();
            // By now the last frame has gone. Another one is opened and closed once, while the
            // outer loops are still on their way out.
            if (opensNext && !next)
                next.emplace("Next").show().close();
            return true;
        });
        waiting.handleEventsFor(&frame);
        frame.show().postEvent(TestHandler::testMessage);
        IApplication::current().run();
        CHECK(!frame.isValid() && (!next || !next->isValid()));
        // Each loop that was entered has been left again.
        CHECK_EQUAL(IThread::current().messageLoopDepth(), 0);
    }
    return 0;
}

TEST("the application ends with its last frame also while a handler runs a loop of its own")
{
    CHECK_EQUAL(check::run(programThatWaits).exitCode, 0);
}

CHILD(programWithQuestion)
{
    struct Question : IFrameHandler
    {
        Boolean closed(IFrameEvent& event) override
        {
            // The message box below blocks, so what the user does has to be arranged before it.
            User::does([this] {
                click(middleOf(kept->handle())); // the owner leads to the question
                testStroke("y");
                // If the letter landed in the field, the question never got it and would wait for
                // ever. Leaving at once turns that into a failed test.
                if (testRun() && !kept->isEmpty())
                    std::_Exit(2); // nobody would answer any more
            });
            // The owner's field is written to after the question, which works only if the owner
            // still exists while its letter is asked.
            if (IMessageBox(event.window()).show("Keep it?", IMessageBox::yesNoButton) ==
                IMessageBox::yes)
                text = kept->setText("Dear Ada").text();
            return IFrameHandler::closed(event);
        }
        IEntryField* kept;
        IString text;
    } question;
    TestFrame main("Main"),
        letter("Letter", IFrameWindow::defaultStyle(), &main, {550, 100, 750, 400});
    IEntryField kept(9, &main, &main, {20, 20, 200, 50});
    question.kept = &kept;
    question.handleEventsFor(&letter);
    main.show();
    letter.show();
    // Only the owner is closed; the letter that it owns goes with it, and its handler asks the
    // question.
    main.close();
    IApplication::current().run();
    return question.text == "Dear Ada" && !letter.isValid() ? 0 : 1;
}

TEST("a frame that goes with the last one of the program may ask the user, and tell its owner")
{
    CHECK_EQUAL(check::run(programWithQuestion).exitCode, 0);
}

CHILD(programThatFails)
{
    TestFrame main("Main"), dialog("Dialog", IFrameWindow::defaultStyle(), &main);
    main.show();
    static constexpr unsigned long fails = TestHandler::testMessage + 1;
    // The second message is still in the queue when the dialog opens, so it is handled in the
    // modal loop. The exception then has to pass through that loop and the application's.
    TestHandler opener(TestHandler::testMessage, [&](IEvent&) { return dialog.showModally(); });
    TestHandler failing(fails, [](IEvent&) -> bool { throw std::runtime_error("failed"); });
    opener.handleEventsFor(&main);
    failing.handleEventsFor(&main);
    main.postEvent(TestHandler::testMessage);
    main.postEvent(fails);
    try {
        IApplication::current().run();
        return 1;
    } catch (const std::runtime_error&) {
    }
    // The exception must have taken the dialog out of its modal state and left no loop counted as
    // running. Otherwise the second run could not end in the usual way.
    const bool isFree = !dialog.isModal() && IThread::current().messageLoopDepth() == 0;
    dialog.close();
    main.postEvent(IWindow::systemCommand, SC_CLOSE);
    IApplication::current().run();
    return isFree && !main.isValid() ? 0 : 2;
}

TEST("an exception ends the message loop, which can go on then, also when a dialog was open")
{
    CHECK_EQUAL(check::run(programThatFails).exitCode, 0);
}

// The work of one thread: 20 frames in turn, with five titles each. The loop returns because the
// thread's frame was closed before it.
static void openAndClose(void*)
{
    for (int i = 0; i < 20; ++i) {
        TestFrame frame;
        frame.show();
        for (int text = 0; text < 5; ++text)
            ITitle(&frame).setTitleText(std::to_string(text).c_str());
        frame.close();
        IThread::current().processMsgs();
    }
}

TEST("frames come and go on many threads at once")
{
    TestFrame::screenId();
    for (int i = 0; i < 8; ++i)
        IThread(openAndClose, nullptr);
    // Eight threads make 160 frames in all. The thread objects were temporary, so they are waited
    // for together.
    IThread::current().waitForAllThreads();
}

TEST("a frame may stay when it is closed, and refuses when its menu does")
{
    TestFrame frame;
    // The window stays after closing, but the observers hear of it all the same.
    frame.setDestroyOnClose(false).show();
    Listener listener(frame);
    frame.close();
    CHECK(testRun());
    CHECK(frame.isValid() && listener.hasHeard(IFrameWindow::closeId));

    listener.heard.clear();
    const IWindowHandle menu = frame.frameControlHandle(IFrameWindow::systemMenu);
    // With the item disabled the system command has no effect. WM_CLOSE doesn't go by way of the
    // menu and still closes.
    menu.sendEvent(MM_SETITEMATTR, IEventParameter1(SC_CLOSE, 1),
                   IEventParameter2(MIA_DISABLED, MIA_DISABLED));
    frame.sendEvent(IWindow::systemCommand, SC_CLOSE);
    CHECK(!listener.hasHeard(IFrameWindow::closeId));
    frame.sendEvent(WM_CLOSE);
    CHECK(listener.hasHeard(IFrameWindow::closeId));
}

TEST("a frame may go while a handler asks whether it may be closed")
{
    struct Question : IFrameHandler
    {
        Boolean closed(IFrameEvent& event) override
        {
            // The window is gone before the base class gets the event, which must cope with a
            // handle that is no longer valid.
            WinDestroyWindow(event.handle());
            return IFrameHandler::closed(event);
        }
    } question;
    TestFrame frame;
    question.handleEventsFor(&frame);
    frame.close();
    CHECK(testRun());
    CHECK(!frame.isValid());

    auto* brief = new TestFrame;
    // Here the object goes with its window as well, while its own close() is still running.
    brief->setAutoDeleteObject();
    question.handleEventsFor(brief);
    brief->close();
    CHECK(testRun());
}

TEST("a posted destruction reaches no frame but the one that asked for it")
{
    TestFrame frame;
    // The message that ends a frame is sent here by someone else. Without a close before it, the
    // frame must ignore it.
    frame.postEvent(destroyFrame);
    CHECK(testRun());
    CHECK(frame.isValid());
}

TEST("a frame is minimized with all that it owns, whichever of them is active")
{
    TestFrame frame;
    TestFrame owned[] = {TestFrame("one", IFrameWindow::defaultStyle(), &frame),
                         TestFrame("two", IFrameWindow::defaultStyle(), &frame)};
    // Both are owned by the frame, and each of the three gets its turn as the active one, since
    // minimizing must not depend on that.
    for (TestFrame* each : {&frame, &owned[0], &owned[1]})
        each->show();
    for (TestFrame* active : {&frame, &owned[0], &owned[1]}) {
        active->setFocus();
        frame.minimize();
        CHECK(testRun() && frame.isMinimized());
        frame.restore();
        CHECK(testRun() && !frame.isMinimized());
    }
}

TEST("commands go on to the client, once")
{
    TestFrame frame;
    // Without a client nobody answers, and the result is 0. With one, its 5 comes back.
    CHECK_EQUAL(frame.sendEvent(IWindow::command, 12).word(), 0);
    ClientWindow client;
    frame.setClient(&client);
    CHECK_EQUAL(frame.sendEvent(IWindow::command, 12).word(), 5);
    CHECK_EQUAL(client.heard, "command forwarded 12;");
}

TEST("a command that fails is not done again by a window that handles its frame, too")
{
    struct Failing : TestFrame, ICommandHandler, IFrameHandler, IWindowExceptionHook
    {
        Boolean command(ICommandEvent&) override { throw IInvalidRequest("no"); }
        // The count is never 0, so the answer is true: the exception has been dealt with and the
        // sender gets on.
        Boolean handleException(IException&, IEvent&) override { return ++errors; }
        int errors = 0;
    } frame;
    frame.ICommandHandler::handleEventsFor(&frame);
    frame.IFrameHandler::handleEventsFor(&frame);
    IWindow::setExceptionHook(&frame);
    frame.sendEvent(IWindow::command, 12);
    IWindow::setExceptionHook(nullptr);
    // A frame handler comes after the one that failed. If it passed the command on again, the
    // count would be 2.
    CHECK_EQUAL(frame.errors, 1);
    // Window and handlers are one object, so the handlers are taken off while all of its parts
    // still exist.
    frame.IFrameHandler::stopHandlingEventsFor(&frame);
    frame.ICommandHandler::stopHandlingEventsFor(&frame);
}

TEST("a frame handler for something else keeps nothing from the handlers before it")
{
    TestFrame frame;
    ClientWindow client;
    frame.setClient(&client);
    struct Commands : ICommandHandler
    {
        Boolean command(ICommandEvent& event) override { return event.commandId() == 12; }
    } commands;
    struct Messages : IHandler
    {
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            // Counts without answering, so that the messages go on as if nobody had listened.
            count += event.eventId() == WM_CONTROLPOINTER || event.eventId() == WM_DRAWITEM;
            return false;
        }
        int count = 0;
    } messages;
    struct Question : IFrameHandler
    {
        Boolean closed(IFrameEvent& event) override
        {
            // The first question is answered with a bare true and the frame stays; the second goes
            // to the base class and closes it.
            return ++asked == 1 || IFrameHandler::closed(event);
        }
        int asked = 0;
    } question;
    IFrameHandler later, latest;
    commands.handleEventsFor(&frame);
    messages.handleEventsFor(&frame);
    question.handleEventsFor(&frame);
    later.handleEventsFor(&frame);
    latest.handleEventsFor(&frame);

    // Command 12 is taken by the handler and doesn't reach the client, whose answer would be 5.
    // Command 13 does.
    CHECK_EQUAL(frame.sendEvent(IWindow::command, 12).word(), 0);
    CHECK_EQUAL(frame.sendEvent(IWindow::command, 13).word(), 5);
    CHECK_EQUAL(client.heard, "command forwarded 13;");
    CHECK_EQUAL(frame.sendEvent(WM_CONTROLPOINTER, 5, 77).word(), 77);
    frame.sendEvent(WM_DRAWITEM, FID_CLIENT);
    CHECK_EQUAL(messages.count, 2);
    for (const bool isClosed : {false, true}) {
        frame.close();
        // The frame has to be valid after the first attempt and gone after the second.
        CHECK(testRun() && frame.isValid() != isClosed);
    }
    CHECK_EQUAL(question.asked, 2);
    CHECK_EQUAL(client.heard, "command forwarded 13;system forwarded 32772;");
}

TEST("help is a frame's business when the focus lies in a window with a help topic")
{
    TestFrame frame;
    TestWindow client;
    frame.setClient(&client);
    frame.show();
    client.setFocus();
    struct Probe : IFrameHandler
    {
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            // Records whether the frame handler takes the request, but stops it in either case, so
            // that no help is really shown.
            if (event.eventId() == WM_HELP)
                wasHandled = IFrameHandler::dispatchHandlerEvent(event);
            return event.eventId() == WM_HELP;
        }
        bool wasHandled = false;
    } probe;
    probe.handleEventsFor(&frame);
    frame.sendEvent(WM_HELP);
    CHECK(!probe.wasHandled);
    client.setHelpId(5);
    frame.sendEvent(WM_HELP);
    CHECK(probe.wasHandled);
}

TEST("observers hear when a frame becomes active and when another does")
{
    TestFrame one, other;
    one.show();
    // Worked off before the listener is there, so that it doesn't hear of the first activation.
    CHECK(testRun());
    Listener listener(one);
    other.show();
    other.setFocus();
    CHECK(testRun());
    CHECK(listener.hasHeard(IFrameWindow::deactivateId));
    one.setFocus();
    CHECK(testRun());
    CHECK(listener.hasHeard(IFrameWindow::activateId));
}

TEST("a modal frame answers what it was dismissed with, and may be closed or deleted meanwhile")
{
    TestFrame owner("Owner");
    owner.show();
    const struct
    {
        const char* name;
        void (*end)(IFrameWindow& frame);
        // All the frames are made with new. This tells whether the object deletes itself or the
        // test has to do it.
        bool isHeapObject;
        unsigned long result;
    } cases[] = {
        {"dismissed", [](IFrameWindow& frame) { frame.dismiss(0x10007); }, false, 0x10007},
        {"closed", [](IFrameWindow& frame) { frame.close(); }, false, 2},
        {"closed, goes by itself", [](IFrameWindow& frame) { frame.close(); }, true, 2},
        {"destroyed", [](IFrameWindow& frame) { WinDestroyWindow(frame.handle()); }, true, 2},
        {"deleted", [](IFrameWindow& frame) { delete &frame; }, true, 0},
    };
    for (const auto& test : cases) {
        check::Case label(test.name);
        auto* frame = new TestFrame("Modal", IFrameWindow::defaultStyle(), &owner);
        if (test.isHeapObject)
            frame->setAutoDeleteObject();
        bool wasModal = false;
        TestHandler handler([&](IEvent& event) {
            if (event.eventId() != TestHandler::testMessage)
                return false;
            // Noted before the frame ends, since afterwards there may be no frame to ask.
            wasModal = frame->isModal() && frame->isVisible();
            test.end(*frame);
            return true;
        });
        handler.handleEventsFor(frame);
        frame->postEvent(TestHandler::testMessage);
        CHECK_EQUAL(frame->showModally(), test.result);
        CHECK(wasModal);
        CHECK(testRun());
        // The order matters: isValid() is asked only of an object that doesn't delete itself. Of
        // those, the dismissed one still has its window and the closed one doesn't.
        CHECK_EQUAL(IWindow::isWindowObject(frame), !test.isHeapObject && frame->isValid());
        if (!test.isHeapObject)
            delete frame;
    }
    // While a frame is modal its owner is disabled, and each way out must have undone that.
    CHECK(owner.isEnabled());
    TestFrame ofDesktop("", IFrameWindow::defaultStyle(), IWindow::desktopWindow());
    CHECK_THROWS(IInvalidRequest, ofDesktop.showModally());
}

TEST("a frame may be deleted in its own handler, whatever it is doing")
{
    // Freed memory is filled with a pattern, so that a use after the deletion fails instead of
    // finding the old values.
    mallopt(M_PERTURB, 0xA5); // what is gone can't be used by chance
    for (unsigned long message : std::initializer_list<unsigned long>{
             WM_CLOSE, WM_SYSCOMMAND, WM_COMMAND, WM_ACTIVATE, WM_UPDATEFRAME}) {
        check::Case label(message);
        TestHandler deleter(message, [](IEvent& event) {
            delete event.window();
            return true;
        });
        auto* frame = new TestFrame;
        const IWindowHandle window = frame->handle();
        deleter.handleEventsFor(frame);
        frame->show();
        // Showing the frame may already send the message in question, and then the frame is gone
        // before this line.
        if (window.isValid())
            window.sendEvent(message, SC_CLOSE);
        CHECK(!IWindow::isWindowObject(frame));
        CHECK(testRun());
    }
}

TEST("a frame or its new client may go as the former client loses the focus")
{
    for (const bool frameGoes : {false, true}) {
        check::Case label(frameGoes);
        auto frame = std::make_unique<TestFrame>();
        IEntryField former(1, frame.get(), frame.get());
        auto next = std::make_unique<IEntryField>(2, frame.get(), frame.get());
        frame->setClient(&former).show();
        // The focus is given before the handler is attached, so the handler sees only its loss.
        former.setFocus();
        TestHandler deleter(WM_SETFOCUS, [&](IEvent&) {
            frameGoes ? frame.reset() : next.reset();
            return false;
        });
        deleter.handleEventsFor(&former);
        // The former client loses the focus inside this call, and the handler then deletes the
        // frame or the client that is just being set. The call has to notice both.
        frame->setClient(next.get());
        CHECK(frameGoes ? !frame : !next);
    }
}

TEST("a client that is replaced or hidden for a while doesn't take the keyboard along")
{
    TestFrame frame;
    TestWindow former, next;
    IEntryField field(1, &former, &former);
    frame.setClient(&former).show();
    field.setFocus();
    frame.setClient(&next);
    CHECK(next.hasFocus());
    frame.setClient(nullptr).setClient(&former);
    // The frame was without a client in between, so the focus goes to the client itself and not to
    // the field that had it before.
    CHECK(former.hasFocus());
    field.setFocus();
    former.hide();
    CHECK(!field.hasFocus());
    former.show();
    // After mere hiding the field does get the focus back.
    CHECK(field.hasFocus());

    // Both methods take a Boolean, so one loop covers a client that is hidden and one that is
    // disabled.
    IWindow& (IWindow::*const changes[])(IBase::Boolean) = {&IWindow::show, &IWindow::enable};
    for (const auto change : changes) { // until it has loaded
        TestFrame loading;
        TestWindow client;
        (client.*change)(false);
        loading.setClient(&client).show();
        // As the client can't take the focus, the frame holds it and passes it on as soon as the
        // client can.
        CHECK(loading.hasFocus());
        (client.*change)(true);
        CHECK(client.hasFocus());
    }
}

TEST("a frame that is made ahead of its use takes no letters before it shows, and then has its "
     "focus")
{
    TestFrame frame, later;
    IEntryField field(1, &frame, &frame), chosen(1, &later, &later), other(2, &later, &later);
    frame.show();
    field.setFocus();
    // The hidden frame only remembers this choice. The field in the visible frame keeps the focus
    // until the other one is shown.
    chosen.setFocus();
    CHECK(field.hasFocus());
    later.show();
    CHECK(chosen.hasFocus());
}

TEST("a frame that comes up disabled leaves the keyboard where the user types until it is enabled")
{
    TestFrame frame, notice;
    IEntryField field(1, &frame, &frame), inNotice(1, &notice, &notice);
    frame.show();
    field.setFocus();
    notice.disable().show();
    // Has no effect while the frame is disabled, so it is asked for again after enabling.
    inNotice.setFocus();
    CHECK(testRun() && field.hasFocus());
    notice.enable();
    inNotice.setFocus();
    CHECK(testRun() && inNotice.hasFocus());
}

TEST("who leaves a window goes on in its owner, also when that is enabled only afterwards")
{
    TestFrame owner;
    IEntryField field(1, &owner, &owner);
    TestFrame owned("Owned", TestFrame::defaultStyle(), &owner, {200, 200, 300, 300});
    owner.show();
    field.setFocus();
    owner.disable();
    owned.show().setFocus();
    CHECK(testRun() && !field.hasFocus());
    // The owned frame goes while its owner is still disabled and can't take the focus, as at the
    // end of a modal dialog. The owner must get it as soon as it is enabled.
    owned.hide();
    owner.enable();
    CHECK(testRun() && field.hasFocus());
}

TEST("a frame stays minimized although the host goes to what it owns for a moment")
{
    TestFrame frame;
    TestFrame owned("Owned", TestFrame::defaultStyle(), &frame, {200, 200, 300, 300});
    frame.show();
    owned.show();
    frame.setFocus();
    frame.minimize();
    CHECK(testRun());
    // The host gives the focus to an owned window, which must not bring the minimized frame back.
    // After restoring, the same step does give it the focus.
    testHostFocus(owned.handle());
    CHECK(testRun() && frame.isMinimized());
    frame.restore();
    CHECK(testRun());
    testHostFocus(owned.handle());
    CHECK(testRun() && owned.hasFocus());
}

TEST("a frame that its program brings forward from another program has the focus where it was")
{
    TestFrame frame;
    IEntryField first(1, &frame, &frame), second(2, &frame, &frame);
    first.enableTabStop();
    second.enableTabStop();
    frame.show();
    second.setFocus();
    // Zero stands for no window of this program, so the field loses the focus.
    testHostFocus(0);
    CHECK(testRun() && !second.hasFocus());
    frame.setFocus();
    testHostFocus(frame.handle());
    // The field that had it last gets it back, and not the first tab stop.
    CHECK(testRun() && second.hasFocus());
}
