// Reads music that is written down as notes, from the usual files for it, whose first letters are
// "MThd".
#pragma once
#include <stddef.h>
#include <stdint.h>
#include <vector>

struct Song
{
    struct Note
    {
        double start, end; // in seconds
        uint8_t key;       // 69 is 440 Hz
        uint8_t channel;
        uint8_t instrument; // to 127, eight of a family
        bool isDrum;
        double loudness; // to 1
    };
    std::vector<Note> notes; // by their start

    // From a time on a channel's notes are higher or lower, as if its time went faster or slower.
    struct Bend
    {
        double start, speed;
        double channelTime; // at the start
    };
    static constexpr size_t channels = 16;
    std::vector<Bend> bends[channels];
    double channelTime(uint8_t channel, double time) const;

    uint32_t length = 0;     // in 1/3000 s
};

// Answers a MediaError.
uint32_t readMidiFile(const char* path, Song& song);
