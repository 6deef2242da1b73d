/*
 * Answers requests about the program's amplifier and plays the microphone through it while
 * monitoring is on. Requests enter at perform, which hands them to the answering methods or to
 * set; these work on the shared amplifier, with one table naming the tone settings for both
 * reading and writing. Monitoring is on exactly while monitor holds a run, so stopping and
 * interrupting it mean dropping that run. An interrupt notes whether there was one, and goOn
 * starts it again.
 */
#include "platform/media/devices/amplifiermixer.h"
#include "platform/media/sound/mediatime.h"
#include "platform/media/sound/soundoutput.h"
#include <algorithm>
#include <utility>

uint32_t AmplifierMixer::perform(MediaRequest& request)
{
    switch (request.command) {
    case MEDIA_INFORMATION:
        return request.has(INFORM_PRODUCT) ? answerText(request, "Orvik amplifier")
                                           : MEDIA_BAD_PARAMETER;
    case MEDIA_CAPABILITY:
        return answerCapability(request);
    case MEDIA_STATUS:
        return answerStatus(request);
    case MEDIA_SET:
        return set(request);
    }
    return refuse(request);
}

uint32_t AmplifierMixer::answerCapability(const MediaRequest& request) const
{
    static constexpr uint32_t commands[] = {MEDIA_OPEN,    MEDIA_CLOSE,      MEDIA_INFORMATION,
                                            MEDIA_STATUS,  MEDIA_CAPABILITY, MEDIA_SET,
                                            MEDIA_ACQUIRE, MEDIA_RELEASE};
    static constexpr uint32_t abilities[] = {CAN_SET_VOLUME, HAS_AUDIO};
    return answerAbility(request, DEVICE_AMPLIFIER_MIXER, commands, abilities);
}

namespace {

// Ties the flag that sets a value to the item that asks for it and the amplifier's field. A new
// row makes a value both settable and readable.
struct ToneSetting
{
    MediaSettings flag;
    MediaStatusItem item;
    std::atomic<uint32_t> Amplifier::*value;
};

}

static constexpr ToneSetting toneSettings[] = {
    {SET_BALANCE, STATUS_BALANCE, &Amplifier::balance},
    {SET_BASS, STATUS_BASS, &Amplifier::bass},
    {SET_TREBLE, STATUS_TREBLE, &Amplifier::treble},
    {SET_PITCH, STATUS_PITCH, &Amplifier::pitch},
    {SET_GAIN, STATUS_GAIN, &Amplifier::gain},
};

uint32_t AmplifierMixer::answerStatus(const MediaRequest& request) const
{
    auto& question = request.as<MediaQuestion>();
    for (const ToneSetting& setting : toneSettings)
        if (setting.item == question.item) {
            question.answer = amplifier().*setting.value;
            return MEDIA_OK;
        }
    const auto answer = [&](uint32_t value) {
        question.answer = value;
        return MEDIA_OK;
    };
    switch (question.item) {
    case STATUS_MODE:
        // Given even while monitoring runs, which has an item of its own below.
        return answer(MODE_STOPPED);
    case STATUS_VOLUME:
        return answer(amplifier().volume.levels());
    case STATUS_USE:
        return answer(isInUse());
    case STATUS_TIME_FORMAT:
        return answer(TIME_MEDIA);
    case STATUS_SPEED_FORMAT:
        return answer(SPEED_PERCENT);
    case STATUS_AUDIO:
        return answer(amplifier().volume.isEnabled(question.value));
    case STATUS_MONITORING:
        return answer(monitor != nullptr);
    }
    return MEDIA_BAD_PARAMETER;
}

uint32_t AmplifierMixer::set(const MediaRequest& request)
{
    const auto& setting = request.as<MediaSetting>();
    if (request.has(SET_ITEM)) {
        if (setting.item != MONITOR_AMPLIFIER || !request.has(SET_ON | SET_OFF))
            return MEDIA_BAD_PARAMETER;
        // With both flags given, on wins.
        return enableMonitoring(request.has(SET_ON));
    }
    if (!request.has(SET_AUDIO))
        return MEDIA_BAD_PARAMETER;
    // A request carries one value, so all tones flagged in it get the same, cut to the amplifier's
    // most.
    for (const auto& [flag, item, value] : toneSettings)
        if (request.has(flag))
            amplifier().*value = std::min(setting.value, Amplifier::most);
    setSound(request, amplifier().volume);
    return MEDIA_OK;
}

static void passOn(SoundRun& run, SoundSource& source, const SoundFormat& format)
{
    // A hundredth of a second at a time, so that a cancelled run is noticed soon: at 44100 samples
    // per second, 441 frames, or 882 samples for two channels.
    const size_t frames = format.samplesPerSecond / 100;
    std::vector<int16_t> samples(frames * format.channels);
    SoundOutput output(format);
    while (!run.isCancelled() && source.read(samples.data(), frames))
        output.write(samples.data(), frames);
}

uint32_t AmplifierMixer::enableMonitoring(bool enable)
{
    if (!enable)
        monitor.reset();
    // Turning it on twice keeps the first run and does not open the microphone again.
    if (!enable || monitor)
        return MEDIA_OK;
    const SoundFormat format;
    const std::shared_ptr<SoundSource> source = openSource(format);
    if (!source)
        return MEDIA_NO_MICROPHONE;
    // The function holds its own copy of the format and a share of the source, so both outlast
    // this call.
    monitor = std::make_unique<SoundRun>(
        0, [=](SoundRun& run) { passOn(run, *source, format); }, [] {});
    return MEDIA_OK;
}

void AmplifierMixer::interrupt()
{
    // Noted before the reset, after which it would always be false.
    isInterrupted = monitor != nullptr;
    monitor.reset();
}

// Belongs after an interrupt: without a noted one it passes false, which ends monitoring. The
// exchange clears the note, so it serves for one restart. If the microphone cannot be opened by
// then, monitoring stays off and nobody is told.
void AmplifierMixer::goOn() { enableMonitoring(std::exchange(isInterrupted, false)); }
