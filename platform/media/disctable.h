// What the media services tell about a track of an audio disc.
#pragma once
#include <cstdint>

#pragma pack(push, 1)
struct DiscTrack
{
    uint8_t reserved;
    uint32_t start, end; // from the start of the disc, in 1/3000 s
    uint8_t control;
    uint16_t country;
    uint32_t owner, serialNumber;
};
#pragma pack(pop)
static_assert(sizeof(DiscTrack) == 20);
