/*
 * Draws colour bars with a white line and offers them as a film whose sound comes from recorded
 * bytes. Each picture follows from its number and the format alone, so a reader keeps no state and
 * can be asked in any order. Readers refer to their source, which has to outlive them.
 */
#include "platform/media/film/testpictures.h"

void drawTestPicture(const FilmFormat& format, size_t number, Picture& picture)
{
    constexpr size_t bars = 8;
    picture.resize(format.pictureSize());
    std::vector<char> row(format.rowSize());
    for (size_t x = 0; x < format.width; ++x) {
        // Counts down from 7 at the left to 0 at the right, and its bits choose the colours: 7 is
        // white, 6 is red with green, 0 is black.
        const size_t bar = bars - 1 - x * bars / format.width;
        for (const size_t color : {0, 1, 2}) // blue, red, green: the bars get darker
            row[x * 3 + (color == 0 ? 0 : 3 - color)] =
                static_cast<char>(bar >> color & 1 ? 0xC0 : 0);
    }
    // One pel wide; with a width of 320, picture 320 has it at the left edge again.
    std::fill_n(row.begin() + static_cast<ptrdiff_t>(number % format.width * 3), 3, '\xFF');
    for (size_t y = 0; y < format.height; ++y)
        std::ranges::copy(row, picture.begin() + static_cast<ptrdiff_t>(y * row.size()));
}

namespace {

class TestFilm : public FilmSource
{
public:
    TestFilm(const FilmFormat& format, std::shared_ptr<const GrowingBytes> sound)
        : format(format), sound(std::move(sound))
    {}
    std::unique_ptr<FilmReader> open() const override;

    const FilmFormat format;
    const std::shared_ptr<const GrowingBytes> sound; // with samples of 16 bits
};

class TestReader : public FilmReader
{
public:
    explicit TestReader(const TestFilm& film) : film(film) {}

    void readPicture(size_t number, Picture& picture) override
    {
        drawTestPicture(film.format, number, picture);
    }
    void readSound(size_t firstFrame, int16_t* samples, size_t frames) override
    {
        // The size is asked for once, since the recording may grow meanwhile. Capping first keeps
        // the subtraction from wrapping: with 1000 bytes and frames of 4, frame 300 gives first
        // 1000 and count 0, so only silence.
        const size_t frameSize = film.format.sound.channels * sizeof *samples,
                     size = film.sound->size(), first = std::min(firstFrame * frameSize, size),
                     count = std::min(frames * frameSize, size - first);
        auto* const bytes = reinterpret_cast<char*>(samples);
        film.sound->copy(bytes, first, count);
        std::fill_n(bytes + count, frames * frameSize - count, '\0');
    }

private:
    const TestFilm& film;
};

}

std::unique_ptr<FilmReader> TestFilm::open() const { return std::make_unique<TestReader>(*this); }

std::shared_ptr<const FilmSource> testFilm(const FilmFormat& format,
                                           std::shared_ptr<const GrowingBytes> sound)
{
    return std::make_shared<TestFilm>(format, std::move(sound));
}
