/*
 * Chooses where sound goes and comes from, and keeps the pace where no device does. SilentSink
 * counts frames against mediaSeconds and sleeps when it is too far ahead; FileSink borrows that
 * pace, and LastingSink falls back on it. SilentSource waits until the frames asked for would have
 * been heard, and FileSource lays a recording over its silence.
 */
#include "platform/media/sound/soundsink.h"
#include "platform/media/sound/mediaclock.h"
#include "platform/media/sound/wavefile.h"
#include <algorithm>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

namespace {

class SilentSink : public SoundSink
{
public:
    explicit SilentSink(const SoundFormat& format) : rate(format.samplesPerSecond) {}

    bool write(const int16_t*, size_t frames) override
    {
        // What came before has been heard, so the clock starts anew. Otherwise a pause between two
        // sounds would count as frames heard, and the next ones would seem to be over at once.
        if (waiting() == 0) {
            start = mediaSeconds();
            taken = 0;
        }
        taken += frames;
        const size_t ahead = rate / 20;
        // A twentieth of a second may wait. At 44100 samples a second, 4410 frames written when
        // nothing waits are 2205 too many, so the call sleeps for about 0.05 seconds.
        if (const size_t left = waiting(); left > ahead)
            mediaSleep(double(left - ahead) / rate);
        return true;
    }
    size_t waiting() override
    {
        const auto heard = static_cast<size_t>((mediaSeconds() - start) * rate);
        // The clock runs on when nothing more comes, and without the minimum the difference would
        // wrap around.
        return taken - std::min(taken, heard);
    }
    void finish() override { mediaSleep(double(waiting()) / rate); }

private:
    const uint32_t rate;
    double start = 0;
    size_t taken = 0; // since the start
};

// The host's device. While there is none there is silence, until it comes or is back: a sound
// server is started, or another program gives the device away.
class LastingSink : public SoundSink
{
public:
    explicit LastingSink(const SoundFormat& format)
        : format(format), host(openHostSink(format)), silence(format)
    {}

    bool write(const int16_t* samples, size_t frames) override
    {
        constexpr double pause = 1; // in seconds, between two looks for the device
        if (!host && mediaSeconds() - lastLook >= pause) {
            host = openHostSink(format);
            lastLook = mediaSeconds();
        }
        if (host && host->write(samples, frames))
            return true;
        // A device that has just failed gets the full pause before the next look. The samples it
        // refused go to silence.
        if (host)
            lastLook = mediaSeconds();
        host.reset();
        return silence.write(samples, frames);
    }
    size_t waiting() override { return host ? host->waiting() : silence.waiting(); }
    void finish() override { host ? host->finish() : silence.finish(); }

private:
    const SoundFormat format;
    std::unique_ptr<SoundSink> host;
    SilentSink silence;
    double lastLook = mediaSeconds();
};

class FileSink : public SilentSink
{
public:
    // Samples are added at the end, without a header. When the file can't be opened, write answers
    // false.
    FileSink(const SoundFormat& format, const char* path)
        : SilentSink(format), channels(format.channels), file(fopen(path, "abe"))
    {}
    ~FileSink() override
    {
        if (file)
            fclose(file);
    }
    FileSink(const FileSink&) = delete;

    bool write(const int16_t* samples, size_t frames) override
    {
        return file && fwrite(samples, channels * sizeof *samples, frames, file) == frames &&
               SilentSink::write(samples, frames);
    }

private:
    const size_t channels;
    FILE* const file;
};

class SilentSource : public SoundSource
{
public:
    explicit SilentSource(const SoundFormat& format) : format(format) {}

    bool read(int16_t* samples, size_t frames) override
    {
        std::fill_n(samples, frames * format.channels, int16_t{0});
        heard += frames;
        // Counted from the start, so delays don't add up: a call that comes late sleeps less, or
        // not at all.
        mediaSleep(std::max(start + double(heard) / format.samplesPerSecond - mediaSeconds(), 0.0));
        return true;
    }

protected:
    const SoundFormat format;
    size_t heard = 0;

private:
    const double start = mediaSeconds();
};

// Silence follows the end of the file.
class FileSource : public SilentSource
{
public:
    FileSource(const SoundFormat& format, const Recording& recording)
        : SilentSource(format), samples(shortSamplesOf(converted(recording, format)))
    {}

    bool read(int16_t* target, size_t frames) override
    {
        // Taken before the call below moves heard on. Past the end it is samples.size(), so
        // nothing is copied and the zeros stay.
        const size_t first = std::min(heard * format.channels, samples.size());
        SilentSource::read(target, frames);
        std::copy_n(samples.data() + first,
                    std::min(frames * format.channels, samples.size() - first), target);
        return true;
    }

private:
    const std::vector<int16_t> samples;
};

}

std::unique_ptr<SoundSink> openSilentSink(const SoundFormat& format)
{
    return std::make_unique<SilentSink>(format);
}

std::unique_ptr<SoundSink> openSink(const SoundFormat& format)
{
    const char* const wanted = secure_getenv("ORVIK_SOUND");
    // A file is written at whatever speed media have. The host's device is for a variable that
    // isn't set at all, and for speed 1.
    if (wanted && *wanted && strcmp(wanted, "none") != 0)
        return std::make_unique<FileSink>(format, wanted);
    if (!wanted && mediaSpeed() == 1)
        return std::make_unique<LastingSink>(format);
    return openSilentSink(format);
}

std::unique_ptr<SoundSource> openSource(const SoundFormat& format)
{
    if (const char* const file = secure_getenv("ORVIK_MICROPHONE"); file && *file) {
        Recording recording;
        // A named file that can't be read gives no source, rather than the host's microphone.
        if (readWaveFile(file, recording) != 0)
            return nullptr;
        return std::make_unique<FileSource>(format, recording);
    }
    if (mediaSpeed() != 1)
        return std::make_unique<SilentSource>(format);
    return openHostSource(format);
}
