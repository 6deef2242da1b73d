// Picture files, decoded.
#pragma once
#include "platform/graphics/pictures/bmpfile.h"

// Without pels for what is no sound PNG or BMP file.
DecodedPicture decodePicture(const std::string& file);
