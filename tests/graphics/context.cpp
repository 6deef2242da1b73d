/*
 * Checks graphic contexts by drawing on small sheets and comparing the letters that picture()
 * gives, top row first. The tests go from shapes and their bounds to attributes and transforms,
 * which a graphic may bring along for its own drawing, and on to pages, defaults and hit testing.
 * The last ones deal with bitmaps as patterns, with fonts and with contexts on a borrowed space.
 * Attributes stay in a context from one draw to the next, so within a test the order of the calls
 * matters.
 */
#include "iexcept.hpp"
#include "ifont.hpp"
#include "igbitmap.hpp"
#include "sheet.h"

TEST("shapes are filled, framed, or both")
{
    Sheet sheet;
    sheet.setFillColor(red).setPenColor(blue);
    // Both corners belong to the box: 1 to 5 are five columns, with the frame on the outermost
    // ones and the filling in the three between.
    const IGRectangle box(IRectangle(1, 1, 5, 4));
    sheet.draw(box);
    sheet.setDrawOperation(Bundle::frame).draw(IGRectangle(IRectangle(7, 1, 10, 4)));
    sheet.draw(IGLine({0, 6}, {11, 6}));
    CHECK_EQUAL(sheet.picture(), "\nbbbbbbbbbbbb"
                                 "\n............"
                                 "\n.bbbbb.bbbb."
                                 "\n.brrrb.b..b."
                                 "\n.brrrb.b..b."
                                 "\n.bbbbb.bbbb."
                                 "\n............");

    sheet.wipe();
    IPointArray corners;
    corners.add({1, 1}).add({9, 1}).add({5, 5});
    IGPolygon triangle(corners);
    sheet.setDrawOperation(Bundle::fill).draw(triangle);
    CHECK_EQUAL(sheet.penColor() == blue, true);
    // The pen is still blue, but filling alone must not draw the outline with it.
    CHECK(sheet.picture().find('b') == std::string::npos);
    CHECK(sheet.picture().find("rrr") != std::string::npos);
    sheet.wipe();
    sheet.setDrawOperation(Bundle::frame).draw(triangle);
    CHECK(sheet.picture().find('r') == std::string::npos);

    // A line is no area: it shows whatever the operation; a single point is no line.
    sheet.wipe();
    sheet.setDrawOperation(Bundle::fill).draw(IGLine({0, 0}, {3, 0}));
    // Must leave the row as the line before has drawn it, so its first pel may not be followed by
    // anything else.
    sheet.draw(IGPolyline(IPointArray(1)));
    CHECK(sheet.picture().ends_with("\nbbbb........"));
}

TEST("every shape covers what it should")
{
    Sheet sheet(60, 60);
    sheet.setDrawOperation(Bundle::fillAndFrame);
    const IRectangle around(10, 10, 50, 40);
    const IGEllipse ellipse(around);
    const IGArc quarter(around, 0, 90);
    const IGPie half(around, 0, 180);
    const IGChord lowerHalf(around, 180, 180);
    const IG3PointArc bow({10, 10}, {30, 20}, {50, 10});
    const struct
    {
        const char* name;
        const IGraphic& graphic;
        IRectangle bounds;
    } cases[] = {
        {"ellipse", ellipse, around},
        {"arc", quarter, {30, 25, 50, 40}},
        {"pie", half, {10, 25, 50, 40}},
        {"chord", lowerHalf, {10, 10, 50, 25}},
        {"arc through points", bow, {10, 10, 50, 20}},
    };
    for (const auto& [name, graphic, bounds] : cases)
        for (unsigned long width : {1, 4}) {
            sheet.setPenWidth(width);
            const IRectangle covered = graphic.boundingRect(sheet);
            // Allows for the pen's width and one pel of rounding: 2 for a thin pen, 5 for one of
            // 4. The rectangles must contain each other when widened by this, so bounds that are
            // too large fail as well as those too small.
            const long slack = static_cast<long>(width) + 1;
            const bool fits = covered.expandedBy(slack).contains(bounds) &&
                              bounds.expandedBy(slack).contains(covered);
            // On failure the message shows the name of the shape instead of a mere false.
            CHECK_EQUAL(fits ? "" : name, "");
            // Also at the far end of a long drawing.
            const IPoint away(200000, 100000);
            sheet.setWorldTransformMatrix(ITransformMatrix().translateBy(away));
            const IRectangle far = graphic.boundingRect(sheet).movedBy(-away);
            const bool isSame =
                far.expandedBy(slack).contains(covered) && covered.expandedBy(slack).contains(far);
            CHECK_EQUAL(isSame ? "" : name, "");
            // The next bounds are measured near the origin again and would be off by the whole
            // distance otherwise.
            sheet.setWorldTransformMatrix(ITransformMatrix());
        }
    // Asking for the bounds has left nothing on the sheet.
    CHECK(sheet.picture().find('#') == std::string::npos);
}

TEST("a graphic's own attributes and transform hold while it is drawn")
{
    Sheet sheet;
    IGLine line({0, 0}, {2, 0});
    line.setGraphicBundle(Bundle().setPenColor(red)).translateBy({4, 2});
    // The second line is plain: it comes out black and at the origin if the first has left neither
    // its colour nor its transform behind.
    sheet.draw(line).draw(IGLine({0, 0}, {2, 0}));
    CHECK_EQUAL(sheet.picture(), "\n............"
                                 "\n............"
                                 "\n............"
                                 "\n............"
                                 "\n....rrr....."
                                 "\n............"
                                 "\n###.........");

    // Also when its drawing fails.
    line.setGraphicBundle(Bundle().setPenColor(red).setMixMode(static_cast<Bundle::MixMode>(99)));
    CHECK_THROWS(IException, sheet.draw(line));
    CHECK(sheet.penColor() == IColor(IColor::black));
    CHECK(sheet.worldTransformMatrix() == ITransformMatrix());
}

// A graphic as programs write them: two lines that cross.
struct Cross : IGraphic
{
    IGraphicContext& drawOn(IGraphicContext& context) const override
    {
        ITransformMatrix* transform;
        IGraphicBundle* attributes;
        // Fills in the two pointers with what has to be put back, so restoreAfterDraw() must
        // follow with the same two. Between them the lines are drawn under the attributes and the
        // transform of this graphic, though they have none of their own.
        context.prepareToDraw(*this, transform, attributes);
        context.draw(IGLine({0, 1}, {2, 1})).draw(IGLine({1, 0}, {1, 2}));
        return context.restoreAfterDraw(*this, transform, attributes);
    }
};

TEST("a program's own graphics have attributes and a transform, too")
{
    Sheet sheet(7, 3);
    Cross cross;
    cross.setGraphicBundle(Bundle().setPenColor(red)).translateBy({4, 0});
    cross.drawOn(sheet);
    sheet.draw(IGLine({0, 0}, {1, 0}));
    CHECK_EQUAL(sheet.picture(), "\n.....r."
                                 "\n....rrr"
                                 "\n##...r.");
}

TEST("a new page keeps the attributes")
{
    const Bundle attributes = Bundle()
                                  .setPenColor(red)
                                  .setFillColor(blue)
                                  .setBackgroundColor(red)
                                  .setDrawOperation(Bundle::frame)
                                  .setMixMode(Bundle::xorMix)
                                  .setBackgroundMixMode(Bundle::backgroundOr)
                                  .setPenType(Bundle::dashDot)
                                  .setPenEndingStyle(Bundle::rounded)
                                  .setPenJoiningStyle(Bundle::miter)
                                  .setPenWidth(3)
                                  .setPenPattern(Bundle::vertical)
                                  .setFillPattern(Bundle::hatched)
                                  .setPatternOrigin({2, 3});
    Sheet sheet;
    sheet.setGraphicBundle(attributes);
    CHECK(sheet.graphicBundle() == attributes);
    // Changing the mapping mode or the page size must not reset the attributes. The mode has to
    // survive the new page size as well.
    sheet.setMappingMode(IGraphicContext::lowEnglish);
    CHECK(sheet.graphicBundle() == attributes);
    sheet.setPageSize({300, 200});
    CHECK(sheet.graphicBundle() == attributes);
    CHECK_EQUAL(sheet.mappingMode(), IGraphicContext::lowEnglish);
    CHECK(sheet.pageSize() == ISize(300, 200));
}

TEST("defaults reach the contexts made after them")
{
    Sheet earlier;
    // The default is taken over when a context or a bundle is made, so the sheet from before keeps
    // its black.
    IGraphicContext::setDefaultPenColor(red);
    CHECK(earlier.penColor() == IColor(IColor::black));
    CHECK(IGraphicContext().penColor() == red);
    CHECK(Bundle().penColor() == red);
    // The default is shared by the whole program; left red, it would colour the tests that come
    // later.
    IGraphicContext::setDefaultPenColor(IColor::black);
}

TEST("a point hits what it touches")
{
    Sheet sheet;
    IGRectangle box(IRectangle(2, 2, 8, 5));
    CHECK(box.containsPoint(sheet, {4, 3}));
    CHECK(!box.containsPoint(sheet, {11, 0}));
    CHECK(!box.enableHitTesting(false).containsPoint(sheet, {4, 3}));
    // Testing for a hit must neither draw anything nor count as a drawing when bounds are
    // collected.
    CHECK(sheet.picture().find('#') == std::string::npos);
    CHECK(sheet.startBoundaryAccumulation().endBoundaryAccumulation() == IRectangle());
}

TEST("shapes are mirrored for programs that count downwards")
{
    const CountingDownwards downwards;
    Sheet sheet(5, 5);
    // y becomes 4 - y: the line from (0, 0) to (3, 1) runs from (0, 4), the top row of five, to
    // (3, 3).
    sheet.setRecoordHeight(4).draw(IGLine({0, 0}, {3, 1}));
    CHECK_EQUAL(sheet.picture(), "\n##..."
                                 "\n..##."
                                 "\n....."
                                 "\n....."
                                 "\n.....");
}

TEST("a drawing has the same pattern in each of its parts")
{
    Sheet stripes(3, 2);
    stripes.draw(IGLine({0, 0}, {0, 1}));
    const IGBitmap bitmap(stripes, IRectangle(0, 0, 3, 2));
    // The rectangle is large enough to cover the part under each of the transforms. The pattern
    // starts at the transformed origin: moved by -2, the stripes at 0, 3 and 6 come to 1 and 4.
    // Scaling leaves them 3 apart, and just the move by 2 shows.
    const auto draw = [&](const ITransformMatrix& matrix) {
        Sheet part(7, 1);
        part.setWorldTransformMatrix(matrix)
            .setFillPattern(bitmap.handle())
            .setDrawOperation(Bundle::fill);
        return part.draw(IGRectangle({-20, -20, 20, 20})), part.picture();
    };
    CHECK_EQUAL(draw({}), "\n#..#..#");
    CHECK_EQUAL(draw(ITransformMatrix().translateBy({-2, 0})), "\n.#..#..");
    CHECK_EQUAL(draw(ITransformMatrix().scaleBy(2, 2).translateBy({2, 0})), "\n..#..#.");
}

TEST("a bitmap as pattern takes the lowest free id of the space")
{
    Sheet sheet;
    const BitmapHeader header = {.length = 16, .width = 8, .height = 8, .planes = 1, .bits = 1};
    const BitmapHandle bitmap = GpiCreateBitmap(sheet.handle(), &header, 0, nullptr, nullptr);
    // Set twice, the same bitmap must keep its id and not take a second one.
    sheet.setPenPattern(bitmap).setPenPattern(bitmap);
    CHECK_EQUAL(GpiQueryPatternSet(sheet.handle()), 1);
    CHECK_EQUAL(GpiQueryNumberSetIds(sheet.handle()), 1);
    sheet.setPenPattern(Bundle::filled);
    CHECK_EQUAL(GpiQueryPatternSet(sheet.handle()), 0);
    // Each of these contexts is new and knows nothing of the id used before, so it must be found
    // in the space itself. With one id per tile the ids would run out before the end.
    for (int tile = 0; tile < 300; ++tile) // as a paint handler may draw them
        IGraphicContext(sheet.handle()).setPenPattern(bitmap);
    CHECK_EQUAL(GpiQueryNumberSetIds(sheet.handle()), 1);

    Sheet full;
    // Takes all ids there are, so that none is left for the pattern.
    for (int id = 1; id <= 254; ++id)
        GpiSetBitmapId(full.handle(), bitmap, id);
    CHECK_THROWS(IInvalidRequest, full.setPenPattern(bitmap));
}

TEST("a bitmap stays the pen's pattern when shapes are filled or have patterns of their own")
{
    Sheet stripes(2, 2);
    stripes.draw(IGLine({0, 0}, {0, 1}));
    const IGBitmap bitmap(stripes, IRectangle(0, 0, 2, 2)),
        white(Sheet(2, 2), IRectangle(0, 0, 2, 2));

    Sheet sheet(10, 3);
    sheet.setPenPattern(bitmap.handle()).setPenWidth(3);
    // With a width of 3 the line covers all three rows of the sheet, and its pattern can be
    // compared as a whole.
    const IGLine line({0, 1}, {10, 1});
    sheet.draw(line);
    const std::string expected = sheet.picture();
    CHECK_EQUAL(expected, "\n#.#.#.#.#.\n#.#.#.#.#.\n#.#.#.#.#.");

    IGRectangle box(IRectangle(2, 1, 4, 2));
    // Once a built-in pattern and once another bitmap, as this needs an id beside the pen's. In
    // both cases the pen must find its stripes again afterwards.
    for (unsigned long pattern : {Bundle::filled, white.handle().value()}) {
        sheet.wipe();
        sheet.setFillPattern(pattern).setDrawOperation(Bundle::fill).draw(box);
        box.setGraphicBundle(Bundle().setPenPattern(pattern));
        sheet.draw(box);
        // Removes the boxes, so that the picture shows the line alone.
        sheet.wipe();
        sheet.draw(line);
        CHECK_EQUAL(sheet.picture(), expected);
    }
}

TEST("a context draws with its font and leaves a borrowed space standing")
{
    Sheet sheet;
    CHECK(!sheet.hasFont());
    sheet.setFont(IFont("Liberation Sans", 12));
    CHECK(sheet.hasFont());
    CHECK_EQUAL(sheet.font().pointSize(), 12);
    {
        // Works on the sheet's own space, so the blue stays set when this object ends, and the
        // space must not end with it.
        IGraphicContext borrowed(sheet.handle());
        borrowed.setPenColor(blue);
    }
    CHECK(sheet.penColor() == blue);
}
