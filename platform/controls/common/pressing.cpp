/*
 * Turns messages into calls to a control's own functions: press, follow and repeat while the
 * button is down, then release. Moves, timers and unused keys also go on to controlProcedure.
 */
#include "platform/controls/common/pressing.h"

// Someone else may have taken the mouse since the press.
static void repeat(WindowHandle window, const Pressing& use)
{
    if (!isStillPressed(window))
        return use.release(window);
    // Replaces the first, longer wait: a scroll bar's 300 ms become 50. Started before the step,
    // because that may end the press or destroy the window.
    WinStartTimer(0, window, REPEAT_TIMER, use.interval);
    use.repeat(window);
}

MessageWord pressingProcedure(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2,
                              const Pressing& use)
{
    switch (message) {
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
        use.press(window, pointOf(p1));
        return 1;
    case WM_BUTTON1UP:
        if (holdsPointer(window)) // the program may have moved what the user drags
            use.follow(window, pointOf(p1));
        // Following can send the owner a message, whose handler may destroy the window.
        if (WinIsWindow(0, window))
            use.release(window);
        return 1;
    case WM_MOUSEMOVE:
        if (holdsPointer(window) && !isStillPressed(window))
            use.release(window);
        if (WinIsWindow(0, window))
            use.follow(window, pointOf(p1));
        break;
    case WM_ENABLE:
    case WM_POINTERLOST:
        use.release(window); // no other release comes any more
        break;
    case WM_TIMER:
        if (p1 == REPEAT_TIMER)
            repeat(window, use);
        break;
    case WM_CHAR:
        // Letting go of a used key is answered too, but without keyUsed.
        if (use.useKey && use.useKey(window, p1, p2))
            return p1 & KEY_UP ? 1 : keyUsed(window);
        break;
    }
    return controlProcedure(window, message, p1, p2);
}
