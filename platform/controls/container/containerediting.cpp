// Editing texts where they stand, in a multi-line edit field that lies over them. The text belongs
// to the program, which makes room for a new one when the user is done.
#include "platform/controls/container/containerparts.h"
#include "platform/controls/multilineedit.h"
#include "platform/controls/text/clipboardtext.h"
#include "platform/controls/text/editing.h"
#include "platform/graphics/errors.h"
#include "platform/window/dialogs.h"
#include <algorithm>
#include <atomic>
#include <stddef.h>
#include <string.h>
#include <utility>

using namespace container;

namespace {

// The edit field's own procedure. It is the same for all of them.
std::atomic<WindowProcedure> fieldProcedure;

bool isTab(MessageWord key) { return key == VK_TAB || key == VK_BACKTAB; }
bool isCell(const Edit& edit) { return edit.record && edit.field; }

// Where the program's pointer to the text is; null when there is no such text any more.
char** textIn(WindowHandle window, const Edit& edit)
{
    Container& container = containerOf(window);
    if ((edit.record && !container.records.find(edit.record)) ||
        (edit.field && !hasField(container, edit.field)))
        return nullptr;
    if (isCell(edit))
        return reinterpret_cast<char**>(reinterpret_cast<char*>(edit.record) + edit.field->offset);
    return const_cast<char**>(edit.record  ? &edit.record->text
                              : edit.field ? reinterpret_cast<const char**>(&edit.field->title)
                                           : &container.info.title);
}

// Why a text can't be edited, if so.
std::optional<WindowError> obstacleTo(WindowHandle window, const Edit& edit)
{
    const Container& container = containerOf(window);
    const Node* const node = containerOf(window).records.find(edit.record);
    const bool isTitle = !edit.record && !edit.field;
    const uint32_t cell = isCell(edit) ? edit.field->data : +FIELD_TEXT;
    const uint32_t heading = edit.field && !edit.record ? edit.field->heading : +FIELD_TEXT;
    const std::pair<bool, WindowError> obstacles[] = {
        {hasStyle(window, CNS_READONLY), WINERR_READ_ONLY},
        {edit.field && !container.isDetails(), WINERR_NOT_FOUND},
        {isTitle && !(container.has(VIEW_TITLE) && container.info.title), WINERR_NOT_FOUND},
        {!(cell & FIELD_TEXT) || heading & FIELD_ICON, WINERR_NOT_TEXT},
        {node && node->is(RECORD_READONLY), WINERR_OBJECT_READ_ONLY},
        {cell & FIELD_READONLY, WINERR_COLUMN_READ_ONLY},
        {heading & FIELD_TITLEREADONLY, WINERR_HEADING_READ_ONLY},
        {isTitle && container.has(VIEW_TITLEREADONLY), WINERR_TITLE_READ_ONLY},
    };
    for (const auto& [isThere, error] : obstacles)
        if (isThere)
            return error;
    return {};
}

const Column* columnOf(const Layout& layout, const FieldInfo* field)
{
    const auto found = std::ranges::find(layout.columns, field, &Column::field);
    return found == layout.columns.end() ? nullptr : &*found;
}

// Of all lines, with some room to type.
PelSize neededSize(WindowHandle window, const std::string& text)
{
    const WindowSpace space(window);
    PelSize size{};
    for (size_t from = 0, to; from <= text.size(); from = to + 1) {
        to = std::min(text.find('\n', from), text.size());
        const std::string line = text.substr(from, to - from);
        size.cx = std::max(size.cx, labelSize(space, line.c_str()).cx + scaled(20));
        size.cy += layoutOf(window).lineHeight;
    }
    return size;
}

// The text of a cell with half of the view to type in, unless the column is smaller.
bool isInSight(WindowHandle window, const Edit& edit, const Column& column)
{
    const PelRect area = layoutOf(window).areas[column.isRight];
    const PelRect place = inWindow(window, {column.left, 0, column.right, 0}, column.isRight);
    const char* const text = *textIn(window, edit);
    const int32_t needed = std::max(neededSize(window, text ? text : "").cx, widthOf(area) / 2);
    const uint32_t alignment = edit.record ? edit.field->data : edit.field->heading;
    const bool needsAll = alignment & (FIELD_RIGHT | FIELD_CENTER);
    return place.left >= area.left &&
           (needsAll ? place.right : std::min(place.left + needed, place.right)) <= area.right;
}

// The end of a wide column may stay out of sight: a table that moves takes other columns away.
void showText(WindowHandle window, const Edit& edit)
{
    if (const Node* const node = containerOf(window).records.find(edit.record))
        showItem(window, *node);
    const Column* const column = columnOf(layoutOf(window), edit.field);
    if (column && !isInSight(window, edit, *column))
        showColumn(window, *column);
}

// False when the owner, hearing of it, took that out or edits something else.
bool bringIntoSight(WindowHandle window, const Edit& edit)
{
    const Sight before(window);
    showText(window, edit);
    before.reportChange();
    return WinIsWindow(0, window) && textIn(window, edit) && !containerOf(window).edit.window;
}

// Where the lines of a text are drawn, in the window, and their alignment by FIELD_ bits.
struct TextPlace
{
    PelRect lines;
    uint32_t alignment;
};

// Nothing for what the view doesn't show.
std::optional<TextPlace> placeOf(WindowHandle window, const Edit& edit)
{
    const Container& container = containerOf(window);
    const Layout& layout = layoutOf(window);
    const Node* const node = containerOf(window).records.find(edit.record);
    const Column* const column = columnOf(layout, edit.field);
    if ((edit.record && !isShown(*node)) || (edit.field && !column))
        return {};
    const auto oneLine = [&](const PelRect& cell, uint32_t alignment) {
        return TextPlace{aligned(cell, {widthOf(cell), layout.lineHeight}, alignment), alignment};
    };
    if (!edit.record && !edit.field)
        return oneLine(titleTextOf(window), container.titleAlignment());
    if (!edit.field) {
        PelRect text = inWindow(window, placesOf(window, WindowSpace(window), *node).text);
        text.left += gap();
        text.right -= gap();
        return container.hasFreeIcons() ? TextPlace{text, FIELD_CENTER} : oneLine(text, FIELD_LEFT);
    }
    PelRect cell = edit.record ? inWindow(window, cellOf(window, *node)) : layout.headings;
    cell.left = inWindow(window, {column->content, 0, 0, 0}, column->isRight).left;
    cell.right = cell.left + column->width();
    return oneLine(cell, edit.record ? edit.field->data : edit.field->heading);
}

// Moved into the range, and made smaller where that isn't enough.
void fitInto(int32_t first, int32_t last, int32_t& from, int32_t& to)
{
    const int32_t size = to - from;
    from = std::max(std::min(from, last - size), first);
    to = std::min(from + size, last);
}

// The field writes where the text is drawn, and stays clear of the scroll bar.
PelRect placeOfField(WindowHandle window, const TextPlace& where, const std::string& text)
{
    const Layout& layout = layoutOf(window);
    const int32_t end = layout.areas[containerOf(window).isSplit()].right;
    const int32_t beside = scaled(4) + 1, above = scaled(2) + 1, cursor = scaled(1);
    PelRect lines = where.lines;
    lines.right = std::min(lines.right, end - beside - cursor); // a wide cell goes on out of sight
    const PelSize needed = neededSize(window, text);
    const int32_t wider = std::max(needed.cx - widthOf(lines), 0);
    const int32_t height = std::max(needed.cy, heightOf(lines));
    PelRect place{lines.left - beside, lines.top - height - above, lines.right + beside + cursor,
                  lines.top + above};
    place.left -= roomAtLeft(wider, where.alignment);
    place.right += wider - roomAtLeft(wider, where.alignment);
    fitInto(layout.data.left, end, place.left, place.right);
    fitInto(0, windowSize(window).cy, place.bottom, place.top);
    return place;
}

// It never shrinks while somebody types.
void growField(WindowHandle window, const Edit& edit)
{
    const auto where = textIn(window, edit) ? placeOf(window, edit) : std::nullopt;
    if (!where)
        return;
    const PelRect wanted = placeOfField(window, *where, textOf(edit.window));
    WindowPosition now{};
    WinQueryWindowPos(edit.window, &now);
    const int32_t left = std::min(now.x, wanted.left), bottom = std::min(now.y, wanted.bottom);
    const int32_t right = std::max(now.x + now.cx, wanted.right);
    const int32_t top = std::max(now.y + now.cy, wanted.top);
    if (right - left > now.cx || top - bottom > now.cy)
        WinSetWindowPos(edit.window, 0, left, bottom, right - left, top - bottom,
                        POS_MOVE | POS_SIZE);
}

// A click into another window, too, accepts the text, before that window makes use of the click.
// The field of an edit that ends loses the focus to the next one, if the program opens that then.
void hearField(WindowHandle window, uint16_t code)
{
    const Edit edit = containerOf(window).edit;
    if (edit.window && code == MLN_CHANGE)
        growField(window, edit);
    if (edit.window && code == MLN_KILLFOCUS && WinQueryFocus(WINDOW_DESKTOP) != edit.window)
        closeEdit(window);
}

EditData dataFor(WindowHandle window, const Edit& edit, char** text)
{
    return {sizeof(EditData), window, edit.record, edit.field, text, 0, edit.part};
}

// In a text of several lines Enter begins a new one; with Shift it does so in any.
bool accepts(WindowHandle field, uint16_t key, MessageWord flags)
{
    return (key == VK_ENTER || key == VK_NEWLINE) && !(flags & KEY_SHIFT) &&
           textOf(field).find('\n') == std::string::npos;
}

// Cells of spread sheets are copied with the end of their line. In a text of one line it is left
// out, else Enter would no longer end the edit.
bool pasteLine(WindowHandle field, MessageWord p1, MessageWord p2)
{
    if (KeyStroke(p1, p2).key != EditKey::paste || textOf(field).find('\n') != std::string::npos)
        return false;
    const std::string text = clipboardText();
    const size_t end = text.find_last_not_of("\r\n") + 1;
    return end && end < text.size() && text.find('\n') >= end &&
           WinSendMsg(field, MLM_INSERT, reinterpret_cast<MessageWord>(text.c_str()), end);
}

// The container ends the edit when the field is done with the key. The tab key leads on from a cell
// to the next. Keys for menus go past the container, whose handlers keep what the field has no use
// for.
MessageWord fieldKeys(WindowHandle field, uint32_t message, MessageWord p1, MessageWord p2)
{
    constexpr uint16_t F10 = VK_F1 + 9;
    const uint16_t key = message == WM_CHAR && !(p1 & KEY_UP) ? virtualKeyOf(p1, p2) : 0;
    const WindowHandle window = WinQueryWindow(field, QW_PARENT);
    if (message == WM_CHAR && (p1 & KEY_ALT || key == F10))
        return WinSendMsg(WinQueryWindow(window, QW_PARENT), message, p1, p2);
    if (message == WM_CHAR && !(p1 & KEY_UP) && pasteLine(field, p1, p2))
        return 1;
    if (key != VK_ESC && !isTab(key) && !accepts(field, key, p1))
        return fieldProcedure.load()(field, message, p1, p2);
    containerOf(window).edit.isDiscarded = key == VK_ESC;
    WinPostMsg(window, CM_CLOSEEDIT, key, 0);
    return 1;
}

WindowHandle makeField(WindowHandle window, const TextPlace& where, const char* text)
{
    const PelRect place = placeOfField(window, where, text);
    const uint32_t alignment = where.alignment & FIELD_RIGHT    ? MLS_RIGHT
                               : where.alignment & FIELD_CENTER ? MLS_CENTER
                                                                : 0u;
    const WindowHandle field = WinCreateWindow(
        window, className(CLASS_MLE), text, WS_VISIBLE | (MLS_BORDER | MLS_IGNORETAB) | alignment,
        place.left, place.bottom, widthOf(place), heightOf(place), window, WINDOW_TOP, CID_EDIT,
        nullptr, nullptr);
    if (field)
        fieldProcedure = WinSubclassWindow(field, fieldKeys);
    WinSendMsg(field, MLM_SETSEL, 0, strlen(text));
    return field;
}

bool isEditable(WindowHandle window, RecordCore* record, FieldInfo* field)
{
    return !(field->data & FIELD_INVISIBLE) &&
           !obstacleTo(window, {.record = record, .field = field});
}

// The details view shows a record's own text in a column, if at all.
bool openOwnText(WindowHandle window, RecordCore* record)
{
    WindowError obstacle = WINERR_NOT_FOUND;
    for (FieldInfo* field : containerOf(window).fields) {
        if (field->offset != offsetof(RecordCore, text) || field->data & FIELD_INVISIBLE)
            continue;
        const auto found = obstacleTo(window, {.record = record, .field = field});
        if (!found)
            return editRecord(window, record, field);
        obstacle = *found;
    }
    return fail(obstacle);
}

bool openEdit(WindowHandle window, const EditData* wanted)
{
    closeEdit(window);
    if (!wanted || !WinIsWindow(0, window))
        return fail(WINERR_INVALID_PARAMETER);
    Edit edit{.record = wanted->record, .field = wanted->field, .part = wanted->part};
    char** const text = textIn(window, edit);
    if (text && edit.record && !edit.field && containerOf(window).isDetails())
        return openOwnText(window, edit.record);
    const bool isNothing = !edit.record && !edit.field && edit.part != CID_TITLE;
    if (!text || isNothing)
        return fail(WINERR_INVALID_PARAMETER);
    if (const auto obstacle = obstacleTo(window, edit))
        return fail(*obstacle);
    if (!bringIntoSight(window, edit))
        return fail(WINERR_NOT_FOUND);
    const auto where = placeOf(window, edit);
    if (!where)
        return fail(WINERR_NOT_FOUND);
    const std::string before = *text ? *text : "";
    edit.window = makeField(window, *where, before.c_str());
    if (!edit.window)
        return false;
    edit.lines = where->lines;
    containerOf(window).edit = edit;
    WinSetFocus(WINDOW_DESKTOP, edit.window);
    // The owner, hearing of the focus, may have taken the text away.
    if (!WinIsWindow(0, window) || containerOf(window).edit.window != edit.window)
        return false;
    if (!textIn(window, edit)) {
        closeEdit(window);
        return false;
    }
    notify(window, CNN_BEGINEDIT, dataFor(window, edit, text));
    return true;
}

// The program may keep the old text.
void offerText(WindowHandle window, const Edit& edit, const std::string& text)
{
    EditData data = dataFor(window, edit, textIn(window, edit));
    data.length = static_cast<uint32_t>(text.size()) + 1;
    if (!notify(window, CNN_REALLOC, data) || !WinIsWindow(0, window))
        return;
    if (char** const storage = textIn(window, edit); storage && *storage)
        memcpy(*storage, text.c_str(), text.size() + 1);
}

void reportEnd(WindowHandle window, Edit edit)
{
    char** const text = textIn(window, edit);
    if (text && edit.isDiscarded) // programs read the field as its edit ends
        WinSetWindowText(edit.window, *text ? *text : "");
    else if (text)
        offerText(window, edit, textOf(edit.window));
    if (!WinIsWindow(0, window))
        return;
    if (!textIn(window, edit)) { // the owner only hears that it is over
        edit.record = nullptr;
        edit.field = nullptr;
    }
    notify(window, CNN_ENDEDIT, dataFor(window, edit, textIn(window, edit)));
}

FieldInfo* firstEditable(WindowHandle window, RecordCore* record)
{
    for (FieldInfo* field : containerOf(window).fields)
        if (isEditable(window, record, field))
            return field;
    return nullptr;
}

// In the same row, so that every cell can be reached without a mouse.
void editNextCell(WindowHandle window, const Edit& edit, bool isBackwards)
{
    if (!WinIsWindow(0, window) || !isCell(edit) || !textIn(window, edit))
        return;
    std::vector<FieldInfo*> fields = containerOf(window).fields;
    if (isBackwards)
        std::ranges::reverse(fields);
    const auto next =
        std::find_if(std::ranges::find(fields, edit.field) + 1, fields.end(),
                     [&](FieldInfo* field) { return isEditable(window, edit.record, field); });
    if (next != fields.end())
        editRecord(window, edit.record, *next);
}

// The record stays in sight, wherever its new text or a program that sorts has moved it.
void endEditByKey(WindowHandle window, MessageWord key)
{
    const Edit edit = containerOf(window).edit;
    closeEdit(window);
    if (!WinIsWindow(0, window) || containerOf(window).edit.window) // the program goes on elsewhere
        return;
    const Sight before(window);
    if (const Node* const node = containerOf(window).records.find(edit.record))
        showItem(window, *node);
    before.reportChange();
    if (isTab(key))
        editNextCell(window, edit, key == VK_BACKTAB);
}

}

void container::closeEdit(WindowHandle window)
{
    const Edit edit = std::exchange(containerOf(window).edit, {});
    if (!WinIsWindow(0, edit.window))
        return;
    try {
        reportEnd(window, edit);
    } catch (...) { // from the program
        WinDestroyWindow(edit.window);
        throw;
    }
    takeFocusFrom(edit.window, window);
    if (WinIsWindow(0, edit.window))
        WinDestroyWindow(edit.window);
    if (WinIsWindow(0, window))
        readAnew(window);
}

bool container::editRecord(WindowHandle window, RecordCore* record, FieldInfo* field)
{
    const Container& container = containerOf(window);
    if (container.isDetails() && !field)
        field = firstEditable(window, record);
    if (container.isDetails() && !field)
        return false;
    const Column* const column = columnOf(layoutOf(window), field);
    const EditData wanted{
        .record = record,
        .field = field,
        .part = !column           ? WinQueryWindowUShort(window, QWS_ID)
                : column->isRight ? uint16_t{CID_RIGHTDETAILS}
                                  : uint16_t{CID_LEFTDETAILS},
    };
    return openEdit(window, &wanted);
}

bool container::editLabel(WindowHandle window, const Label& label)
{
    const EditData wanted{.field = label.field, .part = label.part};
    return openEdit(window, &wanted);
}

void container::followEditedText(WindowHandle window)
{
    Edit& edit = containerOf(window).edit;
    const auto find = [&] { return textIn(window, edit) ? placeOf(window, edit) : std::nullopt; };
    const PelRect before = edit.lines;
    auto where = edit.window ? find() : std::nullopt;
    edit.lines = where ? where->lines : PelRect{};
    if (edit.lines == before)
        return;
    if (!where) {
        WinPostMsg(window, CM_CLOSEEDIT, 0, 0);
        return;
    }
    showText(window, edit);
    where = find();
    edit.lines = where->lines;
    const PelRect place = placeOfField(window, *where, textOf(edit.window));
    WinSetWindowPos(edit.window, 0, place.left, place.bottom, widthOf(place), heightOf(place),
                    POS_MOVE | POS_SIZE);
}

std::optional<MessageWord> container::useEditMessage(WindowHandle window, uint32_t message,
                                                     MessageWord p1, MessageWord)
{
    switch (message) {
    case CM_OPENEDIT:
        return openEdit(window, reinterpret_cast<const EditData*>(p1));
    case CM_CLOSEEDIT:
        p1 ? endEditByKey(window, p1) : closeEdit(window);
        return 1;
    case WM_CONTROL:
        if (lowHalf(p1) == CID_EDIT)
            hearField(window, highHalf(p1));
        break;
    }
    return {};
}
