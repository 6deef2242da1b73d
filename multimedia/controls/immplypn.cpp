/*
 * Builds the row of buttons and keeps it in step with a device. Clicks go to the panel's
 * IMMPlayerPanelHandler, which drives the device. In the other direction, a Follower listens at
 * the device's message window and calls showMode() when the mode changes, so the buttons are right
 * even if something else drives the device. setDevice() replaces the Follower and shows the new
 * device's mode at once.
 */
#include "immplypn.hpp"
#include "immowin.hpp"
#include "immplayd.hpp"
#include "immplyhd.hpp"
#include "mediamodules.h"
#include "windowwatch.h"

static bool hasPictures(unsigned long deviceType)
{
    return deviceType == IMMDevice::videoTape || deviceType == IMMDevice::digitalVideo ||
           deviceType == IMMDevice::videoDisc || deviceType == IMMDevice::animation;
}

static std::unique_ptr<IAnimatedButton> makeButton(IMMPlayerPanel& panel, unsigned long id,
                                                   IAnimatedButton::AnimatedBitmaps pictures,
                                                   const IAnimatedButton::Style& style = {})
{
    auto button = std::make_unique<IAnimatedButton>(
        id, &panel, &panel, IRectangle(),
        IWindow::visible | IAnimatedButton::animateWhenLatched | style);
    button->setBitmaps(pictures);
    return button;
}

IMMPlayerPanel::IMMPlayerPanel(unsigned long id, IWindow* parent, IWindow* owner,
                               unsigned long deviceType, const IRectangle& initial,
                               const Style& style)
    : IMultiCellCanvas(id, parent, owner, initial, style),
      handler(std::make_unique<IMMPlayerPanelHandler>())
{
    using Command = IMMPlayerPanelHandler;
    const bool hasSteps = hasPictures(deviceType);
    const IAnimatedButton::Style plain,
        latches = ICustomButton::latchable | ICustomButton::autoLatch,
        first = plain | IControl::group;
    // The arrow keys go round in this order, which is that of the columns.
    if (hasSteps)
        stepBackward =
            makeButton(*this, Command::stepBackwardId, IAnimatedButton::stepBackward, first);
    else
        fastForward =
            makeButton(*this, Command::fastForwardId, IAnimatedButton::fastForward, first);
    rewind = makeButton(*this, Command::rewindId, IAnimatedButton::rewind);
    stop = makeButton(*this, Command::stopId, IAnimatedButton::stop);
    pause = makeButton(*this, Command::pauseId, IAnimatedButton::pause, latches);
    play = makeButton(*this, Command::playId, IAnimatedButton::play, latches | IControl::tabStop);
    if (hasSteps) {
        fastForward = makeButton(*this, Command::fastForwardId, IAnimatedButton::fastForward);
        stepForward = makeButton(*this, Command::stepForwardId, IAnimatedButton::stepForward);
    }

    unsigned long column = 0;
    // Buttons that were not made take up no column. Without steps, rewind is in column 1 and fast
    // forward in 5; with them, step backward is in 1 and step forward in 7.
    for (const Button* button :
         {&stepBackward, &rewind, &stop, &pause, &play, &fastForward, &stepForward})
        if (*button)
            addToCell(button->get(), ++column, 1);
    handler->handleEventsFor(this);
    // Nothing plays yet, so there is nothing to pause or stop until play() or showMode() enables
    // them.
    pause->disable();
    stop->disable();
}

// ---- The device

class IMMPlayerPanel::Follower : public IHandler
{
public:
    explicit Follower(IMMPlayerPanel& panel)
        : panel(panel), window(panel.driven->messageWindow()), watch(*window)
    {
        handleEventsFor(window);
    }
    ~Follower() override
    {
        // The device and its window may be gone before the panel; then there is nothing to detach
        // from.
        if (!watch.isGone())
            stopHandlingEventsFor(window);
    }
    bool isDeviceGone() const { return watch.isGone(); }
    Boolean dispatchHandlerEvent(IEvent& event) override
    {
        if (event.eventId() == DM_MODE_CHANGED)
            panel.showMode();
        // Only listens: false lets the other handlers have the event, too.
        return false;
    }

private:
    IMMPlayerPanel& panel;
    IWindow* const window;
    const IWindowWatch watch;
};

// Runs before the members are destroyed, so the handler is detached while it still exists.
IMMPlayerPanel::~IMMPlayerPanel() { handler->stopHandlingEventsFor(this); }

IMMPlayerPanel& IMMPlayerPanel::setDevice(IMMPlayableDevice* device)
{
    // The old Follower lets go of its window before driven changes. A null device leaves none, and
    // showMode() then shows the buttons as stopped.
    follower.reset();
    driven = device;
    if (device) {
        follower = std::make_unique<Follower>(*this);
        device->isFollowed = true;
    }
    showMode();
    return *this;
}

IMMPlayableDevice* IMMPlayerPanel::device() const
{
    // driven alone may point to a device that no longer exists, so the Follower's watch decides
    // whether it is given out.
    return follower && !follower->isDeviceGone() ? driven : nullptr;
}

// While another program has the device, it stays as it is. The device may outlive the window.
void IMMPlayerPanel::showMode()
{
    if (!isValid())
        return;
    IMMDevice::Mode mode = IMMDevice::stopped;
    if (driven && driven->isOpen()) {
        if (!driven->isAcquired(IMMDevice::noWait))
            return;
        mode = driven->mode(IMMDevice::noWait);
    }
    // A paused device gives stop and pause enabled, pause latched and play unlatched. A recording
    // one enables both as well but latches neither.
    const bool isPaused = mode == IMMDevice::paused, isPlaying = mode == IMMDevice::playing,
               canStop = isPaused || isPlaying || mode == IMMDevice::recording;
    const IWindowWatch self(*this);
    stop->enable(canStop);
    pause->enable(canStop);
    // Latching a button can run other code that closes the panel, so the watch is asked before
    // each button is touched. Buttons already in the right state are left alone.
    for (const auto& [button, isDown] : {std::pair(play.get(), isPlaying), {pause.get(), isPaused}})
        if (!self.isGone() && button->isLatched() != isDown)
            button->setLatchedState(isDown);
}
