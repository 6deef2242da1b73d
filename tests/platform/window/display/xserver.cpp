// A program on a real X server, with and without a window manager. The input comes from outside.
#include "platform/graphics/bitmaps.h"
#include "platform/graphics/pointers.h"
#include "platform/graphics/spaces.h"
#include "platform/window/frames.h"
#include "tests/platform/window/comestrue.h"
#include "tests/platform/window/realserver.h"
#include "tests/platform/window/recorder.h"
#include <atomic>
#include <optional>
#include <signal.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <thread>
#include <unistd.h>
#include <vector>

// Tests whole programs against a real X server: painting, input, colours, pointers, and the loss
// of the server itself. Each test starts a server and runs a child program on it, which gets the
// display, the picture file and other settings by environment variables. The child makes windows
// whose messages are mostly recorded, lets commands from outside move the mouse or press keys, and
// handles messages until the expected text is in the log or the expected colour in the server's
// picture. Its exit code and output tell the test how it went, so helpers print only when
// something fails.
enum : int32_t { WIDTH = 800, HEIGHT = 600, BLUE = 0x2040C0, RED = 0xC02020 };

// Handles messages until one is heard.
static bool hears(const char* text)
{
    // The log is taken whether or not the text came, so that a later call doesn't find what
    // belongs to this one.
    const bool isHeard = comesTrue([=] { return Recorder::log.find(text) != std::string::npos; });
    const std::string heard = Recorder::taken();
    if (!isHeard)
        printf("not heard: %s; but %s\n", text, heard.c_str());
    return isHeard;
}

// Of the server's own picture file: a header in big-endian numbers, colours, then rows.
static int32_t pelOnServer(int32_t x, int32_t y)
{
    FILE* file = fopen(getenv("PICTURE"), "r");
    uint8_t header[100];
    if (!file || fread(header, sizeof header, 1, file) != 1)
        return -1;
    // Field 0 is the length of the header, 19 the number of colours at 12 bytes each, 3 the bits
    // of a pel that count, 11 the bits it takes up, and 12 the bytes of a row.
    auto number = [&](int field) {
        const uint8_t* n = header + 4 * field;
        return n[0] << 24 | n[1] << 16 | n[2] << 8 | n[3];
    };
    const long pixels = number(0) + 12L * number(19);
    const int depth = number(3), pelSize = number(11) / 8;
    uint32_t pel = 0;
    // Rows are stored from the top, y counts from the bottom. For 150, 150 this skips 600 - 1 -
    // 150 = 449 rows and then 150 pels.
    fseek(file, pixels + static_cast<long>(HEIGHT - 1 - y) * number(12) + 1L * pelSize * x,
          SEEK_SET);
    const size_t found = fread(&pel, pelSize, 1, file);
    fclose(file);
    // Bits above the depth are no part of the colour and are masked out. Failure gives -1, which
    // no masked colour of these depths equals.
    return found ? static_cast<int32_t>(pel & ((1u << depth) - 1)) : -1;
}

static bool shows(int32_t x, int32_t y, int32_t color)
{
    // The picture lags behind the program, and the window may still have to handle its WM_PAINT,
    // so one look would not be enough.
    if (comesTrue([=] { return pelOnServer(x, y) == color; }))
        return true;
    printf("%d, %d shows %x\n", x, y, pelOnServer(x, y));
    return false;
}

static bool paintBlue(WindowHandle window)
{
    const SpaceHandle space = WinBeginPaint(window, 0, nullptr);
    // From here on colours are RGB values and not indices. The rectangle is larger than the
    // windows painted with it, and what lies outside them is clipped. The result is true so that
    // handlers can return it for a message they have handled.
    GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    const PelRect all{0, 0, 1000, 1000};
    WinFillRect(space, &all, BLUE);
    WinEndPaint(space);
    return true;
}

static std::string typed;

CHILD(onServer)
{
    const bool managed = getenv("MANAGED");
    WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "Recorder", Recorder::procedure, 0, 16);
    CHECK_EQUAL(WinQuerySysValue(WINDOW_DESKTOP, SV_CXSCREEN), WIDTH);

    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 300, 200}, 0);
    // The child lies at 100 + 50 = 150 on the screen and is 100 wide, so 150 and 249 are its first
    // and last pels in both directions. The checks below look at both sides of these edges.
    TestWindow child("c", frame, {50, 50, 100, 100});
    // A handler that returns false leaves the message to the usual processing. Closing has to
    // destroy the frame here, as the last step waits for f:destroy.
    frame.on([&](uint32_t message, MessageWord p1, MessageWord) {
        return message == WM_SYSCOMMAND && lowHalf(p1) == SC_CLOSE && WinDestroyWindow(frame);
    });
    child.on([&](uint32_t message, MessageWord p1, MessageWord p2) {
        if (message == WM_BUTTON1DOWN)
            return WinSetFocus(WINDOW_DESKTOP, child);
        // A key sends a message when it goes down and another when it goes up; only the first may
        // add its character.
        if (message == WM_CHAR && p1 & KEY_CHARACTER && !(p1 & KEY_UP))
            typed += static_cast<char>(p2);
        return message == WM_PAINT && paintBlue(child);
    });

    WinSetWindowText(frame, "On the server");
    WinShowWindow(frame, true);
    CHECK(hears("c:paint"));
    CHECK(shows(150, 150, BLUE));
    CHECK(shows(249, 249, BLUE));
    CHECK(pelOnServer(149, 150) != BLUE);
    CHECK(pelOnServer(250, 249) != BLUE);

    const SpaceHandle screen = WinGetScreenPS(WINDOW_DESKTOP);
    GpiCreateLogColorTable(screen, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    const PelPoint inChild{249, 249}, outside{90, 90};
    // The rectangle covers the child's rows from 245 up and goes on above it in the frame. So 240,
    // 250 in the frame turns red, while 240, 240 in the child stays blue. The point outside
    // belongs to no window of this program and has no colour to query.
    const PelRect across{90, 245, 260, 260};
    CHECK_EQUAL(GpiQueryPel(screen, &inChild), BLUE);
    CHECK_EQUAL(GpiQueryPel(screen, &outside), -1);
    WinFillRect(screen, &across, RED);
    CHECK_EQUAL(GpiQueryPel(screen, &inChild), RED);
    CHECK(WinReleasePS(screen));
    CHECK(shows(240, 250, RED));
    CHECK(shows(240, 240, BLUE));

    // The commands count y from the top: 400 is 600 - 1 - 400 = 199 here, within the child.
    CHECK(userDoes("mousemove 200 400 click 1"));
    CHECK(hears("c:click"));
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), child);
    // Without a window manager nobody else gives the window the X focus, and keys typed before it
    // has that would go elsewhere.
    CHECK(userDoes("search --name 'On the server' windowfocus --sync"));
    CHECK(userDoes("type 'Hi, X'"));
    // The result can be ignored: if characters are missing after the wait, the comparison shows
    // which.
    comesTrue([] { return typed.size() >= 5; });
    CHECK_EQUAL(typed, "Hi, X");

    // The captured mouse is heard all over the screen.
    Recorder::taken();
    CHECK(WinSetCapture(WINDOW_DESKTOP, child));
    CHECK(userDoes("mousemove 700 50 click 1"));
    CHECK(hears("c:click"));
    CHECK(WinSetCapture(WINDOW_DESKTOP, 0));
    PelPoint pointer;
    CHECK(WinQueryPointerPos(WINDOW_DESKTOP, &pointer));
    CHECK_EQUAL(pointer.x, 700);
    CHECK_EQUAL(pointer.y, HEIGHT - 1 - 50);

    WinSetWindowPos(frame, 0, 10, 20, 400, 300, POS_MOVE | POS_SIZE);
    CHECK(shows(60, 70, BLUE));
    if (!managed) { // the end of what is much wider than the screen, as long menus are
        // The frame now reaches from -2000 to 500, and the child's left edge is at -2000 + 2200 =
        // 200, so 250, 100 lies within it although its place in the frame is far beyond the
        // screen's width.
        WinSetWindowPos(frame, 0, -2000, 20, 2500, 300, POS_MOVE | POS_SIZE);
        WinSetWindowPos(child, 0, 2200, 50, 100, 100, POS_MOVE);
        CHECK(shows(250, 100, BLUE));
        return 0;
    }

    // The user moves, sizes and closes it by the manager's means.
    Recorder::taken();
    CHECK(userDoes("search --name 'On the server' windowmove 200 100 windowsize 350 250"));
    CHECK(hears("f:size"));
    WindowPosition position;
    WinQueryWindowPos(frame, &position);
    CHECK_EQUAL(position.x, 200);
    // The manager places the top edge 100 below that of the screen; the lower edge, which counts
    // here, is 250 further down.
    CHECK_EQUAL(position.y, HEIGHT - 100 - 250);
    CHECK_EQUAL(position.cx, 350);
    CHECK(userDoes("key alt+F4"));
    CHECK(hears("f:destroy"));
    return 0;
}

CHILD(losesServer)
{
    int silent[2];
    CHECK_EQUAL(pipe(silent), 0);
    // Nothing is ever written to the pipe, so this thread stays blocked in read to the end. The
    // program has to notice the loss and end all the same.
    std::thread([&] { [[maybe_unused]] auto none = read(silent[0], silent, 1); }).detach();
    WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "Recorder", Recorder::procedure, 0, 16);
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 300, 200});
    // The server is killed while the window paints, with a signal it can't handle, so it has no
    // chance to end its connections in order. The result false lets painting go on without it.
    frame.on([](uint32_t message, MessageWord, MessageWord) {
        if (message == WM_PAINT)
            kill(atoi(getenv("SERVER")), SIGKILL);
        return false;
    });
    QueueMessage message;
    while (WinGetMsg(0, &message, 0, 0, 0))
        WinDispatchMsg(0, &message);
    // The loop has ended because the program was asked to close. Hiding and showing the window
    // must still send the usual messages, though there is no display any more.
    WinShowWindow(frame, false);
    WinShowWindow(frame, true);
    printf("%s", Recorder::taken().c_str());
    if (const char* const other = getenv("OTHER")) {
        // OTHER holds a whole setting with the variable's name in front; the display itself begins
        // at the colon. It has to be set before the next window is made, which is to appear there.
        setenv("DISPLAY", strchr(other, ':'), true);
        TestWindow next("n", WINDOW_DESKTOP, {100, 100, 300, 200});
        WinSetWindowText(next, "Next");
        CHECK(hears("n:paint"));
        CHECK(userDoes("search --sync --onlyvisible --name Next > /dev/null"));
    }
    return 0;
}

TEST("windows on an X server are seen, clicked, typed into, moved and closed")
{
    for (bool managed : {false, true}) {
        check::Case label(managed ? "with a window manager" : "without");
        Server server;
        // Declared after the server, the manager is destroyed before it. Without one it stays
        // empty.
        std::optional<Process> manager;
        if (managed)
            startManager(server, manager);
        const std::string picture = "PICTURE=" + server.picture;
        // The list ends at the first null pointer, so without a manager MANAGED is not set at all,
        // which is what the child looks for.
        const char* variables[] = {server.display.c_str(), picture.c_str(),
                                   managed ? "MANAGED=1" : nullptr, nullptr};
        const check::Ending ending = check::run(onServer, "", variables);
        CHECK_EQUAL(ending.exitCode, 0);
        CHECK_EQUAL(ending.output, "");
        CHECK_EQUAL(ending.errors, "");
    }
}

// Looks at two opposite corners of the window, at 100, 100 and 100 + 301 - 1 = 400, 299, after
// each change. The exit code tells which step failed: 1 first showing, 2 hiding, 3 showing again,
// 4 shrinking, 5 growing. With 301 pels of two bytes a row has 602 bytes, no multiple of four, so
// a wrong row length would show at the far corner.
CHILD(isBlue)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "Recorder", Recorder::procedure, 0, 16);
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 301, 200}, 0);
    frame.on([&](uint32_t message, MessageWord, MessageWord) {
        return message == WM_PAINT && paintBlue(frame);
    });
    WinSetWindowText(frame, "Blue");
    WinShowWindow(frame, true);
    const auto blue = static_cast<int32_t>(strtol(getenv("BLUE"), nullptr, 16));
    const auto isShown = [=] { return shows(100, 100, blue) && shows(400, 299, blue); };
    if (!isShown())
        return 1;
    WinShowWindow(frame, false);
    if (!shows(100, 100, 0))
        return 2;
    WinShowWindow(frame, true); // the server has lost the picture
    if (!isShown())
        return 3;
    // The upper left corner stays in place, so the smaller window ends at x = 199 and uncovers the
    // black screen at 400. When it grows again, that part has to be painted anew.
    userDoes("search --name Blue windowsize 100 100");
    if (!shows(400, 299, 0))
        return 4;
    userDoes("search --name Blue windowsize 301 200"); // and parts of it
    return isShown() ? 0 : 5;
}

TEST("windows have their colours on displays with any number of bits, also when they come back")
{
    const struct
    {
        int depth;
        const char* blue;
    } cases[] = {{15, "BLUE=1118"}, {16, "BLUE=2218"}, {30, "BLUE=8040703"}};
    for (const auto& [depth, blue] : cases) {
        // 0x2040C0 in each format: with 5 bits a colour 4, 8 and 24 make 0x1000 + 0x100 + 0x18;
        // with 6 for green it is 0x2000 + 0x200 + 0x18; with 10 bits 0x80, 0x101 and 0x303 make
        // 0x8040703.
        check::Case label(depth);
        const Server server(depth);
        const std::string picture = "PICTURE=" + server.picture;
        const char* variables[] = {server.display.c_str(), picture.c_str(), blue, nullptr};
        const check::Ending ending = check::run(isBlue, "", variables);
        CHECK_EQUAL(ending.exitCode, 0);
        CHECK_EQUAL(ending.output, "");
    }
}

// Each picture begins with a red ground, which nobody is to see, and the next one follows at once.
CHILD(paintsAllTheTime)
{
    // Static, since the window procedure has to be a plain function and can't capture.
    static int pictures = 0;
    WinCreateMsgQueue(WinInitialize(0), 0);
    const auto procedure = [](WindowHandle window, uint32_t message, MessageWord p1,
                              MessageWord p2) -> MessageWord {
        if (message != WM_PAINT)
            return WinDefWindowProc(window, message, p1, p2);
        const SpaceHandle space = WinBeginPaint(window, 0, nullptr);
        GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
        const PelRect all{0, 0, 1000, 1000};
        WinFillRect(space, &all, RED);
        usleep(60'000);
        // The red ground of the new picture has been drawn for 60 ms by now, yet the server must
        // still show the blue of the one before. The first picture has none before it and is only
        // counted.
        if (pictures++ && pelOnServer(150, 150) != BLUE)
            exit(1);
        WinFillRect(space, &all, BLUE);
        WinEndPaint(space);
        if (pictures == 5)
            exit(0);
        // Makes the next WM_PAINT due at once, so the program never comes to rest between
        // pictures.
        return WinInvalidateRect(window, nullptr, false);
    };
    WinRegisterClass(0, "Painter", procedure, 0, 0);
    WinCreateWindow(WINDOW_DESKTOP, "Painter", "", WS_VISIBLE, 100, 100, 100, 100, 0, WINDOW_TOP, 0,
                    nullptr, nullptr);
    for (QueueMessage message; WinGetMsg(0, &message, 0, 0, 0);)
        WinDispatchMsg(0, &message);
    return 2;
}

// Sent from the covering window to its parent after each picture, to start the next one.
static constexpr uint32_t PAINT_AGAIN = 0x1000;

// The ground is painted first, and then the window that covers it. The server may be so late with a
// picture that it finds the next one begun, but not often.
CHILD(paintsInTwoWindows)
{
    static int pictures = 0, halves = 0;
    WinCreateMsgQueue(WinInitialize(0), 0);
    const auto procedure = [](WindowHandle window, uint32_t message, MessageWord p1,
                              MessageWord p2) -> MessageWord {
        const WindowHandle parent = WinQueryWindow(window, QW_PARENT);
        const bool isGround = parent == WINDOW_DESKTOP;
        if (message == PAINT_AGAIN)
            return WinInvalidateRect(window, nullptr, true);
        if (message != WM_PAINT)
            return WinDefWindowProc(window, message, p1, p2);
        // Only the covering window counts. The ground has just been painted red, so red on the
        // server here means that half a picture got out. Up to 25 such cases in 50 pass.
        if (!isGround && ++pictures)
            halves += pelOnServer(150, 150) == RED;
        const SpaceHandle space = WinBeginPaint(window, 0, nullptr);
        GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
        const PelRect all{0, 0, 1000, 1000};
        WinFillRect(space, &all, isGround ? RED : BLUE);
        WinEndPaint(space);
        if (pictures == 50)
            exit(halves > 25);
        // Posted, so that this paint is over before the ground and, with it, the window on top
        // become invalid again.
        return !isGround && WinPostMsg(parent, PAINT_AGAIN, 0, 0);
    };
    WinRegisterClass(0, "Painter", procedure, 0, 0);
    const WindowHandle ground = WinCreateWindow(WINDOW_DESKTOP, "Painter", "", WS_VISIBLE, 100, 100,
                                                100, 100, 0, WINDOW_TOP, 0, nullptr, nullptr);
    WinCreateWindow(ground, "Painter", "", WS_VISIBLE, 0, 0, 100, 100, 0, WINDOW_TOP, 0, nullptr,
                    nullptr);
    for (QueueMessage message; WinGetMsg(0, &message, 0, 0, 0);)
        WinDispatchMsg(0, &message);
    return 2;
}

// The program refreshes its window before it goes on with long work. One control is painted at once
// then, and the red ground around it, too, which wipes out the other one: its turn comes later. As
// above, the server may be late now and then.
CHILD(worksAfterRefreshing)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const auto procedure = [](WindowHandle window, uint32_t message, MessageWord p1,
                              MessageWord p2) -> MessageWord {
        if (message != WM_PAINT)
            return WinDefWindowProc(window, message, p1, p2);
        if (WinQueryWindow(window, QW_PARENT) != WINDOW_DESKTOP)
            return paintBlue(window);
        const SpaceHandle space = WinBeginPaint(window, 0, nullptr);
        GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
        const PelRect all{0, 0, 100, 100};
        WinFillRect(space, &all, RED);
        return WinEndPaint(space);
    };
    WinRegisterClass(0, "Painter", procedure, 0, 0);
    const WindowHandle ground = WinCreateWindow(WINDOW_DESKTOP, "Painter", "", WS_VISIBLE, 100, 100,
                                                100, 100, 0, WINDOW_TOP, 0, nullptr, nullptr);
    // The ordinary control takes the left half, from 100 to 149 on the screen, and the one painted
    // at once the right half. The point looked at, 120, 150, is in the ordinary one, which has to
    // wait for its turn.
    for (const uint32_t style : {0u, uint32_t{WS_SYNCPAINT}})
        WinCreateWindow(ground, "Painter", "", WS_VISIBLE | style, style ? 50 : 0, 0, 50, 100, 0,
                        WINDOW_TOP, 0, nullptr, nullptr);
    int halves = 0;
    for (int i = 0; i < 5; ++i) {
        CHECK(shows(120, 150, BLUE));
        WinInvalidateRect(ground, nullptr, true);
        // Stands for the long work: no messages are handled meanwhile, so the wiped out control
        // can't be painted yet, and the server must still show the old picture. The next round
        // begins with shows, which handles messages and lets it be painted.
        usleep(80'000);
        halves += pelOnServer(120, 150) != BLUE;
    }
    return halves > 2;
}

TEST("only whole pictures are shown, also of a program that always paints")
{
    for (const check::ChildBody program :
         {paintsAllTheTime, paintsInTwoWindows, worksAfterRefreshing}) {
        const Server server;
        const std::string picture = "PICTURE=" + server.picture;
        const char* variables[] = {server.display.c_str(), picture.c_str(), nullptr};
        CHECK_EQUAL(check::run(program, "", variables).exitCode, 0);
    }
}

static constexpr int32_t newColor = 0x123456;

CHILD(changesColor)
{
    const SystemColor color = {SYSCLR_SHADOW, newColor};
    // The 2 counts numbers, not pairs: one index and its colour.
    return !WinSetSysColors(WINDOW_DESKTOP, 0, 1, 0, 2, &color);
}

// As an exit code, 0 means that the new colour is there.
CHILD(seesColor) { return WinQuerySysColor(WINDOW_DESKTOP, SYSCLR_SHADOW, 0) != newColor; }

CHILD(hearsOfColor)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "Recorder", Recorder::procedure, 0, 16);
    const TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100});
    Recorder::taken();
    // The order matters: the colour is still the old one, another program changes it, this one
    // hears of that and sees it, and a program started afterwards sees it, too.
    return seesColor() && check::run(changesColor).exitCode == 0 && hears("f:colors") &&
                   seesColor() == 0 && check::run(seesColor).exitCode == 0
               ? 0
               : 1;
}

TEST("a system colour changes for all programs on the display, those that start later, too")
{
    const Server server;
    const char* variables[] = {server.display.c_str(), nullptr};
    const check::Ending ending = check::run(hearsOfColor, "", variables);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.output, "");
}

CHILD(changesColorsOnTwoThreads)
{
    std::atomic<bool> wentBack = false;
    // Each thread has its own range of indices, so neither overwrites what the other has set. A
    // colour other than the one just set can then only be an older one that came back.
    const auto changeAll = [&](int32_t first, int32_t last) {
        for (int32_t color = 1; color <= 100; ++color) {
            for (int32_t index = first; index <= last; ++index) {
                const SystemColor change = {index, color};
                WinSetSysColors(WINDOW_DESKTOP, 0, 1, 0, 2, &change);
            }
            // Queried only after the whole range is set, which gives late news of earlier changes
            // time to arrive.
            for (int32_t index = first; index <= last; ++index)
                if (WinQuerySysColor(WINDOW_DESKTOP, index, 0) != color)
                    wentBack = true;
        }
    };
    constexpr int32_t middle = (SYSCLR_FIRST + SYSCLR_LAST) / 2;
    std::thread other(changeAll, SYSCLR_FIRST, middle);
    changeAll(middle + 1, SYSCLR_LAST);
    other.join();
    return wentBack;
}

TEST("of many system colours that change one after the other none goes back")
{
    const Server server;
    const char* variables[] = {server.display.c_str(), nullptr};
    CHECK_EQUAL(check::run(changesColorsOnTwoThreads, "", variables).exitCode, 0);
}

CHILD(hasHugePictures)
{
    // At four bytes a pel, 2100 x 2100 make 17,640,000 bytes.
    constexpr uint16_t side = 2100; // more than a request to the server holds
    WinCreateMsgQueue(WinInitialize(0), 0);
    const FrameCreation creation{.flags = FCF_TITLEBAR};
    const WindowHandle frame =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", WS_VISIBLE, 100, 100, 300, 200,
                        0, WINDOW_TOP, 0, &creation, nullptr);
    const SpaceHandle space = WinGetPS(frame);
    // Twice as high as the pointer, since its two masks lie one above the other in the same
    // bitmap.
    const BitmapHeaderShort mask{
        .length = 12, .width = side, .height = 2 * side, .planes = 1, .bits = 1};
    const PointerInfo info{.mask = GpiCreateBitmap(space, &mask, 0, nullptr, nullptr)};
    const PointerHandle pointer = WinCreatePointerIndirect(WINDOW_DESKTOP, &info);
    CHECK(pointer);
    WinSendMsg(frame, WM_SETICON, pointer, 0);
    WinSetWindowText(frame, "Still there");
    CHECK(userDoes("search --name 'Still there' mousemove --sync 200 400"));
    testRun();
    WinSetPointer(WINDOW_DESKTOP, pointer);
    // A server ends the connection over a request that is too long. That the new title can be
    // found shows that this one still works after both the icon and the pointer.
    WinSetWindowText(frame, "And yet");
    return !userDoes("search --name 'And yet'");
}

TEST("icons and pointers of any size leave a program its display")
{
    const Server server;
    const char* variables[] = {server.display.c_str(), nullptr};
    CHECK_EQUAL(check::run(hasHugePictures, "", variables).exitCode, 0);
}

// The server draws the pointer into its picture.
CHILD(worksAfterMenu)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "Recorder", Recorder::procedure, 0, 16);
    const SpaceHandle screen = WinGetScreenPS(WINDOW_DESKTOP);
    const BitmapHeaderShort mask{.length = 12, .width = 32, .height = 64, .planes = 1, .bits = 1};
    // With the hot spot in its middle, the pointer covers the pels around the mouse, which will be
    // at 200, 199, and with them the one looked at.
    const PointerInfo info{.hotSpotX = 16,
                           .hotSpotY = 16,
                           .mask = GpiCreateBitmap(screen, &mask, 0, nullptr, nullptr)};
    const PointerHandle black = WinCreatePointerIndirect(WINDOW_DESKTOP, &info);
    const TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 300, 200});
    Recorder::handlers[frame] = [&](uint32_t message, MessageWord, MessageWord) {
        if (message == WM_MOUSEMOVE) // a late one would bring the arrow back
            return true;
        return message == WM_PAINT && paintBlue(frame);
    };
    CHECK(shows(200, 200, BLUE));
    CHECK(userDoes("mousemove 150 400 mousemove 200 400"));
    for (int time = 0; time < 20; ++time) {
        WinSetPointer(WINDOW_DESKTOP, WinQuerySysPointer(WINDOW_DESKTOP, POINTER_TEXT, false));
        {
            const TestWindow menu("m", WINDOW_DESKTOP, {150, 150, 100, 100});
            bool isThere = false;
            // Waits until the server has really put the mouse into the menu, and moves it anew on
            // each try, as the window may not be there yet.
            Recorder::handlers[menu] = [&](uint32_t message, MessageWord, MessageWord) {
                isThere = isThere || message == WM_MOUSEMOVE;
                return false;
            };
            CHECK(comesTrue(
                [&] { return isThere || !userDoes("mousemove 205 400 mousemove 200 400"); }));
        }
        // The menu was destroyed at the end of the block just above, and no messages have been
        // handled here since. The new pointer has to appear nevertheless, over the blue window, in
        // each of the 20 rounds.
        WinSetPointer(WINDOW_DESKTOP, black);
        CHECK(shows(200, 200, 0));
    }
    return 0;
}

TEST("the pointer of a program that works is seen although a menu has just gone from under it")
{
    const Server server;
    const std::string picture = "PICTURE=" + server.picture;
    const char* variables[] = {server.display.c_str(), picture.c_str(), nullptr};
    CHECK_EQUAL(check::run(worksAfterMenu, "", variables).exitCode, 0);
}

TEST("a program whose X server goes away is asked to close and fails, or finds another one")
{
    for (bool goesOn : {false, true}) {
        Server server, next;
        const std::string id = "SERVER=" + std::to_string(server.process.id);
        const std::string other = "OTHER=" + next.display;
        const char* variables[] = {server.display.c_str(), id.c_str(),
                                   goesOn ? other.c_str() : nullptr, nullptr};
        const check::Ending ending = check::run(losesServer, "", variables);
        // The body of losesServer returns 0 in both cases, so the 1 comes from the lost display
        // and not from its own checks.
        CHECK_EQUAL(ending.exitCode, goesOn ? 0 : 1);
        // The same with another server, since the log is printed before the next window is made.
        CHECK_EQUAL(ending.output,
                    "f:paint f:save f:syscommand f:adjust f:show0 f:pos16 f:adjust f:show1 f:pos8");
        CHECK(std::string(ending.errors)
                  .ends_with( // after what others may say to that
                      "The display is gone, and nobody sees the windows of this program any "
                      "more.\n"));
    }
}
