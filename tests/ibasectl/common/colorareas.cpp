/*
 * Checks that a colour set by the number of an area arrives where the named query looks for it,
 * class by class, and then that a border's colour really gets painted. The first part works
 * through checkAreas(), which takes the queries in the order of the numbers and needs no visible
 * window. The second shows a canvas full of controls and counts pels on the screen.
 */
#include "check.h"
#include "icanvas.hpp"
#include "icheckbx.hpp"
#include "icolor.hpp"
#include "icustbut.hpp"
#include "ientryfd.hpp"
#include "igroupbx.hpp"
#include "ilistbox.hpp"
#include "imenubar.hpp"
#include "imle.hpp"
#include "inotebk.hpp"
#include "ioutlbox.hpp"
#include "iprogind.hpp"
#include "ipushbut.hpp"
#include "iscrobar.hpp"
#include "ispinbut.hpp"
#include "istattxt.hpp"
#include "ititle.hpp"
#include "tests/frame/testframe.h"

// Each area, from 0, has the colour that its query answers; there are no more.
template <class Window>
static void checkAreas(Window& window, std::initializer_list<IColor (Window::*)() const> queries)
{
    using Area = typename Window::ColorArea;
    // The number is also the red part of the colour, so neighbouring areas get different ones: (0,
    // 100, 200), then (1, 100, 200). A query that answers for another area is thereby found out.
    unsigned char area = 0;
    for (const auto query : queries) {
        const check::Case number(area);
        const IColor color(area, 100, 200);
        window.setColor(static_cast<Area>(area), color);
        CHECK((window.*query)() == color && window.color(static_cast<Area>(area)) == color);
        ++area;
    }
    // After the loop the number is one past the last query. Both calls must refuse it, so a class
    // that gains an area needs another query in its list, at the place of its number.
    CHECK_THROWS(IException, window.color(static_cast<Area>(area)));
    CHECK_THROWS(IException, window.setColor(static_cast<Area>(area), IColor(1, 2, 3)));
}

TEST("colours are also known by number")
{
    TestFrame frame;
    // The class is named because it can't be deduced: the window would say TestFrame, the queries
    // IWindow. Once it is named, pointers to members of IWindow convert to it.
    checkAreas<IFrameWindow>(frame, {&IWindow::backgroundColor, &IWindow::foregroundColor,
                                     &IWindow::shadowColor, &IWindow::disabledBackgroundColor,
                                     &IWindow::activeColor, &IWindow::inactiveColor,
                                     &IWindow::borderColor});
    ITitle title(&frame);
    checkAreas<ITitle>(
        title, {&IWindow::activeColor, &IWindow::inactiveColor, &ITitle::activeTextForegroundColor,
                &ITitle::inactiveTextForegroundColor, &ITitle::activeTextBackgroundColor,
                &ITitle::inactiveTextBackgroundColor, &IWindow::borderColor});
    IMenuBar menu(&frame);
    // Numbers belong to a class, not to windows in general: 0 is the foreground here, but the
    // background of a frame.
    checkAreas<IMenu>(menu, {&IWindow::foregroundColor, &IWindow::backgroundColor,
                             &IWindow::disabledForegroundColor, &IWindow::disabledBackgroundColor,
                             &IWindow::hiliteForegroundColor, &IWindow::hiliteBackgroundColor,
                             &IWindow::borderColor});

    ICheckBox button(1, &frame, &frame);
    // The areas are those of the common base class, for which a check box stands in.
    checkAreas<IButton>(button, {&IWindow::foregroundColor, &IWindow::backgroundColor,
                                 &IWindow::disabledForegroundColor, &IWindow::hiliteForegroundColor,
                                 &IWindow::borderColor});
    IEntryField field(2, &frame, &frame);
    checkAreas<IEntryField>(field, {&IWindow::foregroundColor, &IWindow::backgroundColor,
                                    &IWindow::disabledForegroundColor,
                                    &IWindow::hiliteForegroundColor, &IWindow::borderColor});
    IMultiLineEdit lines(11, &frame, &frame);
    checkAreas<IMultiLineEdit>(
        lines, {&IWindow::foregroundColor, &IWindow::backgroundColor, &IWindow::borderColor});
    IListBox list(3, &frame, &frame);
    checkAreas<IListBox>(list, {&IWindow::backgroundColor, &IWindow::foregroundColor,
                                &IWindow::disabledForegroundColor, &IWindow::hiliteForegroundColor,
                                &IWindow::borderColor});
    ISpinButton spin(4, &frame, &frame);
    // There is no area for the background, so 1 is already the disabled foreground.
    checkAreas<ISpinButton>(spin, {&IWindow::foregroundColor, &IWindow::disabledForegroundColor,
                                   &IWindow::hiliteForegroundColor, &IWindow::borderColor});
    IScrollBar scroll(5, &frame, &frame);
    checkAreas<IScrollBar>(scroll, {&IWindow::foregroundColor, &IWindow::hiliteForegroundColor,
                                    &IWindow::borderColor});
    IProgressIndicator progress(6, &frame, &frame, {}, 5);
    checkAreas<IProgressIndicator>(
        progress, {&IWindow::backgroundColor, &IWindow::foregroundColor, &IWindow::borderColor});
    IStaticText text(7, &frame, &frame);
    checkAreas<IStaticText>(
        text, {&IWindow::foregroundColor, &IWindow::backgroundColor, &IStaticText::fillColor});
    IGroupBox group(8, &frame, &frame);
    checkAreas<IGroupBox>(group, {&IWindow::foregroundColor, &IWindow::borderColor});
    INotebook notebook(9, &frame, &frame);
    // Nine areas, numbered 0 to 8; the first five belong to pages and tabs and have queries of the
    // notebook's own.
    checkAreas<INotebook>(notebook,
                          {&INotebook::pageBackgroundColor, &INotebook::majorTabBackgroundColor,
                           &INotebook::majorTabForegroundColor, &INotebook::minorTabBackgroundColor,
                           &INotebook::minorTabForegroundColor, &IWindow::backgroundColor,
                           &IWindow::borderColor, &IWindow::foregroundColor,
                           &IWindow::hiliteBackgroundColor});

    // An outline box isn't run through checkAreas(), since what its one area here answers depends
    // on the type of the outline.
    IOutlineBox outline(10, &frame, &frame);
    outline.setColor(IOutlineBox::frame, IColor::brown);
    CHECK(outline.color(IOutlineBox::frame) == IColor::brown);
    outline.setOutlineType(IOutlineBox::background);
    // With the new type the same area answers the background colour.
    CHECK(outline.color(IOutlineBox::frame) == outline.backgroundColor());
}

// Along the window's edges, or where a group's label leaves the line free.
static int countPels(const IWindow& window, int32_t color)
{
    // The rectangle is relative to the parent, so its lower left corner is mapped from there to
    // the desktop, where testPixel() reads. Width and height are differences and need no mapping.
    const PelRect place = window.nativeRect().asRECTL();
    PelPoint at{place.left, place.bottom};
    WinMapWindowPoints(window.parent()->handle(), WINDOW_DESKTOP, &at, 1);
    int count = 0;
    for (int32_t y = 0; y < place.top - place.bottom; ++y)
        for (int32_t x = 0; x < place.right - place.left; ++x)
            count += testPixel(at.x + x, at.y + y) == color;
    return count;
}

TEST("borders have the colour that was set")
{
    TestFrame frame("", IFrameWindow::defaultStyle(), nullptr, {20, 20, 780, 580});
    ICanvas canvas(1, &frame, &frame);
    frame.setClient(&canvas);
    int next = 0;
    const auto place = [&] {
        // Four places to a row, with gaps of 20 pels across and 50 upwards. The sixth control has
        // next = 5 and lands at 20 + 1 * 170, 20 + 1 * 150, that is (190, 170). As the places
        // don't overlap, no neighbour's border is counted, though earlier controls keep the same
        // colour.
        const IPoint at(20 + next % 4 * 170, 20 + next / 4 * 150);
        ++next;
        return IRectangle(at, ISize(150, 100));
    };
    IPushButton push(11, &canvas, &canvas, place());
    IPushButton standard(12, &canvas, &canvas, place(),
                         IPushButton::defaultStyle() | IPushButton::defaultButton);
    ICheckBox check(13, &canvas, &canvas, place());
    IEntryField field(14, &canvas, &canvas, place());
    IListBox list(15, &canvas, &canvas, place());
    ISpinButton spin(16, &canvas, &canvas, place());
    IScrollBar bar(17, &canvas, &canvas, place());
    IProgressIndicator progress(18, &canvas, &canvas, place(), 5);
    IMultiLineEdit lines(19, &canvas, &canvas, place());
    IGroupBox group(20, &canvas, &canvas, place());
    ICustomButton custom(21, &canvas, &canvas, place());
    frame.show();
    frame.setFocus();
    // The same colour as IColor(1, 2, 3) below, with red in the highest of the three bytes, as
    // testPixel() answers it.
    int32_t color = 0x010203;
    for (IWindow* control :
         std::initializer_list<IWindow*>{&push, &standard, &check, &field, &list, &spin, &bar,
                                         &progress, &lines, &group, &custom}) {
        const check::Case id(control->id());
        control->setBorderColor(IColor(1, 2, 3));
        CHECK(testRun());
        // A line of one pel around 150 by 100 has 496 pels. The low limit leaves room for controls
        // that draw just part of it, such as a group with its label.
        CHECK(countPels(*control, color) > 20);
    }
}
