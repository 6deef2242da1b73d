// A spin button that leads through a range of numbers. How wide it is at least follows its limit.
//
//   INumericSpinButton copies(1, &canvas, &canvas);
//   copies.setRange({1, 99}).spinTo(1).setLimit(2);
//   const long count = copies.value();
//
// What the user types may lie outside the range, and value() answers it all the same: isValid()
// tells before it is used.
#pragma once
#include "ispinbas.hpp"

class IExceptionLocation;

class INumericSpinButton : public IBaseSpinButton
{
public:
    using Style = IStyleOf<INumericSpinButton>;
    static constexpr Style padWithZeros{0x80, 0};
    static constexpr Style classDefaultStyle{0x80000019, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    INumericSpinButton(unsigned long id, IWindow* parent, IWindow* owner,
                       const IRectangle& initial = {}, const Style& style = defaultStyle());
    // Wrap one that exists, as in a dialog.
    INumericSpinButton(unsigned long id, IWindow* parent);
    explicit INumericSpinButton(const IWindowHandle& handle);

    // A number outside the new range becomes its nearest end, or stays until the user spins.
    virtual INumericSpinButton& setRange(const IRange& range, Boolean keepNumber = false);
    // Outside the range: the number stays, and without tolerance that is an error.
    virtual INumericSpinButton& spinTo(long value, Boolean tolerant = false);
    // What stands in the field, which the user may still be typing. It may lie outside the range
    // then, and stay there: isValid() tells.
    virtual INumericSpinButton& setValue(long value);
    virtual IRange range() const;
    virtual long value() const;
    Boolean isValid(Boolean checkLocally = false) const override;

    INumericSpinButton& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;

private:
    void requireNumbers(const IExceptionLocation& location) const;
};
