/*
 * Shows a message box and translates the button that ended it into a Response. The forms of show()
 * reduce to one another: a severity becomes a style, a resource, an exception or an error becomes
 * text, and the form with plain text and a style does the work. That one gets the caption, calls
 * showMessageBox() and passes the number to responseFor(). The owner is only pointed to and is
 * looked at anew for each box, so it must still exist when show() is called.
 */
#include "imsgbox.hpp"
#include "ierrinfo.hpp"
#include "iexcept.hpp"
#include "imsgbox_help.h"
#include "ithread.hpp"
#include "iwindow.hpp"
#include "librarymessages.h"
#include "platform/window/dialogs.h"
#include "platform/window/frames.h"
#include "styleflags.h"
#include "windowtext.h"
#include <optional>

IMessageBox::IMessageBox(IWindow* owner) : owner(owner) { IThread::current().initializeGUI(); }

IMessageBox& IMessageBox::setTitle(const char* newTitle)
{
    title = newTitle;
    return *this;
}
IMessageBox& IMessageBox::setTitle(const IResourceId& newTitle)
{
    // The loaded string is a temporary, which is enough because the other setTitle() copies the
    // text into title.
    return setTitle(newTitle.resourceLibrary().loadString(newTitle));
}

static IMessageBox::Style styleFor(IMessageBox::Severity severity)
{
    switch (severity) {
    case IMessageBox::information:
        return IMessageBox::informationIcon | IMessageBox::okButton;
    case IMessageBox::warning:
        return IMessageBox::warningIcon | IMessageBox::enterCancelButton;
    case IMessageBox::action:
        return IMessageBox::queryIcon | IMessageBox::retryCancelButton;
    case IMessageBox::recoverableError:
        return IMessageBox::errorIcon | IMessageBox::retryCancelButton;
    case IMessageBox::unrecoverableError:
        return IMessageBox::errorIcon | IMessageBox::okButton;
    }
    // Reached by a value outside the enumeration, such as a number that was cast.
    IException::throwLibraryError(
        LibraryMessage::notPossible,
        IExceptionLocation::in("imsgbox", "IMessageBox::convertSeverity(Severity)"),
        IException::invalidParameter);
    return {};
}

static IMessageBox::Response responseFor(unsigned long button)
{
    switch (button) {
    case DIALOG_ENTER:
        return IMessageBox::enter;
    case DIALOG_OK:
        return IMessageBox::ok;
    case DIALOG_CANCEL:
        return IMessageBox::cancel;
    case DIALOG_ABORT:
        return IMessageBox::abort;
    case DIALOG_RETRY:
        return IMessageBox::retry;
    case DIALOG_IGNORE:
        return IMessageBox::ignore;
    case DIALOG_YES:
        return IMessageBox::yes;
    case DIALOG_NO:
        return IMessageBox::no;
    // The platform's sign that no box could be shown, which becomes an exception and not an answer
    // of the user.
    case DIALOG_ERROR:
        IException::throwGUIError(
            "IMESSAGEBOX",
            IExceptionLocation::in("imsgbox", "IMessageBox::convertResponse(unsigned long)"));
    }
    // A number without a case above is not treated as an error.
    return IMessageBox::otherResponse;
}

// The title of the owner, or of the frame that a control is in.
IString IMessageBox::caption() const
{
    if (title.length() || !owner || owner == IWindow::desktopWindow() ||
        owner == IWindow::objectWindow())
        return title;
    // Climbs from the owner through its parents to the first window with a title bar. For a button
    // on a canvas in a frame, the button and the canvas have none, so the frame's text is taken.
    // If the parents run out first, window is 0 and the caption empty.
    WindowHandle window = ownerInSight(owner->handle());
    while (window && !WinWindowFromID(window, FID_TITLEBAR))
        window = WinQueryWindow(window, QW_PARENT);
    return window ? windowText(IWindowHandle(window)) : IString();
}

unsigned long IMessageBox::showMessageBox(const char* text, const char* caption,
                                          unsigned long helpId, const Style& style)
{
    // The constants must equal the platform's, as the bits are passed on unchanged. Buttons are
    // numbers and not single bits: okCancelButton | retryCancelButton is 1 | 2 = 3, which is
    // abortRetryIgnoreButton. So a style takes one set of buttons, and likewise one icon.
    static_assert(okButton == MB_OK && okCancelButton == MB_OKCANCEL &&
                  retryCancelButton == MB_RETRYCANCEL &&
                  abortRetryIgnoreButton == MB_ABORTRETRYIGNORE && yesNoButton == MB_YESNO &&
                  yesNoCancelButton == MB_YESNOCANCEL && cancelButton == MB_CANCEL &&
                  enterButton == MB_ENTER && enterCancelButton == MB_ENTERCANCEL &&
                  defButton1 == MB_DEFBUTTON1 && defButton2 == MB_DEFBUTTON2 &&
                  defButton3 == MB_DEFBUTTON3 && noIcon == MB_NOICON && queryIcon == MB_QUERY &&
                  warningIcon == MB_WARNING && informationIcon == MB_INFORMATION &&
                  errorIcon == MB_ERROR && applicationModal == MB_APPLMODAL &&
                  systemModal == MB_SYSTEMMODAL && moveable == MB_MOVEABLE);
    // Declared out here so that the help lasts until WinMessageBox() has returned, and made only
    // if there is a help id.
    std::optional<IMessageBoxHelp> help;
    uint32_t flags = style.windowBits();
    if (helpId) {
        help.emplace(owner, helpId);
        flags |= MB_HELP;
    }
    const WindowHandle itsOwner = owner ? ownerInSight(owner->handle()) : 0;
    return WinMessageBox(WINDOW_DESKTOP, itsOwner, text, caption, helpId, flags);
}

IMessageBox::Response IMessageBox::show(const char* text, const Style& style, unsigned long helpId)
{
    // The caption is a temporary string that lives to the end of this statement, and so until the
    // box is closed.
    return responseFor(showMessageBox(text, caption(), helpId, style));
}

IMessageBox::Response IMessageBox::show(const char* text, Severity severity, unsigned long helpId)
{
    // Goes on through a virtual show(), so a derived class that overrides the one with text and
    // style sees these calls too.
    return show(text, styleFor(severity), helpId);
}
IMessageBox::Response IMessageBox::show(const IResourceId& text, Severity severity,
                                        unsigned long helpId)
{
    return show(text, styleFor(severity), helpId);
}

// The text may be a string or a message.
IMessageBox::Response IMessageBox::show(const IResourceId& id, const Style& style,
                                        unsigned long helpId)
{
    IString text = id.resourceLibrary().tryToLoadString(id);
    // An empty string counts as not found, and the same id is then looked up among the messages.
    if (!text.length())
        text = id.resourceLibrary().loadMessage(id);
    return show(text, style, helpId);
}

IMessageBox::Response IMessageBox::show(const IException& exception, unsigned long helpId)
{
    // The box only asks. If the answer is retry, the caller has to repeat the work itself.
    return show(exception.text(), exception.isRecoverable() ? recoverableError : unrecoverableError,
                helpId);
}
IMessageBox::Response IMessageBox::show(const IErrorInfo& error, unsigned long helpId)
{
    return show(error.text(), unrecoverableError, helpId);
}
