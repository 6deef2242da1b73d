// The system's own pictures, drawn at any size, and how smooth pictures come into a space.
#pragma once
#include "platform/graphics/pels/artwork.h"
#include "platform/graphics/records.h"

namespace graphics {

// Of a SystemPointer and a SystemBitmap; without pels for an unknown number.
Artwork drawSystemPointer(int32_t id);
Artwork drawSystemBitmap(int32_t id);
// What is drawn in text colour on a SystemBitmap, in another colour and without ground.
Artwork drawSystemGlyph(int32_t id, int32_t color, int32_t size);

// Lays the picture over what the space shows, its lower left pel at the place.
bool drawArtwork(SpaceHandle space, PelPoint place, const Artwork& artwork);

}
