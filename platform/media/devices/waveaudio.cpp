/*
 * Plays and records sampled sound, with places counted in bytes of the content. Both kinds of run
 * work in chunks of about a hundredth of a second and look for a cancel between them. playOn()
 * turns stored bytes into 16-bit samples for the output, and recordOn() does the reverse with what
 * the microphone gives.
 */
#include "platform/media/devices/waveaudio.h"
#include <algorithm>

uint32_t WaveAudio::performOwn(MediaRequest& request)
{
    switch (request.command) {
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
    return Editor::performOwn(request);
}

// ---- Places and times

uint32_t WaveAudio::timeAt(size_t place) const
{
    // A place inside a frame counts as that frame's start.
    const size_t frames = place / content.format.frameSize();
    return static_cast<uint32_t>(frames * MEDIA_SECOND / content.format.samplesPerSecond);
}

// The first frame that isn't before the time.
size_t WaveAudio::placeAt(uint32_t time) const
{
    // Rounded up so that timeAt() gives the same time back. At 44100 frames a second time 1
    // becomes frame 15, which is time 1 again; frame 14 would give 0.
    const size_t frames =
        (size_t{time} * content.format.samplesPerSecond + MEDIA_SECOND - 1) / MEDIA_SECOND;
    return frames * content.format.frameSize();
}

// ---- On the thread of a run

static size_t chunkOf(const SoundFormat& format)
{
    constexpr unsigned chunksInSecond = 100;
    // Divided before multiplying, so that a chunk is whole frames: at 11025 a second, 110 of them.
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
        copySound(sound, bytes.data(), written, size);
        toShortSamples(format, bytes.data(), samples.data(), frames * format.channels);
        // Looked at for every chunk. Without a connection silence is written, so the position and
        // its messages go on as usual.
        if (isConnected)
            volume.apply(samples.data(), frames, format.channels);
        else
            std::ranges::fill(samples, int16_t{0});
        output.write(samples.data(), frames);
        written += size;
        // waiting() counts frames and places are bytes, hence the frame size.
        pass(run, written - std::min(written, output.waiting() * frameSize));
    }
    passEnd(run, output);
}

void WaveAudio::recordOn(SoundRun& run)
{
    const SoundFormat format = content.format;
    const size_t frameSize = format.frameSize(), chunk = chunkOf(format);
    std::vector<int16_t> samples(chunk / frameSize * format.channels);
    std::vector<char> bytes;
    const auto source = takeMicrophone();
    while (run.position() < goal && !run.isCancelled()) {
        const size_t size = std::min(chunk, goal - run.position()), frames = size / frameSize;
        // Ends the run early; the error given to fail() is what the command's end tells.
        if (!source || !source->read(samples.data(), frames))
            return fail(MEDIA_NO_MICROPHONE);
        bytes.resize(size);
        fromShortSamples(format, samples.data(), bytes.data(), frames * format.channels);
        // Stored before the position moves on, so the position never covers sound that hasn't been
        // taken yet.
        taken->add(bytes);
        pass(run, run.position() + size);
    }
}
