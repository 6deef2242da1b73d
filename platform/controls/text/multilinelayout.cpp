// Where the text and its parts are, and how the cursor moves through them.
#include "platform/controls/text/multilineparts.h"
#include "platform/graphics/letters.h"
#include "platform/kernel/characters.h"
#include <algorithm>
#include <array>
#include <utility>

namespace multiline {

void selectFont(WindowHandle window, SpaceHandle space)
{
    constexpr int32_t id = 1;
    const auto& font = editOf(window).font;
    if (font && GpiCreateLogFont(space, "", id, &*font))
        GpiSetCharSet(space, id);
}

int32_t Ruler::lineHeight()
{
    if (edit.lineHeight == UNKNOWN)
        edit.lineHeight = rowHeight(space(), edit.needsHighRows);
    return edit.lineHeight;
}

int32_t Ruler::after(char32_t character, int32_t from)
{
    if (character != '\t')
        return from + width(character);
    if (edit.tabStop)
        return (from / edit.tabStop + 1) * edit.tabStop;
    // Words that end just before a stop would touch what follows.
    const int32_t blank = std::max(width(' '), 1), stop = 8 * blank;
    return ((from + blank - 1) / stop + 1) * stop;
}

TextRows::Letters Ruler::letters()
{
    const uint32_t attributes = WinQueryWindowULong(window, QWL_BIDI);
    TextRows::Letters letters(
        [this](char32_t character, int32_t from, size_t) { return after(character, from); });
    letters.areOrdered = [=](std::string_view line) {
        return graphics::needsOrder(line, attributes);
    };
    // Letters that take their form from their neighbours are measured with their whole line.
    letters.ordered = [=, this, line = std::optional<OrderedLine>(), start = size_t{0},
                       end = size_t{0}](char32_t character, int32_t from, size_t at) mutable {
        if (at < start || at >= end) {
            std::string_view rest = std::string_view(edit.edited.text).substr(at);
            rest = rest.substr(0, rest.find('\n'));
            start = at;
            end = at + rest.size() + 1;
            line = ordered(rest, bidiOfRows(rest.data(), attributes));
        }
        return line && character != '\t' ? from + line->widthAt(at - start)
                                         : after(character, from);
    };
    for (char32_t character = ' '; character < 0x7F; ++character)
        letters.widths[character] = width(character);
    return letters;
}

std::string_view firstRun(std::string_view text)
{
    const auto end = std::ranges::find_if(text, [](char c) { return c >= 0 && c < ' '; });
    return text.substr(0, static_cast<size_t>(end - text.begin()));
}

int32_t Ruler::measure(size_t from, size_t to)
{
    return after(std::string_view(edit.edited.text).substr(from, to - from), 0);
}

int32_t Ruler::after(std::string_view text, int32_t from)
{
    while (!text.empty())
        from = after(takeCharacter(text), from);
    return from;
}

uint32_t Ruler::bidiOf(size_t row)
{
    const size_t line = edit.rows.startOfLine(edit.rows.lineOf(edit.rows.start(row)));
    return bidiOfRows(&edit.edited.text[line], WinQueryWindowULong(window, QWL_BIDI));
}

int32_t Ruler::widthOf(std::string_view run, uint32_t bidi)
{
    if (!graphics::needsOrder(run, bidi))
        return after(run, 0);
    setSpaceBidi(space(), bidi);
    return labelSize(space(), std::string(run).c_str()).cx;
}

std::string_view Ruler::seenPart(std::string_view run, uint32_t bidi, int32_t room)
{
    if (graphics::needsOrder(run, bidi))
        return run;
    std::string_view rest = run;
    for (int32_t x = 0; !rest.empty() && x < room;)
        x = after(takeCharacter(rest), x);
    return run.substr(0, run.size() - rest.size());
}

std::optional<OrderedLine> Ruler::ordered(size_t row)
{
    const size_t start = edit.rows.start(row);
    const std::string_view text = edit.edited.text;
    return ordered(text.substr(start, edit.rows.end(row) - start), bidiOf(row));
}

std::optional<OrderedLine> Ruler::ordered(std::string_view rest, uint32_t bidi)
{
    if (!graphics::needsOrder(rest, bidi))
        return {};
    setSpaceBidi(space(), bidi);
    while (rest.ends_with('\n') || rest.ends_with('\r'))
        rest.remove_suffix(1);
    OrderedLine line(isReadFromRight(bidi));
    while (!rest.empty()) {
        const std::string_view run = firstRun(rest);
        line.append(space(), run);
        rest.remove_prefix(run.size());
        if (!rest.empty()) {
            const int32_t x = line.width();
            line.appendGap(after(takeCharacter(rest), x) - x);
        }
    }
    return line;
}

int32_t Ruler::widthOfRow(size_t row)
{
    if (const auto line = ordered(row))
        return line->width();
    return measure(edit.rows.start(row), edit.rows.end(row));
}

int32_t Ruler::cursorAt(size_t row, size_t position)
{
    const size_t start = edit.rows.start(row);
    if (const auto line = ordered(row))
        return line->cursorAt(position - start);
    return measure(start, position);
}

std::vector<Span> Ruler::spans(size_t row, size_t from, size_t to)
{
    const size_t start = edit.rows.start(row);
    if (const auto line = ordered(row))
        return line->spans(from - start, to - start);
    return {{measure(start, from), measure(start, to)}};
}

size_t Ruler::positionAt(size_t row, size_t to, int32_t x)
{
    const size_t from = edit.rows.start(row);
    if (const auto line = ordered(row))
        return std::min(from + line->positionAt(x), to);
    std::string_view rest = std::string_view(edit.edited.text).substr(from, to - from);
    for (int32_t left = 0; !rest.empty();) {
        const size_t at = to - rest.size();
        const int32_t right = after(takeCharacter(rest), left);
        if (x < (left + right) / 2)
            return at;
        left = right;
    }
    return to;
}

int32_t Ruler::width(char32_t character)
{
    int32_t& width = edit.widths[character];
    if (width == UNKNOWN)
        width = character < ' ' || character == 0x7F
                    ? 0
                    : labelSize(space(), textOfCharacter(character).c_str()).cx;
    return width;
}

SpaceHandle Ruler::space()
{
    if (!opened) {
        opened.emplace(window);
        selectFont(window, *opened);
    }
    return *opened;
}

static PelRect insideFrame(WindowHandle window)
{
    const PelSize size = windowSize(window);
    const int32_t edge = hasStyle(window, MLS_BORDER) ? scaled(1) + 1 : 0;
    return {edge, edge, std::max(size.cx - edge, edge), std::max(size.cy - edge, edge)};
}

// Without the scroll bars and some room at the sides, and no higher than the program has it.
PelRect formatArea(WindowHandle window)
{
    PelRect area = insideFrame(window);
    const int32_t padding = scaled(3);
    area.left += padding;
    area.top -= hasStyle(window, MLS_BORDER) ? scaled(1) : 0;
    area.right -= padding + (hasStyle(window, MLS_VSCROLL) ? lookMetric(SV_CXVSCROLL) : 0);
    area.bottom += hasStyle(window, MLS_HSCROLL) ? lookMetric(SV_CYHSCROLL) : 0;
    const MultiLineEdit& edit = editOf(window);
    if (edit.formatFlags & FORMAT_HEIGHT && edit.formatSize.cy > 0)
        area.bottom = std::max(area.bottom, area.top - edit.formatSize.cy);
    return {area.left, std::min(area.bottom, area.top), std::max(area.right, area.left), area.top};
}

static int32_t visibleRows(WindowHandle window)
{
    return heightOf(formatArea(window)) / Ruler(window).lineHeight();
}

// With the room of a scroll bar that there is no need for.
PelRect textArea(WindowHandle window)
{
    PelRect area = formatArea(window);
    if (hasStyle(window, MLS_VSCROLL) && !scrollingOf(window).last)
        area.right += lookMetric(SV_CXVSCROLL);
    return area;
}

// Without the cursor behind the text.
static int32_t roomIn(const PelRect& area) { return std::max(widthOf(area) - scaled(1), 0); }
static int32_t roomFor(WindowHandle window) { return roomIn(textArea(window)); }

// 0: not at all.
static int32_t wrapWidth(WindowHandle window)
{
    const MultiLineEdit& edit = editOf(window);
    if (!hasStyle(window, MLS_WORDWRAP))
        return 0;
    const bool isOwn = !(edit.formatFlags & FORMAT_MATCHWINDOW) && edit.formatSize.cx > 0;
    return isOwn ? edit.formatSize.cx : roomIn(formatArea(window));
}

// The text that the user reads stays on top, in whatever rows.
template <class Lay>
static void layRows(WindowHandle window, const Lay& lay)
{
    MultiLineEdit& edit = editOf(window);
    const TextRows& rows = edit.rows;
    edit.top = std::min(edit.top, rows.count() - 1);
    if (!edit.top || rows.rowOf(edit.topWord) != edit.top)
        edit.topWord = rows.start(edit.top);
    lay(Ruler(window).letters());
    edit.top = rows.rowOf(edit.topWord);
}

// Those in sight, around the cursor and at the end, with all that keys lead to from there.
static void findRows(WindowHandle window)
{
    MultiLineEdit& edit = editOf(window);
    TextRows& rows = edit.rows;
    const auto reach = 2 * static_cast<size_t>(visibleRows(window) + 1);
    const auto places = [&] {
        const size_t top = rows.start(std::min(edit.top, rows.count() - 1));
        return std::array{top, edit.edited.cursor, edit.edited.text.size()};
    };
    const auto isKnown = [&](size_t place) { return rows.isKnown(place, reach); };
    while (!std::ranges::all_of(places(), isKnown)) {
        layRows(window, [&](const TextRows::Letters& letters) {
            for (const size_t place : places())
                rows.find(edit.edited.text, place, reach, letters);
        });
        show(window);
    }
}

TextRows& rowsOf(WindowHandle window)
{
    MultiLineEdit& edit = editOf(window);
    const int32_t width = wrapWidth(window), before = std::exchange(edit.laidWidth, width);
    if (before != width) {
        layRows(window, [&](const TextRows::Letters& letters) {
            before == UNKNOWN ? edit.rows.lay(edit.edited.text, width, letters)
                              : edit.rows.layAgain(edit.edited.text, width, letters);
            edit.rows.find(edit.edited.text, edit.topWord, 0, letters);
        });
        edit.widest = {};
        if (width)
            edit.shift = 0;
    }
    if (edit.rows.hasGuesses())
        findRows(window);
    return edit.rows;
}

void putOnTop(WindowHandle window, size_t position)
{
    MultiLineEdit& edit = editOf(window);
    edit.top = rowsOf(window).rowOf(position);
    edit.topWord = position;
    edit.topWord = rowsOf(window).start(edit.top); // which may be known only now
}

// Because of its letters or the window, not as the program has set it there.
static bool beginsAtRight(WindowHandle window, Ruler& ruler, size_t row)
{
    return !hasStyle(window, MLS_RIGHT | MLS_CENTER) &&
           (isMirrored(window) || ruler.isFromRight(row));
}

// Without the blanks at its right end where it gives way to another one.
static int32_t seenWidth(WindowHandle window, Ruler& ruler, size_t row)
{
    const MultiLineEdit& edit = editOf(window);
    const size_t start = edit.rows.start(row), end = edit.rows.end(row);
    const std::string_view text = std::string_view(edit.edited.text).substr(start, end - start);
    if (ruler.isFromRight(row) || row + 1 == edit.rows.count() || text.ends_with('\n'))
        return ruler.widthOfRow(row);
    return ruler.cursorAt(row, start + text.find_last_not_of(" \t") + 1);
}

int32_t indentOf(WindowHandle window, size_t row)
{
    Ruler ruler(window);
    const bool isAtRight = beginsAtRight(window, ruler, row);
    if (!isAtRight && !hasStyle(window, MLS_RIGHT | MLS_CENTER))
        return 0;
    const int32_t room = roomFor(window), width = seenWidth(window, ruler, row);
    if (isAtRight) // what has no room there goes on out of sight on the left
        return std::max(room, editOf(window).laidWidth) - width;
    return std::max(room - width, 0) / (hasStyle(window, MLS_CENTER) ? 2 : 1);
}

void measureAnew(WindowHandle window)
{
    MultiLineEdit& edit = editOf(window);
    edit.widths = {};
    edit.lineHeight = edit.laidWidth = UNKNOWN;
}

WidestRows widestOf(WindowHandle window, size_t from, size_t to)
{
    Ruler ruler(window);
    WidestRows both = {{{0, 0}, {0, 0}}};
    for (size_t row = from; row < to; ++row) {
        RowWidth& widest = both[beginsAtRight(window, ruler, row)];
        if (const int32_t width = ruler.widthOfRow(row); width > widest.width)
            widest = {width, row};
    }
    return both;
}

// How far the rows that begin on one side go on behind the other one.
static int32_t excessOf(WindowHandle window, bool atRight)
{
    MultiLineEdit& edit = editOf(window);
    const TextRows& rows = rowsOf(window);
    if (edit.laidWidth)
        return atRight ? 0 : std::max(edit.laidWidth - roomFor(window), 0);
    if (edit.widest[atRight].width == UNKNOWN)
        edit.widest = widestOf(window, 0, rows.count());
    return std::max(edit.widest[atRight].width - roomFor(window), 0);
}

Scrolling scrollingOf(WindowHandle window)
{
    const int32_t visible = visibleRows(window);
    const auto count = static_cast<int32_t>(rowsOf(window).count());
    const int32_t last = std::max(count - std::max(visible, 1), 0);
    return {std::min(static_cast<int32_t>(editOf(window).top), last), last, visible};
}

Scrolling sidewaysScrollingOf(WindowHandle window)
{
    const int32_t left = excessOf(window, true), last = left + excessOf(window, false);
    return {std::clamp(editOf(window).shift + left, 0, last), last, roomFor(window), scaled(16)};
}

void scrollSideways(WindowHandle window, int32_t position)
{
    editOf(window).shift = position - excessOf(window, true);
}

void arrange(WindowHandle window)
{
    MultiLineEdit& edit = editOf(window);
    const PelRect inside = insideFrame(window);
    edit.top = static_cast<size_t>(scrollingOf(window).position);
    const Scrolling down = scrollingOf(window); // rows may be found only now around a new top
    const bool hasVertical = hasStyle(window, MLS_VSCROLL) && down.last;
    const bool hasHorizontal = hasStyle(window, MLS_HSCROLL);
    const int32_t right = inside.right - (hasVertical ? lookMetric(SV_CXVSCROLL) : 0);
    const int32_t bottom = inside.bottom + (hasHorizontal ? lookMetric(SV_CYHSCROLL) : 0);
    putScrollBar(edit.vertical, {right, bottom, inside.right, inside.top}, hasVertical);
    putScrollBar(edit.horizontal, {inside.left, inside.bottom, right, bottom}, hasHorizontal);

    if (hasVertical)
        down.show(edit.vertical);
    if (hasHorizontal)
        sidewaysScrollingOf(window).show(edit.horizontal);
}

void MultiLineEdit::showCursor(WindowHandle window)
{
    goal = UNKNOWN;
    if (edited.cursor != rowEnd)
        rowEnd = NOWHERE;
    caret.light(window);
    showMarks(window);
    const auto visible = static_cast<size_t>(scrollingOf(window).visible);
    const int32_t room = roomFor(window);
    if (!visible || !room)
        return;
    const size_t lowest = rowOfCursor(window);
    top = std::clamp<size_t>(top, lowest + 1 - std::min(lowest + 1, visible), lowest);
    const size_t row = rowOfCursor(window);
    Ruler ruler(window);
    int32_t x = indentOf(window, row) + ruler.cursorAt(row, edited.cursor);
    if (laidWidth) // blanks at a row's end go on out of sight
        x = std::clamp(x, 0, laidWidth);
    if (x < shift || x > shift + room)
        shift = !laidWidth && beginsAtRight(window, ruler, row) ? std::min(x - room / 4, 0)
                                                                : std::max(x - room * 3 / 4, 0);
    if (hasScrolled())
        show(window);
}

// The cursor doesn't stand behind the blank or line end where another row begins.
static bool endsWithLetter(const MultiLineEdit& edit, size_t row)
{
    const char last = edit.edited.text[edit.rows.end(row) - 1];
    return last != ' ' && last != '\t' && last != '\n';
}

size_t rowStop(WindowHandle window, size_t row)
{
    const TextRows& rows = rowsOf(window);
    MultiLineEdit& edit = editOf(window);
    const size_t end = edit.rowEnd = rows.end(row);
    if (row + 1 == rows.count() || endsWithLetter(edit, row))
        return end;
    return std::max(edit.edited.before(end), rows.start(row));
}

size_t rowOfCursor(WindowHandle window)
{
    const TextRows& rows = rowsOf(window);
    const MultiLineEdit& edit = editOf(window);
    const size_t cursor = edit.edited.cursor, row = rows.rowOf(cursor);
    const bool isAtEnd = row && cursor == edit.rowEnd && cursor == rows.start(row);
    return isAtEnd && endsWithLetter(edit, row - 1) ? row - 1 : row;
}

// Of the place so far from the left end of the text.
static size_t positionIn(WindowHandle window, size_t row, int32_t x)
{
    return editOf(window).edited.behindCluster(
        Ruler(window).positionAt(row, rowStop(window, row), x - indentOf(window, row)));
}

void moveByRows(WindowHandle window, int32_t distance, bool selects)
{
    MultiLineEdit& edit = editOf(window);
    const TextRows& rows = rowsOf(window);
    const auto row = static_cast<int32_t>(rowOfCursor(window));
    const int32_t last = static_cast<int32_t>(rows.count()) - 1;
    if (selects && row == (distance < 0 ? 0 : last)) // the rest of the first or last one, too
        return moveTo(window, distance < 0 ? 0 : edit.edited.text.size(), true);
    const int32_t goal = edit.goal != UNKNOWN
                             ? edit.goal
                             : indentOf(window, size_t(row)) +
                                   Ruler(window).cursorAt(size_t(row), edit.edited.cursor);
    const auto target = static_cast<size_t>(std::clamp(row + distance, 0, last));
    moveTo(window, positionIn(window, target, goal), selects);
    edit.goal = goal;
}

// What is in sight goes on by a page, and the cursor with it: also by the first key, and from where
// the wheel has led.
void turnPage(WindowHandle window, bool isBack, bool selects)
{
    MultiLineEdit& edit = editOf(window);
    const Scrolling sight = scrollingOf(window);
    const int32_t rows = std::max(sight.visible, 1);
    const int32_t page = std::max(rows - 1, 1) * (isBack ? -1 : 1);
    const auto row = static_cast<int32_t>(rowOfCursor(window));
    const int32_t start = std::clamp(row, sight.position, sight.position + rows - 1);
    const size_t position = edit.rows.start(static_cast<size_t>(start));
    edit.top = static_cast<size_t>(std::clamp(sight.position + page, 0, sight.last));
    const auto from = static_cast<int32_t>(rowsOf(window).rowOf(position));
    moveByRows(window, from + page - static_cast<int32_t>(rowOfCursor(window)), selects);
}

size_t MultiLineEdit::positionAt(WindowHandle window, PelPoint point)
{
    const PelRect area = textArea(window);
    const int32_t height = Ruler(window).lineHeight();
    const int32_t down = point.y >= area.top ? -1 : (area.top - 1 - point.y) / height;
    const auto last = static_cast<int32_t>(rowsOf(window).count()) - 1;
    const int32_t row = std::clamp(static_cast<int32_t>(top) + down, 0, last);
    const size_t cursorRow = rowOfCursor(window);
    const size_t position =
        positionIn(window, static_cast<size_t>(row), point.x - area.left + shift);
    if (rowOfCursor(window) != cursorRow) // where it is in the text, but at the end of another row
        showMarks(window);
    return position;
}

}
