/*
 * Turns a dropped menu item into a new button, and moves a dropped button here out of the bar that
 * is its parent, if there is one.
 */
#include "idmtbit.hpp"
#include "commandbutton.h"
#include "idmtgtev.hpp"
#include "itbarbut.hpp"

IBase::Boolean IDMToolBarItem::targetDrop(IDMTargetDropEvent& event)
{
    auto* toolBar = dynamic_cast<IToolBar*>(event.window());
    if (!toolBar)
        return false;
    if (hasType(IDM::menuItem)) {
        toolBar->addAsLast(makeCommandButton(*this, *toolBar), true);
        return true;
    }
    IWindow* button = hasType(IDM::toolBarButton) ? sourceWindow() : nullptr;
    if (!button)
        return false;
    auto* from = dynamic_cast<IToolBar*>(button->parent());
    if (from == toolBar) {
        toolBar->moveAsLast(button);
        return true;
    }
    // The old bar lets go before this one becomes the owner.
    if (from)
        from->remove(button);
    button->setOwner(toolBar);
    toolBar->addAsLast(button, true);
    return true;
}
