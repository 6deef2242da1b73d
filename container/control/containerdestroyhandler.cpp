/*
 * One shared handler watches the messages of containers, and answers false each time so that their
 * usual processing follows.
 */
#include "containerdestroyhandler.h"
#include "icnrctl.hpp"
#include "platform/window/window.h"

ICnrDestroyHandler& ICnrDestroyHandler::instance()
{
    static ICnrDestroyHandler& handler = *new ICnrDestroyHandler;
    return handler;
}

IBase::Boolean ICnrDestroyHandler::dispatchHandlerEvent(IEvent& event)
{
    const unsigned long id = event.eventId();
    if (id != WM_DESTROY && id != WM_VSCROLL && id != WM_HSCROLL && id != WM_SIZE && id != WM_PAINT)
        return false;
    auto* const container = dynamic_cast<ICnrCtl*>(event.window());
    if (container && id == WM_DESTROY) {
        container->cleanUp();
    } else if (container && id == WM_SIZE) {
        container->scrollToSoughtObject();
    } else if (container && id == WM_PAINT) {
        // Once painted, the container forgets the sought object, so a later WM_SIZE doesn't scroll
        // back to it.
        container->soughtObject = nullptr;
    } else if (container) {
        // Must precede CM_CLOSEEDIT, which ends the edit that such requests wait for.
        container->takeRequestsToClose();
        container->sendEvent(CM_CLOSEEDIT);
    }
    return false;
}
