// Letters in every language.
#pragma once
#include "platform/kernel/characters.h"

namespace graphics {

bool isLetter(char32_t character);
bool hasCase(char32_t character); // is a small or a capital letter
char32_t lowerCase(char32_t character);
std::string lowerCase(std::string_view text);

}
