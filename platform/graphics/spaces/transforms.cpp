// The transforms of a space.
#include "platform/graphics/errors.h"
#include "platform/graphics/shapes/filling.h"
#include "platform/graphics/sight.h"
#include "platform/graphics/spaces/canvas.h"
#include <cmath>
#include <numbers>
#include <span>
#include <string.h>

using namespace graphics;

// Applies the linear part about a centre, after the matrix.
static TransformMatrix thenAbout(const TransformMatrix& matrix, Transform change, PelPoint center)
{
    // Finds the shift that keeps the centre in place, replacing any shift in the change. Doubling
    // about (10, 0) takes the centre to (20, 0), so the shift is (-10, 0) and it comes back to
    // (10, 0).
    Vector middle = {double(center.x), double(center.y)};
    Vector rest = middle - change.direction(middle);
    change.e = rest.x;
    change.f = rest.y;
    return Transform::of(matrix).then(change).matrix();
}

static TransformMatrix combined(const Transform& now, const TransformMatrix& given, int32_t option)
{
    // Adding applies the change after what is there, and any option but replace and add applies it
    // before. If the present one doubles and the change moves by 5, adding takes 1 to 7 and the
    // other way takes it to 12.
    const Transform change = Transform::of(given);
    return option == TRANSFORM_REPLACE ? given
           : option == TRANSFORM_ADD   ? now.then(change).matrix()
                                       : change.then(now).matrix();
}

bool GpiSetModelTransformMatrix(SpaceHandle handle, int32_t count, const TransformMatrix* matrix,
                                int32_t option)
{
    Space* space = findSpace(handle);
    if (!space)
        return false;
    // A null matrix is fine only with a count of zero, which stands for the whole identity.
    if (count < 0 || count > 9 || (count && !matrix))
        return fail(GPIERR_INVALID_PARAMETER);

    // Elements that are not given are those of the identity.
    TransformMatrix given = IDENTITY;
    // The test keeps a null pointer away from memcpy, which may not have one even for zero bytes.
    if (count)
        memcpy(&given, matrix, static_cast<size_t>(count) * sizeof(int32_t));

    if (option < TRANSFORM_REPLACE || option > TRANSFORM_PREEMPT)
        return fail(GPIERR_INVALID_PARAMETER);
    TransformMatrix& model = space->attributes.model;
    model = combined(Transform::of(model), given, option);
    return true;
}

bool GpiQueryModelTransformMatrix(SpaceHandle handle, int32_t count, TransformMatrix* matrix)
{
    const Space* space = findSpace(handle);
    if (!space)
        return false;
    if (count < 0 || count > 9 || !matrix)
        return fail(GPIERR_INVALID_PARAMETER);
    // Writes just the elements asked for; the rest of the caller's matrix stays as it was.
    memcpy(matrix, &space->attributes.model, static_cast<size_t>(count) * sizeof(int32_t));
    return true;
}

bool GpiTranslate(SpaceHandle space, TransformMatrix* matrix, int32_t option,
                  const PelPoint* distance)
{
    // The space only has to exist. The result goes into the caller's matrix, and the space's own
    // model does not change.
    if (!findSpace(space))
        return false;
    if (!matrix || !distance || option < TRANSFORM_REPLACE || option > TRANSFORM_ADD)
        return fail(GPIERR_INVALID_PARAMETER);
    Transform shift;
    shift.e = distance->x;
    shift.f = distance->y;
    // When replacing, the old contents of the matrix are not read, so they need not be set.
    Transform start = option == TRANSFORM_ADD ? Transform::of(*matrix) : Transform();
    *matrix = start.then(shift).matrix();
    return true;
}

bool GpiRotate(SpaceHandle space, TransformMatrix* matrix, int32_t option, Fixed angle,
               const PelPoint* center)
{
    if (!findSpace(space))
        return false;
    if (!matrix || !center || option < TRANSFORM_REPLACE || option > TRANSFORM_ADD)
        return fail(GPIERR_INVALID_PARAMETER);

    // Quarter turns are exact: the functions of the library miss their zeros by a little.
    constexpr Fixed quarter = 90 * FIXED_ONE;
    double radians = double(angle) / FIXED_ONE * std::numbers::pi / 180;
    // Positive angles turn from the x axis towards the y axis: 90 degrees about (10, 10) takes
    // (20, 10) to (10, 20).
    double sine = std::sin(radians), cosine = std::cos(radians);
    // The remainder is zero for negative and repeated turns too, such as -90 or 450 degrees.
    if (angle % quarter == 0) {
        sine = std::round(sine);
        cosine = std::round(cosine);
    }
    TransformMatrix start = option == TRANSFORM_ADD ? *matrix : IDENTITY;
    *matrix = thenAbout(start, {cosine, sine, -sine, cosine, 0, 0}, *center);
    return true;
}

bool GpiScale(SpaceHandle space, TransformMatrix* matrix, int32_t option, const Fixed* factors,
              const PelPoint* center)
{
    if (!findSpace(space))
        return false;
    if (!matrix || !factors || !center || option < TRANSFORM_REPLACE || option > TRANSFORM_ADD)
        return fail(GPIERR_INVALID_PARAMETER);
    Transform scaling;
    // Two factors are read, first for x and then for y; FIXED_ONE leaves a direction unchanged.
    scaling.a = double(factors[0]) / FIXED_ONE;
    scaling.d = double(factors[1]) / FIXED_ONE;
    TransformMatrix start = option == TRANSFORM_ADD ? *matrix : IDENTITY;
    *matrix = thenAbout(start, scaling, *center);
    return true;
}

bool GpiConvert(SpaceHandle handle, int32_t from, int32_t to, int32_t count, PelPoint* points)
{
    const Space* space = findSpace(handle);
    if (!space)
        return false;
    auto isKnown = [](int32_t place) { return place == SPACE_PAGE || place == SPACE_DEVICE; };
    if (!isKnown(from) || !isKnown(to) || count < 0 || (count && !points))
        return fail(GPIERR_INVALID_PARAMETER);
    if (from == to)
        return true;
    // The model transform has no part in this: the points are already on the page.
    Transform change = space->pageTransform();
    if (from == SPACE_DEVICE)
        change = change.inverse();
    // Points are changed in place and rounded, so going there and back may lose something. At 120
    // pels an inch 12 twips make one pel: 14 becomes 1 and returns as 12.
    for (PelPoint& point : std::span(points, static_cast<size_t>(count)))
        point = nearestPoint(change.point(point));
    return true;
}

bool querySight(SpaceHandle handle, Sight* sight)
{
    Space* space = findSpace(handle);
    // While bounds, hits or a path are being gathered, shapes outside the view count too, so there
    // is no sight to leave them out by.
    if (!space || space->isMeasuring() || space->pathState == PathState::open)
        return false;
    *sight = {viewOf(*space), Transform::of(space->attributes.model), space->pageTransform()};
    return true;
}

bool isInSight(const Sight* sight, const Extent* extent, const TransformMatrix* own, int32_t option)
{
    // The option matters only when the shape brings a matrix of its own.
    const Transform model =
        own ? Transform::of(combined(sight->model, *own, option)) : sight->model;
    const Transform place = model.then(sight->page);
    const Vector middle = place.point((extent->low + extent->high) * 0.5),
                 half = (extent->high - extent->low) * 0.5;
    constexpr double rounding = 4; // and soft edges
    // The square root of the area's growth is the mean scale of the pen. Half its width is then
    // lengthened for the tips of joins, while thin pens are covered by the rounding.
    const double tip = extent->penWidth > 1
                           ? extent->penWidth / 2 * std::sqrt(std::abs(place.area())) * longestTip
                           : 0;
    const auto growth = [](const Transform& t) {
        return std::abs(t.a) + std::abs(t.b) + std::abs(t.c) + std::abs(t.d);
    };
    // Takes the larger growth of the two transforms and at least 1, so shrinking never makes the
    // margin for letters smaller than their given size.
    const double letters = extent->letters * std::max({growth(model), growth(place), 1.0});
    const double beyond = tip + letters + rounding;
    // Half the size of the upright box around the turned one: halves of 30 and 10 become 10 and 30
    // after a quarter turn, before the margin is added.
    const double x = std::abs(half.x * place.a) + std::abs(half.y * place.c) + beyond,
                 y = std::abs(half.x * place.b) + std::abs(half.y * place.d) + beyond;
    const PelRect& pels = sight->pels;
    // Touching an edge counts as in sight. So does a result that is not a number, since each
    // comparison with it is false.
    return !(middle.x + x < pels.left || middle.x - x > pels.right || middle.y + y < pels.bottom ||
             middle.y - y > pels.top);
}
