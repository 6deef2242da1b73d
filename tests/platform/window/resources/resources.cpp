/*
 * Loads texts, bitmaps, pointers, key tables, menus and dialogs from the program and from two
 * libraries, and compares what arrives with values written down here. The numbers come from the
 * header that the resource scripts share, so a change there or in the scripts has to be followed
 * in the tables below. Where a load must fail, the test also takes the thread's error through
 * lastError(), which leaves none behind for the next check. The last test goes below the loaders:
 * it fetches the raw bytes of good resources, registers cut and altered copies under new numbers
 * and loads those.
 */
#include "platform/window/resources.h"
#include "platform/graphics/errors.h"
#include "platform/window/frames.h"
#include "platform/window/menus.h"
#include "tests/platform/window/parts/numbers.h"
#include "tests/platform/window/recorder.h"
#include <deque>
#include <stdlib.h>
#include <string.h>
#include <utility>

// Goes by the returned length and not by the ending zero. A missing text has length 0 and so comes
// out as an empty string; a text of more than 99 bytes would be cut.
static std::string loadString(ModuleHandle module, uint32_t id)
{
    char buffer[100];
    const int32_t length = WinLoadString(0, module, id, sizeof buffer, buffer);
    return {buffer, static_cast<size_t>(length)};
}

// Taking the error also clears it for the thread, and the block that comes with it has to be
// freed. 0 means that no call has failed since the last time.
static uint32_t lastError()
{
    ErrorInfo* info = WinGetErrorInfo(0);
    const uint32_t error = info ? info->error : 0;
    WinFreeErrorInfo(info);
    return error;
}

TEST("texts load from the program, by any number and with every escape")
{
    CHECK_EQUAL(loadString(0, ID_MAIN), "Sales");
    CHECK_EQUAL(loadString(0, ID_OPEN), "Opens another list");
    // As an unsigned number, -5 is 0xFFFFFFFB, so this shows that numbers beyond 16 bits are found
    // as well.
    CHECK_EQUAL(loadString(0, static_cast<uint32_t>(-5)), "S\u00FCd\t~\"");
    char buffer[20];
    // Messages and strings have numbers of their own: ID_MAIN is "Sales" as a string and this as a
    // message. The %1 isn't filled in, and the 17 doesn't count the ending zero.
    CHECK_EQUAL(WinLoadMessage(0, 0, ID_MAIN, sizeof buffer, buffer), 17);
    CHECK_EQUAL(buffer, "List %1 is empty.");

    // The size includes the ending zero, so 6 leaves room for 5 letters of "Opens another list".
    CHECK_EQUAL(WinLoadString(0, 0, ID_OPEN, 6, buffer), 5);
    CHECK_EQUAL(buffer, "Opens");
    // The buffer still holds "Opens" from the last call; a failed load has to empty it.
    CHECK_EQUAL(WinLoadString(0, 0, ID_FAR, 6, buffer), 0);
    CHECK_EQUAL(buffer, "");
    CHECK_EQUAL(lastError(), WINERR_RESOURCE_NOT_FOUND);
}

// Gives true, which becomes exit code 1, if the three bytes are 'S', 0x81 and the ending zero.
// 0x81 is the u with two dots in code page 850, where it takes one byte; in UTF-8 it would take
// two and not fit.
CHILD(loadsInCodePage)
{
    char shown[3];
    const int32_t length = WinLoadString(0, 0, static_cast<uint32_t>(-5), sizeof shown, shown);
    return length == 2 && static_cast<unsigned char>(shown[1]) == 0x81 && !shown[2];
}

TEST("texts come in the code page of the process, and are cut by its bytes")
{
    // The variable is set for a child process only, so the other tests keep their own code page.
    const char* const variables[] = {"ORVIK_CODEPAGE=850", nullptr};
    CHECK_EQUAL(check::run(loadsInCodePage, "", variables).exitCode, 1);
}

TEST("a library may hold resources alone; its pictures keep their colours, sizes and hot spots")
{
    openTestScreen();
    ModuleHandle module;
    CHECK_EQUAL(DosLoadModule(nullptr, 0, "testpictures", &module), NO_ERROR);
    // The library answers from its own texts: ID_MAIN is "Sales" in the program. ID_OPEN exists
    // only in the program, and the search must not fall back to it.
    CHECK_EQUAL(loadString(module, ID_MAIN), "Pictures");
    CHECK_EQUAL(loadString(module, ID_OPEN), "");

    const struct
    {
        uint32_t id;
        uint16_t width, height, bits;
        int32_t lowerLeft, lowerRight;
    } bitmaps[] = {
        {1, 2, 2, 24, 0x00FF00, 0xFFFEFF}, // what was transparent is paper
        {2, 2, 2, 1, 0xFFFFFF, 0x000000},  // set pels take the colour of the space
        {3, 3, 1, 4, 0xFF0000, 0x0000FF},
        {4, 2, 2, 4, 0x008000, 0xFFFF00}, // one bit each, but not black and white
    };
    for (const auto& expected : bitmaps) {
        check::Case name(expected.id);
        TestWindow window("w", WINDOW_DESKTOP, {0, 0, 10, 10});
        const SpaceHandle space = WinGetPS(window);
        const BitmapHandle bitmap = GpiLoadBitmap(space, module, expected.id, 0, 0);
        BitmapHeaderShort header{};
        CHECK(GpiQueryBitmapParameters(bitmap, &header));
        CHECK_EQUAL(header.width, expected.width);
        CHECK_EQUAL(header.height, expected.height);
        CHECK_EQUAL(header.bits, expected.bits);
        // The first two points are the target with both corners included, the last two the source
        // without its upper right edge. For bitmap 3, 3 wide and 1 high, that is 0,0 to 2,0 from
        // 0,0 to 3,1: the same size, so nothing is stretched.
        const PelPoint points[] = {
            {0, 0}, {header.width - 1, header.height - 1}, {0, 0}, {header.width, header.height}};
        CHECK(GpiWCBitBlt(space, bitmap, 4, points, ROP_SRCCOPY, SHRINK_IGNORE));
        // The window lies in the lower left corner of the desktop, so its points and those of the
        // screen are the same.
        CHECK_EQUAL(testPixel(0, 0), expected.lowerLeft);
        CHECK_EQUAL(testPixel(header.width - 1, 0), expected.lowerRight);
        CHECK(GpiDeleteBitmap(bitmap));
        CHECK(WinReleasePS(space));
    }

    PointerInfo info{};
    const PointerHandle pointer = WinLoadPointer(WINDOW_DESKTOP, module, 1);
    CHECK(WinQueryPointerInfo(pointer, &info));
    CHECK(info.isPointer && info.hotSpotX == 1 && info.hotSpotY == 0);
    CHECK(WinDestroyPointer(pointer));
    const PointerHandle icon = WinLoadPointer(WINDOW_DESKTOP, module, 2);
    CHECK(WinQueryPointerInfo(icon, &info));
    CHECK(!info.isPointer);
    CHECK(WinDestroyPointer(icon));
    // There is a bitmap with number 3, loaded above, but no pointer: the search goes by kind as
    // well as by number.
    CHECK_EQUAL(WinLoadPointer(WINDOW_DESKTOP, module, 3), 0);
    CHECK_EQUAL(lastError(), WINERR_RESOURCE_NOT_FOUND);
    CHECK_EQUAL(DosFreeModule(module), NO_ERROR);
}

// Keys go to the window with the focus, so that is set first; testRun() then lets the program deal
// with them before the caller looks at the result.
static void pressKeys(WindowHandle window, const char* keys)
{
    WinSetFocus(WINDOW_DESKTOP, window);
    testStroke(keys);
    CHECK(testRun());
}

TEST("the keys of a table give their commands, and no others do")
{
    std::string heard;
    TestWindow window("w", WINDOW_DESKTOP, {0, 0, 10, 10});
    // Only commands that name an accelerator as their source are noted. All commands are answered
    // here, so the default procedure doesn't act on them.
    window.on([&](uint32_t message, MessageWord p1, MessageWord p2) {
        const bool isCommand =
            message == WM_COMMAND || message == WM_SYSCOMMAND || message == WM_HELP;
        if (isCommand && p2 == halves(SOURCE_ACCELERATOR, 0))
            heard = std::to_string(message) + ' ' + std::to_string(p1);
        return isCommand;
    });
    const AccelTableHandle table = WinLoadAccelTable(0, 0, ID_MAIN);
    CHECK(WinSetAccelTable(0, table, window));
    CHECK_EQUAL(WinQueryAccelTable(0, window), table);

    // What is heard is the number of the message and then the command: "32 200" is WM_COMMAND with
    // ID_OPEN, which is 100 + 100. An empty string means that the keys give no command, as when
    // Shift is held in addition to the keys of an entry.
    const struct
    {
        const char *keys, *heard;
    } cases[] = {
        {"Ctrl+o", "32 200"},      {"Ctrl+Shift+o", ""}, {"o", ""},
        {"F3", "33 32772"},        {"Ctrl+F3", ""},      {"Shift+F1", "34 0"},
        {"Shift+slash", "32 201"}, {"slash", ""},        {"F1", "34 0"}, // the queue's own key
        {"Alt+F4", "33 32772"},    {"Alt_L", "32 202"},  {"F7", "32 203"},
    };
    for (const auto& expected : cases) {
        check::Case name(expected.keys);
        // Otherwise a key without a command would show the command of the case before.
        heard.clear();
        pressKeys(window, expected.keys);
        CHECK_EQUAL(heard, expected.heard);
    }

    // A table may go while it is in force.
    CHECK(WinDestroyAccelTable(table));
    // From here on the handle is dead: it can't be destroyed again, the window no longer reports
    // it, F3 gives nothing, and it can't be set anew.
    CHECK(!WinDestroyAccelTable(table));
    CHECK_EQUAL(WinQueryAccelTable(0, window), 0);
    heard.clear();
    pressKeys(window, "F3");
    CHECK_EQUAL(heard, "");
    CHECK(!WinSetAccelTable(0, table, window));
}

TEST("the key of a greyed menu item does nothing, nor one of a greyed menu")
{
    openTestScreen();
    // Static, because the window procedure below must be a lambda without captures to serve as a
    // function pointer.
    static int commands;
    const FrameCreation creation{.flags = FCF_MENU, .resource = ID_MAIN};
    const WindowHandle frame =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", WS_VISIBLE | FS_ACCELTABLE, 0,
                        0, 300, 200, 0, WINDOW_TOP, ID_MAIN, &creation, nullptr);
    WinSubclassWindow(frame,
                      [](WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2) {
                          // Keys are counted along with commands, so that a greyed key which came
                          // through as an ordinary key would be noticed, too.
                          commands += message == WM_COMMAND || message == WM_CHAR;
                          return WinDefDlgProc(window, message, p1, p2);
                      });
    pressKeys(frame, "Ctrl+o");
    const int whileEnabled = std::exchange(commands, 0);
    // First the item itself is greyed, then the menu that holds it, with the item enabled again.
    // The "true" in the message lets the search go into submenus, where ID_OPEN lies.
    for (const uint16_t greyed : {ID_OPEN, ID_FILE}) {
        const WindowHandle menu = WinWindowFromID(frame, FID_MENU);
        WinSendMsg(menu, MM_SETITEMATTR, halves(greyed, true), halves(MIA_DISABLED, MIA_DISABLED));
        pressKeys(frame, "Ctrl+o");
        // Exactly one message less: the command is missing and no WM_CHAR comes in its place,
        // while other key messages, such as those for letting go, are as many as before. If the
        // key were passed on as a character, the difference would be 0.
        CHECK_EQUAL(whileEnabled - std::exchange(commands, 0), 1);
        WinSendMsg(menu, MM_SETITEMATTR, halves(greyed, true), halves(MIA_DISABLED, 0));
    }
    CHECK(WinDestroyWindow(frame));
}

TEST("tables are copied in and out; the thread's queue has one of its own to replace")
{
    openTestScreen();
    const struct
    {
        AcceleratorTable table{2, 850};
        Accelerator entries[2] = {{AF_CHAR | AF_CONTROL, 'a', 1}, {AF_VIRTUALKEY, VK_F1, 2}};
    } source;
    const AccelTableHandle table = WinCreateAccelTable(0, &source.table);
    CHECK_EQUAL(WinCopyAccelTable(table, nullptr, 0), sizeof source);
    auto copy = source;
    copy = {};
    // Assigning {} brings back the members' default values, which are those of the source. So this
    // entry is emptied separately; otherwise memcmp would find no difference even if nothing had
    // been copied.
    copy.entries[1] = {};
    CHECK_EQUAL(WinCopyAccelTable(table, &copy.table, sizeof copy), sizeof copy);
    CHECK(memcmp(&copy, &source, sizeof copy) == 0);
    // One byte short, only whole entries are copied. An entry has 6 bytes, so the second is left
    // out and the count in the copy says 1.
    CHECK_EQUAL(WinCopyAccelTable(table, &copy.table, sizeof copy - 1), sizeof copy - 6);
    CHECK_EQUAL(copy.table.count, 1);

    // Without a window, the calls mean the table of the queue. All tests share that queue, so the
    // usual table has to be put back before the new one is destroyed.
    const AccelTableHandle usual = WinQueryAccelTable(0, 0);
    CHECK(usual && WinCopyAccelTable(usual, nullptr, 0) > sizeof(AcceleratorTable));
    CHECK(WinSetAccelTable(0, table, 0));
    CHECK_EQUAL(WinQueryAccelTable(0, 0), table);
    CHECK(WinSetAccelTable(0, usual, 0));
    CHECK(WinDestroyAccelTable(table));
    CHECK_EQUAL(WinCopyAccelTable(table, nullptr, 0), 0);
}

TEST("a frame takes its menu, icon and accelerators from the resources with its id")
{
    openTestScreen();
    const FrameCreation creation{.flags = FCF_MENU, .resource = ID_MAIN};
    const WindowHandle frame =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", FS_ICON | FS_ACCELTABLE, 0, 0,
                        300, 200, 0, WINDOW_TOP, ID_MAIN, &creation, nullptr);
    CHECK(WinSendMsg(frame, WM_QUERYICON, 0, 0));
    CHECK(WinQueryAccelTable(0, frame));

    const WindowHandle menu = WinWindowFromID(frame, FID_MENU);
    CHECK(WinIsWindowVisible(menu) || !WinIsWindowVisible(frame));
    // Only the items of the bar itself are counted; those of the submenus are found below by
    // searching deep.
    CHECK_EQUAL(WinSendMsg(menu, MM_QUERYITEMCOUNT, 0, 0), 3);
    constexpr uint32_t deep = 1;
    const struct
    {
        uint32_t id;
        uint32_t style, attribute;
        const char* text;
    } items[] = {
        {ID_FILE, MIS_TEXT | MIS_SUBMENU, 0, "~File"},
        {ID_AUTO, MIS_TEXT, MIA_CHECKED | MIA_NODISMISS, "~Automatic"},
        {SC_CLOSE, MIS_TEXT | MIS_SYSCOMMAND, 0, "E~xit\tF3"},
        {ID_TABLE, MIS_TEXT, MIA_CHECKED, "~Table"}, // shows that it is the default
        {ID_CHART, MIS_BITMAP, 0, ""},
        {ID_HELP, MIS_TEXT | MIS_HELP | MIS_BUTTONSEPARATOR, 0, "~Help"},
    };
    for (const auto& expected : items) {
        check::Case name(expected.id);
        MenuItem item{};
        char text[50];
        // The item and its text are asked for separately, and both searches go by the number
        // alone, whatever submenu the item is in.
        CHECK(WinSendMsg(menu, MM_QUERYITEM, halves(expected.id, deep),
                         reinterpret_cast<MessageWord>(&item)));
        WinSendMsg(menu, MM_QUERYITEMTEXT, halves(expected.id, sizeof text),
                   reinterpret_cast<MessageWord>(text));
        CHECK_EQUAL(item.style, expected.style);
        CHECK_EQUAL(item.attribute, expected.attribute);
        CHECK_EQUAL(text, expected.text);
        BitmapHeaderShort header;
        // Only then is the item's handle a bitmap; it has to be alive, not just different from
        // zero.
        if (item.style & MIS_BITMAP)
            CHECK(GpiQueryBitmapParameters(static_cast<BitmapHandle>(item.handle), &header));
    }
    CHECK(WinDestroyWindow(frame));

    FrameCreation missing = creation;
    // No menu has this number. The frame as a whole must then fail, not come up without a menu,
    // and the error names the kind and number that were sought.
    missing.resource = ID_HELP;
    CHECK_EQUAL(WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", 0, 0, 0, 300, 200, 0,
                                WINDOW_TOP, 0, &missing, nullptr),
                0);
    ErrorInfo* const error = WinGetErrorInfo(0);
    CHECK_EQUAL(error->error, WINERR_RESOURCE_NOT_FOUND);
    CHECK_EQUAL(error->text, "There is no MENU with id " + std::to_string(ID_HELP) +
                                 " in the program's resources.");
    WinFreeErrorInfo(error);
}

TEST("the user-interface library finds its own pictures and texts by name")
{
    TestWindow window("w", WINDOW_DESKTOP, {0, 0, 10, 10});
    const SpaceHandle space = WinGetPS(window);
    ModuleHandle module;
    CHECK_EQUAL(DosLoadModule(nullptr, 0, "PANELRES", &module), NO_ERROR);
    // Ranges of numbers, both ends included: the last row is 30 bitmaps. 0x7112 is missing between
    // them, as it is loaded as a pointer below.
    const struct
    {
        uint32_t first, last;
        uint16_t width, height;
    } bitmaps[] = {{0x7101, 0x7101, 20, 17},
                   {0x7102, 0x7103, 13, 13},
                   {0x7106, 0x7107, 13, 13},
                   {0x7111, 0x7111, 19, 19},
                   {0x7113, 0x7130, 20, 17}};
    for (const auto& expected : bitmaps)
        for (uint32_t id = expected.first; id <= expected.last; ++id) {
            check::Case name(id);
            BitmapHeaderShort header{};
            const BitmapHandle bitmap = GpiLoadBitmap(space, module, id, 0, 0);
            CHECK(GpiQueryBitmapParameters(bitmap, &header));
            CHECK(header.width == expected.width && header.height == expected.height);
            CHECK(GpiDeleteBitmap(bitmap));
        }
    for (const uint32_t id : {357, 358, 359, 360, 361, 362, 363, 364, 0x7112}) {
        check::Case name(id);
        CHECK(WinDestroyPointer(WinLoadPointer(WINDOW_DESKTOP, module, id)));
    }
    // The number also belongs to a bitmap in the last range above; the text is a resource of its
    // own.
    CHECK_EQUAL(loadString(module, 0x7129), "Play");
    CHECK_EQUAL(DosFreeModule(module), NO_ERROR);
    CHECK(WinReleasePS(space));
}

TEST("a menu for any other window stays hidden")
{
    TestWindow window("w", WINDOW_DESKTOP, {0, 0, 10, 10});
    const WindowHandle menu = WinLoadMenu(window, 0, ID_MAIN);
    CHECK(menu && !WinIsWindowVisible(menu));
}

TEST("damaged resources are refused, wherever they end, and do no harm whatever they say")
{
    // Each function loads one resource and tells whether that worked. It also gets rid of what it
    // has loaded, since it is called twice for each byte of a resource.
    const struct
    {
        ResourceKind kind;
        bool (*load)(uint32_t id);
    } kinds[] = {
        {RESOURCE_MENU,
         [](uint32_t id) {
             TestWindow owner("w", WINDOW_DESKTOP, {0, 0, 10, 10});
             return WinLoadMenu(owner, 0, id) != 0;
         }},
        {RESOURCE_DIALOG,
         [](uint32_t id) {
             const WindowHandle dialog =
                 WinLoadDlg(WINDOW_DESKTOP, 0, WinDefDlgProc, 0, id, nullptr);
             return dialog && WinDestroyWindow(dialog);
         }},
        {RESOURCE_ACCELERATORS,
         [](uint32_t id) {
             const AccelTableHandle table = WinLoadAccelTable(0, 0, id);
             return table && WinDestroyAccelTable(table);
         }},
        {RESOURCE_POINTER,
         [](uint32_t id) {
             const PointerHandle pointer = WinLoadPointer(WINDOW_DESKTOP, 0, id);
             return pointer && WinDestroyPointer(pointer);
         }},
    };
    openTestScreen();
    static constexpr uint32_t damagedId = 60000;
    for (const auto& kind : kinds) {
        // The program must have a resource with ID_MAIN of each of the four kinds, or there is
        // nothing here to refer to.
        const Resource& whole = *findResource(0, kind.kind, ID_MAIN);
        CHECK(kind.load(ID_MAIN));
        // In memory of its own, so that the sanitizer sees every step beyond it.
        const auto loadDamaged = [&](size_t size, size_t changed) {
            char* const data = static_cast<char*>(malloc(size));
            memcpy(data, whole.data, size);
            // If "changed" is a place within the size, that byte gets other bits. If it equals the
            // size, the bytes stay as they are and the copy is merely cut.
            if (changed < size)
                data[changed] ^= 0x55;
            // A deque doesn't move its elements when it grows at the end, so the addresses already
            // registered stay valid. It is shared by all kinds, and its size gives each copy a new
            // number: 60000, 60001 and so on.
            static auto& damaged = *new std::deque<Resource>; // registered for good
            damaged.push_back(
                {kind.kind, damagedId + static_cast<uint32_t>(damaged.size()), data, size});
            registerResources(&damagedId, &damaged.back(), 1);
            return kind.load(damaged.back().number);
        };
        for (size_t place = 0; place < whole.size; ++place) {
            // Tells kind and place in one number: place 12 of a kind numbered 3 would be 30012.
            check::Case name(static_cast<long>(kind.kind * 10000 + place));
            // An altered byte may still make a valid resource, so the result isn't checked, only
            // that nothing breaks. The error it may have left is thrown away, so that the next one
            // surely belongs to the cut copy.
            loadDamaged(whole.size, place);
            lastError();
            // Keeps the first "place" bytes, from none at all to all but the last. Each of these
            // must be refused as damaged, not as missing.
            CHECK(!loadDamaged(place, place));
            CHECK_EQUAL(lastError(), WINERR_RESOURCE_DAMAGED);
        }
    }
}
