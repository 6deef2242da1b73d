#include "platform/controls/multilineedit.h"
#include "platform/controls/clipboardtext.h"
#include "platform/controls/editing.h"
#include "platform/controls/scrolling.h"
#include "platform/controls/textrows.h"
#include "platform/graphics/characters.h"
#include <algorithm>
#include <array>
#include <optional>
#include <string.h>
#include <unordered_map>
#include <utility>

namespace {

enum : uint32_t { DRAG_TIMER = 2, DRAG_INTERVAL = 60 }; // milliseconds
enum : int32_t { UNKNOWN = -1 };
enum : size_t { NOWHERE = SIZE_MAX, NO_LIMIT = SIZE_MAX, MOST_CHANGES = 1000 };

// What gave way at a place, and how much came instead.
struct Change
{
    size_t position;
    std::string removed;
    size_t added;
};

struct CharacterWidths
{
    CharacterWidths() { ascii.fill(UNKNOWN); }
    int32_t& operator[](char32_t character)
    {
        if (character < ascii.size())
            return ascii[character];
        return others.try_emplace(character, UNKNOWN).first->second;
    }

private:
    std::array<int32_t, 0x80> ascii;
    std::unordered_map<char32_t, int32_t> others;
};

struct MultiLineEdit : ControlData
{
    EditedText edited;
    size_t limit = NO_LIMIT;
    bool isChanged = false;
    std::vector<Change> changes; // that can be undone

    std::optional<FontAttributes> font; // set by message
    CharacterWidths widths;             // in the font
    int32_t lineHeight = UNKNOWN;
    int32_t tabStop = 0; // 0: eight blanks

    TextRows rows;
    int32_t laidWidth = 0;    // of the rows
    int32_t widest = UNKNOWN; // row
    size_t top = 0;           // row
    int32_t shift = 0;        // of the text to the left
    int32_t goal = UNKNOWN;   // where up and down are heading, from the row's left end
    uint32_t formatFlags = FORMAT_MATCHWINDOW;
    PelSize formatSize{};

    uint32_t format = LINES_CRLF;
    char* buffer = nullptr; // the program's, touched only while it transfers text
    size_t bufferSize = 0;
    size_t halfLineEnd = NOWHERE; // a line end of which only the first byte is exported yet

    bool isFrozen = false; // shows no changes
    bool isDragging = false;
    PelPoint pointer{};
    Caret caret;
    WindowHandle vertical = 0, horizontal = 0;
};

MultiLineEdit& editOf(WindowHandle window) { return dataOf<MultiLineEdit>(window); }
bool hasStyle(WindowHandle window, uint32_t style) { return windowStyle(window) & style; }

// Measuring.

void selectFont(WindowHandle window, SpaceHandle space)
{
    constexpr int32_t id = 1;
    const auto& font = editOf(window).font;
    if (font && GpiCreateLogFont(space, "", id, &*font))
        GpiSetCharSet(space, id);
}

// Knows how far text reaches. Only for characters that are new it has to open a space.
class Ruler
{
public:
    explicit Ruler(WindowHandle window) : window(window), edit(editOf(window)) {}

    int32_t lineHeight()
    {
        if (edit.lineHeight == UNKNOWN)
            edit.lineHeight = std::max(labelSize(space(), "").cy, 1);
        return edit.lineHeight;
    }
    int32_t after(char32_t character, int32_t from)
    {
        if (character != '\t')
            return from + width(character);
        const int32_t stop = std::max(edit.tabStop ? edit.tabStop : 8 * width(' '), 1);
        return (from / stop + 1) * stop;
    }
    TextRows::Advance advance()
    {
        return [this](char32_t character, int32_t from) { return after(character, from); };
    }
    // From the start of a row.
    int32_t measure(size_t from, size_t to)
    {
        int32_t x = 0;
        std::string_view rest = std::string_view(edit.edited.text).substr(from, to - from);
        while (!rest.empty())
            x = after(graphics::takeCharacter(rest), x);
        return x;
    }
    // The place between two characters that is nearest.
    size_t positionAt(size_t from, size_t to, int32_t x)
    {
        int32_t left = 0;
        while (from < to) {
            const size_t next = edit.edited.after(from);
            const int32_t right = left + measure(from, next);
            if (x < (left + right) / 2)
                break;
            from = next;
            left = right;
        }
        return from;
    }

private:
    int32_t width(char32_t character)
    {
        int32_t& width = edit.widths[character];
        if (width == UNKNOWN)
            width = character < ' ' || character == 0x7F
                        ? 0
                        : labelSize(space(), graphics::textOfCharacter(character).c_str()).cx;
        return width;
    }
    SpaceHandle space()
    {
        if (!opened) {
            opened.emplace(window);
            selectFont(window, *opened);
        }
        return *opened;
    }

    const WindowHandle window;
    MultiLineEdit& edit;
    std::optional<WindowSpace> opened;
};

// Places.

PelRect insideFrame(WindowHandle window)
{
    const PelSize size = windowSize(window);
    const int32_t edge = hasStyle(window, MLS_BORDER) ? scaled(1) + 1 : 0;
    return {edge, edge, std::max(size.cx - edge, edge), std::max(size.cy - edge, edge)};
}

// Without the scroll bars and some room at the sides.
PelRect textArea(WindowHandle window)
{
    PelRect area = insideFrame(window);
    const int32_t padding = scaled(3);
    area.left += padding;
    area.top -= hasStyle(window, MLS_BORDER) ? scaled(1) : 0;
    area.right -= padding + (hasStyle(window, MLS_VSCROLL) ? lookMetric(SV_CXVSCROLL) : 0);
    area.bottom += hasStyle(window, MLS_HSCROLL) ? lookMetric(SV_CYHSCROLL) : 0;
    return {area.left, std::min(area.bottom, area.top), std::max(area.right, area.left), area.top};
}

// Without the cursor behind the text.
int32_t roomFor(WindowHandle window)
{
    const PelRect area = textArea(window);
    return std::max(area.right - area.left - scaled(1), 0);
}

// 0: not at all.
int32_t wrapWidth(WindowHandle window)
{
    const MultiLineEdit& edit = editOf(window);
    if (!hasStyle(window, MLS_WORDWRAP))
        return 0;
    const bool isOwn = !(edit.formatFlags & FORMAT_MATCHWINDOW) && edit.formatSize.cx > 0;
    return isOwn ? edit.formatSize.cx : roomFor(window);
}

// As the text, the width and the font are now.
TextRows& rowsOf(WindowHandle window)
{
    MultiLineEdit& edit = editOf(window);
    const int32_t width = wrapWidth(window);
    if (std::exchange(edit.laidWidth, width) != width) {
        Ruler ruler(window);
        edit.rows.lay(edit.edited.text, width, ruler.advance());
        edit.widest = UNKNOWN;
    }
    return edit.rows;
}

void measureAnew(WindowHandle window)
{
    MultiLineEdit& edit = editOf(window);
    edit.widths = {};
    edit.lineHeight = edit.laidWidth = edit.widest = UNKNOWN;
}

int32_t widestRow(WindowHandle window)
{
    MultiLineEdit& edit = editOf(window);
    const TextRows& rows = rowsOf(window);
    if (edit.widest != UNKNOWN)
        return edit.widest;
    Ruler ruler(window);
    for (size_t row = 0; row < rows.count(); ++row)
        edit.widest = std::max(edit.widest, ruler.measure(rows.start(row), rows.end(row)));
    return edit.widest;
}

Scrolling scrollingOf(WindowHandle window)
{
    const PelRect area = textArea(window);
    const int32_t visible = (area.top - area.bottom) / Ruler(window).lineHeight();
    const auto count = static_cast<int32_t>(rowsOf(window).count());
    const int32_t last = std::max(count - std::max(visible, 1), 0);
    return {std::min(static_cast<int32_t>(editOf(window).top), last), last, visible};
}

Scrolling sidewaysScrollingOf(WindowHandle window)
{
    const int32_t room = roomFor(window), last = std::max(widestRow(window) - room, 0);
    return {std::min(editOf(window).shift, last), last, room, scaled(16)};
}

void arrange(WindowHandle window)
{
    MultiLineEdit& edit = editOf(window);
    const PelRect inside = insideFrame(window);
    const bool hasVertical = hasStyle(window, MLS_VSCROLL);
    const bool hasHorizontal = hasStyle(window, MLS_HSCROLL);
    const int32_t right = inside.right - (hasVertical ? lookMetric(SV_CXVSCROLL) : 0);
    const int32_t bottom = inside.bottom + (hasHorizontal ? lookMetric(SV_CYHSCROLL) : 0);
    putScrollBar(edit.vertical, {right, bottom, inside.right, inside.top}, hasVertical);
    putScrollBar(edit.horizontal, {inside.left, inside.bottom, right, bottom}, hasHorizontal);

    const Scrolling down = scrollingOf(window);
    edit.top = static_cast<size_t>(down.position);
    if (hasVertical)
        down.show(edit.vertical);
    if (hasHorizontal)
        sidewaysScrollingOf(window).show(edit.horizontal);
}

void show(WindowHandle window)
{
    if (!editOf(window).isFrozen)
        redraw(window);
}

// Drawing.

// One row, or a part of it, from its place on.
void drawPart(WindowHandle window, SpaceHandle space, size_t rowStart, size_t from, size_t to,
              PelRect place, int32_t color)
{
    const std::string& text = editOf(window).edited.text;
    Ruler ruler(window);
    int32_t x = ruler.measure(rowStart, from), runStart = x;
    std::string run;
    const int32_t left = place.left;
    auto drawRun = [&] {
        place.left = left + runStart;
        if (!run.empty())
            WinDrawText(space, -1, run.c_str(), &place, color, 0, 0);
        run.clear();
    };
    std::string_view rest = std::string_view(text).substr(from, to - from);
    while (!rest.empty() && left + x < place.right) {
        const std::string_view before = rest;
        const char32_t character = graphics::takeCharacter(rest);
        if (character < ' ')
            drawRun();
        else
            run += before.substr(0, before.size() - rest.size());
        x = ruler.after(character, x);
        if (character < ' ')
            runStart = x;
    }
    drawRun();
}

struct Colors
{
    int32_t ground, text, selected, selectedText;
};

void drawRow(WindowHandle window, SpaceHandle space, size_t row, const PelRect& place,
             const Colors& colors)
{
    const MultiLineEdit& edit = editOf(window);
    const size_t start = edit.rows.start(row), end = edit.rows.end(row);
    drawPart(window, space, start, start, end, place, colors.text);

    const size_t from = std::clamp(edit.edited.start(), start, end);
    const size_t to = std::clamp(edit.edited.end(), start, end);
    if (from == to)
        return;
    Ruler ruler(window);
    const bool hasLineEnd = edit.edited.text[to - 1] == '\n'; // shown as a little more
    const PelRect selected{place.left + ruler.measure(start, from), place.bottom,
                           place.left + ruler.measure(start, to) + (hasLineEnd ? scaled(4) : 0),
                           place.top};
    WinFillRect(space, &selected, colors.selected);
    drawPart(window, space, start, from, to, {place.left, place.bottom, place.right, place.top},
             colors.selectedText);
}

void drawCaret(WindowHandle window, SpaceHandle space, const PelRect& place, size_t rowStart,
               int32_t color)
{
    const int32_t x = place.left + Ruler(window).measure(rowStart, editOf(window).edited.cursor);
    const PelRect line{x, place.bottom, x + scaled(1), place.top};
    WinFillRect(space, &line, color);
}

Colors colorsOf(WindowHandle window)
{
    Colors colors{};
    colors.ground = windowColor(window, PP_BACKGROUND, SYSCLR_FIELD_BACKGROUND);
    colors.text =
        textColor(window, hasStyle(window, MLS_READONLY) ? SYSCLR_OUTPUT_TEXT : SYSCLR_WINDOW_TEXT,
                  colors.ground);
    colors.selected = windowColor(window, PP_HILITE_BACKGROUND, SYSCLR_HILITE_BACKGROUND);
    colors.selectedText = windowColor(window, PP_HILITE_FOREGROUND, SYSCLR_HILITE_TEXT);
    if (WinQueryFocus(WINDOW_DESKTOP) != window) {
        colors.selected = mixColors(colors.ground, colors.selected, 20);
        colors.selectedText = colors.text;
    }
    if (!WinIsWindowEnabled(window))
        colors.ground = mixColors(colors.ground, surroundingColor(window), 60);
    return colors;
}

void paint(WindowHandle window)
{
    arrange(window);
    const MultiLineEdit& edit = editOf(window);
    const Colors colors = colorsOf(window);
    const Painting painting(window);
    selectFont(window, painting);
    const PelSize size = windowSize(window);
    const PelRect all{0, 0, size.cx, size.cy}, area = textArea(window);
    if (hasStyle(window, MLS_BORDER))
        drawFrame(window, painting, colors.ground);
    else
        WinFillRect(painting, &all, colors.ground);

    const Clip clip(painting, area);
    const int32_t height = Ruler(window).lineHeight();
    const size_t cursorRow = edit.rows.rowOf(edit.edited.cursor);
    PelRect place{area.left - edit.shift, area.top - height, area.right, area.top};
    for (size_t row = edit.top; row < edit.rows.count() && place.top > area.bottom; ++row) {
        drawRow(window, painting, row, place, colors);
        if (row == cursorRow && edit.caret.isLit && !edit.edited.hasSelection())
            drawCaret(window, painting, place, edit.rows.start(row), colors.text);
        place.top -= height;
        place.bottom -= height;
    }
}

// The cursor.

void showCursor(WindowHandle window)
{
    MultiLineEdit& edit = editOf(window);
    const TextRows& rows = rowsOf(window);
    edit.caret.light(window);
    show(window);
    const Scrolling scrolling = scrollingOf(window);
    const size_t row = rows.rowOf(edit.edited.cursor);
    const auto visible = static_cast<size_t>(scrolling.visible);
    if (!visible || !roomFor(window))
        return;
    edit.top = std::clamp<size_t>(edit.top, row + 1 - std::min(row + 1, visible), row);
    const int32_t x = Ruler(window).measure(rows.start(row), edit.edited.cursor);
    if (x < edit.shift || x > edit.shift + roomFor(window))
        edit.shift = edit.laidWidth ? 0 : std::max(x - roomFor(window) * 3 / 4, 0);
}

void moveTo(WindowHandle window, size_t position, bool selects)
{
    MultiLineEdit& edit = editOf(window);
    edit.edited.moveTo(position, selects);
    edit.goal = UNKNOWN;
    showCursor(window);
}

// Where a cursor can stand at the right end.
size_t rowStop(WindowHandle window, size_t row)
{
    const TextRows& rows = rowsOf(window);
    const size_t end = rows.end(row);
    return row + 1 < rows.count() ? std::max(editOf(window).edited.before(end), rows.start(row))
                                  : end;
}

size_t positionIn(WindowHandle window, size_t row, int32_t x)
{
    return Ruler(window).positionAt(rowsOf(window).start(row), rowStop(window, row), x);
}

void moveByRows(WindowHandle window, int32_t distance, bool selects)
{
    MultiLineEdit& edit = editOf(window);
    const TextRows& rows = rowsOf(window);
    const auto row = static_cast<int32_t>(rows.rowOf(edit.edited.cursor));
    const int32_t last = static_cast<int32_t>(rows.count()) - 1;
    const int32_t goal = edit.goal != UNKNOWN
                             ? edit.goal
                             : Ruler(window).measure(rows.start(size_t(row)), edit.edited.cursor);
    const auto target = static_cast<size_t>(std::clamp(row + distance, 0, last));
    moveTo(window, positionIn(window, target, goal), selects);
    edit.goal = goal;
}

size_t positionAt(WindowHandle window, PelPoint point)
{
    const MultiLineEdit& edit = editOf(window);
    const PelRect area = textArea(window);
    const int32_t height = Ruler(window).lineHeight();
    const int32_t down = point.y >= area.top ? -1 : (area.top - 1 - point.y) / height;
    const auto last = static_cast<int32_t>(rowsOf(window).count()) - 1;
    const int32_t row = std::clamp(static_cast<int32_t>(edit.top) + down, 0, last);
    return positionIn(window, static_cast<size_t>(row), point.x - area.left + edit.shift);
}

// Changing the text.

void noteChange(WindowHandle window, size_t position, size_t removed, size_t added)
{
    MultiLineEdit& edit = editOf(window);
    Ruler ruler(window);
    edit.rows.change(edit.edited.text, position, removed, added, ruler.advance());
    edit.widest = edit.goal = UNKNOWN;
    edit.halfLineEnd = NOWHERE;
    edit.isChanged = true;
}

void reportChange(WindowHandle window)
{
    showCursor(window);
    report(window, MLN_CHANGE);
}

// Letters typed one after the other are undone together.
void remember(std::vector<Change>& changes, Change change, bool isTyped)
{
    if (isTyped && !changes.empty() && change.removed.empty() &&
        changes.back().position + changes.back().added == change.position) {
        changes.back().added += change.added;
        return;
    }
    if (changes.size() == MOST_CHANGES)
        changes.erase(changes.begin());
    changes.push_back(std::move(change));
}

// False when there is no room for the text.
bool replaceSelection(WindowHandle window, std::string_view added, bool isTyped = false)
{
    MultiLineEdit& edit = editOf(window);
    rowsOf(window);
    const size_t position = edit.edited.start();
    std::string removed = edit.edited.selection();
    if (!edit.edited.insert(added, edit.limit))
        return false;
    const size_t count = edit.edited.cursor - position;
    if (removed.empty() && !count)
        return true;
    noteChange(window, position, removed.size(), count);
    remember(edit.changes, {position, std::move(removed), count}, isTyped);
    reportChange(window);
    return true;
}

bool undo(WindowHandle window)
{
    MultiLineEdit& edit = editOf(window);
    if (edit.changes.empty())
        return false;
    rowsOf(window);
    const Change change = std::move(edit.changes.back());
    edit.changes.pop_back();
    edit.edited.text.replace(change.position, change.added, change.removed);
    edit.edited.moveTo(change.position + change.removed.size(), false);
    noteChange(window, change.position, change.added, change.removed.size());
    reportChange(window);
    return true;
}

// By the program, which moves the cursor itself when it inserts.
void replaceText(WindowHandle window, size_t position, size_t removed, std::string_view added)
{
    MultiLineEdit& edit = editOf(window);
    rowsOf(window);
    edit.edited.text.replace(position, removed, added);
    for (size_t* place : {&edit.edited.anchor, &edit.edited.cursor})
        if (*place > position)
            *place -= std::min(removed, *place - position);
    edit.changes.clear(); // their places are no longer the same
    noteChange(window, position, removed, added.size());
    reportChange(window);
}

// Transfer.

// In the present format, up to a position of the text or until the room is used up.
size_t exportText(MultiLineEdit& edit, size_t& position, size_t end, char* to, size_t room)
{
    const std::string& text = edit.edited.text;
    size_t written = 0;
    for (; position < end && written < room; ++position) {
        const char c = text[position];
        const bool isAfterCr = position > 0 && text[position - 1] == '\r';
        const bool isBeforeLf = position + 1 < text.size() && text[position + 1] == '\n';
        if (edit.format == LINES_LF) {
            if (c == '\r' && isBeforeLf)
                continue;
        } else if (c == '\n' && !isAfterCr && edit.halfLineEnd != position) {
            to[written++] = '\r';
            if (written == room) {
                edit.halfLineEnd = position;
                break;
            }
        }
        edit.halfLineEnd = NOWHERE;
        to[written++] = c;
    }
    return written;
}

std::string exported(MultiLineEdit& edit, size_t from, size_t to)
{
    std::string text(2 * (to - from), 0);
    edit.halfLineEnd = NOWHERE;
    text.resize(exportText(edit, from, to, text.data(), text.size()));
    return text;
}

// Positions of programs: beyond the end is the end.
size_t cut(const MultiLineEdit& edit, MessageWord position)
{
    return std::min<size_t>(static_cast<uint32_t>(position), edit.edited.text.size());
}

size_t takeImport(WindowHandle window, int32_t* position, size_t count)
{
    MultiLineEdit& edit = editOf(window);
    if (!position || !edit.buffer)
        return 0;
    const size_t at = *position < 0 ? edit.edited.cursor : cut(edit, uint32_t(*position));
    const size_t room = edit.limit - std::min(edit.limit, edit.edited.text.size());
    count = std::min({count, edit.bufferSize, room});
    const std::string text(edit.buffer, count);
    *position = static_cast<int32_t>(at + count);
    if (count)
        replaceText(window, at, 0, text);
    return count;
}

size_t giveExport(WindowHandle window, int32_t* position, int32_t* count)
{
    MultiLineEdit& edit = editOf(window);
    if (!position || !count || !edit.buffer)
        return 0;
    size_t at = *position < 0 ? edit.edited.cursor : cut(edit, uint32_t(*position));
    const size_t room = std::min<size_t>(std::max(*count, 0), edit.bufferSize);
    const size_t written = exportText(edit, at, edit.edited.text.size(), edit.buffer, room);
    *position = static_cast<int32_t>(at);
    *count = static_cast<int32_t>(written);
    return written;
}

// The clipboard.

bool copy(WindowHandle window)
{
    MultiLineEdit& edit = editOf(window);
    if (!edit.edited.hasSelection())
        return false;
    setClipboardText(exported(edit, edit.edited.start(), edit.edited.end()));
    return true;
}

bool cutOut(WindowHandle window)
{
    return !hasStyle(window, MLS_READONLY) && copy(window) && replaceSelection(window, "");
}

bool paste(WindowHandle window)
{
    const std::string text = clipboardText();
    return !hasStyle(window, MLS_READONLY) && !text.empty() && replaceSelection(window, text);
}

// Keys.

void type(WindowHandle window, const std::string& text)
{
    EditedText& edited = editOf(window).edited;
    const size_t before = edited.anchor;
    const bool overwrites = !WinQuerySysValue(WINDOW_DESKTOP, SV_INSERTMODE) &&
                            !edited.hasSelection() && edited.cursor < edited.text.size() &&
                            !strchr("\r\n", edited.text[edited.cursor]);
    if (overwrites)
        edited.anchor = edited.after(edited.cursor);
    const bool isLetter = text.find_first_of(" \t\r\n") == text.npos;
    if (!replaceSelection(window, text, isLetter))
        edited.anchor = before;
}

void removeUpTo(WindowHandle window, size_t position)
{
    EditedText& edited = editOf(window).edited;
    if (!edited.hasSelection())
        edited.anchor = position;
    replaceSelection(window, "");
}

bool useMovingKey(WindowHandle window, const KeyStroke& stroke)
{
    const EditedText& edited = editOf(window).edited;
    const TextRows& rows = rowsOf(window);
    const size_t row = rows.rowOf(edited.cursor);
    const int32_t page = std::max(scrollingOf(window).visible - 1, 1);
    switch (stroke.key) {
    case EditKey::left:
    case EditKey::right:
        moveTo(window, edited.target(stroke), stroke.selects);
        return true;
    case EditKey::home:
        moveTo(window, stroke.isFar ? 0 : rows.start(row), stroke.selects);
        return true;
    case EditKey::end:
        moveTo(window, stroke.isFar ? edited.text.size() : rowStop(window, row), stroke.selects);
        return true;
    case EditKey::up:
    case EditKey::down:
        moveByRows(window, stroke.key == EditKey::up ? -1 : 1, stroke.selects);
        return true;
    case EditKey::pageUp:
    case EditKey::pageDown:
        moveByRows(window, stroke.key == EditKey::pageUp ? -page : page, stroke.selects);
        return true;
    case EditKey::all:
        editOf(window).edited.anchor = 0;
        moveTo(window, edited.text.size(), true);
        return true;
    case EditKey::copy:
        copy(window);
        return true;
    default:
        return false;
    }
}

// Only where the user may change the text.
bool useChangingKey(WindowHandle window, const KeyStroke& stroke)
{
    const MultiLineEdit& edit = editOf(window);
    const EditedText& edited = edit.edited;
    switch (stroke.key) {
    case EditKey::backspace:
        removeUpTo(window, edited.before(edited.cursor));
        return true;
    case EditKey::remove:
        removeUpTo(window, edited.after(edited.cursor));
        return true;
    case EditKey::enter:
        type(window, edit.format == LINES_LF ? "\n" : "\r\n");
        return true;
    case EditKey::tab:
        if (stroke.isFar || hasStyle(window, MLS_IGNORETAB))
            return false;
        type(window, "\t");
        return true;
    case EditKey::character:
        type(window, graphics::textOfCharacter(stroke.character));
        return true;
    case EditKey::cut:
        cutOut(window);
        return true;
    case EditKey::paste:
        paste(window);
        return true;
    case EditKey::undo:
        undo(window);
        return true;
    case EditKey::insertMode:
        WinSetSysValue(WINDOW_DESKTOP, SV_INSERTMODE,
                       !WinQuerySysValue(WINDOW_DESKTOP, SV_INSERTMODE));
        return true;
    default:
        return false;
    }
}

// The mouse.

void press(WindowHandle window, PelPoint point, bool selects)
{
    WinDefWindowProc(window, WM_BUTTON1DOWN, 0, 0);
    WinSetFocus(WINDOW_DESKTOP, window);
    if (!WinIsWindow(0, window))
        return;
    MultiLineEdit& edit = editOf(window);
    holdPointer(window);
    WinStartTimer(0, window, DRAG_TIMER, DRAG_INTERVAL);
    edit.isDragging = true;
    edit.pointer = point;
    moveTo(window, positionAt(window, point), selects);
}

void release(WindowHandle window)
{
    if (!std::exchange(editOf(window).isDragging, false))
        return;
    WinStopTimer(0, window, DRAG_TIMER);
    releasePointer(window);
}

// The selection follows the pointer, also out of the field, whose text then scrolls.
void drag(WindowHandle window)
{
    const MultiLineEdit& edit = editOf(window);
    if (!edit.isDragging)
        return;
    if (!holdsPointer(window))
        return release(window);
    if (const size_t position = positionAt(window, edit.pointer); position != edit.edited.cursor)
        moveTo(window, position, true);
}

void selectWord(WindowHandle window, PelPoint point)
{
    editOf(window).edited.selectWord(positionAt(window, point));
    showCursor(window);
}

void hearBar(WindowHandle window, WindowHandle bar, uint32_t code, int32_t position)
{
    MultiLineEdit& edit = editOf(window);
    if (bar == edit.vertical)
        edit.top = static_cast<size_t>(scrollingOf(window).after(code, position));
    else
        edit.shift = sidewaysScrollingOf(window).after(code, position);
    arrange(window);
    redraw(window);
}

// Messages.

void setText(WindowHandle window, const char* text)
{
    MultiLineEdit& edit = editOf(window);
    EditedText now;
    now.insert(text ? text : "", edit.limit);
    edit.isChanged = true;
    if (now.text == edit.edited.text)
        return;
    edit.edited.moveTo(0, false);
    replaceText(window, 0, edit.edited.text.size(), now.text);
}

MessageWord setParams(WindowHandle window, MessageWord p1)
{
    const auto* params = reinterpret_cast<const WindowParams*>(p1);
    if (!params)
        return 0;
    WindowParams others = *params;
    others.status &= ~uint32_t{PARAMS_TEXT};
    WinDefWindowProc(window, WM_SETWINDOWPARAMS, reinterpret_cast<MessageWord>(&others), 0);
    if (params->status & PARAMS_TEXT)
        setText(window, params->text);
    return 1;
}

bool setFormatRect(WindowHandle window, const PelSize* size, uint32_t flags)
{
    MultiLineEdit& edit = editOf(window);
    edit.formatFlags = size ? flags : flags | FORMAT_MATCHWINDOW;
    edit.formatSize = size ? *size : PelSize{};
    show(window);
    return true;
}

bool queryFormatRect(WindowHandle window, PelSize* size, uint32_t* flags)
{
    const MultiLineEdit& edit = editOf(window);
    const PelRect area = textArea(window);
    if (size)
        *size = edit.formatFlags & FORMAT_MATCHWINDOW
                    ? PelSize{area.right - area.left, area.top - area.bottom}
                    : edit.formatSize;
    if (flags)
        *flags = edit.formatFlags;
    return size;
}

bool setFont(WindowHandle window, const FontAttributes* font)
{
    if (font && font->usRecordLength != sizeof *font)
        return false;
    editOf(window).font = font ? std::optional(*font) : std::nullopt;
    measureAnew(window);
    show(window);
    return true;
}

bool queryFont(WindowHandle window, FontAttributes* font)
{
    if (!font)
        return false;
    const WindowSpace space(window);
    selectFont(window, space);
    FontMetrics metrics{};
    GpiQueryFontMetrics(space, sizeof metrics, &metrics);
    *font = {.usRecordLength = sizeof *font,
             .fsSelection = metrics.fsSelection,
             .lMatch = metrics.lMatch,
             .idRegistry = metrics.idRegistry,
             .usCodePage = metrics.usCodePage,
             .lMaxBaselineExt = metrics.lMaxBaselineExt,
             .lAveCharWidth = metrics.lAveCharWidth};
    memcpy(font->szFacename, metrics.szFacename, sizeof font->szFacename);
    return true;
}

void setStyle(WindowHandle window, uint32_t bit, bool on)
{
    const uint32_t style = windowStyle(window);
    WinSetWindowULong(window, QWL_STYLE, on ? style | bit : style & ~bit);
    show(window);
}

size_t querySelection(const EditedText& edited, MessageWord part)
{
    return part == SELECTION_START ? edited.start()
           : part == SELECTION_END ? edited.end()
                                   : edited.cursor;
}

void select(WindowHandle window, size_t anchor, size_t cursor)
{
    editOf(window).edited.anchor = anchor;
    moveTo(window, cursor, true);
}

void deleteText(WindowHandle window, size_t position, size_t count)
{
    count = std::min(count, editOf(window).edited.text.size() - position);
    if (count)
        replaceText(window, position, count, "");
}

size_t copySelection(MultiLineEdit& edit, char* buffer)
{
    const std::string text = exported(edit, edit.edited.start(), edit.edited.end());
    if (buffer)
        memcpy(buffer, text.c_str(), text.size() + 1);
    return text.size();
}

void freeze(WindowHandle window, bool isFrozen)
{
    editOf(window).isFrozen = isFrozen;
    show(window);
}

// About the text and its lines.
std::optional<MessageWord> useTextMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                          MessageWord p2)
{
    MultiLineEdit& edit = editOf(window);
    const size_t position = cut(edit, p1), size = edit.edited.text.size();
    const bool isToEnd = static_cast<int32_t>(p2) < 0;
    const size_t count = isToEnd ? size - position : std::min<size_t>(p2, size - position);
    switch (message) {
    case MLM_QUERYLINECOUNT:
        return rowsOf(window).lineCount();
    case MLM_CHARFROMLINE:
        return rowsOf(window).startOfLine(static_cast<uint32_t>(p1));
    case MLM_LINEFROMCHAR:
        return rowsOf(window).lineOf(position);
    case MLM_QUERYLINELENGTH: {
        const TextRows& rows = rowsOf(window);
        const size_t line = rows.lineOf(position);
        return rows.endOfLine(line) - rows.startOfLine(line);
    }
    case MLM_QUERYTEXTLENGTH:
        return size;
    case MLM_QUERYFORMATTEXTLENGTH:
        return exported(edit, position, position + count).size();
    case MLM_FORMAT:
        if (p1 <= LINES_OWN)
            edit.format = static_cast<uint32_t>(p1);
        return 1;
    case MLM_SETIMPORTEXPORT:
        edit.buffer = reinterpret_cast<char*>(p1);
        edit.bufferSize = static_cast<uint32_t>(p2);
        return 1;
    case MLM_IMPORT:
        return takeImport(window, reinterpret_cast<int32_t*>(p1), static_cast<uint32_t>(p2));
    case MLM_EXPORT:
        return giveExport(window, reinterpret_cast<int32_t*>(p1), reinterpret_cast<int32_t*>(p2));
    case MLM_DELETE:
        deleteText(window, position, count);
        return count;
    case MLM_INSERT:
        return p1 && replaceSelection(window, reinterpret_cast<const char*>(p1));
    case MLM_SETSEL:
        select(window, position, cut(edit, p2));
        return 1;
    case MLM_QUERYSEL:
        return querySelection(edit.edited, p1);
    case MLM_QUERYSELTEXT:
        return copySelection(edit, reinterpret_cast<char*>(p1));
    case MLM_QUERYFIRSTCHAR:
        return rowsOf(window).start(static_cast<size_t>(scrollingOf(window).position));
    case MLM_SETFIRSTCHAR:
        edit.top = rowsOf(window).rowOf(position);
        show(window);
        return 1;
    case MLM_CUT:
        return cutOut(window);
    case MLM_COPY:
        return copy(window);
    case MLM_PASTE:
        return paste(window);
    case MLM_CLEAR:
        return replaceSelection(window, "");
    }
    return {};
}

// About the state and the look.
std::optional<MessageWord> useStateMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                           MessageWord p2)
{
    MultiLineEdit& edit = editOf(window);
    const auto number = static_cast<int32_t>(p1);
    switch (message) {
    case MLM_SETTEXTLIMIT: // the only one that answers 0 when done
        edit.limit = number < 0 ? size_t{NO_LIMIT} : static_cast<size_t>(number);
        return 0;
    case MLM_QUERYTEXTLIMIT:
        return edit.limit == NO_LIMIT ? signedWord(-1) : edit.limit;
    case MLM_SETFORMATRECT:
        return setFormatRect(window, reinterpret_cast<const PelSize*>(p1),
                             static_cast<uint32_t>(p2));
    case MLM_QUERYFORMATRECT:
        return queryFormatRect(window, reinterpret_cast<PelSize*>(p1),
                               reinterpret_cast<uint32_t*>(p2));
    case MLM_SETWRAP:
        setStyle(window, MLS_WORDWRAP, lowHalf(p1));
        return 1;
    case MLM_QUERYWRAP:
        return hasStyle(window, MLS_WORDWRAP);
    case MLM_SETTABSTOP:
        if (number < 0)
            return signedWord(-1);
        edit.tabStop = number;
        edit.laidWidth = edit.widest = UNKNOWN;
        show(window);
        return p1;
    case MLM_SETREADONLY:
        setStyle(window, MLS_READONLY, lowHalf(p1));
        return 1;
    case MLM_QUERYREADONLY:
        return hasStyle(window, MLS_READONLY);
    case MLM_QUERYCHANGED:
        return edit.isChanged;
    case MLM_SETCHANGED:
        return std::exchange(edit.isChanged, lowHalf(p1) != 0);
    case MLM_QUERYUNDO:
        return !edit.changes.empty();
    case MLM_UNDO:
        return undo(window);
    case MLM_RESETUNDO:
        edit.changes.clear();
        return 1;
    case MLM_QUERYFONT:
        return queryFont(window, reinterpret_cast<FontAttributes*>(p1));
    case MLM_SETFONT:
        return setFont(window, reinterpret_cast<const FontAttributes*>(p1));
    case MLM_ENABLEREFRESH:
    case MLM_DISABLEREFRESH:
        freeze(window, message == MLM_DISABLEREFRESH);
        return 1;
    }
    return {};
}

void create(WindowHandle window, const Creation& creation)
{
    MultiLineEdit& edit = editOf(window);
    edit.vertical = makeScrollBar(window, true, hearBar);
    edit.horizontal = makeScrollBar(window, false, hearBar);
    edit.edited.text = creation.text ? creation.text : "";
    edit.laidWidth = UNKNOWN;
}

void changeFocus(WindowHandle window, bool isGaining)
{
    Caret& caret = editOf(window).caret;
    isGaining ? caret.light(window) : caret.putOut(window);
    redraw(window);
    report(window, isGaining ? MLN_SETFOCUS : MLN_KILLFOCUS);
}

}

static MessageWord multiLineEditProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                          MessageWord p2)
{
    MultiLineEdit& edit = editOf(window);
    if (const auto answer = useTextMessage(window, message, p1, p2))
        return *answer;
    if (const auto answer = useStateMessage(window, message, p1, p2))
        return *answer;
    switch (message) {
    case WM_CREATE:
        create(window, *reinterpret_cast<const Creation*>(p2));
        return 0;
    case WM_PAINT:
        paint(window);
        return 0;
    case WM_SETWINDOWPARAMS:
        return setParams(window, p1);
    case WM_QUERYWINDOWPARAMS:
        return queryParams(window, p1, nullptr, 0, &edit.edited.text);
    case WM_PRESPARAMCHANGED:
        measureAnew(window);
        break;
    case WM_SETFOCUS:
        changeFocus(window, lowHalf(p2));
        return 0;

    case WM_CHAR: {
        const KeyStroke stroke(p1, p2);
        if (useMovingKey(window, stroke) ||
            (!hasStyle(window, MLS_READONLY) && useChangingKey(window, stroke)))
            return 1;
        break;
    }
    case WM_BUTTON1DOWN:
        press(window, pointOf(p1), highHalf(p2) & KEY_SHIFT);
        return 1;
    case WM_BUTTON1DBLCLK:
        selectWord(window, pointOf(p1));
        return 1;
    case WM_BUTTON1UP:
        release(window);
        return 1;
    case WM_MOUSEMOVE:
        edit.pointer = pointOf(p1);
        drag(window);
        showPointer(window, POINTER_TEXT);
        return 1;
    case WM_TIMER:
        p1 == DRAG_TIMER ? drag(window) : edit.caret.blink(window);
        return 0;
    case WM_VSCROLL: // by the wheel
    case WM_HSCROLL:
        hearBar(window, message == WM_VSCROLL ? edit.vertical : edit.horizontal, highHalf(p2),
                lowHalf(p2));
        return 0;
    }
    return controlProcedure(window, message, p1, p2);
}

static constinit WindowClass multiLineEditClass{.number = CLASS_MLE,
                                                .procedure = multiLineEditProcedure,
                                                .addedStyle = WS_CLIPCHILDREN,
                                                .makeData = makeData<MultiLineEdit>};
ADD_WINDOW_CLASS(multiLineEditClass)
