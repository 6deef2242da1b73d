// Bitmaps as other parts of the drawing side use them.
#pragma once
#include "platform/graphics/pels/picture.h"

namespace graphics {

// 0 for no picture, which stands for one that could not be made.
BitmapHandle addBitmap(std::shared_ptr<Picture> picture);
// Null, with the last error set, when there is no such bitmap.
std::shared_ptr<Picture> pictureOf(BitmapHandle handle);

}
