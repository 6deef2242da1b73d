// The fields of packed times, and how many units of media time each of them takes.
#pragma once
#include <cstdint>

constexpr std::uint32_t mediaSecond = 3000, mediaMinute = 60 * mediaSecond,
                        mediaHour = 60 * mediaMinute;
constexpr std::uint32_t discFrames = 75; // a second

constexpr std::uint32_t fieldOf(unsigned long packed, unsigned index)
{
    return packed >> (8 * index) & 0xFF;
}

constexpr std::uint32_t packFields(unsigned long first, unsigned long second, unsigned long third,
                                   unsigned long fourth = 0)
{
    return static_cast<std::uint32_t>((first & 0xFF) | (second & 0xFF) << 8 | (third & 0xFF) << 16 |
                                      (fourth & 0xFF) << 24);
}

// Minutes, seconds and frames of a disc, from the lowest byte. 0 for what takes 256 minutes.
constexpr std::uint32_t packDiscTime(std::uint64_t mediaTime)
{
    constexpr unsigned frame = mediaSecond / discFrames;
    const std::uint64_t rounded = mediaTime + frame / 2;
    if (rounded >= 256 * mediaMinute)
        return 0;
    return packFields(rounded / mediaMinute, rounded % mediaMinute / mediaSecond,
                      rounded / frame % discFrames);
}

constexpr std::uint32_t unpackDiscTime(unsigned long packed)
{
    return mediaMinute * fieldOf(packed, 0) + mediaSecond * fieldOf(packed, 1) +
           mediaSecond * fieldOf(packed, 2) / discFrames;
}
