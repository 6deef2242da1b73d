#include "platform/graphics/bidi.h"
#include "platform/graphics/fonts/scripts.h"
#include "platform/graphics/letters.h"
#include "platform/graphics/spaces/space.h"
#include "platform/graphics/text/words.h"
#include "platform/kernel/modulenames.h"
#include <bitset>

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

static bool isArranged(char32_t character)
{
    return isFromRight(character) || isMark(character) || character == EMOJI_MARK ||
           joinsOthers(character);
}

// Whether the text has one that is wanted. Most text needs no closer look: it is known of each 64
// characters whose UTF-8 begins with the same two bytes whether any of them is.
template <bool (*isWanted)(char32_t)>
static bool hasAny(std::string_view text)
{
    constexpr unsigned char firstLeading = 0xC2; // those below are ASCII or go on with a character
    constexpr unsigned char ofThree = 0xE0, ofFour = 0xF0;
    static const std::bitset<0x400> blocks = [] {
        std::bitset<0x400> all;
        for (char32_t character = 0; character < 0x10000; ++character)
            if (isWanted(character))
                all.set(character >> 6);
        return all;
    }();
    const auto mayBegin = [](unsigned char first, unsigned char second) {
        return first >= ofFour ||
               blocks[first < ofThree ? first & 0x1F : (first & 0xF) << 6 | (second & 0x3F)];
    };
    for (const bool isInBlocks = isUtf8(); !text.empty();) {
        const auto byte = static_cast<unsigned char>(text[0]);
        const auto next = static_cast<unsigned char>(text.size() > 1 ? text[1] : 0);
        if (isInBlocks && (byte < firstLeading || !mayBegin(byte, next)))
            text.remove_prefix(1);
        else if (isWanted(takeCharacter(text)))
            return true;
    }
    return false;
}

bool hasLettersBeyondAscii(std::string_view text) { return hasAny<isArranged>(text); }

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
    static auto* const only =
        reinterpret_cast<OrderCharacters*>(findService(BIDI_SERVICES, "orderCharacters"));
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

static bool isOrdered(std::u32string_view text, uint32_t attributes)
{
    return attributes & BIDI_NUMERALS || (attributes & BIDI_ORIENTATION) == BIDI_FROM_RIGHT ||
           std::ranges::any_of(text, isFromRight);
}

std::vector<DrawnCharacter> inDrawnOrder(std::string_view text, uint32_t attributes,
                                         int32_t direction)
{
    std::u32string characters;
    std::vector<DrawnCharacter> drawn;
    std::vector<uint32_t> positions;
    for (std::string_view rest = text; !rest.empty();) {
        positions.push_back(static_cast<uint32_t>(text.size() - rest.size()));
        characters.push_back(takeCharacter(rest));
        drawn.push_back({characters.back(), static_cast<uint32_t>(drawn.size()), false});
    }
    const bool isLevel = direction <= DIRECTION_RIGHT, isAsRead = attributes & BIDI_AS_READ;
    if (OrderCharacters* const order =
            isLevel && isAsRead && isOrdered(characters, attributes) ? services() : nullptr)
        order(characters.data(), static_cast<uint32_t>(characters.size()), attributes,
              drawn.data());

    const bool joinsArabic =
        direction == DIRECTION_LEFT ||
        (isLevel && isAsRead && (attributes & BIDI_TEXT_SHAPE) != BIDI_UNJOINED);
    const std::vector<uint32_t> words = wordsOf(characters, joinsArabic, isLevel);
    for (DrawnCharacter& character : drawn) {
        character.word = words[character.position];
        character.position = positions[character.position];
    }
    if (isAsRead)
        joinMarks(drawn);
    return drawn;
}

}

bool needsHighRows(std::string_view text)
{
    return graphics::hasLettersToArrange(text) && graphics::hasAny<graphics::needsHighRow>(text);
}
