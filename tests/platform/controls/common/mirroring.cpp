/*
 * Finds out on which side a control begins its text by counting pels, once in a normal window and
 * once in a mirrored one.
 */
#include "platform/controls/button.h"
#include "platform/controls/entryfield.h"
#include "platform/controls/listbox.h"
#include "platform/controls/multilineedit.h"
#include "platform/controls/static.h"
#include "platform/graphics/bidi.h"
#include "tests/platform/controls/testcontrol.h"

constexpr PelSize SIZE{200, 40};

// Whether there is more to see in the right half than in the left one.
static bool beginsAtRight(ClassNumber kind, uint32_t style, uint32_t bidi)
{
    ControlOwner owner;
    TestControl control(owner, kind, "", style, {10, 10, 10 + SIZE.cx, 10 + SIZE.cy});
    WinSetWindowULong(control, QWL_BIDI, bidi);
    // The text is set after the direction, and it is short enough to leave the middle of the
    // control empty.
    WinSetWindowText(control, "Text");
    if (kind == CLASS_LISTBOX)
        send(control, LM_INSERTITEM, signedWord(LIST_END), address("Text"));
    CHECK(testRun());
    // The middle pel gives the ground colour. Each pel that differs counts -1 in the left half and
    // 1 in the right one, so an even frame cancels out and the text decides.
    const int32_t ground = pixelOf(control, {SIZE.cx / 2, SIZE.cy / 2});
    int balance = 0;
    for (int32_t y = 0; y < SIZE.cy; ++y)
        for (int32_t x = 0; x < SIZE.cx; ++x)
            if (pixelOf(control, {x, y}) != ground)
                balance += x < SIZE.cx / 2 ? -1 : 1;
    return balance > 0;
}

TEST("in a mirrored window texts begin at the right")
{
    const struct
    {
        ClassNumber kind;
        uint32_t style;
        bool isAtRight; // by its style
    } cases[] = {
        {CLASS_BUTTON, BS_CHECKBOX, false},    {CLASS_BUTTON, BS_RADIOBUTTON, false},
        {CLASS_STATIC, SS_GROUPBOX, false},    {CLASS_LISTBOX, 0, false},
        {CLASS_LISTBOX, LS_HORZSCROLL, false}, {CLASS_ENTRYFIELD, 0, false},
        {CLASS_ENTRYFIELD, ES_RIGHT, true},    {CLASS_MLE, 0, false},
        {CLASS_MLE, MLS_RIGHT, true},
    };
    for (const auto& c : cases) {
        check::Case label(&c - cases);
        CHECK_EQUAL(beginsAtRight(c.kind, c.style, BIDI_STANDARD), c.isAtRight);
        // Mirroring doesn't turn right-aligned styles round: ES_RIGHT and MLS_RIGHT stay at the
        // right, and the others join them.
        CHECK(beginsAtRight(c.kind, c.style, BIDI_STANDARD | BIDI_MIRRORED));
    }
}
