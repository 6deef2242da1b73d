// A transform of the plane: x' = x m11 + y m21 + m31, y' = x m12 + y m22 + m32. Each operation adds
// a step behind those that the matrix already holds.
//
//   #include <igshapes.hpp>
//   ITransformMatrix matrix;
//   matrix.rotateBy(30).scaleBy(2, 2).translateBy({100, 0});
//   IGLine({0, 0}, {50, 0}).setTransformMatrix(matrix).drawOn(context);
#pragma once
#include "ipair.hpp"
#include "platform/graphics/drawingrecords.h"
#include <cmath>

class ITransformMatrix
{
public:
    ITransformMatrix() = default; // changes nothing
    ITransformMatrix(double m11, double m12, double m21, double m22, long m31, long m32);
    explicit ITransformMatrix(const TransformMatrix& matrix);
    IBase::Boolean operator==(const ITransformMatrix& other) const;

    ITransformMatrix& setToIdentity() { return *this = {}; }
    ITransformMatrix& translateBy(const IPoint& distance);
    // Counter-clockwise.
    ITransformMatrix& rotateBy(double degrees, const IPoint& center = {});
    ITransformMatrix& scaleBy(double xFactor, double yFactor, const IPoint& center = {});

    double m11() const { return asDouble(x1); }
    double m12() const { return asDouble(x2); }
    double m21() const { return asDouble(y1); }
    double m22() const { return asDouble(y2); }
    long m31() const { return nearest(xShift); }
    long m32() const { return nearest(yShift); }
    ITransformMatrix& setM11(double value) { return x1 = asFixed(value), *this; }
    ITransformMatrix& setM12(double value) { return x2 = asFixed(value), *this; }
    ITransformMatrix& setM21(double value) { return y1 = asFixed(value), *this; }
    ITransformMatrix& setM22(double value) { return y2 = asFixed(value), *this; }
    ITransformMatrix& setM31(long value) { return xShift = value, *this; }
    ITransformMatrix& setM32(long value) { return yShift = value, *this; }

    TransformMatrix asMatrixRecord() const;
    // With 16 bits behind the point. What is too large becomes the largest.
    static std::int32_t asFixed(double value) { return IPair::nearest(value * one); }

private:
    static constexpr std::int32_t one = 0x10000;
    static double asDouble(std::int32_t fixed) { return static_cast<double>(fixed) / one; }
    static std::int32_t nearest(double shift) { return IPair::nearest(std::floor(shift + 0.5)); }
    ITransformMatrix& take(const ITransformMatrix& other, double newXShift, double newYShift);

    std::int32_t x1 = one, x2 = 0, y1 = 0, y2 = one;
    // With the parts of a pel that steps leave, though only whole ones are told. Without them, what
    // turns in small steps would wander off.
    double xShift = 0, yShift = 0;
};
