// Lines of Arabic text in its classic code page, where some letters keep the blank beside them.
#pragma once
#include "istring.hpp"
#include <cstdint>

bool isKeptBlank(const IString& text, std::int32_t place, bool keepsBlankBehind);
// Answers how long a line that starts there is when such a blank does not end it.
std::int32_t arabicLineLength(const IString& text, std::int32_t start, std::int32_t length,
                              bool keepsBlankBehind);
