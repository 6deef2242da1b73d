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
    // A carriage return and whatever isSign accepts add no width. So "abc\r\nd" in width 3 keeps
    // its line end on the row that "abc" has already filled.
    const bool hasWidth = character != '\r' && !graphics::isSign(character);
    // From 1 a tab goes to 4, and from 4 on to 8, so it never has a width of zero.
    return character == '\t' ? (from / 4 + 1) * 4 : from + hasWidth;
}

static const TextRows::Letters LETTERS(advance);

// "0ab |0c |1d": each row with its line's number.
static std::string shown(const TextRows& rows, const std::string& text)
{
    std::string all;
    // A line's number comes back on its further rows, which tells a wrap from a line end:
    // "0abc|0def" is one line, "0a|1b" two. What rows.end() counts to the row is shown too, blanks
    // and line ends included.
    for (size_t row = 0; row < rows.count(); ++row)
        all += (row ? "|" : "") + std::to_string(rows.lineOf(rows.start(row))) +
               text.substr(rows.start(row), rows.end(row) - rows.start(row));
    return all;
}

TEST("rows end at line ends and, when wrapped, behind blanks")
{
    // Width 0 means no wrapping. Blanks may hang over the edge: in "one  \ttwo" with width 5 the
    // blanks end at 5 and the tab at 8, yet the row takes them all and "two" begins the next. A
    // text that ends in a line end has an empty last row.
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
        rows.lay(c.text, c.width, LETTERS);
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
        rows.lay(text, width, LETTERS);
        for (int i = 0; i < 3000; ++i) {
            // Positions and lengths are bytes, so an edit may cut a character of several bytes in
            // two. The rows have to agree with fresh ones for such text as well.
            const size_t position = random() % (text.size() + 1);
            // Up to 80 bytes an edit removes at most two, so the text grows; above that it may
            // remove up to 39, which keeps it short. The second remainder stops the removal at the
            // end of the text.
            const size_t most = text.size() > 80 ? 40 : 3;
            const size_t removed = random() % most % (text.size() - position + 1);
            const std::string added = pieces[random() % std::size(pieces)];
            text.replace(position, removed, added);
            // The text is changed first: change() gets the new text, with the number of bytes that
            // went and that came at the position.
            rows.change(text, position, removed, added.size(), LETTERS);
            TextRows fresh;
            fresh.lay(text, width, LETTERS);
            // The first difference ends the test, as later rounds would build on rows that are
            // already wrong.
            if (shown(rows, text) != shown(fresh, text)) {
                CHECK_EQUAL(shown(rows, text), shown(fresh, text));
                return;
            }
        }
    }
}

TEST("rows that are found later, and lines that keep their room, are as if all had been laid anew")
{
    // These widths must agree with advance(), because rows laid with quick are compared with rows
    // laid with LETTERS. The tab is left out of the table, since its width depends on where it
    // begins.
    TextRows::Letters quick = LETTERS;
    for (char letter = ' '; letter <= '~'; ++letter)
        quick.widths[static_cast<size_t>(letter)] = 1;
    quick.ordered = advance;
    quick.areOrdered = [](std::string_view line) { return line.find("ש") != line.npos; };

    std::mt19937 random(7);
    const char* pieces[] = {"a ",       "word ",  "longword", " \t", "über ",
                            "日本語。", "a日本 ", "שלום ",    "\n"};
    std::string text;
    while (text.size() < 60000)
        text += pieces[random() % std::size(pieces)];
    TextRows rows;
    rows.lay(text, 30, quick);
    // One object goes through all these widths, so each layAgain() starts from the rows of the
    // width before; the first is the width it was laid with.
    for (const int32_t width : {30, 31, 12, 0, 80, 3, 50}) {
        check::Case name(width);
        rows.layAgain(text, width, quick);
        CHECK_EQUAL(rows.hasGuesses(), width > 0);
        TextRows slow;
        slow.lay(text, width, LETTERS);
        for (const size_t position : {size_t{0}, text.size() / 2, text.size()}) {
            rows.find(text, position, 20, quick);
            // Row numbers may differ while rows further up are guessed, so each side looks up its
            // own row and the places around it are compared.
            const size_t row = rows.rowOf(position), wanted = slow.rowOf(position);
            for (size_t i = 0; i < 20; ++i) {
                CHECK_EQUAL(rows.start(row - std::min(row, i)),
                            slow.start(wanted - std::min(wanted, i)));
                CHECK_EQUAL(rows.end(std::min(row + i, rows.count() - 1)),
                            slow.end(std::min(wanted + i, slow.count() - 1)));
            }
        }
        // The bar of a text is right before its user has seen all of it.
        CHECK(rows.count() * 10 > slow.count() * 9 && rows.count() * 9 < slow.count() * 10);
        CHECK_EQUAL(rows.lineCount(), slow.lineCount());
        // With the whole text as the distance no guess is left, and the rows must be the same from
        // first to last.
        rows.find(text, 0, text.size(), quick);
        CHECK(shown(rows, text) == shown(slow, text));
    }
}
