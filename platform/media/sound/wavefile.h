// Reads and writes sound in the usual files for it, whose first letters are "RIFF" and "WAVE".
#pragma once
#include "platform/media/sound/sound.h"

// Answer a MediaError. A missing file is MEDIA_FILE_NOT_FOUND.
uint32_t readWaveFile(const char* path, Recording& recording, size_t from = 0,
                      size_t most = SIZE_MAX); // bytes of the sound
// For who won't write the file: a long one stays open and is read as the sound is wanted.
uint32_t followWaveFile(const char* path, Recording& recording);
uint32_t measureWaveFile(const char* path, SoundFormat& format, size_t& size);
// The file under that name is the old one or the new one, never half of it.
uint32_t writeWaveFile(const char* path, const Recording& recording);
