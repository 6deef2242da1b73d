// Values between two bounds, to see and to change. The slider leads the progress indicator.
#include "pages.h"
#include <icslider.hpp>
#include <ictlhdr.hpp>
#include <imcelcv.hpp>
#include <iscrobar.hpp>
#include <islider.hpp>
#include <istattxt.hpp>

// The page is the handler for its own slider: when the arm moves, it places the arm of the
// progress indicator to match.
class ValuesPage : public IMultiCellCanvas, public ISliderArmHandler
{
public:
    explicit ValuesPage(IWindow* parent)
        : IMultiCellCanvas(1, parent, parent), sliderLabel(10, this, this),
          slider(11, this, this, {}, 11), progressLabel(12, this, this),
          progress(13, this, this, {}, 11), scrollLabel(14, this, this),
          scrollBar(15, this, this, {0, 99}, 20, 30, {}, IScrollBar::horizontal | visible),
          dial(16, this, this)
    {
        sliderLabel.setText("ISlider");
        // The slider has 11 ticks, 0 to 10, so ticks 0, 5 and 10 read 0%, 50% and 100%.
        for (int tick = 0; tick <= 10; tick += 5)
            slider.setTickText(tick, IString(tick * 10) + "%");
        slider.setTickLength(6).moveArmToTick(4).enableTabStop();
        progressLabel.setText("IProgressIndicator");
        // Set by hand to the tick of the slider, since the handler is attached only at the end.
        progress.moveArmToTick(4);
        scrollLabel.setText("IScrollBar");
        dial.setArmRange({0, 100}).setValue(40).setText("ICircularSlider");

        addToCell(&sliderLabel, 2, 2).addToCell(&slider, 2, 3);
        addToCell(&progressLabel, 2, 5).addToCell(&progress, 2, 6);
        addToCell(&scrollLabel, 2, 8).addToCell(&scrollBar, 2, 9);
        addToCell(&dial, 4, 3, 1, 7);
        const ISize letter = characterSize();
        // Multiplies before it divides to lose less: a height of 16 gives 160 / 3 = 53, while 10 /
        // 3 first would give 48.
        setColumnWidth(2, 0, true).setRowHeight(3, letter.height() * 10 / 3);
        setColumnWidth(4, letter.width() * 30).setColumnWidth(5, 20);
        handleEventsFor(&slider);
    }
    // Runs while slider still exists; the members are destroyed only after this body.
    ~ValuesPage() { stopHandlingEventsFor(&slider); }

protected:
    Boolean moving(IControlEvent&) override
    {
        // The arms may have ranges of different length, so the offset is scaled: 50 of 200 pixels
        // becomes 50 * 100 / 200 = 25 of 100. Dividing first would give 0 in whole numbers.
        progress.moveArmToPixel(slider.armPixelOffset() * progress.armRange() / slider.armRange());
        return true;
    }
    // The final position needs the same step, and moving does not look at its event.
    Boolean positionChanged(IControlEvent& event) override { return moving(event); }

private:
    IStaticText sliderLabel;
    ISlider slider;
    IStaticText progressLabel;
    IProgressIndicator progress;
    IStaticText scrollLabel;
    IScrollBar scrollBar;
    ICircularSlider dial;
};

Page valuesPage(IWindow* parent) { return std::make_unique<ValuesPage>(parent); }
