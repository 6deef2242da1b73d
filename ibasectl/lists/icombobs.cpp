/*
 * Joins an entry field with a list in one control. Each constructor creates or wraps a window and
 * ends in initialize(), which stores the type that the later methods go by. The list is worked by
 * messages to the window. For layout, the minimum size includes the list only if it is always in
 * sight; the room for one that drops down is told by defaultEmptyRectangle().
 */
#include "icombobs.hpp"
#include "classnotification.h"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "icbbxnot.hpp"
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "ifont.hpp"
#include "imoushdr.hpp"
#include "ireslib.hpp"
#include "librarymessages.h"
#include "platform/controls/combobox.h"
#include "styleflags.h"

constinit const INotificationId IBaseComboBox::selectId = "IBaseComboBox::select";
constinit const INotificationId IBaseComboBox::enterId = "IBaseComboBox::enter";

DEFAULT_STYLE(IBaseComboBox)

// ---- Making

IBaseComboBox::IBaseComboBox(unsigned long id, IWindow* parent, IWindow* owner,
                             const IRectangle& initial, const Style& style)
{
    const IExceptionLocation location =
        IExceptionLocation::in("icombobs", CONSTRUCTOR_OF(IBaseComboBox));
    // Has to come before createControl(), whose argument dereferences the parent.
    required(parent, "pParent!=0", location);
    // The style needs at least one of the types: compatible alone won't do.
    if (!(style & (simpleType | dropDownType | readOnlyDropDownType)))
        IException::assertParameter(
            "(style & (simpleType | dropDownType | readOnlyDropDownType)) !=0", location);
    createControl(id, *parent, owner, initial, style, className(CLASS_COMBOBOX));
    initialize();
}

IBaseComboBox::IBaseComboBox(unsigned long id, IWindow* parent)
{
    wrapWindow(id, parent);
    initialize();
}

IBaseComboBox::IBaseComboBox(const IWindowHandle& handle)
{
    wrapWindow(handle);
    initialize();
}

// The window has its type for good. The style says so at first only: its bits mean other things to
// an entry field.
void IBaseComboBox::initialize()
{
    // The type is read from the window's own style bits, also for a wrapped window, so these
    // constants have to equal those of the platform.
    static_assert(simpleType == CBS_SIMPLE && dropDownType == CBS_DROPDOWN &&
                  readOnlyDropDownType == CBS_DROPDOWNLIST && compatible == CBS_COMPATIBLE);
    const unsigned long style = this->style();
    // The order decides when several bits are set: 0x2 and 0x4 together give readOnlyDropDown.
    // With neither, the type is simple.
    type = style & readOnlyDropDownType.windowBits() ? readOnlyDropDown
           : style & dropDownType.windowBits()       ? dropDown
                                                     : simple;
    setLayoutChanged(minimumSizeChanged); // a canvas may have asked for it already
    IControlPointerHandler::instance().handleEventsFor(this);
}

// Undoes the registration that initialize() makes for every constructor.
IBaseComboBox::~IBaseComboBox() { IControlPointerHandler::instance().stopHandlingEventsFor(this); }

IBase::Boolean IBaseComboBox::isCompatible() const { return style() & compatible.windowBits(); }

IBaseComboBox& IBaseComboBox::setAlignment(Alignment)
{
    IException::throwLibraryError(
        LibraryMessage::wrongForm,
        IExceptionLocation::in("icombobs", "IBaseComboBox::setAlignment(IEntryField::Alignment)"));
    return *this;
}

// ---- The list

IBaseComboBox& IBaseComboBox::showList(Boolean show)
{
    // A simple list can't be dropped or hidden, and one already in the wanted state gets no
    // message.
    if (type != simple && show != isListShowing())
        sendEvent(CBM_SHOWLIST, show);
    return *this;
}
IBaseComboBox& IBaseComboBox::hideList() { return showList(false); }
IBase::Boolean IBaseComboBox::isListShowing() const { return sendEvent(CBM_ISLISTSHOWING) != 0; }

IBaseComboBox& IBaseComboBox::setItemText(unsigned long index, const char* text,
                                          Boolean updateEntry)
{
    changeItemText(index, text);
    // Comes after the change of the item, so a change that fails with an exception leaves the
    // field as it was.
    if (updateEntry && isSelected(index))
        setText(text);
    return *this;
}
IBaseComboBox& IBaseComboBox::setItemText(unsigned long index, const IResourceId& text,
                                          Boolean updateEntry)
{
    return setItemText(index, text.resourceLibrary().loadString(text.id()), updateEntry);
}

// ---- Layout

IBaseComboBox& IBaseComboBox::setMinimumRows(unsigned long rows)
{
    leastRows = rows;
    setLayoutChanged(minimumSizeChanged);
    return *this;
}

static ISize borders(long number)
{
    return {number * WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER),
            number * WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER)};
}

long IBaseComboBox::listHeight() const
{
    // One border and the rows at the height of the font's tallest character: 4 rows of 16 with a
    // border of 1 make 65.
    return borders(1).height() + IFont(this).maxCharHeight() * leastRows;
}

ISize IBaseComboBox::calcMinimumSize() const
{
    static constexpr ISize room(2, 2);
    // The list adds height only, its width being left to the entry field. With a list of 65 and
    // borders of 1, the field's size grows by 65 + 3 + 2 = 70 in height and 3 + 2 = 5 in width.
    const ISize list(0, type == simple ? listHeight() : 0);
    return IEntryField::calcMinimumSize() + list + borders(3) + room;
}

IRectangle IBaseComboBox::defaultEmptyRectangle() const
{
    if (type == simple)
        return IEntryField::defaultEmptyRectangle();
    const long height = listHeight();
    // The list drops below the field. Native coordinates grow upwards, so a height of 65 spans -65
    // to 0; converted ones grow downwards, so it spans 0 to 65.
    return ICoordinateOrigin::isConversionNeeded() ? IRectangle(0, 0, 0, height)
                                                   : IRectangle(0, -height, 0, 0);
}

// Down to the field's frame, or to the list that is always in sight.
IRectangle IBaseComboBox::layoutRectangle() const
{
    WindowPosition part;
    WinQueryWindowPos(WinWindowFromID(handle(), type == simple ? CBID_LIST : CBID_EDIT), &part);
    // The part's y counts from the bottom of the combo box, so it is the height of what lies
    // below. The field's frame takes two borders of that: a y of 67 with borders of 1 raises the
    // bottom edge by 65.
    const long below = part.y - (type == simple ? 0 : borders(2).height());
    const IRectangle window = nativeRect();
    return ICoordinateOrigin::toApplication(
        {window.left(), window.bottom() + below, window.right(), window.top()}, parentSize());
}

// ---- Observers

IWindowNotifyHandler& IBaseComboBox::notifyHandler()
{
    // Made at the first call and never deleted, so it still exists while static objects are being
    // destroyed.
    static IBaseComboBoxNotifyHandler& handler = *new IBaseComboBoxNotifyHandler;
    return handler;
}

IBaseComboBox& IBaseComboBox::enableNotification(Boolean enable)
{
    return enableNotificationOf(*this, enable);
}
