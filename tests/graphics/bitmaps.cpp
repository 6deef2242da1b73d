/*
 * Checks bitmaps by what they show: small pictures are compared as rows of letters from
 * pictureOf(), larger ones pel by pel through pelsOf(). The sources are corner(), which draws a
 * few coloured pels, and colored(), which computes a picture for a given depth. The file tests
 * write pictures to a TestFile and read them back, or put together the bytes that other programs
 * would write. The table fileTypes tells which depths a format keeps and drives the tests that go
 * through the formats. Changes such as sizeTo() work on the bitmap itself, so calls in a chain
 * build on each other.
 */
#include "iexcept.hpp"
#include "igbcache.hpp"
#include "igbitmap.hpp"
#include "igstring.hpp"
#include "imoushdr.hpp"
#include "ireslib.hpp"
#include "sheet.h"
#include "tests/fulldisk.h"
#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <set>
#include <sys/stat.h>
#include <unistd.h>

using namespace std::string_literals;

// What a bitmap shows, put into a context of its size.
static std::string pictureOf(const IGBitmap& bitmap)
{
    // The sheet has exactly the bitmap's size, so a wrong size shows up as a missing or additional
    // row or column.
    Sheet sheet(bitmap.size().width(), bitmap.size().height());
    bitmap.drawOn(sheet);
    return sheet.picture();
}

// Red at the lower left, blue to the right of it, black above.
static IGBitmap corner()
{
    // Both ends belong to a line: from a point to itself it is one pel, and from {1, 0} to {2, 0}
    // it is two. The colours lie without symmetry, so that no turn or mirroring can pass for
    // another.
    Sheet sheet(4, 3);
    sheet.setPenColor(red).draw(IGLine({0, 0}, {0, 0}));
    sheet.setPenColor(blue).draw(IGLine({1, 0}, {2, 0}));
    sheet.setPenColor(IColor::black).draw(IGLine({0, 1}, {0, 1}));
    // Here the upper bounds lie outside: 0 to 4 and 0 to 3 give 4 by 3 pels.
    return IGBitmap(sheet, IRectangle(0, 0, 4, 3));
}

TEST("bitmaps are turned, mirrored and scaled")
{
    CHECK_EQUAL(pictureOf(corner()), "\n....\n#...\nrbb.");
    // rotateBy90 turns clockwise, (x, y) to (y, 3 - x), which brings the red from the lower left
    // to the upper left. rotateBy270 takes (x, y) to (2 - y, x), and transpose swaps x and y, so
    // that the blue at (1, 0) comes to (0, 1). These three make a picture of 3 by 4.
    const struct
    {
        const char* name;
        IGBitmap& (IGBitmap::*change)();
        const char* picture;
    } cases[] = {
        {"reflectHorizontally", &IGBitmap::reflectHorizontally, "\n....\n...#\n.bbr"},
        {"reflectVertically", &IGBitmap::reflectVertically, "\nrbb.\n#...\n...."},
        {"rotateBy180", &IGBitmap::rotateBy180, "\n.bbr\n...#\n...."},
        {"transpose", &IGBitmap::transpose, "\n...\nb..\nb..\nr#."},
        {"rotateBy90", &IGBitmap::rotateBy90, "\nr#.\nb..\nb..\n..."},
        {"rotateBy270", &IGBitmap::rotateBy270, "\n...\n..b\n..b\n.#r"},
    };
    for (const auto& [name, change, picture] : cases) {
        check::Case label(name);
        // The change works in place, so each case needs a new bitmap; else it would start from the
        // result of the one before.
        IGBitmap bitmap = corner();
        (bitmap.*change)();
        CHECK_EQUAL(pictureOf(bitmap), picture);
    }
    IGBitmap bitmap = corner();
    CHECK_EQUAL(pictureOf(bitmap.sizeTo({8, 3})), "\n........\n##......\nrrbbbb..");
    // This begins with the 8 by 3 pels of the line above, not with the 4 by 3 of corner(). Four
    // columns become one, and the colours must come out pure: a mixture would not be shown as r or
    // b.
    CHECK_EQUAL(pictureOf(bitmap.sizeTo({2, 1})), "\nrb");
}

TEST("of a window without size and of a thin picture, one pel is left on each side")
{
    const IGraphicContext none(ISize(0, 0));
    // A width or height of 0 becomes 1, while the other side is kept: 0 by 5 gives 1 by 5. The
    // context without size must not make this fail.
    CHECK_EQUAL(IGBitmap(none, IRectangle(0, 0, 0, 5)).size(), ISize(1, 5));
    IGBitmap bitmap = corner();
    CHECK_EQUAL(IGBitmap(bitmap, IRectangle(0, 0, 3, 0)).size(), ISize(3, 1));
    CHECK_EQUAL(pictureOf(bitmap.sizeTo({2, 0})), "\nrb");
}

TEST("a bitmap's transform turns, mirrors and stretches it")
{
    // In contrast to the bitmap's own rotateBy90, the matrix turns counterclockwise: (x, y) goes
    // to (-y, x). This would leave the sheet at the left, hence the move by 4: the blue at (1, 0)
    // comes to (4, 1). In the last case x is stretched by 1.5 after the turn, so the columns
    // become wider and not the rows.
    const struct
    {
        const char* name;
        ITransformMatrix transform;
        const char* picture;
    } cases[] = {
        {"turned by 90", ITransformMatrix().rotateBy(90).translateBy({4, 0}),
         "\n......\n......\n....b.\n....b.\n...#r."},
        {"turned by 180", ITransformMatrix().rotateBy(180).translateBy({4, 2}),
         "\n......\n......\n..bbr.\n....#.\n......"},
        {"mirrored", ITransformMatrix().scaleBy(-1, 1).translateBy({4, 0}),
         "\n......\n......\n......\n....#.\n..bbr."},
        {"turned and stretched",
         ITransformMatrix().rotateBy(90).scaleBy(1.5, 1).translateBy({5, 0}),
         "\n......\n......\n....bb\n....bb\n...#rr"},
    };
    for (const auto& [name, transform, picture] : cases) {
        check::Case label(name);
        Sheet sheet(6, 5);
        IGBitmap bitmap = corner();
        bitmap.setTransformMatrix(transform);
        bitmap.drawOn(sheet);
        CHECK_EQUAL(sheet.picture(), picture);
    }
}

TEST("one colour may be transparent, and the bitmap goes where it is put")
{
    Sheet sheet(6, 4);
    // For a filled rectangle both corners are inside: 0 to 5 and 0 to 1 cover six columns and two
    // rows. On this blue ground one sees whether the white pels of the bitmap are left out.
    sheet.setFillColor(blue).setDrawOperation(Bundle::fill);
    sheet.draw(IGRectangle(IRectangle(0, 0, 5, 1)));
    IGBitmap bitmap = corner();
    bitmap.setTransparentColor(IColor::white).moveTo({1, 1}).drawOn(sheet);
    CHECK_EQUAL(sheet.picture(), "\n......\n.#....\nbrbbbb\nbbbbbb");
    bitmap.rotateBy180().moveTo({2, 0}).drawOn(sheet);
    CHECK_EQUAL(sheet.picture(), "\n......\n.#.bbr\nbrbbb#\nbbbbbb");
    // The pel at {2, 0} is a transparent one, and still it is hit: the whole rectangle of the
    // bitmap counts, not what is visible of it. {1, 0} lies just left of it.
    CHECK(bitmap.containsPoint(sheet, {2, 0}) && !bitmap.containsPoint(sheet, {1, 0}));

    sheet.wipe();
    // The target includes its second corner, the source does not: columns 1 to 3 and rows 1 and 2
    // of the bitmap fill columns 0 to 5 and rows 0 and 1. So each source column becomes two, and
    // "bbr" turns into "bbbbrr".
    bitmap.resetTransparentColor().drawOn(sheet, {0, 0}, {5, 1}, {1, 1}, {4, 3});
    CHECK_EQUAL(sheet.picture(), "\n......\n......\nbbbbrr\n....##");

    sheet.wipe();
    // While this object lives, positions count from the top. The picture, 3 high, then goes to the
    // upper end of the 4 rows, at 4 - 0 - 3 = 1 from below, and must stay upright.
    const CountingDownwards downwards;
    sheet.setRecoordHeight(4);
    corner().drawOn(sheet);
    CHECK_EQUAL(sheet.picture(), "\n......\n#.....\nrbb...\n......");
}

TEST("bitmaps are shared by their handles, and parts are bitmaps of their own")
{
    // Kept outside the block, so that the table can be asked for the number after the bitmaps are
    // gone.
    unsigned long handle;
    {
        // Made from the handle, the second object shares the picture and counts as a further user
        // of it. A bitmap made from a rectangle of another one is a picture of its own, which is
        // why the count below is 2 and not 4.
        const IGBitmap bitmap = corner(), same(bitmap.handle());
        // With 0x33 the part comes out inverted: black and white change places, and red and blue
        // become colours for which the sheet shows a question mark.
        const IGBitmap part(bitmap, {0, 0, 2, 2}), inverted(bitmap, {0, 0, 2, 2}, 0x33);
        CHECK_EQUAL(pictureOf(part), "\n#.\nrb");
        CHECK_EQUAL(pictureOf(inverted), "\n.#\n??");
        handle = bitmap.handle();
        CHECK(IResourceLibrary::bitmapRefTable().findByHandle(handle)->useCount == 2);
        // The copy belongs to the caller: the temporary bitmap in the next line leaves it
        // standing, so it has to be deleted here, and deleting it must still succeed.
        const IBitmapHandle copy = IGBitmap::copyBitmap(bitmap.handle());
        CHECK_EQUAL(pictureOf(IGBitmap(copy)), pictureOf(bitmap));
        CHECK(GpiDeleteBitmap(copy));

        // A program may keep only the number, until it has the picture go with its handles.
        const unsigned long icon = bitmap.asPointerHandle();
        // Asks by the bare number and holds no handle object, since that could itself keep the
        // picture alive.
        const auto isThere = [icon] {
            PointerInfo info;
            return WinQueryPointerInfo(static_cast<PointerHandle>(icon), &info);
        };
        CHECK(isThere());
        // From this entry on the picture lives as long as the handles that count on it. Before,
        // nothing but the number was there, and no handle's end would have deleted it.
        IResourceLibrary::pointerRefTable().add(
            new IGBitmapCache::Entry(IGBitmapCache::noResource, icon, {}));
        IPointerHandle shown(icon);
        IMousePointerEvent event(IEvent(IWindowHandle(), 0, 0, 0));
        event.setMousePointer(shown);
        // The program's own handle goes first. What was set for the mouse still holds the picture,
        // so it may not vanish from the screen; giving the event an empty pointer lets go of the
        // last hold.
        shown = {};
        CHECK(isThere()); // until the mouse moves on
        event.setMousePointer({});
        CHECK(!isThere());
    }
    CHECK(!IResourceLibrary::bitmapRefTable().findByHandle(handle));
    CHECK_THROWS(IAccessError, IGBitmap(77ul));
    // The number belongs to no bitmap. It does not matter to the check whether the constructor or
    // size() finds out.
    CHECK_THROWS(IAccessError, IGBitmap(IBitmapHandle(5)).size());
}

TEST("a bitmap that can't become so large says why, and stays as it is")
{
    IGBitmap bitmap = corner();
    // The first width is one more than 16 bits hold. The second height would become 0 if it were
    // cut to 32 bits, and would then pass as a small size. In the third, both sides fit into 16
    // bits, but together they make more than 4 billion pels.
    for (const ISize& size : {ISize(0x10000, 1), ISize(1, 1L << 32), ISize(0xFFFF, 0xFFFF)}) {
        // Stays empty when nothing is thrown, so that a missing error fails the comparison, too.
        IString reason;
        try {
            bitmap.sizeTo(size);
        } catch (const IAccessError& error) {
            reason = error.text();
        }
        CHECK_EQUAL(reason, "The image is too large.");
        CHECK_EQUAL(bitmap.size(), corner().size());
    }
}

// ---- Files

struct TestFile
{
    // The process number keeps test runs that go on at the same time apart. Two objects with the
    // same extension in one process would share their file. Nothing is created here, so a test may
    // put a link or a pipe at this place.
    explicit TestFile(const char* extension)
        : name(std::filesystem::temp_directory_path() /
               ("bitmaps" + std::to_string(getpid()) + "." + extension))
    {}
    // A file that was never written is no error here, and of a link the link itself is removed,
    // not what it leads to.
    ~TestFile() { std::filesystem::remove(name); }
    std::string contents() const
    {
        std::ifstream file(name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    void write(const std::string& contents) const
    {
        // The stream ends with the statement, so the bytes are in the file before the next reader
        // opens it. What was there before is replaced.
        std::ofstream(name, std::ios::binary) << contents;
    }
    const std::string name;
};

// A picture with as many colours as the depth has, in every row another one in front.
static IGBitmap colored(unsigned bits)
{
    // With 37 pels a row ends inside a byte at 1 and 4 bits and needs padding at every depth used
    // here. The sides differ, so that a mix-up of width and height is noticed.
    const long width = 37, height = 21;
    BitmapInfo info{.header = {.length = sizeof info.header,
                               .width = width,
                               .height = height,
                               .planes = 1,
                               .bits = static_cast<std::uint16_t>(bits)}};
    // Rows are filled up to a multiple of 4 bytes: at 1 bit, (37 + 31) / 32 * 4 = 8 bytes for 37
    // bits; at 24 bits, (888 + 31) / 32 * 4 = 112 for 111 bytes.
    std::string data(height * ((width * bits + 31) / 32 * 4), 0);
    // Every fifth byte is 0. The others grow by 7 from one to the next and wrap at 256; i / 40
    // shifts the sequence a little further down the data.
    for (unsigned i = 0; i < data.size(); ++i)
        data[i] = static_cast<char>(i % 5 ? i * 7 + i / 40 : 0);
    // All 256 entries are filled whatever the depth is. The parts wrap: for i = 100 the first is
    // 300 - 256 = 44.
    for (unsigned i = 0; i < 256; ++i)
        info.colors[i] = {static_cast<std::uint8_t>(i * 3), static_cast<std::uint8_t>(i * 16),
                          static_cast<std::uint8_t>(255 - i), 0};
    const IGraphicContext context;
    return IGBitmap(IBitmapHandle(
        GpiCreateBitmap(context.handle(), &info.header, BITMAP_WITH_DATA, data.data(), &info)));
}

// Lists the pels from the lowest row upwards, each row from the left, so (x, y) is at y * width +
// x. The size itself is not in the list: whoever compares two lists and cares for the shape must
// compare the sizes as well.
static std::vector<std::int32_t> pelsOf(const IGBitmap& bitmap)
{
    const ISize size = bitmap.size();
    const IGraphicContext sheet(size);
    bitmap.drawOn(const_cast<IGraphicContext&>(sheet));
    std::vector<std::int32_t> pels;
    for (PelPoint point = {0, 0}; point.y < size.height(); ++point.y)
        for (point.x = 0; point.x < size.width(); ++point.x)
            pels.push_back(GpiQueryPel(sheet.handle(), &point));
    return pels;
}

// The depths are those that come back pel by pel. They must ascend, because the first one is taken
// for the least that the format accepts; a depth above it that is not listed can be written, but
// loses colours. The number of entries counts, too: formats with fewer than three are left out of
// the test of drawings.
static const struct
{
    const char* extension;
    IGBitmap::ImageFormat format;
    std::vector<unsigned> depths;
} fileTypes[] = {
    {"bmp", IGBitmap::bmp, {1, 4, 8, 24}}, {"gif", IGBitmap::gif, {1, 4, 8}},
    {"pcx", IGBitmap::pcx, {1, 4, 8, 24}}, {"tif", IGBitmap::tiff, {1, 4, 8, 24}},
    {"TGA", IGBitmap::targa, {8, 24}},     {"iff", IGBitmap::iff, {1, 4, 8, 24}},
    {"xbm", IGBitmap::xbitmap, {1}},       {"sprite", IGBitmap::sprite, {1, 4, 8}},
};

TEST("a picture comes back from a file as it was written")
{
    for (const auto& [extension, format, depths] : fileTypes) {
        const TestFile file(extension);
        for (unsigned bits : {1, 4, 8, 24}) {
            check::Case label((std::string(extension) + " " + std::to_string(bits)).c_str());
            IGBitmap written = colored(bits);
            // This format keeps no colours, so the picture has to be white on black from the start
            // to be comparable afterwards.
            const bool isBlackAndWhite = format == IGBitmap::xbitmap;
            if (bits == 1) // else its colours are the context's
                written.setGraphicBundle(Bundle()
                                             .setPenColor(isBlackAndWhite ? IColor::white : red)
                                             .setBackgroundColor(IColor::black));
            if (bits < depths.front()) {
                // Without this, a file left from an earlier depth could be mistaken for one that
                // the refused writing has left behind.
                std::filesystem::remove(file.name);
                CHECK_THROWS(IAccessError, written.writeToFile(file.name.c_str(), format));
                CHECK(!std::filesystem::exists(file.name));
                continue;
            }
            written.writeToFile(file.name.c_str(), format);
            // No format is given: the reader has to find out by itself what the file is.
            const IGBitmap read(file.name.c_str());
            CHECK_EQUAL(read.imageFormat(), format);
            CHECK(read.size() == written.size());
            // For the other depths, such as 24 bits in a GIF file, the colours had to be reduced,
            // and format and size are all that can be compared.
            if (std::ranges::find(depths, bits) != depths.end())
                CHECK(pelsOf(read) == pelsOf(written));
        }
    }
}

TEST("all that shows a picture of two colours shows those of its file")
{
    const TestFile file("bmp");
    for (const auto& [light, dark] :
         {std::pair(IColor(IColor::white), IColor(IColor::black)), std::pair(red, blue)}) {
        IGBitmap written = colored(1);
        written.setGraphicBundle(Bundle().setPenColor(light).setBackgroundColor(dark));
        // Taken before writing, as the measure for all that is derived from the file below.
        const std::vector<std::int32_t> pels = pelsOf(written);
        written.writeToFile(file.name.c_str(), IGBitmap::bmp);

        IGBitmap read(file.name.c_str());
        const IRectangle all(IPoint(), IPoint(read.size()));
        // The new object gets the bare handle, so the colours must come with the bitmap itself and
        // not from attributes of the object that has read it.
        const auto areRight = [&](const IBitmapHandle& shown) {
            return pelsOf(IGBitmap(shown)) == pels;
        };
        CHECK(areRight(read.handle()) && areRight(IGBitmap(read, all).handle()));
        CHECK(areRight(IGBitmap::copyBitmap(read.handle())));
        // Both chains change the bitmap that was read and bring it back to its old size, so the
        // pattern below has 37 by 21 pels again and covers the sheet with one tile.
        CHECK(areRight(read.rotateBy90().rotateBy270().handle()));
        CHECK(areRight(read.sizeTo(read.size() * IPair(2)).sizeTo(written.size()).handle()));

        // As a pattern, and with colours that the program gives it, it shows others.
        Sheet sheet(37, 21);
        sheet.setFillColor(light).setBackgroundColor(dark).setFillPattern(read.handle());
        // The pattern's other pels show the background colour just because the background is
        // painted over; otherwise the ground of the sheet would stay there.
        sheet.setBackgroundMixMode(Bundle::backgroundOverPaint).setDrawOperation(Bundle::fill);
        sheet.draw(IGRectangle(all));
        const std::string pattern = sheet.picture();
        // Now the attributes of the object have a say: the exchanged colours must win over those
        // of the file.
        read.setGraphicBundle(Bundle().setPenColor(dark).setBackgroundColor(light));
        CHECK(pelsOf(read) != pels);
        sheet.setFillColor(dark).setBackgroundColor(light).draw(IGRectangle(all));
        CHECK(sheet.picture() != pattern);
    }
}

TEST("what is drawn on pink can be cut out without a fringe")
{
    const IRectangle all(0, 0, 60, 40);
    IGraphicContext context(all.size());
    const auto numberOfColors = [&](const IColor& paper) {
        // The pen needs the paper's colour, too, since the rectangle gets a frame. The paper
        // covers the whole drawing of the call before.
        context.setFillColor(paper).setPenColor(paper).draw(IGRectangle(all));
        context.setFillColor(IColor::black).setPenColor(IColor::black);
        context.draw(IGEllipse({20, 20}, 15)).draw(IGString("&", {45, 15}));
        const std::vector<std::int32_t> pels = pelsOf(IGBitmap(context, all));
        return std::set(pels.begin(), pels.end()).size();
    };
    setSmoothing(true);
    const std::size_t shades = numberOfColors(IColor::white);
    // Makes sure that the edges are smoothed at all; without this the count of two on pink would
    // prove nothing.
    CHECK(shades > 10);
    // Black and pink remain. A mixed shade at an edge would no longer be the colour that is cut
    // out, and would stay as a fringe.
    CHECK_EQUAL(numberOfColors(IColor::pink), 2u);

    // Only there: what lies on a card is as smooth as elsewhere.
    const IGRectangle corner(IRectangle(0, all.height() - 1, 0, all.height() - 1));
    context.setFillColor(IColor::white).setPenColor(IColor::white).draw(IGRectangle(all));
    context.setFillColor(IColor::pink).setPenColor(IColor::pink).draw(corner);
    context.setFillColor(IColor::black).setPenColor(IColor::black);
    context.draw(IGEllipse({20, 20}, 15)).draw(IGString("&", {45, 15}));
    const std::vector<std::int32_t> pels = pelsOf(IGBitmap(context, all));
    CHECK_EQUAL(std::set(pels.begin(), pels.end()).size(), shades + 1);
    // The setting outlasts the test, and those that follow expect hard edges.
    setSmoothing(false);
}

TEST("a drawing keeps its few colours in files that have no room for all")
{
    for (const auto& [extension, format, depths] : fileTypes) {
        if (depths.size() < 3)
            continue;
        check::Case label(extension);
        const TestFile file(extension);
        IGBitmap drawn = corner();
        drawn.writeToFile(file.name.c_str(), format);
        CHECK_EQUAL(pictureOf(drawn.loadFromFile(file.name.c_str(), -1)), pictureOf(corner()));
    }
    const TestFile file("unknown");
    // The name's extension tells nothing about the contents here, so the number in the calls below
    // has to do it: with 12 the file is read as a sprite, with 7 it fails.
    corner().writeToFile(file.name.c_str(), IGBitmap::sprite);
    IGBitmap bitmap = corner();
    CHECK_EQUAL(bitmap.loadFromFile(file.name.c_str(), 12).imageFormat(), IGBitmap::sprite);
    CHECK_THROWS(IAccessError, bitmap.loadFromFile(file.name.c_str(), 7));
    // The failed loading must leave the picture that was there before.
    CHECK_EQUAL(pictureOf(bitmap), pictureOf(corner()));
}

TEST("an even ground keeps its colour in a GIF file, and many others come near theirs")
{
    const IRectangle all(0, 0, 256, 60);
    IGraphicContext context(all.size());
    const IColor ground(12, 18, 48);
    context.setFillColor(ground).setPenColor(ground).draw(IGRectangle(all));
    const auto put = [&](int x, int y, int red, int green, int blue) {
        const auto part = [](int value) { return static_cast<unsigned char>(value); };
        context.setPenColor(IColor(part(red), part(green), part(blue)));
        context.draw(IGLine({x, y}, {x, y}));
    };
    // Gives 256 * 20 = 5120 pels, no two of the same colour, where a GIF file has room for 256
    // colours. The ground covers about two thirds of the picture and must still get its exact
    // colour.
    for (int x = 0; x < 256; ++x)
        for (int y = 0; y < 20; ++y)
            put(x, y, 4 * y, x, (7 * x + 31 * y) % 64);
    for (int x = 0; x < 16; ++x) // a small thing that has another colour
        put(x, 40, 0, 5 * x, 10 * x + 100);
    IGBitmap bitmap(context, all);
    const std::vector<std::int32_t> drawn = pelsOf(bitmap);
    const TestFile file("gif");
    bitmap.writeToFile(file.name.c_str(), IGBitmap::gif);
    const std::vector<std::int32_t> read = pelsOf(bitmap.loadFromFile(file.name.c_str(), -1));

    long others = 0;
    int farthest = 0;
    // Pels of the ground are counted as soon as they differ at all. For the others the greatest
    // distance in one of the three parts is kept: 200 that comes back as 131 is 69 away and would
    // just pass.
    for (std::size_t i = 0; i < drawn.size(); ++i)
        if (drawn[i] == ground.asRGBLong())
            others += read[i] != drawn[i];
        else
            for (const int shift : {0, 8, 16})
                farthest = std::max(
                    farthest, std::abs((read[i] >> shift & 0xFF) - (drawn[i] >> shift & 0xFF)));
    CHECK(others < 256); // those beside the many colours may make up for them
    CHECK(farthest < 70);
}

TEST("two colours stay apart in files of black and white, however dark or light both are")
{
    const std::vector<std::int32_t> expected = [] {
        IGBitmap bitmap = colored(1);
        bitmap.setGraphicBundle(
            Bundle().setPenColor(IColor::white).setBackgroundColor(IColor::black));
        return pelsOf(bitmap);
    }();
    // By the usual weights the first two have a brightness of about 75 and 52, the others of about
    // 249 and 245. A fixed limit in the middle, at 128, would make each pair a single black or
    // white area, so the two must be compared with each other: the lighter becomes white.
    for (const auto& [light, dark] : {std::pair(IColor(182, 20, 75), IColor(53, 22, 208)),
                                      std::pair(IColor(255, 255, 200), IColor(230, 255, 230))}) {
        const TestFile file("xbm");
        IGBitmap bitmap = colored(1);
        bitmap.setGraphicBundle(Bundle().setPenColor(light).setBackgroundColor(dark));
        bitmap.writeToFile(file.name.c_str(), IGBitmap::xbitmap);
        CHECK(pelsOf(IGBitmap(file.name.c_str())) == expected);
    }
}

TEST("a PCX file of the version without colours has the standard ones")
{
    std::string contents(128, '\0');
    // A text given without s ends at its first zero byte, so bytes that contain zeros must come as
    // a string with its length.
    const auto put = [&](std::size_t place, std::string_view bytes) {
        contents.replace(place, bytes.size(), bytes);
    };
    put(0, "\x0A\x03\x01\x01"); // the version, runs, bits in a plane
    put(8, "\x01");             // the last column
    put(65, "\x04\x02");        // planes and their bytes
    const TestFile file("pcx");
    // Two bytes for each of the four planes. 0x40 stands for itself, being no run, and has the
    // second bit set: the left pel is 0 in all planes, colour 0 or black, and the right one 15,
    // white.
    file.write(contents + std::string("\x40\0\x40\0\x40\0\x40\0", 8));
    CHECK_EQUAL(pictureOf(IGBitmap(file.name.c_str())), "\n#.");

    // Two colours may be any, unless they are one.
    put(1, "\x05");
    put(65, "\x01");
    // The header's colours are still all zero. Both pels would be black, so such a table is passed
    // over for black and white.
    file.write(contents + "\x40\0"s);
    CHECK_EQUAL(pictureOf(IGBitmap(file.name.c_str())), "\n#.");
    // Two colours of three bytes each, red for 0 and blue for 1.
    put(16, "\xFF\0\0\0\0\xFF"s);
    file.write(contents + "\x40\0"s);
    CHECK_EQUAL(pictureOf(IGBitmap(file.name.c_str())), "\nrb");
}

// Pictures as other programs write them.
TEST("TIFF files of scanners and fax programs can be read")
{
    const char* const fax = "\n................................"
                            "\n....###.........#..............."
                            "\n...####...........###..........."
                            "\n..#####...##...................."
                            "\n#..............................."
                            "\n################################";
    // The numbers of the TIFF fields; a name without one follows that before it, so HEIGHT is 257
    // and ORIENTATION 274.
    enum Field {
        WIDTH = 256,
        HEIGHT,
        BITS,
        COMPRESSION,
        MEANING = 262,
        FILL_ORDER = 266,
        PLACES = 273,
        ORIENTATION,
        SAMPLES = 277,
        SIZES = 279,
        PLANES = 284,
        OPTIONS = 292,
    };
    using Fields = std::map<Field, unsigned>;
    // The orientation tells where the first stored row and column belong. From 5 on, rows become
    // columns: the stored 2 by 3 pels are shown as 3 by 2, so the size has to be given here and
    // can't be taken from the picture.
    const auto lying = [](unsigned orientation) {
        return Fields{{WIDTH, 2}, {HEIGHT, 3}, {BITS, 8}, {MEANING, 1}, {ORIENTATION, orientation}};
    };
    const std::vector<std::string> corner = {"\0\0\0\xFF\xFF\xFF"s};
    // Fields that a case doesn't name are derived from its picture or missing in the file, as BITS
    // is for the fax forms, which then have one bit. In "4 greys", 0x3C is 00 11 11 00, that is
    // black, white, white, black. In "planes" each strip holds one colour part of both pels: red
    // FF 00, green 00 00, blue 00 FF.
    const struct
    {
        const char* name;
        Fields fields;
        std::vector<std::string> strips;
        const char* picture;
    } cases[] = {
        {"fax runs",
         {{COMPRESSION, 2}},
         {"\x1B\xBA\x8B\x50\x86\x89\x00\x73\x8C\x40\x35\x43\x40\x35\x06\xA0"s},
         fax},
        {"group 3",
         {{COMPRESSION, 3}},
         {"\x00\x11\xB0\x01\xBA\x8B\x50\x01\x86\x89\x00\x02\xE7\x18\x80\x01\x35\x43\x40\x02"
          "\x6A\x0D\x40"s},
         fax},
        {"group 3, mixed",
         {{COMPRESSION, 3}, {OPTIONS, 1}},
         {"\x00\x18\xD8\x00\x8D\xC6\x8A\x00\x38\x68\x90\x00\x25\x31\x8C\x00\x66\xA8\x68\x00"
          "\x52\x0D\x46\xA0"s},
         fax},
        {"group 4",
         {{COMPRESSION, 4}},
         {"\x9B\x8D\x15\x44\x8F\x54\xC6\x30\x8A\x1A\x90\x6A\x35\x00\x10\x01"s},
         fax},
        {"deflated, reversed",
         {{COMPRESSION, 8}, {FILL_ORDER, 2}},
         {"\x1E\x39\x80\x18\x00\xE7\xFF\x00\x00\x00\x00\x70\x00\x01\x00\x78\x00\x1C\x00\x7C"
          "\x0C\x00\x00\x01\x00\x00\x00\xFF\xFF\xFF\xFF\x44\x70\xA0\xF3"s},
         fax},
        {"4 greys", {{BITS, 2}, {MEANING, 1}}, {"\x3C"}, "\n#..#"},
        {"grey and alpha", {{BITS, 8}, {SAMPLES, 2}, {MEANING, 1}}, {"\0\x7F\xFF\x7F"s}, "\n#."},
        {"corner 1", lying(1), corner, "\n##\n#.\n.."},
        {"corner 2", lying(2), corner, "\n##\n.#\n.."},
        {"corner 3", lying(3), corner, "\n..\n.#\n##"},
        {"corner 4", lying(4), corner, "\n..\n#.\n##"},
        {"corner 5", lying(5), corner, "\n##.\n#.."},
        {"corner 6", lying(6), corner, "\n.##\n..#"},
        {"corner 7", lying(7), corner, "\n..#\n.##"},
        {"corner 8", lying(8), corner, "\n#..\n##."},
        {"planes",
         {{BITS, 8}, {SAMPLES, 3}, {MEANING, 2}, {PLANES, 2}},
         {"\xFF\0"s, "\0\0"s, "\0\xFF"s},
         "\nrb"},
    };
    // Takes the first bytes as they lie in memory, lowest first, which is what "II" at the start
    // of the file announces: 256 in 2 bytes is 00 01.
    const auto number = [](unsigned value, unsigned length) {
        return std::string(reinterpret_cast<const char*>(&value), length);
    };
    for (const auto& [name, special, strips, picture] : cases) {
        check::Case label(name);
        const std::string_view text(picture);
        const unsigned height = static_cast<unsigned>(std::ranges::count(text, '\n'));
        // Each row has its line break in front: 198 characters in 6 rows are 33 each, and so 32
        // pels.
        Fields fields = {{WIDTH, text.size() / height - 1},
                         {HEIGHT, height},
                         {MEANING, 0},
                         {PLACES, 0},
                         {SIZES, 0}};
        // Comes after the derived values, so that a case can replace them.
        for (const auto& [field, value] : special)
            fields[field] = value;
        std::string data;
        // The data begins behind the 8 bytes of the header. Three strips of 2 bytes lie at 8, 10
        // and 12, packed as 0x0C0A08. The field has 4 bytes, so there may be four strips at most,
        // and none may begin beyond 255.
        for (unsigned i = 0; i < strips.size(); ++i) { // a byte for each place and size
            fields[PLACES] |= (8 + data.size()) << 8 * i;
            fields[SIZES] |= strips[i].size() << 8 * i;
            data += strips[i];
        }
        std::string contents =
            "II*\0"s + number(8 + data.size(), 4) + data + number(fields.size(), 2);
        // The map yields the fields by ascending number, the order that TIFF demands. Each takes
        // 12 bytes: number, type, count and value. Type 1 is a byte, for the packed lists, and
        // type 4 a number of 4 bytes.
        for (const auto& [field, value] : fields) {
            const bool isList = field == PLACES || field == SIZES;
            contents += number(field, 2) + number(isList ? 1 : 4, 2) +
                        number(isList ? strips.size() : 1, 4) + number(value, 4);
        }
        const TestFile file("tif");
        file.write(contents);
        CHECK_EQUAL(pictureOf(IGBitmap(file.name.c_str())), picture);
    }
}

TEST("a device that takes no picture stays")
{
    const TestFile file("bmp");
    // Everything written to this device fails for lack of room. Cleaning up after the failure may
    // remove a broken file of its own, but not what was there and is no ordinary file.
    std::filesystem::create_symlink("/dev/full", file.name);
    CHECK_THROWS(IAccessError, colored(24).writeToFile(file.name.c_str(), IGBitmap::bmp));
    CHECK(std::filesystem::is_symlink(file.name));
}

TEST("a picture stays when there is no room for the new one")
{
    const TestFile file("bmp");
    IGBitmap bitmap = corner();
    bitmap.writeToFile(file.name.c_str(), IGBitmap::bmp);
    {
        // The limit lets one byte through and the rest fail. Its signal is ignored meanwhile, as
        // it would end the whole test program instead of giving an error.
        const FullDisk full;
        CHECK_THROWS(IAccessError, colored(24).writeToFile(file.name.c_str(), IGBitmap::bmp));
    }
    CHECK_EQUAL(pictureOf(IGBitmap(file.name.c_str())), pictureOf(bitmap));
}

TEST("what is no ordinary file is no picture, and nobody waits for it")
{
    const TestFile pipe("bmp"), endless("gif");
    // Opening a pipe for reading normally waits for a writer, and none comes; the other file never
    // ends. A reader that tried either would hang here and not fail.
    mkfifo(pipe.name.c_str(), 0600);
    std::filesystem::create_symlink("/dev/zero", endless.name);
    CHECK_THROWS(IAccessError, IGBitmap(pipe.name.c_str()));
    CHECK_THROWS(IAccessError, IGBitmap(endless.name.c_str()));
}

TEST("a BMP file that puts its colours elsewhere in a pel is refused, not shown in wrong ones")
{
    const TestFile file("bmp");
    const auto write = [&](std::uint32_t red, std::uint32_t blue) {
        // The colours' places are given as masks behind the 40 bytes of the header, so the single
        // pel lies at 14 + 40 + 12 = 66. With the usual masks 0x123456 is read as it stands; with
        // red and blue exchanged it would have to become 0x563412.
        const std::uint32_t words[] = {70, 0, 66, 40, 1,   1,      1 | 32 << 16, 3,       4,
                                       0,  0, 0,  0,  red, 0xFF00, blue,         0x123456};
        file.write("BM" + std::string(reinterpret_cast<const char*>(words), sizeof words));
    };
    write(0xFF0000, 0xFF);
    CHECK(pelsOf(IGBitmap(file.name.c_str())) == std::vector<std::int32_t>{0x123456});
    write(0xFF, 0xFF0000);
    CHECK_THROWS(IAccessError, IGBitmap(file.name.c_str()));
}

TEST("a BMP file may begin with the top row, as many programs write it")
{
    const TestFile file("bmp");
    IGBitmap picture = colored(24);
    picture.writeToFile(file.name.c_str(), IGBitmap::bmp);
    const auto height = static_cast<std::int32_t>(-picture.size().height());
    std::string contents = file.contents();
    // The height is at 14 + 4 + 4 = 22, which is no multiple of 4, hence the copying byte by byte.
    // Its negative value says that the top row comes first. The rows themselves stay as they are,
    // so the same data now shows the picture upside down.
    std::memcpy(&contents[22], &height, sizeof height);
    file.write(contents);
    CHECK(pelsOf(IGBitmap(file.name.c_str())) == pelsOf(picture.reflectVertically()));
}

TEST("a file that is too small for its picture is damaged, even when it ends as it should")
{
    const TestFile file("bmp");
    // Claims 16000 by 16000 pels in runs, with a table of one colour. The data is two bytes long,
    // 0 and 1, the mark for the end of a picture: formally complete, but with nothing in it for
    // 256 million pels.
    const std::uint32_t words[] = {60, 0, 58, 40, 16000, 16000, 1 | 8 << 16, 1, 2, 0, 0, 1, 0, 0};
    file.write("BM" + std::string(reinterpret_cast<const char*>(words), sizeof words) +
               std::string("\0\1", 2));
    CHECK_THROWS(IAccessError, IGBitmap(file.name.c_str()));
}

TEST("damaged files are errors, and nothing worse")
{
    for (const auto& [extension, format, depths] : fileTypes) {
        check::Case label(extension);
        const TestFile file(extension);
        for (unsigned bits : depths) {
            colored(bits).writeToFile(file.name.c_str(), format);
            const std::string whole = file.contents();
            // The first 64 bytes are damaged one by one, since the header is there, and the rest
            // at about 20 places to keep the test short: 2406 bytes give steps of 121. The 1 keeps
            // the step from being 0 in files below 20 bytes.
            const unsigned step = whole.size() / 20 + 1;
            for (unsigned place = 0; place < whole.size(); place += place < 64 ? 1 : step) {
                std::string changed = whole;
                changed[place] = static_cast<char>(~changed[place]);
                // First the file cut off before this place, which at 0 leaves it empty, then the
                // whole with all bits of one byte inverted.
                for (const std::string& damaged : {whole.substr(0, place), changed}) {
                    file.write(damaged);
                    try {
                        // Either outcome is fine, as a changed pel is still a picture. What counts
                        // is that nothing but an IException comes out.
                        const IGBitmap bitmap(file.name.c_str(), format);
                    } catch (const IException&) {
                    }
                }
            }
        }
    }
    CHECK_THROWS(IAccessError, IGBitmap("nowhere.bmp"));
    CHECK_THROWS(IAccessError, IGBitmap("nowhere"));
}
