// The host's sound devices. Its library is loaded when a program first plays or records, and a host
// without it is one without sound.
#include "platform/media/sound/sound.h"
#include "platform/media/sound/soundrun.h"
#include "platform/media/sound/soundsink.h"
#include <alsa/asoundlib.h>
#include <chrono>
#include <dlfcn.h>
#include <initializer_list>
#include <thread>
#include <utility>

namespace {

struct SoundLibrary
{
    void* const library = dlopen("libasound.so.2", RTLD_NOW | RTLD_LOCAL);

    template <class Call>
    Call find(const char* name) const
    {
        return library ? reinterpret_cast<Call>(dlsym(library, name)) : nullptr;
    }
#define CALL(name) decltype(&::name) const name = find<decltype(&::name)>(#name)
    CALL(snd_lib_error_set_local);
    CALL(snd_pcm_open);
    CALL(snd_pcm_close);
    CALL(snd_pcm_set_params);
    CALL(snd_pcm_nonblock);
    CALL(snd_pcm_start);
    CALL(snd_pcm_wait);
    CALL(snd_pcm_writei);
    CALL(snd_pcm_readi);
    CALL(snd_pcm_delay);
    CALL(snd_pcm_drain);
    CALL(snd_pcm_recover);
#undef CALL
    bool isWhole() const
    {
        return snd_lib_error_set_local && snd_pcm_open && snd_pcm_close && snd_pcm_set_params &&
               snd_pcm_nonblock && snd_pcm_start && snd_pcm_wait && snd_pcm_writei &&
               snd_pcm_readi && snd_pcm_delay && snd_pcm_drain && snd_pcm_recover;
    }
};

}

static const SoundLibrary& sounds()
{
    static const SoundLibrary& library = *new SoundLibrary;
    return library;
}

namespace {

// The library would write to the program's standard error that there is no device.
class Quiet
{
public:
    Quiet()
        : before(sounds().snd_lib_error_set_local(
              [](const char*, int, const char*, int, const char*, va_list) {}))
    {}
    ~Quiet() { sounds().snd_lib_error_set_local(before); }
    Quiet(const Quiet&) = delete;

private:
    const snd_local_error_handler_t before;
};

}

static snd_pcm_t* openDevice(const SoundFormat& format, snd_pcm_stream_t direction)
{
    constexpr unsigned ahead = 80000; // microseconds
    if (!sounds().isWhole())
        return nullptr;
    const Quiet quiet;
    snd_pcm_t* device = nullptr;
    if (sounds().snd_pcm_open(&device, "default", direction, 0) < 0)
        device = nullptr;
    if (device &&
        sounds().snd_pcm_set_params(device, SND_PCM_FORMAT_S16_LE, SND_PCM_ACCESS_RW_INTERLEAVED,
                                    format.channels, format.samplesPerSecond, true, ahead) < 0)
        sounds().snd_pcm_close(std::exchange(device, nullptr));
    if (device)
        sounds().snd_pcm_nonblock(device, true);
    return device;
}

// A device may stand still for long, as while its sound server has lent it to another program. Who
// stops the sound doesn't wait for that.
constexpr int patience = 50; // in milliseconds

// Moves all frames, also when the device had to be set going again in between. False when it is
// gone or stands still.
template <class Move, class Samples>
static bool moveFrames(snd_pcm_t* device, Move* move, Samples* samples, size_t frames,
                       size_t channels)
{
    while (frames > 0) {
        const snd_pcm_sframes_t moved = move(device, samples, frames);
        if (moved == -EAGAIN) {
            sounds().snd_pcm_start(device); // a microphone without a sound server waits for it
            if (sounds().snd_pcm_wait(device, patience) <= 0 && !SoundRun::isWanted())
                return false;
            continue;
        }
        if (moved < 0) {
            const Quiet quiet;
            if (sounds().snd_pcm_recover(device, static_cast<int>(moved), true) < 0)
                return false;
            continue;
        }
        samples += static_cast<size_t>(moved) * channels;
        frames -= static_cast<size_t>(moved);
    }
    return true;
}

namespace {

class HostSink : public SoundSink
{
public:
    HostSink(snd_pcm_t* device, const SoundFormat& format)
        : device(device), channels(format.channels), lastMoment(format.samplesPerSecond / 25)
    {}
    ~HostSink() override { sounds().snd_pcm_close(device); }
    HostSink(const HostSink&) = delete;

    bool write(const int16_t* samples, size_t frames) override
    {
        return moveFrames(device, sounds().snd_pcm_writei, samples, frames, channels) ||
               !SoundRun::isWanted();
    }
    size_t waiting() override
    {
        snd_pcm_sframes_t frames = 0;
        return sounds().snd_pcm_delay(device, &frames) == 0 && frames > 0 ? frames : 0;
    }
    // Only the last moment is left to the library, which would wait for a device that stands still.
    void finish() override
    {
        constexpr std::chrono::milliseconds look(5);
        sounds().snd_pcm_start(device); // where the sound is shorter than the device's memory
        while (waiting() > lastMoment && SoundRun::isWanted())
            std::this_thread::sleep_for(look);
        if (!SoundRun::isWanted())
            return;
        sounds().snd_pcm_nonblock(device, false);
        sounds().snd_pcm_drain(device);
    }

private:
    snd_pcm_t* const device;
    const size_t channels, lastMoment;
};

class HostSource : public SoundSource
{
public:
    HostSource(snd_pcm_t* device, size_t channels) : device(device), channels(channels) {}
    ~HostSource() override { sounds().snd_pcm_close(device); }
    HostSource(const HostSource&) = delete;

    bool read(int16_t* samples, size_t frames) override
    {
        return moveFrames(device, sounds().snd_pcm_readi, samples, frames, channels);
    }

private:
    snd_pcm_t* const device;
    const size_t channels;
};

}

std::unique_ptr<SoundSink> openHostSink(const SoundFormat& format)
{
    snd_pcm_t* const device = openDevice(format, SND_PCM_STREAM_PLAYBACK);
    return device ? std::make_unique<HostSink>(device, format) : nullptr;
}
std::unique_ptr<SoundSource> openHostSource(const SoundFormat& format)
{
    snd_pcm_t* const device = openDevice(format, SND_PCM_STREAM_CAPTURE);
    return device ? std::make_unique<HostSource>(device, format.channels) : nullptr;
}
