/*
 * Plays a film made of pieces as if it were one. FilmStream finds the piece for a time, opens its
 * source when needed and passes the request on with the time or frame inside that source. Pictures
 * and sound have separate readers, so they can be in different pieces at the same moment.
 */
#include "platform/media/film/film.h"

bool FilmFormat::isPossible() const
{
    constexpr uint32_t longestSide = 8192, fastest = 1000;
    // Zeros are ruled out before the divisions. The last two tests bound the rate both ways, to
    // under 1000 pictures a second and under 1000 seconds a picture.
    return width > 0 && width <= longestSide && height > 0 && height <= longestSide &&
           seconds > 0 && pictures > 0 && pictures / seconds < fastest &&
           seconds / pictures < fastest && sound.isPossible();
}

std::optional<FilmStream::Place> FilmStream::placeAt(size_t time) const
{
    for (const auto& piece : film.pieces) {
        // What is left of the time is measured from the start of the piece: with pieces of 100 and
        // 50, time 120 is 20 into the second, and 150 is past the end.
        if (time < piece.size)
            return Place{piece.source.get(), piece.from + time};
        time -= piece.size;
    }
    return {};
}

// One at a time is open: a film goes through its sources one after the other.
FilmReader& FilmStream::readerOf(const FilmSource& source, Opened& opened)
{
    if (opened.source != &source)
        opened = {&source, source.open()};
    return *opened.reader;
}

const Picture* FilmStream::pictureAt(size_t time)
{
    auto place = placeAt(time);
    if (!place)
        return nullptr;
    // From here on time holds the number of a picture, so two times within the same picture
    // compare as equal.
    place->time = film.format.pictureAt(place->time);
    if (place == shown)
        return nullptr;
    shown = place;
    picture.resize(film.format.pictureSize());
    readerOf(*place->source, pictures).readPicture(place->time, picture);
    return &picture;
}

// Each piece has its share, and silence follows the end.
void FilmStream::readSound(size_t firstFrame, int16_t* samples, size_t frames)
{
    const SoundFormat& format = film.format.sound;
    const size_t end = firstFrame + frames;
    size_t time = 0; // at which the piece starts
    for (const auto& piece : film.pieces) {
        // The start must be taken before time moves on, and time moves on for skipped pieces too.
        const size_t start = format.frameAt(time),
                     next = std::min(end, format.frameAt(time += piece.size));
        if (firstFrame >= next)
            continue;
        readerOf(*piece.source, sound)
            .readSound(format.frameAt(piece.from) + firstFrame - start, samples, next - firstFrame);
        samples += (next - firstFrame) * format.channels;
        firstFrame = next;
    }
    // Nothing is left to fill when the pieces reached the end.
    std::fill_n(samples, (end - firstFrame) * format.channels, int16_t{0});
}
