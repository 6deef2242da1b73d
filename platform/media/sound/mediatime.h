// Times of media: counts of 1/3000 second, and the formats that devices can be set to. Packed
// formats hold a field in each byte, the first in the lowest.
#pragma once
#include <stdint.h>

enum MediaTimeFormat : uint32_t {
    TIME_MILLISECONDS = 1,
    TIME_MEDIA,
    TIME_HOUR_MIN_SEC,
    TIME_MIN_SEC_FRAME, // 75 frames a second, as on discs
    TIME_TRACK_MIN_SEC_FRAME = 6,
    TIME_HOUR_MIN_SEC_FRAME_24,
    TIME_HOUR_MIN_SEC_FRAME_25,
    TIME_HOUR_MIN_SEC_FRAME_30,
};

constexpr uint32_t MEDIA_SECOND = 3000, MEDIA_MINUTE = 60 * MEDIA_SECOND,
                   MEDIA_HOUR = 60 * MEDIA_MINUTE, DISC_FRAMES = 75;

constexpr uint32_t fieldOf(uint64_t packed, unsigned index) { return packed >> (8 * index) & 0xFF; }

constexpr uint32_t packFields(uint64_t first, uint64_t second, uint64_t third, uint64_t fourth = 0)
{
    return static_cast<uint32_t>((first & 0xFF) | (second & 0xFF) << 8 | (third & 0xFF) << 16 |
                                 (fourth & 0xFF) << 24);
}

// Minutes, seconds and frames of a disc. 0 for what takes 256 minutes.
constexpr uint32_t packDiscTime(uint64_t time)
{
    constexpr uint32_t frame = MEDIA_SECOND / DISC_FRAMES;
    const uint64_t rounded = time + frame / 2;
    if (rounded >= 256 * MEDIA_MINUTE)
        return 0;
    return packFields(rounded / MEDIA_MINUTE, rounded % MEDIA_MINUTE / MEDIA_SECOND,
                      rounded / frame % DISC_FRAMES);
}

constexpr uint32_t unpackDiscTime(uint64_t packed)
{
    return MEDIA_MINUTE * fieldOf(packed, 0) + MEDIA_SECOND * fieldOf(packed, 1) +
           MEDIA_SECOND * fieldOf(packed, 2) / DISC_FRAMES;
}

// Hours, minutes, seconds and frames of a time that is rounded already. 0 for what takes 256 hours.
constexpr uint32_t packHours(uint64_t rounded, uint32_t frame = MEDIA_SECOND)
{
    if (rounded >= uint64_t{256} * MEDIA_HOUR)
        return 0;
    return packFields(rounded / MEDIA_HOUR, rounded / MEDIA_MINUTE % 60,
                      rounded / MEDIA_SECOND % 60, rounded % MEDIA_SECOND / frame);
}

constexpr uint32_t unpackHours(uint64_t packed, uint32_t framesPerSecond = MEDIA_SECOND)
{
    return MEDIA_HOUR * fieldOf(packed, 0) + MEDIA_MINUTE * fieldOf(packed, 1) +
           MEDIA_SECOND * fieldOf(packed, 2) + MEDIA_SECOND * fieldOf(packed, 3) / framesPerSecond;
}

// Between media time and the word that a command carries in a format. A medium without tracks is
// its own first track.
uint32_t encodeTime(MediaTimeFormat format, uint32_t time);
uint32_t decodeTime(MediaTimeFormat format, uint32_t word);
// The time that the smallest unit of a format takes; 0 for a format that doesn't exist.
uint32_t timeUnit(MediaTimeFormat format);
