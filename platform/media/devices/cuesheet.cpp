/*
 * Turns the text of a cue sheet into a list of tracks, one line at a time. FILE and TRACK lines
 * only fill in a pending track; INDEX 01 gives its start and appends a copy of it. The order of
 * the lines therefore matters, and what a line has set holds for later tracks too until another
 * line replaces it.
 */
#include "platform/media/devices/cuesheet.h"
#include "platform/media/sound/mediatime.h"
#include <fstream>
#include <sstream>
#include <stdio.h>

// In quotes, or a single word.
static std::string nameIn(const std::string& line)
{
    const size_t first = line.find('"'), last = line.rfind('"');
    // Without quotes both are npos, and with a single one both are the same place; either way the
    // second word is taken.
    if (first < last)
        return line.substr(first + 1, last - first - 1);
    std::istringstream words(line);
    std::string name;
    words >> name >> name;
    return name;
}

// As in "MODE1/2048".
static uint32_t sectorSizeOf(const std::string& mode)
{
    uint32_t size = 0;
    // "MODE1/2048" gives 2048, while "AUDIO" has no slash and counts as whole sectors.
    return sscanf(mode.c_str(), "%*[^/]/%u", &size) == 1 && size > 0 && size <= 4096 ? size
                                                                                   : CueSheet::wholeSector;
}

CueSheet readCueSheet(const std::filesystem::path& path)
{
    constexpr size_t mostTracks = 99;
    CueSheet sheet;
    CueSheet::Track next{};
    std::ifstream file(path);
    for (std::string line; sheet.tracks.size() < mostTracks && std::getline(file, line);) {
        std::istringstream words(line);
        std::string word, number, kind;
        words >> word >> number >> kind;
        unsigned minutes = 0, seconds = 0, sectors = 0;
        if (word == "CATALOG") {
            sheet.productCode = number.substr(0, 13);
        } else if (word == "FILE") {
            const std::string format = line.substr(line.rfind('"') + 1);
            next.isWave = format.find("WAVE") != format.npos;
            const bool isKnown = next.isWave || format.find("BINARY") != format.npos;
            next.file = isKnown ? path.parent_path() / nameIn(line) : "";
        } else if (word == "TRACK") {
            next.isSound = kind == "AUDIO";
            next.sectorSize = sectorSizeOf(kind);
        } else if (word == "INDEX" && number == "01" &&
                   sscanf(kind.c_str(), "%3u:%2u:%2u", &minutes, &seconds, &sectors) == 3) {
            // At 75 sectors a second, 00:02:10 is 2 * 75 + 10 = 160.
            next.start = (minutes * 60 + seconds) * DISC_FRAMES + sectors;
            sheet.tracks.push_back(next);
        }
    }
    return sheet;
}
