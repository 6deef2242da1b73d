/*
 * Adds translations, rotations and scalings to a matrix. Each step is worked out twice: the window
 * system applies it to a record, from which the four factors are taken, while the shift is worked
 * out here in floating point. take() joins the two and drops the record's shift, which has only
 * whole numbers. Factors and angles are rounded to fixed point first, so that both calculations
 * use the same ones.
 */
#include "itrnsfrm.hpp"
#include "iexcept.hpp"
#include "platform/graphics/graphics.h"
#include "windowspace.h"
#include <numbers>

ITransformMatrix::ITransformMatrix(double m11, double m12, double m21, double m22, long m31,
                                   long m32)
    : x1(asFixed(m11)), x2(asFixed(m12)), y1(asFixed(m21)), y2(asFixed(m22)), xShift(m31),
      yShift(m32)
{}

ITransformMatrix::ITransformMatrix(const TransformMatrix& matrix)
    : x1(matrix.m11), x2(matrix.m12), y1(matrix.m21), y2(matrix.m22), xShift(matrix.m31),
      yShift(matrix.m32)
{}

IBase::Boolean ITransformMatrix::operator==(const ITransformMatrix& other) const
{
    // The shifts are compared as whole numbers: 10.2 and 10.4 count as equal.
    return x1 == other.x1 && x2 == other.x2 && y1 == other.y1 && y2 == other.y2 &&
           m31() == other.m31() && m32() == other.m32();
}

TransformMatrix ITransformMatrix::asMatrixRecord() const
{
    // The third column never changes. Its last number is a plain 1, not the 0x10000 that stands
    // for one in the factors.
    return {x1, x2, 0, y1, y2, 0, nearest(xShift), nearest(yShift), 1};
}

// The window system does the arithmetic, in whole numbers for the shift. A step that it refuses
// changes nothing.
template <class Step>
static ITransformMatrix composed(const ITransformMatrix& matrix, const char* callName,
                                 const ICaller& caller, const Step& step)
{
    TransformMatrix record = matrix.asMatrixRecord();
    if (!step(IWindowSpace(), &record))
        IException::throwGUIError(callName, IExceptionLocation::in("itrnsfrm", caller));
    return ITransformMatrix(record);
}

// The new shifts come by value, worked out from the old ones before the assignment overwrites
// them.
ITransformMatrix& ITransformMatrix::take(const ITransformMatrix& other, double newXShift,
                                         double newYShift)
{
    *this = other;
    xShift = newXShift;
    yShift = newYShift;
    return *this;
}

ITransformMatrix& ITransformMatrix::translateBy(const IPoint& distance)
{
    return take(composed(*this, "GpiTranslate", "ITransformMatrix::translateBy(const IPoint&)",
                         [&](SpaceHandle space, TransformMatrix* matrix) {
                             const PelPoint by = distance.asPOINTL();
                             return GpiTranslate(space, matrix, TRANSFORM_ADD, &by);
                         }),
                xShift + distance.x(), yShift + distance.y());
}

ITransformMatrix& ITransformMatrix::rotateBy(double degrees, const IPoint& center)
{
    // The remainder keeps the angle within the range of fixed point: 750 degrees become 30, and
    // -750 become -30.
    const std::int32_t angle = asFixed(std::fmod(degrees, 360));
    const double radians = asDouble(angle) * std::numbers::pi / 180;
    // The shift is where the origin has come to, so it turns about the centre like any other
    // point. A shift of (10, 0) turned by 90 degrees about (0, 0) becomes (0, 10).
    const double x = xShift - center.x(), y = yShift - center.y();
    return take(composed(*this, "GpiRotate", "ITransformMatrix::rotateBy(double,const IPoint&)",
                         [&](SpaceHandle space, TransformMatrix* matrix) {
                             const PelPoint about = center.asPOINTL();
                             return GpiRotate(space, matrix, TRANSFORM_ADD, angle, &about);
                         }),
                center.x() + x * std::cos(radians) - y * std::sin(radians),
                center.y() + x * std::sin(radians) + y * std::cos(radians));
}

ITransformMatrix& ITransformMatrix::scaleBy(double xFactor, double yFactor, const IPoint& center)
{
    // The shift's distance from the centre grows by the rounded factor: with a shift of 10, a
    // centre of 4 and a factor of 2 it becomes 4 + 6 * 2 = 16.
    const std::int32_t factors[] = {asFixed(xFactor), asFixed(yFactor)};
    return take(composed(*this, "GpiScale",
                         "ITransformMatrix::scaleBy(double,double,const IPoint&)",
                         [&](SpaceHandle space, TransformMatrix* matrix) {
                             const PelPoint about = center.asPOINTL();
                             return GpiScale(space, matrix, TRANSFORM_ADD, factors, &about);
                         }),
                center.x() + (xShift - center.x()) * asDouble(factors[0]),
                center.y() + (yShift - center.y()) * asDouble(factors[1]));
}
