// A menu that comes up where the user asks for it; see IMenuHandler::makePopUpMenu. Made with "new"
// and set to delete itself, it goes when it closes.
//
//   auto* menu = new IPopUpMenu(&frame, 1);
//   menu->addText(11, "~Print").addText(12, "~Delete").setAutoDeleteObject();
//   menu->show({100, 100});
#pragma once
#include "imenu.hpp"

class IPopUpMenu : public IMenu
{
public:
    IPopUpMenu(IWindow* owner, unsigned long id, const Style& style = defaultStyle());
    IPopUpMenu(const IResourceId& menu, IWindow* owner);

    // Returns at once; the point is the owner's.
    virtual IPopUpMenu& show(const IPoint& point);
    // Does nothing: there is no place to show it at.
    IPopUpMenu& show(Boolean show = true) override;
};
