// Shapes as figures made of straight pieces, and the pels that belong to them.
#pragma once
#include "platform/graphics/pels/pels.h"
#include <span>
#include <vector>

namespace graphics {

// A point of the device in parts of a pel. Whole pels lie on the middles of the picture's pels.
struct Spot
{
    int32_t x, y;
    bool operator==(const Spot&) const = default;
};
inline constexpr int32_t SPOT_BITS = 8, SPOTS_PER_PEL = 1 << SPOT_BITS;

struct Vector
{
    double x, y;
};
inline Vector operator+(Vector a, Vector b) { return {a.x + b.x, a.y + b.y}; }
inline Vector operator-(Vector a, Vector b) { return {a.x - b.x, a.y - b.y}; }
inline Vector operator*(Vector a, double factor) { return {a.x * factor, a.y * factor}; }

// Takes pels. What lies absurdly far out comes to lie at four million.
Spot spotAt(Vector pels);

class Outline
{
public:
    struct Figure
    {
        std::span<const Spot> spots;
        bool closed;
    };

    void moveTo(Spot spot);
    void lineTo(Spot spot) { spots.push_back(spot); }
    void close();
    // The next line begins a figure of its own.
    void interrupt() { open = false; }
    bool isOpen() const { return open; }
    void clear();

    // The point at angle a, in radians, is center + cosine cos a + sine sin a.
    void arcTo(Vector center, Vector cosine, Vector sine, double start, double sweep);
    void ellipse(Vector center, Vector cosine, Vector sine);

    size_t figureCount() const { return starts.size(); }
    Figure figure(size_t index) const;
    // The pels that lie so near.
    PelRect box(double reach) const;

private:
    struct Start
    {
        size_t spot;
        bool closed;
    };
    std::vector<Spot> spots;
    std::vector<Start> starts;
    bool open = false;
};

// Lengths of dashes and gaps in turn, in pels of a thin line. Empty for lines without gaps.
std::span<const uint8_t> dashesOf(int32_t lineType);
// Those of a thin line on its way.
class Dashes
{
public:
    explicit Dashes(int32_t lineType);
    bool areNone() const { return lengths.empty(); }
    // Whether there is one, so many pels from the line's start.
    bool isAt(uint32_t travelled) const;

private:
    const std::span<const uint8_t> lengths;
    uint32_t period = 0;
};

}
