/*
 * Creates or wraps a check box window and tells the base class which button kinds it uses.
 * Selecting is left to ISettingButton; the overrides here only keep the type for chained calls.
 */
#include "icheckbx.hpp"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "iexcept.hpp"
#include "platform/controls/button.h"

DEFAULT_STYLE(ICheckBox)

ICheckBox::ICheckBox(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
                     const Style& style)
{
    // Checked first, because the next statement dereferences the parent.
    required(parent, "pwndParent!=0",
             IExceptionLocation::in("icheckbx", CONSTRUCTOR_OF(ICheckBox), 112));
    createControl(id, *parent, owner, initial, style, className(CLASS_BUTTON));
}

ICheckBox::ICheckBox(unsigned long id, IWindow* parent) { wrapWindow(id, parent); }
ICheckBox::ICheckBox(const IWindowHandle& handle) { wrapWindow(handle); }

ISettingButton::Kinds ICheckBox::kinds() const
{
    // The plain kind, the kind that switches itself when clicked, and the style that stands for
    // the second.
    return {BS_CHECKBOX, BS_AUTOCHECKBOX, autoSelect};
}

ICheckBox& ICheckBox::enableAutoSelect(Boolean enable)
{
    ISettingButton::enableAutoSelect(enable);
    return *this;
}
ICheckBox& ICheckBox::disableAutoSelect() { return enableAutoSelect(false); }
