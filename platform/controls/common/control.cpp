/*
 * Gives controls what they have in common: colours that suit their surroundings, frames, the hold
 * on the pointer, the part under it, and reports to the owner. A control's procedure passes on
 * what it has not finished to controlProcedure, which ends in WinDefWindowProc. State for each
 * window lies in its ControlData: the hot part, who held the pointer before, and the function that
 * a part of a composite control reports to. Colours set for a window go before those of the
 * system. Holding and releasing the pointer belong in pairs, as do starting and ending a drag.
 */
#include "platform/controls/common/control.h"
#include "platform/graphics/graphics.h"
#include "platform/kernel/textbuffer.h"
#include "platform/window/frames.h"
#include <algorithm>
#include <string.h>
#include <utility>

static ControlData* controlData(WindowHandle window)
{
    // The cast is not checked, so the functions that use it may be called only for windows whose
    // class data derives from ControlData.
    return static_cast<ControlData*>(classData(window));
}

MessageWord controlProcedure(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
{
    switch (message) {
    case WM_ENABLE:
        releasePointer(window); // no release comes any more
        // Set directly, as the redraw follows anyway. If the pointer is still there, its next move
        // sets the part again.
        controlData(window)->hot = 0;
        redraw(window);
        break;
    case WM_SETFOCUS:
    case WM_PRESPARAMCHANGED:
    case WM_SYSCOLORCHANGE:
        redraw(window);
        break;
    case WM_TIMER:
        // Takes back the hot part when the pointer has gone; setHotPart began the watch for it.
        if (hasPointerLeft(window, p1))
            setHotPart(window, 0);
        break;
    }
    return WinDefWindowProc(window, message, p1, p2);
}

MessageWord keyUsed(WindowHandle window)
{
    const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
    if (focus != window && !WinIsChild(focus, window)) // the key has led elsewhere
        return 1;
    tellKeyUsed(window, window);
    return 1;
}

bool comeForMenu(WindowHandle window, MessageWord p2)
{
    const bool isByKey = highHalf(p2);
    if (!isByKey && WinQueryFocus(WINDOW_DESKTOP) != window)
        WinSetFocus(WINDOW_DESKTOP, window);
    // The change of focus may have deleted the window. False tells the caller to leave it alone.
    return WinIsWindow(0, window);
}

void setStyle(WindowHandle window, uint32_t bits, bool on)
{
    const uint32_t style = windowStyle(window);
    // Changes the style without painting; a caller that wants the change seen has to redraw.
    WinSetWindowULong(window, QWL_STYLE, on ? style | bits : style & ~bits);
}

std::string textOf(WindowHandle window)
{
    std::string text(static_cast<size_t>(WinQueryWindowTextLength(window)), 0);
    // One more than the length leaves room for the closing zero, which falls on the string's own.
    // The text is then cut to what really came, in case it became shorter in between.
    text.resize(static_cast<size_t>(
        WinQueryWindowText(window, static_cast<int32_t>(text.size()) + 1, text.data())));
    return text;
}

// Only marks the window for painting, so several changes in a row can share one paint message.
void redraw(WindowHandle window) { WinInvalidateRect(window, nullptr, false); }

// A control without a size has nothing to show yet. Its canvas would be laid out to paint it, for
// each new one again.
void redrawNow(WindowHandle window)
{
    redraw(window);
    PelRect inside{};
    if (WinQueryWindowRect(window, &inside) && !isEmpty(inside))
        WinUpdateWindow(window);
}

static int32_t surroundingSystemColor(WindowHandle window)
{
    const bool isInDialog = WinQueryWindowUShort(frameOf(window), QWS_FLAGS) & FF_DIALOGBOX;
    return isInDialog ? SYSCLR_DIALOG : SYSCLR_WINDOW;
}

// Fields and lists that are a part of another control lie where that does.
static WindowHandle windowAround(WindowHandle window)
{
    const WindowHandle parent = WinQueryWindow(window, QW_PARENT);
    // The parent of such a list says nothing of its surroundings, so the way leads through its
    // owner, the combo box, to the window that this lies in.
    if (parent == WINDOW_DESKTOP) // a list that is dropped down
        return WinQueryWindow(WinQueryWindow(window, QW_OWNER), QW_PARENT);
    const uint32_t kind = classNumberOf(parent);
    return kind == CLASS_COMBOBOX || kind == CLASS_SPINBUTTON ? WinQueryWindow(parent, QW_PARENT)
                                                              : parent;
}

int32_t surroundingColor(WindowHandle window)
{
    return windowColor(windowAround(window), PP_BACKGROUND, surroundingSystemColor(window));
}

int32_t groundColor(WindowHandle window)
{
    // Unlike surroundingColor, this starts with the background of the control itself; both fall
    // back on the same system colour.
    return windowColor(window, PP_BACKGROUND, surroundingSystemColor(window));
}

int32_t colorOr(WindowHandle window, uint32_t parameter, int32_t other, uint32_t flags)
{
    int32_t color;
    // The answer is zero if the parameter is not set, and color is then not read.
    return WinQueryPresParam(window, parameter, 0, nullptr, sizeof color, &color, flags) ? color
                                                                                         : other;
}

int32_t ownBorderColor(WindowHandle window, int32_t other)
{
    return colorOr(window, PP_BORDER, other, PRESPARAM_OWN);
}

int32_t textColor(WindowHandle window, int32_t systemColor, int32_t ground)
{
    const int32_t color = windowColor(window, PP_FOREGROUND, systemColor);
    if (WinIsWindowEnabled(window))
        return color;
    // A colour set for disabled text goes before the mixture. The ground must be the one that the
    // text is really drawn on, or the faded text may not suit it.
    return colorOr(window, PP_DISABLED_FOREGROUND, mixColors(color, ground, 55));
}

// A dark ground in light surroundings stays, and a light one in dark: halfway, nobody could read.
int32_t fadedGround(WindowHandle window, int32_t ground)
{
    const int32_t around = surroundingColor(window);
    const bool fades = !WinIsWindowEnabled(window) && isDark(ground) == isDark(around);
    return fades ? mixColors(ground, around, 60) : ground;
}

int32_t quietAccent(int32_t ground, int32_t accent)
{
    return mixColors(ground, accentOn(ground, accent), 20);
}

int32_t accentColor(WindowHandle window, int32_t ground)
{
    const int32_t usual = systemColor(SYSCLR_BUTTON_DEFAULT);
    const int32_t own = colorOr(window, PP_HILITE_BACKGROUND, usual);
    // The window's own colour counts only if its variant for this ground can be seen there. The
    // plain colour is returned; accentOf gives the variant.
    return isSeenOn(ground, accentOn(ground, own)) ? own : usual;
}

int32_t accentOf(WindowHandle window, int32_t ground)
{
    return accentOn(ground, accentColor(window, ground));
}

int32_t knobColor(WindowHandle window, int32_t usual)
{
    const int32_t ground = groundColor(window);
    const int32_t text = windowColor(window, PP_FOREGROUND, SYSCLR_STATIC_TEXT);
    // Light text on a dark ground shows that the surroundings are dark, where the usual colour
    // would stand out too much; a tint of the ground takes its place.
    const bool hasLightText = isDark(ground) && lightnessOf(text) > lightnessOf(ground);
    return hasLightText ? mixColors(ground, text, 15) : usual;
}

void drawFrame(WindowHandle window, SpaceHandle space, int32_t fill, Edge edge)
{
    drawFrame(window, space, placeOf(window), fill, edge, WinQueryFocus(WINDOW_DESKTOP) == window);
}

void drawFrame(WindowHandle window, SpaceHandle space, const PelRect& place, int32_t fill,
               Edge edge, bool isFocused)
{
    const int32_t radius = scaled(4), line = scaled(1), lines = line + 1;
    const int32_t around = surroundingColor(window);
    const int32_t accent = accentOf(windowAround(window), around);
    // A strong edge looks at the window's own border before the accent; the usual one goes from
    // the border colour to the system's.
    int32_t color = edge == Edge::strong
                        ? ownBorderColor(window, accent)
                        : colorOr(window, PP_BORDER, systemColor(SYSCLR_BUTTON_DARK));
    if (!WinIsWindowEnabled(window))
        color = mixColors(color, around, 50);
    // Comes last, so that the mixture for disabled windows cannot bring an edge back.
    if (edge == Edge::none)
        color = NO_COLOR;

    // The corners outside the rounded plate show the surroundings.
    WinFillRect(space, &place, around);
    if (!isFocused)
        return drawPlate(space, place, radius, fill, color);
    // Three plates lie on each other, each smaller than the one before. With a line of 1, one pel
    // of accent and one pel of the mixture stay in sight around the filling, with the radii 4, 3
    // and 2. They replace the usual edge.
    drawPlate(space, place, radius, accent);
    drawPlate(space, inset(place, line), radius - line, mixColors(fill, accent, 60));
    drawPlate(space, inset(place, lines), radius - lines, fill); // what contents leave free
}

bool holdsPointer(WindowHandle window) { return WinQueryCapture(WINDOW_DESKTOP) == window; }

bool isStillPressed(WindowHandle window)
{
    return holdsPointer(window) && WinIsWindowVisible(window) &&
           WinGetKeyState(WINDOW_DESKTOP, VK_BUTTON1);
}

// The control may have taken the focus first from a field that complained, by a dialog that has
// seen the release.
void holdPointer(WindowHandle window)
{
    if (!WinGetKeyState(WINDOW_DESKTOP, VK_BUTTON1)) {
        // No release would come to end the hold. The message is posted, not sent, so the caller
        // can finish starting its press before it is told of the loss.
        WinPostMsg(window, WM_POINTERLOST, 0, 0);
        return;
    }
    // Kept so that releasePointer can give the pointer back, as to a control that this one is a
    // part of.
    controlData(window)->heldBefore = WinQueryCapture(WINDOW_DESKTOP);
    WinSetCapture(WINDOW_DESKTOP, window);
}

void releasePointer(WindowHandle window)
{
    // Does nothing if the pointer was not held or someone else has taken it, so it can be called
    // on every way out.
    if (!holdsPointer(window))
        return;
    const WindowHandle before = std::exchange(controlData(window)->heldBefore, 0);
    // The earlier holder may be gone by now; 0 then sets the pointer free.
    WinSetCapture(WINDOW_DESKTOP, WinIsWindow(0, before) ? before : 0);
}

MessageWord passMouse(WindowHandle window, WindowHandle target, uint32_t message, MessageWord p1,
                      MessageWord p2)
{
    // The point counts from the corner of window and has to be reckoned anew for target, or the
    // target would look in the wrong place.
    PelPoint point = pointOf(p1);
    WinMapWindowPoints(window, target, &point, 1);
    return WinSendMsg(target, message, pointWord(point), p2);
}

void startDrag(WindowHandle window)
{
    constexpr uint32_t interval = 60; // milliseconds
    holdPointer(window);
    WinStartTimer(0, window, DRAG_TIMER, interval);
}

void endDrag(WindowHandle window)
{
    // The timer stops even if the pointer has been lost meanwhile, when releasePointer does
    // nothing.
    WinStopTimer(0, window, DRAG_TIMER);
    releasePointer(window);
}

void setHotPart(WindowHandle window, int32_t part)
{
    // 0 stands for no part. A control that takes no input loses its hot part at the next move.
    if (!takesInput(window))
        part = 0;
    const int32_t before = std::exchange(controlData(window)->hot, part);
    if (before == part)
        return;
    // The watch begins only when the pointer comes from outside; going from one part to another
    // needs no new one.
    if (!before)
        watchPointer(window);
    redraw(window);
}

bool turnsPages(MessageWord flags, uint16_t key)
{
    return flags & KEY_CTRL && (key == VK_PAGEUP || key == VK_PAGEDOWN);
}

// What takes no input doesn't invite to it.
void showPointer(WindowHandle window, SystemPointer wanted)
{
    PointerHandle pointer =
        WinQuerySysPointer(WINDOW_DESKTOP, takesInput(window) ? wanted : POINTER_ARROW, false);
    // The owner gets the proposed pointer and its answer is what is shown.
    if (const WindowHandle owner = WinQueryWindow(window, QW_OWNER))
        pointer = static_cast<PointerHandle>(
            WinSendMsg(owner, WM_CONTROLPOINTER, WinQueryWindowUShort(window, QWS_ID), pointer));
    WinSetPointer(WINDOW_DESKTOP, pointer);
}

MessageWord queryParams(WindowHandle window, MessageWord p1, const void* controlData, uint32_t size,
                        const std::string* text)
{
    auto* params = reinterpret_cast<WindowParams*>(p1);
    if (!params)
        return 0;
    const WindowParams asked = *params; // the sizes are answers, too
    if (!WinDefWindowProc(window, WM_QUERYWINDOWPARAMS, p1, 0))
        return 0;
    // Uses the room that the caller gave, as the default procedure may have put the length of the
    // text in its place.
    if (text && params->status & PARAMS_TEXT)
        copyText(*text, params->text, asked.textLength);
    if (text && params->status & PARAMS_TEXTLENGTH)
        params->textLength = static_cast<uint32_t>(text->size());
    // Copies no more than the caller has room for: with 4 bytes asked and 10 there, 4 are copied,
    // while the size is still answered as 10.
    if (params->status & PARAMS_CONTROLDATA && params->controlData)
        memcpy(params->controlData, controlData, std::min(asked.controlDataSize, size));
    if (params->status & PARAMS_CONTROLDATASIZE)
        params->controlDataSize = size;
    return 1;
}

void makePart(WindowHandle window, PartReport report) { controlData(window)->report = report; }
bool isPart(WindowHandle window) { return controlData(window)->report; }

bool reportAsPart(WindowHandle window, uint32_t code, int32_t position)
{
    // Copied before the call, since the composite may delete the part while it handles the report.
    const PartReport report = controlData(window)->report;
    const WindowHandle composite = WinQueryWindow(window, QW_OWNER);
    if (report && WinIsWindow(0, composite))
        report(composite, window, code, position);
    // True for a part even if its composite is gone, so that report does not notify an owner in
    // its place.
    return report;
}

void report(WindowHandle window, uint32_t code)
{
    if (!reportAsPart(window, code, 0))
        notifyOwner(window, code);
}
