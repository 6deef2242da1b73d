/*
 * Checks how canvases order, measure, place and paint their children, how commands and default
 * buttons find their way through nested ones, and that a canvas or a child may be deleted in the
 * middle of such work. The tests put canvases and controls into a TestFrame; those that depend on
 * a pending layout or on painting call testRun() before they look at sizes, counters or pixels.
 * Deletions are set off by handlers, or by a child that acts once when it is asked for its size or
 * gets one. Templates repeat the same course for several canvas classes.
 */
#include "check.h"
#include "icheckbx.hpp"
#include "icmdhdr.hpp"
#include "icolor.hpp"
#include "icvhdr.hpp"
#include "ifont.hpp"
#include "igraphbt.hpp"
#include "imcelcv.hpp"
#include "ipainhdr.hpp"
#include "ipushbut.hpp"
#include "isetcv.hpp"
#include "isplitcv.hpp"
#include "istattxt.hpp"
#include "ivport.hpp"
#include "platform/graphics/spaces.h"
#include "tests/frame/testframe.h"
#include <algorithm>
#include <deque>
#include <malloc.h>
#include <memory>
#include <vector>

static const IStyleBits tabStop = IWindow::visible | IControl::tabStop;

// The ids of the children, topmost first: "123".
static std::string orderOf(IWindow& window)
{
    // Nothing separates the ids, so they should have one digit each.
    std::string order;
    IWindow::ChildCursor cursor(window);
    for (bool more = cursor.setToFirst(); more; more = cursor.setToNext())
        order += std::to_string(IWindow::windowWithHandle(window.childAt(cursor))->id());
    return order;
}

// Only the first layout sorts. Before it, and for a child that comes later, the default ordering
// decides who is on top.
TEST("the first layout puts children in the order of their creation")
{
    const IWindow::SiblingOrder usual = IWindow::defaultOrdering();
    for (IWindow::SiblingOrder order : {IWindow::onTopOfSiblings, IWindow::behindSiblings}) {
        check::Case label(order);
        IWindow::setDefaultOrdering(order);
        TestFrame frame;
        ICanvas canvas(1, &frame, &frame);
        IStaticText a(1, &canvas, &canvas), b(2, &canvas, &canvas), c(3, &canvas, &canvas);
        CHECK_EQUAL(orderOf(canvas), order == IWindow::onTopOfSiblings ? "321" : "123");
        // Called for its effect: asking for the size lays the canvas out.
        canvas.minimumSize();
        CHECK_EQUAL(orderOf(canvas), "123");
        IStaticText late(4, &canvas, &canvas);
        canvas.minimumSize();
        // The fourth child stays where its creation put it, on top or at the bottom, and the
        // others keep their order.
        CHECK_EQUAL(orderOf(canvas), order == IWindow::onTopOfSiblings ? "4123" : "1234");
    }
    // The ordering is a static setting, so it would carry over to other tests.
    IWindow::setDefaultOrdering(usual);
}

TEST("a canvas needs room for its children and stops the tab key when one of them does")
{
    TestFrame frame;
    ICanvas canvas(1, &frame, &frame);
    CHECK(canvas.minimumSize() == ISize() && !canvas.isTabStop());
    // Held by a pointer, so that it can go before the canvas does.
    auto button =
        std::make_unique<IPushButton>(5, &canvas, &canvas, IRectangle(10, 20, 60, 50), tabStop);
    IStaticText text(6, &canvas, &canvas, {30, 5, 90, 15});
    // The size reaches from the origin to the farthest edges: 90 is the right edge of the text, 50
    // the top of the button. The tab stop comes from the button alone.
    CHECK(canvas.minimumSize() == ISize(90, 50) && canvas.isTabStop());
    button.reset();
    CHECK(canvas.minimumSize() == ISize(90, 15) && !canvas.isTabStop());
}

TEST("controls that come into a canvas that shows are laid out once, together")
{
    // Counts how often a layout asks for its size, which tells how many layouts there were.
    struct Box : ICheckBox
    {
        using ICheckBox::ICheckBox;
        ISize calcMinimumSize() const override
        {
            ++questions;
            return ICheckBox::calcMinimumSize();
        }
        mutable int questions = 0;
    };
    TestFrame frame;
    ISetCanvas canvas(1, &frame, &frame);
    frame.setClient(&canvas);
    frame.show();
    CHECK(testRun());
    // A deque builds the boxes in place and never moves them when it grows, which suits windows.
    std::deque<Box> boxes;
    for (unsigned long id = 1; id <= 10; ++id)
        boxes.emplace_back(id, &canvas, &canvas).select().setText("Box");
    // Creating, selecting and naming ten boxes has only noted that a layout is due; testRun() then
    // does one for all of them.
    CHECK_EQUAL(boxes.front().questions, 0);
    CHECK(testRun());
    CHECK_EQUAL(boxes.front().questions, 1);
    // The boxes stand side by side, not on top of each other.
    CHECK(boxes.back().position().x() > boxes.front().rect().right());

    // A button with a picture is a window with another one, which tells of itself.
    const IGraphicPushButton button(11, &canvas, &canvas,
                                    ISystemPointerHandle(ISystemPointerHandle::arrow));
    CHECK(testRun());
    CHECK(button.size() == button.minimumSize() && button.size().width() > 20);
}

TEST("a control that comes into an inner canvas is painted when all around it have made room")
{
    struct : IPaintHandler
    {
        Boolean paintWindow(IPaintEvent& event) override
        {
            ++times;
            // Whenever one of the watched canvases is painted, it must already have the size it
            // needs.
            CHECK(event.window()->size() == event.window()->minimumSize());
            // Not handled, so the usual painting goes on.
            return false;
        }
        int times = 0;
    } painted;
    TestFrame frame;
    ISetCanvas outer(1, &frame, &frame), middle(2, &outer, &outer), inner(3, &middle, &middle);
    const IStaticText first(4, &inner, &inner), last(5, &outer, &outer);
    frame.setClient(&outer).show();
    CHECK(testRun());
    // Attached after the first run, so that only what the added text causes is counted.
    painted.handleEventsFor(&inner);
    painted.handleEventsFor(&middle);
    IStaticText added(6, &inner, &inner);
    added.setText("More than there was");
    CHECK(testRun());
    // At least one painting for each of the two canvases; with none, the check in the handler
    // would prove nothing.
    CHECK(painted.times >= 2);
    painted.stopHandlingEventsFor(&middle);
    painted.stopHandlingEventsFor(&inner);

    // Who wants to give the frame its new size doesn't wait for that.
    const ISize before = outer.minimumSize();
    IStaticText wider(7, &inner, &inner);
    wider.setText("Much more than there was before");
    // There is no testRun() in between: the answer itself has to take in a text two canvases
    // further in.
    CHECK(outer.minimumSize().width() > before.width());
}

TEST("a default button among the children becomes the frame's, unless it has one")
{
    TestFrame frame;
    ICanvas canvas(1, &frame, &frame), second(2, &frame, &frame);
    CHECK(!canvas.defaultPushButton());
    const IStyleBits isDefault = tabStop | IPushButton::defaultButton;
    IPushButton plain(3, &canvas, &canvas, {}, tabStop), one(4, &canvas, &canvas, {}, isDefault),
        other(5, &second, &second, {}, isDefault);
    // The order matters: the first canvas is laid out before the second, so its button becomes the
    // frame's.
    canvas.minimumSize();
    second.minimumSize();
    CHECK(canvas.frameDefaultButton() == one.handle());
    // The second canvas has a default button too, but the frame's goes first.
    CHECK(second.defaultPushButton() == one.handle());
    one.disableDefault();
    // Now that the frame has none, each canvas answers for its own children: the second finds its
    // button, and the first has only plain ones left.
    CHECK(second.defaultPushButton() == other.handle() && !canvas.defaultPushButton());
    ICanvas outer(6, &frame, &frame);
    // The button is now two levels down, and the outer canvas must find it through the inner one.
    second.setParent(&outer);
    CHECK(outer.defaultPushButton() == other.handle());
}

namespace {
// Notes each command as a letter and its id: "f5" was forwarded by another window, "d5" came
// directly. It counts as handled, so it goes no further.
class Commands : public ICommandHandler
{
public:
    std::string heard;

protected:
    Boolean command(ICommandEvent& event) override
    {
        heard += (event.isForwarded() ? "f" : "d") + std::to_string(event.commandId());
        return true;
    }
};
}

TEST("the commands of the children reach the frame through all canvases")
{
    TestFrame frame;
    Commands ofFrame;
    ofFrame.handleEventsFor(&frame);
    ISetCanvas client(1, &frame, &frame), inner(2, &client, &client);
    IPushButton button(5, &inner, &inner);
    frame.setClient(&client);
    frame.show();
    CHECK(testRun());
    click(middleOf(button.handle()));
    CHECK_EQUAL(ofFrame.heard, "f5");
    ofFrame.stopHandlingEventsFor(&frame);
    click(middleOf(button.handle())); // comes back from the frame, once
    Commands ofCanvas;
    ofCanvas.handleEventsFor(&inner);
    click(middleOf(button.handle()));
    // The frame heard the first click only, and the second found no handler. The third came to the
    // inner canvas straight from its child, so it isn't a forwarded one.
    CHECK_EQUAL(ofFrame.heard + ofCanvas.heard, "f5d5");
}

TEST("a canvas gives way when one of its children goes, also in the child's own handler")
{
    TestFrame frame;
    auto client = std::make_unique<ISetCanvas>(1, &frame, &frame);
    auto button = std::make_unique<IPushButton>(5, client.get(), client.get());
    IPushButton second(6, client.get(), client.get());
    button->setText("A long text");
    frame.setClient(client.get());
    frame.show();
    CHECK(testRun());
    // Where the second button stands while the first still takes room on its left.
    const long before = second.position().x();
    struct Deleting : ICommandHandler
    {
        // Refers to the test's own pointer, so the test can see afterwards that the button is
        // gone.
        explicit Deleting(std::unique_ptr<IPushButton>& button) : button(button) {}
        // The button is deleted while its own click is still being handled.
        Boolean command(ICommandEvent&) override { return button.reset(), true; }
        std::unique_ptr<IPushButton>& button;
    } deleting(button);
    deleting.handleEventsFor(client.get());
    click(middleOf(button->handle()));
    CHECK(!button);
    client->refresh();
    CHECK(testRun());
    // It has moved left into the room that became free.
    CHECK(second.position().x() < before);
}

namespace {
// Does something once, when its canvas asks for its size or when it gets one.
class Moody : public IStaticText
{
public:
    using Action = std::function<void(Moody*)>;
    // The flag picks the moment: false acts when the canvas asks for the size, true when the
    // control is told that it has a new one.
    Moody(ICanvas& canvas, bool waitsForSize, Action action)
        : IStaticText(2, &canvas, &canvas), waitsForSize(waitsForSize), action(std::move(action))
    {}

protected:
    ISize calcMinimumSize() const override
    {
        if (!waitsForSize)
            act();
        // Made of constants, so the answer needs nothing of an object that act() may have deleted.
        return {20, 30};
    }
    IWindow& notifyObservers(const INotificationEvent& event) override
    {
        if (waitsForSize && event.id() == sizeId)
            act();
        return *this;
    }

private:
    void act() const
    {
        // The action is moved to a local variable before it is called. So a nested question finds
        // it empty, and the function outlives the object that it may delete.
        if (const Action once = std::exchange(action, {}))
            once(const_cast<Moody*>(this));
    }
    const bool waitsForSize;
    // Mutable, since it is emptied from calcMinimumSize(), which is const.
    mutable Action action;
};
}

// Goes through both moments, and for each deletes the child alone or the canvas too. For a split
// canvas both rounds of the outer loop wait for the size.
template <class Canvas>
static void endDuringLayout()
{
    // A split canvas gives its children what it has.
    for (const bool waitsForSize : {std::is_same_v<Canvas, ISplitCanvas>, true})
        for (const bool endsCanvas : {false, true}) {
            // Numbers the cases: 2 is a child that goes alone when it gets its size, 3 the same
            // with the canvas.
            check::Case label(2 * waitsForSize + endsCanvas);
            TestFrame frame;
            ISetCanvas client(1, &frame, &frame);
            client.setPackType(ISetCanvas::expanded);
            auto canvas = std::make_unique<Canvas>(1, &client, &client);
            // A plain pointer, because the child deletes itself in its action.
            IWindow* const moody = new Moody(*canvas, waitsForSize, [&](Moody* self) {
                // The canvas goes first here, so the child is destroyed when its parent is already
                // gone.
                if (endsCanvas)
                    canvas.reset();
                delete self;
            });
            // Needed for the children that wait: they learn of their size by their own
            // notification.
            moody->enableNotification();
            canvas->setMinimumSize({100, 100});
            // This canvas places only children that have been given a cell.
            if constexpr (std::is_same_v<Canvas, IMultiCellCanvas>)
                canvas->addToCell(moody, 1, 1);
            frame.setClient(&client);
            frame.show();
            CHECK(testRun());
            // Only the address is looked up; the object behind it is gone.
            CHECK(!IWindow::isWindowObject(moody));
            CHECK(endsCanvas == !canvas);
        }
}

TEST("a canvas or its child may go while the canvas lays it out")
{
    endDuringLayout<ISetCanvas>();
    endDuringLayout<ISplitCanvas>();
    endDuringLayout<IMultiCellCanvas>();
    endDuringLayout<IViewPort>();
}

// Here the canvas goes alone. The child is a local variable, so it must not delete itself, and it
// outlives its parent.
template <class Canvas>
static void endIn(void (*layOut)(Canvas&))
{
    mallopt(M_PERTURB, 0xA5); // what is gone can't be used by chance
    TestFrame frame;
    auto canvas = std::make_unique<Canvas>(1, &frame, &frame);
    Moody child(*canvas, false, [&](Moody*) { canvas.reset(); });
    frame.show();
    // The canvas must still be there: its child acts only once, and that has to happen in
    // layOut().
    CHECK(testRun() && canvas);
    // The canvas is deleted inside this call, in the middle of its own method.
    layOut(*canvas);
    CHECK(testRun() && !canvas);
}

TEST("a canvas may go when it is laid out for a setting or a question")
{
    endIn<ISetCanvas>([](auto& canvas) { canvas.setDeckOrientation(ISetCanvas::vertical); });
    endIn<IViewPort>([](auto& port) { port.scrollVerticalTo(4); });
}

TEST("a canvas may go when it is asked for its text or for the default button")
{
    // Waits for one message and deletes the button and the canvas in answer to it.
    struct Ending : IHandler
    {
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            if (event.eventId() != question)
                return false;
            // The child goes before its parent.
            button.reset();
            canvas.reset();
            return true;
        }
        unsigned long question;
        std::unique_ptr<ISetCanvas> canvas;
        std::unique_ptr<IPushButton> button;
    };
    using Action = void (*)(ISetCanvas & canvas);
    static constexpr Action layOut = [](ISetCanvas& canvas) { canvas.setPad({9, 9}); };
    static constexpr Action press = [](ISetCanvas&) { testStroke("Return"); };
    static constexpr Action find = [](ISetCanvas& canvas) { canvas.defaultPushButton(); };
    static constexpr Action paint = [](ISetCanvas& canvas) { canvas.refresh(); };
    // Pairs a message with an action that leads to it. Some messages appear more than once, since
    // different paths put the same question.
    static constexpr struct
    {
        unsigned long question;
        Action action;
    } cases[] = {{WM_QUERYWINDOWPARAMS, layOut}, {WM_QUERYDLGCODE, press},
                 {WM_QUERYFOCUSCHAIN, press},    {WM_QUERYFOCUSCHAIN, find},
                 {WM_QUERYDLGCODE, find},        {WM_QUERYFOCUSCHAIN, paint}};
    for (const auto& [question, action] : cases) {
        check::Case label(static_cast<long>(question));
        TestFrame frame;
        Ending ending;
        ending.canvas = std::make_unique<ISetCanvas>(FID_CLIENT, &frame, &frame);
        ending.button = std::make_unique<IPushButton>(2, ending.canvas.get(), ending.canvas.get());
        // Gives the canvas a text of its own, which the first case has it asked for.
        ending.canvas->setText("Group");
        frame.setClient(ending.canvas.get());
        frame.show();
        // The key in two of the cases goes to the window with the focus.
        ending.button->setFocus();
        CHECK(testRun());
        // Set only now, and the handler attached after it, so that the questions during the setup
        // delete nothing.
        ending.question = question;
        // The handler belongs on the window that is asked: the button for its dialog code, the
        // canvas for the rest.
        ending.handleEventsFor(question == WM_QUERYDLGCODE
                                   ? static_cast<IWindow*>(ending.button.get())
                                   : ending.canvas.get());
        action(*ending.canvas);
        // A refresh may be painted only here, so the canvas is checked after it.
        CHECK(testRun());
        CHECK(!ending.canvas);
    }
}

TEST("a canvas without a layout of its own may go when a child is asked for its kind")
{
    TestFrame frame;
    auto canvas = std::make_unique<ICanvas>(1, &frame, &frame);
    IPushButton button(2, canvas.get(), canvas.get());
    frame.show();
    CHECK(testRun());
    // Returns false, so the question still goes on to the button, whose canvas has just gone.
    TestHandler ending(WM_QUERYDLGCODE, [&](IEvent&) {
        canvas.reset();
        return false;
    });
    ending.handleEventsFor(&button);
    // Asks for a layout by hand, now that the handler is in place.
    canvas->setLayoutChanged(IWindow::layoutNeeded | IWindow::layoutWhenVisible);
    CHECK(testRun() && !canvas);
}

TEST("a canvas paints itself anew, behind texts that leave gaps too")
{
    TestFrame frame;
    ICanvas canvas(1, &frame, &frame);
    IStaticText text(2, &canvas, &canvas, {10, 10, 50, 40});
    frame.setClient(&canvas);
    frame.show();
    CHECK(testRun());
    // Pixels are read from the screen, so a point of the canvas is first mapped to the desktop.
    auto colorAt = [&](const IPoint& point) {
        const IPoint seen = IWindow::mapPoint(point, canvas.handle(), WINDOW_DESKTOP);
        return testPixel(seen.x(), seen.y());
    };
    text.setFillColor(IColor::cyan);
    // Two colors in turn, so that the second has to replace one that was really painted.
    for (const IColor& color : {IColor(IColor::yellow), IColor(10, 20, 30)}) {
        canvas.setColor(ICanvas::background, color);
        CHECK(testRun());
        CHECK_EQUAL(colorAt({5, 5}), color.asRGBLong());
        // This point lies in the text, which covers 10 to 50 by 10 to 40 and keeps its own color.
        CHECK_EQUAL(colorAt({20, 20}), IColor(IColor::cyan).asRGBLong());
    }
    text.hide();
    CHECK(testRun());
    // With the text hidden, the same point shows the last color of the canvas.
    CHECK_EQUAL(colorAt({20, 20}), IColor(10, 20, 30).asRGBLong());
}

TEST("a canvas that the program paints places its children first")
{
    struct : IPaintHandler
    {
        Boolean paintWindow(IPaintEvent& event) override
        {
            event.clearBackground(IColor::yellow);
            // Handled, so the canvas doesn't paint itself; its children must be placed all the
            // same.
            return true;
        }
    } background;
    TestFrame frame;
    ISetCanvas canvas(1, &frame, &frame);
    IPushButton button(2, &canvas, &canvas);
    button.setText("OK");
    background.handleEventsFor(&canvas);
    frame.setClient(&canvas).show();
    CHECK(testRun());
    frame.hide();
    // Changed while nothing shows, so the layout is still due when the painting comes.
    button.setText("Much more than there was");
    frame.show();
    CHECK(testRun());
    CHECK(button.size() == button.minimumSize());
    background.stopHandlingEventsFor(&canvas);
}

TEST("a text without a background leaves nothing behind when it, its font or the colour changes")
{
    setSmoothing(false);
    // The text stands once on a canvas and once directly on the frame, as either has to clear what
    // is behind it.
    for (bool isOnCanvas : {true, false}) {
        TestFrame frame;
        ICanvas canvas(1, &frame, &frame);
        IWindow* const parent = isOnCanvas ? static_cast<IWindow*>(&canvas) : &frame;
        IStaticText text(2, parent, parent, {10, 10, 190, 60});
        text.disableFillBackground();
        text.setForegroundColor(IColor::black);
        if (isOnCanvas)
            frame.setClient(&canvas);
        frame.show();
        // Lets the painting happen, then reads the 180 by 50 pixels of the text row by row: number
        // 181 is column 1 of row 1.
        const auto seen = [&] {
            CHECK(testRun());
            const IPoint corner = IWindow::mapPoint({10, 10}, parent->handle(), WINDOW_DESKTOP);
            std::vector<int32_t> pels;
            for (int i = 0; i < 180 * 50; ++i)
                pels.push_back(testPixel(corner.x() + i % 180, corner.y() + i / 180));
            return pels;
        };
        text.setText("12");
        const auto expected = seen();
        text.setText("98765 files left");
        // Each change must be seen on the way, or the picture at the end would match without
        // proving anything.
        CHECK(seen() != expected);
        text.setText("12").setAlignment(IStaticText::bottomRight);
        CHECK(seen() != expected);
        text.setAlignment(IStaticText::topLeft).setFont(IFont("Helv", 24));
        CHECK(seen() != expected);
        text.resetFont();
        // Text, alignment and font are as at the start, so a single pixel left over from the
        // changes would show here.
        CHECK(seen() == expected);

        text.setText("");
        parent->setBackgroundColor(IColor::yellow);
        // Without a text, all 9000 pixels must have the new color of the parent.
        CHECK_EQUAL(std::ranges::count(seen(), IColor(IColor::yellow).asRGBLong()), 180 * 50);
    }
}

TEST("the handler of canvases takes canvases only")
{
    TestFrame frame;
    // Seen as an IHandler it accepts any window, so a frame can only be refused when the program
    // runs.
    IHandler& handler = ICanvasHandler::instance();
    CHECK_THROWS(IInvalidRequest, handler.handleEventsFor(&frame));
    CHECK_THROWS(IInvalidRequest, handler.stopHandlingEventsFor(&frame));
    // The cast picks the function that takes a canvas, and null is refused there as a bad
    // parameter.
    CHECK_THROWS(IInvalidParameter,
                 ICanvasHandler::instance().handleEventsFor(static_cast<ICanvas*>(nullptr)));
    CHECK_THROWS(IInvalidParameter, ICanvas(1, nullptr, &frame));
}
