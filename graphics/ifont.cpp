/*
 * Describes a font, matches it to one that the window system has, selects it into presentation
 * spaces and measures text with it. The description lives in a record that copies of a font can
 * share until change() splits it off, so setters go through change() before they write. A new face
 * or kind leads to select(), which fills in the match. beginUsingFont() then gives the record an
 * id in a space, and endUsingFont() must follow once for each begin. The measuring methods make
 * that pair themselves on a space of their own and keep metrics and widths in the record until
 * these are dropped.
 */
#include "ifont.hpp"
#include "ibidiset.hpp"
#include "iexcept.hpp"
#include "ifontdlg.hpp"
#include "iwcname.hpp"
#include "iwindow.hpp"
#include "iwinspc.h"
#include "platform/graphics/graphics.h"
#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <cstring>
#include <optional>

namespace {
// The given space, or one of the desktop for the duration of a call.
class SpaceScope
{
public:
    // A space of its own is opened only if none was given, and it closes with this object. A given
    // one stays open.
    explicit SpaceScope(const IPresSpaceHandle& given = {})
        : space(given ? static_cast<SpaceHandle>(given) : static_cast<SpaceHandle>(own.emplace()))
    {}
    operator SpaceHandle() const { return space; }

    PelSize resolution() const
    {
        // The two values asked for follow each other, horizontal and then vertical, so one call
        // fetches both.
        int32_t dots[2] = {};
        DevQueryCaps(GpiQueryDevice(space), CAPS_HORIZONTAL_FONT_RES, 2, dots);
        return {dots[0], dots[1]};
    }

private:
    // Stands ahead of the handle because members are initialised in the order of their
    // declaration, and the initialiser of the handle fills this one.
    std::optional<IWindowSpace> own;
    const SpaceHandle space;
};
}

// Points to pels, both with 16 bits behind the point.
static Fixed pelsFor(unsigned long points, int32_t dotsPerInch)
{
    // Takes the low 16 bits of the points and computes in 64 bits, so that the product cannot
    // overflow on the way. 12 points at 96 dots per inch give 786432 / 72 = 10922, times 96 =
    // 1048512, a little under 16 pels.
    return static_cast<Fixed>(static_cast<int64_t>(points & 0xFFFF) * FIXED_ONE / 72 * dotsPerInch);
}

// The way back from pelsFor, rounded to the nearest point to make up for what the division there
// cuts off. 1048512 at 96 dots per inch gives 786384, which is 11.99 points; without the added
// half it would come out as 11 and not 12.
static unsigned long pointsFor(int64_t fixedPels, int32_t dotsPerInch)
{
    return (fixedPels * 72 / dotsPerInch + FIXED_ONE / 2) / FIXED_ONE;
}

// Holds the wish (kind, face, size, styles) together with what was found for it. Empty metrics or
// widths mean not measured yet, and the accessors fill them on demand; whoever changes what they
// depend on has to empty them.
struct IFont::Data
{
    struct Use // of the font in a space, under an id of that space
    {
        SpaceHandle space;
        int32_t id;
        unsigned count = 0;     // of the copies that use it
        bool isCurrent = false; // false once the font has changed
    };

    // A font is never chosen for what its record had before.
    void forgetMeasures()
    {
        metrics.reset();
        widths.clear();
    }
    // There is at most one entry for a space, since beginUsingFont() adds one only when this finds
    // none. The result is the end of the list for a space that does not use the font.
    auto useIn(SpaceHandle space) { return std::ranges::find(uses, space, &Use::space); }

    bool isScalable = false; // else a bitmap font
    bool fixedOnly = false;
    std::optional<FontMetrics> metrics;
    std::vector<std::int32_t> widths;
    // The record length has to be set before the attributes go to GpiCreateLogFont.
    FontAttributes attributes{.usRecordLength = sizeof(FontAttributes)};
    // A baseline along the x axis and upright characters, until a setter says otherwise.
    IPoint angle{1, 0}, shear{0, 1};
    unsigned long points = 0;
    // In pels with 16 bits behind the point. Used for scalable fonts only; bitmap fonts get their
    // box from their metrics.
    FixedSize box{};
    Direction direction = defaultDirection;
    std::vector<Use> uses;
};

static void copyFace(char (&target)[32], const char* face)
{
    if (!face)
        face = "";
    // A longer name is cut, but not inside a character.
    size_t length = std::min(std::strlen(face), sizeof target - 1);
    // The cut may hit a character of several bytes, whose later bytes have the form 10xxxxxx. If
    // bytes 30 and 31 are C3 A9, the length goes from 31 back to 30 and the whole character is
    // left out.
    if (std::strlen(face) > length)
        while (length > 0 && (face[length] & 0xC0) == 0x80)
            --length;
    // Clears the whole field first, so that nothing of a longer name remains and the copy ends
    // with a zero.
    std::memset(target, 0, sizeof target);
    std::memcpy(target, face, length);
}

// The styles as a window's font parameter has them, behind size and face.
static constexpr struct
{
    // The dot is part of the word: stylesOf() searches for it in this form, and setWindowFont()
    // appends it as it stands.
    const char* word;
    uint16_t bit;
} styleWords[] = {{".Bold", FONT_BOLD},
                  {".Italic", FONT_ITALIC},
                  {".Outline", FONT_OUTLINE},
                  {".Underscore", FONT_UNDERSCORE},
                  {".Strikeout", FONT_STRIKEOUT}};

static uint16_t stylesOf(WindowHandle window)
{
    char parameter[120] = "";
    // The call is offered one byte less than the buffer has, so the last zero stays in place. With
    // no parameter found the text stays empty and no style is set.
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
    static constexpr unsigned long queryFont = 0x1D0;
    static constexpr int32_t id = 1;
    FontAttributes font{};
    // The steps depend on each other and stop at the first that fails. The class is checked first
    // because the message has its meaning only for that class. On success the font is the current
    // one of the space, where initializeFrom() then reads it.
    return IWindowClassName(window) == className(CLASS_MLE) &&
           IWindowHandle(window).sendEvent(queryFont, &font) &&
           GpiCreateLogFont(space, nullptr, id, &font) && GpiSetCharSet(space, id);
}

IFont::IFont(const IWindow* window) : data(std::make_shared<Data>())
{
    const WindowHandle handle = window ? WindowHandle(window->handle()) : WINDOW_DESKTOP;
    const IWindowSpace space(handle);
    // Has to come before initializeFrom(), which takes over whatever font the space has at that
    // moment. Only if this fails are the styles read from the font parameter of the window.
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
    // The order matters: the kind must be known before applyPointSize(), which computes a
    // character box for scalable fonts only, and select() needs face, kind and size together.
    copyFace(data->attributes.szFacename, faceName);
    data->fixedOnly = nonPropOnly;
    data->isScalable = vectorOnly;
    applyPointSize(pointSize, space);
    select(space);
}

IFont& IFont::setFromDialog(const IFontDialog& dialog, const IPresSpaceHandle& space)
{
    // The reference stays valid through the calls below. They call change() too, but the record is
    // no longer shared by then, so it is not replaced.
    Data& font = change();
    font.attributes = dialog.fontAttributes();
    font.isScalable = font.attributes.fsFontUse & FONT_USE_OUTLINE;
    applyPointSize(dialog.pointSize(), space);
    select(space);
    return *this;
}

IFont::~IFont() = default;

void IFont::initializeFrom(const IPresSpaceHandle& given)
{
    const SpaceScope space(given);
    FontMetrics metrics{};
    GpiQueryFontMetrics(space, sizeof metrics, &metrics);
    data->metrics = metrics;
    data->fixedOnly = metrics.fsType & FONT_TYPE_FIXED;
    FontAttributes& attributes = data->attributes;
    attributes.fsSelection = metrics.fsSelection;
    attributes.lMatch = metrics.lMatch;
    std::memcpy(attributes.szFacename, metrics.szFacename, sizeof attributes.szFacename);
    attributes.idRegistry = metrics.idRegistry;
    attributes.usCodePage = metrics.usCodePage;
    attributes.fsFontUse = FONT_USE_NOMIX;
    if (metrics.fsDefn & FONT_DEFN_OUTLINE) {
        data->isScalable = true;
        attributes.fsFontUse |= FONT_USE_OUTLINE;
        FixedSize box{};
        GpiQueryCharBox(space, &box);
        // The metrics of an outline font do not tell the size in use, so it is worked out from the
        // height of the character box. This also drops the metrics stored above; they are measured
        // when next asked for.
        applyPointSize(pointsFor(box.cy, space.resolution().cy), given);
    } else {
        attributes.lMaxBaselineExt = metrics.lMaxBaselineExt;
        attributes.lAveCharWidth = metrics.lAveCharWidth;
        // Nominal sizes are in tenths of a point: 120 becomes 12.
        data->points = metrics.sNominalPointSize / 10;
    }
}

// The font's own record, to be changed. Spaces that use the font take it anew at the next use.
IFont::Data& IFont::change()
{
    // Others still hold this record, so the change goes to a copy. The list of uses is not taken
    // along: the ids in it stay with the old record, and two records must not both delete them.
    if (data.use_count() > 1) {
        data = std::make_shared<Data>(*data);
        data->uses.clear();
    }
    // The ids are kept, and beginUsingFont() creates the font again under the same id when it
    // finds the mark gone.
    for (Data::Use& use : data->uses)
        use.isCurrent = false;
    return *data;
}

static std::vector<FontMetrics> listFonts(SpaceHandle space, const char* face)
{
    int32_t none = 0;
    // With room for zero fonts the call only reports how many there are; the second call fetches
    // them. An error is negative and yields an empty list. A null face stands for all faces.
    int32_t count = GpiQueryFonts(space, 3, face, &none, sizeof(FontMetrics), nullptr);
    std::vector<FontMetrics> fonts(std::max(count, 0));
    if (count > 0)
        GpiQueryFonts(space, 3, face, &count, sizeof(FontMetrics), fonts.data());
    return fonts;
}

static bool isOutlineFont(const FontMetrics& font) { return font.fsDefn & FONT_DEFN_OUTLINE; }
static bool fitsDevice(const FontMetrics& font, const PelSize& resolution)
{
    return font.sXDeviceRes == resolution.cx && font.sYDeviceRes == resolution.cy;
}

// Chooses the font of the window system that meets the wish best. A wish that no font of the face
// can meet goes to Courier.
void IFont::select(const IPresSpaceHandle& given)
{
    const SpaceScope space(given);
    const PelSize resolution = space.resolution();
    Data& data = change();
    // In tenths of a point, as the nominal sizes of the list are: 12 points become 120.
    const int target = static_cast<int16_t>(data.points) * 10;

    const std::vector<FontMetrics> fonts = listFonts(space, data.attributes.szFacename);
    const FontMetrics *outline = nullptr, *exact = nullptr, *nearest = nullptr;
    int bestDistance = 99999;
    for (const FontMetrics& font : fonts) {
        const bool isFixed = font.fsType & FONT_TYPE_FIXED;
        if (isFixed != data.fixedOnly && isOutlineFont(font) != data.isScalable)
            continue;
        const int distance = std::abs(target - font.sNominalPointSize);
        if (isOutlineFont(font)) {
            outline = &font;
        } else if (fitsDevice(font, resolution) && distance == 0) {
            // For strikes made for this resolution an exact size is kept apart from the nearest
            // one. Among equally near strikes the later wins: for 11 points, strikes of 100 and
            // 120 are both 10 away, and whichever is listed last is taken.
            exact = &font;
        } else if (fitsDevice(font, resolution) && distance <= bestDistance) {
            nearest = &font;
            bestDistance = distance;
        }
    }

    // A near size is good enough only for a bitmap wish. For a scalable wish it does not count as
    // a find, so it does not keep the face from giving way to Courier.
    if (!data.isScalable && !exact)
        exact = nearest;

    FontAttributes& attributes = data.attributes;
    // This repeats once at most, as the name is Courier in the second round. If that has nothing
    // to offer either, the code below goes on without a font.
    if (!outline && !exact && std::strcmp(attributes.szFacename, "Courier") != 0) {
        copyFace(attributes.szFacename, "Courier");
        return select(given);
    }
    const FontMetrics* chosen = data.isScalable ? outline : exact;
    // With 0 the window system picks a font by the other attributes when the logical font is
    // created. This also happens to a bitmap wish whose face has only an outline font.
    attributes.lMatch = chosen ? chosen->lMatch : 0;
    attributes.fsFontUse = FONT_USE_NOMIX | (data.isScalable ? FONT_USE_OUTLINE : 0);
    if (!chosen)
        return;
    // Copied, because the list that chosen points into ends with this method.
    data.metrics = *chosen;
    data.widths.clear();
    attributes.idRegistry = chosen->idRegistry;
    attributes.usCodePage = chosen->usCodePage;
    if (data.isScalable) {
        data.metrics.reset(); // those of the list are for another size
    } else {
        attributes.lMaxBaselineExt = chosen->lMaxBaselineExt;
        attributes.lAveCharWidth = chosen->lAveCharWidth;
    }
}

// Stores the size without choosing a font, so callers with a bitmap font have to call select()
// afterwards. For scalable fonts it computes the box, with each direction by its own resolution,
// since these may differ.
void IFont::applyPointSize(unsigned long points, const IPresSpaceHandle& given)
{
    Data& data = change();
    data.points = points;
    data.forgetMeasures();
    if (data.isScalable) {
        const PelSize resolution = SpaceScope(given).resolution();
        data.box = {pelsFor(points, resolution.cx), pelsFor(points, resolution.cy)};
    }
}

IFont& IFont::setName(const char* faceName, const IPresSpaceHandle& space)
{
    // The call of change() must come first: it may replace the record, and the measures to be
    // dropped are those of the new one, not of one that other fonts still share.
    copyFace(change().attributes.szFacename, faceName);
    data->forgetMeasures();
    select(space);
    return *this;
}

IFont& IFont::setPointSize(unsigned long points, const IPresSpaceHandle& space)
{
    change().points = points;
    data->forgetMeasures();
    // Another size of a bitmap font is another strike and has to be looked up. An outline font
    // stays the same one, and only its box changes.
    if (isBitmapOnly())
        select(space);
    else
        setCharHeight(points, space).setCharWidth(points, space);
    return *this;
}

unsigned long IFont::pointSize() const { return data->points; }

IFont& IFont::setStyle(unsigned short bits, Boolean on)
{
    // The styles play no part in select(), so no new choice is made. change() marks the uses as
    // outdated, which brings the new bits into a space at the next beginUsingFont().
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

// The setters call this before change(), so a refused call leaves the font as it was. The name
// passed in tells the exception which of them was called.
void IFont::requireScalable(const char* function) const
{
    if (isBitmapOnly())
        IException::throwLibraryError(67, {"ifont", function, __LINE__});
}

IFont& IFont::setCharWidth(unsigned long points, const IPresSpaceHandle& space)
{
    requireScalable("IFont::setCharWidth(unsigned long,const IPresSpaceHandle&)");
    // Only the box changes; pointSize() goes on reporting the size set before. A later call of
    // applyPointSize() overwrites both directions of the box.
    change().box.cx = pelsFor(points, SpaceScope(space).resolution().cx);
    data->forgetMeasures();
    return *this;
}

IFont& IFont::setCharHeight(unsigned long points, const IPresSpaceHandle& space)
{
    requireScalable("IFont::setCharHeight(unsigned long,const IPresSpaceHandle&)");
    change().box.cy = pelsFor(points, SpaceScope(space).resolution().cy);
    data->forgetMeasures();
    return *this;
}

IFont& IFont::setCharSize(const ISize& points, const IPresSpaceHandle& space)
{
    // Checked here as well, though both setters below do so, so that the exception names the
    // method that was called.
    requireScalable("IFont::setCharSize(const ISize&,const IPresSpaceHandle&)");
    return setCharWidth(points.width(), space).setCharHeight(points.height(), space);
}

IFont& IFont::setFontAngle(const IPoint& angle, const IPresSpaceHandle&)
{
    requireScalable("IFont::setFontAngle(const IPoint&,const IPresSpaceHandle&)");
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
    // A value outside the range is ignored without an error, and the record is then not split off
    // either.
    if (defaultDirection <= direction && direction <= bottomToTop)
        change().direction = direction;
    return *this;
}

IFont& IFont::setNonPropOnly(Boolean on, const IPresSpaceHandle& space)
{
    change().fixedOnly = on;
    select(space);
    return *this;
}

void IFont::restrict(Boolean toOutline, const IPresSpaceHandle& space)
{
    // The kind is set first because applyPointSize() goes by it. A bitmap font of 10 points that
    // becomes scalable gets its box for 10 points this way.
    change().isScalable = toOutline;
    applyPointSize(data->points, space);
    select(space);
}
IFont& IFont::setBitmapOnly(Boolean on, const IPresSpaceHandle& space)
{
    // There are just two kinds, so turning one off turns the other on: setBitmapOnly(false) does
    // the same as setVectorOnly(true).
    restrict(!on, space);
    return *this;
}
IFont& IFont::setVectorOnly(Boolean on, const IPresSpaceHandle& space)
{
    restrict(on, space);
    return *this;
}
IBase::Boolean IFont::isNonPropOnly() const { return data->fixedOnly; }
IBase::Boolean IFont::isBitmapOnly() const { return !data->isScalable; }
IBase::Boolean IFont::isVectorOnly() const { return data->isScalable; }
// Goes by the metrics of the font found, while isBitmapOnly() goes by the wish. The two can differ
// when the window system made the choice itself.
IBase::Boolean IFont::isBitmap() const { return !isOutlineFont(metrics()); }
IBase::Boolean IFont::isFixed() const { return metrics().fsType & FONT_TYPE_FIXED; }

IBase::Boolean IFont::setWindowFont(IWindow* window) const
{
    // Builds size, face and styles in the form that stylesOf() reads, such as 12.Courier.Bold. The
    // face is that of the metrics, so asking for it may measure the font first.
    IString text = IString(pointSize()) + "." + name();
    for (const auto& [word, bit] : styleWords)
        if (data->attributes.fsSelection & bit)
            text += word;
    if (!WinSetPresParam(window->handle(), PP_FONT, text.length() + 1, text))
        IException::throwGUIError("WinSetPresParam",
                                  {"ifont", "IFont::setWindowFont(IWindow*) const", __LINE__});
    return true;
}

static constexpr char beginUsingFontName[] = "IFont::beginUsingFont(const IPresSpaceHandle&)";

// The lowest set id that a space does not use.
static int32_t freeSetId(SpaceHandle space)
{
    static constexpr int32_t lastId = 254;
    int32_t ids[255] = {}, types[255];
    char names[255][8];
    const int32_t count = std::min(GpiQueryNumberSetIds(space), 255);
    int32_t free = 1;
    // Without any ids in the space the search range is empty and 1 is free at once. With 1, 2 and
    // 4 taken the result is 3. If the ids cannot be read, free goes past the last id, which leads
    // to the exception below.
    if (count <= 0 || GpiQuerySetIds(space, count, types, names, ids))
        while (free <= lastId &&
               std::find(ids, ids + std::max(count, 0), free) != ids + std::max(count, 0))
            ++free;
    else
        free = lastId + 1;
    if (free > lastId)
        IException::throwGUIError("GpiQuerySetIds", {"ifont", beginUsingFontName, __LINE__});
    return free;
}

IFont& IFont::beginUsingFont(const IPresSpaceHandle& space)
{
    auto use = data->useIn(space);
    // The id is found before the entry is added, so an exception from freeSetId() leaves the list
    // as it was. Inserting makes older iterators invalid, hence the new assignment.
    if (use == data->uses.end())
        use = data->uses.insert(use, {static_cast<SpaceHandle>(space), freeSetId(space)});
    if (!use->isCurrent) {
        const int32_t id = use->id;
        if (!GpiCreateLogFont(space, nullptr, id, &data->attributes)) {
            // Without the entry, the next attempt starts afresh with a new id.
            data->uses.erase(use);
            IException::throwGUIError("GpiCreateLogFont", {"ifont", beginUsingFontName, __LINE__});
        }
        use->isCurrent = true;
    }
    if (!GpiSetCharSet(space, use->id))
        IException::throwGUIError("GpiSetCharSet", {"ifont", beginUsingFontName, __LINE__});
    // Counted only after both calls have succeeded, so a begin that throws must not be followed by
    // endUsingFont().
    ++use->count;

    static constexpr int32_t charMode = 2;
    if (data->attributes.fsFontUse & FONT_USE_OUTLINE) {
        const PelPoint angle = data->angle.asPOINTL(), shear = data->shear.asPOINTL();
        GpiSetCharMode(space, charMode);
        GpiSetCharBox(space, &data->box);
        GpiSetCharAngle(space, &angle);
        GpiSetCharShear(space, &shear);
    } else if (data->metrics) {
        // A bitmap font gets the box of its own em square, shifted to 16 bits behind the point.
        // Angle and shear are set for outline fonts only.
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
    // The id must not be the current one when it is deleted, so the space goes back to its default
    // font first. The id itself is freed only when the count reaches 0; for a space without an
    // entry nothing more happens.
    GpiSetCharSet(space, 0);
    auto use = data->useIn(space);
    if (use != data->uses.end() && --use->count == 0) {
        GpiDeleteSetId(space, use->id);
        data->uses.erase(use);
    }
    return *this;
}

namespace {
// A font in use in a space of the desktop, for measuring.
class MeasuringScope
{
public:
    // The destructor ends the use before the space closes, because members are destroyed after its
    // body has run. If the begin throws, the destructor does not run, which fits the count.
    explicit MeasuringScope(IFont& font) : font(font) { font.beginUsingFont(handle()); }
    ~MeasuringScope() { font.endUsingFont(handle()); }
    IPresSpaceHandle handle() const { return static_cast<SpaceHandle>(space); }

private:
    SpaceScope space;
    IFont& font;
};
}

// Lets the window system lay out the text, so it also holds where a width per byte does not. A
// null text is passed with length 0.
static unsigned long drawnWidth(const IPresSpaceHandle& space, const char* text)
{
    PelPoint corners[5]{}; // the last one is where further text would begin
    GpiQueryTextBox(space, text ? std::strlen(text) : 0, text, std::size(corners), corners);
    return corners[4].x;
}

const FontMetrics& IFont::metrics() const
{
    // Measuring does not go through change(), so the result lands in the shared record and serves
    // the copies too. The reference returned holds only until the font is changed.
    if (!data->metrics) {
        const MeasuringScope scope(const_cast<IFont&>(*this));
        FontMetrics metrics{};
        GpiQueryFontMetrics(scope.handle(), sizeof metrics, &metrics);
        data->metrics = metrics;
    }
    return *data->metrics;
}

const std::vector<std::int32_t>& IFont::widths() const
{
    if (data->widths.empty()) {
        const MeasuringScope scope(const_cast<IFont&>(*this));
        // Filled in a local table and moved over at the end, so an exception while the font is
        // being selected leaves the record without widths, and the next call measures again.
        std::vector<std::int32_t> widths(iCharArrayWidth);
        GpiQueryWidthTable(scope.handle(), 0, iCharArrayWidth, widths.data());
        data->widths = std::move(widths);
    }
    return data->widths;
}

IString IFont::name() const { return metrics().szFacename; }
ISize IFont::maxSize() const { return ISize(metrics().lMaxCharInc, metrics().lMaxBaselineExt); }
unsigned long IFont::maxCharHeight() const { return maxSize().height(); }
unsigned long IFont::avgCharWidth() const { return metrics().lAveCharWidth; }
unsigned long IFont::xHeight() const { return metrics().lXHeight; }
unsigned long IFont::maxAscender() const { return metrics().lMaxAscender; }
unsigned long IFont::maxDescender() const { return metrics().lMaxDescender; }
unsigned long IFont::lowerCaseAscender() const { return metrics().lLowerCaseAscent; }
unsigned long IFont::lowerCaseDescender() const { return metrics().lLowerCaseDescent; }
unsigned long IFont::internalLeading() const { return metrics().lInternalLeading; }
unsigned long IFont::externalLeading() const { return metrics().lExternalLeading; }
unsigned long IFont::emHeight() const { return metrics().lEmHeight; }
ISize IFont::emSize() const { return ISize(metrics().lEmInc, metrics().lMaxBaselineExt); }
ISize IFont::subscriptSize() const
{
    return ISize(metrics().lSubscriptXSize, metrics().lSubscriptYSize);
}
ISize IFont::subscriptOffset() const
{
    return ISize(metrics().lSubscriptXOffset, metrics().lSubscriptYOffset);
}
ISize IFont::superscriptSize() const
{
    return ISize(metrics().lSuperscriptXSize, metrics().lSuperscriptYSize);
}
ISize IFont::superscriptOffset() const
{
    return ISize(metrics().lSuperscriptXOffset, metrics().lSuperscriptYOffset);
}

const FontAttributes* IFont::fontAttrs() const { return &data->attributes; }
// Does not measure, unlike metrics(): the result is null while the record has none, as after a
// change of size.
const FontMetrics* IFont::fontMetrics() const { return data->metrics ? &*data->metrics : nullptr; }

unsigned long IFont::charWidth(unsigned char character) const { return widths()[character]; }

// The table serves where each byte is a character.
unsigned long IFont::textWidth(const char* text) const
{
    if (!text || !*text)
        return 0;
    const auto& widths = this->widths();
    unsigned long width = 0;
    for (const char* byte = text; *byte; ++byte) {
        // One byte above 127 is enough to drop the sum so far and have the whole text measured.
        // The scope is a temporary that lives to the end of the statement, so its space is still
        // open while drawnWidth() works.
        if (*byte & 0x80)
            return drawnWidth(MeasuringScope(const_cast<IFont&>(*this)).handle(), text);
        width += widths[static_cast<unsigned char>(*byte)];
    }
    return width;
}

unsigned long IFont::bidiTextWidth(const char* text, const IBidiSettings& settings) const
{
    const MeasuringScope scope(const_cast<IFont&>(*this));
    // The settings go to the space of this scope alone and end with it. The width table is not
    // used here, even for plain text.
    settings.apply(scope.handle());
    return drawnWidth(scope.handle(), text);
}

// The cast is needed because isspace is undefined for negative values, which a plain char above
// 127 may have.
static bool isBlank(char character) { return std::isspace(static_cast<unsigned char>(character)); }

// Takes the next word off a text that begins with one.
static IString takeWord(const char*& text)
{
    // Moves the pointer of the caller on. As the text begins with a word, at least one byte is
    // taken, and the loops that call this come to an end.
    const char* const start = text;
    while (*text && !isBlank(*text))
        ++text;
    return IString(start, static_cast<unsigned>(text - start));
}

unsigned long IFont::minTextWidth(const char* text) const
{
    unsigned long widest = 0;
    // Each turn takes a blank or a whole word. The result is the narrowest limit at which no word
    // has to be split; null or blank text gives 0.
    while (text && *text)
        if (isBlank(*text))
            ++text;
        else
            widest = std::max(widest, textWidth(takeWord(text)));
    return widest;
}

unsigned long IFont::textLines(const char* text, unsigned long limit) const
{
    // From here on each word fits on a line of its own, which the wrapping below relies on.
    if (limit == 0 || limit < minTextWidth(text))
        return 0;
    unsigned long lines = 1, used = 0;
    while (text && *text) {
        const bool isWord = !isBlank(*text), endsLine = *text == '\n';
        const unsigned long width = isWord ? textWidth(takeWord(text)) : charWidth(*text++);
        if (used + width > limit) {
            ++lines;
            used = isWord ? width : 0;
        } else if (endsLine) {
            // A line feed that is the last character does not open another line.
            lines += *text != 0;
            used = 0;
        } else {
            used += width;
        }
    }
    return lines;
}

// The count is in widths, not bytes: the buffer must have room for four times as many bytes,
// although its type is char.
void IFont::copyWidthsArray(char* buffer, unsigned long count) const
{
    if (!buffer || count > iCharArrayWidth)
        IException::assertParameter(
            "buf && length <= iCharArrayWidth",
            {"ifont", "IFont::copyWidthsArray(char*,unsigned long)", __LINE__});
    std::memcpy(buffer, widths().data(), count * sizeof(std::int32_t));
}

// The resolution matters for bitmap fonts only, as outline fonts scale to any device.
static bool isOfKind(const FontMetrics& font, IFont::FontKind kind, const PelSize& resolution)
{
    return (kind != IFont::bitmapFonts && isOutlineFont(font)) ||
           (kind != IFont::outlineFonts && !isOutlineFont(font) && fitsDevice(font, resolution));
}

IFont::FaceNameCursor::FaceNameCursor(FontKind kind, const IPresSpaceHandle& given)
{
    const SpaceScope space(given);
    const PelSize resolution = space.resolution();
    // An unknown kind leaves the cursor empty, so it has no valid position.
    if (kind < bitmapFonts || kind > allFonts)
        return;
    for (const FontMetrics& font : listFonts(space, nullptr))
        if (isOfKind(font, kind, resolution) &&
            std::ranges::find(items, font.szFacename) == items.end())
            items.push_back(font.szFacename);
}

IFont::FontCursor::FontCursor(const char* faceName, const IPresSpaceHandle& given)
{
    const SpaceScope space(given);
    const PelSize resolution = space.resolution();
    // Strikes for other resolutions are left out, as select() would not take them either.
    for (const FontMetrics& font : listFonts(space, faceName))
        if (isOfKind(font, allFonts, resolution))
            items.push_back(font.sNominalPointSize / 10);
}

IString IFont::FaceNameCursor::faceName() const { return isValid() ? items[index] : IString(); }
long IFont::FontCursor::pointSize() const { return isValid() ? items[index] : 0; }
