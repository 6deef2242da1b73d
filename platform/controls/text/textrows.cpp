/*
 * Cuts a text into rows and keeps them in one list, ordered by start and by line, which the
 * searches at the end rely on. layLines parts the text at line feeds, layLine wraps a line, and
 * rowEnd finds where one row gives way. lay fills the list, layAgain adapts it to another width,
 * and change replaces the rows of touched lines and shifts those behind. Ordered lines may get
 * evenly spread guesses instead, which find replaces by measured rows around a position. The text
 * itself isn't kept, so callers must pass the one that belongs to the rows.
 */
#include "platform/controls/text/textrows.h"
#include "platform/graphics/clusters.h"
#include "platform/graphics/letters.h"
#include "platform/graphics/wordstarts.h"
#include <algorithm>

// Takes letters off a text that are as wide everywhere, as far as they have room. Answers how many.
static size_t takePlain(std::string_view& text, int32_t room, const TextRows::Letters& letters,
                        int32_t& x)
{
    // Past the room, the difference would become a huge unsigned number.
    if (x > room)
        return 0;
    // In a room of 50 with x at 20, letters 8 wide leave 22, 14 and 6 of 30: three are taken, and
    // x becomes 44.
    size_t count = 0;
    auto left = static_cast<uint32_t>(room - x);
    for (; count < text.size(); ++count) {
        const int32_t width = letters.widths[static_cast<unsigned char>(text[count])];
        if (static_cast<uint32_t>(width) > left) // as -1 is, too
            break;
        left -= static_cast<uint32_t>(width);
    }
    x = room - static_cast<int32_t>(left);
    text.remove_prefix(count);
    return count;
}

// Where the row that begins at the position gives way to the next; the end when it doesn't.
static size_t rowEnd(std::string_view text, size_t start, size_t end, int32_t width, bool isOrdered,
                     graphics::WordStarts& words, const TextRows::Letters& letters, int32_t& x)
{
    constexpr char32_t firstWithoutBlanks = 0xE00; // from here on rows may end behind letters
    // Where the row may be parted, as far as seen; up to start it means nowhere.
    size_t lastPlace = 0;
    x = 0;
    char32_t before = 0;
    const std::string_view row = text.substr(start, end - start);
    for (std::string_view rest = row; !rest.empty();) {
        const bool isPlain = !isOrdered && before < firstWithoutBlanks;
        const size_t plain = isPlain ? takePlain(rest, width, letters, x) : 0;
        const size_t at = end - rest.size();
        if (plain) {
            const std::string_view taken = text.substr(at - plain, plain);
            // The whole run has room, so only its last blank matters.
            if (const size_t blank = taken.rfind(' '); blank != taken.npos)
                lastPlace = at - plain + blank + 1;
            before = static_cast<unsigned char>(taken.back());
            if (rest.empty())
                break;
        }
        const char32_t character = takeCharacter(rest);
        const bool isBlank = character == ' ' || character == '\t';
        if (words.isAt(at, character) || graphics::mayPart(before, character))
            lastPlace = at;
        before = character;
        x = (isOrdered ? letters.ordered : letters.alone)(character, x, at);
        // Blanks may hang over the edge instead of beginning a row. The first character stays in
        // any case, or the row would be empty and the loop in layLine would not advance.
        if (x > width && !isBlank && at > start) {
            // A word wider than the row is parted before the cluster that ran over.
            if (lastPlace <= start)
                lastPlace = start + graphics::clusterStart(row, at - start);
            if (lastPlace > start)
                return lastPlace;
            rest = row; // the first one has no room, but it isn't parted
            graphics::takeCluster(rest);
        }
        if (isBlank)
            lastPlace = end - rest.size();
    }
    return end;
}

// As many as lines of this length have, but no more than letters.
void TextRows::guessRows(const Line& line, std::vector<Row>& laid)
{
    const size_t size = line.end - line.start;
    // The mean width of measured ordered text stands in for measuring: with 160000 on 20000 bytes,
    // 1000 bytes at width 400 make 20 full rows, so 21 in all. layLine comes here only when
    // knownBytes isn't 0.
    const size_t full = size * knownWidth / knownBytes / static_cast<size_t>(width);
    // The limit keeps the starts apart: 2 bytes get at most the starts 0 and 1.
    const size_t count = std::min(full, size / 2) + 1;
    for (size_t row = 0; row < count; ++row)
        laid.push_back({line.start + size * row / count, line.number, GUESSED});
    isGuessed = true;
}

// Lays a line from one of its rows on. A guess covers the line from its start, so callers allow it
// only when from is that start.
void TextRows::layLine(std::string_view text, const Line& line, size_t from, const Letters& letters,
                       bool mayGuess, std::vector<Row>& laid)
{
    constexpr size_t enoughBytes = 0x4000;
    const std::string_view whole = text.substr(line.start, line.end - line.start);
    const bool isOrdered = width && letters.areOrdered && letters.areOrdered(whole);
    if (isOrdered && mayGuess && knownBytes > enoughBytes)
        return guessRows(line, laid);

    // An empty line has a row, too.
    laid.push_back({from, line.number});
    if (!width)
        return;
    const size_t before = laid.size();
    graphics::WordStarts words(text, line.start);
    int32_t x = 0;
    for (size_t row = from;
         (row = rowEnd(text, row, line.end, width, isOrdered, words, letters, x)) < line.end;)
        laid.push_back({row, line.number});
    const size_t more = laid.size() - before;
    // Only a line measured from its start in a single row has a width that layAgain can compare.
    if (!more && from == line.start)
        laid.back().width = x;
    if (isOrdered) {
        // Rows that gave way count with the full width, the last one with what it used: two of 400
        // and one of 120 make 920.
        knownBytes += line.end - from;
        knownWidth += more * static_cast<size_t>(width) + static_cast<size_t>(x);
    }
}

// The lines that begin from one position up to another, where a line begins; npos: up to the end.
void TextRows::layLines(std::string_view text, size_t from, size_t to, uint32_t line,
                        const Letters& letters, bool mayGuess, std::vector<Row>& laid)
{
    size_t lineStart = from ? text.rfind('\n', from - 1) + 1 : 0; // npos + 1 is the beginning
    for (size_t start = from;; ++line) {
        // After a final line feed one more round lays an empty line: two letters and a line feed
        // give rows at 0 and 3.
        const size_t lineEnd = text.find('\n', start);
        const size_t end = std::min(lineEnd, text.size());
        layLine(text, {lineStart, end, line}, start, letters, mayGuess, laid);
        start = lineStart = end + 1;
        if (lineEnd == text.npos || start >= to)
            return;
    }
}

void TextRows::lay(std::string_view text, int32_t newWidth, const Letters& letters)
{
    width = newWidth;
    length = text.size();
    isGuessed = false;
    // The averages belong to the old letters. layAgain keeps them, as its letters are the same.
    knownBytes = knownWidth = 0;
    rows.clear();
    layLines(text, 0, text.npos, 0, letters, true, rows);
}

// Lines that had room in one row and have it still need no other look.
void TextRows::layAgain(std::string_view text, int32_t newWidth, const Letters& letters)
{
    width = newWidth;
    isGuessed = false;
    std::vector<Row> laid;
    laid.reserve(rows.size());
    for (size_t row = 0; row < rows.size();) {
        const Row first = rows[row++];
        while (row < rows.size() && rows[row].line == first.line)
            ++row;
        const size_t end = row < rows.size() ? rows[row].start - 1 : length;
        // UNKNOWN and GUESSED are negative, so wrapped and guessed lines are laid anew.
        if (first.width >= 0 && first.width <= width)
            laid.push_back(first);
        else
            layLine(text, {first.start, end, first.line}, first.start, letters, true, laid);
    }
    rows = std::move(laid);
}

void TextRows::replaceRows(size_t first, size_t behind, const std::vector<Row>& laid)
{
    const auto at = rows.erase(rows.begin() + first, rows.begin() + behind);
    rows.insert(at, laid.begin(), laid.end());
}

TextRows::Change TextRows::change(std::string_view text, size_t position, size_t removed,
                                  size_t added, const Letters& letters)
{
    // In the old text: the rows that the change touches, and the first one behind its lines. What
    // is new may fit into the row above, and that may end with a word that came from one above it.
    constexpr size_t above = 2, smallChange = 0x1000;
    // The rows still describe the old text, but nothing before the position has moved.
    const size_t line = lineOf(position), row = rowOf(position);
    const size_t start = firstRowOfLine(line);
    // A guessed row is no place to begin from, and guessing after a large insertion needs the
    // line's start.
    const bool isWhole = rows[row].width == GUESSED || added > smallChange;
    const size_t first = isWhole ? start : std::max(start, row - std::min(row, above));
    const size_t behind = firstRowOfLine(lineOf(position + removed) + 1);
    const bool isLast = behind == rows.size();
    const size_t oldLength = length;
    length = text.size();
    if (removed == oldLength)
        knownBytes = knownWidth = 0;

    std::vector<Row> laid;
    // Where the first untouched line begins now: 100 with 5 bytes removed and 8 added becomes 103.
    const size_t to = isLast ? text.npos : rows[behind].start - removed + added;
    layLines(text, rows[first].start, to, rows[first].line, letters, added > smallChange, laid);
    if (!isLast) {
        // The differences may wrap around as unsigned numbers and still add up: with one line
        // fewer, 5 - 6 added to 6 gives 5.
        const uint32_t lineShift = laid.back().line + 1 - rows[behind].line;
        for (size_t row = behind; row < rows.size(); ++row) {
            rows[row].start += length - oldLength;
            rows[row].line += lineShift;
        }
    }
    replaceRows(first, behind, laid);
    return {first, behind - first, laid.size()};
}

std::pair<size_t, size_t> TextRows::rowsAround(size_t position, size_t reach) const
{
    // Cut off at both ends of the list: of 10 rows, row 2 with a reach of 5 gives 0 to 7.
    const size_t row = rowOf(position);
    return {row - std::min(row, reach), std::min(row + reach, rows.size() - 1)};
}

bool TextRows::isKnown(size_t position, size_t reach) const
{
    const auto [first, last] = rowsAround(position, reach);
    return std::none_of(rows.begin() + first, rows.begin() + last + 1,
                        [](const Row& row) { return row.width == GUESSED; });
}

void TextRows::find(std::string_view text, size_t position, size_t reach, const Letters& letters)
{
    // Measuring changes the number of rows, so other guessed ones may come within reach. Each
    // round makes whole lines known, so this ends.
    while (!isKnown(position, reach)) {
        const auto [first, last] = rowsAround(position, reach);
        const size_t from = firstRowOfLine(rows[first].line);
        const size_t behind = firstRowOfLine(rows[last].line + 1);
        const size_t to = behind < rows.size() ? rows[behind].start : text.npos;
        std::vector<Row> laid;
        layLines(text, rows[from].start, to, rows[from].line, letters, false, laid);
        replaceRows(from, behind, laid);
    }
}

size_t TextRows::rowOf(size_t position) const
{
    // The first row starts at 0, so one is found for each position. With starts 0, 10 and 20,
    // position 10 has 20 as next and lies in row 1.
    const auto next = std::ranges::upper_bound(rows, position, {}, &Row::start);
    return static_cast<size_t>(next - rows.begin()) - 1;
}

size_t TextRows::firstRowOfLine(size_t line) const
{
    // Beyond the last line this is the number of rows, which callers test for.
    const auto first = std::ranges::lower_bound(rows, line, {}, &Row::line);
    return static_cast<size_t>(first - rows.begin());
}

size_t TextRows::startOfLine(size_t line) const
{
    return rows[firstRowOfLine(std::min(line, lineCount() - 1))].start;
}

size_t TextRows::endOfLine(size_t line) const
{
    const size_t next = firstRowOfLine(line + 1);
    return next < rows.size() ? rows[next].start : length;
}
