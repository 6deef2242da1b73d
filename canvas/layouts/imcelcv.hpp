// Places its children in a grid of columns and rows, counted from 1. A column is as wide as its
// widest child, a row as high as its highest; expandable ones share the room that is left. A hidden
// child keeps its room until removeFromCell().
//
// A row or column that loses its children stays, as large as defaultCell(), until setRowHeight() or
// setColumnWidth() gives it 0. Otherwise a list that gets shorter leaves a gap below.
//
// Where there is less room, as in a part of an ISplitCanvas, the columns on the right and the lower
// rows are cut off. An IViewPort scrolls them, and setMinimumSize() lets a field be smaller than
// its limit asks for.
//
// For a child in several expandable rows, all expandable rows grow by one ratio. Where these have
// neither a height nor another child, that makes the others huge: give them one, or the child a
// single row. Columns do the same.
//
//   #include <ientryfd.hpp>
//   #include <istattxt.hpp>
//   IMultiCellCanvas form(1, &frame, &frame);
//   IStaticText label(2, &form, &form);
//   IEntryField name(3, &form, &form);
//   form.addToCell(&label, 2, 2).addToCell(&name, 4, 2).setColumnWidth(4, 0, true);
#pragma once
#include "icanvas.hpp"
#include <memory>

struct IMultiCellCvCell;

class IMultiCellCanvas : public ICanvas
{
public:
    using Style = IStyleOf<IMultiCellCanvas>;
    static constexpr Style gridLines{0, 0x1}; // show where the children leave room
    static constexpr Style dragLines{0, 0x2}; // the user can move them
    // A child in several columns or rows that needs more room gets it in the last, not the first.
    static constexpr Style spanGrowsLast{0, 0x4};
    static constexpr Style classDefaultStyle{0x80000000, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    // Of columns and rows without children, and good for a margin on the right and below, too.
    static ISize defaultCell();
    static void setDefaultCell(const ISize& size);
    static void setDefaultCellSize(const ISize& size) { setDefaultCell(size); }

    IMultiCellCanvas(unsigned long id, IWindow* parent, IWindow* owner,
                     const IRectangle& initial = {}, const Style& style = defaultStyle());
    ~IMultiCellCanvas() override;

    virtual IMultiCellCanvas& addToCell(IWindow* child, unsigned long startingColumn,
                                        unsigned long startingRow,
                                        unsigned long numberOfColumns = 1,
                                        unsigned long numberOfRows = 1);
    // The child stays alive. Null when it was in no cell.
    virtual IWindow* removeFromCell(IWindow* child);
    virtual IWindow* removeFromCell(unsigned long column, unsigned long row);
    // That starts in the cell.
    virtual IWindow* windowFromCell(unsigned long column, unsigned long row) const;

    virtual IMultiCellCanvas& setColumnWidth(unsigned long column, unsigned long width,
                                             Boolean expandable = false);
    virtual IMultiCellCanvas& setRowHeight(unsigned long row, unsigned long height,
                                           Boolean expandable = false);
    unsigned long columnWidth(unsigned long column) const;
    unsigned long rowHeight(unsigned long row) const;
    Boolean isColumnExpandable(unsigned long column) const;
    Boolean isRowExpandable(unsigned long row) const;

    virtual IMultiCellCanvas& setGridLines(Boolean on = true);
    virtual IMultiCellCanvas& disableGridLines();
    Boolean hasGridLines() const;
    virtual IMultiCellCanvas& setDragLines(Boolean on = true);
    virtual IMultiCellCanvas& disableDragLines();
    Boolean hasDragLines() const;

    IMultiCellCanvas& setLayoutChanged(unsigned long flags,
                                       unsigned long flagsToClear = 0) override;

protected:
    IMultiCellCanvas& layout() override;
    void forgetChild(IWindow& child) override;

private:
    friend class IMultiCellCanvasHandler;
    struct Grid;

    bool takeOut(const IWindowHandle& child);
    std::vector<IMultiCellCvCell> askChildren() const;
    void measure(const std::vector<IMultiCellCvCell>& cells);
    void spread();

    std::unique_ptr<Grid> grid;
};
