/*
 * Paints the bars between the children of a split canvas, shows a sizing pointer over them and
 * lets the user drag them. Bars are not windows: they are computed from the children's current
 * rectangles whenever an event needs them, so the handler keeps no state and one object serves all
 * canvases. A drag passes from the bar under the pointer through trackLine() to moveTo(), which
 * resizes the two neighbours; the resulting lengths then become the values for the next layout.
 */
#include "isplitch.hpp"
#include "childsearch.h"
#include "handlercalls.h"
#include "iexcept.hpp"
#include "isplitcv.hpp"
#include "platform/graphics/graphics.h"
#include "platform/graphics/pointers.h"
#include "platform/window/window.h"
#include "trackline.h"
#include "windowwatch.h"

ISplitCanvasHandler& ISplitCanvasHandler::instance()
{
    // Never deleted, so it outlasts every canvas that uses it.
    static ISplitCanvasHandler& handler = *new ISplitCanvasHandler;
    return handler;
}

ISplitCanvasHandler::ISplitCanvasHandler()
    : ITypedHandler(
          {HANDLER_CALLS("isplitch", ISplitCanvasHandler, ISplitCanvas, 794, 807, 819, 830)})
{}

// What lies between two neighbours, in native coordinates.
struct ISplitCanvasHandler::Bar
{
    // The bar fills the gap between the facing edges: if the lower child ends at 100 and the upper
    // begins at 106, it reaches from 100 to 106. The rectangles are copies from this moment, and
    // moveTo() counts on them to keep the outer edges.
    Bar(IWindow& lower, IWindow& upper, bool isVertical)
        : lower(lower), upper(upper), isVertical(isVertical), before(lower.nativeRect()),
          after(upper.nativeRect()),
          place(isVertical
                    ? IRectangle(before.right(), before.bottom(), after.left(), before.top())
                    : IRectangle(before.left(), before.top(), before.right(), after.bottom()))
    {}
    static std::vector<Bar> all(const ISplitCanvas& canvas);
    // Also labels and pictures let the mouse through to the canvas.
    static std::optional<Bar> underPointer(const ISplitCanvas& canvas);

    void draw(const ISplitCanvas& canvas, SpaceHandle space) const;
    // Between the outer edges of the neighbours, which share the room anew if they are still there.
    void moveTo(const IRectangle& newPlace) const;

    // References only: a bar does not keep its neighbours alive, and a copied bar refers to the
    // same two windows.
    IWindow &lower, &upper; // left and right, or below and above
    bool isVertical;
    IRectangle before, after, place;
};

std::vector<ISplitCanvasHandler::Bar> ISplitCanvasHandler::Bar::all(const ISplitCanvas& canvas)
{
    const bool isVertical = canvas.orientation() == ISplitCanvas::Orientation::verticalSplit;
    // Lower means the smaller native coordinate, which grows to the right and upwards. The first
    // child is at the left unless the canvas is mirrored; in a horizontal split it is at the top,
    // so there the next child is the lower one.
    const bool isUpwards = isVertical && !isMirrored(canvas);
    const ISplitCanvas::Children children = canvas.children();
    std::vector<Bar> bars;
    // Starts at 1, so no child or a single one gives no bar.
    for (unsigned long index = 1; index < children.size(); ++index) {
        IWindow &previous = *children[index - 1], &next = *children[index];
        bars.emplace_back(isUpwards ? previous : next, isUpwards ? next : previous, isVertical);
    }
    return bars;
}

std::optional<ISplitCanvasHandler::Bar>
ISplitCanvasHandler::Bar::underPointer(const ISplitCanvas& canvas)
{
    const IPoint pointer = pointerIn(canvas);
    for (const Bar& bar : all(canvas))
        if (bar.place.contains(pointer))
            return bar;
    return {};
}

void ISplitCanvasHandler::Bar::draw(const ISplitCanvas& canvas, SpaceHandle space) const
{
    // Drawn from the lower or left side on. With thicknesses of 1, 4 and 1, a bar at 100 has its
    // stripes at 100, 101 and 105.
    const ISplitCanvas::SplitBarArea stripes[] = {ISplitCanvas::edge, ISplitCanvas::middle,
                                                  ISplitCanvas::edge};
    IPoint corner = place.bottomLeft();
    for (const ISplitCanvas::SplitBarArea area : stripes) {
        const long thickness = canvas.splitBarThickness(area);
        const IRectangle stripe(corner, isVertical ? ISize(thickness, place.height())
                                                   : ISize(place.width(), thickness));
        const PelRect filled = stripe.asRECTL();
        WinFillRect(space, &filled, canvas.color(area).asRGBLong());
        corner += isVertical ? IPoint(thickness, 0) : IPoint(0, thickness);
    }
}

void ISplitCanvasHandler::Bar::moveTo(const IRectangle& newPlace) const
{
    auto place = [](IWindow& window, const IRectangle& native) {
        // Moving the first neighbour may end the second, so each is checked by its address before
        // it is used.
        if (!IWindow::isWindowObject(&window))
            return;
        // The rectangles are native, while moveSizeTo() takes the application's coordinates. If
        // the two differ, the conversion needs the height of the parent.
        const ISize parent = window.parentSize();
        window.moveSizeTo(ICoordinateOrigin::isConversionNeeded()
                              ? ICoordinateOrigin::toApplication(native, parent)
                              : native);
    };
    // Only the edges at the bar move. With children from 0 to 100 and 106 to 200, a bar moved to
    // 120 to 126 leaves 0 to 120 and 126 to 200, so the sum of the lengths stays the same.
    if (isVertical) {
        place(lower, {before.left(), before.bottom(), newPlace.left(), before.top()});
        place(upper, {newPlace.right(), after.bottom(), after.right(), after.top()});
    } else {
        place(lower, {before.left(), before.bottom(), before.right(), newPlace.bottom()});
        place(upper, {after.left(), newPlace.top(), after.right(), after.top()});
    }
}

IBase::Boolean ISplitCanvasHandler::dispatchHandlerEvent(IEvent& event)
{
    auto* canvas = static_cast<ISplitCanvas*>(event.dispatchingWindow());
    if (!canvas)
        return false;
    switch (event.eventId()) {
    case WM_SIZE:
        // layout() is called at once, so the children fit the new size before the event goes on to
        // others.
        canvas->setLayoutChanged(IWindow::layoutNeeded);
        canvas->layout();
        return false;
    case WM_PAINT:
        return paint(*canvas);
    case WM_MOUSEMOVE:
        return showPointer(event, *canvas);
    case WM_BUTTON1DOWN:
    case WM_BUTTON2DOWN:
    case WM_BUTTON3DOWN:
        drag(*canvas);
        // The press is not used up, even if a bar was dragged.
        return false;
    default:
        return false;
    }
}

// The background shows in the place of a child that is hidden.
IBase::Boolean ISplitCanvasHandler::paint(ISplitCanvas& canvas)
{
    const std::optional<IColor> background = canvas.readyToPaint();
    // Without a colour there is nothing to draw here, and the event counts as handled.
    if (!background)
        return true;
    // Has to come before WinBeginPaint(): whoever handles the event after this still finds the
    // area to be painted.
    if (canvas.children().empty())
        return false;
    const SpaceHandle space = WinBeginPaint(canvas.handle(), 0, nullptr);
    // Makes the space take colours as RGB values, the form in which they are passed to
    // WinFillRect() here and in Bar::draw(); otherwise they would be taken as indexes.
    GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    const PelRect all = IRectangle(canvas.size()).asRECTL();
    // The bars are drawn over this, so it has to come first.
    WinFillRect(space, &all, background->asRGBLong());
    if (canvas.barThickness() != 0)
        for (const Bar& bar : Bar::all(canvas))
            bar.draw(canvas, space);
    WinEndPaint(space);
    return true;
}

// The owner may choose another pointer.
IBase::Boolean ISplitCanvasHandler::showPointer(IEvent& event, const ISplitCanvas& canvas)
{
    // Returning false leaves the pointer to the usual handling, over a disabled canvas as well as
    // beside the bars.
    if (!canvas.isEnabled() || !Bar::underPointer(canvas))
        return false;
    const bool isVertical = canvas.orientation() == ISplitCanvas::Orientation::verticalSplit;
    const PointerHandle usual =
        WinQuerySysPointer(WINDOW_DESKTOP, isVertical ? POINTER_SIZE_WE : POINTER_SIZE_NS, false);
    const IWindow* owner = canvas.owner();
    // The owner gets the id and the usual pointer and answers with the one to show. A canvas
    // without an owner asks itself.
    const unsigned long chosen =
        (owner ? owner : &canvas)->sendEvent(WM_CONTROLPOINTER, canvas.id(), usual);
    WinSetPointer(WINDOW_DESKTOP, chosen);
    // Together with the return value, this keeps later handling from setting the pointer again.
    event.setResult(true);
    return true;
}

// The new lengths are the children's shares from now on, also when the canvas got another size
// meanwhile.
void ISplitCanvasHandler::drag(ISplitCanvas& canvas)
{
    const std::optional<Bar> bar = Bar::underPointer(canvas);
    if (!bar)
        return;
    // Messages are handled while the user drags and while the children are moved, so the canvas
    // may end before the next lines use it.
    const IWindowWatch watch(canvas);
    // The line may be moved within the rectangle that covers both neighbours, so the other
    // children keep their places.
    bar->moveTo(trackLine(canvas, bar->place, bar->before | bar->after));
    if (watch.isGone())
        return;
    // Every child gets its length, not just the two that changed, because the values only mean
    // something relative to each other. Three children with equal values of 1 and 100 wide may
    // become 120, 80 and 100; if the third kept its 1, it would all but vanish in the next layout.
    for (const IWindow* child : canvas.children())
        canvas.setValue(*child, bar->isVertical ? child->size().width() : child->size().height());
    canvas.setLayoutChanged(IWindow::layoutNeeded | IWindow::layoutWhenVisible);
}
