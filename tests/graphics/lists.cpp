#include "icollexc.hpp"
#include "iexcept.hpp"
#include "iglist.hpp"
#include "sheet.h"

static IGRectangle box(long left, long bottom, long right, long top, const IColor& color)
{
    IGRectangle box(IRectangle(left, bottom, right, top));
    box.setGraphicBundle(Bundle().setFillColor(color).setDrawOperation(Bundle::fill));
    return box;
}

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
    sheet.draw(picture).draw(plain);
    CHECK_EQUAL(sheet.picture(), "\n...bbbb."
                                 "\n.rrbbbbb"
                                 "\n.rrbbb#b"
                                 "\n.rrrr.#b"
                                 "\n......#.");

    // The topmost one is the last that the point hits, under the list's transform.
    CHECK(picture.topGraphicUnderPoint({3, 2}, sheet) == &inner);
    CHECK(picture.bottomGraphicUnderPoint({3, 2}, sheet) == &below);
    CHECK(!picture.topGraphicUnderPoint({0, 0}, sheet) && !below.isHit());
    inner.enableHitTesting(false);
    CHECK(picture.topGraphicUnderPoint({3, 2}, sheet) == &below);
    CHECK(picture.containsPoint(sheet, {1, 1}) && !picture.containsPoint(sheet, {0, 4}));
    CHECK(sheet.worldTransformMatrix() == ITransformMatrix());
    CHECK(sheet.penColor() == IColor(IColor::black));

    IGList::Cursor hits(picture, sheet, {3, 2});
    CHECK(hits.setToLast() && !picture.isListAt(hits));
    CHECK_EQUAL(picture.boundingRect(hits).asString(), "IRectangle(1,1,4,3)");
    IGList::Cursor all(picture);
    CHECK(all.setToFirst() && all.setToNext() && picture.isListAt(all));
    CHECK_THROWS(IInvalidRequest, picture.boundingRect(all));
}

TEST("a list is changed at its ends, at positions and at cursors; its graphics stay")
{
    IGLine lines[] = {{{}, {}}, {{}, {}}, {{}, {}}, {{}, {}}, {{}, {}}};
    for (unsigned long id = 0; id < 5; ++id)
        lines[id].setId(id);
    IGList list;
    list.addAsFirst(lines[1]).addAsFirst(lines[0]).addAsLast(lines[4]).addAtPosition(3, lines[2]);
    IGList::Cursor cursor(list);
    cursor.setToLast();
    list.addAsPrevious(cursor, lines[3]);
    CHECK_EQUAL(list.graphicAt(cursor).id(), 3);
    CHECK_EQUAL(idsOf(list), "01234");
    list.addAsNext(cursor, lines[0]).replaceAt(cursor, lines[1]);
    CHECK_EQUAL(idsOf(list), "012314");
    CHECK_EQUAL(idsOf(IGList::Cursor(list, 1), list), "11");

    const IGList copy(list);
    list.sort([](IGraphic* const& one, IGraphic* const& other) {
        return static_cast<long>(other->id()) - static_cast<long>(one->id());
    });
    CHECK_EQUAL(idsOf(list), "432110");
    list.removeAllWithId(1).removeFirst().removeAtPosition(2);
    CHECK_EQUAL(idsOf(list), "30");
    CHECK(&list.firstGraphic() == &lines[3] && &list.lastGraphic() == &list.graphicAtPosition(2));
    cursor.setToFirst();
    list.removeAt(cursor).removeLast();
    CHECK(list.isEmpty() && copy.numberOfGraphics() == 6);

    CHECK_THROWS(ICursorInvalidException, cursor.setToNext());
    CHECK_THROWS(ICursorInvalidException, copy.graphicAt(cursor));
    CHECK_THROWS(IEmptyException, list.firstGraphic());
    CHECK_THROWS(IEmptyException, list.removeLast());
    CHECK_THROWS(IPositionInvalidException, list.addAtPosition(2, lines[0]));
    CHECK_THROWS(IPositionInvalidException, list.removeAtPosition(0));
}

TEST("a graphic that can't be drawn ends the measuring, and the context shows again")
{
    Sheet sheet;
    IGLine line({0, 0}, {3, 0});
    line.setGraphicBundle(Bundle().setMixMode(static_cast<Bundle::MixMode>(99)));
    IGList list(line);
    list.translateBy({5, 5});
    CHECK_THROWS(IException, line.boundingRect(sheet));
    CHECK_THROWS(IException, list.containsPoint(sheet, {1, 0}));
    CHECK_THROWS(IException, list.topGraphicUnderPoint({1, 0}, sheet));
    for (int control : {DRAW_BOUNDARY, DRAW_CORRELATE})
        CHECK_EQUAL(GpiQueryDrawControl(sheet.handle(), control), 0);
    line.resetGraphicBundle();
    sheet.draw(line);
    CHECK(sheet.picture().ends_with("\n####........"));
}
