// Letters in every language.
#pragma once
#include "platform/kernel/characters.h"

namespace graphics {

bool isLetter(char32_t character);
char32_t lowerCase(char32_t character);
std::string lowerCase(std::string_view text);

}
