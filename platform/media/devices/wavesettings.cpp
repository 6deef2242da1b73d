/*
 * Answers questions about the wave device and changes its settings. Numbers are written into the
 * structure that comes with the request, while the return value tells whether the request was
 * accepted. What isn't special to sound goes on to Editor::answerStatus or Player::set. The format
 * in content is what the status answers are taken from and what setFormat changes.
 */
#include "platform/media/devices/waveaudio.h"
#include <algorithm>

// ---- Questions

uint32_t WaveAudio::inform(const MediaRequest& request) const
{
    // The file name wins when both flags are given.
    const std::string text = request.has(INFORM_FILE) ? fileName : "Orvik wave audio";
    if (!request.has(INFORM_FILE | INFORM_PRODUCT))
        return MEDIA_BAD_PARAMETER;
    return answerText(request, text);
}

uint32_t WaveAudio::answerCapability(const MediaRequest& request) const
{
    static constexpr uint32_t abilities[] = {CAN_PLAY,       CAN_RECORD, CAN_INSERT, CAN_SAVE,
                                             CAN_SET_VOLUME, HAS_AUDIO,  USES_FILES};
    auto& question = request.as<MediaQuestion>();
    if (request.has(CAN_COMMAND)) {
        // The connector commands are named here in addition to those that hasCommand knows.
        question.answer = hasCommand(question.value) || question.value == MEDIA_CONNECTOR ||
                          question.value == MEDIA_CONNECTOR_INFORMATION ||
                          question.value == MEDIA_CONNECTION;
    } else if (request.has(CAN_WAVE_FORMAT)) {
        const auto& wave = request.as<WaveQuestion>();
        // Cut off at 65535 instead of wrapping: 65537 channels would otherwise turn into 1 and
        // look like a possible format.
        const auto narrow = [](uint32_t value) {
            return static_cast<uint16_t>(std::min<uint32_t>(value, UINT16_MAX));
        };
        const SoundFormat format{wave.samplesPerSecond, narrow(wave.channels),
                                 narrow(wave.bitsPerSample)};
        question.answer = wave.formatTag == FORMAT_PCM && format.isPossible();
    } else if (question.item == DEVICE_TYPE) {
        question.answer = DEVICE_WAVE_AUDIO;
    } else {
        // An item that isn't in the list is answered with 0, not with an error.
        question.answer = std::ranges::count(abilities, question.item) != 0;
    }
    return MEDIA_OK;
}

uint32_t WaveAudio::answerStatus(const MediaRequest& request) const
{
    auto& question = request.as<MediaQuestion>();
    const SoundFormat& format = content.format;
    const auto answer = [&](uint32_t value) {
        question.answer = value;
        return MEDIA_OK;
    };
    switch (question.item) {
    case STATUS_SAMPLES_PER_SECOND:
        return answer(format.samplesPerSecond);
    case STATUS_BYTES_PER_SECOND:
        return answer(format.bytesPerSecond());
    case STATUS_BLOCK_ALIGNMENT:
        return answer(format.frameSize());
    case STATUS_FORMAT_TAG:
        return answer(FORMAT_PCM);
    case STATUS_CHANNELS:
        return answer(format.channels);
    case STATUS_BITS_PER_SAMPLE:
        return answer(format.bitsPerSample);
    }
    return Editor::answerStatus(request);
}

// The only way out is the stream of samples to the amplifier; without it the device is silent.
uint32_t WaveAudio::answerConnector(const MediaRequest& request)
{
    const auto answerTo = [](uint32_t type) {
        return type == CONNECTOR_WAVE_STREAM ? MEDIA_OK : MEDIA_NO_CONNECTION;
    };
    if (request.command == MEDIA_CONNECTOR_INFORMATION)
        return answerTo(request.as<MediaConnectorInformation>().type);
    if (request.command == MEDIA_CONNECTION)
        return answerTo(request.as<MediaConnection>().type); // the services add the device
    auto& question = request.as<MediaConnectorQuestion>();
    if (answerTo(question.type) != MEDIA_OK)
        return MEDIA_NO_CONNECTION;
    // With neither flag this is just a question, and with both TURN_ON wins. The answer is set
    // afterwards, so the program gets the new state.
    if (request.has(TURN_ON | TURN_OFF))
        isConnected = request.has(TURN_ON);
    question.answer = isConnected;
    return MEDIA_OK;
}

// ---- Settings

uint32_t WaveAudio::set(const MediaRequest& request)
{
    constexpr uint32_t ofFormat = SET_SAMPLES_PER_SECOND | SET_BYTES_PER_SECOND |
                                  SET_BLOCK_ALIGNMENT | SET_FORMAT_TAG | SET_CHANNELS |
                                  SET_BITS_PER_SAMPLE;
    constexpr uint32_t common = SET_AUDIO | SET_SPEED_FORMAT | SET_TIME_FORMAT;
    // The format goes first: when it is refused, the common settings in the same request are not
    // passed on.
    if (request.has(ofFormat))
        if (const uint32_t error = setFormat(request))
            return error;
    // A request with format flags and no common ones is finished here. With common flags, or
    // without format flags, Player::set gives the answer.
    return request.has(ofFormat) && !request.has(common) ? MEDIA_OK : Player::set(request);
}

// Bytes per second and the alignment follow from the rest.
uint32_t WaveAudio::setFormat(const MediaRequest& request)
{
    const auto& setting = request.as<WaveSetting>();
    // Changes gather in a copy, so a refused tag leaves the format as it was. What isn't set keeps
    // its value: from 44100 samples, 2 channels and 16 bits, setting 1 channel alone asks for
    // 44100, 1 and 16.
    SoundFormat next = content.format;
    if (request.has(SET_SAMPLES_PER_SECOND))
        next.samplesPerSecond = setting.samplesPerSecond;
    if (request.has(SET_CHANNELS))
        next.channels = setting.channels;
    if (request.has(SET_BITS_PER_SAMPLE))
        next.bitsPerSample = setting.bitsPerSample;
    if (request.has(SET_FORMAT_TAG) && setting.formatTag != FORMAT_PCM)
        return MEDIA_BAD_FORMAT;
    return changeSoundFormat(content.format, next);
}
