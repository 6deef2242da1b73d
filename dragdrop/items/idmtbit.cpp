#include "idmtbit.hpp"
#include "idmtgtev.hpp"
#include "itbarbut.hpp"

IBase::Boolean IDMToolBarItem::targetDrop(IDMTargetDropEvent& event)
{
    auto* toolBar = dynamic_cast<IToolBar*>(event.window());
    if (!toolBar)
        return false;
    if (hasType(IDM::menuItem)) {
        auto* made =
            new IToolBarButton(reinterpret_cast<unsigned long>(object()), toolBar, toolBar);
        made->setAutoDeleteObject();
        toolBar->addAsLast(made, true);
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
    if (from)
        from->remove(button);
    button->setOwner(toolBar);
    toolBar->addAsLast(button, true);
    return true;
}
