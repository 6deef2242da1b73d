/*
 * Gives a context the look of a graphic for the life of an object, noting beforehand only what is
 * about to change, and puts just that back at the end.
 */
#include "iglook.h"
#include "iexcept.hpp"

// The delegated constructor completes the object, so the destructor restores what was saved even
// if this body throws.
IGraphicLook::IGraphicLook(IGraphicContext& context, const IGraphic& graphic)
    : IGraphicLook(context)
{
    if (graphic.hasTransformMatrix() || graphic.transformMethod() == IGraphic::replace) {
        transform = context.worldTransformMatrix();
        context.setWorldTransformMatrix(graphic.transformMatrix(), graphic.transformMethod());
    }
    if (graphic.hasGraphicBundle()) {
        attributes = context.graphicBundle();
        context.setGraphicBundle(graphic.graphicBundle());
    }
}

IGraphicLook::IGraphicLook(IGraphicContext& context, const IGraphicBundle& attributes)
    : context(context), attributes(attributes)
{}

IGraphicLook::~IGraphicLook()
{
    // An exception must not leave a destructor, so it is logged.
    try {
        if (attributes)
            context.setGraphicBundle(*attributes);
        if (transform)
            context.setWorldTransformMatrix(*transform, IGraphic::replace);
    } catch (IException& exception) {
        exception.logExceptionData();
    }
}
