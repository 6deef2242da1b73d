/*
 * Wraps one GPI presentation space that may come from a memory device, a window or the caller. The
 * way it was obtained is kept as a kind in Data, whose destructor decides by it what to give back.
 * Constructors get a space first and then call initialize, which puts it into RGB mode and applies
 * the default bundle. Pen, mix and clip settings live in the space itself and are read back from
 * it, while fill settings and the draw operation are just remembered in Data. Changes of the page
 * go through setPage, which saves the attributes and puts them back.
 */
#include "igrafctx.hpp"
#include "icoordsy.hpp"
#include "igrafdat.h"
#include "igregion.hpp"
#include "ithread.hpp"
#include "iwindow.hpp"
#include "platform/window/window.h"
#include <algorithm>
#include <iterator>

IGraphicBundle::Values& IGraphicContext::defaults()
{
    // Allocated once and not deleted, so contexts that live until the static objects are destroyed
    // can still read it. Callers get a modifiable reference; initialize reads it, so a change
    // reaches contexts made afterwards.
    static IGraphicBundle::Values& values = *new IGraphicBundle::Values;
    return values;
}

// ---- Life

IGraphicContext::IGraphicContext() : data(std::make_unique<Data>(Data::memory))
{
    // The empty size leaves the page size to GPI. No bitmap is selected here, unlike in the
    // constructor that takes a size.
    createMemorySpace({}, "IGraphicContext::IGraphicContext()", 513);
    initialize();
}

IGraphicContext::IGraphicContext(const ISize& size) : data(std::make_unique<Data>(Data::memory))
{
    constexpr auto function = "IGraphicContext::IGraphicContext(const ISize&)";
    createMemorySpace(size, function, 610);
    initialize();

    // One plane of 24 bits holds full RGB values, in keeping with the colour mode that initialize
    // sets. The length field tells GPI which form of the header it gets.
    const BitmapHeader header = {.length = sizeof header,
                                 .width = static_cast<std::uint32_t>(size.width()),
                                 .height = static_cast<std::uint32_t>(size.height()),
                                 .planes = 1,
                                 .bits = 24};
    data->bitmap = GpiCreateBitmap(data->space, &header, 0, nullptr, nullptr);
    // Throwing here leaks nothing of the space: data is already a complete member, so its
    // destructor runs and closes space and device, skipping the bitmap because it is 0.
    if (!data->bitmap)
        IException::throwGUIError("GpiCreateBitmap", {"igrafctx", function, 628});
    GpiSetBitmap(data->space, data->bitmap);
}

IGraphicContext::IGraphicContext(const IWindowHandle& window)
    : data(std::make_unique<Data>(Data::window))
{
    // WinGetScreenPS gives a space for drawing anywhere on the screen, WinGetPS one for a single
    // window. WinReleasePS takes back both, so one kind is enough for the destructor.
    const bool isDesktop = window == IWindow::desktopWindow()->handle();
    data->space = isDesktop ? WinGetScreenPS(WINDOW_DESKTOP) : WinGetPS(window);
    initialize();
}

IGraphicContext::IGraphicContext(const IPresSpaceHandle& space)
    : data(std::make_unique<Data>(Data::borrowed))
{
    // The space stays the caller's, and the destructor does not close it. Its colour table and
    // attributes are overwritten by initialize, however, and are not put back later.
    data->space = space;
    initialize();
}

// Opens the device before the space, as the space is tied to it at creation. The function and line
// belong to the calling constructor, so that an error names that one and not this helper.
void IGraphicContext::createMemorySpace(const ISize& size, const char* function, unsigned long line)
{
    const auto anchorBlock = static_cast<std::uint32_t>(IThread::current().anchorBlock());
    // Device data of five entries, of which just the second, the driver's name, is filled in. The
    // count passed to DevOpenDC is taken from the array and follows its length.
    const char* const driver[] = {nullptr, "DISPLAY", nullptr, nullptr, nullptr};
    data->device = DevOpenDC(anchorBlock, DEVICE_MEMORY, "*", std::size(driver), driver, 0);
    if (!data->device)
        IException::throwGUIError("DevOpenDC", {"igrafctx", function, line});

    const PelSize page = size.asSIZEL();
    // A micro space has to be associated with its device when it is created. That is why the
    // destructor undoes the association before it closes either of them.
    data->space =
        GpiCreatePS(anchorBlock, data->device, &page, UNITS_PELS | SPACE_MICRO | SPACE_ASSOCIATE);
    if (!data->space)
        IException::throwGUIError("GpiCreatePS", {"igrafctx", function, line});
}

IGraphicContext& IGraphicContext::initialize()
{
    // Must come before the bundle is applied: the colour setters pass RGB values, which the space
    // would otherwise take as indexes into its colour table.
    GpiCreateLogColorTable(data->space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    return setGraphicBundle(IGraphicBundle(defaults(), IGraphicBundle::all));
}

IGraphicContext::~IGraphicContext() = default;

// Undoes the set-up while the space still exists: first the font, then the bitmap, and the space
// itself last. A borrowed space matches neither kind tested below and stays open.
IGraphicContext::Data::~Data()
{
    // An exception that left a destructor would end the program, so a failure to release the font
    // is logged and the rest is still given back.
    try {
        if (font)
            font->endUsingFont(space);
    } catch (IException& exception) {
        exception.logExceptionData();
    }
    if (bitmap) {
        // GPI refuses to delete a bitmap that is still selected in a space, so it is taken out
        // first.
        GpiSetBitmap(space, 0);
        GpiDeleteBitmap(bitmap);
    }
    if (kind == window)
        WinReleasePS(space);
    if (kind == memory) {
        // The order counts: a device context can't be closed while a space is associated with it.
        GpiAssociate(space, 0);
        GpiDestroyPS(space);
        DevCloseDC(device);
    }
}

IPresSpaceHandle IGraphicContext::handle() const { return data->space; }

// ---- Attributes

// The window system's number for each value of an enumeration, in the enumeration's order.
constexpr std::int32_t mixes[] = {
    MIX_OR,       MIX_OVERPAINT,     MIX_XOR,          MIX_LEAVE_ALONE,   MIX_AND,
    MIX_SUBTRACT, MIX_MASK_SRC_NOT,  MIX_ZERO,         MIX_NOT_MERGE_SRC, MIX_NOT_XOR_SRC,
    MIX_INVERT,   MIX_MERGE_SRC_NOT, MIX_NOT_COPY_SRC, MIX_MERGE_NOT_SRC, MIX_NOT_MASK_SRC,
    MIX_ONE};
// The position of an entry is the enumerator's value, in both directions: numberOf uses it as an
// index and valueOf returns it. Adding or moving an entry here needs the same change in the
// enumeration, otherwise setters and getters silently mean something else.
constexpr std::int32_t backgroundMixes[] = {MIX_LEAVE_ALONE, MIX_OVERPAINT, MIX_OR, MIX_XOR};
constexpr std::int32_t lineTypes[] = {LINE_SOLID,           LINE_DOT,        LINE_SHORT_DASH,
                                      LINE_DASH_DOT,        LINE_DOUBLE_DOT, LINE_LONG_DASH,
                                      LINE_DASH_DOUBLE_DOT, LINE_ALTERNATE,  LINE_INVISIBLE};
constexpr std::int32_t lineEnds[] = {END_FLAT, END_SQUARE, END_ROUND};
constexpr std::int32_t lineJoins[] = {JOIN_BEVEL, JOIN_ROUND, JOIN_MITRE};
// Page units in the order of MappingMode. They share one options word with other flags, so values
// read from the space are masked with UNITS_MASK before they are looked up here.
constexpr std::int32_t units[] = {UNITS_PELS,        UNITS_LOW_METRIC,   UNITS_HIGH_METRIC,
                                  UNITS_LOW_ENGLISH, UNITS_HIGH_ENGLISH, UNITS_TWIPS,
                                  UNITS_ARBITRARY};

// Turns an enumerator into the window system's number. The limit is deduced from the array, so it
// grows with the table; for lineEnds, 2 gives END_ROUND and 3 goes to assertParameter. As value is
// unsigned, a negative enumerator becomes a huge number and is caught by the same test.
template <std::size_t count>
static std::int32_t numberOf(unsigned value, const std::int32_t (&numbers)[count],
                             const char* function)
{
    if (value >= count)
        IException::assertParameter("value is in the enumeration",
                                    {"igrafctx", function, __LINE__});
    return numbers[value];
}

// Numbers that a context never sets count as the default.
template <class Value, std::size_t count>
static Value valueOf(std::int32_t number, const std::int32_t (&numbers)[count], Value standard)
{
    // The reverse of numberOf: the position found is the enumerator. JOIN_ROUND, for instance, is
    // found at position 1 of lineJoins and gives the joining style with value 1.
    const auto* found = std::ranges::find(numbers, number);
    return found == std::end(numbers) ? standard : static_cast<Value>(found - numbers);
}

// Asks the space what a colour number stands for and splits the answer into its parts: 0x112233
// becomes red 0x11, green 0x22 and blue 0x33. The result -1 means failure and must be caught
// before the split, which would make white of it.
static IColor colorOf(SpaceHandle space, std::int32_t number, const char* function,
                      unsigned long line)
{
    const std::int32_t rgb = GpiQueryRGBColor(space, 0, number);
    requireDone(rgb != -1, "GpiQueryRGBColor", function, line);
    return IColor(rgb >> 16 & 0xFF, rgb >> 8 & 0xFF, rgb & 0xFF);
}

IGraphicContext& IGraphicContext::setPenColor(const IColor& color)
{
    requireDone(GpiSetColor(data->space, color.asRGBLong()), "GpiSetColor",
                "IGraphicContext::setPenColor(const IColor&)", 2293);
    return *this;
}

IColor IGraphicContext::penColor() const
{
    constexpr auto function = "IGraphicContext::penColor() const";
    const std::int32_t color = GpiQueryColor(data->space);
    requireDone(color != COLOR_ERROR, "GpiQueryColor", function, 2201);
    // COLOR_DEFAULT is a special number and not an RGB value, so it is answered from the default
    // colour without asking colorOf. The error value is sorted out before that.
    return color == COLOR_DEFAULT ? defaultPenColor() : colorOf(data->space, color, function, 2216);
}

IGraphicContext& IGraphicContext::setBackgroundColor(const IColor& color)
{
    requireDone(GpiSetBackColor(data->space, color.asRGBLong()), "GpiSetBackColor",
                "IGraphicContext::setBackgroundColor(const IColor&)", 2309);
    return *this;
}

IColor IGraphicContext::backgroundColor() const
{
    constexpr auto function = "IGraphicContext::backgroundColor() const";
    const std::int32_t color = GpiQueryBackColor(data->space);
    requireDone(color != COLOR_ERROR, "GpiQueryBackColor", function, 2238);
    // Same treatment as for the pen: the special default number must not be split up as if it were
    // RGB.
    return color == COLOR_DEFAULT ? defaultBackgroundColor()
                                  : colorOf(data->space, color, function, 2252);
}

IGraphicContext& IGraphicContext::setFillColor(const IColor& color)
{
    // Remembered here and not sent to the space, so the pen colour stays as it is. Code that fills
    // an area has to fetch this value through fillColor.
    data->fillColor = color;
    return *this;
}
IColor IGraphicContext::fillColor() const { return data->fillColor; }

IGraphicContext& IGraphicContext::setFillPattern(unsigned long pattern)
{
    // Stored unchecked, unlike the pen pattern, which setPenPattern hands to the space at once.
    data->fillPattern = pattern;
    return *this;
}
unsigned long IGraphicContext::fillPattern() const { return data->fillPattern; }

IGraphicContext& IGraphicContext::setDrawOperation(IGraphicBundle::DrawOperation operation)
{
    data->drawOperation = operation;
    return *this;
}
IGraphicBundle::DrawOperation IGraphicContext::drawOperation() const { return data->drawOperation; }

IGraphicContext& IGraphicContext::setMixMode(IGraphicBundle::MixMode mode)
{
    constexpr auto function = "IGraphicContext::setMixMode(IGraphicBundle::MixMode)";
    // The enumerator is checked and translated by numberOf before GPI sees it, so a value outside
    // the enumeration is reported as a bad parameter and not as a GPI error.
    requireDone(GpiSetMix(data->space, numberOf(mode, mixes, function)), "GpiSetMix", function,
                2425);
    return *this;
}

IGraphicBundle::MixMode IGraphicContext::mixMode() const
{
    const std::int32_t mix = GpiQueryMix(data->space);
    requireDone(mix != MIX_ERROR, "GpiQueryMix", "IGraphicContext::mixMode() const", 2478);
    return valueOf(mix, mixes, IGraphicBundle::overPaint);
}

IGraphicContext& IGraphicContext::setBackgroundMixMode(IGraphicBundle::BackgroundMixMode mode)
{
    constexpr auto function =
        "IGraphicContext::setBackgroundMixMode(IGraphicBundle::BackgroundMixMode)";
    requireDone(GpiSetBackMix(data->space, numberOf(mode, backgroundMixes, function)),
                "GpiSetBackMix", function, 2460);
    return *this;
}

IGraphicBundle::BackgroundMixMode IGraphicContext::backgroundMixMode() const
{
    const std::int32_t mix = GpiQueryBackMix(data->space);
    requireDone(mix != MIX_ERROR, "GpiQueryBackMix", "IGraphicContext::backgroundMixMode() const",
                2596);
    // A space whose background mix was not set reports a number outside the table, which then
    // reads as leaving the background alone.
    return valueOf(mix, backgroundMixes, IGraphicBundle::backgroundLeaveAlone);
}

IGraphicContext& IGraphicContext::setPenType(IGraphicBundle::PenType type)
{
    constexpr auto function = "IGraphicContext::setPenType(IGraphicBundle::PenType)";
    requireDone(GpiSetLineType(data->space, numberOf(type, lineTypes, function)), "GpiSetLineType",
                function, 2726);
    return *this;
}

IGraphicBundle::PenType IGraphicContext::penType() const
{
    const std::int32_t type = GpiQueryLineType(data->space);
    requireDone(type != -1, "GpiQueryLineType", "IGraphicContext::penType() const", 2744);
    return valueOf(type, lineTypes, IGraphicBundle::solid);
}

IGraphicContext& IGraphicContext::setPenEndingStyle(IGraphicBundle::PenEndingStyle style)
{
    constexpr auto function = "IGraphicContext::setPenEndingStyle(IGraphicBundle::PenEndingStyle)";
    requireDone(GpiSetLineEnd(data->space, numberOf(style, lineEnds, function)), "GpiSetLineEnd",
                function, 2838);
    return *this;
}

IGraphicBundle::PenEndingStyle IGraphicContext::penEndingStyle() const
{
    const std::int32_t end = GpiQueryLineEnd(data->space);
    requireDone(end != -1, "GpiQueryLineEnd", "IGraphicContext::penEndingStyle() const", 2856);
    return valueOf(end, lineEnds, IGraphicBundle::flat);
}

IGraphicContext& IGraphicContext::setPenJoiningStyle(IGraphicBundle::PenJoiningStyle style)
{
    constexpr auto function =
        "IGraphicContext::setPenJoiningStyle(IGraphicBundle::PenJoiningStyle)";
    requireDone(GpiSetLineJoin(data->space, numberOf(style, lineJoins, function)), "GpiSetLineJoin",
                function, 2898);
    return *this;
}

IGraphicBundle::PenJoiningStyle IGraphicContext::penJoiningStyle() const
{
    const std::int32_t join = GpiQueryLineJoin(data->space);
    requireDone(join != -1, "GpiQueryLineJoin", "IGraphicContext::penJoiningStyle() const", 2916);
    return valueOf(join, lineJoins, IGraphicBundle::bevel);
}

IGraphicContext& IGraphicContext::setPenWidth(unsigned long width)
{
    // This is the geometric width, which is measured in world coordinates and scales with the
    // transform. GPI applies it to paths that are stroked, not to plainly drawn lines.
    requireDone(GpiSetLineWidthGeom(data->space, static_cast<std::int32_t>(width)),
                "GpiSetLineWidthGeom", "IGraphicContext::setPenWidth(unsigned long)", 2791);
    return *this;
}

unsigned long IGraphicContext::penWidth() const
{
    const std::int32_t width = GpiQueryLineWidthGeom(data->space);
    requireDone(width != -1, "GpiQueryLineWidthGeom", "IGraphicContext::penWidth() const", 2808);
    return width;
}

IGraphicContext& IGraphicContext::setPenPattern(unsigned long pattern)
{
    // One parameter carries two things: values up to diagonalHatched are numbers of built-in
    // patterns, and larger ones are bitmap handles.
    if (pattern > IGraphicBundle::diagonalHatched) {
        usePatternBitmap(pattern);
        return *this;
    }
    // Back to the built-in set first, because the pattern number is looked up in the set that is
    // current, which may still be that of a bitmap. The bitmap keeps its id, so choosing it again
    // later is cheap.
    GpiSetPatternSet(data->space, 0);
    requireDone(GpiSetPattern(data->space, static_cast<std::int32_t>(pattern)), "GpiSetPattern",
                "IGraphicContext::setPenPattern(unsigned long)", 3025);
    return *this;
}

// Tags the bitmap with the lowest free id of the space.
void IGraphicContext::usePatternBitmap(unsigned long bitmap)
{
    // Local ids of a space run from 1 to 254; 0 stands for the built-in set. The arrays below are
    // sized by it.
    constexpr std::int32_t lastId = 254;

    // The bitmap still has its id from an earlier call, so selecting that set is enough.
    if (data->patternSet && data->pattern == bitmap) {
        GpiSetPatternSet(data->space, data->patternSet);
        return;
    }
    // One tagged bitmap is remembered at a time. The old id is given up before the search, which
    // can then find it free again.
    if (data->patternSet)
        GpiDeleteSetId(data->space, data->patternSet);
    // Cleared right away, so that leaving early below does not keep an id that was just given up.
    data->patternSet = 0;

    std::int32_t types[lastId], ids[lastId];
    char names[lastId][8];
    // The clamp turns a negative error result into 0 and keeps the query within the arrays. With
    // no ids in use the query is skipped and the search ends at 1.
    const std::int32_t count = std::clamp(GpiQueryNumberSetIds(data->space), 0, lastId);
    if (count && !GpiQuerySetIds(data->space, count, types, names, ids))
        return;

    // Fonts and bitmaps share these ids, hence the search instead of a fixed number. With 1, 2 and
    // 4 taken it stops at 3. There are at most 254 entries, so it ends at 255 at the latest, which
    // the check after it rejects.
    std::int32_t id = 1;
    while (std::find(ids, ids + count, id) != ids + count)
        ++id;
    requireDone(id <= lastId, "GpiSetPattern local id exhausted",
                "IGraphicContext::setPenPattern(unsigned long)", 3004);

    // Both are recorded together, since the shortcut at the top and patternInUse rely on the id
    // and the handle belonging to each other. The bitmap must get its id before that id can be
    // selected as a pattern set.
    data->patternSet = id;
    data->pattern = IBitmapHandle(bitmap);
    GpiSetBitmapId(data->space, static_cast<BitmapHandle>(bitmap), id);
    GpiSetPatternSet(data->space, id);
}

unsigned long IGraphicContext::penPattern() const
{
    // Gives the symbol number, which selecting a bitmap does not change. Use patternInUse to learn
    // about a bitmap.
    const std::int32_t pattern = GpiQueryPattern(data->space);
    requireDone(pattern != -1, "GpiQueryPattern", "IGraphicContext::penPattern() const", 2631);
    return pattern;
}

unsigned long IGraphicContext::patternInUse() const
{
    // A remembered id alone proves nothing, as it outlives a switch to a built-in pattern. If a
    // bitmap has id 1 and setPenPattern then chose a built-in one, the current set is 0 and
    // penPattern answers. Either result can be passed back to setPenPattern.
    const bool isBitmap = data->patternSet && GpiQueryPatternSet(data->space) == data->patternSet;
    return isBitmap ? data->pattern.value() : penPattern();
}

IGraphicContext& IGraphicContext::setPatternOrigin(const IPoint& origin)
{
    const PelPoint point = origin.asPOINTL();
    requireDone(GpiSetPatternRefPoint(data->space, &point), "GpiSetPatternRefPoint",
                "IGraphicContext::setPatternOrigin(const IPoint&)", 2946);
    return *this;
}

IPoint IGraphicContext::patternOrigin() const
{
    PelPoint point;
    requireDone(GpiQueryPatternRefPoint(data->space, &point), "GpiQueryPatternRefPoint",
                "IGraphicContext::patternOrigin() const", 2659);
    return point;
}

IGraphicContext& IGraphicContext::setGraphicBundle(const IGraphicBundle& bundle)
{
// Expands to one test and one setter call per attribute in the list, so an attribute needs
// matching has, set and getter names. Attributes that the bundle lacks keep their present value in
// the space.
#define APPLY_ATTRIBUTE(Type, name, Name, bit)                                                     \
    if (bundle.has##Name())                                                                        \
        set##Name(bundle.name());
    IGRAPHIC_ATTRIBUTES(APPLY_ATTRIBUTE)
#undef APPLY_ATTRIBUTE
    return *this;
}

IGraphicBundle IGraphicContext::graphicBundle() const { return IGraphicBundle(*this); }

// ---- Font

IGraphicContext& IGraphicContext::setFont(const IFont& font)
{
    // The old font has to leave the space before the new one enters. The context keeps an IFont of
    // its own, so the caller's object need not stay alive.
    resetFont();
    data->font.emplace(font).beginUsingFont(handle());
    return *this;
}

IGraphicContext& IGraphicContext::resetFont()
{
    // The font is told to let go of the space before it is destroyed. Without a font this does
    // nothing, so it can be called repeatedly.
    if (data->font)
        data->font->endUsingFont(handle());
    data->font.reset();
    return *this;
}

// With no font set here, the answer is built from what the space currently uses.
IFont IGraphicContext::font() const { return data->font ? *data->font : IFont(handle()); }

IBase::Boolean IGraphicContext::hasFont() const
{
    // Asks the space and not data, so a font that was selected there by other means counts too.
    // Set 0 is the default font.
    const std::int32_t set = GpiQueryCharSet(data->space);
    requireDone(set != -1, "GpiQueryCharSet", "IGraphicContext::hasFont() const", 2158);
    return set != 0;
}

// ---- Page

void IGraphicContext::setPage(const ISize& size, unsigned long options)
{
    // Read before GpiSetPS, which may reset the attributes to GPI's own defaults; they are written
    // back at the end.
    const IGraphicBundle attributes(*this);
    const PelSize page = size.asSIZEL();
    requireDone(GpiSetPS(data->space, &page, static_cast<std::uint32_t>(options)), "GpiSetPS",
                "IGCData::setPS(IGraphicContext&,SIZEL,unsigned long)", 143);
    // A reset space has lost its RGB mode. It must return before the bundle does, as the colours
    // in the bundle are RGB values.
    GpiCreateLogColorTable(data->space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    if (!(options & SPACE_KEEP_ATTRIBUTES)) { // pattern and font are gone
        // Forgetting the id makes usePatternBitmap tag the bitmap anew. Otherwise, its shortcut
        // would select an id that the space no longer knows. The font is ended and begun again for
        // the same reason, and both happen before the bundle is applied.
        data->patternSet = 0;
        if (data->font)
            data->font->endUsingFont(handle()).beginUsingFont(handle());
    }
    setGraphicBundle(attributes);
}

// An unknown mode counts pels.
IGraphicContext& IGraphicContext::setMappingMode(MappingMode mode)
{
    ISize size;
    // An arbitrary page has no unit of its own; its scale follows from the page size, so the size
    // of a full screen window is used. In the other modes the size stays empty and GPI chooses it.
    if (mode == arbitrary)
        size = {WinQuerySysValue(WINDOW_DESKTOP, SV_CXFULLSCREEN),
                WinQuerySysValue(WINDOW_DESKTOP, SV_CYFULLSCREEN)};
    // The comparison also keeps the index inside the table. SPACE_KEEP_ATTRIBUTES is not passed,
    // so setPage takes its longer way and renews pattern and font.
    setPage(size, units[mode <= arbitrary ? mode : pels]);
    return *this;
}

IGraphicContext::MappingMode IGraphicContext::mappingMode() const
{
    PelSize page;
    // GpiQueryPS returns the options of the space, and the mask removes what is not a unit. The
    // page size has to be fetched along with them but is not needed.
    return valueOf(GpiQueryPS(data->space, &page) & UNITS_MASK, units, pels);
}

IGraphicContext& IGraphicContext::setPageSize(const ISize& size)
{
    PelSize page;
    // Keeps the present unit and changes just the size. With SPACE_KEEP_ATTRIBUTES the pattern id
    // and the font stay valid.
    setPage(size, (GpiQueryPS(data->space, &page) & UNITS_MASK) | SPACE_KEEP_ATTRIBUTES);
    return *this;
}

ISize IGraphicContext::pageSize() const
{
    PelSize page = {};
    GpiQueryPS(data->space, &page);
    return page;
}

IGraphicContext& IGraphicContext::setPageViewport(const IRectangle& viewport)
{
    const PelRect rectangle = viewport.asRECTL();
    GpiSetPageViewport(data->space, &rectangle);
    return *this;
}

IRectangle IGraphicContext::pageViewport() const
{
    PelRect rectangle = {};
    GpiQueryPageViewport(data->space, &rectangle);
    return rectangle;
}

// ---- Clipping and transform

IGraphicContext& IGraphicContext::setClipRegion(const IRegionHandle& region)
{
    // Receives the region that was in use until now. It is not destroyed here, so that remains a
    // task for its creator. GPI reserves the new region while it clips, so it can't be used in
    // other region calls until it is replaced or cleared.
    RegionHandle previous;
    requireDone(GpiSetClipRegion(data->space, region, &previous), "GpiSetClipRegion",
                "IGraphicContext::setClipRegion(const IRegionHandle&)", 3055);
    return *this;
}

IGraphicContext& IGraphicContext::setClipRegion(const IGRegion& region)
{
    return setClipRegion(region.handle());
}

IGraphicContext& IGraphicContext::clearClipRegion()
{
    RegionHandle previous;
    // The handle 0 removes clipping and frees the former region for use or destruction by its
    // creator.
    requireDone(GpiSetClipRegion(data->space, 0, &previous), "GpiSetClipRegion",
                "IGraphicContext::clearClipRegion()", 3084);
    return *this;
}

IRegionHandle IGraphicContext::clipRegion() const
{
    const RegionHandle region = GpiQueryClipRegion(data->space);
    requireDone(region != REGION_ERROR, "GpiQueryClipRegion", "IGraphicContext::clipRegion() const",
                3105);
    return region;
}

IGraphicContext& IGraphicContext::setWorldTransformMatrix(const ITransformMatrix& matrix,
                                                          IGraphic::TransformMethod method)
{
    // The number of matrix elements handed over, here the full 3 by 3. The method goes to GPI
    // without a table, so its enumerators must have GPI's own values.
    constexpr std::int32_t elements = 9;
    const TransformMatrix record = matrix.asMatrixRecord();
    requireDone(GpiSetModelTransformMatrix(data->space, elements, &record, method),
                "GpiSetModelTransformMatrix",
                "IGraphicContext::setWorldTransformMatrix(const ITransformMatrix&,"
                "IGraphic::TransformMethod)",
                3134);
    return *this;
}

ITransformMatrix IGraphicContext::worldTransformMatrix() const
{
    constexpr std::int32_t elements = 9;
    TransformMatrix record;
    requireDone(GpiQueryModelTransformMatrix(data->space, elements, &record),
                "GpiQueryModelTransformMatrix", "IGraphicContext::worldTransformMatrix() const",
                3151);
    return ITransformMatrix(record);
}

// ---- Measuring

IGraphicContext& IGraphicContext::startBoundaryAccumulation()
{
    // From here on drawing is measured and not shown, until endBoundaryAccumulation. The reset
    // comes last and discards what earlier accumulations left behind.
    GpiSetDrawControl(data->space, DRAW_DISPLAY, false);
    GpiSetDrawControl(data->space, DRAW_BOUNDARY, true);
    GpiResetBoundaryData(data->space);
    return *this;
}

IRectangle IGraphicContext::endBoundaryAccumulation()
{
    // Read before the controls go back to normal drawing.
    PelRect boundary = {};
    GpiQueryBoundaryData(data->space, &boundary);
    GpiSetDrawControl(data->space, DRAW_DISPLAY, true);
    GpiSetDrawControl(data->space, DRAW_BOUNDARY, false);
    // When nothing was drawn, GPI reports edges in reversed order, which becomes an empty
    // rectangle. So does a boundary without height, such as one from 10 to 50 across with bottom
    // and top both 20.
    const bool isArea = boundary.left < boundary.right && boundary.bottom < boundary.top;
    return isArea ? IRectangle(boundary) : IRectangle();
}

IGraphicContext& IGraphicContext::startHitTest()
{
    // Drawing calls now show nothing and report by their result whether they touch the pick
    // aperture. Its place and size should therefore be set before drawing, and endHitTest must
    // follow to make output visible again.
    GpiSetDrawControl(data->space, DRAW_DISPLAY, false);
    GpiSetDrawControl(data->space, DRAW_CORRELATE, true);
    return *this;
}

IGraphicContext& IGraphicContext::endHitTest()
{
    GpiSetDrawControl(data->space, DRAW_DISPLAY, true);
    GpiSetDrawControl(data->space, DRAW_CORRELATE, false);
    return *this;
}

IGraphicContext& IGraphicContext::setHitPoint(const IPoint& point)
{
    PelPoint center = point.asPOINTL();
    // The point comes in device coordinates but the aperture lies on the page, so it is converted
    // with the page in force now. Set it again after changing the page or viewport. For the same
    // reason hitPoint returns page coordinates, not the point passed in.
    GpiConvert(data->space, SPACE_DEVICE, SPACE_PAGE, 1, &center);
    GpiSetPickAperturePosition(data->space, &center);
    return *this;
}

IPoint IGraphicContext::hitPoint() const
{
    PelPoint center = {};
    GpiQueryPickAperturePosition(data->space, &center);
    return center;
}

IGraphicContext& IGraphicContext::setHitApertureSize(const ISize& size)
{
    // Makes GPI take the size from the record and not use its default aperture.
    constexpr std::int32_t sizeIsGiven = 2;
    const PelSize aperture = size.asSIZEL();
    GpiSetPickApertureSize(data->space, sizeIsGiven, &aperture);
    return *this;
}

ISize IGraphicContext::hitApertureSize() const
{
    PelSize aperture = {};
    GpiQueryPickApertureSize(data->space, &aperture);
    return aperture;
}

IGraphicContext& IGraphicContext::setRecoordHeight(long height)
{
    data->recoordHeight = height;
    // Noted at the moment the height is set; a later change of the coordinate origin is not seen
    // until the next call.
    data->isMirrored = ICoordinateOrigin::isConversionNeeded();
    return *this;
}
long IGraphicContext::recoordHeight() const { return data->recoordHeight; }
