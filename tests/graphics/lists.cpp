/*
 * Checks lists of graphics: how they are drawn, hit, measured and edited. A list refers to the
 * caller's graphics by address, so the tests keep these alive beside it and compare addresses or
 * ids. Drawing passes the list's attributes and transform down to its members and must leave the
 * context as it was. One test draws random pictures in two kinds of context and expects the same
 * pels from both.
 */
#include "icollexc.hpp"
#include "iexcept.hpp"
#include "iglist.hpp"
#include "igstring.hpp"
#include "sheet.h"
#include <memory>
#include <random>
#include <vector>

// The colour is set as the box's own, so a pen colour that a list hands down doesn't change it,
// and fill leaves out the frame.
static IGRectangle box(long left, long bottom, long right, long top, const IColor& color)
{
    IGRectangle box(IRectangle(left, bottom, right, top));
    box.setGraphicBundle(Bundle().setFillColor(color).setDrawOperation(Bundle::fill));
    return box;
}

// Joins the ids in the order in which the cursor meets them. A cursor limited to some graphics
// gives only theirs. There is no separator, so the result is clear only for ids of one digit.
static std::string idsOf(IGList::Cursor&& cursor, const IGList& list)
{
    std::string ids;
    for (bool more = cursor.setToFirst(); more; more = cursor.setToNext())
        ids += std::to_string(list.graphicAt(cursor).id());
    return ids;
}
static std::string idsOf(const IGList& list) { return idsOf(IGList::Cursor(list), list); }

TEST("the graphics of a list are drawn in its order, with its attributes and transform")
{
    Sheet sheet(8, 5);
    IGRectangle below = box(0, 0, 3, 2, red), above = box(2, 1, 5, 3, blue);
    IGRectangle plain(IRectangle(6, 0, 6, 2));
    IGList inner(above), picture(below);
    picture.addAsLast(inner).addAsLast(plain);
    picture.setGraphicBundle(Bundle().setPenColor(blue)).translateBy({1, 1});
    // plain is drawn twice. In the list it moves from column 6 to 7 and takes the blue pen; alone
    // it stands at 6 in black, which shows that nothing of the list stuck to it or to the context.
    sheet.draw(picture).draw(plain);
    CHECK_EQUAL(sheet.picture(), "\n...bbbb."
                                 "\n.rrbbbbb"
                                 "\n.rrbbb#b"
                                 "\n.rrrr.#b"
                                 "\n......#.");

    // The topmost one is the last that the point hits, under the list's transform.
    CHECK(picture.topGraphicUnderPoint({3, 2}, sheet) == &inner);
    CHECK(picture.bottomGraphicUnderPoint({3, 2}, sheet) == &below);
    // The search before this one found below; after one that finds nothing it must not count as
    // hit.
    CHECK(!picture.topGraphicUnderPoint({0, 0}, sheet) && !below.isHit());
    // inner still covers the point but is passed over, so the graphic beneath it becomes the
    // topmost.
    inner.enableHitTesting(false);
    CHECK(picture.topGraphicUnderPoint({3, 2}, sheet) == &below);
    CHECK(picture.containsPoint(sheet, {1, 1}) && !picture.containsPoint(sheet, {0, 4}));
    CHECK(sheet.worldTransformMatrix() == ITransformMatrix());
    CHECK(sheet.penColor() == IColor(IColor::black));

    // This cursor meets only what the point hits. With inner switched off that is below, whose
    // bounds 0,0,3,2 become 1,1,4,3 under the list's transform.
    IGList::Cursor hits(picture, sheet, {3, 2});
    CHECK(hits.setToLast() && !picture.isListAt(hits));
    CHECK_EQUAL(picture.boundingRect(hits).asString(), "IRectangle(1,1,4,3)");
    IGList::Cursor all(picture);
    CHECK(all.setToFirst() && all.setToNext() && picture.isListAt(all));
    // Unlike hits, this cursor was made without a context to measure in.
    CHECK_THROWS(IInvalidRequest, picture.boundingRect(all));
}

// A program's own, which goes on from where the graphic before it ended.
struct Onward : IGraphic
{
    explicit Onward(const IPoint& end) : end(end.asPOINTL()) {}
    IGraphicContext& drawOn(IGraphicContext& context) const override
    {
        // The line starts at the current position, so it depends on the graphic before it, even on
        // one that was left out.
        GpiLine(context.handle(), &end);
        return context;
    }
    PelPoint end;
};

// Many lists of chance. Contexts of a program's own class are given all graphics.
TEST("a picture is the same whether graphics that lie beside it are drawn or left out")
{
    struct Whole : IGraphicContext
    {
        using IGraphicContext::IGraphicContext;
    };
    const ISize size(80, 60);
    // The default seed gives the same numbers in every run, so the round named in a failure can be
    // repeated.
    std::minstd_rand random;
    // Both ends are included: from -20 to 20 there are 41 values, and the remainder 0 to 40 is
    // added to -20.
    const auto number = [&](long low, long high) {
        return low + static_cast<long>(random() % static_cast<unsigned long>(high - low + 1));
    };
    const auto point = [&](long far) { return IPoint(number(-far, far), number(-far, far)); };
    const auto turned = [&] {
        // Widths are scaled by 0.1 to 3 and heights by -2 to 2, which includes mirrored graphics
        // and ones flattened to nothing.
        return ITransformMatrix()
            .scaleBy(double(number(1, 30)) / 10, double(number(-20, 20)) / 10, point(50))
            .rotateBy(double(number(0, 360)), point(50))
            .translateBy(point(90));
    };
    const auto makeGraphic = [&]() -> std::unique_ptr<IGraphic> {
        // Starts reach 200 to either side while the area is 80 by 60, so many graphics lie partly
        // or wholly outside.
        const IPoint start = point(200), end = start + point(40);
        switch (number(0, 6)) {
        case 0:
            return std::make_unique<IGLine>(start, end);
        case 1:
            return std::make_unique<IGRectangle>(IRectangle(start, end));
        case 2:
            return std::make_unique<IGEllipse>(IRectangle(start, end));
        case 3:
            return std::make_unique<IGPolygon>(IPointArray{start, end, start + point(40)});
        case 4:
            return std::make_unique<IGString>("Wjf@", start);
        case 5: {
            IFont font("Tms Rmn", number(6, 40), false, number(0, 1));
            // A bitmap font would throw on an angle or a shear.
            if (font.isVectorOnly())
                font.setFontAngle(point(5)).setFontShear({number(-9, 9), 2});
            return std::make_unique<IGString>("Größe", start, font.setItalic());
        }
        default:
            return std::make_unique<Onward>(point(60));
        }
    };
    for (int round = 0; round < 300; ++round) {
        check::Case label(round);
        IGList list;
        // Owns the graphics, since the list has only their addresses. When the vector grows the
        // pointers move and the graphics stay in place.
        std::vector<std::unique_ptr<IGraphic>> graphics;
        for (int i = 0; i < 20; ++i) {
            IGraphic& graphic = *graphics.emplace_back(makeGraphic());
            if (number(0, 1))
                graphic.setGraphicBundle(
                    Bundle()
                        .setPenColor(IColor(static_cast<IColor::Color>(number(1, 14))))
                        .setPenWidth(static_cast<unsigned long>(number(1, 25)))
                        .setPenJoiningStyle(static_cast<Bundle::PenJoiningStyle>(number(0, 2))));
            if (number(0, 3) == 0)
                graphic.setTransformMatrix(turned());
            graphic.setTransformMethod(static_cast<IGraphic::TransformMethod>(number(0, 2)));
            list.addAsLast(graphic);
        }
        if (number(0, 1))
            list.setTransformMatrix(turned());
        const ITransformMatrix world = number(0, 1) ? turned() : ITransformMatrix();
        const auto penWidth = static_cast<unsigned long>(number(1, 9));
        const auto pictureIn = [&](IGraphicContext&& context) {
            if (round % 3 == 0)
                context.setMappingMode(IGraphicContext::lowMetric);
            context.setPenColor(IColor::white).setPenWidth(penWidth).setWorldTransformMatrix(world);
            context.draw(list);
            // The position comes first because it must agree too, even if the last graphics were
            // left out: the next one may go on from there.
            std::vector<std::int32_t> pels{context.currentDrawingPosition().asPOINTL().x};
            for (PelPoint at = {0, 0}; at.y < size.height(); ++at.y)
                for (at.x = 0; at.x < size.width(); ++at.x)
                    pels.push_back(GpiQueryPel(context.handle(), &at));
            return pels;
        };
        CHECK(pictureIn(IGraphicContext(size)) == pictureIn(Whole(size)));
    }
}

TEST("letters much wider than high are seen, however far outside their text begins")
{
    IFont wide("Helv", 8, false, true);
    // The ten letters may take up to 10 * 400 = 4000 and so reach the sheet from -3000. A reach
    // guessed from the height, 10 * 8 = 80, would end at -2920 and drop the text.
    wide.setCharSize({400, 8});
    IGString text("MMMMMMMMMM", IPoint(-3000, 5), wide);
    IGraphicContext sheet(ISize(80, 20));
    sheet.setPenColor(IColor::white).draw(IGList(text));
    bool isSeen = false;
    for (PelPoint at = {0, 10}; at.x < 80; ++at.x)
        isSeen |= GpiQueryPel(sheet.handle(), &at) != 0;
    CHECK(isSeen);
}

TEST("a list is changed at its ends, at positions and at cursors; its graphics stay")
{
    IGLine lines[] = {{{}, {}}, {{}, {}}, {{}, {}}, {{}, {}}, {{}, {}}};
    for (unsigned long id = 0; id < 5; ++id)
        lines[id].setId(id);
    IGList list;
    // Positions count from 1. The list grows as 1, 01, 014, and position 3 puts 2 before the 4.
    list.addAsFirst(lines[1]).addAsFirst(lines[0]).addAsLast(lines[4]).addAtPosition(3, lines[2]);
    IGList::Cursor cursor(list);
    cursor.setToLast();
    // The cursor stood on 4 and moves to the added 3.
    list.addAsPrevious(cursor, lines[3]);
    CHECK_EQUAL(list.graphicAt(cursor).id(), 3);
    CHECK_EQUAL(idsOf(list), "01234");
    // 0 goes in behind the 3 and the cursor moves to it, so replaceAt turns that new 0 into a 1.
    list.addAsNext(cursor, lines[0]).replaceAt(cursor, lines[1]);
    CHECK_EQUAL(idsOf(list), "012314");
    CHECK_EQUAL(idsOf(IGList::Cursor(list, 1), list), "11");

    const IGList copy(list);
    list.sort([](IGraphic* const& one, IGraphic* const& other) {
        // Positive when the other id is larger, which sorts downwards. The casts matter: an
        // unsigned difference would never be negative.
        return static_cast<long>(other->id()) - static_cast<long>(one->id());
    });
    CHECK_EQUAL(idsOf(list), "432110");
    // Without the ones 4320 is left, then 320, then 30.
    list.removeAllWithId(1).removeFirst().removeAtPosition(2);
    CHECK_EQUAL(idsOf(list), "30");
    CHECK(&list.firstGraphic() == &lines[3] && &list.lastGraphic() == &list.graphicAtPosition(2));
    // The list has changed since the cursor was last set, so it is set again before it is used.
    cursor.setToFirst();
    list.removeAt(cursor).removeLast();
    CHECK(list.isEmpty() && copy.numberOfGraphics() == 6);

    CHECK_THROWS(ICursorInvalidException, cursor.setToNext());
    CHECK_THROWS(ICursorInvalidException, copy.graphicAt(cursor));
    CHECK_THROWS(IEmptyException, list.firstGraphic());
    CHECK_THROWS(IEmptyException, list.removeLast());
    // In an empty list only position 1 can be filled; 2 would leave a gap.
    CHECK_THROWS(IPositionInvalidException, list.addAtPosition(2, lines[0]));
    CHECK_THROWS(IPositionInvalidException, list.removeAtPosition(0));
}

TEST("a graphic that can't be drawn ends the measuring, and the context shows again")
{
    Sheet sheet;
    IGLine line({0, 0}, {3, 0});
    // 99 is no mix mode, so the line fails in the midst of being measured.
    line.setGraphicBundle(Bundle().setMixMode(static_cast<Bundle::MixMode>(99)));
    IGList list(line);
    list.translateBy({5, 5});
    CHECK_THROWS(IException, line.boundingRect(sheet));
    CHECK_THROWS(IException, list.containsPoint(sheet, {1, 0}));
    CHECK_THROWS(IException, list.topGraphicUnderPoint({1, 0}, sheet));
    // Either control left on would mean that the failed call had not put the context back.
    for (int control : {DRAW_BOUNDARY, DRAW_CORRELATE})
        CHECK_EQUAL(GpiQueryDrawControl(sheet.handle(), control), 0);
    line.resetGraphicBundle();
    sheet.draw(line);
    // Both ends are drawn, so 0 to 3 gives four pels. They start at the left edge, so the list's
    // {5, 5} did not stay behind either.
    CHECK(sheet.picture().ends_with("\n####........"));
}
