// A film in the format of another: pictures of its size, at its rate, and sound like its own.
#pragma once
#include "platform/media/film/film.h"

Film convertedFilm(const Film& film, const FilmFormat& format);
