// Pointers and icons as other parts of the layer use them.
#pragma once
#include "platform/graphics/pictures/systempictures.h"

// The whole picture with its soft edges, for the host's pointer and for icons in windows. Pels that
// a pointer inverts are black. False when there is no such pointer.
bool queryPointerArtwork(PointerHandle pointer, graphics::Artwork& artwork);

// 0 when there are too many.
PointerHandle addPointer(graphics::Artwork artwork, bool isPointer);
