// Takes part in the menus of the window it is attached to, a frame for the most part: changes them
// as they open, follows the highlight, and brings up pop-up menus.
//
//   #include <ipopmenu.hpp>
//   struct TableMenu : IMenuHandler
//   {
//       Boolean makePopUpMenu(IMenuEvent& event) override
//       {
//           auto* menu = new IPopUpMenu(event.window(), 1);
//           menu->addText(11, "~Print").setAutoDeleteObject();
//           return menu->show(event.mousePosition()), true;
//       }
//   };
#pragma once
#include "ihandler.hpp"
#include "imenuevt.hpp"
#include "isubmenu.hpp"

// Destroys the window that it is attached to when its message arrives.
class IDeferredDestroyHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};

class IMenuHandler : public IHandler
{
public:
    IMenuHandler() = default;
    Boolean dispatchHandlerEvent(IEvent& event) override;

    static IDeferredDestroyHandler& deferredDestroyHandler();

protected:
    // True when the user has got a pop-up menu.
    virtual Boolean popUpMenuRequested(IMenuEvent& event) { return makePopUpMenu(event); }
    // True when the submenu was changed; the changes last until it closes. Keys don't hear of them:
    // whether an item is enabled while its menu is closed decides for its key. Pop-up menus of the
    // window come here, too: one with the id of a submenu needs all items that are changed there.
    virtual Boolean menuShowing(IMenuEvent& event, ISubmenu& submenu);
    virtual Boolean menuSelected(IMenuEvent& event);
    virtual Boolean menuEnded(IMenuEvent& event);
    // On what a pop-up menu is about.
    virtual void showSourceEmphasis(IMenuEvent& event) { addSourceEmphasis(event); }
    virtual void hideSourceEmphasis(IMenuEvent& event) { removeSourceEmphasis(event); }
    // Other names of these three, which may be overridden just as well.
    virtual Boolean makePopUpMenu(IMenuEvent& event);
    virtual void addSourceEmphasis(IMenuEvent& event);
    virtual void removeSourceEmphasis(IMenuEvent& event);

private:
    Boolean menuOpens(IEvent& event);
    Boolean itemIsSelected(IEvent& event);
    Boolean menuCloses(IEvent& event);
    Boolean popUpMenuIsWanted(IEvent& event);
};
