#include "platform/graphics/text/words.h"
#include "platform/graphics/bidi.h"
#include "platform/graphics/clusters.h"
#include "platform/graphics/fonts/scripts.h"
#include "platform/graphics/letters.h"

namespace graphics {

constexpr char32_t KEYCAP = 0x20E3; // around the digit before it

// What makes one picture of several characters: joiners, skins, letters of flags.
static bool joinsPictures(char32_t character)
{
    return character == 0x200D || (character >= 0x1F3FB && character < 0x1F400) ||
           (character >= 0x1F1E6 && character < 0x1F200) ||
           (character >= 0xE0020 && character < 0xE0080);
}

bool joinsOthers(char32_t character)
{
    return isJoined(character) || character == KEYCAP || joinsPictures(character);
}

static bool isPicture(std::u32string_view cluster)
{
    constexpr char32_t firstEmoji = U'‼';
    if (cluster[0] < firstEmoji)
        return cluster.substr(1) == std::u32string_view{U"\uFE0F\u20E3"};
    return cluster.size() > 1 && std::ranges::any_of(cluster, joinsPictures);
}

std::vector<uint32_t> wordsOf(std::u32string_view text, bool joinsArabic, bool hasWords)
{
    constexpr size_t longest = 64; // so that no picture of a word takes much memory
    std::vector<uint32_t> words(text.size());
    if (std::ranges::none_of(text, joinsOthers))
        return words;
    std::vector<bool> beginsCluster;
    ClusterReader reader;
    for (const char32_t character : text)
        beginsCluster.push_back(reader.beginsWith(character));

    uint32_t word = 0;
    size_t start = 0;
    const Script* script = nullptr; // of the word
    for (size_t i = 0, end; i < text.size(); i = end) {
        for (end = i + 1; end < text.size() && !beginsCluster[end];)
            ++end;
        const char32_t letter = text[i];
        const bool isArabic = isFromRight(letter);
        const Script* const last = script;
        script = isJoined(letter) && (joinsArabic || !isArabic) ? scriptOf(letter) : nullptr;
        if (!script && !isPicture(text.substr(i, end - i)))
            continue;
        const bool goesOn = script && script == last && script->hasBlanks &&
                            (hasWords || isArabic) && end - start <= longest;
        for (size_t at = i; at < end; ++at) {
            if ((at == i && !goesOn) || at - start == longest) {
                ++word;
                start = at;
            }
            words[at] = word;
        }
    }
    return words;
}

}
