// Pointers and icons as other parts of the layer use them.
#pragma once
#include "platform/graphics/pictures/systempictures.h"

// The whole picture with its soft edges, for the host's pointer and for icons in windows. Pels that
// a pointer inverts are black. False when there is no such pointer.
bool queryPointerArtwork(PointerHandle pointer, graphics::Artwork& artwork);
bool queryPointerSize(PointerHandle pointer, PelSize& size);
// In another size. The latest is kept: windows paint their icons again and again, and those may be
// photographs.
bool queryPointerArtwork(PointerHandle pointer, graphics::Artwork& artwork, PelSize size);

// 0 when there are too many.
PointerHandle addPointer(graphics::Artwork artwork, bool isPointer);
