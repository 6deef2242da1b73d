// Where the user goes on when the control that he is in is disabled, hidden or ended: beside it,
// where what he types next replaces nothing, and in it again once it is back.
#include "platform/window/dialogs.h"
#include "platform/window/frames.h"
#include "platform/window/windows/focus.h"

// The first one on the way forwards, or backwards. What lies in a canvas goes before the canvas. No
// button: whoever presses one once more that has gone would press another one.
static Window* tabStopIn(Window& window, Window* Window::*next)
{
    if (!window.has(WS_VISIBLE) || window.has(WS_DISABLED) || window.destroying)
        return nullptr;
    Window* child = next == &Window::below ? window.topChild : window.bottomChild;
    for (; child; child = child->*next)
        if (Window* stop = tabStopIn(*child, next))
            return stop;
    return window.has(WS_TABSTOP) && window.kind->number != CLASS_BUTTON ? &window : nullptr;
}

static bool holdsTabStop(const Window& window)
{
    for (const Window* child = window.topChild; child; child = child->below)
        if (child->has(WS_TABSTOP) || holdsTabStop(*child))
            return true;
    return false;
}

static bool hasClient(const Window& frame)
{
    for (const Window* child = frame.topChild; child; child = child->below)
        if (child->id == FID_CLIENT)
            return true;
    return false;
}

Window* neighbourOf(Window& window)
{
    const Window& top = topLevelAround(window);
    for (Window* part = &window; part != &top && part->id != FID_CLIENT; part = part->parent) {
        if (part->parent->kind->number == CLASS_FRAME && hasClient(*part->parent))
            return nullptr;
        for (const auto next : {&Window::below, &Window::above})
            for (Window* other = part->*next; other; other = other->*next)
                if (Window* stop = tabStopIn(*other, next))
                    return stop;
        // A control that takes keys itself may have let the user write a name in it.
        Window* control = tabStopIn(*part->parent, &Window::below);
        if (control == part->parent && !holdsTabStop(*control))
            return control;
    }
    return nullptr;
}

static bool isOut(const Window& window) { return !window.appears() || window.has(WS_DISABLED); }

// The outermost one around the place that is out. Null: the user can be there.
static Window* outAround(Window& place)
{
    const Window& top = topLevelAround(place);
    Window* out = nullptr;
    for (Window* window = &place; window != &top; window = window->parent)
        if (isOut(*window))
            out = window;
    return out;
}

static WindowHandle besideOut(Window& place)
{
    Window* out = outAround(place);
    const Window* neighbour = out ? neighbourOf(*out) : nullptr;
    return neighbour ? neighbour->handle : 0;
}

WindowHandle besideLastIn(WindowHandle frame)
{
    CoreLock lock(coreMutex);
    const Window* around = findWindow(frame);
    Window* last = around ? findWindow(around->lastFocus) : nullptr;
    return last && contains(*around, *last) ? besideOut(*last) : 0;
}

static constinit Interruption interruption{};

Interruption lastInterruption()
{
    CoreLock lock(coreMutex);
    return interruption;
}

void setInterruption(const Interruption& last)
{
    CoreLock lock(coreMutex);
    interruption = last;
}

// Also the one who is in another window or program for now.
static Window* placeOfUser(const Window& topLevel)
{
    return findWindow(inputFocus.active == topLevel.handle ? inputFocus.focus : topLevel.lastFocus);
}

// Null: the user is not led on from there, or has done something since.
static Window* interruptedIn(const Window& around)
{
    Window* place = findWindow(interruption.place);
    const bool isWaiting = place && contains(around, *place) && outAround(*place) &&
                           topLevelAround(*place).presses == interruption.presses;
    return isWaiting ? place : nullptr;
}

WindowHandle interruptedIn(WindowHandle window)
{
    CoreLock lock(coreMutex);
    const Window* around = findWindow(window);
    const Window* place = around ? interruptedIn(*around) : nullptr;
    return place ? place->handle : 0;
}

WindowHandle besideInterruptedIn(WindowHandle window)
{
    CoreLock lock(coreMutex);
    const Window* around = findWindow(window);
    Window* place = around ? interruptedIn(*around) : nullptr;
    return place ? besideOut(*place) : 0;
}

// A program may disable a form control by control. The user was in the first one that he had to
// leave.
void noteInterruption(Window& out)
{
    const Window& top = topLevelAround(out);
    const Window* place = placeOfUser(top);
    if (&top != &out && place && contains(out, *place) && !interruptedIn(top))
        interruption = {place->handle, top.presses};
}

// Keys that he has pressed while no control had the focus count for nothing.
bool endInterruption()
{
    WindowHandle back;
    {
        CoreLock lock(coreMutex);
        Window* place = findWindow(interruption.place);
        if (!place || outAround(*place))
            return false;
        const uint32_t presses = std::exchange(interruption, {}).presses;
        const Window& top = topLevelAround(*place);
        const Window* now = placeOfUser(top);
        if (top.presses != presses && now && !contains(*now, *place))
            return false;
        back = place->handle;
        if (inputFocus.active != top.handle) {
            lock.unlock();
            noteFocus(back);
            return false;
        }
    }
    return moveFocus(back);
}
