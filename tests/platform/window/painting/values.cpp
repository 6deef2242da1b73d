/*
 * Checks values that windows and programs look up: inherited fonts and colours, system measures
 * and colours, atoms, entries of the switch list and the comparison of texts. Presentation
 * parameters are set on one window and read on its children and on windows it owns, while the
 * recorder's log tells which of them heard of the change. Measures for a dense screen are taken in
 * a child process, because scale and screen size are passed in its environment.
 */
#include "tests/platform/window/recorder.h"
#include <string.h>

// Gives "none" when no font is found. With PRESPARAM_OWN only the window's own value counts,
// otherwise an inherited one is found too.
static std::string fontOf(WindowHandle window, uint32_t options = 0)
{
    char font[40] = "";
    uint32_t found = 0;
    const uint32_t length =
        WinQueryPresParam(window, PP_FONT, 0, &found, sizeof font, font, options);
    return length ? font : "none";
}

TEST("windows inherit colours and fonts and hear of their change")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100}), canvas("k", frame, {}),
        text("t", canvas, {});
    // The popup is a child of the desktop but owned by the canvas, and it inherits from its owner.
    TestWindow popup("p", WINDOW_DESKTOP, {}, 0, canvas);
    CHECK_EQUAL(fontOf(text), "none");
    // Nine bytes are just the letters of "8.Courier", so the text read back must be ended by the
    // callee.
    CHECK(WinSetPresParam(canvas, PP_FONT, 9, "8.Courier")); // one byte short of the NUL
    CHECK_EQUAL(Recorder::taken(), "k:param t:param p:param");
    CHECK_EQUAL(fontOf(text), "8.Courier");
    CHECK_EQUAL(fontOf(popup), "8.Courier");
    CHECK_EQUAL(fontOf(text, PRESPARAM_OWN), "none");

    // The size also covers the four letters behind the NUL; the font read back ends at the NUL.
    CHECK(WinSetPresParam(text, PP_FONT, 12, "10.Helv\0xxxx"));
    CHECK_EQUAL(fontOf(text), "10.Helv");
    Recorder::taken();
    CHECK(WinRemovePresParam(canvas, PP_FONT));
    // The text has a font of its own by now, so the change doesn't concern it and it isn't told.
    CHECK_EQUAL(Recorder::taken(), "k:param p:param");
    CHECK(!WinRemovePresParam(canvas, PP_FONT));

    char cut[4];
    // A buffer that is too small gets what fits, and the result is the number of bytes given, not
    // the full length.
    CHECK_EQUAL(WinQueryPresParam(text, PP_FONT, 0, nullptr, sizeof cut, cut, 0), 4);
}

TEST("letters that would be lost on the ground of a dialog or tool bar are not inherited there")
{
    openTestScreen();
    const int32_t usual = WinQuerySysColor(WINDOW_DESKTOP, SYSCLR_DIALOG, 0);
    const int32_t light = 0xF0F0F0, dark = 0x202020, blue = 0x2040A0, amber = 0xFFB000;
    // The ground belongs to the dialog, the letters to the frame that owns it. Amber, for example,
    // is refused on the usual ground but inherited on the dark one.
    const struct
    {
        int32_t ground, letters;
        bool isInherited;
    } cases[] = {{usual, light, false},
                 {usual, amber, false},
                 {usual, blue, true},
                 {dark, light, true},
                 {dark, amber, true}};
    for (const auto& [ground, letters, isInherited] : cases) {
        TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100});
        TestWindow dialog("d", WINDOW_DESKTOP, {}, 0, frame), text("t", dialog, {});
        WinSetPresParam(frame, PP_FOREGROUND, sizeof letters, &letters);
        WinSetPresParam(dialog, PP_BACKGROUND, sizeof ground, &ground);
        // Stays 0 when nothing is inherited, which is the value the check expects in that case.
        int32_t color = 0;
        WinQueryPresParam(text, PP_FOREGROUND, 0, nullptr, sizeof color, &color, 0);
        CHECK_EQUAL(color, isInherited ? letters : 0);
        // A colour set on the dialog itself is passed on to its child even when it is hard to read
        // there.
        WinSetPresParam(dialog, PP_FOREGROUND, sizeof letters, &letters); // as the program wants
        WinQueryPresParam(text, PP_FOREGROUND, 0, nullptr, sizeof color, &color, 0);
        CHECK_EQUAL(color, letters);
    }
}

TEST("a control may move a font to its parent while it hears of it")
{
    TestWindow outer("o", WINDOW_OBJECT, {}), inner("i", outer, {});
    inner.on([&](uint32_t message, MessageWord p1, MessageWord) {
        char font[40];
        // Removing the font below makes this window hear of a change again. By then it has no font
        // of its own, so the query fails and the handler stops instead of calling itself without
        // end.
        if (message != WM_PRESPARAMCHANGED ||
            !WinQueryPresParam(inner, static_cast<uint32_t>(p1), 0, nullptr, sizeof font, font,
                               PRESPARAM_OWN))
            return false;
        WinSetPresParam(outer, PP_FONT, sizeof font, font);
        WinRemovePresParam(inner, PP_FONT);
        return true;
    });
    CHECK(WinSetPresParam(inner, PP_FONT, 8, "12.Helv"));
    CHECK_EQUAL(fontOf(outer, PRESPARAM_OWN), "12.Helv");
    CHECK_EQUAL(fontOf(inner, PRESPARAM_OWN), "none");
}

TEST("system values and colours fit what callers compute with them")
{
    openTestScreen();
    CHECK_EQUAL(WinQuerySysValue(WINDOW_DESKTOP, SV_CXSCREEN), 800);
    CHECK_EQUAL(WinQuerySysValue(WINDOW_DESKTOP, SV_CONTEXTMENU), 0x000A0029);
    // Taking two thin borders off a sizing border must leave something over.
    CHECK(WinQuerySysValue(WINDOW_DESKTOP, SV_CXSIZEBORDER) >
          2 * WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER));
    CHECK(WinQuerySysValue(WINDOW_DESKTOP, SV_CYTITLEBAR) >= 19);
    CHECK(WinQuerySysValue(WINDOW_DESKTOP, SV_CXICON) > 0);

    // Drops an error left from earlier, so that the check after the loop speaks only of the colour
    // queries.
    WinFreeErrorInfo(WinGetErrorInfo(0));
    for (int32_t index = SYSCLR_FIRST; index <= SYSCLR_LAST; ++index)
        WinQuerySysColor(WINDOW_DESKTOP, index, 0);
    CHECK(!WinGetErrorInfo(0));
    CHECK_EQUAL(WinQuerySysColor(WINDOW_DESKTOP, SYSCLR_MENU, 0),
                WinQuerySysColor(WINDOW_DESKTOP, SYSCLR_BUTTON_FACE, 0));

    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100}), child("c", frame, {});
    const int32_t before = WinQuerySysColor(WINDOW_DESKTOP, SYSCLR_SHADOW, 0);
    const SystemColor colors[] = {{SYSCLR_SHADOW, 0x123456}, {SYSCLR_SHADOW, before}, {5, 0}};
    // The 2 counts numbers, not entries: one index and its colour. So the first call takes only
    // 0x123456, the second puts the old colour back, and the third fails on index 5.
    CHECK(WinSetSysColors(WINDOW_DESKTOP, 0, 1, 0, 2, colors));
    CHECK_EQUAL(WinQuerySysColor(WINDOW_DESKTOP, SYSCLR_SHADOW, 0), 0x123456);
    CHECK_EQUAL(Recorder::taken(), "f:colors c:colors");
    CHECK(WinSetSysColors(WINDOW_DESKTOP, 0, 1, 0, 2, colors + 1));
    CHECK(!WinSetSysColors(WINDOW_DESKTOP, 0, 1, 0, 2, colors + 2));
}

// No test window exists in this process, so it makes its own message queue first. The result
// becomes the exit code, where 0 means that all measures fit.
CHILD(measuresDense)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    return WinQuerySysValue(WINDOW_DESKTOP, SV_CXSCREEN) == 2000 &&
                   WinQuerySysValue(WINDOW_DESKTOP, SV_CYTITLEBAR) >= 38 &&
                   WinQuerySysValue(WINDOW_DESKTOP, SV_CXSIZEBORDER) >
                       2 * WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER)
               ? 0
               : 1;
}
TEST("a dense screen has larger measures")
{
    for (const char* scale : {"ORVIK_SCALE=150", "ORVIK_SCALE=175", "ORVIK_SCALE=200"}) {
        check::Case label(scale);
        const char* variables[] = {scale, "ORVIK_SCREEN=2000x1000", nullptr};
        CHECK_EQUAL(check::run(measuresDense, "", variables).exitCode, 0);
    }
}

TEST("atoms count their uses")
{
    const uint32_t table = WinQuerySystemAtomTable();
    CHECK_EQUAL(WinFindAtom(table, "Format"), 0);
    const uint32_t atom = WinAddAtom(table, "Format"), other = WinAddAtom(table, "Other");
    CHECK(atom && other && atom != other);
    // Adding the same name again gives the same atom with a second use, so it takes two deletes
    // until the name is gone. A delete returns 0 when it succeeds.
    CHECK_EQUAL(WinAddAtom(table, "Format"), atom);
    CHECK_EQUAL(WinDeleteAtom(table, atom), 0);
    CHECK_EQUAL(WinFindAtom(table, "Format"), atom);
    char name[256];
    CHECK_EQUAL(WinQueryAtomName(table, atom, name, sizeof name), 6);
    CHECK_EQUAL(name, "Format");
    CHECK_EQUAL(WinDeleteAtom(table, atom), 0);
    CHECK_EQUAL(WinQueryAtomName(table, atom, name, sizeof name), 0);

    // A name of # and a number stands for the atom with that number. Atom 3 is found although this
    // test never added it, while 7 isn't.
    CHECK_EQUAL(WinFindAtom(table, "#3"), 3);
    CHECK_EQUAL(WinQueryAtomName(table, 3, name, sizeof name), 2);
    CHECK_EQUAL(name, "#3");
    CHECK_EQUAL(WinFindAtom(table, "#7"), 0);
}

TEST("the switch list keeps its entries")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100});
    SwitchEntry entry{.window = frame, .visibility = SWITCH_VISIBLE, .jump = SWITCH_JUMPABLE};
    // Fills the title to its last byte, so no NUL ends it; the entry must be accepted all the
    // same.
    memset(entry.title, 'x', sizeof entry.title);
    CHECK_EQUAL(WinQuerySwitchHandle(frame, 0), 0);
    const uint32_t handle = WinCreateSwitchEntry(0, &entry);
    CHECK_EQUAL(WinQuerySwitchHandle(frame, 0), handle);
    entry.visibility = SWITCH_HIDDEN;
    CHECK_EQUAL(WinChangeSwitchEntry(handle, &entry), 0);
    SwitchEntry found{};
    CHECK_EQUAL(WinQuerySwitchEntry(handle, &found), 0);
    CHECK_EQUAL(found.visibility, uint32_t{SWITCH_HIDDEN});
    CHECK_EQUAL(WinRemoveSwitchEntry(handle), 0);
    // The handle is no longer valid after the first removal, so a second one must report an error.
    CHECK(WinRemoveSwitchEntry(handle) != 0);

    WindowPosition one, next;
    CHECK_EQUAL(WinQueryTaskSizePos(0, 0, &one), 0);
    CHECK_EQUAL(WinQueryTaskSizePos(0, 0, &next), 0);
    // Two places asked for in a row must differ, so that new windows don't hide each other, and
    // must stay below the top of a screen 600 high.
    CHECK(one.x != next.x && one.cx > 0 && one.y + one.cy <= 600);
}

TEST("texts compare by the user's language")
{
    // Less and greater are checked with the same two texts swapped, so an answer that ignores
    // their order would fail.
    CHECK_EQUAL(WinCompareStrings(0, 0, 0, "a", "a", 0), uint32_t{COMPARE_EQUAL});
    CHECK_EQUAL(WinCompareStrings(0, 0, 0, "a", "b", 0), uint32_t{COMPARE_LESS});
    CHECK_EQUAL(WinCompareStrings(0, 0, 0, "b", "a", 0), uint32_t{COMPARE_GREATER});
}
