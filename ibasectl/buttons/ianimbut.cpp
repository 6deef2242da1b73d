/*
 * Keeps a row of bitmaps and the index of the one to show, and moves that index on by timer.
 * setBitmaps() fills the row, startAnimation() creates the timer, and each tick reaches
 * showNextBitmap(), which advances the index and asks for a repaint; the shared draw handler then
 * reads the index. The timer exists only while the animation runs, so its presence is the state
 * that isAnimating() reports. Latching drives the same two calls, startAnimation() and
 * stopAnimation(), when the style asks for it.
 */
#include "ianimbut.hpp"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "ianimdrw.hpp"
#include "iapp.hpp"
#include "igbitmap.hpp"
#include "ireslib.hpp"
#include "librarymessages.h"
#include "platform/window/window.h"
#include "resources/panelres/pictures.h"
#include "screenscale.h"
#include "tablechoice.h"
#include "windowwatch.h"

DEFAULT_STYLE(IAnimatedButton)

IAnimatedButton::IAnimatedButton(unsigned long id, IWindow* parent, IWindow* owner,
                                 const IRectangle& initial, const Style& style)
{
    required(parent, "parent!=0",
             IExceptionLocation::in("ianimbut", CONSTRUCTOR_OF(IAnimatedButton)));
    createControl(id, *parent, owner, initial, style, className(CLASS_BUTTON));
    addHandler(&IAnimatedButtonDrawHandler::instance());
}

IAnimatedButton::IAnimatedButton(const IWindowHandle& handle) : ICustomButton(handle)
{
    addHandler(&IAnimatedButtonDrawHandler::instance());
}

IAnimatedButton::~IAnimatedButton()
{
    // The handler is shared by all animated buttons, so it is taken off this one but lives on.
    removeHandler(&IAnimatedButtonDrawHandler::instance());
    stopAnimation();
}

// ---- Bitmaps

IAnimatedButton& IAnimatedButton::setBitmaps(const IResourceId& firstBitmap, unsigned long count)
{
    const IResourceLibrary& library = firstBitmap.resourceLibrary();
    // Emptied before loading: if a bitmap fails to load, the button is left with none and index 0,
    // never with part of a row.
    bitmaps.clear();
    current = 0;
    // Compares addresses: only the library's own object counts. The draw handler reads this flag
    // to choose how to paint.
    areFromLibrary = &library == &IApplication::current().resourceLibrary();
    // The library's pictures are scaled with the screen; others are loaded with an empty size.
    const ISize size = areFromLibrary ? ISize(scaled(20), scaled(17)) : ISize();
    std::vector<IBitmapHandle> loaded;
    // Ids follow one another: a first id of 100 and a count of 3 load 100, 101 and 102. A count of
    // 0 leaves the button without bitmaps.
    for (unsigned long id = firstBitmap; loaded.size() < count; ++id)
        loaded.push_back(library.loadBitmap(id, size));
    bitmaps.swap(loaded);
    refresh();
    setLayoutChanged(minimumSizeChanged);
    return *this;
}

IAnimatedButton& IAnimatedButton::setBitmaps(AnimatedBitmaps set)
{
    struct Run
    {
        unsigned long first, count;
    };
    // The rows stand in the order of AnimatedBitmaps, and a new set needs its row at the same
    // place. The count is the number of pictures that take turns.
    static constexpr Run runs[] = {
        {LibraryPicture::rewind, 1},        {LibraryPicture::stop, 1},
        {LibraryPicture::pause, 1},         {LibraryPicture::play, 5},
        {LibraryPicture::fastForward, 1},   {LibraryPicture::record, 1},
        {LibraryPicture::eject, 1},         {LibraryPicture::louder, 1},
        {LibraryPicture::softer, 1},        {LibraryPicture::stepForward, 1},
        {LibraryPicture::stepBackward, 1},  {LibraryPicture::disc, 6},
        {LibraryPicture::sound, 6},         {LibraryPicture::mute, 1},
        {LibraryPicture::previousTrack, 1}, {LibraryPicture::nextTrack, 1},
    };
    const Run& run = entryFor(
        set, runs,
        IExceptionLocation::in("ianimbut", "IAnimatedButton::setBitmaps(AnimatedBitmaps)"));
    return setBitmaps({run.first, IApplication::current().resourceLibrary()}, run.count);
}

IBitmapHandle IAnimatedButton::bitmap(unsigned long index) const
{
    // An index out of range gives an empty handle, which the draw handler takes as no picture.
    return index < bitmaps.size() ? bitmaps[index] : IBitmapHandle();
}
unsigned long IAnimatedButton::numberOfBitmaps() const { return bitmaps.size(); }
unsigned long IAnimatedButton::currentBitmapIndex() const { return current; }

void IAnimatedButton::requireBitmap(unsigned long index, const ICaller& caller) const
{
    if (index >= bitmaps.size())
        IException::throwLibraryError(
            LibraryMessage::noSuchItem, IExceptionLocation::in("ianimbut", caller),
            IException::invalidParameter, IException::recoverable, IString(index));
}

IAnimatedButton& IAnimatedButton::setCurrentBitmapIndex(unsigned long index)
{
    // Throws before the assignment, so a wrong index leaves the current one in place.
    requireBitmap(index, "IAnimatedButton::setCurrentBitmapIndex(unsigned long)");
    current = index;
    return *this;
}

// ---- Animation

class IAnimatedButton::Tick : public ITimerFn
{
public:
    explicit Tick(IAnimatedButton& button) : button(button) {}
    void run(unsigned long) override { button.showNextBitmap(); }

private:
    // The timer must not outlive the button behind this reference, hence stopAnimation() in the
    // destructor.
    IAnimatedButton& button;
};

IAnimatedButton& IAnimatedButton::setAnimationRate(unsigned long milliseconds)
{
    interval = milliseconds;
    // A running timer takes the new rate at once; otherwise startAnimation() uses it later.
    if (timer)
        timer->setInterval(interval);
    return *this;
}

IAnimatedButton& IAnimatedButton::startAnimation(unsigned long startIndex)
{
    // Comes before the check, so a wrong start index leaves the button standing still.
    stopAnimation();
    requireBitmap(startIndex, "IAnimatedButton::startAnimation(unsigned long)");
    current = startIndex;
    timer.emplace(IReference<ITimerFn>(new Tick(*this)), interval);
    return *this;
}

IAnimatedButton& IAnimatedButton::stopAnimation()
{
    if (timer)
        timer->stop();
    // Emptying the optional is what makes isAnimating() false. Without a timer the whole call does
    // nothing.
    timer.reset();
    return *this;
}

void IAnimatedButton::showNextBitmap()
{
    if (!isValid()) { // closed with its frame
        stopAnimation();
        return;
    }
    // Keeps the remainder below from dividing by 0 when the bitmaps were taken away during the
    // animation.
    if (bitmaps.empty())
        return;
    // With 5 bitmaps, index 3 goes to 4 and index 4 back to 0.
    current = (current + 1) % bitmaps.size();
    refresh();
}

// ---- Latching

IBase::Boolean IAnimatedButton::isAnimateWhenLatched() const
{
    return extendedStyle() & animateWhenLatched.extendedBits();
}

// A click on a button without bitmaps is no error.
void IAnimatedButton::animateIfLatched()
{
    // Goes on from the current picture and leaves a running animation alone, so repeated latching
    // does not restart it.
    if (isLatched() && !isAnimating() && !bitmaps.empty())
        startAnimation(current);
}

IAnimatedButton& IAnimatedButton::enableAnimateWhenLatched(Boolean enable)
{
    switchExtendedStyle(animateWhenLatched.extendedBits(), enable);
    // The style also takes effect on a button that is latched already.
    if (enable)
        animateIfLatched();
    else if (isLatched())
        stopAnimation();
    return *this;
}
IAnimatedButton& IAnimatedButton::disableAnimateWhenLatched()
{
    return enableAnimateWhenLatched(false);
}

IAnimatedButton& IAnimatedButton::setLatchedState(Boolean latched, Boolean refreshNow)
{
    // Changing the state can lead to the end of the window, so the watch is asked before any
    // member is used again.
    const IWindowWatch self(*this);
    ICustomButton::setLatchedState(latched, refreshNow);
    if (self.isGone() || !isAnimateWhenLatched())
        return *this;
    animateIfLatched();
    // Also stops an animation that the program started itself, as long as the style is set.
    if (!isLatched() && isAnimating()) {
        stopAnimation();
        current = 0;
    }
    return *this;
}

// Puts the picture's height on top of the text's and takes the greater width. With borders of 1, a
// 20 by 17 bitmap and no text, the edge is 5 by 5 and the result 25 by 22; with a text that needs
// 60 by 24 it is 60 by 41.
ISize IAnimatedButton::calcMinimumSize() const
{
    static constexpr long edges = 5;
    const ISize edge(edges * WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER),
                     edges * WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER));
    // Only the first bitmap is measured, so it stands for the size of the whole row.
    const ISize bitmapSize = bitmaps.empty() ? ISize() : IGBitmap(bitmaps[0]).size();
    const IWindowWatch self(*this);
    const bool hasText = textLength() != 0;
    // Asking for the text length may have ended the window; then the edge alone is used, as for a
    // button without text.
    const ISize textSize = hasText && !self.isGone() ? ICustomButton::calcMinimumSize() : edge;
    return {std::max(textSize.width(), bitmapSize.width() + edge.width()),
            textSize.height() + bitmapSize.height()};
}
