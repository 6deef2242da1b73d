/*
 * Answers the messages of a one-line text field by changing its EntryField. The procedure asks
 * useEntryMessage first, then its own switch, and hands the rest to textFieldProcedure. New text
 * goes through replaceSelection or replaceAll, and both end in reportChange, so the flag, the
 * scrolling and EN_CHANGE follow in one order. Positions given by a program pass through whole()
 * before they are stored, which keeps first, anchor and cursor between characters.
 */
#include "platform/controls/entryfield.h"
#include "platform/controls/text/entryparts.h"
#include "platform/graphics/letters.h"
#include "platform/kernel/system.h"
#include <algorithm>
#include <optional>
#include <utility>

using namespace entry;

// The flag is set and the view scrolled before EN_CHANGE goes out, so a program that queries the
// field from there finds the new state.
static void reportChange(WindowHandle window)
{
    EntryField& field = fieldOf(window);
    field.isChanged = true;
    field.showCursor(window);
    tellChange(window, EN_CHANGE);
}

// A field for characters of one width refuses those of the other, where text has such.
static bool isOfWantedWidth(WindowHandle window, std::string_view character)
{
    const uint32_t type = windowStyle(window) & ES_MIXED;
    // In UTF-8 the number of bytes says nothing about the width, so there everything passes.
    // Otherwise ES_DBCS alone takes only characters of more than one byte, and the other bit alone
    // only those of one.
    return isUtf8() || !type || type == ES_MIXED || (type == ES_DBCS) == (character.size() > 1);
}

static std::string withPlainDigits(std::string_view text)
{
    std::string plain;
    while (!text.empty())
        plain += textOfCharacter(graphics::plainDigit(takeCharacter(text)));
    return plain;
}

// The search starts behind one leading minus: "-12" passes, "1-2" and "--1" don't. An empty text
// and a lone "-" pass too, so the sign can be typed before its digits.
static bool isNumber(const std::string& text)
{
    return text.find_first_not_of("0123456789", text.starts_with('-')) == text.npos;
}

// False means refused, with the text as it was. True also covers calls that had nothing to do.
bool EntryField::replaceSelection(WindowHandle window, std::string_view added, bool isTyped)
{
    if (isTyped && !added.empty() && !isOfWantedWidth(window, added))
        return false;
    const bool isNumeric = hasStyle(window, ES_NUMBERS);
    // Copied lines bring their ends along, and numbers in tables the tab behind them.
    const char* const ends = isNumeric ? "\t\r\n" : "\r\n";
    // In "\r\nab\r\n" the start is 2 and the length 3 + 1 - 2, which leaves "ab". With nothing but
    // line ends, min puts the start at the size, since substr would throw for npos, and the line
    // is empty.
    const size_t start = std::min(added.find_first_not_of(ends), added.size());
    std::string line(added.substr(start, added.find_last_not_of(ends) + 1 - start));
    // A CR before an LF is left for the erase below, so "a\r\nb" gets one space and not two.
    // Looking one ahead stays within the string, because its end is a zero.
    for (char& character : line)
        if (character == '\n' || (character == '\r' && (&character)[1] != '\n'))
            character = ' ';
    std::erase(line, '\r');
    // A pasted "1 234" becomes "1234"; a typed space stays and is refused as no number.
    if (isNumeric && !isTyped)
        std::erase(line, ' ');
    if (isNumeric)
        line = withPlainDigits(line);
    // Something added that shrank to nothing must not delete the selection. Only a text that was
    // empty from the start does that.
    if (line.empty() && (!added.empty() || !edited.hasSelection()))
        return true;
    // The change is tried on a copy, because the limit and the number can only be judged in the
    // finished text: "-" is fine in front of "12" but not behind it.
    EditedText now = edited;
    if (!now.insert(line, limit) || (isNumeric && !line.empty() && !isNumber(now.text)))
        return false;
    edited = std::move(now);
    reportChange(window);
    return true;
}

// A program that corrects what is typed, as into capital letters, leaves the user where he writes.
void EntryField::replaceAll(WindowHandle window, std::string text)
{
    // cursorIn compares with the old text, so it has to run before edited is overwritten and the
    // new text moved away. first is brought into the new text afterwards, as that may be shorter.
    const size_t cursor = isTelling ? edited.cursorIn(text) : 0;
    edited = {std::move(text), cursor, cursor};
    first = isTelling ? edited.whole(first) : 0;
    reportChange(window);
}

std::string EntryField::copied(WindowHandle window)
{
    return isHidden(window) ? fail(WINERR_TEXT_HIDDEN, std::string()) : edited.selection();
}

// The mode belongs to the whole desktop, not to this field. The answer is the mode before; only a
// real change repaints the caret and is reported.
static bool setInsertMode(WindowHandle window, bool on)
{
    const bool before = WinQuerySysValue(WINDOW_DESKTOP, SV_INSERTMODE);
    if (before != on) {
        WinSetSysValue(WINDOW_DESKTOP, SV_INSERTMODE, on);
        redraw(window);
        report(window, EN_INSERTMODETOGGLE);
    }
    return before;
}

bool EntryField::useKey(WindowHandle window, const KeyStroke& stroke)
{
    switch (stroke.key) {
    case EditKey::home:
        moveTo(window, 0, stroke.selects);
        return true;
    case EditKey::end:
        moveTo(window, edited.text.size(), stroke.selects);
        return true;
    case EditKey::insertMode:
        setInsertMode(window, !WinQuerySysValue(WINDOW_DESKTOP, SV_INSERTMODE));
        return true;
    default:
        return false;
    }
}

namespace {

// ---- Messages

void useData(WindowHandle window, const EntryData* data)
{
    // The size in the record tells how far it reaches; a shorter one, or none, leaves the limit as
    // it is.
    constexpr size_t upToLimit = 4;
    if (data && data->size >= upToLimit)
        fieldOf(window).limit = data->limit;
}

MessageWord answerParams(WindowHandle window, MessageWord p1)
{
    const EntryField& field = fieldOf(window);
    const EntryData data{.limit = static_cast<uint16_t>(field.limit),
                         .selectionStart = static_cast<uint16_t>(field.edited.start()),
                         .selectionEnd = static_cast<uint16_t>(field.edited.end())};
    return queryParams(window, p1, &data, sizeof data, &field.edited.text);
}

// A position right behind the text is still accepted. One inside a character moves back to where
// that begins.
bool setFirst(WindowHandle window, MessageWord position)
{
    EntryField& field = fieldOf(window);
    if (position > field.edited.text.size())
        return fail(WINERR_INVALID_PARAMETER);
    field.first = field.edited.whole(position);
    redraw(window);
    return true;
}

// The lower position becomes the anchor, so the cursor ends up behind the selection whichever
// order is given. whole() also cuts back what lies beyond the end: 0 and 0xFFFF select all of "ab"
// as 0 to 2.
void select(WindowHandle window, size_t one, size_t other)
{
    EditedText& edited = fieldOf(window).edited;
    edited.anchor = edited.whole(std::min(one, other));
    moveTo(window, edited.whole(std::max(one, other)), true);
}

void changeFocus(WindowHandle window, bool isGaining)
{
    // The selection is painted only with the focus, so gaining and losing it both need a repaint.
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
    // The owner gets the font before the part loses it. With none of its own left, the part takes
    // the owner's again.
    WinSetPresParam(WinQueryWindow(window, QW_OWNER), PP_FONT, size, font);
    WinRemovePresParam(window, PP_FONT);
}

// The messages of the class; nothing for all others.
std::optional<MessageWord> useEntryMessage(WindowHandle window, uint32_t message, MessageWord p1)
{
    EntryField& field = fieldOf(window);
    switch (message) {
    case EM_QUERYCHANGED:
        // Asking also clears the flag, so a second query answers false until the next change.
        return std::exchange(field.isChanged, false);
    case EM_QUERYSEL:
        return halves(static_cast<uint32_t>(field.edited.start()),
                      static_cast<uint32_t>(field.edited.end()));
    case EM_SETSEL:
        select(window, lowHalf(p1), highHalf(p1));
        return 1;
    case EM_SETTEXTLIMIT:
        // EntryData holds the limit in 16 bits. A text that is already longer isn't shortened
        // here.
        field.limit = std::min<MessageWord>(p1, 0xFFFF);
        return 1;
    case EM_CUT:
        return cut(window);
    case EM_COPY:
        return copy(window);
    case EM_CLEAR:
        return field.replaceSelection(window, "");
    case EM_PASTE:
        return paste(window);
    case EM_QUERYFIRSTCHAR:
        return field.first;
    case EM_SETFIRSTCHAR:
        return setFirst(window, p1);
    case EM_QUERYREADONLY:
        return isReadOnly(window);
    case EM_SETREADONLY:
        setStyle(window, ES_READONLY, lowHalf(p1));
        redraw(window);
        return 1;
    case EM_SETINSERTMODE:
        return setInsertMode(window, lowHalf(p1));
    case EM_QUERYFITS:
        return fits(window);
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
        // The limit must be known by now, since insert cuts the first text to it. Insert leaves
        // the cursor behind the text, hence the move to 0.
        field.edited.insert(creation->text ? creation->text : "", field.limit);
        field.edited.moveTo(0, false);
        return 0;
    }
    case WM_PAINT:
        paint(window);
        return 0;
    case WM_SETWINDOWPARAMS:
        if (const auto* params = reinterpret_cast<const WindowParams*>(p1);
            params && params->status & PARAMS_CONTROLDATA)
            useData(window, static_cast<const EntryData*>(params->controlData));
        // Only the control data is used here; textFieldProcedure still gets the message for the
        // rest.
        break;
    case WM_QUERYWINDOWPARAMS:
        return answerParams(window, p1);
    case WM_SETFOCUS:
        changeFocus(window, lowHalf(p2));
        return 0;
    case WM_SIZE:
        useRoom(window);
        break;
    case WM_PRESPARAMCHANGED:
        passFontOn(window);
        break;
    }
    return textFieldProcedure(window, message, p1, p2);
}

// As constinit, the record is complete before any code runs, so registering it can't meet a
// half-made one.
static constinit WindowClass entryFieldClass{
    .number = CLASS_ENTRYFIELD, .procedure = entryFieldProcedure, .makeData = makeData<EntryField>};
ADD_WINDOW_CLASS(entryFieldClass)

std::string textWithinLimit(WindowHandle field, const std::string& text)
{
    // An empty text of its own does the cutting, so whole characters are kept and the field stays
    // untouched.
    EditedText cut;
    cut.insert(text, fieldOf(field).limit);
    return cut.text;
}

void offerReplacement(WindowHandle field)
{
    if (WinQueryFocus(WINDOW_DESKTOP) != field)
        return;
    // Selecting puts the cursor at the end, which can scroll a long text there. The start is
    // therefore brought back into sight afterwards, not before.
    WinSendMsg(field, EM_SETSEL, halves(0, 0xFFFF), 0);
    WinSendMsg(field, EM_SETFIRSTCHAR, 0, 0);
}
