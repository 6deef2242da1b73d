// Canvases place what lies in them, here four kinds one inside the other.
#include "pages.h"
#include <ientryfd.hpp>
#include <imcelcv.hpp>
#include <ipushbut.hpp>
#include <isetcv.hpp>
#include <isplitcv.hpp>
#include <istattxt.hpp>
#include <ivport.hpp>

class CanvasesPage : public ISplitCanvas
{
public:
    explicit CanvasesPage(IWindow* parent)
        : ISplitCanvas(1, parent, parent), port(10, this, this), column(11, &port, &port),
          grid(20, this, this), toLabel(21, &grid, &grid), to(22, &grid, &grid),
          aboutLabel(23, &grid, &grid), about(24, &grid, &grid), buttons(25, &grid, &grid),
          send(26, &buttons, &buttons), keep(27, &buttons, &buttons)
    {
        // On the left, a column that is too long and so lies in a view port.
        column.setText("ISetCanvas in an IViewPort");
        column.setDeckOrientation(ISetCanvas::vertical).setMargin({12, 12}).setPad({12, 12});
        for (int number = 1; number <= 20; ++number) {
            auto* line = new IStaticText(100 + number, &column, &column);
            line->setText("Line " + IString(number)).setAutoDeleteObject();
        }

        // On the right, a form whose second column grows with the page.
        grid.addToCell(&toLabel, 2, 2).addToCell(&to, 4, 2);
        grid.addToCell(&aboutLabel, 2, 4).addToCell(&about, 4, 4);
        grid.addToCell(&buttons, 4, 6);
        grid.setColumnWidth(4, 0, true).setColumnWidth(5, 20);
        toLabel.setText("To:");
        to.setText("IMultiCellCanvas").enableTabStop();
        aboutLabel.setText("About:");
        about.setText("Columns and rows").enableTabStop();
        send.setText("~Send").enableTabStop();
        keep.setText("~Keep").enableTabStop();
        buttons.setPad({8, 8});

        setSplitWindowPercentage(&port, 40).setSplitWindowPercentage(&grid, 60);
        // One thin line between them, with room at its sides to grab it.
        setSplitBarEdgeColor(backgroundColor());
        setSplitBarThickness(edge, 2).setSplitBarThickness(middle, 1);
    }

private:
    IViewPort port;
    ISetCanvas column;

    IMultiCellCanvas grid;
    IStaticText toLabel;
    IEntryField to;
    IStaticText aboutLabel;
    IEntryField about;
    ISetCanvas buttons;
    IPushButton send, keep;
};

Page canvasesPage(IWindow* parent) { return std::make_unique<CanvasesPage>(parent); }
