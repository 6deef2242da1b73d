// A titled frame around other controls. It owns none of them; made after them, it
// lies behind them. In a layout, an ISetCanvas with a text is frame and row in one.
//
//   IGroupBox sender(1, &canvas, &canvas, {10, 10, 210, 110});
//   sender.setText("Sender");
#pragma once
#include "itextctl.hpp"

class IGroupBox : public ITextControl
{
public:
    using Style = IStyleOf<IGroupBox>;
    static constexpr Style classDefaultStyle{0x80000000, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    IGroupBox(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
              const Style& style = defaultStyle());
    // Wrap a box that exists, as in a dialog.
    IGroupBox(unsigned long id, IWindow* parent);
    explicit IGroupBox(const IWindowHandle& handle);

    IGroupBox& setText(const char* text) override;
    IGroupBox& setText(const IResourceId& text) override;
    IColor foregroundColor() const override;
    enum ColorArea { foreground, border };
    using IWindow::color, IWindow::setColor;
    IColor color(ColorArea area) const;
    IGroupBox& setColor(ColorArea area, const IColor& color);

    // Nothing: what lies inside shows.
    IRectangle layoutRectangle() const override;

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
    ISize calcMinimumSize() const override;
};
