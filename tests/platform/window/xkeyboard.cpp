// The keyboard of a real X server, whose layout the user changes while the program runs.
#include "platform/window/accelerators.h"
#include "realserver.h"
#include "recorder.h"
#include <chrono>

// Handles messages until it is so.
template <class Test>
static bool comes(Test&& test)
{
    // Ten seconds bound the wait, so a key that never arrives fails the check instead of looping
    // for good.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (!test() && std::chrono::steady_clock::now() < end)
        testRun();
    // Asked once more, so that a condition that came true in the last run still counts after the
    // time is up.
    return test();
}

CHILD(typesOnServer)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "Recorder", Recorder::procedure, 0, 16);
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 300, 200});
    MessageWord p1 = 0, p2 = 0;
    uint32_t command = 0;
    // Releases are left out, since the one that follows a stroke would overwrite the words of its
    // press.
    frame.on([&](uint32_t message, MessageWord first, MessageWord second) {
        if (message == WM_CHAR && !(first & KEY_UP)) {
            p1 = first;
            p2 = second;
        }
        if (message == WM_COMMAND)
            command = lowHalf(first);
        return message == WM_CHAR;
    });
    WinSetWindowText(frame, "Keys");
    // The search goes by the exact title, so the title has to be set before it. Without the focus
    // the window would get no keys.
    CHECK(userDoes("search --sync --onlyvisible --name '^Keys$' windowfocus --sync"));

    // The keys are X keycodes, which name a place on the keyboard: 47 types a semicolon under us
    // but 0xF6 under de. The intl rows build on one another and must keep their order: dead key 48
    // followed by 38 (a) gives 0xE1, and followed by 65 (space) gives the apostrophe itself.
    const struct
    {
        const char *layout, *key;
        uint32_t flags, character, letter;
    } cases[] = {
        {"us", "47", KEY_CHARACTER, ';', 0},
        {"de", "47", KEY_CHARACTER, 0xF6, 0},
        {"ru", "32", KEY_CHARACTER, 0x449, 'o'},
        {"us -variant intl", "48", KEY_DEAD, 0, 0},
        {"us -variant intl", "38", KEY_CHARACTER | KEY_COMPOSITE, 0xE1, 0},
        {"us -variant intl", "48", KEY_DEAD, 0, 0},
        {"us -variant intl", "65", KEY_CHARACTER | KEY_COMPOSITE, '\'', 0},
    };
    for (const auto& c : cases) {
        check::Case label(c.layout);
        // Zero means that no press has come yet. Without this, comes() would be content with the
        // press of the row before.
        p1 = p2 = 0;
        CHECK_EQUAL(system(("setxkbmap " + std::string(c.layout)).c_str()), 0);
        CHECK(userDoes("key " + std::string(c.key)));
        CHECK(comes([&] { return p1; }));
        CHECK_EQUAL(lowHalf(p1), c.flags | KEY_SCANCODE);
        CHECK_EQUAL(characterOf(p2), c.character);
        CHECK_EQUAL(latinLetterOf(p1), c.letter);
    }

    // A shortcut by its own character, or else by the Latin letter of its key.
    const Accelerator entries[] = {{AF_CHAR | AF_CONTROL, 'o', 1},
                                   acceleratorFor("\u0444"),
                                   acceleratorFor("\u20AC"),
                                   acceleratorFor("\u20BD")};
    // WinCreateAccelTable gets the address of the head, so the entries have to follow it directly
    // in memory. 4 is their number, 1208 the code page of UTF-8.
    struct
    {
        AcceleratorTable head{4, 1208};
        Accelerator entries[4];
    } table;
    // Sets Control on the entries from acceleratorFor() too, and numbers the commands 1 to 4 in
    // the order of the strokes below.
    for (uint16_t i = 0; i < std::size(entries); ++i) {
        table.entries[i] = entries[i];
        table.entries[i].flags |= AF_CONTROL;
        table.entries[i].command = i + 1;
    }
    CHECK(WinSetAccelTable(0, WinCreateAccelTable(0, &table.head), frame));
    CHECK_EQUAL(system("setxkbmap ru"), 0);
    // Under ru, key 32 types 0x449, which no entry has, so it must reach the entry for o by its
    // Latin letter. Key 38 types U+0444 and matches by its own character.
    const char* strokes[] = {"ctrl+32", "ctrl+38", "ctrl+EuroSign", "ctrl+U20BD"};
    for (uint32_t i = 0; i < std::size(strokes); ++i) {
        check::Case label(strokes[i]);
        CHECK(userDoes("key " + std::string(strokes[i])));
        // The command needs no reset: each stroke expects a number that no stroke before it has
        // sent.
        CHECK(comes([&] { return command == i + 1; }));
    }
    return 0;
}

TEST("keys follow the layout that the user chooses, and shortcuts work under each")
{
    // Has to exist before the child starts, which finds it through the display variable, and lasts
    // until the child has ended.
    Server server;
    const char* variables[] = {server.display.c_str(), "LANG=C.UTF-8", nullptr};
    const check::Ending ending = check::run(typesOnServer, "", variables);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.output, "");
    CHECK_EQUAL(ending.errors, "");
}
