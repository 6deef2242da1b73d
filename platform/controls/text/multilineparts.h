// What the files of the multi-line edit field share.
#pragma once
#include "platform/controls/common/scrolling.h"
#include "platform/controls/multilineedit.h"
#include "platform/controls/text/orderedline.h"
#include "platform/controls/text/textfield.h"
#include "platform/controls/text/textrows.h"
#include <array>
#include <optional>
#include <unordered_map>

namespace multiline {

constexpr int32_t UNKNOWN = -1;
enum : size_t { NOWHERE = SIZE_MAX, NO_LIMIT = SIZE_MAX };

// What gave way at a place, and how much came instead.
struct Change
{
    size_t position;
    std::string removed;
    size_t added;
    bool isTyped = false;
    uint32_t time = WinQueryMsgTime(0); // of what the user did that led to it
};

struct CharacterWidths
{
    CharacterWidths() { common.fill(UNKNOWN); }
    int32_t& operator[](char32_t character)
    {
        if (character < common.size())
            return common[character];
        return others.try_emplace(character, UNKNOWN).first->second;
    }

private:
    std::array<int32_t, 0x530> common; // of Latin, Greek and Cyrillic
    std::unordered_map<char32_t, int32_t> others;
};

struct RowWidth
{
    int32_t width = UNKNOWN;
    size_t row = 0;
};
using WidestRows = std::array<RowWidth, 2>; // of those that begin on the left, and on the right

// What the window shows until it is painted again.
struct Painted
{
    size_t top = 0;
    int32_t shift = 0;
    int32_t right = 0;                      // end of the text's area
    size_t firstMarked = 0, lastMarked = 0; // rows with the selection, and with the cursor
    bool hasHighLetters = false;            // which reach into the rows beside theirs
};

// What the user has written, how far it is scrolled, and what can be undone and made again.
struct Written
{
    EditedText edited;
    size_t top;
    int32_t shift;
    std::vector<Change> changes, undone;
};

struct MultiLineEdit : TextField
{
    MultiLineEdit() : TextField(MLS_READONLY, NO_LIMIT) {}

    std::vector<Change> changes; // that can be undone
    std::vector<Change> undone;  // that can be made again

    std::optional<FontAttributes> font; // set by message
    CharacterWidths widths;             // in the font
    int32_t lineHeight = UNKNOWN;
    bool needsHighRows = false;
    int32_t tabStop = 0; // 0: eight blanks

    TextRows rows;
    int32_t laidWidth = 0; // of the rows
    WidestRows widest;
    size_t top = 0;     // row
    size_t topWord = 0; // a position in it, which stays on top in rows of another width
    int32_t shift = 0;  // of the text to the left; less than 0 where rows begin at the right
    Painted painted;
    int32_t goal = UNKNOWN;  // where up and down are heading, from the row's left end
    size_t rowEnd = NOWHERE; // a cursor there stands behind that row, not in front of the next
    uint32_t formatFlags = FORMAT_MATCHWINDOW;
    PelSize formatSize{};

    uint32_t format = LINES_CRLF;
    char* buffer = nullptr; // the program's, touched only while it transfers text
    size_t bufferSize = 0;
    size_t halfLineEnd = NOWHERE; // a line end of which only the first byte is exported yet

    bool isFrozen = false; // shows no changes
    int32_t joins = 0;     // how many steps that belong together are being taken, in each other
    bool isReportDue = false;
    std::optional<Written> written; // while the program replaces all of it
    WindowHandle vertical = 0, horizontal = 0;

    bool hasScrolled() const { return top != painted.top || shift != painted.shift; }
    void showCursor(WindowHandle window) override;
    size_t positionAt(WindowHandle window, PelPoint point) override;
    bool useKey(WindowHandle window, const KeyStroke& stroke) override;
    bool isWrittenBy(const KeyStroke& stroke) const override;
    bool replaceSelection(WindowHandle window, std::string_view added,
                          bool isTyped = false) override;
    void replaceAll(WindowHandle window, std::string text) override;
    std::string kept(std::string_view text) const override;
    std::string copied(WindowHandle window) override;
};

inline MultiLineEdit& editOf(WindowHandle window) { return dataOf<MultiLineEdit>(window); }

// Knows how far text reaches. Only for characters that are new it has to open a space.
class Ruler
{
public:
    explicit Ruler(WindowHandle window) : window(window), edit(editOf(window)) {}

    int32_t lineHeight();
    // The place behind a character that begins at another, both from the row's left end.
    int32_t after(char32_t character, int32_t from);
    TextRows::Letters letters();
    int32_t widthOfRow(size_t row);
    uint32_t bidiOf(size_t row);
    bool isFromRight(size_t row) { return (bidiOf(row) & BIDI_ORIENTATION) == BIDI_FROM_RIGHT; }
    // Of a run, which spaces with these attributes draw.
    int32_t widthOf(std::string_view run, uint32_t bidi);
    // The beginning of a run that is seen in so much room.
    std::string_view seenPart(std::string_view run, uint32_t bidi, int32_t room);
    // Of a cursor in the row, from the row's left end.
    int32_t cursorAt(size_t row, size_t position);
    // The place between two characters that is nearest.
    size_t positionAt(size_t row, size_t to, int32_t x);
    // Where a part of the row is.
    std::vector<Span> spans(size_t row, size_t from, size_t to);

private:
    int32_t width(char32_t character);
    // From the start of a row, where all letters run from the left.
    int32_t measure(size_t from, size_t to);
    int32_t after(std::string_view text, int32_t from);
    // Where letters take their places from their neighbours.
    std::optional<OrderedLine> ordered(size_t row);
    std::optional<OrderedLine> ordered(std::string_view text, uint32_t bidi);
    SpaceHandle space();

    const WindowHandle window;
    MultiLineEdit& edit;
    std::optional<WindowSpace> opened;
};

// Up to a control character. Those part a row into texts that follow each other in its direction.
std::string_view firstRun(std::string_view text);

// Layout.
void selectFont(WindowHandle window, SpaceHandle space);
void measureAnew(WindowHandle window);
PelRect formatArea(WindowHandle window); // that the text is wrapped for
PelRect textArea(WindowHandle window);
// As the text, the width and the font are now. Numbers of rows hold until the cursor or the top row
// moves: in long texts others may then be found above them.
TextRows& rowsOf(WindowHandle window);
void putOnTop(WindowHandle window, size_t position); // the row that it is in
int32_t indentOf(WindowHandle window, size_t row);   // where the text isn't at the left
WidestRows widestOf(WindowHandle window, size_t from, size_t to);
Scrolling scrollingOf(WindowHandle window);
Scrolling sidewaysScrollingOf(WindowHandle window);
void scrollSideways(WindowHandle window, int32_t position);
void arrange(WindowHandle window);

void paint(WindowHandle window);
void show(WindowHandle window); // again, after a change
void showRows(WindowHandle window, size_t first, size_t last);
void showMarks(WindowHandle window); // after the cursor has moved

// The cursor.
void moveByRows(WindowHandle window, int32_t distance, bool selects);
void turnPage(WindowHandle window, bool isBack, bool selects);
size_t rowOfCursor(WindowHandle window);
// Where the cursor can stand at the row's end. Led there, it is seen in this row.
size_t rowStop(WindowHandle window, size_t row);

// The text. Changes are reported before these return.
bool undo(WindowHandle window);
bool redo(WindowHandle window);
void joinChanges(WindowHandle window, bool isStart);
void replaceText(WindowHandle window, size_t position, size_t removed, std::string_view added);
std::string exported(MultiLineEdit& edit, size_t from, size_t to); // in the present format
size_t takeImport(WindowHandle window, int32_t* position, size_t count);
size_t giveExport(WindowHandle window, int32_t* position, int32_t* count);
size_t withinText(const MultiLineEdit& edit, MessageWord position); // beyond the end is the end

}
