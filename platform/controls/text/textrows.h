// Where the rows of a text begin: at line ends and, when it is wrapped, between words before the
// width is used up. After a change only its own lines are looked at again.
#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

class TextRows
{
public:
    // How far a character reaches that begins so far from the row's left end, by its place in the
    // text.
    using Advance = std::function<int32_t(char32_t character, int32_t from, size_t at)>;
    struct Letters
    {
        Advance alone;
        // Of lines whose letters take their places from their neighbours, which takes longer.
        std::function<bool(std::string_view line)> areOrdered;
        Advance ordered;
        // Of bytes that are a letter or blank with this width in all other lines; else -1.
        std::array<int32_t, 256> widths;

        explicit Letters(Advance alone) : alone(std::move(alone)) { widths.fill(-1); }
    };

    // Width 0: no wrapping.
    void lay(std::string_view text, int32_t width, const Letters& letters);
    // The same text in the same letters.
    void layAgain(std::string_view text, int32_t width, const Letters& letters);
    // Rows that gave way to others.
    struct Change
    {
        size_t first, removed, added;
    };
    // The text has changed: some bytes from the position on gave way to others.
    Change change(std::string_view text, size_t position, size_t removed, size_t added,
                  const Letters& letters);

    // In a long text with ordered lines, most rows are only guessed until they are needed: so many
    // before and behind a position.
    bool hasGuesses() const { return isGuessed; }
    bool isKnown(size_t position, size_t reach) const;
    void find(std::string_view text, size_t position, size_t reach, const Letters& letters);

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
    enum : int32_t { UNKNOWN = -1, GUESSED = -2 };
    struct Row
    {
        size_t start;
        uint32_t line;
        int32_t width = UNKNOWN; // of a line that has room in one row
    };
    struct Line
    {
        size_t start, end; // without its line end
        uint32_t number;
    };

    void layLines(std::string_view text, size_t from, size_t to, uint32_t line,
                  const Letters& letters, bool mayGuess, std::vector<Row>& laid);
    void layLine(std::string_view text, const Line& line, size_t from, const Letters& letters,
                 bool mayGuess, std::vector<Row>& laid);
    void guessRows(const Line& line, std::vector<Row>& laid);
    void replaceRows(size_t first, size_t behind, const std::vector<Row>& laid);
    size_t firstRowOfLine(size_t line) const;
    std::pair<size_t, size_t> rowsAround(size_t position, size_t reach) const; // first and last

    std::vector<Row> rows{{0, 0}};
    size_t length = 0;
    int32_t width = 0;
    bool isGuessed = false;
    size_t knownBytes = 0, knownWidth = 0; // of ordered lines
};
