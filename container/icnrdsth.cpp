/*
 * Cleans up a container when its window is destroyed, and closes its edit field before it scrolls.
 * Events always go on afterwards.
 */
#include "icnrdsth.h"
#include "icnrctl.hpp"
#include "platform/window/window.h"

ICnrDestroyHandler& ICnrDestroyHandler::instance()
{
    // It is never deleted, so containers destroyed late in the program still find it.
    static ICnrDestroyHandler& handler = *new ICnrDestroyHandler;
    return handler;
}

// The request may wait in the queue already.
static void closeEdit(const IWindowHandle& container)
{
    QueueMessage waiting;
    // Waiting requests are removed first, or they could close a field that is opened later.
    while (WinPeekMsg(0, &waiting, container, CM_CLOSEEDIT, CM_CLOSEEDIT, true))
        ;
    container.sendEvent(CM_CLOSEEDIT);
}

IBase::Boolean ICnrDestroyHandler::dispatchHandlerEvent(IEvent& event)
{
    switch (event.eventId()) {
    case WM_DESTROY:
        if (auto* container = dynamic_cast<ICnrCtl*>(event.controlWindow()))
            container->cleanUp();
        break;
    case WM_VSCROLL:
    case WM_HSCROLL:
        closeEdit(event.handle());
        break;
    }
    return false;
}
