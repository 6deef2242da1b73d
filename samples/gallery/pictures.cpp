// Pictures that are there already, and a drawing made of graphics.
#include "pages.h"
#include <ibmpctl.hpp>
#include <iglist.hpp>
#include <iglstcv.hpp>
#include <igshapes.hpp>
#include <iiconctl.hpp>
#include <imcelcv.hpp>
#include <ioutlbox.hpp>
#include <isetcv.hpp>

// A graphic of our own: a list of its parts, which can be moved, colored and hit as one.
class House : public IGList
{
public:
    // The parts are drawn in the order in which they are added, so the door has to come after the
    // wall or it would be hidden.
    explicit House(const IColor& color)
    {
        using Look = IGraphicBundle;
        wall.setGraphicBundle(Look().setFillColor(color));
        door.setGraphicBundle(Look().setFillColor(IColor::brown));
        roof.setGraphicBundle(Look().setFillColor(IColor(178, 60, 48)));
        addAsLast(wall).addAsLast(door).addAsLast(roof);
    }

private:
    // Coordinates grow to the right and upward. The wall runs from 20 to 120, so its middle is 70,
    // which is also the middle of the door and the tip of the roof. The roof starts at 90, where
    // the wall ends, and juts out by 10 on either side.
    IGRectangle wall{IRectangle(20, 10, 120, 90)};
    IGRectangle door{IRectangle(58, 10, 82, 55)};
    IGPolygon roof{IPointArray{{10, 90}, {130, 90}, {70, 140}}};
};

class PicturesPage : public IMultiCellCanvas
{
public:
    explicit PicturesPage(IWindow* parent)
        : IMultiCellCanvas(1, parent, parent), pictures(10, this, this),
          bitmapLabel(11, &pictures, &pictures),
          bitmap(12, &pictures, &pictures, ISystemBitmapHandle::folder),
          iconLabel(13, &pictures, &pictures),
          icon(14, &pictures, &pictures, ISystemPointerHandle::information),
          drawingLabel(15, this, this), drawing(16, this, this), box(17, this, this)
    {
        bitmapLabel.setText("IBitmapControl");
        iconLabel.setText("IIconControl");
        pictures.setDeckOrientation(ISetCanvas::vertical).setPad({10, 10});

        drawingLabel.setText("IGraphicListCanvas in an IOutlineBox");
        // One house reaches from 10 to 130, the moved one from 160 to 280, which leaves a gap of
        // 30.
        otherHouse.translateBy({150, 0});
        street.addAsLast(house).addAsLast(otherHouse);
        drawing.setGraphicList(&street);

        addToCell(&pictures, 2, 2, 1, 5).addToCell(&drawingLabel, 4, 2, 3);
        // The box covers columns 4 to 6 and rows 3 to 5. The drawing has only the cell in the
        // middle, so the cells around it keep it off the outline.
        addToCell(&box, 4, 3, 3, 3).addToCell(&drawing, 5, 4);
        setColumnWidth(5, 0, true).setRowHeight(4, 0, true);
        setColumnWidth(7, 20).setRowHeight(7, 20);
    }

private:
    ISetCanvas pictures;
    IStaticText bitmapLabel;
    IBitmapControl bitmap;
    IStaticText iconLabel;
    IIconControl icon;

    // The order matters at the end: drawing goes first, then the list it shows, then the houses in
    // that list.
    House house{IColor(244, 208, 120)}, otherHouse{IColor(150, 190, 220)};
    IGList street;
    IStaticText drawingLabel;
    IGraphicListCanvas drawing;
    IOutlineBox box;
};

Page picturesPage(IWindow* parent) { return std::make_unique<PicturesPage>(parent); }
