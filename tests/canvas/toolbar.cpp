/*
 * Checks tool bars, their buttons, the containers that hold them around the client of a frame, and
 * the small frames in which they float. ToolFrame gives a shown frame with a client, and TestBar
 * adds a bar and windows whose order and groups can be read as text. The later tests press keys
 * and move the pointer as a user would, so they work with places on the desktop and call testRun()
 * before they look at the result. Some tests destroy a bar while one of its own functions runs, or
 * let a handler throw, and expect the library to cope.
 */
#include "check.h"
#include "iacctbl.hpp"
#include "ibidiset.hpp"
#include "icmdhdr.hpp"
#include "icollexc.hpp"
#include "icolor.hpp"
#include "icombobx.hpp"
#include "icoordsy.hpp"
#include "ientryfd.hpp"
#include "iexcept.hpp"
#include "igbitmap.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "istattxt.hpp"
#include "itbar_messages.h"
#include "itbarbut.hpp"
#include "itbarcnr.hpp"
#include "itbarfrm.hpp"
#include "tests/frame/testframe.h"
#include <deque>
#include <memory>

namespace {
// Shown and laid out before a test begins, so that the client has its full size to compare with
// and later changes meet a frame that shows.
struct ToolFrame : TestFrame
{
    ToolFrame() : client(99, this, this)
    {
        setClient(&client);
        show();
        CHECK(testRun());
    }
    ISetCanvas client;
};

// Texts of given widths, called a, b, c ... Their places tell the order and the groups.
struct TestBar
{
    // The windows start as children of the frame and not of the bar. A test adds them itself and
    // so decides the order. The ids start at 10, which order() relies on.
    TestBar(std::initializer_list<long> widths, IToolBar::Location location = IToolBar::aboveClient)
        : bar(1, &frame, location)
    {
        for (const long width : widths) {
            windows.emplace_back(10 + windows.size(), &frame, &frame);
            windows.back().setMinimumSize({width, 20});
        }
    }
    IWindow* operator[](unsigned long index) { return &windows[index]; }
    // "a|bc": a group begins at b. Windows that are out of sight are left out.
    std::string order()
    {
        std::string letters;
        IToolBar::WindowCursor cursor(bar);
        for (bool more = cursor.setToFirst(); more; more = cursor.setToNext()) {
            // The cursor also visits windows that belong to the bar but lie elsewhere, either
            // because they are too wide or because the program gave them another parent. The
            // parent tells which ones are in sight.
            const IWindow* window = bar.windowAt(cursor);
            if (window->parent() != &bar)
                continue;
            letters += window->isGroup() ? "|" : "";
            letters += static_cast<char>('a' + window->id() - 10);
        }
        return letters;
    }
    // The windows are destroyed first, then the bar, then the frame, so each window goes while its
    // bar is still there.
    ToolFrame frame;
    IToolBar bar;
    std::deque<IStaticText> windows;
};

std::string asText(const IRectangle& r) { return std::string(r.asString()); }
}

TEST("windows keep their order and their groups")
{
    TestBar test({20, 20, 20, 20});
    IToolBar& bar = test.bar;
    bar.addAsLast(test[0]).addAsLast(test[1]);
    // The first window of a bar begins a group without being told to.
    CHECK_EQUAL(test.order(), "|ab");
    bar.addBefore(test[2], test[0]).addAfter(test[3], test[0], true);
    // The group that d begins takes in b, which follows it. The first group passes from a to c,
    // the new first window.
    CHECK_EQUAL(test.order(), "|ca|db");
    bar.moveAsFirst(test[1]).moveAfter(test[2], test[3]);
    CHECK_EQUAL(test.order(), "|ba|dc");
    bar.remove(test[3]);
    // When the window that began a group goes, the next one begins it: d leaves and c takes over.
    CHECK_EQUAL(test.order(), "|ba|c");
    bar.addBefore(test[3], nullptr);
    // Without a window to go before, the new one goes to the end.
    CHECK_EQUAL(test.order(), "|ba|cd");
    CHECK(testRun());
    long before = -1;
    // The indexes of b, a, c and d, the order checked above, which must be the order on the screen
    // from left to right too.
    for (unsigned long index : {1, 0, 2, 3}) {
        CHECK(test[index]->position().x() > before);
        before = test[index]->position().x();
    }
    CHECK_THROWS(IInvalidParameter, bar.moveBefore(test[0], test[0]));
    CHECK_THROWS(IInvalidParameter, bar.addAsLast(nullptr));
    // Destroys d while it is in the bar, which has to drop it by itself.
    test.windows.pop_back();
    CHECK_EQUAL(test.order(), "|ba|c");
}

TEST("a window stays where the program moved it, and gets the place that was asked for")
{
    TestBar test({20, 20, 20, 20});
    IToolBar other(2, &test.frame);
    test.bar.addAsLast(test[0]).addAsLast(test[1]);
    other.addAsLast(test[1]);
    test.bar.addAsLast(test[2]).addAsLast(test[3]);
    test[3]->setParent(&test.frame);
    // The new view makes the bar deal with all its windows, and b is asked to leave a bar that it
    // is no longer in. Neither may take b from the other bar or fetch d back from the frame.
    test.bar.setButtonView(IToolBar::textOnly).remove(test[1]);
    CHECK(test[1]->parent() == &other && test[3]->parent() == &test.frame);
    CHECK_EQUAL(test.order(), "|ac");

    // Adding b takes it out of the other bar. Window a is first already, and adding it again does
    // not make a second entry.
    test.bar.addAsLast(test[1]).addAsFirst(test[0]);
    CHECK_EQUAL(test.order(), "|acb");
    // Both calls ask for what is so already. Naming the window itself as its place changes nothing
    // here, whereas moveBefore() refuses it in the test above.
    test.bar.addAfter(test[2], test[0]).addBefore(test[1], test[1]);
    CHECK_EQUAL(test.order(), "|acb");

    IToolBar::WindowCursor cursor(other);
    CHECK_THROWS(ICursorInvalidException, test.bar.windowAt(cursor));
    // The cursor fits this bar but has not been set to a window, and b, the one window the bar
    // had, has gone back to the first bar.
    CHECK_THROWS(IInvalidParameter, other.windowAt(cursor));
    CHECK_THROWS(IInvalidParameter, IToolBar(3, static_cast<IToolBar*>(nullptr)));
}

namespace {
// Keeps the messages between tool bars and their windows.
struct Requests : IHandler
{
    Boolean dispatchHandlerEvent(IEvent& event) override
    {
        // Writes the distance of the message from TBM_SHOWBITMAP and the word of its first
        // parameter, so 0.0 is TBM_SHOWBITMAP with 0. Messages outside the range are left out, and
        // the window still handles them all.
        if (event.eventId() >= TBM_SHOWBITMAP && event.eventId() <= TBM_REQUEST)
            heard += std::to_string(event.eventId() - TBM_SHOWBITMAP) + "." +
                     std::to_string(event.parameter1().word()) + ";";
        return false;
    }
    std::string heard;
};
}

TEST("all windows in a tool bar hear how it is to look and whether they can be dragged")
{
    TestBar test({20});
    Requests requests;
    requests.handleEventsFor(test[0]);
    test.bar.addAsLast(test[0]).setButtonView(IToolBar::bitmapAndText);
    // The order counts as well as the messages: the window hears of the view of the bar when it is
    // added, and again when the view changes.
    CHECK_EQUAL(requests.heard, "0.0;6.4;2.0;");
    requests.heard = "";
    // A window that is moved within its bar is told the view again.
    test.bar.disableDragDrop().moveAsLast(test[0]).enableDragDrop();
    CHECK_EQUAL(requests.heard, "2.0;6.4;");
    requests.stopHandlingEventsFor(test[0]);

    IToolBarButton button(5, &test.frame, &test.frame);
    // The button lies in no tool bar here, so it has to answer these messages by itself.
    button.sendEvent(TBM_SHOWTEXT);
    CHECK(button.view() == IToolBar::textOnly);
    CHECK(!button.sendEvent(TBM_QUERYBITMAP) && button.sendEvent(TBM_QUERYTEXT) &&
          button.sendEvent(TBM_REQUEST, TBR_ISMEMBER));
}

TEST("tool bars move as they are asked to, and leave other requests alone")
{
    TestBar test({});
    IToolBar &bar = test.bar, second(2, &test.frame), third(3, &test.frame);
    // The results are not used. The calls are made for their effect: each bar takes its place in
    // the container, in the order 1, 2, 3.
    for (IToolBar* each : {&bar, &second, &third})
        each->container();
    // The argument means different things for different codes: a location for TBR_MOVE, and
    // another tool bar for TBR_GOBEHIND and TBR_GOBEFORE.
    const auto ask = [&](IToolBar& toolBar, unsigned long code, unsigned long argument = 0) {
        return toolBar.sendEvent(TBM_REQUEST, code, argument).word();
    };
    // Reads the children of the container in order. A bar marked as the start of a group begins a
    // new row, so "|12|3" stands for 1 and 2 in one row and 3 in the next.
    const auto row = [&] {
        std::string ids;
        IWindow::ChildCursor cursor(*second.container());
        for (bool more = cursor.setToFirst(); more; more = cursor.setToNext()) {
            const IWindow* each = IWindow::windowWithHandle(IWindow::childAt(cursor));
            ids += (each->isGroup() ? "|" : "") + std::to_string(each->id());
        }
        return ids;
    };
    CHECK_EQUAL(ask(bar, TBR_ISMEMBER), 1);
    CHECK_EQUAL(row(), "|1|2|3");
    // The other tool bar is named by its handle here and by its address in the next request; both
    // are understood.
    CHECK_EQUAL(ask(bar, TBR_GOBEHIND, third.handle().value()), 0);
    // Bar 1 joins the row of the bar it goes behind, and no longer begins a group itself.
    CHECK_EQUAL(row(), "|2|31");
    ask(bar, TBR_GOBEFORE, reinterpret_cast<unsigned long>(&second));
    CHECK_EQUAL(row(), "|12|3");
    ask(bar, TBR_GOBEHIND);
    // With no bar named, bar 1 goes to the end and gets a row of its own. Bar 2 stays first
    // without a mark, since it had joined the row of 1.
    CHECK_EQUAL(row(), "2|3|1");
    // Neither a number that names no tool bar nor a location that does not exist may move the bar.
    // The row is compared again below.
    ask(bar, TBR_GOBEFORE, 12345);
    ask(bar, TBR_MOVE, 99);
    for (const unsigned long other : {0, 3, 4, 9, 99})
        CHECK_EQUAL(ask(bar, other, IToolBar::leftOfClient), 0);
    CHECK_EQUAL(row(), "2|3|1");
    ask(bar, TBR_MOVE, IToolBar::leftOfClient);
    CHECK(bar.location() == IToolBar::leftOfClient && bar.container() != second.container());
    // A hidden bar has no container.
    ask(bar, TBR_HIDE);
    CHECK(bar.location() == IToolBar::hidden && !bar.container());
}

TEST("wide windows are left out beside the client")
{
    TestBar test({20, 101, 100}, IToolBar::leftOfClient);
    for (IWindow& window : test.windows)
        test.bar.addAsLast(&window);
    // The limit beside the client lies between the windows: 100 stays and 101 is left out, but it
    // still belongs to the bar and comes back in the next check.
    CHECK_EQUAL(test.order(), "|ac");
    test.bar.setLocation(IToolBar::belowClient);
    CHECK_EQUAL(test.order(), "|abc");
    test.bar.setLocation(IToolBar::rightOfClient).disableWideWindowHiding();
    CHECK_EQUAL(test.order(), "|abc");

    test.bar.enableWideWindowHiding();
    IToolBar other(2, &test.frame, IToolBar::leftOfClient);
    // Window b changes to the other bar although it is in sight in neither.
    other.addAsLast(test[1]); // too wide for both
    test.bar.setLocation(IToolBar::aboveClient);
    // There would be room for b above the client, but it belongs to the other bar now and must not
    // be fetched back.
    CHECK_EQUAL(test.order(), "|ac");
    other.setLocation(IToolBar::aboveClient);
    CHECK(test[1]->parent() == &other);
}

TEST("a tool bar keeps its colour wherever the user takes it, also in the free room beside it")
{
    TestBar test({20});
    test.bar.addAsLast(test[0]).setBackgroundColor(IColor::darkBlue);
    for (const auto place : {IToolBar::belowClient, IToolBar::floating, IToolBar::aboveClient}) {
        test.bar.setLocation(place);
        CHECK(test.bar.backgroundColor() == IColor::darkBlue);
        // A floating bar has no container, so there is nothing to compare then. Otherwise the
        // container has to take the colour, as the free room beside the bar is its own.
        CHECK(!test.bar.container() || test.bar.container()->backgroundColor() == IColor::darkBlue);
    }
}

TEST("neighbours share an edge, but not with a text, which would cover it")
{
    ToolFrame frame;
    IToolBar bar(1, &frame);
    IStaticText text(10, &bar, &bar);
    IEntryField one(11, &bar, &bar), other(12, &bar, &bar);
    text.setText("Find:");
    bar.addAsLast(&text).addAsLast(&one).addAsLast(&other);
    CHECK(testRun());
    CHECK_EQUAL(one.rect().left(), text.rect().right());
    // The fields overlap by one pixel, so their two edges look like one line. The text ends where
    // the first field begins, since with an overlap it would cover the edge.
    CHECK_EQUAL(other.rect().left(), one.rect().right() - 1);
}

TEST("the tool bars of a side share its room, and leave none behind")
{
    ToolFrame frame;
    const IRectangle whole = frame.client.rect();
    {
        // The second bar is placed by naming the first and gets a row below it. The third is given
        // true and lies beside the second in the same row.
        IToolBar one(1, &frame), other(2, &one), beside(3, &other, true);
        IToolBarContainer* container = one.container();
        CHECK(container && container == other.container() && container == beside.container());
        CHECK(IToolBarContainer::containerAt(&frame, IFrameExtension::aboveClient) == container);
        CHECK(testRun());
        const ISize needed = one.minimumSize();
        CHECK(one.size() == needed);
        // Three bars in two rows cost the client twice the height of one.
        CHECK_EQUAL(whole.height() - frame.client.size().height(), 2 * needed.height());
        // Positions count from below, so the bar in the upper row has the greater y.
        CHECK(one.position().y() > other.position().y());
        CHECK_EQUAL(beside.position().x(), needed.width());

        // Moving the container takes all its bars along, and they report the new location.
        container->setExtensionLocation(IFrameExtension::leftOfClient);
        CHECK(testRun());
        CHECK(one.location() == IToolBar::leftOfClient && frame.client.position().x() > 0);
        one.setLocation(IToolBar::aboveClient);
        // The first bar leaves alone and gets another container, while the two others stay in the
        // old one.
        CHECK(one.container() != container && other.container() == container);
        one.collapse();
        CHECK(testRun());
        // A collapsed bar needs no room, so the client reaches as high as before there were bars.
        CHECK(one.minimumSize() == ISize() && frame.client.rect().top() == whole.top());
        other.setLocation(IToolBar::hidden);
        beside.setLocation(IToolBar::hidden);
        CHECK(testRun());
        CHECK_EQUAL(asText(frame.client.rect()), asText(whole));
        // Expanded again, so that this bar takes up room when the block destroys it and the check
        // of the client below has something to find.
        one.setExpanded();
    }
    CHECK(testRun());
    CHECK_EQUAL(asText(frame.client.rect()), asText(whole));
    CHECK(frame.toolBarList().empty());
}

TEST("tool bars go out of sight with a frame that the user closes")
{
    ToolFrame frame;
    IToolBar docked(1, &frame), floating(2, &frame, IToolBar::floating);
    IToolBarButton button(5, &docked, &docked);
    docked.addAsLast(&button);
    // Kept before the frame closes, because the bar can no longer be asked for its floating frame
    // afterwards.
    const IWindowHandle own = floating.floatingFrame()->handle();
    frame.close();
    CHECK(testRun());
    // The windows are gone while the objects live on. The next check shows that an object can
    // still be asked for its location.
    CHECK(!own.isValid() && !docked.isValid() && !floating.isValid());
    CHECK(docked.location() == IToolBar::aboveClient);
}

TEST("a tool bar outlives its frame")
{
    auto frame = std::make_unique<ToolFrame>();
    IToolBar bar(1, frame.get()), hidden(2, frame.get(), IToolBar::hidden);
    IToolBarButton button(5, &bar, &bar);
    bar.addAsLast(&button);
    frame.reset();
    // The frame is gone when the hidden bar is told to show. It has to manage without one and keep
    // its own window.
    hidden.setLocation(IToolBar::aboveClient);
    CHECK(!bar.isValid() && hidden.isValid());
}

// Finds faults where memory is checked.
TEST("a tool bar may go when one of its windows is asked for its size")
{
    struct Ender : IStaticText
    {
        Ender(ToolFrame& frame, std::unique_ptr<IToolBar>& bar)
            : IStaticText(10, &frame, &frame), bar(bar)
        {}
        // Ends the bar in the middle of the question about the size, when functions of the bar are
        // still running. A second call does nothing, as the pointer is empty then.
        ISize calcMinimumSize() const override
        {
            if (isArmed)
                bar.reset();
            return {20, 20};
        }
        std::unique_ptr<IToolBar>& bar;
        bool isArmed = false;
    };
    // Each entry is another way to make the bar ask its windows for their sizes. The bar is passed
    // by reference and may be gone before the call returns.
    static constexpr void (*changes[])(IToolBar&, IWindow&) = {
        [](IToolBar& bar, IWindow& ender) { bar.moveAsLast(&ender); },
        [](IToolBar& bar, IWindow&) { bar.setButtonView(IToolBar::textOnly); },
        [](IToolBar& bar, IWindow&) { bar.disableWideWindowHiding().enableWideWindowHiding(); },
        [](IToolBar& bar, IWindow&) { bar.setLocation(IToolBar::rightOfClient); },
        [](IToolBar& bar, IWindow&) { bar.setLocation(IToolBar::floating); },
        [](IToolBar& bar, IWindow&) { bar.sizeTo({}).setLayoutChanged(bar.layoutWhenVisible); },
    };
    for (const auto change : changes) {
        ToolFrame frame;
        auto bar = std::make_unique<IToolBar>(1, &frame, IToolBar::leftOfClient);
        Ender ender(frame, bar);
        bar->addAsLast(&ender);
        CHECK(testRun());
        // Armed after the first layout, so that the bar goes during the change to be tested and
        // not while the test is set up.
        ender.isArmed = true;
        // Drops the size worked out before. Otherwise the label could answer without
        // calcMinimumSize(), and the bar would stay.
        ender.setLayoutChanged(IWindow::minimumSizeChanged);
        change(*bar, ender);
        // An empty pointer proves that the label was really asked; without this the test could
        // pass with nothing tried.
        CHECK(testRun() && !bar);
    }
}

// ---- Buttons

static constexpr IToolBarButton::Style plainButton = IToolBarButton::bitmapView | IWindow::visible;

namespace {
// A field of yellow on magenta.
IBitmapHandle picture(const ISize& size)
{
    // The yellow field is a quarter of the size away from each side: for 16x16 it runs from 4 to
    // 12, with a magenta border 4 wide around it.
    IGraphicContext context(size);
    context.setPenColor({255, 0, 255}).setFillColor({255, 0, 255});
    context.draw(IGRectangle(IRectangle(size)));
    context.setPenColor(IColor::yellow).setFillColor(IColor::yellow);
    context.draw(IGRectangle(IRectangle(size).shrunkBy(size / IPair(4))));
    return IGBitmap(context, IRectangle(size)).handle();
}

// The mapped point goes to testPixel() as it is, so this fits tests with the usual origin.
// onDesktop() below is for those that change it.
long colorAt(const IWindow& window, const IPoint& point)
{
    const IPoint seen = IWindow::mapPoint(point, window.handle(), WINDOW_DESKTOP);
    return testPixel(seen.x(), seen.y());
}
}

TEST("a tool bar moves and goes although a handler throws when the client gets its new place")
{
    ToolFrame frame;
    auto bar = std::make_unique<IToolBar>(1, &frame);
    // Called for its effect: the bar takes its place, and the client gets smaller before the
    // handler is there to throw.
    bar->container();
    CHECK(testRun());
    struct : IHandler
    {
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            if (event.eventId() == WM_SIZE)
                throw IInvalidRequest("no", 0);
            return false;
        }
    } thrower;
    thrower.handleEventsFor(&frame.client);
    // Hiding the bar makes the client grow, so the handler throws while the bar is moving. No
    // exception comes out here, and the bar has left its container all the same.
    bar->setLocation(IToolBar::hidden);
    CHECK(!bar->container());
    thrower.stopHandlingEventsFor(&frame.client);
    // Put back without the handler, so that destroying the bar changes the size of the client once
    // more.
    bar->setLocation(IToolBar::aboveClient);
    CHECK(testRun());
    thrower.handleEventsFor(&frame.client);
    // The handler throws while the destructor runs. An exception that left the destructor would
    // end the program.
    bar.reset();
    thrower.stopHandlingEventsFor(&frame.client);
}

TEST("a button shows its bitmap, its text or both")
{
    ToolFrame frame;
    IToolBar bar(1, &frame);
    // The plain style leaves out the standard size, so the button follows its bitmap: 16x16 gives
    // 21x21, where the buttons of standard size below need 27x24.
    IToolBarButton button(5, &bar, &bar, {}, plainButton);
    button.setBitmap(picture({16, 16})).setText("Open");
    bar.addAsLast(&button);
    CHECK(testRun());
    const ISize bitmapOnly = button.size();
    CHECK(bitmapOnly == ISize(21, 21));
    CHECK_EQUAL(colorAt(button, {10, 10}), IColor(IColor::yellow).asRGBLong());
    // This point lies in the magenta border of the bitmap. Magenta is left out when the bitmap is
    // drawn, so the face of the button shows through.
    CHECK_EQUAL(colorAt(button, {4, 16}), IGUIColor(IColor::buttonFace).asRGBLong());

    bar.setButtonView(IToolBar::textOnly);
    CHECK(testRun());
    const ISize textOnly = button.size();
    CHECK(button.view() == IToolBar::textOnly && textOnly.width() > bitmapOnly.width());
    bar.setButtonView(IToolBar::bitmapAndText);
    CHECK(testRun());
    // The text decides the width, and the bitmap adds its 16 to the height.
    CHECK(button.size() == ISize(textOnly.width(), textOnly.height() + 16));
    // Counted from below, this is 11 under the upper edge: the bitmap lies above the text.
    CHECK_EQUAL(colorAt(button, {button.size().width() / 2, button.size().height() - 11}),
                IColor(IColor::yellow).asRGBLong());
}

TEST("buttons of standard size are alike")
{
    ToolFrame frame;
    IToolBarButton large(5, &frame, &frame), small(6, &frame, &frame);
    CHECK(large.bitmap() && large.bitmapSize() == ISize(20, 17)); // the plain picture
    large.setBitmap(picture({32, 32}));
    small.setBitmap(picture({16, 16}));
    // The large bitmap is made smaller to fit into 20x17 and keeps its proportions, hence 17x17.
    // The small one fits and is not enlarged.
    CHECK(large.bitmapSize() == ISize(17, 17) && small.bitmapSize() == ISize(16, 16));
    // Both need the standard size of 20x17 and 7 more each way, whatever their bitmap.
    CHECK(large.minimumSize() == ISize(27, 24) && small.minimumSize() == ISize(27, 24));
    small.setView(IToolBar::bitmapAndText);
    CHECK_EQUAL(small.minimumSize().width(), 63);
    // The size is shared by all buttons, also those that exist already: 32 + 7 = 39. It is set
    // back below, or later tests would measure other buttons.
    IToolBarButton::setStandardBitmapSize({32, 32});
    CHECK(large.minimumSize() == ISize(39, 39));
    IToolBarButton::setStandardBitmapSize({20, 17});
    // A button takes one view. For a tool bar the same two styles together mean bitmap and text,
    // as a test below shows.
    CHECK_THROWS(IInvalidParameter,
                 IToolBarButton(7, &frame, &frame, {},
                                IToolBarButton::textView | IToolBarButton::bitmapView));
}

CHILD(hasButtonsOnFineScreen)
{
    ToolFrame frame;
    IToolBar bar(1, &frame, IToolBar::leftOfClient);
    IToolBarButton button(5, &frame, &frame);
    // At a scale of 200 the standard bitmap area is 40x34, and a bitmap of 16x16 is drawn twice as
    // large.
    const bool isLarge = button.minimumSize() == ISize(52, 46) &&
                         button.setBitmap(picture({16, 16})).bitmapSize() == ISize(32, 32);
    bar.addAsLast(&button).setButtonView(IToolBar::textOnly);
    // The parent tells that the button was not left out: beside the client a bar hides windows
    // that are too wide, and a button with text on a fine screen must not count as one.
    return isLarge && button.parent() == &bar ? 0 : 1;
}
TEST("buttons grow with the scale of the screen")
{
    const char* variables[] = {"ORVIK_SCALE=200", nullptr};
    CHECK_EQUAL(check::run(hasButtonsOnFineScreen, "", variables).exitCode, 0);
}

TEST("a latched button has a bitmap of its own")
{
    ToolFrame frame;
    IToolBarButton button(5, &frame, &frame, {10, 10, 60, 60}, plainButton);
    button.enableLatching().setBackgroundColor(IColor::cyan);
    button.setLatchedBackgroundColor(IColor::pink, false);
    button.setBitmap(picture({16, 16})).resetTransparentColor();
    button.setLatchedBitmap(picture({32, 32}));
    // The button and the client are both children of the frame. The button has to lie on top, or
    // the pixels read below would be those of the client.
    button.positionOnSiblings();
    button.click();
    CHECK(testRun() && button.isLatched());
    // In a button 50 wide, the latched bitmap of 32 starts near 9 and has a border of 8, so 16 is
    // in that border. It shows magenta because the transparent colour was taken away.
    CHECK_EQUAL(colorAt(button, {16, 25}), 0xFF00FF);
    CHECK(!button.hasTransparentColor());
    button.click();
    CHECK(testRun());
    // The usual bitmap of 16 starts near 17, so 15 is beside it and shows the background of the
    // button.
    CHECK_EQUAL(colorAt(button, {15, 25}), IColor(IColor::cyan).asRGBLong());
}

TEST("a tool bar without windows has room for one")
{
    ToolFrame frame;
    IToolBar bar(1, &frame, IToolBar::aboveClient, false,
                 IToolBar::textView | IToolBar::bitmapView);
    CHECK(bar.buttonView() == IToolBar::bitmapAndText);
    CHECK(bar.minimumSize() == ISize(35, 38));
    // Working out the size of an empty bar must not change its view.
    CHECK_EQUAL(bar.buttonView(), IToolBar::bitmapAndText);
}

// ---- Floating and moving

namespace {
class Commands : public ICommandHandler
{
public:
    std::string heard;

protected:
    Boolean command(ICommandEvent& event) override
    {
        heard += std::to_string(event.commandId()) + ";";
        // True marks the command as handled, so it goes no further.
        return true;
    }
};

// With the right button, from one place on the desktop to another.
void drag(const PelPoint& from, const PelPoint& to, int button = 3)
{
    testPointerTo(from.x, from.y);
    testButton(button, true);
    // Goes 20 aside before it jumps to the target, so that the target is not the first move after
    // the press.
    testPointerTo(from.x + 20, from.y);
    testPointerTo(to.x, to.y);
    testButton(button, false);
    CHECK(testRun());
}

PelPoint onDesktop(const IWindow& window, const IPoint& point)
{
    // mapPoint() gives a place in the origin that the program has chosen, and toNative() turns it
    // into the one that the pointer functions use. This makes it fit for tests with either origin.
    return ICoordinateOrigin::toNative(IWindow::mapPoint(point, window.handle(), WINDOW_DESKTOP),
                                       IWindow::desktopWindow()->size())
        .asPOINTL();
}
}

TEST("a floating tool bar has a frame of its own")
{
    ToolFrame frame;
    Commands commands;
    commands.handleEventsFor(&frame);
    IToolBar bar(1, &frame);
    IToolBarButton button(5, &bar, &bar);
    bar.addAsLast(&button).setFloatingPosition({50, 60}).setFloatingTitle("Tools");
    // Measured while the bar is docked, to compare with its size when it floats.
    const ISize needed = bar.minimumSize();
    frame.client.setFocus();
    bar.setLocation(IToolBar::floating);
    CHECK(testRun());
    // The new frame must not take the focus from the client.
    CHECK(frame.client.hasFocus());
    IToolBarFrame& own = *bar.floatingFrame();
    CHECK(!bar.container() && own.owner() == &frame && own.isVisible());
    CHECK_EQUAL(own.title(), "Tools");
    // Inside its frame the bar leaves one pixel free at the left and at the bottom, and the
    // windows get the room they had before.
    CHECK_EQUAL(asText(bar.layoutRectangle()), asText({IPoint(1, 1), needed}));
    CHECK(bar.floatingPosition() == IPoint(50, 60));
    // The floating position counts from the position of the owner frame, not from the desktop.
    CHECK(own.position() == frame.position() + IPoint(50, 60));
    click(middleOf(button.handle()));
    // The command of a button in the small frame reaches the handler of the owner frame.
    CHECK_EQUAL(commands.heard, "5;");
    CHECK(WinIsChild(WinQueryFocus(WINDOW_DESKTOP), frame.handle()));
    const PelPoint title = middleOf(own.frameControlHandle(IFrameWindow::titleBar));
    drag(title, {title.x + 300, title.y - 200}, 1);
    CHECK(frame.client.hasFocus());
    // Puts the frame back after the drag, with room for the changes of size that follow.
    bar.setFloatingPosition({50, 60});

    const long top = own.rect().top();
    button.setView(IToolBar::bitmapAndText);
    CHECK(testRun());
    CHECK(bar.size() == bar.minimumSize() && bar.size().height() > needed.height());
    bar.collapse();
    CHECK(testRun());
    CHECK_EQUAL(bar.size().height(), 0);
    // The height has changed twice, up for the text and down to nothing for the fold. The upper
    // edge stays where it was, so the title does not move away from the user.
    CHECK_EQUAL(own.rect().top(), top);

    own.close();
    CHECK(testRun());
    // Closing the small frame hides the bar and does not end it: its window still answers with its
    // id.
    CHECK(bar.location() == IToolBar::hidden && !bar.floatingFrame() && bar.id() == 1);
    bar.setLocation(IToolBar::belowClient);
    // The bar was folded when its frame closed, but docked again it is expanded.
    CHECK(testRun() && bar.isExpanded() && bar.size() == bar.minimumSize());
}

TEST("a tool bar floats where the program wants it, also when the frame gets its place later")
{
    TestFrame frame;
    IToolBar first(1, &frame, IToolBar::floating), second(2, &frame, IToolBar::floating);
    first.setFloatingPosition({50, 60});
    second.floatingFrame()->moveTo({300, 200});
    frame.moveSizeTo({200, 150, 600, 500}).show();
    CHECK(testRun());
    // The first position was given in relation to the frame, so it is worked out when the frame
    // has its place: 200 + 50 and 150 + 60.
    CHECK(first.floatingFrame()->position() == IPoint(250, 210));
    // This small frame was moved directly to a place on the desktop, so the place of the owner
    // does not count.
    CHECK(second.floatingFrame()->position() == IPoint(300, 200));
    frame.hide();
    frame.moveTo({220, 150}).show();
    // From then on the small frame stays where it is, although its owner moved by 20 while it was
    // hidden.
    CHECK(first.floatingFrame()->position() == IPoint(250, 210));
}

TEST("the user works with a floating tool bar as with a part of the program's window")
{
    ToolFrame frame;
    Commands commands;
    commands.handleEventsFor(&frame);
    IToolBar bar(1, &frame, IToolBar::floating);
    IToolBarButton button(5, &bar, &bar);
    IStaticText label(7, &bar, &bar, {}, IStaticText::defaultStyle() | IStaticText::mnemonic);
    label.setText("~Find:");
    IEntryField field(6, &bar, &bar);
    field.enableTabStop();
    bar.addAsLast(&button).addAsLast(&label).addAsLast(&field);
    IToolBarFrame& own = *bar.floatingFrame();
    CHECK(testRun());
    const PelPoint title = middleOf(own.frameControlHandle(IFrameWindow::titleBar));
    frame.client.setFocus();
    for (int clickedButton : {1, 2, 3}) {
        testClick(title.x, title.y, clickedButton);
        // No button on the title may take the focus from the client.
        CHECK(testRun() && frame.client.hasFocus());
    }
    IToolBar otherBar(2, &frame, IToolBar::floating);
    click(middleOf(field.handle()));
    click(middleOf(button.handle()));
    // The field takes the focus when it is clicked, the button beside it does not.
    CHECK(field.hasFocus());
    testHostFocus(otherBar.floatingFrame()->handle()); // as its buttons are pressed
    CHECK(testRun() && field.hasFocus());
    frame.client.setFocus();
    click(middleOf(button.handle()));
    CHECK(frame.client.hasFocus());

    {
        // The other frame gets the focus and is destroyed at the end of the block. The small frame
        // is put on top before, so it would be the likely one to get the focus, but the client has
        // to get it back.
        TestFrame other("Other");
        other.show();
        other.setFocus();
        own.positionOnSiblings();
        CHECK(testRun());
    }
    CHECK(frame.client.hasFocus());

    click(middleOf(field.handle()));
    click(middleOf(IWindow::handleWithParent(TBF_FOLD, own.handle())));
    // Folding hides the field that had the focus, so the focus goes back to the client.
    CHECK(!bar.isExpanded() && frame.client.hasFocus());
    bar.expand();
    CHECK(testRun());

    // The table object lasts for this statement, but the key stays with the frame. It must also
    // work while the focus is in a field of the floating bar.
    IAcceleratorTable(&frame).addKey(IAcceleratorKey("o", IKey::kCtrl, ICommand::kCommand, 7));
    commands.heard.clear();
    click(middleOf(field.handle()));
    testStroke("Ctrl+o");
    CHECK(testRun());
    CHECK_EQUAL(commands.heard, "7;");
    frame.client.setFocus();
    testStroke("Alt+f");
    // The mnemonic of the label is found from the client, although the label lies in another
    // frame.
    CHECK(testRun() && field.hasFocus());
}

TEST("after a dialog, the user goes on in the floating tool bar where he was")
{
    ToolFrame frame;
    IToolBar bar(1, &frame, IToolBar::floating);
    IEntryField field(5, &bar, &bar);
    bar.addAsLast(&field);
    CHECK(testRun());
    click(middleOf(field.handle()));
    for (IWindow* owner : std::initializer_list<IWindow*>{&field, &frame}) {
        IFrameWindow dialog(20, nullptr, owner, {600, 400, 700, 500});
        // Stands for the user who answers the dialog. The message is just a signal for the test;
        // true marks it as handled.
        TestHandler user(WM_SAVEAPPLICATION, [&](IEvent&) { return dialog.dismiss(1), true; });
        user.handleEventsFor(&dialog);
        // Posted before the dialog is shown, because showModally() returns after dismiss(). The
        // message waits and is handled in the loop of the dialog.
        dialog.postEvent(WM_SAVEAPPLICATION);
        CHECK_EQUAL(dialog.showModally(), 1);
        CHECK(field.hasFocus());
    }
}

TEST("back from another program, the user goes on in the floating tool bar where he was")
{
    ToolFrame frame;
    IToolBar bar(1, &frame, IToolBar::floating), otherBar(2, &frame, IToolBar::floating);
    IEntryField field(5, &bar, &bar);
    bar.addAsLast(&field);
    CHECK(testRun());
    // Four cases: the user was in the field of the bar or in the client, and the frame that gets
    // the focus first is the main one or that of the other bar. Which frame comes first must make
    // no difference.
    for (const IWindow* last : std::initializer_list<IWindow*>{&field, &frame.client})
        for (const WindowHandle first : {frame.handle(), otherBar.floatingFrame()->handle()}) {
            click(middleOf(last->handle()));
            // Takes the focus away from all windows of the program, as when the user goes to
            // another one.
            testHostFocus(0);
            CHECK(testRun());
            testHostFocus(first);
            CHECK(testRun() && last->hasFocus());
        }
}

TEST("a dialog that comes up while the user presses a floating tool bar gets the mouse")
{
    ToolFrame frame;
    IToolBar bar(1, &frame, IToolBar::floating);
    IToolBarButton button(5, &bar, &bar);
    bar.addAsLast(&button);
    CHECK(testRun());
    const PelPoint place = middleOf(button.handle());
    testPointerTo(place.x, place.y);
    testButton(1, true);
    CHECK(testRun() && WinQueryCapture(WINDOW_DESKTOP) == button.handle());
    IFrameWindow dialog(20, nullptr, &frame, {600, 400, 700, 500});
    TestHandler user(WM_SAVEAPPLICATION, [&](IEvent&) {
        // Checked inside the dialog: the pressed button has given up the mouse, although the user
        // still holds the mouse button down.
        CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
        return dialog.dismiss(1), true;
    });
    user.handleEventsFor(&dialog);
    dialog.postEvent(WM_SAVEAPPLICATION);
    CHECK_EQUAL(dialog.showModally(), 1);
    // Let go at the end, or the next test would start with a pressed button.
    testButton(1, false);
}

TEST("a tool bar that begins to float while its frame is minimized comes back with it")
{
    ToolFrame frame;
    IToolBar bar(1, &frame);
    IToolBarButton button(5, &bar, &bar);
    bar.addAsLast(&button);
    frame.minimize();
    bar.setLocation(IToolBar::floating);
    // The bar already counts as floating but stays out of sight as long as its owner is minimized.
    CHECK(testRun() && !bar.isShowing());
    frame.restore();
    CHECK(testRun() && bar.isShowing());
}

TEST("a dialog keeps the user from a frame and its floating tool bars, whichever owns it")
{
    ToolFrame frame;
    Commands commands;
    commands.handleEventsFor(&frame);
    IToolBar docked(1, &frame), floating(2, &frame, IToolBar::floating);
    IToolBarButton first(5, &docked, &docked), second(6, &floating, &floating);
    docked.addAsLast(&first);
    floating.addAsLast(&second);
    // The second owner is a button in the floating bar. The docked bar and the frame have to be
    // closed to the user then, too.
    for (IWindow* owner : std::initializer_list<IWindow*>{&frame, &second}) {
        IFrameWindow dialog(20, nullptr, owner, {600, 400, 700, 500});
        TestHandler user(WM_SAVEAPPLICATION, [&](IEvent&) {
            // Clicked while the dialog runs. Neither command may be heard, which is checked when
            // both dialogs have ended.
            click(middleOf(first.handle()));
            click(middleOf(second.handle()));
            dialog.dismiss(1);
            return true;
        });
        user.handleEventsFor(&dialog);
        dialog.postEvent(WM_SAVEAPPLICATION);
        CHECK_EQUAL(dialog.showModally(), 1);
    }
    CHECK_EQUAL(commands.heard, "");
    click(middleOf(first.handle()));
    click(middleOf(second.handle()));
    // The same clicks work after the dialogs, which shows that they met the buttons before and
    // were held back.
    CHECK_EQUAL(commands.heard, "5;6;");
}

TEST("the buttons of its title fold a floating tool bar and pin it to its owner")
{
    ToolFrame frame;
    IToolBar bar(1, &frame, IToolBar::floating);
    IStaticText wide(5, &bar, &bar);
    wide.setMinimumSize({150, 20});
    bar.addAsLast(&wide);
    CHECK(testRun());
    IToolBarFrame& own = *bar.floatingFrame();
    // The title buttons are looked up by their id in the small frame. Each press also checks that
    // the focus stays in the owner frame.
    const auto press = [&](unsigned long id) {
        click(middleOf(IWindow::handleWithParent(id, own.handle())));
        CHECK(WinIsChild(WinQueryFocus(WINDOW_DESKTOP), frame.handle())); // the user types on
    };
    press(TBF_FOLD);
    CHECK(!bar.isExpanded());
    press(TBF_FOLD);
    CHECK(bar.isExpanded());
    const IPoint before = own.position();
    frame.moveTo({110, 100});
    // A bar that is not pinned stays where it is when its owner moves.
    CHECK(own.position() == before);
    press(TBF_PIN);
    frame.moveTo({130, 100});
    // Pinned, it moves by as much as its owner: from 110 to 130 makes 20.
    CHECK(own.position() == before + IPoint(20, 0));
}

TEST("a floating tool bar that was folded while it was minimized is folded when it is restored")
{
    ToolFrame frame;
    IToolBar bar(1, &frame, IToolBar::floating);
    CHECK(testRun());
    IToolBarFrame& own = *bar.floatingFrame();
    const ISize usual = own.size();
    own.minimize();
    bar.collapse();
    // The fold must not touch the minimized frame, which still tells its usual size. It takes
    // effect with the restore below.
    CHECK(testRun() && own.size() == usual);
    own.restore();
    CHECK(testRun() && own.size().height() < usual.height());
    bar.setExpanded();
    CHECK(testRun() && own.size() == usual);
}

TEST("the small frame closes like any other when no tool bar lies in it")
{
    ToolFrame frame;
    IToolBarFrame own(9, &frame);
    ICanvas client(10, &own, &own);
    own.setClient(&client).show();
    CHECK(testRun());
    own.close();
    // With no tool bar to hide, closing destroys the frame, while its owner stays.
    CHECK(testRun() && !own.isValid() && frame.isValid());
}

TEST("a field beside a button keeps its edge, and a tool bar alone in its row has no separator")
{
    ToolFrame frame;
    IToolBar bar(1, &frame);
    IToolBarButton button(5, &bar, &bar);
    IEntryField field(6, &bar, &bar);
    bar.addAsLast(&button).addAsLast(&field);
    const auto colorIn = [&](const IWindow& window, const IPoint& point) {
        const PelPoint pel = onDesktop(window, point);
        return testPixel(pel.x, pel.y);
    };
    // Both shape options are tried, so an edge is tested whichever side the neighbour lies on. The
    // settings are copied from the container, so that the others stay as they are.
    for (const unsigned char mirrored : {0, 1}) {
        bar.container()->setBidiSettings(
            IWindow::BidiSettings(*bar.container()).setShapeOption(mirrored));
        CHECK(testRun());
        const long middle = field.size().height() / 2;
        // The left and the right edge have the same colour when no neighbour covers either of
        // them.
        CHECK_EQUAL(colorIn(field, {0, middle}),
                    colorIn(field, {field.size().width() - 1, middle}));
        // A separator would show as another colour at half the height than in the corner.
        CHECK_EQUAL(colorIn(bar, {0, bar.size().height() / 2}), colorIn(bar, {0, 0}));
    }
}

TEST("the user moves tool bars")
{
    ToolFrame frame;
    IToolBar bar(1, &frame), other(2, &frame, IToolBar::belowClient);
    for (IToolBar* each : {&bar, &other})
        each->container();
    CHECK(testRun());
    // A free spot near the corner of the bar, where it can be taken hold of.
    const PelPoint grip = onDesktop(bar, {4, 4});
    drag(grip, onDesktop(frame.client, {100, 100}));
    CHECK(bar.location() == IToolBar::floating);
    CHECK(bar.floatingPosition().x() > 50);

    const PelPoint title = middleOf(WinWindowFromID(bar.floatingFrame()->handle(), FID_TITLEBAR));
    drag(title, onDesktop(other, {4, 10}), 1);
    CHECK(bar.location() == IToolBar::belowClient && bar.container() == other.container());
    // Dropped near the left end of the other bar, it goes before it. Dropped further to the right
    // in the next step, it goes behind.
    CHECK(bar.position().x() < other.position().x());
    drag(onDesktop(bar, {4, 4}), onDesktop(other, {30, 10}));
    CHECK(bar.position().x() > other.position().x());
    // The left edge of the frame counts as the side beside the client.
    drag(onDesktop(bar, {4, 4}), onDesktop(frame, {0, 100}));
    CHECK(bar.location() == IToolBar::leftOfClient);
    frame.maximize(); // it has no border then
    CHECK(testRun());
    drag(onDesktop(bar, {4, 4}), onDesktop(frame.client, {100, 100}));
    CHECK(bar.location() == IToolBar::floating);
    drag(middleOf(WinWindowFromID(bar.floatingFrame()->handle(), FID_TITLEBAR)),
         middleOf(WinWindowFromID(frame.handle(), FID_TITLEBAR)), 1);
    // Dropping the bar on the title of the frame puts it above the client.
    CHECK(bar.location() == IToolBar::aboveClient);
    drag(onDesktop(bar, {4, 4}), onDesktop(frame.client, {0, 100})); // the edge of the screen
    CHECK(bar.location() == IToolBar::leftOfClient);
    bar.setLocation(IToolBar::aboveClient);
    CHECK(testRun());
    bar.disableDragDrop();
    drag(onDesktop(bar, {4, 4}), onDesktop(frame.client, {100, 100}));
    // With dragging disabled, the same move that made the bar float before does nothing.
    CHECK(bar.location() == IToolBar::aboveClient);

    bar.setLocation(IToolBar::floating);
    CHECK(testRun());
    const IPoint before = bar.floatingFrame()->position();
    const PelPoint inside = onDesktop(bar, {2, 2});
    drag(inside, {inside.x + 30, inside.y + 10});
    // The ban is still in force, yet a floating bar can be moved by its own area. The small frame
    // follows the pointer exactly.
    CHECK(bar.floatingFrame()->position() == before + IPoint(30, 10));
    CHECK(WinIsChild(WinQueryFocus(WINDOW_DESKTOP), frame.handle()));
}

TEST("the free room of a row belongs to the nearest tool bar in it")
{
    ToolFrame frame;
    // The second bar lies beside the first in the upper row, and the third has the row below to
    // itself.
    IToolBar first(1, &frame), second(2, &frame, IToolBar::aboveClient, true), below(3, &frame);
    for (IToolBar* each : {&first, &second, &below})
        each->container();
    CHECK(testRun());
    const IToolBarContainer& side = *below.container();
    // A point near the right end of the container, at the height of the upper row, where no bar
    // lies.
    const IPoint beside(side.size().width() - 5, first.rect().center().y());
    const PelPoint target = onDesktop(frame.client, {100, 100});
    drag(onDesktop(side, beside), target);
    CHECK(first.location() == IToolBar::aboveClient && below.location() == IToolBar::aboveClient);
    // The second bar is the last before the free room, so it comes along, while the first stays.
    CHECK(second.location() == IToolBar::floating);
    CHECK(second.floatingFrame()->nativeRect().contains(target)); // it came under the pointer

    frame.maximize();
    IStaticText wide(5, &below, &below);
    wide.setMinimumSize({150, 20});
    below.addAsLast(&wide);
    CHECK(testRun());
    drag(onDesktop(side, {side.size().width() - 5, 5}), onDesktop(frame.client, {10, 100}));
    // The pointer takes the bar far from its right end and goes almost to the left edge. The small
    // frame stops at 0 and does not leave the screen.
    CHECK(below.location() == IToolBar::floating && below.floatingFrame()->position().x() == 0);
}

TEST("a tool bar floats at the same place when positions are measured from the upper left corner")
{
    const unsigned char usual = ICoordinateOrigin::applicationOrigin();
    ICoordinateOrigin::setApplicationOrigin(0);
    {
        ToolFrame frame;
        IToolBar bar(1, &frame);
        IToolBarButton button(5, &bar, &bar);
        bar.addAsLast(&button).setFloatingPosition({50, 60}).setLocation(IToolBar::floating);
        CHECK(testRun());
        const IToolBarFrame& own = *bar.floatingFrame();
        // The frame and the small frame are both measured from above now, and the distance set by
        // the program still holds.
        CHECK(own.position() == frame.position() + IPoint(50, 60));
        CHECK(bar.size() == bar.minimumSize());
        button.setView(IToolBar::bitmapAndText);
        CHECK(testRun() && bar.size() == bar.minimumSize());
        // The bar has grown with its text, and its upper left corner has not moved.
        CHECK(bar.floatingPosition() == IPoint(50, 60));
        bar.setLocation(IToolBar::aboveClient);
        CHECK(testRun());
        drag(onDesktop(bar, {4, 4}), onDesktop(frame.client, {100, 100}));
        CHECK(bar.location() == IToolBar::floating);
        CHECK(bar.floatingPosition().x() > 50 && bar.floatingPosition().y() > 100);
    }
    ICoordinateOrigin::setApplicationOrigin(usual);
}

TEST("a tool bar has the height of a combo box without the list that it drops down")
{
    TestFrame frame;
    IToolBar toolBar(1, &frame);
    const IEntryField field(2, &toolBar, &toolBar);
    const IComboBox box(3, &toolBar, &toolBar, {},
                        IWindow::visible | IComboBox::dropDownType | IEntryField::margin);
    // A combo box that counted its list would be several lines high. Less than two fields leaves
    // room for one line and its margin.
    CHECK(box.minimumSize().height() < 2 * field.minimumSize().height());
}

TEST("a tool bar may go when it moves and its frame gets the focus back")
{
    ToolFrame frame;
    auto bar = std::make_unique<IToolBar>(1, &frame, IToolBar::aboveClient);
    IEntryField field(10, &frame, &frame);
    bar->addAsLast(&field);
    CHECK(testRun());
    field.setFocus();
    // Destroys the bar as soon as the field gets the focus back. That happens inside
    // setLocation(), so the function has to go on without its own object.
    TestHandler deleter(WM_SETFOCUS, [&](IEvent&) {
        bar.reset();
        return false;
    });
    // Attached after the field has the focus, so that the handler does not hear the first
    // setFocus().
    deleter.handleEventsFor(&field);
    bar->setLocation(IToolBar::floating);
    // No messages were run since the move, so the bar went while setLocation() was still at work.
    CHECK(!bar);
}

TEST("a tool bar or a window in it may go when one of them hears of its new place")
{
    struct Parts
    {
        ToolFrame frame;
        std::unique_ptr<IToolBar> bar = std::make_unique<IToolBar>(1, &frame);
        std::unique_ptr<IToolBarButton> first = std::make_unique<IToolBarButton>(2, &frame, &frame);
        IToolBarButton second{3, &frame, &frame}, other{4, &frame, &frame};
    };
    // Each case names a change, the message to wait for, the window that hears it, and what is
    // then destroyed. In the second case the window itself goes, in the others the whole bar; in
    // the last the bar hears of its own move.
    static constexpr struct
    {
        void (*change)(Parts&);
        unsigned long message;
        IWindow* (*hears)(Parts&);
        void (*end)(Parts&);
    } cases[] = {
        {[](Parts& p) { p.bar->moveAsLast(p.first.get()); }, WM_WINDOWPOSCHANGED,
         [](Parts& p) -> IWindow* { return &p.second; }, [](Parts& p) { p.bar.reset(); }},
        {[](Parts& p) { p.bar->addAsLast(&p.other); }, WM_WINDOWPOSCHANGED,
         [](Parts& p) -> IWindow* { return p.first.get(); }, [](Parts& p) { p.first.reset(); }},
        {[](Parts& p) { p.first->setView(IToolBar::bitmapAndText); }, WM_SIZE,
         [](Parts& p) -> IWindow* { return p.first.get(); }, [](Parts& p) { p.bar.reset(); }},
        {[](Parts& p) { p.bar->setLocation(IToolBar::floating); }, WM_WINDOWPOSCHANGED,
         [](Parts& p) -> IWindow* { return p.bar.get(); }, [](Parts& p) { p.bar.reset(); }},
    };
    for (const auto& [change, message, hears, end] : cases) {
        Parts parts;
        parts.bar->addAsLast(parts.first.get()).addAsLast(&parts.second);
        CHECK(testRun());
        bool hasEnded = false;
        // The copy is needed because a structured binding cannot be captured by reference before
        // C++20.
        TestHandler ender(message, [&, end = end](IEvent&) {
            // The message may come several times, also after the window or the bar has gone, so
            // the end is carried out once.
            if (!std::exchange(hasEnded, true))
                end(parts);
            return false;
        });
        // Attached after the first layout, so that the message comes from the change and not from
        // setting up.
        ender.handleEventsFor(hears(parts));
        change(parts);
        // The flag shows that the message really came. Without this check, a change that sends
        // nothing would pass.
        CHECK(testRun() && hasEnded);
    }
}
