/*
 * Checks how texts and canvases are laid out where letters run from right to left. Three child
 * programs run with a Hebrew code page and test the breaking of lines, mirrored alignment and the
 * place of a child window; the parent looks at their exit codes and errors. The last test needs no
 * window and calls arabicLineLength directly.
 */
#include "check.h"
#include "ibidilin.h"
#include "icolor.hpp"
#include "isetcv.hpp"
#include "istattxt.hpp"
#include "tests/frame/testframe.h"

static const char* const hebrew[] = {"ORVIK_CODEPAGE=862", nullptr};

// The services that stand in for the real ones show a text in capitals.
CHILD(textIsShownInItsOrder)
{
    TestFrame frame;
    IStaticText text(1, &frame, &frame);
    const IBidiLines lines(text);
    const IPresSpaceHandle space = text.presSpace();
    const PelRect narrow{0, 0, 60, 100};
    const IString words = "~one two\nthree four five";
    const IBidiLines::Line first = lines.next(space, words, 0, narrow, TEXT_MNEMONIC);
    CHECK_EQUAL(first.text, "~ONE TWO");
    // The length counts the "~" and the line break as well, 8 + 1, so that it can serve as the
    // start of the next line.
    CHECK_EQUAL(first.length, 9);
    const IBidiLines::Line second = lines.next(space, words, first.length, narrow, 0);
    CHECK_EQUAL(second.text.subString(1, 5), "THREE");
    // "three four five" has 15 characters, so a smaller length shows that the narrow rectangle
    // broke the line.
    CHECK(second.length < 15);
    text.releasePresSpace(space);
    return 0;
}

CHILD(alignmentIsMirrored)
{
    TestFrame frame;
    IStaticText text(1, &frame, &frame);
    const std::uint32_t flags[] = {0, TEXT_RIGHT, TEXT_CENTER};
    // Until the shape option is set, every flag comes back unchanged.
    for (std::uint32_t flag : flags)
        CHECK_EQUAL(IBidiLines(text).aligned(flag), flag);
    text.setBidiSettings(IWindow::BidiSettings(text).setShapeOption(1));
    // Left, which is 0, and right change places, while the centre stays.
    const std::uint32_t mirrored[] = {TEXT_RIGHT, 0, TEXT_CENTER};
    for (unsigned index = 0; index < 3; ++index)
        CHECK_EQUAL(IBidiLines(text).aligned(flags[index]), mirrored[index]);
    return 0;
}

CHILD(childrenMoveWithTheWidth)
{
    TestFrame frame;
    ISetCanvas canvas(1, &frame, &frame);
    IStaticText text(1, &canvas, &canvas);
    text.setText("text");
    canvas.setBidiSettings(IWindow::BidiSettings(canvas).setShapeOption(1));
    frame.setClient(&canvas);
    frame.show();
    CHECK(testRun());
    for (long width : {500, 300}) {
        frame.sizeTo({width, 200});
        // The new size has to be worked through before the positions are read.
        CHECK(testRun());
        // The gap between the text and the right edge of the canvas must equal the margin at both
        // widths, so the text hangs on the right edge.
        CHECK_EQUAL(canvas.size().width() - text.rect().right(), canvas.margin().width());
    }
    return 0;
}

TEST("where letters run from right to left, texts and canvases follow")
{
    for (check::ChildBody child :
         {textIsShownInItsOrder, alignmentIsMirrored, childrenMoveWithTheWidth}) {
        const check::Ending ending = check::run(child, "", hebrew);
        CHECK_EQUAL(ending.exitCode, 0);
        CHECK_EQUAL(ending.errors, "");
    }
}

TEST("an Arabic letter keeps the blank beside it on its line")
{
    // "x" stands for such a letter.
    static constexpr struct
    {
        // start and length choose a part of the text, and expected is the length after adjusting.
        // In "ab cx ef" the part "ab cx " ends with the blank behind the letter; if that blank
        // must stay with it, the line goes back to "ab", length 2. Without the flag the blank in
        // front of a letter counts, as in "ab cd xf". If there is no earlier place, the line goes
        // on, as from "abcx " to "abcx ef", length 7.
        const char* text;
        int start, length;
        bool keepsBlankBehind;
        int expected;
    } cases[] = {
        {"ab cd ef", 0, 6, true, 6},                                   // an ordinary blank
        {"ab cx ef", 0, 6, true, 2},                                   // back to one
        {"ab cx ef", 0, 6, false, 6},                                  //
        {"ab cd xf", 0, 6, false, 2},                                  //
        {"abcx ef gh", 0, 5, true, 7},                                 // or on to one
        {"abcx efx gh", 0, 5, true, 11},                               // or to the end
        {"abcx ef\ngh", 0, 5, true, 7},                                //
        {"ab cd\nab cx ef", 6, 6, true, 2}, {"ab cx ", 0, 6, true, 6}, // all of it
    };
    for (const auto& row : cases) {
        check::Case label(row.text);
        IString text = row.text;
        // The letter is put in only now, so the rows stay readable and the label shows the text
        // with "x".
        text.translate("x", "\x99");
        CHECK_EQUAL(arabicLineLength(text, row.start, row.length, row.keepsBlankBehind),
                    row.expected);
    }
}
