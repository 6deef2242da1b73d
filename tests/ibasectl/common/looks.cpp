/*
 * Compares pels on the screen to see that disabled fields, temporary fonts and colours, and
 * slanted letters are painted as they should be. Small functions with a common signature each make
 * one kind of control on a given frame, so that a test can run the same steps over a table of
 * them. The caller owns the control and has to drop it before the frame.
 */
#include "check.h"
#include "icolor.hpp"
#include "icombobx.hpp"
#include "ientryfd.hpp"
#include "ifont.hpp"
#include "igraphbt.hpp"
#include "igroupbx.hpp"
#include "ilistbox.hpp"
#include "imle.hpp"
#include "ipushbut.hpp"
#include "ispinnum.hpp"
#include "istattxt.hpp"
#include "tests/frame/testframe.h"
#include <vector>

static std::vector<std::int32_t> picture()
{
    // Pending painting has to be done before the pels are read.
    CHECK(testRun());
    std::vector<std::int32_t> pels;
    // This is a fixed part of the screen, 400 by 300 pels, not of a window, so two pictures
    // compare only while the frame stays where it is.
    for (int y = 100; y < 400; ++y)
        for (int x = 100; x < 500; ++x)
            pels.push_back(testPixel(x, y));
    return pels;
}

static std::unique_ptr<IWindow> list(IWindow* frame)
{
    auto list = std::make_unique<IListBox>(1, frame, frame, IRectangle(20, 20, 200, 150));
    for (const char* city : {"Bergen", "Cork", "Dresden", "Evora", "Florence", "Genoa"})
        list->addAsLast(city);
    return list;
}

static std::unique_ptr<IWindow> comboBox(IWindow* frame)
{
    // The simple type keeps its list in view, so the items are part of the picture.
    auto box = std::make_unique<IComboBox>(1, frame, frame, IRectangle(20, 20, 200, 150),
                                           IWindow::visible | IComboBox::simpleType);
    for (const char* city : {"Bergen", "Cork", "Dresden", "Evora", "Florence", "Genoa"})
        box->addAsLast(city);
    return box;
}

template <class Control>
static std::unique_ptr<IWindow> control(IWindow* frame)
{
    auto control = std::make_unique<Control>(1, frame, frame, IRectangle(20, 20, 200, 150));
    control->setText("A text\nof two lines");
    return control;
}

static std::unique_ptr<IWindow> pictureButton(IWindow* frame)
{
    return std::make_unique<IGraphicPushButton>(1, frame, frame,
                                                ISystemPointerHandle(ISystemPointerHandle::folder),
                                                IRectangle(20, 20, 200, 150));
}

template <class Control>
static std::unique_ptr<IWindow> field(IWindow* frame)
{
    // The default style is read at the time of the call, so a combo box gets the one that the test
    // has set before.
    return std::make_unique<Control>(1, frame, frame, IRectangle(20, 20, 200, 42),
                                     Control::defaultStyle());
}

TEST("a disabled field has one ground, however it is composed")
{
    IComboBox::setDefaultStyle(IWindow::visible | IComboBox::readOnlyDropDownType);
    for (const auto make : {field<IEntryField>, field<IComboBox>, field<INumericSpinButton>}) {
        for (const unsigned char ground : {250, 30}) {
            const check::Case number(ground);
            TestFrame frame;
            const std::unique_ptr<IWindow> control = make(&frame);
            control->setBackgroundColor(IColor(ground, ground, 60)).disable();
            frame.show();
            CHECK(testRun());
            const PelPoint middle = middleOf(control->handle());
            // The field is 180 by 22 pels. Nine below the middle is close to the lower edge, and
            // 84 to the right is 6 short of the right one, where a combo box or spin button has
            // its arrows.
            const std::int32_t left = testPixel(middle.x, middle.y - 9);
            CHECK_EQUAL(testPixel(middle.x + 84, middle.y - 9), left);
            // Light and dark aren't mixed, as no letters would be seen on what is between.
            CHECK_EQUAL(left == (30 << 16 | 30 << 8 | 60), ground == 30);
        }
    }
    // The default holds for the whole class and would otherwise reach combo boxes made later.
    IComboBox::setDefaultStyle(IComboBox::classDefaultStyle);
}

TEST("a look that was given for a while leaves no trace")
{
    const struct
    {
        const char* name;
        std::unique_ptr<IWindow> (*make)(IWindow* frame);
    } controls[] = {{"list", list},
                    {"combo box", comboBox},
                    {"push button", control<IPushButton>},
                    {"multi-line edit", control<IMultiLineEdit>},
                    {"button with a picture", pictureButton}};
    for (const auto& row : controls) {
        const check::Case name(row.name);
        TestFrame frame;
        const std::unique_ptr<IWindow> control = row.make(&frame);
        frame.show();
        const auto before = picture();

        control->setFont(IFont("Helv", 20));
        CHECK(testRun());
        // Without this, a setFont() that did nothing would pass the comparison below.
        CHECK(control->characterSize() != frame.characterSize());
        control->resetFont();
        CHECK(picture() == before && control->characterSize() == frame.characterSize());

        // Both calls come before the next painting, and the reset alone must decide what is seen.
        frame.setBorderColor(IColor(200, 0, 0)).resetBorderColor();
        CHECK(picture() == before);
    }
}

TEST("the last letter of an italic title leans out of it")
{
    const auto inkOf = [](ITextControl& control) {
        // The top of an italic "f" reaches beyond the width that the letter is given, so a control
        // that clips at that width loses ink.
        control.setText("of").setFont(IFont("Tms Rmn", 24).setItalic());
        CHECK(testRun());
        const IPoint corner =
            IWindow::mapPoint({}, control.handle(), IWindow::desktopWindow()->handle());
        // Counts dark pels, judged by the lowest byte of the colour, in a part that lies within
        // either control, both being 100 by 60.
        int ink = 0;
        for (int y = 0; y < 60; ++y)
            for (int x = 8; x < 90; ++x)
                ink += (testPixel(corner.x() + x, corner.y() + y) & 0xFF) < 100;
        return ink;
    };
    TestFrame frame;
    IStaticText text(1, &frame, &frame, {10, 10, 110, 70});
    IGroupBox group(2, &frame, &frame, {120, 10, 220, 70});
    // Centred, the text has free room on both sides, so it can serve as the measure for the
    // group's title.
    text.setAlignment(IStaticText::topCenter);
    frame.show();
    CHECK_EQUAL(inkOf(group), inkOf(text));
}
