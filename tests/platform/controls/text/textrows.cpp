// Not shown by the library, so they are compiled in.
#include "platform/controls/text/textrows.cpp"
#include "platform/graphics/base/clusters.cpp"
#include "platform/graphics/base/letters.cpp"
#include "platform/graphics/base/wordstarts.cpp"
#include "tests/check.h"
#include <random>
#include <string>

// Every letter is one wide; a tab reaches to the next multiple of four.
static int32_t advance(char32_t character, int32_t from, size_t)
{
    const bool hasWidth = character != '\r' && !graphics::isSign(character);
    return character == '\t' ? (from / 4 + 1) * 4 : from + hasWidth;
}

// "0ab |0c |1d": each row with its line's number.
static std::string shown(const TextRows& rows, const std::string& text)
{
    std::string all;
    for (size_t row = 0; row < rows.count(); ++row)
        all += (row ? "|" : "") + std::to_string(rows.lineOf(rows.start(row))) +
               text.substr(rows.start(row), rows.end(row) - rows.start(row));
    return all;
}

TEST("rows end at line ends and, when wrapped, behind blanks")
{
    const struct
    {
        int32_t width;
        const char *text, *rows;
    } cases[] = {
        {0, "", "0"},
        {0, "one two\nthree", "0one two\n|1three"},
        {0, "a\n\n", "0a\n|1\n|2"},
        {5, "one two", "0one |0two"},
        {5, "one  \ttwo\nx", "0one  \t|0two\n|1x"},
        {3, "abcdefg", "0abc|0def|0g"},
        {3, "ab cdefg h", "0ab |0cde|0fg |0h"},
        {4, "a\tb\n", "0a\t|0b\n|1"},
        {3, "abc\r\nd", "0abc\r\n|1d"},
        {1, "\xC3\xA4\xC3\xB6", "0\xC3\xA4|0\xC3\xB6"},
        {4, "ab 日本語です。次", "0ab 日|0本語で|0す。次"},
        {4, "日本「語」abc", "0日本|0「語」|0abc"},
        {9, "ที่นี่มีน้ำท่วมโรงเรียน 123", "0ที่นี่มีน้ำท่วม|0โรงเรียน |0123"},
        {3, "มีโรงเรียน", "0มี|0โรง|0เรีย|0น"},
        {2, "नमस्ते", "0नम|0स्ते"},
        {1, "👨\u200D👩\u200D👧🇩🇪 x", "0👨\u200D👩\u200D👧|0🇩🇪 |0x"},
    };
    for (const auto& c : cases) {
        TextRows rows;
        rows.lay(c.text, c.width, advance);
        CHECK_EQUAL(shown(rows, c.text), c.rows);
    }
}

TEST("after any change the rows are those of the new text")
{
    std::mt19937 random(7);
    const char* pieces[] = {"",     "a",    "\n",   "word ",   "two\nlines", "\r\n", "longword",
                            "\n\n", "日本", "語。", "โรงเรียน", "ที่",          "🇩🇪"};
    for (int32_t width : {0, 6}) {
        std::string text;
        TextRows rows;
        rows.lay(text, width, advance);
        for (int i = 0; i < 3000; ++i) {
            const size_t position = random() % (text.size() + 1);
            const size_t most = text.size() > 80 ? 40 : 3;
            const size_t removed = random() % most % (text.size() - position + 1);
            const std::string added = pieces[random() % std::size(pieces)];
            text.replace(position, removed, added);
            rows.change(text, position, removed, added.size(), advance);
            TextRows fresh;
            fresh.lay(text, width, advance);
            if (shown(rows, text) != shown(fresh, text)) {
                CHECK_EQUAL(shown(rows, text), shown(fresh, text));
                return;
            }
        }
    }
}
