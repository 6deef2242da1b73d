/*
 * Exercises the clipboard within one program, between two programs on one display, and against
 * bare X clients that play the other side of a selection themselves. The helpers move text in and
 * out as shared memory and list the formats on offer as one string, so that most checks compare
 * plain text. The tests between programs nest: a test starts a server and hands its display to a
 * child, and that child starts a second one, mostly from a thread so that it can answer as owner
 * or keeper meanwhile. Where the outer child prints what the inner one printed, it reaches the
 * comparison in the test that way.
 */
#include "platform/services/clipboard.h"
#include "platform/graphics/bitmaps.h"
#include "platform/kernel/memory.h"
#include "tests/platform/graphics/sheet.h"
#include "tests/platform/window/comestrue.h"
#include "tests/platform/window/realserver.h"
#include "tests/platform/window/recorder.h"
#include "tests/platform/window/xpeer.h"
#include <algorithm>
#include <string.h>
#include <thread>

// Copies size() + 1 bytes, so the block ends in the zero that readers of text look for, and zeros
// among the bytes come along too. The 8 bytes of "a file" and two zeros make a block of 9. The
// memory is giveable because its use is to be handed on through the clipboard, and callers here
// don't free it.
static MessageWord shared(const std::string& bytes)
{
    void* memory = nullptr;
    CHECK_EQUAL(DosAllocSharedMem(&memory, nullptr, bytes.size() + 1,
                                  MEMORY_GIVEABLE | MEMORY_COMMIT | MEMORY_WRITE),
                NO_ERROR);
    memcpy(memory, bytes.c_str(), bytes.size() + 1);
    return reinterpret_cast<MessageWord>(memory);
}

// A null text passes 0 as the datum, which is a promise: the format is on offer, and the owner
// window is asked for the data later. The result is false when the clipboard refuses, as it does
// while it is closed.
static bool put(const char* text, uint32_t format = CLIPBOARD_TEXT)
{
    return WinSetClipbrdData(0, text ? shared(text) : 0, format, CLIPBOARD_MEMORY);
}

static std::string get(uint32_t format = CLIPBOARD_TEXT)
{
    const auto* text = reinterpret_cast<const char*>(WinQueryClipbrdData(0, format));
    // The string is a copy up to the first zero, so it can be used after the clipboard is closed
    // or emptied. A missing datum becomes "none", which lets it be compared like any other text.
    return text ? text : "none";
}

static std::string formats()
{
    std::string all;
    // The enumeration starts from 0 and ends when it returns 0, and each format found is the key
    // to the next. Standard formats have a number instead of a name, so text appears as "#1 " and
    // a bitmap as "#2 ".
    for (uint32_t format = 0; (format = WinEnumClipbrdFmts(0, format));) {
        char name[100];
        WinQueryAtomName(WinQuerySystemAtomTable(), format, name, sizeof name);
        all += std::string(name) + " ";
    }
    return all;
}

static uint32_t notes() { return WinAddAtom(WinQuerySystemAtomTable(), "Notes"); }

// The color is that of the lowest pel.
static BitmapHandle makeBitmap(int32_t color, uint16_t height = 1)
{
    const BitmapHeader header{
        .length = sizeof header, .width = 1, .height = height, .planes = 1, .bits = 24};
    const BitmapInfo info{.header = header};
    // One pel of 24 bits takes 3 bytes, padded to 4, so each int32_t is a whole row. The rows go
    // from the lowest up. The black second one counts only for a height of 2, which is the most
    // this array can fill.
    const int32_t rows[] = {color, 0};
    return GpiCreateBitmap(Sheet(1, 1), &header, BITMAP_WITH_DATA, rows, &info);
}

static int32_t colorOf(BitmapHandle bitmap)
{
    const Sheet sheet(1, 1);
    // The first two points are the target, whose upper corner is part of it, and the last two the
    // source, whose upper corner is not. Both are therefore a single pel, and of a higher bitmap
    // only the lowest pel is read.
    const PelPoint places[] = {{0, 0}, {0, 0}, {0, 0}, {1, 1}};
    GpiWCBitBlt(sheet.space, bitmap, 4, places, ROP_SRCCOPY, SHRINK_IGNORE);
    return sheet.pel(0, 0);
}

TEST("the clipboard holds a datum for each format and belongs to the thread that has it open")
{
    CHECK(testScreenOpen(100, 100));
    CHECK(!put("closed") && !WinEmptyClipbrd(0));
    // A second opening by the thread that already has it open succeeds instead of shutting the
    // thread out.
    CHECK(WinOpenClipbrd(0) && WinOpenClipbrd(0) && WinEmptyClipbrd(0));
    // "two" replaces "one", because a format holds one datum, while the note in its own format
    // stays.
    CHECK(put("one") && put("note", notes()) && put("two"));
    const std::string read = get() + " " + get(notes()) + " " + get(CLIPBOARD_BITMAP);
    CHECK_EQUAL(read, "two note none");
    std::thread([] { CHECK(!WinOpenClipbrd(0) && get() == "none" && !put("other")); }).join();
    // Once it is closed, even the thread that filled it reads nothing, although the data is still
    // there for the next to open it.
    CHECK(WinCloseClipbrd(0) && get() == "none");

    uint32_t form = 0;
    // Which formats there are, and in what form, can be asked while the clipboard is closed.
    CHECK(WinQueryClipbrdFmtInfo(0, notes(), &form) && form == CLIPBOARD_MEMORY);
    CHECK(!WinQueryClipbrdFmtInfo(0, CLIPBOARD_BITMAP, nullptr));
    CHECK_EQUAL(formats(), "#1 Notes ");
    // This thread ends without closing the clipboard. Its hold must end with it, or the opening on
    // the next line would fail.
    std::thread([] { CHECK(WinOpenClipbrd(0) && get() == "two"); }).join();
    CHECK(WinOpenClipbrd(0) && WinEmptyClipbrd(0) && WinCloseClipbrd(0)); // the thread is gone
    CHECK_EQUAL(formats(), "");
}

TEST("the owner of the clipboard keeps its promises when they are asked for, or before it goes")
{
    CHECK(testScreenOpen(100, 100));
    WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "Recorder", Recorder::procedure, 0, 16);
    TestWindow owner("o", WINDOW_DESKTOP, {0, 0, 10, 10}, 0);
    std::string heard;
    // The first parameter of WM_RENDERFMT is the format that somebody wants. For WM_RENDERALLFMTS
    // the handler fulfils only the promise of notes and leaves that of text open, to show what
    // becomes of it.
    owner.on([&](uint32_t message, MessageWord format, MessageWord) {
        if (message == WM_RENDERFMT)
            heard += "one ", put("on demand", static_cast<uint32_t>(format));
        if (message == WM_RENDERALLFMTS)
            heard += "all ", put("for ever", notes());
        if (message == WM_DESTROYCLIPBOARD)
            heard += "emptied ";
        return false;
    });
    const auto promise = [&] {
        // The owner is set after the emptying, so a new owner doesn't hear of the emptying that
        // made room for it. The one before it does.
        CHECK(WinOpenClipbrd(0) && WinEmptyClipbrd(0) && WinSetClipbrdOwner(0, owner));
        CHECK(put(nullptr) && put(nullptr, notes()));
    };
    promise();
    // The first get() makes the owner render the text, and the second finds it there, so "one " is
    // heard once.
    const std::string twice = get() + ", " + get();
    CHECK_EQUAL(twice, "on demand, on demand");
    CHECK_EQUAL(heard, "one ");
    // The clipboard is still open from the first promise, and emptying it tells the owner, which
    // adds "emptied ".
    promise();
    WinCloseClipbrd(0);
    CHECK_EQUAL(WinQueryClipbrdOwner(0), owner);
    // The clipboard is closed by now, yet the put() in the handler must succeed while the window
    // is being destroyed.
    WinDestroyWindow(owner);
    CHECK_EQUAL(heard, "one emptied all ");
    CHECK(!WinQueryClipbrdOwner(0) && WinOpenClipbrd(0));
    const std::string left = formats() + get(notes());
    // The promise of text was not kept, so its format is gone together with the owner, and only
    // notes are left.
    CHECK_EQUAL(left, "Notes for ever");
    WinCloseClipbrd(0);
}

// ---- Between programs

constexpr uint32_t QUESTION = 0x1000; // between the programs

CHILD(asksOthers)
{
    const uint32_t pictureFile = WinAddAtom(WinQuerySystemAtomTable(), "image/png");
    // The owner never put image/png there. It is on offer because a bitmap is.
    const std::string offered = formats();
    CHECK(WinOpenClipbrd(0));
    const auto bitmap = static_cast<BitmapHandle>(WinQueryClipbrdData(0, CLIPBOARD_BITMAP));
    // Nobody waits long for a program that seems to hang.
    CHECK(comesTrue([] { return get(notes()) != "none"; }));
    CHECK(comesTrue([&] { return get(pictureFile).starts_with("\x89PNG"); }));
    printf("%s%s %zu %x", offered.c_str(), get().c_str(), get(notes()).size(), colorOf(bitmap));
    const WindowHandle owner = WinQueryClipbrdOwner(0);
    // The owner answers true to QUESTION in its own program, which arrives here as the 1 at the
    // end of the expected line.
    printf(" %lu\n", WinSendMsg(owner, QUESTION, 0, 0));
    CHECK(WinIsWindow(0, owner) && !WinIsWindow(0, owner + 1000));
    char text[10];
    CHECK(!WinSetWindowText(owner, "a") && !WinQueryWindowText(owner, sizeof text, text));
    // This must come last: emptying tells the owner's window, and that ends the wait in the other
    // program.
    CHECK(WinEmptyClipbrd(0) && put("mine") && WinCloseClipbrd(0));
    return 0;
}

CHILD(offers)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "Recorder", Recorder::procedure, 0, 16);
    TestWindow owner("o", WINDOW_DESKTOP, {0, 0, 10, 10}, 0);
    bool isEmptied = false;
    owner.on([&](uint32_t message, MessageWord format, MessageWord) {
        // The data is made only when asked for. Its size of 500,000 bytes is printed by the
        // reader, so a piece lost on the way would show.
        if (message == WM_RENDERFMT)
            put(std::string(500'000, 'n').c_str(), static_cast<uint32_t>(format));
        isEmptied |= message == WM_DESTROYCLIPBOARD;
        return message == QUESTION;
    });
    CHECK(WinOpenClipbrd(0) && WinEmptyClipbrd(0) && WinSetClipbrdOwner(0, owner));
    CHECK(put("Grüße") && put(nullptr, notes()));
    // Two rows, of which only the lowest has the color: a picture that arrived upside down would
    // print 0 instead of 123456.
    CHECK(WinSetClipbrdData(0, makeBitmap(0x123456, 2), CLIPBOARD_BITMAP, CLIPBOARD_HANDLE));
    CHECK(WinCloseClipbrd(0));

    // The other program runs from a thread because this one has to stay free for the messages to
    // its window. Its errors are printed along with its output, so a failed check there spoils the
    // line that the test compares.
    std::thread other([] {
        const char* variables[] = {nullptr};
        const check::Ending ending = check::run(asksOthers, "", variables);
        printf("%s%s", ending.output, ending.errors);
    });
    CHECK(comesTrue([&] { return isEmptied; }));
    other.join();
    return 0;
}

TEST("programs on one display share the clipboard")
{
    const Server server;
    const char* variables[] = {server.display.c_str(), nullptr};
    const check::Ending ending = check::run(offers, "", variables);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.output, "#1 Notes #2 image/png Grüße 500000 123456 1\n");
    CHECK_EQUAL(ending.errors, "");
}

// ---- Programs of other kinds

// The desktop's keeper takes these formats from the next program that ends.
static std::string keep(const XPeer& keeper, std::initializer_list<const char*> formats)
{
    const auto request = keeper.next<xcb_selection_request_event_t>(XCB_SELECTION_REQUEST);
    std::string all;
    for (const char* format : formats)
        all += keeper.fetch("CLIPBOARD", format) + "|";
    // The answer comes after all the fetching, since the program that asked may end as soon as it
    // has it, and its data with it.
    keeper.answer(request);
    return all;
}

CHILD(asksOldProgram)
{
    CHECK(WinOpenClipbrd(0));
    printf("%s", get().c_str());
    return 0;
}

CHILD(isOldProgram)
{
    const XPeer old;
    // The selection must have its owner before the asking program starts, or that would find an
    // empty clipboard.
    old.own("CLIPBOARD");
    std::thread program([] { printf("%s", check::run(asksOldProgram).output); });
    // STRING is Latin-1, where é is the single byte E9. The test expects it back as UTF-8.
    old.giveOnly("STRING", "caf\xE9", std::chrono::milliseconds(1500));
    program.join();
    return 0;
}

TEST("text comes from programs that do not say what they have and are slow to make it")
{
    const Server server;
    const char* variables[] = {server.display.c_str(), nullptr};
    CHECK_EQUAL(check::run(isOldProgram, "", variables).output, "café");
}

CHILD(offersNothing)
{
    printf("%s", formats().empty() ? "nothing" : "something");
    return 0;
}

CHILD(standsStill)
{
    const XPeer other;
    other.own("CLIPBOARD");
    // Nothing here answers requests while the other program runs, so that one has to give up by
    // itself for run() to return.
    printf("%s", check::run(offersNothing).output);
    return 0;
}

TEST("there is nothing to paste from a program that stands still")
{
    const Server server;
    const char* variables[] = {server.display.c_str(), nullptr};
    CHECK_EQUAL(check::run(standsStill, "", variables).output, "nothing");
}

CHILD(endsWithWindows)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "Recorder", Recorder::procedure, 0, 16);
    // The window is never deleted, so the request to render everything has to come from the end of
    // the program and not from a destructor.
    static auto& owner = *new TestWindow("o", WINDOW_DESKTOP, {0, 0, 10, 10}, 0);
    owner.on([](uint32_t message, MessageWord, MessageWord) {
        return message == WM_RENDERALLFMTS && put("Grüße\r\n€");
    });
    CHECK(WinOpenClipbrd(0) && WinEmptyClipbrd(0) && WinSetClipbrdOwner(0, owner));
    CHECK(put(nullptr) && put("<b>", WinAddAtom(WinQuerySystemAtomTable(), "text/html")));
    // The 8 bytes end in two zeros, which must reach the keeper: the data is not to be cut like a
    // text.
    CHECK(WinSetClipbrdData(0, shared({"a file\0", 8}),
                            WinAddAtom(WinQuerySystemAtomTable(), "image/png"), CLIPBOARD_MEMORY));
    CHECK(WinCloseClipbrd(0));
    return 0;
}

CHILD(keeps)
{
    const XPeer keeper;
    keeper.own("CLIPBOARD_MANAGER");
    std::thread program([] { check::run(endsWithWindows); });
    std::string kept = keep(keeper, {"UTF8_STRING", "STRING", "text/html", "image/png"});
    // The zeros become visible digits, as printf would stop at the first one.
    std::ranges::replace(kept, '\0', '0');
    printf("%s", kept.c_str());
    program.join();
    return 0;
}

TEST("what a program has copied outlives it where the desktop keeps it")
{
    const Server server;
    const char* variables[] = {server.display.c_str(), nullptr};
    // The line end loses its "\r", and the euro sign, which Latin-1 lacks, becomes "?" in STRING.
    // The literal is split because "e" is a hexadecimal digit and would be taken into the escape
    // before it.
    CHECK_EQUAL(check::run(keeps, "", variables).output, "Grüße\n€|Gr\xFC\xDF"
                                                         "e\n?|<b>|a file00|");
}

// Another one never answers. It comes for the data when it has the time.
CHILD(keepsSilently)
{
    const XPeer keeper;
    keeper.own("CLIPBOARD_MANAGER");
    std::thread program([] { check::run(endsWithWindows); });
    // The request is taken but gets no answer. After 1.2 seconds the program must still be there
    // to hand out its data, and later it must end all the same, or join() would not return.
    keeper.next<xcb_selection_request_event_t>(XCB_SELECTION_REQUEST);
    usleep(1'200'000);
    const std::string formats = keeper.fetch("CLIPBOARD", "TARGETS");
    // TARGETS is a list of atoms, of which the first is read. An empty list gives 0, which is no
    // atom, so the comparison below fails.
    const xcb_atom_t first =
        formats.empty() ? 0 : *reinterpret_cast<const xcb_atom_t*>(&formats[0]);
    for (const char* format : {"text/plain;charset=utf-8", "text/plain", "STRING", "UTF8_STRING"})
        keeper.fetch("CLIPBOARD", format);
    printf("%s", keeper.fetch("CLIPBOARD", "text/html").c_str());
    CHECK(keeper.fetch("CLIPBOARD", "image/png").starts_with("a file"));
    CHECK_EQUAL(first, keeper.atom("TIMESTAMP")); // some keep all but the first
    program.join();
    return 0;
}

TEST("a desktop that is busy keeps what a program has copied, too")
{
    const Server server;
    const char* variables[] = {server.display.c_str(), nullptr};
    const check::Ending ending = check::run(keepsSilently, "", variables);
    CHECK_EQUAL(std::string(ending.output) + ending.errors, "<b>");
}

CHILD(copiesPicture)
{
    CHECK(WinOpenClipbrd(0));
    // The color is read before the emptying, because the bitmap belongs to the clipboard.
    const int32_t color = colorOf(WinQueryClipbrdData(0, CLIPBOARD_BITMAP));
    CHECK(WinEmptyClipbrd(0));
    CHECK(WinSetClipbrdData(0, makeBitmap(color), CLIPBOARD_BITMAP, CLIPBOARD_HANDLE));
    CHECK(WinCloseClipbrd(0));
    return 0;
}

CHILD(paints)
{
    // A BMP file of one pel. "BM" and 14 words of 4 bytes make the 58 bytes that the first word
    // states. The pel begins at 54, after 14 bytes of file header and 40 of picture header, and
    // its 3 bytes are padded to 4. The words rely on little-endian order.
    const uint32_t words[] = {58, 0, 54, 40, 1, 1, 1 | 24 << 16, 0, 4, 0, 0, 0, 0, 0x123456};
    const std::string picture =
        "BM" + std::string(reinterpret_cast<const char*>(words), sizeof words);
    const XPeer painter;
    const xcb_atom_t format = painter.atom("image/bmp");
    painter.own("CLIPBOARD");
    painter.own("CLIPBOARD_MANAGER");
    std::thread program([] { printf("%s", check::run(copiesPicture).errors); });
    // The order is that of the requests: the program first asks what there is, then for the one
    // format it was told of.
    painter.giveOnly("TARGETS", {reinterpret_cast<const char*>(&format), sizeof format});
    painter.giveOnly("image/bmp", picture);
    // The painter is now the keeper and gets the picture back byte for byte, header included.
    CHECK(keep(painter, {"image/bmp"}) == picture + "|");
    program.join();
    return 0;
}

TEST("pictures go to and fro between programs that know only BMP files")
{
    const Server server;
    const char* variables[] = {server.display.c_str(), nullptr};
    const check::Ending ending = check::run(paints, "", variables);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(std::string(ending.output) + ending.errors, "");
}
