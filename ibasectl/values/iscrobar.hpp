// A scroll bar of its own. Its owner hears of what the user wants (IScrollHandler) and moves the
// box. Its numbers end at 65535: for more lines than that, let each number stand for several, and
// keep the exact first line yourself, which the box can't tell then.
//
//   IScrollBar bar(1, &canvas, &canvas);
//   bar.setScrollBar({0, 999}, 20).moveScrollBoxTo(100); // lines 100 to 119 of 1000 are in sight
//
// A new one stands at 1. Who counts from 0 calls moveScrollBoxTo(0) after setScrollBar(), or gives
// all of it to the constructor: else the first line is out of sight at first.
//
// With enableTabStop() the user reaches it by the Tab key and moves it by the arrow and page keys.
#pragma once
#include "icontrol.hpp"

struct ScrollBarData;
struct WindowParams;

class IScrollBar : public IControl
{
public:
    using Style = IStyleOf<IScrollBar>;
    static constexpr Style horizontal{0, 0x1};
    static constexpr Style vertical{0x0001, 0};
    static constexpr Style autoSize{0x2000, 0}; // as thick as the system's
    static constexpr Style classDefaultStyle{0x80000001, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    static const INotificationId scrollBoxPositionId;

    IScrollBar(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
               const Style& style = defaultStyle());
    IScrollBar(unsigned long id, IWindow* parent, IWindow* owner, const IRange& scrollBoxRange,
               unsigned long visibleCount, unsigned long scrollBoxPosition = 0,
               const IRectangle& initial = {}, const Style& style = defaultStyle());
    // Wrap a scroll bar that exists, as in a dialog.
    IScrollBar(unsigned long id, IWindow* parent);
    explicit IScrollBar(const IWindowHandle& handle);

    // The range is all there is to see, of which the visible count is seen at once. {0, -1} is
    // nothing: the bar is disabled until it gets another range.
    virtual IScrollBar& setScrollBoxRange(const IRange& range);
    virtual IScrollBar& setVisibleCount(unsigned long visibleCount);
    virtual IScrollBar& setScrollBar(const IRange& range, unsigned long visibleCount);
    virtual IScrollBar& moveScrollBoxTo(unsigned long position);
    virtual IRange scrollBoxRange() const;
    virtual IRange scrollRange() const; // where the box can stand
    virtual unsigned long visibleCount() const;
    virtual unsigned long scrollBoxPosition() const;

    // How far a step leads. A page increment of 0 is what is visible, less a line.
    virtual unsigned long minScrollIncrement() const { return lineIncrement; }
    virtual unsigned long pageScrollIncrement() const;
    virtual IScrollBar& setMinScrollIncrement(unsigned long increment);
    virtual IScrollBar& setPageScrollIncrement(unsigned long increment);

    Boolean isVertical() const;
    Boolean isHorizontal() const { return !isVertical(); }

    // Of the system's own scroll bars.
    static unsigned long systemScrollBarWidth(Boolean vertical = true);
    static unsigned long systemArrowSize(Boolean vertical = true);
    static unsigned long systemScrollBoxSize(Boolean vertical = true);

    IColor foregroundColor() const override;
    IColor hiliteForegroundColor() const override;

    enum ColorArea { foreground, hiliteForeground, border };
    using IWindow::color, IWindow::setColor;
    IColor color(ColorArea area) const;
    IScrollBar& setColor(ColorArea area, const IColor& color);

    IScrollBar& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
    ISize calcMinimumSize() const override;

protected:
    // Has the window fill those parts of the record that have an address.
    void windowData(WindowParams* parameters) const;

private:
    void initialize(unsigned long id, IWindow& parent, IWindow* owner, const IRange& range,
                    unsigned long visibleCount, unsigned long position, const IRectangle& initial,
                    const Style& style);
    ScrollBarData controlData() const;

    unsigned long lineIncrement = 1;
    unsigned long pageIncrement = 0;
};
