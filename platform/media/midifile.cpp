/*
 * Turns the chunks of a file into notes with times in seconds. Each track becomes events at ticks
 * counted from its start, all in one list; that list is then sorted and walked once, which turns
 * ticks into seconds and hands the channel events to the composer, who fills the song. Reading
 * past the end of the bytes never fails, so a track that is cut short still gives the notes it
 * holds.
 */
#include "platform/media/midifile.h"
#include "platform/media/mediaservices.h"
#include "platform/media/mediatime.h"
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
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
    std::string_view take(size_t count)
    {
        // substr cuts the count down to what is left, and only the size really taken may be
        // removed: remove_prefix with more than that is undefined.
        const std::string_view taken = left.substr(0, count);
        left.remove_prefix(taken.size());
        return taken;
    }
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
        uint32_t value = 0;
        // Four bytes at most, thus 28 bits. 0x81 0x48 gives 1 << 7 | 0x48 = 200.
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
    CONTROLLER_VOLUME = 7,
    DRUM_CHANNEL = 9,
    CHANNELS = 16,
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
    explicit Composer(Song& song) : song(song)
    {
        std::ranges::fill(volumes, 1.0);
        std::ranges::fill(sounding, none);
    }
    void play(const Event& event, double now)
    {
        // 0x93 is channel 3 and kind 0x90.
        const uint8_t channel = event.status % CHANNELS, kind = event.status - channel;
        if (kind == CONTROLLER && event.first == CONTROLLER_VOLUME)
            volumes[channel] = event.second / 127.0;
        if (kind != NOTE_ON && kind != NOTE_OFF)
            return;
        // A key struck again while it sounds ends its earlier note first.
        size_t& note = sounding[channel * KEYS + event.first];
        if (note != none)
            song.notes[note].end = now;
        note = none;
        // A note struck with no force is the other usual way to end one.
        if (kind == NOTE_OFF || event.second == 0)
            return;
        note = song.notes.size();
        song.notes.push_back({now, now, event.first, channel == DRUM_CHANNEL,
                              volumes[channel] * event.second / 127.0});
    }
    void end(double now)
    {
        for (const size_t note : sounding)
            if (note != none)
                song.notes[note].end = now;
    }

private:
    static constexpr size_t none = SIZE_MAX;
    Song& song;
    double volumes[CHANNELS];
    // Places in song.notes, which stay right when the vector grows, as pointers wouldn't.
    size_t sounding[CHANNELS * KEYS];
};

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
            // The data are read apart, so that the track goes on after their stated length,
            // however much of them is used.
            Bytes data(bytes.take(bytes.variableNumber()));
            event.tempo = kind == META_TEMPO ? data.number(3) : 0;
        } else if (status >= SYSTEM || status < NOTE_OFF) {
            bytes.take(bytes.variableNumber());
        } else {
            event.first = bytes.number(1) & 0x7F;
            // 0xC0 to 0xDF carry one data byte; taking a second would eat into the next event.
            const bool isShort = status >= PROGRAM && status < PRESSURE + CHANNELS;
            event.second = isShort ? 0 : bytes.number(1) & 0x7F;
        }
        events.push_back(event);
    }
}

static uint32_t compose(std::vector<Event>& events, uint32_t division, Song& song)
{
    // 715827 seconds, so that the length in 1/3000 s fits into 32 bits.
    constexpr double longest = UINT32_MAX / 2 / MEDIA_SECOND;
    // Stable, so that events at one tick keep their order, as where a note ends and the same key
    // begins anew.
    std::ranges::stable_sort(events, {}, &Event::tick);
    // Either ticks of a quarter, whose time may change, or of a frame.
    const bool isByFrames = division & 0x8000;
    // The high byte is a negative count of frames a second: 0xE728 gives (0x100 - 0xE7) * 0x28 =
    // 25 * 40 = 1000 ticks a second.
    const uint32_t ticks = isByFrames ? (0x100 - (division >> 8)) * (division & 0xFF) : division;
    if (ticks == 0)
        return MEDIA_FILE_DAMAGED;
    // Until a tempo is given, a quarter takes half a second.
    double tickTime = (isByFrames ? 1.0 : 0.5) / ticks, now = 0;
    uint64_t tick = 0;
    Composer composer(song);
    for (const Event& event : events) {
        // The ticks gone by count at the old tempo; a change below holds only after its own event.
        now += static_cast<double>(event.tick - tick) * tickTime;
        tick = event.tick;
        if (now > longest)
            return MEDIA_FILE_DAMAGED;
        if (event.status < SYSTEM)
            composer.play(event, now);
        else if (event.tempo && !isByFrames)
            tickTime = event.tempo / 1e6 / ticks;
    }
    composer.end(now);
    song.length = static_cast<uint32_t>(now * MEDIA_SECOND + 0.5);
    return MEDIA_OK;
}

uint32_t readMidiFile(const char* path, Song& song)
{
    std::error_code error;
    if (!std::filesystem::exists(path, error))
        return MEDIA_FILE_NOT_FOUND;
    if (!std::filesystem::is_regular_file(path, error))
        return MEDIA_FILE_DAMAGED;
    std::ifstream file(path, std::ios::binary);
    const std::string content{std::istreambuf_iterator<char>(file), {}};
    Bytes bytes(content);
    if (bytes.take(4) != "MThd")
        return MEDIA_FILE_DAMAGED;
    Bytes header(bytes.take(bytes.number(4)));
    header.take(4); // how the tracks belong together, and their number
    const uint32_t division = header.number(2);

    std::vector<Event> events;
    while (!bytes.isAtEnd()) {
        // Chunks of other kinds are skipped by their length.
        const bool isTrack = bytes.take(4) == "MTrk";
        const std::string_view chunk = bytes.take(bytes.number(4));
        if (isTrack)
            readTrack(Bytes(chunk), events);
    }
    // Earlier returns leave the caller's song alone; from here on it is complete only with
    // MEDIA_OK.
    song = {};
    return compose(events, division, song);
}
