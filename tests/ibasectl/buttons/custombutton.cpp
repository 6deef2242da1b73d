/*
 * Checks custom buttons: how they latch alone and in groups, how keys and observers act on them,
 * and how they are painted. Most tests add buttons to a ButtonFrame, click by pointer, key or
 * program and then compare latch states or screen pixels. As painting waits for events, testRun
 * comes between a change and a look at the screen. Further tests put in drawing handlers of their
 * own.
 */
#include "check.h"
#include "ianimbut.hpp"
#include "icmdhdr.hpp"
#include "icustbut.hpp"
#include "icustdrw.hpp"
#include "ifont.hpp"
#include "igshapes.hpp"
#include "islider.hpp"
#include "tests/frame/testframe.h"
#include <deque>
#include <memory>
#include <vector>

namespace {
// Shows an empty frame to which each test adds the buttons it needs, in one row from left to
// right.
struct ButtonFrame : TestFrame
{
    ButtonFrame()
    {
        show();
        CHECK(testRun());
    }
    // Ids count from 10 and each button is 50 wide with a gap of 10, so the third has id 12 and
    // starts at 130. The reference stays valid when more buttons are added.
    ICustomButton& add(const ICustomButton::Style& style)
    {
        const long left = 10 + 60 * buttons.size();
        return buttons.emplace_back(10 + buttons.size(), this, this,
                                    IRectangle(left, 20, left + 50, 50), IWindow::visible | style);
    }
    // "010": the second button is latched.
    std::string latched() const
    {
        std::string states;
        for (const ICustomButton& button : buttons)
            states += button.isLatched() ? '1' : '0';
        return states;
    }
    // A deque builds its elements in place and doesn't move them when it grows, which windows
    // known by their address need.
    std::deque<ICustomButton> buttons;
};
}

// The point counts from the window's own corner, so it has to be mapped to the desktop before
// testPixel can use it.
static long colorAt(const IWindow& window, const IPoint& point)
{
    const IPoint seen = IWindow::mapPoint(point, window.handle(), WINDOW_DESKTOP);
    return testPixel(seen.x(), seen.y());
}

TEST("a latchable button stays down until the next click")
{
    ButtonFrame frame;
    ICustomButton& button = frame.add(ICustomButton::latchable);
    Listener listener(button);
    const PelPoint middle = middleOf(button.handle());
    click(middle);
    CHECK(button.isLatched() && listener.hasHeard("ICustomButton::latch"));
    click(middle);
    CHECK(!button.isLatched());

    testPointerTo(middle.x, middle.y);
    testButton(1, true);
    // The button is 30 high, so 60 above its middle is outside and letting go there doesn't latch.
    testPointerTo(middle.x, middle.y + 60);
    testButton(1, false);
    CHECK(testRun() && !button.isLatched());

    testPointerTo(middle.x, middle.y); // and dragged away
    testButton(1, true);
    CHECK(testRun());
    // Goes straight to the button with a position far from it, while the simulated mouse button is
    // still down. The call to testButton below only lets go of that.
    button.handle().sendEvent(WM_BUTTON1UP, {0x8000, 0x8000});
    CHECK(!button.isLatched());
    testButton(1, false);

    button.click();
    // Switching latching off also releases a button that is down, and setLatchedState then has no
    // effect.
    CHECK(button.isLatched() && !button.disableLatching().isLatched());
    CHECK(!button.setLatchedState(true).isLatched());
}

TEST("an observer may delete the button that latches")
{
    // The observer owns the button, so it can delete the sender while the latch notification is
    // still on its way.
    struct : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
        {
            if (event.id() == ICustomButton::latchId)
                button.reset();
            return *this;
        }
        std::unique_ptr<ICustomButton> button;
    } observer;
    ButtonFrame frame;
    const auto watch = [&](std::unique_ptr<ICustomButton> button) {
        // Registering comes before the move, which leaves the parameter empty; the click below
        // goes through the observer's pointer.
        observer.handleNotificationsFor(button->enableNotification());
        observer.button = std::move(button);
        click(middleOf(observer.button->handle()));
        CHECK(!observer.button);
    };
    constexpr IRectangle place(10, 20, 60, 50);
    watch(std::make_unique<ICustomButton>(5, &frame, &frame, place,
                                          IWindow::visible | ICustomButton::autoLatch));
    // This button has to start its animation on latching too, so there is more work that could
    // touch it after the notification.
    watch(std::make_unique<IAnimatedButton>(6, &frame, &frame, place,
                                            IWindow::visible | ICustomButton::latchable |
                                                IAnimatedButton::animateWhenLatched));
}

TEST("one of a group of auto-latch buttons is down")
{
    ButtonFrame frame;
    for (int count = 0; count < 4; ++count)
        frame.add(ICustomButton::autoLatch);
    // A group runs from one marked button to the next, so 0, 1 and 2 belong together and 3 is
    // alone.
    frame.buttons[0].enableGroup();
    frame.buttons[3].enableGroup();
    frame.buttons[3].click();
    CHECK_EQUAL(frame.latched(), "0001");
    click(middleOf(frame.buttons[0].handle()));
    // The second click must leave the auto-latch button down, unlike a latchable one.
    click(middleOf(frame.buttons[0].handle()));
    CHECK_EQUAL(frame.latched(), "1001");
    frame.buttons[2].click();
    // Button 2 releases button 0 of its own group and leaves 3 as it is.
    CHECK_EQUAL(frame.latched(), "0011");
    CHECK(!frame.buttons[2].unlatch().isLatched());
}

TEST("keys click a custom button, also Enter")
{
    class Counter : public ICommandHandler
    {
    public:
        int count = 0;

    protected:
        // The count is at least 1 here, so the result is also the true that marks the command as
        // handled.
        Boolean command(ICommandEvent&) override { return ++count; }
    } commands;
    ButtonFrame frame;
    commands.handleEventsFor(&frame);
    ICustomButton& button = frame.add(ICustomButton::latchable);
    button.setFocus();
    // The first three keys click and "a" doesn't. Three clicks latch, release and latch again,
    // which leaves the button down.
    for (const char* key : {"space", "Return", "KP_Enter", "a"})
        testStroke(key);
    CHECK(testRun());
    CHECK_EQUAL(commands.count, 3);
    CHECK(button.isLatched());
}

TEST("a latched button has a colour of its own")
{
    ButtonFrame frame;
    ICustomButton& button = frame.add(ICustomButton::latchable);
    button.setBackgroundColor(IColor::yellow);
    CHECK(testRun());
    const IPoint inside(25, 15);
    CHECK_EQUAL(colorAt(button, inside), IColor(IColor::yellow).asRGBLong());
    // With false the colour is used without a halftone, so the pixel can be compared exactly. The
    // reset below brings back the halftone and the button's ordinary background.
    button.setLatchedBackgroundColor(IColor::cyan, false).setLatchedState(true);
    CHECK(testRun());
    CHECK_EQUAL(colorAt(button, inside), IColor(IColor::cyan).asRGBLong());
    CHECK(button.resetLatchedBackgroundColor().isLatchedHalftone());
    CHECK(button.latchedBackgroundColor() == IColor(IColor::yellow));
    frame.hide();
}

TEST("the outline tells which button has the focus, and a bar which one is down")
{
    ButtonFrame frame;
    ICustomButton& button = frame.add(ICustomButton::latchable);
    CHECK(testRun());
    // This point lies on the outline, halfway up the left edge.
    CHECK_EQUAL(colorAt(button, {0, 15}), IGUIColor(IColor::buttonDarkEdge).asRGBLong());
    button.setFocus();
    CHECK(testRun());
    const long accent = IGUIColor(IColor::defaultButtonFrame).asRGBLong();
    CHECK_EQUAL(colorAt(button, {0, 15}), accent);
    // The bar of a latched button runs through this point, so the focus alone must not colour it.
    CHECK(colorAt(button, {25, 2}) != accent);
    CHECK(colorAt(button, {1, 15}) != frame.backgroundColor().asRGBLong()); // no default button
    // On a button of the accent's own colour the outline would vanish, so the pixel beside it has
    // to differ.
    button.setBackgroundColor(IColor(accent >> 16, accent >> 8, accent));   // as in a palette
    CHECK(testRun() && colorAt(button, {1, 15}) != accent);
    button.resetBackgroundColor();
    button.latch();
    CHECK(testRun());
    CHECK_EQUAL(colorAt(button, {25, 2}), accent);
    button.setLatchedBackgroundColor(IColor(accent >> 16, accent >> 8, accent), false);
    CHECK(testRun());
    // The four points lie one pixel inside the left, right, lower and upper edges of a button of
    // 50 by 30.
    for (const IPoint& ring : {IPoint(1, 15), IPoint(48, 15), IPoint(25, 1), IPoint(25, 28)})
        CHECK(colorAt(button, ring) != accent);
}

TEST("light letters don't lie in a white veil while the button is down")
{
    ButtonFrame frame;
    ICustomButton& button = frame.add(ICustomButton::latchable);
    button.setBackgroundColor(IColor::black).setForegroundColor(IColor::white);
    button.latch();
    CHECK(testRun());
    // Takes the lowest colour byte of the face. Above 0 it shows that latching lightens the black,
    // and below 0x50 that the white letters still stand out.
    const long face = colorAt(button, {25, 15}) & 0xFF;
    CHECK(face > 0 && face < 0x50);
}

TEST("each line of the text makes the button higher")
{
    ButtonFrame frame;
    ICustomButton& button = frame.add({});
    button.setText("ab");
    const ISize one = button.minimumSize();
    // Equal widths show that the blanks around "ab" are left out, and that "\r\n" makes one line
    // break and not two.
    button.setText(" ab \r\ncd");
    const ISize two = button.minimumSize();
    CHECK_EQUAL(two.width(), one.width());
    CHECK_EQUAL(two.height() - one.height(), button.font().maxCharHeight() - 1);
    CHECK_THROWS(IInvalidParameter, ICustomButton(1, nullptr, &frame));
}

TEST("a handler of the program's own draws on what the others leave")
{
    class OwnDrawing : public ICustomButtonDrawHandler
    {
    public:
        IRectangle inside;

    protected:
        // Only the text step is replaced, so the rectangle recorded is what the other drawing
        // steps have left free.
        void drawText(ICustomButtonDrawEvent& event) override { inside = event.itemRect(); }
    } drawing;
    ButtonFrame frame;
    ICustomButton& button = frame.add({});
    drawing.handleEventsFor(&button);
    button.refresh();
    CHECK(testRun());
    CHECK(drawing.inside == IRectangle(2, 3, 47, 28));
    // There is no testRun before the next check, so highlight has to draw at once for the new
    // rectangle to be seen.
    button.highlight();
    CHECK(drawing.inside == IRectangle(2, 1, 49, 28));
    drawing.stopHandlingEventsFor(&button);
}

TEST("a picture that a program draws on a button has the same soft edges after a click")
{
    // The picture is painted whole in the text step: a white ground first, then a black disc of
    // radius 10. Without the white, each new drawing would blend the soft edge with the one before
    // and darken it.
    struct Disc : ICustomButtonDrawHandler
    {
        void drawBackground(ICustomButtonDrawEvent&) override {}
        void drawText(ICustomButtonDrawEvent& event) override
        {
            IGraphicContext& context = event.graphicContext();
            context.setPenColor(IColor::white).setFillColor(IColor::white);
            context.draw(IGRectangle(event.itemRect()));
            context.setFillColor(IColor::black).draw(IGEllipse({25, 15}, 10));
        }
    } disc;
    ButtonFrame frame;
    ICustomButton& button = frame.add({});
    disc.handleEventsFor(&button);
    button.refresh();
    CHECK(testRun());
    const auto picture = [&] {
        std::vector<long> pels;
        // The square holds the whole disc, which reaches from 15 to 35 across and from 5 to 25
        // upwards.
        for (long y = 5; y < 26; ++y)
            for (long x = 14; x < 37; ++x)
                pels.push_back(colorAt(button, {x, y}));
        return pels;
    };
    const std::vector<long> before = picture();
    const PelPoint middle = middleOf(button.handle());
    testPointerTo(middle.x, middle.y);
    // Each state gets its own testRun, so the button is drawn pressed and then released before the
    // pictures are compared.
    for (const bool isDown : {true, false}) {
        testButton(1, isDown);
        CHECK(testRun());
    }
    CHECK(picture() == before);
    disc.stopHandlingEventsFor(&button);
}

TEST("a slider with the same id is not taken for the button")
{
    TestFrame frame;
    ICustomButton button(5, &frame, &frame, {10, 10, 100, 50});
    // Both windows have id 5 and the same parent, so the focus can reach the right one only if the
    // id isn't all that tells them apart.
    ISlider slider(5, &frame, &frame, {10, 100, 200, 140}, 10, 5);
    slider.moveArmToTick(3);
    frame.show();
    for (IWindow* window : {static_cast<IWindow*>(&slider), static_cast<IWindow*>(&button)}) {
        window->setFocus();
        CHECK(testRun() && window->hasFocus());
    }
}
