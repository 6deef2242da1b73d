/*
 * Drives the help window the way a program and its user would: messages go to a help instance,
 * keys go to the simulated screen, and the checks look at titles, texts, list counts and what the
 * program's own window was told. The entry points are looked up by name in the loaded library
 * through ENTRY, whose first use also opens the screen and the message queue, so each test calls
 * it before it makes windows. After keystrokes, testRun lets the queued work happen before
 * anything is checked. The last test does its work in a child run with its own environment,
 * because it needs another code page.
 */
#include "platform/help/helpitems.h"
#include "platform/help/helpservices.h"
#include "tests/platform/window/keyforcommand.h"
#include "tests/platform/window/recorder.h"
#include <set>

// The static belongs to one instantiation, so the set-up runs once for each distinct function
// type, not once for the whole program. Entry points with the same signature share it, and its
// steps have to bear being repeated.
template <class Entry>
static Entry entry(const char* name)
{
    static const ModuleHandle module = [] {
        CHECK(testScreenOpen(800, 600));
        WinCreateMsgQueue(WinInitialize(0), 0);
        WinRegisterClass(0, "Recorder", Recorder::procedure, 0, 16);
        ModuleHandle loaded = 0;
        CHECK_EQUAL(DosLoadModule(nullptr, 0, HELP_SERVICES, &loaded), NO_ERROR);
        return loaded;
    }();
    void* address = nullptr;
    CHECK_EQUAL(DosQueryProcAddr(module, 0, name, &address), NO_ERROR);
    return reinterpret_cast<Entry>(address);
}
// decltype takes the pointer type from the header without evaluating the name, so the signature is
// checked by the compiler while the address comes from the library at run time.
#define ENTRY(name) entry<decltype(&name)>(#name)

static std::string textIn(WindowHandle window, uint16_t item)
{
    // Starts empty, so that a failed query reads as an empty text. Anything beyond 499 characters
    // is cut off.
    char text[500] = "";
    WinQueryWindowText(WinWindowFromID(window, item), sizeof text, text);
    return text;
}

static std::string titleOf(WindowHandle viewer) { return textIn(viewer, HELP_TITLE); }

static int32_t countIn(WindowHandle viewer, uint16_t item)
{
    return static_cast<int32_t>(WinSendMsg(WinWindowFromID(viewer, item), LM_QUERYITEMCOUNT, 0, 0));
}

TEST("pages are shown by number, by name, by lists and by links")
{
    const auto create = ENTRY(Win32CreateHelpInstance);
    HelpCreation creation{.title = "Help on letters", .libraries = "testletters"};
    const WindowHandle help = create(0, &creation);
    // The window can be had before any page is shown, but it stays hidden until the first request
    // for a page.
    const auto viewer =
        static_cast<WindowHandle>(WinSendMsg(help, HM_QUERY, halves(0, HMQW_COVERPAGE), 0));
    CHECK(viewer && !WinIsWindowVisible(viewer));
    CHECK(WinSendMsg(help, HM_DISPLAY_HELP, 1010, 0));
    testRun();
    CHECK(WinIsWindowVisible(viewer));
    CHECK_EQUAL(titleOf(viewer), "Printing");
    // The last parameter tells how to read the first: 0 for a page number, as with 1010 above, 1
    // for a pointer to a page name.
    CHECK(WinSendMsg(help, HM_DISPLAY_HELP, reinterpret_cast<MessageWord>("general"), 1));
    CHECK(titleOf(viewer) == "Letters" && countIn(viewer, HELP_PAGES) == 3);
    CHECK_EQUAL(textIn(viewer, HELP_TEXT), "This program writes letters. See printing and keys.");

    const WindowHandle links = WinWindowFromID(viewer, HELP_LINKS);
    // The text names printing first and keys second. One Down followed by Return must therefore
    // end at Keys.
    WinSetFocus(WINDOW_DESKTOP, links);
    testStroke("Down");
    testStroke("Return");
    testRun();
    CHECK_EQUAL(titleOf(viewer), "Keys");
    testStroke("Alt+b");
    testRun();
    CHECK_EQUAL(titleOf(viewer), "Letters");
    WinSetFocus(WINDOW_DESKTOP, WinWindowFromID(viewer, HELP_SEARCH));
    testType("CTRL");
    testRun();
    CHECK_EQUAL(countIn(viewer, HELP_PAGES), 1);
    testStroke("Return"); // leads to what was found
    testRun();
    CHECK_EQUAL(titleOf(viewer), "Keys");
    testStroke("Escape");
    testRun();
    CHECK(!WinIsWindowVisible(viewer));

    CHECK(!WinSendMsg(help, HM_DISPLAY_HELP, 9, 0));
    // Nonzero is no sign of success here, unlike with HM_DISPLAY_HELP, which answers 0 for the
    // page number 9 it cannot find.
    CHECK(WinSendMsg(help, HM_SET_HELP_LIBRARIES, reinterpret_cast<MessageWord>("no_such"), 0));
    CHECK(WinSendMsg(help, HM_DISPLAY_HELP, 1010, 0)); // the old one stays
    // The search above had cut the list to 1 page; showing a page by number brings back all 3.
    CHECK_EQUAL(countIn(viewer, HELP_PAGES), 3);       // nobody searches any more
    CHECK(ENTRY(Win32DestroyHelpInstance)(help) && !WinIsWindow(0, viewer));
}

TEST(
    "the program hears what the user does in the help window, and adds a menu, keys and a tutorial")
{
    const auto create = ENTRY(Win32CreateHelpInstance);
    HelpCreation creation{
        .tutorial = "tour", .acceleratorId = 6, .menuId = 6, .libraries = "testletters"};
    const WindowHandle help = create(0, &creation);
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 200, 200});
    CHECK(ENTRY(Win32AssociateHelpInstance)(help, frame));
    std::string heard;
    // Notifications are written as bare numbers, the other kinds with a word in front, so one
    // string shows both what came and in which order. Returning false leaves the messages to their
    // usual handling.
    frame.on([&](uint32_t message, MessageWord p1, MessageWord) {
        if (message == HM_NOTIFY || message == HM_INFORM || message == HM_CONTROL)
            heard += (message == HM_NOTIFY   ? ""
                      : message == HM_INFORM ? "inform "
                                             : "menu ") +
                     std::to_string(p1) + ";";
        if (message == HM_ERROR)
            heard += "error " + std::to_string(p1);
        if (message == WM_COMMAND)
            heard += "command " + std::to_string(p1);
        if (message == HM_TUTORIAL)
            heard += reinterpret_cast<const char*>(p1);
        return false;
    });
    const auto query = [&](HelpQuery part) {
        return static_cast<WindowHandle>(WinSendMsg(help, HM_QUERY, halves(0, part), 0));
    };
    const WindowHandle viewer = query(HMQW_COVERPAGE);
    // Forgets what was heard before, so the result holds only what these keys caused. It is
    // returned as a copy, which the next call does not clear.
    const auto after = [&](const char* keys) {
        heard.clear();
        testStroke(keys);
        testRun();
        return heard;
    };
    CHECK(!query(HMQW_PAGE));
    WinSendMsg(help, HM_DISPLAY_HELP, 1000, 0);
    // There is no testRun before this check: the notifications have to arrive while WinSendMsg is
    // still under way.
    CHECK_EQUAL(heard, "11;8;1;2;");
    CHECK_EQUAL(after("Alt+i"), "5;");
    CHECK(query(HMQW_INDEX) && query(HMQW_PAGE) && !query(HMQW_CONTENTS));
    // Moving in the index is enough to turn the page; no Return is needed.
    CHECK_EQUAL(after("Up"), "3;");
    CHECK_EQUAL(titleOf(viewer), "Keys");
    CHECK_EQUAL(after("Alt+h"), "6;");
    // The two are the page shown by number 1000 and Keys, reached through the index.
    CHECK_EQUAL(countIn(viewer, HELP_PAGES), 2);
    WinSetFocus(WINDOW_DESKTOP, WinWindowFromID(viewer, HELP_LINKS));
    // The first link on Keys only informs the program of 12 and shows no page. The second, tried
    // next, names a page that is not there, and the program hears of the error.
    CHECK_EQUAL(after("Return"), "inform 12;");
    testStroke("Down");
    CHECK_EQUAL(after("Return"), "error " + std::to_string(HELP_PANEL_NOT_FOUND));
    WinSetFocus(WINDOW_DESKTOP, WinWindowFromID(viewer, HELP_SEARCH));
    CHECK_EQUAL(after("p"), "7;");
    // The first letter already brought up the search list, so the second one has nothing new to
    // report.
    CHECK_EQUAL(after("r"), "");
    CHECK(query(HMQW_SEARCHLIST) && !query(HMQW_HISTORY));
    CHECK_EQUAL(after("Ctrl+n"), "menu 61;");
    {
        // The program's own key carries the same number as the Back item of the help window. It
        // must still reach the program as a command instead of turning back a page. The block ends
        // the key's life before the next strokes.
        const KeyForCommand programs(HELP_BACK);
        CHECK_EQUAL(after("F9"), "command " + std::to_string(HELP_BACK));
    }
    testStroke("Alt+m");
    CHECK_EQUAL(after("n"), "menu 61;");
    CHECK_EQUAL(after("Alt+t"), "tour");

    // It may end the help as it hears of it.
    frame.on([&](uint32_t message, MessageWord, MessageWord) {
        // WinIsWindow keeps a further notification, arriving once the help is gone, from
        // destroying it a second time.
        return message == HM_NOTIFY && WinIsWindow(0, help) && WinDestroyWindow(help);
    });
    testStroke("Alt+c");
    testRun();
    CHECK(!WinIsWindow(0, help) && !WinIsWindow(0, viewer));
}

TEST("who closes the help goes on where he asked for it")
{
    HelpCreation creation{.libraries = "testletters"};
    const WindowHandle help = ENTRY(Win32CreateHelpInstance)(0, &creation);
    TestWindow main("m", WINDOW_DESKTOP, {100, 100, 200, 200});
    TestWindow side("s", WINDOW_DESKTOP, {300, 100, 200, 200});
    WinSetFocus(WINDOW_DESKTOP, side);
    CHECK(WinSendMsg(help, HM_DISPLAY_HELP, 1010, 0));
    // Puts main on top while the help is open. Going back to whatever window is uppermost would
    // then give main, so only remembering the earlier focus gives side.
    WinSetWindowPos(main, WINDOW_TOP, 0, 0, 0, 0, POS_ORDER);
    testStroke("Escape");
    CHECK(testRun());
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), side);
    WinDestroyWindow(help);
}

TEST("the F1 key explains what has the focus, else the frame, else the program is asked")
{
    const auto create = ENTRY(Win32CreateHelpInstance);
    // The low half, 5, is the number of the help table resource that is fetched again below.
    HelpCreation creation{.table = 0xFFFF0005, .libraries = "testletters"};
    const WindowHandle help = create(0, &creation);
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 200, 200});
    TestWindow known("k", frame, {0, 0, 50, 50}), unknown("u", frame, {50, 0, 50, 50});
    WinSetWindowUShort(frame, QWS_ID, 7);
    WinSetWindowUShort(known, QWS_ID, 71);
    std::string heard;
    bool isHelping = false;
    // The second parameter packs two numbers: the frame's in the low half and that of the item
    // asked about in the high half. With isHelping set, the program claims to have helped, and the
    // help window must leave its page alone.
    frame.on([&](uint32_t message, MessageWord p1, MessageWord p2) {
        if (message == HM_HELPSUBITEM_NOT_FOUND)
            heard += std::to_string(static_cast<int16_t>(p1)) + " " + std::to_string(lowHalf(p2)) +
                     " " + std::to_string(highHalf(p2)) + ";";
        return message == HM_HELPSUBITEM_NOT_FOUND && isHelping;
    });
    CHECK(ENTRY(Win32AssociateHelpInstance)(help, frame));
    CHECK_EQUAL(ENTRY(Win32QueryHelpInstance)(known), help);
    const auto viewer =
        static_cast<WindowHandle>(WinSendMsg(help, HM_QUERY, halves(0, HMQW_COVERPAGE), 0));
    const auto ask = [&](WindowHandle window) {
        WinSetFocus(WINDOW_DESKTOP, window);
        WinSendMsg(window, WM_HELP, 0, 0);
        testRun();
        return titleOf(viewer);
    };
    const Resource whole = *findResource(0, RESOURCE_HELP_TABLE, 5);
    // One copy for each length from 0 up to the full size, numbered 100 plus its length. Every
    // shortened table must be refused and only the last, whole one accepted, which also leaves a
    // complete table loaded for the questions that follow.
    static std::vector<Resource> copies(whole.size + 1, whole); // registered for good
    for (size_t size = 0; size <= whole.size; ++size) {
        copies[size].size = size;
        copies[size].number = static_cast<uint32_t>(100 + size);
    }
    static const char module = 0;
    registerResources(&module, copies.data(), copies.size());
    for (const Resource& table : copies)
        CHECK_EQUAL(ENTRY(Win32LoadHelpTable)(help, table.number, 0), table.size == whole.size);
    CHECK_EQUAL(ask(known), "Keys");
    // This window has no number in the table, so the page of the frame around it is shown.
    CHECK_EQUAL(ask(unknown), "Letters");
    for (const ClassNumber kind : {CLASS_SPINBUTTON, CLASS_COMBOBOX}) { // whose field is number 1
        check::Case name(kind);
        const auto make = [=](WindowHandle around, uint32_t id) {
            return WinCreateWindow(around, className(kind), "", WS_VISIBLE, 0, 0, 50, 20, around,
                                   WINDOW_TOP, id, nullptr, nullptr);
        };
        // The field inside has the focus, but its number 1 says nothing to the table. The search
        // has to go outwards to the control, where 71 gives Keys; 72 is unknown, so it goes on to
        // the frame, or to the window 71 in between.
        CHECK_EQUAL(ask(make(frame, 71)), "Keys");
        CHECK_EQUAL(ask(make(frame, 72)), "Letters");
        CHECK_EQUAL(ask(make(known, 72)), "Keys"); // what lies around it is in the table
    }
    for (const auto& [id, page] : {std::pair(8, "Keys"), std::pair(9, "Letters")}) {
        const WindowHandle dialog =
            WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", WS_VISIBLE, 300, 100, 99,
                            99, frame, WINDOW_TOP, static_cast<uint32_t>(id), nullptr, nullptr);
        // The dialog is a frame itself and answers for its child. Keys for 8 cannot come from its
        // owner, which gives Letters for windows it does not know.
        CHECK_EQUAL(ask(TestWindow("d", dialog, {0, 0, 50, 50})), page);
        WinDestroyWindow(dialog);
    }
    heard.clear();
    isHelping = true;
    // Shows a page that neither question above led to, so that an unchanged title proves the help
    // kept still.
    WinSendMsg(help, HM_DISPLAY_HELP, 1010, 0);
    CHECK_EQUAL(ask(unknown), "Printing");
    WinSetFocus(WINDOW_DESKTOP, frame);
    WinSendMsg(frame, WM_HELP, 0, 0);
    WinSendMsg(frame, WM_HELP, 72, halves(SOURCE_MENU, 0));
    // One entry for each question: the unknown window with number 0 in frame 7, the frame itself
    // with 7 twice, and menu item 72.
    CHECK_EQUAL(heard, "-1 7 0;-2 7 7;-3 7 72;");
    CHECK(ENTRY(Win32DestroyHelpInstance)(help) && !ENTRY(Win32QueryHelpInstance)(known));
}

TEST("the help window speaks the user's language, in which each letter leads to one item")
{
    const std::pair<const char*, const char*> languages[] = {
        {"C", "~Contents"},  {"de", "~Inhalt"},   {"es", "~Contenido"},
        {"fr", "~Sommaire"}, {"it", "~Sommario"}, {"ja", "目次(~C)"}};
    for (const auto& [language, contents] : languages) {
        check::Case name(language);
        // Has to come before the instance is created, which is why each language gets an instance
        // of its own.
        setenv("LC_ALL", language, true);
        HelpCreation creation{.libraries = "testletters"};
        const WindowHandle help = ENTRY(Win32CreateHelpInstance)(0, &creation);
        const auto viewer =
            static_cast<WindowHandle>(WinSendMsg(help, HM_QUERY, halves(0, HMQW_COVERPAGE), 0));
        CHECK_EQUAL(textIn(viewer, HELP_CONTENTS), contents);
        std::set<char> letters;
        for (const uint16_t item : {HELP_FIND, HELP_SEEALSO, HELP_BACK, HELP_CONTENTS, HELP_INDEX,
                                    HELP_HISTORY, HELP_TUTORIAL}) {
            const std::string text = textIn(viewer, item);
            // insert reports false in second when the letter is already taken, so two items
            // sharing one fail. For a text without a tilde, npos + 1 wraps round to 0 and its
            // first character counts.
            CHECK(letters.insert(text[text.find('~') + 1]).second);
        }
        ENTRY(Win32DestroyHelpInstance)(help);
    }
    // Keeps the last language from reaching later tests.
    unsetenv("LC_ALL");
}

CHILD(helpsInJapanese)
{
    // An array and not a pointer to a literal, because mkstemp writes the real name over the X's.
    char file[] = "/tmp/help-XXXXXX";
    FILE* const book = fdopen(mkstemp(file), "w");
    // The book is UTF-8. In code page 932 the second byte of both 表 (95 5C) and ソ (83 5C) is the
    // ASCII backslash, so handling the converted text byte by byte could damage them.
    fputs("# 表 {1}\n[ソ](2) 漢\n", book);
    // Writes out the buffered text, which must be in the file before the help instance reads it.
    fclose(book);
    HelpCreation creation{.title = "Help", .libraries = file};
    const WindowHandle help = ENTRY(Win32CreateHelpInstance)(0, &creation);
    const auto viewer =
        static_cast<WindowHandle>(WinSendMsg(help, HM_QUERY, halves(0, HMQW_COVERPAGE), 0));
    CHECK(WinSendMsg(help, HM_DISPLAY_HELP, 1, 0));
    CHECK_EQUAL(titleOf(viewer), "\x95\x5C");
    CHECK_EQUAL(textIn(viewer, HELP_TEXT), "\x83\x5C \x8A\xBF");
    remove(file);
    return 0;
}

TEST("pages are read in a classic code page")
{
    const char* const japanese[] = {"ORVIK_CODEPAGE=932", nullptr};
    const check::Ending ending = check::run(helpsInJapanese, "", japanese);
    CHECK_EQUAL(ending.exitCode, 0);
    // The child returns 0 whatever its checks find, so its error output is looked at as well.
    CHECK_EQUAL(ending.errors, "");
}
