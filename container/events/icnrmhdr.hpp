// Pop-up menus for the objects of a container. Override makePopUpMenu, and ask menuObject there
// what the menu is about: the object under the pointer, wherever the cursor is.
//
//   #include <ipopmenu.hpp>
//   struct CustomerMenu : ICnrMenuHandler
//   {
//       Boolean makePopUpMenu(IMenuEvent& event) override
//       {
//           if (!menuObject())
//               return false;
//           auto* container = static_cast<ICnrCtl*>(event.window());
//           container->setCursor(menuObject()); // for commands that ask for cursoredObject()
//           auto* menu = new IPopUpMenu(container, 1);
//           menu->setAutoDeleteObject();
//           menu->addText(11, "~Delete");
//           menu->show(event.mousePosition());
//           return true;
//       }
//   };
//
// The menu belongs to the container, as here: so the object's emphasis ends when it closes, and its
// commands go on to the container's owner. With the frame as its owner, the emphasis would stay. An
// IInfoArea explains its items after info.IMenuHandler::handleEventsFor(&container).
//
// Where objects also go by themselves, as by a timer, the one of an open menu may be gone when its
// command comes, and the cursor on a neighbour. Who deletes or sends keeps its name from here, and
// does nothing when there is none of that name any more.
//
// This is an IMenuHandler, too. A class that derives from both is refused: "ambiguous base".
#pragma once
#include "icnrctl.hpp"
#include "imenuhdr.hpp"
#include "ityphdr.hpp"

class ICnrMenuHandler : public ITypedHandler<ICnrMenuHandler, ICnrCtl, IMenuHandler>
{
public:
    ICnrMenuHandler();
    Boolean dispatchHandlerEvent(IEvent& event) override;

    ICnrObj* menuObject() const { return object; } // null: the container itself

protected:
    // With a selected object all that are selected get the emphasis.
    Boolean menuEnded(IMenuEvent& event) override;
    void addSourceEmphasis(IMenuEvent& event) override;
    void removeSourceEmphasis(IMenuEvent& event) override;

private:
    Boolean openMenu(IEvent& event);

    ICnrObj* object = nullptr;
};
