// The standard dialogs, shown modeless so that the test can be their user.
#include "platform/window/dialogs.h"
#include "platform/controls/combobox.h"
#include "platform/dialogs/standarddialogs.h"
#include "platform/graphics/graphics.h"
#include "platform/kernel/files.h"
#include "platform/window/testscreen.h"
#include "tests/check.h"
#include "tests/platform/window/keyforcommand.h"
#include <filesystem>
#include <fstream>
#include <set>
#include <stdlib.h>
#include <string.h>
#include <string>
#include <utility>

// Finds a function by name in the module STANDARD_DIALOGS and gives it the type of its
// declaration. The static below exists once for each Entry type, so the lambda runs again when a
// function of another type is first asked for.
template <class Entry>
static Entry entry(const char* name)
{
    // The screen is opened before the queue is made, and both wait for the first call. A test that
    // makes windows of its own therefore takes its ENTRY first.
    static const ModuleHandle module = [] {
        CHECK(testScreenOpen(800, 600));
        WinCreateMsgQueue(WinInitialize(0), 0);
        ModuleHandle loaded = 0;
        CHECK_EQUAL(DosLoadModule(nullptr, 0, STANDARD_DIALOGS, &loaded), NO_ERROR);
        return loaded;
    }();
    void* address = nullptr;
    CHECK_EQUAL(DosQueryProcAddr(module, 0, name, &address), NO_ERROR);
    return reinterpret_cast<Entry>(address);
}
#define ENTRY(name) entry<decltype(&name)>(#name)

struct Folder
{
    // mkdtemp writes over the six X in place, so this must be a writable array and must stand
    // before path, which is initialized from it.
    char name[24] = "/tmp/dialogs-XXXXXX";
    const std::filesystem::path path = mkdtemp(name);
    Folder()
    {
        create_directory(path / "sub");
        for (const char* file : {"b.txt", "A.txt", "c.cpp", ".hidden", "sub/d.txt", "secret.txt"})
            std::ofstream(path / file) << file;
    }
    ~Folder() { std::filesystem::remove_all(path); }
};

// Kept from one test to the next, so a test that depends on it sets it first; empty refuses
// nothing.
static std::string refused; // by the program
static MessageWord fileProcedure(WindowHandle dialog, uint32_t message, MessageWord p1,
                                 MessageWord p2)
{
    // In both messages p1 is a file's name: false leaves it out of the list on FDM_FILTER and
    // keeps the dialog open on FDM_VALIDATE. The test for empty is needed because strstr finds an
    // empty string in every name and would have them all refused.
    if (message == FDM_FILTER || message == FDM_VALIDATE)
        return refused.empty() || !strstr(reinterpret_cast<const char*>(p1), refused.c_str());
    return ENTRY(WinDefFileDlgProc)(dialog, message, p1, p2);
}

// Puts a space behind each item, so a list of A.txt and b.txt gives "A.txt b.txt " and an empty
// list gives an empty string.
static std::string textsIn(WindowHandle dialog, uint16_t item)
{
    const WindowHandle list = WinWindowFromID(dialog, item);
    std::string texts;
    for (MessageWord i = 0; i < WinSendMsg(list, LM_QUERYITEMCOUNT, 0, 0); ++i) {
        char name[100] = "";
        WinSendMsg(list, LM_QUERYITEMTEXT, halves(static_cast<uint32_t>(i), sizeof name),
                   reinterpret_cast<MessageWord>(name));
        texts += std::string(name) + " ";
    }
    return texts;
}
static std::string filesIn(WindowHandle dialog) { return textsIn(dialog, FILEDLG_FILES); }

// In place of the name that the dialog offers.
static void enter(const char* name)
{
    testType(name);
    testStroke("Return");
    testRun();
}

TEST("the user finds a file by names, patterns and folders; the program has its say")
{
    const Folder folder;
    refused = "secret";
    static const char* const types[] = {"*.txt", "*.cpp;*.c", nullptr};
    // WinFileDlg returns while the modeless dialog is still open, and the answer is written here
    // later, so the record has to live as long as the dialog.
    FileDialogRecord record{.flags = SDF_MODELESS | FDS_OPEN_DIALOG | SDF_CENTER,
                            .procedure = fileProcedure,
                            .firstType = types[0],
                            .types = types};
    strcpy(record.file, (folder.path / "sub/..").c_str());
    const auto dialog = static_cast<WindowHandle>(ENTRY(WinFileDlg)(WINDOW_DESKTOP, 0, &record));
    testRun();
    // c.cpp fails the first type, secret.txt fails the program's filter, and .hidden is not shown.
    CHECK_EQUAL(filesIn(dialog), "A.txt b.txt ");
    for (const auto& [key, files] :
         {std::pair{"a", "A.txt b.txt c.cpp "}, {"Down", "A.txt b.txt "}}) {
        testStroke("Alt+t"); // the types, which begin with "All files"
        testStroke(key);
        testRun();
        CHECK_EQUAL(filesIn(dialog), files);
    }
    testStroke("Alt+n");
    enter("c*");
    // c.cpp fits c* but not the type *.txt chosen last, and a file has to fit both.
    CHECK_EQUAL(filesIn(dialog), "");
    create_directory(folder.path / "old~new");
    enter("old~new"); // whose "~" is shown, and marks no letter
    const WindowHandle path = WinWindowFromID(dialog, FILEDLG_FOLDER);
    // If the "~" in old~new counted as a mark, the item with the path would claim the letter n.
    CHECK(!WinSendMsg(path, WM_MATCHMNEMONIC, 'n', 0));
    enter("../sub");
    enter("*");
    CHECK_EQUAL(filesIn(dialog), "d.txt ");
    enter("../secret.txt");
    CHECK(WinIsWindow(0, dialog));
    testStroke("Ctrl+a");
    enter("../b.txt");
    CHECK(!WinIsWindow(0, dialog) && record.answer == DIALOG_OK && !record.state);
    CHECK_EQUAL(record.file, (folder.path / "b.txt").string());
    // A single choice comes in file alone, with files null. The type counts in types, so *.txt is
    // 0 although "All files" stands before it on the screen.
    CHECK(record.fileCount == 1 && !record.files && record.type == 0);
}

TEST("a file dialog begins with its first type, though there is no list of types")
{
    const Folder folder;
    // The pattern applies without a list of types, but then there is nothing to count in, hence
    // the type -1 in the answer.
    FileDialogRecord record{.flags = SDF_MODELESS | FDS_OPEN_DIALOG, .firstType = "*.cpp"};
    strcpy(record.file, folder.path.c_str());
    const auto dialog = static_cast<WindowHandle>(ENTRY(WinFileDlg)(WINDOW_DESKTOP, 0, &record));
    testRun();
    CHECK_EQUAL(filesIn(dialog), "c.cpp ");
    enter("c.cpp");
    CHECK(record.answer == DIALOG_OK && record.type == -1);
}

TEST("a dialog is whole on the screen, also in the middle of an owner at its edge")
{
    const auto show = ENTRY(WinFileDlg);
    // The owner's middle is at 50, 550 on a screen of 800 by 600. A larger dialog centred there
    // would reach beyond two edges, so it has to be moved until it touches both.
    const WindowHandle owner =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_STATIC), "", WS_VISIBLE, 0, 500, 100, 100,
                        0, WINDOW_TOP, 1, nullptr, nullptr);
    FileDialogRecord record{.flags = SDF_MODELESS | FDS_OPEN_DIALOG | SDF_CENTER,
                            .procedure = fileProcedure};
    const auto dialog = static_cast<WindowHandle>(show(WINDOW_DESKTOP, owner, &record));
    WindowPosition place{};
    WinQueryWindowPos(dialog, &place);
    CHECK(place.x == 0 && place.y + place.cy == 600);
    WinDestroyWindow(dialog);
    WinDestroyWindow(owner);
}

TEST("the thread's keys press no button of a dialog, only keys of its own do")
{
    const auto show = ENTRY(WinFileDlg);
    // Static because the lambda below becomes a plain function pointer and can capture nothing.
    static MessageWord heard;
    const WindowHandle owner =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", WS_VISIBLE, 0, 0, 200, 100, 0,
                        WINDOW_TOP, 1, nullptr, nullptr);
    WinSubclassWindow(owner,
                      [](WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2) {
                          if (message == WM_COMMAND)
                              heard = p1;
                          return WinDefDlgProc(window, message, p1, p2);
                      });
    FileDialogRecord record{.flags = SDF_MODELESS | FDS_OPEN_DIALOG, .procedure = fileProcedure};
    const auto dialog = static_cast<WindowHandle>(show(WINDOW_DESKTOP, owner, &record));
    {
        // This key belongs to no window: its command goes to the owner, which records it, and the
        // dialog stays. The block ends it before the dialog's own key is made, as both answer to
        // F9.
        const KeyForCommand threads(DIALOG_CANCEL);
        testStroke("F9");
        testRun();
        CHECK(WinIsWindow(0, dialog) && heard == DIALOG_CANCEL);
    }
    const KeyForCommand its(DIALOG_CANCEL, dialog);
    testStroke("F9");
    testRun();
    CHECK(!WinIsWindow(0, dialog));
    WinDestroyWindow(owner);
}

TEST("several files are chosen at once, and a new name for one to be written")
{
    const Folder folder;
    // An earlier test may have left "secret" here.
    refused = "";
    FileDialogRecord record{.flags = SDF_MODELESS | FDS_OPEN_DIALOG | FDS_MULTIPLESEL,
                            .procedure = fileProcedure};
    strcpy(record.file, (folder.path / "*.txt").c_str());
    const auto dialog = static_cast<WindowHandle>(ENTRY(WinFileDlg)(WINDOW_DESKTOP, 0, &record));
    testRun();
    const WindowHandle files = WinWindowFromID(dialog, FILEDLG_FILES);
    WinSetFocus(WINDOW_DESKTOP, files);
    testStroke("Home");
    testStroke("Shift+Down");
    testStroke("Return");
    testRun();
    CHECK(record.answer == DIALOG_OK && record.fileCount == 2);
    CHECK_EQUAL(record.files[1], (folder.path / "b.txt").string());
    // The array ends with a null. The exchange clears record.files before the same record serves a
    // second dialog, so no freed pointer stays in it.
    CHECK(!record.files[2] && ENTRY(WinFreeFileDlgList)(std::exchange(record.files, nullptr)));

    ENTRY(WinFileDlg)(WINDOW_DESKTOP, 0, &record);
    testRun();
    testStroke("Shift+Tab");
    testStroke("Home");
    testStroke("Shift+Down");
    testStroke("Tab");
    enter("c.cpp"); // in place of those
    CHECK_EQUAL(record.file, (folder.path / "c.cpp").string());
    // With FDS_MULTIPLESEL there is a list to free even for a single file.
    CHECK(record.fileCount == 1 && ENTRY(WinFreeFileDlgList)(record.files));

    FileDialogRecord saving{.flags = SDF_MODELESS | FDS_SAVEAS_DIALOG, .procedure = fileProcedure};
    strcpy(saving.file, (folder.path / "old").c_str());
    ENTRY(WinFileDlg)(WINDOW_DESKTOP, 0, &saving);
    testRun();
    enter("new");
    CHECK_EQUAL(saving.file, (folder.path / "new").string());

    // Into a folder of another drive, under the name that was offered.
    setenv("ORVIK_DRIVES", ("D=" + folder.path.string()).c_str(), true);
    // Only D: is given a folder by ORVIK_DRIVES; Q: has none and is left out of the list, as "..
    // D: sub " shows further down.
    static const char* const drives[] = {"D:", "Q:", nullptr};
    saving.drives = drives;
    strcpy(saving.file, "/usr/offered");
    const auto last = static_cast<WindowHandle>(ENTRY(WinFileDlg)(WINDOW_DESKTOP, 0, &saving));
    testRun();
    CHECK(textsIn(last, FILEDLG_FOLDERS).starts_with(".. D: "));
    WinSetFocus(WINDOW_DESKTOP, WinWindowFromID(last, FILEDLG_FOLDERS));
    testStroke("Home");
    testStroke("Down");
    testStroke("Return");
    testRun();
    CHECK_EQUAL(textsIn(last, FILEDLG_FOLDERS), ".. D: sub ");
    WinSetFocus(WINDOW_DESKTOP, WinWindowFromID(last, FILEDLG_NAME));
    testStroke("Return");
    testRun();
    CHECK_EQUAL(saving.file, (folder.path / "offered").string());

    // The same key leads up and up.
    const auto upward = static_cast<WindowHandle>(ENTRY(WinFileDlg)(WINDOW_DESKTOP, 0, &saving));
    testRun();
    WinSetFocus(WINDOW_DESKTOP, WinWindowFromID(upward, FILEDLG_FOLDERS));
    testStroke("Home");
    // The item ".." stays chosen after the first step, so Return alone climbs from the test's
    // folder to /tmp and then to the root.
    for (const char* above : {"/tmp", "/"}) {
        testStroke("Return");
        testRun();
        char shown[100] = "";
        WinQueryWindowText(WinWindowFromID(upward, FILEDLG_FOLDER), sizeof shown, shown);
        CHECK_EQUAL(shown, above);
    }
    testStroke("Escape");
    testRun();
    CHECK_EQUAL(saving.answer, DIALOG_CANCEL);

    // What is left of a folder that is gone.
    strcpy(saving.file, (folder.path / "gone/deep/letter").c_str());
    // Neither gone nor deep exists, so the dialog falls back to the nearest folder that does and
    // still offers the name letter.
    ENTRY(WinFileDlg)(WINDOW_DESKTOP, 0, &saving);
    testRun();
    testStroke("Return");
    testRun();
    CHECK_EQUAL(saving.file, (folder.path / "letter").string());

    CHECK(!ENTRY(WinFileDlg)(WINDOW_DESKTOP, 0, nullptr));
}

TEST("of more files than the list holds, the user can choose all that are there, and the last one")
{
    // With this many links there are 65536 files to show: the numbers, A.txt, b.txt, c.cpp and
    // secret.txt. That is 4 more than the list takes, and FILEDLG_UNLISTED has to say so.
    constexpr uint32_t MOST_ITEMS = 65532;
    const Folder folder;
    // Two files share the links, 32766 each, since some file systems allow fewer than 65532 to one
    // file. The names 100000 to 165531 have equal length, so they sort as text in the order of
    // their numbers, before the names with letters.
    for (uint32_t i = 0; i < MOST_ITEMS; ++i)
        create_hard_link(folder.path / (i % 2 ? "A.txt" : "b.txt"),
                         folder.path / std::to_string(100000 + i));
    FileDialogRecord record{.flags = SDF_MODELESS | FDS_OPEN_DIALOG | FDS_MULTIPLESEL};
    strcpy(record.file, folder.path.c_str());
    const auto show = ENTRY(WinFileDlg);
    // End chooses the last item alone and Ctrl+a all of them; either way the last file in the
    // answer is 165531.
    for (const auto& [key, count] : {std::pair{"End", 1u}, {"Ctrl+a", MOST_ITEMS}}) {
        const auto dialog = static_cast<WindowHandle>(show(WINDOW_DESKTOP, 0, &record));
        char text[100] = "";
        WinQueryWindowText(WinWindowFromID(dialog, FILEDLG_UNLISTED), sizeof text, text);
        CHECK(strstr(text, ": 4."));
        WinSetFocus(WINDOW_DESKTOP, WinWindowFromID(dialog, FILEDLG_FILES));
        testStroke(key);
        testStroke("Return");
        testRun();
        CHECK_EQUAL(record.fileCount, count);
        CHECK_EQUAL(record.files[count - 1], (folder.path / "165531").string());
        strcpy(record.file, folder.path.c_str());
    }
    ENTRY(WinFreeFileDlgList)(record.files);
}

TEST("a file is saved under a name with ? or *, unless it is a pattern for others")
{
    const Folder folder;
    refused = "";
    std::ofstream(folder.path / "b?.txt") << "an older one";
    FileDialogRecord record{.flags = SDF_MODELESS | FDS_SAVEAS_DIALOG, .procedure = fileProcedure};
    // Returns the name saved under if the dialog has closed, or else what it lists, which shows
    // that the text was taken as a pattern. With nothing typed, Return accepts what was offered.
    const auto save = [&](const char* offered, const char* typed) {
        strcpy(record.file, (folder.path / offered).c_str());
        const auto dialog =
            static_cast<WindowHandle>(ENTRY(WinFileDlg)(WINDOW_DESKTOP, 0, &record));
        testRun();
        enter(typed);
        const bool isOpen = WinIsWindow(0, dialog);
        const std::string seen =
            isOpen ? filesIn(dialog) : std::filesystem::path(record.file).filename().string();
        if (isOpen)
            WinDestroyWindow(dialog);
        return seen;
    };
    CHECK_EQUAL(save("", "Who am I?.txt"), "Who am I?.txt");
    CHECK_EQUAL(save("Who am I?.txt", ""), "Who am I?.txt");
    CHECK_EQUAL(save("", "b?.txt"), "b?.txt"); // which is there, though it is a pattern for itself
    CHECK_EQUAL(save("", "b*"), "b.txt b?.txt ");
    // No file fits, yet the dialog stays open with an empty list instead of saving under *.doc.
    CHECK_EQUAL(save("*.doc", ""), ""); // the program's pattern
}

// Some programs fill in items of their own before the dialog starts.
static MessageWord fontProcedure(WindowHandle dialog, uint32_t message, MessageWord p1,
                                 MessageWord p2)
{
    // The default procedure gets the message afterwards and puts the record's size over the 20:
    // the test below steps from 12 to 14.
    if (message == WM_INITDLG)
        WinSetWindowText(WinWindowFromID(dialog, FONTDLG_SIZE), "20");
    return ENTRY(WinDefFontDlgProc)(dialog, message, p1, p2);
}

TEST("the user chooses a font by its family, size and style")
{
    char family[32] = "Liberation Sans";
    // The upper 16 bits of pointSize hold whole points, so 12 points are 12 << 16, or 786432. The
    // family is written back into the caller's buffer, within familySize.
    FontDialogRecord record{.procedure = fontProcedure,
                            .family = family,
                            .pointSize = 12 << 16,
                            .flags = SDF_MODELESS | FNTS_RESETBUTTON,
                            .familySize = sizeof family};
    const auto show = ENTRY(WinFontDlg);
    CHECK(!show(WINDOW_DESKTOP, 0, &record)); // fonts of what?
    record.screen = WinGetPS(WINDOW_DESKTOP);
    const auto dialog = static_cast<WindowHandle>(show(WINDOW_DESKTOP, 0, &record));
    WinReleasePS(record.screen);
    testRun();
    // Goes from Liberation Sans to Liberation Mono, the family before it in the list; Alt+b then
    // sets bold and Alt+s leads to the size.
    testStroke("Up");
    testStroke("Alt+b");
    testStroke("Alt+s");
    const WindowHandle sizes = WinWindowFromID(WinWindowFromID(dialog, FONTDLG_SIZE), CBID_LIST);
    testStroke("Alt+Down");
    testRun();
    PelRect list;
    WinQueryWindowRect(sizes, &list);
    CHECK(list.top > 60);   // several sizes are in sight
    testStroke("Alt+Down"); // closes it
    testStroke("Down");     // from 12 to 14
    testStroke("Return");
    testRun();
    CHECK(!WinIsWindow(0, dialog) && record.answer == DIALOG_OK);
    CHECK_EQUAL(family, "Liberation Mono");
    CHECK(record.pointSize == 14 << 16 && record.attributes.fsSelection == FONT_BOLD);
    CHECK(record.emHeight > 14 && record.chosen == FNTF_SCREENFONTSELECTED);
}

TEST("in each language the letters of the font dialog lead to different items")
{
    for (const char* language : {"C", "de", "es", "fr", "it", "ja"}) {
        check::Case name(language);
        setenv("LC_ALL", language, true);
        FontDialogRecord record{.flags = SDF_MODELESS | FNTS_RESETBUTTON};
        record.screen = WinGetPS(WINDOW_DESKTOP);
        const auto dialog =
            static_cast<WindowHandle>(ENTRY(WinFontDlg)(WINDOW_DESKTOP, 0, &record));
        WinReleasePS(record.screen);
        std::set<char> letters;
        const uint32_t items = WinBeginEnumWindows(dialog);
        while (const WindowHandle item = WinGetNextWindow(items)) {
            char text[100] = "";
            WinQueryWindowText(item, sizeof text, text);
            // insert reports false for a letter already in the set, so two items with the same
            // letter fail here.
            if (const char* mark = strchr(text, '~'))
                CHECK(letters.insert(mark[1]).second);
        }
        WinEndEnumWindows(items);
        // Catches an item that has lost its letter, which the check for duplicates would let pass.
        CHECK_EQUAL(letters.size(), 8);
        WinDestroyWindow(dialog);
    }
    unsetenv("LC_ALL");
}

// "表" is 95 5C, "ソ" 83 5C; "é" is no character there.
CHILD(findsJapanese)
{
    const Folder folder;
    create_directory(folder.path / "é");
    // The second byte of 表, 5C, is also the backslash, so a path split byte by byte would break
    // inside this name.
    std::ofstream(folder.path / "é/表.txt") << "text";
    FileDialogRecord record{.flags = SDF_MODELESS | FDS_OPEN_DIALOG};
    strcpy(record.file, folder.path.c_str());
    const auto dialog = static_cast<WindowHandle>(ENTRY(WinFileDlg)(WINDOW_DESKTOP, 0, &record));
    testRun();
    const WindowHandle folders = WinWindowFromID(dialog, FILEDLG_FOLDERS);
    WinSetFocus(WINDOW_DESKTOP, folders);
    testStroke("Home");
    testStroke("Down"); // behind the parent
    testStroke("Return");
    testRun();
    CHECK_EQUAL(filesIn(dialog), "\x95\x5C.txt ");
    WinSetFocus(WINDOW_DESKTOP, WinWindowFromID(dialog, FILEDLG_FILES));
    testStroke("Down");
    testStroke("Return");
    testRun();
    CHECK(!WinIsWindow(0, dialog));
    uint32_t file, taken;
    // The code page cannot spell the folder é, yet the name in the answer must still lead to the
    // file.
    CHECK_EQUAL(DosOpen(record.file, &file, &taken, 0, OPEN_EXISTING, ACCESS_READ), NO_ERROR);
    return 0;
}

TEST("files are found in a classic code page, whatever it lacks")
{
    const char* const japanese[] = {"ORVIK_CODEPAGE=932", nullptr};
    const check::Ending ending = check::run(findsJapanese, "", japanese);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.errors, "");
}
