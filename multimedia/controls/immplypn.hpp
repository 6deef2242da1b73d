// A row of buttons that drive a device: step backwards, rewind, stop, pause, play, fast forward and
// step forwards. Only devices with pictures have the two for steps. The panel shows what the device
// does, whoever drives it.
//
//   #include <immwave.hpp>
//   IMMWaveAudio player;
//   IMMPlayerPanel panel(1, &frame, &frame, IMMDevice::waveAudio);
//   panel.setDevice(&player);
//
// Without a device each click raises an error, which ends a program that doesn't catch it. So a
// panel gets one from the start: it needs no file to be harmless. On a drive without a disc it
// does so, too, with an IAccessError or IInvalidRequest: a panel is best disabled unless the device
// says isMediaPresent(). As the disc may go at any moment, IWindow::setExceptionHook() takes an
// object that tells the user.
#pragma once
#include "ianimbut.hpp"
#include "imcelcv.hpp"
#include "immdev.hpp"

class IMMPlayableDevice;
class IMMPlayerPanelHandler;

class IMMPlayerPanel : public IMultiCellCanvas
{
public:
    IMMPlayerPanel(unsigned long id, IWindow* parent, IWindow* owner, unsigned long deviceType,
                   const IRectangle& initial = {}, const Style& style = defaultStyle());
    ~IMMPlayerPanel() override;

    // The device is not owned. Null without one, or when it is gone.
    IMMPlayerPanel& setDevice(IMMPlayableDevice* device);
    IMMPlayableDevice* device() const;

    IAnimatedButton* rewindButton() const { return rewind.get(); }
    IAnimatedButton* fastForwardButton() const { return fastForward.get(); }
    IAnimatedButton* pauseButton() const { return pause.get(); }
    IAnimatedButton* stopButton() const { return stop.get(); }
    IAnimatedButton* playButton() const { return play.get(); }
    IAnimatedButton* stepForwardButton() const { return stepForward.get(); } // may be null
    IAnimatedButton* stepBackwardButton() const { return stepBackward.get(); }

private:
    using Button = std::unique_ptr<IAnimatedButton>;
    class Follower;

    void showMode();

    Button stepBackward, stepForward, fastForward, pause, play, rewind, stop;
    IMMPlayableDevice* driven = nullptr;
    const std::unique_ptr<IMMPlayerPanelHandler> handler;
    std::unique_ptr<Follower> follower;
};
