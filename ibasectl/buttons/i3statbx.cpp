/*
 * Creates or wraps a button window with a third state. The window itself holds the state:
 * setIndeterminate() and isIndeterminate() set and ask it by message, so nothing has to be kept in
 * step here.
 */
#include "i3statbx.hpp"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "iexcept.hpp"
#include "platform/controls/button.h"

DEFAULT_STYLE(I3StateCheckBox)

I3StateCheckBox::I3StateCheckBox(unsigned long id, IWindow* parent, IWindow* owner,
                                 const IRectangle& initial, const Style& style)
{
    required(parent, "pwndParent!=0",
             IExceptionLocation::in("i3statbx", CONSTRUCTOR_OF(I3StateCheckBox), 109));
    createControl(id, *parent, owner, initial, style, className(CLASS_BUTTON));
}

I3StateCheckBox::I3StateCheckBox(unsigned long id, IWindow* parent) { wrapWindow(id, parent); }
I3StateCheckBox::I3StateCheckBox(const IWindowHandle& handle) { wrapWindow(handle); }

ISettingButton::Kinds I3StateCheckBox::kinds() const
{
    // The plain kind, the kind that changes its state by itself, and the style that selects
    // between them.
    return {BS_3STATE, BS_AUTO3STATE, autoSelect};
}

I3StateCheckBox& I3StateCheckBox::enableAutoSelect(Boolean enable)
{
    // The base does the work; the override only narrows the type for chained calls.
    ISettingButton::enableAutoSelect(enable);
    return *this;
}
I3StateCheckBox& I3StateCheckBox::disableAutoSelect() { return enableAutoSelect(false); }

I3StateCheckBox& I3StateCheckBox::setIndeterminate()
{
    if (!isIndeterminate())
        sendEvent(BM_SETCHECK, CHECK_INDETERMINATE);
    return *this;
}
IBase::Boolean I3StateCheckBox::isIndeterminate() const
{
    // Compares for equality, because a checked box answers a value other than 0, too.
    return sendEvent(BM_QUERYCHECK) == CHECK_INDETERMINATE;
}
