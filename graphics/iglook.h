// How a context draws for a time. When this ends, the context draws as it did before, also when
// something failed on the way.
#pragma once
#include "igrafctx.hpp"
#include <optional>

class IGraphicLook
{
public:
    // With the attributes and the transform that a graphic has of its own.
    IGraphicLook(IGraphicContext& context, const IGraphic& graphic);
    // As the caller sets it; these attributes come back.
    IGraphicLook(IGraphicContext& context, const IGraphicBundle& attributes);
    IGraphicLook(const IGraphicLook&) = delete;
    ~IGraphicLook();

private:
    explicit IGraphicLook(IGraphicContext& context) : context(context) {}

    IGraphicContext& context;
    std::optional<ITransformMatrix> transform;
    std::optional<IGraphicBundle> attributes;
};
