// What the files of the notebook share.
#pragma once
#include "platform/controls/common/control.h"
#include "platform/controls/notebook.h"
#include <cstdlib>
#include <optional>

namespace notebook {

constexpr int32_t NO_COLOR_SET = -1;
constexpr uint32_t NO_PAGE = 0;

struct Page
{
    uint32_t id;
    uint16_t style;
    WindowHandle window = 0; // maybe gone
    WindowHandle focus = 0;  // where the user was when he turned away; maybe gone, too
    std::string textAtFocus{};
    MessageWord data = 0;
    std::string status{}, tab{};
    BitmapHandle bitmap = 0;
};

// Major or minor ones.
struct TabKind
{
    PelSize smallest{};
    int32_t shift = 0; // of the tabs, where not all have room
};

struct Notebook : ControlData
{
    std::vector<Page> pages;
    uint32_t lastId = 0, top = NO_PAGE;
    WindowHandle area = 0; // around the pages' windows
    TabKind majors, minors;
    PelSize pageButton{};
    int32_t colors[6] = {NO_COLOR_SET, NO_COLOR_SET, NO_COLOR_SET,
                         NO_COLOR_SET, NO_COLOR_SET, NO_COLOR_SET}; // by half the NotebookColor
};

// What lies between the notebook and the pages' windows, of which only the one on top shows.
// Programs show others without meaning to: a container does it with each refresh.
struct PageArea : ClassData
{
    bool showsChild(WindowHandle child) const override { return child == shown; }

    WindowHandle shown = 0;
};

inline Notebook& bookOf(WindowHandle window) { return dataOf<Notebook>(window); }

constexpr size_t NONE = SIZE_MAX;
size_t indexOf(const Notebook& book, uint32_t page);
Page* findPage(Notebook& book, MessageWord page);
// The last one up to the page that has such a tab; minor tabs count only behind the last major one.
size_t tabOver(const Notebook& book, size_t page, uint16_t tab);
// The first one behind the page that has one of these tabs; else behind all.
size_t nextTab(const Notebook& book, size_t page, uint16_t tabs);

// Brings a page to the top and tells the owner.
bool turnTo(WindowHandle window, uint32_t page);
// What the user types in a table on the page counts before the program hears that he turns away.
void acceptEdit(WindowHandle window);
// Gives the focus to what the page on top holds. False when nothing there can take it.
bool enterPage(WindowHandle window);
// Without tabs or another page the keyboard has nothing to do here: it belongs on the page.
bool hasUseForKeys(const Notebook& book);
// The messages about pages; nothing for all others.
std::optional<MessageWord> usePageMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                          MessageWord p2);

enum class Side { top, right, bottom, left };

struct Tab
{
    size_t page;
    int32_t start, end; // in the row of all tabs
    PelRect place{};
};

// The tabs of one kind, side by side. They can be scrolled where they have no room.
struct Strip
{
    uint16_t kind; // BKA_MAJOR or BKA_MINOR
    std::vector<Tab> tabs{};
    PelRect place{};     // what shows of them
    int32_t shift = 0;   // in force
    int32_t room = 0;    // along the strip
    PelRect arrows[2]{}; // back and forward; empty while all tabs have room

    bool isScrolled() const { return arrows[0].left < arrows[0].right; }
    const Tab* tabAt(PelPoint point) const;
};

struct Layout
{
    Side side;       // of the tabs
    PelPoint back{}; // from the page on top to the edge of those behind it
    PelRect sheet;   // the page on top with its frame
    PelRect rings{}; // through the sheet's bound edge, when it has any
    PelRect inside;  // for the page's window
    PelRect footer;  // status text and page buttons; empty when no page needs them
    int32_t buttonWidth;
    Strip majors{BKA_MAJOR}, minors{BKA_MINOR};

    Layout(WindowHandle window, const PelRect& whole);
    // 1 turns forward, -1 back.
    PelRect pageButton(int32_t which) const;
    int32_t depth() const { return std::abs(back.x); }
    bool isUpright() const { return side == Side::left || side == Side::right; }
    // Of a strip on the tabs' side or the opposite one, from the left or the top on.
    int32_t lengthOf(const PelRect& strip) const;
    PelRect partOf(const PelRect& strip, int32_t from, int32_t to) const;

private:
    // Takes a strip off an area and puts the tabs of these pages there. There is a strip as soon as
    // any page of the notebook has such a tab.
    void addTabs(SpaceHandle space, const Notebook& book, size_t from, size_t to, PelRect& area,
                 Strip& strip) const;
};
Layout layoutOf(WindowHandle window);
// Off an area's edge.
PelRect takeStrip(PelRect& area, Side side, int32_t thickness);

int32_t colorOf(WindowHandle window, NotebookColor part);
void paint(WindowHandle window);

// Gives the pages the place that the tabs leave.
void arrange(WindowHandle window);
// The same after a change, with the current tabs in sight and all drawn anew.
void refresh(WindowHandle window);
// Sizes the window of the page on top, if the page wants that.
void fillArea(WindowHandle window);
// By one tab, forward or back.
void scrollTabs(WindowHandle window, const Strip& strip, int32_t direction);

}
