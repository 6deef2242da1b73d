// The attributes of a graphic context.
#include "igrafctx_data.h"
#include "setids.h"

// The window system's number for each value of an enumeration, in the enumeration's order.
constexpr std::int32_t mixes[] = {
    MIX_OR,       MIX_OVERPAINT,     MIX_XOR,          MIX_LEAVE_ALONE,   MIX_AND,
    MIX_SUBTRACT, MIX_MASK_SRC_NOT,  MIX_ZERO,         MIX_NOT_MERGE_SRC, MIX_NOT_XOR_SRC,
    MIX_INVERT,   MIX_MERGE_SRC_NOT, MIX_NOT_COPY_SRC, MIX_MERGE_NOT_SRC, MIX_NOT_MASK_SRC,
    MIX_ONE};
// A value's position is its number in the enumeration, so the order must not change: value 2
// becomes MIX_OR through numberOf, and valueOf turns MIX_OR back into 2.
constexpr std::int32_t backgroundMixes[] = {MIX_LEAVE_ALONE, MIX_OVERPAINT, MIX_OR, MIX_XOR};
// Read in both directions like the mixes. LINE_INVISIBLE belongs here because
// Drawing::moveAlongArc switches to it through setPenType and back to whatever penType reported.
constexpr std::int32_t lineTypes[] = {LINE_SOLID,           LINE_DOT,        LINE_SHORT_DASH,
                                      LINE_DASH_DOT,        LINE_DOUBLE_DOT, LINE_LONG_DASH,
                                      LINE_DASH_DOUBLE_DOT, LINE_ALTERNATE,  LINE_INVISIBLE};
constexpr std::int32_t lineEnds[] = {END_FLAT, END_SQUARE, END_ROUND};
constexpr std::int32_t lineJoins[] = {JOIN_BEVEL, JOIN_ROUND, JOIN_MITRE};

// The array's length is deduced from the argument, so the range check follows the table when an
// entry is added. As value is unsigned, a negative enumeration value arrives as a huge number and
// fails the same test.
template <std::size_t count>
static std::int32_t numberOf(unsigned value, const std::int32_t (&numbers)[count],
                             const ICaller& caller)
{
    // With the three entries of lineEnds, value 2 gives END_ROUND, while value 3 goes to
    // assertParameter ahead of the table read.
    if (value >= count)
        IException::assertParameter("value is in the enumeration",
                                    IExceptionLocation::in("igrafctx", caller));
    return numbers[value];
}

static IColor colorOf(SpaceHandle space, std::int32_t number, const char* function,
                      unsigned long line)
{
    // The number is looked up as a color of the space, and -1 can stand for failure because a
    // color fills just the low 24 bits.
    const std::int32_t rgb = GpiQueryRGBColor(space, 0, number);
    requireDone(rgb != -1, "GpiQueryRGBColor", function, line);
    // Red is in the highest of the three bytes: 0x0A141E gives 10, 20 and 30.
    return IColor(rgb >> 16 & 0xFF, rgb >> 8 & 0xFF, rgb & 0xFF);
}

IGraphicContext& IGraphicContext::setPenColor(const IColor& color)
{
    // The color goes straight into the space as an RGB number, and no copy is kept in data, so
    // penColor has to ask the space again.
    requireDone(GpiSetColor(data->space, color.asRGBLong()), "GpiSetColor",
                "IGraphicContext::setPenColor(const IColor&)", 2293);
    return *this;
}

IColor IGraphicContext::penColor() const
{
    constexpr auto function = "IGraphicContext::penColor() const";
    const std::int32_t color = GpiQueryColor(data->space);
    requireDone(color != COLOR_ERROR, "GpiQueryColor", function, 2201);
    // COLOR_DEFAULT is a marker and not a color, so it is answered with the context's default
    // before colorOf could try to split it into red, green and blue.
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
    // The marker for an unset color is handled as in penColor, but with the default for
    // backgrounds.
    return color == COLOR_DEFAULT ? defaultBackgroundColor()
                                  : colorOf(data->space, color, function, 2252);
}

IGraphicContext& IGraphicContext::setFillColor(const IColor& color)
{
    // Kept in data alone, as the space has one current color for lines and areas. Drawing::fill
    // makes this the pen color while an area is being filled.
    data->fillColor = color;
    return *this;
}
IColor IGraphicContext::fillColor() const { return data->fillColor; }

IGraphicContext& IGraphicContext::setFillPattern(unsigned long pattern)
{
    // Accepts what setPenPattern accepts, a pattern number or a bitmap's handle, because
    // Drawing::fill passes it on to that method. Nothing is checked until then.
    data->fillPattern = pattern;
    return *this;
}
unsigned long IGraphicContext::fillPattern() const { return data->fillPattern; }

IGraphicContext& IGraphicContext::setDrawOperation(IGraphicBundle::DrawOperation operation)
{
    // Has no counterpart in the space. Drawing::fill does nothing for frame, Drawing::frame does
    // nothing for fill, and fillAndFrame lets both run.
    data->drawOperation = operation;
    return *this;
}
IGraphicBundle::DrawOperation IGraphicContext::drawOperation() const { return data->drawOperation; }

IGraphicContext& IGraphicContext::setMixMode(IGraphicBundle::MixMode mode)
{
    constexpr auto function = "IGraphicContext::setMixMode(IGraphicBundle::MixMode)";
    requireDone(GpiSetMix(data->space, numberOf(mode, mixes, function)), "GpiSetMix", function,
                2425);
    return *this;
}

IGraphicBundle::MixMode IGraphicContext::mixMode() const
{
    const std::int32_t mix = GpiQueryMix(data->space);
    requireDone(mix != MIX_ERROR, "GpiQueryMix", "IGraphicContext::mixMode() const", 2478);
    // A space still at its default mix may report a number that is not in the table, and this is
    // then answered as overPaint.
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
    // Falls back to backgroundLeaveAlone for a number outside the table, where mixMode falls back
    // to overPaint.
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
    // Drawing::moveAlongArc saves this answer and sets it again, so a line type outside the table
    // comes back from there as solid.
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
    // This is the geometric width, which the window system applies when it strokes a path. That is
    // why Drawing::stroke collects lines in a path when the width is above 1.
    requireDone(GpiSetLineWidthGeom(data->space, IPair::nearest(static_cast<long>(width))),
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
    // One number carries two meanings: up to diagonalHatched it is a pattern of the default set,
    // and above that it is the handle of a bitmap.
    if (pattern > IGraphicBundle::diagonalHatched) {
        usePatternBitmap(pattern);
        return *this;
    }
    // Back to the default set first, since the number would otherwise be looked up in the set of a
    // bitmap used before. The bitmap's id stays in data, so that choosing the same bitmap again is
    // cheap.
    GpiSetPatternSet(data->space, 0);
    requireDone(GpiSetPattern(data->space, static_cast<std::int32_t>(pattern)), "GpiSetPattern",
                "IGraphicContext::setPenPattern(unsigned long)", 3025);
    return *this;
}

// Gives the bitmap an id in the space and selects that id as the pattern set. One bitmap is
// remembered at a time, so alternating between two makes a new id at each change.
void IGraphicContext::usePatternBitmap(unsigned long bitmap)
{
    // The id outlives a change to a numbered pattern, so for the same bitmap it is enough to
    // select it again.
    if (data->patternSet && data->pattern == bitmap) {
        GpiSetPatternSet(data->space, data->patternSet);
        return;
    }
    if (data->patternSet)
        GpiDeleteSetId(data->space, data->patternSet);
    // Cleared before a new id is sought. If none is free and requireDone raises its error, data
    // does not go on naming an id that was given up.
    data->patternSet = 0;

    const std::int32_t id = freeSetId(data->space);
    // An id of 0 means that none was free, which is also why 0 in patternSet can mean that there
    // is no bitmap.
    requireDone(id, "GpiSetPattern local id exhausted",
                "IGraphicContext::setPenPattern(unsigned long)", 3004);
    // Id and handle are recorded together, because the test at the top and patternInUse rely on
    // both describing the same bitmap.
    data->patternSet = id;
    data->pattern = IBitmapHandle(bitmap);
    GpiSetBitmapId(data->space, static_cast<BitmapHandle>(bitmap), id);
    GpiSetPatternSet(data->space, id);
}

unsigned long IGraphicContext::penPattern() const
{
    // Answers the pattern's number within the current set. While a bitmap is in use that is not
    // its handle, so code that wants to restore the pattern must call patternInUse.
    const std::int32_t pattern = GpiQueryPattern(data->space);
    requireDone(pattern != -1, "GpiQueryPattern", "IGraphicContext::penPattern() const", 2631);
    return pattern;
}

unsigned long IGraphicContext::patternInUse() const
{
    // A remembered id is not enough, as it survives a change to a numbered pattern. After a bitmap
    // and then a numbered pattern, patternSet is still set but the space is back at set 0, so the
    // number is answered.
    const bool isBitmap = data->patternSet && GpiQueryPatternSet(data->space) == data->patternSet;
    return isBitmap ? data->pattern.value() : penPattern();
}

IGraphicContext& IGraphicContext::setPatternOrigin(const IPoint& origin)
{
    // The point is used as given and does not pass through placed, so a mirrored context does not
    // turn it over.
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
// Expands to one test and one setter call per entry of IGRAPHIC_ATTRIBUTES. An attribute that the
// bundle lacks keeps its value in the context, so a bundle with a pen color alone changes nothing
// else.
#define APPLY_ATTRIBUTE(Type, name, Name, bit)                                                     \
    if (bundle.has##Name())                                                                        \
        set##Name(bundle.name());
    IGRAPHIC_ATTRIBUTES(APPLY_ATTRIBUTE)
#undef APPLY_ATTRIBUTE
    return *this;
}

// prepareToDraw replaces the pen pattern in this result with patternInUse, so that a bitmap is
// saved by its handle.
IGraphicBundle IGraphicContext::graphicBundle() const { return IGraphicBundle(*this); }
