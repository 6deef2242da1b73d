// Editing texts where they stand, in a multi-line edit field that lies over them. The text belongs
// to the program, which makes room for a new one when the user is done.
#include "platform/controls/container/containerparts.h"
#include "platform/controls/multilineedit.h"
#include "platform/window/errors.h"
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

bool isReadOnly(WindowHandle window, const Edit& edit)
{
    const Container& container = containerOf(window);
    if (hasStyle(window, CNS_READONLY))
        return true;
    if (edit.field && !container.isDetails())
        return true;
    if (edit.record)
        return containerOf(window).records.find(edit.record)->is(RECORD_READONLY) ||
               (edit.field &&
                (edit.field->data & FIELD_READONLY || !(edit.field->data & FIELD_TEXT)));
    if (edit.field)
        return edit.field->heading & (FIELD_TITLEREADONLY | FIELD_ICON);
    return container.has(VIEW_TITLEREADONLY) || !container.has(VIEW_TITLE) || !container.info.title;
}

const Column* columnOf(const Layout& layout, const FieldInfo* field)
{
    const auto found = std::ranges::find(layout.columns, field, &Column::field);
    return found == layout.columns.end() ? nullptr : &*found;
}

// False when the owner, hearing of it, took that out or edits something else.
bool bringIntoSight(WindowHandle window, const Edit& edit)
{
    const Sight before(window);
    showItem(window, *containerOf(window).records.find(edit.record));
    before.reportChange();
    return WinIsWindow(0, window) && textIn(window, edit) && !containerOf(window).edit.window;
}

// In the window. Empty for what the view doesn't show.
PelRect placeOf(WindowHandle window, const Edit& edit)
{
    const Layout& layout = layoutOf(window);
    if (!edit.record && !edit.field)
        return layout.title;
    PelRect place = layout.headings;
    if (edit.record) {
        const Node& node = *containerOf(window).records.find(edit.record);
        if (!isShown(node))
            return {};
        const ItemPlaces places = placesOf(window, WindowSpace(window), node);
        place = inWindow(window, edit.field ? places.whole : places.text);
    }
    if (edit.field) {
        const Column* const column = columnOf(layout, edit.field);
        if (!column)
            return {};
        const PelRect sides =
            inWindow(window, {column->left, 0, column->right, 0}, column->isRight);
        place.left = sides.left;
        place.right = sides.right;
    }
    return place;
}

// With some room to type, but no wider than what the scroll bar leaves.
PelRect placeOfField(WindowHandle window, PelRect place, const char* text)
{
    const Layout& layout = layoutOf(window);
    const int32_t leftmost = layout.data.left;
    const int32_t rightmost = layout.areas[containerOf(window).isSplit()].right;
    const PelSize needed = labelSize(WindowSpace(window), text);
    const int32_t width = std::max(place.right - place.left, needed.cx + scaled(30));
    const int32_t height = needed.cy + scaled(6);
    place.left = std::max(std::min(place.left, rightmost - width), leftmost);
    place.right = std::min(place.left + width, rightmost);
    place.bottom = (place.top + place.bottom - height) / 2;
    place.top = place.bottom + height;
    return place;
}

// The field keeps room for what comes next.
void growField(WindowHandle window, WindowHandle field)
{
    WindowPosition now{};
    WinQueryWindowPos(field, &now);
    const PelRect place =
        placeOfField(window, {now.x, now.y, now.x + now.cx, now.y + now.cy}, textOf(field).c_str());
    if (place.right - place.left > now.cx)
        WinSetWindowPos(field, 0, place.left, now.y, place.right - place.left, now.cy,
                        POS_MOVE | POS_SIZE);
}

// A click into another window, too, accepts the text.
void hearField(WindowHandle window, uint16_t code)
{
    const WindowHandle field = containerOf(window).edit.window;
    if (field && code == MLN_CHANGE)
        growField(window, field);
    if (field && code == MLN_KILLFOCUS)
        WinPostMsg(window, CM_CLOSEEDIT, 0, 0);
}

EditData dataFor(WindowHandle window, const Edit& edit, char** text)
{
    return {sizeof(EditData), window, edit.record, edit.field, text, 0, edit.part};
}

// The container ends the edit when the field is done with the key. The tab key leads on to the next
// cell. Keys for menus go past the container, whose handlers keep what the field has no use for.
MessageWord fieldKeys(WindowHandle field, uint32_t message, MessageWord p1, MessageWord p2)
{
    constexpr uint16_t F10 = VK_F1 + 9;
    const uint16_t key =
        message == WM_CHAR && p1 & KEY_VIRTUAL && !(p1 & KEY_UP) ? highHalf(p2) : 0;
    const WindowHandle window = WinQueryWindow(field, QW_PARENT);
    if (message == WM_CHAR && (p1 & KEY_ALT || key == F10))
        return WinSendMsg(WinQueryWindow(window, QW_PARENT), message, p1, p2);
    const bool leadsOn = isTab(key) && isCell(containerOf(window).edit);
    if (key != VK_ESC && key != VK_ENTER && key != VK_NEWLINE && !leadsOn)
        return fieldProcedure.load()(field, message, p1, p2);
    containerOf(window).edit.isDiscarded = key == VK_ESC;
    WinPostMsg(window, CM_CLOSEEDIT, leadsOn ? key : 0, 0);
    return 1;
}

WindowHandle makeField(WindowHandle window, const PelRect& place, const char* text)
{
    const WindowHandle field = WinCreateWindow(
        window, className(CLASS_MLE), text, WS_VISIBLE | (MLS_BORDER | MLS_IGNORETAB), place.left,
        place.bottom, place.right - place.left, place.top - place.bottom, window, WINDOW_TOP,
        CID_EDIT, nullptr, nullptr);
    if (field)
        fieldProcedure = WinSubclassWindow(field, fieldKeys);
    WinSendMsg(field, MLM_SETSEL, 0, strlen(text));
    return field;
}

bool isEditable(WindowHandle window, RecordCore* record, FieldInfo* field)
{
    return !(field->data & FIELD_INVISIBLE) &&
           !isReadOnly(window, {.record = record, .field = field});
}

// The details view shows a record's own text in a column, if at all.
bool openOwnText(WindowHandle window, RecordCore* record)
{
    for (FieldInfo* field : containerOf(window).fields)
        if (field->offset == offsetof(RecordCore, text) && isEditable(window, record, field))
            return editRecord(window, record, field);
    return fail(WINERR_READ_ONLY);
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
    if (isReadOnly(window, edit))
        return fail(WINERR_READ_ONLY);
    if (edit.record && !bringIntoSight(window, edit))
        return fail(WINERR_NOT_FOUND);
    const PelRect place = placeOf(window, edit);
    if (place.left >= place.right || place.bottom >= place.top)
        return fail(WINERR_NOT_FOUND);
    const std::string before = *text ? *text : "";
    edit.window = makeField(window, placeOfField(window, place, before.c_str()), before.c_str());
    if (!edit.window)
        return false;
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
    if (!edit.isDiscarded && textIn(window, edit))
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
void editNextCell(WindowHandle window, bool isBackwards)
{
    const Edit edit = containerOf(window).edit;
    closeEdit(window);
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
    if (WinIsWindow(0, edit.window) && WinQueryFocus(WINDOW_DESKTOP) == edit.window)
        WinSetFocus(WINDOW_DESKTOP, window);
    if (WinIsWindow(0, edit.window))
        WinDestroyWindow(edit.window);
    if (WinIsWindow(0, window))
        measureAnew(window);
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

std::optional<MessageWord> container::useEditMessage(WindowHandle window, uint32_t message,
                                                     MessageWord p1, MessageWord)
{
    switch (message) {
    case CM_OPENEDIT:
        return openEdit(window, reinterpret_cast<const EditData*>(p1));
    case CM_CLOSEEDIT:
        isTab(p1) ? editNextCell(window, p1 == VK_BACKTAB) : closeEdit(window);
        return 1;
    case WM_CONTROL:
        if (lowHalf(p1) == CID_EDIT)
            hearField(window, highHalf(p1));
        break;
    }
    return {};
}
