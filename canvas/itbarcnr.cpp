/*
 * Holds the tool bars of one side of a frame in a canvas, and hangs this canvas on the frame as an
 * extension beside the client. The bars are its children and share its ownership, so it ends when
 * the last of them lets go. lieAt() sets orientation and extension together; to change sides,
 * setExtensionLocation() takes the extension off, turns each bar and calls lieAt() again.
 */
#include "itbarcnr.hpp"
#include "ichildrn.h"
#include "icolor.hpp"
#include "iframe.hpp"
#include "itbar.hpp"
#include "iwinwtch.h"

constinit static IToolBarContainer::Style currentDefaultStyle =
    IToolBarContainer::classDefaultStyle;
IToolBarContainer::Style IToolBarContainer::defaultStyle() { return currentDefaultStyle; }
void IToolBarContainer::setDefaultStyle(const Style& style) { currentDefaultStyle = style; }

IToolBarContainer::IToolBarContainer(unsigned long id, IFrameWindow* frame, unsigned long location,
                                     const Style& style)
    : ISetCanvas(id, frame, frame, {}, style)
{
    keepChildrenOrder();
    enableGroup(style.windowBits() & group.windowBits());
    setPad({}).setMargin({});
    setBackgroundColor(IGUIColor(IColor::menuBackground));
    lieAt(static_cast<IFrameExtension::Location>(location));
}

static IFrameWindow* frameAround(const IWindow& container)
{
    // Validity comes first, because the window may have ended before this object, and then has no
    // owner to ask.
    return container.isValid() ? dynamic_cast<IFrameWindow*>(container.owner()) : nullptr;
}

IToolBarContainer::~IToolBarContainer()
{
    try {
        // The frame must not go on laying out a window that is about to end.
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
    // The container must not be an extension of the frame at this point. The new layout may run
    // handlers that end the container, hence the watch.
    frameAround(*this)->addExtension(this, location, IFrameExtension::none);
    if (!self.isGone())
        setLayoutChanged(layoutNeeded | layoutWhenVisible);
}

IToolBarContainer* IToolBarContainer::containerAt(IFrameWindow* frame, unsigned long location)
{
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
    if (location == side || !frame)
        return *this;
    const IWindowWatch self(*this);
    frame->removeExtension(this);
    // The bars stay children of this container, so only their place and orientation change. Their
    // place has to follow, since containerOfSide() finds this container through it.
    forEachChild(*this, [&](const IWindowHandle& child) {
        if (auto* toolBar = dynamic_cast<IToolBar*>(windowWithHandle(child)))
            toolBar->lieAlong(IToolBar::locationAt(location));
    });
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
