#include "check.h"
#include "icheckbx.hpp"
#include "icolor.hpp"
#include "ientryfd.hpp"
#include "igroupbx.hpp"
#include "ilistbox.hpp"
#include "imenubar.hpp"
#include "imle.hpp"
#include "inotebk.hpp"
#include "ioutlbox.hpp"
#include "iprogind.hpp"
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
    unsigned char area = 0;
    for (const auto query : queries) {
        const check::Case number(area);
        const IColor color(area, 100, 200);
        window.setColor(static_cast<Area>(area), color);
        CHECK((window.*query)() == color && window.color(static_cast<Area>(area)) == color);
        ++area;
    }
    CHECK_THROWS(IException, window.color(static_cast<Area>(area)));
    CHECK_THROWS(IException, window.setColor(static_cast<Area>(area), IColor(1, 2, 3)));
}

TEST("colours are also known by number")
{
    TestFrame frame;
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
    checkAreas<IMenu>(menu, {&IWindow::foregroundColor, &IWindow::backgroundColor,
                             &IWindow::disabledForegroundColor, &IWindow::disabledBackgroundColor,
                             &IWindow::hiliteForegroundColor, &IWindow::hiliteBackgroundColor,
                             &IWindow::borderColor});

    ICheckBox button(1, &frame, &frame);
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
    checkAreas<INotebook>(notebook,
                          {&INotebook::pageBackgroundColor, &INotebook::majorTabBackgroundColor,
                           &INotebook::majorTabForegroundColor, &INotebook::minorTabBackgroundColor,
                           &INotebook::minorTabForegroundColor, &IWindow::backgroundColor,
                           &IWindow::borderColor, &IWindow::foregroundColor,
                           &IWindow::hiliteBackgroundColor});

    IOutlineBox outline(10, &frame, &frame);
    outline.setColor(IOutlineBox::frame, IColor::brown);
    CHECK(outline.color(IOutlineBox::frame) == IColor::brown);
    outline.setOutlineType(IOutlineBox::background);
    CHECK(outline.color(IOutlineBox::frame) == outline.backgroundColor());
}
