#include "platform/graphics/bidi.h"
#include "platform/graphics/letters.h"
#include "platform/graphics/spaces/space.h"
#include "platform/kernel/modulenames.h"
#include "platform/kernel/modules.h"
#include <algorithm>

uint32_t querySpaceBidi(SpaceHandle handle)
{
    const graphics::Space* space = graphics::findSpace(handle);
    return space ? space->bidi : 0;
}

bool setSpaceBidi(SpaceHandle handle, uint32_t attributes)
{
    graphics::Space* space = graphics::findSpace(handle);
    if (space)
        space->bidi = attributes;
    return space;
}

uint32_t bidiOfRows(const char* line, uint32_t attributes)
{
    constexpr size_t farEnough = 200; // for the first letter
    if (!(attributes & BIDI_AS_READ) || attributes & BIDI_ORIENTATION)
        return attributes;
    std::string_view start(line, strnlen(line, farEnough));
    start = start.substr(0, start.find('\n'));
    return attributes | (graphics::beginsAtRight(start) ? BIDI_FROM_RIGHT : BIDI_FROM_LEFT);
}

namespace graphics {

// In UTF-8, what is looked for begins with such a byte, but other characters do, too.
static bool mayBeginOne(unsigned char byte) { return byte >= 0xD6 || byte == 0xCC || byte == 0xCD; }

bool hasLettersBeyondAscii(std::string_view text)
{
    if (isUtf8() && std::ranges::none_of(text, mayBeginOne))
        return false;
    while (!text.empty())
        if (const char32_t character = takeCharacter(text);
            isFromRight(character) || isMark(character) || character == EMOJI_MARK)
            return true;
    return false;
}

bool beginsAtRight(std::string_view line)
{
    constexpr char32_t leftMark = 0x200E, rightMark = 0x200F;
    if (!hasLettersToArrange(line))
        return false;
    while (!line.empty()) {
        const char32_t character = takeCharacter(line);
        if (character == leftMark || character == rightMark)
            return character == rightMark;
        if (isLetter(character))
            return isFromRight(character);
    }
    return false;
}

// Loaded with the first text that needs them. Without them it stays in the order of reading.
static OrderCharacters* services()
{
    static OrderCharacters* const only = [] {
        ModuleHandle module = 0;
        void* address = nullptr;
        if (!DosLoadModule(nullptr, 0, BIDI_SERVICES, &module))
            DosQueryProcAddr(module, 0, "orderCharacters", &address);
        return reinterpret_cast<OrderCharacters*>(address);
    }();
    return only;
}

// Fonts leave the place of an accent open. Strokes through a letter, ties to the next one and marks
// of Japanese lie where the font has them.
static bool isPlacedOnLetter(char32_t character)
{
    const bool isStroke = character >= 0x334 && character < 0x339;
    const bool isTie = character >= 0x35C && character < 0x363;
    return isMark(character) && character < 0x370 && !isStroke && !isTie;
}

static void joinMarks(std::vector<DrawnCharacter>& drawn)
{
    constexpr char32_t firstEmoji = U'©';
    DrawnCharacter* letter = nullptr;
    for (DrawnCharacter& next : drawn) {
        if (letter && next.character == EMOJI_MARK && letter->character >= firstEmoji)
            letter->character |= AS_EMOJI;
        const char32_t joined =
            letter && isMark(next.character) ? withMark(letter->character, next.character) : 0;
        if (joined) {
            letter->character = joined;
            next.character = 0;
        } else if (letter && isPlacedOnLetter(next.character)) {
            next.isOnLetter = true;
        } else if (!next.isOnLetter) {
            letter = next.character > ' ' ? &next : nullptr;
        }
    }
}

std::vector<DrawnCharacter> inDrawnOrder(std::string_view text, uint32_t attributes)
{
    std::vector<char32_t> characters;
    std::vector<DrawnCharacter> drawn;
    std::vector<uint32_t> positions;
    for (std::string_view rest = text; !rest.empty();) {
        positions.push_back(static_cast<uint32_t>(text.size() - rest.size()));
        characters.push_back(takeCharacter(rest));
        drawn.push_back({characters.back(), static_cast<uint32_t>(drawn.size()), false});
    }
    if (OrderCharacters* const order = needsOrder(text, attributes) ? services() : nullptr)
        order(characters.data(), static_cast<uint32_t>(characters.size()), attributes,
              drawn.data());
    for (DrawnCharacter& character : drawn)
        character.position = positions[character.position];
    joinMarks(drawn);
    return drawn;
}

}
