/*
 * Gives contexts a presentation space to draw in and passes their font, page, clipping, transform
 * and measuring settings on to Gpi. The constructors differ in where the space comes from: a
 * memory device, a window or the caller. Each then runs initialize(), which needs the space to be
 * there. Data keeps what has to be given back, and its destructor does so according to the kind of
 * space. Most settings live in the space itself and are read back from there, while the font and
 * the mirroring height are held in Data.
 */
#include "igrafctx.hpp"
#include "icoordsy.hpp"
#include "igrafctx_data.h"
#include "igregion.hpp"
#include "ithread.hpp"
#include "iwindow.hpp"
#include "platform/window/window.h"

IGraphicBundle::Values& IGraphicContext::defaults()
{
    // Made at the first call and never deleted, so it can still be used by destructors that run at
    // the end of the program. All contexts share it.
    static IGraphicBundle::Values& values = *new IGraphicBundle::Values;
    return values;
}

// ---- Life

IGraphicContext::IGraphicContext() : data(std::make_unique<Data>(Data::memory))
{
    createMemorySpace({}, "IGraphicContext::IGraphicContext()", 513);
    initialize();
}

IGraphicContext::IGraphicContext(const ISize& wanted) : data(std::make_unique<Data>(Data::memory))
{
    constexpr auto function = "IGraphicContext::IGraphicContext(const ISize&)";
    const ISize size(wanted.maximum({1, 1}));
    createMemorySpace(size, function, 610);
    initialize();

    const BitmapHeader header = {.length = sizeof header,
                                 .width = static_cast<std::uint32_t>(size.width()),
                                 .height = static_cast<std::uint32_t>(size.height()),
                                 .planes = 1,
                                 .bits = 24};
    data->bitmap = GpiCreateBitmap(data->space, &header, 0, nullptr, nullptr);
    if (!data->bitmap)
        IException::throwGUIError("GpiCreateBitmap",
                                  IExceptionLocation::in("igrafctx", function, 628));
    // Drawing in a memory space needs a bitmap selected into it. ~Data() has to take it out again
    // before deleting it.
    GpiSetBitmap(data->space, data->bitmap);
}

IGraphicContext::IGraphicContext(const IWindowHandle& window)
    : data(std::make_unique<Data>(Data::window))
{
    const bool isDesktop = window == IWindow::desktopWindow()->handle();
    // Either kind of space goes back through WinReleasePS() in ~Data().
    data->space = isDesktop ? WinGetScreenPS(WINDOW_DESKTOP) : WinGetPS(window);
    initialize();
}

IGraphicContext::IGraphicContext(const IPresSpaceHandle& space)
    : data(std::make_unique<Data>(Data::borrowed))
{
    // As a borrowed space it is neither released nor destroyed by ~Data(), which only removes the
    // font and pattern set of this context from it.
    data->space = space;
    initialize();
}

void IGraphicContext::createMemorySpace(const ISize& size, const char* function, unsigned long line)
{
    const auto anchorBlock = static_cast<std::uint32_t>(IThread::current().anchorBlock());
    const char* const driver[] = {nullptr, "DISPLAY", nullptr, nullptr, nullptr};
    // Kept in data at once: if a later step throws, the constructor's data member is destroyed and
    // its destructor closes the device. The function and line passed in only name the calling
    // constructor in the exception.
    data->device = DevOpenDC(anchorBlock, DEVICE_MEMORY, "*", std::size(driver), driver, 0);
    if (!data->device)
        IException::throwGUIError("DevOpenDC", IExceptionLocation::in("igrafctx", function, line));

    const PelSize page = size.asSIZEL();
    data->space =
        GpiCreatePS(anchorBlock, data->device, &page, UNITS_PELS | SPACE_MICRO | SPACE_ASSOCIATE);
    if (!data->space)
        IException::throwGUIError("GpiCreatePS",
                                  IExceptionLocation::in("igrafctx", function, line));
}

IGraphicContext& IGraphicContext::initialize()
{
    // Makes the space read colours as RGB values instead of indices, so it has to come before the
    // attributes are set.
    GpiCreateLogColorTable(data->space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    return setGraphicBundle(IGraphicBundle(defaults(), IGraphicBundle::all));
}

IGraphicContext::~IGraphicContext() = default;

IGraphicContext::Data::~Data()
{
    // The font goes first, while the space still exists. An exception must not leave a destructor,
    // so it is logged.
    try {
        if (font)
            font->endUsingFont(space);
    } catch (IException& exception) {
        exception.logExceptionData();
    }
    if (patternSet) { // a lent space has few ids
        // A set can't be deleted while it is the current one, so the space returns to its default
        // set first. Another set chosen in the meantime stays.
        if (GpiQueryPatternSet(space) == patternSet)
            GpiSetPatternSet(space, 0);
        GpiDeleteSetId(space, patternSet);
    }
    if (bitmap) {
        // A bitmap that is still selected into a space can't be deleted.
        GpiSetBitmap(space, 0);
        GpiDeleteBitmap(bitmap);
    }
    if (kind == window)
        WinReleasePS(space);
    if (kind == memory) {
        // The reverse of createMemorySpace(): the space is parted from its device before either of
        // them goes.
        GpiAssociate(space, 0);
        GpiDestroyPS(space);
        DevCloseDC(device);
    }
}

IPresSpaceHandle IGraphicContext::handle() const { return data->space; }

// ---- Font

IGraphicContext& IGraphicContext::setFont(const IFont& font)
{
    // The old font must end its use of the space before emplace() destroys it. The copy in data is
    // the one that resetFont() and ~Data() end later.
    resetFont();
    data->font.emplace(font).beginUsingFont(handle());
    return *this;
}

IGraphicContext& IGraphicContext::resetFont()
{
    if (data->font)
        data->font->endUsingFont(handle());
    data->font.reset();
    return *this;
}

IFont IGraphicContext::font() const { return data->font ? *data->font : IFont(handle()); }

IBase::Boolean IGraphicContext::hasFont() const
{
    // Asks the space, not data->font, so a font that somebody else selected there counts too. Set
    // 0 is the default font, -1 an error.
    const std::int32_t set = GpiQueryCharSet(data->space);
    requireDone(set != -1, "GpiQueryCharSet", "IGraphicContext::hasFont() const", 2158);
    return set != 0;
}

// ---- Page

// In the order of the mapping modes.
constexpr std::int32_t units[] = {UNITS_PELS,        UNITS_LOW_METRIC,   UNITS_HIGH_METRIC,
                                  UNITS_LOW_ENGLISH, UNITS_HIGH_ENGLISH, UNITS_TWIPS,
                                  UNITS_ARBITRARY};

void IGraphicContext::setPage(const ISize& size, unsigned long options)
{
    // GpiSetPS() resets the space, so the attributes are saved first and set again at the end,
    // after the colour table that their colours rely on.
    const IGraphicBundle attributes(*this);
    const PelSize page = size.asSIZEL();
    requireDone(GpiSetPS(data->space, &page, static_cast<std::uint32_t>(options)), "GpiSetPS",
                "IGCData::setPS(IGraphicContext&,SIZEL,unsigned long)", 143);
    GpiCreateLogColorTable(data->space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    // The old set id must be forgotten, or ~Data() would delete an id that is no longer this
    // context's. The font is ended and begun again to get back into the space.
    if (!(options & SPACE_KEEP_ATTRIBUTES)) { // pattern and font are gone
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
    if (mode == arbitrary)
        size = {WinQuerySysValue(WINDOW_DESKTOP, SV_CXFULLSCREEN),
                WinQuerySysValue(WINDOW_DESKTOP, SV_CYFULLSCREEN)};
    // The mode is an index into units, so both must keep the same order. As the option to keep
    // attributes is not passed, setPage() takes its longer way and renews the font.
    setPage(size, units[mode <= arbitrary ? mode : pels]);
    return *this;
}

IGraphicContext::MappingMode IGraphicContext::mappingMode() const
{
    PelSize page;
    return valueOf(GpiQueryPS(data->space, &page) & UNITS_MASK, units, pels);
}

IGraphicContext& IGraphicContext::setPageSize(const ISize& size)
{
    PelSize page;
    // Takes the present units from the space, so only the size changes. The old size that the
    // query also writes to page is not used.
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
    // Gpi hands back the region that was set before. It is dropped, not destroyed, as it belongs
    // to its owner.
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
    requireDone(GpiSetClipRegion(data->space, 0, &previous), "GpiSetClipRegion",
                "IGraphicContext::clearClipRegion()", 3084);
    return *this;
}

IRegionHandle IGraphicContext::clipRegion() const
{
    const RegionHandle region = GpiQueryClipRegion(data->space);
    // A handle of 0 passes: it only means that no region is set.
    requireDone(region != REGION_ERROR, "GpiQueryClipRegion", "IGraphicContext::clipRegion() const",
                3105);
    return region;
}

IGraphicContext& IGraphicContext::setWorldTransformMatrix(const ITransformMatrix& matrix,
                                                          IGraphic::TransformMethod method)
{
    constexpr std::int32_t elements = 9;
    const TransformMatrix record = matrix.asMatrixRecord();
    // The method goes to Gpi as it is, so the values of TransformMethod must be the ones Gpi
    // expects. Nine elements are the whole 3 by 3 matrix.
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
    GpiSetDrawControl(data->space, DRAW_DISPLAY, false);
    GpiSetDrawControl(data->space, DRAW_BOUNDARY, true);
    // Clears what was gathered earlier, so that the rectangle covers only what is drawn from here
    // on.
    GpiResetBoundaryData(data->space);
    return *this;
}

IRectangle IGraphicContext::endBoundaryAccumulation()
{
    PelRect boundary = {};
    GpiQueryBoundaryData(data->space, &boundary);
    GpiSetDrawControl(data->space, DRAW_DISPLAY, true);
    GpiSetDrawControl(data->space, DRAW_BOUNDARY, false);
    // Both sides must have an extent, or the answer is an empty rectangle. That is so when nothing
    // was drawn, and also for a boundary whose bottom and top are both 10.
    const bool isArea = boundary.left < boundary.right && boundary.bottom < boundary.top;
    return isArea ? IRectangle(boundary) : IRectangle();
}

IGraphicContext& IGraphicContext::startHitTest()
{
    // Until endHitTest() switches these two back, nothing that is drawn in this context appears.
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
    // The aperture is placed in page units, so the point is converted in place. This happens once:
    // after a change of the page or viewport the point has to be set again.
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
    // Read only at this moment, so a later change of the coordinate origin has no effect on this
    // flag until the height is set again.
    data->isMirrored = ICoordinateOrigin::isConversionNeeded();
    return *this;
}
long IGraphicContext::recoordHeight() const { return data->recoordHeight; }
