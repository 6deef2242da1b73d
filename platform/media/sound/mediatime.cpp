/*
 * Turns media time into the word of a format and back, choosing among the header's packing
 * functions. Encoding rounds to milliseconds or frames but cuts down to whole seconds where a
 * format has no frames, so a time may come back changed. A format that isn't listed gives 0 in all
 * three functions.
 */
#include "platform/media/sound/mediatime.h"
#include <algorithm>

uint32_t timeUnit(MediaTimeFormat format)
{
    switch (format) {
    case TIME_MILLISECONDS:
        return 3;
    case TIME_MEDIA:
        return 1;
    case TIME_HOUR_MIN_SEC:
        return MEDIA_SECOND;
    case TIME_MIN_SEC_FRAME:
    case TIME_TRACK_MIN_SEC_FRAME:
        return MEDIA_SECOND / DISC_FRAMES;
    case TIME_HOUR_MIN_SEC_FRAME_24:
        return MEDIA_SECOND / 24;
    case TIME_HOUR_MIN_SEC_FRAME_25:
        return MEDIA_SECOND / 25;
    case TIME_HOUR_MIN_SEC_FRAME_30:
        return MEDIA_SECOND / 30;
    }
    return 0;
}

uint32_t encodeTime(MediaTimeFormat format, uint32_t time)
{
    const uint32_t unit = timeUnit(format);
    // 64 bits keep the addition from wrapping. Rounding before the split lets a frame carry over:
    // 2950 at 30 frames a second becomes 3000, which is second 1, frame 0.
    const uint64_t rounded = uint64_t{time} + (unit + 1) / 2;
    switch (format) {
    case TIME_MILLISECONDS:
        return static_cast<uint32_t>((uint64_t{time} + 1) / 3);
    case TIME_MEDIA:
        return time;
    case TIME_HOUR_MIN_SEC:
        return packHours(time);
    case TIME_MIN_SEC_FRAME:
        return packDiscTime(time);
    case TIME_TRACK_MIN_SEC_FRAME:
        return 1 | packDiscTime(time) << 8;
    case TIME_HOUR_MIN_SEC_FRAME_24:
    case TIME_HOUR_MIN_SEC_FRAME_25:
    case TIME_HOUR_MIN_SEC_FRAME_30:
        return packHours(rounded, unit);
    }
    return 0;
}

uint32_t decodeTime(MediaTimeFormat format, uint32_t word)
{
    switch (format) {
    case TIME_MILLISECONDS:
        // Above 1431655765 milliseconds the count no longer fits and stays at the largest.
        return static_cast<uint32_t>(std::min(uint64_t{word} * 3, uint64_t{UINT32_MAX}));
    case TIME_MEDIA:
        return word;
    case TIME_HOUR_MIN_SEC:
        // The fourth byte is no field here and would otherwise be added to the time.
        return unpackHours(word & 0xFFFFFF);
    case TIME_MIN_SEC_FRAME:
        return unpackDiscTime(word);
    case TIME_TRACK_MIN_SEC_FRAME:
        return unpackDiscTime(word >> 8);
    case TIME_HOUR_MIN_SEC_FRAME_24:
    case TIME_HOUR_MIN_SEC_FRAME_25:
    case TIME_HOUR_MIN_SEC_FRAME_30:
        // Back from the unit to the rate: 3000 / 125 = 24.
        return unpackHours(word, MEDIA_SECOND / timeUnit(format));
    }
    return 0;
}
