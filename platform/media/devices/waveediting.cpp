/*
 * Reads and writes the sound of the wave device and moves parts of it between the device, the edit
 * buffer and memory that the program holds. The requests are told apart by their flags: with
 * FROM_PROGRAM or TO_PROGRAM the two static functions translate between a MediaEdit and a
 * Recording, and without them the work goes on to Editor.
 */
#include "platform/media/devices/waveaudio.h"
#include "platform/media/sound/wavefile.h"
#include <algorithm>

uint32_t WaveAudio::readFile(const char* path, bool readOnly, Recording& result) const
{
    return readOnly ? followWaveFile(path, result) : readWaveFile(path, result);
}
uint32_t WaveAudio::writeFile(const char* path, const Recording& what) const
{
    return writeWaveFile(path, what);
}
Recording WaveAudio::inOwnFormat(const Recording& given) const
{
    return converted(given, content.format);
}

// ---- Parts that the program holds

static uint32_t fillProgramBuffer(MediaEdit& edit, const Recording& part)
{
    // The room is read first, as dataSize brings the size of the buffer and takes back the size
    // needed. It is set even when the buffer is too small: 1000 bytes of room for 4000 of sound
    // leave 4000 there. An empty part needs no buffer.
    const size_t room = edit.dataSize, needed = part.sound.size();
    edit.dataSize = static_cast<uint32_t>(needed);
    if (needed > room || (needed && !edit.data))
        return MEDIA_BUFFER_TOO_SMALL;
    copySound(part.sound, static_cast<char*>(edit.data), 0, needed);
    if (edit.header) {
        const SoundFormat& format = part.format;
        edit.header->formatTag = FORMAT_PCM;
        edit.header->channels = format.channels;
        edit.header->samplesPerSecond = format.samplesPerSecond;
        edit.header->bytesPerSecond = format.bytesPerSecond();
        edit.header->blockAlignment = static_cast<uint16_t>(format.frameSize());
        edit.header->bitsPerSample = format.bitsPerSample;
    }
    return MEDIA_OK;
}

// Fields that are 0 are those of the device.
static uint32_t readProgramBuffer(const MediaEdit& edit, const SoundFormat& own, Recording& result)
{
    result.format = own;
    if (const AudioHeader* const header = edit.header) {
        const auto take = [](auto& field, auto given) { field = given ? given : field; };
        take(result.format.channels, header->channels);
        take(result.format.samplesPerSecond, header->samplesPerSecond);
        take(result.format.bitsPerSample, header->bitsPerSample);
    }
    // Checked before the frame size serves as a divisor below.
    if (!result.format.isPossible() || (edit.dataSize && !edit.data))
        return MEDIA_BAD_FORMAT;
    const auto* const bytes = static_cast<const char*>(edit.data);
    // A frame cut short at the end is dropped: with frames of 4 bytes, 1003 bytes become 1003 - 3
    // = 1000.
    const size_t size = edit.dataSize - edit.dataSize % result.format.frameSize();
    result.sound = soundOf({bytes, bytes + size});
    return MEDIA_OK;
}

uint32_t WaveAudio::copy(const MediaRequest& request)
{
    if (!request.has(FROM_PROGRAM))
        return Editor::copy(request);
    Recording given;
    const uint32_t error = readProgramBuffer(request.as<MediaEdit>(), content.format, given);
    // On an error the edit buffer keeps what it had.
    if (!error)
        editBuffer().set(std::move(given));
    return error;
}

uint32_t WaveAudio::handOut(const MediaRequest& request, const Recording& part) const
{
    return request.has(TO_PROGRAM) ? fillProgramBuffer(request.as<MediaEdit>(), part)
                                   : Editor::handOut(request, part);
}

uint32_t WaveAudio::paste(const MediaRequest& request)
{
    auto& edit = request.as<MediaEdit>();
    // With this flag the edit buffer's sound goes out to the program, and nothing is put into the
    // device's own sound.
    if (request.has(TO_PROGRAM))
        return fillProgramBuffer(edit, editBuffer().get());
    if (!request.has(FROM_PROGRAM))
        return Editor::paste(request);
    Recording given;
    const uint32_t error = readProgramBuffer(edit, content.format, given);
    return error ? error : put(request, std::move(given));
}
