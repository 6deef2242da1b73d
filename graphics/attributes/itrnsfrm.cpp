#include "itrnsfrm.hpp"
#include "iexcept.hpp"
#include "platform/graphics/graphics.h"
#include "windowspace.h"
#include <cmath>

ITransformMatrix::ITransformMatrix(double m11, double m12, double m21, double m22, long m31,
                                   long m32)
    : x1(asFixed(m11)), x2(asFixed(m12)), y1(asFixed(m21)), y2(asFixed(m22)), shift(m31, m32)
{}

ITransformMatrix::ITransformMatrix(const TransformMatrix& matrix)
    : x1(matrix.m11), x2(matrix.m12), y1(matrix.m21), y2(matrix.m22), shift(matrix.m31, matrix.m32)
{}

TransformMatrix ITransformMatrix::asMatrixRecord() const
{
    const PelPoint by = shift.asPOINTL();
    return {x1, x2, 0, y1, y2, 0, by.x, by.y, 1};
}

// The window system does the arithmetic; a step that it refuses changes nothing.
template <class Step>
static ITransformMatrix composed(const ITransformMatrix& matrix, const char* callName,
                                 const ICaller& caller, const Step& step)
{
    TransformMatrix record = matrix.asMatrixRecord();
    if (!step(IWindowSpace(), &record))
        IException::throwGUIError(callName, IExceptionLocation::in("itrnsfrm", caller));
    return ITransformMatrix(record);
}

ITransformMatrix& ITransformMatrix::translateBy(const IPoint& distance)
{
    return *this = composed(*this, "GpiTranslate", "ITransformMatrix::translateBy(const IPoint&)",
                            [&](SpaceHandle space, TransformMatrix* matrix) {
                                const PelPoint by = distance.asPOINTL();
                                return GpiTranslate(space, matrix, TRANSFORM_ADD, &by);
                            });
}

ITransformMatrix& ITransformMatrix::rotateBy(double degrees, const IPoint& center)
{
    return *this = composed(*this, "GpiRotate", "ITransformMatrix::rotateBy(double,const IPoint&)",
                            [&](SpaceHandle space, TransformMatrix* matrix) {
                                const PelPoint about = center.asPOINTL();
                                return GpiRotate(space, matrix, TRANSFORM_ADD,
                                                 asFixed(std::fmod(degrees, 360)), &about);
                            });
}

ITransformMatrix& ITransformMatrix::scaleBy(double xFactor, double yFactor, const IPoint& center)
{
    return *this =
               composed(*this, "GpiScale", "ITransformMatrix::scaleBy(double,double,const IPoint&)",
                        [&](SpaceHandle space, TransformMatrix* matrix) {
                            const Fixed factors[] = {asFixed(xFactor), asFixed(yFactor)};
                            const PelPoint about = center.asPOINTL();
                            return GpiScale(space, matrix, TRANSFORM_ADD, factors, &about);
                        });
}
