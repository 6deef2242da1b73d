/*
 * Answers and changes what can be asked of or set on a video device: its windows, the place of the
 * picture, its abilities, its state and its sound format. Questions carry an item, and the answer
 * is written back into the request's own structure. Status items and settings that aren't special
 * to video go on to Editor. The picture's size and the sound format come from the present content,
 * so the answers change with it.
 */
#include "platform/media/devices/digitalvideo.h"

// ---- Windows

uint32_t DigitalVideo::chooseWindow(const MediaRequest& request)
{
    if (!request.has(WINDOW_GIVEN | WINDOW_DEFAULT))
        return MEDIA_BAD_PARAMETER;
    VideoScreen& chosen = request.has(WINDOW_OF_MONITOR) ? monitorScreen : screen;
    // Without a window of the caller's own, 0 is passed on, which stands for the default one.
    chosen.useWindow(request.has(WINDOW_GIVEN) ? request.as<MediaWindow>().shown : 0);
    // Reset here and in putPicture(), after either has changed where the picture appears.
    shown = SIZE_MAX;
    return MEDIA_OK;
}

uint32_t DigitalVideo::putPicture(const MediaRequest& request)
{
    const auto& place = request.as<MediaPlace>();
    // PelRect is filled by order: left, bottom, right, top. The bottom comes before the top.
    screen.setPlace({place.left, place.bottom, place.right, place.top});
    shown = SIZE_MAX;
    return MEDIA_OK;
}

// All of the picture is shown.
uint32_t DigitalVideo::tellPlace(const MediaRequest& request) const
{
    auto& answer = request.as<MediaPlace>();
    // Within the picture the answer is its full size, so a video of 320 by 240 gives 0, 0, 320,
    // 240. Otherwise it is the place that the screen has now.
    const PelRect place =
        request.has(PLACE_IN_PICTURE)
            ? PelRect{0, 0, int32_t(content.format.width), int32_t(content.format.height)}
            : screen.place();
    answer.left = place.left;
    answer.bottom = place.bottom;
    answer.right = place.right;
    answer.top = place.top;
    return MEDIA_OK;
}

// ---- Questions

uint32_t DigitalVideo::answerCapability(const MediaRequest& request) const
{
    static constexpr uint32_t abilities[] = {CAN_PLAY,  CAN_RECORD, CAN_SAVE,  CAN_SET_VOLUME,
                                             HAS_AUDIO, HAS_VIDEO,  USES_FILES};
    auto& question = request.as<MediaQuestion>();
    const auto answer = [&](uint32_t value) {
        question.answer = value;
        return MEDIA_OK;
    };
    // Here value names a command and item isn't looked at. The four window commands are added to
    // those that hasCommand() knows.
    if (request.has(CAN_COMMAND))
        return answer(hasCommand(question.value) || question.value == MEDIA_WINDOW ||
                      question.value == MEDIA_PUT || question.value == MEDIA_WHERE ||
                      question.value == MEDIA_REFRESH);
    switch (question.item) {
    case DEVICE_TYPE:
        return answer(DEVICE_DIGITAL_VIDEO);
    case CAN_STRETCH_AND_REVERSE:
        return answer(true);
    case HAS_OVERLAY:
        return answer(false);
    case WIDEST_VIDEO:
        // The size of the present content, not a limit of the device.
        return answer(content.format.width);
    case HIGHEST_VIDEO:
        return answer(content.format.height);
    case MOST_VIDEO_WINDOWS:
        return answer(1);
    case SPEED_FAST:
        return answer(Speed::fast);
    case SPEED_SLOW:
        return answer(Speed::slow);
    case SPEED_NORMAL:
        return answer(Speed::normal);
    case SPEED_LOWEST:
        return answer(Speed::lowest);
    case SPEED_HIGHEST:
        return answer(Speed::highest);
    }
    // An item that is neither above nor in the list is answered with 0 and isn't an error, unlike
    // in answerStatus(), which leaves unknown items to Editor.
    return answer(std::ranges::count(abilities, question.item) != 0);
}

uint32_t DigitalVideo::answerStatus(const MediaRequest& request) const
{
    auto& question = request.as<MediaQuestion>();
    const auto answer = [&](uint32_t value) {
        question.answer = value;
        return MEDIA_OK;
    };
    const SoundFormat& sound = content.format.sound;
    switch (question.item) {
    case STATUS_VIDEO_MONITORING:
        return answer(monitor != nullptr);
    case STATUS_VIDEO_WINDOW:
        return answer(screen.window());
    case STATUS_MONITOR_WINDOW:
        return answer(monitorScreen.window());
    case STATUS_FORWARD:
        // The goal stays behind from the last playing, so it says nothing once the device has
        // stopped. While playing or paused, it shows the direction: at place 50 with goal 10 the
        // device goes backwards, and the answer is false.
        return answer(mode() == MODE_STOPPED || goal >= currentPlace());
    case STATUS_NORMAL_SPEED:
        return answer(Speed::normal);
    case STATUS_SPEED:
        return answer(speed);
    case STATUS_VIDEO_WIDTH:
        return answer(content.format.width);
    case STATUS_VIDEO_HEIGHT:
        return answer(content.format.height);
    case STATUS_VIDEO_CHANNELS:
        return answer(sound.channels);
    case STATUS_VIDEO_BITS_PER_SAMPLE:
        return answer(sound.bitsPerSample);
    case STATUS_VIDEO_SAMPLES_PER_SECOND:
        return answer(sound.samplesPerSecond);
    case STATUS_VIDEO_FORMAT_TAG:
        // Fixed, as setSoundFormat() accepts no other format.
        return answer(FORMAT_PCM);
    case STATUS_VIDEO_BLOCK_ALIGNMENT:
        // This and the bytes per second are worked out from the other values, which is why
        // setSoundFormat() has nothing to store for them.
        return answer(sound.frameSize());
    case STATUS_VIDEO_BYTES_PER_SECOND:
        return answer(sound.bytesPerSecond());
    }
    return Editor::answerStatus(request);
}

// ---- Settings

uint32_t DigitalVideo::set(const MediaRequest& request)
{
    const auto& setting = request.as<MediaSetting>();
    // Without an item the request is about settings that all players have, such as the time
    // format.
    if (!request.has(SET_ITEM))
        return Editor::set(request);
    // Monitoring is the only item that isn't part of the sound format; setSoundFormat() refuses
    // those it doesn't know.
    if (setting.item != MONITOR_VIDEO)
        return setSoundFormat(setting.item, setting.value);
    if (!request.has(SET_ON | SET_OFF))
        return MEDIA_BAD_PARAMETER;
    // If a request has both flags, on wins.
    enableMonitoring(request.has(SET_ON));
    return MEDIA_OK;
}

uint32_t DigitalVideo::setSoundFormat(uint32_t item, uint32_t value)
{
    // Changes are made to a copy, and changeSoundFormat() gets it together with the present
    // format, so a refused item leaves the content untouched.
    SoundFormat next = content.format.sound;
    switch (item) {
    case VIDEO_CHANNELS:
        // Cut to the largest value instead of converted directly: 65537 would otherwise turn into
        // 1 and pass for a sensible number of channels. The bits below are treated the same way.
        next.channels = static_cast<uint16_t>(std::min<uint32_t>(value, UINT16_MAX));
        break;
    case VIDEO_BITS_PER_SAMPLE:
        next.bitsPerSample = static_cast<uint16_t>(std::min<uint32_t>(value, UINT16_MAX));
        break;
    case VIDEO_SAMPLES_PER_SECOND:
        next.samplesPerSecond = value;
        break;
    case VIDEO_FORMAT_TAG:
        return value == FORMAT_PCM ? MEDIA_OK : MEDIA_BAD_FORMAT;
    case VIDEO_BLOCK_ALIGNMENT:
    case VIDEO_BYTES_PER_SECOND:
        return MEDIA_OK; // these follow from the rest
    default:
        return MEDIA_BAD_PARAMETER;
    }
    return changeSoundFormat(content.format.sound, next);
}
