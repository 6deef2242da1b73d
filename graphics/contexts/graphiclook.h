// How a context draws for a time. When this ends, the context draws as it did before, also when
// something failed on the way.
#pragma once
#include "igrafctx.hpp"

class IGraphicLook
{
public:
    // With the attributes and the transform that a graphic has of its own.
    IGraphicLook(IGraphicContext& context, const IGraphic& graphic);
    // As the caller sets it; these attributes come back, or all.
    IGraphicLook(IGraphicContext& context, const IGraphicBundle& attributes);
    explicit IGraphicLook(IGraphicContext& context);
    IGraphicLook(const IGraphicLook&) = delete;
    ~IGraphicLook();

private:
    IGraphicLook(IGraphicContext& context, IGraphicBundle* attributes);

    IGraphicContext& context;
    ITransformMatrix* transform = nullptr;
    IGraphicBundle* attributes;
};
