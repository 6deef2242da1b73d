// Puts text into the order of the screen, with the forms that Arabic letters take beside each
// other.
#include "platform/graphics/bidi.h"
#include "platform/kernel/language.h"
#include <algorithm>
#include <fribidi.h>
#include <numeric>

using graphics::DrawnCharacter;

namespace {

// What is left of a letter that went into the one before.
constexpr char32_t NO_CHARACTER = FRIBIDI_CHAR_FILL;

bool isLamWithAlef(char32_t character) { return character >= 0xFEF5 && character <= 0xFEFC; }

// Lam and alef become one letter even with a vowel sign between them, which goes behind both; the
// sign of a double letter stands next to it. Answers where each character was.
std::vector<uint32_t> arrangeSigns(std::vector<FriBidiChar>& text, bool joins)
{
    constexpr FriBidiChar lam = 0x644, shadda = 0x651;
    const auto isAlef = [](FriBidiChar c) {
        return c == 0x622 || c == 0x623 || c == 0x625 || c == 0x627;
    };
    // Starts as 0, 1, 2 and so on, and goes through the same moves as the text, so positions[i]
    // stays the place in the caller's text of what is now at i.
    std::vector<uint32_t> positions(text.size());
    std::iota(positions.begin(), positions.end(), 0);
    // The last character that is no sign stands at letter, with its signs between it and i. Texts
    // of one character or none stay as they are.
    for (size_t i = 1, letter = 0; i < text.size(); ++i) {
        if (fribidi_get_bidi_type(text[i]) == FRIBIDI_TYPE_NSM) {
            // Letter, vowel sign, shadda becomes letter, shadda, vowel sign. Directly behind the
            // letter, the shadda already stands right.
            if (text[i] == shadda && i - 1 > letter) {
                std::swap(text[i], text[i - 1]);
                std::swap(positions[i], positions[i - 1]);
            }
        } else if (joins && text[letter] == lam && isAlef(text[i])) {
            // Lam, vowel sign, alef at 0, 1, 2 becomes lam, alef, vowel sign, with the positions
            // 0, 2, 1. The alef is now the letter that later signs belong to. Without a sign
            // between them, the rotation moves nothing.
            ++letter;
            std::rotate(&text[letter], &text[i], &text[i] + 1);
            std::rotate(&positions[letter], &positions[i], &positions[i] + 1);
        } else {
            letter = i;
        }
    }
    return positions;
}

FriBidiParType directionOf(uint32_t attributes)
{
    switch (attributes & BIDI_ORIENTATION) {
    case BIDI_FROM_RIGHT:
        return FRIBIDI_PAR_RTL;
    case BIDI_FROM_LEFT:
        return FRIBIDI_PAR_LTR;
    default:
        // The library then takes the direction from the first strong character of the text.
        return FRIBIDI_PAR_ON;
    }
}

constexpr char32_t ARABIC_ZERO = 0x660, PERSIAN_ZERO = 0x6F0;

// Of the digits that the user's language has beside Arabic letters. Some look other than in Arabic.
char32_t usersZero()
{
    const std::string_view locale = usersLocale("LC_CTYPE");
    // Both "fa_IR.UTF-8" and plain "fa" give "fa", since substr takes the whole string when no
    // separator is found.
    const std::string_view language = locale.substr(0, locale.find_first_of("_.@"));
    constexpr std::string_view likePersian[] = {"fa", "ks", "ps", "ur"};
    return std::ranges::count(likePersian, language) ? PERSIAN_ZERO : ARABIC_ZERO;
}

// As the settings want them; else those beside Arabic letters are Arabic.
char32_t numeral(char32_t character, uint32_t attributes, bool isBesideArabic)
{
    const uint32_t numerals = attributes & BIDI_NUMERALS;
    // Brings the three sets of digits down to '0' to '9' first. What follows a set falls out of
    // that range: 0x66A gives 0x3A, which is above '9', and so comes back unchanged.
    const char32_t european = character >= PERSIAN_ZERO  ? character - PERSIAN_ZERO + '0'
                              : character >= ARABIC_ZERO ? character - ARABIC_ZERO + '0'
                                                         : character;
    if (!numerals || european < '0' || european > '9')
        return character;
    // With both bits of the mask's full value set, the surroundings decide; a single setting holds
    // everywhere.
    const bool isArabic =
        numerals == BIDI_ARABIC_NUMERALS || (numerals == BIDI_NUMERALS && isBesideArabic);
    return isArabic ? european - '0' + usersZero() : european;
}

// Marks that steer the order and are not seen.
bool isHidden(char32_t character, FriBidiCharType type)
{
    // The marks 0x200E and 0x200F have strong types as letters do, so the tests of the type would
    // miss them. The filler is tested by its character because the types are older than the
    // shaping.
    return character == NO_CHARACTER || character == 0x200E || character == 0x200F ||
           FRIBIDI_IS_EXPLICIT_OR_BN(type) || FRIBIDI_IS_ISOLATE(type);
}

}

LAYER_CALLS_BEGIN
void orderCharacters(const char32_t* text, uint32_t length, uint32_t attributes,
                     DrawnCharacter* drawn)
{
    const auto count = static_cast<FriBidiStrIndex>(length);
    const bool joins = (attributes & BIDI_TEXT_SHAPE) != BIDI_UNJOINED;
    std::vector<FriBidiChar> characters(text, text + length);
    // Before the types are looked up, since types, levels and joining are all counted by the
    // rearranged places.
    const std::vector<uint32_t> positions = arrangeSigns(characters, joins);

    std::vector<FriBidiCharType> types(length);
    std::vector<FriBidiBracketType> brackets(length);
    std::vector<FriBidiLevel> levels(length);
    // Goes in as the wish and comes back as the direction that was found, which the reordering
    // below needs.
    FriBidiParType direction = directionOf(attributes);
    fribidi_get_bidi_types(characters.data(), count, types.data());
    fribidi_get_bracket_types(characters.data(), count, types.data(), brackets.data());
    // Zero means failure. Here as in the reordering below, drawn is then left untouched.
    if (!fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &direction,
                                             levels.data()))
        return;

    bool isBesideArabic = false;
    // Digits are not strong, so the last strong character before them decides; at the start of the
    // text they count as not beside Arabic. The types and levels were found from the digits as
    // they came and are not looked up again.
    for (uint32_t i = 0; i < length; ++i) {
        if (FRIBIDI_IS_STRONG(types[i]))
            isBesideArabic = FRIBIDI_IS_ARABIC(types[i]);
        characters[i] = numeral(characters[i], attributes, isBesideArabic);
    }

    std::vector<FriBidiArabicProp> joining(length);
    fribidi_get_joining_types(characters.data(), count, joining.data());
    // These letters came ready-made in the text. As right-joining letters they can connect to the
    // letter before them but not to the one behind.
    for (uint32_t i = 0; i < length; ++i)
        if (isLamWithAlef(characters[i]))
            joining[i] = FRIBIDI_JOINING_TYPE_R;
    fribidi_join_arabic(types.data(), count, levels.data(), joining.data());
    // The even codes are the joined forms: 0xFEF5 and 0xFEF6 both become 0xFEF6 when joined, and
    // 0xFEF5 when alone. This needs the result of fribidi_join_arabic, which has replaced the
    // joining types by then.
    for (uint32_t i = 0; i < length; ++i)
        if (isLamWithAlef(characters[i])) // alone, then joined to the letter before
            characters[i] = ((characters[i] + 1) & ~1u) - !(joining[i] & FRIBIDI_MASK_JOINS_RIGHT);
    const bool swaps = attributes & BIDI_SYMMETRIC_SWAPPING;
    fribidi_shape((swaps ? FRIBIDI_FLAG_SHAPE_MIRRORING : 0) | (joins ? FRIBIDI_FLAGS_ARABIC : 0),
                  levels.data(), count, joining.data(), characters.data());

    std::vector<FriBidiStrIndex> order(length);
    std::iota(order.begin(), order.end(), 0);
    // Turns order into a map from places on the screen to places in characters. Signs are put
    // behind their letters again where the direction had reversed them.
    if (!fribidi_reorder_line(FRIBIDI_FLAG_REORDER_NSM, types.data(), count, 0, direction,
                              levels.data(), nullptr, order.data()))
        return;
    // Two maps lead back to the caller's text: order to the rearranged characters, then positions
    // to the original ones. Hidden characters keep their place with a 0, so length entries are
    // written.
    for (uint32_t place = 0; place < length; ++place) {
        const auto from = static_cast<uint32_t>(order[place]);
        const char32_t character = characters[from];
        const bool isFromRight = FRIBIDI_LEVEL_IS_RTL(levels[from]) != 0;
        drawn[place] = {isHidden(character, types[from]) ? 0 : character, positions[from],
                        isFromRight, isFromRight && types[from] == FRIBIDI_TYPE_NSM};
    }
}
LAYER_CALLS_END
