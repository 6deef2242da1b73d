// Where a tool bar lies: beside the client of its frame, or in a small frame of its own.
#include "ibidiset.hpp"
#include "icolor.hpp"
#include "icoordsy.hpp"
#include "idmhndlr.hpp"
#include "iframe_data.h"
#include "itbar.hpp"
#include "itbar_canvashandler.h"
#include "itbarcnr.hpp"
#include "itbarfrm.hpp"
#include "mirroring.h"
#include "platform/window/dialogs.h"
#include "platform/window/windowclass.h"
#include "windowwatch.h"
#include <algorithm>

// Those beside the client are parts of the frame, which get its settings from the frame itself.
static void applyBidiToOthers(const IFrameWindow& frame)
{
    const IBidiSettings settings(frame);
    const std::vector<IToolBar*> toolBars = frame.toolBarList(); // who hears of it may end some
    for (const IToolBar* toolBar : toolBars) {
        if (!IWindow::isWindowObject(toolBar) || toolBar->container())
            continue;
        const IWindowWatch watch(*toolBar);
        settings.apply(*toolBar);
        const IToolBarFrame* toolFrame = watch.isGone() ? nullptr : toolBar->floatingFrame();
        if (toolFrame)
            settings.apply(*toolFrame, false);
    }
}

// A program may place its frame after it has made the tool bars. Those that float go along when the
// frame shows for the first time, unless the program has moved them itself.
class IToolBarFirstShowHandler : public IHandler
{
public:
    static IToolBarFirstShowHandler& instance()
    {
        static IToolBarFirstShowHandler& handler = *new IToolBarFirstShowHandler;
        return handler;
    }
    Boolean dispatchHandlerEvent(IEvent& event) override
    {
        auto* const frame = dynamic_cast<IFrameWindow*>(event.window());
        if (event.eventId() != WM_SHOW || !event.parameter1().lowHalf() || !frame)
            return false;
        stopHandlingEventsFor(frame);
        for (IToolBar* toolBar : std::vector(frame->toolBarList()))
            if (IWindow::isWindowObject(toolBar) && toolBar->ownFrame &&
                toolBar->ownFrame->position() == toolBar->placedAt)
                toolBar->setFloatingPosition(toolBar->framePosition);
        return false;
    }
};

IToolBar& IToolBar::attachToFrame()
{
    IFrameWindow* const frame = this->frame();
    if (isAttached || !frame)
        return *this;
    isAttached = true;
    setBackgroundColor(IGUIColor(IColor::menuBackground));
    setAlignment(centerCenter);
    addHandler(&IToolBarCanvasHandler::instance());
    IDMHandler::enableDropOn(this);
    IFrameWindowData& frameData = IFrameWindowData::of(*frame);
    frameData.toolBars.push_back(this);
    frameData.applyBidiToToolBars = applyBidiToOthers;
    settle();
    return *this;
}

IToolBar& IToolBar::setLocation(Location location)
{
    if (!isAttached) {
        place = location;
        return attachToFrame();
    }
    if (location == place || !frame())
        return *this;
    if (!survivesParking())
        return *this;
    place = location;
    expanded = true;
    settle();
    return *this;
}

void IToolBar::settle()
{
    if (isDocked())
        dock();
    else if (place == floating)
        floatFreely();
}

// The user goes on in the frame when nothing in the tool bar shows any more.
bool IToolBar::survivesLosingFocus()
{
    const IWindowWatch self(*this);
    if (IFrameWindow* const frame = this->frame();
        frame && WinIsChild(WinQueryFocus(WINDOW_DESKTOP), handle()))
        frame->setFocus();
    return !self.isGone();
}

// Out of sight, until it gets another place.
bool IToolBar::survivesParking()
{
    framePosition = floatingPosition();
    if (!survivesLosingFocus())
        return false;
    setParent(objectWindow());
    setOwner(frame()); // it may have gone when it got the focus
    setId(ownId);
    if (side)
        side->setLayoutChanged(layoutNeeded | layoutWhenVisible);
    side.reset();
    ownFrame.reset();
    return true;
}

static constexpr IFrameExtension::Location sides[] = {
    IFrameExtension::aboveClient, IFrameExtension::belowClient, IFrameExtension::leftOfClient,
    IFrameExtension::rightOfClient};

IToolBar::Location IToolBar::locationAt(IFrameExtension::Location side)
{
    return static_cast<Location>(std::ranges::find(sides, side) - std::begin(sides));
}

void IToolBar::dock()
{
    if (!lieAlong(place))
        return;
    side = containerOfSide();
    if (!side)
        side = createContainer(frame());
    setParent(side.get());
    positionBehindSiblings();
    side->setLayoutChanged(layoutNeeded | layoutWhenVisible);
}

bool IToolBar::lieAlong(Location location)
{
    place = location;
    const bool isVertical = location == leftOfClient || location == rightOfClient;
    setDeckOrientation(isVertical ? vertical : horizontal);
    setMargin(isVertical ? verticalMargin : ISize(verticalMargin.height(), verticalMargin.width()));
    return survivesNewFit();
}

std::shared_ptr<IToolBarContainer> IToolBar::containerOfSide() const
{
    for (const IToolBar* other : frame()->toolBarList())
        if (other != this && other->place == place && other->side)
            return other->side;
    return nullptr;
}

std::shared_ptr<IToolBarContainer> IToolBar::createContainer(IFrameWindow* frame)
{
    if (!isDocked())
        return nullptr;
    auto container = std::make_shared<IToolBarContainer>(place, frame, sides[place]);
    container->setBackgroundColor(backgroundColor()); // that a program may have changed
    if (hasBidiSettings(*frame))
        IBidiSettings(*frame).apply(*container);
    return container;
}

IToolBarContainer* IToolBar::container() const
{
    const_cast<IToolBar*>(this)->attachToFrame();
    return side.get();
}

// Without a neighbour at its side it starts a row of its own behind all others.
void IToolBar::goBehind(const IWindowHandle& neighbour)
{
    if (!side)
        return;
    if (neighbour != handle() && WinQueryWindow(neighbour, QW_PARENT) == side->handle())
        disableGroup().positionBehindSibling(neighbour);
    else
        enableGroup().positionBehindSiblings();
    side->setLayoutChanged(layoutNeeded | layoutWhenVisible);
}

void IToolBar::goBefore(IToolBar* neighbour)
{
    const IFrameWindow* const frame = this->frame();
    if (!side || neighbour == this || !frame ||
        !std::ranges::count(frame->toolBarList(), neighbour) || neighbour->side != side)
        return;
    enableGroup(neighbour->isGroup());
    neighbour->disableGroup();
    positionBehindSibling(neighbour->handle());
    neighbour->positionBehindSibling(handle());
    side->setLayoutChanged(layoutNeeded | layoutWhenVisible);
}

// ---- Floating

std::unique_ptr<IToolBarFrame> IToolBar::createFloatingFrame(IFrameWindow* frame)
{
    static constexpr unsigned long floatingFrameId = 1000;
    auto newFrame = std::make_unique<IToolBarFrame>(floatingFrameId, frame);
    if (hasBidiSettings(*frame))
        IBidiSettings(*frame).apply(*newFrame);
    return newFrame;
}

void IToolBar::floatFreely()
{
    if (!survivesNewFit())
        return;
    const IWindowWatch self(*this);
    ownFrame = createFloatingFrame(frame());
    ownFrame->setTitle(title);
    setOwner(ownFrame.get());
    ownFrame->setClient(this);
    if (!self.isGone())
        fitFloatingFrame();
    if (self.isGone() || !ownFrame)
        return;
    setFloatingPosition(framePosition);
    IFrameWindow* const frame = this->frame();
    if (frame && !frame->isVisible()) {
        IToolBarFirstShowHandler::instance().stopHandlingEventsFor(frame);
        IToolBarFirstShowHandler::instance().handleEventsFor(frame);
    }
    if (frame && (!frame->isVisible() || frame->isMinimized()))
        setHostMinimized(ownFrame->handle(), true); // comes up together with it
    const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
    ownFrame->show();
    if (self.isGone() || !ownFrame)
        return;
    ownFrame->positionOnSiblings();
    if (focus)
        WinSetFocus(WINDOW_DESKTOP, focus); // the user goes on where he was
}

// One that lay at a side comes whole onto the monitor where the user lets go of it: that may be at
// the edge, and he may have taken hold of it at its other end.
void IToolBar::floatAt(const IPoint& pointOnDesktop)
{
    const IWindow& desktop = *desktopWindow();
    const IWindowWatch self(*this);
    const bool wasDocked = isDocked();
    setFloatingPosition(mapPoint(pointOnDesktop, desktop.handle(), frameHandle));
    setLocation(floating);
    if (self.isGone() || !wasDocked || !ownFrame)
        return;
    PelPoint pointer;
    WinQueryPointerPos(WINDOW_DESKTOP, &pointer);
    const PelRect room = workAreaAt({pointer.x, pointer.y, pointer.x + 1, pointer.y + 1});
    const IRectangle place = ownFrame->nativeRect();
    const IPoint inSight = placeInRoom(room, place.bottomLeft().asPOINTL(), place.size().asSIZEL());
    const IRectangle newPlace =
        ICoordinateOrigin::toApplication(place.movedTo(inSight), desktop.size());
    setFloatingPosition(mapPoint(newPlace.bottomLeft(), desktop.handle(), frameHandle));
}

// Its upper left corner stays in place. A minimized one does this when it is restored.
void IToolBar::fitFloatingFrame()
{
    if (ownFrame->isMinimized())
        return;
    const IWindowWatch self(*this);
    const ISize needed = expanded ? minimumSize() : ISize(size().width(), 0);
    if (self.isGone() || !ownFrame) // who was asked may have ended it
        return;
    const ISize newSize = ownFrame->frameRectFor(IRectangle(needed)).size();
    const IRectangle before = ownFrame->rect();
    const long growth = newSize.height() - before.height();
    const bool isMeasuredFromTop = ICoordinateOrigin::isConversionNeeded();
    ownFrame->moveSizeTo(
        {before.bottomLeft() - IPoint(0, isMeasuredFromTop ? 0 : growth), newSize});
}

IToolBar& IToolBar::setFloatingPosition(const IPoint& position)
{
    framePosition = position;
    if (!ownFrame)
        return *this;
    placedAt = mapPoint(position, frameHandle, desktopWindow()->handle());
    ownFrame->moveTo(placedAt);
    return *this;
}

IPoint IToolBar::floatingPosition() const
{
    if (!ownFrame || !ownFrame->isValid() || !frame())
        return framePosition;
    const IRectangle place = ownFrame->isMinimized() ? ownFrame->restoreRect() : ownFrame->rect();
    return mapPoint(place.bottomLeft(), desktopWindow()->handle(), frameHandle);
}

IToolBar& IToolBar::setFloatingTitle(const char* newTitle)
{
    title = newTitle;
    if (ownFrame)
        ownFrame->setTitle(title);
    return *this;
}
IToolBar& IToolBar::setFloatingTitle(const IResourceId& newTitle)
{
    return setFloatingTitle(newTitle.resourceLibrary().loadString(newTitle));
}

IToolBarFrame* IToolBar::floatingFrame() const
{
    const_cast<IToolBar*>(this)->attachToFrame();
    return ownFrame.get();
}
