/*
 * Holds tool bars in a set canvas along one side of a frame, and passes a drag that begins on the
 * canvas itself to the nearest tool bar. lieAt() sets side, direction and alignment and attaches
 * the canvas to the frame; the constructor and setExtensionLocation() both end in it. A move first
 * detaches the canvas, then turns each tool bar, then attaches it again. Since these steps may end
 * the container, a window watch is asked before it is used further.
 */
#include "itbarcnr.hpp"
#include "childsearch.h"
#include "defaultstyle.h"
#include "icolor.hpp"
#include "iframe.hpp"
#include "ihandler.hpp"
#include "itbar.hpp"
#include "platform/window/messages.h"
#include "windowwatch.h"

// How far a place is from a point, across the rows first.
static auto distanceTo(const IRectangle& place, const IPoint& point, bool isVertical)
{
    // Zero within the range, else the gap to the nearer end: for 10 to 50, a point at 4 gives 6,
    // at 30 gives 0 and at 60 gives 10.
    const auto beyond = [](long start, long end, long at) {
        return at < start ? start - at : std::max(at - end, 0l);
    };
    const long sideways = beyond(place.left(), place.right(), point.x());
    const long upDown = beyond(place.bottom(), place.top(), point.y());
    // Pairs compare by their first member, so a tool bar in the same row at (0, 40) is nearer than
    // one in another row at (5, 0).
    return isVertical ? std::pair(sideways, upDown) : std::pair(upDown, sideways);
}

// Beside a tool bar the user takes hold of it, too.
class IToolBarContainerHandler : public IHandler
{
public:
    static IToolBarContainerHandler& instance()
    {
        static IToolBarContainerHandler& handler = *new IToolBarContainerHandler;
        return handler;
    }
    Boolean dispatchHandlerEvent(IEvent& event) override
    {
        const IWindow* toolBar = event.eventId() == WM_BEGINDRAG ? toolBarFor(event) : nullptr;
        if (!toolBar)
            return false;
        // The receiver expects the point in its own coordinates. Left of or below the tool bar
        // these are negative, and the casts below keep their low 16 bits: -3 travels as 65533.
        const IPoint grip = gripOf(event) - toolBar->nativeRect().bottomLeft();
        event.setResult(toolBar->sendEvent(
            WM_BEGINDRAG,
            {static_cast<unsigned short>(grip.x()), static_cast<unsigned short>(grip.y())},
            event.parameter2()));
        return true;
    }

private:
    static IPoint gripOf(const IEvent& event)
    {
        return {event.parameter1().lowHalf(), event.parameter1().highHalf()};
    }
    static const IWindow* toolBarFor(const IEvent& event)
    {
        // The cast holds because the constructor of the container is what attaches this handler,
        // and to nothing but itself.
        const auto& container = static_cast<const IToolBarContainer&>(*event.dispatchingWindow());
        const IPoint point = gripOf(event);
        const bool isVertical = container.deckOrientation() == ISetCanvas::vertical;
        const IWindow* nearest = nullptr;
        forEachChild(container, [&](const IWindowHandle& handle) {
            const IWindow* child = IWindow::windowWithHandle(handle);
            // Strictly less, so of two equally near children the one met first stays. Without
            // children the result is null and the event goes on unhandled.
            if (child && (!nearest || distanceTo(child->nativeRect(), point, isVertical) <
                                          distanceTo(nearest->nativeRect(), point, isVertical)))
                nearest = child;
        });
        return nearest;
    }
};

DEFAULT_STYLE(IToolBarContainer)

IToolBarContainer::IToolBarContainer(unsigned long id, IFrameWindow* frame, unsigned long location,
                                     const Style& style)
    : ISetCanvas(id, frame, frame, {}, style)
{
    keepChildrenOrder();
    enableGroup(style.windowBits() & group.windowBits());
    setPad({}).setMargin({});
    setBackgroundColor(IGUIColor(IColor::menuBackground));
    IToolBarContainerHandler::instance().handleEventsFor(this);
    lieAt(static_cast<IFrameExtension::Location>(location));
}

static IFrameWindow* frameAround(const IWindow& container)
{
    // Null when the window is gone or its owner is not a frame.
    return container.isValid() ? dynamic_cast<IFrameWindow*>(container.owner()) : nullptr;
}

IToolBarContainer::~IToolBarContainer()
{
    removeHandler(&IToolBarContainerHandler::instance());
    // An exception that left the destructor would end the program, so none gets out.
    try {
        if (IFrameWindow* frame = frameAround(*this))
            frame->removeExtension(this);
    } catch (...) { // of a handler that hears of the frame's new layout; it is logged
    }
}

void IToolBarContainer::lieAt(IFrameExtension::Location location)
{
    side = location;
    const bool isVertical =
        location == IFrameExtension::leftOfClient || location == IFrameExtension::rightOfClient;
    setDeckOrientation(isVertical ? vertical : horizontal);
    setAlignment(isVertical ? topCenter : centerLeft);
    const IWindowWatch self(*this);
    // Needs a frame as owner. The watch is set up beforehand because the frame's new layout may
    // destroy this container, after which no member may be touched.
    frameAround(*this)->addExtension(this, location, IFrameExtension::none);
    if (!self.isGone())
        setLayoutChanged(layoutNeeded | layoutWhenVisible);
}

IToolBarContainer* IToolBarContainer::containerAt(IFrameWindow* frame, unsigned long location)
{
    // Searches by way of the frame's tool bars, so a container that holds none is not found.
    for (const IToolBar* toolBar : frame->toolBarList())
        if (IToolBarContainer* container = toolBar->container();
            container && container->side == location)
            return container;
    return nullptr;
}

IToolBarContainer& IToolBarContainer::setExtensionLocation(unsigned long newLocation)
{
    const auto location = static_cast<IFrameExtension::Location>(newLocation);
    IFrameWindow* const frame = frameAround(*this);
    // Without this, naming the present side would detach and attach the canvas for nothing.
    if (location == side || !frame)
        return *this;
    const IWindowWatch self(*this);
    frame->removeExtension(this);
    forEachChild(*this, [&](const IWindowHandle& child) {
        if (auto* toolBar = dynamic_cast<IToolBar*>(windowWithHandle(child)))
            toolBar->lieAlong(IToolBar::locationAt(location));
    });
    // Turning the tool bars may have ended the container; then there is nothing left to attach.
    if (!self.isGone())
        lieAt(location);
    return *this;
}

IToolBarContainer& IToolBarContainer::setLayoutChanged(unsigned long flags,
                                                       unsigned long flagsToClear)
{
    ISetCanvas::setLayoutChanged(flags, flagsToClear);
    return *this;
}
