// Pop-up menus for the objects of a container. Override makePopUpMenu, and ask menuObject there
// what the menu is about: the object under the pointer, wherever the cursor is. The menu belongs to
// the container, which ends the emphasis of the object, too; its commands go to the container's
// owner.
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
// The container is the menu's owner and hears when it closes: with the frame as its owner, the
// object would keep its emphasis. An IInfoArea explains only the menus that its frame owns.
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
