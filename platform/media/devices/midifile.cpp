/*
 * Reads a MIDI file into a Song: notes with start, end and volume, the pitch bends of the
 * channels, and the length. readMidiFile() splits the content into chunks, readTrack() appends the
 * events of a track to one common list with ticks counted from the track's start, and compose()
 * sorts that list and turns ticks into seconds. Composer receives the events in this order and
 * matches the beginnings of notes with their ends.
 */
#include "platform/media/devices/midifile.h"
#include "platform/media/mediaservices.h"
#include "platform/media/sound/mediafile.h"
#include "platform/media/sound/mediatime.h"
#include <algorithm>
#include <math.h>
#include <string>
#include <string_view>

namespace {

// After the end there are only zeros.
class Bytes
{
public:
    explicit Bytes(std::string_view bytes) : left(bytes) {}

    bool isAtEnd() const { return left.empty(); }
    uint8_t peek() const { return left.empty() ? 0 : static_cast<uint8_t>(left[0]); }
    // When fewer bytes are left than asked for, the answer is shorter, so a wrong length in the
    // file can't lead beyond the content.
    std::string_view take(size_t count)
    {
        const std::string_view taken = left.substr(0, count);
        left.remove_prefix(taken.size());
        return taken;
    }
    // The highest byte comes first: 01 E0 is 0x1E0, or 480.
    uint32_t number(unsigned size)
    {
        uint32_t value = 0;
        for (; size > 0; --size) {
            value = value << 8 | peek();
            take(1);
        }
        return value;
    }
    // Seven bits in each byte, and a mark that more follow.
    uint32_t variableNumber()
    {
        // The bytes 83 60 give 3, then 3 * 128 + 96 = 480. At most four bytes are read, however
        // many marks follow.
        uint32_t value = 0;
        for (int i = 0; i < 4; ++i) {
            const uint32_t byte = number(1);
            value = value << 7 | (byte & 0x7F);
            if (!(byte & 0x80))
                break;
        }
        return value;
    }

private:
    std::string_view left;
};

enum : uint8_t {
    NOTE_OFF = 0x80,
    NOTE_ON = 0x90,
    CONTROLLER = 0xB0,
    PROGRAM = 0xC0,
    PRESSURE = 0xD0,
    SYSTEM = 0xF0,
    SYSTEM_MORE = 0xF7,
    META = 0xFF,
    META_TEMPO = 0x51,
    PITCH_BEND = 0xE0,
    CONTROLLER_VOLUME = 7,
    CONTROLLER_PEDAL = 64,
    PEDAL_DOWN = 64,
    DRUM_CHANNEL = 9,
    CHANNELS = Song::channels,
    KEYS = 128,
};

struct Event
{
    uint64_t tick;
    uint8_t status, first, second;
    uint32_t tempo; // microseconds for a quarter, with META
};

// Puts the notes together from the events that begin and end them.
class Composer
{
public:
    explicit Composer(Song& song) : song(song) { std::ranges::fill(volumes, 1.0); }
    void play(const Event& event, double now)
    {
        const uint8_t channel = event.status % CHANNELS;
        switch (event.status - channel) {
        case NOTE_OFF:
            return release(channel, event.first, now);
        case NOTE_ON:
            // Striking a key with 0 means letting go of it.
            return event.second ? strike(event, now) : release(channel, event.first, now);
        case CONTROLLER:
            if (event.first == CONTROLLER_VOLUME)
                volumes[channel] = event.second / 127.0;
            else if (event.first == CONTROLLER_PEDAL)
                setPedal(channel, event.second >= PEDAL_DOWN, now);
            return;
        case PROGRAM:
            instruments[channel] = event.first;
            return;
        case PITCH_BEND:
            // Two halves of seven bits make 0 to 0x3FFF. 0x2000 is the middle, so the amount runs
            // from -8192 to 8191.
            return bend(channel, (event.second << 7 | event.first) - 0x2000, now);
        }
    }
    void end(double now)
    {
        for (Sounding& key : keys)
            end(key, now);
    }

private:
    static constexpr size_t none = SIZE_MAX;
    struct Sounding
    {
        // This is an index, not a pointer, because song.notes may move its elements as it grows.
        size_t note = none;
        bool isReleased = false; // only the pedal lets it sound
    };

    void end(Sounding& key, double now)
    {
        if (key.note != none)
            song.notes[key.note].end = now;
        key = {};
    }
    void strike(const Event& event, double now)
    {
        const uint8_t channel = event.status % CHANNELS;
        Sounding& key = keys[channel * KEYS + event.first];
        // A key holds one note at a time, so striking it again ends the note before.
        end(key, now);
        key.note = song.notes.size();
        // end() sets the real end later. The volume is fixed at the strike, so a later
        // CONTROLLER_VOLUME affects just the notes that follow.
        song.notes.push_back({now, now, event.first, channel, instruments[channel],
                              channel == DRUM_CHANNEL, volumes[channel] * event.second / 127.0});
    }
    void release(uint8_t channel, uint8_t number, double now)
    {
        Sounding& key = keys[channel * KEYS + number];
        if (pedals[channel])
            key.isReleased = true;
        else
            end(key, now);
    }
    void setPedal(uint8_t channel, bool isDown, double now)
    {
        pedals[channel] = isDown;
        // Lifting the pedal ends the keys already let go; those still held go on.
        for (size_t i = 0; i < KEYS && !isDown; ++i)
            if (Sounding& key = keys[channel * KEYS + i]; key.isReleased)
                end(key, now);
    }
    void bend(uint8_t channel, int amount, double now)
    {
        constexpr double most = 2.0 / 12; // octaves, for half the range of the amount
        // An amount of 4096 is one semitone up: 2 to the power of 1/12, a speed of about 1.059.
        // channelTime() is asked before this bend is added, so the channel's time runs on without
        // a jump.
        song.bends[channel].push_back(
            {now, exp2(most * amount / 0x2000), song.channelTime(channel, now)});
    }

    Song& song;
    double volumes[CHANNELS];
    uint8_t instruments[CHANNELS]{};
    bool pedals[CHANNELS]{};
    Sounding keys[CHANNELS * KEYS];
};

}

double Song::channelTime(uint8_t channel, double time) const
{
    const auto& changes = bends[channel];
    // The bends are in order of start, because compose() plays the events by time. If the first
    // bend comes at 2 seconds with a speed of 1.122, time 3 becomes 2 + 1 * 1.122 = 3.122.
    const auto next = std::ranges::upper_bound(changes, time, {}, &Bend::start);
    if (next == changes.begin())
        return time;
    const Bend& bend = *(next - 1);
    return bend.channelTime + (time - bend.start) * bend.speed;
}

static void readTrack(Bytes bytes, std::vector<Event>& events)
{
    uint64_t tick = 0;
    uint8_t status = 0;
    while (!bytes.isAtEnd()) {
        tick += bytes.variableNumber();
        if (bytes.peek() & 0x80)
            status = static_cast<uint8_t>(bytes.number(1)); // else it is that of the event before
        Event event{tick, status, 0, 0, 0};
        if (status == META) {
            const uint32_t kind = bytes.number(1);
            Bytes data(bytes.take(bytes.variableNumber()));
            event.tempo = kind == META_TEMPO ? data.number(3) : 0;
        } else if (status >= SYSTEM || status < NOTE_OFF) {
            bytes.take(bytes.variableNumber());
        } else {
            event.first = bytes.number(1) & 0x7F;
            // Events from 0xC0 to 0xDF have one data byte; reading a second would put all that
            // follows out of step.
            const bool isShort = status >= PROGRAM && status < PRESSURE + CHANNELS;
            event.second = isShort ? 0 : bytes.number(1) & 0x7F;
        }
        // Events without effect are kept too, since their ticks count for the length of the song.
        events.push_back(event);
    }
}

static uint32_t compose(std::vector<Event>& events, uint32_t division, Song& song)
{
    constexpr double longest = UINT32_MAX / 2 / MEDIA_SECOND;
    // The sort is stable, so events of one tick stay in the order of the file: a tempo in the
    // first track comes before the notes of later ones.
    std::ranges::stable_sort(events, {}, &Event::tick);
    // Either ticks of a quarter, whose time may change, or of a frame.
    const bool isByFrames = division & 0x8000;
    // With 0xE728, 0x100 - 0xE7 = 25 frames of 0x28 = 40 ticks make 1000 ticks a second.
    const uint32_t ticks = isByFrames ? (0x100 - (division >> 8)) * (division & 0xFF) : division;
    if (ticks == 0)
        return MEDIA_FILE_DAMAGED;
    // A quarter lasts half a second until a tempo says otherwise; with a division of 480 a tick is
    // about 1.04 ms.
    double tickTime = (isByFrames ? 1.0 : 0.5) / ticks, now = 0;
    uint64_t tick = 0;
    Composer composer(song);
    for (const Event& event : events) {
        // The time since the last event passes at the old tempo, so it is added before this event
        // can change tickTime.
        now += static_cast<double>(event.tick - tick) * tickTime;
        tick = event.tick;
        if (now > longest)
            return MEDIA_FILE_DAMAGED;
        if (event.status < SYSTEM)
            composer.play(event, now);
        else if (event.tempo && !isByFrames)
            tickTime = event.tempo / 1e6 / ticks;
    }
    // Notes that were never released end with the last event.
    composer.end(now);
    song.length = static_cast<uint32_t>(now * MEDIA_SECOND + 0.5);
    return MEDIA_OK;
}

uint32_t readMidiFile(const char* path, Song& song)
{
    File file;
    uint64_t size = 0;
    if (const uint32_t error = openMediaFile(path, file, size))
        return error;
    std::string content(size, '\0');
    content.resize(fread(content.data(), 1, size, file.get()));
    Bytes bytes(content);
    if (bytes.take(4) != "MThd")
        return MEDIA_FILE_DAMAGED;
    Bytes header(bytes.take(bytes.number(4)));
    header.take(4); // how the tracks belong together, and their number
    const uint32_t division = header.number(2);

    std::vector<Event> events;
    // Chunks of other kinds are passed over by their length.
    while (!bytes.isAtEnd()) {
        const bool isTrack = bytes.take(4) == "MTrk";
        const std::string_view chunk = bytes.take(bytes.number(4));
        if (isTrack)
            readTrack(Bytes(chunk), events);
    }
    if (events.empty()) // a whole track has at least its end
        return MEDIA_FILE_DAMAGED;
    // Up to here an error leaves the caller's song as it was; an error from compose() doesn't.
    song = {};
    return compose(events, division, song);
}
