// How data travels between programs.
#pragma once
#include "platform/window/window.h"
#include <optional>
#include <string>
#include <vector>

// The names under which others know a format, best first. None for data that can't leave the
// program.
std::vector<std::string> travelNames(uint32_t format, uint32_t form);
// None for names that mean no data. A program may have registered what is known as a text or a
// bitmap, too: then it wants the bytes as they are.
std::vector<uint32_t> formatsOf(const std::string& travelName);

std::optional<std::string> packed(uint32_t format, const std::string& travelName, MessageWord data);
// New shared memory or a new bitmap; 0 when the data is damaged or there is no room.
MessageWord unpacked(uint32_t format, const std::string& travelName, const std::string& data);
void freeClipboardData(uint32_t format, uint32_t form, MessageWord data);

// Shared memory with the bytes and a zero behind them; null when there is no room.
void* sharedCopy(const std::string& bytes);
