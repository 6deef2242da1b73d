// Every control class can take over a window that a dialog resource, say, has made.
#include "check.h"
#include "i3statbx.hpp"
#include "ianimbut.hpp"
#include "ibmpctl.hpp"
#include "icheckbx.hpp"
#include "icombobx.hpp"
#include "icustbut.hpp"
#include "ientryfd.hpp"
#include "iexcept.hpp"
#include "igraphbt.hpp"
#include "igroupbx.hpp"
#include "iiconctl.hpp"
#include "ilistbox.hpp"
#include "imle.hpp"
#include "inotebk.hpp"
#include "ioutlbox.hpp"
#include "ipushbut.hpp"
#include "iradiobt.hpp"
#include "iscrobar.hpp"
#include "islider.hpp"
#include "ispinbut.hpp"
#include "ispinnum.hpp"
#include "ispintxt.hpp"
#include "platform/controls/button.h"
#include "platform/controls/spinbutton.h"
#include "platform/controls/static.h"
#include "tests/container/testcontainer.h"
#include <cstring>

// The first is given to the window that canWrap() makes; no child of its frame has the second.
static constexpr unsigned long id = 5, noSuchId = 6;

// Two objects can't have one window. The first keeps it, whoever else has tried.
template <class Control, class... Place>
static void isWrappedBy(const IWindowHandle& window, const Place&... place)
{
    {
        // The place is either a handle or an id with its parent, whichever constructor is to be
        // tried.
        const Control control(place...);
        // An object that took over a window must not destroy it at its own end.
        CHECK(control.handle() == window && !control.isAutoDestroyWindow());
        CHECK_THROWS(IInvalidRequest, Control(place...));
        // The failed attempt mustn't have undone the registration of the first object on its way
        // out.
        CHECK(window.isValid() && IWindow::windowWithHandle(window) == &control);
    }
    // The window lives on without an object, which is also what lets canWrap() wrap the same one
    // again by its id.
    CHECK(window.isValid() && !IWindow::windowWithHandle(window));
}

template <class Control>
static void canWrap(const char* name, ClassNumber kind, uint32_t style = 0)
{
    const check::Case row(name);
    TestFrame frame;
    // A variable of this exact type is needed, as isWrappedBy() deduces the types it hands to the
    // constructor.
    IWindow* const parent = &frame;
    // The window is made by the system directly, so no object knows of it yet.
    const IWindowHandle window =
        WinCreateWindow(frame.handle(), className(kind), "", style | WS_VISIBLE, 10, 10, 200, 100,
                        frame.handle(), WINDOW_TOP, id, nullptr, nullptr);
    isWrappedBy<Control>(window, window);
    CHECK_THROWS(IInvalidParameter, Control(IWindowHandle()));
    // Not every control class need have this constructor. For one without it the branch is
    // discarded and would otherwise not compile.
    if constexpr (std::is_constructible_v<Control, unsigned long, IWindow*>) {
        isWrappedBy<Control>(window, id, parent);
        // An id that isn't found is a failed request, whereas a missing parent, like the null
        // handle above, is a wrong parameter.
        CHECK_THROWS(IInvalidRequest, Control(noSuchId, parent));
        CHECK_THROWS(IInvalidParameter, Control(id, static_cast<IWindow*>(nullptr)));
    }
}

TEST("a control that exists is wrapped by one object at a time, and outlives it")
{
    // Several classes share a window class, and the style then picks the kind: check boxes, radio
    // buttons and custom buttons are all CLASS_BUTTON. Where none is given, the window gets just
    // WS_VISIBLE.
    canWrap<I3StateCheckBox>("I3StateCheckBox", CLASS_BUTTON, BS_AUTO3STATE);
    canWrap<IAnimatedButton>("IAnimatedButton", CLASS_BUTTON, BS_USERBUTTON);
    canWrap<IBitmapControl>("IBitmapControl", CLASS_STATIC, SS_BITMAP);
    canWrap<ICheckBox>("ICheckBox", CLASS_BUTTON, BS_AUTOCHECKBOX);
    canWrap<ICnrCtl>("ICnrCtl", CLASS_CONTAINER);
    // The bits come from the control class itself, so they can't differ from what it uses for this
    // type.
    canWrap<IComboBox>("IComboBox", CLASS_COMBOBOX, IComboBox::dropDownType.windowBits());
    canWrap<ICustomButton>("ICustomButton", CLASS_BUTTON, BS_USERBUTTON);
    canWrap<IEntryField>("IEntryField", CLASS_ENTRYFIELD);
    canWrap<IGraphicPushButton>("IGraphicPushButton", CLASS_BUTTON);
    canWrap<IGroupBox>("IGroupBox", CLASS_STATIC, SS_GROUPBOX);
    canWrap<IIconControl>("IIconControl", CLASS_STATIC, SS_ICON);
    canWrap<IListBox>("IListBox", CLASS_LISTBOX);
    canWrap<IMultiLineEdit>("IMultiLineEdit", CLASS_MLE);
    canWrap<INotebook>("INotebook", CLASS_NOTEBOOK);
    canWrap<INumericSpinButton>("INumericSpinButton", CLASS_SPINBUTTON, SPBS_NUMERICONLY);
    canWrap<IOutlineBox>("IOutlineBox", CLASS_STATIC, SS_FOREGROUNDFRAME);
    // A progress indicator and a slider take over the same kind of window, here even with the same
    // style.
    canWrap<IProgressIndicator>("IProgressIndicator", CLASS_SLIDER);
    canWrap<IPushButton>("IPushButton", CLASS_BUTTON);
    canWrap<IRadioButton>("IRadioButton", CLASS_BUTTON, BS_AUTORADIOBUTTON);
    canWrap<IScrollBar>("IScrollBar", CLASS_SCROLLBAR);
    canWrap<ISlider>("ISlider", CLASS_SLIDER);
    canWrap<ISpinButton>("ISpinButton", CLASS_SPINBUTTON);
    canWrap<IStaticText>("IStaticText", CLASS_STATIC, SS_TEXT);
    canWrap<ITextSpinButton>("ITextSpinButton", CLASS_SPINBUTTON);
}
