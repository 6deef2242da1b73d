/*
 * Does the work of one help instance: takes the messages sent to its window, picks a page through
 * the table or the book, and lets the viewer show it. What can't be shown is reported to the frame
 * that asked. The program may destroy the instance while it hears a report, so the methods copy
 * what they need beforehand and check the window before they touch a member again.
 */
#include "platform/help/helpinstance.h"
#include <algorithm>
#include <sstream>

static std::string textOrNone(const char* text) { return text ? text : ""; }

HelpInstance::HelpInstance(WindowHandle window, HelpTable table, const HelpCreation& creation)
    : table(std::move(table)),
      window(window), design{textOrNone(creation.title), textOrNone(creation.tutorial),
                             creation.menuModule, creation.menuId, creation.acceleratorId},
      hasIds(creation.showsPanelIds)
{
    // A failure is not reported here. The name stays in "missing" until somebody asks for help.
    if (creation.libraries)
        setLibraries(creation.libraries);
}

// Made when it is first needed.
HelpViewer& HelpInstance::viewer()
{
    // The window may have been destroyed apart from its viewer. A new viewer begins without the
    // pages visited before.
    if (!view || !WinIsWindow(0, view->handle())) {
        view = std::make_unique<HelpViewer>(
            book, design, [this](uint32_t message, MessageWord p1, MessageWord p2) {
                return report(message, p1, p2);
            });
        view->showIds(hasIds);
    }
    return *view;
}

// The active window counts while it exists, then the frame associated last that still exists, else
// 0.
WindowHandle HelpInstance::frame() const
{
    if (WinIsWindow(0, active))
        return active;
    const auto latest = std::find_if(frames.rbegin(), frames.rend(),
                                     [](WindowHandle frame) { return WinIsWindow(0, frame); });
    return latest == frames.rend() ? 0 : *latest;
}

MessageWord HelpInstance::report(uint32_t message, MessageWord p1, MessageWord p2) const
{
    // Without a frame the answer is 0, the same as from a program that did nothing.
    return frame() ? WinSendMsg(frame(), message, p1, p2) : 0;
}

// ---- Showing

static void tellOfMissing(const std::string& file)
{
    std::string folders;
    for (const std::filesystem::path& folder : helpFolders())
        folders += (folders.empty() ? "" : ", ") + folder.native();
    fprintf(stderr, "There is no help file \"%s\" in %s.\n", file.c_str(), folders.c_str());
}

// Who asked for help sees nothing. So somebody has to hear why.
void HelpInstance::reportLack(HelpReport message, uint32_t error) const
{
    const std::string file = missing; // stays when the help ends
    // Heard means that a frame exists and answered 0. Otherwise the message goes to stderr, but
    // only if a file is known to be missing.
    const bool isHeard = frame() && !report(message, error);
    if (!isHeard && !file.empty())
        tellOfMissing(file);
}

bool HelpInstance::show(const HelpPage* page, uint32_t error)
{
    if (!page) {
        // An empty book explains the lack better than the caller's error, so it goes first.
        reportLack(HM_ERROR, book.all().empty() ? uint32_t{HELP_NOTHING_OPEN} : error);
        return false;
    }
    viewer().show(*page);
    return true;
}

bool HelpInstance::showList(HelpNotice kind)
{
    if (book.all().empty())
        return show(nullptr);
    viewer().showList(kind);
    return true;
}

bool HelpInstance::showGeneral(uint32_t topic)
{
    if (const uint32_t page = table.generalPage(topic))
        return show(book.find(page));
    reportLack(HM_EXT_HELP_UNDEFINED);
    return false;
}

bool HelpInstance::showKeys()
{
    // The copy outlives the instance. The window is checked before the book is used, as the
    // program may have ended the help while it was asked for the page.
    const WindowHandle self = window;
    const auto page = static_cast<uint32_t>(report(HM_QUERY_KEYS_HELP));
    return page && WinIsWindow(0, self) && show(book.find(page));
}

// False when the program has ended the help as it heard of it.
bool HelpInstance::hearRequest()
{
    const WindowHandle self = window;
    // The notice carries the window's handle, so the viewer is made here if there is none yet.
    report(HM_NOTIFY, HELP_REQUESTED, viewer().handle());
    return WinIsWindow(0, self);
}

bool HelpInstance::explain(WindowHandle asking, uint32_t topic, uint32_t item, int32_t kind)
{
    active = asking;
    // The instance is gone, so nothing here may be touched. True keeps the question from being
    // taken as unanswered.
    if (!hearRequest())
        return true;
    if (const uint32_t page = table.pageFor(topic, item))
        return show(book.find(page));
    const WindowHandle self = window;
    // The order matters: the program's own answer, then whether the instance still exists, and
    // only then the general page, which needs the table. The kind travels as 16 bits, so -2
    // arrives as 0xFFFE.
    return report(HM_HELPSUBITEM_NOT_FOUND, static_cast<uint16_t>(kind), halves(topic, item)) ||
           !WinIsWindow(0, self) || showGeneral(topic);
}

// ---- Messages

// What was open before stays when one of the names is no help file.
bool HelpInstance::setLibraries(const char* names)
{
    // The books are read into a new one, so a failure halfway leaves the old one whole. "0" is
    // skipped, and alone it gives an empty book.
    HelpBook next;
    std::istringstream list(names);
    for (std::string name; list >> name;)
        if (name != "0" && !next.add(name)) {
            missing = name;
            return false;
        }
    missing.clear();
    // The viewer keeps pointers to pages of the old book, so it has to go before the book is
    // replaced.
    view.reset();
    book = std::move(next);
    return true;
}

MessageWord HelpInstance::hear(uint32_t message, MessageWord p1, MessageWord p2)
{
    const auto* text = reinterpret_cast<const char*>(p1);
    switch (message) {
    case HM_DISMISS_WINDOW:
        if (view)
            view->hide();
        return 1;
    case HM_DISPLAY_HELP:
        if (!hearRequest())
            return 0;
        if (!p1 && !p2)
            return helpForHelp ? show(book.find(helpForHelp)) : showList(HELP_CONTENTS_OPENED);
        // A non-zero p2 says that p1 points to a name; otherwise p1 is the id itself.
        return show(p2 ? book.find(std::string(text)) : book.find(static_cast<uint32_t>(p1)));
    case HM_GENERAL_HELP:
        return showGeneral(WinQueryWindowUShort(frame(), QWS_ID));
    case HM_SET_ACTIVE_WINDOW:
        active = static_cast<WindowHandle>(p1);
        if (WinIsWindow(0, static_cast<WindowHandle>(p2)))
            viewer().putBeside(static_cast<WindowHandle>(p2));
        return 1;
    case HM_SET_HELP_WINDOW_TITLE:
        // Kept in the design as well, so that a viewer made later gets the same title.
        design.title = textOrNone(text);
        if (view)
            view->setTitle(design.title);
        return 1;
    case HM_SHOW_PANEL_IDS:
        hasIds = p1;
        if (view)
            view->showIds(hasIds);
        return 1;
    case HM_REPLACE_HELP_FOR_HELP:
        helpForHelp = static_cast<uint32_t>(p1);
        return 1;
    case HM_HELP_INDEX:
    case HM_HELP_CONTENTS:
        return showList(message == HM_HELP_INDEX ? HELP_INDEX_OPENED : HELP_CONTENTS_OPENED);
    case HM_KEYS_HELP:
        return showKeys();
    case HM_SET_HELP_LIBRARIES:
        // Here 0 means success, unlike the other messages. The plus makes a plain number of the
        // enumerator.
        return text && setLibraries(text) ? 0 : +HELP_LIBRARY_NOT_OPENED;
    case HM_QUERY:
        // This makes the viewer if need be, hence a window for the cover page even before help was
        // shown.
        return viewer().find(static_cast<HelpQuery>(highHalf(p1)));
    case HM_SET_COVERPAGE_SIZE:
        if (const auto* place = reinterpret_cast<const PelRect*>(p1))
            WinSetWindowPos(viewer().handle(), 0, place->left, place->bottom,
                            place->right - place->left, place->top - place->bottom,
                            POS_MOVE | POS_SIZE);
        return 1;
    }
    return WinDefWindowProc(window, message, p1, p2);
}
