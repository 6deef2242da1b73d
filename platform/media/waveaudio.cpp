#include "platform/media/waveaudio.h"
#include "platform/media/mediaclock.h"
#include "platform/media/soundoutput.h"
#include <algorithm>

uint32_t WaveAudio::perform(MediaRequest& request)
{
    if (run && run->hasEnded())
        settle();
    switch (request.command) {
    case MEDIA_PLAY:
        return play(request);
    case MEDIA_RECORD:
        return record(request);
    case MEDIA_SEEK:
        return seek(request);
    case MEDIA_STEP:
        return step(request);
    case MEDIA_STOP:
        halt(END_ABORTED);
        return MEDIA_OK;
    case MEDIA_PAUSE:
        return pause();
    case MEDIA_RESUME:
        return resume();
    case MEDIA_CUE_POINT:
        return setCuePoint(request);
    case MEDIA_POSITION_MESSAGES:
        return setPositionMessages(request);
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
    case MEDIA_CUE:
    case MEDIA_ACQUIRE:
    case MEDIA_RELEASE:
        return MEDIA_OK; // nothing has to be made ready, and nobody waits for the device
    }
    return MEDIA_UNKNOWN_COMMAND;
}

// ---- Places and times

uint32_t WaveAudio::timeAt(size_t place) const
{
    const size_t frames = place / recording.format.frameSize();
    return static_cast<uint32_t>(frames * MEDIA_SECOND / recording.format.samplesPerSecond);
}

// The first frame that isn't before the time, so that timeAt answers the same time.
size_t WaveAudio::placeOf(uint32_t word) const
{
    const size_t time = decodeTime(timeFormat, word);
    const size_t frames =
        (time * recording.format.samplesPerSecond + MEDIA_SECOND - 1) / MEDIA_SECOND;
    return frames * recording.format.frameSize();
}

// From where the device is, unless the request says otherwise.
bool WaveAudio::findStretch(const MediaRequest& request, size_t endIfNone, Stretch& stretch) const
{
    const auto& range = request.as<MediaRange>();
    stretch.from = request.has(FROM_GIVEN) ? placeOf(range.from) : run ? run->position() : position;
    stretch.from = std::min(stretch.from, length());
    stretch.to = request.has(TO_GIVEN) ? placeOf(range.to) : endIfNone;
    return stretch.from <= stretch.to;
}

size_t WaveAudio::length() const
{
    const size_t size = recording.sound.size();
    if (!run || kind == Kind::playing)
        return size;
    return kind == Kind::inserting ? size + run->position() - position
                                   : std::max(size, run->position());
}

MediaMode WaveAudio::mode() const
{
    if (run)
        return kind == Kind::playing ? MODE_PLAYING : MODE_RECORDING;
    return isPaused ? MODE_PAUSED : MODE_STOPPED;
}

// ---- Moving

uint32_t WaveAudio::play(MediaRequest& request)
{
    Stretch stretch;
    if (!findStretch(request, length(), stretch))
        return MEDIA_BAD_TIME;
    halt(END_SUPERSEDED);
    kind = Kind::playing;
    position = stretch.from;
    goal = std::min(stretch.to, recording.sound.size());
    pending = std::move(request.end);
    go();
    return MEDIA_OK;
}

uint32_t WaveAudio::record(MediaRequest& request)
{
    Stretch stretch;
    if (!findStretch(request, SIZE_MAX, stretch))
        return MEDIA_BAD_TIME;
    halt(END_SUPERSEDED);
    remember();
    kind = request.has(RECORD_INSERT) ? Kind::inserting : Kind::overwriting;
    position = stretch.from;
    goal = stretch.to;
    pending = std::move(request.end);
    go();
    return MEDIA_OK;
}

void WaveAudio::go()
{
    isPaused = false;
    const auto whenEnded = [end = pending] { end->reach(END_SUCCESS); };
    if (kind == Kind::playing)
        run = std::make_unique<SoundRun>(
            position, [this, what = recording](SoundRun& run) { playOn(run, what); }, whenEnded);
    else
        run = std::make_unique<SoundRun>(
            position,
            [this, format = recording.format](SoundRun& run) { recordOn(run, format, taken); },
            whenEnded);
}

// Puts an end to the run and keeps what has come of it.
void WaveAudio::settle()
{
    if (!run)
        return;
    run->cancel();
    const size_t end = run->position();
    if (run->hasEnded())
        pending.reset();
    run.reset();
    if (kind != Kind::playing) {
        const size_t replaced =
            kind == Kind::inserting ? position : std::min(end, recording.sound.size());
        recording.sound = recording.sound.with(position, replaced, Sound(std::move(taken)));
        taken.clear();
    }
    position = end;
}

void WaveAudio::halt(MediaEnd end)
{
    settle();
    isPaused = false;
    if (const auto ended = std::move(pending))
        ended->reach(end);
}

uint32_t WaveAudio::pause()
{
    if (run) {
        settle();
        isPaused = pending != nullptr; // else it has just come to its end
    }
    return MEDIA_OK;
}

uint32_t WaveAudio::resume()
{
    if (isPaused)
        go();
    return MEDIA_OK;
}

uint32_t WaveAudio::seek(const MediaRequest& request)
{
    halt(END_ABORTED);
    if (request.has(TO_GIVEN))
        position = placeOf(request.as<MediaCount>().count);
    else
        position = request.has(SEEK_TO_END) ? length() : 0;
    position = std::min(position, length());
    return MEDIA_OK;
}

// By the smallest units of the time format.
uint32_t WaveAudio::step(const MediaRequest& request)
{
    halt(END_ABORTED);
    const SoundFormat& format = recording.format;
    const size_t distance = size_t{request.as<MediaCount>().count} * timeUnit(timeFormat) *
                            format.samplesPerSecond / MEDIA_SECOND * format.frameSize();
    position = request.has(STEP_BACKWARDS) ? position - std::min(position, distance)
                                           : std::min(position + distance, length());
    return MEDIA_OK;
}

// ---- On the thread of a run

static size_t chunkOf(const SoundFormat& format)
{
    constexpr unsigned chunksInSecond = 100;
    return format.samplesPerSecond / chunksInSecond * format.frameSize();
}

void WaveAudio::pass(SoundRun& run, size_t next) const
{
    if (next > run.position())
        watch.pass(timeAt(run.position()), timeAt(next));
    run.moveTo(std::max(next, run.position()));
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
        pass(run, written - std::min(written, output.waiting() * frameSize));
    }
    if (run.isCancelled())
        return;
    output.finish();
    pass(run, goal);
    watch.pass(timeAt(goal), timeAt(goal) + 1);
}

void WaveAudio::recordOn(SoundRun& run, const SoundFormat& format, std::vector<char>& taken) const
{
    const size_t frameSize = format.frameSize(), chunk = chunkOf(format);
    std::vector<int16_t> samples(chunk / frameSize * format.channels);
    auto source = openSource(format);
    while (run.position() < goal && !run.isCancelled()) {
        const size_t size = std::min(chunk, goal - run.position()), frames = size / frameSize;
        if (!source->read(samples.data(), frames))
            source = openSilentSource(format);
        taken.resize(taken.size() + size);
        fromShortSamples(format, samples.data(), taken.data() + taken.size() - size,
                         frames * format.channels);
        pass(run, run.position() + size);
    }
}
