/*
 * Runs the help window: a list of pages with a search field on the left, the shown page with its
 * links on the right, buttons below. Whatever leads to a page goes through open(), which fills the
 * right side and remembers the page before; list() fills the left side, and present() brings the
 * window to the front. The viewer keeps pointers into the book, so the book must not change while
 * it lives. Notices to the program come last in each method, since the program may destroy the
 * viewer in answer.
 */
#include "platform/help/helpviewer.h"
#include "platform/controls/entryfield.h"
#include "platform/controls/listbox.h"
#include "platform/controls/multilineedit.h"
#include "platform/dialogs/dialogitems.h"
#include "platform/help/helpitems.h"
#include "platform/kernel/modulenames.h"
#include "platform/window/dialogs.h"
#include "platform/window/frames.h"
#include "platform/window/resources.h"
#include "platform/window/windowclass.h"
#include <algorithm>

static ModuleHandle ownModule()
{
    // Loaded once and kept, as the dialog's resource lies in this module.
    static const ModuleHandle only = [] {
        ModuleHandle module = 0;
        DosLoadModule(nullptr, 0, HELP_SERVICES, &module);
        return module;
    }();
    return only;
}

static HelpViewer* viewerOf(WindowHandle window)
{
    // Null before the constructor has stored the pointer and after the destructor has cleared it.
    return static_cast<HelpViewer*>(WinQueryWindowPtr(window, 0));
}

HelpViewer::HelpViewer(const HelpBook& book, const HelpDesign& design, Report report)
    : book(book), report(std::move(report)), tutorial(design.tutorial),
      window(WinLoadDlg(WINDOW_DESKTOP, 0, procedure, ownModule(), 1, nullptr))
{
    speakUsersLanguage(window);
    // Messages sent while the dialog was being loaded found no viewer and went to the default
    // procedure. From here on they reach this object.
    WinSetWindowPtr(window, 0, this);
    const auto setStyle = [this](uint16_t item, uint32_t bits, bool on) {
        const WindowHandle control = WinWindowFromID(window, item);
        const uint32_t style = WinQueryWindowULong(control, QWL_STYLE);
        WinSetWindowULong(control, QWL_STYLE, on ? style | bits : style & ~bits);
    };
    setStyle(HELP_TEXT, MLS_READONLY | MLS_IGNORETAB, true);
    setStyle(HELP_PAGES, LS_NOADJUSTPOS, true); // as high as the text beside it
    // Titles come from the help files, so no character in them may be taken for a mnemonic.
    setStyle(HELP_TITLE, TEXT_MNEMONIC, false);
    constexpr char titleFont[] = "13.Helv.Bold";
    // The size counts the zero at the end of the font's name.
    WinSetPresParam(WinWindowFromID(window, HELP_TITLE), PP_FONT, sizeof titleFont, titleFont);
    showItem(window, HELP_TUTORIAL, !tutorial.empty());
    setTitle(design.title);
    // The menu comes before arrange(), which measures the room that the frame leaves inside.
    addMenu(design);
    arrange();
    center();
}

void HelpViewer::addMenu(const HelpDesign& design)
{
    // The frame has to be told of a menu that was added after it was made.
    if (design.menuId && WinLoadMenu(window, design.menuModule, design.menuId))
        WinSendMsg(window, WM_UPDATEFRAME, FCF_MENU, 0);
    if (design.acceleratorId)
        accelerators = WinLoadAccelTable(0, design.menuModule, design.acceleratorId);
    if (accelerators)
        WinSetAccelTable(0, accelerators, window);
}

void HelpViewer::center()
{
    const PelRect room = workAreaOf(WinQueryActiveWindow(WINDOW_DESKTOP));
    WindowPosition place{};
    WinQueryWindowPos(window, &place);
    // A window larger than the work area shrinks to it. In a room from 0 to 1000 a width of 400
    // gives x = 300.
    const int32_t width = std::min(place.cx, widthOf(room));
    const int32_t height = std::min(place.cy, heightOf(room));
    WinSetWindowPos(window, 0, (room.left + room.right - width) / 2,
                    (room.bottom + room.top - height) / 2, width, height, POS_MOVE | POS_SIZE);
}

// Where there is more room.
void HelpViewer::putBeside(WindowHandle other)
{
    PelRect around;
    WinQueryWindowRect(other, &around);
    // A rectangle is mapped as its two corner points, hence the 2.
    WinMapWindowPoints(other, WINDOW_DESKTOP, reinterpret_cast<PelPoint*>(&around), 2);
    WindowPosition place{};
    WinQueryWindowPos(window, &place);
    const PelRect room = workAreaAt(around);
    // For a window from 600 to 900 in a room from 0 to 1000 there are 600 on its left and 100 on
    // its right, so the help goes left, with its right edge at 600. The top edges are level.
    const bool isLeft = around.left - room.left > room.right - around.right;
    const PelPoint beside{isLeft ? around.left - place.cx : around.right, around.top - place.cy};
    const PelPoint at = placeInRoom(room, beside, {place.cx, place.cy});
    WinSetWindowPos(window, 0, at.x, at.y, 0, 0, POS_MOVE);
}

HelpViewer::~HelpViewer()
{
    // The window may already be gone. If not, the pointer is cleared first, so that messages
    // during the destruction don't reach an object that is half destroyed.
    if (WinIsWindow(0, window)) {
        WinSetWindowPtr(window, 0, nullptr);
        destroyQuietly(window);
    }
    if (accelerators)
        WinDestroyAccelTable(accelerators);
}

void HelpViewer::setTitle(const std::string& title)
{
    // An empty title leaves the one that the window has.
    if (!title.empty())
        WinSetWindowText(window, title.c_str());
}
void HelpViewer::showIds(bool on)
{
    hasIds = on;
    // The ids are part of the list's lines, so these have to be made anew.
    list();
}

// The host might lead the reader to another window of the program.
void HelpViewer::hide()
{
    // Asked before the window is hidden, since hiding it may activate another. The focus goes back
    // only if the reader was in the help, not when he works elsewhere.
    const bool hasReader = WinQueryActiveWindow(WINDOW_DESKTOP) == window;
    const WindowHandle back = asking;
    WinShowWindow(window, false);
    if (hasReader && WinIsWindowShowing(back))
        WinSetFocus(WINDOW_DESKTOP, back);
}

bool HelpViewer::isShowing() const { return WinIsWindowVisible(window); }

// ---- Where things are

// Buttons along the bottom, the list on the left, the page on the right. It has all the room there
// when it has no links.
void HelpViewer::arrange()
{
    PelRect inside;
    WinQueryWindowRect(window, &inside);
    WinCalcFrameRect(window, &inside, true);
    // The buttons' size, the field's height and the label's width are taken from the dialog and
    // kept; the rest is computed from them and the window.
    WindowPosition button{}, field{}, label{};
    WinQueryWindowPos(WinWindowFromID(window, HELP_BACK), &button);
    WinQueryWindowPos(WinWindowFromID(window, HELP_SEARCH), &field);
    WinQueryWindowPos(WinWindowFromID(window, HELP_FIND), &label);

    // With buttons 30 high the gap is 10, and list and page begin 50 above the lower edge.
    const int32_t gap = button.cy / 3;
    const int32_t left = inside.left + gap, right = inside.right - gap, top = inside.top - gap;
    const int32_t bottom = inside.bottom + 2 * gap + button.cy;
    // The list gets three tenths of the width: from 10 to 610 the split is at 190.
    const int32_t split = left + (right - left) * 3 / 10;
    const int32_t links = (top - bottom) / 5, text = top - field.cy - gap;
    // There is no page yet when the constructor calls this.
    const bool hasLinks = page && !page->links.empty();
    const auto place = [this](uint16_t item, int32_t x, int32_t y, int32_t endX, int32_t endY) {
        // In a very small window the ends may lie before the beginnings; the size is then 0
        // instead of negative.
        WinSetWindowPos(WinWindowFromID(window, item), 0, x, y, std::max(endX - x, 0),
                        std::max(endY - y, 0), POS_MOVE | POS_SIZE);
    };
    int32_t x = left;
    // The tutorial's button is last, so it leaves no hole in the row when it is hidden.
    for (const uint16_t item :
         {HELP_BACK, HELP_CONTENTS, HELP_INDEX, HELP_HISTORY, HELP_TUTORIAL}) {
        place(item, x, inside.bottom + gap, x + button.cx, inside.bottom + gap + button.cy);
        x += button.cx + gap / 2;
    }
    place(HELP_FIND, left, top - field.cy, left + label.cx, top);
    place(HELP_SEARCH, left + label.cx, top - field.cy, split, top);
    place(HELP_PAGES, left, bottom, split, text);
    place(HELP_TITLE, split + gap, top - field.cy, right, top);
    place(HELP_LINKS, split + gap, bottom, right, bottom + links);
    place(HELP_SEEALSO, split + gap, bottom + links, right, bottom + links + field.cy);
    place(HELP_TEXT, split + gap, hasLinks ? bottom + links + field.cy + gap / 2 : bottom, right,
          text);
}

// The user makes it no smaller than its buttons and some lines need.
void HelpViewer::keepRoom(TrackInfo& info) const
{
    WindowPosition first{}, last{};
    WinQueryWindowPos(WinWindowFromID(window, HELP_BACK), &first);
    WinQueryWindowPos(WinWindowFromID(window, tutorial.empty() ? HELP_HISTORY : HELP_TUTORIAL),
                      &last);
    const PelRect& now = info.track;
    // The margin left of the first button is added again on the right: a last button ending at 500
    // and a first one at 10 give 510. A window that is already smaller keeps its size as the
    // minimum, so it doesn't jump when the user takes hold of it.
    info.minimum = {std::min(last.x + last.cx + first.x, widthOf(now)),
                    std::min(10 * first.cy, heightOf(now))};
}

// ---- The list

static bool contains(const std::string& text, const std::string& part)
{
    const auto isSame = [](char one, char other) {
        // tolower is undefined for negative values, which a plain char beyond ASCII may have.
        return tolower(static_cast<unsigned char>(one)) ==
               tolower(static_cast<unsigned char>(other));
    };
    return std::search(text.begin(), text.end(), part.begin(), part.end(), isSame) != text.end();
}

std::vector<const HelpPage*> HelpViewer::pagesOf(HelpNotice kind) const
{
    std::vector<const HelpPage*> pages;
    // After A, B, A and now C this gives C, A, B. There must be a page already, which showList()
    // sees to before it fills the list.
    if (kind == HELP_HISTORY_OPENED) { // the latest first, each once
        pages.push_back(page);
        for (auto before = visited.rbegin(); before != visited.rend(); ++before)
            if (!std::ranges::count(pages, *before))
                pages.push_back(*before);
        return pages;
    }
    for (const HelpPage& each : book.all())
        pages.push_back(&each);
    if (kind == HELP_INDEX_OPENED)
        std::ranges::stable_sort(pages, isListedBefore,
                                 [](const HelpPage* page) { return listKey(page->title); });
    return pages;
}

// The pages in which the user's word stands; all without one.
void HelpViewer::list()
{
    const std::string wanted = textOfItem(window, HELP_SEARCH);
    isSearching = !wanted.empty();
    // The rows of the list box match this vector one to one; hear() turns a selected row into a
    // page by its index.
    listed = pagesOf(listKind);
    std::erase_if(listed, [&](const HelpPage* each) {
        return isSearching && !contains(each->title, wanted) && !contains(each->text, wanted);
    });
    // Levels show as three blanks each, so level 2 is indented by 6. Among search results the
    // headings above may be missing, so there is no indentation.
    const bool showsLevels = listKind == HELP_CONTENTS_OPENED && !isSearching;

    // Filling and selecting send the same messages as the user's choice. The flag makes hear()
    // ignore them, or rebuilding the list could open a page.
    isChanging = true;
    tellItem(window, HELP_PAGES, LM_DELETEALL);
    for (const HelpPage* each : listed)
        addText(window, HELP_PAGES,
                std::string(showsLevels ? 3 * each->level : 0, ' ') +
                    (hasIds ? std::to_string(each->id) + "  " : "") + each->title);
    const auto shown = std::ranges::find(listed, page);
    // The shown page stays marked if the search still lets it through.
    if (shown != listed.end())
        tellItem(window, HELP_PAGES, LM_SELECTITEM, shown - listed.begin(), 1);
    isChanging = false;
}

void HelpViewer::showList(HelpNotice kind)
{
    if (book.all().empty())
        return;
    // Set before the field is cleared, because that change may already fill the list through
    // hear().
    listKind = kind;
    setTextOfItem(window, HELP_SEARCH, "");
    // The first page opens so that the right side isn't empty and the history has an entry.
    if (!page)
        open(book.all()[0], true);
    list();
    present(HELP_PAGES, kind);
}

WindowHandle HelpViewer::find(HelpQuery part) const
{
    static constexpr HelpNotice lists[] = {HELP_INDEX_OPENED, HELP_CONTENTS_OPENED,
                                           HELP_HISTORY_OPENED, HELP_SEARCHLIST_OPENED};
    // These two are answered even while the window is hidden, the others only when it shows.
    if (part == HMQW_COVERPAGE || part == HMQW_VIEWPORT)
        return window;
    if (!isShowing())
        return 0;
    if (part == HMQW_PAGE)
        return WinWindowFromID(window, HELP_TEXT);
    // The array follows the order of the queries from HMQW_INDEX on: HMQW_HISTORY is 4, so entry
    // 2. While the user searches, the one list box counts as the search list and as none of the
    // others.
    const bool isThere =
        part >= HMQW_INDEX && part <= HMQW_SEARCHLIST &&
        lists[part - HMQW_INDEX] == (isSearching ? HELP_SEARCHLIST_OPENED : listKind);
    return isThere ? WinWindowFromID(window, HELP_PAGES) : 0;
}

// ---- The page

void HelpViewer::open(const HelpPage& next, bool isNew)
{
    // Going back passes false, or the page just left would be put on the stack again and Back
    // would swing between two pages. Opening the shown page again adds nothing.
    if (isNew && page && page != &next)
        visited.push_back(page);
    page = &next;
    setTextOfItem(window, HELP_TITLE, next.title);
    setTextOfItem(window, HELP_TEXT, next.text);
    tellItem(window, HELP_LINKS, LM_DELETEALL);
    for (const HelpLink& link : next.links)
        addText(window, HELP_LINKS, link.text);
    tellItem(window, HELP_LINKS, LM_SELECTITEM, 0, 1);
    for (const uint16_t item : {HELP_LINKS, HELP_SEEALSO})
        showItem(window, item, !next.links.empty());
    // The room for the text depends on whether this page has links, so this has to follow the
    // change of page.
    arrange();
    WinEnableWindow(WinWindowFromID(window, HELP_BACK), !visited.empty());
}

void HelpViewer::show(const HelpPage& wanted)
{
    // With a word still in the field the wanted page might be missing from the list.
    setTextOfItem(window, HELP_SEARCH, "");
    open(wanted, true);
    list();
    // Whether it is showing is asked here, before present() shows it.
    present(HELP_TEXT, isShowing() ? HELP_PAGE_SWAPPED : HELP_PAGE_OPENED);
}

void HelpViewer::goBack()
{
    if (visited.empty())
        return;
    // This refers to the page in the book, not to the entry of the stack, so it survives the
    // removal.
    const HelpPage& before = *visited.back();
    visited.pop_back();
    open(before, false);
    list();
    tell({HELP_PAGE_SWAPPED});
}

void HelpViewer::follow(const HelpLink& link)
{
    static constexpr std::string_view inform = "inform ";
    // "inform 42" sends the program 42 and leaves the page as it is. Other targets are looked up
    // in the book as an id or a name.
    if (link.target.starts_with(inform)) {
        const std::string number = link.target.substr(inform.size());
        report(HM_INFORM, strtoul(number.c_str(), nullptr, 0), 0);
    } else if (const HelpPage* target = book.find(link.target)) {
        open(*target, true);
        list();
        tell({HELP_PAGE_SWAPPED});
    } else {
        report(HM_ERROR, HELP_PANEL_NOT_FOUND, 0);
    }
}

// ---- The program

// The libraries open as the user first sees their window.
void HelpViewer::present(uint16_t item, HelpNotice opened)
{
    // Both states are taken before the window is shown, as they decide which notices follow.
    const bool wasShowing = isShowing(), wasNew = std::exchange(isUnseen, false);
    // Remembers where the reader came from, for hide() and commanded(). The help window itself
    // must not take that place.
    if (const WindowHandle active = WinQueryActiveWindow(WINDOW_DESKTOP); active != window)
        asking = active;
    WinShowWindow(window, true);
    WinSetFocus(WINDOW_DESKTOP, WinWindowFromID(window, item));
    if (wasNew)
        tell({HELP_LIBRARY_OPENED, HELP_COVERPAGE_OPENED, opened});
    else if (!wasShowing)
        tell({HELP_COVERPAGE_OPENED, opened});
    else
        tell({opened});
}

// The last thing to do: the program may end the help when it hears of it.
void HelpViewer::tell(std::initializer_list<HelpNotice> opened) const
{
    // Both copies outlive the viewer. If the program ends the help at the first notice, the window
    // is gone and the remaining ones are left out.
    const WindowHandle self = window;
    const Report toProgram = report;
    for (const HelpNotice notice : opened)
        if (WinIsWindow(0, self))
            toProgram(HM_NOTIFY, notice, self);
}

// ---- The user

void HelpViewer::hear(uint32_t item, uint32_t code)
{
    if (isChanging)
        return;
    const int32_t selected = selectedAfter(window, static_cast<uint16_t>(item));
    if (item == HELP_SEARCH && code == EN_CHANGE) {
        // The program hears of the search list when the first character is typed, not again with
        // each further one.
        const bool wasSearching = isSearching;
        list();
        if (isSearching && !wasSearching)
            tell({HELP_SEARCHLIST_OPENED});
    } else if (item == HELP_PAGES && code == LN_SELECT && selected >= 0) {
        // Choosing the page that is already shown is no change, so no notice is sent.
        if (listed[selected] == page)
            return;
        // The list isn't filled again, so the rows stay in place while the user moves through
        // them, even in the history.
        open(*listed[selected], true);
        tell({HELP_PAGE_SWAPPED});
    } else if (item == HELP_LINKS && code == LN_ENTER && selected >= 0) {
        follow(page->links[selected]);
    }
}

// From the word that he looks for, the Enter and Down keys lead to the first page with it.
bool HelpViewer::leaveSearch(uint16_t key)
{
    const WindowHandle field = WinWindowFromID(window, HELP_SEARCH);
    if ((key != VK_ENTER && key != VK_NEWLINE && key != VK_DOWN) || listed.empty() ||
        WinQueryFocus(WINDOW_DESKTOP) != field)
        return false;
    WinSetFocus(WINDOW_DESKTOP, WinWindowFromID(window, HELP_PAGES));
    // This selection is meant to reach hear(), which opens the page, so isChanging is not set. If
    // the shown page is among the results, it stays.
    if (std::ranges::find(listed, page) == listed.end())
        tellItem(window, HELP_PAGES, LM_SELECTITEM, 0, 1);
    return true;
}

void HelpViewer::obey(uint32_t command, uint32_t source)
{
    // Menu and accelerators belong to the program, whose numbers may equal those of the buttons,
    // so they are sorted out by their source first.
    if (source == SOURCE_MENU || source == SOURCE_ACCELERATOR) {
        report(HM_CONTROL, command, 0);
        return;
    }
    const std::string name = tutorial; // stays when the help ends
    switch (command) {
    case HELP_BACK:
        return goBack();
    case HELP_CONTENTS:
        return showList(HELP_CONTENTS_OPENED);
    case HELP_INDEX:
        return showList(HELP_INDEX_OPENED);
    case HELP_HISTORY:
        return showList(HELP_HISTORY_OPENED);
    case HELP_TUTORIAL:
        // The program gets a pointer to the text, so it points to the local copy and not to the
        // member.
        report(HM_TUTORIAL, reinterpret_cast<MessageWord>(name.c_str()), 0);
        return;
    case DIALOG_CANCEL: // the Escape key
        return hide();
    }
}

// The program's keys mean the same to the reader as where he came from.
WindowHandle HelpViewer::commanded() const
{
    // If the window he came from no longer shows, the program's frame is asked instead.
    return WinIsWindowShowing(asking) ? asking
                                      : static_cast<WindowHandle>(report(WM_QUERYCOMMANDED, 0, 0));
}

MessageWord HelpViewer::procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                  MessageWord p2)
{
    HelpViewer* const viewer = viewerOf(window);
    if (!viewer)
        return WinDefDlgProc(window, message, p1, p2);
    switch (message) {
    case WM_CONTROL:
        // The viewer may be destroyed in this call, so nothing is done with it afterwards.
        viewer->hear(lowHalf(p1), highHalf(p1));
        return 0;
    case WM_COMMAND:
        viewer->obey(lowHalf(p1), lowHalf(p2));
        return 0;
    case WM_QUERYCOMMANDED:
        return viewer->commanded();
    case WM_CHAR:
        // Acts as the key goes down, and true keeps the key from the field. Other keys take the
        // default way.
        if (!(p1 & KEY_UP) && viewer->leaveSearch(virtualKeyOf(p1, p2)))
            return true;
        break;
    case WM_CLOSE:
        // Closing only hides the window, so the page and the way back are still there next time.
        viewer->hide();
        return 0;
    case WM_SIZE:
        viewer->arrange();
        break;
    case WM_QUERYTRACKINFO:
        // The default procedure fills in the tracking data first; keepRoom() reads the current
        // size from it and then sets the minimum.
        if (!WinDefDlgProc(window, message, p1, p2))
            return false;
        viewer->keepRoom(*reinterpret_cast<TrackInfo*>(p2));
        return true;
    }
    return WinDefDlgProc(window, message, p1, p2);
}
