// Smooth pictures: the system's own, drawn at any size, and those of resources.
#pragma once
#include "platform/graphics/records.h"
#include <vector>

namespace graphics {

struct Artwork
{
    PelSize size{};
    PelPoint hotSpot{};           // from the lower left
    std::vector<uint32_t> pels{}; // alpha and colours already multiplied by it, top row first
};

// Of a SystemPointer and a SystemBitmap; without pels for an unknown number.
Artwork drawSystemPointer(int32_t id);
Artwork drawSystemBitmap(int32_t id);
// What is drawn in text colour on a SystemBitmap, in another colour and without ground.
Artwork drawSystemGlyph(int32_t id, int32_t color, int32_t size);

// Each new pel is the average of those that it stands for.
Artwork resized(const Artwork& from, PelSize size);
// Lays one picture over another, its lower left pel at the place; what sticks out is cut off.
void layOver(Artwork& ground, PelPoint place, const Artwork& picture);

// Lays the picture over what the space shows, its lower left pel at the place.
bool drawArtwork(SpaceHandle space, PelPoint place, const Artwork& artwork);

}
