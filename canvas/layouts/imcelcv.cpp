/*
 * Keeps children in numbered cells and works out where they go. Changes to cells or sizes only
 * mark the layout as needed; layout() then works in a fixed order: askChildren() copies the cells
 * with their minimum sizes, measure() turns these into column and row lengths, spread() shares out
 * spare room and sets the offsets, and the children are moved last. The grid holds the lengths
 * between these steps, and its columns and rows are never removed, so the numbers in a cell stay
 * valid.
 */
#include "imcelcv.hpp"
#include "childsearch.h"
#include "defaultstyle.h"
#include "icombobs.hpp"
#include "iexcept.hpp"
#include "imcelcv_grid.h"
#include "imcelcvh.hpp"
#include "ispinbas.hpp"
#include "librarymessages.h"
#include "screenscale.h"

DEFAULT_STYLE(IMultiCellCanvas)

static ISize& currentDefaultCell()
{
    // One value for all canvases, scaled at the first use. A new one moves nothing by itself; a
    // canvas picks it up in its next measure().
    static ISize size = scaled(ISize(10, 10));
    return size;
}
ISize IMultiCellCanvas::defaultCell() { return currentDefaultCell(); }
void IMultiCellCanvas::setDefaultCell(const ISize& size) { currentDefaultCell() = size; }

IMultiCellCanvas::IMultiCellCanvas(unsigned long id, IWindow* parent, IWindow* owner,
                                   const IRectangle& initial, const Style& style)
    : grid(std::make_unique<Grid>())
{
    initialize(id, parent, owner, initial, style);
    IMultiCellCanvasHandler::instance().handleEventsFor(this);
}

IMultiCellCanvas::~IMultiCellCanvas()
{
    IMultiCellCanvasHandler::instance().stopHandlingEventsFor(this);
}

IMultiCellCanvas& IMultiCellCanvas::addToCell(IWindow* child, unsigned long startingColumn,
                                              unsigned long startingRow,
                                              unsigned long numberOfColumns,
                                              unsigned long numberOfRows)
{
    static const char function[] = "IMultiCellCanvas::addToCell(IWindow*,unsigned long,unsigned "
                                   "long,unsigned long,unsigned long)";
    if (!child)
        IException::assertParameter("childWindow != 0",
                                    IExceptionLocation::in("imcelcv", function, 391));
    if (startingColumn == 0 || numberOfColumns == 0)
        IException::assertParameter("startingColumn != 0 && numberOfColumns != 0",
                                    IExceptionLocation::in("imcelcv", function, 392));
    if (startingRow == 0 || numberOfRows == 0)
        IException::assertParameter("startingRow != 0 && numberOfRows != 0",
                                    IExceptionLocation::in("imcelcv", function, 393));
    // Only the starting cell is compared, so a child may start inside the span of another. A cell
    // whose window is gone counts as free, and its old entry is replaced below.
    if (windowFromCell(startingColumn, startingRow))
        IException::throwLibraryError(LibraryMessage::cellTaken,
                                      IExceptionLocation::in("imcelcv", function, 407));

    grid->cells.addOrReplaceElementWithKey({child->handle(), numberOfColumns, numberOfRows,
                                            static_cast<std::uint16_t>(startingColumn),
                                            static_cast<std::uint16_t>(startingRow)});
    grid->columns.growTo(startingColumn + numberOfColumns - 1);
    grid->rows.growTo(startingRow + numberOfRows - 1);
    return setLayoutChanged(layoutNeeded | layoutWhenVisible);
}

bool IMultiCellCanvas::takeOut(const IWindowHandle& child)
{
    if (!grid->cells.removeAll([&](const IMultiCellCvCell& cell) { return cell.handle == child; }))
        return false;
    setLayoutChanged(layoutNeeded | layoutWhenVisible);
    return true;
}

// The child may be gone already.
IWindow* IMultiCellCanvas::removeFromCell(IWindow* child)
{
    // The test comes first, so that handle() is not called on an object that is gone.
    return isWindowObject(child) && takeOut(child->handle()) ? child : nullptr;
}

IWindow* IMultiCellCanvas::removeFromCell(unsigned long column, unsigned long row)
{
    return removeFromCell(windowFromCell(column, row));
}

void IMultiCellCanvas::forgetChild(IWindow& child) { takeOut(child.handle()); }

IWindow* IMultiCellCanvas::windowFromCell(unsigned long column, unsigned long row) const
{
    // Row 2, column 3 gives 2 << 16 | 3 = 131075. An entry can outlive its window; the result is
    // then null, as for an empty cell.
    const unsigned long key = IMultiCellCvCell::keyFor(column, row);
    return grid->cells.containsElementWithKey(key) ? grid->cells.elementWithKey(key).window()
                                                   : nullptr;
}

IMultiCellCanvas& IMultiCellCanvas::setColumnWidth(unsigned long column, unsigned long width,
                                                   Boolean expandable)
{
    // The width is a lower limit, since measure() still widens the column for a child that needs
    // more. Leaving out expandable switches it off, and column 0 changes nothing in the grid.
    grid->columns.setSize(column, width, expandable);
    return setLayoutChanged(layoutNeeded | layoutWhenVisible);
}
IMultiCellCanvas& IMultiCellCanvas::setRowHeight(unsigned long row, unsigned long height,
                                                 Boolean expandable)
{
    grid->rows.setSize(row, height, expandable);
    return setLayoutChanged(layoutNeeded | layoutWhenVisible);
}
unsigned long IMultiCellCanvas::columnWidth(unsigned long column) const
{
    return grid->columns[column].size;
}
unsigned long IMultiCellCanvas::rowHeight(unsigned long row) const { return grid->rows[row].size; }
IBase::Boolean IMultiCellCanvas::isColumnExpandable(unsigned long column) const
{
    return grid->columns[column].isExpandable();
}
IBase::Boolean IMultiCellCanvas::isRowExpandable(unsigned long row) const
{
    return grid->rows[row].isExpandable();
}

IMultiCellCanvas& IMultiCellCanvas::setGridLines(Boolean on)
{
    // The lines take no room in measure(), so a repaint is enough.
    if (switchExtendedStyle(gridLines.extendedBits(), on))
        refresh();
    return *this;
}
IMultiCellCanvas& IMultiCellCanvas::disableGridLines() { return setGridLines(false); }
IBase::Boolean IMultiCellCanvas::hasGridLines() const
{
    return extendedStyle() & gridLines.extendedBits();
}

IMultiCellCanvas& IMultiCellCanvas::setDragLines(Boolean on)
{
    if (switchExtendedStyle(dragLines.extendedBits(), on))
        refresh();
    return *this;
}
IMultiCellCanvas& IMultiCellCanvas::disableDragLines() { return setDragLines(false); }
IBase::Boolean IMultiCellCanvas::hasDragLines() const
{
    return extendedStyle() & dragLines.extendedBits();
}

// Which children there are is told by addToCell() and removeFromCell().
IMultiCellCanvas& IMultiCellCanvas::setLayoutChanged(unsigned long flags,
                                                     unsigned long flagsToClear)
{
    // withLayoutFor() sees the flags before the two child bits are taken out, so whatever else it
    // adds for them stays.
    ICanvas::setLayoutChanged(withLayoutFor(flags) & ~(childSizeChanged | childDeleted),
                              flagsToClear);
    return *this;
}

// What every child needs. Any of them may take others out of their cells meanwhile.
std::vector<IMultiCellCvCell> IMultiCellCanvas::askChildren() const
{
    // The first loop calls no child, so the set stays as it is while it is walked. minimumSize()
    // may run other code, so it is called on the copy, and windows that went meanwhile are dropped
    // at the end.
    std::vector<IMultiCellCvCell> cells;
    cells.reserve(grid->cells.numberOfElements());
    for (const IMultiCellCvCell& cell : grid->cells)
        cells.push_back(cell);
    for (IMultiCellCvCell& cell : cells)
        if (const IWindow* child = cell.window())
            cell.minimumSize = child->minimumSize();
    std::erase_if(cells, [](const IMultiCellCvCell& cell) { return !cell.window(); });
    return cells;
}

void IMultiCellCanvas::measure(const std::vector<IMultiCellCvCell>& cells)
{
    std::vector<IRCHeaders::Need> widths, heights;
    widths.reserve(cells.size());
    heights.reserve(cells.size());
    for (const IMultiCellCvCell& cell : cells) {
        widths.push_back({cell.column, cell.columnSpan, cell.minimumSize.width()});
        heights.push_back({cell.row, cell.rowSpan, cell.minimumSize.height()});
    }
    const bool growsLast = extendedStyle() & spanGrowsLast.extendedBits();
    grid->columns.measure(widths, defaultCell().width(), growsLast);
    grid->rows.measure(heights, defaultCell().height(), growsLast);
}

// Over the room that the canvas has. Row 1 is at its top.
void IMultiCellCanvas::spread()
{
    // Relies on measure() having just reset the lengths, since expand() adds to them. With 200 by
    // 100 needed and 260 by 80 there, the columns share 60, the rows get nothing because expand()
    // ignores -20, and they hang from 80, so the lowest 20 fall below the canvas. At a height of 0
    // the needed height is used.
    const ISize needed = layoutSize(), now = size();
    grid->columns.expand(now.width() - needed.width());
    grid->rows.expand(now.height() - needed.height());
    grid->layoutSize =
        ISize(std::max(needed.width(), now.width()), now.height() ? now.height() : needed.height());
    grid->columns.placeFromStart();
    grid->rows.placeFromEnd(grid->layoutSize.height());
}

// A window that needs more than its cells give reaches beyond them, on the side that it names.
static IRectangle withRoomFor(const IWindow& child, const ISize& minimumSize,
                              const IRectangle& place)
{
    const IRectangle extra = adjustmentOf(child);
    // With a minimum height of 20, an extra of 4 and a place of 20, 4 are missing: the lower edge
    // goes down by 4 if extra.bottom() is not 0, otherwise the upper edge goes up. A place that is
    // large enough keeps its size.
    const ISize missing = (minimumSize + extra.size() - place.size()).maximum(ISize());
    const IPoint lowerLeft(extra.left() ? missing.width() : 0,
                           extra.bottom() ? missing.height() : 0);
    return {place.bottomLeft() - lowerLeft, place.size() + missing};
}

static bool isOneLine(const IWindow& control)
{
    // A simple combo box shows its list all the time, so it gets the whole area.
    if (const auto* box = dynamic_cast<const IBaseComboBox*>(&control))
        return box->comboType() != IBaseComboBox::simple;
    return dynamic_cast<const IEntryField*>(&control) ||
           dynamic_cast<const IBaseSpinButton*>(&control);
}

// Fields stand where the texts beside them do: in the middle of the row, or at the top when it has
// room for several lines.
static IRectangle lineIn(const IRectangle& area, const IWindow& control, long height)
{
    const long free = area.height() - height;
    if (free <= 0 || !isOneLine(control))
        return area;
    // With an area of 30, a control of 21 and characters of 16, 30 < 32 is low and free is 9, so 5
    // stay above and 4 below. In an area of 60 the field goes to the very top.
    const bool isLow = area.height() < 2 * control.characterSize().height();
    const long above = isLow ? (free + 1) / 2 : 0;
    return {area.left(), area.top() - above - height, area.right(), area.top() - above};
}

IMultiCellCanvas& IMultiCellCanvas::layout()
{
    if (!isLayoutChanged(layoutNeeded))
        return *this;
    const RunningLayout running(*this);
    const std::vector<IMultiCellCvCell> cells = askChildren();
    // Asking the children runs their code, which may end this pass; the grid is then left alone.
    if (running.isOver())
        return *this;
    measure(cells);
    const ISize needed(grid->columns.total(), grid->rows.total());
    // spread() reads layoutSize(), so the new size has to be stored first. An unchanged one is not
    // announced again.
    if (needed != layoutSize()) {
        setLayoutSize(needed);
        setLayoutChanged(minimumSizeChanged);
        // A frame asks at once, which lays the canvas out.
        if (running.isOver() || !isLayoutChanged(layoutNeeded))
            return *this;
    }
    spread();
    place([&](IWindowPosBuffer& places) {
        for (const IMultiCellCvCell& cell : cells) {
            // Looked up again, since a child may have gone after it was measured.
            IWindow* child = cell.window();
            if (!child)
                continue;
            const IRCHeader& firstColumn = grid->columns[cell.column];
            // From column 2 over 3 columns, the last is 2 + 3 - 1 = 4. Rows run downwards, so the
            // last row gives the lower edge of the area and the first row the upper.
            const IRCHeader& lastColumn = grid->columns[cell.column + cell.columnSpan - 1];
            const IRCHeader& firstRow = grid->rows[cell.row];
            const IRCHeader& lastRow = grid->rows[cell.row + cell.rowSpan - 1];
            const IRectangle area(firstColumn.offset, lastRow.offset,
                                  lastColumn.offset + lastColumn.size,
                                  firstRow.offset + firstRow.size);
            const IRectangle line = lineIn(area, *child, cell.minimumSize.height());
            places.moveSizeTo(child, withRoomFor(*child, cell.minimumSize, line));
        }
    });
    return *this;
}
