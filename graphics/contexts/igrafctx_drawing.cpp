// How a graphic context draws the graphics.
#include "ellipse.h"
#include "graphiclook.h"
#include "iglist.hpp"
#include "igrafctx_data.h"
#include "igrafctx_sight.h"
#include "igregion.hpp"
#include "igshapes.hpp"
#include "igstring.hpp"
#include <memory>
#include <utility>
#include <vector>

// The drawing of one graphic, with the look of its own.
class IGraphicContext::Drawing
{
public:
    // The look is the last member and is made from the context and the graphic. It lives as long
    // as the Drawing, so each draw method creates its Drawing before it calls the space.
    Drawing(IGraphicContext& context, const IGraphic& graphic, const char* function)
        : space(context.data->space), context(context), graphic(graphic), function(function),
          look(context, graphic)
    {}

    // Takes the answer of a call that draws: an error, or a hit to be noted.
    void check(std::int32_t answer, const char* callName, unsigned long line) const;
    void noteHit(std::int32_t answer) const;
    void moveTo(const IPoint& point) const { context.setCurrentDrawingPosition(point); }
    void setArc(const ArcParams& arc, unsigned long line) const;
    // Moves to a point of the arc and leaves no line.
    void moveAlongArc(const PelPoint& center, Fixed angle, unsigned long line) const;

    // Fills and frames as far as the context's draw operation asks for it.
    template <class Draw>
    void fill(const Draw& draw) const;
    template <class Draw>
    void frame(unsigned long beginLine, unsigned long endLine, const Draw& draw) const;
    // Draws lines. A wide pen strokes all of them as one path.
    template <class Draw>
    void stroke(unsigned long beginLine, unsigned long endLine, const Draw& draw) const;
    // Answers what filling the area within the lines did.
    template <class Draw>
    std::int32_t fillWithin(std::int32_t mode, unsigned long beginLine, unsigned long endLine,
                            const Draw& draw) const;

    // Public so that the lambdas of the draw methods can call the window system directly.
    const SpaceHandle space;

private:
    // One id is enough, because stroke and fillWithin finish their path before they return and are
    // not nested in each other.
    static constexpr std::int32_t path = 1;

    IGraphicContext& context;
    const IGraphic& graphic;
    const char* const function;
    const IGraphicLook look;
};

void IGraphicContext::Drawing::check(std::int32_t answer, const char* callName,
                                     unsigned long line) const
{
    // The error is sorted out first, so noteHit sees the answers of calls that worked.
    requireDone(answer != DRAW_ERROR, callName, function, line);
    noteHit(answer);
}

// The graphic is drawn as it is; that it was hit is all that changes.
void IGraphicContext::Drawing::noteHit(std::int32_t answer) const
{
    // A hit is set here and not cleared. draw for an IGList clears it before it draws a graphic,
    // so that isHit then tells about that drawing.
    if (answer == DRAW_HIT && graphic.isHitTestingEnabled())
        const_cast<IGraphic&>(graphic).setHit(true);
}

void IGraphicContext::Drawing::setArc(const ArcParams& arc, unsigned long line) const
{
    // The parameters stay in the space until the next call and shape the arcs that follow, so a
    // draw method must set its own before its first arc.
    requireDone(GpiSetArcParams(space, &arc), "GpiSetArcParams", function, line);
}

void IGraphicContext::Drawing::moveAlongArc(const PelPoint& center, Fixed angle,
                                            unsigned long line) const
{
    // GpiPartialArc draws a line from the current position to the start of the arc. With an
    // invisible pen and a sweep of 0 nothing shows, and the current position ends up at the given
    // angle.
    const IGraphicBundle::PenType type = context.penType();
    context.setPenType(IGraphicBundle::invisible);
    const std::int32_t answer = GpiPartialArc(space, &center, FIXED_ONE, angle, 0);
    // Put back before the answer is tested, so that a failed arc does not leave the context with
    // an invisible pen.
    context.setPenType(type);
    requireDone(answer != DRAW_ERROR, "GpiPartialArc", function, line);
}

template <class Draw>
void IGraphicContext::Drawing::fill(const Draw& draw) const
{
    if (context.drawOperation() == IGraphicBundle::frame)
        return;

    // Holds the pen's color and pattern from before the fill and lives to the end of the method,
    // past the drawing. patternInUse is asked so that a bitmap is held by its handle.
    const IGraphicLook pen(
        context,
        IGraphicBundle().setPenColor(context.penColor()).setPenPattern(context.patternInUse()));
    // Areas are painted with the current color and pattern, so the fill values take the pen's
    // place. This has to come after the look above has read the pen.
    context.setPenColor(context.fillColor());
    context.setPenPattern(context.fillPattern());
    // True just when a solid outline will follow this fill. It is switched off again after draw,
    // so it does not reach the outline or the next graphic.
    expectFrames(space, context.drawOperation() == IGraphicBundle::fillAndFrame &&
                            context.penType() == IGraphicBundle::solid);
    draw();
    expectFrames(space, false);
}

template <class Draw>
void IGraphicContext::Drawing::frame(unsigned long beginLine, unsigned long endLine,
                                     const Draw& draw) const
{
    // Runs for frame and for fillAndFrame. The draw methods call it after fill, so the outline
    // lies on top of the area.
    if (context.drawOperation() != IGraphicBundle::fill)
        stroke(beginLine, endLine, draw);
}

template <class Draw>
void IGraphicContext::Drawing::stroke(unsigned long beginLine, unsigned long endLine,
                                      const Draw& draw) const
{
    // A pen of width 0 or 1 draws its lines directly. For width 3 the calls in draw just build the
    // path, and GpiStrokePath puts it on the surface in that width.
    const bool isWide = context.penWidth() > 1;
    if (isWide)
        requireDone(GpiBeginPath(space, path), "GpiBeginPath", function, beginLine);
    draw();
    if (isWide) {
        requireDone(GpiEndPath(space), "GpiEndPath", function, endLine);
        // For a wide pen the hit comes from here, as nothing is drawn while the path is being
        // built.
        noteHit(GpiStrokePath(space, path, 0));
    }
}

template <class Draw>
std::int32_t IGraphicContext::Drawing::fillWithin(std::int32_t mode, unsigned long beginLine,
                                                  unsigned long endLine, const Draw& draw) const
{
    // The lines that draw makes become the path's outline. Filling closes a figure that is still
    // open, so a polygon need not return to its first point.
    requireDone(GpiBeginPath(space, path), "GpiBeginPath", function, beginLine);
    draw();
    requireDone(GpiEndPath(space), "GpiEndPath", function, endLine);
    const std::int32_t answer = GpiFillPath(space, path, mode);
    // Just a hit is noted here. The answer is handed back so that the caller can test it for an
    // error, as the chord does.
    noteHit(answer);
    return answer;
}

// ---- Attributes of a graphic's own

IGraphicContext& IGraphicContext::prepareToDraw(const IGraphic& graphic,
                                                ITransformMatrix*& transform,
                                                IGraphicBundle*& attributes)
{
    // Null tells putBack that there is nothing to restore, so both are set before anything can be
    // saved.
    transform = nullptr;
    attributes = nullptr;
    // A graphic that replaces the transform changes the context even without a matrix of its own,
    // so the old one must be saved in that case too.
    if (graphic.hasTransformMatrix() || graphic.transformMethod() == IGraphic::replace) {
        // The copy is made before the change. The caller holds the new object through the
        // reference until putBack takes it over and deletes it.
        transform = new ITransformMatrix(worldTransformMatrix());
        setWorldTransformMatrix(graphic.transformMatrix(), graphic.transformMethod());
    }
    if (graphic.hasGraphicBundle()) {
        // The whole bundle is saved, whatever the graphic sets, and patternInUse puts a bitmap's
        // handle where the plain pattern number would be.
        attributes = new IGraphicBundle(graphicBundle().setPenPattern(patternInUse()));
        setGraphicBundle(graphic.graphicBundle());
    }
    return *this;
}

IGraphicContext& IGraphicContext::restoreAfterDraw(const IGraphic&, ITransformMatrix*& transform,
                                                   IGraphicBundle*& attributes)
{
    putBack(transform, attributes);
    return *this;
}

void IGraphicContext::putBack(ITransformMatrix*& transform, IGraphicBundle*& attributes)
{
    // Taking the pointers over empties the caller's variables, so a second call does nothing. Both
    // objects are deleted even if one of the setters below throws.
    const std::unique_ptr<IGraphicBundle> oldAttributes(std::exchange(attributes, nullptr));
    const std::unique_ptr<ITransformMatrix> oldTransform(std::exchange(transform, nullptr));
    if (oldAttributes)
        setGraphicBundle(*oldAttributes);
    if (oldTransform)
        setWorldTransformMatrix(*oldTransform);
}

// ---- Coordinates

IPoint IGraphicContext::placed(const IPoint& point) const
{
    // Turns y over and leaves x: with a height of 100, y 30 becomes 70. Doing it twice gives the
    // old point back, so a point must pass through here exactly once.
    return data->isMirrored ? IPoint(point.x(), data->recoordHeight - point.y()) : point;
}

IRectangle IGraphicContext::placed(const IRectangle& rectangle) const
{
    // The corners change places vertically: with a height of 100, a bottom of 10 and a top of 40
    // become 90 and 60.
    return {placed(rectangle.bottomLeft()), placed(rectangle.topRight())};
}

std::vector<PelPoint> IGraphicContext::placed(const IPointArray& points) const
{
    std::vector<PelPoint> result;
    result.reserve(points.size());
    for (const IPoint& point : points)
        result.push_back(placed(point).asPOINTL());
    return result;
}

// ---- Lines

IGraphicContext& IGraphicContext::setCurrentDrawingPosition(const IPoint& point)
{
    // Takes the point as it is, without placed. The draw methods pass points that have been placed
    // already, and mirroring them again would undo it.
    const PelPoint position = point.asPOINTL();
    requireDone(GpiSetCurrentPosition(data->space, &position), "GpiSetCurrentPosition",
                "IGraphicContext::setCurrentDrawingPosition(const IPoint&)", 2069);
    return *this;
}

IPoint IGraphicContext::currentDrawingPosition() const
{
    PelPoint position;
    requireDone(GpiQueryCurrentPosition(data->space, &position), "GpiQueryCurrentPosition",
                "IGraphicContext::currentDrawingPosition() const", 2086);
    return position;
}

IGraphicContext& IGraphicContext::draw(const IGLine& line)
{
    const Drawing drawing(*this, line, "IGraphicContext::draw(const IGLine&)");
    const PelPoint start = placed(line.startPoint()).asPOINTL();
    const PelPoint end = placed(line.endPoint()).asPOINTL();

    // The move is part of the lambda, so for a wide pen it is recorded in the path together with
    // the line.
    drawing.stroke(841, 863, [&] {
        GpiMove(drawing.space, &start);
        drawing.check(GpiLine(drawing.space, &end), "GpiLine", 850);
    });
    return *this;
}

IGraphicContext& IGraphicContext::draw(const IGPolyline& polyline)
{
    // One point makes no line, and the code below needs points[0] and points[1] to exist.
    if (polyline.numberOfPoints() < 2)
        return *this;

    const Drawing drawing(*this, polyline, "IGraphicContext::draw(const IGPolyline&)");
    const std::vector<PelPoint> points = placed(polyline.points());
    // The polyline starts at the current position, so the first point is moved to and not counted:
    // four points give 3 here.
    const auto others = static_cast<std::int32_t>(points.size() - 1);

    drawing.moveTo(points[0]);
    drawing.stroke(916, 937, [&] {
        drawing.check(GpiPolyLine(drawing.space, others, &points[1]), "GpiPolyLine", 923);
    });
    return *this;
}

IGraphicContext& IGraphicContext::draw(const IGPolygon& polygon)
{
    if (polygon.numberOfPoints() < 2)
        return *this;

    const Drawing drawing(*this, polygon, "IGraphicContext::draw(const IGPolygon&)");
    const std::vector<PelPoint> points = placed(polygon.points());
    const auto others = static_cast<std::int32_t>(points.size() - 1);
    // Decides about parts that the outline encloses more than once: winding goes by the direction
    // of the lines, alternate by whether the number of crossings is odd.
    const std::int32_t mode = polygon.fillMode() ? FILL_WINDING : FILL_ALTERNATE;

    drawing.moveTo(points[0]);
    drawing.fill([&] {
        drawing.fillWithin(mode, 1007, 1018, [&] {
            drawing.check(GpiPolyLine(drawing.space, others, &points[1]), "GpiPolyLine", 1013);
        });
        // Building the path ends at the last point, but the frame's first line has to start at the
        // first one.
        drawing.moveTo(points[0]);
    });
    drawing.frame(1038, 1070, [&] {
        drawing.check(GpiPolyLine(drawing.space, others, &points[1]), "GpiPolyLine", 1045);
        // The polyline leaves the last side open. For a triangle it draws two sides, and this line
        // adds the third.
        drawing.check(GpiLine(drawing.space, &points[0]), "GpiLine", 1059);
    });
    return *this;
}

IGraphicContext& IGraphicContext::draw(const IGRectangle& rectangle)
{
    const Drawing drawing(*this, rectangle, "IGraphicContext::draw(const IGRectangle&)");
    const IRectangle around = placed(rectangle.enclosingRect());
    const PelPoint corner = around.topRight().asPOINTL();
    const PelSize rounding = rectangle.rounding().asSIZEL();
    // The box spans from the current position to the opposite corner. GpiBox leaves the current
    // position alone, so the one move below serves both the fill and the frame.
    const auto drawBox = [&](ShapeControl control, unsigned long line) {
        drawing.check(GpiBox(drawing.space, control, &corner, rounding.cx, rounding.cy), "GpiBox",
                      line);
    };

    drawing.moveTo(around.bottomLeft());
    drawing.fill([&] { drawBox(SHAPE_FILL, 1243); });
    drawing.frame(1263, 1284, [&] { drawBox(SHAPE_OUTLINE, 1272); });
    return *this;
}

// ---- Curves

IGraphicContext& IGraphicContext::draw(const IGEllipse& graphic)
{
    const Drawing drawing(*this, graphic, "IGraphicContext::draw(const IGEllipse&)");
    const IEllipse ellipse(placed(graphic.enclosingRect()));
    const auto drawArc = [&](ShapeControl control, unsigned long line) {
        drawing.check(GpiFullArc(drawing.space, control, FIXED_ONE), "GpiFullArc", line);
    };

    // A full arc is drawn around the current position and does not change it, so center and
    // parameters are set once for fill and frame.
    GpiMove(drawing.space, &ellipse.center);
    drawing.setArc(ellipse.asWhole(), 1124);
    drawing.fill([&] { drawArc(SHAPE_FILL, 1142); });
    drawing.frame(1162, 1181, [&] { drawArc(SHAPE_OUTLINE, 1169); });
    return *this;
}

IGraphicContext& IGraphicContext::draw(const IGArc& arc)
{
    const Drawing drawing(*this, arc, "IGraphicContext::draw(const IGArc&)");
    const IEllipse ellipse(placed(arc.enclosingRect()));
    const Fixed start = ITransformMatrix::asFixed(arc.startAngle()),
                sweep = ITransformMatrix::asFixed(arc.sweepAngle());

    // The sign of the y axis sets the way the arc runs. With a y axis of 30, angle 90 lies 30
    // above the center, or 30 below it when the sign is turned, and the sweep goes the other way
    // round.
    const std::int32_t yAxis = arc.direction() ? ellipse.yAxis : -ellipse.yAxis;
    drawing.setArc({.p = ellipse.xAxis, .q = yAxis, .r = 0, .s = 0}, 1339);
    // Without this the stroke would begin with a line from the old position to the start of the
    // arc. It needs the parameters set just before.
    drawing.moveAlongArc(ellipse.center, start, 1357);
    drawing.stroke(1367, 1389, [&] {
        drawing.check(GpiPartialArc(drawing.space, &ellipse.center, FIXED_ONE, start, sweep),
                      "GpiPartialArc", 1377);
    });
    return *this;
}

IGraphicContext& IGraphicContext::draw(const IG3PointArc& arc)
{
    const Drawing drawing(*this, arc, "IGraphicContext::draw(const IG3PointArc&)");
    const PelPoint others[] = {placed(arc.middlePoint()).asPOINTL(),
                               placed(arc.endPoint()).asPOINTL()};

    // The three points fix the size and the place, so the parameters give just the shape: equal p
    // and q with no shear make it part of a circle.
    drawing.setArc({.p = FIXED_ONE, .q = FIXED_ONE, .r = 0, .s = 0}, 1433);
    // The current position is the first of the three points, and the array holds the other two.
    drawing.moveTo(placed(arc.startPoint()));
    drawing.stroke(1442, 1461,
                   [&] { drawing.check(GpiPointArc(drawing.space, others), "GpiPointArc", 1449); });
    return *this;
}

IGraphicContext& IGraphicContext::draw(const IGPie& pie)
{
    const Drawing drawing(*this, pie, "IGraphicContext::draw(const IGPie&)");
    const IEllipse ellipse(placed(pie.enclosingRect()));
    const Fixed start = ITransformMatrix::asFixed(pie.startAngle()),
                sweep = ITransformMatrix::asFixed(pie.sweepAngle());
    // The arc comes with the line from the center to its start.
    const auto drawSlice = [&](unsigned long arcLine, unsigned long backLine) {
        drawing.check(GpiPartialArc(drawing.space, &ellipse.center, FIXED_ONE, start, sweep),
                      "GpiPartialArc", arcLine);
        // Closes the slice: line to the start of the arc, the arc, then this line back to the
        // center.
        drawing.check(GpiLine(drawing.space, &ellipse.center), "GpiLine", backLine);
    };

    drawing.setArc(ellipse.asArc(), 1501);
    drawing.moveTo(ellipse.center);
    drawing.fill([&] {
        drawing.fillWithin(FILL_ALTERNATE, 1519, 1544, [&] { drawSlice(1527, 1539); });
        // The frame's slice must begin at the center as well, or its first line would come from
        // somewhere else.
        drawing.moveTo(ellipse.center);
    });
    drawing.frame(1566, 1597, [&] { drawSlice(1575, 1586); });
    return *this;
}

IGraphicContext& IGraphicContext::draw(const IGChord& chord)
{
    const Drawing drawing(*this, chord, "IGraphicContext::draw(const IGChord&)");
    const IEllipse ellipse(placed(chord.enclosingRect()));
    const Fixed start = ITransformMatrix::asFixed(chord.startAngle()),
                sweep = ITransformMatrix::asFixed(chord.sweepAngle());
    // From the arc's end straight to its start, then along the arc.
    const auto drawSegment = [&](unsigned long line) {
        drawing.check(GpiPartialArc(drawing.space, &ellipse.center, FIXED_ONE, start, sweep),
                      "GpiPartialArc", line);
    };

    drawing.setArc(ellipse.asArc(), 1650);
    drawing.moveTo(ellipse.center);
    drawing.fill([&] {
        drawing.moveAlongArc(ellipse.center, start + sweep, 1674);
        // fillWithin has already noted a hit, and noting it again changes nothing. check is here
        // for the error, which fillWithin leaves to its caller.
        drawing.check(drawing.fillWithin(FILL_ALTERNATE, 1683, 1696, [&] { drawSegment(1691); }),
                      "GpiFillPath", 1703);
        drawing.moveTo(ellipse.center);
    });
    // Done again outside the fill, because the fill is skipped for a frame alone and otherwise
    // leaves the position at the center.
    drawing.moveAlongArc(ellipse.center, start + sweep, 1724);
    drawing.frame(1737, 1758, [&] { drawSegment(1746); });
    return *this;
}

// ---- Text

namespace {
// A string's own font, if it has one, while the string is drawn. Then text looks as it did before.
class FontOfString
{
public:
    FontOfString(SpaceHandle space, const IGString& string) : space(space)
    {
        // Without a font of its own the string uses the context's, and the empty optional tells
        // the destructor that there is nothing to undo.
        if (!string.hasFont())
            return;
        // Must come before beginUsingFont, so that the attributes are saved as they were without
        // the string's font.
        GpiQueryAttrs(space, ATTRIBUTES_CHARACTER, CHARACTER_ALL, &before);
        font.emplace(string.font()).beginUsingFont(space);
    }
    // A copy would end the use of the font and restore the attributes a second time.
    FontOfString(const FontOfString&) = delete;
    ~FontOfString()
    {
        if (!font)
            return;
        // Undoes the constructor in reverse: the font is given up first, then the saved character
        // attributes go back into the space.
        font->endUsingFont(space);
        GpiSetAttrs(space, ATTRIBUTES_CHARACTER, CHARACTER_ALL, 0, &before);
    }

private:
    const SpaceHandle space;
    CharacterAttributes before;
    std::optional<IFont> font;
};
}

IGraphicContext& IGraphicContext::draw(const IGString& string)
{
    const Drawing drawing(*this, string, "IGraphicContext::draw(const IGString&)");
    // Created after the Drawing and so destroyed before it, which puts the character attributes
    // back while the graphic's look is still held.
    const FontOfString font(drawing.space, string);
    const IString text = string.text();
    const PelRect clip = placed(string.clippingRect()).asRECTL();
    IPoint position = placed(string.position());
    // Mirroring turns over the start point but not the letters, so the text is moved down by its
    // height. With a context height of 200, y 150 and letters 16 high, it starts at 50 - 16 = 34.
    if (data->isMirrored)
        position -= IPoint(0, IFont(handle()).maxCharHeight());

    const PelPoint start = position.asPOINTL();
    // Without a clipping rectangle the options are 0, and the rectangle passed along has no
    // effect.
    const std::uint32_t options = string.hasClippingRect() * CHARS_CLIP;
    const std::int32_t answer =
        GpiCharStringPosAt(drawing.space, &start, &clip, options,
                           static_cast<std::int32_t>(text.length()), text, nullptr);
    // Failure is tested as -1 here and not through check, so the hit is noted in a separate step.
    requireDone(answer != -1, "GpiCharStringPosAt", "IGraphicContext::draw(const IGString&)", 1841);
    drawing.noteHit(answer);
    return *this;
}

// ---- Lists and regions

IGraphicContext& IGraphicContext::draw(const IGList& list)
{
    const Drawing drawing(*this, list, "IGraphicContext::draw(const IGList&)");
    // Optional so that it can be thrown away and built anew from the context after a graphic with
    // unknown effects.
    std::optional<ListSight> sight(std::in_place, *this);
    // The last graphic that was left out. Who asks for the current position finds it where this one
    // would have left it.
    const IGraphic* leftOut = nullptr;
    IGList::Cursor cursor(list);
    for (cursor.setToFirst(); cursor.isValid(); cursor.setToNext()) {
        IGraphic& graphic = list.graphicAt(cursor);
        const ListSight::Answer answer = sight->ask(graphic);
        // Compares the exact class, so a class derived from IGString is not taken for text.
        const bool isText = &typeid(graphic) == &typeid(IGString); // it leaves the position alone
        if (answer == ListSight::hidden) {
            // A graphic that is left out cannot be hit, so a hit from an earlier drawing must not
            // remain.
            graphic.setHit(false);
            leftOut = isText ? leftOut : &graphic;
            continue;
        }
        // An unknown graphic may start from the current position, so the graphic left out last is
        // drawn now to put the position right. The exchange also keeps it from being drawn again.
        if (leftOut && answer == ListSight::unknown)
            std::exchange(leftOut, nullptr)->drawOn(*this);
        // Text does not move the position, so the debt stays open after it. Another graphic that
        // is drawn sets the position itself and settles it.
        leftOut = isText ? leftOut : nullptr;
        graphic.setHit(false).drawOn(*this);
        // A hit on a member counts as a hit on the list, if the list itself has hit testing
        // enabled.
        if (graphic.isHit())
            drawing.noteHit(DRAW_HIT);
        if (answer == ListSight::unknown) // it may have changed anything
            sight.emplace(*this);
    }
    // Leaves the position as if nothing had been skipped. With a hidden line, a visible text and
    // another hidden line, just the second line is drawn here.
    if (leftOut)
        leftOut->drawOn(*this);
    return *this;
}

// A mirrored context mirrors every pel of it.
IGraphicContext& IGraphicContext::draw(const IGRegion& region)
{
    const Drawing drawing(*this, region, "IGraphicContext::draw(const IGRegion&)");
    // The mirroring is done on a region object of its own, which lasts until the painting is over.
    // Without mirroring the caller's region is painted directly.
    std::optional<IGRegion> mirrored;
    if (data->isMirrored)
        GpiMirrorRegion(drawing.space, mirrored.emplace(region).handle(),
                        IPair::nearest(data->recoordHeight));
    drawing.check(GpiPaintRegion(drawing.space, (mirrored ? *mirrored : region).handle()),
                  "GpiPaintRegion", 1946);
    return *this;
}
