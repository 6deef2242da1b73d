/*
 * Copies a context's attributes through the setters, so that each is also marked as set.
 */
#include "igbundle.hpp"
#include "igrafctx.hpp"

IGraphicBundle::IGraphicBundle() : IGraphicBundle(IGraphicContext::defaults(), 0) {}

IGraphicBundle::IGraphicBundle(const IGraphicContext& context)
{
#define TAKE_ATTRIBUTE(Type, name, Name, bit) set##Name(context.name());
    IGRAPHIC_ATTRIBUTES(TAKE_ATTRIBUTE)
#undef TAKE_ATTRIBUTE
}
