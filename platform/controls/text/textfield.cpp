#include "platform/controls/text/textfield.h"
#include "platform/controls/text/clipboardtext.h"
#include "platform/graphics/errors.h"
#include "platform/kernel/characters.h"
#include "platform/services/drag.h"
#include <algorithm>
#include <string.h>
#include <utility>

bool isReadOnly(WindowHandle window)
{
    return hasStyle(window, dataOf<TextField>(window).readOnlyStyle);
}

bool overwrites(WindowHandle window)
{
    const EditedText& edited = dataOf<TextField>(window).edited;
    return !WinQuerySysValue(WINDOW_DESKTOP, SV_INSERTMODE) && !isReadOnly(window) &&
           !edited.hasSelection() && edited.cursor < edited.text.size() &&
           !strchr("\r\n", edited.text[edited.cursor]);
}

void moveTo(WindowHandle window, size_t position, bool selects)
{
    TextField& field = dataOf<TextField>(window);
    field.edited.moveTo(position, selects);
    field.showCursor(window);
}

void tellChange(WindowHandle window, uint32_t code)
{
    struct Telling
    {
        const WindowHandle window;
        const bool before = std::exchange(dataOf<TextField>(window).isTelling, true);
        ~Telling()
        {
            if (WinIsWindow(0, window))
                dataOf<TextField>(window).isTelling = before;
        }
    } const telling{window};
    report(window, code);
}

// ---- The clipboard

bool copy(WindowHandle window)
{
    const std::string text = dataOf<TextField>(window).copied(window);
    return !text.empty() && setClipboardText(text);
}

bool cut(WindowHandle window)
{
    if (isReadOnly(window))
        return fail(WINERR_FIELD_READ_ONLY);
    return copy(window) && dataOf<TextField>(window).replaceSelection(window, "");
}

// Of a text that is too long as much as there is room for, maybe nothing. A clipboard without a
// text is no error: its owner may have emptied it since the program asked, or may not answer.
bool paste(WindowHandle window)
{
    if (isReadOnly(window))
        return fail(WINERR_FIELD_READ_ONLY);
    const std::string text = clipboardText();
    if (!text.empty())
        dataOf<TextField>(window).replaceSelection(window, text);
    return true;
}

// ---- The keys

void type(WindowHandle window, std::string_view text)
{
    TextField& field = dataOf<TextField>(window);
    EditedText& edited = field.edited;
    const size_t before = edited.anchor;
    if (overwrites(window))
        edited.anchor = edited.after(edited.cursor);
    if (!field.replaceSelection(window, text, true))
        edited.anchor = before;
}

// Of a character, or of the whole selection.
static void removeUpTo(WindowHandle window, size_t position, bool isLetter)
{
    TextField& field = dataOf<TextField>(window);
    const bool hadSelection = field.edited.hasSelection();
    if (!hadSelection)
        field.edited.anchor = position;
    field.replaceSelection(window, "", isLetter && !hadSelection);
}

static size_t wordBeside(WindowHandle window, bool isBefore)
{
    const TextField& field = dataOf<TextField>(window);
    const EditedText& edited = field.edited;
    if (field.isHidden(window))
        return isBefore ? 0 : edited.text.size();
    return isBefore ? edited.wordBefore(edited.cursor) : edited.wordAfter(edited.cursor);
}

static bool useMovingKey(WindowHandle window, const KeyStroke& stroke)
{
    EditedText& edited = dataOf<TextField>(window).edited;
    switch (stroke.key) {
    case EditKey::left:
    case EditKey::right:
        moveTo(window,
               stroke.isFar ? wordBeside(window, edited.isBack(stroke)) : edited.target(stroke),
               stroke.selects);
        return true;
    case EditKey::all:
        edited.anchor = 0;
        moveTo(window, edited.text.size(), true);
        return true;
    case EditKey::copy:
        copy(window);
        return true;
    default:
        return false;
    }
}

static bool useChangingKey(WindowHandle window, const KeyStroke& stroke)
{
    const EditedText& edited = dataOf<TextField>(window).edited;
    switch (stroke.key) {
    case EditKey::backspace:
        removeUpTo(window,
                   stroke.isFar ? wordBeside(window, true) : edited.characterBefore(edited.cursor),
                   !stroke.isFar);
        return true;
    case EditKey::remove:
        removeUpTo(window, stroke.isFar ? wordBeside(window, false) : edited.after(edited.cursor),
                   !stroke.isFar);
        return true;
    case EditKey::cut:
        cut(window);
        return true;
    case EditKey::paste:
        paste(window);
        return true;
    case EditKey::character:
        type(window, textOfCharacter(stroke.character));
        return true;
    default:
        return false;
    }
}

bool TextField::isWrittenBy(const KeyStroke& stroke) const
{
    switch (stroke.key) {
    case EditKey::character:
    case EditKey::backspace:
    case EditKey::remove:
    case EditKey::cut:
    case EditKey::paste:
        return true;
    default:
        return false;
    }
}

static bool useKey(WindowHandle window, const KeyStroke& stroke)
{
    if (!isReadOnly(window) && dataOf<TextField>(window).isWrittenBy(stroke))
        keyUsed(window); // first, since who hears of the new text may lead the user elsewhere
    if (!WinIsWindow(0, window))
        return true;
    return dataOf<TextField>(window).useKey(window, stroke) || useMovingKey(window, stroke) ||
           (!isReadOnly(window) && useChangingKey(window, stroke));
}

// ---- The mouse

static void select(WindowHandle window, size_t position)
{
    TextField& field = dataOf<TextField>(window);
    field.reach == Reach::word && !field.isHidden(window) ? field.edited.selectWord(position)
                                                          : field.edited.selectLine(position);
}

// A third press in the word that the second one has selected.
static bool isThird(const TextField& field, size_t position)
{
    return field.reach == Reach::word && position >= field.edited.start() &&
           position <= field.edited.end() &&
           WinQueryMsgTime(0) - field.pressTime <= DOUBLE_CLICK_TIME;
}

static void press(WindowHandle window, PelPoint point, bool selects, bool isSecond)
{
    WinSetFocus(WINDOW_DESKTOP, window);
    if (!WinIsWindow(0, window))
        return;
    TextField& field = dataOf<TextField>(window);
    const size_t position = field.positionAt(window, point);
    field.reach = isSecond                               ? Reach::word
                  : !selects && isThird(field, position) ? Reach::line
                                                         : Reach::position;
    field.pressTime = WinQueryMsgTime(0);
    const EditedText& edited = field.edited;
    field.isHeld = isPressToDrag() && field.reach == Reach::position && !selects &&
                   edited.hasSelection() && position >= edited.start() && position <= edited.end();
    if (field.isHeld)
        return;
    selectByPress();
    startDrag(window);
    field.isDragging = true;
    if (field.reach == Reach::position)
        return moveTo(window, position, selects);
    select(window, position);
    field.firstPressed = field.edited.start();
    field.lastPressed = field.edited.end();
    field.showCursor(window);
}

static void release(WindowHandle window)
{
    if (std::exchange(dataOf<TextField>(window).isDragging, false))
        endDrag(window);
}

static void letGo(WindowHandle window, PelPoint point)
{
    TextField& field = dataOf<TextField>(window);
    release(window);
    if (std::exchange(field.isHeld, false) && isPressToDrag())
        moveTo(window, field.positionAt(window, point), false);
}

// The selection follows the pointer, also out of the field, whose text then scrolls.
static void drag(WindowHandle window, PelPoint point)
{
    TextField& field = dataOf<TextField>(window);
    if (!field.isDragging)
        return;
    if (!isStillPressed(window))
        return release(window);
    const size_t position = field.positionAt(window, point);
    EditedText& edited = field.edited;
    const size_t anchor = edited.anchor, cursor = edited.cursor;
    if (field.reach == Reach::position) {
        edited.cursor = position;
    } else {
        select(window, position);
        const size_t first = std::min(field.firstPressed, edited.start());
        const size_t last = std::max(edited.whole(field.lastPressed), edited.end());
        const bool isBack = position < field.firstPressed;
        edited.anchor = isBack ? last : first;
        edited.cursor = isBack ? first : last;
    }
    if (edited.anchor != anchor || edited.cursor != cursor)
        field.showCursor(window);
}

// Programs write the same text again to mark it as changed.
static void setText(WindowHandle window, const char* text)
{
    TextField& field = dataOf<TextField>(window);
    EditedText now;
    now.insert(field.kept(text ? text : ""), field.limit);
    field.isChanged = true;
    if (now.text != field.edited.text)
        field.replaceAll(window, std::move(now.text));
}

static MessageWord setParams(WindowHandle window, MessageWord p1)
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

MessageWord textFieldProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                               MessageWord p2)
{
    TextField& field = dataOf<TextField>(window);
    switch (message) {
    case WM_SETWINDOWPARAMS:
        return setParams(window, p1);
    case WM_CHAR:
        if (useKey(window, KeyStroke(p1, p2)))
            return 1;
        break;
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
        press(window, pointOf(p1), highHalf(p2) & KEY_SHIFT, message == WM_BUTTON1DBLCLK);
        return 1;
    case WM_BUTTON1UP:
        letGo(window, pointOf(p1));
        return 1;
    case WM_BEGINDRAG: // which the program doesn't want
        if (std::exchange(field.isHeld, false))
            press(window, pointOf(p1), false, false);
        return 0;
    case WM_CONTEXTMENU:
        if (!comeForMenu(window, p2))
            return 1;
        break;
    case WM_MOUSEMOVE:
        drag(window, pointOf(p1));
        showPointer(window, POINTER_TEXT);
        return 1;
    case WM_TIMER:
        if (p1 != DRAG_TIMER)
            field.caret.blink(window);
        else if (!isUserDragging())
            drag(window, pointerIn(window));
        return 0;
    }
    return controlProcedure(window, message, p1, p2);
}
