/*
 * Wraps the platform's radio button on top of the shared setting button, which learns the platform
 * kinds from kinds(). Cursor selection lives in a style bit of the window, and the selected index
 * is asked of the platform each time, so nothing is cached here.
 */
#include "iradiobt.hpp"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "iexcept.hpp"
#include "platform/controls/button.h"
#include "styleflags.h"

DEFAULT_STYLE(IRadioButton)

IRadioButton::IRadioButton(unsigned long id, IWindow* parent, IWindow* owner,
                           const IRectangle& initial, const Style& style)
{
    required(parent, "parent!=0",
             IExceptionLocation::in("iradiobt", CONSTRUCTOR_OF(IRadioButton), 120));
    createControl(id, *parent, owner, initial, style, className(CLASS_BUTTON));
}

IRadioButton::IRadioButton(unsigned long id, IWindow* parent) { wrapWindow(id, parent); }
IRadioButton::IRadioButton(const IWindowHandle& handle) { wrapWindow(handle); }

ISettingButton::Kinds IRadioButton::kinds() const
{
    static_assert(noCursorSelect == BS_NOCURSORSELECT);
    return {BS_RADIOBUTTON, BS_AUTORADIOBUTTON, autoSelect};
}

IRadioButton& IRadioButton::enableAutoSelect(Boolean enable)
{
    // The base class does the work; the override exists to return the derived type for chained
    // calls.
    ISettingButton::enableAutoSelect(enable);
    return *this;
}
IRadioButton& IRadioButton::disableAutoSelect() { return enableAutoSelect(false); }

IRadioButton& IRadioButton::enableCursorSelect(Boolean enable)
{
    switchStyle(noCursorSelect.windowBits(), !enable);
    return *this;
}
IRadioButton& IRadioButton::disableCursorSelect() { return enableCursorSelect(false); }
IBase::Boolean IRadioButton::allowsCursorSelect() const
{
    // The bit counts just for auto-select buttons: without that style the answer is true even when
    // noCursorSelect is set.
    return !isAutoSelect() || !(style() & noCursorSelect.windowBits());
}

long IRadioButton::selectedIndex() const
{
    // Made signed, since -1 stands for no selection.
    return static_cast<long>(sendEvent(BM_QUERYCHECKINDEX).word());
}
