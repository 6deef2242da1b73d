// Hears from the help of a frame: errors, questions without an answer, and what the user reads.
//
//   struct Errors : IHelpHandler
//   {
//       Boolean error(IHelpErrorEvent& event) override
//       {
//           return event.error() == IHelpErrorEvent::panelNotFound; // which nobody needs to know
//       }
//   };
#pragma once
#include "ihandler.hpp"

class IFrameWindow;

class IHelpErrorEvent : public IEvent
{
public:
    enum ErrorType {
        moduleNotLoaded,
        noFrameInChain,
        invalidWindow,
        invalidInstance,
        noInstance,
        invalidQueryWindow,
        noHelpTable,
        itemNotFound,
        indexNotFound,
        contentsNotFound,
        libraryNotOpened,
        libraryNotRead,
        libraryNotClosed,
        invalidLibrary,
        noMemory,
        memoryNotFreed,
        panelNotFound,
        databaseNotOpen,
        notInstalled,
        otherError
    };
    explicit IHelpErrorEvent(const IEvent& event) : IEvent(event) {}
    ErrorType error() const;
};

// Nobody has said what explains this item.
class IHelpSubitemNotFoundEvent : public IEvent
{
public:
    explicit IHelpSubitemNotFoundEvent(const IEvent& event) : IEvent(event) {}
    Boolean isWindow() const { return context() == -1; }
    Boolean isFrame() const { return context() == -2; }
    Boolean isMenu() const { return context() == -3; }
    unsigned long topicId() const { return parameter2().lowHalf(); }
    unsigned long subtopicId() const { return parameter2().highHalf(); }

private:
    short context() const { return static_cast<short>(parameter1().lowHalf()); }
};

class IHelpTutorialEvent : public IEvent
{
public:
    explicit IHelpTutorialEvent(const IEvent& event) : IEvent(event) {}
    IString tutorialName() const;
};

// A command of the help window's own menu.
class IHelpMenuBarEvent : public IEvent
{
public:
    explicit IHelpMenuBarEvent(const IEvent& event) : IEvent(event) {}
    unsigned long commandId() const { return parameter1(); }
};

// The user followed a link to the program.
class IHelpInformEvent : public IEvent
{
public:
    explicit IHelpInformEvent(const IEvent& event) : IEvent(event) {}
    unsigned long informId() const { return parameter1(); }
};

class IHelpNotifyEvent : public IEvent
{
public:
    explicit IHelpNotifyEvent(const IEvent& event) : IEvent(event) {}
    IWindowHandle windowHandle() const { return parameter2().word(); }
    unsigned long detail() const { return parameter1().highHalf(); }
};

class IHelpHandler : public IHandler
{
public:
    // Only frames have help.
    IHelpHandler& handleEventsFor(IWindow* window) override;
    IHelpHandler& stopHandlingEventsFor(IWindow* window) override;
    virtual IHelpHandler& handleEventsFor(IFrameWindow* applicationWindow);
    virtual IHelpHandler& stopHandlingEventsFor(IFrameWindow* applicationWindow);
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    // The event's result is the panel that explains the keys.
    virtual Boolean keysHelpId(IEvent& event);
    virtual Boolean subitemNotFound(IHelpSubitemNotFoundEvent& event);
    virtual Boolean noHelp(IEvent& event);         // for the frame as a whole
    virtual Boolean error(IHelpErrorEvent& event); // tells the user
    virtual Boolean tutorial(IHelpTutorialEvent& event);
    virtual Boolean menuBarCommand(IHelpMenuBarEvent& event);
    virtual Boolean inform(IHelpInformEvent& event);
    virtual Boolean informLink(IHelpInformEvent& event);

    // What the help window shows now.
    virtual Boolean helpRequested(IHelpNotifyEvent& event);
    virtual Boolean contentsOpened(IHelpNotifyEvent& event);
    virtual Boolean coverPageOpened(IHelpNotifyEvent& event);
    virtual Boolean pageOpened(IHelpNotifyEvent& event);
    virtual Boolean pageSwapped(IHelpNotifyEvent& event);
    virtual Boolean historyOpened(IHelpNotifyEvent& event);
    virtual Boolean indexOpened(IHelpNotifyEvent& event);
    virtual Boolean searchListOpened(IHelpNotifyEvent& event);
    virtual Boolean libraryOpened(IHelpNotifyEvent& event);

private:
    Boolean notify(IHelpNotifyEvent& event);
};
