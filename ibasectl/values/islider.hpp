// An arm on a shaft that the user moves. What it stands for is heard by observers and by an
// ISliderArmHandler.
//
//   ISlider volume(1, &canvas, &canvas, {}, 11); // with 11 ticks
//   volume.moveArmToTick(5);
//   const unsigned long value = volume.armTickOffset();
#pragma once
#include "iprogind.hpp"

class ISlider : public IProgressIndicator
{
public:
    using Style = IStyleOf<ISlider>;
    static constexpr Style buttonsBottom{0x10, 0};
    static constexpr Style buttonsTop{0x20, 0};
    static constexpr Style buttonsLeft{0x10, 0};
    static constexpr Style buttonsRight{0x20, 0};
    static constexpr Style classDefaultStyle{0x80000010, 0xF};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    enum ButtonsPosition { top, bottom, left, right, none };

    static const INotificationId armTrackId;

    ISlider(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
            unsigned long ticks, unsigned long spacing = 0, const Style& style = defaultStyle());
    ISlider(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
            unsigned long scale1Ticks, unsigned long scale1Spacing, unsigned long scale2Ticks,
            unsigned long scale2Spacing, const Style& style = defaultStyle());
    ISlider(unsigned long id, IWindow* parent);
    explicit ISlider(const IWindowHandle& handle);

    // Places on the shaft where a click near by takes the arm, in pels from its home.
    virtual unsigned long detentPosition(unsigned long detentId) const;
    virtual unsigned long addDetent(unsigned long offset); // answers its id
    virtual ISlider& removeDetent(unsigned long detentId);

    virtual ISlider& setArmSize(const ISize& size);
    ISize armSize() const;
    ButtonsPosition buttonsPosition() const;

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
};
