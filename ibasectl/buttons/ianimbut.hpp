// A custom button with a picture over its text, or several that take turns.
//
//   IAnimatedButton play(1, &canvas, &canvas, {}, IAnimatedButton::defaultStyle() |
//                        IAnimatedButton::animateWhenLatched | ICustomButton::latchable);
//   play.setBitmaps(IAnimatedButton::play);
#pragma once
#include "icustbut.hpp"
#include "ireshndl.hpp"
#include "itimer.hpp"

struct ICaller;

class IAnimatedButton : public ICustomButton
{
public:
    using Style = IStyleOf<IAnimatedButton>;
    static constexpr Style animateWhenLatched{0, 0x4};
    static constexpr Style classDefaultStyle{0x80000000, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    IAnimatedButton(unsigned long id, IWindow* parent, IWindow* owner,
                    const IRectangle& initial = {}, const Style& style = defaultStyle());
    // Wraps a button that exists.
    explicit IAnimatedButton(const IWindowHandle& handle);
    ~IAnimatedButton() override;

    // Bitmaps with ids in a row, or those that the library has.
    enum AnimatedBitmaps {
        rewind,
        stop,
        pause,
        play,
        fastForward,
        record,
        eject,
        louder,
        softer,
        stepForward,
        stepBackward,
        disc,
        sound,
        mute,
        previousTrack,
        nextTrack
    };
    virtual IAnimatedButton& setBitmaps(const IResourceId& firstBitmap, unsigned long count);
    virtual IAnimatedButton& setBitmaps(AnimatedBitmaps set);
    virtual IBitmapHandle bitmap(unsigned long index) const; // empty when there is none
    virtual unsigned long numberOfBitmaps() const;
    virtual unsigned long currentBitmapIndex() const;
    // Shows with the next painting.
    virtual IAnimatedButton& setCurrentBitmapIndex(unsigned long index);

    virtual IAnimatedButton& setAnimationRate(unsigned long milliseconds);
    unsigned long animationRate() const { return interval; }
    virtual IAnimatedButton& startAnimation(unsigned long startIndex = 0);
    // Leaves the picture that shows. setCurrentBitmapIndex(0) and refresh() go back to the first.
    virtual IAnimatedButton& stopAnimation();
    Boolean isAnimating() const { return timer.has_value(); }

    // The pictures move while the button is latched; then the first one comes back.
    virtual IAnimatedButton& enableAnimateWhenLatched(Boolean enable = true);
    virtual IAnimatedButton& disableAnimateWhenLatched();
    Boolean isAnimateWhenLatched() const;
    IAnimatedButton& setLatchedState(Boolean latched, Boolean refreshNow = true) override;

    ISize calcMinimumSize() const override;

private:
    friend class IAnimatedButtonDrawHandler;
    class Tick;

    void requireBitmap(unsigned long index, const ICaller& caller) const;
    void animateIfLatched();
    void showNextBitmap();

    std::vector<IBitmapHandle> bitmaps;
    bool areFromLibrary = false; // with a colour that lets the button show
    unsigned long current = 0;
    unsigned long interval = 1000;
    std::optional<ITimer> timer; // while the pictures move
};
