/*
 * Wraps the list box control: its styles, item height, selection of several items, smallest size
 * and notifications. The constructors create a control or take over one that exists, and attach
 * the shared pointer handler that the destructor detaches. Style changes go through switchStyle(),
 * followed by whatever the control needs to show them. Changes of the item height, the font or the
 * least rows and characters report minimumSizeChanged, upon which calcMinimumSize() has a new
 * answer.
 */
#include "ilistbas.hpp"
#include "classnotification.h"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "icolor.hpp"
#include "iexcept.hpp"
#include "ifont.hpp"
#include "ilstbnot.hpp"
#include "imoushdr.hpp"
#include "ireslib.hpp"
#include "librarymessages.h"
#include "platform/controls/listbox.h"
#include "styleflags.h"
#include "windowwatch.h"

constinit const INotificationId IBaseListBox::selectId = "IBaseListBox::select";
constinit const INotificationId IBaseListBox::enterId = "IBaseListBox::enter";

DEFAULT_STYLE(IBaseListBox)

// ---- Making

IBaseListBox::IBaseListBox(unsigned long id, IWindow* parent, IWindow* owner,
                           const IRectangle& initial, const Style& style)
{
    // Checked first, because the parent is dereferenced in the next call.
    required(parent, "pParent!=0",
             IExceptionLocation::in("ilistbas", CONSTRUCTOR_OF(IBaseListBox)));
    createControl(id, *parent, owner, initial, style, className(CLASS_LISTBOX));
    IControlPointerHandler::instance().handleEventsFor(this);
}

IBaseListBox::IBaseListBox(unsigned long id, IWindow* parent)
{
    wrapWindow(id, parent);
    IControlPointerHandler::instance().handleEventsFor(this);
}

IBaseListBox::IBaseListBox(const IWindowHandle& handle)
{
    wrapWindow(handle);
    IControlPointerHandler::instance().handleEventsFor(this);
}

// The handler is shared and outlives the list box, so it has to let go of this window here.
IBaseListBox::~IBaseListBox() { IControlPointerHandler::instance().stopHandlingEventsFor(this); }

unsigned long IBaseListBox::platformStyleBits(const IWindow::Style& style,
                                              Boolean extendedOnly) const
{
    // The style values must equal the control's own bits, because they are copied below by a mask
    // and not translated. A changed value stops the compilation here.
    static_assert(multipleSelect == LS_MULTIPLESEL && drawItem == LS_OWNERDRAW &&
                  noAdjustPosition == LS_NOADJUSTPOS && horizontalScroll == LS_HORZSCROLL &&
                  extendedSelect == LS_EXTENDEDSEL);
    const unsigned long bits = IControl::platformStyleBits(style, extendedOnly);
    // The list box has no extended bits of its own, so a question for those gets just the answer
    // of IControl.
    return extendedOnly ? bits : bits | (style.windowBits() & LS_OPTIONS);
}

// ---- How it works

IBaseListBox& IBaseListBox::enableDrawItem(Boolean enable)
{
    // Nothing is measured or redrawn if the style was already as wanted.
    if (!switchStyle(drawItem.windowBits(), enable))
        return *this;
    const IWindowWatch self(*this);
    // Once the owner draws the items it has to be asked for their height, which
    // IListBoxDrawItemHandler answers. Switching the style off needs no such question.
    if (IWindow* owner = this->owner(); owner && enable)
        owner->sendEvent(WM_MEASUREITEM, id());
    // The owner's code has run in between and may have deleted this object.
    if (!self.isGone())
        refresh();
    return *this;
}
IBaseListBox& IBaseListBox::disableDrawItem() { return enableDrawItem(false); }
IBase::Boolean IBaseListBox::hasOwnerDrawStyle() const { return style() & drawItem.windowBits(); }

// Where one item at most can be selected none is at first.
IBaseListBox& IBaseListBox::allowSeveral(const Style& way, const Style& otherWay, Boolean allow)
{
    switchStyle(way.windowBits(), allow);
    // The selection is kept as long as the other way still allows several items. With both styles
    // set, disableMultipleSelect() leaves it alone; with extendedSelect off as well, it is
    // cleared.
    if (!allow && !(style() & otherWay.windowBits()))
        deselectAll();
    return *this;
}

IBaseListBox& IBaseListBox::enableMultipleSelect(Boolean enable)
{
    return allowSeveral(multipleSelect, extendedSelect, enable);
}
IBaseListBox& IBaseListBox::disableMultipleSelect() { return enableMultipleSelect(false); }
IBase::Boolean IBaseListBox::isMultipleSelect() const
{
    return style() & multipleSelect.windowBits();
}

IBaseListBox& IBaseListBox::enableExtendedSelect(Boolean enable)
{
    return allowSeveral(extendedSelect, multipleSelect, enable);
}
IBaseListBox& IBaseListBox::disableExtendedSelect() { return enableExtendedSelect(false); }
IBase::Boolean IBaseListBox::isExtendedSelect() const
{
    return style() & extendedSelect.windowBits();
}

IBaseListBox& IBaseListBox::enableNoAdjustPosition(Boolean enable)
{
    if (switchStyle(noAdjustPosition.windowBits(), enable))
        refresh();
    return *this;
}
IBaseListBox& IBaseListBox::disableNoAdjustPosition() { return enableNoAdjustPosition(false); }
IBase::Boolean IBaseListBox::isNoAdjustPosition() const
{
    return style() & noAdjustPosition.windowBits();
}
IBase::Boolean IBaseListBox::isHorizontalScroll() const
{
    return style() & horizontalScroll.windowBits();
}

// ---- Items

IBaseListBox& IBaseListBox::setItemText(unsigned long index, const char* text)
{
    changeItemText(index, text);
    return *this;
}
IBaseListBox& IBaseListBox::setItemText(unsigned long index, const IResourceId& text)
{
    return setItemText(index, text.resourceLibrary().loadString(text.id()));
}

IBaseListBox& IBaseListBox::setItemHeight(unsigned long height)
{
    // A height of 0 from the control means that it refused, and the layout is then not reported as
    // changed.
    if (!sendEvent(LM_SETITEMHEIGHT, height))
        IException::throwGUIError(
            "LM_SETITEMHEIGHT",
            IExceptionLocation::in("ilistbas", "IBaseListBox::setItemHeight(unsigned long)"));
    return setLayoutChanged(minimumSizeChanged);
}

IBaseListBox& IBaseListBox::selectAll()
{
    // With single selection each select() would replace the one before, so the call is refused
    // instead of ending with the last item.
    if (!isMultipleSelect() && !isExtendedSelect())
        IException::throwLibraryError(
            LibraryMessage::singleSelectionOnly,
            IExceptionLocation::in("ilistbas", "IBaseListBox::selectAll()"));
    const IWindowWatch self(*this);
    // The count is read once, before the first selection. Each select() can run code of the
    // program, so the loop stops when the object is gone.
    for (unsigned long index = 0, end = count(); index < end && !self.isGone(); ++index)
        select(index);
    return *this;
}

// ---- Look

IBaseListBox& IBaseListBox::setMinimumCharacters(unsigned long characters)
{
    leastCharacters = characters;
    return setLayoutChanged(minimumSizeChanged);
}
IBaseListBox& IBaseListBox::setMinimumRows(unsigned long rows)
{
    leastRows = rows;
    return setLayoutChanged(minimumSizeChanged);
}

IBaseListBox& IBaseListBox::setLayoutChanged(unsigned long flags, unsigned long flagsToClear)
{
    // Row height and character width come from the font, so a new font also makes the smallest
    // size out of date.
    if (flags & fontChanged)
        flags |= minimumSizeChanged;
    IControl::setLayoutChanged(flags, flagsToClear);
    return *this;
}

ISize IBaseListBox::calcMinimumSize() const
{
    static constexpr long borders = 2, room = 2;
    const auto system = [](int32_t value) { return WinQuerySysValue(WINDOW_DESKTOP, value); };
    const IFont font(this);
    const long width = system(SV_CXVSCROLL) + font.avgCharWidth() * leastCharacters;
    // An item height that the control reports goes before that of the font. With the usual 4 rows,
    // a height of 20 gives 4 * 20 + 2 = 82, to which the horizontal scroll bar, if there is one,
    // and two borders are added.
    const long own = sendEvent(LM_QUERYITEMHEIGHT);
    const long row = own ? own : static_cast<long>(font.maxCharHeight());
    const long height = row * static_cast<long>(leastRows) + room +
                        (isHorizontalScroll() ? system(SV_CYHSCROLL) : 0);
    return {width + borders * system(SV_CXBORDER), height + borders * system(SV_CYBORDER)};
}

IColor IBaseListBox::backgroundColor() const
{
    return color(PP_BACKGROUND, IGUIColor(IColor::listBackground));
}

// ---- Observers

IWindowNotifyHandler& IBaseListBox::notifyHandler()
{
    // Made at the first call and never deleted, so it is still there for windows that are
    // destroyed while the program ends.
    static IBaseListBoxNotifyHandler& handler = *new IBaseListBoxNotifyHandler;
    return handler;
}

IBaseListBox& IBaseListBox::enableNotification(Boolean enable)
{
    return enableNotificationOf(*this, enable);
}
