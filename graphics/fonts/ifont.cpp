/*
 * Keeps the wishes for a font in a record that copies share, and lends the font to presentation
 * spaces. Setters take a record through change(), which parts it from copies and from spaces that
 * still draw with it, then drop old measures where size or face changes. beginUsingFont makes a
 * logical font under an id of the space and notes the record in given; endUsingFont looks it up
 * there, so it finds the right one even if the font has changed in between. Each begin needs its
 * end in the same space.
 */
#include "ifont.hpp"
#include "iexcept.hpp"
#include "ifont_data.h"
#include "iwcname.hpp"
#include "iwindow.hpp"
#include "librarymessages.h"
#include "platform/kernel/system.h"
#include "platform/window/messages.h"
#include "setids.h"
#include <cstring>

// Points to pels, both with 16 bits behind the point.
static Fixed pelsFor(unsigned long points, int32_t dotsPerInch)
{
    // The product needs 64 bits. Dividing before multiplying loses a little: 12 points at 96 dots
    // give 10922 * 96 = 1048512, just under 16 pels (1048576).
    return static_cast<Fixed>(static_cast<int64_t>(points & 0xFFFF) * FIXED_ONE / 72 * dotsPerInch);
}

static unsigned long pointsFor(int64_t fixedPels, int32_t dotsPerInch)
{
    // Adding a half rounds to the nearest point, which makes up for the loss in pelsFor: 1048512
    // at 96 dots gives 786384, and with the half 12.49, cut to 12.
    return (fixedPels * 72 / dotsPerInch + FIXED_ONE / 2) / FIXED_ONE;
}

void IFont::Data::setFace(const char* name)
{
    if (!name)
        name = "";
    auto& face = attributes.szFacename;
    // A longer name is cut, but not inside a character.
    const size_t length = wholeCharacters(name, std::min(std::strlen(name), sizeof face - 1));
    // Clears the rest of the field, too. Otherwise "Helv" written over "Courier" would leave
    // "Helvier".
    std::memset(face, 0, sizeof face);
    std::memcpy(face, name, length);
}

// The styles as a window's font parameter has them, behind size and face.
static constexpr struct
{
    // The dot belongs to the word: setWindowFont appends these as they are, and stylesOf searches
    // for them.
    const char* word;
    uint16_t bit;
} styleWords[] = {{".Bold", FONT_BOLD},
                  {".Italic", FONT_ITALIC},
                  {".Outline", FONT_OUTLINE},
                  {".Underscore", FONT_UNDERSCORE},
                  {".Strikeout", FONT_STRIKEOUT}};

static uint16_t stylesOf(WindowHandle window)
{
    // All zeros, and the query is told of one byte less, so strstr finds an end even when the text
    // fills the buffer or there is no parameter.
    char parameter[120] = "";
    WinQueryPresParam(window, PP_FONT, 0, nullptr, sizeof parameter - 1, parameter, PRESPARAM_OWN);
    uint16_t styles = 0;
    for (const auto& [word, bit] : styleWords)
        if (std::strstr(parameter, word))
            styles |= bit;
    return styles;
}

// Fields of several lines have a font of their own.
static bool useOwnFont(WindowHandle window, SpaceHandle space)
{
    // Needs no search for a free id, because the caller has only just got the space.
    static constexpr int32_t id = 1;
    FontAttributes font{};
    return IWindowClassName(window) == className(CLASS_MLE) &&
           IWindowHandle(window).sendEvent(MLM_QUERYFONT, &font) &&
           GpiCreateLogFont(space, nullptr, id, &font) && GpiSetCharSet(space, id);
}

IFont::IFont(const IWindow* window) : data(std::make_shared<Data>())
{
    const WindowHandle handle = window ? WindowHandle(window->handle()) : WINDOW_DESKTOP;
    const IWindowSpace space(handle);
    // Must come before initializeFrom, which reads the metrics of whatever font the space has
    // selected by then. The styles of such a font arrive with those metrics; for other windows
    // they are added from the font parameter below.
    const bool isOwn = window && useOwnFont(handle, space);
    initializeFrom(SpaceHandle(space));
    if (window && !isOwn)
        data->attributes.fsSelection |= stylesOf(handle);
}

IFont::IFont(const IPresSpaceHandle& space) : data(std::make_shared<Data>())
{
    initializeFrom(space);
}

IFont::IFont(const char* faceName, unsigned long pointSize, Boolean nonPropOnly, Boolean vectorOnly,
             const IPresSpaceHandle& space)
    : data(std::make_shared<Data>())
{
    data->setFace(faceName);
    data->isFixed = data->fixedOnly = nonPropOnly;
    data->isScalable = vectorOnly;
    // Needs isScalable to be set already, for only then does it work out the character box.
    // select() comes last, when the whole wish is in the record.
    applyPointSize(pointSize, space);
    select(space);
}

IFont& IFont::setTo(const FontAttributes& attributes, unsigned long points,
                    const IPresSpaceHandle& space)
{
    // The reference stays good through applyPointSize: its own call of change() finds a record
    // that is no longer shared and returns the same one.
    Data& font = change();
    font.attributes = attributes;
    font.isScalable = attributes.fsFontUse & FONT_USE_OUTLINE;
    applyPointSize(points, space);
    select(space);
    return *this;
}

// The list of given fonts isn't copied, nor does assignment touch it: it tells what was begun
// through this very object.
IFont::IFont(const IFont& other) : IVBase(other), data(other.data) {}
IFont& IFont::operator=(const IFont& other)
{
    data = other.data;
    return *this;
}
IFont::~IFont() = default;

void IFont::initializeFrom(const IPresSpaceHandle& given)
{
    const IFontSpace space(given);
    FontMetrics metrics{};
    GpiQueryFontMetrics(space, sizeof metrics, &metrics);
    data->metrics = metrics;
    data->isFixed = metrics.fsType & FONT_TYPE_FIXED;
    FontAttributes& attributes = data->attributes;
    attributes.fsSelection = metrics.fsSelection;
    attributes.lMatch = metrics.lMatch;
    std::memcpy(attributes.szFacename, metrics.szFacename, sizeof attributes.szFacename);
    attributes.idRegistry = metrics.idRegistry;
    attributes.usCodePage = metrics.usCodePage;
    attributes.fsFontUse = FONT_USE_NOMIX;
    // A scalable font gets its size from the character box of the space, and applyPointSize then
    // drops the metrics stored above, to be measured anew when wanted. A bitmap font keeps them
    // and is described by its height and average width.
    if (metrics.fsDefn & FONT_DEFN_OUTLINE) {
        data->isScalable = true;
        attributes.fsFontUse |= FONT_USE_OUTLINE;
        FixedSize box{};
        GpiQueryCharBox(space, &box);
        applyPointSize(pointsFor(box.cy, space.resolution().cy), given);
    } else {
        attributes.lMaxBaselineExt = metrics.lMaxBaselineExt;
        attributes.lAveCharWidth = metrics.lAveCharWidth;
        // The nominal size is in tenths of a point: 120 becomes 12.
        data->points = metrics.sNominalPointSize / 10;
    }
}

// The font's own record, to be changed. Spaces keep the font that they were given until its end.
IFont::Data& IFont::change()
{
    // An entry in given also holds the record, so a font in use is always copied here. The copy
    // starts without uses, because the ids belong to the old record, which endUsingFont will still
    // find.
    if (data.use_count() > 1 || !data->uses.empty()) {
        data = std::make_shared<Data>(*data);
        data->uses.clear();
    }
    return *data;
}

void IFont::applyPointSize(unsigned long points, const IPresSpaceHandle& given)
{
    Data& data = change();
    data.points = points;
    data.forgetMeasures();
    if (data.isScalable) {
        const PelSize resolution = IFontSpace(given).resolution();
        data.box = {pelsFor(points, resolution.cx), pelsFor(points, resolution.cy)};
    }
}

IFont& IFont::setName(const char* faceName, const IPresSpaceHandle& space)
{
    change().setFace(faceName);
    data->forgetMeasures();
    select(space);
    return *this;
}

IFont& IFont::setPointSize(unsigned long points, const IPresSpaceHandle& space)
{
    change().points = points;
    data->forgetMeasures();
    // A bitmap font of another size is another font and has to be chosen again. A scalable one
    // only gets a new box.
    if (isBitmapOnly())
        select(space);
    else
        setCharHeight(points, space).setCharWidth(points, space);
    return *this;
}

unsigned long IFont::pointSize() const { return data->points; }

IFont& IFont::setStyle(unsigned short bits, Boolean on)
{
    uint16_t& selection = change().attributes.fsSelection;
    selection = on ? selection | bits : selection & ~bits;
    return *this;
}
IFont& IFont::setBold(Boolean on) { return setStyle(FONT_BOLD, on); }
IFont& IFont::setItalic(Boolean on) { return setStyle(FONT_ITALIC, on); }
IFont& IFont::setUnderscore(Boolean on) { return setStyle(FONT_UNDERSCORE, on); }
IFont& IFont::setStrikeout(Boolean on) { return setStyle(FONT_STRIKEOUT, on); }
IFont& IFont::setOutline(Boolean on) { return setStyle(FONT_OUTLINE, on); }
IFont& IFont::setAllStyles(Boolean on)
{
    return setStyle(FONT_BOLD | FONT_ITALIC | FONT_UNDERSCORE | FONT_STRIKEOUT | FONT_OUTLINE, on);
}
IBase::Boolean IFont::isBold() const { return data->attributes.fsSelection & FONT_BOLD; }
IBase::Boolean IFont::isItalic() const { return data->attributes.fsSelection & FONT_ITALIC; }
IBase::Boolean IFont::isUnderscore() const
{
    return data->attributes.fsSelection & FONT_UNDERSCORE;
}
IBase::Boolean IFont::isStrikeout() const { return data->attributes.fsSelection & FONT_STRIKEOUT; }
IBase::Boolean IFont::isOutline() const { return data->attributes.fsSelection & FONT_OUTLINE; }

void IFont::requireScalable(const ICaller& caller) const
{
    // Callers do this before change(), so a font that throws is left as it was.
    if (isBitmapOnly())
        IException::throwLibraryError(LibraryMessage::bitmapFontFixed,
                                      IExceptionLocation::in("ifont", caller));
}

IFont& IFont::setCharWidth(unsigned long points, const IPresSpaceHandle& space)
{
    requireScalable("IFont::setCharWidth(unsigned long,const IPresSpaceHandle&)");
    // Only the box changes here, as in setCharHeight; pointSize() goes on returning the size set
    // before.
    change().box.cx = pelsFor(points, IFontSpace(space).resolution().cx);
    data->forgetMeasures();
    return *this;
}

IFont& IFont::setCharHeight(unsigned long points, const IPresSpaceHandle& space)
{
    requireScalable("IFont::setCharHeight(unsigned long,const IPresSpaceHandle&)");
    change().box.cy = pelsFor(points, IFontSpace(space).resolution().cy);
    data->forgetMeasures();
    return *this;
}

IFont& IFont::setCharSize(const ISize& points, const IPresSpaceHandle& space)
{
    // Asked here as well, so that the exception names this method and not setCharWidth.
    requireScalable("IFont::setCharSize(const ISize&,const IPresSpaceHandle&)");
    return setCharWidth(points.width(), space).setCharHeight(points.height(), space);
}

IFont& IFont::setFontAngle(const IPoint& angle, const IPresSpaceHandle&)
{
    requireScalable("IFont::setFontAngle(const IPoint&,const IPresSpaceHandle&)");
    // As with shear and direction, a space sees this at the next beginUsingFont.
    change().angle = angle;
    return *this;
}

IFont& IFont::setFontShear(const IPoint& shear, const IPresSpaceHandle&)
{
    requireScalable("IFont::setFontShear(const IPoint&,const IPresSpaceHandle&)");
    change().shear = shear;
    return *this;
}

IFont& IFont::setDirection(Direction direction)
{
    // A value outside the enumeration is ignored without an error.
    if (defaultDirection <= direction && direction <= bottomToTop)
        change().direction = direction;
    return *this;
}

IFont& IFont::setNonPropOnly(Boolean on, const IPresSpaceHandle& space)
{
    Data& font = change();
    // isFixed is what isNonPropOnly() returns and may also come from a font that was found;
    // fixedOnly is set by the program's wish alone.
    font.isFixed = font.fixedOnly = on;
    select(space);
    return *this;
}

void IFont::restrict(Boolean toOutline, const IPresSpaceHandle& space)
{
    // The flag goes first, since applyPointSize fills the box only for a scalable font. Either
    // setter can turn to either kind: setBitmapOnly(false) does the same as setVectorOnly(true).
    change().isScalable = toOutline;
    applyPointSize(data->points, space);
    select(space);
}
IFont& IFont::setBitmapOnly(Boolean on, const IPresSpaceHandle& space)
{
    restrict(!on, space);
    return *this;
}
IFont& IFont::setVectorOnly(Boolean on, const IPresSpaceHandle& space)
{
    restrict(on, space);
    return *this;
}
IBase::Boolean IFont::isNonPropOnly() const { return data->isFixed; }
IBase::Boolean IFont::isBitmapOnly() const { return !data->isScalable; }
IBase::Boolean IFont::isVectorOnly() const { return data->isScalable; }
// This and isFixed() ask the metrics of the font that was found, while the three above return what
// the record says.
IBase::Boolean IFont::isBitmap() const { return !(metrics().fsDefn & FONT_DEFN_OUTLINE); }
IBase::Boolean IFont::isFixed() const { return metrics().fsType & FONT_TYPE_FIXED; }

IBase::Boolean IFont::setWindowFont(IWindow* window) const
{
    const IExceptionLocation location =
        IExceptionLocation::in("ifont", "IFont::setWindowFont(IWindow*) const");
    if (!window)
        IException::assertParameter("window!=0", location);
    // Gives a text such as "12.Helv.Bold.Italic". name() is the face that was found, which may
    // differ from the one wished for.
    IString text = IString(pointSize()) + "." + name();
    for (const auto& [word, bit] : styleWords)
        if (data->attributes.fsSelection & bit)
            text += word;
    if (!WinSetPresParam(window->handle(), PP_FONT, text.length() + 1, text))
        IException::throwGUIError("WinSetPresParam", location);
    return true;
}

static constexpr char beginUsingFontName[] = "IFont::beginUsingFont(const IPresSpaceHandle&)";

IFont& IFont::beginUsingFont(const IPresSpaceHandle& space)
{
    auto use = data->useIn(space);
    const bool isNew = use == data->uses.end();
    if (isNew) {
        // Thrown before anything is noted, so a space without free ids leaves the font unchanged.
        const int32_t id = freeSetId(space);
        if (!id)
            IException::throwGUIError("GpiQuerySetIds",
                                      IExceptionLocation::in("ifont", beginUsingFontName));
        use = data->uses.insert(use, {static_cast<SpaceHandle>(space), id});
    }
    // A new page takes away the fonts that the space had.
    if (isNew || !GpiSetCharSet(space, use->id)) {
        const int32_t id = use->id;
        if (!GpiCreateLogFont(space, nullptr, id, &data->attributes)) {
            data->uses.erase(use);
            IException::throwGUIError("GpiCreateLogFont",
                                      IExceptionLocation::in("ifont", beginUsingFontName));
        }
        if (!GpiSetCharSet(space, id))
            IException::throwGUIError("GpiSetCharSet",
                                      IExceptionLocation::in("ifont", beginUsingFontName));
    }
    ++use->count;
    // One entry for each begin, even when the space already had the font.
    given.push_back({space, data});

    static constexpr int32_t charMode = 2;
    if (data->attributes.fsFontUse & FONT_USE_OUTLINE) {
        const PelPoint angle = data->angle.asPOINTL(), shear = data->shear.asPOINTL();
        GpiSetCharMode(space, charMode);
        GpiSetCharBox(space, &data->box);
        GpiSetCharAngle(space, &angle);
        GpiSetCharShear(space, &shear);
    } else if (data->metrics) {
        const FixedSize box{data->metrics->lEmInc * FIXED_ONE,
                            data->metrics->lEmHeight * FIXED_ONE};
        GpiSetCharMode(space, charMode);
        GpiSetCharBox(space, &box);
    }
    GpiSetCharDirection(space, data->direction);
    return *this;
}

IFont& IFont::endUsingFont(const IPresSpaceHandle& space)
{
    // Comes before GpiDeleteSetId, as an id can't be deleted while it is the current set.
    GpiSetCharSet(space, 0);
    std::shared_ptr<Data> used = data; // where a copy began
    // Searched from the back, so nested uses in one space end in reverse order. The record is
    // taken over into used before the entry goes, which may have been its last owner.
    const auto last = std::ranges::find(given.rbegin(), given.rend(), space, &Given::space);
    if (last != given.rend()) {
        used = last->font;
        given.erase(std::prev(last.base()));
    }
    const auto use = used->useIn(space);
    // Copies with the same record share the count: after two begins in a space the first end
    // leaves 1, and the id lives on until the second.
    if (use != used->uses.end() && --use->count == 0) {
        GpiDeleteSetId(space, use->id);
        used->uses.erase(use);
    }
    return *this;
}
