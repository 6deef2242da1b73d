#include "platform/window/frames/framebuttons.h"
#include "platform/window/drawing.h"
#include "platform/window/frames.h"
#include "platform/window/frames/systemmenu.h"
#include "platform/window/frames/titlebar.h"
#include "platform/window/windowclass.h"
#include <algorithm>
#include <bit>
#include <vector>

namespace {

constexpr int32_t NONE = -1;

struct FrameButtons : ClassData
{
    uint32_t buttons = 0;
    int32_t hot = NONE; // under the pointer
    int32_t pressed = NONE;
};

constexpr struct
{
    FrameButton button;
    SystemCommand command;
    int32_t glyph;
} kinds[] = {
    {BUTTON_HIDE, SC_HIDE, SYSBITMAP_DROP_DOWN},
    {BUTTON_MINIMIZE, SC_MINIMIZE, SYSBITMAP_MINIMIZE},
    {BUTTON_MAXIMIZE, SC_MAXIMIZE, SYSBITMAP_MAXIMIZE},
    {BUTTON_CLOSE, SC_CLOSE, GLYPH_CLOSE},
};

int32_t buttonWidth(WindowHandle window)
{
    return grownWithTitle(WinQueryWindow(window, QW_PARENT), scaled(38));
}

// The place of each, from the left.
std::vector<size_t> shownKinds(uint32_t buttons)
{
    std::vector<size_t> shown;
    for (size_t i = 0; i < std::size(kinds); ++i)
        if (buttons & kinds[i].button)
            shown.push_back(i);
    return shown;
}

// The one that maximizes restores, too; without it the one that has minimized the frame does.
bool isRestoring(WindowHandle frame, FrameButton button, uint32_t buttons)
{
    const uint32_t style = windowStyle(frame);
    return button == BUTTON_MAXIMIZE   ? style & (WS_MAXIMIZED | WS_MINIMIZED)
           : button == BUTTON_MINIMIZE ? style & WS_MINIMIZED && !(buttons & BUTTON_MAXIMIZE)
                                       : false;
}

// Where there is no room for all, the last ones stay and the others are left out.
int32_t firstLeft(WindowHandle window)
{
    return std::min(windowSize(window).cx - frameButtonsWidth(window), 0);
}

PelRect placeOf(WindowHandle window, int32_t index)
{
    const int32_t width = buttonWidth(window), left = firstLeft(window) + index * width;
    return {left, scaled(1), left + width, windowSize(window).cy};
}

int32_t buttonAt(WindowHandle window, MessageWord point)
{
    const int32_t first = firstLeft(window), width = buttonWidth(window);
    const int32_t index = (pointOf(point).x - first) / width;
    const int32_t count = std::popcount(dataOf<FrameButtons>(window).buttons);
    const bool isThere = index < count && first + index * width >= 0;
    return isInside(window, pointOf(point)) && isThere ? index : NONE;
}

void paint(WindowHandle window)
{
    const FrameButtons& data = dataOf<FrameButtons>(window);
    const WindowHandle frame = WinQueryWindow(window, QW_PARENT);
    const TitleColors colors(frame);
    const bool closes = canCloseFrame(frame);
    const Painting painting(window);
    paintTitleGround(painting, windowSize(window), colors);

    const int32_t glyphSize = grownWithTitle(frame, scaled(16));
    int32_t index = 0;
    for (size_t i : shownKinds(data.buttons)) {
        const bool isClose = kinds[i].button == BUTTON_CLOSE;
        const bool isDown = data.pressed == index, isHot = isDown || data.hot == index;
        int32_t color = colors.text;
        const PelRect place = placeOf(window, index++);
        if (place.left < 0)
            continue;
        if (isClose && !closes) {
            color = mixColors(colors.text, colors.ground, 60);
        } else if (isHot) {
            constexpr int32_t warning = 0xD13438;
            const int32_t lit = isClose ? warning : mixColors(colors.ground, colors.text, 12);
            WinFillRect(painting, &place, isDown ? mixColors(lit, colors.text, 15) : lit);
            color = isClose ? 0xFFFFFF : colors.text;
        }
        const bool restores = isRestoring(frame, kinds[i].button, data.buttons);
        drawGlyph(painting, place, restores ? int32_t{SYSBITMAP_RESTORE} : kinds[i].glyph, color,
                  glyphSize);
    }
}

void setState(WindowHandle window, int32_t hot, int32_t pressed)
{
    FrameButtons& data = dataOf<FrameButtons>(window);
    if (data.hot == hot && data.pressed == pressed)
        return;
    if (hot != NONE && data.hot == NONE)
        watchPointer(window);
    data.hot = hot;
    data.pressed = pressed;
    WinInvalidateRect(window, nullptr, true);
}

// Someone else may have taken the pointer since the press.
int32_t heldButton(WindowHandle window)
{
    const bool holdsPointer = WinQueryCapture(WINDOW_DESKTOP) == window;
    return holdsPointer ? dataOf<FrameButtons>(window).pressed : NONE;
}

void release(WindowHandle window, MessageWord point)
{
    const FrameButtons& data = dataOf<FrameButtons>(window);
    const int32_t pressed = heldButton(window), now = buttonAt(window, point);
    if (pressed == NONE)
        return;
    WinSetCapture(WINDOW_DESKTOP, 0);
    setState(window, now, NONE);
    if (now != pressed)
        return;
    const WindowHandle frame = WinQueryWindow(window, QW_PARENT);
    const auto& kind = kinds[shownKinds(data.buttons)[static_cast<size_t>(now)]];
    const bool restores = isRestoring(frame, kind.button, data.buttons);
    WinPostMsg(frame, WM_SYSCOMMAND, restores ? SC_RESTORE : kind.command, halves(SOURCE_OTHER, 1));
}

}

static MessageWord frameButtonsProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                         MessageWord p2)
{
    FrameButtons& data = dataOf<FrameButtons>(window);
    switch (message) {
    case WM_CREATE:
        if (p1)
            data.buttons = *reinterpret_cast<const uint32_t*>(p1);
        return 0;
    case WM_PAINT:
        paint(window);
        return 0;
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
        WinDefWindowProc(window, WM_BUTTON1DOWN, p1, p2);
        if (!WinIsWindow(0, window))
            return 1;
        WinSetCapture(WINDOW_DESKTOP, window);
        setState(window, buttonAt(window, p1), buttonAt(window, p1));
        return 1;
    case WM_MOUSEMOVE:
        setState(window, takesInput(window) ? buttonAt(window, p1) : NONE, heldButton(window));
        break;
    case WM_BUTTON1UP:
        release(window, p1);
        return 1;
    case WM_TIMER:
        if (hasPointerLeft(window, p1))
            setState(window, NONE, data.pressed);
        return 0;
    case WM_PRESPARAMCHANGED:
    case WM_SYSCOLORCHANGE:
        WinInvalidateRect(window, nullptr, true);
        return 0;
    }
    return WinDefWindowProc(window, message, p1, p2);
}

static constinit WindowClass frameButtonsClass{.number = CLASS_FRAMEBUTTONS,
                                               .procedure = frameButtonsProcedure,
                                               .makeData = makeData<FrameButtons>};
ADD_WINDOW_CLASS(frameButtonsClass)

static bool hasButton(WindowHandle frame, FrameButton button)
{
    const WindowHandle buttons = WinWindowFromID(frame, FID_MINMAX);
    const auto* data = dynamic_cast<const FrameButtons*>(classData(buttons));
    return data && data->buttons & button;
}

bool canMaximizeFrame(WindowHandle frame)
{
    return windowStyle(frame) & FS_SIZEBORDER || hasButton(frame, BUTTON_MAXIMIZE);
}

bool canMinimizeFrame(WindowHandle frame) { return hasButton(frame, BUTTON_MINIMIZE); }
bool canHideFrame(WindowHandle frame) { return hasButton(frame, BUTTON_HIDE); }

int32_t frameButtonsWidth(WindowHandle buttons)
{
    const auto* data = dynamic_cast<const FrameButtons*>(classData(buttons));
    return data ? std::popcount(data->buttons) * buttonWidth(buttons) : windowSize(buttons).cx;
}
