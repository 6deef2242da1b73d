/*
 * Lets ready-made system dialogs behave as frame windows whose creation is left to a derived
 * class. dispatchMessage() is the way in: it ties object and window together at WM_INITDLG, offers
 * messages to the handlers, and passes what they leave to the default procedure. The hooks
 * windowStarts() and windowEnds() run before the handlers see the message that caused them.
 */
#include "istddlg.hpp"
#include "icoordsy.hpp"
#include "idynlib.hpp"
#include "iframhdr.hpp"
#include "platform/dialogs/standarddialogs.h"
#include "platform/window/dialogs.h"

void* IStandardDialog::entryPoint(const char* name)
{
    // Loaded at the first call. The object is never deleted, so no destructor can unload the
    // module while an address from it is still in use.
    static IDynamicLinkLibrary& dialogs = *new IDynamicLinkLibrary(STANDARD_DIALOGS);
    return dialogs.procAddress(name);
}

void IStandardDialog::takeText(IString& text, const IResourceId& id)
{
    const IString loaded = id.resourceLibrary().tryToLoadString(id);
    if (loaded.length())
        text = loaded;
}

static constexpr unsigned long resourceId = 1000;
IStandardDialog::IStandardDialog() : IFrameWindow(IResourceId(resourceId), deferCreation) {}

IStandardDialog::~IStandardDialog() = default;

IBase::Boolean IStandardDialog::okPressed() const { return dialogResult() == DIALOG_OK; }

void IStandardDialog::windowStarts()
{
    if (handler)
        handler->handleEventsFor(this);
}

void IStandardDialog::takePlace(const IPoint& place, std::int16_t& x, std::int16_t& y) const
{
    IPoint corner = place;
    // The conversion takes a whole rectangle, since the lower corner depends on the dialog's
    // height as well as on the place.
    if (ICoordinateOrigin::isConversionNeeded())
        corner = ICoordinateOrigin::toNative(IRectangle(place, size()), parentSize()).bottomLeft();
    x = static_cast<std::int16_t>(corner.x());
    y = static_cast<std::int16_t>(corner.y());
}

// A handler deletes the dialog while its window goes. Else that calls its own procedure afterwards.
void IStandardDialog::finishDialog()
{
    IEvent last(handle(), WM_DESTROY, 0ul, 0ul);
    defaultProcedure(last);
}

// Buttons and closing are the dialog's own business.
static bool isForHandlers(unsigned message)
{
    return message != WM_COMMAND && message != WM_SYSCOMMAND && message != WM_CLOSE;
}

unsigned long IStandardDialog::dispatchMessage(unsigned long window, unsigned message,
                                               unsigned long parameter1, unsigned long parameter2)
{
    if (message == WM_INITDLG) {
        addToWindowSet(this, window);
        addHandler(&IFrameHandler::defaultHandler());
        windowStarts();
    }
    if (message == WM_DESTROY)
        windowEnds();
    IEvent event(window, message, parameter1, parameter2);
    // The object is looked up before the member call below. The event is a local, so its result
    // can be read even when the dialog has gone.
    if (isForHandlers(message) && (dispatch(event) || !isWindowObject(this)))
        return event.result(); // maybe a handler has deleted this dialog
    defaultProcedure(event);
    return event.result();
}
