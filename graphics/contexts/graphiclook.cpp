/*
 * Lends a context other attributes for the life of an object and hands the kept ones back in the
 * destructor.
 */
#include "graphiclook.h"
#include "iexcept.hpp"

IGraphicLook::IGraphicLook(IGraphicContext& context, IGraphicBundle* attributes)
    : context(context), attributes(attributes)
{}

IGraphicLook::IGraphicLook(IGraphicContext& context, const IGraphic& graphic)
    : IGraphicLook(context, nullptr)
{
    // The delegated constructor has finished by now, so the destructor runs even if this throws.
    context.prepareToDraw(graphic, transform, attributes);
}

IGraphicLook::IGraphicLook(IGraphicContext& context, const IGraphicBundle& attributes)
    : IGraphicLook(context, new IGraphicBundle(attributes))
{}

IGraphicLook::IGraphicLook(IGraphicContext& context)
    : IGraphicLook(context, context.graphicBundle().setPenPattern(context.patternInUse()))
{}

IGraphicLook::~IGraphicLook()
{
    try {
        context.putBack(transform, attributes);
    } catch (IException& exception) {
        exception.logExceptionData();
    }
}
