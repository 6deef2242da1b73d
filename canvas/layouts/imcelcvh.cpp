/*
 * Draws the lines of the grid, lets the user move them, and lays a canvas out again when its size
 * changes. Painting, the pointer's shape and dragging all take a line's position from one small
 * class, so what is drawn is also what can be seized. It reads the offsets and sizes that the last
 * layout left in the grid, and a drag ends in setColumnWidth() or setRowHeight(), which ask for
 * the next one.
 */
#include "imcelcvh.hpp"
#include "handlercalls.h"
#include "icolor.hpp"
#include "iexcept.hpp"
#include "imcelcv_grid.h"
#include "mirroring.h"
#include "platform/graphics/graphics.h"
#include "platform/graphics/pointers.h"
#include "platform/window/window.h"
#include "trackline.h"
#include "windowwatch.h"
#include <cstdlib>
#include <optional>

IMultiCellCanvasHandler& IMultiCellCanvasHandler::instance()
{
    static IMultiCellCanvasHandler& handler = *new IMultiCellCanvasHandler;
    return handler;
}

IMultiCellCanvasHandler::IMultiCellCanvasHandler()
    : ITypedHandler({HANDLER_CALLS("imcelcvh", IMultiCellCanvasHandler, IMultiCellCanvas, 537, 549,
                                   __LINE__, __LINE__)})
{}

// The line behind a column, which may be on its left, or below a row.
class IMultiCellCanvasHandler::Line
{
public:
    // In a canvas 200 wide, a column at offset 30 with size 50 has its line at 80, just right of
    // it. Mirrored, the column covers 120 to 169 and the line is at 200 - 30 - 50 - 1 = 119.
    Line(const IMultiCellCanvas& canvas, const IRCHeader& header)
        : header(header), isVertical(header.column != 0), isLeft(isVertical && isMirrored(canvas)),
          place(isLeft       ? canvas.size().width() - header.offset - header.size - 1
                : isVertical ? header.offset + header.size
                             : header.offset - 1)
    {}
    // The one that can be seized at the point.
    static std::optional<Line> at(const IMultiCellCanvas& canvas, const IPoint& point);

    IRectangle areaIn(const ISize& canvas) const;
    PointerHandle pointer() const;
    // How much longer the user makes the column or row.
    long dragged(IMultiCellCanvas& canvas) const;

    // A copy, which stays valid if the grid changes while the user drags.
    const IRCHeader header;
    const bool isVertical;

private:
    // Members are initialized in the order of declaration: this one needs isVertical, and place
    // needs both.
    bool isLeft;
    long place;
};

std::optional<IMultiCellCanvasHandler::Line>
IMultiCellCanvasHandler::Line::at(const IMultiCellCanvas& canvas, const IPoint& point)
{
    std::optional<Line> nearest;
    long reach = WinQuerySysValue(WINDOW_DESKTOP, SV_CXSIZEBORDER);
    for (const IRCHeaders* headers : {&canvas.grid->columns, &canvas.grid->rows})
        for (unsigned long number = 1; number <= headers->count(); ++number) {
            const Line line(canvas, (*headers)[number]);
            const long distance = std::abs((line.isVertical ? point.x() : point.y()) - line.place);
            // Each hit narrows the reach, so the nearest line wins. At equal distance the earlier
            // one stays: columns before rows, lower numbers before higher.
            if (distance >= reach)
                continue;
            reach = distance;
            nearest.emplace(line);
        }
    return nearest;
}

IRectangle IMultiCellCanvasHandler::Line::areaIn(const ISize& canvas) const
{
    return isVertical ? IRectangle(place, 0, place + 1, canvas.height())
                      : IRectangle(0, place, canvas.width(), place + 1);
}

PointerHandle IMultiCellCanvasHandler::Line::pointer() const
{
    return WinQuerySysPointer(WINDOW_DESKTOP, isVertical ? POINTER_SIZE_WE : POINTER_SIZE_NS,
                              false);
}

long IMultiCellCanvasHandler::Line::dragged(IMultiCellCanvas& canvas) const
{
    const ISize all = canvas.size();
    const IRectangle line = areaIn(all);
    // The reach begins at the edge of the column or row that stays put, so within it the new size
    // is 0 or more.
    const IRectangle reach = isLeft ? IRectangle(0, 0, all.width() - header.offset, all.height())
                             : isVertical ? IRectangle(header.offset, 0, all.width(), all.height())
                                          : IRectangle(0, 0, all.width(), place + 1 + header.size);
    const IRectangle moved = trackLine(canvas, line, reach);
    // Positive when it gets longer: a column's line moved from 80 to 95 gives 15, while a row's
    // line counts downwards.
    return isLeft       ? line.left() - moved.left()
           : isVertical ? moved.left() - line.left()
                        : line.top() - moved.top();
}

IBase::Boolean IMultiCellCanvasHandler::dispatchHandlerEvent(IEvent& event)
{
    auto* canvas = static_cast<IMultiCellCanvas*>(event.dispatchingWindow());
    if (!canvas)
        return false;
    switch (event.eventId()) {
    case WM_SIZE:
        resize(*canvas, ISize(event.parameter2().lowHalf(), event.parameter2().highHalf()));
        return false;
    case WM_PAINT:
        return (canvas->hasGridLines() || canvas->hasDragLines()) && paint(*canvas);
    case WM_MOUSEMOVE:
        return canvas->hasDragLines() && showPointer(event, *canvas);
    case WM_BUTTON1DOWN:
    case WM_BUTTON2DOWN:
    case WM_BUTTON3DOWN:
        if (canvas->hasDragLines())
            drag(*canvas);
        // False even after a drag, so the click goes on to the other handlers.
        return false;
    default:
        return false;
    }
}

// Rows hang from the top of the canvas; columns follow its width only when one can, or when they
// hang from the right.
void IMultiCellCanvasHandler::resize(IMultiCellCanvas& canvas, const ISize& size)
{
    const ISize& before = canvas.grid->layoutSize;
    const bool isOther = size.height() != before.height() || isMirrored(canvas) ||
                         (size.width() != before.width() && canvas.grid->columns.hasExpandable());
    // A canvas without width or height is not laid out. layoutSize stays as it was, so the next
    // size is compared with the last one that was laid out.
    if (size.width() == 0 || size.height() == 0 || !isOther)
        return;
    canvas.setLayoutChanged(IWindow::layoutNeeded);
    canvas.layout();
}

IBase::Boolean IMultiCellCanvasHandler::paint(IMultiCellCanvas& canvas)
{
    const std::optional<IColor> background = canvas.readyToPaint();
    if (!background)
        return true;
    const ISize size = canvas.size();
    const PelRect all = IRectangle(size).asRECTL();
    const SpaceHandle space = WinBeginPaint(canvas.handle(), 0, nullptr);
    GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    WinFillRect(space, &all, background->asRGBLong());

    std::vector<PelRect> lines;
    for (const IRCHeaders* headers : {&canvas.grid->columns, &canvas.grid->rows})
        for (unsigned long number = 1; number <= headers->count(); ++number)
            lines.push_back(Line(canvas, (*headers)[number]).areaIn(size).asRECTL());
    // All in one, so that no pel is inverted twice where they cross.
    const RegionHandle region = GpiCreateRegion(space, lines.size(), lines.data());
    GpiSetMix(space, MIX_INVERT);
    GpiPaintRegion(space, region);
    // Has to go before WinEndPaint() gives up the space that it was made for.
    GpiDestroyRegion(space, region);
    WinEndPaint(space);
    return true;
}

IBase::Boolean IMultiCellCanvasHandler::showPointer(IEvent& event, const IMultiCellCanvas& canvas)
{
    const std::optional<Line> line = Line::at(canvas, pointOf(event.parameter1()));
    if (!line)
        return false;
    WinSetPointer(WINDOW_DESKTOP, line->pointer());
    // True ends the event here, so that no later handler sets another pointer.
    event.setResult(true);
    return true;
}

void IMultiCellCanvasHandler::drag(IMultiCellCanvas& canvas)
{
    const std::optional<Line> line = Line::at(canvas, pointerIn(canvas));
    if (!line)
        return;
    // The canvas may be destroyed while the user drags, and must not be touched then.
    const IWindowWatch watch(canvas);
    const long newSize = line->header.size + line->dragged(canvas);
    if (watch.isGone())
        return;
    // With expandable left out, the column or row stops sharing spare room and keeps the user's
    // size, unless a child needs more: dragged to 50 around a child of 80, it gets 80.
    if (line->isVertical)
        canvas.setColumnWidth(line->header.column, newSize);
    else
        canvas.setRowHeight(line->header.row, newSize);
}
