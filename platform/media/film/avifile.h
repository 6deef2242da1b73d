// Films as they are: files whose first letters are "RIFF" and "AVI ", with pictures that are not
// compressed.
#pragma once
#include "platform/media/film/film.h"

// Answer a MediaError. MEDIA_BAD_FORMAT: the pictures are compressed.
uint32_t readAviFile(const char* path, Film& film);
uint32_t writeAviFile(const char* path, const Film& film);
