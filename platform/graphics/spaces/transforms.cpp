// The transforms of a space.
#include "platform/graphics/errors.h"
#include "platform/graphics/spaces/space.h"
#include <cmath>
#include <numbers>
#include <span>
#include <string.h>

using namespace graphics;

// Applies the linear part about a centre, after the matrix.
static TransformMatrix thenAbout(const TransformMatrix& matrix, Transform change, PelPoint center)
{
    Vector middle = {double(center.x), double(center.y)};
    Vector rest = middle - change.direction(middle);
    change.e = rest.x;
    change.f = rest.y;
    return Transform::of(matrix).then(change).matrix();
}

bool GpiSetModelTransformMatrix(SpaceHandle handle, int32_t count, const TransformMatrix* matrix,
                                int32_t option)
{
    Space* space = findSpace(handle);
    if (!space)
        return false;
    if (count < 0 || count > 9 || (count && !matrix))
        return fail(GPIERR_INVALID_PARAMETER);

    // Elements that are not given are those of the identity.
    TransformMatrix given = IDENTITY;
    if (count)
        memcpy(&given, matrix, static_cast<size_t>(count) * sizeof(int32_t));

    TransformMatrix& model = space->attributes.model;
    Transform now = Transform::of(model), change = Transform::of(given);
    switch (option) {
    case TRANSFORM_REPLACE:
        model = given;
        break;
    case TRANSFORM_ADD:
        model = now.then(change).matrix();
        break;
    case TRANSFORM_PREEMPT:
        model = change.then(now).matrix();
        break;
    default:
        return fail(GPIERR_INVALID_PARAMETER);
    }
    return true;
}

bool GpiQueryModelTransformMatrix(SpaceHandle handle, int32_t count, TransformMatrix* matrix)
{
    const Space* space = findSpace(handle);
    if (!space)
        return false;
    if (count < 0 || count > 9 || !matrix)
        return fail(GPIERR_INVALID_PARAMETER);
    memcpy(matrix, &space->attributes.model, static_cast<size_t>(count) * sizeof(int32_t));
    return true;
}

bool GpiTranslate(SpaceHandle space, TransformMatrix* matrix, int32_t option,
                  const PelPoint* distance)
{
    if (!findSpace(space))
        return false;
    if (!matrix || !distance || option < TRANSFORM_REPLACE || option > TRANSFORM_ADD)
        return fail(GPIERR_INVALID_PARAMETER);
    Transform shift;
    shift.e = distance->x;
    shift.f = distance->y;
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
    double sine = std::sin(radians), cosine = std::cos(radians);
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
    Transform change = space->pageTransform();
    if (from == SPACE_DEVICE)
        change = change.inverse();
    for (PelPoint& point : std::span(points, static_cast<size_t>(count)))
        point = nearestPoint(change.point(point));
    return true;
}
