// What holds for the sound of all programs: how loud it is, and whether it goes to speakers and
// headphones. The system's profile keeps the current and the saved settings.
#pragma once
#include <stddef.h>
#include <stdint.h>

struct MediaMaster;

// Answers a MediaError.
uint32_t obeyMasterAudio(uint32_t flags, MediaMaster& request);

// The host has one way out for both, so it is silent once speakers and headphones are off.
void applyMasterAudio(int16_t* samples, size_t count);
