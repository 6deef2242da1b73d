// Menus from resources.
#include "platform/graphics/errors.h"
#include "platform/kernel/resourcefile.h"
#include "platform/window/frames.h"
#include "platform/window/menus.h"
#include "platform/window/resources.h"
#include "platform/window/resources/resourcereader.h"
#include "platform/window/windowclass.h"

namespace {

// Turns a menu resource into the items of menu windows. The contents of a submenu follow directly
// after its own item in the data, so fill, addItem and addSubmenu call each other in turn and
// share one reader, whose place moves on through all levels.
class MenuLoader
{
public:
    MenuLoader(ModuleHandle module, const Resource& resource) : module(module), reader(resource) {}

    // False when the resource is damaged.
    bool fill(WindowHandle menu, int depth = 0)
    {
        // A menu's data starts with its number of items. If it says 5 and the data ends within the
        // third, that one is still inserted, then the loop stops and the answer is false.
        for (uint16_t left = reader.take16(); left && !reader.isDamaged(); --left)
            if (!addItem(menu, depth))
                return false;
        return !reader.isDamaged();
    }

private:
    bool addItem(WindowHandle menu, int depth)
    {
        // The values in braces are evaluated from left to right, so these reads follow the order
        // of the data: style, attribute, id. Changing the order of any read here would shift all
        // that follows.
        MenuItem item{.position = -1,
                      .style = reader.take16(),
                      .attribute = reader.take16(),
                      .id = reader.take16()};
        const uint16_t bitmap = reader.take16();
        const uint16_t defaultItem = reader.take16();
        const std::string text = reader.takeText();
        // A bitmap that can't be loaded does not count as damage: the item goes in with what
        // loadBitmap answered.
        if (bitmap)
            item.handle = loadBitmap(menu, bitmap);
        // The submenu has to be read before anything else, as the reader now stands at its
        // contents. One that lies too deep is left unread, which puts the reader out of step with
        // the data, so false ends the whole load.
        const bool isSound =
            !(item.style & MIS_SUBMENU) ||
            (depth < DEEPEST_SUBMENU && addSubmenu(item, menu, defaultItem, depth));
        WinSendMsg(menu, MM_INSERTITEM, reinterpret_cast<MessageWord>(&item),
                   reinterpret_cast<MessageWord>(text.c_str()));
        return isSound;
    }

    bool addSubmenu(MenuItem& item, WindowHandle menu, uint16_t defaultItem, int depth)
    {
        const uint32_t style = defaultItem ? uint32_t{MS_CONDITIONALCASCADE} : 0;
        // The new menu has the object window as parent, so it does not show yet, and the menu that
        // it opens from as owner.
        item.submenu = WinCreateWindow(WINDOW_OBJECT, className(CLASS_MENU), nullptr, style, 0, 0,
                                       0, 0, menu, WINDOW_TOP, item.id, nullptr, nullptr);
        const bool isSound = item.submenu && fill(item.submenu, depth + 1);
        // Sent after fill, when the items that the id can refer to are in place.
        if (defaultItem)
            WinSendMsg(item.submenu, MM_SETDEFAULTITEMID, defaultItem, 0);
        return isSound;
    }

    BitmapHandle loadBitmap(WindowHandle menu, uint16_t id)
    {
        const BitmapHandle bitmap = GpiLoadBitmap(WindowSpace(menu), module, id, 0, 0);
        // The handle is noted with the menu whose item shows it, not with the top menu.
        if (ClassData* data = classData(menu); data && bitmap)
            data->loadedBitmaps.push_back(bitmap);
        return bitmap;
    }

    const ModuleHandle module;
    ResourceReader reader;
};

}

WindowHandle WinLoadMenu(WindowHandle owner, ModuleHandle module, uint32_t id)
{
    const Resource* resource = neededResource(module, RESOURCE_MENU, id);
    if (!resource)
        return 0;

    // Created without WS_VISIBLE, so nobody sees the menu while its items are still being added.
    const WindowHandle menu =
        WinCreateWindow(owner, className(CLASS_MENU), nullptr, MS_ACTIONBAR, 0, 0, 0, 0, owner,
                        WINDOW_TOP, FID_MENU, nullptr, nullptr);
    // A menu that is only partly filled is destroyed, so the caller gets either a whole menu or 0.
    if (menu && !MenuLoader(module, *resource).fill(menu)) {
        WinDestroyWindow(menu);
        return fail(WINERR_RESOURCE_DAMAGED);
    }
    // Only when the owner is itself a frame does the menu appear as its bar; for others it stays
    // hidden.
    if (menu && frameOf(owner) == owner)
        WinShowWindow(menu, true);
    return menu;
}
