// How data travels between programs.
#pragma once
#include "platform/window/window.h"
#include <optional>
#include <string>
#include <vector>

// The names under which others know a format, best first. None for data that can't leave the
// program.
std::vector<std::string> travelNames(uint32_t format, uint32_t form);
// 0 for names that mean no data.
uint32_t formatOf(const std::string& travelName);

std::optional<std::string> packed(const std::string& travelName, MessageWord data);
// New shared memory or a new bitmap; 0 when the data is damaged or there is no room.
MessageWord unpacked(const std::string& travelName, const std::string& data);
void freeClipboardData(uint32_t format, uint32_t form, MessageWord data);

// Shared memory with the bytes and a zero behind them; null when there is no room.
void* sharedCopy(const std::string& bytes);
