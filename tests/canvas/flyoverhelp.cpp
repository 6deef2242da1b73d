/*
 * Drives a fly-over help handler with a simulated pointer, keys and mouse buttons and checks the
 * two places where it explains a window: a balloon beside that window and a control for the longer
 * text. HelpFrame supplies the windows and one handler, and its pointAt moves the pointer and lets
 * messages run. The handler reacts with a delay, so many checks poll with comesTrue; a direct
 * CHECK stands where the effect must be there already.
 */
#include "check.h"
#include "icolor.hpp"
#include "ientryfd.hpp"
#include "iflyhhdr.hpp"
#include "iflytext.hpp"
#include "iinfoa.hpp"
#include "inotebk.hpp"
#include "istattxt.hpp"
#include "itbar.hpp"
#include "itbarbut.hpp"
#include "ivport.hpp"
#include "tests/frame/testframe.h"
#include "tests/platform/window/comestrue.h"

namespace {
// Only first has a help text at the start, so second serves as a window without an explanation.
// help gets the addresses of box and below, so it is declared after them and destroyed before
// them.
struct HelpFrame : TestFrame
{
    HelpFrame()
        : first(10, this, this, {20, 20, 120, 60}), second(11, this, this, {20, 100, 120, 140}),
          below(12, this, this, {20, 200, 220, 220}), box(1, this), help(&box, &below, 20, 20)
    {
        help.setHelpText(first.handle(), "Open", "Opens a document.");
        help.handleEventsFor(this);
        show();
        CHECK(testRun());
        setFocus();
    }
    void pointAt(const IWindow& window)
    {
        const PelPoint middle = middleOf(window.handle());
        testPointerTo(middle.x, middle.y);
        CHECK(testRun());
    }
    IStaticText first, second, below;
    IFlyText box;
    IFlyOverHelpHandler help;
};
}

TEST("the window under the pointer is explained")
{
    HelpFrame frame;
    frame.pointAt(frame.first);
    CHECK(comesTrue([&] { return frame.box.isVisible(); }));
    CHECK_EQUAL(frame.box.text(), "Open");
    CHECK_EQUAL(frame.below.text(), "Opens a document.");
    // The balloon begins 5 to the left of the window's right edge: first ends at x = 120 in the
    // frame, and 120 - 5 = 115.
    CHECK(frame.box.position().x() == frame.position().x() + 115);

    // Without a long text the short one serves for both places. The balloon drops the line break,
    // while the control below gets the text as it was given.
    frame.help.setHelpText(frame.second.handle(), "Close\nit", nullptr).setDefaultText("Ready");
    frame.pointAt(frame.second);
    CHECK(comesTrue([&] { return frame.box.text() == IString("Closeit"); }));
    CHECK(comesTrue([&] { return frame.below.text() == IString("Close\nit"); }));
    testPointerTo(1, 1);
    CHECK(comesTrue([&] { return !frame.box.isVisible(); }));
    CHECK_EQUAL(frame.below.text(), "Ready");

    frame.pointAt(frame.first);
    CHECK(comesTrue([&] { return frame.box.isVisible(); }));
    // No messages run between this call and the check, so the balloon has to be hidden before the
    // call returns.
    frame.help.stopHandlingEventsFor(&frame);
    CHECK(!frame.box.isVisible());
}

TEST("the way to the next window leads past the box, where only its tail is seen")
{
    HelpFrame frame;
    IStaticText next(13, &frame, &frame, {120, 20, 220, 60});
    frame.help.setHelpText(next.handle(), "Save", nullptr);
    frame.pointAt(frame.first);
    CHECK(comesTrue([&] { return frame.box.isVisible(); }));
    // The balloon of first starts at x = 120 - 5 = 115, and its top lies 4 above the window's
    // lower edge, at 20 + 4 = 24. So (150, 21) is inside the balloon's rectangle and also inside
    // next, which covers 120 to 220 and 20 to 60. The pointer there must count as being on next.
    const IPoint edge = frame.position() + IPair(150, 21);
    CHECK(IRectangle(frame.box.position(), frame.box.size()).contains(edge));
    testPointerTo(edge.x(), edge.y());
    CHECK(comesTrue([&] { return frame.box.text() == IString("Save"); }));
}

TEST("the box lies at what is in sight of a window, also on a notebook's page")
{
    HelpFrame frame;
    INotebook book(30, &frame, &frame, {150, 60, 350, 190});
    IViewPort port(31, &book, &book);
    ICanvas drawing(32, &port, &port), page(33, &book, &book);
    drawing.setMinimumSize({3000, 2000});
    using Settings = INotebook::PageSettings;
    for (IWindow* window : std::initializer_list<IWindow*>{&port, &page})
        book.addLastPage(Settings("Tab", nullptr, Settings::autoPageSize), window);
    CHECK(testRun());
    port.scrollHorizontalTo(700).scrollVerticalTo(500);
    for (const ICanvas* window : {&drawing, &page}) {
        frame.help.setHelpText(window->handle(), "Here", nullptr);
        frame.pointAt(book);
        CHECK(comesTrue([&] { return frame.box.isVisible(); }));
        // book.rect() is relative to the frame, the target to the screen, hence the shift. The
        // scrolled drawing is 3000 by 2000, but the target must stay within the notebook.
        CHECK(book.rect().movedBy(frame.position()).contains(frame.box.targetRectangle()));
        testPointerTo(1, 1);
        CHECK(comesTrue([&] { return !frame.box.isVisible(); }));
        book.turnToPage(book.lastPage());
    }
}

TEST("the buttons of a floating tool bar are explained, too")
{
    HelpFrame frame;
    IToolBar tools(20, &frame, IToolBar::floating);
    IToolBarButton button(21, &tools, &tools);
    IEntryField field(22, &tools, &tools);
    tools.addAsLast(&button).addAsLast(&field).setFloatingPosition({200, 200});
    frame.help.setHelpText(button.handle(), "Print", nullptr);
    CHECK(testRun());
    // The focus may be in the frame or in the floating bar. In either case both the bar's button
    // and first in the frame must be explained.
    for (IWindow* active : std::initializer_list<IWindow*>{&frame, &field}) {
        active->setFocus();
        for (const IWindow* window : std::initializer_list<const IWindow*>{&button, &frame.first}) {
            frame.pointAt(*window);
            CHECK(comesTrue([&] { return frame.box.isVisible(); }));
            CHECK_EQUAL(frame.box.text(), window == &button ? "Print" : "Open");
            testPointerTo(1, 1);
            CHECK(comesTrue([&] { return !frame.box.isVisible(); }));
        }
    }
}

TEST("the box goes when the user types or clicks")
{
    HelpFrame frame;
    for (const bool isKey : {true, false}) {
        frame.pointAt(frame.first);
        CHECK(comesTrue([&] { return frame.box.isVisible(); }));
        isKey ? testStroke("a") : click(middleOf(frame.first.handle()));
        CHECK(comesTrue([&] { return !frame.box.isVisible(); }));
        frame.pointAt(frame.second);
        // second has no text and there is no default, so a single blank appears. Waiting for it
        // makes sure that the handler has noticed the move before the next round.
        CHECK(comesTrue([&] { return frame.below.text() == IString(" "); }));
    }
}

TEST("who clicks at once sees no box afterwards")
{
    HelpFrame frame;
    for (const IStaticText* text : {&frame.first, &frame.second, &frame.first}) {
        // The long text is the window's id, so it changes with each round: 10, 11, 10. Once it
        // appears the handler has dealt with this window, and only then does a missing balloon
        // prove something.
        frame.help.setHelpText(text->handle(), "Here", IString(text->id()));
        frame.pointAt(*text);
        click(middleOf(text->handle()));
        CHECK(comesTrue([&] { return frame.below.text() == IString(text->id()); }));
        CHECK(!frame.box.isVisible());
    }
}

TEST("who drags something to a window sees no box there")
{
    HelpFrame frame;
    frame.help.setHelpText(frame.second.handle(), "Close", "Closes it.");
    for (const int button : {1, 3}) {
        frame.pointAt(frame.first);
        // The button stays down while the pointer goes from first to second. The long text still
        // comes, so just the balloon is left out.
        testButton(button, true);
        frame.pointAt(frame.second);
        CHECK(comesTrue([&] { return frame.below.text() == IString("Closes it."); }));
        CHECK(!frame.box.isVisible());
        testButton(button, false);
    }
}

TEST("an information area has its usual text where there is no other")
{
    HelpFrame frame;
    IInfoArea area(&frame);
    area.setInactiveText("Ready");
    frame.help.setLongTextControl(&area);
    frame.pointAt(frame.first);
    CHECK(comesTrue([&] { return area.text() == IString("Opens a document."); }));
    testPointerTo(1, 1);
    CHECK(comesTrue([&] { return area.text() == IString("Ready"); }));
}

TEST("what the program reports after a click stays while the pointer rests on the button")
{
    HelpFrame frame;
    IInfoArea area(&frame);
    frame.help.setLongTextControl(&area);
    // The first round clicks when the help text is already in the area, the second without waiting
    // for it. In both the program's report has to stay.
    for (const bool isExplained : {true, false}) {
        frame.pointAt(frame.first);
        if (isExplained)
            CHECK(comesTrue([&] { return area.text() == IString("Opens a document."); }));
        area.setInactiveText("12:00"); // a clock takes nothing away
        CHECK(!isExplained ||
              comesTrue([&] { return area.text() == IString("Opens a document."); }));
        click(middleOf(frame.first.handle()));
        const IString report = isExplained ? "Opened" : "Opened again";
        area.setInactiveText(report);
        // The pauses of 20 are longer than the delay of 2, so the handler gets several chances to
        // put its text over the report.
        frame.help.setDelayTime(2); // the handler looks around at once
        for (int times = 0; times < 3; ++times) {
            IThread::current().sleep(20);
            CHECK(testRun());
        }
        CHECK_EQUAL(area.text(), report);
        frame.pointAt(frame.second);
        CHECK(comesTrue([&] { return !frame.box.isVisible(); }));
        CHECK_EQUAL(area.text(), report);
    }
    frame.pointAt(frame.first);
    CHECK(comesTrue([&] { return area.text() == IString("Opens a document."); }));
}

TEST("texts come from the resources, but a frame's title explains nothing")
{
    HelpFrame owner; // opens the screen
    IFrameWindow frame(IResourceId(300), nullptr, nullptr, {500, 100, 750, 400});
    IStaticText text(100, &frame, &frame, {20, 20, 120, 60});
    IFlyText box(1, &frame);
    IFlyOverHelpHandler help(&box, nullptr, 20, 20);
    help.setDefaultText("Usual").handleEventsFor(&frame);
    frame.show().setFocus();
    CHECK(testRun());
    const std::pair<const IWindow*, const char*> cases[] = {{&text, "Opens a list"},
                                                            {&frame, "Usual"}};
    for (const auto& [window, expected] : cases) {
        const PelPoint middle = middleOf(window->handle());
        testPointerTo(middle.x, middle.y);
        CHECK(comesTrue(
            [&, wanted = IString(expected)] { return box.isVisible() && box.text() == wanted; }));
    }
}

TEST("the box goes when the user moves the window")
{
    HelpFrame frame;
    frame.pointAt(frame.first);
    CHECK(comesTrue([&] { return frame.box.isVisible(); }));
    WinSetWindowPos(frame.handle(), 0, 120, 120, 0, 0, POS_MOVE); // as the user does
    // Checked without running messages: the balloon has to go during the move itself.
    CHECK(!frame.box.isVisible());
    frame.help.removeHelpText(frame.first.handle());
    CHECK_EQUAL(frame.help.flyOverText(frame.first.handle()), "");
    CHECK_THROWS(IInvalidParameter, frame.help.handleEventsFor(nullptr));
}

TEST("the box lies at a corner with room for it")
{
    TestFrame frame;
    IFlyText box(1, &frame);
    box.setText("Some words");
    const ISize size = box.size();
    // place is the balloon's lower left corner on a screen of 800 by 600. The balloon overlaps the
    // target by 5 across and 4 up or down: for the first target x is 200 - 5 = 195 and the top is
    // 100 + 4 = 104. Near the right side it ends at 700 + 5, and near the bottom it starts above,
    // at 50 - 4 = 46.
    const struct
    {
        IRectangle target;
        IPoint place;
    } cases[] = {
        {{100, 100, 200, 150}, {195, 104 - size.height()}},
        {{700, 100, 790, 150}, {705 - size.width(), 104 - size.height()}},
        {{700, 2, 790, 50}, {705 - size.width(), 46}},
        {{2, 2, 50, 50}, {45, 46}},
        {{1, 1, 799, 599}, {800 - size.width(), 0}}, // on it
    };
    for (const auto& test : cases)
        CHECK_EQUAL(box.positionFor(test.target).position().asString(), test.place.asString());
    box.positionFor({100, 100, 200, 150}).postEvent(IFlyTextPaintHandler::showMessage);
    CHECK(testRun() && box.isVisible());
    // The tail's tip is black, with white around it; what lies beside it stays.
    const IPoint tip = box.rect().topLeft() - IPoint(0, 1);
    CHECK_EQUAL(testPixel(tip.x(), tip.y()), 0xFFFFFF);
    CHECK((testPixel(tip.x() + 2, tip.y() - 2) & 0xFF) < 0x80);
    // The lower left corner of the rectangle lies outside the balloon's shape, so it must have the
    // same colour as the screen's far corner.
    CHECK_EQUAL(testPixel(box.position().x(), box.position().y()), testPixel(799, 599));
}

TEST("without a balloon the handler keeps one of its own, which never shows")
{
    HelpFrame frame;
    IFlyOverHelpHandler help(&frame.below, 1, 1);
    // This balloon belongs to the handler and is deleted when another one is set; afterwards the
    // pointer is only looked up, not followed. Setting null makes the handler create a new one.
    IFlyText* const own = help.flyTextWindow();
    CHECK(own && own->id() == 999);
    CHECK(help.setFlyTextWindow(&frame.box).flyTextWindow() == &frame.box);
    CHECK(!IWindow::isWindowObject(own));
    CHECK_EQUAL(help.setFlyTextWindow(nullptr).flyTextWindow()->id(), 999);
    CHECK_EQUAL(help.setDefaultText("Usual").setDefaultText(4711ul).defaultText(), "");
}
