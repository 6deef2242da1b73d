// What every window does that its class doesn't do otherwise.
#include "platform/help/helpservices.h"
#include "platform/kernel/textbuffer.h"
#include "platform/window/messages/delivery.h"
#include "platform/window/messages/queues.h"
#include "platform/window/painting/painting.h"
#include "platform/window/windows/focus.h"
#include <algorithm>
#include <string.h>

// A menu item or a button asks for itself, a key for what has the focus.
static bool askForHelp(WindowHandle window, uint32_t item, uint32_t source)
{
    const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
    const HelpMode mode = source == SOURCE_MENU                ? HELP_MENU
                          : item || focus != topLevelOf(focus) ? HELP_WINDOW
                                                               : HELP_FRAME;
    return callHelpHooks(mode, WinQueryWindowUShort(window, QWS_ID), item, nullptr);
}

static MessageWord mapped(MessageWord point, WindowHandle from, WindowHandle to)
{
    PelPoint pointer = pointOf(point);
    WinMapWindowPoints(from, to, &pointer, 1);
    return pointWord(pointer);
}

// To the parent; to the owner only from a top-level window. So a key passes every canvas around its
// control, also when the frame is the control's owner.
static MessageWord passUpwards(WindowHandle window, uint32_t message, MessageWord p1,
                               MessageWord p2)
{
    WindowHandle next = WinQueryWindow(window, QW_PARENT);
    if (next == WINDOW_DESKTOP)
        next = WinQueryWindow(window, QW_OWNER);
    const bool isOfMouse = message == WM_CONTEXTMENU && !highHalf(p2);
    if (next != WINDOW_NONE && next != WINDOW_DESKTOP && next != WINDOW_OBJECT)
        return WinSendMsg(next, message, isOfMouse ? mapped(p1, window, next) : p1, p2);
    return message == WM_HELP && askForHelp(window, lowHalf(p1), lowHalf(p2));
}

// A drag over a window that has no use for it is one over the window around it: who drops a file on
// a form need not aim between its controls.
static MessageWord passDrop(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
{
    return window == topLevelOf(window)
               ? 0
               : WinSendMsg(WinQueryWindow(window, QW_PARENT), message, p1, p2);
}

// What lets the mouse through also lets a drag begin at what is around it.
static MessageWord passBeginOfDrag(WindowHandle window, MessageWord point, MessageWord keys)
{
    const auto hit = static_cast<int32_t>(WinSendMsg(window, WM_HITTEST, 0, 0));
    const WindowHandle around = WinQueryWindow(window, QW_PARENT);
    return hit == HIT_TRANSPARENT
               ? WinSendMsg(around, WM_BEGINDRAG, mapped(point, window, around), keys)
               : 0;
}

static MessageWord showPointer(WindowHandle window)
{
    PointerHandle pointer = WinQuerySysPointer(WINDOW_DESKTOP, POINTER_ARROW, false);
    const WindowHandle owner = WinQueryWindow(window, QW_OWNER);
    const uint32_t id = WinQueryWindowUShort(window, QWS_ID);
    if (owner)
        pointer = static_cast<PointerHandle>(WinSendMsg(owner, WM_CONTROLPOINTER, id, pointer));
    WinSetPointer(WINDOW_DESKTOP, pointer);
    return 1;
}

static void activateAround(WindowHandle window)
{
    const WindowHandle top = topLevelOf(window);
    if (top && top != WinQueryActiveWindow(WINDOW_DESKTOP) && !(windowStyle(top) & WS_SAVEBITS))
        activate(top);
    const WindowHandle inner = innerFrameOf(window);
    if (inner && !WinIsChild(WinQueryFocus(WINDOW_DESKTOP), inner))
        WinSetFocus(WINDOW_DESKTOP, inner);
}

// ---- Presentation parameters in one block: id, length and data of each, one after the other

static std::string packPresParams(const Window& window)
{
    std::string block;
    for (const PresParam& param : window.presParams) {
        const uint32_t head[] = {param.id, static_cast<uint32_t>(param.data.size())};
        block.append(reinterpret_cast<const char*>(head), sizeof head).append(param.data);
    }
    return block;
}

static void unpackPresParams(WindowHandle window, const char* block, size_t size)
{
    uint32_t head[2];
    while (size >= sizeof head) {
        memcpy(head, block, sizeof head);
        block += sizeof head;
        size -= sizeof head;
        if (head[1] > size)
            return;
        WinSetPresParam(window, head[0], head[1], block);
        block += head[1];
        size -= head[1];
    }
}

bool keepText(WindowHandle window, const char* text)
{
    CoreLock lock(coreMutex);
    Window* target = findWindow(window);
    if (!target)
        return false;
    target->text = text ? text : "";
    if (target->host)
        target->host->setTitle(target->text);
    return true;
}

static bool setParams(WindowHandle window, const WindowParams* params)
{
    if (!params)
        return false;
    if (params->status & PARAMS_TEXT) {
        if (!keepText(window, params->text))
            return false;
        repaint(window);
    }
    if (params->status & PARAMS_PRESPARAMS && params->presParams)
        unpackPresParams(window, static_cast<const char*>(params->presParams),
                         params->presParamsSize);
    return true;
}

static bool queryParams(WindowHandle window, WindowParams* params)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    if (!target || !params)
        return false;
    const std::string& text = target->text;
    if (params->status & PARAMS_TEXT)
        copyText(text, params->text, params->textLength);
    if (params->status & PARAMS_TEXTLENGTH)
        params->textLength = static_cast<uint32_t>(text.size());

    const std::string block = packPresParams(*target);
    if (params->status & PARAMS_PRESPARAMS && params->presParams)
        memcpy(params->presParams, block.data(),
               std::min<size_t>(block.size(), params->presParamsSize));
    if (params->status & PARAMS_PRESPARAMSSIZE)
        params->presParamsSize = static_cast<uint32_t>(block.size());
    // What a class keeps as control data only the class can give.
    if (params->status & PARAMS_CONTROLDATASIZE)
        params->controlDataSize = 0;
    return true;
}

MessageWord WinDefWindowProc(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
{
    switch (message) {
    case WM_CHAR:
    case WM_CONTEXTMENU:
    case WM_HELP:
        return passUpwards(window, message, p1, p2);

    case WM_DROPHELP:
    case WM_DRAGLEAVE:
    case WM_DRAGOVER:
    case WM_DROP:
        return passDrop(window, message, p1, p2);
    case WM_BEGINDRAG:
        return passBeginOfDrag(window, p1, p2);

    case WM_MOUSEMOVE:
        return showPointer(window);
    case WM_CONTROLPOINTER:
        return p2;
    case WM_MENUSELECT:
        return 1; // the choice stands
    case WM_QUERYCOMMANDED:
        return window;
    case WM_HITTEST:
        return HIT_NORMAL;
    case HM_ERROR:
    case HM_EXT_HELP_UNDEFINED:
        return 1; // nobody has dealt with it
    case WM_BUTTON1DOWN:
    case WM_BUTTON2DOWN:
    case WM_BUTTON3DOWN:
        activateAround(window);
        return 0;

    case WM_PAINT:
        WinEndPaint(WinBeginPaint(window, 0, nullptr));
        return 0;

    case WM_QUERYFOCUSCHAIN:
        return p1 == CHAIN_FRAME      ? frameOf(window)
               : p1 == CHAIN_CONTAINS ? WinIsChild(window, static_cast<WindowHandle>(p2))
                                      : 0;

    case WM_SETWINDOWPARAMS:
        return setParams(window, reinterpret_cast<const WindowParams*>(p1));
    case WM_QUERYWINDOWPARAMS:
        return queryParams(window, reinterpret_cast<WindowParams*>(p1));
    default:
        return 0;
    }
}
