/*
 * Splits text into clusters, the runs of characters that a reader takes for one. partOf() sorts a
 * character into a part, ClusterReader::beginsWith() decides from it and from the state left by
 * the characters before whether a new cluster begins, and takeCluster() feeds the reader until one
 * does. The reader has to see the characters in order, since each answer changes its state.
 * clusterStart() finds the cluster around a byte position by taking clusters from the start of the
 * line.
 */
#include "platform/graphics/clusters.h"
#include "platform/kernel/characters.h"
#include <algorithm>

namespace graphics {

enum class ClusterPart : uint8_t {
    control, // stands alone
    other,
    sign,      // belongs to what is before it
    linker,    // a sign that draws the next consonant to the one before
    joiner,    // does so, too, and joins pictures
    parter,    // a sign that keeps a linker from it
    consonant, // of a script in which they join
    prefix,    // belongs to what is behind it
    picture,
    flag,    // half of one
    leading, // strokes of a Korean syllable
    vowel,
    trailing,
    syllable, // a whole one
};

// Each entry is the first character of a range, shifted by KIND_BITS, with its ClusterPart in the
// low bits. They have to be sorted for the search in partOf(), and the values of ClusterPart have
// to fit in four bits.
static constexpr uint32_t KINDS[] = {
#include "clusters.inc"
};
enum : uint32_t { KIND_BITS = 4, KIND = 0xF };

enum : char32_t { FIRST_SYLLABLE = 0xAC00, LAST_SYLLABLE = 0xD7A3, TRAILING_STROKES = 28 };

static ClusterPart partOf(char32_t character)
{
    constexpr char32_t firstMark = 0x300, firstIdeograph = 0x3400, behindIdeographs = 0xA000;
    if ((character >= ' ' && character < 0x7F) || (character >= 0xC0 && character < firstMark) ||
        (character >= firstIdeograph && character < behindIdeographs))
        return ClusterPart::other;
    if (character >= FIRST_SYLLABLE && character <= LAST_SYLLABLE)
        return ClusterPart::syllable;
    // With all low bits set, the key is not below an entry that starts at this very character, so
    // the entry before the one found is the range that holds it.
    const uint32_t* const next = std::ranges::upper_bound(KINDS, character << KIND_BITS | KIND);
    return static_cast<ClusterPart>(next[-1] & KIND);
}

// What strokes may still be added to.
static ClusterPart endOfSyllable(char32_t syllable)
{
    // 0xAC00 has no last stroke and counts as a vowel, which takes vowels and trailing strokes;
    // 0xAC01 leaves 1 and takes trailing strokes only.
    return (syllable - FIRST_SYLLABLE) % TRAILING_STROKES ? ClusterPart::trailing
                                                          : ClusterPart::vowel;
}

bool ClusterReader::beginsWith(char32_t character)
{
    using enum ClusterPart;
    const ClusterPart before = last, part = partOf(character);
    last = part == syllable ? endOfSyllable(character) : part;
    const bool joins = [&] {
        if (before == prefix)
            return part != control;
        switch (part) {
        case sign:
        case linker:
        case joiner:
        case parter:
            return before != control;
        case consonant:
            return isLinked;
        case picture:
            return isPicture && before == joiner;
        case flag:
            return isFlagOpen;
        case leading:
        case syllable:
            return before == leading;
        case vowel:
            return before == leading || before == vowel;
        case trailing:
            return before == vowel || before == trailing;
        default:
            return false;
        }
    }();
    // Flags pair up: the second joins and closes the pair, so a third one begins a new cluster.
    isFlagOpen = part == flag && !isFlagOpen;
    isPicture = part == picture || (joins && isPicture);
    // Signs between a linker and the next consonant keep the link; any other part, a parter too,
    // ends it.
    isLinked = part == linker || part == joiner || (part == sign && isLinked);
    return !joins;
}

static bool isPlain(char byte) { return byte >= ' ' && byte < 0x7F; }

std::string_view takeCluster(std::string_view& text)
{
    const std::string_view whole = text;
    const auto taken = [&] { return whole.substr(0, whole.size() - text.size()); };
    // A plain character never joins the one before it if that is plain too, so two of them settle
    // the matter without a reader.
    if (text.size() > 1 && isPlain(text[0]) && isPlain(text[1])) {
        text.remove_prefix(1);
        return taken();
    }
    if (text.starts_with("\r\n")) {
        text.remove_prefix(2);
        return taken();
    }
    ClusterReader reader;
    // text moves on only after a character is accepted, so the one that begins the next cluster
    // stays in it. The size check takes the first character whatever the reader says, so that a
    // text that isn't empty always gets shorter.
    for (std::string_view rest = text; !rest.empty(); text = rest)
        if (reader.beginsWith(takeCharacter(rest)) && text.size() < whole.size())
            break;
    return taken();
}

size_t clusterStart(std::string_view line, size_t position)
{
    if (position >= line.size())
        return line.size();
    // Other encodings may have such bytes inside a longer character, so the shortcut is for UTF-8
    // only.
    if (isUtf8() && isPlain(line[position]) && (!position || isPlain(line[position - 1])))
        return position;
    for (std::string_view rest = line;;) {
        const size_t start = line.size() - rest.size();
        takeCluster(rest);
        if (line.size() - rest.size() > position)
            return start;
    }
}

}
