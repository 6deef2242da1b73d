/*
 * Checks that an animated button changes its pictures over time, follows its latch and finds room
 * for picture and text. Each test shows one button in a ButtonFrame, lets testRun work through the
 * events and then asks the button or reads pixels from the screen. Pixels are right only after
 * testRun has let the button paint, and runUntil waits for changes that take time.
 */
#include "check.h"
#include "ianimbut.hpp"
#include "idynlib.hpp"
#include "igbitmap.hpp"
#include "tests/frame/testframe.h"

// The frame is complete before its member button is built, so the button can take it as parent and
// owner, and the button is destroyed before the frame.
struct ButtonFrame : TestFrame
{
    explicit ButtonFrame(const IAnimatedButton::Style& style = {})
        : button(5, this, this, {20, 20, 80, 70}, IWindow::visible | style)
    {
        show();
    }
    IAnimatedButton button;
};

// Works through the waiting events between looks at the condition, so that the animation can go
// on. The loop has no time limit, so the condition must be one that comes true.
template <class Condition>
static void runUntil(const Condition& condition)
{
    while (!condition()) {
        CHECK(testRun());
        IThread::current().sleep(1);
    }
}

// Reads the window row by row into one text of decimal numbers, which can be compared whole or
// searched for a colour. Each point is mapped to the desktop first because testPixel takes screen
// positions.
static std::string pixelsOf(const IWindow& window)
{
    std::string pixels;
    for (long y = 0; y < window.size().height(); ++y)
        for (long x = 0; x < window.size().width(); ++x) {
            const IPoint seen = IWindow::mapPoint({x, y}, window.handle(), WINDOW_DESKTOP);
            pixels += std::to_string(testPixel(seen.x(), seen.y())) + " ";
        }
    return pixels;
}

TEST("the pictures of a button take turns")
{
    ButtonFrame frame;
    IAnimatedButton& button = frame.button;
    // Without pictures there is nothing to animate, and starting throws.
    CHECK_THROWS(IInvalidParameter, button.startAnimation());
    CHECK(!button.isAnimating() && !button.bitmap(0));
    CHECK_THROWS(IInvalidParameter,
                 button.setBitmaps(static_cast<IAnimatedButton::AnimatedBitmaps>(16)));

    button.setBitmaps(IAnimatedButton::play).setAnimationRate(10).setCurrentBitmapIndex(3);
    CHECK(testRun());
    const std::string before = pixelsOf(button);
    button.startAnimation(3);
    // First the index must leave 3, then come round to 0, which shows that the pictures start
    // again from the first.
    runUntil([&] { return button.currentBitmapIndex() != 3; });
    CHECK(testRun());
    CHECK(pixelsOf(button) != before);
    runUntil([&] { return button.currentBitmapIndex() == 0; });
    button.stopAnimation();
    CHECK(!button.isAnimating());
    CHECK_THROWS(IInvalidParameter, button.setCurrentBitmapIndex(5));

    // Other pictures don't stop a running animation, not even a set with a single picture.
    button.startAnimation().setBitmaps(IAnimatedButton::stop);
    CHECK(button.isAnimating() && button.numberOfBitmaps() == 1);
}

TEST("the library's pictures let the button show, others stay as they are")
{
    ButtonFrame frame;
    const auto hasMagenta = [&] {
        CHECK(testRun());
        // pixelsOf writes decimal numbers, so magenta is looked for as "16711935".
        return pixelsOf(frame.button).find(std::to_string(0xFF00FF)) != std::string::npos;
    };
    frame.button.setBitmaps(IAnimatedButton::disc);
    CHECK(!hasMagenta());
    const IDynamicLinkLibrary pictures("PANELRES");
    // Taken from the module by its number, the picture counts as the program's own and keeps its
    // magenta.
    frame.button.setBitmaps({0x711D, pictures}, 1);
    CHECK(hasMagenta());
}

TEST("the library's pictures are seen on light and dark buttons")
{
    ButtonFrame frame(ICustomButton::latchable);
    frame.button.setBitmaps(IAnimatedButton::stop);
    // A width of 80 leaves plain ground 20 pixels beside the middle, where isSeen takes its second
    // sample.
    frame.button.sizeTo({80, frame.button.minimumSize().height()});
    const IPoint middle = middleOf(frame.button.handle());
    const auto isSeen = [&] {
        CHECK(testRun());
        // Shifting by 8 and keeping the low byte takes the green part of the colour.
        const auto greenAt = [&](long x) {
            return testPixel(middle.x() + x, middle.y()) >> 8 & 0xFF;
        };
        return std::abs(greenAt(0) - greenAt(-20)) > 100;
    };
    frame.button.latch();
    CHECK(isSeen());
    frame.button.unlatch();
    for (const IColor& ground : {IColor(250, 250, 240), IColor(24, 28, 38), IColor(46, 92, 140)}) {
        frame.button.setBackgroundColor(ground);
        CHECK(isSeen());
    }
}

TEST("pictures move while the button is latched")
{
    ButtonFrame frame(IAnimatedButton::animateWhenLatched | ICustomButton::latchable);
    IAnimatedButton& button = frame.button;
    button.click();
    // With no pictures yet, latching by a click just doesn't animate, whereas startAnimation would
    // throw.
    CHECK(button.isLatched() && !button.isAnimating());
    button.unlatch();
    button.setBitmaps(IAnimatedButton::disc).setAnimationRate(10);
    click(middleOf(button.handle()));
    CHECK(button.isAnimating());
    // The index has to leave 0 first; otherwise the 0 after the second click wouldn't show that
    // letting go returns to the first picture.
    runUntil([&] { return button.currentBitmapIndex() != 0; });
    click(middleOf(button.handle()));
    CHECK(!button.isAnimating() && button.currentBitmapIndex() == 0);
    button.setLatchedState(true).disableAnimateWhenLatched();
    CHECK(button.isLatched() && !button.isAnimating());
    // Switching the option on starts the movement at once if the button is already latched.
    CHECK(button.enableAnimateWhenLatched().isAnimating());
}

TEST("a frame may be closed while a picture moves")
{
    ButtonFrame frame;
    frame.button.setBitmaps(IAnimatedButton::disc).setAnimationRate(10).startAnimation();
    frame.close();
    CHECK(testRun() && !frame.isValid());
    // The window is gone but the button object lives on, so its animation has to end by itself.
    runUntil([&] { return !frame.button.isAnimating(); });
}

TEST("a button has room for its picture over its text")
{
    ButtonFrame frame;
    IAnimatedButton& button = frame.button;
    // Measured before there is a picture or text, this is the room for the edge alone.
    const ISize edge = button.minimumSize();
    const ISize picture = IGBitmap(button.setBitmaps(IAnimatedButton::record).bitmap(0)).size();
    CHECK(button.minimumSize() == edge + picture);
    ICustomButton plain(6, &frame, &frame);
    plain.setText("A longer text");
    button.setText("A longer text");
    // The longer text decides the width, so the picture adds only its height.
    CHECK(button.minimumSize() == plain.minimumSize() + ISize(0, picture.height()));
}

TEST("a text stays at the picture over it in a button that is higher than both")
{
    ButtonFrame frame;
    frame.button.setBitmaps(IAnimatedButton::play).setText("Play").sizeTo({60, 120});
    CHECK(testRun());
    const auto colorAt = [&](long x, long y) {
        const IPoint seen = IWindow::mapPoint({x, y}, frame.button.handle(), WINDOW_DESKTOP);
        return testPixel(seen.x(), seen.y());
    };
    // Columns 10 to 49 of rows 20 to 69 must all have one colour. Letters that had stayed away
    // from the picture would show up there.
    bool isPlain = true;
    for (long y = 20; y < 70; ++y)
        for (long x = 10; x < 50; ++x)
            isPlain = isPlain && colorAt(x, y) == colorAt(10, 20);
    CHECK(isPlain);
}
