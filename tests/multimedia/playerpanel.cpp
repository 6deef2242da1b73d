/*
 * Checks a player panel both ways: its buttons are clicked to drive a wave audio device, and the
 * device is driven directly to see the buttons follow. PanelFrame holds the panel and puts the
 * state of its buttons into a short text, one sign for a button, which the tests compare once
 * messages have been dispatched. Panels without a device, devices deleted during a command and
 * frames closed during play are covered too.
 */
#include "check.h"
#include "immplayd.hpp"
#include "immplyhd.hpp"
#include "immplypn.hpp"
#include "immwave.hpp"
#include "tests/frame/testframe.h"
#include "tests/multimedia/mortaldevice.h"
#include <cstdlib>

struct PanelFrame : TestFrame
{
    explicit PanelFrame(IMMDevice::DeviceType type) : panel(5, this, this, type)
    {
        panel.moveSizeTo({{0, 0}, panel.minimumSize()});
        show();
    }
    void press(const IAnimatedButton* button)
    {
        click(middleOf(button->handle()));
        CHECK(testRun());
    }
    // The buttons that can be pressed now, and those that are down.
    std::string state() const
    {
        std::string state;
        // Cells without a button are skipped, so the text has five signs for wave audio and seven
        // for digital video. A star hides whether the button is enabled.
        for (unsigned long column = 1; column <= 7; ++column)
            if (const auto* const button =
                    dynamic_cast<IAnimatedButton*>(panel.windowFromCell(column, 1)))
                state += button->isLatched() ? '*' : button->isEnabled() ? 'o' : '-';
        return state;
    }
    IMMPlayerPanel panel;
};

TEST("the buttons of a panel drive its device and show what can be done next")
{
    setenv("ORVIK_SOUND", "none", true);
    PanelFrame frame(IMMDevice::waveAudio);
    const IMMPlayerPanel& panel = frame.panel;
    // From the left: rewind, stop, pause, play, fast forward. With no device, stop and pause are
    // disabled, which gives o--oo.
    CHECK(frame.state() == "o--oo" && !panel.stepForwardButton());

    IMMWaveAudio player;
    player.pasteFromBuffer(IMMAudioBuffer(44100 * 4 * 60));
    player.seekToStart();
    frame.panel.setDevice(&player);
    frame.press(panel.playButton());
    CHECK(frame.state() == "ooo*o" && player.mode() == IMMDevice::playing);
    frame.press(panel.pauseButton());
    CHECK(frame.state() == "oo*oo" && player.mode() == IMMDevice::paused);
    frame.press(panel.pauseButton());
    CHECK(frame.panel.playButton()->isLatched() && player.mode() == IMMDevice::playing);
    frame.press(panel.stopButton());
    CHECK(frame.state() == "o--oo" && player.mode() == IMMDevice::stopped);
    // The stop button also goes back to the start.
    CHECK_EQUAL(player.position(), 0);
    frame.press(panel.fastForwardButton());
    CHECK_EQUAL(player.position(), player.length());
    frame.press(panel.rewindButton());
    CHECK_EQUAL(player.position(), 0);
}

TEST("a panel shows what its device does by itself and for the program")
{
    setenv("ORVIK_SOUND", "none", true);
    PanelFrame frame(IMMDevice::waveAudio);
    // The panel follows its device through messages, so the state is asked for again after each
    // run of the loop.
    const auto waitFor = [&frame](const char* state) {
        while (frame.state() != state)
            CHECK(testRun());
    };
    IMMWaveAudio player;
    player.pasteFromBuffer(IMMAudioBuffer(44100 * 4 * 60));
    frame.panel.setDevice(&player);
    player.play(IMMTime(0));
    waitFor("ooo*o");
    player.pause();
    waitFor("oo*oo");
    // A minute has 60 * 3000 = 180000 units; 30 before the end leaves 10 milliseconds to play.
    player.stop().seek(IMMTime(60 * 3000 - 30));
    waitFor("o--oo");
    frame.press(frame.panel.playButton());
    // No messages are dispatched here, so the panel learns of the end in waitFor.
    while (player.position() != player.length())
        ;
    waitFor("o--oo");

    frame.press(frame.panel.playButton()); // from the start, since it was at the end
    CHECK(frame.state() == "ooo*o" && player.position() < player.length());
    frame.panel.setDevice(nullptr);
    // Without its device the panel is back at its first state, although nothing has stopped the
    // player.
    CHECK_EQUAL(frame.state(), "o--oo");
}

TEST("a frame may be closed while the device of its panel plays")
{
    setenv("ORVIK_SOUND", "none", true);
    IMMWaveAudio player;
    player.pasteFromBuffer(IMMAudioBuffer(44100 * 4 * 60));
    PanelFrame frame(IMMDevice::waveAudio);
    frame.panel.setDevice(&player);
    player.play(IMMTime(0));
    CHECK(testRun());
    frame.close();
    CHECK(testRun() && !frame.isValid());
    // The end of playing comes after the panel has gone and must not reach it.
    player.stop();
    CHECK(testRun());
}

TEST("the arrow keys go from button to button as they stand")
{
    for (const auto type : {IMMDevice::waveAudio, IMMDevice::digitalVideo}) {
        PanelFrame frame(type);
        frame.panel.stopButton()->enable();
        frame.panel.pauseButton()->enable();
        frame.panel.playButton()->setFocus();
        for (const auto* const button :
             {frame.panel.pauseButton(), frame.panel.stopButton(), frame.panel.rewindButton()}) {
            testStroke("Left");
            CHECK(testRun() && button->hasFocus());
        }
        frame.panel.playButton()->setFocus();
        testStroke("Right");
        CHECK(testRun() && frame.panel.fastForwardButton()->hasFocus());
    }
}

TEST("devices with pictures have buttons for steps, which end where the device does")
{
    setenv("ORVIK_SOUND", "none", true);
    PanelFrame frame(IMMDevice::digitalVideo);
    const IMMPlayerPanel& panel = frame.panel;
    // The step buttons stand at the outer ends, so stop and pause are now the third and fourth
    // sign.
    CHECK_EQUAL(frame.state(), "oo--ooo");
    IMMWaveAudio player;
    player.pasteFromBuffer(IMMAudioBuffer(44100 * 4));
    player.setTimeFormat(IMMTime::hourMinSecFormat).setTimeFormat(IMMTime::millisecondFormat);
    player.seekToStart();
    frame.panel.setDevice(&player);
    frame.press(panel.stepBackwardButton());
    CHECK_EQUAL(player.position(), 0);
    frame.press(panel.stepForwardButton());
    frame.press(panel.stepForwardButton());
    frame.press(panel.stepBackwardButton());
    // 0 + 1 + 1 - 1 = 1, and stepping leaves the time format as the program set it.
    CHECK(player.position() == 1 && player.timeFormat() == IMMTime::millisecondFormat);
}

TEST("a panel without a device refuses its commands")
{
    struct Handler : IMMPlayerPanelHandler
    {
        using IMMPlayerPanelHandler::stop;
    } handler;
    PanelFrame frame(IMMDevice::waveAudio);
    CHECK_THROWS(IInvalidRequest, handler.stop(frame.panel));
    frame.panel.setDevice(std::make_unique<IMMWaveAudio>().get()); // which goes at once
    // The panel must have noticed that the device was deleted, and not use its pointer.
    CHECK_THROWS(IInvalidRequest, handler.stop(frame.panel));
}

TEST("a device may go while a button drives it")
{
    setenv("ORVIK_SOUND", "none", true);
    PanelFrame frame(IMMDevice::digitalVideo);
    const IMMPlayerPanel& panel = frame.panel;
    for (const IAnimatedButton* const button :
         {panel.playButton(), panel.pauseButton(), panel.stopButton(), panel.stepForwardButton()})
        MortalDevice<IMMWaveAudio>::outlives([&](const std::unique_ptr<IMMWaveAudio>& device) {
            frame.panel.setDevice(device.get());
            // The command is sent straight to the panel, so it arrives even if the button is
            // disabled. outlives repeats this with a new device, deleted one notification later in
            // each round, until one is still there at the end.
            frame.panel.handle().sendEvent(WM_COMMAND, button->id());
            CHECK(testRun());
        });
}
