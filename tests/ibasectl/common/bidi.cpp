#include "arabicline.h"
#include "check.h"
#include "ibidiset.hpp"
#include "isetcv.hpp"
#include "istattxt.hpp"
#include "tests/frame/testframe.h"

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
    for (long width : {500, 300}) {
        frame.sizeTo({width, 200});
        CHECK(testRun());
        CHECK_EQUAL(canvas.size().width() - text.rect().right(), canvas.margin().width());
    }
}

TEST("an Arabic letter keeps the blank beside it on its line")
{
    // "x" stands for such a letter.
    static constexpr struct
    {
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
        text.translate("x", "\x99");
        CHECK_EQUAL(arabicLineLength(text, row.start, row.length, row.keepsBlankBehind),
                    row.expected);
    }
}
