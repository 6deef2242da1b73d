/*
 * Walks the pictures packed in a resource and picks one by size. Headers are copied out, as they
 * may lie unaligned, but the pels are pointed to where they lie, so the data must outlive the
 * result. The walk goes on after a match, so damage further on still gives false.
 */
#include "platform/graphics/pictures/resourcepicture.h"
#include <stdlib.h>
#include <string.h>

bool findResourcePicture(const void* data, size_t size, PelSize wanted, ResourcePicture& picture)
{
    constexpr uint32_t largestSide = 0xFFFF;
    const auto* place = static_cast<const char*>(data);
    uint32_t count;
    if (size < sizeof count)
        return false;
    memcpy(&count, place, sizeof count);
    place += sizeof count;
    size -= sizeof count;

    bool isFound = false;
    int64_t nearest = 0;
    for (uint32_t i = 0; i < count; ++i) {
        ResourcePictureHeader header;
        if (size < sizeof header)
            return false;
        memcpy(&header, place, sizeof header);
        place += sizeof header;
        size -= sizeof header;
        // The product may wrap for huge sides, but those fail the test before length counts.
        const size_t length = sizeof(uint32_t) * header.width * header.height;
        if (header.width == 0 || header.height == 0 || header.width > largestSide ||
            header.height > largestSide || length > size)
            return false;

        const int64_t distance =
            llabs(int64_t{header.width} - wanted.cx) + llabs(int64_t{header.height} - wanted.cy);
        const bool isAnySize = wanted.cx <= 0 || wanted.cy <= 0;
        // For 32 by 32, a 40 by 40 picture (16 off) beats 16 by 16 (32 off); of equals the first
        // stays.
        if (!isFound || (!isAnySize && distance < nearest)) {
            picture = {header, reinterpret_cast<const uint32_t*>(place)};
            nearest = distance;
            isFound = true;
        }
        place += length;
        size -= length;
    }
    return isFound;
}
