/*
 * Builds a row of animated buttons for a playable device and connects them to a handler. The
 * constructor makes the buttons, puts them into cells and only then lets the handler receive the
 * panel's events; the destructor detaches it again. The two step buttons are made only for device
 * types with pictures, so other code has to test those pointers before it uses them.
 */
#include "immplypn.hpp"
#include "immplyhd.hpp"

// A type that isn't listed here gets five buttons instead of seven.
static bool hasPictures(unsigned long deviceType)
{
    return deviceType == IMMDevice::videoTape || deviceType == IMMDevice::digitalVideo ||
           deviceType == IMMDevice::videoDisc || deviceType == IMMDevice::animation;
}

static std::unique_ptr<IAnimatedButton> makeButton(IMMPlayerPanel& panel, unsigned long id,
                                                   IAnimatedButton::AnimatedBitmaps pictures,
                                                   const IAnimatedButton::Style& style = {})
{
    // The rectangle is empty because the canvas places and sizes the button by its cell.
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
    // The group style belongs to whichever button is made first: step backward, or fast forward
    // when there are no steps.
    const IAnimatedButton::Style plain,
        latches = ICustomButton::latchable | ICustomButton::autoLatch,
        first = plain | IControl::group;
    if (hasSteps) {
        stepBackward =
            makeButton(*this, Command::stepBackwardId, IAnimatedButton::stepBackward, first);
        stepForward = makeButton(*this, Command::stepForwardId, IAnimatedButton::stepForward);
    }
    fastForward = makeButton(*this, Command::fastForwardId, IAnimatedButton::fastForward,
                             hasSteps ? plain : first);
    pause = makeButton(*this, Command::pauseId, IAnimatedButton::pause, latches);
    play = makeButton(*this, Command::playId, IAnimatedButton::play, latches | IControl::tabStop);
    rewind = makeButton(*this, Command::rewindId, IAnimatedButton::rewind);
    stop = makeButton(*this, Command::stopId, IAnimatedButton::stop);

    // Columns count only the buttons that exist, so no gap is left: rewind is in column 2 with
    // step buttons and in column 1 without them.
    unsigned long column = 0;
    for (const Button* button :
         {&stepBackward, &rewind, &stop, &pause, &play, &fastForward, &stepForward})
        if (*button)
            addToCell(button->get(), ++column, 1);
    handler->handleEventsFor(this);
    // Nothing plays yet, so there is nothing to pause or stop.
    pause->disable();
    stop->disable();
}

IMMPlayerPanel::~IMMPlayerPanel() { handler->stopHandlingEventsFor(this); }

IMMPlayerPanel& IMMPlayerPanel::setDevice(IMMPlayableDevice* device)
{
    driven = device;
    return *this;
}
