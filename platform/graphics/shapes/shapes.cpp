// Lines, boxes, arcs and paths. A shape call adds to the open path, else it draws at once.
#include "platform/graphics/shapes.h"
#include "platform/graphics/errors.h"
#include "platform/graphics/shapes/filling.h"
#include "platform/graphics/shapes/region.h"
#include "platform/graphics/spaces/canvas.h"
#include <algorithm>
#include <cmath>
#include <numbers>

using namespace graphics;

namespace {

// The one path number that the path calls accept.
constexpr int32_t onlyPath = 1;

// What the space can show of a shape. Where that is much, or is kept pel by pel, the shape's own
// size counts. What lies too far out to be worked out is measured by its corners.
PelRect viewOf(Space& space, const Outline& outline, double reach)
{
    // The qualified name calls the function for spaces and not this one again.
    const PelRect view = graphics::viewOf(space);
    if (!space.isMeasuring() && !space.isSoft())
        return view;
    const PelRect box = outline.box(reach), worked = intersect(view, box);
    // If the view cuts the box, drawing the rest could not give the full bounds, so the box itself
    // is counted, drawn in by one pel at the left and bottom and by two at the right and top: 0 to
    // 10 becomes 1 to 8.
    if (PelRect& bounds = space.attributes.bounds; space.attributes.boundary && worked != box)
        bounds = around(bounds, {box.left + 1, box.bottom + 1, box.right - 2, box.top - 2});
    return worked;
}

// Whole pels, and the soft edges around them.
int32_t drawSoft(Space& space, Pels& pels, const Brush& brush)
{
    // The whole pels are drawn before the soft ones, and the answer is theirs alone.
    const int32_t answer = draw(space, pels, brush);
    if (space.attributes.display && space.softLines.hasPels())
        onEachCanvas(space, [&](Canvas& canvas) {
            space.softLines.paint(canvas, brush, space.isToBeCutOut());
        });
    // Also done when nothing was painted, or the next shape would find these edges.
    space.softLines.clear();
    return answer;
}

int32_t fill(Space& space, const Outline& outline, bool winding)
{
    const PelRect view = viewOf(space, outline, 0);
    // Nothing to be seen is a success, not an error.
    if (isEmpty(view))
        return DRAW_OK;
    Pels& pels = space.emptyPels(view);
    if (!space.isSoft()) {
        addArea(outline, winding, view, pels);
        return draw(space, pels, space.fillBrush());
    }
    // Takes only pels whose middles lie between the edges; the soft lines see to the rest. With
    // upright edges at 2.3 and 7.6 these are pels 3 to 7, where Border::inside would take 2 to 8.
    addInside(outline, winding, Border::outside, view, pels);
    // Where an outline is going to cover the border, soft edges are left out.
    if (!space.attributes.expectsFrames) {
        space.softLines.begin(view);
        space.softLines.add(outline, true, pels);
    }
    return drawSoft(space, pels, space.fillBrush());
}

// Relies on the order of the constants: from LINE_INVISIBLE up, a type is not solid even if it has
// no dashes.
bool isSolid(int32_t lineType) { return dashesOf(lineType).empty() && lineType < LINE_INVISIBLE; }

// Lines of one pel.
int32_t trace(Space& space, const Outline& outline, const Brush& brush)
{
    // Comes before viewOf, which may enlarge the bounds, so an invisible line leaves them alone.
    if (space.attributes.lineType == LINE_INVISIBLE)
        return DRAW_OK;
    const PelRect view = viewOf(space, outline, 0);
    if (isEmpty(view))
        return DRAW_OK;
    Pels& pels = space.emptyPels(view);
    // Soft dashes may lie a few pels beside hard ones: the boundary is that of the whole line.
    const bool isBoundary = space.attributes.boundary && !space.attributes.display;
    const int32_t type = isBoundary && space.attributes.lineType != LINE_ALTERNATE
                             ? LINE_SOLID
                             : space.attributes.lineType;
    // A straight piece reaches farthest at its ends, so the first and last pels of each give the
    // same bounds as the whole line, without a walk over what lies between. With correlate set,
    // the line is worked out in full.
    if (isBoundary && type == LINE_SOLID && !space.attributes.correlate) {
        addLineEnds(outline, view, pels);
        return draw(space, pels, brush);
    }
    // The alternate pattern hangs on the place of each pel, so such lines stay hard in a soft
    // space too.
    if (!space.isSoft() || type == LINE_ALTERNATE) {
        addThinLines(outline, type, view, pels);
        return draw(space, pels, brush);
    }
    space.softLines.begin(view);
    space.softLines.add(outline, false, pels, type);
    return drawSoft(space, pels, brush);
}

// What a call draws, and how its points get there.
class Shape
{
public:
    // Inside an open path the outline is the path itself, and what is added stays there for later.
    // Otherwise it is the space's emptied outline, used for this one call.
    explicit Shape(Space& space)
        : transform(space.transform()), space(space), adds(space.pathState == PathState::open),
          outline(adds ? space.path : space.emptyOutline())
    {}

    void beginAtPosition()
    {
        // An open figure simply goes on from its end, so successive line calls in a path make one
        // figure. GpiSetCurrentPosition interrupts it to make the next call begin anew.
        if (!outline.isOpen())
            outline.moveTo(spotAt(transform.point(space.attributes.position)));
    }
    void lineTo(PelPoint point) { outline.lineTo(spotAt(transform.point(point))); }

    // While a path is open nothing is drawn; GpiStrokePath or GpiFillPath does that later.
    int32_t finishLines() { return adds ? DRAW_OK : trace(space, outline, space.lineBrush()); }

    int32_t finish(int32_t control)
    {
        if (adds)
            return DRAW_OK;
        // The flag holds only while this shape is filled and then gets its old value back. It is
        // or-ed in, so that a caller's own expectFrames stays in force.
        const bool expectedFrames = space.attributes.expectsFrames;
        space.attributes.expectsFrames |=
            control & SHAPE_OUTLINE && isSolid(space.attributes.lineType);
        // Filled first, so that the outline lies on top.
        int32_t filled = control & SHAPE_FILL ? fill(space, outline, false) : DRAW_OK;
        space.attributes.expectsFrames = expectedFrames;
        int32_t outlined = control & SHAPE_OUTLINE ? finishLines() : DRAW_OK;
        // The numerically greater answer stands for both parts, so the order of the DRAW_
        // constants matters.
        return std::max(filled, outlined);
    }

    const Transform transform;

private:
    Space& space;
    const bool adds;

public:
    // Declared after adds because members are initialised in the order of their declaration, and
    // the choice of the outline reads adds.
    Outline& outline;
};

bool isControl(int32_t control)
{
    // The range means fill, outline or both only as long as these are the two lowest bits, with
    // fill the lower.
    return control >= SHAPE_FILL && control <= (SHAPE_FILL | SHAPE_OUTLINE);
}

// The usual box: upright, with square corners.
int32_t drawPlainBox(Space& space, int32_t control, PelPoint a, PelPoint b)
{
    // Both corners belong to the box, while right and top are exclusive. From (5, 2) and (1, 6)
    // comes left 1, bottom 2, right 6, top 7.
    const PelRect box = {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x) + 1,
                         std::max(a.y, b.y) + 1};
    int32_t filled = DRAW_OK, outlined = DRAW_OK;
    if (control & SHAPE_FILL)
        filled = draw(space, std::span(&box, 1), space.fillBrush());
    if (control & SHAPE_OUTLINE) {
        // The sides leave the corner pels to the bottom and top rows, so that no pel is drawn
        // twice. In a box two pels high the sides are empty.
        const PelRect edges[] = {{box.left, box.bottom, box.right, box.bottom + 1},
                                 {box.left, box.bottom + 1, box.left + 1, box.top - 1},
                                 {box.right - 1, box.bottom + 1, box.right, box.top - 1},
                                 {box.left, box.top - 1, box.right, box.top}};
        // A box one pel wide or high is its own outline.
        bool isLine = box.right - box.left == 1 || box.top - box.bottom == 1;
        outlined = draw(space, isLine ? std::span(&box, 1) : std::span<const PelRect>(edges),
                        space.lineBrush());
    }
    return std::max(filled, outlined);
}

// Counter-clockwise from the lower right corner; the rounding is the half axes of the corners.
void addBox(Shape& shape, Vector low, Vector high, Vector rounding)
{
    Outline& outline = shape.outline;
    const Transform& transform = shape.transform;
    // The middles of the corner arcs, drawn in from the box by the rounding. Without rounding they
    // are the corners themselves.
    const Vector corners[] = {{high.x - rounding.x, low.y + rounding.y},
                              {high.x - rounding.x, high.y - rounding.y},
                              {low.x + rounding.x, high.y - rounding.y},
                              {low.x + rounding.x, low.y + rounding.y}};
    // Lengths have no place, so they are transformed as directions and not as points.
    const Vector across = transform.direction({rounding.x, 0});
    const Vector up = transform.direction({0, rounding.y});
    constexpr double quarter = std::numbers::pi / 2;
    // Keeps the box a figure of its own; in an open path it would otherwise be joined to the line
    // before it.
    outline.interrupt();
    // The arcs start at -90, 0, 90 and 180 degrees, and the straight sides arise where each goes
    // on from the end of the last.
    for (int i = 0; i < 4; ++i)
        outline.arcTo(transform.point(corners[i]), across, up, (i - 1) * quarter, quarter);
    outline.close();
}

double radians(Fixed degrees) { return double(degrees) / FIXED_ONE * std::numbers::pi / 180; }

// The axes of the figure that the arc parameters describe.
struct ArcAxes
{
    Vector cosine, sine;

    // A point of the figure is cosine * cos + sine * sin. With p and q 1, r and s 0 and a factor
    // of 10, this is a circle of radius 10, and a quarter turn leads to (0, 10).
    ArcAxes(const ArcParams& arc, double factor)
        : cosine(Vector{double(arc.p), double(arc.s)} * factor),
          sine(Vector{double(arc.r), double(arc.q)} * factor)
    {}
    Vector at(double angle) const { return cosine * std::cos(angle) + sine * std::sin(angle); }
};

void addArc(Shape& shape, Vector center, const ArcAxes& axes, double start, double sweep)
{
    // Transforming the middle and the two axes is enough: the angles count along the figure and
    // stay the same under any such transform.
    shape.outline.arcTo(shape.transform.point(center), shape.transform.direction(axes.cosine),
                        shape.transform.direction(axes.sine), start, sweep);
}

}

bool GpiSetCurrentPosition(SpaceHandle space, const PelPoint* point)
{
    if (!setAttribute(space, &Attributes::position, point))
        return false;
    // The space was found by setAttribute just before, so it is not checked again. Without the
    // interruption a later line would go on from the old end of the path.
    findSpace(space)->path.interrupt();
    return true;
}

bool GpiMove(SpaceHandle space, const PelPoint* point)
{
    return GpiSetCurrentPosition(space, point);
}

bool GpiQueryCurrentPosition(SpaceHandle space, PelPoint* point)
{
    return queryAttribute(space, &Attributes::position, point);
}

// A null end is refused there, as the count is 1.
int32_t GpiLine(SpaceHandle space, const PelPoint* end) { return GpiPolyLine(space, 1, end); }

int32_t GpiPolyLine(SpaceHandle handle, int32_t count, const PelPoint* points)
{
    Space* space = findSpace(handle);
    if (!space)
        return DRAW_ERROR;
    if (count < 0 || (count && !points))
        return fail(GPIERR_INVALID_PARAMETER, DRAW_ERROR);
    // Has to return here, since the last point is read below.
    if (count == 0)
        return DRAW_OK;

    Shape shape(*space);
    shape.beginAtPosition();
    for (const PelPoint& point : std::span(points, static_cast<size_t>(count)))
        shape.lineTo(point);
    // The position moves whether the lines are drawn or added to a path, and whatever the drawing
    // answers.
    space->attributes.position = points[count - 1];
    return shape.finishLines();
}

int32_t GpiBox(SpaceHandle handle, int32_t control, const PelPoint* corner, int32_t roundingWidth,
               int32_t roundingHeight)
{
    Space* space = findSpace(handle);
    if (!space)
        return DRAW_ERROR;
    if (!isControl(control) || !corner || roundingWidth < 0 || roundingHeight < 0)
        return fail(GPIERR_INVALID_PARAMETER, DRAW_ERROR);

    const PelPoint from = space->attributes.position, to = *corner;
    // If either rounding is zero, the corners are square.
    const bool isRound = roundingWidth && roundingHeight;
    const Transform transform = space->transform();
    // The short way needs a box that stays upright and an outline, if there is one, without
    // dashes. In an open path the box must become part of the outline instead.
    if (space->pathState != PathState::open && !isRound && transform.keepsBoxes() &&
        (control == SHAPE_FILL || isSolid(space->attributes.lineType)))
        return drawPlainBox(*space, control, nearestPoint(transform.point(from)),
                            nearestPoint(transform.point(to)));

    Vector low = {double(std::min(from.x, to.x)), double(std::min(from.y, to.y))};
    Vector high = {double(std::max(from.x, to.x)), double(std::max(from.y, to.y))};
    // Full axes are halved and kept within half the box: a rounding of 30 on a box 20 wide gives
    // 10, and the arcs meet in the middle.
    Vector rounding = {std::min(roundingWidth / 2.0, (high.x - low.x) / 2),
                       std::min(roundingHeight / 2.0, (high.y - low.y) / 2)};
    Shape shape(*space);
    addBox(shape, low, high, isRound ? rounding : Vector{0, 0});
    return shape.finish(control);
}

bool GpiSetArcParams(SpaceHandle space, const ArcParams* arc)
{
    return setAttribute(space, &Attributes::arc, arc);
}

int32_t GpiFullArc(SpaceHandle handle, int32_t control, Fixed multiplier)
{
    Space* space = findSpace(handle);
    if (!space)
        return DRAW_ERROR;
    if (!isControl(control))
        return fail(GPIERR_INVALID_PARAMETER, DRAW_ERROR);

    // The multiplier is a fixed-point number, so FIXED_ONE leaves the arc parameters at their own
    // size.
    const ArcAxes axes(space->attributes.arc, double(multiplier) / FIXED_ONE);
    Shape shape(*space);
    // The current position is the centre and is not moved.
    shape.outline.ellipse(shape.transform.point(space->attributes.position),
                          shape.transform.direction(axes.cosine),
                          shape.transform.direction(axes.sine));
    return shape.finish(control);
}

int32_t GpiPartialArc(SpaceHandle handle, const PelPoint* center, Fixed multiplier, Fixed start,
                      Fixed sweep)
{
    Space* space = findSpace(handle);
    if (!space)
        return DRAW_ERROR;
    if (!center)
        return fail(GPIERR_INVALID_PARAMETER, DRAW_ERROR);

    const ArcAxes axes(space->attributes.arc, double(multiplier) / FIXED_ONE);
    const Vector middle = {double(center->x), double(center->y)};
    Shape shape(*space);
    // At the start there is no line to it: a wide pen would show the way from the nearest pel.
    if (space->attributes.position != nearestPoint(middle + axes.at(radians(start))))
        shape.beginAtPosition();
    addArc(shape, middle, axes, radians(start), radians(sweep));
    // The position is kept in whole units before the transform. For a radius of 10 around (0, 0),
    // from 0 through 30 degrees, the end (8.66, 5) becomes (9, 5).
    space->attributes.position = nearestPoint(middle + axes.at(radians(start) + radians(sweep)));
    return shape.finishLines();
}

// The three points are seen where the arc's figure is a circle; on a line with each other they are
// simply joined.
int32_t GpiPointArc(SpaceHandle handle, const PelPoint* points)
{
    Space* space = findSpace(handle);
    if (!space)
        return DRAW_ERROR;
    if (!points)
        return fail(GPIERR_INVALID_PARAMETER, DRAW_ERROR);

    const ArcParams& arc = space->attributes.arc;
    // Leads from the unit circle to the arc's figure. Its inverse turns the search for the ellipse
    // into one for a circle through three points.
    const Transform figure = {double(arc.p), double(arc.s), double(arc.r), double(arc.q), 0, 0};
    Shape shape(*space);
    shape.beginAtPosition();
    auto finish = [&] {
        // The position moves only here, after it has been used as the arc's first point.
        space->attributes.position = points[1];
        return shape.finishLines();
    };
    auto joinPoints = [&] {
        shape.lineTo(points[0]);
        shape.lineTo(points[1]);
        return finish();
    };
    // Such a figure is flat and has no inverse.
    if (figure.area() == 0)
        return joinPoints();

    const Transform toCircle = figure.inverse();
    const Vector a = toCircle.point(space->attributes.position);
    // Taken relative to the first point, which makes that the origin and shortens the formulas
    // below.
    const Vector b = toCircle.point(points[0]) - a, c = toCircle.point(points[1]) - a;
    // Its sign tells the way round: positive is counter-clockwise. It is zero for points on one
    // line and is the divisor below.
    const double twist = 2 * (b.x * c.y - b.y * c.x);
    const double bb = b.x * b.x + b.y * b.y, cc = c.x * c.x + c.y * c.y;
    // Measured against the size of the figure, so large and small arcs are judged alike. Three
    // equal points give 0 <= 0 and are joined as well.
    if (std::abs(twist) <= 1e-12 * (bb + cc))
        return joinPoints();

    // The middle of the circle, seen from the first point. On a unit figure, from (0, 0) by way of
    // (10, 10) to (20, 0), twist is -400, bb 200 and cc 400, which gives (10, 0) and a radius of
    // 10. The sweep is then half a turn clockwise.
    const Vector center = {(c.y * bb - b.y * cc) / twist, (b.x * cc - c.x * bb) / twist};
    const double radius = std::hypot(center.x, center.y);
    const double start = std::atan2(-center.y, -center.x);
    double sweep = std::atan2(c.y - center.y, c.x - center.x) - start;
    // Towards the middle point.
    constexpr double turn = 2 * std::numbers::pi;
    // The difference of two angles may go the wrong way round: with a positive twist, -90 degrees
    // becomes 270.
    if (twist > 0 && sweep < 0)
        sweep += turn;
    if (twist < 0 && sweep > 0)
        sweep -= turn;
    addArc(shape, figure.point(a + center), ArcAxes(arc, radius), start, sweep);
    return finish();
}

bool GpiBeginPath(SpaceHandle handle, int32_t path)
{
    Space* space = findSpace(handle);
    if (!space)
        return false;
    if (path != onlyPath)
        return fail(GPIERR_INVALID_PATH);
    // A path that was begun or ended before but never used is dropped.
    space->path.clear();
    space->pathState = PathState::open;
    return true;
}

bool GpiEndPath(SpaceHandle handle)
{
    Space* space = findSpace(handle);
    if (!space)
        return false;
    // A path goes from open to ended and, once taken, to none; only an ended one can be drawn or
    // made into a region.
    if (space->pathState != PathState::open)
        return fail(GPIERR_INVALID_PATH);
    space->pathState = PathState::ended;
    return true;
}

// Hands out the finished path, which is used up by that.
static bool takePath(Space& space, int32_t path, Outline& outline)
{
    // A refused call leaves the path and its state as they were.
    if (path != onlyPath || space.pathState != PathState::ended)
        return fail(GPIERR_INVALID_PATH);
    outline = std::move(space.path);
    // A moved-from object may hold anything valid, so it is emptied explicitly.
    space.path.clear();
    space.pathState = PathState::none;
    return true;
}

int32_t GpiStrokePath(SpaceHandle handle, int32_t path, uint32_t)
{
    Space* space = findSpace(handle);
    Outline outline;
    // The path is used up here, even if nothing of it turns out to be visible.
    if (!space || !takePath(*space, path, outline))
        return DRAW_ERROR;

    const Attributes& attributes = space->attributes;
    // One factor for both directions: a transform that stretches by 2 across and 8 up has the area
    // 16 and widens the pen by 4.
    const double scale = std::sqrt(std::abs(space->transform().area()));
    // Whole pels, so that lines of one width are equally wide wherever they lie.
    WidePen pen = {std::round(attributes.lineWidth * scale), attributes.lineType,
                   attributes.lineEnd, attributes.lineJoin};
    // The width is already rounded, so 1.4 pels are traced as a thin line and 1.5 become a pen of
    // two. Either way the brush is that of filling.
    if (pen.width <= 1 || pen.type == LINE_INVISIBLE)
        return trace(*space, outline, space->fillBrush());
    // A wide pen goes beyond the outline, so the box is widened by its reach.
    const PelRect view = viewOf(*space, outline, reachOf(pen));
    if (isEmpty(view))
        return DRAW_OK;
    if (space->isSoft() && pen.type != LINE_ALTERNATE) {
        pen.softEdges = &space->softLines;
        // Has to come before addWideLines, which gets these soft lines through the pen.
        space->softLines.begin(view);
    }
    Pels& pels = space->emptyPels(view);
    addWideLines(outline, pen, view, pels);
    return drawSoft(*space, pels, space->fillBrush());
}

int32_t GpiFillPath(SpaceHandle handle, int32_t path, int32_t mode)
{
    Space* space = findSpace(handle);
    Outline outline;
    if (!space || !takePath(*space, path, outline))
        return DRAW_ERROR;
    // Any mode other than FILL_WINDING fills by the alternate rule.
    return fill(*space, outline, mode == FILL_WINDING);
}

void expectFrames(SpaceHandle handle, bool areExpected)
{
    // Stays set until the next call, unlike the flag that Shape::finish sets for a single shape.
    setAttribute(handle, &Attributes::expectsFrames, &areExpected);
}

RegionHandle GpiPathToRegion(SpaceHandle handle, int32_t path, int32_t mode)
{
    Space* space = findSpace(handle);
    Outline outline;
    if (!space || !takePath(*space, path, outline))
        return 0;
    // Rows are what takes time.
    const PelRect box = outline.box(0);
    // A box no higher than the widest view is kept whole, however wide it is or wherever it lies;
    // a higher one is cut to that view on all sides.
    const bool isLow = heightOf(box) <= heightOf(widestView);
    const PelRect view = isLow ? box : intersect(widestView, box);
    Pels pels(view);
    addArea(outline, mode == FILL_WINDING, view, pels);
    // Gives 0 if there is no room for another region, and the path is gone then too.
    return addRegion(Area(pels.all()));
}
