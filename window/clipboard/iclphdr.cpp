/*
 * Passes the messages that the window system sends a clipboard's owner to the handler's virtual
 * methods, with the format's handle turned into its name.
 */
#include "iclphdr.hpp"
#include "iclipbrd.hpp"
#include "platform/window/window.h"

IBase::Boolean IClipboardHandler::dispatchHandlerEvent(IEvent& event)
{
    switch (event.eventId()) {
    case WM_RENDERFMT:
        return renderFormat(event, IClipboard::format(event.parameter1().word()));
    case WM_RENDERALLFMTS:
        return renderAllFormats(event);
    case WM_DESTROYCLIPBOARD:
        return clipboardEmptied(event);
    default:
        return false;
    }
}
