// Smooth pictures.
#pragma once
#include "platform/graphics/pelrecords.h"
#include <vector>

namespace graphics {

struct Artwork
{
    PelSize size{};
    PelPoint hotSpot{};           // from the lower left
    std::vector<uint32_t> pels{}; // alpha and colours already multiplied by it, top row first
};

// What is seen when such a pel lies over another.
uint32_t over(uint32_t pel, uint32_t below);
// Each new pel is the average of those that it stands for.
Artwork resized(const Artwork& from, PelSize size);
// Lays one picture over another, its lower left pel at the place; what sticks out is cut off.
void layOver(Artwork& ground, PelPoint place, const Artwork& picture);

}
