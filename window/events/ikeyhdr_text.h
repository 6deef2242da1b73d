// The text of one character.
#pragma once
#include "istring.hpp"
#include <cstdint>

IString textOfCodePoint(std::uint32_t codePoint);
