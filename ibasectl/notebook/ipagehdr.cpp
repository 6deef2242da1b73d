/*
 * Turns the messages of a notebook into typed page events and offers each to the matching virtual
 * method of a page handler. The dispatcher sorts by message, then by window class, then by
 * notification code. The code decides the event class, and that class knows how to read the
 * parameters.
 */
#include "ipagehdr.hpp"
#include "notificationcode.h"
#include "platform/controls/notebook.h"

// Reads the sender's record in place, through the pointer in the second parameter. Record must be
// the type that belongs to the notification code, which is why the dispatcher picks the event
// class by that code.
template <class Record>
static const Record& recordOf(const IEvent& event)
{
    return *reinterpret_cast<const Record*>(event.parameter2().word());
}

INotebook* IPageEvent::notebook() const { return dynamic_cast<INotebook*>(controlWindow()); }
IPageHandle IPageEvent::pageHandle() const
{
    // The notebook is asked at the time of the call, so the answer is the page on top then, not
    // the one when the event was made.
    return controlHandle().sendEvent(BKM_QUERYPAGEID, 0, BKA_TOP).word();
}

IPageHandle IPageSelectEvent::pageHandle() const { return recordOf<PageSelection>(*this).now; }
IPageHandle IPageSelectEvent::previousPageHandle() const
{
    return recordOf<PageSelection>(*this).before;
}

// Here the parameter is the page handle itself and not a pointer to a record.
IPageHandle IPageHelpEvent::pageHandle() const { return parameter2().word(); }

IWindow* IPageRemoveEvent::pageWindow() const
{
    return IWindow::windowWithHandle(recordOf<DeletedPage>(*this).window, true);
}
IBitmapHandle IPageRemoveEvent::tabBitmap() const { return recordOf<DeletedPage>(*this).tab; }

unsigned long IPageDrawItemEvent::itemId() const { return item().handle; }

IBase::Boolean IPageHandler::dispatchHandlerEvent(IEvent& event)
{
    // Other messages leave before their parameters are read as a notification.
    if (event.eventId() != WM_CONTROL && event.eventId() != WM_DRAWITEM)
        return false;
    if (event.eventId() == WM_DRAWITEM)
        return offerAs<IPageDrawItemEvent>(event, [this](auto& tab) {
            // Other controls send WM_DRAWITEM too, so the class is checked before drawTab sees the
            // item.
            return notificationOf(tab).windowClass == CLASS_NOTEBOOK && drawTab(tab);
        });
    const Notification notification = notificationOf(IControlEvent(event));
    if (notification.windowClass != CLASS_NOTEBOOK)
        return false;
    switch (notification.code) {
    case BKN_PAGESELECTED:
        return offerAs<IPageSelectEvent>(event, [this](auto& page) { return select(page); });
    case BKN_NEWPAGESIZE:
        return offerAs<IPageEvent>(event, [this](auto& page) { return resized(page); });
    case BKN_HELP:
        return offerAs<IPageHelpEvent>(event, [this](auto& page) { return help(page); });
    case BKN_PAGEDELETED:
        return offerAs<IPageRemoveEvent>(event, [this](auto& page) { return deleted(page); });
    default:
        return false;
    }
}

// The defaults answer false, so a derived handler overrides just the events it cares about.
IBase::Boolean IPageHandler::help(IPageHelpEvent&) { return false; }
IBase::Boolean IPageHandler::resized(IPageEvent&) { return false; }
IBase::Boolean IPageHandler::deleted(IPageRemoveEvent&) { return false; }
IBase::Boolean IPageHandler::drawTab(IPageDrawItemEvent&) { return false; }
IBase::Boolean IPageHandler::select(IPageSelectEvent&) { return false; }
