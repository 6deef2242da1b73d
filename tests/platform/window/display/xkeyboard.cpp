// Typing on a real X server: in the layout that the user chooses, and with an input method.
#include "platform/controls/entryfield.h"
#include "platform/kernel/system.h"
#include "platform/window/accelerators.h"
#include "platform/window/frames.h"
#include "tests/platform/window/comestrue.h"
#include "tests/platform/window/realserver.h"
#include "tests/platform/window/recorder.h"
#include "tests/platform/window/xpeer.h"
#include <atomic>
#include <thread>
#include <xcb-imdkit/encoding.h>
#include <xcb-imdkit/imdkit.h>

// Each CHILD here runs in a process of its own, started by runOnServer against a fresh X server,
// and must end with code 0 and without output. A child makes a queue and a titled window, gives
// that window the X focus by its title, and then has keystrokes sent from outside through the
// server. What arrives is gathered by a window procedure or read back from a field, and comesTrue
// waits for it, since strokes travel asynchronously. Remembered values must therefore be cleared
// or differ before the next stroke. For composing, Composer plays the input method server on a
// second thread of the same child.
CHILD(typesOnServer)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "Recorder", Recorder::procedure, 0, 16);
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 300, 200});
    MessageWord p1 = 0, p2 = 0;
    uint32_t command = 0;
    frame.on([&](uint32_t message, MessageWord first, MessageWord second) {
        // Releases are passed over, or the release that follows a press would overwrite the values
        // to be checked.
        if (message == WM_CHAR && !(first & KEY_UP)) {
            p1 = first;
            p2 = second;
        }
        if (message == WM_COMMAND)
            command = lowHalf(first);
        return message == WM_CHAR;
    });
    // The search below finds the window by this title, so it must be set first.
    WinSetWindowText(frame, "Keys");
    CHECK(userDoes("search --sync --onlyvisible --name '^Keys$' windowfocus --sync"));

    // Order matters: a dead key row and the row after it form a pair. Key 48 alone gives KEY_DEAD
    // and no character, then key 38 turns it into 0xE1, or key 65 (space) into a plain apostrophe.
    // The layout is loaded again between the two, so the pending accent must survive that.
    const struct
    {
        // The key is an X keycode, a place on the keyboard and not a character: 47 gives a
        // semicolon under "us" but 0xF6 under "de".
        const char *layout, *key;
        // The letter is the Latin one expected for shortcuts when the layout gives the key another
        // character, as 'o' for 0x449; 0 means that none is expected.
        uint32_t flags, character, letter;
    } cases[] = {
        {"us", "47", KEY_CHARACTER, ';', 0},
        {"de", "47", KEY_CHARACTER, 0xF6, 0},
        {"ru", "32", KEY_CHARACTER, 0x449, 'o'},
        {"tr", "31", KEY_CHARACTER, 0x131, 'i'},
        {"us -variant intl", "48", KEY_DEAD, 0, 0},
        {"us -variant intl", "38", KEY_CHARACTER | KEY_COMPOSITE, 0xE1, 0},
        {"us -variant intl", "48", KEY_DEAD, 0, 0},
        {"us -variant intl", "65", KEY_CHARACTER | KEY_COMPOSITE, '\'', 0},
    };
    for (const auto& c : cases) {
        check::Case label(c.layout);
        // Without this, the wait below would be satisfied at once by the previous stroke.
        p1 = p2 = 0;
        CHECK_EQUAL(system(("setxkbmap " + std::string(c.layout)).c_str()), 0);
        CHECK(userDoes("key " + std::string(c.key)));
        CHECK(comesTrue([&] { return p1; }));
        CHECK_EQUAL(lowHalf(p1), c.flags | KEY_SCANCODE);
        CHECK_EQUAL(characterOf(p2), c.character);
        CHECK_EQUAL(shortcutCharacterOf(p1), c.letter);
    }

    // A shortcut by its own character, or else by the Latin letter or the digit of its key.
    const Accelerator entries[] = {
        {AF_CHAR | AF_CONTROL, 'o', 1}, acceleratorFor("\u0444"), acceleratorFor("\u20AC"),
        acceleratorFor("\u20BD"),       acceleratorFor("2"),      acceleratorFor(",")};
    // WinCreateAccelTable gets only the address of the head, so the entries must follow it
    // directly in memory, as many as the head says.
    struct
    {
        AcceleratorTable head{6, UTF_8};
        Accelerator entries[6];
    } table;
    for (uint16_t i = 0; i < std::size(entries); ++i) {
        table.entries[i] = entries[i];
        table.entries[i].flags |= AF_CONTROL;
        // Entry i gets command i + 1, and stroke i below must trigger just that one. For example,
        // Ctrl with key 32 under "ru" types 0x449, which no entry has, so the key's Latin 'o'
        // leads to command 1.
        table.entries[i].command = i + 1;
    }
    CHECK(WinSetAccelTable(0, WinCreateAccelTable(0, &table.head), frame));
    const char* const strokes[][2] = {{"ru", "ctrl+32"},
                                      {"ru", "ctrl+38"},
                                      {"us -variant euro", "ctrl+ISO_Level3_Shift+14"},
                                      {"ru", "ctrl+ISO_Level3_Shift+17"},
                                      {"fr", "ctrl+11"},
                                      {"ru,us", "ctrl+59"}};
    for (uint32_t i = 0; i < std::size(strokes); ++i) {
        const auto [layout, stroke] = strokes[i];
        check::Case label(stroke);
        CHECK_EQUAL(system(("setxkbmap " + std::string(layout)).c_str()), 0);
        CHECK(userDoes("key " + std::string(stroke)));
        // The command needs no clearing, as each stroke waits for a different number.
        CHECK(comesTrue([&] { return command == i + 1; }));
    }
    return 0;
}

// The release of the held key goes to another program.
CHILD(typesHereAndThere)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "Recorder", Recorder::procedure, 0, 16);
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 300, 200});
    MessageWord p1 = 0;
    frame.on([&](uint32_t message, MessageWord first, MessageWord) {
        if (message == WM_CHAR && !(first & KEY_UP))
            p1 = first;
        return message == WM_CHAR;
    });
    WinSetWindowText(frame, "Keys");
    const XPeer other;
    // X refuses the focus to a window that is not viewable, so the window has to be mapped before
    // toOther is used.
    xcb_map_window(other.connection, other.window);
    other.atom("Mapped");
    const std::string toFrame = "search --sync --onlyvisible --name '^Keys$' windowfocus --sync",
                      toOther = "windowfocus --sync " + std::to_string(other.window);
    CHECK(userDoes(toFrame) && userDoes("keydown space"));
    CHECK(comesTrue([&] { return p1; }));
    // The space bar is still down when the focus moves, so its release reaches only the other
    // window. The frame has to find out by itself that the key is up.
    CHECK(userDoes(toOther) && userDoes("keyup space") && userDoes(toFrame));
    p1 = 0;
    CHECK(userDoes("key space"));
    CHECK(comesTrue([&] { return p1; }));
    // If the frame still took the space bar for held, this new press would count as a repetition.
    CHECK(!(p1 & KEY_REPEATED));
    return 0;
}

// Makes one text of "a" and "b", and gives all other keys back.
class Composer
{
public:
    Composer()
    {
        // Must come before the first conversion to compound text in use().
        xcb_compound_text_init();
        connection = xcb_connect(nullptr, &screen);
        const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
        const xcb_window_t window = xcb_generate_id(connection);
        xcb_create_window(connection, 0, window, root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                          XCB_COPY_FROM_PARENT, 0, nullptr);
        // With this preedit style the client reports where its text cursor is, which is where y
        // comes from.
        uint32_t style = XCB_IM_PreeditPosition | XCB_IM_StatusNothing;
        xcb_im_encoding_t encoding = const_cast<char*>("COMPOUND_TEXT");
        const xcb_im_styles_t styles{1, &style};
        const xcb_im_encodings_t encodings{1, &encoding};
        // The name must match the XMODIFIERS value in runOnServer, by which clients choose their
        // input method. The last argument comes back to hear() as its data.
        server = xcb_im_create(connection, screen, window, "composer", XCB_IM_ALL_LOCALES, &styles,
                               nullptr, nullptr, &encodings,
                               XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE, hear, this);
        CHECK(xcb_im_open_im(server));
        xcb_flush(connection);
        // Started last, when connection and server are set. The thread is detached and keeps using
        // this object, so the object must live as long as the process.
        std::thread([this] { run(); }).detach();
    }

    // Atomic because the server thread writes it while the test's thread polls it.
    std::atomic<int> y = 0; // of the text cursor; 0: nobody edits a text

private:
    static void hear(xcb_im_t*, xcb_im_client_t*, xcb_im_input_context_t* context,
                     const xcb_im_packet_header_fr_t* header, void*, void* argument, void* data)
    {
        auto& self = *static_cast<Composer*>(data);
        // The position is taken only when a context gains the focus; later moves of the cursor do
        // not change y.
        if (header->major_opcode == XCB_XIM_SET_IC_FOCUS)
            self.y = xcb_im_input_context_get_preedit_attr(context)->spot_location.y;
        if (header->major_opcode == XCB_XIM_UNSET_IC_FOCUS)
            self.y = 0;
        if (header->major_opcode == XCB_XIM_FORWARD_EVENT)
            self.use(context, static_cast<xcb_key_press_event_t*>(argument));
    }

    void use(xcb_im_input_context_t* context, xcb_key_press_event_t* key)
    {
        enum { A = 38, B = 56 };
        // Other keys go back to the client, presses and releases alike, and type there as usual.
        if (key->detail != A && key->detail != B)
            return xcb_im_forward_event(server, context, key);
        // Both strokes of "a" and the release of "b" are swallowed; only the press of "b" commits.
        // So "xaby" becomes x, the two made characters, y.
        if (key->detail == A || key->response_type != XCB_KEY_PRESS)
            return;
        constexpr std::string_view made = "\u65E5\u672C";
        size_t size = 0;
        // COMPOUND_TEXT is the only encoding offered to clients, so the UTF-8 text must be
        // converted. The result is allocated and is freed here after the commit.
        char* text = xcb_utf8_to_compound_text(made.data(), made.size(), &size);
        xcb_im_commit_string(server, context, XCB_XIM_LOOKUP_CHARS, text,
                             static_cast<uint32_t>(size), 0);
        free(text);
    }

    void run()
    {
        // Ends when the connection fails and no event comes. Answers made while filtering are only
        // queued, hence the flush after each event.
        while (xcb_generic_event_t* event = xcb_wait_for_event(connection)) {
            xcb_im_filter_event(server, event);
            free(event);
            xcb_flush(connection);
        }
    }

    int screen = 0;
    xcb_connection_t* connection;
    xcb_im_t* server;
};

static std::string textOf(WindowHandle window)
{
    // Starts empty, so a query that writes nothing yields an empty string. Longer texts would not
    // fit, but those compared here take at most 8 bytes.
    char text[100] = "";
    WinQueryWindowText(window, sizeof text, text);
    return text;
}

CHILD(composesOnServer)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "Recorder", Recorder::procedure, 0, 16);
    // Never deleted, because the detached thread uses it until the process ends.
    Composer& composer = *new Composer;
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 300, 200});
    const auto makeField = [&](int32_t y, uint32_t style) {
        return WinCreateWindow(frame, className(CLASS_ENTRYFIELD), "", WS_VISIBLE | style, 10, y,
                               200, 30, frame, WINDOW_TOP, 1, nullptr, nullptr);
    };
    const WindowHandle field = makeField(150, 0), password = makeField(10, ES_UNREADABLE);
    WinSetWindowText(frame, "Composed");
    WinSetFocus(WINDOW_DESKTOP, field);
    CHECK(userDoes("search --sync --onlyvisible --name '^Composed$' windowfocus --sync"));

    CHECK(comesTrue([&] { return composer.y > 0; }));
    // Windows count y from the bottom, X from the top. The field spans 150 to 180 in a frame 200
    // high, which is 20 to 50 from the top.
    CHECK(composer.y > 20 && composer.y <= 50); // in the field
    CHECK(userDoes("type xaby"));
    CHECK(comesTrue([&] { return textOf(field) == "x\u65E5\u672Cy"; }));

    WinSetFocus(WINDOW_DESKTOP, password);
    // Typing has to wait until the input method has lost the focus, or it could still swallow "a"
    // and "b". The unreadable field must get all four letters as typed.
    CHECK(comesTrue([&] { return composer.y == 0; }));
    CHECK(userDoes("type xaby"));
    CHECK(comesTrue([&] { return textOf(password) == "xaby"; }));
    return 0;
}

// Lam and alef have one key together on Arabic keyboards.
CHILD(typesTwoLettersAtOnce)
{
    constexpr const char* both = "\u0644\u0627";
    WinCreateMsgQueue(WinInitialize(0), 0);
    const WindowHandle frame =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "Letters", WS_VISIBLE, 100, 100,
                        300, 200, 0, WINDOW_TOP, 0, nullptr, nullptr);
    const auto make = [=](ClassNumber number, const char* text, uint16_t id) {
        return WinCreateWindow(frame, className(number), text, WS_VISIBLE | WS_TABSTOP, 10, 40 * id,
                               200, 30, frame, WINDOW_TOP, id, nullptr, nullptr);
    };
    const WindowHandle field = make(CLASS_ENTRYFIELD, "", 1);
    make(CLASS_BUTTON, "~\u0644", 2);
    make(CLASS_BUTTON, "~\u0627", 3);
    // Static, since a lambda used as a window procedure cannot capture anything.
    static std::string pressed;
    static WindowProcedure before;
    before = WinSubclassWindow(
        frame,
        [](WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2) -> MessageWord {
            if (message == WM_COMMAND)
                pressed += std::to_string(lowHalf(p1));
            return before(window, message, p1, p2);
        });
    WinSetFocus(WINDOW_DESKTOP, field);
    CHECK(userDoes("search --sync --onlyvisible --name '^Letters$' windowfocus --sync"));
    CHECK_EQUAL(system("setxkbmap ara"), 0);

    // Ctrl+56 must add no letters. The "1" comes after it, so once the "1" is in the field, the
    // shortcut has been dealt with too.
    CHECK(userDoes("key 56 key ctrl+56 key 10"));
    CHECK(comesTrue([&] { return textOf(field) == both + std::string("1"); }));
    WinSetFocus(WINDOW_DESKTOP, WinWindowFromID(frame, 2));
    // Key 56 carries both letters, and each is the mnemonic of one button. Only the first may
    // count.
    CHECK(userDoes("key 56 key 10 key 57")); // nothing has the last letter
    CHECK(comesTrue([&] { return !pressed.empty(); }));
    // A mere pause, so its result is not checked: a wrong second press gets 200 ms to show up, and
    // would make the string "23", for instance.
    comesTrue([until = std::chrono::steady_clock::now() + std::chrono::milliseconds(200)] {
        return std::chrono::steady_clock::now() > until;
    });
    CHECK_EQUAL(pressed, "2");
    return 0;
}

static void runOnServer(check::ChildBody child, const char* variable = nullptr)
{
    Server server;
    // A null variable simply ends the list one place earlier. The server is a local object and so
    // outlasts the child that uses it.
    const char* variables[] = {server.display.c_str(), "LANG=C.UTF-8", "XMODIFIERS=@im=composer",
                               variable, nullptr};
    const check::Ending ending = check::run(child, "", variables);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.output, "");
    CHECK_EQUAL(ending.errors, "");
}

// LC_ALL outranks the LANG that runOnServer sets, so the accents must combine correctly whatever
// table the locale brings.
TEST("keys follow the layout that the user chooses, and shortcuts work under each")
{
    runOnServer(typesOnServer, "LC_ALL=de_DE"); // whose own table of accents is not in UTF-8
    runOnServer(typesOnServer, "LC_ALL=lb_LU"); // which has none
}

TEST("a key that stands for several letters writes them all, and presses one button")
{
    runOnServer(typesTwoLettersAtOnce);
}

TEST("a key that was let go in another program is no longer held")
{
    runOnServer(typesHereAndThere);
}

CHILD(typesInCodePage)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "Recorder", Recorder::procedure, 0, 16);
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 300, 200});
    MessageWord typed = 0;
    frame.on([&](uint32_t message, MessageWord, MessageWord second) {
        typed = message == WM_CHAR ? second : typed;
        return message == WM_CHAR;
    });
    WinSetWindowText(frame, "Keys");
    CHECK(userDoes("search --sync --onlyvisible --name '^Keys$' windowfocus --sync"));
    CHECK_EQUAL(system("setxkbmap ru"), 0);
    CHECK(userDoes("key 32"));
    CHECK(comesTrue([&] { return typed; }));
    CHECK_EQUAL(characterOf(typed), 0x449);
    // The character is 0x84 0x8B in code page 932. The first byte stands in the low half of the
    // word, which gives 0x8B84, while characterOf still yields the Unicode value.
    CHECK_EQUAL(lowHalf(typed), 0x8B84);
    return 0;
}

TEST("a key in a classic code page carries the bytes of its character there")
{
    runOnServer(typesInCodePage, "ORVIK_CODEPAGE=932");
}

TEST("an input method gets the keys for a text and types what it makes of them")
{
    runOnServer(composesOnServer);
}
