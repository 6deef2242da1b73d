// The text that tells where the tracks of a disc lie in its image, which is one file or several.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

struct CueSheet
{
    static constexpr uint32_t wholeSector = 2352; // in bytes, 1/75 s of sound
    struct Track
    {
        std::filesystem::path file;        // nothing for one that can't be played
        bool isWave;                       // else the file holds the disc's sectors as they are
        bool isSound;                      // else the track holds data
        uint32_t sectorSize = wholeSector; // in bytes
        uint32_t start;                    // in the file, in sectors
    };
    std::vector<Track> tracks;
    std::string productCode; // 13 digits, or nothing
};

// What isn't understood is passed over.
CueSheet readCueSheet(const std::filesystem::path& path);
