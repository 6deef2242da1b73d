/*
 * Sends each request to its handler and does the playing and recording. Both check the times, end
 * the run that goes on and begin a new one, whose work is done by playOn() or recordOn() on
 * another thread. A recording gathers its bytes in taken, apart from the sound, and keep() puts
 * them in when it is over; until then length() adds them by calculation.
 */
#include "platform/media/waveaudio.h"
#include <algorithm>

uint32_t WaveAudio::performOwn(MediaRequest& request)
{
    switch (request.command) {
    case MEDIA_PLAY:
        return play(request);
    case MEDIA_RECORD:
        return record(request);
    case MEDIA_LOAD:
        return load(request);
    case MEDIA_SAVE:
        return save(request);
    case MEDIA_DELETE:
    case MEDIA_CUT:
        return erase(request);
    case MEDIA_COPY:
        return copy(request);
    case MEDIA_PASTE:
        return paste(request);
    // Undo and redo are one step between two stacks, with the stacks exchanged.
    case MEDIA_UNDO:
        return goBack(done, undone, MEDIA_NOTHING_TO_UNDO);
    case MEDIA_REDO:
        return goBack(undone, done, MEDIA_NOTHING_TO_REDO);
    case MEDIA_INFORMATION:
        return inform(request);
    case MEDIA_CAPABILITY:
        return answerCapability(request);
    case MEDIA_STATUS:
        return answerStatus(request);
    case MEDIA_SET:
        return set(request);
    case MEDIA_CONNECTOR:
    case MEDIA_CONNECTOR_INFORMATION:
    case MEDIA_CONNECTION:
        return answerConnector(request);
    }
    return MEDIA_UNKNOWN_COMMAND;
}

// ---- Places and times

uint32_t WaveAudio::timeAt(size_t place) const
{
    const size_t frames = place / recording.format.frameSize();
    return static_cast<uint32_t>(frames * MEDIA_SECOND / recording.format.samplesPerSecond);
}

// The first frame that isn't before the time.
size_t WaveAudio::placeAt(uint32_t time) const
{
    // Adding MEDIA_SECOND - 1 rounds up, where timeAt() rounds down: a time at frame 10.2 gives
    // frame 11, which is byte 44 if frames have 4 bytes. The product needs size_t, as 32 bits
    // could overflow.
    const size_t frames =
        (size_t{time} * recording.format.samplesPerSecond + MEDIA_SECOND - 1) / MEDIA_SECOND;
    return frames * recording.format.frameSize();
}

size_t WaveAudio::length() const
{
    const size_t size = recording.sound.size();
    if (!run || kind == Kind::playing)
        return size;
    // With 1000 bytes and a recording that began at 400 and has reached 600, inserting makes 1200
    // and overwriting still 1000, which grows only once the run passes the old end.
    return kind == Kind::inserting ? size + run->position() - position
                                   : std::max(size, run->position());
}

// ---- Playing and recording

uint32_t WaveAudio::play(MediaRequest& request)
{
    Stretch stretch;
    if (!findStretch(request, length(), stretch))
        return MEDIA_BAD_TIME;
    halt(END_SUPERSEDED);
    // Set after the halt, because keep() and length() judge the run that is ending by its own
    // kind.
    kind = Kind::playing;
    stretch.to = std::min(stretch.to, recording.sound.size());
    // The run gets its own copy of the recording, so that later edits don't change what it reads.
    begin(
        stretch, [this, what = recording](SoundRun& run) { playOn(run, what); }, request);
    return MEDIA_OK;
}

uint32_t WaveAudio::record(MediaRequest& request)
{
    Stretch stretch;
    if (!findStretch(request, SIZE_MAX, stretch))
        return MEDIA_BAD_TIME;
    halt(END_SUPERSEDED);
    // Comes after the halt, so that undoing returns to the sound as the previous run left it.
    remember();
    kind = request.has(RECORD_INSERT) ? Kind::inserting : Kind::overwriting;
    begin(
        stretch, [this, format = recording.format](SoundRun& run) { recordOn(run, format, taken); },
        request);
    return MEDIA_OK;
}

void WaveAudio::keep(size_t end)
{
    if (kind == Kind::playing)
        return;
    // Inserting replaces an empty range. Overwriting from 400 to 1300 in 1000 bytes replaces
    // 400..1000 with 900 new bytes, which makes 1300.
    const size_t replaced =
        kind == Kind::inserting ? position : std::min(end, recording.sound.size());
    recording.sound = recording.sound.with(position, replaced, Sound(std::move(taken)));
    // recordOn() appends, so the next recording must find this empty.
    taken.clear();
}

// ---- On the thread of a run

static size_t chunkOf(const SoundFormat& format)
{
    constexpr unsigned chunksInSecond = 100;
    // Dividing first keeps whole frames: 22050 samples a second give 220 frames, or 880 bytes if a
    // frame has 4.
    return format.samplesPerSecond / chunksInSecond * format.frameSize();
}

void WaveAudio::playOn(SoundRun& run, const Recording& what) const
{
    const auto& [format, sound] = what;
    const size_t frameSize = format.frameSize(), chunk = chunkOf(format);
    std::vector<char> bytes(chunk);
    std::vector<int16_t> samples(chunk / frameSize * format.channels);
    SoundOutput output(format);
    size_t written = run.position();
    while (written < goal && !run.isCancelled()) {
        const size_t size = std::min(chunk, goal - written), frames = size / frameSize;
        sound.copyTo(bytes.data(), written, size);
        toShortSamples(format, bytes.data(), samples.data(), frames * format.channels);
        if (isConnected)
            volume.apply(samples.data(), frames, format.channels);
        else
            std::ranges::fill(samples, int16_t{0});
        output.write(samples.data(), frames);
        written += size;
        // The position is what has been heard, not what was handed over: 8800 bytes written with
        // 440 frames of 4 bytes waiting give 7040. The minimum keeps the unsigned difference from
        // going below 0.
        pass(run, written - std::min(written, output.waiting() * frameSize));
    }
    passEnd(run, output);
}

void WaveAudio::recordOn(SoundRun& run, const SoundFormat& format, std::vector<char>& taken) const
{
    const size_t frameSize = format.frameSize(), chunk = chunkOf(format);
    std::vector<int16_t> samples(chunk / frameSize * format.channels);
    auto source = openSource(format);
    while (run.position() < goal && !run.isCancelled()) {
        const size_t size = std::min(chunk, goal - run.position()), frames = size / frameSize;
        // A source that fails doesn't end the recording, which goes on from a silent one.
        if (!source->read(samples.data(), frames))
            source = openSilentSource(format);
        taken.resize(taken.size() + size);
        fromShortSamples(format, samples.data(), taken.data() + taken.size() - size,
                         frames * format.channels);
        // Passed on after the bytes are in taken, so the position doesn't run ahead of them.
        pass(run, run.position() + size);
    }
}
