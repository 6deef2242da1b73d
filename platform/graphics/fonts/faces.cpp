#include "platform/graphics/fonts/faces.h"
#include "platform/graphics/fonts/scripts.h"
#include "platform/graphics/letters.h"
#include "platform/kernel/characters.h"
#include <algorithm>
#include <fontconfig/fontconfig.h>
#include <map>
#include <memory>
#include <stdio.h>
#include <strings.h>
#include <tuple>
#include <utility>
#include <vector>

namespace graphics {

constinit std::mutex fontLock;

namespace {

struct PatternDeleter
{
    void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
};
using Pattern = std::unique_ptr<FcPattern, PatternDeleter>;

struct FaceEntry
{
    std::string name;
    const char* families[2]; // to look for, the best first; null: the name itself
    bool isFixed;            // all letters are as wide
};

int32_t findIn(const std::vector<FaceEntry>& faces, const std::string& name)
{
    auto found = std::find_if(faces.begin(), faces.end(), [&](const FaceEntry& entry) {
        return strcasecmp(entry.name.c_str(), name.c_str()) == 0;
    });
    return found == faces.end() ? -1 : static_cast<int32_t>(found - faces.begin());
}

class FaceFiles
{
public:
    // Made on first use and kept.
    static FaceFiles& instance()
    {
        static FaceFiles& files = *new FaceFiles;
        return files;
    }

    const std::vector<FaceEntry>& own() const { return faces; }

    const std::vector<FaceEntry>& all()
    {
        if (!isComplete)
            addMachineFaces();
        isComplete = true;
        return faces;
    }

    // What the machine has for a face that isn't installed, as Liberation Sans for Arial. For names
    // of which it doesn't even know the kind there is none: -1.
    int32_t substituteFor(const std::string& name)
    {
        auto [place, isNew] = replaced.try_emplace(name, -1);
        if (isNew && isKnown(name)) {
            Pattern pattern(FcPatternCreate());
            addFamily(pattern, hostText(name).c_str());
            FcPatternAddBool(pattern.get(), FC_SCALABLE, FcTrue);
            place->second = findIn(all(), familyOf(bestMatch(pattern)));
        }
        return place->second;
    }

    const FaceFile& open(int32_t face, bool bold, bool italic)
    {
        auto [place, isNew] = opened.try_emplace({face, bold, italic});
        if (isNew)
            place->second = find(faces[static_cast<size_t>(face)], bold, italic);
        return place->second;
    }

    // Emoji come in colours and all else in letters, as far as there are fonts for that.
    FT_Face findWith(char32_t character)
    {
        constexpr char32_t firstEmoji = 0x1F000;
        auto [place, isNew] = found.try_emplace(character);
        if (!isNew)
            return place->second;
        if (const Script* script = scriptOf(character))
            place->second = findFor(*script, character);
        if (!place->second && character >= firstEmoji)
            place->second = findWith(character, true);
        if (!place->second)
            place->second = findWith(character, false);
        return place->second;
    }
    FT_Face findEmojiWith(char32_t character)
    {
        FT_Face face = findWith(character, true);
        return face && FT_HAS_COLOR(face) ? face : nullptr;
    }

private:
    FaceFiles() { FT_Init_FreeType(&library); }

    static void addFamily(const Pattern& pattern, const char* family)
    {
        FcPatternAddString(pattern.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>(family));
    }

    static std::string familyOf(const Pattern& pattern, int place = 0)
    {
        FcChar8* family = nullptr;
        const bool isThere = pattern && FcPatternGetString(pattern.get(), FC_FAMILY, place,
                                                           &family) == FcResultMatch;
        return isThere ? processText(reinterpret_cast<const char*>(family)) : std::string();
    }

    static Pattern bestMatch(const Pattern& pattern)
    {
        FcConfigSubstitute(nullptr, pattern.get(), FcMatchPattern);
        FcDefaultSubstitute(pattern.get());
        FcResult result;
        return Pattern(FcFontMatch(nullptr, pattern.get(), &result));
    }

    // What the machine would look for in place of a face, when a kind is asked for, too.
    static std::vector<std::string> insteadOf(const std::string& name, const char* kind)
    {
        Pattern pattern(FcPatternCreate());
        addFamily(pattern, hostText(name).c_str());
        addFamily(pattern, kind);
        FcConfigSubstitute(nullptr, pattern.get(), FcMatchPattern);
        std::vector<std::string> families;
        for (std::string family; !(family = familyOf(pattern, std::ssize(families))).empty();)
            families.push_back(family);
        std::erase(families, name);
        return families;
    }

    // A name that the machine knows brings others along, or at least its own kind.
    static bool isKnown(const std::string& name)
    {
        constexpr const char* kinds[] = {"monospace", "serif"};
        return !name.empty() && std::ranges::any_of(kinds, [&](const char* kind) {
            return insteadOf(name, kind) != insteadOf("?", kind);
        });
    }

    FT_Face knownWith(char32_t character, bool inColor) const
    {
        for (FT_Face face : substitutes[inColor])
            if (FT_Get_Char_Index(face, character))
                return face;
        return nullptr;
    }

    // The file that has the character, or most letters of several. What else lies between those,
    // some fonts have by chance.
    FT_Face openWith(char32_t first, char32_t last, bool inColor)
    {
        Pattern pattern(FcPatternCreate());
        if (inColor)
            addFamily(pattern, "emoji");
        FcCharSet* characters = FcCharSetCreate();
        for (char32_t character = first; character <= last; ++character)
            if (first == last || isLetter(character) || isSign(character))
                FcCharSetAddChar(characters, character);
        FcPatternAddCharSet(pattern.get(), FC_CHARSET, characters);
        FcCharSetDestroy(characters);
        return openMatch(pattern).face;
    }

    // A font is asked for with all letters of its script: one that only has those seen so far would
    // give way to another within a sentence.
    FT_Face findFor(const Script& script, char32_t letter)
    {
        auto [place, isNew] = ofScripts.try_emplace(&script);
        if (isNew)
            place->second = openWith(script.first, script.last, false);
        return place->second && FT_Get_Char_Index(place->second, letter) ? place->second : nullptr;
    }

    FT_Face findWith(char32_t character, bool inColor)
    {
        if (FT_Face known = knownWith(character, inColor))
            return known;
        FT_Face face = openWith(character, character, inColor);
        const bool isFound = face && FT_Get_Char_Index(face, character);
        // There may be only one of the other kind.
        FT_Face known = isFound ? knownWith(character, FT_HAS_COLOR(face)) : nullptr;
        if (!isFound || known) {
            FT_Done_Face(face);
            return known;
        }
        substitutes[FT_HAS_COLOR(face)].push_back(face);
        return face;
    }

    void addMachineFaces()
    {
        Pattern pattern(FcPatternCreate());
        FcPatternAddBool(pattern.get(), FC_SCALABLE, FcTrue);
        FcPatternAddBool(pattern.get(), FC_OUTLINE, FcTrue); // not pictures, as emoji are
        FcObjectSet* wanted = FcObjectSetBuild(FC_FAMILY, FC_SPACING, nullptr);
        FcFontSet* found = FcFontList(nullptr, pattern.get(), wanted);
        std::map<std::string, bool> families; // and whether they are fixed
        for (int i = 0; found && i < found->nfont; ++i) {
            FcChar8* family = nullptr;
            int spacing = FC_PROPORTIONAL;
            FcPatternGetInteger(found->fonts[i], FC_SPACING, 0, &spacing);
            if (FcPatternGetString(found->fonts[i], FC_FAMILY, 0, &family) == FcResultMatch)
                families[reinterpret_cast<const char*>(family)] |= spacing >= FC_MONO;
        }
        if (found)
            FcFontSetDestroy(found);
        FcObjectSetDestroy(wanted);
        for (const auto& [name, isFixed] : families)
            faces.push_back({processText(name), {}, isFixed});
    }

    FaceFile find(const FaceEntry& entry, bool bold, bool italic)
    {
        Pattern pattern(FcPatternCreate());
        if (entry.families[0])
            for (const char* family : entry.families)
                addFamily(pattern, family);
        else
            addFamily(pattern, hostText(entry.name).c_str());
        FcPatternAddInteger(pattern.get(), FC_WEIGHT, bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
        FcPatternAddInteger(pattern.get(), FC_SLANT, italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
        FcPatternAddBool(pattern.get(), FC_SCALABLE, FcTrue);
        const FaceFile found = openMatch(pattern);
        if (!found.face && !std::exchange(isLackTold, true))
            fputs("No fonts are installed: texts stay invisible. "
                  "Install fonts-liberation2 or others.\n",
                  stderr);
        return found;
    }

    FaceFile openMatch(const Pattern& pattern)
    {
        const Pattern match = bestMatch(pattern);
        FcChar8* file = nullptr;
        if (!match || FcPatternGetString(match.get(), FC_FILE, 0, &file) != FcResultMatch)
            return {};
        int index = 0, weight = FC_WEIGHT_REGULAR, slant = FC_SLANT_ROMAN;
        FcPatternGetInteger(match.get(), FC_INDEX, 0, &index);
        FcPatternGetInteger(match.get(), FC_WEIGHT, 0, &weight);
        FcPatternGetInteger(match.get(), FC_SLANT, 0, &slant);
        // What the file lacks may be there only as advice how to draw it.
        FcBool isThickened = FcFalse;
        FcMatrix* shape = nullptr;
        FcPatternGetBool(match.get(), FC_EMBOLDEN, 0, &isThickened);
        FcPatternGetMatrix(match.get(), FC_MATRIX, 0, &shape);

        FaceFile opened;
        opened.isBold = weight >= FC_WEIGHT_DEMIBOLD && !isThickened;
        opened.isItalic = slant != FC_SLANT_ROMAN && !(shape && shape->xy != 0);
        if (FT_New_Face(library, reinterpret_cast<const char*>(file), index, &opened.face))
            opened.face = nullptr;
        return opened;
    }

    // The first family of each is what the set-up installs.
    std::vector<FaceEntry> faces = {{"Courier", {"Liberation Mono", "monospace"}, true},
                                    {"Helv", {"Liberation Sans", "sans-serif"}, false},
                                    {"Tms Rmn", {"Liberation Serif", "serif"}, false}};
    bool isComplete = false, isLackTold = false;
    std::map<std::tuple<int32_t, bool, bool>, FaceFile> opened;
    std::map<std::string, int32_t> replaced; // faces that aren't installed
    std::vector<FT_Face> substitutes[2];     // fonts of letters, and those in colours
    std::map<const Script*, FT_Face> ofScripts;
    std::map<char32_t, FT_Face> found; // for characters that were asked for
    FT_Library library = nullptr;
};

}

int32_t faceCount() { return static_cast<int32_t>(FaceFiles::instance().all().size()); }

const std::string& faceName(int32_t face)
{
    return FaceFiles::instance().own()[static_cast<size_t>(face)].name;
}

bool isFixedFace(int32_t face)
{
    return FaceFiles::instance().own()[static_cast<size_t>(face)].isFixed;
}

int32_t findFace(std::string_view name)
{
    const std::string wanted(name);
    FaceFiles& files = FaceFiles::instance();
    const int32_t own = findIn(files.own(), wanted);
    if (own >= 0)
        return own;
    const int32_t installed = findIn(files.all(), wanted);
    return installed >= 0 ? installed : files.substituteFor(wanted);
}

FaceFile openFace(int32_t face, bool bold, bool italic)
{
    return FaceFiles::instance().open(face, bold, italic);
}

FT_Face findFaceWith(char32_t character) { return FaceFiles::instance().findWith(character); }
FT_Face findEmojiFaceWith(char32_t character)
{
    return FaceFiles::instance().findEmojiWith(character);
}

}
