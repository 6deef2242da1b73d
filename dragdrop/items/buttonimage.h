// The drag image of a command: its bitmap as a tool-bar button shows it.
#pragma once
#include "icolor.hpp"
#include "idmimage.hpp"
#include <optional>

IDMImage buttonImage(const IBitmapHandle& bitmap, const IColor& background,
                     const std::optional<IColor>& transparent);
