#include "platform/media/film/film.h"

bool FilmFormat::isPossible() const
{
    constexpr uint32_t longestSide = 8192, fastest = 1000;
    return width > 0 && width <= longestSide && height > 0 && height <= longestSide &&
           seconds > 0 && pictures > 0 && pictures / seconds < fastest &&
           seconds / pictures < fastest && sound.isPossible();
}

std::optional<FilmStream::Place> FilmStream::placeAt(size_t time) const
{
    for (const auto& piece : film.pieces) {
        if (time < piece.size)
            return Place{piece.source.get(), piece.from + time};
        time -= piece.size;
    }
    return {};
}

// One at a time is open: a film goes through its sources one after the other.
FilmReader& FilmStream::readerOf(const FilmSource& source)
{
    if (opened != &source)
        reader = source.open();
    opened = &source;
    return *reader;
}

const Picture* FilmStream::pictureAt(size_t time)
{
    auto place = placeAt(time);
    if (!place)
        return nullptr;
    place->time = film.format.pictureAt(place->time);
    if (place == shown)
        return nullptr;
    shown = place;
    picture.resize(film.format.pictureSize());
    readerOf(*place->source).readPicture(place->time, picture);
    return &picture;
}

void FilmStream::readSound(size_t firstFrame, int16_t* samples, size_t frames)
{
    const SoundFormat& format = film.format.sound;
    const size_t time = firstFrame * 3000 / format.samplesPerSecond;
    if (const auto place = placeAt(time))
        readerOf(*place->source)
            .readSound(format.frameAt(place->time) + firstFrame - format.frameAt(time), samples,
                       frames);
    else
        std::fill_n(samples, frames * format.channels, int16_t{0});
}
