/*
 * Holds the attributes, transform, id and hit state that graphics share, and learns from drawing
 * what a shape covers and whether a point hits it. For both questions it puts the context into a
 * special mode, calls the derived class's drawOn() and ends the mode again. A derived class thus
 * needs no geometry of its own for them.
 */
#include "igraphic.hpp"
#include "igrafctx.hpp"

IRectangle IGraphic::boundingRect(IGraphicContext& context) const
{
    context.startBoundaryAccumulation();
    try {
        drawOn(context);
    } catch (...) {
        // The context must leave this mode even when drawing fails, or later drawing would still
        // be accumulated.
        context.endBoundaryAccumulation();
        throw;
    }
    return context.endBoundaryAccumulation();
}

IGraphic& IGraphic::setGraphicBundle(const IGraphicBundle& newBundle)
{
    return bundle = newBundle, *this;
}
// Without a bundle the answer is a default one; hasGraphicBundle() tells the two cases apart.
IGraphicBundle IGraphic::graphicBundle() const { return bundle.value_or(IGraphicBundle()); }
IGraphic& IGraphic::resetGraphicBundle() { return bundle.reset(), *this; }
IBase::Boolean IGraphic::hasGraphicBundle() const { return bundle.has_value(); }

IGraphic& IGraphic::rotateBy(double degrees, const IPoint& center)
{
    // Works on a copy, or on a default matrix if there is none, and stores the result. From then
    // on hasTransformMatrix() is true, even after a turn by 0 degrees.
    matrix = transformMatrix().rotateBy(degrees, center);
    return *this;
}

IGraphic& IGraphic::scaleBy(double xFactor, double yFactor, const IPoint& center)
{
    matrix = transformMatrix().scaleBy(xFactor, yFactor, center);
    return *this;
}

IGraphic& IGraphic::translateBy(const IPoint& distance)
{
    matrix = transformMatrix().translateBy(distance);
    return *this;
}

IGraphic& IGraphic::setTransformMatrix(const ITransformMatrix& newMatrix)
{
    return matrix = newMatrix, *this;
}
IGraphic& IGraphic::setTransformMethod(TransformMethod newMethod)
{
    return method = newMethod, *this;
}
IBase::Boolean IGraphic::hasTransformMatrix() const { return matrix.has_value(); }
IGraphic& IGraphic::resetTransformMatrix() { return matrix.reset(), *this; }
ITransformMatrix IGraphic::transformMatrix() const { return matrix.value_or(ITransformMatrix()); }

IBase::Boolean IGraphic::containsPoint(IGraphicContext& context, const IPoint& point)
{
    // The answer is read from the hit flag after drawing, so a hit left from an earlier test has
    // to be cleared first.
    setHit(false);
    context.startHitTest().setHitPoint(point);
    try {
        drawOn(context);
    } catch (...) {
        context.endHitTest();
        throw;
    }
    context.endHitTest();
    return isHit();
}

IGraphic& IGraphic::setHit(Boolean newHit) { return hit = newHit, *this; }
// Turning hit testing off hides a hit but doesn't erase it: it shows again when testing is turned
// on.
IBase::Boolean IGraphic::isHit() const { return takesHits && hit; }
IGraphic& IGraphic::enableHitTesting(Boolean enable) { return takesHits = enable, *this; }
IBase::Boolean IGraphic::isHitTestingEnabled() const { return takesHits; }
IGraphic& IGraphic::setId(unsigned long id) { return number = id, *this; }
unsigned long IGraphic::id() const { return number; }

IBase::Boolean IGraphic::operator==(const IGraphic& other) const
{
    // Both a bundle and a matrix are needed: a graphic with only one of them isn't equal even to
    // its own copy. The last hit result counts as well, so containsPoint() can change the answer.
    return bundle && matrix && bundle == other.bundle && matrix == other.matrix &&
           number == other.number && method == other.method && hit == other.hit &&
           takesHits == other.takesHits;
}
