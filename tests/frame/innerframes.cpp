// Frames inside a frame: documents in a window of their program.
#include "check.h"
#include "icanvas.hpp"
#include "icolor.hpp"
#include "icoordsy.hpp"
#include "ientryfd.hpp"
#include "iframhdr.hpp"
#include "ipushbut.hpp"
#include "ititle.hpp"
#include "testframe.h"

namespace {

// Notes when frames become active and cease to be.
class Activity : public IFrameHandler
{
public:
    // Empties the notes as it hands them over, so a check sees only what changed since the one
    // before.
    std::string takeNotes() { return std::exchange(notes, ""); }

protected:
    Boolean activated(IFrameEvent& event) override { return note("+", event); }
    Boolean deactivated(IFrameEvent& event) override { return note("-", event); }

private:
    // Writes the sign and the frame's id, so a move from frame 11 to frame 12 reads "-11+12".
    // False leaves the event to be handled further.
    bool note(const char* change, const IFrameEvent& event)
    {
        notes += change + std::to_string(event.frame()->id());
        return false;
    }
    std::string notes;
};

// The members depend on their order: the canvas needs outer, and the documents need the canvas.
// Destruction runs the other way, so the documents go first. The two places overlap from 150 to
// 210 across and from 100 to 210 upwards.
struct Desk
{
    TestFrame outer;
    ICanvas canvas{1, &outer, &outer};
    struct Document : IFrameWindow
    {
        Document(unsigned long id, ICanvas& canvas, const IRectangle& place)
            : IFrameWindow(id, &canvas, &canvas, place, defaultStyle() | maximizeButton, "Document")
        {
            setClient(&text);
            show();
        }
        // Built after the IFrameWindow base, so the frame already exists as parent and owner, and
        // before the constructor body makes it the client.
        IEntryField text{1, this, this};
    };
    // The body runs after all members are built, also those declared below it, so both documents
    // are already there when outer is shown.
    Desk() { outer.setClient(&canvas).show(); }
    Document one{11, canvas, {10, 100, 210, 250}}, two{12, canvas, {150, 60, 390, 210}};
};

}

TEST("of two frames inside a frame, the one behind doesn't draw over the other")
{
    Desk desk;
    CHECK(testRun());
    // Lies in the overlap of both documents; it is mapped to the desktop because testPixel is
    // given screen positions.
    PelPoint inBoth{180, 140};
    WinMapWindowPoints(desk.canvas.handle(), WINDOW_DESKTOP, &inBoth, 1);
    const int32_t color = testPixel(inBoth.x, inBoth.y);
    // Paints at once, while two still covers the point; a changed pixel would mean that one drew
    // across it.
    desk.one.text.setBackgroundColor(IColor::Color::red).refresh(IWindow::immediate);
    CHECK_EQUAL(testPixel(inBoth.x, inBoth.y), color);
}

TEST("a frame that lies directly in another one is seen in front of the client and the title bar")
{
    TestFrame outer;
    ICanvas desk(1, &outer, &outer);
    outer.setClient(&desk).show();
    IFrameWindow inner(2, &outer, &outer, {200, 150, 400, 300}, IFrameWindow::noStyle);
    ICanvas red(1, &inner, &inner);
    red.setBackgroundColor(IColor(255, 0, 0));
    inner.setClient(&red).show();
    CHECK(testRun());
    // Makes the client and then the title bar of outer paint again, the two things that could draw
    // over inner.
    desk.refresh();
    ITitle(&outer).setTitleText("Other");
    CHECK(testRun());
    // One height is over the client and the other, just below inner's top edge at 300, over the
    // title bar. Red must show at both.
    for (const long y : {200, 290}) {
        PelPoint place = IPoint(300, y).asPOINTL();
        WinMapWindowPoints(outer.handle(), WINDOW_DESKTOP, &place, 1);
        CHECK_EQUAL(testPixel(place.x, place.y), 0xFF0000);
    }
}

TEST("a frame inside a frame has its parts in place as both come up, whatever was added when")
{
    // With the visible style inner counts as shown while its parts are still being added, although
    // outer comes up only later.
    const auto style = IFrameWindow::defaultStyle() | IWindow::visible;
    TestFrame outer;
    ICanvas desk(1, &outer, &outer);
    IFrameWindow inner(2, &desk, &desk, {10, 10, 310, 210}, style, "Inner");
    IEntryField client(1, &inner, &inner), below(2, &inner, &inner);
    inner.setClient(&client);
    inner.addExtension(&below, IFrameWindow::belowClient);
    // Set after the extension was added, so the frame has to take the new height into account when
    // it lays out its parts.
    below.setMinimumSize({50, 60});
    outer.setClient(&desk).show();
    const IRectangle inside = inner.clientRectFor(inner.rect());
    CHECK_EQUAL(client.size(), inside.size());
    // The minimum width of 50 gives way to the full width of the client area, while the height
    // stays at 60.
    CHECK_EQUAL(below.size(), ISize(inside.width(), 60));
}

TEST("the frame with the focus is active, and comes to the front when it is clicked")
{
    Desk desk;
    Activity activity;
    for (IFrameWindow* document : {&desk.one, &desk.two})
        activity.handleEventsFor(document);
    // The first child the cursor meets is the topmost one, so comparing its handle tells which
    // document is in front.
    const auto isInFront = [&](const IWindow& window) {
        IWindow::ChildCursor cursor(desk.canvas);
        return cursor.setToFirst() && IWindow::childAt(cursor) == window.handle();
    };
    click(middleOf(desk.one.text.handle()));
    CHECK_EQUAL(activity.takeNotes(), "+11");
    CHECK(desk.one.text.hasFocus() && isInFront(desk.one));
    click(middleOf(desk.two.frameControlHandle(IFrameWindow::titleBar)));
    CHECK_EQUAL(activity.takeNotes(), "-11+12");
    CHECK(desk.two.text.hasFocus() && isInFront(desk.two));

    // Brings one to the front without activating it. Document two is still active, so the click on
    // it changes the order but leaves no note.
    desk.one.positionOnSiblings();
    click(middleOf(desk.two.text.handle()));
    CHECK_EQUAL(activity.takeNotes(), "");
    CHECK(isInFront(desk.two));

    TestFrame other;
    other.show().setFocus();
    CHECK(testRun());
    CHECK_EQUAL(activity.takeNotes(), "-12");
    desk.outer.setFocus();
    CHECK(testRun());
    // Focus given to outer goes on to the document that was active last. For the desktop the
    // active window is still outer, as the next check shows.
    CHECK_EQUAL(activity.takeNotes(), "+12");
    CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), desk.outer.handle());
    for (IFrameWindow* document : {&desk.one, &desk.two})
        activity.stopHandlingEventsFor(document);
}

TEST(
    "a document that is taken out of its frame with the keyboard is active alone, until it is back")
{
    Desk desk;
    Activity activity;
    activity.handleEventsFor(&desk.outer);
    activity.handleEventsFor(&desk.one);
    desk.one.text.setFocus();
    CHECK(testRun());
    // The second round shows that coming back restored everything the first one started from.
    for (int time = 0; time < 2; ++time) {
        activity.takeNotes();
        // On the desktop the document no longer belongs to outer, so outer (id 7) becomes inactive
        // and 11 is activated by itself. Back on the canvas both are active again, the outer one
        // first.
        desk.one.setParent(IWindow::desktopWindow());
        CHECK(testRun() && desk.one.text.hasFocus());
        CHECK_EQUAL(activity.takeNotes(), "-7+11");
        desk.one.setParent(&desk.canvas);
        CHECK(testRun() && desk.one.text.hasFocus());
        CHECK_EQUAL(activity.takeNotes(), "+7+11");
    }
    activity.stopHandlingEventsFor(&desk.outer);
    activity.stopHandlingEventsFor(&desk.one);
}

TEST("nobody types into a document that is minimized, and goes on there when it is back")
{
    Desk desk;
    desk.one.text.setFocus();
    desk.one.minimize();
    testType("a");
    click(middleOf(desk.one.frameControlHandle(IFrameWindow::titleBar)));
    testType("b");
    testStroke("Tab");
    testType("c");
    CHECK(testRun());
    desk.one.text.hide().show(); // as a program does that fills it anew
    testType("c");
    CHECK(testRun() && desk.one.text.isEmpty());
    desk.one.restore();
    testType("d");
    CHECK(testRun());
    // Exactly "d" shows that the letters typed while the document was minimized were dropped and
    // not kept for later.
    CHECK_EQUAL(desk.one.text.text(), "d");

    TestFrame other;
    other.show().setFocus();
    desk.one.minimize(); // while the user is there
    // The focus comes back to outer while its last document is minimized, and the "e" must not
    // reach the hidden text.
    desk.outer.setFocus();
    testType("e");
    CHECK(testRun());
    CHECK_EQUAL(desk.one.text.text(), "d");

    desk.outer.minimize();
    other.setFocus();
    // Restoring a document inside a minimized frame must not take the focus from the frame the
    // user is in.
    desk.one.restore(); // out of sight
    CHECK(testRun() && other.hasFocus());
}

TEST("who closes or minimizes a document goes on in the next one")
{
    Desk desk;
    auto three = std::make_unique<Desk::Document>(13, desk.canvas, IRectangle(0, 0, 200, 100));
    // Sets the order of use: one, two, three. Closing three therefore leads back to two, and
    // minimizing two leads to one.
    for (Desk::Document* document : {&desk.one, &desk.two, three.get()})
        document->text.setFocus();
    three->close();
    CHECK(testRun() && desk.two.text.hasFocus());
    desk.two.minimize();
    CHECK(testRun() && desk.one.text.hasFocus());
    desk.one.minimize();
    // Both remaining documents are minimized now, so the focus must not fall back to two.
    CHECK(testRun() && !desk.two.text.hasFocus());
}

TEST("maximized frames fill their parent at any size, minimized ones keep to its lower edge")
{
    for (const unsigned char origin : {ICoordinateOrigin::nativeOrigin(), uint8_t{0}}) {
        check::Case label(origin);
        // Set before the desk is built, so that its rectangles are read with this origin. The
        // setting holds for the whole application, which is why the native one is put back after
        // the loop.
        ICoordinateOrigin::setApplicationOrigin(origin);
        Desk desk;
        const IRectangle places[] = {desk.one.rect(), desk.two.rect()};
        desk.one.maximize();
        desk.two.minimize();
        // Grows, shrinks and grows again, so that following the parent is tested in both
        // directions.
        for (const ISize& size : {ISize(600, 500), ISize(350, 250), ISize(420, 400)}) {
            desk.outer.sizeTo(size);
            CHECK(testRun());
            CHECK(desk.one.size() == desk.canvas.size());
            // Native coordinates count from the lower edge, so 0 is right whichever origin the
            // application uses.
            CHECK_EQUAL(desk.two.nativeRect().bottom(), 0);
        }
        desk.one.restore();
        desk.two.restore();
        CHECK(testRun());
        // The places noted before maximizing and minimizing must survive the three changes of
        // size.
        CHECK_EQUAL(desk.one.rect().asString(), places[0].asString());
        CHECK_EQUAL(desk.two.rect().asString(), places[1].asString());
    }
    ICoordinateOrigin::setApplicationOrigin(ICoordinateOrigin::nativeOrigin());
}

TEST("who presses a button in a document that hides itself goes on in that document")
{
    Desk desk;
    Desk::Document& document = desk.one;
    IPushButton more(2, &document, &document);
    document.addExtension(&more, IFrameWindow::belowClient);
    more.enableTabStop().setFocus();
    CHECK(testRun() && more.hasFocus());
    // Hiding the button that has the focus must leave the focus with its document, from where Tab
    // reaches the text.
    more.hide();
    CHECK(testRun() && document.hasFocus());
    testStroke("Tab");
    CHECK(testRun() && document.text.hasFocus());
}
