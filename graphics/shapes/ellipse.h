// The ellipse in a rectangle, and angles, as the window system takes them.
#pragma once
#include "irect.hpp"
#include "platform/graphics/shapes.h"

struct IEllipse
{
    explicit IEllipse(const IRectangle& around)
        : center{static_cast<std::int32_t>((around.left() + around.right()) * 0.5),
                 static_cast<std::int32_t>((around.bottom() + around.top()) * 0.5)},
          xAxis(static_cast<std::int32_t>(around.right()) - center.x),
          yAxis(static_cast<std::int32_t>(around.top()) - center.y)
    {}
    // Angles count from the right; whole ellipses start at the top.
    ArcParams asArc() const { return {.p = xAxis, .q = yAxis, .r = 0, .s = 0}; }
    ArcParams asWhole() const { return {.p = 0, .q = 0, .r = xAxis, .s = yAxis}; }

    PelPoint center;
    std::int32_t xAxis, yAxis;
};
