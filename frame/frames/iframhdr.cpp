#include "iframhdr.hpp"
#include "bidimessages.h"
#include "icmdhdr.hpp"
#include "iexcept.hpp"
#include "iframe_bidi.h"
#include "iframe_data.h"
#include "iframe_help.h"
#include "platform/window/dialogs.h"
#include "platform/window/menus.h"

IFrameHandler& IFrameHandler::defaultHandler()
{
    static IFrameHandler& handler = *new IFrameHandler;
    return handler;
}

static IFrameWindow* frameOf(const IEvent& event)
{
    return dynamic_cast<IFrameWindow*>(event.window());
}

// Only a frame that has asked for it, whatever window the message reaches.
static void destroyAsPosted(const IEvent& event)
{
    const IFrameWindow* frame = frameOf(event);
    if (!frame || !IFrameWindowData::of(*frame).has(IFrameWindowData::destructionPosted))
        return;
    if (!WinDestroyWindow(event.handle()))
        IException::throwGUIError(
            "IDESTROYWINDOW",
            IExceptionLocation::in("iframhdr", "IFrameHandler::dispatchHandlerEvent(IEvent&)"));
}

static void restoreOwner(const IEvent& event)
{
    const IWindow* window = event.window();
    auto* owner = window ? dynamic_cast<IFrameWindow*>(window->owner()) : nullptr;
    if (owner && owner->isMinimized())
        owner->restore();
}

// What all that lies in the frame shows, if the program has set it.
static IEventResult pointerFor(const IEvent& event)
{
    const IFrameWindow* frame = frameOf(event);
    const IPointerHandle pointer = frame ? frame->mousePointer() : IPointerHandle();
    return pointer ? IEventResult(pointer.value()) : event.parameter2();
}

IBase::Boolean IFrameHandler::dispatchHandlerEvent(IEvent& event)
{
    auto offer = [&](Boolean (IFrameHandler::*callback)(IFrameEvent&)) {
        return offerAs<IFrameEvent>(
            event, [&](IFrameEvent& own) { return own.frame() && (this->*callback)(own); });
    };
    const bool isLast = this == &defaultHandler(); // of the frame's handlers, however many it has

    switch (event.eventId()) {
    case WM_DESTROY:
        frameDestroyed(event);
        return false;
    case WM_CLOSE:
        return requestClose(event);
    case WM_SYSCOMMAND:
        return event.parameter1().lowHalf() == SC_CLOSE && requestClose(event);
    case destroyFrame:
        destroyAsPosted(event);
        return true;
    case WM_SAVEAPPLICATION:
        return offer(&IFrameHandler::saveApplication);

    case WM_ACTIVATE:
        if (!event.parameter1())
            return offer(&IFrameHandler::deactivated);
        if (IFrameWindow* frame = frameOf(event))
            frame->updateFormat();
        return offer(&IFrameHandler::activated);
    case WM_WINDOWPOSCHANGED:
        if (event.parameter2() & AWP_ACTIVATE)
            restoreOwner(event);
        return false;

    case WM_COMMAND:
        return offerAs<ICommandEvent>(event, [&](ICommandEvent& own) { return command(own); });
    case WM_HELP:
        return showHelp(event);
    case WM_DRAWITEM:
    case WM_MEASUREITEM:
        // The client's items are its own business.
        return isLast && event.parameter1().lowHalf() == FID_CLIENT;
    case WM_CONTROLPOINTER:
        if (isLast)
            event.setResult(pointerFor(event));
        return isLast;

    case WM_BIDI_ATTRIBUTES:
    case frameBidiMessage:
    case toolBarBidiMessage:
        if (isLast)
            followBidiChange(event);
        return false;

    case WM_QUERYFRAMECTLCOUNT:
        event.setResult(defaultProcedure(event).word() + extensionCount(frameOf(event)));
        return true;
    case WM_FORMATFRAME:
        return offerAs<IFrameFormatEvent>(event,
                                          [&](IFrameFormatEvent& own) { return format(own); });
    case WM_CALCFRAMERECT:
        return offer(&IFrameHandler::calcRect);
    case WM_PAINT:
        return offer(&IFrameHandler::paint);
    default:
        return false;
    }
}

static bool isCloseEnabled(const IFrameWindow& frame)
{
    const IWindowHandle menu = frame.frameControlHandle(IFrameWindow::systemMenu);
    static constexpr unsigned short deep = 1;
    return !menu ||
           !menu.sendEvent(MM_QUERYITEMATTR, IEventParameter1(SC_CLOSE, deep), MIA_DISABLED);
}

IBase::Boolean IFrameHandler::requestClose(IEvent& event)
{
    const IFrameWindow* frame = frameOf(event);
    if (!frame || (event.eventId() == WM_SYSCOMMAND && !isCloseEnabled(*frame)))
        return false;
    IFrameWindowData::of(*frame).set(IFrameWindowData::closeProcessed);
    return offerAs<IFrameEvent>(event, [this](IFrameEvent& own) { return closed(own); });
}

// What a program's handler leaves to its base class is first for the handlers behind it, the last
// of which is the frame's own.
bool IFrameHandler::isLeftToOthers(IEvent& event) const
{
    IWindow* window = event.dispatchingWindow();
    return this != &defaultHandler() && window && window->dispatchRemainingHandlers(event, false);
}

IBase::Boolean IFrameHandler::closed(IFrameEvent& event)
{
    if (event.eventId() != WM_DESTROY && isLeftToOthers(event))
        return true;
    IFrameWindow* frame = event.frame();
    if (event.window() != frame)
        return true; // it went while a program's handler asked the user
    const bool hasResult = frame->windowUShort(QWS_FLAGS) & FF_DLGDISMISSED;
    if (frame->isModal() && !hasResult)
        frame->dismiss(DIALOG_CANCEL);
    if (event.window() != frame)
        return true; // those who heard of it have deleted the frame
    IFrameWindowData::of(*frame).set(IFrameWindowData::closeProcessed |
                                     IFrameWindowData::closeTold);
    const IWindowHandle client = frame->clientHandle();
    frame->notifyObservers(INotificationEvent(IFrameWindow::closeId, *frame, false));
    if (client) {
        const bool isCommand = event.eventId() == WM_SYSCOMMAND;
        const unsigned short source = isCommand ? event.parameter2().lowHalf() : 0;
        client.sendEvent(WM_SYSCOMMAND, SC_CLOSE, source | ICommandEvent::forwarded);
    }
    if (event.window() == frame && frame->willDestroyOnClose()) {
        IFrameWindowData::of(*frame).set(IFrameWindowData::destructionPosted);
        frame->postEvent(destroyFrame);
    }
    return true;
}

// A frame that goes without having been closed is closed now, whatever its handlers answer or have
// answered before.
void IFrameHandler::frameDestroyed(IEvent& event)
{
    IFrameWindow* frame = frameOf(event);
    if (!frame)
        return;
    const bool isLast = this == &defaultHandler();
    if (!IFrameWindowData::of(*frame).has(isLast ? IFrameWindowData::closeTold
                                                 : IFrameWindowData::closeProcessed)) {
        frame->setDestroyOnClose(false);
        IFrameEvent own(event);
        closed(own);
        if (event.window() != frame)
            return;
    }
    frame->removeFromWindowList();
    if (frame->isModal() && frame->isAutoDeleteObject()) {
        IFrameWindowData::of(*frame).set(IFrameWindowData::deleteAfterModalLoop);
        frame->setAutoDeleteObject(false);
    }
}

IBase::Boolean IFrameHandler::activated(IFrameEvent&) { return false; }
IBase::Boolean IFrameHandler::deactivated(IFrameEvent&) { return false; }
IBase::Boolean IFrameHandler::saveApplication(IFrameEvent&) { return false; }

IBase::Boolean IFrameHandler::command(ICommandEvent& event)
{
    if (isLeftToOthers(event))
        return true;
    const IWindowHandle client = WinWindowFromID(event.handle(), FID_CLIENT);
    if (client)
        event.setResult(client.sendEvent(WM_COMMAND, event.parameter1(),
                                         event.parameter2().lowHalf() | ICommandEvent::forwarded));
    return true;
}
