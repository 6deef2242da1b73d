/*
 * Turns WM_MEASUREITEM and WM_DRAWITEM from list boxes into callbacks that a program overrides.
 * dispatchHandlerEvent() passes the first to measure() and the second to draw(); these call the
 * ...Event() functions, which call the simple callbacks such as setItemHeight() and drawItem().
 * Answers travel back in the event's result and, for the selection, in the states of the draw
 * record.
 */
#include "ilbxdraw.hpp"
#include "ilistbas.hpp"
#include "notificationcode.h"

// Equal states, both set or both clear, mean that the selection has not changed and the whole item
// is wanted.
IBase::Boolean IListBoxDrawItemEvent::isDrawItem() const { return item().state == item().oldState; }
IBase::Boolean IListBoxDrawItemEvent::isHighlighted() const
{
    return item().state && !item().oldState;
}
IBase::Boolean IListBoxDrawItemEvent::isUnhighlighted() const
{
    return !item().state && item().oldState;
}
IBase::Boolean IListBoxDrawItemEvent::isSelected() const { return item().state; }

void IMeasureItemEvent::setItemSize(const ISize& size)
{
    // The height goes into the low half and the width into the high half, where itemSize() looks
    // for them. Each has 16 bits, so neither can exceed 65,535.
    setResult(IEventResult(static_cast<unsigned short>(size.height()),
                           static_cast<unsigned short>(size.width())));
}

IListBoxDrawItemHandler& IListBoxDrawItemHandler::handleEventsFor(IBaseListBox* listBox)
{
    // The cast picks the inherited overload; without it this function would call itself without
    // end.
    handleEventsFor(static_cast<IWindow*>(listBox));
    if (IWindow* owner = listBox->owner(); owner && listBox->hasOwnerDrawStyle())
        owner->sendEvent(WM_MEASUREITEM, listBox->id());
    return *this;
}

IBase::Boolean IListBoxDrawItemHandler::dispatchHandlerEvent(IEvent& event)
{
    const auto isFromList = [](const IControlEvent& event) {
        return notificationOf(event).windowClass == CLASS_LISTBOX;
    };
    if (event.eventId() == WM_MEASUREITEM)
        return isFromList(IControlEvent(event)) && measure(event);
    if (event.eventId() != WM_DRAWITEM)
        return false;
    IListBoxDrawItemEvent item(event);
    const bool isDrawn = isFromList(item) && draw(item);
    // The result is set in the event that came in, since item is a separate object made from it.
    if (isDrawn)
        event.setResult(true);
    return isDrawn;
}

// The question may come from the program, so the list box hears the answer here.
IBase::Boolean IListBoxDrawItemHandler::measure(IEvent& event)
{
    IMeasureItemEvent item(event);
    const bool isSet = measureItemEvent(item);
    const ISize size = item.itemSize();
    // A height of 0 is answered as 1. If no callback set a height either, the list box is not sent
    // LM_SETITEMHEIGHT and keeps the one it has.
    if (size.height() == 0)
        item.setItemSize({size.width(), 1});
    if (size.height() != 0 || isSet)
        item.controlHandle().sendEvent(LM_SETITEMHEIGHT, item.itemSize().height());
    event.setResult(item.result());
    return isSet;
}

IBase::Boolean IListBoxDrawItemHandler::draw(IListBoxDrawItemEvent& event)
{
    const bool isDrawn = event.isDrawItem()      ? drawItemEvent(event)
                         : event.isHighlighted() ? highlightItemEvent(event)
                                                 : unhighlightItemEvent(event);
    // Two equal, clear states leave the list box no change of selection to show, so it does not
    // invert what the callback has already drawn.
    if (isDrawn && event.isSelectionDrawn())
        event.item().state = event.item().oldState = 0;
    return isDrawn;
}

IBase::Boolean IListBoxDrawItemHandler::measureItemEvent(IMeasureItemEvent& event)
{
    const ISize size = event.itemSize();
    // The callback gets the current height and may change it in place; the width goes back as it
    // came.
    unsigned long height = size.height();
    const bool isSet = setItemHeight(height);
    event.setItemSize(ISize(size.width(), height));
    return isSet;
}

IBase::Boolean IListBoxDrawItemHandler::drawItemEvent(IListBoxDrawItemEvent& event)
{
    DrawFlag drawn;
    const bool isDrawn = drawItem(event, drawn);
    event.setSelectionDrawn(bool(drawn & drawnSelection));
    return isDrawn;
}

IBase::Boolean IListBoxDrawItemHandler::highlightItemEvent(IListBoxDrawItemEvent& event)
{
    event.setSelectionDrawn(highlightItem(event));
    return event.isSelectionDrawn();
}
IBase::Boolean IListBoxDrawItemHandler::unhighlightItemEvent(IListBoxDrawItemEvent& event)
{
    event.setSelectionDrawn(unhighlightItem(event));
    return event.isSelectionDrawn();
}

IBase::Boolean IListBoxDrawItemHandler::setItemHeight(unsigned long&) { return false; }
IBase::Boolean IListBoxDrawItemHandler::drawItem(IListBoxDrawItemEvent&, DrawFlag&)
{
    return false;
}
IBase::Boolean IListBoxDrawItemHandler::highlightItem(IListBoxDrawItemEvent&) { return false; }
IBase::Boolean IListBoxDrawItemHandler::unhighlightItem(IListBoxDrawItemEvent&) { return false; }
