// Takes part while the user chooses a file.
//
//   struct SmallNames : IFileDialogHandler
//   {
//       Boolean filterFile(const IString& name, IWindow*) override { return name.length() < 20; }
//   };
#pragma once
#include "ihandler.hpp"

class IFileDialog;

class IFileDialogEvent : public IEvent
{
public:
    explicit IFileDialogEvent(const IEvent& event) : IEvent(event) {}
    IString fileName() const;
};

class IFileDialogHandler : public IHandler
{
public:
    using IHandler::handleEventsFor, IHandler::stopHandlingEventsFor;
    virtual IFileDialogHandler& handleEventsFor(IFileDialog* fileDialog);
    virtual IFileDialogHandler& stopHandlingEventsFor(IFileDialog* fileDialog);
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    // Whether the file is listed. The event's result says so, whatever is answered.
    virtual Boolean filter(IFileDialogEvent& event);
    virtual Boolean filterFile(const IString& fileName, IWindow* window);
    // Whether the user may choose it, by its full name.
    virtual Boolean validate(IFileDialogEvent& event);
    virtual Boolean validateFile(const IString& fileName, IWindow* window);
    virtual Boolean modelessDialogEnded(IFileDialog* endingDialog);
};
