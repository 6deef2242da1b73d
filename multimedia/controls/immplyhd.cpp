/*
 * Carries out the button commands of a player panel on the panel's device. command() picks a
 * virtual method by the button's id, so an override in a derived handler takes effect. Each method
 * first gets the device through deviceOf(), which raises an error if there is none, then adjusts
 * the buttons and drives the device. All of them answer true, which marks the command as handled.
 */
#include "immplyhd.hpp"
#include "devicesteps.h"
#include "immplayd.hpp"
#include "immplypn.hpp"

IBase::Boolean IMMPlayerPanelHandler::command(ICommandEvent& event)
{
    // The handler may be attached to other windows, too. Their commands, like unknown ids, answer
    // false and go on to other handlers.
    const auto* const panel = dynamic_cast<IMMPlayerPanel*>(event.window());
    if (!panel)
        return false;
    switch (event.commandId()) {
    case fastForwardId:
        return fastForward(*panel);
    case rewindId:
        return rewind(*panel);
    case pauseId:
        return pause(*panel);
    case stopId:
        return stop(*panel);
    case stepForwardId:
        return stepForward(*panel);
    case stepBackwardId:
        return stepBackward(*panel);
    case playId:
        return play(*panel);
    }
    return false;
}

static IMMPlayableDevice& deviceOf(const IMMPlayerPanel& panel, const ICaller& caller)
{
    // device() is also null when a device was set but is gone by now, so this covers both cases.
    if (!panel.device())
        IException::assertState("device", IExceptionLocation::in("immplyhd", caller));
    return *panel.device();
}

static void showStopped(const IMMPlayerPanel& panel)
{
    panel.playButton()->unlatch();
    panel.stopButton()->disable();
    panel.pauseButton()->unlatch();
    panel.pauseButton()->disable();
}

IBase::Boolean IMMPlayerPanelHandler::play(const IMMPlayerPanel& panel)
{
    IMMPlayableDevice& device =
        deviceOf(panel, "IMMPlayerPanelHandler::play(const IMMPlayerPanel&)");
    const IMMDeviceSteps steps(device);
    panel.stopButton()->enable();
    panel.pauseButton()->enable();
    panel.pauseButton()->unlatch();
    // At the end there is nothing left to play: with position and length both 5000, it starts over
    // from the beginning. A device that is already playing is left where it is.
    if (device.mode() != IMMDevice::playing && device.position() == device.length())
        device.seekToStart(); // as after a recording
    device.play();
    return true;
}

IBase::Boolean IMMPlayerPanelHandler::stop(const IMMPlayerPanel& panel)
{
    IMMPlayableDevice& device =
        deviceOf(panel, "IMMPlayerPanelHandler::stop(const IMMPlayerPanel&)");
    const IMMDeviceSteps steps(device);
    showStopped(panel);
    device.stop();
    device.seekToStart();
    return true;
}

IBase::Boolean IMMPlayerPanelHandler::pause(const IMMPlayerPanel& panel)
{
    IMMPlayableDevice& device =
        deviceOf(panel, "IMMPlayerPanelHandler::pause(const IMMPlayerPanel&)");
    const IMMDeviceSteps steps(device);
    // The button works both ways. When the device is paused, a click resumes it, and the play
    // button is latched again to show that.
    if (device.mode() == IMMDevice::paused) {
        panel.playButton()->setLatchedState(true);
        device.resume();
    } else {
        device.pause();
    }
    return true;
}

IBase::Boolean IMMPlayerPanelHandler::fastForward(const IMMPlayerPanel& panel)
{
    IMMPlayableDevice& device =
        deviceOf(panel, "IMMPlayerPanelHandler::fastForward(const IMMPlayerPanel&)");
    showStopped(panel);
    device.seekToEnd();
    return true;
}

IBase::Boolean IMMPlayerPanelHandler::rewind(const IMMPlayerPanel& panel)
{
    IMMPlayableDevice& device =
        deviceOf(panel, "IMMPlayerPanelHandler::rewind(const IMMPlayerPanel&)");
    showStopped(panel);
    device.seekToStart();
    return true;
}

// ---- Steps

// Steps are as long as the device's own time format makes them.
template <class Condition>
static IBase::Boolean stepIf(const IMMPlayerPanel& panel, IMMPlayableDevice& device, bool forward,
                             const Condition& canStep)
{
    const IMMDeviceSteps steps(device);
    panel.playButton()->unlatch();
    const IMMTime::Format format = device.timeFormat();
    // Position and length are compared in one fixed format, whatever the program has set. The
    // condition is passed as a function because it must run between the two format changes. The
    // device's own format is back before stepFrame(), which depends on it.
    device.setTimeFormat(IMMTime::mediaTimeFormat);
    const bool isPossible = canStep();
    device.setTimeFormat(format);
    if (isPossible)
        device.stepFrame(1, forward);
    return true;
}

IBase::Boolean IMMPlayerPanelHandler::stepForward(const IMMPlayerPanel& panel)
{
    IMMPlayableDevice& device =
        deviceOf(panel, "IMMPlayerPanelHandler::stepForward(const IMMPlayerPanel&)");
    // At the end, say position 4000 of 4000, the click does nothing but still counts as handled.
    return stepIf(panel, device, true, [&] { return device.position() < device.length(); });
}
IBase::Boolean IMMPlayerPanelHandler::stepBackward(const IMMPlayerPanel& panel)
{
    IMMPlayableDevice& device =
        deviceOf(panel, "IMMPlayerPanelHandler::stepBackward(const IMMPlayerPanel&)");
    return stepIf(panel, device, false, [&] { return device.position() != 0; });
}
