/*
 * Checks the settings for text that runs from right to left, in child processes whose environment
 * names the code page. Where the code page has no such text, making settings must throw; elsewhere
 * windows and drawing spaces must keep them, children be mirrored and joined letters measured as
 * one. stateOf packs a whole set of settings into one number, so that a single check compares them
 * all.
 */
#include "check.h"
#include "ibidiset.hpp"
#include "ifont.hpp"
#include "igrafctx.hpp"
#include "iwposbuf.hpp"
#include "platform/kernel/system.h"
#include "testwindow.h"

CHILD(thereAreNoSettings)
{
    TestWindow window;
    CHECK(!IBidiSettings::isBidiSupported());
    CHECK_THROWS(IInvalidRequest, IBidiSettings(window));
    CHECK_THROWS(IInvalidRequest, IWindow::BidiSettings(window));
    return 0;
}

TEST("without text that runs from right to left there are no settings")
{
    static const char* const western[] = {"ORVIK_CODEPAGE=850", nullptr};
    CHECK_EQUAL(check::run(thereAreNoSettings, "", western).exitCode, 0);
}

template <class Settings>
static unsigned stateOf(const Settings& settings)
{
    // One decimal digit for each setting, the last shared by the two switches: 121363 would be
    // type 1, shape 2, option 1, numerals 3, orientation 6 and both switches on.
    return settings.textType() * 100000 + settings.textShape() * 10000 +
           settings.shapeOption() * 1000 + settings.numeralDisplay() * 100 +
           settings.textOrientation() * 10 + settings.isSymmetricSwappingEnabled() * 2 +
           settings.isWordBreakEnabled();
}

template <class Settings>
static void setAll(Settings& settings, unsigned char value)
{
    settings.setTextType(value).setTextShape(value).setShapeOption(value);
    settings.setNumeralDisplay(value).setTextOrientation(value);
}

CHILD(settingsAreKept)
{
    TestWindow window, child(&window);
    CHECK(IBidiSettings::isBidiSupported());
    IBidiSettings settings(window);
    CHECK_EQUAL(stateOf(settings), 100002);
    settings.enableSymmetricSwapping().enableWordBreak();
    // Type, shape and option keep their last good value when the next is too high, as in 121333
    // for 3. Numerals and orientation go to 0 instead: 121043 for 4, 121003 for 7.
    const unsigned states[] = {3, 111113, 121223, 121333, 121043, 121053, 121063, 121003};
    for (unsigned char value = 0; value < 8; ++value) {
        setAll(settings, value);
        CHECK_EQUAL(stateOf(settings), states[value]);
    }
    settings.disableSymmetricSwapping().disableWordBreak();

    IWindow::BidiSettings own(window);
    own.disableSymmetricSwapping();
    // Here numerals and orientation too keep the last good value, so 7 leaves 121360 as it was.
    const unsigned ownStates[] = {0, 111110, 121220, 121330, 121340, 121350, 121360, 121360};
    for (unsigned char value = 0; value < 8; ++value) {
        setAll(own, value);
        CHECK_EQUAL(stateOf(own), ownStates[value]);
    }
    window.setBidiSettings(own, true, false);
    CHECK_EQUAL(stateOf(IBidiSettings(window.handle())), 121360);
    CHECK_EQUAL(stateOf(IBidiSettings(child)), 121360);
    // With false the child keeps the type 1 that it was given before.
    window.setBidiSettings(own.setTextType(0), false);
    CHECK_EQUAL(stateOf(IBidiSettings(child)), 121360);
    window.setBidiSettings(own.setTextType(1));

    const IPresSpaceHandle space = window.presSpace();
    CHECK_EQUAL(stateOf(IBidiSettings(space)), 121360);
    window.releasePresSpace(space);
    CHECK_EQUAL(stateOf(IBidiSettings(IGraphicContext(window.handle()))), 121360);
    return 0;
}

CHILD(layoutIsMirrored)
{
    TestWindow parent(nullptr, {0, 0, 100, 50});
    TestWindow child(&parent, {10, 0, 30, 20});
    parent.setBidiSettings(IWindow::BidiSettings(parent).setShapeOption(1));
    IWindowPosBuffer(&parent).moveTo(&child, {5, 1}).apply(true);
    // Mirrored in a parent 100 wide, a child 20 wide at 5 begins at 100 - 5 - 20 = 75.
    CHECK_EQUAL(child.nativeRect().asString(), "IRectangle(75,1,95,21)");
    IWindowPosBuffer(&parent).moveTo(&child, {5, 1}).apply(false);
    CHECK_EQUAL(child.position().asString(), "(5,1)");
    return 0;
}

CHILD(textIsMeasuredAsShown)
{
    TestWindow window;
    const IFont font(&window);
    // The two letters become one.
    const IString lamWithAlef = WinQueryCp(QUEUE_CURRENT) == UTF_8 ? "لا" : "no";
    IBidiSettings settings(window);
    const auto joined = font.bidiTextWidth(lamWithAlef, settings);
    CHECK_EQUAL(joined, font.textWidth(lamWithAlef));
    // The plain text has nothing to join. For the Arabic pair, shape 2 must come out wider than
    // the joined form.
    if (lamWithAlef != "no")
        CHECK(joined < font.bidiTextWidth(lamWithAlef, settings.setTextShape(2)));
    return 0;
}

TEST("where letters run from right to left, settings are kept, children mirrored, texts measured")
{
    for (const char* codePage : {"ORVIK_CODEPAGE=862", "ORVIK_CODEPAGE=864", "ORVIK_CODEPAGE="})
        for (check::ChildBody child : {settingsAreKept, layoutIsMirrored, textIsMeasuredAsShown}) {
            const char* const environment[] = {codePage, nullptr};
            const check::Ending ending = check::run(child, "", environment);
            CHECK_EQUAL(ending.exitCode, 0);
            CHECK_EQUAL(ending.errors, "");
        }
}
