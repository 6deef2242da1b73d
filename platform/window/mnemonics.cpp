#include "platform/window/mnemonics.h"
#include "platform/graphics/characters.h"
#include <locale.h>
#include <wctype.h>

static wint_t lowerCase(uint32_t character)
{
    static const locale_t everyLanguage = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return towlower_l(character, everyLanguage);
}

bool hasMnemonic(const char* text, uint32_t character)
{
    std::string_view rest = text;
    while (!rest.empty()) {
        if (graphics::takeCharacter(rest) != '~' || rest.empty())
            continue;
        const char32_t marked = graphics::takeCharacter(rest);
        if (marked != '~')
            return lowerCase(marked) == lowerCase(character);
    }
    return false;
}
