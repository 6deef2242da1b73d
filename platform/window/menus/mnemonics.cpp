/*
 * Looks for the first single "~" and compares the character after it, ignoring case; a pair or a
 * "~" at the end marks nothing.
 */
#include "platform/window/menus/mnemonics.h"
#include "platform/graphics/letters.h"

bool hasMnemonic(const char* text, uint32_t character)
{
    std::string_view rest = text;
    while (!rest.empty()) {
        if (takeCharacter(rest) != '~' || rest.empty())
            continue;
        const char32_t marked = takeCharacter(rest);
        if (marked != '~')
            return graphics::lowerCase(marked) == graphics::lowerCase(character);
    }
    return false;
}
