/*
 * Turns what the host reports about mouse, keys and windows into messages, in two steps.
 * queueInput, under the lock, picks the thread that is likely concerned and queues the event
 * there. When that thread fetches messages, resolveInput finds the window that is meant now, with
 * the lock open, and hands the event on if another thread owns that window; otherwise it makes
 * messages ready in the own queue. The press kept in the queue ties down, drag, click and double
 * click together. Wheel events go straight to the owner of a scroll bar, and closing is posted.
 */
#include "platform/window/messages/input.h"
#include "platform/graphics/errors.h"
#include "platform/window/drawing.h"
#include "platform/window/menus/menumode.h"
#include "platform/window/messages/delivery.h"
#include "platform/window/messages/peers.h"
#include "platform/window/windows/focus.h"
#include "platform/window/windows/positions.h"
#include <algorithm>
#include <atomic>
#include <bitset>
#include <stdlib.h>
#include <utility>

enum : int32_t {
    TAP_RADIUS = 12, // how far a finger that presses a button may stray
    WHEEL_LINES = 3,
    // About as far at least, where a line may be half a letter: three lines of text, and sideways.
    WHEEL_HEIGHT = 48,
    WHEEL_WIDTH = 32,
    MENU_BUTTON = 2,
};

int32_t dragButton()
{
    static const int32_t button = [] {
        // Only the first character counts: 1 or 10 choose button 1, anything else or no value
        // button 2. It is read once for the whole process.
        const char* wanted = getenv("ORVIK_DRAG_BUTTON");
        return wanted && *wanted == '1' ? 1 : 2;
    }();
    return button;
}

// ---- From the host to a thread

static bool isForPointer(const InputEvent& event) { return event.kind <= InputEvent::wheel; }

static Window* topLevelAt(PelPoint point)
{
    for (Window* top = desktop().topChild; top; top = top->below)
        if (top->covers(point))
            return top;
    return nullptr;
}

static WindowHandle keyReceiver(const MessageQueue* queue)
{
    // An open menu comes before the focus, and the active window is the last resort. Null leaves
    // the menu out, as long as the thread isn't known.
    if (queue && queue->keyTarget)
        return queue->keyTarget;
    return inputFocus.focus ? inputFocus.focus : inputFocus.active;
}

// The thread of this window finds out which one is really meant.
static Window* firstReceiver(const InputEvent& event)
{
    if (event.kind == InputEvent::entered && !event.topLevel)
        return findWindow(inputFocus.active);
    // Relies on the order of the kinds: entered and those after it name their window themselves.
    if (event.kind >= InputEvent::entered)
        return findWindow(event.topLevel);
    if (event.kind == InputEvent::key) {
        Window* receiver = findWindow(keyReceiver(nullptr));
        return receiver ? receiver : findWindow(event.topLevel); // about to get the focus
    }
    if (Window* capture = findWindow(inputFocus.capture))
        return capture;
    return event.topLevel ? findWindow(event.topLevel) : topLevelAt(event.position);
}

void queueInput(const InputEvent& event)
{
    CoreLock lock(coreMutex);
    if (isForPointer(event))
        inputFocus.pointer = event.position;
    if (event.kind == InputEvent::entered) {
        inputFocus.host = event.topLevel;
        inputFocus.asked = 0;
        inputFocus.elsewhere = !event.topLevel;
    }
    const Window* window = firstReceiver(event);
    MessageQueue* queue = window ? window->queue : nullptr;
    // A press notes the queue that gets it. The release follows it there while nothing has the
    // capture, even when the pointer is over another thread's window by then, so the press finds
    // its end where it began.
    if (event.kind == InputEvent::button && event.down)
        inputFocus.pressed = queue ? queue->handle : 0;
    else if (event.kind == InputEvent::button && !findWindow(inputFocus.capture))
        if (MessageQueue* first = findQueue(inputFocus.pressed)) // may still pass the press on
            queue = first;
    if (!queue)
        return;
    std::deque<InputEvent>& input = queue->input;
    // Only moves that follow each other directly are joined: places 10, 20, 30, a press and 40
    // leave 30, the press and 40. Where the button went down is thus kept.
    if (event.kind == InputEvent::moved && !input.empty() && input.back().kind == event.kind)
        input.back() = event; // only the last place counts
    else
        input.push_back(event);
    wake(*queue);
}

void requestClose(WindowHandle topLevel)
{
    queueInput({.kind = InputEvent::closed, .topLevel = topLevel});
}

void loseScreen()
{
    std::vector<WindowHandle> windows;
    {
        CoreLock lock(coreMutex);
        for (const Window* top = desktop().topChild; top; top = top->below)
            if (top->has(WS_VISIBLE))
                windows.push_back(top->handle);
    }
    // All may save before the first one asks the user, who can't answer.
    for (WindowHandle window : windows)
        WinPostMsg(window, WM_SAVEAPPLICATION, 0, 0);
    for (WindowHandle window : windows)
        WinPostMsg(window, WM_SYSCOMMAND, SC_CLOSE, 0);
    // WM_QUIT lies behind the other two in each queue, so the windows still hear them first.
    WinBroadcastMsg(0, WM_QUIT, 0, 0, BROADCAST_QUEUES);
}

// ---- From the thread to a window

static void makeReady(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2,
                      const InputEvent& event)
{
    if (ownQueue)
        ownQueue->ready.push_back({window, message, p1, p2, event.time, event.position});
}

// The deepest window at the point that doesn't let the mouse through; 0 = none. The point is in the
// window's coordinates.
static WindowHandle hitIn(WindowHandle window, PelPoint point)
{
    struct Candidate
    {
        WindowHandle window;
        PelPoint at;
    };
    std::vector<Candidate> candidates;
    {
        // The candidates are copied out first, because WM_HITTEST below runs procedures, for which
        // the lock must be open.
        CoreLock lock(coreMutex);
        const Window* around = findWindow(window);
        for (const Window* child = around ? around->topChild : nullptr; child; child = child->below)
            if (child->covers(point))
                candidates.push_back({child->handle, child->at});
    }
    // From front to back, each asked in its own coordinates: the point 50, 40 is 20, 30 in a child
    // at 30, 10. A child that is transparent throughout gives 0, and the one behind it has its
    // turn.
    for (const Candidate& child : candidates)
        if (WindowHandle hit = hitIn(child.window, {point.x - child.at.x, point.y - child.at.y}))
            return hit;
    if (window == WINDOW_DESKTOP)
        return 0;
    const MessageWord answer = WinSendMsg(window, WM_HITTEST, pointWord(point), 0);
    return static_cast<int32_t>(answer) == HIT_TRANSPARENT ? 0 : window;
}

// The host knows best what lies in front on its screen. Outside of the window that is another
// program.
static WindowHandle windowAt(WindowHandle topLevel, PelPoint onDesktop)
{
    if (!topLevel)
        return hitIn(WINDOW_DESKTOP, onDesktop);
    PelPoint point = onDesktop;
    WinMapWindowPoints(WINDOW_DESKTOP, topLevel, &point, 1);
    if (!WinWindowFromPoint(topLevel, &point, false))
        return 0;
    // The whole window may let the mouse through. Then the search starts again from the desktop.
    const WindowHandle hit = hitIn(topLevel, point);
    return hit ? hit : hitIn(WINDOW_DESKTOP, onDesktop);
}

static WindowHandle windowFor(const InputEvent& event)
{
    const WindowHandle capture = WinQueryCapture(WINDOW_DESKTOP);
    return capture ? capture : windowAt(event.topLevel, event.position);
}

// True when the event went on to the thread that owns the window.
static bool passToOwner(WindowHandle window, const InputEvent& event)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    // False also for a window that is gone or has no queue, so callers go on with it as with their
    // own.
    if (!target || !target->queue || target->queue == ownQueue)
        return false;
    target->queue->input.push_back(event);
    wake(*target->queue);
    return true;
}

static MessageWord pointIn(WindowHandle window, PelPoint onDesktop)
{
    WinMapWindowPoints(WINDOW_DESKTOP, window, &onDesktop, 1);
    return pointWord(onDesktop);
}

bool takesInput(WindowHandle window)
{
    if (blockerOf(window))
        return false;
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    return target && isEnabled(*target);
}

// A group box may lie in front of what stands in it.
static const Window* childShownAt(const Window& window, PelPoint point)
{
    const Window* box = nullptr;
    for (const Window* child = window.topChild; child; child = child->below)
        if (child->covers(point)) {
            if (!child->isSeeThrough())
                return child;
            box = box ? box : child;
        }
    return box;
}

WindowHandle topLevelUnderPointer()
{
    // Without a host the queue's last pointer event has to do, so the calling thread needs a
    // queue.
    return screen().host ? screen().host->windowUnderPointer() : ownQueue->pointerOver;
}

// Unlike hitIn this asks no procedures, so it can go all the way under the lock, and it also finds
// windows that let the mouse through.
WindowHandle targetAt(WindowHandle topLevel, PelPoint onDesktop)
{
    WindowHandle target = 0;
    {
        CoreLock lock(coreMutex);
        const Window* window = topLevel ? findWindow(topLevel) : childShownAt(desktop(), onDesktop);
        if (window && !window->covers(onDesktop))
            return 0;
        // Goes one level deeper each round, with the point in the coordinates of the window just
        // passed: 120, 90 on the desktop is 20, 40 in a window at 100, 50, and 5, 10 in its child
        // at 15, 30.
        for (PelPoint point = onDesktop; window; window = childShownAt(*window, point)) {
            target = window->handle;
            point = {point.x - window->at.x, point.y - window->at.y};
        }
    }
    return target && takesInput(target) ? target : 0;
}

// The mouse goes through labels and pictures, but they can be dragged.
static WindowHandle windowToDrag(const Press& press)
{
    const WindowHandle shown = targetAt(topLevelOf(press.window), press.position);
    return WinIsChild(shown, press.window) ? shown : press.window;
}

// The host tells of no release once the window has gone, as after a double click in a dialog.
static bool isHeld(const Press& press) { return press.held && WinIsWindowVisible(press.window); }

// Where the same mouse button presses and drags, a drag would take the click away.
static bool isStillClick(const Press& press, PelPoint pointer)
{
    const bool isTap = press.button == 1 && classNumberOf(press.window) == CLASS_BUTTON;
    return isTap ? isSameSpot(press.position, pointer, TAP_RADIUS)
                 : isSameSpot(press.position, pointer);
}

// The pointer may have left the window by then, when the user is quick or the program slow.
static void beginDrag(const InputEvent& event)
{
    Press& press = ownQueue->press;
    if (!isHeld(press) || press.button != dragButton() || press.dragged || press.selects ||
        isStillClick(press, event.position) || !takesInput(press.window))
        return;
    // Set before the message is ready: further moves begin no second drag, and the release is no
    // click.
    press.dragged = true;
    const WindowHandle window = windowToDrag(press);
    // The message carries the place of the press, not that of the pointer now, since what lay
    // there is dragged.
    makeReady(window, WM_BEGINDRAG, pointIn(window, press.position), halves(0, event.modifiers),
              event);
}

static void resolveMove(const InputEvent& event)
{
    const WindowHandle window = windowFor(event);
    // Looking for the window may have run procedures, so the queue is checked again.
    if (passToOwner(window, event) || !ownQueue)
        return;
    beginDrag(event);
    if (window)
        makeReady(window, WM_MOUSEMOVE, pointIn(window, event.position), halves(0, event.modifiers),
                  event);
}

static std::bitset<256>& keysDown()
{
    // Made with new and left standing, so that threads which still run while the process ends
    // don't meet a destroyed set. Callers hold the lock.
    static std::bitset<256>& only = *new std::bitset<256>;
    return only;
}

static void noteKey(uint32_t virtualKey, bool down)
{
    CoreLock lock(coreMutex);
    if (virtualKey < keysDown().size())
        keysDown()[virtualKey] = down;
}

static constexpr struct
{
    uint32_t down, up, doubleClick, click;
} buttonMessages[] = {
    {WM_BUTTON1DOWN, WM_BUTTON1UP, WM_BUTTON1DBLCLK, WM_BUTTON1CLICK},
    {WM_BUTTON2DOWN, WM_BUTTON2UP, WM_BUTTON2DBLCLK, WM_BUTTON2CLICK},
    {WM_BUTTON3DOWN, WM_BUTTON3UP, WM_BUTTON3DBLCLK, WM_BUTTON3CLICK},
};

static void raiseInnerFrames(WindowHandle window)
{
    while (const WindowHandle frame = innerFrameOf(window)) {
        WinSetWindowPos(frame, WINDOW_TOP, 0, 0, 0, 0, POS_ORDER);
        window = WinQueryWindow(frame, QW_PARENT);
    }
}

// What the user does with the button that he pressed first goes on while he uses another one.
static void press(WindowHandle window, const InputEvent& event)
{
    if (!takesInput(window))
        return;
    raiseInnerFrames(window);
    const Press before = ownQueue->press;
    // The same button counts as first even when it is noted as held, as after a release that never
    // arrived.
    const bool isFirst = !isHeld(before) || before.button == event.number;
    const bool again = before.window == window && before.button == event.number &&
                       event.time - before.time <= DOUBLE_CLICK_TIME &&
                       isSameSpot(before.position, event.position);
    // Replaces the whole record, so dragged, joined and the like start anew. A second button only
    // marks the press as joined, which keeps its release from being a click.
    if (isFirst)
        ownQueue->press = {window, event.number, event.time, event.position, true, false};
    else
        ownQueue->press.joined = true;
    // With a limit of 500, a double click at 10000 is noted as 9499, so a press at 10100 is 601
    // later and counts as single.
    if (again)
        ownQueue->press.time -= DOUBLE_CLICK_TIME + 1; // a third press starts anew

    const auto& messages = buttonMessages[event.number - 1];
    const MessageWord point = pointIn(window, event.position);
    const MessageWord keys = halves(0, event.modifiers);
    makeReady(window, again ? messages.doubleClick : messages.down, point, keys, event);
    // Only buttons 1 and 2 add up to 3 here, in either order, and WM_CHORD follows the down
    // message of the second.
    if (!isFirst && before.button + event.number == 3)
        makeReady(window, WM_CHORD, point, keys, event);
}

static void release(WindowHandle window, const InputEvent& event)
{
    Press& press = ownQueue->press;
    // Judged before held is cleared. A click needs the same button, window and place, and no drag
    // or second button in between.
    const bool clicked = press.held && press.button == event.number && press.window == window &&
                         !press.dragged && !press.joined &&
                         isSameSpot(press.position, event.position);
    // Cleared before the check for input, so a window disabled meanwhile doesn't leave the button
    // held.
    if (press.button == event.number)
        press.held = false;
    if (!takesInput(window))
        return;

    const auto& messages = buttonMessages[event.number - 1];
    const MessageWord point = pointIn(window, event.position);
    const MessageWord keys = halves(0, event.modifiers);
    makeReady(window, messages.up, point, keys, event);
    if (!clicked)
        return;
    makeReady(window, messages.click, point, keys, event);
    if (event.number == MENU_BUTTON)
        makeReady(window, WM_CONTEXTMENU, point, 0, event);
}

void endPress(WindowHandle holder)
{
    // 0x8000 is -32768 as a signed 16-bit number, so this release lies far outside of the holder.
    // The button is the one last pressed, which means that there must have been a press.
    constexpr MessageWord farAway = halves(0x8000, 0x8000);
    if (holder && ownQueue)
        WinSendMsg(holder, buttonMessages[ownQueue->press.button - 1].up, farAway, 0);
}

static void resolveButton(const InputEvent& event)
{
    if (event.number < 1 || event.number > 3)
        return;
    noteKey(VK_BUTTON1 + event.number - 1, event.down);
    // Done before the window is looked for, so that a menu which closes now isn't hit.
    if (event.down)
        closeMenusUnlessAt(event.position);
    const WindowHandle window = windowFor(event);
    const bool isElsewhere = !window || passToOwner(window, event);
    if (isElsewhere && ownQueue && ownQueue->press.button == event.number)
        ownQueue->press.held = false;
    if (isElsewhere || !ownQueue)
        return;
    // A press on a blocked window only calls activate for its top-level window; no button message
    // follows.
    if (event.down && blockerOf(window))
        return activate(topLevelOf(window));
    event.down ? press(window, event) : release(window, event);
}

// What the wheel moves: the scroll bar under the pointer, else one in the window or around it.
// Those that have nothing to scroll come last.
static Window* scrollBarFor(WindowHandle window, bool sideways)
{
    // The first bar of the right direction that can't move is kept for the end, when no other is
    // found. The caller holds the lock.
    Window* idle = nullptr;
    auto isMoved = [&](Window* bar) {
        constexpr uint32_t verticalBar = 1;
        if (bar->kind->number != CLASS_SCROLLBAR || bar->has(verticalBar) == sideways ||
            !isShowing(*bar) || !isEnabled(*bar))
            return false;
        idle = idle ? idle : bar;
        return bar->data->takesWheel();
    };
    Window* const pointed = findWindow(window);
    if (pointed && isMoved(pointed))
        return pointed;
    for (Window* around = pointed; around && around->queue; around = around->parent)
        for (Window* bar = around->topChild; bar; bar = bar->below)
            if (isMoved(bar))
                return bar;
    return idle;
}

// The user looks for a place for what he drags, maybe in a window of another thread.
static WindowHandle windowUnderDrag(const InputEvent& event)
{
    const WindowHandle topLevel = topLevelUnderPointer();
    const bool isOurs = topLevel ? !isForeign(topLevel) : !screen().host;
    return isOurs ? windowAt(topLevel, event.position) : 0;
}

static int32_t pelsScrolled(WindowHandle bar)
{
    CoreLock lock(coreMutex);
    const Window* const window = findWindow(bar);
    return window && window->data ? window->data->pelsScrolled(window->size) : 0;
}

static void resolveWheel(const InputEvent& event)
{
    const bool isUnderDrag = ownQueue && ownQueue->press.carries;
    // A drag that carries something sets the capture aside: the window under the pointer scrolls,
    // and it is reached from here by sending, even in another thread.
    const WindowHandle window = isUnderDrag ? windowUnderDrag(event) : windowFor(event);
    if (!window || (!isUnderDrag && passToOwner(window, event)) || blockerOf(window))
        return;
    WindowHandle moved, owner;
    uint16_t id;
    // In a drag, Shift says what a drop is to do.
    bool sideways = event.sideways || (event.modifiers & KEY_SHIFT && !isUnderDrag);
    {
        CoreLock lock(coreMutex);
        const Window* bar = scrollBarFor(window, sideways);
        // Only a plain wheel tries the other direction. The assignment changes sideways itself, so
        // message and distance below fit the bar that was found.
        if (!bar && !event.sideways) // as where names flow into columns
            bar = scrollBarFor(window, sideways = !sideways);
        if (!bar)
            return;
        moved = bar->handle;
        owner = bar->owner;
        id = bar->id;
    }
    const uint32_t message = sideways ? WM_HSCROLL : WM_VSCROLL;
    const uint32_t code = event.number > 0 ? SCROLL_LINEUP : SCROLL_LINEDOWN;
    const int32_t wanted = scaled(sideways ? WHEEL_WIDTH : WHEEL_HEIGHT);
    // Each notch sends three lines at a time until the distance is as near to wanted as such steps
    // allow. With wanted 48 and lines of 5, the steps reach 15, 30 and 45; 45 + 7 is no longer
    // below 48, so it ends there and not at 60. A bar that doesn't move any more ends it at once.
    for (int32_t notch = 0; notch < abs(event.number); ++notch) {
        const int32_t start = pelsScrolled(moved);
        int32_t before, now = start;
        do {
            for (int32_t line = 0; line < WHEEL_LINES; ++line)
                WinSendMsg(owner, message, id, halves(0, code));
            before = std::exchange(now, pelsScrolled(moved));
        } while (now != before && abs(now - start) + abs(now - before) / 2 < wanted);
    }
    WinSendMsg(owner, message, id, halves(0, SCROLL_END));
    // The contents have moved under a pointer that stands still, so a move is made for it while a
    // button is held.
    if (ownQueue && ownQueue->press.held) {
        ownQueue->press.scrolled = true;
        resolveMove(event);
    }
}

static std::atomic<KeyTranslator> keyTranslator;
void setKeyTranslator(KeyTranslator translator) { keyTranslator = translator; }

// From the focus window up through all frames around it, and last the queue, each may make
// something else of it.
static void translate(QueueMessage& message)
{
    const KeyTranslator translator = keyTranslator;
    WindowHandle window = message.window;
    while (window > WINDOW_OBJECT) {
        // The receiver gets the address and may change the message in place; an answer other than
        // 0 ends the climb.
        if (WinSendMsg(window, WM_TRANSLATEACCEL, reinterpret_cast<MessageWord>(&message), 0) ||
            (translator && translator(window, message)))
            return;
        // The lock is held only for the step outwards. A window that died under its own message
        // ends the climb, and one that is part of its owner goes on there instead of at its
        // parent.
        CoreLock lock(coreMutex);
        const Window* inner = findWindow(window);
        window = !inner ? 0 : inner->isPartOfOwner ? inner->owner : inner->parent->handle;
    }
    if (translator)
        translator(0, message);
}

// A form may be disabled while the focus is in it. The menus and what lies around it still hear the
// keys then.
static WindowHandle enabledAround(WindowHandle window)
{
    if (blockerOf(window))
        return 0;
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    while (target && target->queue && !isEnabled(*target))
        target = target->parent;
    return target && target->queue ? target->handle : 0;
}

// Function keys, and others with Ctrl, mean the same while a menu is open, which names such keys.
// F1 and F10 are its own.
static void leaveMenuFor(const InputEvent& event)
{
    const uint16_t key = virtualKeyOf(event.p1, event.p2);
    // VK_F1 + 9 is F10. So F5 leaves the menu, as does Ctrl with C, while C alone stays with it.
    const bool isFunctionKey = key > VK_F1 && key <= VK_F24 && key != VK_F1 + 9;
    constexpr uint16_t notForMenus[] = {VK_BACKSPACE, VK_TAB,    VK_BACKTAB, VK_PAGEUP,
                                        VK_PAGEDOWN,  VK_INSERT, VK_DELETE};
    const bool isOther = key ? std::ranges::find(notForMenus, key) != std::end(notForMenus)
                             : characterOf(event.p2) > ' ';
    if (ownQueue && event.down && (isFunctionKey || (isOther && event.modifiers & KEY_CTRL)))
        leaveMenu(ownQueue->keyTarget);
}

static void resolveKey(const InputEvent& event)
{
    leaveMenuFor(event);
    WindowHandle window;
    bool inMenu;
    {
        CoreLock lock(coreMutex);
        window = keyReceiver(ownQueue);
        inMenu = ownQueue && ownQueue->keyTarget;
    }
    if (!window || passToOwner(window, event))
        return;
    // Every key event tells the state of these three, so a press or release that went elsewhere is
    // made up for.
    noteKey(VK_SHIFT, event.modifiers & KEY_SHIFT);
    noteKey(VK_CTRL, event.modifiers & KEY_CTRL);
    noteKey(VK_ALT, event.modifiers & KEY_ALT);
    const uint32_t key = highHalf(event.p2);
    // Tab pressed with Shift and released without it would else leave VK_BACKTAB down;
    // WinGetKeyState works that one out from Tab and Shift.
    noteKey(key == VK_BACKTAB ? uint32_t{VK_TAB} : key, event.down);
    window = enabledAround(window);
    if (!window)
        return;

    QueueMessage message{window, WM_CHAR, event.p1, event.p2, event.time, event.position};
    if (!inMenu)
        translate(message);
    // translate may have made another message of it, or ended the queue. It goes to ready, so the
    // result isn't resolved again.
    if (ownQueue)
        ownQueue->ready.push_back(message);
}

// A dialog that blocks the window comes forward instead.
static void resolveClose(WindowHandle topLevel)
{
    if (blockerOf(topLevel))
        return activate(topLevel);
    WinPostMsg(topLevel, WM_SYSCOMMAND, SC_CLOSE, 0);
}

static void resolvePing(const InputEvent& event)
{
    // Answered only when the thread gets to its events, not in queueInput, so a thread that hangs
    // stays silent.
    CoreLock lock(coreMutex);
    const Window* window = findWindow(event.topLevel);
    if (window && window->host)
        window->host->answerHost(event.time);
}

static std::atomic<uint32_t> presses;

static void countPress()
{
    ++presses;
    CoreLock lock(coreMutex);
    if (Window* active = findWindow(inputFocus.active))
        ++active->presses;
}

void resolveInput(const InputEvent& event)
{
    // Counted before the event is resolved, so procedures that run for it already see the new
    // number.
    if (event.down)
        countPress();
    if (ownQueue && isForPointer(event))
        ownQueue->pointerOver = event.topLevel;
    switch (event.kind) {
    case InputEvent::moved:
        return resolveMove(event);
    case InputEvent::button:
        return resolveButton(event);
    case InputEvent::wheel:
        return resolveWheel(event);
    case InputEvent::key:
        return resolveKey(event);
    case InputEvent::entered:
        return hostActivated(event.topLevel);
    case InputEvent::placed:
        return followHostWithMenus(event.topLevel);
    case InputEvent::closed:
        return resolveClose(event.topLevel);
    case InputEvent::pinged:
        return resolvePing(event);
    }
}

uint32_t pressCount() { return presses; }

uint16_t WinGetKeyState(WindowHandle, int32_t key)
{
    constexpr uint16_t isDown = 0x8000;
    CoreLock lock(coreMutex);
    const auto& keys = keysDown();
    if (key == VK_BACKTAB)
        return keys[VK_TAB] && keys[VK_SHIFT] ? isDown : 0;
    return key >= 0 && static_cast<size_t>(key) < keys.size() && keys[key] ? isDown : 0;
}

// ---- For window classes

WindowHandle setKeyTarget(WindowHandle window)
{
    CoreLock lock(coreMutex);
    // Gives back the target before, which the caller can restore later. 0 stands for none, and
    // also for a thread without a queue.
    return ownQueue ? std::exchange(ownQueue->keyTarget, window) : 0;
}

void setTextCursor(WindowHandle window, const PelRect& place)
{
    CoreLock lock(coreMutex);
    // A window that has lost the focus can't move the cursor of the one that has it now.
    if (inputFocus.focus != window)
        return;
    inputFocus.edited = window;
    inputFocus.textCursor = place;
}
