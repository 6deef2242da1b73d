// Shows by an arm on a shaft how far something has come, with up to two scales beside it. Ticks and
// pels count from the arm's home. There are 65535 ticks at most: for more steps than that, as for
// bytes, let each tick stand for several. It begins with the usual background of a window: on a
// canvas of another colour, resetBackgroundColor() lets that show. The size that it asks for leaves
// out buttons and the texts of ticks: with those it gets the height of three lines or more, by
// setMinimumSize() or its row.
//
//   IProgressIndicator progress(1, &canvas, &canvas, {}, 101);
//   progress.enableRibbonStrip().moveArmToTick(30);
#pragma once
#include "icontrol.hpp"

class IResourceId;
struct SliderData;

class IProgressIndicator : public IControl
{
public:
    using Style = IStyleOf<IProgressIndicator>;
    static constexpr Style noStyle{0, 0};
    static constexpr Style horizontal{0, 0x1};
    static constexpr Style vertical{0x1, 0};
    static constexpr Style alignCentered{0, 0x2}; // of the shaft
    static constexpr Style alignBottom{0x2, 0};
    static constexpr Style alignTop{0x4, 0};
    static constexpr Style alignLeft{0x2, 0};
    static constexpr Style alignRight{0x4, 0};
    static constexpr Style snapToTickMark{0x8, 0};
    static constexpr Style handleDrawItem{0x40, 0}; // with an ISliderDrawHandler
    static constexpr Style ribbonStrip{0x100, 0};   // fills the way that the arm has come
    static constexpr Style homeBottom{0, 0x4};
    static constexpr Style homeTop{0x200, 0};
    static constexpr Style homeLeft{0, 0x4};
    static constexpr Style homeRight{0x200, 0};
    static constexpr Style primaryScale1{0, 0x8}; // which ticks and their texts count
    static constexpr Style primaryScale2{0x400, 0};
    static constexpr Style classDefaultStyle{0x80000180, 0xF};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    enum Scale { scale1, scale2 }; // above or to the right of the shaft, and on the other side
    enum HomePosition { homeTopRight, homeBottomLeft };
    enum Alignment { shaftTopRight, shaftBottomLeft, shaftCentered };

    static const INotificationId scaleId;
    static const INotificationId armTickOffsetId;
    static const INotificationId armPixelOffsetId;
    static const INotificationId armChangeId;

    // The ticks are those of the primary scale. Spacing 0 spreads them over the shaft.
    IProgressIndicator(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
                       unsigned long ticks, unsigned long spacing = 0,
                       const Style& style = defaultStyle());
    IProgressIndicator(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
                       unsigned long scale1Ticks, unsigned long scale1Spacing,
                       unsigned long scale2Ticks, unsigned long scale2Spacing,
                       const Style& style = defaultStyle());
    // Wrap one that exists, as in a dialog.
    IProgressIndicator(unsigned long id, IWindow* parent);
    explicit IProgressIndicator(const IWindowHandle& handle);

    virtual IProgressIndicator& setHomePosition(HomePosition position);
    virtual IProgressIndicator& setPrimaryScale(Scale scale);
    virtual IProgressIndicator& enableSnapToTick(Boolean enable = true);
    virtual IProgressIndicator& disableSnapToTick();
    virtual IProgressIndicator& enableRibbonStrip(Boolean enable = true);
    virtual IProgressIndicator& disableRibbonStrip();
    virtual IProgressIndicator& enableDrawItem(Boolean enable = true);
    virtual IProgressIndicator& disableDrawItem();
    HomePosition homePosition() const;
    Scale primaryScale() const;
    Alignment alignment() const;
    Boolean isSnapToTickEnabled() const;
    Boolean hasRibbonStrip() const;
    Boolean isDrawItem() const;
    Boolean isVertical() const;

    virtual IProgressIndicator& setTickLength(unsigned long tick, unsigned long length);
    virtual IProgressIndicator& setTickLength(unsigned long length); // of all
    virtual IProgressIndicator& setTicks(unsigned long scale1Ticks, unsigned long scale2Ticks,
                                         unsigned long scale1Spacing, unsigned long scale2Spacing);
    virtual IProgressIndicator& setTicks(Scale scale, unsigned long ticks,
                                         unsigned long spacing = 0);
    // A layout has to leave room for them: the least size has none.
    virtual IProgressIndicator& setTickText(unsigned long tick, const char* text);
    virtual IProgressIndicator& setTickText(unsigned long tick, const IResourceId& text);
    unsigned long tickLength(unsigned long tick) const;
    IPoint tickPosition(unsigned long tick) const;
    unsigned long numberOfTicks(Scale scale) const;
    unsigned long tickSpacing(Scale scale) const;
    unsigned long tickTextLength(unsigned long tick) const;
    IString tickText(unsigned long tick) const;
    // Without a buffer in a new array, the caller's.
    char* getTickText(unsigned long tick, char* buffer = nullptr, unsigned long size = 0) const;

    virtual IPoint shaftPosition() const;
    virtual ISize shaftSize() const;
    virtual IProgressIndicator& setShaftPosition(const IPoint& position);
    virtual IProgressIndicator& setShaftBreadth(unsigned long breadth);

    // Pels change with the size of the control, the arm's place on the scale does not.
    virtual unsigned long armRange() const; // how many pels it can travel; 0 until it has a size
    virtual unsigned long armPixelOffset() const;
    virtual unsigned long armTickOffset() const;
    virtual IProgressIndicator& moveArmToTick(unsigned long tick);
    virtual IProgressIndicator& moveArmToPixel(unsigned long offset);

    IColor backgroundColor() const override;

    enum ColorArea { background, foreground, border };
    using IWindow::color, IWindow::setColor;
    IColor color(ColorArea area) const;
    IProgressIndicator& setColor(ColorArea area, const IColor& color);
    IProgressIndicator& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
    ISize calcMinimumSize() const override;

protected:
    IProgressIndicator() = default;
    // For constructors.
    void initialize(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
                    const SliderData& ticks, const IStyleBits& style);
    void wrap(unsigned long id, IWindow* parent);
    static SliderData primaryTicks(unsigned long ticks, unsigned long spacing,
                                   const IStyleBits& style);
    static SliderData bothTicks(unsigned long scale1Ticks, unsigned long scale1Spacing,
                                unsigned long scale2Ticks, unsigned long scale2Spacing);

    unsigned long sliderInfo(unsigned long attribute) const;
    void setSliderInfo(unsigned long attribute, unsigned long value);

private:
    IProgressIndicator& switchAndRefresh(const Style& style, Boolean on);
    SliderData ticks() const;
    void setTicks(const SliderData& ticks);
    void moveArm(unsigned long attribute, unsigned long place, const INotificationId& id);
};
