/*
 * Compiles a MENU entry by recursive descent. Constructing a Menu reads one block in braces, and
 * data() gives its item count followed by its items. A submenu is a further Menu one level deeper,
 * whose data goes right behind the item that opens it. Item ids and mnemonics are kept per Menu,
 * so the same letter in two different submenus brings no warning.
 */
#include "platform/window/menus.h"
#include "compile.h"
#include "platform/kernel/resourcefile.h"
#include "writer.h"
#include <ctype.h>
#include <map>
#include <set>

static constexpr Option styles[] = {
    {"STATIC", MIS_STATIC},
    {"OWNERDRAW", MIS_OWNERDRAW},
    {"BREAK", MIS_BREAK},
    {"BREAKSEPARATOR", MIS_BREAKSEPARATOR},
    {"BUTTONSEPARATOR", MIS_BUTTONSEPARATOR},
    {"SYSCOMMAND", MIS_SYSCOMMAND},
    {"HELP", MIS_HELP},
};
static constexpr Option attributes[] = {
    {"CHECKED", MIA_CHECKED},
    {"DISABLED", MIA_DISABLED},
    {"FRAMED", MIA_FRAMED},
    {"NODISMISS", MIA_NODISMISS},
};

namespace {

struct Item
{
    uint32_t style = 0, attribute = 0;
    uint16_t id = 0, bitmap = 0, defaultItem = 0;
    std::string text;
};

class Menu
{
public:
    Menu(Script& script, int depth) : script(script), depth(depth)
    {
        script.expect("{");
        while (script.inBlock())
            readItem();
    }

    std::string data() const
    {
        Writer writer;
        writer.put16(count);
        writer.putBytes(items.bytes());
        return writer.bytes();
    }
    bool has(uint16_t id) const { return ids.contains(id); }

private:
    void readItem()
    {
        if (script.take("SUBMENU"))
            return readSubmenu();
        Item item;
        if (script.take("SEPARATOR"))
            item.style = MIS_SEPARATOR;
        else if (script.take("ITEM"))
            readFace(item);
        else
            script.unexpected("ITEM, SUBMENU, SEPARATOR, } or an option");
        readOptions(item);
        add(item);
    }

    void readSubmenu()
    {
        Item item;
        readFace(item);
        item.style |= MIS_SUBMENU;
        const Place place = script.place();
        // An id of 0 stands for no default item and skips the check below.
        if (script.take("DEFAULT"))
            item.defaultItem = script.id();
        readOptions(item);
        add(item);

        // The outermost menu has depth 0. Stopping here bounds the recursion, and it takes a throw
        // because the nested block has not been read.
        if (depth == DEEPEST_SUBMENU) {
            script.error(place, "the submenus lie too deep in each other");
            throw SyntaxError();
        }
        const Menu submenu(script, depth + 1);
        items.putBytes(submenu.data());
        // has() knows the direct items of the submenu, not those nested further down.
        if (item.defaultItem && !submenu.has(item.defaultItem))
            script.error(place, "the default item is not in the submenu");
    }

    // Its id, and what it shows.
    void readFace(Item& item)
    {
        item.id = script.id();
        if (script.take("BITMAP")) {
            item.style |= MIS_BITMAP;
            item.bitmap = script.id();
            return;
        }
        const Place place = script.place();
        item.style |= MIS_TEXT;
        item.text = script.text();
        noteMnemonic(item.text, place);
    }

    void readOptions(Item& item)
    {
        // The two lists can be mixed: CHECKED BREAK sets MIA_CHECKED in the attribute and
        // MIS_BREAK in the style.
        while (takeOption(script, styles, item.style) ||
               takeOption(script, attributes, item.attribute))
            ;
    }

    void noteMnemonic(const std::string& text, const Place& place)
    {
        size_t mark = text.find('~');
        // A doubled ~ is passed over as a pair. In "A~~B ~Cut" the first mark is at 1 with another
        // ~ behind it, so the search goes on at 3 and stops at 5, and the letter is C. For a ~ at
        // the very end, text[mark + 1] is the string's closing NUL.
        while (mark != text.npos && text[mark + 1] == '~')
            mark = text.find('~', mark + 2);
        if (mark == text.npos || mark + 1 == text.size())
            return;
        const char letter = static_cast<char>(toupper(static_cast<unsigned char>(text[mark + 1])));
        if (!isascii(letter))
            return;
        // Upper case makes ~Open and ~order clash. The place of the first item is kept, and as a
        // warning sets no error, the menu still compiles.
        const auto [found, isNew] = mnemonics.try_emplace(letter, place);
        if (!isNew)
            script.warn(place, std::string("two items of the menu answer to '") + letter +
                                   "', the first one in line " +
                                   std::to_string(found->second.line));
    }

    void add(const Item& item)
    {
        ++count;
        ids.insert(item.id);
        // Fields that an item doesn't use are written as 0, such as the id of a separator, so that
        // the same five values precede the text of each item.
        for (const uint32_t value : {item.style, item.attribute, uint32_t{item.id},
                                     uint32_t{item.bitmap}, uint32_t{item.defaultItem}})
            items.put16(value);
        items.putText(item.text);
    }

    Script& script;
    const int depth;
    int count = 0;
    Writer items;
    std::set<uint16_t> ids;
    std::map<char, Place> mnemonics;
};

}

std::string compileMenu(Script& script) { return Menu(script, 0).data(); }
