/*
 * Gives a frame its menu bar, which is made empty, loaded from a resource, or wrapped as it
 * stands. Where a bar is replaced, the new one is made or loaded before the old window is
 * destroyed, so an exception on the way leaves the old one in place. The object is then tied to
 * the new window, and a posted WM_UPDATEFRAME has the frame arrange its controls again. Wrapping
 * changes nothing in the frame and posts nothing.
 */
#include "imenubar.hpp"
#include "defaultstyle.h"
#include "iexcept.hpp"
#include "iframe.hpp"
#include "librarymessages.h"
#include "platform/window/frames.h"
#include "platform/window/menus.h"
#include "require.h"

DEFAULT_STYLE(IMenuBar)

unsigned long IMenuBar::platformStyleBits(const IWindow::Style& style, Boolean extendedOnly) const
{
    static constexpr unsigned long barBits = 0xFFFF0003;
    const unsigned long bits = IMenu::platformStyleBits(style, extendedOnly);
    // The bar's own bits join only the extended answer; the mask keeps the rest of the extended
    // style out of it.
    return extendedOnly ? bits | (extendedStyle() & barBits) : bits;
}

IMenuBar::IMenuBar(IFrameWindow* owner, const Style& style)
{
    const IFrameWindow& frame = required(owner, "owner != 0", IEXCEPTION_LOCATION());
    setExtendedStyle(extendedStyle() | style.extendedBits());
    // Exactly one of the two must be set. The comparison refuses both together and also neither,
    // so a style made up of other bits alone throws.
    const bool isNew(style & newMenuBar), isWrapped(style & wrapExisting);
    if (isNew == isWrapped)
        IException::throwLibraryError(LibraryMessage::stylesExclude, IEXCEPTION_LOCATION());

    // Fetched before create(), while the frame has just the old bar, so that the destroy below
    // cannot hit the new one.
    const IWindowHandle existing = frame.frameControlHandle(IFrameWindow::menuBar);
    if (isWrapped) {
        if (!existing)
            IException::throwLibraryError(LibraryMessage::noMenuBar, IEXCEPTION_LOCATION());
        wrapWindow(existing);
        return;
    }
    const IWindowHandle made =
        create(FID_MENU, nullptr, style.windowBits() | WS_VISIBLE | WS_SYNCPAINT | MS_ACTIONBAR,
               className(CLASS_MENU), frame.handle(), frame.handle(), {});
    if (existing)
        WinDestroyWindow(existing);
    frame.postEvent(WM_UPDATEFRAME, FCF_MENU);
    startHandlingEventsFor(made);
}

IMenuBar::IMenuBar(const IResourceId& menu, IFrameWindow* owner)
{
    const IWindowHandle existing = required(owner, "owner != 0", IEXCEPTION_LOCATION())
                                       .frameControlHandle(IFrameWindow::menuBar);
    const IMenuHandle loaded = menu.resourceLibrary().loadMenu(menu, owner);
    if (existing)
        WinDestroyWindow(existing);
    owner->postEvent(WM_UPDATEFRAME, FCF_MENU);
    startHandlingEventsFor(IWindowHandle(loaded));
}

// The frame gives its room to the others when the window has gone.
IMenuBar::~IMenuBar()
{
    // The window still exists here, so its parent can be asked for. The message is posted and not
    // sent, because the frame must not arrange its controls before the window has gone.
    if (isValid() && isAutoDestroyWindow())
        WinPostMsg(WinQueryWindow(handle(), QW_PARENT), WM_UPDATEFRAME, FCF_MENU, 0);
}

IMenuBar& IMenuBar::setMenu(const IResourceId& menu)
{
    // Owner and id are read first, as the window that they belong to is destroyed below.
    IWindow* owner = this->owner();
    const unsigned long id = this->id();
    const IMenuHandle loaded = menu.resourceLibrary().loadMenu(menu, owner);

    // This object stays when its window goes.
    const bool isAutoDelete = isAutoDeleteObject();
    // With automatic deletion on, destroying the window would delete this object in the middle of
    // the function. The program's choice is put back afterwards.
    setAutoDeleteObject(false);
    WinDestroyWindow(handle());
    setAutoDeleteObject(isAutoDelete);

    // The new window takes over the old id, so whoever looks for the menu by its id still finds
    // it.
    WinSetWindowUShort(loaded, QWS_ID, id);
    startHandlingEventsFor(IWindowHandle(loaded));
    owner->postEvent(WM_UPDATEFRAME, FCF_MENU);
    return *this;
}
