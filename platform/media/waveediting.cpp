/*
 * Loads, saves and edits the sound of a device. An edit goes through replace(), which first puts
 * the whole recording on the undo stack; goBack() moves recordings between that stack and the one
 * for redo. Parts travel through a buffer that the devices share, or through memory of the
 * program. What changes or saves the sound ends the run first, since keep() may still alter the
 * sound when a recording ends.
 */
#include "platform/kernel/files.h"
#include "platform/media/waveaudio.h"
#include "platform/media/wavefile.h"
#include <algorithm>

// ---- Files

uint32_t WaveAudio::load(const MediaRequest& request)
{
    const char* const name = request.as<MediaFile>().name;
    char path[PATH_LIMIT];
    if (!name || hostPath(name, path, sizeof path) != NO_ERROR)
        return MEDIA_FILE_NOT_FOUND;

    // A file that is missing is a new one, which saving makes.
    Recording loaded;
    const uint32_t error = readWaveFile(path, loaded);
    // Only a load for writing accepts a missing file: it goes on with an empty recording and
    // remembers the name for save(). A failure up to here leaves the old sound and its run alone.
    if (error && (error != MEDIA_FILE_NOT_FOUND || request.has(LOAD_READ_ONLY)))
        return error;
    halt(END_ABORTED);
    recording = std::move(loaded);
    // The place and both stacks belong to the sound that was just given up.
    position = 0;
    done.clear();
    undone.clear();
    fileName = path;
    isReadOnly = request.has(LOAD_READ_ONLY);
    return MEDIA_OK;
}

uint32_t WaveAudio::save(const MediaRequest& request)
{
    char path[PATH_LIMIT];
    std::string target = fileName;
    if (request.has(SAVE_AS)) {
        const char* const name = request.as<MediaFile>().name;
        if (!name || hostPath(name, path, sizeof path) != NO_ERROR)
            return MEDIA_NO_FILE_NAME;
        target = path;
    }
    if (target.empty())
        return MEDIA_NO_FILE_NAME;
    // A sound loaded as read-only can still be saved under another name. That file then becomes
    // the device's own and may be written from then on.
    if (isReadOnly && target == fileName)
        return MEDIA_READ_ONLY;
    halt(END_ABORTED);
    // If writing fails, the device keeps its old name and its read-only state.
    if (const uint32_t error = writeWaveFile(target.c_str(), recording))
        return error;
    fileName = target;
    isReadOnly = false;
    return MEDIA_OK;
}

// ---- Undo

void WaveAudio::remember()
{
    done.push_back(recording);
    // After a new change the undone states no longer follow from the present one, so there is
    // nothing to redo.
    undone.clear();
}

uint32_t WaveAudio::goBack(std::vector<Recording>& from, std::vector<Recording>& to,
                           MediaError ifEmpty)
{
    // Checked before the halt, so that a vain undo doesn't stop what is playing.
    if (from.empty())
        return ifEmpty;
    halt(END_ABORTED);
    // With A and B done and C present, undo makes B present, leaves A and puts C on the other
    // stack, where redo finds it.
    to.push_back(std::move(recording));
    recording = std::move(from.back());
    from.pop_back();
    position = std::min(position, recording.sound.size());
    return MEDIA_OK;
}

// Puts other in the place of the stretch, which must lie within the sound. An empty stretch
// inserts and an empty other deletes. Deleting 400..600 from 1000 bytes leaves 800, so a position
// of 900 moves to 800.
void WaveAudio::replace(const Stretch& stretch, const Sound& other)
{
    remember();
    recording.sound = recording.sound.with(stretch.from, stretch.to, other);
    position = std::min(position, recording.sound.size());
}

// ---- Parts

namespace {

// What was cut or copied last, by any device.
struct EditBuffer
{
    std::mutex lock;
    Recording content;

    void set(Recording recording)
    {
        const std::lock_guard guard(lock);
        content = std::move(recording);
    }
    Recording get()
    {
        const std::lock_guard guard(lock);
        return content;
    }
};

}

static EditBuffer& editBuffer()
{
    // Never destroyed, so that a device still at work while the program ends can reach it.
    static EditBuffer& only = *new EditBuffer;
    return only;
}

static uint32_t fillProgramBuffer(MediaEdit& edit, const Recording& part)
{
    const size_t room = edit.dataSize, needed = part.sound.size();
    // On entry this is the room, on return the size needed, also when the room is too small: the
    // program can ask with 0, get the memory and ask again.
    edit.dataSize = static_cast<uint32_t>(needed);
    if (needed > room || (needed && !edit.data))
        return MEDIA_BUFFER_TOO_SMALL;
    part.sound.copyTo(static_cast<char*>(edit.data), 0, needed);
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
        // With a header that gives 1 channel and zeros, a stereo device of 44100 samples a second
        // reads mono at that same rate.
        const auto take = [](auto& field, auto given) { field = given ? given : field; };
        take(result.format.channels, header->channels);
        take(result.format.samplesPerSecond, header->samplesPerSecond);
        take(result.format.bitsPerSample, header->bitsPerSample);
    }
    // Has to come before the division by the frame size below, which an impossible format could
    // make 0.
    if (!result.format.isPossible() || (edit.dataSize && !edit.data))
        return MEDIA_BAD_FORMAT;
    const auto* const bytes = static_cast<const char*>(edit.data);
    // Drops an incomplete last frame: of 1002 bytes in frames of 4, 1000 are taken.
    const size_t size = edit.dataSize - edit.dataSize % result.format.frameSize();
    result.sound = Sound(std::vector<char>(bytes, bytes + size));
    return MEDIA_OK;
}

uint32_t WaveAudio::copy(const MediaRequest& request)
{
    auto& edit = request.as<MediaEdit>();
    // Fills the shared buffer from the program's memory; the sound of the device takes no part
    // except to complete the format.
    if (request.has(FROM_PROGRAM)) {
        Recording given;
        const uint32_t error = readProgramBuffer(edit, recording.format, given);
        if (!error)
            editBuffer().set(std::move(given));
        return error;
    }

    Stretch stretch;
    return findStretch(request, length(), stretch) ? handOut(request, stretch) : MEDIA_BAD_TIME;
}

uint32_t WaveAudio::handOut(const MediaRequest& request, const Stretch& stretch) const
{
    const Recording part{recording.format, recording.sound.part(stretch.from, stretch.to)};
    if (request.has(TO_PROGRAM))
        return fillProgramBuffer(request.as<MediaEdit>(), part);
    editBuffer().set(part);
    return MEDIA_OK;
}

// Cuts or deletes. A cut that can't hand out the part leaves it where it is.
uint32_t WaveAudio::erase(const MediaRequest& request)
{
    // Ends the run before the stretch is found, so that length() speaks of the stored sound alone.
    halt(END_ABORTED);
    Stretch stretch;
    if (!findStretch(request, length(), stretch))
        return MEDIA_BAD_TIME;
    if (request.command == MEDIA_CUT)
        if (const uint32_t error = handOut(request, stretch))
            return error;
    replace({stretch.from, std::min(stretch.to, recording.sound.size())}, {});
    return MEDIA_OK;
}

// With an end the pasted sound takes the place of a part, else it moves what follows.
uint32_t WaveAudio::paste(const MediaRequest& request)
{
    auto& edit = request.as<MediaEdit>();
    Recording given = editBuffer().get();
    // Only hands the shared buffer to the program, so the run may go on and the sound stays as it
    // is.
    if (request.has(TO_PROGRAM))
        return fillProgramBuffer(edit, given);
    if (request.has(FROM_PROGRAM))
        if (const uint32_t error = readProgramBuffer(edit, recording.format, given))
            return error;

    halt(END_ABORTED);
    Stretch stretch;
    if (!findStretch(request, SIZE_MAX, stretch))
        return MEDIA_BAD_TIME;
    // An empty device takes the format of what is pasted. Otherwise the formats must agree, unless
    // the request allows converting to the device's.
    if (recording.sound.size() == 0)
        recording.format = given.format;
    else if (given.format != recording.format && !request.has(PASTE_CONVERT))
        return MEDIA_OTHER_FORMAT;
    else if (given.format != recording.format)
        given = converted(given, recording.format);
    // Pasting 200 bytes at 400 into 1000 gives 1200; with an end at 600 they replace as many and
    // it stays 1000.
    stretch.to =
        request.has(TO_GIVEN) ? std::min(stretch.to, recording.sound.size()) : stretch.from;
    replace(stretch, given.sound);
    return MEDIA_OK;
}
