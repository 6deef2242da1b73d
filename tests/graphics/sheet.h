// A small context in memory whose pels read as text.
#pragma once
#include "check.h"
#include "icoordsy.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "platform/graphics/graphics.h"
#include <string>

using Bundle = IGraphicBundle;

// The first letter of each pel's colour, '.' for white, '#' for black. Edges are hard.
class Sheet : public IGraphicContext
{
public:
    explicit Sheet(long width = 12, long height = 7)
        : IGraphicContext(ISize(width, height)), width(width), height(height)
    {
        setSmoothing(false);
        wipe();
    }

    void wipe()
    {
        IGRectangle all(IRectangle(0, 0, width - 1, height - 1));
        all.setGraphicBundle(Bundle().setFillColor(IColor::white).setDrawOperation(Bundle::fill));
        draw(all);
    }

    std::string picture() const
    {
        std::string text;
        for (PelPoint point = {0, static_cast<std::int32_t>(height - 1)}; point.y >= 0; --point.y) {
            text += '\n';
            for (point.x = 0; point.x < width; ++point.x)
                text += letter(GpiQueryPel(handle(), &point));
        }
        return text;
    }

private:
    static char letter(std::int32_t rgb)
    {
        switch (rgb) {
        case 0xFFFFFF:
            return '.';
        case 0x000000:
            return '#';
        case 0xFF0000:
            return 'r';
        case 0x0000FF:
            return 'b';
        default:
            return '?';
        }
    }

    long width, height;
};

inline const IColor red(IColor::Color::red), blue(IColor::Color::blue);

// Programs that count downwards, for the time of a scope.
struct CountingDownwards
{
    CountingDownwards() { ICoordinateOrigin::setApplicationOrigin(0); }
    ~CountingDownwards()
    {
        ICoordinateOrigin::setApplicationOrigin(ICoordinateOrigin::nativeOrigin());
    }
};
