// What the control classes have in common.
#pragma once
#include "platform/graphics/bidi.h"
#include "platform/graphics/pointers.h"
#include "platform/window/drawing.h"
#include "platform/window/windowclass.h"
#include <string>

// A part of a composite control tells it directly, so that programs' handlers there don't meet
// windows that they know nothing of.
using PartReport = void (*)(WindowHandle composite, WindowHandle part, uint32_t code,
                            int32_t position);

struct ControlData : ClassData
{
    PartReport report = nullptr; // of a part
    WindowHandle heldBefore = 0; // had the mouse before this control took it
    int32_t hot = 0;             // part under the pointer, as the control counts them
};

void makePart(WindowHandle window, PartReport report);
bool isPart(WindowHandle window);
// To the composite, which is the owner, or to the owner with WM_CONTROL.
void report(WindowHandle window, uint32_t code);
// To the composite alone. False: the control is no part.
bool reportAsPart(WindowHandle window, uint32_t code, int32_t position);

// For all that a control's own procedure doesn't do itself: shows changes of state and colour, then
// what every window does.
MessageWord controlProcedure(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2);

// The answer to a WM_CHAR that the control has used, or is about to use. What lies around hears of
// it, so that the user sees what he does also where he had scrolled the control away.
MessageWord keyUsed(WindowHandle window);

// For WM_CONTEXTMENU in lists and texts: where the mouse asks for a menu, the user goes on with the
// keys afterwards. False: the window is gone.
bool comeForMenu(WindowHandle window, MessageWord p2);

inline bool hasStyle(WindowHandle window, uint32_t bits) { return windowStyle(window) & bits; }
// Texts begin at the right, unless the program has set them to a side.
inline bool isMirrored(WindowHandle window)
{
    return WinQueryWindowULong(window, QWL_BIDI) & BIDI_MIRRORED;
}
void setStyle(WindowHandle window, uint32_t bits, bool on);
std::string textOf(WindowHandle window);
void redraw(WindowHandle window);
// Before it returns, with the children that the window doesn't leave out.
void redrawNow(WindowHandle window);

// What lies around the control, and what is behind its own text unless it has a colour of its own.
int32_t surroundingColor(WindowHandle window);
int32_t groundColor(WindowHandle window);
// That of a parameter, which may come from around the window, else the other one.
int32_t colorOr(WindowHandle window, uint32_t parameter, int32_t other, uint32_t flags = 0);
// For borders that usually have a meaning, or aren't there: only what was set for the window itself
// changes them.
int32_t ownBorderColor(WindowHandle window, int32_t other);
// Of text, which is fainter while the control is disabled.
int32_t textColor(WindowHandle window, int32_t systemColor, int32_t ground);
// So is the ground of a field or a list.
int32_t fadedGround(WindowHandle window, int32_t ground);
// Behind what is selected while the keyboard is elsewhere.
int32_t quietAccent(int32_t ground, int32_t accent);
// Of marks: the window's highlight, or the usual accent where that would be lost. On a dark ground
// the second one is as bright as it has to be.
int32_t accentColor(WindowHandle window, int32_t ground);
int32_t accentOf(WindowHandle window, int32_t ground);
// Of knobs, what they run along, boxes to check, and small buttons, which carry texts and arrows in
// the colour of the control's text: the usual one, but dark where lighter text stands on a dark
// ground.
int32_t knobColor(WindowHandle window, int32_t usual);

// WM_SETWINDOWPARAMS for a control whose function takes control data. It refuses unfit ones.
template <class Data>
MessageWord setParams(WindowHandle window, MessageWord p1,
                      bool (*setData)(WindowHandle window, const Data* data))
{
    const auto* params = reinterpret_cast<const WindowParams*>(p1);
    if (params && params->status & PARAMS_CONTROLDATA &&
        !setData(window, static_cast<const Data*>(params->controlData)))
        return 0;
    return WinDefWindowProc(window, WM_SETWINDOWPARAMS, p1, 0);
}

// The whole window as a plate with round corners, whose edge shows the focus.
enum class Edge { none, usual, strong };
void drawFrame(WindowHandle window, SpaceHandle space, int32_t fill, Edge edge = Edge::usual);
// The same for a part of the window.
void drawFrame(WindowHandle window, SpaceHandle space, const PelRect& place, int32_t fill,
               Edge edge, bool isFocused);

// From a press to its release a control gets all of the mouse, unless someone ends that sooner.
void holdPointer(WindowHandle window);
bool holdsPointer(WindowHandle window);
void releasePointer(WindowHandle window);
// Not so when the button is up again: a handler of the program may keep the release to itself. Nor
// when the program has hidden the control.
bool isStillPressed(WindowHandle window);
// The same for a drag. It hears from this timer while the pointer rests, maybe beside the control,
// where it scrolls.
constexpr uint32_t DRAG_TIMER = 2;
void startDrag(WindowHandle window);
void endDrag(WindowHandle window);

// What the mouse does on the control is meant for another window, as on the frame around a field.
MessageWord passMouse(WindowHandle window, WindowHandle target, uint32_t message, MessageWord p1,
                      MessageWord p2);

// Shows the part under the pointer until that leaves the control, unless this is disabled.
void setHotPart(WindowHandle window, int32_t part);
// Whether the key turns the pages of a notebook around the control.
bool turnsPages(MessageWord flags, uint16_t key);

// Asks the owner which pointer to show over the control, and shows that.
void showPointer(WindowHandle window, SystemPointer wanted);

// The answer to WM_QUERYWINDOWPARAMS, with the control data as far as the caller has room, and with
// the text of a control that keeps it itself.
MessageWord queryParams(WindowHandle window, MessageWord p1, const void* controlData, uint32_t size,
                        const std::string* text = nullptr);
