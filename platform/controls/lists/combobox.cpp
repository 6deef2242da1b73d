#include "platform/controls/combobox.h"
#include "platform/controls/common/control.h"
#include "platform/controls/entryfield.h"
#include "platform/controls/listbox.h"
#include "platform/window/dialogs.h"
#include <algorithm>
#include <utility>

namespace {

struct ComboBox : ControlData
{
    ComboStyle type = CBS_SIMPLE;
    WindowHandle field = 0, list = 0;
    WindowProcedure fieldProcedure = nullptr, listProcedure = nullptr; // of their classes
    bool isChoosing = false; // the button is down and has been in the list that dropped down
    // What Esc brings back while the list is down: a text, and where the list had it.
    std::string textBefore;
    int32_t itemBefore = LIST_NONE;
};

// A list that drops down lies on the desktop while it is shown.
bool isListDown(WindowHandle window)
{
    return WinQueryWindow(dataOf<ComboBox>(window).list, QW_PARENT) == WINDOW_DESKTOP;
}

// ---- Places

int32_t edge() { return 2 * lookMetric(SV_CYBORDER); }

// The field with its frame, at the top of the window.
PelRect framePlace(WindowHandle window)
{
    const PelSize size = windowSize(window);
    const int32_t font = labelSize(WindowSpace(window), "").cy;
    const bool drops = dataOf<ComboBox>(window).type != CBS_SIMPLE;
    const int32_t room = drops ? 4 + lookMetric(SV_CYBORDER) : 2; // the list needs the rest
    const int32_t height = font + room + edge();
    return {0, size.cy - height, size.cx, size.cy};
}

PelRect arrowPlace(WindowHandle window)
{
    const PelRect frame = framePlace(window);
    const int32_t right = frame.right - edge();
    return {right - lookMetric(SV_CXVSCROLL), frame.bottom, right, frame.top};
}

void put(WindowHandle window, const PelRect& place, uint32_t flags = 0)
{
    WinSetWindowPos(window, WINDOW_TOP, place.left, place.bottom, widthOf(place), heightOf(place),
                    POS_MOVE | POS_SIZE | flags);
}

// How many rows an area below the field is for: a list that drops down has its edges beside it.
int32_t rowsBelow(WindowHandle list, int32_t height)
{
    return listRowsIn(list, height + listHeightFor(list, 0));
}

// The list's own area below the field is for a list that is always shown; the others only take its
// height.
void arrange(WindowHandle window)
{
    const ComboBox& box = dataOf<ComboBox>(window);
    const PelRect frame = framePlace(window);
    const bool drops = box.type != CBS_SIMPLE;
    const int32_t right = drops ? arrowPlace(window).left : frame.right - edge();
    put(box.field, {scaled(4), frame.bottom + edge(), right, frame.top - edge()});
    if (drops) {
        setWindowPart(window, &frame);
        return;
    }
    const int32_t height = listHeightFor(box.list, listRowsIn(box.list, frame.bottom));
    put(box.list, {0, std::max(frame.bottom - height, 0), frame.right, frame.bottom});
}

// Below the field, or above it where there is more room. Long items make it wider than that.
PelRect dropPlace(WindowHandle window)
{
    const ComboBox& box = dataOf<ComboBox>(window);
    PelRect place = framePlace(window);
    const auto count = static_cast<int32_t>(WinSendMsg(box.list, LM_QUERYITEMCOUNT, 0, 0));
    const int32_t rows = std::max(std::min(count, rowsBelow(box.list, place.bottom)), 1);
    const int32_t height = listHeightFor(box.list, rows);
    WinMapWindowPoints(window, WINDOW_DESKTOP, reinterpret_cast<PelPoint*>(&place), 2);
    const PelRect room = workAreaAt(place);
    const bool isAbove = place.bottom - height < room.bottom && place.top + height <= room.top;
    const int32_t bottom = isAbove ? place.top : place.bottom - height;
    const int32_t needed = std::min(listWidthFor(box.list, rows), widthOf(room));
    const int32_t width = std::max(needed, widthOf(place));
    const int32_t left = std::clamp(place.left, room.left, std::max(room.right - width, room.left));
    return {left, bottom, left + width, bottom + height};
}

// ---- The list

MessageWord selectedIn(WindowHandle list)
{
    return WinSendMsg(list, LM_QUERYSELECTION, signedWord(LIST_FIRST), 0);
}

std::string itemText(WindowHandle list, MessageWord index)
{
    std::string text(WinSendMsg(list, LM_QUERYITEMTEXTLENGTH, index, 0), 0);
    WinSendMsg(list, LM_QUERYITEMTEXT, halves(uint32_t(index), uint32_t(text.size()) + 1),
               reinterpret_cast<MessageWord>(text.data()));
    return text;
}

int32_t findInList(const ComboBox& box, const std::string& text, uint32_t how,
                   int32_t after = LIST_FIRST)
{
    return static_cast<int32_t>(WinSendMsg(box.list, LM_SEARCHSTRING, halves(how, uint32_t(after)),
                                           reinterpret_cast<MessageWord>(text.c_str())));
}

// A text that was typed or set belongs to no item, but the user goes on from the one that has it,
// or at the first one that begins with it.
void goToText(const ComboBox& box, int32_t step = 0)
{
    if (selectedIn(box.list) != signedWord(LIST_NONE))
        return;
    const std::string text = textOf(box.field);
    if (const int32_t same = findInList(box, text, SEARCH_CASESENSITIVE); same >= 0)
        return moveListCursor(box.list, same + step);
    const int32_t longer = findInList(box, text, SEARCH_PREFIX);
    if (text.empty() || longer < 0)
        return;
    moveListCursor(box.list, longer);
    WinSendMsg(box.list, LM_SETTOPINDEX, signedWord(longer), 0); // others that do stand below it
}

void rememberText(WindowHandle window)
{
    ComboBox& box = dataOf<ComboBox>(window);
    const MessageWord index = selectedIn(box.list);
    box.itemBefore = static_cast<int32_t>(index);
    box.textBefore = box.itemBefore == LIST_NONE ? textOf(box.field) : itemText(box.list, index);
}

void hideList(WindowHandle window)
{
    const ComboBox& box = dataOf<ComboBox>(window);
    if (!isListDown(window))
        return;
    setHotPart(box.list, 0);
    if (holdsPointer(box.list))
        WinSetCapture(WINDOW_DESKTOP, 0);
    WinShowWindow(box.list, false);
    WinSetParent(box.list, window, false);
    redraw(window);
}

// While it is shown it gets the whole mouse, to hear of a press elsewhere.
void showList(WindowHandle window)
{
    const ComboBox& box = dataOf<ComboBox>(window);
    if (isListDown(window))
        return put(box.list, dropPlace(window)); // the window may have moved
    if (box.type == CBS_SIMPLE)
        return;
    report(window, CBN_SHOWLIST);
    if (!WinIsWindow(0, window) || !WinIsWindowShowing(window) || isListDown(window))
        return;
    WinSetParent(box.list, WINDOW_DESKTOP, false);
    put(box.list, dropPlace(window), POS_ORDER | POS_SHOW);
    rememberText(window);
    goToText(box);
    dataOf<ComboBox>(window).isChoosing = false;
    WinSetCapture(WINDOW_DESKTOP, box.list);
    redraw(window);
}

void toggleList(WindowHandle window) { isListDown(window) ? hideList(window) : showList(window); }

// Presses beside the list close it.
bool routeMouse(WindowHandle window, WindowHandle list, uint32_t message, MessageWord p1,
                MessageWord p2)
{
    PelPoint point = pointOf(p1);
    const bool isPress = message == WM_BUTTON1DOWN || message == WM_BUTTON1DBLCLK ||
                         message == WM_BUTTON2DOWN || message == WM_BUTTON3DOWN;
    if (!isInside(list, point)) {
        if (isPress)
            hideList(window);
        return isPress;
    }
    const WindowHandle bar = WinWindowFromPoint(list, &point, true);
    if (bar != list && bar) {
        passMouse(list, bar, message, p1, p2);
        return true;
    }
    // A press on the arrow goes on into the list.
    constexpr uint16_t isDown = 0x8000;
    if (message == WM_MOUSEMOVE && WinGetKeyState(WINDOW_DESKTOP, VK_BUTTON1) & isDown)
        WinSendMsg(list, WM_BUTTON1DOWN, p1, p2);
    return false;
}

bool leadsToEnd(uint16_t key) { return key == VK_HOME || key == VK_END; }

// One that can't be typed into is one big arrow.
bool isOnArrow(WindowHandle window, PelPoint point)
{
    const ComboStyle type = dataOf<ComboBox>(window).type;
    return type == CBS_DROPDOWNLIST || (type == CBS_DROPDOWN && point.x >= arrowPlace(window).left);
}

// What the field gets in front of its class.
MessageWord fieldProcedure(WindowHandle field, uint32_t message, MessageWord p1, MessageWord p2)
{
    const WindowHandle window = WinQueryWindow(field, QW_OWNER);
    const ComboBox& box = dataOf<ComboBox>(window);
    const bool isChoice = box.type == CBS_DROPDOWNLIST;
    if (isChoice && message == WM_MOUSEMOVE)
        return WinDefWindowProc(field, message, p1, p2);
    if (isChoice && (message == WM_BUTTON1DOWN || message == WM_BUTTON1DBLCLK))
        return WinSendMsg(window, message, p1, p2);
    if (isChoice && message == WM_CHAR && leadsToEnd(virtualKeyOf(p1, p2)))
        return WinSendMsg(window, message, p1, p2);
    return box.fieldProcedure(field, message, p1, p2);
}

// ---- What the parts tell

void takeSelection(WindowHandle window)
{
    const ComboBox& box = dataOf<ComboBox>(window);
    const MessageWord index = selectedIn(box.list);
    const std::string before = textOf(box.field);
    if (index != signedWord(LIST_NONE))
        WinSetWindowText(box.field, itemText(box.list, index).c_str());
    else if (box.type == CBS_DROPDOWNLIST) // which shows nothing but items
        WinSetWindowText(box.field, "");
    if (!WinIsWindow(0, window))
        return;
    if (textOf(box.field) != before) // else the user may be typing the item's name
        offerReplacement(box.field);
    report(window, CBN_LBSELECT);
}

// An item is selected as long as the field shows it.
void noteText(WindowHandle window)
{
    const ComboBox& box = dataOf<ComboBox>(window);
    const MessageWord index = selectedIn(box.list);
    if (index != signedWord(LIST_NONE) &&
        textWithinLimit(box.field, itemText(box.list, index)) != textOf(box.field))
        forgetListSelection(box.list);
    if (isListDown(window) && selectedIn(box.list) == signedWord(LIST_NONE))
        rememberText(window);
    if (box.type == CBS_SIMPLE || isListDown(window))
        goToText(box);
    report(window, CBN_EFCHANGE);
}

// The item that was selected, or that had the text which the program set. The list may have changed
// since.
int32_t findItemBefore(const ComboBox& box)
{
    const int32_t after = std::max(box.itemBefore - 1, int32_t{LIST_FIRST});
    const int32_t item = findInList(box, box.textBefore, SEARCH_CASESENSITIVE, after);
    return item >= 0 ? item : findInList(box, box.textBefore, SEARCH_CASESENSITIVE);
}

// Closes the list without a choice. The program has heard of every item that the arrow keys
// reached, so it hears that the one before is back.
void giveUp(WindowHandle window)
{
    const ComboBox& box = dataOf<ComboBox>(window);
    hideList(window);
    const int32_t reached = static_cast<int32_t>(selectedIn(box.list));
    if (reached == LIST_NONE && box.itemBefore == LIST_NONE)
        return;
    const int32_t item = findItemBefore(box);
    if (reached == item)
        return;
    if (item >= 0) {
        WinSendMsg(box.list, LM_SELECTITEM, signedWord(item), true);
        return;
    }
    WinSetWindowText(box.field, box.textBefore.c_str());
    if (WinIsWindow(0, window))
        offerReplacement(box.field);
}

// Who leaves the list before he lets go chooses nothing. After a press on the arrow alone it stays
// open.
void letGo(WindowHandle window, bool isInList)
{
    const bool wasChoosing = std::exchange(dataOf<ComboBox>(window).isChoosing, false);
    if (isInList)
        hideList(window);
    else if (wasChoosing)
        giveUp(window);
}

// What the list gets in front of its class while it is down.
MessageWord dropDownProcedure(WindowHandle list, uint32_t message, MessageWord p1, MessageWord p2)
{
    const WindowHandle window = WinQueryWindow(list, QW_OWNER);
    const WindowProcedure ofClass = dataOf<ComboBox>(window).listProcedure;
    const bool isMouse = message >= WM_MOUSEMOVE && message <= WM_BUTTON3DBLCLK;
    if (message == WM_PAINT && isListDown(window))
        put(list, dropPlace(window)); // there may be more items now, or fewer
    if (!isMouse || !isListDown(window))
        return ofClass(list, message, p1, p2);
    if (message == WM_MOUSEMOVE)
        pointAtListItem(list, pointOf(p1));
    if (routeMouse(window, list, message, p1, p2))
        return 1;
    if (message == WM_BUTTON1DOWN)
        dataOf<ComboBox>(window).isChoosing = true;
    const MessageWord answer = ofClass(list, message, p1, p2);
    if (message == WM_BUTTON1UP && WinIsWindow(0, window))
        letGo(window, isInside(list, pointOf(p1)));
    return answer;
}

void hearPart(WindowHandle window, WindowHandle part, uint32_t code, int32_t)
{
    if (part == dataOf<ComboBox>(window).field) {
        switch (code) {
        case EN_CHANGE:
            return noteText(window);
        case EN_KILLFOCUS:
            hideList(window);
            [[fallthrough]];
        case EN_SETFOCUS:
            endTypedName(dataOf<ComboBox>(window).list);
            redraw(dataOf<ComboBox>(window).list);
            redraw(window);
            WinSendMsg(window, CBM_FOCUSMOVED, code == EN_SETFOCUS, 0);
            return;
        }
    } else if (code == LN_SELECT) {
        takeSelection(window);
    } else if (code == LN_ENTER) {
        hideList(window);
        report(window, CBN_ENTER);
    }
}

// ---- Drawing

void paint(WindowHandle window)
{
    const ComboBox& box = dataOf<ComboBox>(window);
    int32_t ground = windowColor(window, PP_BACKGROUND, SYSCLR_FIELD_BACKGROUND);
    const int32_t color = textColor(window, SYSCLR_WINDOW_TEXT, ground);
    ground = fadedGround(window, ground);
    const Painting painting(window);
    const PelRect all = placeOf(window);
    WinFillRect(painting, &all, surroundingColor(window));
    drawFrame(window, painting, framePlace(window), ground, Edge::usual,
              WinQueryFocus(WINDOW_DESKTOP) == box.field);
    if (box.type != CBS_SIMPLE)
        drawGlyph(painting, arrowPlace(window), SYSBITMAP_DROP_DOWN, color);
}

// ---- Messages

// The box comes into sight first: the list closes when the box moves.
bool toggleByKey(WindowHandle window)
{
    keyUsed(window);
    if (WinIsWindow(0, window))
        toggleList(window);
    return true;
}

// Keys that the field has no use for.
bool useKey(WindowHandle window, MessageWord flags, MessageWord p2)
{
    constexpr uint16_t F4 = VK_F1 + 3;
    const ComboBox& box = dataOf<ComboBox>(window);
    if (flags & KEY_UP)
        return false;
    const uint16_t key = virtualKeyOf(flags, p2);
    const bool isStep = key == VK_UP || key == VK_DOWN;
    const bool drops = box.type != CBS_SIMPLE;
    if (drops && (key == F4 || (isStep && flags & KEY_ALT)))
        return toggleByKey(window);
    if (isListDown(window) && key == VK_ESC) {
        giveUp(window);
        return true;
    }
    const bool isChosen = key == VK_ENTER || key == VK_NEWLINE;
    const bool isTyped =
        box.type == CBS_DROPDOWNLIST && flags & KEY_CHARACTER && (!key || key == VK_SPACE);
    if (isChosen && isListDown(window) && selectedIn(box.list) == signedWord(LIST_NONE)) {
        hideList(window); // what was typed stays
        return true;
    }
    const bool isForList = isStep || key == VK_PAGEUP || key == VK_PAGEDOWN || leadsToEnd(key) ||
                           isTyped || (isChosen && isListDown(window));
    if (isChosen)
        endTypedName(box.list);
    if (!isForList)
        return false;
    goToText(box, key == VK_DOWN ? 1 : key == VK_UP ? -1 : 0);
    return useListKey(box.list, flags, p2) ||
           (key == VK_SPACE && !(flags & (KEY_ALT | KEY_CTRL)) && toggleByKey(window));
}

// Text and control data are the field's.
MessageWord passParams(WindowHandle window, uint32_t message, MessageWord p1)
{
    constexpr uint32_t ofField =
        PARAMS_TEXT | PARAMS_TEXTLENGTH | PARAMS_CONTROLDATA | PARAMS_CONTROLDATASIZE;
    auto* params = reinterpret_cast<WindowParams*>(p1);
    if (!params)
        return 0;
    const uint32_t status = params->status;
    params->status = status & ~ofField;
    WinDefWindowProc(window, message, p1, 0);
    params->status = status & ofField;
    const MessageWord answer = WinSendMsg(dataOf<ComboBox>(window).field, message, p1, 0);
    params->status = status;
    return answer;
}

constexpr uint32_t FIELD_STYLES = ES_READONLY | ES_COMMAND | ES_UNREADABLE | ES_MIXED;

void create(WindowHandle window, const void* controlData, const Creation& creation)
{
    ComboBox& box = dataOf<ComboBox>(window);
    const uint32_t style = windowStyle(window);
    box.type = style & CBS_DROPDOWNLIST ? CBS_DROPDOWNLIST
               : style & CBS_DROPDOWN   ? CBS_DROPDOWN
                                        : CBS_SIMPLE;
    auto make = [=](ClassNumber kind, const char* text, uint32_t partStyle, ComboPart id,
                    const void* data) {
        const WindowHandle part =
            WinCreateWindow(window, className(kind), text, partStyle | (style & WS_DISABLED), 0, 0,
                            0, 0, window, WINDOW_TOP, id, data, nullptr);
        makePart(part, hearPart);
        return part;
    };
    const bool isChoice = box.type == CBS_DROPDOWNLIST, drops = box.type != CBS_SIMPLE;
    box.field = make(CLASS_ENTRYFIELD, creation.text,
                     WS_VISIBLE | ES_AUTOSCROLL | (style & FIELD_STYLES) |
                         (isChoice ? uint32_t{ES_READONLY} : 0),
                     CBID_EDIT, controlData);
    box.list = make(CLASS_LISTBOX, "", LS_NOADJUSTPOS | uint32_t{drops ? WS_SAVEBITS : WS_VISIBLE},
                    CBID_LIST, nullptr);
    box.fieldProcedure = WinSubclassWindow(box.field, fieldProcedure);
    if (drops)
        box.listProcedure = WinSubclassWindow(box.list, dropDownProcedure);
    arrange(window);
}

void passStyle(WindowHandle window, uint32_t before)
{
    const WindowHandle field = dataOf<ComboBox>(window).field;
    const uint32_t now = windowStyle(window), changed = (before ^ now) & FIELD_STYLES;
    if (changed)
        WinSetWindowULong(field, QWL_STYLE, (windowStyle(field) & ~changed) | (now & changed));
}

void press(WindowHandle window)
{
    WinSetFocus(WINDOW_DESKTOP, dataOf<ComboBox>(window).field);
    if (WinIsWindow(0, window))
        toggleList(window);
}

void setEnabled(WindowHandle window, bool isEnabled)
{
    const ComboBox& box = dataOf<ComboBox>(window);
    hideList(window);
    WinEnableWindow(box.field, isEnabled);
    WinEnableWindow(box.list, isEnabled);
}

}

static MessageWord comboBoxProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                     MessageWord p2)
{
    const ComboBox& box = dataOf<ComboBox>(window);
    if (message >= EM_QUERYCHANGED && message <= EM_SETINSERTMODE)
        return WinSendMsg(box.field, message, p1, p2);
    if (message >= LM_QUERYITEMCOUNT && message <= LM_QUERYITEMHEIGHT)
        return WinSendMsg(box.list, message, p1, p2);
    switch (message) {
    case WM_CREATE:
        create(window, reinterpret_cast<const void*>(p1), *reinterpret_cast<const Creation*>(p2));
        return 0;
    case WM_PAINT:
        paint(window);
        return 0;
    case WM_SETWINDOWPARAMS:
    case WM_QUERYWINDOWPARAMS:
        return passParams(window, message, p1);
    case WM_SETFOCUS:
        if (lowHalf(p2))
            WinSetFocus(WINDOW_DESKTOP, box.field);
        return 0;
    case WM_ENABLE:
        setEnabled(window, lowHalf(p1));
        break;
    case WM_PRESPARAMCHANGED:
        WinSendMsg(box.list, message, p1, p2); // its rows count below, before it hears itself
        [[fallthrough]];
    case WM_SIZE:
        hideList(window);
        arrange(window);
        break;
    case WM_SHOW:
    case WM_WINDOWPOSCHANGED:
        hideList(window);
        break;
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
        if (!isOnArrow(window, pointOf(p1)))
            return passMouse(window, box.field, message, p1, p2);
        press(window);
        return 1;
    case WM_CHAR:
        if (useKey(window, p1, p2))
            return keyUsed(window);
        break;
    case WM_KEYUSED:
        return isListDown(window);
    case CBM_SHOWLIST:
        lowHalf(p1) ? showList(window) : hideList(window);
        return 1;
    case CBM_ISLISTSHOWING:
        return box.type == CBS_SIMPLE || isListDown(window);
    }
    return controlProcedure(window, message, p1, p2);
}

static constinit WindowClass comboBoxClass{.number = CLASS_COMBOBOX,
                                           .procedure = comboBoxProcedure,
                                           .addedStyle = WS_CLIPCHILDREN,
                                           .makeData = makeData<ComboBox>,
                                           .styleWritten = passStyle};
ADD_WINDOW_CLASS(comboBoxClass)
