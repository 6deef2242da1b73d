// The title bar: shows the frame's text, and the frame is moved by it.
#include "platform/window/frames/titlebar.h"
#include "platform/graphics/bidi.h"
#include "platform/window/drawing.h"
#include "platform/window/frames.h"
#include "platform/window/frames/frame.h"
#include "platform/window/frames/framebuttons.h"
#include "platform/window/windowclass.h"
#include "platform/window/windows/focus.h"
#include <algorithm>
#include <stdlib.h>
#include <string>

namespace {

// The state of one bar. setLit writes lit, and TitleColors reads it to pick the active or inactive
// colours. pressed lasts from the button going down until a move begins, the button comes up or
// the capture is found lost.
struct TitleBar : ClassData
{
    bool lit = false;
    bool pressed = false;
    PelPoint pressedAt{};
};

void paint(WindowHandle window)
{
    const WindowHandle frame = WinQueryWindow(window, QW_PARENT);
    const TitleColors colors(frame);
    const PelSize size = windowSize(window);
    // The string has room for the text alone; the extra 1 given to the query is for the closing
    // null, which falls on the string's own.
    std::string text(static_cast<size_t>(WinQueryWindowTextLength(frame)), 0);
    WinQueryWindowText(frame, static_cast<int32_t>(text.size()) + 1, text.data());

    const Painting painting(window);
    paintTitleGround(painting, size, colors);
    const int32_t padding = scaled(8);
    PelRect place{padding, scaled(1), size.cx - padding, size.cy};
    if (text.empty() || place.right <= place.left)
        return;
    // Mirrored text goes to the right end. In a place from 8 to 200, a label 50 wide starts at
    // 150; one 250 wide would start before the place, so it stays at 8.
    if (windowStyle(window) & TBS_MIRRORED && WinQueryWindowULong(window, QWL_BIDI) & BIDI_MIRRORED)
        place.left = std::max(place.left, place.right - labelSize(painting, text.c_str()).cx);
    // Only the strip behind the label gets its own ground, cut off at the padding when the text is
    // too long.
    if (colors.textGround != colors.ground) {
        const int32_t end = place.left + labelSize(painting, text.c_str()).cx;
        const PelRect behind{place.left, place.bottom, std::min(end, place.right), place.top};
        WinFillRect(painting, &behind, colors.textGround);
    }
    drawLabel(painting, place, text.c_str(), colors.text);
}

// Whoever draws over the bar does so right after this.
void setLit(WindowHandle window, bool lit)
{
    // Must be stored before the repaint, since paint gets its colours through it.
    dataOf<TitleBar>(window).lit = lit;
    WinInvalidateRect(window, nullptr, true);
    WinUpdateWindow(window);
}

void press(WindowHandle window)
{
    // With the pointer captured, moves outside the bar still reach drag, which measures them from
    // pressedAt.
    TitleBar& bar = dataOf<TitleBar>(window);
    bar.pressed = true;
    WinQueryMsgPos(0, &bar.pressedAt);
    WinSetCapture(WINDOW_DESKTOP, window);
}

void release(WindowHandle window)
{
    dataOf<TitleBar>(window).pressed = false;
    // If another window has captured the pointer meanwhile, it keeps it.
    if (WinQueryCapture(WINDOW_DESKTOP) == window)
        WinSetCapture(WINDOW_DESKTOP, 0);
}

// A press alone moves nothing. Someone else may have taken the pointer since.
void drag(WindowHandle window)
{
    TitleBar& bar = dataOf<TitleBar>(window);
    bar.pressed &= WinQueryCapture(WINDOW_DESKTOP) == window;
    PelPoint now;
    WinQueryMsgPos(0, &now);
    // The distance is the sum of both directions. With a threshold of 3, going 2 across and 1 up
    // starts the move, while 1 and 1 doesn't.
    if (!bar.pressed || abs(now.x - bar.pressedAt.x) + abs(now.y - bar.pressedAt.y) < scaled(3))
        return;
    bar.pressed = false; // but the pointer stays held, so that its release can't get lost
    // The frame's code runs during this call and may destroy the bar along with its data, hence
    // the check before release touches it.
    WinSendMsg(WinQueryWindow(window, QW_PARENT), WM_TRACKFRAME, TF_MOVE, 0);
    if (WinIsWindow(0, window))
        release(window);
}

void maximizeOrRestore(WindowHandle frame)
{
    // A minimized or maximized frame can be restored even if it isn't allowed to maximize.
    const bool restores = windowStyle(frame) & (WS_MAXIMIZED | WS_MINIMIZED);
    if (restores || canMaximizeFrame(frame))
        WinPostMsg(frame, WM_SYSCOMMAND, restores ? SC_RESTORE : SC_MAXIMIZE,
                   halves(SOURCE_OTHER, 1));
}

// The text is the frame's.
bool passText(WindowHandle window, uint32_t message, MessageWord p1)
{
    constexpr uint32_t aboutText = PARAMS_TEXT | PARAMS_TEXTLENGTH;
    auto* params = reinterpret_cast<WindowParams*>(p1);
    if (!params || !(params->status & aboutText))
        return false;
    // The request is split by narrowing status, in the caller's own structure: first the frame
    // sees only the text bits, then the default procedure sees the rest. The caller gets the full
    // status back. A request without text bits isn't touched here and takes the default way as a
    // whole.
    const uint32_t status = params->status;
    params->status = status & aboutText;
    WinSendMsg(WinQueryWindow(window, QW_PARENT), message, p1, 0);
    params->status = status & ~aboutText;
    WinDefWindowProc(window, message, p1, 0);
    params->status = status;
    return true;
}

}

static MessageWord titleBarProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                     MessageWord p2)
{
    switch (message) {
    case WM_PAINT:
        paint(window);
        return 0;
    case TBM_SETHILITE:
        setLit(window, lowHalf(p1));
        return 1;
    case WM_SETWINDOWPARAMS:
    case WM_QUERYWINDOWPARAMS:
        if (passText(window, message, p1))
            return 1;
        break;
    case WM_PRESPARAMCHANGED:
        // The bar's height follows its font, so the frame has to lay out its parts anew, not just
        // repaint them.
        if (p1 == PP_FONT || p1 == PP_FONTHANDLE)
            WinSendMsg(WinQueryWindow(window, QW_PARENT), WM_UPDATEFRAME, FCF_TITLEBAR, 0);
        [[fallthrough]];
    case WM_SYSCOLORCHANGE:
        repaintTitle(WinQueryWindow(window, QW_PARENT));
        return 0;
    case WM_BUTTON1DOWN:
        // The default handling may run code that destroys the window, so the press is recorded
        // only if it still exists.
        WinDefWindowProc(window, message, p1, p2);
        if (WinIsWindow(0, window))
            press(window);
        return 1;
    case WM_MOUSEMOVE:
        drag(window);
        break;
    case WM_BUTTON1UP:
        release(window);
        return 1;
    case WM_CONTEXTMENU: // as that of the host's own title bars
        return WinPostMsg(WinQueryWindow(window, QW_PARENT), WM_SYSCOMMAND, SC_SYSMENU, 0);
    case WM_BUTTON1DBLCLK:
        maximizeOrRestore(WinQueryWindow(window, QW_PARENT));
        return 1;
    }
    return WinDefWindowProc(window, message, p1, p2);
}

// makeData gives each bar the TitleBar that dataOf hands out above.
static constinit WindowClass titleBarClass{
    .number = CLASS_TITLEBAR, .procedure = titleBarProcedure, .makeData = makeData<TitleBar>};
ADD_WINDOW_CLASS(titleBarClass)

// Who colours the bar means all of it, and wants to read the title, unless he says otherwise.
static int32_t colorBehindText(WindowHandle window, PresentationParam own, PresentationParam bar,
                               SystemColorIndex usual)
{
    int32_t color;
    // The text's own background colour comes first, then the bar's colour, and the system's only
    // if neither is set.
    return WinQueryPresParam(window, own, bar, nullptr, sizeof color, &color, 0)
               ? color
               : systemColor(usual);
}

TitleColors::TitleColors(WindowHandle frame)
{
    const WindowHandle bar = WinWindowFromID(frame, FID_TITLEBAR);
    // Null when there is no bar or its data is of another type; then the frame's activation
    // decides instead.
    const auto* data = dynamic_cast<const TitleBar*>(classData(bar));
    const bool lit = data ? data->lit : isActive(frame);
    // A frame without a title bar supplies the colours itself.
    const WindowHandle from = bar ? bar : frame;
    ground = lit ? windowColor(from, PP_ACTIVE, SYSCLR_ACTIVE_TITLE)
                 : windowColor(from, PP_INACTIVE, SYSCLR_INACTIVE_TITLE);
    text = lit ? windowColor(from, PP_ACTIVE_TEXT, SYSCLR_ACTIVE_TITLE_TEXT)
               : windowColor(from, PP_INACTIVE_TEXT, SYSCLR_INACTIVE_TITLE_TEXT);
    textGround = lit ? colorBehindText(from, PP_ACTIVE_TEXT_BACKGROUND, PP_ACTIVE,
                                       SYSCLR_ACTIVE_TITLE_TEXT_BACKGROUND)
                     : colorBehindText(from, PP_INACTIVE_TEXT_BACKGROUND, PP_INACTIVE,
                                       SYSCLR_INACTIVE_TITLE_TEXT_BACKGROUND);
    const int32_t usualGround = systemColor(lit ? SYSCLR_ACTIVE_TITLE_TEXT_BACKGROUND
                                                : SYSCLR_INACTIVE_TITLE_TEXT_BACKGROUND);
    const int32_t usualText =
        systemColor(lit ? SYSCLR_ACTIVE_TITLE_TEXT : SYSCLR_INACTIVE_TITLE_TEXT);
    // The system's text colour is meant for the system's ground. If the ground was changed but the
    // text colour wasn't, ink that suits the new ground replaces it. A text colour set on purpose
    // is kept as long as it can be seen there. Inactive ink is mixed with some of the ground, so
    // that it looks paler.
    const bool isForOtherGround = textGround != usualGround && text == usualText;
    if (isForOtherGround || !isSeenOn(textGround, text))
        text = mixColors(inkOn(textGround), textGround, lit ? 0 : 35);
    edge = windowColor(from, PP_BORDER, SYSCLR_TITLE_BOTTOM);
}

static int32_t usualTitleHeight() { return WinQuerySysValue(WINDOW_DESKTOP, SV_CYTITLEBAR); }

int32_t titleHeight(WindowHandle frame)
{
    const WindowHandle bar = WinWindowFromID(frame, FID_TITLEBAR);
    if (!bar)
        return usualTitleHeight();
    const WindowSpace space(bar);
    // A larger font makes the bar higher, a smaller one never makes it lower than the system's
    // value. With a usual height of 24, a label 30 high and a scale of 1, the result is 36.
    return std::max(usualTitleHeight(), labelSize(space, "").cy + scaled(6));
}

int32_t grownWithTitle(WindowHandle frame, int32_t pels)
{
    // Multiplied before dividing, as these are whole numbers: 16 pels in a title of 36 instead of
    // 24 give 24, whereas dividing first would leave them at 16.
    return pels * titleHeight(frame) / usualTitleHeight();
}

void repaintTitle(WindowHandle frame)
{
    for (const FramePart part : {FID_TITLEBAR, FID_SYSMENU, FID_MINMAX})
        if (const WindowHandle inTitle = WinWindowFromID(frame, part))
            WinInvalidateRect(inTitle, nullptr, true);
    // This call leaves the frame's children out, so the parts in the title are invalidated on
    // their own above and the other children aren't repainted for nothing.
    WinInvalidateRect(frame, nullptr, false);
}

void paintTitleGround(SpaceHandle space, PelSize size, const TitleColors& colors)
{
    // Coordinates count from the bottom, so the edge is the lowest line and the ground begins
    // right above it. The painters of the bar and of the menu start their rectangles at the same
    // height to leave the edge uncovered.
    const int32_t line = scaled(1);
    const PelRect ground{0, line, size.cx, size.cy}, edge{0, 0, size.cx, line};
    WinFillRect(space, &ground, colors.ground);
    WinFillRect(space, &edge, colors.edge);
}
