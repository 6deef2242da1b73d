/*
 * Checks push buttons from the press to the command that reaches the owner, along with focus,
 * default button, style options and minimum size. The CommandHandler in ButtonFrame writes down
 * every command as text, which the tests compare after clicks by the pointer or by the program.
 * Its react function lets a test act in the middle of a command.
 */
#include "check.h"
#include "icmdhdr.hpp"
#include "icolor.hpp"
#include "ipushbut.hpp"
#include "platform/window/frames.h"
#include "tests/frame/testframe.h"
#include <functional>
#include <memory>

namespace {
// Keeps one entry for each command in the order of arrival, such as "command5;" for id 5 from a
// push button. A "?" at the end means another source. Returning true marks the command as handled.
class CommandHandler : public ICommandHandler
{
public:
    std::string heard;
    std::function<void()> react;

protected:
    Boolean command(ICommandEvent& event) override { return note("command", event); }
    Boolean systemCommand(ICommandEvent& event) override { return note("system", event); }

private:
    Boolean note(const char* kind, ICommandEvent& event)
    {
        heard += kind + std::to_string(event.commandId()) +
                 (event.source() == ICommandEvent::pushButton ? ";" : "?");
        // This comes after the event has been read, since react may delete the button that sent
        // it.
        if (react)
            react();
        return true;
    }
};

struct ButtonFrame : TestFrame
{
    ButtonFrame()
    {
        commands.handleEventsFor(this);
        show();
        CHECK(testRun());
    }
    CommandHandler commands;
};
}

static const IRectangle place(20, 20, 120, 60);

TEST("clicks of the user and of the program become the owner's commands")
{
    ButtonFrame frame;
    IPushButton button(5, &frame, &frame, place);
    Listener listener(button);
    click(middleOf(button.handle()));
    CHECK(button.hasFocus());
    CHECK_EQUAL(frame.commands.heard, "command5;");
    CHECK(listener.hasHeard("IButton::buttonClick"));
    // From here on the same button sends system commands under a new id; 0x6000 is the 24576 in
    // the text below.
    button.enableSystemCommand().setId(0x6000);
    button.click();
    CHECK(testRun());
    CHECK_EQUAL(frame.commands.heard, "command5;system24576;");
    button.disable();
    // A disabled button ignores the program's click as well as the pointer's, so the text doesn't
    // change.
    button.click();
    click(middleOf(button.handle()));
    CHECK_EQUAL(frame.commands.heard, "command5;system24576;");
}

TEST("a button may go while its own command is handled")
{
    ButtonFrame frame;
    auto button = std::make_unique<IPushButton>(5, &frame, &frame, place);
    // The button is deleted while its click is still being worked on, so nothing after the command
    // may touch it.
    frame.commands.react = [&] { button.reset(); };
    // The position is taken now because the first click removes the window. The second click then
    // meets the bare frame and adds no command.
    const PelPoint middle = middleOf(button->handle());
    click(middle);
    click(middle);
    CHECK(!button && frame.commands.heard == "command5;");
}

TEST("a click outside after a press is none")
{
    ButtonFrame frame;
    IPushButton button(5, &frame, &frame, place);
    Listener listener(button);
    const PelPoint middle = middleOf(button.handle());
    testPointerTo(middle.x, middle.y);
    testButton(1, true);
    CHECK(testRun() && button.isHighlighted());
    // The button reaches 20 from its middle to its lower edge, so 40 is outside. The highlight
    // goes while the mouse button is still held.
    testPointerTo(middle.x, middle.y - 40);
    CHECK(testRun() && !button.isHighlighted());
    testButton(1, false);
    CHECK(testRun());
    CHECK_EQUAL(frame.commands.heard, "");
    CHECK(!listener.hasHeard("IButton::buttonClick"));
    CHECK(button.highlight().isHighlighted() && !button.unhighlight().isHighlighted());
}

TEST("the frame knows its default button")
{
    ButtonFrame frame;
    IPushButton one(5, &frame, &frame, place), other(6, &frame, &frame, place);
    // Asks the frame itself, since it keeps the handle of its default button in this window word.
    auto known = [&] { return frame.windowULong(QWL_DEFBUTTON); };
    one.enableDefault();
    CHECK(one.isDefault() && known() == one.handle());
    // A button that isn't the default must not clear the entry of the one that is.
    other.disableDefault();
    CHECK(known() == one.handle());
    one.disableDefault();
    CHECK(!one.isDefault() && known() == 0);
}

TEST("options are bits of the style that the button obeys")
{
    ButtonFrame frame;
    IPushButton button(5, &frame, &frame, place, IPushButton::help | IWindow::visible);
    CHECK(button.isHelp() && !button.disableHelp().isHelp());
    CHECK(button.hasBorder() && !button.disableBorder().hasBorder());
    button.disableMouseClickFocus();
    // The frame takes the focus first, so that a button without it after the click proves the
    // option.
    frame.setFocus();
    click(middleOf(button.handle()));
    CHECK(!button.allowsMouseClickFocus() && !button.hasFocus());
    CHECK(button.backgroundColor() == IGUIColor(IColor::buttonFace));
    CHECK(button.foregroundColor() == IGUIColor(IColor::menuText));
}

TEST("the minimum size leaves room for the frame around the text")
{
    ButtonFrame frame;
    IPushButton button(5, &frame, &frame);
    const ISize border(WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER),
                       WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER));
    CHECK(button.minimumSize() == button.displaySize("") + border * 9 + ISize(2, 0));
    button.setText("Apply");
    const ISize text = button.displaySize("Apply");
    // A text adds a fifth of its width, rounded down, to the fixed 9 borders and 2 pixels: one 43
    // wide needs 8 more.
    CHECK(button.minimumSize() == text + border * 9 + ISize(2 + text.width() / 5, 0));
}
