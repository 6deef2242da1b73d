#include "platform/controls/entryfield.h"
#include "platform/controls/text/clipboardtext.h"
#include "platform/controls/text/entryparts.h"
#include "platform/graphics/fonts/characters.h"
#include "platform/kernel/system.h"
#include <algorithm>
#include <optional>
#include <utility>

using namespace entry;

namespace {

bool isReadOnly(WindowHandle window) { return hasStyle(window, ES_READONLY); }

// Editing.

void reportChange(WindowHandle window)
{
    EntryField& field = fieldOf(window);
    field.isChanged = true;
    field.showCursor(window);
    report(window, EN_CHANGE);
}

void removeSelection(WindowHandle window)
{
    EntryField& field = fieldOf(window);
    if (!field.edited.hasSelection())
        return;
    field.edited.insert("", field.limit);
    reportChange(window);
}

// Of a character, or of the whole selection.
void removeUpTo(WindowHandle window, size_t position)
{
    EditedText& edited = fieldOf(window).edited;
    if (!edited.hasSelection())
        edited.anchor = position;
    removeSelection(window);
}

// A hidden text stays hidden.
bool copy(WindowHandle window)
{
    const EditedText& edited = fieldOf(window).edited;
    return edited.hasSelection() && !(windowStyle(window) & ES_UNREADABLE) &&
           setClipboardText(edited.selection());
}

bool cut(WindowHandle window)
{
    if (isReadOnly(window) || !copy(window))
        return false;
    removeSelection(window);
    return true;
}

// A new text from the user, unless the field is not for such.
void accept(WindowHandle window, EditedText edited)
{
    const size_t sign = edited.text.starts_with('-');
    if (hasStyle(window, ES_NUMBERS) &&
        edited.text.find_first_not_of("0123456789", sign) != std::string::npos)
        return;
    fieldOf(window).edited = std::move(edited);
    reportChange(window);
}

bool paste(WindowHandle window)
{
    const EntryField& field = fieldOf(window);
    std::string text = clipboardText();
    if (isReadOnly(window) || text.empty())
        return false;
    std::ranges::replace(text, '\n', ' '); // one line
    std::erase(text, '\r');
    if (hasStyle(window, ES_NUMBERS))
        std::erase(text, ' ');
    EditedText edited = field.edited;
    if (edited.insert(text, field.limit))
        accept(window, std::move(edited));
    return true;
}

bool setInsertMode(WindowHandle window, bool on)
{
    const bool before = WinQuerySysValue(WINDOW_DESKTOP, SV_INSERTMODE);
    if (before != on) {
        WinSetSysValue(WINDOW_DESKTOP, SV_INSERTMODE, on);
        redraw(window);
        report(window, EN_INSERTMODETOGGLE);
    }
    return before;
}

// A field for characters of one width refuses those of the other, where text has such.
bool isOfWantedWidth(WindowHandle window, const std::string& character)
{
    constexpr uint32_t utf8 = 1208;
    uint32_t codePage;
    DosQueryCp(&codePage);
    const uint32_t type = windowStyle(window) & ES_MIXED;
    return codePage == utf8 || !type || type == ES_MIXED ||
           (type == ES_DBCS) == (character.size() > 1);
}

void type(WindowHandle window, char32_t codePoint)
{
    const EntryField& field = fieldOf(window);
    const std::string character = graphics::textOfCharacter(codePoint);
    if (!isOfWantedWidth(window, character))
        return;
    EditedText edited = field.edited;
    if (!WinQuerySysValue(WINDOW_DESKTOP, SV_INSERTMODE) && !edited.hasSelection())
        edited.anchor = edited.after(edited.cursor);
    if (edited.insert(character, field.limit))
        accept(window, std::move(edited));
}

// False: the field has no use for it.
bool useKey(WindowHandle window, const KeyStroke& stroke)
{
    EditedText& edited = fieldOf(window).edited;
    const bool changes = !isReadOnly(window);
    switch (stroke.key) {
    case EditKey::left:
    case EditKey::right:
        moveTo(window, edited.target(stroke), stroke.selects);
        return true;
    case EditKey::home:
        moveTo(window, 0, stroke.selects);
        return true;
    case EditKey::all:
        edited.anchor = 0;
        moveTo(window, edited.text.size(), true);
        return true;
    case EditKey::end:
        moveTo(window, edited.text.size(), stroke.selects);
        return true;
    case EditKey::copy:
        copy(window);
        return true;
    case EditKey::insertMode:
        setInsertMode(window, !WinQuerySysValue(WINDOW_DESKTOP, SV_INSERTMODE));
        return true;
    case EditKey::cut:
        cut(window);
        return changes;
    case EditKey::paste:
        paste(window);
        return changes;
    case EditKey::backspace:
        if (changes)
            removeUpTo(window, edited.before(edited.cursor));
        return changes;
    case EditKey::remove:
        if (changes)
            removeUpTo(window, edited.after(edited.cursor));
        return changes;
    case EditKey::character:
        if (changes)
            type(window, stroke.character);
        return changes;
    default:
        return false;
    }
}

// Messages.

// Programs write the same text again to mark it as changed.
void setText(WindowHandle window, const char* text)
{
    EntryField& field = fieldOf(window);
    EditedText now;
    now.insert(text ? text : "", field.limit);
    field.isChanged = true;
    if (now.text == field.edited.text)
        return;
    now.moveTo(0, false);
    field.edited = std::move(now);
    field.first = 0;
    reportChange(window);
}

void useData(WindowHandle window, const EntryData* data)
{
    constexpr size_t upToLimit = 4;
    if (data && data->size >= upToLimit)
        fieldOf(window).limit = data->limit;
}

MessageWord setParams(WindowHandle window, MessageWord p1)
{
    const auto* params = reinterpret_cast<const WindowParams*>(p1);
    if (!params)
        return 0;
    WindowParams others = *params;
    others.status &= ~uint32_t{PARAMS_TEXT};
    WinDefWindowProc(window, WM_SETWINDOWPARAMS, reinterpret_cast<MessageWord>(&others), 0);
    if (params->status & PARAMS_CONTROLDATA)
        useData(window, static_cast<const EntryData*>(params->controlData));
    if (params->status & PARAMS_TEXT)
        setText(window, params->text);
    return 1;
}

MessageWord answerParams(WindowHandle window, MessageWord p1)
{
    const EntryField& field = fieldOf(window);
    const EntryData data{.limit = static_cast<uint16_t>(field.limit),
                         .selectionStart = static_cast<uint16_t>(field.edited.start()),
                         .selectionEnd = static_cast<uint16_t>(field.edited.end())};
    return queryParams(window, p1, &data, sizeof data, &field.edited.text);
}

bool setFirst(WindowHandle window, MessageWord position)
{
    EntryField& field = fieldOf(window);
    if (position > field.edited.text.size())
        return false;
    field.first = field.edited.whole(position);
    redraw(window);
    return true;
}

void select(WindowHandle window, size_t one, size_t other)
{
    EditedText& edited = fieldOf(window).edited;
    edited.anchor = edited.whole(std::min(one, other));
    moveTo(window, edited.whole(std::max(one, other)), true);
}

void setReadOnly(WindowHandle window, bool on)
{
    const uint32_t style = windowStyle(window) & ~uint32_t{ES_READONLY};
    WinSetWindowULong(window, QWL_STYLE, on ? style | ES_READONLY : style);
    redraw(window);
}

void changeFocus(WindowHandle window, bool isGaining)
{
    redraw(window);
    Caret& caret = fieldOf(window).caret;
    if (!isGaining)
        caret.putOut(window);
    else if (!isReadOnly(window))
        caret.light(window);
    report(window, isGaining ? EN_SETFOCUS : EN_KILLFOCUS);
}

// A font that a part is given is for the whole composite.
void passFontOn(WindowHandle window)
{
    char font[120];
    const uint32_t size =
        WinQueryPresParam(window, PP_FONT, 0, nullptr, sizeof font, font, PRESPARAM_OWN);
    if (!isPart(window) || !size)
        return;
    WinSetPresParam(WinQueryWindow(window, QW_OWNER), PP_FONT, size, font);
    WinRemovePresParam(window, PP_FONT);
}

// The messages of the class; nothing for all others.
std::optional<MessageWord> useEntryMessage(WindowHandle window, uint32_t message, MessageWord p1)
{
    EntryField& field = fieldOf(window);
    switch (message) {
    case EM_QUERYCHANGED:
        return std::exchange(field.isChanged, false);
    case EM_QUERYSEL:
        return halves(static_cast<uint32_t>(field.edited.start()),
                      static_cast<uint32_t>(field.edited.end()));
    case EM_SETSEL:
        select(window, lowHalf(p1), highHalf(p1));
        return 1;
    case EM_SETTEXTLIMIT:
        field.limit = std::min<MessageWord>(p1, 0xFFFF);
        return 1;
    case EM_CUT:
        return cut(window);
    case EM_COPY:
        return copy(window);
    case EM_CLEAR:
        removeSelection(window);
        return 1;
    case EM_PASTE:
        return paste(window);
    case EM_QUERYFIRSTCHAR:
        return field.first;
    case EM_SETFIRSTCHAR:
        return setFirst(window, p1);
    case EM_QUERYREADONLY:
        return isReadOnly(window);
    case EM_SETREADONLY:
        setReadOnly(window, lowHalf(p1));
        return 1;
    case EM_SETINSERTMODE:
        return setInsertMode(window, lowHalf(p1));
    }
    return {};
}

}

static MessageWord entryFieldProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                       MessageWord p2)
{
    EntryField& field = fieldOf(window);
    if (const auto answer = useEntryMessage(window, message, p1))
        return *answer;
    switch (message) {
    case WM_CREATE: {
        useData(window, reinterpret_cast<const EntryData*>(p1));
        const auto* creation = reinterpret_cast<const Creation*>(p2);
        field.edited.insert(creation->text ? creation->text : "", field.limit);
        field.edited.moveTo(0, false);
        return 0;
    }
    case WM_PAINT:
        paint(window);
        return 0;
    case WM_SETWINDOWPARAMS:
        return setParams(window, p1);
    case WM_QUERYWINDOWPARAMS:
        return answerParams(window, p1);
    case WM_SETFOCUS:
        changeFocus(window, lowHalf(p2));
        return 0;
    case WM_PRESPARAMCHANGED:
        passFontOn(window);
        break;

    case WM_CHAR:
        if (useKey(window, KeyStroke(p1, p2)))
            return 1;
        break;
    }
    return textFieldProcedure(window, message, p1, p2);
}

static constinit WindowClass entryFieldClass{
    .number = CLASS_ENTRYFIELD, .procedure = entryFieldProcedure, .makeData = makeData<EntryField>};
ADD_WINDOW_CLASS(entryFieldClass)

std::string textWithinLimit(WindowHandle field, const std::string& text)
{
    EditedText cut;
    cut.insert(text, fieldOf(field).limit);
    return cut.text;
}
