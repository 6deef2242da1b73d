/*
 * Shows a film in another format without storing a converted copy. ConvertedFilm keeps the film
 * and the wanted format, and each ConvertingReader goes through the film with a FilmStream of its
 * own, converting pictures and sound as they are asked for. The reader remembers the latest
 * picture and the last sound frame, as several results may come from the same one.
 */
#include "platform/media/film/convertedfilm.h"

namespace {

class ConvertedFilm : public FilmSource
{
public:
    ConvertedFilm(const Film& film, const FilmFormat& format) : film(film), format(format) {}
    std::unique_ptr<FilmReader> open() const override;

    const Film film;
    const FilmFormat format;
};

// Takes the pels and samples that come nearest.
class ConvertingReader : public FilmReader
{
public:
    explicit ConvertingReader(const ConvertedFilm& film) : film(film), stream(film.film) {}
    void readPicture(size_t number, Picture& picture) override;
    void readSound(size_t firstFrame, int16_t* samples, size_t frames) override;

private:
    const ConvertedFilm& film;
    FilmStream stream;
    Picture latest;
    std::vector<int16_t> taken; // the frames of the film that were read last
    size_t nextFrame = 0;       // of the film
};

}

std::unique_ptr<FilmReader> ConvertedFilm::open() const
{
    return std::make_unique<ConvertingReader>(*this);
}

void ConvertingReader::readPicture(size_t number, Picture& picture)
{
    const FilmFormat &from = film.film.format, &to = film.format;
    // No picture means that the film still shows the same one, so latest serves again.
    if (const Picture* const next = stream.pictureAt(to.timeOf(number)))
        latest = *next;
    if (latest.empty())
        return;
    for (size_t y = 0; y < to.height; ++y) {
        // Divides before multiplying by the row size, so a whole row is chosen: from 240 rows to
        // 480, row 479 takes row 239. The pels below work alike, with 3 bytes each.
        const char* const source = latest.data() + y * from.height / to.height * from.rowSize();
        char* target = picture.data() + y * to.rowSize();
        for (size_t x = 0; x < to.width; ++x, target += 3)
            std::copy_n(source + x * from.width / to.width * 3, 3, target);
    }
}

void ConvertingReader::readSound(size_t firstFrame, int16_t* samples, size_t frames)
{
    if (frames == 0)
        return;
    const SoundFormat &from = film.film.format.sound, &to = film.format.sound;
    const auto sourceOf = [&](size_t frame) {
        return frame * from.samplesPerSecond / to.samplesPerSecond;
    };
    // At least one frame is needed: from 22050 to 44100 samples per second, a single frame at 0
    // gives 0 for both ends, and end becomes 1.
    const size_t start = sourceOf(firstFrame),
                 end = std::max(sourceOf(firstFrame + frames), start + 1);
    // Films are read on and on, so a frame that serves again is kept.
    const bool hasFirst = !taken.empty() && nextFrame == start + 1;
    // Keeps just the last frame, which moves to the front; the stream is then asked only for what
    // follows it.
    if (hasFirst)
        taken.erase(taken.begin(), taken.end() - from.channels);
    taken.resize((end - start) * from.channels);
    stream.readSound(start + hasFirst, taken.data() + hasFirst * from.channels,
                     end - start - hasFirst);
    nextFrame = end;
    for (size_t i = 0; i < frames; ++i)
        for (size_t side = 0; side < to.channels; ++side) {
            // Stays within what was read: in the same conversion, 3 frames from 0 read only frame
            // 0, though the third would come from frame 1. When the film has fewer channels, its
            // last one fills the remaining sides.
            const size_t frame = std::min(sourceOf(firstFrame + i), end - 1) - start;
            *samples++ =
                taken[frame * from.channels + std::min<size_t>(side, from.channels - 1u)];
        }
}

Film convertedFilm(const Film& film, const FilmFormat& format)
{
    return {format, {std::make_shared<ConvertedFilm>(film, format), 0, film.size()}};
}
