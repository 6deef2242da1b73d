/*
 * Frames are made from dialog templates, from an existing window, or plain, and then used as a
 * user would. A modal run blocks its caller, so the user's part is posted beforehand and done by a
 * handler inside the modal loop. The tests read the result of that loop, the commands heard, or
 * the state of the controls that were wrapped by their ids in the template.
 */
#include "platform/window/dialogs.h"
#include "check.h"
#include "icmdhdr.hpp"
#include "icolor.hpp"
#include "igraphbt.hpp"
#include "inotebk.hpp"
#include "ispinnum.hpp"
#include "ispintxt.hpp"
#include "testframe.h"

// The constants of the test's resources.
static constexpr unsigned long dialogId = 400, closeButton = 401, dateDialogId = 410,
                               marksDialogId = 420, pageId = 430, fieldOnPage = 431,
                               missingId = 9999;

class Dismisser : public ICommandHandler
{
protected:
    Boolean command(ICommandEvent& event) override
    {
        if (event.commandId() != closeButton)
            return false;
        // The cast isn't checked, so this handler may be attached to frames only. The result of
        // showModally() is the id of the button.
        static_cast<IFrameWindow*>(event.window())->dismiss(event.commandId());
        return true;
    }
};

TEST("a dialog comes from its template and runs until a button ends it")
{
    TestFrame owner;
    owner.show();
    // The second round shows that the template can be loaded again after the first dialog has
    // gone.
    for (int times = 0; times < 2; ++times) {
        IFrameWindow dialog(IResourceId(dialogId), &owner, IFrameWindow::dialogResource);
        CHECK(dialog.isDialog() && !dialog.client());
        CHECK(dialog.backgroundColor() == IGUIColor(IColor::dialogBackground));
        CHECK(dialog.owner() == &owner);
        Dismisser dismisser;
        dismisser.handleEventsFor(&dialog);

        TestHandler presser([](IEvent& event) {
            // The comma makes the answer true after the stroke, so the message ends here.
            return event.eventId() == TestHandler::testMessage && (testStroke("Return"), true);
        });
        presser.handleEventsFor(&dialog);
        // Posted before the loop begins, because showModally() returns only when the dialog has
        // ended.
        dialog.postEvent(TestHandler::testMessage);
        CHECK_EQUAL(dialog.showModally(), closeButton);
        CHECK(!dialog.isVisible());
        // Dismissing hides the dialog but doesn't destroy it, so the same object can run a second
        // time.
        dialog.postEvent(TestHandler::testMessage);
        CHECK_EQUAL(dialog.showModally(), closeButton);
    }
}

TEST("the Escape key ends a dialog, also from a notebook page that comes from a template")
{
    TestFrame dialog;
    INotebook book(1, &dialog, &dialog);
    dialog.setClient(&book);
    IFrameWindow page(pageId, &book, &book, IFrameWindow::dialogResource);
    book.addLastPage(INotebook::PageSettings(INotebook::PageSettings::autoPageSize), &page);
    unsigned long heard = 0;
    TestHandler commands(WM_COMMAND, [&](IEvent& event) {
        heard = event.parameter1();
        // The command is taken here and doesn't end the dialog, so the other handler has to
        // dismiss it.
        return true;
    });
    TestHandler user([&](IEvent&) {
        // The focus goes into the page, a frame of its own inside the notebook. The key must find
        // its way from there to the dialog.
        WinSetFocus(WINDOW_DESKTOP, WinWindowFromID(page.handle(), fieldOnPage));
        testStroke("Escape");
        // The stroke has to be worked off before the dialog is dismissed, or the command would not
        // be heard.
        testRun();
        dialog.dismiss(0);
        return true;
    });
    commands.handleEventsFor(&dialog);
    user.handleEventsFor(&dialog);
    dialog.postEvent(TestHandler::testMessage);
    dialog.showModally();
    CHECK_EQUAL(heard, DIALOG_CANCEL);
}

TEST("a template has spin buttons for numbers and for texts")
{
    TestFrame::screenId();
    IFrameWindow dialog(dateDialogId);
    INumericSpinButton day(411, &dialog);
    ITextSpinButton month(412, &dialog);
    day.setRange({1, 31}).spinTo(24);
    // Texts are counted from 0, so 1 is the second, "Dec".
    month.addAsLast("Nov").addAsLast("Dec").spinTo(1);
    CHECK_EQUAL(day.value(), 24);
    CHECK_EQUAL(month.text(), "Dec");
}

TEST("push buttons of a template show pictures, which the user still reaches by their letters")
{
    TestFrame::screenId();
    IFrameWindow dialog(marksDialogId);
    IGraphicPushButton checked(421, &dialog), corners(422, &dialog);
    CHECK(checked.bitmap() && !checked.isIcon());
    CHECK(corners.icon() && corners.isIcon());
    struct : ICommandHandler
    {
        Boolean command(ICommandEvent& event) override { return heard = event.commandId(), true; }
        unsigned long heard = 0;
    } commands;
    commands.handleEventsFor(&dialog);
    // The button shows a picture and no letter, but still answers to the one in its template.
    testStroke("Alt+c");
    CHECK(testRun());
    CHECK_EQUAL(commands.heard, 421);
}

TEST("without a template there is a plain frame, or an exception, as the program wants")
{
    TestFrame::screenId();
    CHECK_THROWS(IAccessError,
                 IFrameWindow(IResourceId(missingId), nullptr, IFrameWindow::dialogResource));
    CHECK_THROWS(IInvalidParameter, IFrameWindow(missingId, IFrameWindow::FrameSource(3)));
    // By default a missing template gives a plain frame and an existing one a dialog. The source
    // given as second argument can demand the template or ignore it.
    IFrameWindow plain(missingId);
    CHECK(!plain.isDialog() && plain.frameControlHandle(IFrameWindow::titleBar));
    CHECK(IFrameWindow(dialogId).isDialog());
    CHECK(!IFrameWindow(dialogId, IFrameWindow::noDialogResource).isDialog());
}

TEST("a frame that exists may be wrapped and outlives its object")
{
    TestFrame::screenId();
    IThread::current().initializeGUI();
    // Made without an object around it, as by another part of a program.
    const IWindowHandle window = WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", 0, 0,
                                                 0, 200, 100, 0, WINDOW_TOP, 1, nullptr, nullptr);
    {
        IFrameWindow frame(window);
        CHECK(frame.willDestroyOnClose() && !frame.isVisible());
    }
    // The wrapper didn't make the window and doesn't end it, so the test does that itself.
    CHECK(window.isValid());
    WinDestroyWindow(window);
}

TEST("a frame's pointer is that of all that lies in it")
{
    TestFrame frame;
    TestWindow client;
    frame.setClient(&client);
    frame.show();
    const ISystemPointerHandle wait(ISystemPointerHandle::wait), arrow(ISystemPointerHandle::arrow);
    // Without a pointer of its own the frame hands back the one that came with the question.
    CHECK(frame.sendEvent(WM_CONTROLPOINTER, 5, arrow.value()).word() == arrow);
    const PelPoint middle = middleOf(client.handle());
    testPointerTo(middle.x, middle.y);
    CHECK(testRun());
    frame.setMousePointer(wait);
    // The pointer changes at once, without a move of the mouse and before further messages are
    // worked off.
    CHECK_EQUAL(testPointerShape(), wait.value());
    CHECK(frame.sendEvent(WM_CONTROLPOINTER, 5, arrow.value()).word() == wait);
    frame.setMousePointer({}); // while the mouse lies still
    CHECK(testRun());
    CHECK_EQUAL(testPointerShape(), arrow.value());
    frame.setIcon(arrow);
    CHECK(frame.icon() == arrow);
}
