/*
 * Plays a song by adding up sine waves. load() reads the file into a Song, which preparePlaying()
 * shares with the run. On the run's thread playOn() gives playTimes() a function that makes one
 * chunk at a time: it gathers the notes that sound in it, adds what soundOf() answers for each
 * frame, and limits the sum to 16 bits.
 */
#include "platform/media/devices/sequencer.h"
#include "platform/kernel/files.h"
#include <algorithm>
#include <math.h>
#include <numbers>

uint32_t Sequencer::performOwn(MediaRequest& request)
{
    switch (request.command) {
    case MEDIA_PLAY:
        return play(request);
    case MEDIA_LOAD:
        return load(request);
    case MEDIA_INFORMATION:
        return answerText(request, request.has(INFORM_FILE) ? fileName : "Orvik sequencer");
    case MEDIA_CAPABILITY:
        return answerCapability(request);
    case MEDIA_STATUS:
        return answerStatus(request);
    case MEDIA_SET:
        return set(request);
    }
    return refuse(request);
}

uint32_t Sequencer::load(const MediaRequest& request)
{
    const char* const name = request.as<MediaFile>().name;
    char path[PATH_LIMIT];
    if (!name || hostPath(name, path, sizeof path) != NO_ERROR)
        return MEDIA_FILE_NOT_FOUND;
    // Read into a song of its own first, so that a file that can't be read leaves the present song
    // and its playing as they are.
    Song loaded;
    if (const uint32_t error = readMidiFile(path, loaded))
        return error;
    // The run has to be gone before song and position change, as both belong to what it plays.
    halt(END_ABORTED);
    song = std::make_shared<const Song>(std::move(loaded));
    position = 0;
    fileName = path;
    return MEDIA_OK;
}

uint32_t Sequencer::answerCapability(const MediaRequest& request) const
{
    static constexpr uint32_t commands[] = {
        MEDIA_OPEN,  MEDIA_CLOSE,   MEDIA_PLAY,        MEDIA_SEEK,       MEDIA_STOP,
        MEDIA_PAUSE, MEDIA_RESUME,  MEDIA_INFORMATION, MEDIA_CAPABILITY, MEDIA_STATUS,
        MEDIA_SET,   MEDIA_STEP,    MEDIA_CUE,         MEDIA_CUE_POINT,  MEDIA_POSITION_MESSAGES,
        MEDIA_LOAD,  MEDIA_ACQUIRE, MEDIA_RELEASE};
    static constexpr uint32_t abilities[] = {CAN_PLAY, CAN_SET_VOLUME, HAS_AUDIO, USES_FILES};
    return answerAbility(request, DEVICE_SEQUENCER, commands, abilities);
}

// ---- Playing

SoundRun::Work Sequencer::preparePlaying()
{
    // The work holds its own share of the song, so the notes stay alive even after load() has put
    // another in its place.
    return [this, what = song](SoundRun& run) { playOn(run, *what); };
}

static constexpr double release = 0.05; // seconds that a note takes to fade

namespace {

// A decay of 0 holds the note at full strength until it ends. The overtones are the strengths of
// 2, 3 and 4 times the base frequency.
struct Timbre
{
    double attack, decay; // how fast a note comes and goes, in 1/s
    double overtones[3];
};

}

// The order matters: soundOf() picks the row by instrument / 8, so 40 gives row 5, the strings,
// and 127 the last one, row 15.
static constexpr Timbre timbres[] = {
    {200, 2, {0.4}},           // pianos
    {400, 4, {0, 0.3, 0.2}},   // bells and bars
    {50, 0, {0.6, 0, 0.3}},    // organs
    {300, 3, {0.5, 0.3, 0.1}}, // guitars
    {200, 2, {0.3, 0.1}},      // basses
    {15, 0, {0.5, 0.4, 0.2}},  // strings
    {10, 0, {0.4, 0.2, 0.1}},  // ensembles
    {30, 0, {0.7, 0.6, 0.4}},  // brass
    {40, 0, {0.1, 0.6, 0.1}},  // reeds
    {25, 0, {0.1}},            // flutes
    {100, 0, {0, 0.33, 0}},    // leads
    {4, 0, {0.3, 0.1}},        // pads
    {6, 0.5, {0.2, 0.3, 0.3}}, // effects
    {300, 4, {0.6, 0.2, 0.3}}, // plucked ones from all over the world
    {400, 8, {0, 0.5, 0.2}},   // things that are struck
    {10, 1, {0.3, 0.3, 0.3}},  // noises
};

// The times are in seconds: since the note began, the same as its channel counts it, and until its
// end.
static double soundOf(const Song::Note& note, double time, double channelTime, double left)
{
    // left counts the release too, so this stays 1 until the note's end and then falls evenly to
    // 0: with 0.025 s left it is a half.
    const double fading = std::min(left / release, 1.0) * note.loudness;
    if (note.isDrum) {
        // For most keys this sine is far too fast for the sample rate, so its samples jump about
        // like noise. It dies away quickly, to about 5% after 0.1 s.
        const double noise = sin(time * 1e5 * (note.key + 1)) * exp(-30 * time);
        return noise * fading;
    }
    const Timbre& timbre = timbres[note.instrument / 8];
    // Twelve keys double the frequency: 69 gives 440 Hz and 81 gives 880. The phase follows the
    // channel's time, so a bend changes the pitch without a jump in the wave.
    const double phase = 2 * std::numbers::pi * 440 * exp2((note.key - 69) / 12.0) * channelTime;
    double sound = sin(phase);
    for (int i = 0; i < 3; ++i)
        if (timbre.overtones[i] > 0)
            sound += timbre.overtones[i] * sin((i + 2) * phase);
    // The attack rises evenly to 1 in 1 / attack seconds: 5 ms for pianos, a quarter of a second
    // for pads.
    return sound * exp(-timbre.decay * time) * std::min(time * timbre.attack, 1.0) * fading;
}

void Sequencer::playOn(SoundRun& run, const Song& what) const
{
    constexpr double loudest = 6000; // of one note, so that several fit
    const SoundFormat format{44100, 1, 16};
    SoundOutput output(format);
    std::vector<int16_t> samples;
    std::vector<const Song::Note*> sounding;
    // Begins at the first note wherever the run starts. The first chunk passes over all earlier
    // notes, and those that have already faded are dropped again at once.
    auto next = what.notes.begin();
    size_t written = run.position();
    playTimes(run, output, format, written, goal, [&](size_t first, size_t frames) {
        std::vector<double> sum(frames);
        const double rate = format.samplesPerSecond, from = double(first) / rate,
                     to = double(first + frames) / rate;
        // Notes are sorted by their start, so the first one that begins after this chunk ends the
        // search.
        while (next != what.notes.end() && next->start < to)
            sounding.push_back(&*next++);
        std::erase_if(sounding,
                      [=](const Song::Note* note) { return note->end + release <= from; });
        for (const Song::Note* note : sounding) {
            if (run.isCancelled()) // there may be a million of them
                break;
            // Taken off below, so that each note's wave starts at phase 0.
            const double start = what.channelTime(note->channel, note->start);
            for (size_t i = 0; i < frames; ++i) {
                const double now = from + double(i) / rate;
                if (now >= note->start && now < note->end + release)
                    sum[i] += soundOf(*note, now - note->start,
                                      what.channelTime(note->channel, now) - start,
                                      note->end + release - now);
            }
        }
        samples.resize(frames);
        std::ranges::transform(sum, samples.begin(), [](double value) {
            // Limited before the conversion, because a double outside the range of int16_t has no
            // defined result there. At 6000 a note, five plain sines fit and louder sums are cut
            // off.
            return static_cast<int16_t>(std::clamp<double>(value * loudest, INT16_MIN, INT16_MAX));
        });
        // samples lives outside this function, so the pointer stays good until the next chunk is
        // made.
        return samples.data();
    });
    passEnd(run, output);
}
