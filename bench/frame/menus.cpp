// Filling a long submenu, and greying its items, against a menu bar of FLTK.
#include "bench/race.h"
#include "iframe.hpp"
#include "imenubar.hpp"
#include "platform/window/testscreen.h"
#include <FL/Fl_Menu_Bar.H>
#include <string>
#include <vector>

// Builds the same submenu of 200 items in an IMenuBar and in a menu bar of FLTK, then disables and
// enables each item. The second race works on the items that the first one leaves behind, so it
// has to come after it. Item ids run from 1 to 200 and stay clear of the submenu's 1000.
static constexpr unsigned long itemCount = 200, submenuId = 1000;

int main()
{
    testScreenOpen(800, 600);
    IFrameWindow frame("Bench", IResourceId(1));
    IMenuBar bar(&frame);
    bar.addText(submenuId, "File");
    Fl_Menu_Bar other(0, 0, 800, 25);

    std::vector<std::string> texts, paths;
    for (unsigned long i = 0; i < itemCount; ++i) {
        texts.push_back("Item " + std::to_string(i));
        // FLTK takes the slash as the step into a submenu, so "File/Item 0" is the first item
        // under File.
        paths.push_back("File/" + texts.back());
    }

    race(
        "fill a submenu", itemCount,
        [&] {
            bar.removeSubmenu(submenuId).addSubmenu(submenuId);
            for (unsigned long i = 0; i < itemCount; ++i)
                bar.addText(1 + i, texts[i].c_str(), submenuId);
        },
        [&] {
            other.clear();
            for (const std::string& path : paths)
                other.add(path.c_str(), 0, nullptr);
        });
    race(
        "grey an item and back", itemCount,
        [&] {
            for (unsigned long i = 0; i < itemCount; ++i)
                bar.disableItem(1 + i).enableItem(1 + i);
        },
        [&] {
            for (const std::string& path : paths) {
                // The lookup by path is part of the time, as ours looks up an id in each call.
                auto* item = const_cast<Fl_Menu_Item*>(other.find_item(path.c_str()));
                item->deactivate();
                item->activate();
            }
        });
}
