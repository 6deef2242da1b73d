/*
 * Passes the messages for drawing menu items by their owner to the callbacks of
 * IMenuDrawItemHandler. The size is asked for with WM_MEASUREITEM. For WM_DRAWITEM the old and new
 * attributes in the record decide between drawing the whole item and changing its highlight. What
 * the callbacks have done is written back into the same record, where the menu reads what is left
 * for it to do.
 */
#include "imnidraw.hpp"
#include "iwcname.hpp"
#include "platform/window/menus.h"
#include "platform/window/window.h"

IBase::Boolean IMenuDrawItemEvent::isDrawItem() const
{
    // Equal attributes ask for the whole item; a difference means that the highlight has changed.
    return item().attribute == item().oldAttribute;
}
IBase::Boolean IMenuDrawItemEvent::isHighlighted() const
{
    return !isDrawItem() && item().attribute & MIA_HILITED;
}
IBase::Boolean IMenuDrawItemEvent::isUnhighlighted() const
{
    return !isDrawItem() && !(item().attribute & MIA_HILITED);
}
IBase::Boolean IMenuDrawItemEvent::isFramed() const { return item().attribute & MIA_FRAMED; }
IBase::Boolean IMenuDrawItemEvent::isChecked() const { return item().attribute & MIA_CHECKED; }
IBase::Boolean IMenuDrawItemEvent::isDisabled() const { return item().attribute & MIA_DISABLED; }

// Controls ask the same of their owner, some of them without a record.
static bool isFromMenu(const IEvent& event)
{
    // This test comes first, because the second parameter is read as a record only for these two
    // messages.
    if (event.eventId() != WM_MEASUREITEM && event.eventId() != WM_DRAWITEM)
        return false;
    const auto* const item = reinterpret_cast<const OwnerItem*>(event.parameter2().word());
    return item && IWindowClassName(item->window) == className(CLASS_MENU);
}

IBase::Boolean IMenuDrawItemHandler::dispatchHandlerEvent(IEvent& event)
{
    if (!isFromMenu(event))
        return false;
    IMenuDrawItemEvent item(event);
    if (event.eventId() == WM_MEASUREITEM)
        return measure(item);
    // Only a callback that answers true sets the result; otherwise the event is left to others and
    // the menu draws the item.
    const bool isDrawn = item.isDrawItem() ? drawAll(item) : changeHighlight(item);
    if (isDrawn)
        event.setResult(true);
    return isDrawn;
}

IBase::Boolean IMenuDrawItemHandler::measure(IMenuDrawItemEvent& event)
{
    // A callback that answers true without setting a size leaves 1 by 1.
    ISize size(1, 1);
    if (!setSize(event, size))
        return false;
    // Width and height are given as the right and top edges: a size of 60 by 20 sets right to 60
    // and top to 20.
    event.item().rectangle.right = static_cast<int32_t>(size.width());
    event.item().rectangle.top = static_cast<int32_t>(size.height());
    return true;
}

// What is drawn already is no attribute any more.
IBase::Boolean IMenuDrawItemHandler::drawAll(IMenuDrawItemEvent& event)
{
    static constexpr struct
    {
        DrawFlag flag;
        uint32_t attribute;
    } parts[] = {
        {drawnChecked, MIA_CHECKED},
        {drawnHighlight, MIA_HILITED},
        {drawnDisabled, MIA_DISABLED},
    };
    DrawFlag drawn;
    if (!draw(event, drawn))
        return false;
    OwnerItem& item = event.item();
    // Each bit goes from both fields, which were equal and stay so. If an item is checked and
    // disabled and the callback reports drawnChecked, both keep only MIA_DISABLED, and the menu
    // adds just that.
    for (const auto& part : parts)
        if (drawn & part.flag)
            item.attribute = item.oldAttribute &= ~part.attribute;
    return true;
}

IBase::Boolean IMenuDrawItemHandler::changeHighlight(IMenuDrawItemEvent& event)
{
    if (!(event.isHighlighted() ? highlight(event) : unhighlight(event)))
        return false;
    // Cleared in both fields, so that the menu sees no change of highlight left and does not draw
    // it a second time.
    event.item().attribute &= ~uint32_t{MIA_HILITED};
    event.item().oldAttribute &= ~uint32_t{MIA_HILITED};
    return true;
}

// The callbacks answer false unless overridden, which leaves that part to the menu. A handler can
// thus override only those it needs.
IBase::Boolean IMenuDrawItemHandler::setSize(IMenuDrawItemEvent&, ISize&) { return false; }
IBase::Boolean IMenuDrawItemHandler::draw(IMenuDrawItemEvent&, DrawFlag&) { return false; }
IBase::Boolean IMenuDrawItemHandler::highlight(IMenuDrawItemEvent&) { return false; }
IBase::Boolean IMenuDrawItemHandler::unhighlight(IMenuDrawItemEvent&) { return false; }
