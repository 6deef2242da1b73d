#include "idmmnuit.hpp"
#include "iapp.hpp"
#include "idmimage.hpp"
#include "idmsrcop.hpp"
#include "igbitmap.hpp"
#include "igbundle.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "isubmenu.hpp"
#include "platform/window/window.h"

static unsigned long itemAt(const ISubmenu& menu, const IPoint& position)
{
    ISubmenu::Cursor cursor(menu);
    for (bool there = cursor.setToFirst(); there; there = cursor.setToNext())
        if (const unsigned long id = menu.menuItemId(cursor); menu.itemRect(id).contains(position))
            return id;
    return 0;
}

// That of the command in the program, in the library, or one that stands for any command.
static IBitmapHandle bitmapOf(unsigned long id)
{
    constexpr unsigned long firstOfLibrary = 0x7000, anyCommand = 0x7101;
    ICurrentApplication& application = IApplication::current();
    if (IBitmapHandle found = application.userResourceLibrary().tryToLoadBitmap(id))
        return found;
    if (id >= firstOfLibrary)
        if (IBitmapHandle found = application.resourceLibrary().tryToLoadBitmap(id))
            return found;
    return application.resourceLibrary().tryToLoadBitmap(anyCommand);
}

// As a button of a tool bar shows it.
static IDMImage framed(const IBitmapHandle& bitmap)
{
    constexpr long margin = 4;
    IGBitmap picture(bitmap);
    const ISize size = picture.size() + ISize(2 * margin, 2 * margin);
    const IRectangle all({}, size + ISize(1, 1));
    IGraphicContext context(all.size());
    context.setPenColor(IGUIColor(IColor::defaultButtonFrame));
    context.setFillColor(IGUIColor(IColor::buttonFace));
    context.draw(IGRectangle(IRectangle({}, size)));
    picture.moveTo({margin, margin}).drawOn(context);
    return IDMImage(IGBitmap(context, all).handle());
}

IDMMenuItem::IDMMenuItem(IDMSourceOperation* operation)
    : IDMItem(operation, IDM::menuItem, linkable, noAttributes)
{
    setRMFs(rmfFrom(IDM::rmLibrary, processFormat()));
    ISubmenu menu(IMenuHandle(operation->sourceWindowHandle().value()));
    const unsigned long id = itemAt(menu, operation->position());
    if (id)
        take(menu, id);
    if (const IBitmapHandle bitmap = bitmapOf(id))
        setImage(framed(bitmap));
}

IDMMenuItem::~IDMMenuItem()
{
    if (isHeldOpen)
        restore();
}

// The menu stays open while the item is dragged.
void IDMMenuItem::take(ISubmenu& menu, unsigned long id)
{
    IMenuItem item = menu.menuItem(id);
    setObject(reinterpret_cast<void*>(id));
    setContents(item.itemText());
    if (!item.isNoDismiss()) {
        menu.setItem(item.setNoDismiss());
        isHeldOpen = true;
    }
    menu.selectItem(id);
}

void IDMMenuItem::restore()
{
    ISubmenu menu(IMenuHandle(sourceOperation()->sourceWindowHandle().value()));
    if (std::exchange(isHeldOpen, false))
        menu.setItem(menu.menuItem(reinterpret_cast<unsigned long>(object())).setNoDismiss(false));
    menu.handle().sendEvent(MM_ENDMENUMODE, 1);
}

IBase::Boolean IDMMenuItem::generateSourceItems(IDMSourceOperation* operation)
{
    operation->addItem(new IDMMenuItem(operation));
    operation->setImageStyle(IDMSourceOperation::allImages);
    operation->setOperation(IDMOperation::link);
    return true;
}

unsigned long IDMMenuItem::supportedOperationsFor(const IString&) const { return linkable; }

IBase::Boolean IDMMenuItem::sourceEnd(IDMSourceEndEvent&)
{
    restore();
    return true;
}
