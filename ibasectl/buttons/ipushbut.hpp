// A push button. A click sends the owner a command with the button's id, or a system command, or
// asks for help.
//
//   IPushButton print(11, &canvas, &canvas);
//   print.enableDefault().setText("~Print").enableTabStop();
#pragma once
#include "ibutton.hpp"

class IPushButton : public IButton
{
public:
    using Style = IStyleOf<IPushButton>;
    static constexpr Style help{0x0100, 0};
    static constexpr Style systemCommand{0x0200, 0};
    static constexpr Style defaultButton{0x0400, 0}; // the Enter key presses it
    static constexpr Style noBorder{0x1000, 0};
    static constexpr Style classDefaultStyle{0x80000000, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    IPushButton(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
                const Style& style = defaultStyle());
    // Wrap a button that exists, as in a dialog.
    IPushButton(unsigned long id, IWindow* parent);
    explicit IPushButton(const IWindowHandle& handle);

    // The default button of its frame.
    virtual IPushButton& enableDefault(Boolean enable = true);
    virtual IPushButton& disableDefault();
    Boolean isDefault() const;

    virtual IPushButton& enableHelp(Boolean enable = true);
    virtual IPushButton& disableHelp();
    Boolean isHelp() const;
    virtual IPushButton& enableSystemCommand(Boolean enable = true);
    virtual IPushButton& disableSystemCommand();
    Boolean isSystemCommand() const;

    virtual IPushButton& enableBorder(Boolean enable = true);
    virtual IPushButton& disableBorder();
    Boolean hasBorder() const;

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
    ISize calcMinimumSize() const override;
};
