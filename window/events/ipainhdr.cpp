/*
 * Takes a paint message through a handler and lends it a presentation space that is clipped to
 * what needs painting. The update rectangle is read once, when the event is made; the space is
 * fetched at the first request and given back by the destructor, unless the caller supplied it.
 * The dispatcher first lets the window place its children, then calls paintWindow, and marks the
 * area as painted when that returns true or throws.
 */
#include "ipainhdr.hpp"
#include "icolor.hpp"
#include "iexcept.hpp"
#include "igrafctx.hpp"
#include "iwindow.hpp"
#include "platform/graphics/graphics.h"
#include "platform/window/window.h"
#include "windowwatch.h"
#include <cstring>

static IRectangle updateRectangleOf(WindowHandle window)
{
    PelRect area{};
    WinQueryUpdateRect(window, &area);
    const IRectangle rectangle(area);
    // A rectangle without area, say 0 wide and 4 high, becomes the default one, so that the rest
    // can test for nothing to paint by comparing with IRectangle().
    return rectangle.area() ? rectangle : IRectangle();
}

IPaintEvent::IPaintEvent(const IEvent& event)
    : IEvent(event), updateRectangle(updateRectangleOf(event.handle()))
{}

IPaintEvent::~IPaintEvent()
{
    // An exception that left a destructor would end the program, so an IException from release()
    // is logged instead.
    try {
        release();
    } catch (IException& exception) {
        exception.addLocation(IExceptionLocation::in("ipainevt", "IPaintEvent::~IPaintEvent()", 98))
            .logExceptionData();
    }
}

IPresSpaceHandle IPaintEvent::presSpaceHandle() const
{
    if (updateRectangle == IRectangle())
        return {};
    if (!space) {
        // Stored before initializeGC(), which works on it. If that throws, the destructor still
        // finds the space and gives it back.
        space = window()->presSpace();
        initializeGC();
    }
    return space;
}

void IPaintEvent::initializeGC() const
{
    auto require = [](bool done, const char* callName, unsigned long line) {
        if (!done)
            IException::throwGUIError(
                callName, IExceptionLocation::in("ipainevt", "IPaintEvent::initializeGC()", line));
    };
    if (updateRectangle == IRectangle())
        return;
    // A region from an earlier call has to go first, else overwriting clipRegion would lose it.
    unclip();
    const RegionHandle region = GpiCreateRegion(space, 0, nullptr);
    require(region, "GpiCreateRegion", 268);
    // Noted before the next calls, which may throw, so that unclip() can destroy the region in
    // that case too.
    clipRegion = region;
    require(WinQueryUpdateRegion(handle(), region), "WinQueryUpdateRegion", 270);
    RegionHandle previous;
    require(GpiSetClipRegion(space, region, &previous), "GpiSetClipRegion", 272);
}

// Only our own region is taken back; one that a caller selected meanwhile stays his.
void IPaintEvent::unclip() const
{
    if (!clipRegion)
        return;
    const RegionHandle region = std::exchange(clipRegion, IHandle());
    RegionHandle previous;
    // The region is deselected before it is destroyed, because the window system does not destroy
    // one that is still the clip region of a space.
    if (GpiQueryClipRegion(space) == region)
        GpiSetClipRegion(space, 0, &previous);
    GpiDestroyRegion(space, region);
}

void IPaintEvent::release()
{
    // Comes first because it needs the space, which the next line empties. A space of the caller's
    // thus loses our clipping but is not released.
    unclip();
    const IPresSpaceHandle released = std::exchange(space, IPresSpaceHandle());
    if (!released || isGiven)
        return;
    if (const IWindow* lender = window())
        lender->releasePresSpace(released);
    else
        WinReleasePS(released);
}

IPaintEvent& IPaintEvent::setGraphicContext(const IPresSpaceHandle& newSpace,
                                            Boolean clipToUpdateRegion)
{
    // Must run while isGiven still describes the old space. With the flag set first, a space
    // borrowed from the window would pass for the caller's and never go back.
    release();
    space = newSpace;
    isGiven = true;
    if (clipToUpdateRegion)
        initializeGC();
    return *this;
}

IPaintEvent& IPaintEvent::setGraphicContext(const IGraphicContext& context,
                                            Boolean clipToUpdateRegion)
{
    return setGraphicContext(context.handle(), clipToUpdateRegion);
}

static int32_t colorFor(SpaceHandle space, const IColor& color)
{
    // The space decides how a color number is read: as an RGB value or as an index into its table.
    const bool isRGB =
        GpiQueryLogColorTable(space, COLOR_QUERY_TABLE, 0, 0, nullptr) == COLOR_TABLE_IS_RGB;
    return isRGB ? color.asRGBLong() : color.index();
}

IPaintEvent& IPaintEvent::clearBackground(const IRectangle& area, const IColor& color)
{
    const SpaceHandle target = presSpaceHandle();
    const PelRect rectangle = area.asRECTL();
    WinFillRect(target, &rectangle, colorFor(target, color));
    return *this;
}

IPaintEvent& IPaintEvent::clearBackground(const IColor& color)
{
    return clearBackground(rect(), color);
}

IPaintEvent& IPaintEvent::drawText(const char* text, const IPoint& point, const IColor& color)
{
    const SpaceHandle target = presSpaceHandle();
    const PelPoint start = point.asPOINTL();
    // Mix and color stay set in the space afterwards, also in one that the caller supplied.
    GpiSetMix(target, MIX_OVERPAINT);
    GpiSetColor(target, colorFor(target, color));
    GpiCharStringAt(target, &start, std::strlen(text), text);
    return *this;
}

// A canvas places its children first, whoever paints it. Somebody who hears of that may delete it.
static bool survivesLayout(const IEvent& event)
{
    const IWindow* window = event.dispatchingWindow();
    if (!window || !window->isLayoutChanged(IWindow::layoutNeeded))
        return true;
    // The watch has to begin before the message is sent; afterwards the window may be used only if
    // the watch says that it is still there.
    const IWindowWatch watch(*window);
    window->sendEvent(IPaintHandler::layoutMessage);
    return !watch.isGone();
}

IBase::Boolean IPaintHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() != WM_PAINT)
        return false;
    // The window is gone, so the message counts as dealt with and no handler is asked to paint.
    if (!survivesLayout(event))
        return true;
    return offerAs<IPaintEvent>(event, [this](IPaintEvent& event) {
        if (event.rect() == IRectangle()) {
            // Beginning and ending the paint with nothing in between answers the message, though
            // there is nothing to draw.
            WinEndPaint(WinBeginPaint(event.handle(), 0, nullptr));
            return false;
        }
        const PelRect area = event.rect().asRECTL();
        try {
            if (!paintWindow(event))
                return false;
        } catch (...) {
            // Else the window would have to be painted again at once, and fail again.
            WinValidateRect(event.handle(), &area, false);
            throw;
        }
        // Not earlier: the clip region is read from the update region when paintWindow first asks
        // for the space, and would be empty by then. After a false the area stays invalid, so the
        // window can still paint it itself.
        WinValidateRect(event.handle(), &area, false);
        return true;
    });
}
