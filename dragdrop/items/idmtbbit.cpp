/*
 * Moves a tool-bar button by handing the same window object from one bar to another.
 * generateSourceItems() puts one item on the operation, with the button's own picture. At the
 * target a second item is made from the handle, and its targetDrop() goes by type: a button is
 * moved beside the target, a menu item becomes a new button there, and a bitmap or text goes to
 * takePicture(). A button that is thrown away ends in sourceDiscard() instead.
 */
#include "idmtbbit.hpp"
#include "buttonimage.h"
#include "commandbutton.h"
#include "idmsrcop.hpp"
#include "idmtgtev.hpp"
#include "idmtgtop.hpp"
#include "iexcept.hpp"
#include "igbitmap.hpp"
#include "itbarbut.hpp"
#include "platform/window/window.h"

IDMToolBarButtonItem::IDMToolBarButtonItem(IDMSourceOperation* operation)
    : IDMItem(operation, IDM::toolBarButton, moveable, noAttributes),
      button(operation->sourceWindow())
{
    setRMFs(rmfFrom(IDM::rmLibrary, processFormat()));
    const auto* dragged = dynamic_cast<const IToolBarButton*>(button);
    // A window of another class still travels the library's way, but offers no discard and sets no
    // picture.
    if (!dragged)
        return;
    if (dragged->isBitmapDragImage())
        addRMFs(IDM::rmDiscard, IDM::rfUnknown);
    const std::optional<IColor> transparent =
        dragged->hasTransparentColor() ? std::optional(dragged->transparentColor()) : std::nullopt;
    if (dragged->bitmap())
        setImage(buttonImage(dragged->bitmap(), dragged->backgroundColor(), transparent));
}

IDMToolBarButtonItem::IDMToolBarButtonItem(const Handle& item)
    : IDMItem(item), button(sourceWindow()), target(targetOperation()->targetWindow())
{}

static IToolBar* toolBarOf(const IWindow* button)
{
    return button ? dynamic_cast<IToolBar*>(button->parent()) : nullptr;
}

IBase::Boolean IDMToolBarButtonItem::generateSourceItems(IDMSourceOperation* operation)
{
    const IToolBar* toolBar = toolBarOf(operation->sourceWindow());
    // A button outside a tool bar may be dragged too.
    if (toolBar && !toolBar->isDragDropEnabled())
        return false;
    operation->addItem(new IDMToolBarButtonItem(operation));
    operation->setImageStyle(IDMSourceOperation::allImages);
    operation->setOperation(IDMOperation::move);
    return true;
}

// A file can only be copied into a button.
unsigned long IDMToolBarButtonItem::supportedOperationsFor(const IString& selectedRMF) const
{
    const bool isFile = selectedRMF == rmfFrom(IDM::rmFile, IDM::rfText);
    return isFile ? supportedOperations() & copyable : supportedOperations();
}

IToolBar* IDMToolBarButtonItem::sourceToolBar() const { return toolBarOf(sourceButton()); }
IToolBar* IDMToolBarButtonItem::targetToolBar() const { return toolBarOf(targetWindow()); }

IBase::Boolean IDMToolBarButtonItem::sourceDiscard(IDMSourceDiscardEvent&)
{
    // Out of the bar first, so that the bar does not hold a button whose window is gone.
    if (IToolBar* toolBar = sourceToolBar())
        toolBar->remove(button);
    WinDestroyWindow(button->handle());
    return true;
}

// Whether the pointer is over the half of the button that comes first in its tool bar.
static bool isBefore(const IWindow& button, const IToolBar& toolBar, const IPoint& onDesktop)
{
    PelPoint at = onDesktop.asPOINTL(); // from the lower left, whatever the program measures from
    WinMapWindowPoints(WINDOW_DESKTOP, button.handle(), &at, 1);
    // Here y grows upwards, so the upper half comes first in a vertical bar. On a button 40 wide
    // and 30 high, x = 19 or y = 16 is before, x = 20 or y = 15 is after.
    return toolBar.hasStyleDecksVertical() ? at.y > button.size().height() / 2
                                           : at.x < button.size().width() / 2;
}

// False also for a file that holds none, or none that can be read.
bool IDMToolBarButtonItem::takePicture()
{
    auto* const shown = dynamic_cast<IToolBarButton*>(target);
    if (!shown)
        return false;
    try {
        shown->setBitmap(IGBitmap(containerName() + sourceName()).handle());
        return true;
    } catch (const IException&) { // it is logged
        return false;
    }
}

// The program may have deleted either button during the drag.
IBase::Boolean IDMToolBarButtonItem::targetDrop(IDMTargetDropEvent& event)
{
    // The pointers are compared before anything is called through target, which was stored when
    // the item was made.
    if (!target || target != targetOperation()->targetWindow())
        return false;
    const bool isButton = hasType(IDM::toolBarButton), isMenuItem = hasType(IDM::menuItem);
    if (!isButton && !isMenuItem)
        return (hasType(IDM::bitmap) || hasType(IDM::plainText)) && takePicture();
    IToolBar* const toolBar = targetToolBar();
    if (!toolBar)
        return false;
    // Settled before the button leaves its bar: the removal could shift the target away from the
    // drop position.
    const bool before = isBefore(*target, *toolBar, event.dropPosition());
    if (isButton) {
        // A button dropped on itself would be taken out and then have no neighbour to be put
        // beside.
        if (!button || button != sourceWindow() || button == target)
            return false;
        if (IToolBar* from = sourceToolBar())
            from->remove(button);
        button->setOwner(toolBar);
    } else {
        button = makeCommandButton(*this, *toolBar);
    }
    before ? toolBar->addBefore(button, target) : toolBar->addAfter(button, target);
    return true;
}
