// Moving pictures with their sound. Times are in 1/3000 s.
#pragma once
#include "platform/media/sound/pieces.h"
#include "platform/media/sound/sound.h"
#include <optional>

struct FilmFormat
{
    uint32_t width = 320, height = 240;
    uint32_t pictures = 25, seconds = 1; // so many in so many seconds
    SoundFormat sound;

    // Pictures are rows from the lowest up, each of a whole number of words; a pel is a byte of
    // blue, green and red.
    size_t rowSize() const { return (size_t{width} * 3 + 3) / 4 * 4; }
    size_t pictureSize() const { return rowSize() * height; }
    size_t pictureAt(size_t time) const { return time * pictures / (seconds * 3000ull); }
    size_t picturesIn(size_t length) const { return length > 0 ? pictureAt(length - 1) + 1 : 0; }
    size_t timeOf(size_t picture) const
    {
        return (picture * seconds * 3000ull + pictures - 1) / pictures;
    }
    bool isPossible() const;
    bool operator==(const FilmFormat&) const = default;
};
using Picture = std::vector<char>;

// Where a film comes from. The numbers count from its start.
class FilmReader
{
public:
    virtual ~FilmReader() = default;
    // Cheap in their order. What can't be read leaves the picture as it was.
    virtual void readPicture(size_t number, Picture& picture) = 0;
    // The format's samples, as ones of 16 bits. Silence follows the end.
    virtual void readSound(size_t firstFrame, int16_t* samples, size_t frames) = 0;
};
class FilmSource
{
public:
    virtual ~FilmSource() = default;
    // Of the source, which has to stay.
    virtual std::unique_ptr<FilmReader> open() const = 0;
};

struct Film
{
    FilmFormat format;
    Pieces<FilmSource> pieces; // whose places are times

    size_t size() const { return pieces.size(); }
    Film part(size_t from, size_t to) const { return {format, pieces.part(from, to)}; }
    Film with(size_t from, size_t to, const Film& other) const
    {
        return {format, pieces.with(from, to, other.pieces)};
    }
};

// Goes through a film.
class FilmStream
{
public:
    explicit FilmStream(Film film) : film(std::move(film)) {}

    // Null when it is the one that was asked for last.
    const Picture* pictureAt(size_t time);
    void readSound(size_t firstFrame, int16_t* samples, size_t frames);

private:
    struct Place
    {
        const FilmSource* source;
        size_t time; // in the source
        bool operator==(const Place&) const = default;
    };
    struct Opened
    {
        const FilmSource* source = nullptr;
        std::unique_ptr<FilmReader> reader;
    };
    std::optional<Place> placeAt(size_t time) const;
    static FilmReader& readerOf(const FilmSource& source, Opened& opened);

    const Film film;
    Opened pictures, sound;     // the sound is read ahead
    std::optional<Place> shown; // by its picture's number
    Picture picture;
};
