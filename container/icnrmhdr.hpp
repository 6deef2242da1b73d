// Pop-up menus for the objects of a container. Override makePopUpMenu, and ask menuObject there
// what the menu is about. The commands go to the owner of the container.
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
