/*
 * Sorts the messages that help sends to a frame by their number, wraps them in an event class
 * where there is one for them, and calls a virtual function for each. What that function answers
 * goes back to the dispatcher. Notices of what the help window shows take a second step through
 * notify(), which picks the function from a table. For errors, IHelpErrorEvent::error() turns the
 * code into a type, and that type chooses the text of the message box.
 */
#include "ihelphdr.hpp"
#include "iexcept.hpp"
#include "iframe.hpp"
#include "imsgbox.hpp"
#include "imsgtext.hpp"
#include "librarymessages.h"
#include "platform/help/helpservices.h"
#include "require.h"

// ---- Events

IHelpErrorEvent::ErrorType IHelpErrorEvent::error() const
{
    // Several codes may share a type: HELP_NO_MEMORY and HELP_NO_MEMORY_2 both become noMemory. A
    // code that has no row here becomes otherError, so the result can be used as an index without
    // a further check.
    static constexpr struct
    {
        unsigned code;
        ErrorType type;
    } errors[] = {
        {HELP_MODULE_NOT_LOADED, moduleNotLoaded},
        {HELP_NO_FRAME_IN_CHAIN, noFrameInChain},
        {HELP_BAD_FRAME, invalidWindow},
        {HELP_BAD_INSTANCE, invalidInstance},
        {HELP_BAD_INSTANCE_2, invalidInstance},
        {HELP_NO_INSTANCE, noInstance},
        {HELP_NO_INSTANCE_2, noInstance},
        {HELP_NO_INSTANCE_3, noInstance},
        {HELP_NO_INSTANCE_4, noInstance},
        {HELP_BAD_QUERY_WINDOW, invalidQueryWindow},
        {HELP_NO_TABLE, noHelpTable},
        {HELP_BAD_ITEM, itemNotFound},
        {HELP_BAD_ITEM_2, itemNotFound},
        {HELP_BAD_ITEM_3, itemNotFound},
        {HELP_NO_INDEX, indexNotFound},
        {HELP_NO_CONTENTS, contentsNotFound},
        {HELP_LIBRARY_NOT_OPENED, libraryNotOpened},
        {HELP_LIBRARY_NOT_READ, libraryNotRead},
        {HELP_LIBRARY_NOT_CLOSED, libraryNotClosed},
        {HELP_BAD_LIBRARY, invalidLibrary},
        {HELP_NO_MEMORY, noMemory},
        {HELP_NO_MEMORY_2, noMemory},
        {HELP_MEMORY_NOT_FREED, memoryNotFreed},
        {HELP_PANEL_NOT_FOUND, panelNotFound},
        {HELP_NOTHING_OPEN, databaseNotOpen},
    };
    for (const auto& each : errors)
        if (each.code == parameter1().word())
            return each.type;
    return otherError;
}

IString IHelpTutorialEvent::tutorialName() const
{
    // The parameter holds the address of a zero-terminated string, not a number.
    return reinterpret_cast<const char*>(parameter1().word());
}

// ---- Attaching

IHelpHandler& IHelpHandler::handleEventsFor(IWindow*)
{
    // The static type of the pointer decides: even a frame ends up here when it is passed as
    // IWindow*. Callers must pass an IFrameWindow* to reach the overload that attaches.
    IException::throwLibraryError(LibraryMessage::wrongForm, IEXCEPTION_LOCATION());
    return *this;
}
IHelpHandler& IHelpHandler::stopHandlingEventsFor(IWindow*)
{
    IException::throwLibraryError(LibraryMessage::wrongForm, IEXCEPTION_LOCATION());
    return *this;
}

IHelpHandler& IHelpHandler::handleEventsFor(IFrameWindow* applicationWindow)
{
    required(applicationWindow, "applicationWindow != 0", IEXCEPTION_LOCATION());
    // The base class has to be named. Its function takes an IWindow*, and a virtual call with that
    // type would come back to the override above, which throws.
    IHandler::handleEventsFor(applicationWindow);
    return *this;
}
IHelpHandler& IHelpHandler::stopHandlingEventsFor(IFrameWindow* applicationWindow)
{
    required(applicationWindow, "applicationWindow != 0", IEXCEPTION_LOCATION());
    IHandler::stopHandlingEventsFor(applicationWindow);
    return *this;
}

// ---- Hearing

IBase::Boolean IHelpHandler::dispatchHandlerEvent(IEvent& event)
{
    // keysHelpId() and noHelp() get the event itself, so a result that they set is in the caller's
    // event at once. The others see it through an object of their own event class.
    switch (event.eventId()) {
    case HM_ERROR:
        return offerAs<IHelpErrorEvent>(event, [this](auto& help) { return error(help); });
    case HM_HELPSUBITEM_NOT_FOUND:
        return offerAs<IHelpSubitemNotFoundEvent>(
            event, [this](auto& help) { return subitemNotFound(help); });
    case HM_QUERY_KEYS_HELP:
        return keysHelpId(event);
    case HM_TUTORIAL:
        return offerAs<IHelpTutorialEvent>(event, [this](auto& help) { return tutorial(help); });
    case HM_EXT_HELP_UNDEFINED:
        return noHelp(event);
    case HM_CONTROL:
        return offerAs<IHelpMenuBarEvent>(event,
                                          [this](auto& help) { return menuBarCommand(help); });
    case HM_INFORM:
        return offerAs<IHelpInformEvent>(event, [this](auto& help) { return inform(help); });
    case HM_NOTIFY:
        return offerAs<IHelpNotifyEvent>(event, [this](auto& help) { return notify(help); });
    default:
        return false;
    }
}

IBase::Boolean IHelpHandler::notify(IHelpNotifyEvent& event)
{
    using Callback = Boolean (IHelpHandler::*)(IHelpNotifyEvent&);
    // The position is the notice number, so the empty places must stay: 2 calls pageOpened(), 9
    // and 10 call nothing, and 11 calls helpRequested(). A number from 12 on lies past the end and
    // is ignored like the empty ones.
    static constexpr Callback callbacks[] = {nullptr,
                                             &IHelpHandler::coverPageOpened,
                                             &IHelpHandler::pageOpened,
                                             &IHelpHandler::pageSwapped,
                                             &IHelpHandler::contentsOpened,
                                             &IHelpHandler::indexOpened,
                                             &IHelpHandler::historyOpened,
                                             &IHelpHandler::searchListOpened,
                                             &IHelpHandler::libraryOpened,
                                             nullptr,
                                             nullptr,
                                             &IHelpHandler::helpRequested};
    const unsigned notice = event.parameter1().lowHalf();
    const Callback callback = notice < std::size(callbacks) ? callbacks[notice] : nullptr;
    // The call through the member pointer is still virtual, so the override of a derived handler
    // runs. Without a callback the answer is false.
    return callback && (this->*callback)(event);
}

IBase::Boolean IHelpHandler::error(IHelpErrorEvent& event)
{
    using namespace LibraryMessage;
    // Indexed by ErrorType, so both lists must keep the same order and length. For example,
    // panelNotFound is 16 and finds noHelpPage; otherError is 19 and finds the last text,
    // helpNotShown.
    static constexpr Number texts[] = {
        helpPartNotLoaded, noHelpInGroup,   helpNotJoined,     helpWindowInvalid,
        noHelpWindow,      noHelpForWindow, noHelpTable,       noHelpForItem,
        noHelpIndex,       noHelpContents,  helpFileNotOpened, helpFileNotRead,
        helpFileNotClosed, notHelpFile,     noMemoryForHelp,   helpMemoryNotReleased,
        noHelpPage,        noHelpFileOpen,  noHelpSystem,      helpNotShown};
    IMessageBox box(event.window());
    box.setTitle(messageText(helpTitle));
    box.show(messageText(texts[event.error()]), IMessageBox::okButton | IMessageBox::moveable);
    // The user has been told, so the event counts as handled. An override that answers true
    // without a box keeps the error quiet.
    return true;
}

// Either function may be overridden. One that replaces inform() must call informLink() itself if
// that is still to be heard.
IBase::Boolean IHelpHandler::inform(IHelpInformEvent& event) { return informLink(event); }
IBase::Boolean IHelpHandler::informLink(IHelpInformEvent&) { return false; }
IBase::Boolean IHelpHandler::keysHelpId(IEvent&) { return false; }
IBase::Boolean IHelpHandler::subitemNotFound(IHelpSubitemNotFoundEvent&) { return false; }
IBase::Boolean IHelpHandler::noHelp(IEvent&) { return false; }
IBase::Boolean IHelpHandler::tutorial(IHelpTutorialEvent&) { return false; }
IBase::Boolean IHelpHandler::menuBarCommand(IHelpMenuBarEvent&) { return false; }
IBase::Boolean IHelpHandler::helpRequested(IHelpNotifyEvent&) { return false; }
IBase::Boolean IHelpHandler::contentsOpened(IHelpNotifyEvent&) { return false; }
IBase::Boolean IHelpHandler::coverPageOpened(IHelpNotifyEvent&) { return false; }
IBase::Boolean IHelpHandler::pageOpened(IHelpNotifyEvent&) { return false; }
IBase::Boolean IHelpHandler::pageSwapped(IHelpNotifyEvent&) { return false; }
IBase::Boolean IHelpHandler::historyOpened(IHelpNotifyEvent&) { return false; }
IBase::Boolean IHelpHandler::indexOpened(IHelpNotifyEvent&) { return false; }
IBase::Boolean IHelpHandler::searchListOpened(IHelpNotifyEvent&) { return false; }
IBase::Boolean IHelpHandler::libraryOpened(IHelpNotifyEvent&) { return false; }
