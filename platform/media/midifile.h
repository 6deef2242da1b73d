// Reads music that is written down as notes, from the usual files for it, whose first letters are
// "MThd".
#pragma once
#include <stdint.h>
#include <vector>

struct Song
{
    struct Note
    {
        double start, end; // in seconds
        uint8_t key;       // 69 is 440 Hz
        bool isDrum;
        double loudness; // to 1
    };
    std::vector<Note> notes; // by their start
    uint32_t length = 0;     // in 1/3000 s
};

// Answers a MediaError.
uint32_t readMidiFile(const char* path, Song& song);
