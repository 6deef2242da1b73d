/*
 * Checks how text and layout behave when reading goes from right to left. The first two tests look
 * at real windows: one at the place of a child, the other at the painted pels, where a text that
 * the control breaks itself must look like one with given breaks and direction marks. The last
 * calls arabicLineLength() directly and needs no window.
 */
#include "arabicline.h"
#include "check.h"
#include "ibidiset.hpp"
#include "imle.hpp"
#include "isetcv.hpp"
#include "istattxt.hpp"
#include "tests/frame/testframe.h"
#include <vector>

TEST("the children of a canvas that is mirrored move with its width")
{
    TestFrame frame;
    ISetCanvas canvas(1, &frame, &frame);
    IStaticText text(1, &canvas, &canvas);
    text.setText("text");
    canvas.setBidiSettings(IWindow::BidiSettings(canvas).setShapeOption(1));
    frame.setClient(&canvas);
    frame.show();
    CHECK(testRun());
    // The window first gets wide, then narrow, and the child has to keep its distance from the
    // right edge both times: with a margin of 10, a canvas of 480 pels wants it to end at 470.
    for (long width : {500, 300}) {
        frame.sizeTo({width, 200});
        CHECK(testRun());
        CHECK_EQUAL(canvas.size().width() - text.rect().right(), canvas.margin().width());
    }
}

static std::vector<int> pelsBelowFirstRow(const IWindow& window)
{
    std::vector<int> pels;
    const PelPoint corner = IWindow::mapPoint({0, 0}, window.handle(), WINDOW_DESKTOP).asPOINTL();
    const ISize size = window.size();
    // The y axis starts at the bottom, so stopping one character height early leaves out the
    // topmost row of text.
    for (int y = 0; y < size.height() - window.characterSize().height(); ++y)
        for (int x = 0; x < size.width(); ++x)
            pels.push_back(testPixel(corner.x + x, corner.y + y));
    return pels;
}

// The other text begins a line there, with a mark that tells the direction.
static void checkRows(ITextControl& control, const char* text, const char* inLines)
{
    control.setText(text);
    CHECK(testRun());
    const std::vector<int> pels = pelsBelowFirstRow(control);
    control.setText(inLines);
    CHECK(testRun());
    CHECK(pels == pelsBelowFirstRow(control));
    // An empty control must look different, or the comparison above might have matched two bare
    // grounds.
    control.setText("");
    CHECK(testRun());
    CHECK(pels != pelsBelowFirstRow(control));
}

TEST("all rows of a line are read from where its first letter says")
{
    // In the first case a Latin letter opens the line, so its second row is read from the left
    // though it begins in Hebrew; the other case is the reverse. The no-break space keeps its two
    // words in one row.
    static constexpr const char* cases[][2] = {
        {"A longer text שלום\u00A0inside", "A longer text\n\u200Eשלום\u00A0inside"},
        {"שלום שלום שלום word של", "שלום שלום שלום\n\u200Fword של"}};
    TestFrame frame;
    IStaticText label(1, &frame, &frame, {10, 10, 130, 100});
    IMultiLineEdit field(2, &frame, &frame, {150, 10, 270, 100});
    label.setAlignment(IStaticText::topLeftWrapped);
    frame.show();
    for (const auto& [text, inLines] : cases) {
        const check::Case row(text);
        checkRows(label, text, inLines);
        checkRows(field, text, inLines);
    }
}

TEST("an Arabic letter keeps the blank beside it on its line")
{
    // "x" stands for such a letter.
    static constexpr struct
    {
        const char* text;
        int start, length;
        // If true, a blank behind the letter can't end the line; if false, a blank before it
        // can't.
        bool keepsBlankBehind;
        // Counted from start, not from the beginning of the text. In the second row the blank at 5
        // follows the letter, so the line falls back to the blank at 2.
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
        // One character replaces one, so the positions in the table still hold.
        text.translate("x", "\x99");
        CHECK_EQUAL(arabicLineLength(text, row.start, row.length, row.keepsBlankBehind),
                    row.expected);
    }
}
