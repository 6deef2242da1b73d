// One-pel lines with soft edges: how much of each pel they cover.
#pragma once
#include "platform/graphics/pels/outline.h"
#include "platform/graphics/spaces.h"

namespace graphics {

class Brush;
class Canvas;

class SoftLines
{
public:
    // The next lines lie in the box.
    void begin(const PelRect& newBox);
    // Level and upright pieces are whole pels, as without softness.
    void add(const Outline& outline, bool closesFigures, Pels& pels, int32_t lineType = LINE_SOLID);
    void paint(Canvas& canvas, const Brush& brush, bool isToBeCutOut) const;
    bool hasPels() const { return !covered.empty(); }
    void clear();

private:
    struct Pel
    {
        int32_t x, y;
        uint32_t index; // of its coverage
    };

    void follow(Spot from, Spot to, const Dashes& dashes);
    void cover(int32_t x, int32_t y, int32_t part);

    PelRect box{};                 // of the lines
    std::vector<uint8_t> coverage; // of the box's pels; zeros between two drawings
    std::vector<Pel> covered;
    uint32_t travelled = 0; // pels from the figure's start, for dashes
};

}
