/*
 * Answers requests about the volume and the two switches, and scales samples by them. Both sides
 * meet only in the profile: a request writes a current value there, and the scaling asks for it
 * anew at every call, so that a change holds from the next samples on. The saved values are a
 * second set that the scaling doesn't look at.
 */
#include "platform/media/sound/masteraudio.h"
#include "platform/media/mediaservices.h"
#include "platform/services/profiles.h"
#include <algorithm>
#include <stdlib.h>
#include <string>

static constexpr char application[] = "Master audio";
static constexpr uint32_t loudest = 100;

namespace {

struct Setting
{
    MasterAudioFlags flag;
    const char *current, *saved; // keys in the profile
    uint32_t standard;

    // The standard is both the value of a missing key and the upper limit: a volume of "250" reads
    // as 100, text without digits as 0.
    uint32_t valueOf(const char* key) const
    {
        char text[12];
        const uint32_t size =
            PrfQueryProfileString(PROFILE_SYSTEM, application, key, "", text, sizeof text);
        return size ? static_cast<uint32_t>(
                          std::min<unsigned long>(strtoul(text, nullptr, 10), standard))
                    : standard;
    }
    static uint32_t keep(const char* key, uint32_t value)
    {
        return PrfWriteProfileString(PROFILE_SYSTEM, application, key,
                                     std::to_string(value).c_str())
                   ? MEDIA_OK
                   : MEDIA_FILE_NOT_WRITTEN;
    }
};

}

static constexpr Setting volume{MASTER_VOLUME, "volume", "saved volume", loudest},
    speakers{MASTER_SPEAKERS, "speakers", "saved speakers", true},
    headphones{MASTER_HEADPHONES, "headphones", "saved headphones", true};

uint32_t obeyMasterAudio(uint32_t flags, MediaMaster& request)
{
    // One request handles one setting, the first whose flag is set and that finds something to do.
    for (const Setting& setting : {volume, speakers, headphones}) {
        if (!(flags & setting.flag))
            continue;
        if (flags & MASTER_SAVE)
            return Setting::keep(setting.saved, setting.valueOf(setting.current));
        if (flags & (MASTER_ASK_CURRENT | MASTER_ASK_SAVED)) {
            request.answer =
                setting.valueOf(flags & MASTER_ASK_SAVED ? setting.saved : setting.current);
            return MEDIA_OK;
        }
        if (setting.flag == MASTER_VOLUME)
            return Setting::keep(setting.current, std::min(request.level, loudest));
        // With both flags given, TURN_ON wins.
        if (flags & (TURN_ON | TURN_OFF))
            return Setting::keep(setting.current, (flags & TURN_ON) != 0);
    }
    return MEDIA_BAD_PARAMETER;
}

void applyMasterAudio(int16_t* samples, size_t count)
{
    const bool isHeard =
        speakers.valueOf(speakers.current) || headphones.valueOf(headphones.current);
    const uint32_t level = isHeard ? volume.valueOf(volume.current) : 0;
    if (level < loudest)
        std::transform(samples, samples + count, samples, [=](int16_t sample) {
            // Signed arithmetic keeps negative samples right: at level 50, -1001 becomes -50050 /
            // 100 = -500.
            return static_cast<int16_t>(sample * static_cast<int>(level) / int{loudest});
        });
}
