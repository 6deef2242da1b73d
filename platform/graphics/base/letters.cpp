#include "platform/graphics/letters.h"
#include <locale.h>
#include <wctype.h>

namespace graphics {

static locale_t everyLanguage()
{
    static const locale_t only = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return only;
}

bool isLetter(char32_t character) { return iswalpha_l(character, everyLanguage()); }
bool hasCase(char32_t character)
{
    return towlower_l(character, everyLanguage()) != towupper_l(character, everyLanguage());
}
char32_t lowerCase(char32_t character) { return towlower_l(character, everyLanguage()); }

std::string lowerCase(std::string_view text)
{
    std::string result;
    while (!text.empty())
        result += textOfCharacter(lowerCase(takeCharacter(text)));
    return result;
}

}
