/*
 * Builds a disc from a folder of wave files or from a cue sheet, and reads its sound. discIn first
 * gathers the names, sizes and ages of the files and returns the former disc if they are
 * unchanged; only otherwise are the tracks laid out anew. addTrack puts them end to end and gives
 * each a function that reads a part of it later, so no sound is kept in memory. Lengths are
 * counted in sectors on the way in and in parts of a second on the disc.
 */
#include "platform/media/devices/disc.h"
#include "platform/media/devices/cuesheet.h"
#include "platform/media/sound/mediatime.h"
#include "platform/media/sound/wavefile.h"
#include <algorithm>
#include <fstream>
#include <stdio.h>

namespace fs = std::filesystem;

static constexpr size_t mostTracks = 99;

size_t Disc::trackAt(uint32_t time) const
{
    // Finds the first track that ends after the time, so an end belongs to the next track. With
    // ends at 3000 and 6000, 2999 falls into track 0 and 3000 into track 1. A time at or after the
    // end of the disc gives the last track.
    const auto found = std::ranges::upper_bound(tracks, time, {}, &Track::end);
    return std::min<size_t>(found - tracks.begin(), tracks.size() - 1);
}

std::string Disc::id() const
{
    // Only the ends go in, one after the other, so the id depends on the lengths and order of the
    // tracks and not on their names or sound.
    uint32_t hash = 2166136261;
    for (const Track& track : tracks)
        hash = (hash ^ track.end) * 16777619;
    // 8 digits and the closing zero.
    char text[9];
    snprintf(text, sizeof text, "%08X", hash);
    return text;
}

// Tracks start with a sector of the disc.
static void addTrack(Disc& disc, uint64_t sectors, Disc::Track::Read read)
{
    // With 3000 units and 75 sectors a second, a sector is 40 units long and a track of 750
    // sectors takes 30000.
    constexpr uint64_t sector = MEDIA_SECOND / DISC_FRAMES, longest = UINT32_MAX / 2;
    const uint64_t end = disc.length() + sectors * sector;
    // A track without sectors, or one that would make the disc too long, is left out, and those
    // after it move up by one number.
    if (sectors > 0 && end < longest)
        disc.tracks.push_back({std::move(read), disc.length(), static_cast<uint32_t>(end)});
}

// 0 when the file can't be played.
static uint64_t sectorsInWave(const fs::path& file)
{
    SoundFormat format;
    size_t size = 0;
    if (measureWaveFile(file.c_str(), format, size) != 0)
        return 0;
    // Rounded up, so that a last sector that is only partly filled still counts. At 176400 bytes a
    // second a sector has 2352 bytes, and 2353 bytes make 2 sectors.
    return (uint64_t{size} * DISC_FRAMES + format.bytesPerSecond() - 1) / format.bytesPerSecond();
}

static std::vector<int16_t> readWave(const fs::path& file, uint64_t from, uint64_t count)
{
    SoundFormat format;
    size_t size = 0;
    measureWaveFile(file.c_str(), format, size);
    const auto bytesIn = [&](uint64_t sectors) {
        // Divided before the frame size comes in, so the result is a whole number of frames. At
        // 8000 samples a second one sector is 106 frames, and reading never starts in the middle
        // of one.
        return sectors * format.samplesPerSecond / DISC_FRAMES * format.frameSize();
    };
    Recording recording;
    readWaveFile(file.c_str(), recording, bytesIn(from), bytesIn(count));
    return shortSamplesOf(converted(recording, Disc::format));
}

// ---- Folders

static std::vector<fs::path> waveFilesIn(const fs::path& folder)
{
    std::vector<fs::path> files;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        std::string extension = entry->path().extension();
        // This bit makes small letters of ASCII capitals and is already set in the dot, so ".WAV"
        // is found too.
        std::ranges::transform(extension, extension.begin(), [](char c) { return c | 0x20; });
        if (extension == ".wav" && entry->is_regular_file(error))
            files.push_back(entry->path());
    }
    // The folder lists its files in no particular order. Sorting comes before cutting, so that the
    // first by name are the ones that stay.
    std::ranges::sort(files);
    files.resize(std::min(files.size(), mostTracks));
    return files;
}

// ---- Cue sheets

static std::vector<int16_t> readImage(const fs::path& file, uint64_t from, uint64_t count)
{
    // Starts out as zeros, so whatever the image is too short for remains silent.
    std::vector<int16_t> samples(count * CueSheet::wholeSector / sizeof(int16_t));
    std::ifstream image(file, std::ios::binary);
    image.seekg(static_cast<std::streamoff>(from));
    image.read(reinterpret_cast<char*>(samples.data()),
               static_cast<std::streamsize>(samples.size() * sizeof samples[0]));
    return samples;
}

// In sectors. The offset is that of the track, in bytes.
static uint64_t endOfFile(const CueSheet::Track& track, uint64_t offset)
{
    std::error_code error;
    if (!fs::is_regular_file(track.file, error))
        return 0;
    if (track.isWave)
        return sectorsInWave(track.file);
    const uint64_t size = fs::file_size(track.file, error);
    // Counted from the start of the file, as track.start is. The bytes from the track's offset on
    // are divided by its own sector size, since tracks before it may have had another.
    return error || size < offset ? 0 : track.start + (size - offset) / track.sectorSize;
}

// A track ends where the next one in its file starts, or with the file. Data is silent.
static void addTracks(Disc& disc, const CueSheet& sheet)
{
    uint64_t offset = 0;
    const CueSheet::Track* before = nullptr;
    for (const CueSheet::Track& track : sheet.tracks) {
        // The sheet gives places in sectors, but sectors of one file can differ in size, so the
        // place in bytes is carried along from track to track. After 1000 data sectors of 2048
        // bytes, sound at sector 1000 begins at byte 2048000 and not at 2352000. A new file starts
        // the count afresh.
        if (!before || before->file != track.file)
            offset = uint64_t{track.start} * track.sectorSize;
        before = &track;
        const CueSheet::Track* const next = &track + 1;
        uint64_t end = endOfFile(track, offset);
        if (next != sheet.tracks.data() + sheet.tracks.size() && next->file == track.file)
            end = std::min<uint64_t>(end, next->start);
        // A track that starts after its end gets 0 sectors instead of wrapping round, and addTrack
        // leaves it out.
        const uint64_t sectors = end - std::min<uint64_t>(end, track.start);
        // The track and its offset are copied into the function, because the sheet is gone by the
        // time the sound is read.
        addTrack(disc, sectors, [track, offset](uint64_t from, uint64_t count) {
            if (!track.isSound)
                return std::vector<int16_t>();
            return track.isWave
                       ? readWave(track.file, track.start + from, count)
                       : readImage(track.file, offset + from * CueSheet::wholeSector, count);
        });
        offset += sectors * track.sectorSize;
    }
}

std::shared_ptr<const Disc> discIn(const char* place, std::shared_ptr<const Disc> before)
{
    std::error_code error;
    const bool isSheet = fs::is_regular_file(place, error);
    const CueSheet sheet = isSheet ? readCueSheet(place) : CueSheet();
    std::vector<fs::path> files = isSheet ? std::vector<fs::path>{place} : waveFilesIn(place);
    for (const CueSheet::Track& track : sheet.tracks)
        files.push_back(track.file);
    // A file that appears, goes, grows or is written anew changes this text. The files that a
    // sheet names count as well as the sheet itself.
    std::string names;
    for (const auto& file : files)
        names += file.string() + '/' + std::to_string(fs::file_size(file, error)) + '/' +
                 std::to_string(fs::last_write_time(file, error).time_since_epoch().count()) + '\n';
    // Returning the very same object lets the caller see by the pointer alone that nothing has
    // changed, and spares measuring the wave files again.
    if (before && before->files == names)
        return before;

    Disc disc{.productCode = sheet.productCode, .files = names};
    if (isSheet)
        addTracks(disc, sheet);
    else
        for (const auto& file : files)
            addTrack(disc, sectorsInWave(file),
                     [file](uint64_t from, uint64_t count) { return readWave(file, from, count); });
    return std::make_shared<const Disc>(std::move(disc));
}
