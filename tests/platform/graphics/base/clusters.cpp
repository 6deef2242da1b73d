// Not shown by the library, so they are compiled in.
#include "platform/graphics/base/clusters.cpp"
#include "check.h"
#include "platform/graphics/base/letters.cpp"

TEST("what users take for one character stays together")
{
    // The bars mark where clusters end; they are taken out before the text is split and set again
    // between the clusters found. In the last text only the a is valid UTF-8, and each broken byte
    // stands alone.
    for (const std::string_view parts : {
             "a|b|e\u0301|x\u0323\u0302|\t|\u0301|1|\r\n|\n|2",
             "น้ำ|ที่|เ|ก|ขฺ",                                     // Thai
             "क्षि|त|हि|न्दी|क्\u200C|ष|த்|தி|ශ්\u200Dරී|ශ්|ර|ខ្មែ|រ", // India and beside it
             "\u1112\u1161\u11AB|가\u11A8|각|가|\u1100",       // Korean, also in strokes
             "🇩🇪|🇫🇷|🇮|a|👨\u200D👩🏽\u200D👧|👧|5\uFE0F\u20E3|❤\uFE0F|"
             "❤",
             "\xE0|\xB8|\xFF|\xC3|a",
         }) {
        std::string text(parts);
        std::erase(text, '|');
        std::string found;
        for (std::string_view rest = text; !rest.empty();) {
            // Must be read before takeCluster shortens rest: with 5 bytes in all and 3 left, the
            // cluster starts at 2.
            const size_t start = text.size() - rest.size();
            const std::string_view cluster = graphics::takeCluster(rest);
            for (size_t i = 0; i < cluster.size(); ++i)
                CHECK_EQUAL(graphics::clusterStart(text, start + i), start);
            found += (found.empty() ? "" : "|") + std::string(cluster);
        }
        CHECK_EQUAL(found, std::string(parts));
    }
}

TEST("strokes of Korean become syllables")
{
    CHECK(graphics::withMark(U'ᄒ', U'ᅡ') == U'하');
    CHECK(graphics::withMark(U'하', U'ᆫ') == U'한');
    // A syllable that has its final takes no second one, and U+11A7 lies just before the first
    // final, U+11A8.
    CHECK(!graphics::withMark(U'한', U'ᆫ') && !graphics::withMark(U'가', U'\u11A7'));
}
