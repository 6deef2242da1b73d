// The numbers under which a presentation space knows fonts and bitmaps.
#pragma once
#include "platform/graphics/graphics.h"
#include <algorithm>

// The lowest one that the space does not use, or 0 when it has none left.
inline std::int32_t freeSetId(SpaceHandle space)
{
    constexpr std::int32_t lastId = 254;
    std::int32_t types[lastId], ids[lastId];
    char names[lastId][8];
    const std::int32_t count = std::clamp(GpiQueryNumberSetIds(space), 0, lastId);
    if (count && !GpiQuerySetIds(space, count, types, names, ids))
        return 0;

    std::int32_t id = 1;
    while (std::find(ids, ids + count, id) != ids + count)
        ++id;
    return id <= lastId ? id : 0;
}
