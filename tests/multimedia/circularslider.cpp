/*
 * Checks a dial in a test window: its style bits, its settings and their limits, its button
 * pictures and its reports. Keys and clicks are simulated, and testRun lets the dial react before
 * results are read. An observer gathers the reports as text, while a handler on the parent counts
 * changes of position.
 */
#include "check.h"
#include "icslider.hpp"
#include "ictlhdr.hpp"
#include "iexcept.hpp"
#include "iobservr.hpp"
#include "tests/window/testwindow.h"

// Keeps the nine low bits, the dial's own, and drops those of windows in general.
static unsigned long partsOf(const ICircularSlider& dial) { return dial.style() & 0x1FF; }

TEST("a dial shows what its style names, and keeps its settings")
{
    TestWindow parent(nullptr, {0, 0, 400, 300});
    ICircularSlider dial(5, &parent, &parent, {0, 0, 200, 200});
    CHECK_EQUAL(partsOf(dial), 0);
    const ICircularSlider bare(6, &parent, &parent, {},
                               IWindow::visible | ICircularSlider::controlStyle20);
    CHECK_EQUAL(partsOf(bare), 0x27);
    CHECK_EQUAL(partsOf(ICircularSlider(7, &parent, nullptr, {}, ICircularSlider::classStyle2)), 5);
    CHECK_THROWS(IInvalidParameter, ICircularSlider(8, nullptr, &parent));

    dial.setArmRange({-20, 30}).setRotationIncrement(2).setTickSpacing(5).setValue(-1);
    CHECK(dial.armRange() == IRange(-20, 30) && dial.value() == -1);
    CHECK(dial.rotationIncrement() == 2 && dial.tickSpacing() == 5 && dial.radius() > 50);
    CHECK_THROWS(IAccessError, dial.setValue(31));
    CHECK_THROWS(IAccessError, dial.setArmRange({1, 0}));
    CHECK_THROWS(IAccessError, dial.setTickSpacing(0));
    // Numbers that would not come back as they are.
    CHECK_THROWS(IAccessError, dial.setValue(65536 + 5));
    CHECK_THROWS(IAccessError, dial.setArmRange({0, 70000}));
    CHECK_THROWS(IAccessError, dial.setRotationIncrement(70000));
    // After all the refusals the value is still the -1 set above.
    CHECK(dial.value() == -1 && dial.minimumSize() == ISize(100, 70));
}

TEST("a dial that exists can be wrapped")
{
    TestWindow parent(nullptr, {0, 0, 400, 300});
    // The object is a temporary; without the last call its window would go with it, and the next
    // lines would find no dial 5.
    ICircularSlider(5, &parent, &parent).setValue(40).setAutoDestroyWindow(false);
    CHECK_EQUAL(ICircularSlider(5, &parent).value(), 40);
    CHECK_EQUAL(ICircularSlider(IWindow::handleWithParent(5, parent.handle())).value(), 40);
}

TEST("a dial's buttons show pictures, each side its own")
{
    TestWindow parent(nullptr, {0, 0, 400, 300});
    ICircularSlider dial(5, &parent, &parent, {0, 0, 200, 200});
    const auto colorOf = [](int32_t x) {
        // The dial must have been painted before its pixel is read.
        testRun();
        return testPixel(x, 27);
    };
    const int32_t plain = colorOf(191);
    const ISystemBitmapHandle picture(ISystemBitmapHandle::upArrow);
    dial.setDecrementBitmaps(picture, {});
    CHECK(colorOf(9) != plain && colorOf(191) == plain);
    dial.setIncrementBitmaps(picture, picture);
    CHECK_EQUAL(colorOf(191), colorOf(9));
}

TEST("the user turns a dial, and its observers hear of it")
{
    struct Listener : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
        {
            // The low half is an unsigned 16-bit number, and the cast restores the sign: 65535
            // becomes -1.
            const long value = static_cast<short>(event.eventData().lowHalf());
            if (event.id() == ICircularSlider::valueId || event.id() == ICircularSlider::trackId)
                heard += IString(event.id()).subString(18) + IString(value) + " ";
            return *this;
        }
        IString heard;
    } listener;
    struct : ISliderArmHandler
    {
        Boolean positionChanged(IControlEvent&) override { return ++changes, true; }
        int changes = 0;
    } arms;

    TestWindow parent(nullptr, {0, 0, 400, 300});
    arms.handleEventsFor(&parent);
    ICircularSlider dial(5, &parent, &parent, {0, 0, 200, 200});
    dial.enableNotification().addObserver(listener);
    dial.setArmRange({-1, 1}).setFocus();
    testStroke("Left");
    testRun();
    CHECK_EQUAL(listener.heard, "value-1 ");
    testClick(100, 180, 1); // the top is the middle of the range
    testRun();
    CHECK_EQUAL(listener.heard, "value-1 track0 value0 ");
    // The key and the click each change the position once; the track report between them is not
    // counted.
    CHECK_EQUAL(arms.changes, 2);
    listener.heard = "";
    dial.setArmRange({0, 100}).setRotationIncrement(2);
    for (const char* const key : {"Page_Up", "End", "Right", "Page_Down", "Home", "Page_Down"})
        testStroke(key);
    testRun();
    // Page_Up goes 10 up, End to 100, Page_Down to 90 and Home to 0. Right at the upper end and
    // the last Page_Down at the lower change nothing, so they report nothing.
    CHECK_EQUAL(listener.heard, "value10 value100 value90 value0 ");
    dial.removeObserver(listener);
}
