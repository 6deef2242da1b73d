/*
 * Loads, converts, turns and draws bitmaps, going back and forth between images in memory and
 * bitmaps of the window system with imageOf() and bitmapOf(). The member bitmap is what is drawn.
 * When a view option has reduced its colours, allColors holds the full picture, and changes start
 * from that one so that losses do not add up. Changes end in show(), which takes over the new
 * bitmap and reduces it again if need be. The mask and opaque part for transparent drawing are
 * dropped at each change and made anew by the next drawing that needs them.
 */
#include "igbitmap.hpp"
#include "graphiclook.h"
#include "icoordsy.hpp"
#include "ierrinfo.hpp"
#include "iexcept.hpp"
#include "igbcache.hpp"
#include "imagecolors.h"
#include "imagefile.h"
#include "imsgtext.hpp"
#include "ireslib.hpp"
#include "librarymessages.h"
#include "platform/graphics/graphics.h"
#include "platform/graphics/pictures/resourcepicture.h"
#include "require.h"
#include "windowspace.h"
#include <algorithm>

static void requireDone(bool isDone, const IString& call, const ICaller& caller)
{
    require(isDone, call, IExceptionLocation::in("igbitmap", caller));
}

namespace {
// Lets an error about a file go the way of captured errors, with the file's name in front of the
// message text.
struct ImageFileError : public ICapturedError
{
    ImageFileError(unsigned long message, const char* fileName)
    {
        id = message;
        isFound = true;
        setText(nullptr, IString(fileName) + ": " + IBase::messageText(message));
    }
};
}

// Does what reads, writes or makes images, and throws their errors as exceptions.
template <class Action>
static auto withImages(const ICaller& caller, const Action& action, const char* fileName = nullptr)
{
    try {
        return action();
    } catch (const IImageError& error) {
        // Only with a file name can the text say which file it was; otherwise the plain library
        // message is thrown. Exceptions of other types pass through unchanged.
        if (fileName)
            IException::throwError(
                ImageFileError(error.message, fileName), IExceptionLocation::in("igbitmap", caller),
                IException::accessError, IException::recoverable, IException::classLibraryGroup);
        IException::throwLibraryError(error.message, IExceptionLocation::in("igbitmap", caller),
                                      IException::accessError);
        throw;
    }
}

// ---- Images and bitmaps

static BitmapInfo infoOf(const IImage& image)
{
    BitmapInfo info{.header = {.length = sizeof info.header,
                               .width = static_cast<std::uint32_t>(image.width()),
                               .height = static_cast<std::uint32_t>(image.height()),
                               .planes = 1,
                               .bits = static_cast<std::uint16_t>(image.bits())}};
    for (unsigned i = 0; i < std::size(info.colors); ++i) {
        const std::uint32_t color = image.palette[i];
        // The conversion keeps the low byte of each shifted value: 0x336699 gives blue 0x99, green
        // 0x66 and red 0x33.
        info.colors[i] = {.blue = static_cast<std::uint8_t>(color),
                          .green = static_cast<std::uint8_t>(color >> 8),
                          .red = static_cast<std::uint8_t>(color >> 16)};
    }
    return info;
}

// The image is used up: one of 24 bits gives its pels away to the bitmap. What is still needed of
// it must be read before the call. The caller gets a bare handle and has to pass it to shared() or
// show().
static BitmapHandle bitmapOf(IImage&& image, const ICaller& caller)
{
    const BitmapInfo info = infoOf(image);
    const BitmapHandle bitmap =
        image.bits() == 24
            ? bitmapOfPels(image.takePels(), ISize(image.width(), image.height()).asSIZEL())
            : GpiCreateBitmap(IGraphicContext().handle(), &info.header,
                              BITMAP_WITH_DATA | BITMAP_WITH_COLORS, image.data(), &info);
    requireDone(bitmap, "GpiCreateBitmap", caller);
    return bitmap;
}

static IImage imageOf(BitmapHandle bitmap, const ICaller& caller)
{
    BitmapHeader header{.length = sizeof header};
    requireDone(GpiQueryBitmapInfoHeader(bitmap, &header), "GpiQueryBitmapInfoHeader", caller);
    IImage image(header.width, header.height, header.bits);
    if (header.bits == 24) {
        const std::uint32_t* const pels = pelsOfBitmap(bitmap);
        // Writes all rows in one run, beginning with row height - 1, which therefore stands first
        // in the image's memory. The highest byte of each pel is cleared, so that colours can be
        // compared as plain numbers.
        std::transform(pels, pels + image.width() * image.height(),
                       image.fullRow(image.height() - 1),
                       [](std::uint32_t pel) { return pel & 0xFFFFFF; });
        return image;
    }
    // Gives the query the wanted layout. Its colours are only those of the empty image and are
    // read back after the call.
    BitmapInfo info = infoOf(image);

    const IGraphicContext sheet;
    GpiSetBitmap(sheet.handle(), bitmap);
    GpiQueryBitmapBits(sheet.handle(), 0, static_cast<std::int32_t>(image.height()), image.data(),
                       &info);
    // A bitmap can be in only one presentation space at a time, so it is let go as soon as its
    // bits are read.
    GpiSetBitmap(sheet.handle(), 0);
    for (unsigned i = 0; i < std::size(info.colors); ++i)
        image.palette[i] =
            info.colors[i].red << 16 | info.colors[i].green << 8 | info.colors[i].blue;
    return image;
}

// A bitmap that goes with the last of its handles.
static IBitmapHandle shared(BitmapHandle bitmap, const IString& name = {},
                            bool isFromResource = false)
{
    // With noResource the entry's constructor notes that the picture is from no resource, so the
    // flag is set afterwards. It tells a changed picture of a resource from others.
    auto* entry = new IGBitmapCache::Entry(IGBitmapCache::noResource, bitmap, name);
    entry->isFromResource = isFromResource;
    // The entry has to be in the table before the return makes a handle object of the bitmap,
    // since these count their uses in it.
    IResourceLibrary::bitmapRefTable().add(entry);
    return bitmap;
}

static bool isFromResource(const IBitmapHandle& bitmap)
{
    // A bitmap that is not in the table counts as not from a resource.
    const IGBitmapCache::Entry* entry = IResourceLibrary::bitmapRefTable().findByHandle(bitmap);
    return entry && entry->isFromResource;
}

static IBitmapHandle blackBitmap(const ISize& size, unsigned bits, const ICaller& caller)
{
    const BitmapHeader header = {.length = sizeof header,
                                 .width = static_cast<std::uint32_t>(size.width()),
                                 .height = static_cast<std::uint32_t>(size.height()),
                                 .planes = 1,
                                 .bits = static_cast<std::uint16_t>(bits)};
    const BitmapHandle bitmap =
        GpiCreateBitmap(IGraphicContext().handle(), &header, 0, nullptr, nullptr);
    requireDone(bitmap, "GpiCreateBitmap", caller);
    return shared(bitmap);
}

// A part of a bitmap, in another size if that of the target is one.
static BitmapHandle partOf(const IBitmapHandle& from, const IRectangle& area, const ISize& size,
                           long rasterOperation, const ICaller& caller)
{
    const BitmapHandle part = similarBitmap(from, size.asSIZEL());
    requireDone(part, "GpiCreateBitmap", caller);
    // The target's corners both lie within it, hence the 1 taken off: a size of 100 by 50 gives
    // (0, 0) and (99, 49). The source's corners follow, and where the two areas differ in size the
    // picture is stretched or shrunk.
    const PelPoint points[] = {{0, 0},
                               (IPoint(size) - IPoint(1, 1)).asPOINTL(),
                               area.bottomLeft().asPOINTL(),
                               area.topRight().asPOINTL()};
    const IGraphicContext sheet;
    GpiSetBitmap(sheet.handle(), part);
    requireDone(GpiWCBitBlt(sheet.handle(), from, std::size(points), points,
                            static_cast<std::int32_t>(rasterOperation), SHRINK_IGNORE),
                "GpiWCBitBlt", caller);
    return part;
}

// The picture in the colours of a display with few of them; nothing when it needs no others. Two
// colours are the pen's and the background's, whatever these are.
static std::optional<IImage> modMapToDisplay(const IImage& image, IGBitmap::ViewOption option)
{
    if (option == IGBitmap::normal || image.bits() == 1)
        return std::nullopt;
    // Stays 0 if the query fails, which like any depth not listed below leaves the picture as it
    // is.
    std::int32_t displayBits = 0;
    DevQueryCaps(GpiQueryDevice(IWindowSpace()), CAPS_COLOR_BITCOUNT, 1, &displayBits);
    const IColorMethod method =
        option == IGBitmap::halftone ? IColorMethod::halftone : IColorMethod::errorDiffusion;
    switch (displayBits) {
    case 1:
        return modConvertBpp(image, IColorMapping::blackAndWhite, method);
    case 4:
        return modConvertBpp(image, IColorMapping::sixteenColors, method);
    case 8:
        return modConvertBpp(image, IColorMapping::sevenByEightByFour, method);
    case 15:
        // The bits for red, green and blue add up to the depth: 5 + 5 + 5 here, 5 + 6 + 5 in the
        // next case.
        return modConvertBpp(image, IColorMapping::highBits, method, {5, 5, 5});
    case 16:
        return modConvertBpp(image, IColorMapping::highBits, method, {5, 6, 5});
    }
    return std::nullopt;
}

// A picture in two colours is drawn in the pen's and the background's.
IImage IGBitmap::image() const
{
    // Starts from the full picture, so that files, transparency and new view options do not work
    // on reduced colours.
    IImage image = imageOf(allColors ? allColors : bitmap, "IGBitmap::image() const");
    const IGraphicBundle colors = graphicBundle();
    // Both colours must be set, otherwise the bitmap's own stay. Entry 0 is the background and
    // entry 1 the pen, as in loadFile().
    if (image.bits() == 1 && colors.hasPenColor() && colors.hasBackgroundColor())
        image.palette = {static_cast<std::uint32_t>(colors.backgroundColor().asRGBLong()),
                         static_cast<std::uint32_t>(colors.penColor().asRGBLong())};
    return image;
}

void IGBitmap::show(unsigned long newBitmap, const IString& name)
{
    constexpr auto function = "IGBitmap::show(unsigned long,const IString&)";
    // Asked before the member is replaced, so that a changed picture still counts as one from a
    // resource.
    const bool isFromResource = ::isFromResource(bitmap);
    // Owned from here on: if the reduction below throws, the new bitmap goes with this handle.
    const IBitmapHandle whole = shared(static_cast<BitmapHandle>(newBitmap), name, isFromResource);
    std::optional<IImage> reduced;
    if (view != normal)
        reduced = modMapToDisplay(imageOf(static_cast<BitmapHandle>(newBitmap), function), view);
    // Empty when nothing was reduced, which elsewhere means that bitmap itself is the full
    // picture.
    allColors = reduced ? whole : IBitmapHandle();
    bitmap =
        reduced ? shared(bitmapOf(std::move(*reduced), function), name, isFromResource) : whole;
    // Both were cut from the old picture.
    mask = opaquePart = {};
}

// ---- Making

IGBitmap::IGBitmap(const IBitmapHandle& bitmap) : bitmap(bitmap) {}

IGBitmap::IGBitmap(unsigned long resourceId) : IGBitmap(IResourceId(resourceId)) {}

IGBitmap::IGBitmap(const IResourceId& resource)
    : bitmap(resource.resourceLibrary().loadBitmap(resource.id()))
{}

IGBitmap::IGBitmap(const IString& fileName) { loadFile(fileName, anyImageType); }

IGBitmap::IGBitmap(const IString& fileName, ImageFormat format) : format(format)
{
    // A number that is no format is read as bmp.
    loadFile(fileName, isImageFormat(format) ? format : bmp);
}

// The numbers of file types are those of the formats up to ILBM files.
IGBitmap& IGBitmap::loadFromFile(const IString& fileName, int type)
{
    constexpr int xbitmapType = 11, spriteType = 12, noType = -2;
    // 11 and 12 are translated, other numbers up to iff go through unchanged, and larger ones
    // become noType.
    loadFile(fileName, type == xbitmapType  ? xbitmap
                       : type == spriteType ? sprite
                       : type <= iff        ? type
                                            : noType);
    return *this;
}

void IGBitmap::loadFile(const IString& fileName, int type)
{
    constexpr auto function = "IGBitmap::loadFromFile(const IString&,int)";
    IImage image = withImages(
        function, [&] { return readImageFile(fileName, type); }, fileName);
    if (isImageFormat(type))
        format = static_cast<ImageFormat>(type);
    const auto color = [&](unsigned index) {
        const std::uint32_t rgb = image.palette[index];
        return IColor(rgb >> 16, rgb >> 8, rgb);
    };
    // The colours and the depth are read now because bitmapOf() uses up the image.
    const IColor dark = color(0), light = color(1);
    const bool hasTwoColors = image.bits() == 1;
    show(bitmapOf(std::move(image), function), fileName);
    if (hasTwoColors)
        setGraphicBundle(graphicBundle().setPenColor(light).setBackgroundColor(dark));
}

static IRectangle withPels(const IRectangle& area)
{
    // At least one pel each way, since a bitmap cannot be empty: an area 0 wide and 20 high is
    // taken as 1 by 20.
    return {area.bottomLeft(), ISize(area.size().maximum({1, 1}))};
}

IGBitmap::IGBitmap(const IGBitmap& other, const IRectangle& wanted, long rasterOperation)
{
    const IRectangle area = withPels(wanted);
    constexpr auto function = "IGBitmap::IGBitmap(const IGBitmap&,const IRectangle&,long)";
    bitmap = shared(partOf(other.bitmap, area, area.size(), rasterOperation, function));
}

IGBitmap::IGBitmap(const IGraphicContext& context, const IRectangle& wanted)
{
    const IRectangle area = withPels(wanted);
    constexpr auto function = "IGBitmap::IGBitmap(const IGraphicContext&,const IRectangle&)";
    // Room for one pair of planes and bits. The first that the device names is the one that suits
    // it best.
    std::int32_t planesAndBits[2] = {};
    GpiQueryDeviceBitmapFormats(context.handle(), std::size(planesAndBits), planesAndBits);
    bitmap = blackBitmap(area.size(), planesAndBits[1], function);

    // Two corners of the target and one of the source, so nothing is scaled. Unlike in partOf(),
    // the upper right corner lies just outside, and the full size is given.
    const PelPoint points[] = {
        {0, 0}, IPoint(area.size()).asPOINTL(), area.bottomLeft().asPOINTL()};
    const IGraphicContext sheet;
    GpiSetBitmap(sheet.handle(), bitmap);
    requireDone(GpiBitBlt(sheet.handle(), context.handle(), std::size(points), points, ROP_SRCCOPY,
                          SHRINK_IGNORE),
                "GpiBitBlt", function);
}

IBitmapHandle IGBitmap::copyBitmap(const IBitmapHandle& bitmap)
{
    constexpr auto function = "IGBitmap::copyBitmap(const IBitmapHandle&)";
    // An order is the place where reading starts, the step along a row of the result and the step
    // to its next row. This one keeps all pels where they are.
    const BitmapHandle copy =
        reorderedBitmap(static_cast<BitmapHandle>(bitmap), {{0, 0}, {1, 0}, {0, 1}});
    requireDone(copy, "GpiCreateBitmap", function);
    return copy;
}

IBitmapHandle IGBitmap::tryToLoadBitmap(unsigned long id, const IModuleHandle& module,
                                        const ISize& size)
{
    // A failed load gives a null handle, for callers that can do without the bitmap; loadBitmap()
    // throws instead.
    return GpiLoadBitmap(IGraphicContext().handle(), module, id, size.width(), size.height());
}

IBitmapHandle IGBitmap::loadBitmap(unsigned long id, const IModuleHandle& module, const ISize& size)
{
    const IBitmapHandle bitmap = tryToLoadBitmap(id, module, size);
    // The id goes into the name of the call, so that the error tells which bitmap is missing.
    requireDone(bitmap, "GpiLoadBitmapId: " + IString(id) + " ",
                "IGBitmap::loadBitmap(unsigned long,const IModuleHandle&,const ISize&)");
    return bitmap;
}

IGBitmap& IGBitmap::writeToFile(const IString& fileName, ImageFormat format)
{
    withImages(
        "IGBitmap::writeToFile(const IString&,ImageFormat)",
        [&] { writeImageFile(image(), fileName, isImageFormat(format) ? format : bmp); }, fileName);
    return *this;
}

// ---- Changing

ISize IGBitmap::size() const
{
    BitmapHeaderShort header{};
    requireDone(GpiQueryBitmapParameters(bitmap, &header), "GpiQueryBitmapParameters",
                "IGBitmap::size() const");
    return {header.width, header.height};
}

IGBitmap& IGBitmap::sizeTo(const ISize& wanted)
{
    constexpr auto function = "IGBitmap::sizeTo(const ISize&)";
    const ISize newSize(wanted.maximum({1, 1}));
    const ISize old = size();
    // Avoids a needless copy and keeps the mask that may have been made.
    if (newSize == old)
        return *this;
    // Asked before the bitmap is made, so a size that is refused leaves the picture unchanged.
    withImages(function, [&] { IImage::refuseTooLarge(newSize.width(), newSize.height()); });
    // Only a reference to a member, which show() replaces; it must not be used after that.
    const IBitmapHandle& whole = allColors ? allColors : bitmap;
    const BitmapHandle sized =
        partOf(whole, IRectangle(IPoint(), old), newSize, copySource, function);
    withImages(function, [&] { show(sized); });
    return *this;
}

IGBitmap& IGBitmap::reorder(const PelOrder& order)
{
    constexpr auto function = "IGBitmap::reorder(const PelOrder&)";
    const IBitmapHandle& whole = allColors ? allColors : bitmap;
    // The result is a new bitmap, so the old one is intact if this fails.
    const BitmapHandle reordered = reorderedBitmap(static_cast<BitmapHandle>(whole), order);
    requireDone(reordered, "GpiCreateBitmap", function);
    withImages(function, [&] { show(reordered); });
    return *this;
}

// The last pel's place; rows count from the bottom up.
static PelPoint endOf(const IGBitmap& bitmap)
{
    return (IPoint(bitmap.size()) - IPoint(1, 1)).asPOINTL();
}

IGBitmap& IGBitmap::reflectHorizontally()
{
    return reorder({{endOf(*this).x, 0}, {-1, 0}, {0, 1}});
}
// Begins in the last row and goes down: with 50 rows, row 0 of the result is row 49 of the
// picture.
IGBitmap& IGBitmap::reflectVertically() { return reorder({{0, endOf(*this).y}, {1, 0}, {0, -1}}); }
IGBitmap& IGBitmap::transpose() { return reorder({{0, 0}, {0, 1}, {1, 0}}); }
// For a picture 3 wide and 2 high, pel (0, 0) of the result comes from (2, 0), (1, 0) from (2, 1)
// and (0, 1) from (1, 0). So the lower right corner comes to the lower left, and width and height
// change places.
IGBitmap& IGBitmap::rotateBy90() { return reorder({{endOf(*this).x, 0}, {0, 1}, {-1, 0}}); }
IGBitmap& IGBitmap::rotateBy180() { return reorder({endOf(*this), {-1, 0}, {0, -1}}); }
// Begins at the upper left corner and reads downwards along each row of the result, the opposite
// way to rotateBy90().
IGBitmap& IGBitmap::rotateBy270() { return reorder({{0, endOf(*this).y}, {0, -1}, {1, 0}}); }

IGBitmap& IGBitmap::setViewOption(ViewOption option)
{
    if (option == view)
        return *this;
    constexpr auto function = "IGBitmap::setViewOption(ViewOption)";
    // A copy, not a reference as in sizeTo(), because both members are assigned while it is still
    // needed.
    const IBitmapHandle whole = allColors ? allColors : bitmap;
    withImages(function, [&] {
        // image() gives the full picture, so going from one option to another does not reduce
        // colours twice. With nothing to reduce, the full picture itself is shown again.
        std::optional<IImage> reduced = modMapToDisplay(image(), option);
        bitmap = reduced
                     ? shared(bitmapOf(std::move(*reduced), function), {}, isFromResource(whole))
                     : whole;
        allColors = reduced ? whole : IBitmapHandle();
    });
    // Set only after the conversion, so that an error leaves the old option in force.
    view = option;
    mask = opaquePart = {};
    return *this;
}

// ---- Drawing

IGBitmap& IGBitmap::setTransparentColor(const IColor& color)
{
    transparent = color;
    // The cut depends on the colour, so the next drawing has to make it again.
    mask = opaquePart = {};
    return *this;
}
IGBitmap& IGBitmap::resetTransparentColor()
{
    transparent.reset();
    mask = opaquePart = {};
    return *this;
}
// Without a transparent colour the answer is that of index 0, so it does not tell whether one is
// set.
IColor IGBitmap::transparentColor() const { return transparent.value_or(IColor(0l)); }

void IGBitmap::cutOut() const
{
    constexpr std::uint32_t black = 0, white = 0xFFFFFF;
    constexpr auto function = "IGBitmap::cutOut() const";
    const IImage whole = image();
    std::optional<IImage> reduced;
    // What is transparent is decided in the full colours, where the colour can be met exactly; the
    // pels that stay are taken from the reduced picture.
    if (allColors)
        reduced = imageOf(bitmap, function);
    const IImage& shown = reduced ? *reduced : whole;
    const auto color = static_cast<std::uint32_t>(transparent->asRGBLong());
    // In a picture from a resource, bare paper is transparent too, cut to the 24 bits that
    // colorAt() is compared in. For others this repeats the colour and adds nothing.
    const std::uint32_t paper = isFromResource(bitmap) ? BARE_PAPER & white : color;
    IImage hole(whole.width(), whole.height(), 24), rest(whole.width(), whole.height(), 24);
    for (long y = 0; y < whole.height(); ++y)
        for (long x = 0; x < whole.width(); ++x) {
            const std::uint32_t pel = whole.colorAt(x, y);
            const bool isHole = pel == color || pel == paper;
            // For the hole, the target and white is the target, and or black leaves it. Elsewhere
            // the target and black is black, and or the pel gives the pel.
            hole.setPel(x, y, isHole ? white : black);
            rest.setPel(x, y, isHole ? black : shown.colorAt(x, y));
        }
    // Kept in the object, so that later drawings need not look at each pel again.
    mask = shared(bitmapOf(std::move(hole), function));
    opaquePart = shared(bitmapOf(std::move(rest), function));
}

static bool isCountedDownwards(const IGraphicContext& context)
{
    // A context without a height of its own to count from is drawn on as it is.
    return ICoordinateOrigin::isConversionNeeded() && context.recoordHeight();
}

IGraphicContext& IGBitmap::drawOn(IGraphicContext& context) const
{
    return drawOn(context, copySource);
}

IGraphicContext& IGBitmap::drawOn(IGraphicContext& context, long rasterOperation) const
{
    const ISize all = size();
    IPoint corner = place;
    // The place then means the upper edge, counted from the top. In a context 200 high, a bitmap
    // 50 high at 20 has its lower edge at 200 - 50 - 20 = 130.
    if (isCountedDownwards(context))
        corner.setY(context.recoordHeight() - all.height() - place.y());
    // The target's last corner is within the bitmap, the source's just past it: 100 by 50 pels at
    // (10, 130) go to (109, 179) from (0, 0) to (100, 50).
    return draw(context, {corner, corner + all - IPoint(1, 1), {}, IPoint(all)}, rasterOperation,
                SHRINK_IGNORE);
}

IGraphicContext& IGBitmap::drawOn(IGraphicContext& context, const IPoint& targetLowerLeft,
                                  const IPoint& targetUpperRight, const IPoint& sourceLowerLeft,
                                  const IPoint& sourceUpperRight, long rasterOperation,
                                  CompressMode mode) const
{
    // A mode other than these two is taken as or.
    const std::uint32_t option = mode == compressAnd      ? SHRINK_AND
                                 : mode == compressIgnore ? SHRINK_IGNORE
                                                          : SHRINK_OR;
    if (!isCountedDownwards(context))
        return draw(context, {targetLowerLeft, targetUpperRight, sourceLowerLeft, sourceUpperRight},
                    rasterOperation, option);

    // Both parts stand on their heads, the source within the bitmap.
    const long height = context.recoordHeight();
    // In a context 200 high, the heights 20 and 80 become 180 and 120. The lower corner is now the
    // upper one, which is why the corners are asked from the rectangle again below.
    const IRectangle target(targetLowerLeft.x(), height - targetLowerLeft.y(), targetUpperRight.x(),
                            height - targetUpperRight.y());
    const IRectangle source =
        ICoordinateOrigin::toNative({sourceLowerLeft, sourceUpperRight}, size());
    return draw(context,
                {target.bottomLeft(), target.topRight(), source.bottomLeft(), source.topRight()},
                rasterOperation, option);
}

IGraphicContext& IGBitmap::draw(IGraphicContext& context, const std::array<IPoint, 4>& points,
                                long rasterOperation, unsigned option) const
{
    constexpr auto function = "IGBitmap::draw(IGraphicContext&,long,void*,unsigned long)";
    std::array<PelPoint, 4> places;
    std::ranges::transform(points, places.begin(), &IPoint::asPOINTL);
    const IGraphicBundle own = graphicBundle();
    // With a pen or background colour of its own, the bitmap asks for the colours of the space
    // instead of those it was made with.
    if (own.hasPenColor() || own.hasBackgroundColor())
        option |= IN_SPACE_COLORS;
    const auto copy = [&](const IBitmapHandle& from, long operation, unsigned shrinkOption) {
        const std::int32_t answer =
            GpiWCBitBlt(context.handle(), from, std::size(places), places.data(),
                        static_cast<std::int32_t>(operation), shrinkOption);
        requireDone(answer != DRAW_ERROR, "GpiWCBitBlt", function);
        // Drawing is const, but a hit is noted in the object. In transparent drawing either of the
        // two copies can report it.
        if (answer == DRAW_HIT && isHitTestingEnabled())
            const_cast<IGBitmap*>(this)->setHit(true);
    };

    // Needs a name to last through all copies below; a temporary would be gone after this line.
    const IGraphicLook look(context, *this);
    // Only a plain copy can leave out a colour. Other raster operations draw the whole picture,
    // even with a transparent colour set.
    if (!transparent || rasterOperation != copySource) {
        copy(bitmap, rasterOperation, option);
        return context;
    }
    if (!mask)
        withImages(function, [&] { cutOut(); });
    // The mask must come first: it blackens the place of the picture and keeps the rest, and the
    // second copy fills the black. The other way round it would wipe out the picture. The shrink
    // option and colours of the space are not used, as both parts already have their final
    // colours.
    copy(mask, ROP_SRCAND, SHRINK_IGNORE);
    copy(opaquePart, ROP_SRCPAINT, SHRINK_IGNORE);
    return context;
}

IPointerHandle IGBitmap::asPointerHandle() const
{
    constexpr auto function = "IGBitmap::asPointerHandle() const";
    // The mask is black everywhere: nothing shows through.
    const IBitmapHandle black = blackBitmap({size().width(), 2 * size().height()}, 8, function);
    // The mask is twice as high as the picture because a pointer's mask has two halves, one for
    // and and one for exclusive or. The record holds bare handles, so the owners of both bitmaps
    // have to last until the pointer is made.
    const PointerInfo info = {.isPointer = true,
                              .mask = static_cast<BitmapHandle>(black),
                              .color = static_cast<BitmapHandle>(bitmap)};
    const PointerHandle pointer = WinCreatePointerIndirect(WINDOW_DESKTOP, &info);
    requireDone(pointer, "WinCreatePointerIndirect", function);
    return pointer;
}
