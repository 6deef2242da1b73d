// Films that the host's programs can decode, when "ffmpeg" and "ffprobe" are installed.
#pragma once
#include "platform/media/film/film.h"

uint32_t openHostFilm(const char* path, Film& film); // answers a MediaError
