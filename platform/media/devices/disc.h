// An audio disc: a folder of wave files, each a track, in the order of their names; or a cue sheet
// with its image.
#pragma once
#include "platform/media/sound/sound.h"
#include <functional>
#include <string>

struct Disc
{
    // How it sounds.
    static constexpr SoundFormat format{};

    struct Track
    {
        // A part of it, in sectors. What is missing is silent.
        using Read = std::function<std::vector<int16_t>(uint64_t from, uint64_t count)>;
        Read read;
        uint32_t start, end; // from the start of the disc, in 1/3000 s
    };
    std::vector<Track> tracks; // none: there is no disc
    std::string productCode;
    std::string files; // their names, sizes and ages, which tell it from others

    uint32_t length() const { return tracks.empty() ? 0 : tracks.back().end; }
    // The number from 0 of the track that a time falls into.
    size_t trackAt(uint32_t time) const;
    std::string id() const; // 8 characters
};

// What the folder or sheet holds now. The disc that was there before is kept if it is the same.
std::shared_ptr<const Disc> discIn(const char* place, std::shared_ptr<const Disc> before);
