// Regions: sets of pels that no space owns. They clip and are painted.
#pragma once
#include "platform/graphics/records.h"
#include "platform/kernel/calls.h"

enum CombineMode : int32_t {
    COMBINE_OR = 1,
    COMBINE_COPY = 2, // of the first source
    COMBINE_XOR = 4,
    COMBINE_AND = 6,
    COMBINE_DIFF = 7, // the first without the second
};

constexpr RegionHandle REGION_ERROR = 0xFFFFFFFF;

LAYER_CALLS_BEGIN

RegionHandle GpiCreateRegion(SpaceHandle space, int32_t count, const PelRect* rectangles);
bool GpiSetRegion(SpaceHandle space, RegionHandle region, int32_t count, const PelRect* rectangles);
bool GpiCombineRegion(SpaceHandle space, RegionHandle target, RegionHandle first,
                      RegionHandle second, int32_t mode);
bool GpiOffsetRegion(SpaceHandle space, RegionHandle region, const PelPoint* distance);
// The pel at y goes to height - y.
bool GpiMirrorRegion(SpaceHandle space, RegionHandle region, int32_t height);
bool GpiDestroyRegion(SpaceHandle space, RegionHandle region);
int32_t GpiPaintRegion(SpaceHandle space, RegionHandle region);

// The space clips by the region's shape as it is now; the region stays its owner's.
bool GpiSetClipRegion(SpaceHandle space, RegionHandle region, RegionHandle* previous);
RegionHandle GpiQueryClipRegion(SpaceHandle space);

LAYER_CALLS_END
