// What a film shows that was recorded without a camera: bars of colour, and a line that moves on
// with each picture.
#pragma once
#include "platform/media/film/film.h"

void drawTestPicture(const FilmFormat& format, size_t number, Picture& picture);
// The sound is that of the recording, which may go on.
std::shared_ptr<const FilmSource> testFilm(const FilmFormat& format,
                                           std::shared_ptr<const GrowingBytes> sound);
