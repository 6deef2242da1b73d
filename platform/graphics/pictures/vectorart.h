// Small drawings as data.
#pragma once
#include "platform/graphics/pictures/systempictures.h"
#include <span>

namespace graphics {

// Numbers and letters: M x y, L x y, C x y x y x y as usual, Z closes, O x y r is a circle, R x y
// width height r a rectangle with round corners. y grows downwards.
struct Layer
{
    const char* path;
    uint32_t fill;   // alpha, red, green, blue; 0 for none
    uint32_t stroke; // the same
    double width = 0;
};

// Draws the layers over each other. The drawing's units are blown up by the scale; turned is in
// quarter turns to the right, or halves of them, around the middle.
void drawLayers(Artwork& artwork, std::span<const Layer> layers, double scale, double turned = 0);

}
