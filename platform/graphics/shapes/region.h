// Regions made by other parts of the drawing side.
#pragma once
#include "platform/graphics/pels/area.h"
#include "platform/graphics/records.h"

namespace graphics {

// 0 when there are too many.
RegionHandle addRegion(Area area);

}
