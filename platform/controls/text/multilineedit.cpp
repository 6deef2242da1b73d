/*
 * Answers the messages and keys of a text field with several lines. A message goes to
 * useTextMessage, then to useStateMessage, then to the procedure's own switch, and last to
 * textFieldProcedure; an empty optional passes it on. Keys that move the cursor are tried before
 * those that write, so that they work in a read-only text too. Scroll bars and the wheel meet in
 * hearBar, while changes of size, font or wrapping use keepInSight to hold on to what the user
 * sees.
 */
#include "platform/controls/multilineedit.h"
#include "platform/controls/text/multilineparts.h"
#include <algorithm>
#include <string.h>
#include <utility>

using namespace multiline;

// What the user reads stays in sight.
static void selectAll(WindowHandle window)
{
    MultiLineEdit& edit = editOf(window);
    edit.edited.anchor = 0;
    // This is the text's own moveTo, not the one for the window that the other keys use. Only the
    // marks are shown anew.
    edit.edited.moveTo(edit.edited.text.size(), true);
    edit.goal = UNKNOWN;
    showMarks(window);
}

static bool useMovingKey(WindowHandle window, const KeyStroke& stroke)
{
    const TextRows& rows = rowsOf(window);
    const EditedText& edited = editOf(window).edited;
    // Home and End go by rows, and a wrapped line has several of them. With Ctrl they go to the
    // ends of the whole text.
    const size_t row = rowOfCursor(window);
    switch (stroke.key) {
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
        if (stroke.isFar) // turns the pages of a notebook
            return false;
        turnPage(window, stroke.key == EditKey::pageUp, stroke.selects);
        return true;
    case EditKey::all:
        selectAll(window);
        return true;
    default:
        return false;
    }
}

// Enter, undo and redo change this kind of text, so they are added to what the base class counts
// as writing.
bool MultiLineEdit::isWrittenBy(const KeyStroke& stroke) const
{
    return stroke.key == EditKey::enter || stroke.key == EditKey::undo ||
           stroke.key == EditKey::redo || TextField::isWrittenBy(stroke);
}

bool MultiLineEdit::useKey(WindowHandle window, const KeyStroke& stroke)
{
    if (useMovingKey(window, stroke))
        return true;
    // Everything below writes or concerns writing. A read-only field leaves these keys, also Tab
    // and Enter, to the caller.
    if (isReadOnly(window))
        return false;
    switch (stroke.key) {
    case EditKey::enter:
        type(window, "\n");
        return true;
    case EditKey::tab:
        // Refusing the key leaves Tab free for other uses, and Ctrl with Tab does so in any case.
        if (stroke.isFar || hasStyle(window, MLS_IGNORETAB))
            return false;
        type(window, "\t");
        return true;
    // The key counts as used even when there is nothing to undo, and redo below does the same.
    case EditKey::undo:
        undo(window);
        return true;
    case EditKey::redo:
        redo(window);
        return true;
    case EditKey::insertMode:
        WinSetSysValue(WINDOW_DESKTOP, SV_INSERTMODE,
                       !WinQuerySysValue(WINDOW_DESKTOP, SV_INSERTMODE));
        show(window);
        return true;
    default:
        return false;
    }
}

namespace {

void hearBar(WindowHandle window, WindowHandle bar, uint32_t code, int32_t position)
{
    MultiLineEdit& edit = editOf(window);
    // Any bar but the vertical one is taken for the horizontal. The vertical position is a row and
    // is stored as it is, while the sideways one goes through scrollSideways.
    if (bar == edit.vertical)
        edit.top = static_cast<size_t>(scrollingOf(window).after(code, position));
    else
        scrollSideways(window, sidewaysScrollingOf(window).after(code, position));
    arrange(window);
    redraw(window);
}

// Who writes goes on seeing where: in a smaller window, and in larger letters. In a larger one, and
// in smaller letters, nothing stays out of sight on the left while there is room for it.
void keepInSight(WindowHandle window)
{
    MultiLineEdit& edit = editOf(window);
    // The shift is set again from the position that the scrolling gives for the present sizes, so
    // it shrinks when there is more room.
    if (edit.shift)
        scrollSideways(window, sidewaysScrollingOf(window).position);
    // An empty place means that the cursor was out of sight already. The user has scrolled away
    // from it then, and the view isn't pulled back.
    if (heightOf(edit.caret.place))
        edit.showCursor(window);
}

// ---- Messages

bool setFormatRect(WindowHandle window, const PelSize* size, uint32_t flags)
{
    // A negative size is refused before anything is changed. Without a size, the flags are ignored
    // and the text follows the window again.
    if (size && (size->cx < 0 || size->cy < 0))
        return false;
    MultiLineEdit& edit = editOf(window);
    edit.formatFlags = size ? flags : +FORMAT_MATCHWINDOW;
    edit.formatSize = size ? *size : PelSize{};
    show(window);
    return true;
}

// Each direction answers for itself: with FORMAT_WIDTH alone and a set width of 300, an area 80
// high gives {300, 80}. The flags are filled in even without a place for the size, though the
// answer is then false.
bool queryFormatRect(WindowHandle window, PelSize* size, uint32_t* flags)
{
    const MultiLineEdit& edit = editOf(window);
    const PelRect area = formatArea(window);
    if (size)
        *size = {edit.formatFlags & FORMAT_WIDTH ? edit.formatSize.cx : widthOf(area),
                 edit.formatFlags & FORMAT_HEIGHT ? edit.formatSize.cy : heightOf(area)};
    if (flags)
        *flags = edit.formatFlags;
    return size;
}

bool setFont(WindowHandle window, const FontAttributes* font)
{
    // The length in the record must be exactly that of the type, or nothing changes. No record at
    // all takes back the font set here.
    if (font && font->usRecordLength != sizeof *font)
        return false;
    editOf(window).font = font ? std::optional(*font) : std::nullopt;
    // The new measures must exist before keepInSight works with them, and both before the text is
    // shown.
    measureAnew(window);
    keepInSight(window);
    show(window);
    return true;
}

// The record gives any space the font as it is here: a scalable one by the height of its em.
bool queryFont(WindowHandle window, FontAttributes* font)
{
    if (!font)
        return false;
    const WindowSpace space(window);
    // The metrics are those of the font selected in the space, so it has to be selected first.
    selectFont(window, space);
    FontMetrics metrics{};
    GpiQueryFontMetrics(space, sizeof metrics, &metrics);
    const bool isScalable = metrics.fsDefn & FONT_DEFN_OUTLINE;
    *font = {.usRecordLength = sizeof *font,
             .fsSelection = metrics.fsSelection,
             .lMatch = metrics.lMatch,
             .idRegistry = metrics.idRegistry,
             .usCodePage = metrics.usCodePage,
             .lMaxBaselineExt = isScalable ? metrics.lEmHeight : metrics.lMaxBaselineExt,
             .lAveCharWidth = metrics.lAveCharWidth};
    // These bits mark the record as one for a scalable font, so that handing it to MLM_SETFONT
    // asks for that kind again.
    if (isScalable)
        font->fsFontUse = FONT_USE_OUTLINE | FONT_USE_TRANSFORMABLE;
    memcpy(font->szFacename, metrics.szFacename, sizeof font->szFacename);
    return true;
}

// Start and end are in order whichever way the text was selected. The cursor tells the direction:
// if it equals the start, the selection runs backwards.
size_t querySelection(const EditedText& edited, MessageWord part)
{
    return part == SELECTION_START ? edited.start()
           : part == SELECTION_END ? edited.end()
                                   : edited.cursor;
}

// The order is kept, unlike in the entry field: anchor 8 and cursor 3 leave the cursor at the
// front of the selection.
void select(WindowHandle window, size_t anchor, size_t cursor)
{
    EditedText& edited = editOf(window).edited;
    edited.anchor = edited.whole(anchor);
    moveTo(window, edited.whole(cursor), true);
}

void deleteText(WindowHandle window, size_t position, size_t count)
{
    // The position must not lie beyond the text, or the subtraction would wrap around to a huge
    // number. The caller brings it into range with withinText.
    count = std::min(count, editOf(window).edited.text.size() - position);
    if (count)
        replaceText(window, position, count, "");
}

bool insert(WindowHandle window, const char* text, size_t length)
{
    // A length of 0 means that the text ends with a zero. No text at all answers false.
    return text && editOf(window).replaceSelection(window, {text, length ? length : strlen(text)});
}

// Without a buffer this only tells the length, which leaves out the final zero, so the buffer
// needs one byte more. The text is the exported one, and its length can differ from that of the
// selection.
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
    // Worked out for every message, even where p1 is a pointer or a line number, so withinText has
    // to cope with any value. The results count only in the cases that use them.
    const size_t position = withinText(edit, p1), size = edit.edited.text.size();
    const bool isToEnd = static_cast<int32_t>(p2) < 0;
    // In a text of 10, position 3 with -1 gives 7, and so does 20, which asks for more than there
    // is.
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
        // The length of the whole line, wherever in it the position lies.
        return rows.endOfLine(line) - rows.startOfLine(line);
    }
    case MLM_QUERYTEXTLENGTH:
        return size;
    case MLM_QUERYFORMATTEXTLENGTH:
        // The export is really made to find its length.
        return exported(edit, position, position + count).size();
    case MLM_FORMAT:
        // An unknown format leaves the present one in place.
        if (p1 <= LINES_OWN)
            edit.format = static_cast<uint32_t>(p1);
        return 1;
    case MLM_SETIMPORTEXPORT:
        // Only the address and the size are kept, so the program's memory must last as long as
        // imports and exports use it.
        edit.buffer = reinterpret_cast<char*>(p1);
        edit.bufferSize = static_cast<uint32_t>(p2);
        return 1;
    case MLM_IMPORT:
        return takeImport(window, reinterpret_cast<int32_t*>(p1), static_cast<uint32_t>(p2));
    case MLM_EXPORT:
        return giveExport(window, reinterpret_cast<int32_t*>(p1), reinterpret_cast<int32_t*>(p2));
    case MLM_DELETE:
        deleteText(window, position, count);
        // Already cut to the text, so this is the number of bytes that went.
        return count;
    case MLM_INSERT:
        return insert(window, reinterpret_cast<const char*>(p1), p2);
    case MLM_SETSEL:
        select(window, position, withinText(edit, p2));
        return 1;
    case MLM_QUERYSEL:
        return querySelection(edit.edited, p1);
    case MLM_QUERYSELTEXT:
        return copySelection(edit, reinterpret_cast<char*>(p1));
    case MLM_QUERYFIRSTCHAR:
        return rowsOf(window).start(static_cast<size_t>(scrollingOf(window).position));
    case MLM_SETFIRSTCHAR:
        putOnTop(window, position);
        // The empty place also keeps keepInSight from going back to the cursor at the next change
        // of size.
        edit.caret.place = {}; // may be out of sight now
        show(window);
        return 1;
    case MLM_CUT:
        return cut(window);
    case MLM_COPY:
        return copy(window);
    case MLM_PASTE:
        return paste(window);
    case MLM_CLEAR:
        return edit.replaceSelection(window, "");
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
        // Any negative number lifts the limit, and the query below answers -1 for that. A limit of
        // 0 is a real one.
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
        // Wrapping arranges the rows anew, so the sideways shift and a cursor that was in sight
        // are looked after before the text is shown.
        if (lowHalf(p1))
            keepInSight(window);
        show(window);
        return 1;
    case MLM_QUERYWRAP:
        return hasStyle(window, MLS_WORDWRAP);
    case MLM_SETTABSTOP:
        // The answer goes through signedWord so that -1 stays negative in the wider message word.
        if (number < 0)
            return signedWord(fail(WINERR_INVALID_PARAMETER, -1));
        edit.tabStop = number;
        // The window is as wide as before, so without this the rows would seem to be laid out
        // already.
        edit.laidWidth = UNKNOWN;
        show(window);
        return p1;
    case MLM_SETREADONLY:
        setStyle(window, MLS_READONLY, lowHalf(p1));
        show(window);
        return 1;
    case MLM_QUERYREADONLY:
        return hasStyle(window, MLS_READONLY);
    case MLM_QUERYCHANGED:
        // Asking leaves the flag set, unlike in the entry field. It is cleared by MLM_SETCHANGED,
        // which answers with the state before.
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
        // Both messages come here and differ only in the flag.
        freeze(window, message == MLM_DISABLEREFRESH);
        return 1;
    case MLM_JOINCHANGES:
        joinChanges(window, lowHalf(p1));
        return 1;
    case MLM_QUERYLINEHEIGHT:
        return static_cast<MessageWord>(Ruler(window).lineHeight());
    }
    return {};
}

// The first text is set directly instead of through replaceSelection. needsHighRows looks at what
// kept() returned, since that is the text to be laid out, and laidWidth is marked unknown so that
// the first layout takes place.
void create(WindowHandle window, const Creation& creation)
{
    MultiLineEdit& edit = editOf(window);
    edit.vertical = makeScrollBar(window, true, hearBar);
    edit.horizontal = makeScrollBar(window, false, hearBar);
    edit.edited.text = edit.kept(creation.text ? creation.text : "");
    edit.needsHighRows = needsHighRows(edit.edited.text);
    edit.laidWidth = UNKNOWN;
}

void changeFocus(WindowHandle window, bool isGaining)
{
    Caret& caret = editOf(window).caret;
    // The caret is lit in a read-only text too, where the entry field leaves it out.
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
    case WM_QUERYWINDOWPARAMS:
        // This class has no control data of its own, so only the text is offered.
        return queryParams(window, p1, nullptr, 0, &edit.edited.text);
    case WM_PRESPARAMCHANGED:
        // New measures come first here as in setFont. The break lets textFieldProcedure hear of
        // the message as well.
        measureAnew(window);
        keepInSight(window);
        break;
    case WM_SIZE:
        keepInSight(window);
        break;
    case WM_SETFOCUS:
        changeFocus(window, lowHalf(p2));
        return 0;

    case WM_VSCROLL: // by the wheel
    case WM_HSCROLL:
        // The code is in the upper half and the position in the lower. Passing the matching bar
        // lets hearBar treat this like a move of the bar itself.
        hearBar(window, message == WM_VSCROLL ? edit.vertical : edit.horizontal, highHalf(p2),
                lowHalf(p2));
        return 0;
    }
    return textFieldProcedure(window, message, p1, p2);
}

// The scroll bars are child windows, and WS_CLIPCHILDREN keeps the field from painting over them.
static constinit WindowClass multiLineEditClass{.number = CLASS_MLE,
                                                .procedure = multiLineEditProcedure,
                                                .addedStyle = WS_CLIPCHILDREN,
                                                .makeData = makeData<MultiLineEdit>};
ADD_WINDOW_CLASS(multiLineEditClass)
