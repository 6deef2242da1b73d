#include "platform/controls/text/textrows.h"
#include "platform/graphics/clusters.h"
#include "platform/graphics/letters.h"
#include "platform/graphics/wordstarts.h"
#include <algorithm>

// Where the row that begins at the position gives way to the next; the end when it doesn't.
static size_t rowEnd(std::string_view text, size_t start, size_t end, int32_t width,
                     graphics::WordStarts& words, const TextRows::Advance& advance)
{
    size_t lastPlace = 0;
    int32_t x = 0;
    char32_t before = 0;
    const std::string_view row = text.substr(start, end - start);
    for (std::string_view rest = row; !rest.empty();) {
        const size_t at = end - rest.size();
        const char32_t character = takeCharacter(rest);
        const bool isBlank = character == ' ' || character == '\t';
        if (words.isAt(at, character) || graphics::mayPart(before, character))
            lastPlace = at;
        before = character;
        x = advance(character, x, at);
        if (x > width && !isBlank && at > start) {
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

// The lines that begin from one position up to another, where a line begins; npos: up to the end.
void TextRows::layLines(std::string_view text, size_t from, size_t to, size_t line,
                        const Advance& advance, std::vector<Row>& laid) const
{
    size_t lineStart = from ? text.rfind('\n', from - 1) + 1 : 0; // npos + 1 is the beginning
    for (size_t start = from;; ++line) {
        const size_t lineEnd = text.find('\n', start);
        const size_t end = lineEnd == text.npos ? text.size() : lineEnd + 1;
        laid.push_back({start, line});
        graphics::WordStarts words(text, lineStart);
        for (size_t row = start; width;) {
            row = rowEnd(text, row, std::min(lineEnd, text.size()), width, words, advance);
            if (row >= std::min(lineEnd, text.size()))
                break;
            laid.push_back({row, line});
        }
        start = lineStart = end;
        if (lineEnd == text.npos || start >= to)
            return;
    }
}

void TextRows::lay(std::string_view text, int32_t newWidth, const Advance& advance)
{
    width = newWidth;
    length = text.size();
    rows.clear();
    layLines(text, 0, text.npos, 0, advance, rows);
}

TextRows::Change TextRows::change(std::string_view text, size_t position, size_t removed,
                                  size_t added, const Advance& advance)
{
    // In the old text: the rows that the change touches, and the first one behind its lines. What
    // is new may fit into the row above, and that may end with a word that came from one above it.
    constexpr size_t above = 2;
    const size_t line = lineOf(position), row = rowOf(position);
    const size_t first = std::max(firstRowOfLine(line), row - std::min(row, above));
    const size_t behind = firstRowOfLine(lineOf(position + removed) + 1);
    const bool isLast = behind == rows.size();
    const size_t oldLength = length;
    length = text.size();

    std::vector<Row> laid;
    const size_t to = isLast ? text.npos : rows[behind].start - removed + added;
    layLines(text, rows[first].start, to, line, advance, laid);
    if (!isLast) {
        const size_t lineShift = laid.back().line + 1 - rows[behind].line;
        for (size_t row = behind; row < rows.size(); ++row) {
            rows[row].start += length - oldLength;
            rows[row].line += lineShift;
        }
    }
    const auto at = rows.erase(rows.begin() + first, rows.begin() + behind);
    rows.insert(at, laid.begin(), laid.end());
    return {first, behind - first, laid.size()};
}

size_t TextRows::rowOf(size_t position) const
{
    const auto next = std::ranges::upper_bound(rows, position, {}, &Row::start);
    return static_cast<size_t>(next - rows.begin()) - 1;
}

size_t TextRows::firstRowOfLine(size_t line) const
{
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
