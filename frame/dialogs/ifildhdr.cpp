/*
 * Turns what a file dialog asks while it lists files and checks a choice into calls of methods
 * that a program overrides. dispatchHandlerEvent() wraps the event and hands it to filter() or
 * validate(), which pass the name on to filterFile() or validateFile() and keep the answer as the
 * wrapper's result. That result is then copied back to the event, where the dialog finds it.
 */
#include "ifildhdr.hpp"
#include "iexcept.hpp"
#include "ifiledlg.hpp"
#include "platform/dialogs/standarddialogs.h"
#include "require.h"

IString IFileDialogEvent::fileName() const
{
    return reinterpret_cast<const char*>(parameter1().word());
}

IFileDialogHandler& IFileDialogHandler::handleEventsFor(IFileDialog* fileDialog)
{
    required(fileDialog, "fileDialog != 0", IEXCEPTION_LOCATION());
    IHandler::handleEventsFor(fileDialog);
    return *this;
}
IFileDialogHandler& IFileDialogHandler::stopHandlingEventsFor(IFileDialog* fileDialog)
{
    required(fileDialog, "fileDialog != 0", IEXCEPTION_LOCATION());
    IHandler::stopHandlingEventsFor(fileDialog);
    return *this;
}

// A refusal counts at once; the dialog itself refuses nothing.
IBase::Boolean IFileDialogHandler::dispatchHandlerEvent(IEvent& event)
{
    IFileDialogEvent file(event);
    // Begins as accepted, so an override of filter() that sets no result refuses nothing.
    file.setResult(true);
    Boolean isHandled = false;
    switch (event.eventId()) {
    case WM_DESTROY:
        if (auto* dialog = dynamic_cast<IFileDialog*>(event.window());
            dialog && dialog->isModeless())
            modelessDialogEnded(dialog);
        // The answer of modelessDialogEnded() is dropped, and other handlers still hear of the
        // end.
        return false;
    case FDM_FILTER:
        isHandled = filter(file);
        break;
    case FDM_VALIDATE:
        isHandled = validate(file);
        break;
    default:
        return false;
    }
    event.setResult(file.result());
    // If filterFile() answers false, filter() still answers false, but !false makes this true.
    return isHandled || !file.result();
}

IBase::Boolean IFileDialogHandler::filter(IFileDialogEvent& event)
{
    event.setResult(filterFile(event.fileName(), event.window()));
    return false;
}
IBase::Boolean IFileDialogHandler::validate(IFileDialogEvent& event)
{
    event.setResult(validateFile(event.fileName(), event.window()));
    return false;
}
IBase::Boolean IFileDialogHandler::filterFile(const IString&, IWindow*) { return true; }
IBase::Boolean IFileDialogHandler::validateFile(const IString&, IWindow*) { return true; }
IBase::Boolean IFileDialogHandler::modelessDialogEnded(IFileDialog*) { return true; }
