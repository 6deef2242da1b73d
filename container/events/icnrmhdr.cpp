/*
 * Opens pop-up menus when a container asks for one, and marks what the menu is about. openMenu
 * turns the container's notification into a menu event, notes the object and has the menu made;
 * the emphasis follows only if there is one. The noted object stays until menuEnded, and both
 * emphasis methods go by it: null stands for the container as a whole. Commands are passed on by
 * passCommand.
 */
#include "icnrmhdr.hpp"
#include "handlercalls.h"
#include "icnrctl.hpp"
#include "notificationcode.h"
#include "objectrecords.h"
#include "passcommand.h"
#include "platform/window/frames.h"
#include <utility>

ICnrMenuHandler::ICnrMenuHandler()
    : ITypedHandler({HANDLER_CALLS("icnrmhdr", ICnrMenuHandler, ICnrCtl, 306, 320, 329, 337),
                     "container != 0"})
{}

IBase::Boolean ICnrMenuHandler::dispatchHandlerEvent(IEvent& event)
{
    switch (event.eventId()) {
    case WM_COMMAND:
    case WM_SYSCOMMAND:
        return event.window() && passCommand(event, *event.window());
    case WM_CONTROL:
        return notificationOf(IControlEvent(event)) == Notification{CLASS_CONTAINER, CNN_MENU} &&
               openMenu(event);
    case WM_CONTEXTMENU: // the container asks by its own notification
        return false;
    default:
        return IMenuHandler::dispatchHandlerEvent(event);
    }
}

IBase::Boolean ICnrMenuHandler::openMenu(IEvent& event)
{
    PelPoint pointer{};
    const WindowHandle container = IControlEvent(event).controlHandle();
    // The position is that of the message, not of the pointer now, which may have moved on. It
    // comes in desktop coordinates and has to be mapped to the container's, in which the menu
    // event carries it.
    WinQueryMsgPos(0, &pointer);
    WinMapWindowPoints(WINDOW_DESKTOP, container, &pointer, 1);
    IMenuEvent menu(IEvent(
        container, WM_CONTEXTMENU,
        countAndFlags(static_cast<unsigned>(pointer.x), static_cast<unsigned>(pointer.y)), 1ul));
    // This has to be set before the request, because makePopUpMenu asks menuObject() what to
    // offer.
    object = objectIn(event.parameter2());
    if (!popUpMenuRequested(menu))
        return false;
    showSourceEmphasis(menu);
    event.setResult(1);
    return true;
}

IBase::Boolean ICnrMenuHandler::menuEnded(IMenuEvent& event)
{
    const IWindow* const menu = IWindow::windowWithHandle(event.parameter2().word(), true);
    // The end of the menu with the id FID_MENU, a frame's menu bar, must not take the emphasis
    // from the objects.
    if (menu && menu->id() != FID_MENU) {
        hideSourceEmphasis(event);
        // It is cleared last, since removeSourceEmphasis still needs it to tell the container's
        // own emphasis from that of objects.
        object = nullptr;
    }
    return false;
}

// ---- Emphasis

void ICnrMenuHandler::addSourceEmphasis(IMenuEvent& event)
{
    auto* const container = dynamic_cast<ICnrCtl*>(event.window());
    if (!container)
        return;
    if (!object) {
        container->showSourceEmphasis();
        return;
    }
    if (!container->containsObject(object)) // whoever opened the menu may have removed it
        return;
    // With A and B selected, a menu on C marks C alone, while a menu on A marks both A and B.
    if (!container->isSelected(object)) {
        container->showSourceEmphasis(object);
        return;
    }
    ICnrCtl::ObjectCursor selected(*container, ICnrCtl::ObjectCursor::selected);
    while (ICnrObj* other = selected.next())
        container->showSourceEmphasis(other);
}
void ICnrMenuHandler::removeSourceEmphasis(IMenuEvent& event)
{
    auto* const container = dynamic_cast<ICnrCtl*>(event.window());
    if (!container)
        return;
    if (!object) {
        container->hideSourceEmphasis();
        return;
    }
    // Whatever has it: the menu's object may have gone meanwhile, or others may be selected.
    IEventData from = CONTAINER_FIRST;
    // Each search goes on from the record found before. If A and C are marked, the first query
    // finds A, the one from A finds C, and the one from C finds nothing and ends the loop.
    while (ICnrObj* const source = objectIn(container->sendEvent(
               CM_QUERYRECORDEMPHASIS, from, static_cast<unsigned long>(RECORD_SOURCE)))) {
        container->hideSourceEmphasis(source);
        from = recordBefore(source);
    }
}
