// How the text of a multi-line edit field changes, comes in and leaves.
#include "platform/controls/text/multilineparts.h"
#include <algorithm>
#include <utility>

namespace multiline {

constexpr size_t MOST_CHANGES = 1000;

// All rows are measured anew only when the widest one has become shorter.
static void keepWidest(WindowHandle window, const TextRows::Change& rows)
{
    WidestRows& both = editOf(window).widest;
    if (both[0].width == UNKNOWN && both[1].width == UNKNOWN)
        return;
    const WidestRows fresh = widestOf(window, rows.first, rows.first + rows.added);
    for (const size_t side : {0, 1}) {
        RowWidth& widest = both[side];
        if (widest.width == UNKNOWN)
            continue;
        const bool isBehind = widest.row >= rows.first + rows.removed;
        const bool isReplaced = widest.row >= rows.first && !isBehind;
        if (fresh[side].width >= widest.width)
            widest = fresh[side];
        else if (isReplaced)
            widest = {};
        else if (isBehind)
            widest.row += rows.added - rows.removed;
    }
}

// Rows that are higher stay so until all of the text gives way.
static void noteLetters(WindowHandle window, size_t position, size_t added)
{
    MultiLineEdit& edit = editOf(window);
    const std::string_view text = edit.edited.text;
    const bool wasHigh = edit.needsHighRows && added < text.size();
    const bool isHigh = wasHigh || needsHighRows(text.substr(position, added));
    if (std::exchange(edit.needsHighRows, isHigh) == isHigh)
        return;
    edit.lineHeight = UNKNOWN;
    show(window);
}

static void noteChange(WindowHandle window, size_t position, size_t removed, size_t added)
{
    MultiLineEdit& edit = editOf(window);
    noteLetters(window, position, added);
    Ruler ruler(window);
    const TextRows::Change rows =
        edit.rows.change(edit.edited.text, position, removed, added, ruler.letters());
    // When their number has changed, all that follow move.
    const bool isInPlace = rows.added == rows.removed;
    showRows(window, rows.first, isInPlace ? rows.first + rows.added - 1 : NOWHERE - 1);
    keepWidest(window, rows);
    edit.halfLineEnd = NOWHERE;
    edit.isChanged = true;
}

static void reportChange(WindowHandle window)
{
    MultiLineEdit& edit = editOf(window);
    edit.isReportDue = edit.joins;
    if (!edit.isReportDue)
        tellChange(window, MLN_CHANGE);
}

// A program that writes the same text again, or corrects what is typed, leaves the user where he
// is. It hears of its own text once, not for ever.
static void goBack(WindowHandle window, Written written)
{
    MultiLineEdit& edit = editOf(window);
    const bool isSame = edit.edited.text == written.edited.text;
    if (!isSame && !edit.isTelling)
        return;
    edit.top = written.top;
    edit.shift = written.shift;
    if (!isSame)
        return moveTo(window, written.edited.cursorIn(edit.edited.text), false);
    edit.edited = std::move(written.edited);
    edit.changes = std::move(written.changes);
    edit.undone = std::move(written.undone);
    edit.isReportDue = edit.isReportDue && !edit.isTelling;
    show(window);
}

void joinChanges(WindowHandle window, bool isStart)
{
    MultiLineEdit& edit = editOf(window);
    edit.joins = std::max(edit.joins + (isStart ? 1 : -1), 0);
    if (edit.joins)
        return;
    if (auto written = std::exchange(edit.written, {}))
        goBack(window, std::move(*written));
    if (edit.isReportDue)
        reportChange(window);
}

// False when they don't touch each other.
static bool join(Change& last, const Change& next)
{
    const size_t lastEnd = last.position + last.added, end = next.position + next.removed.size();
    if (next.position > lastEnd || end < last.position)
        return false;
    const size_t before = last.position - std::min(last.position, next.position);
    const size_t behind = end - std::min(end, lastEnd);
    if (before)
        last.removed.insert(0, next.removed, 0, before);
    if (behind)
        last.removed.append(next.removed, next.removed.size() - behind);
    last.position -= before;
    last.added += next.added + before + behind - next.removed.size();
    return true;
}

// As programs do it that have no other way: they remove the old text, then they add the new one.
static bool isReplacement(const Change& last, const Change& next)
{
    return last.time == next.time && !last.added && next.removed.empty() && !next.isTyped;
}

// Letters typed or removed one after the other are undone together, and so are the parts of a long
// text.
static void remember(MultiLineEdit& edit, Change change, bool isLetter = false)
{
    edit.undone.clear();
    std::vector<Change>& changes = edit.changes;
    if (!changes.empty() &&
        (edit.isReportDue || (isLetter && changes.back().isTyped) ||
         isReplacement(changes.back(), change)) &&
        join(changes.back(), change))
        return;
    if (changes.size() == MOST_CHANGES)
        changes.erase(changes.begin());
    changes.push_back(std::move(change));
}

bool MultiLineEdit::replaceSelection(WindowHandle window, std::string_view added, bool isTyped)
{
    rowsOf(window);
    const size_t position = edited.start();
    std::string removed = edited.selection();
    if (!edited.insert(kept(added), limit))
        return false;
    const size_t count = edited.cursor - position;
    if (removed.empty() && !count)
        return true;
    noteChange(window, position, removed.size(), count);
    const bool isLetter = isTyped && added.find_first_of(" \t\r\n") == added.npos;
    remember(*this, {position, std::move(removed), count, isTyped}, isLetter);
    showCursor(window);
    reportChange(window);
    return true;
}

// The last of some changes. What it takes to make it again goes to the others.
static bool takeBack(WindowHandle window, std::vector<Change>& from, std::vector<Change>& to)
{
    MultiLineEdit& edit = editOf(window);
    if (from.empty())
        return false;
    rowsOf(window);
    const Change change = std::move(from.back());
    from.pop_back();
    to.push_back({change.position, edit.edited.text.substr(change.position, change.added),
                  change.removed.size()});
    edit.edited.text.replace(change.position, change.added, change.removed);
    edit.edited.moveTo(change.position + change.removed.size(), false);
    noteChange(window, change.position, change.added, change.removed.size());
    edit.showCursor(window);
    reportChange(window);
    return true;
}

bool undo(WindowHandle window)
{
    MultiLineEdit& edit = editOf(window);
    return takeBack(window, edit.changes, edit.undone);
}

bool redo(WindowHandle window)
{
    MultiLineEdit& edit = editOf(window);
    return takeBack(window, edit.undone, edit.changes);
}

// By the program. What the user reads stays, and he types on where he was. A selection keeps its
// positions when something is inserted.
void replaceText(WindowHandle window, size_t position, size_t removed, std::string_view added)
{
    MultiLineEdit& edit = editOf(window);
    const TextRows& rows = rowsOf(window);
    if (edit.joins && removed && removed == edit.edited.text.size())
        edit.written = {edit.edited, edit.top, edit.shift, std::move(edit.changes),
                        std::move(edit.undone)};
    size_t seen = rows.start(std::min(edit.top, rows.count() - 1));
    if (seen > position)
        seen += added.size() - std::min(removed, seen - position);
    remember(edit, {position, edit.edited.text.substr(position, removed), added.size()});
    edit.edited.text.replace(position, removed, added);
    const size_t inserted = edit.edited.anchor == edit.edited.cursor ? added.size() : 0;
    for (size_t* place : {&edit.edited.anchor, &edit.edited.cursor})
        if (*place > position)
            *place = edit.edited.whole(*place + inserted - std::min(removed, *place - position));
    noteChange(window, position, removed, added.size());
    putOnTop(window, seen);
    edit.top = static_cast<size_t>(scrollingOf(window).position);
    if (edit.shift && removed) // the widest line may be gone
        scrollSideways(window, sidewaysScrollingOf(window).position);
    if (edit.hasScrolled())
        show(window);
    showMarks(window);
    reportChange(window);
}

void MultiLineEdit::replaceAll(WindowHandle window, std::string text)
{
    edited.moveTo(0, false);
    top = 0;
    shift = 0;
    joinChanges(window, true);
    replaceText(window, 0, edited.text.size(), text);
    changes.clear();
    joinChanges(window, false);
}

// ---- Transfer

// Puts as much of a text behind another as that has room for, each line end as one character.
// Answers how much it was.
static size_t append(std::string& to, size_t room, std::string_view text)
{
    size_t taken = 0;
    for (; taken < text.size(); ++taken) {
        if (text[taken] == '\n' && to.ends_with('\r'))
            to.back() = '\n';
        else if (to.size() < room)
            to += text[taken];
        else
            break;
    }
    return taken;
}

std::string MultiLineEdit::kept(std::string_view text) const
{
    std::string own;
    append(own, NO_LIMIT, text);
    return own;
}

// In the present format, up to a position of the text or until the room is used up.
static size_t exportText(MultiLineEdit& edit, size_t& position, size_t end, char* to, size_t room)
{
    const std::string& text = edit.edited.text;
    size_t written = 0;
    for (; position < end && written < room; ++position) {
        const bool isLineEnd = text[position] == '\n';
        if (isLineEnd && edit.format != LINES_LF && edit.halfLineEnd != position) {
            to[written++] = '\r';
            if (written == room) {
                edit.halfLineEnd = position;
                break;
            }
        }
        edit.halfLineEnd = NOWHERE;
        to[written++] = text[position];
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
size_t withinText(const MultiLineEdit& edit, MessageWord position)
{
    return std::min<size_t>(static_cast<uint32_t>(position), edit.edited.text.size());
}

size_t takeImport(WindowHandle window, int32_t* position, size_t count)
{
    MultiLineEdit& edit = editOf(window);
    if (!position || !edit.buffer)
        return 0;
    size_t at = *position < 0 ? edit.edited.cursor : withinText(edit, uint32_t(*position));
    const std::string_view given(edit.buffer, std::min(count, edit.bufferSize));
    // The first half of a line end may be there already.
    const bool isHalfThere = at && edit.edited.text[at - 1] == '\r' && given.starts_with('\n');
    at -= isHalfThere;
    std::string text(isHalfThere, '\r');
    const size_t room = edit.limit - std::min(edit.limit, edit.edited.text.size());
    const size_t taken = append(text, text.size() + room, given);
    *position = static_cast<int32_t>(at + text.size());
    if (taken)
        replaceText(window, at, isHalfThere, text);
    return taken;
}

size_t giveExport(WindowHandle window, int32_t* position, int32_t* count)
{
    MultiLineEdit& edit = editOf(window);
    if (!position || !count || !edit.buffer)
        return 0;
    size_t at = *position < 0 ? edit.edited.cursor : withinText(edit, uint32_t(*position));
    const size_t room = std::min<size_t>(std::max(*count, 0), edit.bufferSize);
    const size_t written = exportText(edit, at, edit.edited.text.size(), edit.buffer, room);
    *position = static_cast<int32_t>(at);
    *count = static_cast<int32_t>(written);
    return written;
}

std::string MultiLineEdit::copied(WindowHandle)
{
    return exported(*this, edited.start(), edited.end());
}

}
