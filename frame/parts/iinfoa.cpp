/*
 * Follows the menu messages of one or more frames and shows a text for the highlighted item in a
 * window below the client of the first frame. WM_MENUSELECT arrives in dispatchHandlerEvent(),
 * which deals with closing menus itself and then passes the message to IMenuHandler;
 * menuSelected() picks the text for an item. Item texts and the three texts set by the program all
 * go through showText(), which also records whether the line now belongs to a menu. Showing a text
 * can end in the deletion of the object, so code that goes on afterwards asks an IWindowWatch
 * first.
 */
#include "iinfoa.hpp"
#include "iapp.hpp"
#include "idynlib.hpp"
#include "iexcept.hpp"
#include "iframe.hpp"
#include "iinfoa_messages.h"
#include "iwcname.hpp"
#include "librarymessages.h"
#include "platform/window/window.h"
#include "require.h"
#include "windowwatch.h"

// constinit has these ready before constructors of static objects run, so such objects can already
// compare ids.
constinit const INotificationId IInfoArea::inactiveTextId = "IInfoArea::inactiveText";
constinit const INotificationId IInfoArea::disabledTextId = "IInfoArea::disabledText";
constinit const INotificationId IInfoArea::missingTextId = "IInfoArea::missingText";
constinit const INotificationId IInfoArea::resourceLibraryId = "IInfoArea::resourceLibrary";

// The frame must exist: it becomes the parent, through which the destructor finds it again.
IInfoArea::IInfoArea(IFrameWindow* frame, unsigned long id)
    : IStaticText(id, frame, frame, {}, visible | left | top | fillBackground)
{
    attachTo(*frame);
}
IInfoArea::IInfoArea(IFrameWindow* frame, const char* resourceLibrary, unsigned long id)
    : IInfoArea(frame, id)
{
    IInfoArea::setResourceLibrary(resourceLibrary);
}
IInfoArea::IInfoArea(IFrameWindow* frame, const IModuleHandle& resourceLibrary, unsigned long id)
    : IInfoArea(frame, id)
{
    IInfoArea::setResourceLibrary(resourceLibrary);
}
IInfoArea::IInfoArea(IFrameWindow* frame, unsigned long id, const char* resourceLibrary)
    : IInfoArea(frame, resourceLibrary, id)
{}

IInfoArea::~IInfoArea()
{
    // Once the window is gone there is nothing left to detach. Frames added later by
    // handleEventsFor() are not touched here.
    auto* frame = isValid() ? dynamic_cast<IFrameWindow*>(parent()) : nullptr;
    if (!frame)
        return;
    frame->removeExtension(this);
    // The base class is named because this class's own overrides for IWindow* throw.
    IMenuHandler::stopHandlingEventsFor(frame);
    IMenuHandler::stopHandlingEventsFor(static_cast<IWindow*>(this));
}

void IInfoArea::attachTo(IFrameWindow& frame)
{
    static constexpr unsigned long expectedLength = 80;
    setLimit(expectedLength);
    frame.addExtension(this, IFrameWindow::belowClient, IFrameWindow::thinLine);
    // The area handles its own window, too, so that isExplainingMenu can be sent to it and reaches
    // dispatchHandlerEvent().
    IMenuHandler::handleEventsFor(static_cast<IWindow*>(this));
    IMenuHandler::handleEventsFor(&frame);
}

IInfoArea& IInfoArea::handleEventsFor(IFrameWindow* frame)
{
    required(frame, "frame != 0",
             IExceptionLocation::in("iinfoa", "IInfoArea::handleEventsFor(IFrameWindow*)"));
    IMenuHandler::handleEventsFor(frame);
    return *this;
}
IInfoArea& IInfoArea::stopHandlingEventsFor(IFrameWindow* frame)
{
    required(frame, "frame != 0",
             IExceptionLocation::in("iinfoa", "IInfoArea::stopHandlingEventsFor(IFrameWindow*)"));
    IMenuHandler::stopHandlingEventsFor(frame);
    return *this;
}

// The static type decides: even a frame ends here when it is passed as an IWindow* or through an
// IHandler. The return after the throw only satisfies the signature.
IHandler& IInfoArea::handleEventsFor(IWindow*)
{
    IException::throwLibraryError(
        LibraryMessage::wrongForm,
        IExceptionLocation::in("iinfoa", "IInfoArea::handleEventsFor(IWindow*)"));
    return *this;
}
IHandler& IInfoArea::stopHandlingEventsFor(IWindow*)
{
    IException::throwLibraryError(
        LibraryMessage::wrongForm,
        IExceptionLocation::in("iinfoa", "IInfoArea::stopHandlingEventsFor(IWindow*)"));
    return *this;
}

// ---- Where texts come from

const IResourceLibrary& IInfoArea::resourceLibrary() const
{
    // Looked up at each call, so without a library of its own the area follows a change of the
    // application's.
    return library ? *library : IApplication::current().userResourceLibrary();
}

IInfoArea& IInfoArea::replaceLibrary(std::unique_ptr<IResourceLibrary> newLibrary)
{
    // The area owns the new library. The old one is destroyed here, which ends references obtained
    // from resourceLibrary(), and observers hear of it only afterwards.
    library = std::move(newLibrary);
    notifyObservers(INotificationEvent(resourceLibraryId, *this, true, library.get()));
    return *this;
}

IInfoArea& IInfoArea::setResourceLibrary(const IModuleHandle& module)
{
    // No module still makes a library object, for the program itself. That differs from never
    // setting one, which leaves the choice to the application.
    if (module)
        return replaceLibrary(std::make_unique<IDynamicLinkLibrary>(module));
    return replaceLibrary(std::make_unique<IResourceLibrary>());
}
IInfoArea& IInfoArea::setResourceLibrary(const char* name)
{
    if (name)
        return replaceLibrary(std::make_unique<IDynamicLinkLibrary>(name));
    return replaceLibrary(std::make_unique<IResourceLibrary>());
}

long IInfoArea::stringIdOffset() const { return idOffset; }
IInfoArea& IInfoArea::setStringIdOffset(long offset)
{
    // Counts from the next highlighted item; the text on show stays.
    idOffset = offset;
    return *this;
}

IString IInfoArea::textForItem(unsigned long itemId) const
{
    // A negative offset works through unsigned wrap-around: item 300 with offset -100 loads string
    // 200. Many items have no string, so a failed load is no error here; menuSelected() puts the
    // missing text in place of an empty one.
    return resourceLibrary().tryToLoadString(itemId + idOffset);
}
IString IInfoArea::loadText(unsigned long id) const { return resourceLibrary().loadString(id); }

// ---- Texts

IInfoArea& IInfoArea::showText(const IString& text, bool isOfMenu)
{
    // Set before setText(), after which the object may no longer exist.
    showsMenuText = isOfMenu;
    setText(text);
    return *this;
}

IInfoArea& IInfoArea::replaceText(IString& text, const IString& newText, const INotificationId& id)
{
    // An equal text is not shown again: a second setInactiveText("Ready") leaves a menu text in
    // the line.
    if (text == newText)
        return *this;
    text = newText;
    const IWindowWatch self(*this);
    showText(text, id != inactiveTextId);
    // The parameter text refers to a member, so it is gone together with the object.
    if (!self.isGone())
        notifyObservers(INotificationEvent(id, *this, true, static_cast<const char*>(text)));
    return *this;
}

IString IInfoArea::inactiveText() const { return whenInactive; }
IString IInfoArea::disabledText() const { return whenDisabled; }
IString IInfoArea::missingText() const { return whenMissing; }
IInfoArea& IInfoArea::setInactiveText(const IString& text)
{
    return replaceText(whenInactive, text, inactiveTextId);
}
IInfoArea& IInfoArea::setDisabledText(const IString& text)
{
    return replaceText(whenDisabled, text, disabledTextId);
}
IInfoArea& IInfoArea::setMissingText(const IString& text)
{
    return replaceText(whenMissing, text, missingTextId);
}
IInfoArea& IInfoArea::setInactiveText(unsigned long id) { return setInactiveText(loadText(id)); }
IInfoArea& IInfoArea::setDisabledText(unsigned long id) { return setDisabledText(loadText(id)); }
IInfoArea& IInfoArea::setMissingText(unsigned long id) { return setMissingText(loadText(id)); }

unsigned long IInfoArea::lineCount() const { return lines; }

IInfoArea& IInfoArea::setLineCount(unsigned long count)
{
    if (count == 0)
        IException::assertParameter(
            "lines != 0",
            IExceptionLocation::in("iinfoa", "IInfoArea::setLineCount(unsigned long)"));
    if (count == lines)
        return *this;
    lines = count;
    // More than one line replaces whatever alignment was set. Back at one line only the wrapped
    // alignment is undone, to topLeft; one chosen for a single line stays.
    if (lines > 1)
        setAlignment(topLeftWrapped);
    else if (alignment() == topLeftWrapped)
        setAlignment(topLeft);
    setLayoutChanged(minimumSizeChanged);
    return *this;
}

// The expected text is spread over the lines, with room for words that don't fill theirs.
ISize IInfoArea::calcMinimumSize() const
{
    // One line keeps its width: 2 * w / 2. With three lines, a text 800 wide and 20 high gets 2 *
    // 800 / 4 = 400 by 60, which is 1200 of line length for 800 of text.
    const auto count = static_cast<long>(lines);
    const ISize line = IStaticText::calcMinimumSize();
    return {2 * line.width() / (count + 1), line.height() * count};
}

// The minimum size has such room for each line.
IRectangle IInfoArea::textArea() const
{
    static constexpr ISize margin(0, 2);
    return IStaticText::textArea().shrunkBy(margin);
}

// ---- Menus

IBase::Boolean IInfoArea::dispatchHandlerEvent(IEvent& event)
{
    static constexpr unsigned short noItem = 0xFFFF;
    if (event.eventId() == isExplainingMenu) {
        event.setResult(showsMenuText);
        return true;
    }
    if (event.eventId() == WM_MENUSELECT && event.parameter1().lowHalf() == noItem) {
        // A submenu that closes leaves the item that it hangs on highlighted.
        const IWindowWatch self(*this);
        // The message names the menu that lost its highlight. If its owner is a menu, that menu's
        // selected item is sent as a new selection, which comes back through this handler and
        // shows the item's text. Otherwise the last menu has closed and the inactive text returns.
        const IWindowHandle around = WinQueryWindow(event.parameter2(), QW_OWNER);
        if (around && IWindowClassName(around) == className(CLASS_MENU))
            event.handle().sendEvent(WM_MENUSELECT, around.sendEvent(MM_QUERYSELITEMID).lowHalf(),
                                     around.value());
        else
            showText(whenInactive, false);
        // Either branch may have deleted the object, so no member may be used from here on.
        if (self.isGone())
            return false;
    }
    return IMenuHandler::dispatchHandlerEvent(event);
}

IBase::Boolean IInfoArea::menuSelected(IMenuEvent& event)
{
    // Without a disabled text, a disabled item is explained like any other. The result is false in
    // each case, so that other handlers see the event as well.
    if (whenDisabled.length() && event.menuItem().isDisabled()) {
        showText(whenDisabled);
        return false;
    }
    const IString text = textForItem(event.menuItemId());
    showText(text.length() ? text : whenMissing);
    return false;
}

// Nothing to do: dispatchHandlerEvent() has its own way back to the inactive text.
IBase::Boolean IInfoArea::menuEnded(IMenuEvent&) { return false; }
