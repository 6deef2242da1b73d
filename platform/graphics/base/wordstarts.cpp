#include "platform/graphics/wordstarts.h"
#include "platform/graphics/clusters.h"
#include "platform/kernel/characters.h"
#include "platform/kernel/modulenames.h"
#include <algorithm>
#include <string>

namespace graphics {
namespace {

// Loaded with the first text that needs them.
FindThaiWords* services()
{
    static auto* const only =
        reinterpret_cast<FindThaiWords*>(findService(THAI_SERVICES, "findThaiWords"));
    return only;
}

// Lao has its letters in the same order, half a block behind those of Thai.
enum : char32_t { THAI = 0xE00, LAO = 0xE80, BEHIND_LAO = 0xF00 };
char32_t placeInBlock(char32_t character) { return character % (LAO - THAI); }

bool isOfWord(char32_t character)
{
    constexpr char32_t currency = 0x3F, lastSign = 0x4E; // then digits and the like
    const char32_t place = placeInBlock(character);
    return character >= THAI && character < BEHIND_LAO && place && place != currency &&
           place <= lastSign;
}

// Is written in front of the consonant that it is read behind, so that a syllable begins with it.
bool isLeadingVowel(char32_t character)
{
    return placeInBlock(character) >= 0x40 && placeInBlock(character) < 0x45;
}

std::vector<int32_t> placesOfWords(const std::wstring& letters)
{
    std::vector<int32_t> places(letters.size());
    FindThaiWords* const findWords = letters[0] < wchar_t{LAO} ? services() : nullptr;
    const int32_t count =
        findWords ? findWords(letters.c_str(), places.data(), static_cast<uint32_t>(places.size()))
                  : -1;
    places.resize(static_cast<size_t>(std::max(count, 0)));
    for (size_t i = 1; count < 0 && i < letters.size(); ++i)
        if (isLeadingVowel(static_cast<char32_t>(letters[i])))
            places.push_back(static_cast<int32_t>(i));
    return places;
}

}

bool WordStarts::isFound(size_t position)
{
    if (position >= end) { // all words that follow each other have to be read from the first one on
        size_t first = end;
        for (std::string_view rest = text.substr(end); text.size() - rest.size() < position;)
            if (!isOfWord(takeCharacter(rest)))
                first = text.size() - rest.size();
        end = first;
    }
    while (position >= end)
        findMore();
    return std::ranges::binary_search(starts, position);
}

void WordStarts::findMore()
{
    constexpr size_t most = 1000; // letters at a time: callers may want the first words only
    const size_t from = end;
    const bool isStart = !starts.empty() && starts.back() == from;
    starts.assign(isStart, from);
    std::wstring letters;
    std::vector<size_t> positions; // the start for signs, which begin no word
    ClusterReader clusters;
    for (std::string_view rest = text.substr(from); !rest.empty() && letters.size() < most;) {
        const size_t position = text.size() - rest.size();
        const char32_t letter = takeCharacter(rest);
        end = text.size() - rest.size();
        if (!isOfWord(letter))
            break;
        positions.push_back(clusters.beginsWith(letter) ? position : from);
        letters += static_cast<wchar_t>(letter);
    }
    if (letters.empty())
        return;
    for (const int32_t place : placesOfWords(letters))
        if (const size_t position = positions[static_cast<size_t>(place)]; position > from)
            starts.push_back(position);
    if (letters.size() == most && starts.size() > isStart)
        end = starts.back(); // the last word may go on
}

}
