/*
 * Makes an audio disc out of a folder of wave files. discIn lists the files in order and compares
 * them with those of the disc it had before; when they differ, or there was none, it measures them
 * and lines up the tracks end to end. The finished disc can find the track at a time and derive an
 * id from its tracks.
 */
#include "platform/media/disc.h"
#include "platform/media/mediatime.h"
#include "platform/media/wavefile.h"
#include <algorithm>
#include <filesystem>
#include <stdio.h>

static constexpr size_t mostTracks = 99;

size_t Disc::trackAt(uint32_t time) const
{
    // The first track that ends after the time: with ends 3000 and 9000, time 3000 is already in
    // the second. From 9000 on, the last track is the answer.
    const auto found = std::ranges::upper_bound(tracks, time, {}, &Track::end);
    return std::min<size_t>(found - tracks.begin(), tracks.size() - 1);
}

std::string Disc::id() const
{
    uint32_t hash = 2166136261;
    // Only the ends and their order count, so discs with equal ends share an id whatever their
    // files are called.
    for (const Track& track : tracks)
        hash = (hash ^ track.end) * 16777619;
    char text[9];
    snprintf(text, sizeof text, "%08X", hash);
    return text;
}

static std::vector<std::filesystem::directory_entry> waveFilesIn(const char* folder)
{
    std::vector<std::filesystem::directory_entry> files;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        std::string extension = entry->path().extension();
        // Turns ASCII capitals into small letters; the dot already has this bit.
        std::ranges::transform(extension, extension.begin(), [](char c) { return c | 0x20; });
        if (extension == ".wav" && entry->is_regular_file(error))
            files.push_back(*entry);
    }
    // A folder is listed in no set order, so sorting comes before the cut, which then keeps the
    // first names.
    std::ranges::sort(files);
    files.resize(std::min(files.size(), mostTracks));
    return files;
}

// Tracks start with a frame of the disc. A file that can't be played is no track.
static void addTrack(Disc& disc, const std::string& file)
{
    constexpr uint64_t frame = MEDIA_SECOND / DISC_FRAMES, longest = UINT32_MAX / 2;
    SoundFormat format;
    size_t size = 0;
    if (measureWaveFile(file.c_str(), format, size) != 0 || size == 0)
        return;
    // Rounded up, so a last frame that is only partly filled counts as a whole one and the next
    // track starts on a frame.
    const uint64_t frames =
        (uint64_t{size} * DISC_FRAMES + format.bytesPerSecond() - 1) / format.bytesPerSecond();
    const uint64_t end = disc.length() + frames * frame;
    if (end < longest)
        disc.tracks.push_back({file, disc.length(), static_cast<uint32_t>(end)});
}

std::shared_ptr<const Disc> discIn(const char* folder, std::shared_ptr<const Disc> before)
{
    const auto files = waveFilesIn(folder);
    std::string names;
    std::error_code error;
    for (const auto& file : files)
        names += file.path().string() + '/' + std::to_string(file.file_size(error)) + '/' +
                 std::to_string(file.last_write_time(error).time_since_epoch().count()) + '\n';
    if (before && before->files == names)
        return before;

    Disc disc;
    disc.files = names;
    for (const auto& file : files)
        addTrack(disc, file.path());
    return std::make_shared<const Disc>(std::move(disc));
}
