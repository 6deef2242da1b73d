// What the files of the notebook share.
#pragma once
#include "platform/controls/control.h"
#include "platform/controls/notebook.h"

namespace notebook {

enum : int32_t { NO_COLOR_SET = -1 };
enum : uint32_t { NO_PAGE = 0 };

struct Page
{
    uint32_t id;
    uint16_t style;
    WindowHandle window = 0; // maybe gone
    MessageWord data = 0;
    std::string status{}, tab{};
    BitmapHandle bitmap = 0;
};

struct Notebook : ControlData
{
    std::vector<Page> pages;
    uint32_t lastId = 0, top = NO_PAGE;
    WindowHandle area = 0; // around the pages' windows
    PelSize majorTab{}, minorTab{}, pageButton{};
    int32_t colors[6] = {NO_COLOR_SET, NO_COLOR_SET, NO_COLOR_SET,
                         NO_COLOR_SET, NO_COLOR_SET, NO_COLOR_SET}; // by half the NotebookColor
};

inline Notebook& bookOf(WindowHandle window) { return dataOf<Notebook>(window); }

constexpr size_t NONE = SIZE_MAX;
size_t indexOf(const Notebook& book, uint32_t page);
Page* findPage(Notebook& book, MessageWord page);
// The last one up to the page that has such a tab; minor tabs count only behind the last major one.
size_t tabOver(const Notebook& book, size_t page, uint16_t tab);
// The first one behind the page that has one of these tabs; else behind all.
size_t nextTab(const Notebook& book, size_t page, uint16_t tabs);

enum class Side { top, right, bottom, left };

struct Tab
{
    size_t page;
    PelRect place;
};

struct Layout
{
    Side side;
    PelRect sheet;  // with its frame
    PelRect inside; // for the page's window
    PelRect footer; // status text and page buttons; empty when no page needs them
    std::vector<Tab> majors, minors;

    Layout(WindowHandle window, const PelRect& whole);
    // 1 turns forward, -1 back.
    PelRect pageButton(int32_t which) const;

private:
    bool isUpright() const { return side == Side::left || side == Side::right; }
    // Takes a strip off an area and puts the tabs of these pages there. There is a strip as soon as
    // any page of the notebook has such a tab.
    void addTabs(SpaceHandle space, const Notebook& book, uint16_t kind, size_t from, size_t to,
                 PelSize smallest, PelRect& area, std::vector<Tab>& tabs);
    PelRect takeStrip(PelRect& area, int32_t thickness) const;
};
Layout layoutOf(WindowHandle window);

int32_t colorOf(WindowHandle window, NotebookColor part);
void paint(WindowHandle window);
// Gives the pages the place that the tabs leave.
void arrange(WindowHandle window);

}
