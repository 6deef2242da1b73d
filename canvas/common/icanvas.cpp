/*
 * Lays out the children of a canvas when needed. Changes gather as flags in setLayoutChanged, and
 * once the canvas is visible askForLayout brings the layout about by painting, by a posted message
 * or through the canvas around it. The layout orders and measures the children in
 * prepareChildrenForLayout and leaves the result in neededSize, which calcMinimumSize returns.
 * Many steps send messages, and a program may delete the canvas in response, so an IWindowWatch is
 * asked before members are used again.
 */
#include "icanvas.hpp"
#include "childsearch.h"
#include "colorareas.h"
#include "defaultstyle.h"
#include "icolor.hpp"
#include "icoordsy.hpp"
#include "icvhdr.hpp"
#include "icvkeyhd.hpp"
#include "iexcept.hpp"
#include "irecohdr.hpp"
#include "platform/controls/static.h"
#include "require.h"
#include "windowwatch.h"

DEFAULT_STYLE(ICanvas)

ICanvas::ICanvas() : isOrdered(defaultOrdering() == behindSiblings)
{
    ICanvasHandler::instance().handleEventsFor(this);
    ICVKeyboardHandler::instance().handleEventsFor(this);
}

ICanvas::ICanvas(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
                 const Style& style)
    : ICanvas()
{
    initialize(id, parent, owner, initial, style);
    IRecoordHandler::defaultHandler().handleEventsFor(this);
}

ICanvas::~ICanvas()
{
    removeHandler(&IRecoordHandler::defaultHandler());
    ICVKeyboardHandler::instance().stopHandlingEventsFor(this);
    ICanvasHandler::instance().stopHandlingEventsFor(this);
}

void ICanvas::initialize(unsigned long id, IWindow* parent, IWindow* owner,
                         const IRectangle& initial, const IStyleBits& style)
{
    static constexpr auto function =
        "ICanvas::initialize(unsigned long,IWindow*,IWindow*,const IRectangle&,unsigned "
        "long,unsigned long)";
    required(parent, "parent != 0", IExceptionLocation::in("icanvas", function, 196));
    createControl(id, *parent, owner, initial, style, className(CLASS_STATIC));
    // The window class may have added these.
    switchStyle((parentClip | syncPaint).windowBits() & ~style.windowBits(), false);
}

// The extended bits come from IControl unchanged; the canvas adds its own only to the ordinary
// ones.
unsigned long ICanvas::platformStyleBits(const IWindow::Style& style, Boolean extendedOnly) const
{
    const unsigned long bits = IControl::platformStyleBits(style, extendedOnly);
    return extendedOnly ? bits : bits | style.windowBits() | group.windowBits() | SS_BACKGROUND;
}

// The last argument is ignored, and the extended half of the style is zero.
void ICanvas::initialize(unsigned long id, IWindow* parent, IWindow* owner,
                         const IRectangle& initial, unsigned long style, unsigned long)
{
    initialize(id, parent, owner, initial, IStyleBits(static_cast<std::uint32_t>(style), 0));
}

// A child that was deleted or changed its size turns into layoutNeeded for the canvas itself, so
// those two flags never reach IControl. A call that only clears flags stops after IControl has
// been told.
ICanvas& ICanvas::setLayoutChanged(unsigned long flags, unsigned long flagsToClear)
{
    static constexpr unsigned long changesOfChildren = childSizeChanged | childDeleted;
    const bool concernsChildren = flags & changesOfChildren;
    // Fetched early, because the canvas may be gone after the call to IControl. Looking the handle
    // up again then tells whether this object still exists.
    const IWindowHandle window = isValid() ? handle() : IWindowHandle();
    if (flagsToClear & layoutNeeded)
        isLayoutAsked = false;
    if (flags & childDeleted)
        flags |= layoutWhenVisible; // nothing is painted for one that was out of sight
    if (flags & fontChanged && childCount == 0)
        flags |= minimumSizeChanged; // a control of a program's own may measure by letters
    if (concernsChildren || flags & layoutNeeded)
        tellCanvasesAround();
    IControl::setLayoutChanged(
        concernsChildren ? (flags & ~changesOfChildren) | layoutNeeded : flags, flagsToClear);
    // Its parent hears of it, and may lose the canvas over that.
    if (flags == 0 || windowWithHandle(window, true) != this ||
        !isLayoutChanged(layoutWhenVisible) || !isVisible())
        return *this;

    // The request is used up here. While the canvas is invisible the flag stays set, and a later
    // call with flags can still act on it.
    IControl::setLayoutChanged(0, layoutWhenVisible);
    askForLayout();
    return *this;
}

static bool hasRoom(const IWindow& window)
{
    const ISize size = window.size();
    return size.width() > 0 && size.height() > 0;
}

static bool awaitsPainting(const IWindow& window)
{
    PelRect area{};
    WinQueryUpdateRect(window.handle(), &area);
    return area.left < area.right;
}

// Painting begins with the layout. A message comes before that, so that the canvases around learn
// of a new size in time, and nobody sees a window that is laid out in part. What isn't painted, as
// it is out of sight or has no size, leaves that to the canvas around it.
void ICanvas::askForLayout()
{
    if (isLayoutAsked && awaitsPainting(*this))
        return;
    // Stays false when no layout is due, so a mere repaint doesn't hold back a later request.
    isLayoutAsked = isLayoutChanged(layoutNeeded);
    const IWindowWatch self(*this);
    refresh();
    // The refresh may have painted at once, and with that have done the layout or even ended the
    // canvas.
    if (self.isGone() || !isLayoutChanged(layoutNeeded))
        return;
    // A canvas still waiting for its painting gets the message, and so does one without room whose
    // surroundings have none either. Otherwise a canvas around with room takes over: an inner one
    // of size 0 by 0 is never painted, so only the outer one can give it a size.
    auto* around = dynamic_cast<ICanvas*>(parent());
    if (awaitsPainting(*this) || (!hasRoom(*this) && !(around && hasRoom(*around))))
        postEvent(ICanvasHandler::layoutMessage);
    else if (around && hasRoom(*around))
        around->setLayoutChanged(childMinimumSizeChanged);
}

ICanvas& ICanvas::layout()
{
    if (!isLayoutChanged(layoutNeeded))
        return *this;
    const IWindowWatch self(*this);
    // Kept to find out whether the layout changed the needed size, as only then minimumSizeChanged
    // is reported.
    const ISize before = neededSize;
    IWindowPosBuffer places = prepareChildrenForLayout();
    if (!self.isGone())
        places.apply();
    if (self.isGone())
        return *this;
    setLayoutChanged(0, layoutNeeded);
    if (neededSize != before)
        setLayoutChanged(minimumSizeChanged);
    return *this;
}

// For callers that go on to use members after the layout.
bool ICanvas::survivesLayout()
{
    const IWindowWatch self(*this);
    layout();
    return !self.isGone();
}

// No color means that the canvas is gone and nothing may be painted.
std::optional<IColor> ICanvas::readyToPaint()
{
    const IWindowWatch self(*this);
    if (!survivesLayout())
        return {};
    const IColor background = backgroundColor(); // asks the frame
    return self.isGone() ? std::optional<IColor>() : background;
}

// The corner's coordinates serve as a size: corners at (110, 50) and (80, 90) together need 110 by
// 90. A child without an object is asked through the platform and converted where the coordinates
// differ.
static IPoint cornerOf(const IWindowHandle& child, const ISize& parentSize)
{
    if (const IWindow* object = IWindow::windowWithHandle(child))
        return object->rect().topRight();
    WindowPosition position{};
    WinQueryWindowPos(child, &position);
    const IRectangle native(IPoint(position.x, position.y), ISize(position.cx, position.cy));
    return (ICoordinateOrigin::isConversionNeeded()
                ? ICoordinateOrigin::toApplication(native, parentSize)
                : native)
        .topRight();
}

// The button with the focus may only look like one meanwhile.
static bool isDefaultButton(const IWindowHandle& child)
{
    return child.sendEvent(WM_QUERYDLGCODE) & DLGC_DEFAULT &&
           !(child == WinQueryFocus(WINDOW_DESKTOP) && child.sendEvent(BM_QUERYMADEDEFAULT));
}

// To a frame that has none yet.
void ICanvas::proposeDefaultButton()
{
    const IWindowHandle own = handle(), frame = frameOf(own);
    if (!frame || WinQueryWindowULong(frame, QWL_DEFBUTTON))
        return;
    // Each match replaces the one before, so the last default button visited stays.
    forEachChild(own, [=](const IWindowHandle& child) {
        if (isDefaultButton(child))
            WinSetWindowULong(frame, QWL_DEFBUTTON, child);
    });
}

// The first layout brings the first child to the top, so that the tab key follows the order in
// which the children were made.
IWindowPosBuffer ICanvas::prepareChildrenForLayout()
{
    IWindowPosBuffer places(this);
    const IWindowWatch self(*this);
    proposeDefaultButton();
    // Looking for the default button sends messages to the children.
    if (self.isGone())
        return places;
    const ISize ownSize = size();
    const bool measures = layoutDepth == 0; // a layout that runs has done so itself
    IPoint corner;
    IWindowHandle previous;
    childCount = 0;
    forEachChild(*this, [&](const IWindowHandle& child) {
        ++childCount;
        if (measures)
            corner = corner.maximum(cornerOf(child, ownSize));
        // With A, B and C made in this order, C is visited first: it goes behind B, B goes behind
        // A, and A comes to the top at the end. This happens once; later layouts leave the order
        // alone.
        if (!isOrdered && previous)
            places.orderAfter(previous, child);
        previous = child;
    });
    if (!isOrdered && previous) {
        places.orderAsFirst(previous);
        isOrdered = true;
    }
    enableTabStop(isTabStop()); // a class of a program's own may be one itself
    if (measures)
        neededSize = corner;
    return places;
}

unsigned long ICanvas::withLayoutFor(unsigned long flags) const
{
    if (!(flags & childMinimumSizeChanged))
        return flags;
    flags &= ~childMinimumSizeChanged;
    // During a layout the children change because of it, so asking for another would go round in
    // circles.
    return layoutDepth ? flags : flags | layoutNeeded | layoutWhenVisible;
}

unsigned long ICanvas::withLayoutForNewChild(unsigned long flags) const
{
    if (!(flags & childSizeChanged) || layoutDepth != 0 || isLayoutChanged(layoutNeeded) ||
        !isVisible())
        return flags;
    // childCount dates from the last layout: with 3 then and 4 now, a child is new and the canvas
    // asks to be laid out.
    unsigned long count = 0;
    forEachChild(*this, [&](const IWindowHandle&) { ++count; });
    return count > childCount ? flags | layoutWhenVisible : flags;
}

void ICanvas::place(const std::function<void(IWindowPosBuffer& places)>& putChildren)
{
    struct PausedPainting
    {
        explicit PausedPainting(const IWindowHandle& window) : window(window)
        {
            WinEnableWindowUpdate(window, false);
        }
        ~PausedPainting() { WinEnableWindowUpdate(window, true); }
        // The handle rather than the canvas, which may be gone when painting is switched on again.
        const IWindowHandle window;
    } paused(handle());

    const RunningLayout running(*this);
    // Comes first, so that the order of the children and their new places go into the same buffer.
    IWindowPosBuffer places = prepareChildrenForLayout();
    if (running.isOver())
        return;
    putChildren(places);
    places.apply(true);
    if (!running.isOver())
        setLayoutChanged(0, layoutNeeded);
}

// They learn of another size when this one is laid out. Until then they know none themselves.
void ICanvas::tellCanvasesAround()
{
    isSettled = false;
    auto* around = isValid() ? dynamic_cast<ICanvas*>(parent()) : nullptr;
    // Stops at the first canvas that is neither settled nor has a cached size, since it has
    // nothing to forget, or at a parent that isn't a canvas.
    for (; around && (around->isSettled || around->minimumSizeCache() != ISize());
         around = dynamic_cast<ICanvas*>(around->parent())) {
        around->isSettled = false;
        around->setMinimumSizeCache({});
    }
}

// Works from the inside out, as a canvas needs the sizes of its inner ones. False means that
// something is still open or the canvas is gone, and the canvases around then stay unsettled too.
bool ICanvas::settle(ICanvas& canvas)
{
    if (canvas.isSettled)
        return true;
    const IWindowWatch watch(canvas);
    canvas.isSettled = true; // unless something changes meanwhile
    bool areInnerSettled = true;
    forEachChild(canvas, [&](const IWindowHandle& child) {
        // Unlike &&, this calls settle for each inner canvas even after one has failed.
        if (auto* inner = dynamic_cast<ICanvas*>(windowWithHandle(child)))
            areInnerSettled &= settle(*inner);
    });
    if (!watch.isGone() && canvas.isLayoutChanged(layoutNeeded))
        canvas.minimumSize();
    if (watch.isGone())
        return false;
    // Combines with the flag rather than setting it, as tellCanvasesAround may have cleared it
    // meanwhile.
    canvas.isSettled &= areInnerSettled && !canvas.isLayoutChanged(layoutNeeded);
    return canvas.isSettled;
}

void ICanvas::layOutInner() const
{
    // The sizes are dropped here; asking for them makes the inner canvases do their layout.
    forEachChild(*this, [](const IWindowHandle& child) {
        if (const auto* inner = dynamic_cast<ICanvas*>(IWindow::windowWithHandle(child)))
            inner->minimumSize();
    });
}

// Gives an empty size if the canvas doesn't outlive the layouts.
ISize ICanvas::calcMinimumSize() const
{
    const IWindowWatch self(*this);
    layOutInner();
    return !self.isGone() && const_cast<ICanvas*>(this)->survivesLayout() ? neededSize : ISize();
}

// Also writes the answer into the canvas's own style; without children it is false.
IBase::Boolean ICanvas::isTabStop() const
{
    bool hasTabStop = false;
    forEachChild(*this, [&](const IWindowHandle& child) {
        hasTabStop = isTabStopWindow(child) || hasTabStop; // each gets its style
    });
    const_cast<ICanvas*>(this)->enableTabStop(hasTabStop);
    return hasTabStop;
}

IWindowHandle ICanvas::frameDefaultButton() const
{
    return ICVKeyboardHandler::origDefaultButtonHandle(this);
}

IWindowHandle ICanvas::defaultPushButton() const
{
    auto isDefault = [](const IWindowHandle& window) {
        return window && WinQueryWindowULong(window, QWL_STYLE) & WS_VISIBLE &&
               window.sendEvent(WM_QUERYDLGCODE) & DLGC_DEFAULT;
    };
    const IWindowHandle own = handle();
    // The frame's button counts only while it is visible and still calls itself default. After it
    // come the direct children, then whatever these find within themselves.
    if (const IWindowHandle button = frameDefaultButton(); isDefault(button))
        return button;
    if (const IWindowHandle button = findChild(own, isDefault))
        return button;
    return askChildren(own, [](const IWindow& child) { return child.defaultPushButton(); });
}

IWindowHandle ICanvas::matchForMnemonic(unsigned short character) const
{
    const IWindowHandle own = handle();
    const IWindowHandle match = findChild(own, [=](const IWindowHandle& child) {
        return isInUse(child) &&
               child.sendEvent(WM_MATCHMNEMONIC, static_cast<unsigned long>(character)) == 1;
    });
    // Direct children win over those nested deeper.
    if (match)
        return match;
    return askChildren(own,
                       [=](const IWindow& child) { return child.matchForMnemonic(character); });
}

IColor ICanvas::backgroundColor() const
{
    const IWindowWatch self(*this);
    const IColor usual = defaultColorFor(handle()); // asks the frame
    // If the canvas is gone, the usual color is returned without touching any member.
    return self.isGone() ? usual : color(PP_BACKGROUND, usual);
}

IColor ICanvas::color(ColorArea area) const
{
    requireOnlyArea(area, "area == ICanvas::background", "ICanvas::color(ColorArea) const");
    return backgroundColor();
}

ICanvas& ICanvas::setColor(ColorArea area, const IColor& color)
{
    requireOnlyArea(area, "area == ICanvas::background",
                    "ICanvas::setColor(ColorArea,const IColor&)");
    setBackgroundColor(color);
    return *this;
}
