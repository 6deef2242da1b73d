// A dial that the user turns between two bounds. Its text is its title. Where there is room for one
// line only, as in a status line, an ISlider serves better. An instrument, which only shows a
// value, lies in a canvas that is disabled: it looks as before, and the user can't turn it.
//
//   ICircularSlider volume(1, &canvas, &canvas);
//   volume.setArmRange({0, 100}).setValue(70).setText("Volume");
#pragma once
#include "ireshndl.hpp"
#include "itextctl.hpp"

class IResourceId;

class ICircularSlider : public ITextControl
{
public:
    using Style = IStyleOf<ICircularSlider>;
    static constexpr Style classStyle1{0, 0x1}; // shows the title
    static constexpr Style classStyle2{0, 0x2}; // shows the buttons
    static constexpr Style classStyle4{0, 0x4}; // shows the value
    static constexpr Style controlStyle8{0x8, 0};
    static constexpr Style controlStyle10{0x10, 0};
    static constexpr Style controlStyle20{0x20, 0};
    static constexpr Style controlStyle40{0x40, 0};
    static constexpr Style controlStyle80{0x80, 0};
    static constexpr Style controlStyle100{0x100, 0};
    static constexpr Style classDefaultStyle{0x80000000, 0x7};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    // Their event data is the value: it is set, or the user is on the way to it.
    static const INotificationId valueId, trackId;

    ICircularSlider(unsigned long id, IWindow* parent, IWindow* owner,
                    const IRectangle& initial = {}, const Style& style = defaultStyle());
    // Wrap a dial that exists, as in a dialog.
    ICircularSlider(unsigned long id, IWindow* parent);
    explicit ICircularSlider(const IWindowHandle& handle);

    // What the dial refuses raises an IAccessError.
    ICircularSlider& setArmRange(const IRange& range);
    ICircularSlider& setValue(long value);
    ICircularSlider& setRotationIncrement(unsigned long increment);
    ICircularSlider& setTickSpacing(unsigned long spacing);
    IRange armRange() const;
    long value() const;
    unsigned long radius() const;
    unsigned long rotationIncrement() const;
    unsigned long tickSpacing() const;

    // The second picture is that of the pressed button. The dial keeps copies.
    ICircularSlider& setDecrementBitmaps(const IBitmapHandle& first, const IBitmapHandle& second);
    ICircularSlider& setDecrementBitmaps(const IResourceId& first, const IResourceId& second);
    ICircularSlider& setIncrementBitmaps(const IBitmapHandle& first, const IBitmapHandle& second);
    ICircularSlider& setIncrementBitmaps(const IResourceId& first, const IResourceId& second);

    ICircularSlider& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
    ISize calcMinimumSize() const override;
};
