// How the text of a multi-line edit field changes, comes in and leaves.
#include "platform/controls/text/multilineparts.h"
#include <algorithm>
#include <utility>

namespace multiline {

enum : size_t { MOST_CHANGES = 1000 };

static void noteChange(WindowHandle window, size_t position, size_t removed, size_t added)
{
    MultiLineEdit& edit = editOf(window);
    Ruler ruler(window);
    edit.rows.change(edit.edited.text, position, removed, added, ruler.advance());
    edit.widest = UNKNOWN;
    edit.halfLineEnd = NOWHERE;
    edit.isChanged = true;
}

static void reportChange(WindowHandle window)
{
    editOf(window).showCursor(window);
    report(window, MLN_CHANGE);
}

// Letters typed one after the other are undone together.
static void remember(std::vector<Change>& changes, Change change, bool isTyped)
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

bool MultiLineEdit::replaceSelection(WindowHandle window, std::string_view added, bool isTyped)
{
    rowsOf(window);
    const size_t position = edited.start();
    std::string removed = edited.selection();
    if (!edited.insert(added, limit))
        return false;
    const size_t count = edited.cursor - position;
    if (removed.empty() && !count)
        return true;
    noteChange(window, position, removed.size(), count);
    const bool isLetter = isTyped && added.find_first_of(" \t\r\n") == added.npos;
    remember(changes, {position, std::move(removed), count}, isLetter);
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

void MultiLineEdit::replaceAll(WindowHandle window, std::string text)
{
    edited.moveTo(0, false);
    replaceText(window, 0, edited.text.size(), text);
}

// Transfer.

// In the present format, up to a position of the text or until the room is used up.
static size_t exportText(MultiLineEdit& edit, size_t& position, size_t end, char* to, size_t room)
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
size_t withinText(const MultiLineEdit& edit, MessageWord position)
{
    return std::min<size_t>(static_cast<uint32_t>(position), edit.edited.text.size());
}

size_t takeImport(WindowHandle window, int32_t* position, size_t count)
{
    MultiLineEdit& edit = editOf(window);
    if (!position || !edit.buffer)
        return 0;
    const size_t at = *position < 0 ? edit.edited.cursor : withinText(edit, uint32_t(*position));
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
