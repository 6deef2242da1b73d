// Where the rows of a text begin: at line ends and, when it is wrapped, between words before the
// width is used up. After a change only its own lines are looked at again.
#pragma once
#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

class TextRows
{
public:
    struct Row
    {
        size_t start, line;
    };
    // How far a character reaches that begins so far from the row's left end, by its place in the
    // text.
    using Advance = std::function<int32_t(char32_t character, int32_t from, size_t at)>;

    // Width 0: no wrapping.
    void lay(std::string_view text, int32_t width, const Advance& advance);
    // Rows that gave way to others.
    struct Change
    {
        size_t first, removed, added;
    };
    // The text has changed: some bytes from the position on gave way to others.
    Change change(std::string_view text, size_t position, size_t removed, size_t added,
                  const Advance& advance);

    size_t count() const { return rows.size(); }
    size_t lineCount() const { return rows.back().line + 1; }
    size_t start(size_t row) const { return rows[row].start; }
    size_t end(size_t row) const { return row + 1 < rows.size() ? rows[row + 1].start : length; }
    size_t rowOf(size_t position) const;
    size_t lineOf(size_t position) const { return rows[rowOf(position)].line; }
    // Of a line beyond the last one: the last.
    size_t startOfLine(size_t line) const;
    size_t endOfLine(size_t line) const; // behind its line end

private:
    void layLines(std::string_view text, size_t from, size_t to, size_t line,
                  const Advance& advance, std::vector<Row>& laid) const;
    size_t firstRowOfLine(size_t line) const;

    std::vector<Row> rows{{0, 0}};
    size_t length = 0;
    int32_t width = 0;
};
