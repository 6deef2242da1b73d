#include "ihelphdr.hpp"
#include "iexcept.hpp"
#include "iframe.hpp"
#include "imsgbox.hpp"
#include "imsgtext.hpp"
#include "platform/help/helpservices.h"

// ---- Events

IHelpErrorEvent::ErrorType IHelpErrorEvent::error() const
{
    static constexpr struct
    {
        unsigned code;
        ErrorType type;
    } errors[] = {
        {0x2013, moduleNotLoaded},    {0x1001, noFrameInChain},   {0x1002, invalidWindow},
        {0x1003, invalidInstance},    {0x1004, invalidInstance},  {0x1005, noInstance},
        {0x1006, noInstance},         {0x1008, noInstance},       {0x100A, noInstance},
        {0x1007, invalidQueryWindow}, {0x1009, noHelpTable},      {0x100B, itemNotFound},
        {0x100C, itemNotFound},       {0x100D, itemNotFound},     {0x2001, indexNotFound},
        {0x2002, contentsNotFound},   {0x2003, libraryNotOpened}, {0x2004, libraryNotRead},
        {0x2005, libraryNotClosed},   {0x2006, invalidLibrary},   {0x2007, noMemory},
        {0x2008, noMemory},           {0x2009, memoryNotFreed},   {0x2010, panelNotFound},
        {0x2011, databaseNotOpen},
    };
    for (const auto& each : errors)
        if (each.code == parameter1().word())
            return each.type;
    return otherError;
}

IString IHelpTutorialEvent::tutorialName() const
{
    return reinterpret_cast<const char*>(parameter1().word());
}

// ---- Attaching

IHelpHandler& IHelpHandler::handleEventsFor(IWindow*)
{
    IException::throwLibraryError(2, IEXCEPTION_LOCATION());
    return *this;
}
IHelpHandler& IHelpHandler::stopHandlingEventsFor(IWindow*)
{
    IException::throwLibraryError(2, IEXCEPTION_LOCATION());
    return *this;
}

static void requireFrame(const IFrameWindow* frame)
{
    if (!frame)
        IException::assertParameter("applicationWindow != 0", IEXCEPTION_LOCATION());
}
IHelpHandler& IHelpHandler::handleEventsFor(IFrameWindow* applicationWindow)
{
    requireFrame(applicationWindow);
    IHandler::handleEventsFor(applicationWindow);
    return *this;
}
IHelpHandler& IHelpHandler::stopHandlingEventsFor(IFrameWindow* applicationWindow)
{
    requireFrame(applicationWindow);
    IHandler::stopHandlingEventsFor(applicationWindow);
    return *this;
}

// ---- Hearing

IBase::Boolean IHelpHandler::dispatchHandlerEvent(IEvent& event)
{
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
    return callback && (this->*callback)(event);
}

IBase::Boolean IHelpHandler::error(IHelpErrorEvent& event)
{
    static constexpr unsigned long title = 80;
    static constexpr unsigned long texts[] = {81, 82, 83, 84, 87, 85, 86, 88, 89,  90,
                                              91, 92, 93, 94, 95, 96, 97, 98, 102, 99};
    IMessageBox box(event.window());
    box.setTitle(messageText(title));
    box.show(messageText(texts[event.error()]), IMessageBox::okButton | IMessageBox::moveable);
    return true;
}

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
