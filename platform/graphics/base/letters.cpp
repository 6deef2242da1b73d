/*
 * Answers questions about single characters, such as whether they are letters or signs, and where
 * a line may be parted, and joins letters with marks or strips them. Most answers come from the C
 * library with one fixed locale, the rest from tables in this code. withMark() reads
 * MARKED_LETTERS forwards to put a letter and a mark together, and withoutMarks() reads it
 * backwards, which lets beginsWith() find words with accents for somebody who types none.
 */
#include "platform/graphics/letters.h"
#include <locale.h>
#include <string_view>
#include <wctype.h>

namespace graphics {

static locale_t everyLanguage()
{
    // Made once and never freed. The locale that the program or the user has set plays no part in
    // the answers.
    static const locale_t only = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return only;
}

bool isLetter(char32_t character) { return iswalpha_l(character, everyLanguage()); }
bool isSign(char32_t character)
{
    static const wctype_t signs = wctype_l("combining", everyLanguage());
    // Below 0x300 only isUnseen() counts, and the library isn't asked.
    return isUnseen(character) || (character >= 0x300 && iswctype_l(static_cast<wint_t>(character),
                                                                    signs, everyLanguage()));
}
bool hasCase(char32_t character)
{
    // False for digits and for scripts without capitals, where both conversions give the character
    // back.
    return towlower_l(character, everyLanguage()) != towupper_l(character, everyLanguage());
}

constexpr char32_t FIRST_EAST_ASIAN = 0x2E80;
static bool isEastAsian(char32_t character)
{
    return (character >= FIRST_EAST_ASIAN && character < 0xA4D0) ||
           (character >= 0xF900 && character < 0xFB00) ||
           (character >= 0xFF00 && character < 0xFFE0) ||
           (character >= 0x20000 && character < 0x40000);
}

bool mayPart(char32_t before, char32_t behind)
{
    constexpr char32_t endOfSyllable = 0xF0B, unseenBlank = 0x200B; // in Tibetan, and in Khmer
    // A quick way out for most text: with before under 0xF0B and behind under 0x2E80, neither can
    // be East Asian and before can't be one of the two blanks, so the test below would fail
    // anyway.
    if (before < endOfSyllable && behind < FIRST_EAST_ASIAN)
        return false;
    constexpr std::u32string_view opening = U"([{‘“〈《「『【〔〖（［｛｢";
    constexpr std::u32string_view closing =
        U"!%),.:;?]}’”‥…、。々〉》」』】〕〗！％），．：；？］｝｡｣､･・ーぁぃぅぇぉっゃゅょゎ"
        U"ァィゥェォッャュョヮヵヶ";
    // One East Asian neighbour is enough to allow a break, unless it would leave an opening
    // bracket at the end of a row or put a closing one, a small kana or a sign at the start of the
    // next. So a line may part between 日 and 本, but not between 「 and 日 or between 本 and 。.
    return (isEastAsian(before) || isEastAsian(behind) || before == unseenBlank ||
            before == endOfSyllable) &&
           before > ' ' && behind > ' ' && opening.find(before) == opening.npos &&
           closing.find(behind) == closing.npos && !isSign(behind);
}

char32_t lowerCase(char32_t character) { return towlower_l(character, everyLanguage()); }

char32_t plainDigit(char32_t character)
{
    // Only the zeros are listed, as the other nine digits follow each of them in order: U+0663 is
    // 3 behind U+0660 and becomes '3'.
    constexpr std::u32string_view zeros = U"٠۰०০੦૦୦௦౦೦൦๐໐༠၀០᠐０";
    for (const char32_t zero : zeros)
        if (character >= zero && character < zero + 10)
            return character - zero + '0';
    return character;
}

// Behind each letter what it becomes.
static constexpr struct
{
    char32_t mark;
    // Pairs of a letter and the same letter with the mark, so the length has to be even. The first
    // of a pair may have a mark itself, as in ÜǛ, which lets marks be added one after the other.
    std::u32string_view letters;
} MARKED_LETTERS[] = {
    {0x0300, U"AÀEÈIÌOÒUÙaàeèiìoòuùÜǛüǜNǸnǹЕЀИЍеѐиѝĒḔēḕŌṐōṑWẀwẁÂẦâầĂẰăằÊỀêềÔỒôồƠỜơờƯỪưừYỲyỳ"},
    {0x0301, U"AÁEÉIÍOÓUÚYÝaáeéiíoóuúyýCĆcćLĹlĺNŃnńRŔrŕSŚsśZŹzźÜǗüǘGǴgǵÅǺåǻÆǼæǽØǾøǿΑΆΕΈΗΉΙΊ"
             U"ΟΌΥΎΩΏϊΐαάεέηήιίϋΰοόυύωώϒϓГЃКЌгѓкќÇḈçḉĒḖēḗÏḮïḯKḰkḱMḾmḿÕṌõṍŌṒōṓPṔpṕŨṸũṹWẂwẃÂẤ"
             U"âấĂẮăắÊẾêếÔỐôốƠỚơớƯỨưứ"},
    {0x0302, U"AÂEÊIÎOÔUÛaâeêiîoôuûCĈcĉGĜgĝHĤhĥJĴjĵSŜsŝWŴwŵYŶyŷZẐzẑẠẬạậẸỆẹệỌỘọộ"},
    {0x0303, U"AÃNÑOÕaãnñoõIĨiĩUŨuũVṼvṽÂẪâẫĂẴăẵEẼeẽÊỄêễÔỖôỗƠỠơỡƯỮưữYỸyỹ"},
    {0x0304, U"AĀaāEĒeēIĪiīOŌoōUŪuūÜǕüǖÄǞäǟȦǠȧǡÆǢæǣǪǬǫǭÖȪöȫÕȬõȭȮȰȯȱYȲyȳИӢиӣУӮуӯGḠgḡḶḸḷḹṚṜṛṝ"},
    {0x0306, U"AĂaăEĔeĕGĞgğIĬiĭOŎoŏUŬuŭУЎИЙийуўЖӁжӂАӐаӑЕӖеӗȨḜȩḝẠẶạặ"},
    {0x0307, U"CĊcċEĖeėGĠgġIİZŻzżAȦaȧOȮoȯBḂbḃDḊdḋFḞfḟHḢhḣMṀmṁNṄnṅPṖpṗRṘrṙSṠsṡŚṤśṥŠṦšṧṢṨṣṩTṪ"
             U"tṫWẆwẇXẊxẋYẎyẏſẛ"},
    {0x0308, U"AÄEËIÏOÖUÜaäeëiïoöuüyÿYŸΙΪΥΫιϊυϋϒϔЕЁІЇеёіїАӒаӓӘӚәӛЖӜжӝЗӞзӟИӤиӥОӦоӧӨӪөӫЭӬэӭУӰ"
             U"уӱЧӴчӵЫӸыӹHḦhḧÕṎõṏŪṺūṻWẄwẅXẌxẍtẗ"},
    {0x0309, U"AẢaảÂẨâẩĂẲăẳEẺeẻÊỂêểIỈiỉOỎoỏÔỔôổƠỞơởUỦuủƯỬưửYỶyỷ"},
    {0x030A, U"AÅaåUŮuůwẘyẙ"},
    {0x030B, U"OŐoőUŰuűУӲуӳ"},
    {0x030C, U"CČcčDĎdďEĚeěLĽlľNŇnňRŘrřSŠsšTŤtťZŽzžAǍaǎIǏiǐOǑoǒUǓuǔÜǙüǚGǦgǧKǨkǩƷǮʒǯjǰHȞhȟ"},
    {0x030F, U"AȀaȁEȄeȅIȈiȉOȌoȍRȐrȑUȔuȕѴѶѵѷ"},
    {0x0311, U"AȂaȃEȆeȇIȊiȋOȎoȏRȒrȓUȖuȗ"},
    {0x031B, U"OƠoơUƯuư"},
    {0x0323, U"BḄbḅDḌdḍHḤhḥKḲkḳLḶlḷMṂmṃNṆnṇRṚrṛSṢsṣTṬtṭVṾvṿWẈwẉZẒzẓAẠaạEẸeẹIỊiịOỌoọƠỢơợUỤuụ"
             U"ƯỰưựYỴyỵ"},
    {0x0324, U"UṲuṳ"},
    {0x0325, U"AḀaḁ"},
    {0x0326, U"SȘsșTȚtț"},
    {0x0327, U"CÇcçGĢgģKĶkķLĻlļNŅnņRŖrŗSŞsşTŢtţEȨeȩDḐdḑHḨhḩ"},
    {0x0328, U"AĄaąEĘeęIĮiįUŲuųOǪoǫ"},
    {0x032D, U"DḒdḓEḘeḙLḼlḽNṊnṋTṰtṱUṶuṷ"},
    {0x032E, U"HḪhḫ"},
    {0x0330, U"EḚeḛIḬiḭUṴuṵ"},
    {0x0331, U"BḆbḇDḎdḏKḴkḵLḺlḻNṈnṉRṞrṟTṮtṯZẔzẕhẖ"},
    {0x05B9, U"\u05D5\uFB4B"},
    {0x05BC, U"\u05D0\uFB30\u05D1\uFB31\u05D2\uFB32\u05D3\uFB33\u05D4\uFB34\u05D5\uFB35\u05D6\uFB36"
             U"\u05D8\uFB38\u05D9\uFB39\u05DA\uFB3A\u05DB\uFB3B\u05DC\uFB3C\u05DE\uFB3E\u05E0\uFB40"
             U"\u05E1\uFB41\u05E3\uFB43\u05E4\uFB44\u05E6\uFB46\u05E7\uFB47\u05E8\uFB48\u05E9\uFB49"
             U"\u05EA\uFB4A\uFB2A\uFB2C\uFB2B\uFB2D"},
    {0x05C1, U"\u05E9\uFB2A\uFB49\uFB2C"},
    {0x05C2, U"\u05E9\uFB2B\uFB49\uFB2D"},
    {0x3099, U"かがきぎくぐけげこごさざしじすずせぜそぞただちぢつづてでとどはばひびふぶへべ"
             U"ほぼうゔゝゞカガキギクグケゲコゴサザシジスズセゼソゾタダチヂツヅテデトドハバ"
             U"ヒビフブヘベホボウヴワヷヰヸヱヹヲヺヽヾ"},
    {0x309A, U"はぱひぴふぷへぺほぽハパヒピフプヘペホポ"},
};

// Syllables are numbered by their first strokes, then their vowels, then their last strokes.
static char32_t koreanSyllable(char32_t letter, char32_t strokes)
{
    constexpr char32_t firstLeading = 0x1100, leadings = 19, firstVowel = 0x1161, vowels = 21;
    constexpr char32_t noTrailing = 0x11A7, trailings = 28, syllables = 0xAC00;
    // The subtraction is unsigned: a character before the first one wraps to a huge number and
    // fails the comparison too. U+1112 and U+1161 give 18 and 0, hence 0xAC00 + 18 * 21 * 28 =
    // 0xD558.
    const char32_t leading = letter - firstLeading, vowel = strokes - firstVowel;
    if (leading < leadings && vowel < vowels)
        return syllables + (leading * vowels + vowel) * trailings;
    const char32_t syllable = letter - syllables, trailing = strokes - noTrailing;
    // Only a syllable without last strokes takes some: 0xD558 with U+11AB, which is 4 behind
    // noTrailing, becomes 0xD55C. A trailing of 0 would add nothing and is refused.
    const bool isOpen = syllable < leadings * vowels * trailings && syllable % trailings == 0;
    return isOpen && trailing > 0 && trailing < trailings ? letter + trailing : 0;
}

// Returns 0 if there is no single character for the two. Korean strokes go the same way as marks,
// so a syllable of three strokes is made in two calls.
char32_t withMark(char32_t letter, char32_t mark)
{
    if (const char32_t syllable = koreanSyllable(letter, mark))
        return syllable;
    for (const auto& marked : MARKED_LETTERS)
        if (marked.mark == mark)
            for (size_t i = 0; i < marked.letters.size(); i += 2)
                if (marked.letters[i] == letter)
                    return marked.letters[i + 1];
    return 0;
}

static char32_t withoutMarks(char32_t letter)
{
    // Pairs as in MARKED_LETTERS, for letters whose stroke or missing dot is no mark of its own
    // there.
    constexpr std::u32string_view strokes = U"dđhħiılłoø";
    for (size_t i = 1; i < strokes.size(); i += 2)
        if (strokes[i] == letter)
            return strokes[i - 1];
    for (const auto& marked : MARKED_LETTERS)
        for (size_t i = 1; i < marked.letters.size(); i += 2)
            if (marked.letters[i] == letter)
                return withoutMarks(marked.letters[i - 1]);
    return letter;
}

// Whether text starts with what was typed, regardless of capitals in text. Only text is put into
// small letters here, so typed has to come in them. An empty typed fits any text.
bool beginsWith(std::string_view text, std::string_view typed)
{
    while (!typed.empty()) {
        if (text.empty())
            return false;
        char32_t wanted = takeCharacter(typed);
        if (wanted == U'ı') // whose capital is an I
            wanted = 'i';
        const char32_t letter = lowerCase(takeCharacter(text));
        // Plain letters in typed also match those with marks, but not the other way round: "u"
        // finds "Über", while "ü" doesn't find "Uhr". All marks are removed at once, so "ê"
        // doesn't find "ệ". ASCII letters have none and skip the search through the tables.
        if (letter != wanted && (letter < 0x80 || withoutMarks(letter) != wanted))
            return false;
    }
    return true;
}

std::string lowerCase(std::string_view text)
{
    std::string result;
    while (!text.empty())
        result += textOfCharacter(lowerCase(takeCharacter(text)));
    return result;
}

}
