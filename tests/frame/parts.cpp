/*
 * Builds frames on a screen in memory, gives them extensions, menus, titles and tool bars, and
 * compares the places, pels and texts that result with exact values. Native y grows upwards, and a
 * rectangle's right and top edges lie just outside it, which the arithmetic in the checks relies
 * on. Some results are checked straight after a call, others after testRun(). Several tests lean
 * on clientRectFor() and frameRectFor() undoing each other, so that a frame can be sized from its
 * client and back. The later tests take windows away while the frame is still at work on them.
 */
#include "check.h"
#include "ibidiset.hpp"
#include "icolor.hpp"
#include "ifont.hpp"
#include "iframhdr.hpp"
#include "iinfoa.hpp"
#include "iinfoa_messages.h"
#include "imenubar.hpp"
#include "itbar.hpp"
#include "ititle.hpp"
#include "iwposbuf.hpp"
#include "testframe.h"

// A child's place is relative to its parent, so a point on the screen needs the frame's own corner
// added, as the test of the border lines does.
static IRectangle placeOf(const IWindow& window) { return window.nativeRect(); }

// A whole number asks for pels, a fraction for a share of the room. The client keeps what is left:
// 20 + 1 + 30 + 3 = 54 pels go from its top, the default line being one pel thick and the thick
// one three.
TEST("extensions stack from the edge inwards, with lines between them")
{
    TestFrame frame;
    TestWindow client, first, second, side;
    frame.setClient(&client);
    frame.show();
    // Taken before there are any extensions, so that the later places can be counted from the
    // whole room.
    const IRectangle room = placeOf(client);
    frame.addExtension(&first, IFrameWindow::aboveClient, 20);
    frame.addExtension(&second, IFrameWindow::aboveClient, 30, IFrameWindow::thickLine);
    frame.addExtension(&side, IFrameWindow::rightOfClient, 0.25, IFrameWindow::none);
    CHECK(placeOf(first) == IRectangle(room.left(), room.top() - 20, room.right(), room.top()));
    CHECK(placeOf(second) ==
          IRectangle(room.left(), room.top() - 51, room.right(), room.top() - 21));
    // The two extensions above the client took height but no width, so this is still a quarter of
    // the whole width, and with no line nothing more goes.
    const long share = room.width() / 4;
    CHECK(placeOf(client) ==
          IRectangle(room.left(), room.bottom(), room.right() - share, room.top() - 54));
    CHECK(frame.clientRectFor(frame.rect()).size() == client.size());
    // The client gets 500 - 200 = 300 by 300 - 150 = 150, and the frame grows around it by what
    // the other parts need.
    frame.moveSizeToClient({200, 150, 500, 300});
    CHECK(client.size() == ISize(300, 150));
    CHECK(frame.isAnExtension(&side) && side.parent() == &frame);
    const IFrameExtension& last = *frame.extensionList()->lastElement();
    CHECK(last.sizeKind() == IFrameExtension::share && last.proportion() == 0.25);

    // More than the frame has: the client stops at a height of zero instead of going below it, and
    // the extension can still be made small again afterwards.
    frame.setExtensionSize(&first, 5000);
    CHECK_EQUAL(client.size().height(), 0);
    frame.setExtensionSize(&first, 10);
    // The second removal finds no such extension and does nothing, whereas setting the size of a
    // removed one throws, as the last check shows.
    frame.removeExtension(&second).removeExtension(&second);
    CHECK(!frame.isAnExtension(&second) && second.parent() == IWindow::objectWindow());
    CHECK_EQUAL(first.size().height(), 10);
    CHECK_THROWS(IInvalidParameter, frame.addExtension(&first, IFrameWindow::belowClient, 5));
    CHECK_THROWS(IInvalidParameter, frame.addExtension(nullptr, IFrameWindow::belowClient, 5));
    CHECK_THROWS(IInvalidParameter, frame.addExtension(&client, IFrameWindow::belowClient, 5u));
    CHECK_THROWS(IInvalidParameter, frame.setExtensionSize(&second, 5));
}

// The frame's size has to be worked back from the client's, and a share seldom gives whole pels:
// with 0.1 and no line, a client 300 wide needs a room of 333.3. Ten widths in a row meet
// different remainders, and none may make the client drift by a pel.
TEST("a frame that is given the place of its client again and again stays as it is")
{
    for (const double share : {0.5, 0.33, 0.1})
        for (const auto line :
             {IFrameWindow::none, IFrameWindow::thinLine, IFrameWindow::thickLine}) {
            TestFrame frame;
            TestWindow client, side;
            frame.setClient(&client).addExtension(&side, IFrameWindow::leftOfClient, share, line);
            for (long width = 300; width < 310; ++width) {
                const IRectangle place(200, 100, 200 + width, 300);
                // The move comes before frame.rect() is read, since C++17 evaluates the object of
                // a call before its arguments.
                CHECK(frame.moveSizeToClient(place).clientRectFor(frame.rect()) == place);
            }
        }
}

TEST("extensions count once, however many frame handlers there are")
{
    // The handlers are members, so they exist when the constructor's body attaches them, and they
    // go before the frame's base part does.
    struct HandledFrame : TestFrame
    {
        HandledFrame()
        {
            for (IFrameHandler& handler : handlers)
                handler.handleEventsFor(this);
        }
        IFrameHandler handlers[2];
    } frame;
    TestWindow client;
    IInfoArea area(&frame);
    frame.setClient(&client).show();
    frame.moveSizeToClient({100, 150, 400, 350});
    // If both handlers took off the height of the information area, the client would be lower than
    // the 350 - 150 = 200 that was asked for.
    CHECK(client.size() == ISize(300, 200));
    CHECK(frame.frameRectFor(frame.clientRectFor(frame.rect())) == frame.rect());
}

TEST("the client takes the room of a menu bar that has gone, unless only its object went")
{
    TestFrame frame;
    TestWindow client;
    frame.setClient(&client).show();
    CHECK(testRun());
    const ISize whole = client.size();
    // The first pass leaves the menu's window in the frame without its object, so the second one
    // starts with that window still there and must nevertheless end with the client at its whole
    // height.
    for (const bool windowStays : {true, false}) {
        auto menu = std::make_unique<IMenuBar>(&frame);
        // Decides whether deleting the object below takes the window along.
        menu->addText(1, "File").setAutoDestroyWindow(!windowStays);
        CHECK(testRun());
        CHECK(client.size().height() < whole.height());
        menu.reset();
        CHECK(testRun());
        CHECK_EQUAL(client.size().height() < whole.height(), windowStays);
    }
}

// As the height shrinks, the information area and the menu bar compete for the same room. The area
// has to give way: its top may touch the bottom of the menu bar but not rise above it.
TEST("in a low frame no extension covers the menus")
{
    TestFrame frame;
    IMenuBar menu(&frame);
    menu.addText(1, "File");
    IInfoArea area(&frame);
    frame.show();
    for (const long height : {200, 80, 70, 60}) {
        frame.sizeTo({300, height});
        CHECK(testRun());
        CHECK(placeOf(area).top() <= placeOf(menu).bottom());
    }
}

TEST(
    "beside an extension the menu bar takes the rows that it needs, and no more once that has gone")
{
    TestFrame frame;
    TestWindow client, clock;
    IMenuBar menu(&frame);
    for (int id = 1; id <= 6; ++id)
        menu.addText(id, "Visitors");
    frame.setClient(&client).show();
    frame.sizeTo({1000, 400});
    // All six items fit side by side in a frame 1000 wide, so this is the height of a single row.
    const long row = menu.size().height();
    // Leaves less than 200 pels for the six items, which makes them wrap.
    frame.addExtension(&clock, IFrameWindow::rightOfMenuBar, 800);
    for (int id = 1; id <= 6; ++id)
        CHECK((IRectangle(menu.size()) & menu.itemRect(id)) == menu.itemRect(id));
    CHECK(menu.size().height() > row);
    // The further rows must come out of the client's room, not lie over it.
    CHECK_EQUAL(placeOf(client).top(), placeOf(menu).bottom());
    CHECK(frame.clientRectFor(frame.rect()).size() == client.size());
    frame.removeExtension(&clock);
    CHECK_EQUAL(menu.size().height(), row);
}

TEST("a program may add an extension of its own class")
{
    struct Narrow : IFrameExtension
    {
        using IFrameExtension::IFrameExtension;
        // Overrides the size that the frame would otherwise work out: the full width on offer, and
        // 7 pels high whatever the height on offer.
        ISize sizeFor(const ISize& available) const override { return {available.width(), 7}; }
    };
    TestFrame frame;
    TestWindow client, first, extension;
    frame.setClient(&client).addExtension(&first, IFrameWindow::belowClient, 20).show();
    // Made with new and not deleted here, unlike the refused one further down.
    auto* narrow = new Narrow(&extension, IFrameWindow::aboveClient, IFrameWindow::none);
    frame.addExtension(narrow);
    CHECK_EQUAL(extension.size().height(), 7);
    CHECK(frame.isExtension(&extension) && !frame.isExtension(&client));
    // Positions count from one, in the order of adding: first is 1, this one 2.
    CHECK_EQUAL(frame.findExtension(&extension), 2);
    CHECK_THROWS(IInvalidParameter, frame.findExtension(&client));

    // Lies on the stack, so a frame that refuses an extension must leave it to the caller and not
    // delete it.
    Narrow refused(&client, IFrameWindow::aboveClient, IFrameWindow::none);
    CHECK_THROWS(IInvalidParameter, frame.addExtension(&refused));
}

TEST("an extension needs a part to lie against, and goes when its window does")
{
    TestFrame frame;
    TestWindow client, inMenuBar;
    frame.setClient(&client);
    frame.show();
    const IRectangle room = placeOf(client);
    frame.addExtension(&inMenuBar, IFrameWindow::rightOfMenuBar, 50);
    // There is no menu bar to lie against. The extension is accepted all the same, but gets no
    // size and takes nothing from the client.
    CHECK(inMenuBar.size() == ISize(0, 0) && placeOf(client) == room);
    {
        TestWindow shortLived;
        frame.addExtension(&shortLived, IFrameWindow::leftOfTitleBar, 10);
        CHECK_EQUAL(shortLived.size().width(), 10);
        CHECK_EQUAL(frame.sendEvent(WM_QUERYFRAMECTLCOUNT).word(), 6);
    }
    // The inner window left the list when its scope ended. What remains is the extension without a
    // menu bar, which counts although it has no size.
    CHECK_EQUAL(frame.extensionList()->numberOfElements(), 1);
}

TEST("a program's own frame handler may place the extensions")
{
    struct : IFrameHandler
    {
        // Gets the records filled in so far and their count, writes one more behind them and
        // returns the new count. As it doesn't call the inherited method, the extension is placed
        // here and nowhere else.
        unsigned long formatExtensions(IFrameFormatEvent& event, unsigned long count) override
        {
            auto* places = reinterpret_cast<IWindowPosRecord*>(event.parameter1().word());
            IFrameExtension& extension = *event.frame()->extensionList()->firstElement();
            // The record of the part that the extension lies against, found by the id that the
            // extension keeps for it.
            const unsigned long client =
                IWindowPosRecordArray(places, count).indexOfId(extension.referenceId());
            // This also takes the extension's room out of the client's record: nothing else here
            // changes that record, yet the client ends up right above the extension.
            const IWindowPosRecord usual = extension.placeIn(places[client]);
            places[count] = IWindowPosRecord(extension.window()->handle());
            // Keeps the usual corner but makes the extension 10 wide instead of as wide as the
            // client, so the check can tell this place from the usual one.
            places[count].setPosition(usual.position()).setSize(ISize(10, 20)).setMove().setSize();
            return count + 1;
        }
    } handler;
    TestFrame frame;
    TestWindow client, extension;
    frame.setClient(&client);
    handler.handleEventsFor(&frame);
    frame.addExtension(&extension, IFrameWindow::belowClient, 20, IFrameWindow::none);
    frame.show();
    CHECK(extension.size() == ISize(10, 20));
    CHECK(placeOf(client).bottomLeft() == placeOf(extension).topLeft());
    handler.stopHandlingEventsFor(&frame);
}

TEST("a title is composed and read back")
{
    // The text has the form "object - view:number", without a number that is 0, and it is empty
    // when the object is. Reading back works on the text alone, so it can differ from what was
    // set: "Notes:3" has no view and is all object, "Version 1:2" gives up its 2 as the number,
    // and "b:c" stays whole because c is no number.
    static constexpr struct
    {
        const char *object, *view;
        unsigned long number;
        const char* title;
        const char *objectBack, *viewBack;
        unsigned long numberBack;
    } cases[] = {
        {"Sales", "Details", 2, "Sales - Details:2", "Sales", "Details", 2},
        {"Sales", nullptr, 0, "Sales", "Sales", "", 0},
        {"", "Details", 2, "", "", "", 0},
        {"Notes", nullptr, 3, "Notes:3", "Notes:3", "", 0},
        {"A", "Version 1:2", 0, "A - Version 1:2", "A", "Version 1", 2},
        {"A", "b:c", 0, "A - b:c", "A", "b:c", 0},
    };
    TestFrame frame;
    ITitle title(&frame);
    CHECK_EQUAL(title.objectText(), "Frame");
    for (const auto& test : cases) {
        check::Case label(test.title);
        title.setTitleText(test.object, test.view, test.number);
        CHECK_EQUAL(title.titleText(), test.title);
        CHECK_EQUAL(title.objectText(), test.objectBack);
        CHECK_EQUAL(title.viewText(), test.viewBack);
        CHECK_EQUAL(title.viewNumber(), test.numberBack);
    }
    Listener listener(title);
    title.setTitleText("Sales", "Details", 2);
    // The call before this one did change the title. Its notifications are dropped, so that what
    // follows must stay silent by itself.
    listener.heard.clear();
    title.setViewNumber(2).setViewText("Details").setObjectText("Sales");
    CHECK_EQUAL(listener.heard, "");
    // The other two parts are kept, so the number 2 is still at the end.
    title.setViewText("Totals");
    CHECK_EQUAL(title.text(), "Sales - Totals:2");
    CHECK(listener.hasHeard(ITitle::viewTextId));
    title.setActiveTextForegroundColor(IColor::cyan);
    CHECK(testRun());
    CHECK(listener.hasHeard(ITitle::activeTextForegroundColorId));
    CHECK(title.activeTextForegroundColor() == IColor::cyan);

    // This frame has a border but no title bar, so there is nothing for an ITitle to work on.
    TestFrame bare("", IFrameWindow::border);
    CHECK_THROWS(IInvalidRequest, ITitle(&bare));
}

TEST("the whole title bar and the border take the title's colour")
{
    TestFrame frame("Typography");
    frame.show();
    CHECK(testRun());
    // The colour stays with the frame after this temporary object has gone.
    ITitle(&frame).setActiveColor(IColor(1, 2, 3));
    CHECK(testRun());
    const PelRect place = frame.nativeRect().asRECTL();
    const int32_t inTitle = place.top - 10;
    // One point on the left border and three along the title bar, near its left end, in its middle
    // and near its right end. The colour's parts 1, 2 and 3 read as 0x010203.
    for (const PelPoint& point :
         {PelPoint{place.left + 2, place.bottom + 50}, PelPoint{place.left + 6, inTitle},
          PelPoint{place.left + 200, inTitle}, PelPoint{place.right - 6, inTitle}})
        CHECK_EQUAL(testPixel(point.x, point.y), 0x010203);
    // So does what lies behind the text.
    for (long x = place.left + 6; x < place.right - 6; x += 5)
        CHECK_EQUAL(testPixel(x, place.top - 7), 0x010203);
}

// A fixed text colour would fail at one end: black differs from 20 by just 20, and white from 220
// by just 35, where more than 80 is asked for.
TEST("a title is read on whatever colour its bar has")
{
    for (const unsigned char gray : {20, 90, 140, 220}) {
        const check::Case number(gray);
        TestFrame frame("HHHHHHHH");
        ITitle(&frame).setActiveColor(IColor(gray, gray, gray));
        frame.show();
        CHECK(testRun());
        const PelRect place = frame.nativeRect().asRECTL();
        int farthest = 0;
        // A row of the letter H has upright strokes at whatever height this line of 60 pels
        // crosses it. The lowest byte is enough, since the three parts of a grey are equal.
        for (long x = place.left + 40; x < place.left + 100; ++x)
            farthest = std::max(farthest, std::abs((testPixel(x, place.top - 14) & 0xFF) - gray));
        CHECK(farthest > 80);
    }
}

TEST("the lines around a frame and beside its extensions have the program's colour for borders")
{
    TestFrame frame;
    TestWindow client, tools;
    frame.setClient(&client).addExtension(&tools, IFrameWindow::belowClient, 20);
    frame.setBorderColor(IColor(1, 2, 3)).show();
    CHECK(testRun());
    const IRectangle outside = placeOf(frame);
    // The extension's place is relative to the frame, so the frame's corner is added. As a top
    // edge lies just outside its rectangle, this point is on the line between extension and
    // client.
    const IPoint line = outside.bottomLeft() + placeOf(tools).topCenter();
    CHECK_EQUAL(testPixel(line.x(), line.y()), 0x010203);
    CHECK_EQUAL(testPixel(outside.left(), outside.center().y()), 0x010203);
}

TEST("the title bar and all in it grow with the frame's font")
{
    TestFrame frame("Typography");
    TestWindow client;
    frame.setClient(&client).show();
    // Gives the heights as one text, such as "20 20 20 ", so that a single comparison covers the
    // title bar, the system menu and the button. A window's own rectangle starts at 0, which makes
    // its top its height.
    const auto heights = [&] {
        std::string all;
        for (const IFrameWindow::Style& part :
             {IFrameWindow::titleBar, IFrameWindow::systemMenu, IFrameWindow::minimizeButton}) {
            PelRect place;
            WinQueryWindowRect(frame.frameControlHandle(part), &place);
            all += std::to_string(place.top) + " ";
        }
        return all;
    };
    const std::string usual = heights();
    const IFont font("Helv", 24);
    frame.setFont(font);
    CHECK(testRun());
    // Reads the first number, that of the title bar. The other two parts must then have the same
    // height.
    const long height = std::stol(heights());
    CHECK(height > static_cast<long>(font.maxCharHeight()));
    const std::string one = std::to_string(height) + " ";
    CHECK_EQUAL(heights(), one + one + one);
    // The taller title bar has to be counted in both directions, and the client must already have
    // been moved to make room for it.
    CHECK(frame.frameRectFor(frame.clientRectFor(frame.rect())) == frame.rect());
    CHECK(client.size() == frame.clientRectFor(frame.rect()).size());
    frame.resetFont();
    CHECK(testRun());
    CHECK_EQUAL(heights(), usual);
}

static std::string listedTitleOf(const IFrameWindow& frame)
{
    // Cleared first, so that the title is empty if the list has no entry for the frame.
    SwitchEntry entry{};
    WinQuerySwitchEntry(WinQuerySwitchHandle(frame.handle(), 0), &entry);
    return entry.title;
}

TEST("the window list has a frame's title, cut to sixty characters")
{
    TestFrame frame("Frame", IFrameWindow::titleBar | IFrameWindow::border);
    frame.addToWindowList();
    // A short title is filled up with blanks: 5 letters and 55 blanks make 60.
    CHECK_EQUAL(listedTitleOf(frame), "Frame" + std::string(55, ' '));
    const std::string longTitle(70, 'x');
    ITitle title(&frame, longTitle.c_str());
    // Just the entry in the list is cut. The title itself keeps its 70 characters, and setting it
    // updates an entry that exists already.
    CHECK_EQUAL(title.text(), longTitle.c_str());
    CHECK_EQUAL(listedTitleOf(frame), std::string(60, 'x'));
    frame.addToWindowList();
    CHECK_EQUAL(listedTitleOf(frame), std::string(60, 'x'));
    frame.removeFromWindowList();
    CHECK(!WinQuerySwitchHandle(frame.handle(), 0));
}

TEST("the information area explains the item under the pointer")
{
    TestFrame frame;
    IMenuBar bar(IResourceId(300), &frame);
    IInfoArea area(&frame, 0);
    area.setInactiveText("Ready");
    area.setMissingText("Nothing to say");
    area.setDisabledText("Not now");
    frame.show();
    // Presses one key and returns what the area then says, so the calls below depend on their
    // order: each goes on from where the last one left the menu.
    auto textAfter = [&](const char* key) {
        testStroke(key);
        CHECK(testRun());
        return area.text();
    };
    CHECK_EQUAL(textAfter("Alt+f"), "Opens a list");
    CHECK(area.sendEvent(isExplainingMenu).word() == 1);
    CHECK_EQUAL(textAfter("Down"), "Nothing to say");
    // Disabled before the pointer moves on to it, so that the next key meets a disabled item.
    bar.disableItem(102);
    CHECK_EQUAL(textAfter("Down"), "Not now");
    // It takes two of these to leave the menu altogether, and the inactive text comes back after
    // the second.
    textAfter("Escape");
    CHECK_EQUAL(textAfter("Escape"), "Ready");
    CHECK(area.sendEvent(isExplainingMenu).word() == 0);

    const ISize line = area.minimumSize();
    area.setLineCount(3);
    // Three lines need three times the height but half the width, as the text can now wrap.
    CHECK(area.minimumSize() == ISize(line.width() / 2, 3 * line.height()));
    CHECK_EQUAL(area.size().height(), 3 * line.height());
    CHECK_THROWS(IInvalidParameter, area.setLineCount(0));
    // The cast picks the overload for windows in general, which refuses a frame.
    CHECK_THROWS(IInvalidRequest, area.handleEventsFor(static_cast<IWindow*>(&frame)));
}

TEST("places, border and flashing")
{
    TestFrame frame;
    frame.setRestoreRect({-30, -20, 200, 100});
    CHECK(frame.restoreRect() == IRectangle(-30, -20, 200, 100));
    const IRectangle place = frame.rect();
    frame.maximize();
    CHECK(frame.isMaximized() && frame.rect() != place);
    // Maximizing notes the place that the frame has just left, in place of the rectangle set
    // above.
    CHECK(frame.restoreRect() == place);
    CHECK(frame.maximizeRect() == frame.rect());
    frame.restore();
    CHECK(testRun());
    CHECK(frame.rect() == place);
    // Asking where the frame would go when minimized must not minimize it.
    frame.minimizeRect();
    CHECK(!frame.isMinimized());

    TestFrame large("", IFrameWindow::defaultStyle() | IFrameWindow::maximized);
    // Born maximized, this frame has had no other place on the screen yet. Restoring it gives the
    // place passed to its constructor, the same default as for the first frame.
    CHECK(large.isMaximized() && large.rect() == frame.maximizeRect());
    large.restore();
    CHECK(testRun());
    CHECK(large.rect() == place);

    frame.setBorderWidth(9);
    CHECK_EQUAL(frame.borderWidth(), 9);
    CHECK(frame.borderHeight() != 9);
    // A border without the style for sizing has a fixed thickness.
    TestFrame fixed("", IFrameWindow::border);
    CHECK_THROWS(IInvalidRequest, fixed.setBorderSize(3));
    frame.beginFlashing();
    CHECK(frame.isFlashing());
    frame.endFlashing();
    CHECK(!frame.isFlashing());
}

TEST("a frame hands its settings for right-to-left text on to its parts, not to the client")
{
    TestFrame frame;
    TestWindow client, extension;
    frame.setClient(&client).addExtension(&extension, IFrameWindow::belowClient, 20);
    // Changes the one option in the frame's present settings, applies them either to the frame
    // alone or to its parts as well, and returns what the extension has afterwards.
    auto optionAfter = [&](unsigned char option, bool forFrameAlone) {
        const IBidiSettings settings = IBidiSettings(frame).setShapeOption(option);
        forFrameAlone ? settings.apply(frame, false) : settings.apply(frame);
        CHECK(testRun());
        return IBidiSettings(extension).shapeOption();
    };
    IFrameHandler ofProgram;
    ofProgram.handleEventsFor(&frame);
    // One bar lies in a floating frame of its own and the other isn't shown, yet both must get the
    // settings like the parts inside the frame.
    IToolBar floating(1, &frame, IToolBar::floating), hidden(2, &frame, IToolBar::hidden);
    CHECK(floating.floatingFrame() && !hidden.floatingFrame());
    CHECK_EQUAL(optionAfter(1, false), 1);
    CHECK_EQUAL(IBidiSettings(client).shapeOption(), 0);
    CHECK_EQUAL(IBidiSettings(floating).shapeOption(), 1);
    CHECK_EQUAL(IBidiSettings(hidden).shapeOption(), 1);
    // The frame alone goes back to 0, so the extension still has the 1 from before.
    CHECK_EQUAL(optionAfter(0, true), 1);
    CHECK_EQUAL(optionAfter(0, false), 0);
    ofProgram.stopHandlingEventsFor(&frame);
}

TEST("a tool bar may go when it hears of its frame's settings for right-to-left text")
{
    TestFrame frame;
    auto first = std::make_unique<IToolBar>(1, &frame, IToolBar::floating);
    auto second = std::make_unique<IToolBar>(2, &frame, IToolBar::floating);
    auto third = std::make_unique<IToolBar>(3, &frame, IToolBar::floating);
    CHECK(first->floatingFrame() && second->floatingFrame() && third->floatingFrame());
    // Deletes the bar that is hearing the event and another that may still be waiting for it.
    // Whoever hands the settings on must not keep using pointers to bars that have gone, and must
    // still reach the third.
    TestHandler end(WM_BIDI_ATTRIBUTES, [&](IEvent&) {
        first.reset();
        second.reset();
        return false;
    });
    end.handleEventsFor(&*first);
    IBidiSettings(frame).setShapeOption(1).apply(frame);
    CHECK(!first && !second && IBidiSettings(*third).shapeOption() == 1);
}

TEST("a frame lets go of an extension that destroys itself in a handler or moves to another parent")
{
    TestFrame frame, other;
    TestWindow moving;
    auto& closing = *new TestWindow;
    // The object goes when its window does, so it has to come from new, and the reference is dead
    // once the message below has been handled.
    closing.setAutoDeleteObject();
    frame.addExtension(&moving, IFrameWindow::belowClient, 20);
    frame.addExtension(&closing, IFrameWindow::aboveClient, 20);

    TestHandler handler([](IEvent& event) { return WinDestroyWindow(event.handle()); });
    handler.handleEventsFor(&closing);
    closing.sendEvent(TestHandler::testMessage);
    CHECK_EQUAL(frame.extensionList()->numberOfElements(), 1);

    // An extension belongs to the frame as its child, so another parent ends that without a call
    // to removeExtension().
    moving.setParent(&other);
    CHECK(frame.extensionList()->isEmpty());
    frame.addExtension(&moving, IFrameWindow::belowClient, 20);
    // Here the window goes by its handle while its object lives on, and the frame must forget it
    // just the same.
    WinDestroyWindow(moving.handle());
    CHECK(frame.extensionList()->isEmpty());
    // Lays the frame out once more, which would stumble over an extension that was still
    // remembered.
    frame.sizeTo(ISize(300, 200));
}

// The notification arrives in the middle of the call that changed the layout. Each of the five
// calls must therefore return without touching the frame again.
TEST("a frame may be deleted by whoever hears that its client gets another place")
{
    struct Deleter : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent&) override
        {
            // A change may be heard more than once, and after the first time the pointer leads to
            // a deleted frame.
            if (IWindow::isWindowObject(frame))
                delete frame;
            return *this;
        }
        IFrameWindow* frame = nullptr;
    } deleter;
    // Lambdas without captures turn into plain function pointers, so the loop can run the same
    // steps around each change.
    void (*const changes[])(IFrameWindow&, IWindow&, IWindow&) = {
        [](IFrameWindow& frame, IWindow& extension, IWindow&) {
            frame.setExtensionSize(&extension, 30);
        },
        [](IFrameWindow& frame, IWindow& extension, IWindow&) {
            frame.useMinimumExtensionSize(&extension);
        },
        [](IFrameWindow& frame, IWindow& extension, IWindow&) {
            frame.removeExtension(&extension);
        },
        [](IFrameWindow& frame, IWindow&, IWindow& other) {
            frame.addExtension(&other, IFrameWindow::aboveClient, 10);
        },
        [](IFrameWindow& frame, IWindow&, IWindow& other) { frame.setClient(&other); },
    };
    for (const auto change : changes) {
        TestWindow client, extension, other;
        // There is no delete in this loop: the observer does it during the change, and the check
        // at the end proves that it did.
        deleter.frame = new TestFrame;
        deleter.frame->setClient(&client).addExtension(&extension, IFrameWindow::belowClient, 20);
        deleter.frame->show();
        client.setFocus().enableNotification().addObserver(deleter);
        change(*deleter.frame, extension, other);
        CHECK(!IWindow::isWindowObject(deleter.frame));
    }
}
