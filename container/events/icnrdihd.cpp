/*
 * Turns a container's two drawing messages into typed events and offers them to the virtual draw
 * functions. For WM_DRAWITEM, drawPart() chooses the function by the part that is to be drawn;
 * CM_PAINTBACKGROUND goes straight to drawBackground(). The events point into the structures that
 * came with the message, so they shouldn't be kept after the callback.
 */
#include "icnrdihd.hpp"
#include "handlercalls.h"
#include "icnrctl.hpp"
#include "objectrecords.h"
#include "platform/window/window.h"

const OwnedPart& ICnrDrawItemEvent::part() const
{
    // For a container's item this handle is really the address of an OwnedPart.
    return *reinterpret_cast<const OwnedPart*>(item().handle);
}
ICnrObj* ICnrDrawItemEvent::object() const
{
    return part().record ? objectIn(part().record) : nullptr;
}
IContainerColumn* ICnrDrawItemEvent::column() const
{
    // The field's user pointer is cast unchecked, so it must hold an IContainerColumn and nothing
    // else.
    return part().field ? static_cast<IContainerColumn*>(part().field->user) : nullptr;
}
// Null if the item belongs to another kind of control.
ICnrCtl* ICnrDrawItemEvent::container() const { return dynamic_cast<ICnrCtl*>(controlWindow()); }

ICnrDrawItemEvent::ItemPart ICnrDrawItemEvent::itemPart() const
{
    switch (itemId()) {
    case ITEM_TEXT:
        return text;
    case ITEM_ICON:
        return icon;
    case ITEM_EXPANDER:
        return treeIcon;
    case ITEM_TITLE:
        return title;
    default:
        // Any id not named above is taken for a cell or heading of the details view.
        return detailsItem;
    }
}

ICnrPaintBackgroundEvent::ICnrPaintBackgroundEvent(const IEvent& event)
    : IEvent(event), ground(reinterpret_cast<const GroundPaint*>(event.parameter1().word()))
{}
IPresSpaceHandle ICnrPaintBackgroundEvent::presSpaceHandle() const { return ground->space; }
unsigned long ICnrPaintBackgroundEvent::viewWindowId() const { return ground->part; }
IRectangle ICnrPaintBackgroundEvent::backgroundRect() const { return ground->rectangle; }

ICnrDrawHandler::ICnrDrawHandler()
    : ITypedHandler({HANDLER_CALLS("icnrdihd", ICnrDrawHandler, ICnrCtl, 161, 174, 186, 198),
                     "container != 0"})
{}

// The container draws what has no result.
IBase::Boolean ICnrDrawHandler::dispatchHandlerEvent(IEvent& event)
{
    bool isDrawn = false;
    if (event.eventId() == WM_DRAWITEM) {
        ICnrDrawItemEvent part(event);
        // Other controls send this message too, and their item's handle need not lead to an
        // OwnedPart. So the container is checked before a callback can ask for the object or
        // column.
        isDrawn = part.container() && drawPart(part);
    } else if (event.eventId() == CM_PAINTBACKGROUND) {
        ICnrPaintBackgroundEvent ground(event);
        isDrawn = drawBackground(ground);
    }
    if (isDrawn)
        event.setResult(true);
    return isDrawn;
}

IBase::Boolean ICnrDrawHandler::drawPart(ICnrDrawItemEvent& event)
{
    switch (event.itemPart()) {
    case ICnrDrawItemEvent::text:
        return drawText(event);
    case ICnrDrawItemEvent::icon:
        return drawIcon(event);
    case ICnrDrawItemEvent::treeIcon:
        return drawTreeIcon(event);
    case ICnrDrawItemEvent::title:
        return drawTitle(event);
    default:
        return drawDetailsItem(event);
    }
}
