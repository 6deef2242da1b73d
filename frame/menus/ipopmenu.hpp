// A menu that comes up where the user asks for it; see IMenuHandler::makePopUpMenu. Made with "new"
// and set to delete itself, it goes when it closes, if its owner has an IMenuHandler: that does it.
//
// Its commands go to its owner. A canvas passes them on to its own one, and so does a container
// with an ICnrMenuHandler. Where a button, field or list is the owner, that needs the
// ICommandHandler, too.
//
// It comes up at a point of its owner. Where a field's handler makes a menu that the frame owns,
// the event's point is one of the field: IWindow::mapPoint() turns it into one of the frame.
//
//   #include <imenuhdr.hpp>
//   IMenuHandler menus;
//   menus.handleEventsFor(&frame); // once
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
