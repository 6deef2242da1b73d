// Which graphics of a list can be seen. To find out that one can't takes much less time than to
// draw it.
#pragma once
#include "ifont.hpp"
#include "igrafctx.hpp"
#include "platform/graphics/sight.h"
#include <optional>

class IGraphicContext::ListSight
{
public:
    // As the context draws now. One of a program's own class sees all.
    explicit ListSight(const IGraphicContext& context);

    // Nobody knows of graphics that are a program's own, nor of those that aren't simple shapes.
    enum Answer { seen, hidden, unknown };
    Answer ask(const IGraphic& graphic) const;

private:
    std::optional<Extent> extentOf(const IGraphic& graphic) const;
    std::optional<Extent> extentOf(const IGString& string) const;
    const IFont* usualFont() const;

    const IGraphicContext& context;
    Sight sight{};
    const bool isLimited;
    const unsigned long penWidth;
    mutable std::optional<IFont> standardFont;
};
