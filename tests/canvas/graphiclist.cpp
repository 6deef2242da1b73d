/*
 * Checks by the colour of single pixels that a canvas draws a list of graphics behind its child
 * windows, and that its minimum size covers both. TestCanvas shows a white canvas in a frame; its
 * shows method first lets messages run, so that painting is done, and then compares the pixel on
 * the screen.
 */
#include "check.h"
#include "icolor.hpp"
#include "icoordsy.hpp"
#include "iglist.hpp"
#include "iglstcv.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "istattxt.hpp"
#include "tests/frame/testframe.h"

namespace {
IGRectangle box(const IRectangle& place, const IColor& color)
{
    IGRectangle box(place);
    box.setGraphicBundle(
        IGraphicBundle().setFillColor(color).setDrawOperation(IGraphicBundle::fill));
    return box;
}

struct TestCanvas
{
    explicit TestCanvas(const IGraphicListCanvas::Style& style = IGraphicListCanvas::defaultStyle())
        : canvas(1, &frame, &frame, {0, 0, 100, 80}, style)
    {
        canvas.setBackgroundColor(IColor::white);
        frame.show();
        CHECK(testRun());
    }
    bool shows(const IPoint& point, const IColor& color)
    {
        CHECK(testRun());
        const IPoint onScreen = IWindow::mapPoint(point, canvas.handle(), WINDOW_DESKTOP);
        return testPixel(onScreen.x(), onScreen.y()) == color.asRGBLong();
    }

    TestFrame frame;
    IGraphicListCanvas canvas;
};
}

TEST("a canvas shows its graphics, behind its children, and has room for both")
{
    TestCanvas f;
    IStaticText child(2, &f.canvas, &f.canvas, {0, 0, 30, 30});
    child.setBackgroundColor(IColor::yellow);
    // Both ends of a rectangle are drawn, so cyan up to 69 needs a size of 70. At (45, 45) the two
    // overlap and the one added later is on top; (20, 20) is pink too, but the child covers it.
    IGRectangle below = box({10, 10, 59, 49}, IColor::pink),
                above = box({40, 40, 69, 69}, IColor::cyan);
    IGList picture(below);
    picture.addAsLast(above);
    CHECK(f.canvas.setGraphicList(&picture).graphicList() == &picture);
    CHECK(f.shows({45, 45}, IColor::cyan) && f.shows({35, 35}, IColor::pink));
    CHECK(f.shows({75, 5}, IColor::white) && f.shows({20, 20}, IColor::yellow));
    CHECK(f.canvas.minimumSize() == ISize(70, 70));

    f.canvas.refresh(IRectangle(5, 5, 50, 50));
    CHECK(f.shows({20, 20}, IColor::yellow) && f.shows({35, 35}, IColor::pink));

    child.moveSizeTo({0, 0, 90, 30});
    f.canvas.setLayoutChanged(IWindow::layoutNeeded);
    CHECK(f.canvas.minimumSize() == ISize(90, 70));
    f.canvas.setGraphicList(nullptr);
    CHECK(f.shows({45, 45}, IColor::white) && f.canvas.minimumSize() == ISize(90, 30));
}

TEST("the program may lend its own graphic context, or draw itself")
{
    IGRectangle plain({10, 10, 59, 49});
    IGList picture(plain);
    {
        TestCanvas f;
        IGraphicContext context(f.canvas.handle());
        context.setFillColor(IColor::cyan).setDrawOperation(IGraphicBundle::fill);
        f.canvas.setGraphicContext(&context).setGraphicList(&picture);
        CHECK(f.canvas.graphicContext() == &context && f.shows({30, 30}, IColor::cyan));
        CHECK(f.canvas.minimumSize() == ISize(60, 50));
        // A page of 100 by 80 on a viewport of 200 by 160 doubles lengths: 59 becomes 118 and 49
        // becomes 98, so the size is 119 by 99. The list is set again after the mapping has
        // changed.
        context.setMappingMode(IGraphicContext::arbitrary).setPageSize({100, 80});
        context.setPageViewport({0, 0, 200, 160});
        f.canvas.setGraphicList(&picture);
        CHECK(f.canvas.minimumSize() == ISize(119, 99));
    }
    // This style lacks the default one's drawing, so even the rectangle's corner at (10, 10) stays
    // white.
    TestCanvas bare(IWindow::visible);
    bare.canvas.setGraphicList(&picture);
    CHECK(bare.shows({10, 10}, IColor::white));
}

TEST("children keep their place below the upper left corner where a program counts from there")
{
    ICoordinateOrigin::setApplicationOrigin(0);
    {
        TestCanvas f;
        IStaticText child(2, &f.canvas, &f.canvas, {5, 10, 35, 30});
        for (const long height : {300, 50, 80}) {
            // Counted from below, the child's lower edge has to move with each height, to 270, 20
            // and 50, for its distance of 10 from the top to stay.
            f.canvas.sizeTo({100, height});
            CHECK(testRun() && child.position() == IPoint(5, 10));
        }
    }
    ICoordinateOrigin::setApplicationOrigin(ICoordinateOrigin::nativeOrigin());
}
