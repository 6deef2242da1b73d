// What a frame does with keys that no window inside it wanted: it leads the focus through its
// children, presses buttons, and opens its menus.
#include "platform/controls/button.h"
#include "platform/window/dialogs.h"
#include "platform/window/frames/frame.h"
#include "platform/window/frames/modal.h"
#include "platform/window/menus/menumode.h"
#include <algorithm>

static bool isPart(WindowHandle window)
{
    const uint16_t id = WinQueryWindowUShort(window, QWS_ID);
    return id >= FID_SYSMENU && id < FID_CLIENT;
}

static uint32_t dialogCode(WindowHandle window)
{
    return static_cast<uint32_t>(WinSendMsg(window, WM_QUERYDLGCODE, 0, 0));
}

// The child that is the window or holds it.
static WindowHandle childAround(WindowHandle frame, WindowHandle window)
{
    while (window) {
        const WindowHandle parent = WinQueryWindow(window, QW_PARENT);
        if (parent == frame)
            return window;
        window = parent;
    }
    return 0;
}

bool isPassedByArrows(WindowHandle item)
{
    return !WinIsWindowEnabled(item) || dialogCode(item) & DLGC_STATIC ||
           (classNumberOf(item) == CLASS_STATIC && !WinSendMsg(item, WM_QUERYTABSTOP, 0, 0));
}

// The next one in this direction that can take the focus; maybe the item itself, when it is alone.
static WindowHandle nextItem(WindowHandle frame, WindowHandle item, DialogItemCode code)
{
    const bool isInGroup = code == DLGITEM_NEXT || code == DLGITEM_PREVIOUS;
    const auto isPassed = [=](WindowHandle next) {
        return isPart(next) || (isInGroup ? isPassedByArrows(next) : !WinIsWindowEnabled(next));
    };
    const WindowHandle first = WinEnumDlgItem(frame, item, code);
    WindowHandle next = first;
    while (next && isPassed(next)) {
        next = WinEnumDlgItem(frame, next, code);
        if (next == first)
            return 0;
    }
    return next;
}

// Also in a frame that is not shown yet.
static bool isAvailable(WindowHandle child)
{
    return (windowStyle(child) & (WS_VISIBLE | WS_DISABLED)) == WS_VISIBLE;
}

template <class Test>
static WindowHandle findChild(WindowHandle frame, Test&& test)
{
    WindowHandle found = 0;
    const uint32_t children = WinBeginEnumWindows(frame);
    while (const WindowHandle child = WinGetNextWindow(children))
        if (!isPart(child) && isAvailable(child) && test(child)) {
            found = child;
            break;
        }
    WinEndEnumWindows(children);
    return found;
}

static bool isDefaultButton(WindowHandle window) { return dialogCode(window) & DLGC_DEFAULT; }

// Itself, or with the page that it lies on.
static bool isHidden(WindowHandle frame, WindowHandle button)
{
    while (button && button != frame && windowStyle(button) & WS_VISIBLE)
        button = WinQueryWindow(button, QW_PARENT);
    return button && button != frame;
}

// The button with the focus only looks like one meanwhile.
static WindowHandle findDefaultButton(WindowHandle parent)
{
    WindowHandle found = 0;
    findChild(parent, [&](WindowHandle child) {
        if (isDefaultButton(child) && child != WinQueryFocus(WINDOW_DESKTOP))
            found = child;
        else if (frameOf(child) != child)
            found = findDefaultButton(child);
        return found != 0;
    });
    return found;
}

WindowHandle defaultButtonOf(WindowHandle frame)
{
    const WindowHandle known = WinQueryWindowULong(frame, QWL_DEFBUTTON);
    if (!WinIsWindow(0, known))
        return 0;
    if (!isHidden(frame, known))
        return known;
    const WindowHandle found = findDefaultButton(frame);
    if (found)
        WinSetWindowULong(frame, QWL_DEFBUTTON, found);
    return found;
}

// Where a program named none, the first child that looks like it becomes it.
static WindowHandle chooseDefaultButton(WindowHandle frame)
{
    if (!WinIsWindow(0, WinQueryWindowULong(frame, QWL_DEFBUTTON)))
        WinSetWindowULong(frame, QWL_DEFBUTTON, findChild(frame, isDefaultButton));
    return defaultButtonOf(frame);
}

// The push button with the focus looks like the default one; else the frame's own does.
void moveEmphasis(WindowHandle frame, WindowHandle from)
{
    constexpr uint32_t pushButton = DLGC_PUSHBUTTON | DLGC_DEFAULT;
    const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
    const WindowHandle to = frameOf(focus) == frame ? focus : 0;
    const bool wasOnButton = dialogCode(from) & pushButton;
    if (!wasOnButton)
        chooseDefaultButton(frame);
    const WindowHandle own = WinQueryWindowULong(frame, QWL_DEFBUTTON); // also a hidden one
    const WindowHandle before = wasOnButton ? from : own;
    const WindowHandle after = dialogCode(to) & pushButton ? to : own;
    if (before != after)
        WinSendMsg(before, BM_SETDEFAULT, 0, 0);
    else if (from)
        return; // else it may be from a button that is gone
    WinSendMsg(after, BM_SETDEFAULT, 1, 0);
}

void focusByKey(WindowHandle item)
{
    WinSetFocus(WINDOW_DESKTOP, item);
    const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP); // maybe a part of the item
    // Who is led on from a control that was disabled as he typed there, types on.
    if (classNumberOf(focus) == CLASS_ENTRYFIELD && !interruptedIn(topLevelOf(focus)))
        WinSendMsg(focus, EM_SETSEL, halves(0, 0xFFFF), 0);
}

bool leavesSpentButton(WindowHandle from, WindowHandle window)
{
    return from && WinIsChild(from, window) &&
           (windowStyle(from) & (WS_VISIBLE | WS_DISABLED)) != WS_VISIBLE &&
           classNumberOf(from) == CLASS_BUTTON;
}

WindowHandle spentButtonIn(WindowHandle window)
{
    const WindowHandle left = lastInterruption().place;
    return WinQueryFocus(WINDOW_DESKTOP) == window && leavesSpentButton(left, window) ? left : 0;
}

bool leadsOnFromSpentButton(WindowHandle window, MessageWord p1, MessageWord p2)
{
    const WindowHandle around = WinQueryWindow(spentButtonIn(window), QW_PARENT);
    if (!around || around == window || !takesInput(around))
        return false;
    WinSetFocus(WINDOW_DESKTOP, around);
    if (WinQueryFocus(WINDOW_DESKTOP) == around) // else the program has led the user elsewhere
        WinSendMsg(around, WM_CHAR, p1, p2);
    return true;
}

bool expectsLetters(WindowHandle focus)
{
    const uint32_t number = classNumberOf(focus);
    return number == CLASS_LISTBOX || number == CLASS_CONTAINER || number == CLASS_ENTRYFIELD ||
           number == CLASS_MLE || classNumberOf(WinQueryWindow(focus, QW_PARENT)) == CLASS_COMBOBOX;
}

static bool isNotebookPage(WindowHandle frame)
{
    const WindowHandle parent = WinQueryWindow(frame, QW_PARENT);
    return classNumberOf(WinQueryWindow(parent, QW_PARENT)) == CLASS_NOTEBOOK;
}

// Programs seldom make the control that fills a frame a tab stop. The way leads there all the same,
// before the item that follows it.
static bool isOnTheWay(WindowHandle client)
{
    const uint32_t number = classNumberOf(client);
    return number && number != CLASS_STATIC && isAvailable(client) &&
           !(windowStyle(client) & WS_TABSTOP);
}

// A control of a program's own that lies in the frame itself is asked, as nobody has done so yet.
static void findTabStops(WindowHandle frame)
{
    findChild(frame, [](WindowHandle child) {
        const uint32_t style = windowStyle(child);
        if (!(style & WS_TABSTOP) && WinSendMsg(child, WM_QUERYTABSTOP, 0, 0))
            WinSetWindowULong(child, QWL_STYLE, style | WS_TABSTOP);
        return false;
    });
}

static WindowHandle startOfKeys(WindowHandle frame)
{
    const WindowHandle spent = spentButtonIn(frame);
    return childAround(frame, spent ? spent : WinQueryFocus(WINDOW_DESKTOP));
}

// A client that is alone gets the focus again, and starts over at its own first item. From a page
// of a notebook the way leads on behind the last item.
static bool moveByTab(WindowHandle frame, DialogItemCode code)
{
    findTabStops(frame);
    const WindowHandle now = startOfKeys(frame);
    WindowHandle next = nextItem(frame, now, code);
    if (now && next == nextItem(frame, 0, code) && isNotebookPage(frame))
        return false;
    const WindowHandle client = WinWindowFromID(frame, FID_CLIENT);
    if (now != client && isOnTheWay(client) && next == nextItem(frame, client, code))
        next = client;
    if (next)
        focusByKey(next);
    return next;
}

static bool moveInGroup(WindowHandle frame, DialogItemCode code)
{
    const WindowHandle now = startOfKeys(frame);
    const WindowHandle next = now ? nextItem(frame, now, code) : 0;
    if (!next || next == now)
        return false;
    WinSetFocus(WINDOW_DESKTOP, next);
    if (dialogCode(next) & DLGC_RADIOBUTTON && !(windowStyle(next) & BS_NOCURSORSELECT))
        WinSendMsg(next, BM_CLICK, 0, 0);
    return true;
}

static bool clickDefaultButton(WindowHandle frame)
{
    WindowHandle button = WinQueryFocus(WINDOW_DESKTOP);
    if (!isDefaultButton(button))
        button = chooseDefaultButton(frame);
    clickByKey(button);
    return button;
}

void clickByKey(WindowHandle button)
{
    if (takesInput(button))
        WinSendMsg(button, BM_CLICK, 0, 0);
}

enum class Depth { children, all };

// Not in other frames.
static WindowHandle findMnemonic(WindowHandle parent, uint32_t character, Depth depth)
{
    WindowHandle found = 0;
    findChild(parent, [&](WindowHandle child) {
        if (WinSendMsg(child, WM_MATCHMNEMONIC, character, 0) == 1)
            found = child;
        else if (depth == Depth::all && (frameOf(child) != child || isNotebookPage(child)))
            found = findMnemonic(child, character, depth);
        return found != 0;
    });
    return found;
}

// A text's mnemonic stands for the item after it, and for no other one while that is disabled.
static bool useMnemonic(WindowHandle frame, uint32_t character, Depth depth)
{
    WindowHandle item = findMnemonic(frame, character, depth);
    if (!item)
        return false;
    const uint32_t code = dialogCode(item);
    if (code & DLGC_STATIC)
        item = WinEnumDlgItem(WinQueryWindow(item, QW_PARENT), item, DLGITEM_NEXTTAB);
    if (!WinIsWindowEnabled(item))
        return true;
    focusByKey(item);
    if (!(code & DLGC_STATIC))
        WinSendMsg(item, BM_CLICK, 0, 0);
    return true;
}

// What floats in a frame of its own is a part of the frame to the user.
static bool useMnemonicOfParts(WindowHandle frame, uint32_t character)
{
    return findChild(WINDOW_DESKTOP, [=](WindowHandle top) {
        return top != frame && wholeOf(top) == frame && useMnemonic(top, character, Depth::all);
    });
}

static bool enterNotebook(WindowHandle parent, uint32_t character)
{
    return findChild(parent, [=](WindowHandle child) {
        return (classNumberOf(child) == CLASS_NOTEBOOK &&
                WinSendMsg(child, BKM_ENTERBYMNEMONIC, character, 0)) ||
               ((frameOf(child) != child || isNotebookPage(child)) &&
                enterNotebook(child, character));
    });
}

static bool openMenuBar(WindowHandle frame)
{
    const WindowHandle bar = WinWindowFromID(frame, FID_MENU);
    return bar && startMenuMode(bar, -1, false);
}

static bool useCharacter(WindowHandle frame, MessageWord p1, uint32_t character)
{
    if (!character || p1 & KEY_CTRL || isOnlyText(p1))
        return false;
    if (!(p1 & KEY_ALT) && expectsLetters(WinQueryFocus(WINDOW_DESKTOP)))
        return false;
    if (useMnemonic(frame, character, Depth::children))
        return true;
    return p1 & KEY_ALT &&
           (useMnemonicOfBar(WinWindowFromID(frame, FID_MENU), character) ||
            useMnemonic(frame, character, Depth::all) || enterNotebook(frame, character) ||
            useMnemonicOfParts(frame, character));
}

static bool leadsOn(uint16_t key)
{
    return key == VK_TAB || key == VK_BACKTAB || (key >= VK_LEFT && key <= VK_DOWN);
}

bool useFrameKey(WindowHandle frame, MessageWord p1, MessageWord p2)
{
    constexpr uint16_t F10 = VK_F1 + 9;
    const uint16_t key = virtualKeyOf(p1, p2);
    if (windowStyle(frame) & WS_MINIMIZED)
        return false; // what is in it is out of sight
    if (p1 & KEY_UP) {
        const bool isAltAlone = key == VK_ALT && p1 & KEY_LONE && !(p1 & (KEY_SHIFT | KEY_CTRL));
        return isAltAlone && openMenuBar(frame);
    }
    if (leadsOn(key) && leadsOnFromSpentButton(frame, p1, p2))
        return true;
    switch (key) {
    case VK_TAB:
        return moveByTab(frame, DLGITEM_NEXTTAB);
    case VK_BACKTAB:
        return moveByTab(frame, DLGITEM_PREVIOUSTAB);
    case VK_LEFT:
    case VK_UP:
        return moveInGroup(frame, DLGITEM_PREVIOUS);
    case VK_RIGHT:
    case VK_DOWN:
        return moveInGroup(frame, DLGITEM_NEXT);
    case VK_ENTER:
    case VK_NEWLINE:
        return clickDefaultButton(frame);
    case VK_ESC:
        return (isDialog(frame) || runsModally(frame)) && !isNotebookPage(frame) &&
               WinPostMsg(frame, WM_COMMAND, DIALOG_CANCEL, halves(SOURCE_OTHER, 0));
    case F10:
        return !(p1 & (KEY_SHIFT | KEY_CTRL | KEY_ALT)) && openMenuBar(frame);
    }
    return useCharacter(frame, p1, characterOf(p2)) ||
           useCharacter(frame, p1, shortcutCharacterOf(p1));
}

WindowHandle lastItemIn(WindowHandle frame)
{
    const WindowHandle last = lastFocusIn(frame);
    if (last && last != frame)
        return last;
    const WindowHandle inClient = lastFocusIn(WinWindowFromID(frame, FID_CLIENT));
    return inClient ? inClient : besideLastIn(frame);
}

WindowHandle focusHeirOf(WindowHandle frame)
{
    if (const WindowHandle last = lastItemIn(frame))
        return last;
    const WindowHandle client = WinWindowFromID(frame, FID_CLIENT);
    if (client && isAvailable(client))
        return client;
    findTabStops(frame);
    constexpr uint16_t isDown = 0x8000;
    const bool isBackwards = WinGetKeyState(WINDOW_DESKTOP, VK_BACKTAB) & isDown;
    return nextItem(frame, 0, isBackwards ? DLGITEM_PREVIOUSTAB : DLGITEM_NEXTTAB);
}
