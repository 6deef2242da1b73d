// What all buttons have in common.
#pragma once
#include "itextctl.hpp"

class IButton : public ITextControl
{
public:
    using Style = IStyleOf<IButton>;
    static constexpr Style noPointerFocus{0x0800, 0}; // a click does not take the focus

    static const INotificationId buttonClickId;

    // A click by the program does what a click by the user does.
    virtual IButton& click();
    virtual IButton& highlight(Boolean highlight = true);
    virtual IButton& unhighlight();
    Boolean isHighlighted() const;

    virtual IButton& enableMouseClickFocus(Boolean enable = true);
    virtual IButton& disableMouseClickFocus();
    Boolean allowsMouseClickFocus() const;

    IButton& setText(const char* text) override;
    IButton& setText(const IResourceId& text) override;

    IColor foregroundColor() const override;
    IColor backgroundColor() const override;
    IColor disabledForegroundColor() const override;
    IColor hiliteForegroundColor() const override;
    IColor hiliteBackgroundColor() const override;

    enum ColorArea { foreground, background, disabledForeground, hiliteForeground, border };
    using IWindow::color, IWindow::setColor;
    IColor color(ColorArea area) const;
    IButton& setColor(ColorArea area, const IColor& color);

    IButton& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();

protected:
    IButton() = default;
    // What its text needs, with one character to spare.
    ISize roomForText() const;
};
