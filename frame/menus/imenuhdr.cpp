/*
 * Turns menu messages into the callbacks of IMenuHandler and keeps a handler's changes to a
 * submenu for as long as it shows. When a menu opens, menuShowing() gets an object for it; if it
 * reports changes, the object is kept in a list for all threads until the last matching close,
 * which undoes them. The key for pop-up menus is rewritten into WM_CONTEXTMENU, so key and mouse
 * end in the same callback. Pop-up menus that delete themselves are destroyed by a posted message
 * after they have closed.
 */
#include "imenuhdr.hpp"
#include "ipopmenu.hpp"
#include "platform/graphics/rectangles.h"
#include "platform/window/frames.h"
#include "tablelock.h"
#include <list>
#include <memory>

// Posted by destroyLater() and understood by IDeferredDestroyHandler alone.
static constexpr unsigned long destroyMenu = 0xFFE5;

namespace {

// A submenu that a handler has changed for as long as it shows.
struct ActiveSubmenu
{
    // All three must agree, since the same item id may occur in several menus and windows.
    bool isOf(const IEvent& event) const
    {
        return item == event.parameter1() && submenu->handle() == event.parameter2() &&
               window == event.handle();
    }

    unsigned long item; // that it hangs on
    IWindowHandle window;
    std::unique_ptr<ISubmenu> submenu;
    unsigned nesting = 0; // it opened so many times more
};

// Of all threads.
class ActiveSubmenus
{
public:
    // Made with new and never deleted, so it can still be used while other static objects are
    // being destroyed.
    static ActiveSubmenus& all()
    {
        static ActiveSubmenus& only = *new ActiveSubmenus;
        return only;
    }

    void add(ActiveSubmenu submenu)
    {
        IResourceLock guard(lock);
        submenus.push_front(std::move(submenu));
    }
    // The submenu opens once more, or closes and is still open then. False: it does not.
    bool open(const IEvent& event)
    {
        // The comma makes the answer true whatever the count is.
        return changeIf(event, [](ActiveSubmenu& submenu) { return ++submenu.nesting, true; });
    }
    bool close(const IEvent& event)
    {
        // False at 0, without counting down: that is the last close. After three openings nesting
        // is 2; the first close makes it 1, the second 0, both answering true, and the third
        // answers false, so that the caller undoes the changes.
        return changeIf(
            event, [](ActiveSubmenu& submenu) { return submenu.nesting > 0 && submenu.nesting--; });
    }
    // Moves the records out under the lock, so that the caller can run undo() without holding it.
    std::list<ActiveSubmenu> take(const IEvent& event)
    {
        IResourceLock guard(lock);
        std::list<ActiveSubmenu> taken;
        for (auto next = submenus.begin(); next != submenus.end();) {
            // The iterator is moved on before the splice; afterwards the current one belongs to
            // the other list and would lead the loop there.
            const auto current = next++;
            if (current->isOf(event))
                taken.splice(taken.end(), submenus, current);
        }
        return taken;
    }

private:
    template <class Change>
    bool changeIf(const IEvent& event, const Change& change)
    {
        IResourceLock guard(lock);
        for (ActiveSubmenu& submenu : submenus)
            if (submenu.isOf(event))
                return change(submenu);
        return false;
    }

    ITableLock lock;
    std::list<ActiveSubmenu> submenus;
};

}

IBase::Boolean IDeferredDestroyHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() != destroyMenu)
        return false;
    // Detached while the window still exists. The handler itself is shared by all menus that wait
    // for destruction.
    stopHandlingEventsFor(event.window());
    WinDestroyWindow(event.handle());
    return true;
}

IDeferredDestroyHandler& IMenuHandler::deferredDestroyHandler()
{
    static IDeferredDestroyHandler& handler = *new IDeferredDestroyHandler;
    return handler;
}

static PelRect onDesktop(const IWindowHandle& window, const PelRect& place)
{
    // The window's origin on the desktop is the distance by which the rectangle has to move.
    PelPoint corner{};
    WinMapWindowPoints(window, WINDOW_DESKTOP, &corner, 1);
    return moved(place, corner);
}

// Where a menu belongs that a key asks for, wherever the pointer is: in the middle of what can be
// seen, since a window in a view port may be large.
static PelPoint menuPlaceIn(const IWindowHandle& focus)
{
    PelRect place{};
    // A window may name a better place, such as a part of itself; if it does not answer, its whole
    // area counts.
    if (!focus.sendEvent(WM_QUERYMENUPLACE, &place))
        WinQueryWindowRect(focus, &place);
    place = onDesktop(focus, place);
    // Starts with the window itself and cuts the place down by each parent in turn. An empty
    // overlap is skipped, so that there is still a rectangle to take the middle of.
    for (WindowHandle window = focus; window && window != WINDOW_DESKTOP;
         window = WinQueryWindow(window, QW_PARENT)) {
        PelRect inside{};
        WinQueryWindowRect(window, &inside);
        const PelRect seen = intersect(place, onDesktop(window, inside));
        if (!isEmpty(seen))
            place = seen;
    }
    // From left 100 and right 200 comes 150.
    return {(place.left + place.right) / 2, (place.bottom + place.top) / 2};
}

// Turns the key for pop-up menus into the message that the mouse gives.
static bool translateMenuKey(IEvent& event)
{
    static constexpr unsigned short kinds = 0x7, modifiers = 0xF8;
    // The high half holds the flags that the key must have, the low half the key itself.
    const IEventData wanted(
        static_cast<unsigned long>(WinQuerySysValue(WINDOW_DESKTOP, SV_CONTEXTMENU)));
    // The message is changed in place, so the caller goes on with the new one.
    auto& message = *reinterpret_cast<QueueMessage*>(event.parameter1().word());
    const uint16_t flags = lowHalf(message.p1);
    // One common kind of key is enough, but the modifiers must be exactly the same: one held down
    // in addition makes this another key.
    if (!(flags & wanted.highHalf() & kinds) ||
        (flags & modifiers) != (wanted.highHalf() & modifiers) ||
        highHalf(message.p2) != wanted.lowHalf())
        return false;
    // Needs the window that has the focus, so it comes before the next line puts the handler's
    // window in its place.
    message.pointer = menuPlaceIn(message.window);
    message.window = event.handle();
    message.id = WM_CONTEXTMENU;
    message.p1 = 0;
    message.p2 = 0x10000;
    event.setResult(1);
    return true;
}

IBase::Boolean IMenuHandler::dispatchHandlerEvent(IEvent& event)
{
    switch (event.eventId()) {
    case WM_INITMENU:
        return menuOpens(event);
    case WM_MENUSELECT:
        return itemIsSelected(event);
    case WM_MENUEND:
        return menuCloses(event);
    case WM_TRANSLATEACCEL:
        return translateMenuKey(event);
    case WM_CONTEXTMENU:
        return popUpMenuIsWanted(event);
    default:
        return false;
    }
}

IBase::Boolean IMenuHandler::menuOpens(IEvent& event)
{
    // A submenu that is already changed is only counted. menuShowing() is not asked again, or the
    // changes would be made twice.
    if (ActiveSubmenus::all().open(event))
        return true;
    IMenuEvent own(event);
    // If menuShowing() answers false, the object goes without undo(). A callback that has changed
    // something must therefore answer true.
    auto submenu = std::make_unique<ISubmenu>(event.parameter2().word());
    try {
        if (!menuShowing(own, *submenu))
            return false;
    } catch (...) {
        submenu->undo(); // nobody would when the menu closes
        throw;
    }
    // The list owns the object from here on, until menuCloses() takes it out.
    ActiveSubmenus::all().add({event.parameter1(), event.handle(), std::move(submenu)});
    return true;
}

IBase::Boolean IMenuHandler::itemIsSelected(IEvent& event)
{
    static constexpr unsigned short noItem = 0xFFFF;
    // The highlight has left the items, so there is nothing to report to menuSelected().
    if (event.parameter1().lowHalf() == noItem)
        return false;
    // The result is set before the callback, which can still replace it.
    return offerAs<IMenuEvent>(event, [this](IMenuEvent& own) {
        own.setResult(1);
        return menuSelected(own);
    });
}

// A pop-up menu may have made way for its own destruction; that waits until the menus are done with
// it. Submenus open again, whatever becomes of their objects.
static void destroyLater(const IWindowHandle& menu)
{
    // Null for a window without an object and for menus of other classes, so submenus and menu
    // bars are left alone.
    auto* window = dynamic_cast<IPopUpMenu*>(IWindow::windowWithHandle(menu, true));
    if (!window || !window->isAutoDeleteObject())
        return;
    // Attached before the message is posted, so that somebody is there to take it.
    IMenuHandler::deferredDestroyHandler().handleEventsFor(window);
    window->postEvent(destroyMenu);
}

IBase::Boolean IMenuHandler::menuCloses(IEvent& event)
{
    if (ActiveSubmenus::all().close(event))
        return true;
    IMenuEvent own(event);
    // Called before the changes are undone, so the callback still finds the submenu as it was
    // shown.
    const Boolean isHandled = menuEnded(own);
    for (ActiveSubmenu& closed : ActiveSubmenus::all().take(event))
        closed.submenu->undo();
    destroyLater(event.parameter2().word());
    return isHandled;
}

IBase::Boolean IMenuHandler::popUpMenuIsWanted(IEvent& event)
{
    IMenuEvent own(event);
    if (!popUpMenuRequested(own))
        return false;
    // Emphasis is drawn only after the callback has said that there is a pop-up menu.
    showSourceEmphasis(own);
    event.setResult(1);
    return true;
}

IBase::Boolean IMenuHandler::makePopUpMenu(IMenuEvent&) { return false; }
IBase::Boolean IMenuHandler::menuShowing(IMenuEvent&, ISubmenu&) { return false; }
IBase::Boolean IMenuHandler::menuSelected(IMenuEvent&) { return false; }

IBase::Boolean IMenuHandler::menuEnded(IMenuEvent& event)
{
    const IWindow* menu = IWindow::windowWithHandle(event.parameter2().word(), true);
    // The menu bar has the id FID_MENU and never brought emphasis with it, so its closing takes
    // none away.
    if (menu && menu->id() != FID_MENU)
        hideSourceEmphasis(event);
    return false;
}

void IMenuHandler::addSourceEmphasis(IMenuEvent& event)
{
    static constexpr unsigned long sourceEmphasis = 1;
    // The event's window may have no object, and then nothing is marked.
    if (IWindow* window = event.window())
        window->showEmphasis(sourceEmphasis);
}
void IMenuHandler::removeSourceEmphasis(IMenuEvent& event)
{
    if (IWindow* window = event.window())
        window->hideEmphasis();
}
