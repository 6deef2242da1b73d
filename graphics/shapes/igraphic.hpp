// The base of everything that can be drawn. A graphic knows its shape, and may have attributes and
// a transform of its own, which hold while it is drawn.
//
// A program's own graphic is best an IGList that has its parts as members. One that derives from
// IGraphic draws them between the context's prepareToDraw() and restoreAfterDraw().
//
//   #include <igshapes.hpp>
//   IGEllipse moon({50, 50}, 40, 20);
//   moon.setGraphicBundle(IGraphicBundle().setFillColor(IColor::yellow));
//   moon.rotateBy(30, {50, 50}).drawOn(context);
#pragma once
#include "igbundle.hpp"
#include "irect.hpp"
#include "itrnsfrm.hpp"
#include <optional>

class IGraphic : public IVBase
{
public:
    // How the graphic's transform meets the context's: in its place, after it, or before it. What
    // moves or turns within a zoomed drawing, or within a list that has a transform, wants preempt:
    // else translateBy() isn't zoomed, and the parts of a drawing come apart.
    enum TransformMethod : unsigned char { replace, add, preempt };

    virtual IGraphicContext& drawOn(IGraphicContext& context) const = 0;
    // What it covers when it is drawn there; empty for a level or upright line of one pel. Its
    // upper right corner is the last pel that is drawn: a window or bitmap for all of it is larger
    // by one. Soft edges reach a little farther: what has moved leaves no trace when
    // boundingRect(context).expandedBy(2) is refreshed.
    // The transform of a list that it lies in is left out, as in a zoomed drawing: where it is
    // seen, IGList::boundingRect() tells for a cursor that looks for hits.
    virtual IRectangle boundingRect(IGraphicContext& context) const;

    virtual IGraphic& setGraphicBundle(const IGraphicBundle& bundle);
    virtual IGraphicBundle graphicBundle() const;
    virtual IGraphic& resetGraphicBundle();
    virtual Boolean hasGraphicBundle() const;

    // Text only turns in a scalable font (IFont::setVectorOnly).
    virtual IGraphic& rotateBy(double degrees, const IPoint& center = {});
    virtual IGraphic& scaleBy(double xFactor, double yFactor, const IPoint& center = {});
    virtual IGraphic& translateBy(const IPoint& distance);
    virtual IGraphic& setTransformMatrix(const ITransformMatrix& matrix);
    virtual IGraphic& setTransformMethod(TransformMethod method);
    virtual Boolean hasTransformMatrix() const;
    virtual IGraphic& resetTransformMatrix();
    ITransformMatrix transformMatrix() const;
    TransformMethod transformMethod() const { return method; }

    // The point counts pels, as that of the mouse does, whatever units the context has.
    virtual Boolean containsPoint(IGraphicContext& context, const IPoint& point);
    virtual IGraphic& setHit(Boolean hit);
    virtual Boolean isHit() const;
    virtual IGraphic& enableHitTesting(Boolean enable = true);
    virtual Boolean isHitTestingEnabled() const;

    virtual IGraphic& setId(unsigned long id);
    virtual unsigned long id() const;

    // Graphics without attributes and a transform of their own are never equal.
    Boolean operator==(const IGraphic& other) const;

protected:
    IGraphic() = default;
    explicit IGraphic(const IGraphicBundle& bundle) : bundle(bundle) {}
    IGraphic(const IGraphic&) = default;
    IGraphic& operator=(const IGraphic&) = default;

private:
    friend IGraphicContext; // for long lists

    std::optional<IGraphicBundle> bundle;
    std::optional<ITransformMatrix> matrix;
    unsigned long number = 0;
    TransformMethod method = add;
    Boolean hit = false;
    Boolean takesHits = true;
};
