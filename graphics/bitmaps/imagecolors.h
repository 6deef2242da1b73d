// Pictures with fewer colours, for displays that can't show all.
#pragma once
#include "image.h"
#include <optional>

enum class IColorMapping {
    blackAndWhite,
    sixteenColors,
    eightColors,
    sixteenGreys,
    sevenByEightByFour, // levels of red, green and blue
    sixBySixBySix,
    highBits = 8 // of 24, without a palette
};

enum class IColorMethod { nearest, errorDiffusion, halftone };

// How many bits the mapping to high bits leaves each colour.
struct IColorBits
{
    int red = 8, green = 8, blue = 8;
};

// Black and white and greys have no halftone: there it takes the nearest, too.
IImage modConvertBpp(const IImage& image, IColorMapping mapping, IColorMethod method,
                     const IColorBits& kept = {});

// The same colours, numbered with so many bits. Nothing when there are too many.
std::optional<IImage> modNumberColors(const IImage& image, unsigned bits);

// In 256 colours that are near its own.
IImage modCommonColors(const IImage& image);
