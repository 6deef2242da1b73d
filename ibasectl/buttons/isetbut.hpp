// Buttons that hold a state: radio buttons and check boxes. One that selects itself changes with
// each click; the state of any other is the program's business.
#pragma once
#include "ibutton.hpp"

class ISettingButton : public IButton
{
public:
    static const INotificationId selectId;

    // Observers hear of it, an ISelectHandler only of what the user selects. They hear when the
    // caller is through, by a posted event, unlike those of sliders and texts.
    virtual ISettingButton& select(Boolean select = true);
    virtual ISettingButton& deselect();
    Boolean isSelected() const;

    virtual ISettingButton& enableAutoSelect(Boolean enable = true);
    virtual ISettingButton& disableAutoSelect();
    virtual Boolean isAutoSelect() const;

    ISettingButton& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
    ISize calcMinimumSize() const override;

protected:
    // The window system's kinds of button for a class, and the style that chooses the second one.
    struct Kinds
    {
        unsigned long plain, selfSelecting;
        IStyleBits selfSelectingStyle;
    };
    ISettingButton() = default;
    // None when the class supplies the functions for selecting itself.
    virtual Kinds kinds() const { return {}; }
};
