/*
 * Checks sliders and progress indicators: the tick scales, arm movement by program and by user,
 * notifications, and drawing by a handler. Handlers are attached to the parent window, which owns
 * the controls, while observers are added to the control itself and need notification enabled.
 * Ticks are numbered from 0, and the arm's place is kept both as a tick and as a pixel offset.
 * Handlers declared after the window are detached at the end, since they are destroyed before it.
 */
#include "check.h"
#include "ictlhdr.hpp"
#include "iexcept.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "iobservr.hpp"
#include "isldrdrw.hpp"
#include "islider.hpp"
#include "tests/window/testwindow.h"
#include <memory>
#include <string>

// Has to be declared after the window it listens to: the destructor still uses the window to
// remove itself.
class Listener : public IObserver
{
public:
    explicit Listener(IWindow& window) : window(window)
    {
        window.enableNotification().addObserver(*this);
    }
    ~Listener() override { window.removeObserver(*this); }
    IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
    {
        // Keeps the part of the id behind "::" together with the event's number, giving pieces
        // such as "armChange 12 ".
        heard += IString(event.id()).subString(IString(event.id()).indexOf("::") + 2) + " " +
                 IString(event.eventData().word()) + " ";
        return *this;
    }
    IString heard;

private:
    IWindow& window;
};

TEST("ticks have lengths, texts and places on either scale")
{
    TestWindow parent(nullptr, {0, 0, 400, 300});
    IProgressIndicator bar(5, &parent, &parent, {0, 0, 300, 80}, 10, 20, 3, 4);
    const auto ticks = [&] {
        return IString(bar.numberOfTicks(IProgressIndicator::scale1)) + "/" +
               IString(bar.tickSpacing(IProgressIndicator::scale1)) + " " +
               IString(bar.numberOfTicks(IProgressIndicator::scale2)) + "/" +
               IString(bar.tickSpacing(IProgressIndicator::scale2));
    };
    CHECK_EQUAL(ticks(), "10/20 3/4");
    bar.setTicks(IProgressIndicator::scale2, 7);
    CHECK_EQUAL(ticks(), "10/20 7/0");
    // Takes both counts first and then both spacings, whereas the constructor above takes count
    // and spacing scale by scale. The same four numbers therefore give 10/3 and 20/4.
    bar.setTicks(10, 20, 3, 4);
    CHECK_EQUAL(ticks(), "10/3 20/4");
    // The call with one number sets all ticks, the one with two only tick 2.
    bar.setTickLength(5).setTickLength(2, 9).setTickText(2, "two");
    CHECK(bar.tickLength(1) == 5 && bar.tickLength(2) == 9 && bar.tickText(2) == "two");
    CHECK(bar.tickText(1) == "" && bar.tickPosition(3).x() == bar.tickPosition(2).x() + 3);
    // Room for two characters and the terminating null, so "two" is cut to "tw".
    char two[3];
    CHECK_EQUAL(bar.getTickText(2, two, sizeof two), "tw");
    // Ten ticks run from 0 to 9, which makes 10 the first invalid one.
    CHECK_THROWS(IInvalidParameter, bar.tickLength(10));
    CHECK_THROWS(IInvalidParameter, bar.setTickText(10, "ten"));
    CHECK_THROWS(IInvalidParameter, bar.tickPosition(10));
    CHECK_THROWS(IInvalidParameter, bar.moveArmToTick(10));
    CHECK_THROWS(IInvalidParameter, IProgressIndicator(6, nullptr, nullptr, {}, 3));
    CHECK_THROWS(IInvalidParameter, IProgressIndicator(6, &parent, &parent, {}, 100001));
    CHECK_THROWS(IInvalidParameter, bar.setTicks(IProgressIndicator::scale1, 100001));

    Listener listener(bar);
    // Tick 4 at a spacing of 3 is pixel 12. The second move to the same tick is silent, so its
    // events appear just once.
    bar.moveArmToTick(4).moveArmToTick(4).moveArmToPixel(5);
    bar.setPrimaryScale(IProgressIndicator::scale2);
    CHECK_EQUAL(listener.heard,
                "armChange 12 armTickOffset 4 armChange 5 armPixelOffset 5 scale 1 ");

    // With five ticks left the arm can't stay at 9 and goes to the last one, 4.
    bar.moveArmToTick(9).setTicks(IProgressIndicator::scale2, 5);
    CHECK_EQUAL(bar.armTickOffset(), 4);
    // 0x10002 has 2 in its lower 16 bits, a valid tick, so it would slip through if the number
    // were shortened before the check.
    for (const unsigned long tick : {9, 0x10002})
        CHECK_THROWS(IInvalidParameter, bar.moveArmToTick(tick));
    const long shaft = bar.shaftSize().width();
    // The text is wider than the space beside the first tick, so the shaft has to give way.
    bar.setTickText(0, "the first tick"); // with room for its text
    CHECK(bar.shaftSize().width() < shaft);
}

TEST("an observer may delete the slider that the program moves")
{
    TestWindow parent(nullptr, {0, 0, 400, 300});
    struct : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent&) override
        {
            // Destroys the slider while its own moveArmToTick() is still running, which must not
            // touch the object afterwards. Nothing may be chained to that call either.
            slider.reset();
            return *this;
        }
        std::unique_ptr<ISlider> slider;
    } observer;
    observer.slider = std::make_unique<ISlider>(5, &parent, &parent, IRectangle(300, 80), 10);
    observer.slider->enableNotification().addObserver(observer);
    observer.slider->moveArmToTick(4);
    CHECK(!observer.slider);
}

TEST("the user moves the arm of a slider, but not that of a progress indicator")
{
    TestWindow parent(nullptr, {0, 0, 400, 300});
    struct : ISliderArmHandler
    {
        // Counts for both controls, as both have the same owner; that is how the click on the
        // progress indicator is shown to change nothing.
        Boolean positionChanged(IControlEvent&) override { return ++changes, true; }
        int changes = 0;
    } arms;
    arms.handleEventsFor(&parent);
    ISlider slider(5, &parent, &parent, {0, 0, 300, 40}, 11);
    IProgressIndicator bar(6, &parent, &parent, {0, 100, 300, 140}, 11);
    Listener listener(slider);
    slider.setFocus();
    testStroke("Right");
    testRun();
    CHECK(slider.armTickOffset() == 1 && arms.changes == 1);
    CHECK(listener.heard.includes("armChange "));
    // A point just inside the far end of the shaft, where a slider's arm would respond. The
    // shaft's place is relative to the control, so the 100 by which the control sits above the
    // window's lower edge is added for the click.
    const IPoint end = bar.shaftPosition() + bar.shaftSize() - IPair(5, 5);
    testClick(static_cast<int32_t>(end.x()), static_cast<int32_t>(end.y() + 100), 1);
    testRun();
    CHECK(bar.armTickOffset() == 0 && arms.changes == 1);

    CHECK(slider.buttonsPosition() == ISlider::left && !slider.isVertical());
    CHECK(slider.setArmSize({10, 24}).armSize() == ISize(10, 24));
    // The returned number identifies the detent and isn't its position; after removal it is no
    // longer accepted.
    const unsigned long detent = slider.addDetent(33);
    CHECK_EQUAL(slider.detentPosition(detent), 33);
    slider.removeDetent(detent);
    CHECK_THROWS(IInvalidParameter, slider.detentPosition(detent));
    arms.stopHandlingEventsFor(&parent);
}

TEST("a program draws the parts of a slider that it wants to")
{
    TestWindow parent(nullptr, {0, 0, 400, 300});
    struct : ISliderDrawHandler
    {
        Boolean drawArm(IDrawItemEvent& event) override
        {
            IGraphicContext context(event.itemPresSpaceHandle());
            const IColor color(200, 0, 100);
            // Pen and fill get the same color so that no border of another color remains.
            // Returning true reports the arm as drawn.
            context.setFillColor(color).setPenColor(color).draw(IGRectangle(event.itemRect()));
            place = event.itemRect();
            return true;
        }
        IRectangle place;
    } painter;
    painter.handleEventsFor(&parent);
    // Without handleDrawItem in the style the slider would draw itself and not ask the handler.
    ISlider slider(5, &parent, &parent, {0, 0, 300, 40}, 11, 0,
                   ISlider::defaultStyle() | IProgressIndicator::handleDrawItem);
    testRun();
    // The slider sits at the window's origin, so the item's coordinates serve for the window too.
    // The expected value is the color in hex: 200 is C8, 0 is 00 and 100 is 64.
    const IPoint middle = painter.place.center();
    CHECK_EQUAL(testPixel(static_cast<int32_t>(middle.x()), static_cast<int32_t>(middle.y())),
                0xC80064);
    painter.stopHandlingEventsFor(&parent);
}
