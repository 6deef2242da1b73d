// A frame without a title around other controls. It owns none of them; made after
// them, it lies behind them.
//
//   IOutlineBox box(1, &canvas, &canvas, {10, 10, 210, 110});
#pragma once
#include "icontrol.hpp"

class IOutlineBox : public IControl
{
public:
    using Style = IStyleOf<IOutlineBox>;
    static constexpr Style backgroundFrame{0, 0x1};
    static constexpr Style foregroundFrame{0, 0x2};
    static constexpr Style halftoneFrame{0, 0x4};
    static constexpr Style classDefaultStyle{0x80000000, 0x2};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    IOutlineBox(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
                const Style& style = defaultStyle());
    // Wrap a box that exists, as in a dialog.
    IOutlineBox(unsigned long id, IWindow* parent);
    explicit IOutlineBox(const IWindowHandle& handle);

    enum OutlineType { foreground, background, halftone };
    IOutlineBox& setOutlineType(const OutlineType& type);
    OutlineType outlineType() const;

    enum ColorArea { frame };
    using IWindow::color, IWindow::setColor;
    // A background frame doesn't show the colour that is set.
    IColor color(ColorArea area) const;
    IOutlineBox& setColor(ColorArea area, const IColor& color);
    IColor foregroundColor() const override;
    // Nothing: what lies inside shows.
    IRectangle layoutRectangle() const override;

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
};
