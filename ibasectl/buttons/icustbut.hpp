// A push button that the library draws itself. It may latch: a latchable button stays down until
// the next click, an auto-latch button until another one of its group latches. Each click gives the
// button's command. Its text has no mnemonic: "~" is shown.
//
//   ICustomButton bold(11, &canvas, &canvas);
//   bold.enableLatching().setText("Bold");
//   const bool isDown = bold.isLatched();
#pragma once
#include "ibutton.hpp"
#include "icolor.hpp"
#include <optional>
#include <vector>

class ICustomButton : public IButton
{
public:
    using Style = IStyleOf<ICustomButton>;
    static constexpr Style latchable{0, 0x1};
    static constexpr Style autoLatch{0, 0x2};
    static constexpr Style classDefaultStyle{0x80000000, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    static const INotificationId latchId; // with the new state

    ICustomButton(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
                  const Style& style = defaultStyle());
    // Wraps a button that exists.
    explicit ICustomButton(const IWindowHandle& handle);
    ~ICustomButton() override;

    virtual ICustomButton& enableLatching(Boolean enable = true);
    virtual ICustomButton& disableLatching();
    virtual ICustomButton& enableAutoLatch(Boolean enable = true);
    virtual ICustomButton& disableAutoLatch();
    virtual Boolean isLatchable() const;
    virtual Boolean isAutoLatch() const;

    // For buttons that can latch; others stay up.
    virtual ICustomButton& setLatchedState(Boolean latched, Boolean refreshNow = true);
    ICustomButton& latch(Boolean latched = true, Boolean refreshNow = true)
    {
        return setLatchedState(latched, refreshNow);
    }
    virtual ICustomButton& unlatch();
    virtual Boolean isLatched() const;

    // While the button is latched. Without colours of their own they are the usual ones. A
    // halftone is halfway to white.
    virtual IColor latchedForegroundColor() const;
    virtual IColor latchedBackgroundColor() const;
    virtual ICustomButton& setLatchedForegroundColor(const IColor& color);
    virtual ICustomButton& setLatchedBackgroundColor(const IColor& color, Boolean halftone = true);
    virtual ICustomButton& resetLatchedForegroundColor();
    virtual ICustomButton& resetLatchedBackgroundColor();
    virtual Boolean isLatchedHalftone() const;

    // For the program to keep something in; the button itself does not look at it.
    Boolean isToggledOn() const { return toggledOn; }
    ICustomButton& setToggledOn(Boolean on = true) { return toggledOn = on, *this; }

    IColor backgroundColor() const override;

    // How the text is drawn: without the white space around each line.
    std::vector<IString> textLines() const;
    long widthOfLine(const IString& line) const;

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
    ISize calcMinimumSize() const override;

protected:
    // For derived classes that make the window themselves.
    ICustomButton();

private:
    void unlatchOthersOfGroup();
    ICustomButton& refreshIfLatched();

    Boolean latched = false;
    Boolean halftone = true;
    Boolean toggledOn = false;
    std::optional<IColor> latchedForeground, latchedBackground;
};
