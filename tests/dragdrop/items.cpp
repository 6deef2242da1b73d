/*
 * Checks the data behind a drag without moving a pointer: the strings that name types and ways to
 * fetch data, the items, the operation that holds them, and the images. Items and images are
 * filled into the plain records DragItem and DragImage, and the tests compare those with what the
 * objects say. The fixture builds an operation from a begin event and an item from that operation,
 * which is the order that the constructors need.
 */
#include "check.h"
#include "idmimage.hpp"
#include "idmitem.hpp"
#include "idmsrcev.hpp"
#include "idmsrcop.hpp"
#include "platform/services/drag.h"
#include "tests/window/testwindow.h"

TEST("ways to fetch data are written in a long and in a short form")
{
    // Two lists in parentheses stand for all their pairs, so (A,B)x(X,Y) gives four. A missing or
    // unclosed second list becomes DRF_UNKNOWN, and text without brackets gives nothing. The short
    // form is used only if the product is complete: <A,X>,<B,Y> stays as it is, because
    // (A,B)x(X,Y) would add <A,Y> and <B,X>.
    static constexpr struct
    {
        const char *given, *normalized, *compressed;
    } cases[] = {
        {"(A,B)x(X,Y),<C,Z>", "<A,X>,<A,Y>,<B,X>,<B,Y>,<C,Z>", "(A,B)x(X,Y),<C,Z>"},
        {"< A , X >", "<A,X>", "<A,X>"},
        {"<A,X>,<B,Y>", "<A,X>,<B,Y>", "<A,X>,<B,Y>"},
        {"(A)", "<A,DRF_UNKNOWN>", "<A,DRF_UNKNOWN>"},
        {"(A,B", "<A,DRF_UNKNOWN>,<B,DRF_UNKNOWN>", "(A,B)x(DRF_UNKNOWN)"},
        {"(A)x(X", "<A,DRF_UNKNOWN>", "<A,DRF_UNKNOWN>"},
        {"<A", "<A,>", "<A,>"},
        {"A,X", "", ""},
        {"", "", ""},
    };
    for (const auto& c : cases) {
        const IString normalized = IDMItem::normalizedRMFs(c.given);
        CHECK_EQUAL(normalized, IString(c.normalized));
        CHECK_EQUAL(IDMItem::compressedRMFs(normalized), IString(c.compressed));
    }
    const IString all = "<A,X>,<B,X>,<B,Y>";
    // The matches come in the order of the first argument, whatever the order of the second. With
    // true only the first match is returned, and an unclosed pair matches nothing.
    CHECK_EQUAL(IDMItem::matchingRMFs(all, "<B,Y>,<A,X>"), IString("<A,X>,<B,Y>"));
    CHECK_EQUAL(IDMItem::matchingRMFs(all, "<B,Y>,<A,X>", true), IString("<A,X>"));
    CHECK_EQUAL(IDMItem::matchingRMFs("<A,X>,<B", "<A,X>,<B"), IString("<A,X>"));
    CHECK_EQUAL(IDMItem::removeToken(all, "<B,X>"), IString("<A,X>,<B,Y>"));
    // Tokens are compared as a whole, so the "Text" in "Plain Text" stays.
    CHECK_EQUAL(IDMItem::removeToken("Plain Text,Text", "Text"), IString("Plain Text"));
}

struct Source
{
    TestWindow window;
    // The parameter holds x in its lower 16 bits and y in the upper ones, so the operation starts
    // at (7, 8).
    IDMSourceBeginEvent event{IEvent(&window, WM_BEGINDRAG, IEventParameter1(7 | 8 << 16), {})};
    IDMSourceOperation::Handle operation = new IDMSourceOperation(event);
    IDMItem::Handle item =
        new IDMItem(&*operation, "Text,Plain Text", IDMItem::copyable, IDMItem::open);
};

TEST("an item tells its types and how it can be fetched, and its record follows it")
{
    Source source;
    IDMItem& item = *source.item;
    DragItem record{};
    item.setRMFs("(A)x(X,Y)");
    item.fillDragItem(record);
    // From here on the item writes its changes through to the record, which the checks below read
    // without filling it again.
    item.setDragItem(&record);
    const auto recorded = [](TextHandle text) { return IDMItem::stringFromHandle(text); };

    CHECK_EQUAL(item.trueType(), IString("Text"));
    item.setTrueType("Bitmap");
    item.addType("Icon");
    item.removeType("Text");
    CHECK_EQUAL(recorded(record.types), IString("Bitmap,Plain Text,Icon"));
    // The name "Text" itself was removed, so it is "Plain Text" that still answers to it here.
    CHECK(item.hasType("Text") && !item.hasType("File"));

    CHECK_EQUAL(recorded(record.renderings), IString("(A)x(X,Y)"));
    // The native pair is the first one, so <B,X> takes the place of <A,X> and <A,Y> stays behind
    // it.
    item.setNativeRMF("B", "X");
    CHECK_EQUAL(item.rmfs(), IString("<B,X>,<A,Y>"));
    item.removeRMF("A", "Y");
    CHECK_EQUAL(recorded(record.renderings), IString("<B,X>"));
    // A list of mechanisms is supported if one of them is: A is gone, but B with X is there.
    CHECK(item.supportsRMF("A,B", "X") && !item.supportsRMFs("<B,Y>"));

    item.enableMove();
    item.setOpen(false);
    item.setGroup();
    CHECK_EQUAL(record.operations, IDMItem::copyable | IDMItem::moveable);
    CHECK_EQUAL(record.attributes, IDMItem::group);
    item.setSourceName(IString::leftJustify("name", 300));
    CHECK_EQUAL(recorded(record.sourceName).length(), 255u);
    // The folder has 30 * 9 + 1 = 271 characters, too many for one string of 255. The path is
    // divided between the two strings, so only their sum is compared.
    const IString folder = IString("/a folder").replicate(30) + "/"; // a file's path stays whole
    item.setContainerName(folder);
    item.setSourceName("name");
    item.fillDragItem(record);
    CHECK_EQUAL(recorded(record.containerName) + recorded(record.sourceName), folder + "name");
    // One that is cut must not name the folder instead.
    const IString longName = IString("/a/") + IString("n").replicate(255);
    item.setContainerName(longName + "/");
    item.fillDragItem(record);
    CHECK(recorded(record.containerName) + recorded(record.sourceName) != longName);

    item.setContents(IString('x').replicate(255));
    CHECK_EQUAL(item.shortContents().length(), 255u);
    // Contents of 256 characters aren't cut to fit: the short form is empty then.
    item.setContents(item.contents() + "x");
    CHECK_EQUAL(item.shortContents().length(), 0u);
}

TEST("items keep their operation alive, and copies keep what they tell")
{
    Source source;
    source.item->setRMFs("<A,X>");
    CHECK(!source.item->hasImage());
    source.item->image().setStretchSize({5, 6});
    const IDMItem::Handle copy = new IDMItem(source.item);
    // Both handles of the fixture are given up, so the operation lives on only through the copy.
    source.operation = {};
    source.item = {};
    CHECK(copy->sourceOperation()->position() == IPoint(7, 8));
    CHECK(copy->sourceWindow() == &source.window && copy->nativeRM() == "A");
    CHECK(copy->image().stretchSize() == ISize(5, 6));
}

TEST("an operation has items at positions from 1")
{
    Source source;
    IDMSourceOperation& operation = *source.operation;
    operation.addItem(source.item);
    operation.addItem(new IDMItem(&operation, "Icon", 0, 0));
    operation.replaceItem(1, new IDMItem(&operation, "File", 0, 0));
    CHECK_EQUAL(operation.item(1)->types() + operation.item(2)->types(), IString("FileIcon"));
    // The File item has replaced it at position 1, so this must leave both items alone.
    operation.removeItem(source.item); // not there any more
    CHECK_THROWS(IInvalidRequest, operation.item(0));
    CHECK_THROWS(IInvalidRequest, operation.item(3));
    operation.removeItem(operation.item(1));
    CHECK_EQUAL(operation.numberOfItems(), 1ul);
    // The operation holds its items and they keep it alive, so without this neither would ever be
    // released.
    operation.removeAllItems();
}

TEST("an image hands the system a pointer before a bitmap before a polygon")
{
    const IPointerHandle pointer = ISystemPointerHandle(ISystemPointerHandle::singleFile);
    const IBitmapHandle bitmap = ISystemBitmapHandle(ISystemBitmapHandle::file);
    const IPoint points[] = {{1, 2}, {3, 4}};
    IDMImage image(points, 2, {5, 6}, IDMImage::closed);
    const IDMImage copy(image);
    DragImage record{};

    copy.fillDragImage(record);
    CHECK(record.flags == (DRAGIMAGE_POLYGON | DRAGIMAGE_CLOSED) && record.pointCount == 2);
    // The copy has an array of its own, and the record merely points to it, so the record is good
    // only as long as the copy lives.
    CHECK(copy.points() != image.points() && copy.points()[1] == points[1]);
    CHECK_EQUAL(record.image, reinterpret_cast<MessageWord>(copy.points()));
    CHECK(record.x == 5 && record.y == 6);

    // The polygon stays set when the bitmap comes, and both when the pointer comes, so each step
    // shows which one wins.
    image.setBitmap(bitmap).fillDragImage(record);
    CHECK_EQUAL(record.image, bitmap.value());
    image.setPointer(pointer).fillDragImage(record);
    CHECK_EQUAL(record.image, pointer.value());
    CHECK(!(record.flags & DRAGIMAGE_STRETCH));
    CHECK(bool(IDMImage(bitmap, {}, {32, 32}).style() & IDMImage::stretch));
    // The record now gets an icon with a handle of its own instead of the pointer's.
    image.fillDragImage(record, false, true);
    CHECK(record.flags == DRAGIMAGE_ICON && record.image && record.image != pointer.value());

    // The count goes first, since setPolygon gets a bare pointer without a length. A later count
    // that doesn't fit the array drops the points.
    image.setNumberOfPoints(3).setPolygon(new IPoint[]{{1, 1}, {2, 2}, {3, 3}});
    CHECK(IDMImage(image).points()[2] == IPoint(3, 3));
    CHECK(!image.setNumberOfPoints(1000).points());
}
