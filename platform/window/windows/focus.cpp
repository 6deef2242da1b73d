#include "platform/window/windows/focus.h"
#include "platform/graphics/errors.h"
#include "platform/window/dialogs.h"
#include "platform/window/frames.h"
#include "platform/window/menus/menumode.h"
#include "platform/window/messages/delivery.h"
#include "platform/window/painting/painting.h"
#include "platform/window/windows/positions.h"
#include "platform/window/windows/switchlist.h"
#include <algorithm>

bool isActive(WindowHandle frame)
{
    return WinQueryActiveWindow(WINDOW_DESKTOP) == frame ||
           WinIsChild(WinQueryFocus(WINDOW_DESKTOP), frame);
}

void tellActive(WindowHandle frame, bool active, uint32_t changes)
{
    if (isActive(frame) != active)
        return;
    WinSendMsg(frame, WM_ACTIVATE, active, frame);
    if (!active)
        return;
    WindowPosition records[2];
    {
        CoreLock lock(coreMutex);
        const Window* window = findWindow(frame);
        if (!window)
            return;
        records[0] = records[1] = describe(*window);
        records[0].flags = changes;
    }
    WinSendMsg(frame, WM_WINDOWPOSCHANGED, reinterpret_cast<MessageWord>(records), AWP_ACTIVATE);
}

void tellFocus(WindowHandle window, WindowHandle other, bool gained)
{
    if ((WinQueryFocus(WINDOW_DESKTOP) == window) == gained)
        WinSendMsg(window, WM_SETFOCUS, other, gained);
}

namespace {

struct FocusChange
{
    WindowHandle oldFocus, newFocus;
    WindowHandle oldActive, newActive;
    uint32_t activeChanges = 0;
    std::vector<WindowHandle> left, entered; // frames inside the top-level windows, in this order
};

}

// With the lock. The nearest one at or above the window; null: none below the desktop's children.
static Window* innerFrameAt(Window* window)
{
    for (; window && window->parent && window->parent != &desktop(); window = window->parent)
        if (window->kind && window->kind->number == CLASS_FRAME)
            return window;
    return nullptr;
}

bool hasTitleBar(const Window& frame)
{
    const Window* part = frame.topChild;
    while (part && part->id != FID_TITLEBAR)
        part = part->below;
    return part;
}

static Window* titledFrameAt(Window* window)
{
    Window* frame = innerFrameAt(window);
    while (frame && !hasTitleBar(*frame))
        frame = innerFrameAt(frame->parent);
    return frame;
}

WindowHandle innerFrameOf(WindowHandle window)
{
    CoreLock lock(coreMutex);
    const Window* frame = titledFrameAt(findWindow(window));
    return frame ? frame->handle : 0;
}

// Those that are active together with their top-level window, the outermost first.
static std::vector<WindowHandle>& activeInnerFrames()
{
    static auto& only = *new std::vector<WindowHandle>;
    return only;
}

void tellFrames(WindowHandle left, WindowHandle from)
{
    const WindowHandle entered = frameOf(WinQueryFocus(WINDOW_DESKTOP));
    if (left != entered) {
        notifyWindow(left, REQUEST_MOVE_FOCUS, from, 0);
        from = 0;
    }
    notifyWindow(entered, REQUEST_MOVE_FOCUS, from, 0);
}

// Whoever hears of it may move the focus on.
static void tell(const FocusChange& change)
{
    notifyWindow(change.oldFocus, REQUEST_TELL_FOCUS, change.newFocus, false);
    for (const WindowHandle frame : change.left)
        notifyWindow(frame, REQUEST_TELL_ACTIVE, false, 0);
    if (change.oldActive != change.newActive) {
        endMenuMode();
        notifyWindow(change.oldActive, REQUEST_TELL_ACTIVE, false, 0);
        notifyWindow(change.newActive, REQUEST_TELL_ACTIVE, true, change.activeChanges);
    }
    for (const WindowHandle frame : change.entered)
        notifyWindow(frame, REQUEST_TELL_ACTIVE, true, 0);
    notifyWindow(change.newFocus, REQUEST_TELL_FOCUS, change.oldFocus, true);
    tellFrames(frameOf(change.oldFocus), change.oldFocus);
}

static void changeInnerFrames(FocusChange& change)
{
    std::vector<WindowHandle> now, before = activeInnerFrames();
    for (Window* frame = innerFrameAt(findWindow(change.newFocus)); frame;
         frame = innerFrameAt(frame->parent)) {
        now.push_back(frame->handle);
        if (hasTitleBar(*frame))
            raiseToTop(*frame);
    }
    std::ranges::reverse(now);
    activeInnerFrames() = now;

    const auto firstOther = std::ranges::mismatch(before, now);
    change.left.assign(before.rbegin(), std::reverse_iterator(firstOther.in1));
    change.entered.assign(firstOther.in2, now.end());
}

static FocusChange takeFocus(WindowHandle window, WindowHandle topLevel)
{
    FocusChange change{inputFocus.focus, window, inputFocus.active, topLevel};
    inputFocus.focus = window;
    inputFocus.active = topLevel;
    changeInnerFrames(change);
    return change;
}

enum class By { program, host };

// It may have another window active than we think.
static void askHostFor(Window& topLevel)
{
    const WindowHandle known = inputFocus.asked ? inputFocus.asked : inputFocus.host;
    const bool isNeeded = inputFocus.elsewhere || known != topLevel.handle;
    if (topLevel.host && topLevel.has(WS_VISIBLE) && isNeeded && topLevel.host->requestFocus())
        inputFocus.asked = topLevel.handle;
}

static Window& wholeOf(Window& topLevel)
{
    Window* owner = topLevel.isPartOfOwner ? findWindow(topLevel.owner) : nullptr;
    return owner && owner->queue ? topLevelAround(*owner) : topLevel;
}

static void noteFocus(Window& target)
{
    Window& top = topLevelAround(target);
    for (Window* part = desktop().topChild; part; part = part->below)
        if (part != &top && part->isPartOfOwner && &wholeOf(*part) == &wholeOf(top))
            part->lastFocus = 0; // the user has gone on outside of it
    // A top-level window that passes the focus on may ask who had it. Frames do.
    if (&top != &target || (inputFocus.elsewhere && top.kind->number != CLASS_FRAME))
        top.lastFocus = target.handle;
    for (Window* frame = titledFrameAt(&target); frame; frame = titledFrameAt(frame->parent))
        if (frame != &target)
            frame->lastFocus = target.handle;
    for (Window* part = target.parent; part; part = part->parent)
        if (part->id == FID_CLIENT)
            part->lastFocus = target.handle;
}

void noteFocus(WindowHandle window)
{
    CoreLock lock(coreMutex);
    if (Window* target = findWindow(window))
        noteFocus(*target);
}

static bool belongsTo(WindowHandle topLevel, const Window& owner)
{
    const Window* window = findWindow(topLevel);
    Window* its = window ? findWindow(window->owner) : nullptr;
    return its && &topLevelAround(*its) == &owner;
}

// A dialog that is made ahead of its use chooses a field for it. Until then the user types on where
// he is.
static bool comesLater(const Window& topLevel)
{
    const Window* focus = findWindow(inputFocus.focus);
    return topLevel.kind->number == CLASS_FRAME && !topLevel.has(WS_VISIBLE) && focus &&
           isShowing(*focus);
}

// A window of which the user only reads, or one that isn't ready for him yet.
static bool takesNoKeys(const Window& topLevel)
{
    return topLevel.has(WS_DISABLED) && topLevel.handle != inputFocus.active;
}

static bool isManaged() { return screen().host && screen().host->hasManager(); }

static bool moveFocus(WindowHandle window, By by)
{
    FocusChange change;
    {
        CoreLock lock(coreMutex);
        Window* target = window ? findWindow(window) : nullptr;
        if (window && (!target || !target->queue || !contains(desktop(), *target)))
            return fail(WINERR_INVALID_WINDOW);
        Window* top = target ? &topLevelAround(*target) : nullptr;
        if (target)
            noteFocus(*target);
        if (top && by == By::program && takesNoKeys(*top))
            return true;
        if (top && inputFocus.elsewhere) { // the host decides whether the user wants that
            askHostFor(*top);
            return true;
        }
        if (top && comesLater(*top))
            return true;
        if (top && by == By::program)
            askHostFor(*top);
        if (inputFocus.focus == window)
            return true;
        change = takeFocus(window, top ? top->handle : 0);
        const bool isOther = top && change.newActive != change.oldActive;
        // A window manager raises what it makes active, unless the user doesn't want that, as where
        // the keyboard follows the pointer; and an owner any host. Some managers would bring back
        // what the user has just minimized.
        const bool isByHost =
            isOther && by == By::host &&
            ((isManaged() && top->handle == inputFocus.host) || belongsTo(change.oldActive, *top));
        if (isOther && raiseToTop(*top, isByHost))
            change.activeChanges = POS_ORDER;
    }
    tell(change);
    paintAtOnce();
    return true;
}

// Of a frame that is minimized, but not by the host.
static bool showsOnlyTitle(const Window& window)
{
    return window.has(WS_MINIMIZED) && !window.minimized;
}

// Also of one that is minimized or put away: the host may give it the keyboard before it tells that
// it is back.
static WindowHandle lastFocusOf(const Window& topLevel)
{
    const Window* last = findWindow(topLevel.lastFocus);
    if (!last || !contains(topLevel, *last) || !isEnabled(*last))
        return 0;
    for (const Window* window = last; window != &topLevel; window = window->parent)
        if (!window->appears() || showsOnlyTitle(*window->parent))
            return 0;
    return isVisible(topLevel) || topLevel.isPutAway ? last->handle : 0;
}

WindowHandle lastFocusIn(WindowHandle topLevel)
{
    CoreLock lock(coreMutex);
    const Window* window = findWindow(topLevel);
    return window && window->queue ? lastFocusOf(*window) : 0;
}

void takeFocusFrom(WindowHandle holder, WindowHandle heir)
{
    if (!WinIsWindow(0, holder) || !(windowStyle(heir) & WS_VISIBLE))
        return;
    if (WinQueryFocus(WINDOW_DESKTOP) == holder)
        WinSetFocus(WINDOW_DESKTOP, heir);
    else if (lastFocusIn(topLevelOf(heir)) == holder)
        noteFocus(heir);
}

void joinOwner(WindowHandle topLevel)
{
    CoreLock lock(coreMutex);
    if (Window* window = findWindow(topLevel))
        window->isPartOfOwner = true;
}

WindowHandle wholeOf(WindowHandle topLevel)
{
    CoreLock lock(coreMutex);
    Window* window = findWindow(topLevel);
    return window ? wholeOf(*window).handle : topLevel;
}

bool isUserIn(WindowHandle topLevel)
{
    CoreLock lock(coreMutex);
    Window* window = findWindow(topLevel);
    Window* focus = findWindow(inputFocus.focus);
    return window && focus && &wholeOf(topLevelAround(*focus)) == &wholeOf(*window);
}

WindowHandle blockerOf(WindowHandle window)
{
    CoreLock lock(coreMutex);
    Window* target = findWindow(window);
    if (!target)
        return 0;
    Window& own = topLevelAround(*target);
    for (Window* top : {&own, &wholeOf(own)}) {
        std::erase_if(top->blockers, [](WindowHandle blocker) { return !findWindow(blocker); });
        if (!top->blockers.empty())
            return top->blockers.back();
    }
    return 0;
}

static void dropCapture()
{
    inputFocus.capture = 0;
    if (Host* host = screen().host)
        host->capturePointer(nullptr);
}

// Does the window keep input from another one?
static bool isBlocking(const Window& topLevel)
{
    for (const Window* other = desktop().topChild; other; other = other->below)
        if (std::ranges::count(other->blockers, topLevel.handle))
            return true;
    return false;
}

// Of its owner, the owner's owner and so on.
static bool isAnyOwnerFree(const Window& topLevel)
{
    for (Window* owner = findWindow(topLevel.owner); owner;) {
        const Window& whole = wholeOf(topLevelAround(*owner));
        if (whole.host && whole.blockers.empty())
            return true;
        owner = findWindow(whole.owner);
    }
    return false;
}

void tellHostWhetherModal(const Window& topLevel)
{
    if (topLevel.host)
        topLevel.host->setModal(isBlocking(topLevel) && !isAnyOwnerFree(topLevel));
}

static void tellHostWhetherModal(WindowHandle blocker)
{
    if (const Window* window = findWindow(blocker))
        tellHostWhetherModal(*window);
}

// Its press has no release.
static void takePointerFrom(const Window& window, CoreLock& lock)
{
    const WindowHandle holder = window.handle;
    dropCapture();
    lock.unlock();
    WinPostMsg(holder, WM_POINTERLOST, 0, 0);
}

void endGesture()
{
    if (!ownQueue)
        return;
    CoreLock lock(coreMutex);
    const WindowHandle holder = std::exchange(ownQueue->keyTarget, 0);
    const Window* window = findWindow(holder);
    if (window && inputFocus.capture == holder)
        takePointerFrom(*window, lock);
}

void blockInput(WindowHandle topLevel, WindowHandle blocker)
{
    CoreLock lock(coreMutex);
    Window* window = findWindow(topLevel);
    if (!window)
        return;
    window->blockers.push_back(blocker);
    tellHostWhetherModal(blocker);
    // A press may have opened the blocker, or was going on.
    Window* capture = findWindow(inputFocus.capture);
    if (capture && (contains(*window, *capture) || &wholeOf(topLevelAround(*capture)) == window))
        takePointerFrom(*capture, lock);
}

void unblockInput(WindowHandle topLevel, WindowHandle blocker)
{
    CoreLock lock(coreMutex);
    Window* window = findWindow(topLevel);
    if (!window)
        return;
    auto newest = std::find(window->blockers.rbegin(), window->blockers.rend(), blocker);
    if (newest != window->blockers.rend())
        window->blockers.erase(std::next(newest).base());
    tellHostWhetherModal(blocker);
}

// Where the user was last: the whole itself, or one of its parts.
static const Window& lastPartOf(const Window& whole)
{
    for (Window* part = desktop().topChild; part; part = part->below)
        if (part->isPartOfOwner && &wholeOf(*part) == &whole && lastFocusOf(*part))
            return *part;
    return whole;
}

static WindowHandle lastPartOf(WindowHandle whole)
{
    CoreLock lock(coreMutex);
    const Window* window = findWindow(whole);
    return window ? lastPartOf(*window).handle : whole;
}

static void activate(WindowHandle topLevel, By by)
{
    constexpr int deepest = 100; // blocks might form a ring
    for (int depth = 0; depth < deepest; ++depth) {
        const WindowHandle blocker = blockerOf(topLevel);
        if (!blocker)
            break;
        topLevel = topLevelOf(blocker);
        by = By::program;
    }
    // Who presses a part stays where he is in the whole, or was in the part.
    if (const WindowHandle whole = wholeOf(topLevel); whole != topLevel) {
        WinSetWindowPos(topLevel, WINDOW_TOP, 0, 0, 0, 0, POS_ORDER);
        if (isUserIn(whole)) {
            moveFocus(WinQueryFocus(WINDOW_DESKTOP), by);
            return;
        }
        if (!lastFocusIn(topLevel))
            topLevel = lastPartOf(whole);
    } else if (by == By::host) {
        topLevel = lastPartOf(whole);
    }
    const WindowHandle last = lastFocusIn(topLevel);
    moveFocus(last ? last : topLevel, by);
}

void activate(WindowHandle topLevel) { activate(topLevel, By::program); }

void followFocus()
{
    FocusChange change;
    {
        CoreLock lock(coreMutex);
        Window* focus = findWindow(inputFocus.focus);
        if (!focus || !isShowing(*focus))
            return;
        Window& top = topLevelAround(*focus);
        askHostFor(top);
        change = takeFocus(focus->handle, top.handle);
    }
    change.oldFocus = change.newFocus = 0; // for the window itself nothing has changed
    tell(change);
}

bool moveFocus(WindowHandle window)
{
    if (!blockerOf(window))
        return moveFocus(window, By::program);
    {
        CoreLock lock(coreMutex);
        if (Window* target = findWindow(window))
            noteFocus(*target);
    }
    activate(topLevelOf(window));
    return true;
}

// While a frame is being minimized, its host may go to what it owns, which is about to follow.
static bool isAwayWithOwner(WindowHandle topLevel)
{
    const Window* window = findWindow(topLevel);
    Window* owner = window && window->minimized ? findWindow(window->owner) : nullptr;
    return owner && topLevelAround(*owner).minimized;
}

WindowHandle chosenWith(WindowHandle frame)
{
    CoreLock lock(coreMutex);
    const Window* window = findWindow(frame);
    const WindowHandle active = inputFocus.host;
    if (!window || (active != frame && !belongsTo(active, *window)))
        return 0;
    return isListed(active) ? active : frame;
}

void hostActivated(WindowHandle topLevel)
{
    {
        CoreLock lock(coreMutex);
        // While the user is elsewhere, the host may refuse what the program has asked for since.
        const bool isOld = inputFocus.host != topLevel || (topLevel && inputFocus.asked);
        if (isOld || isAwayWithOwner(topLevel))
            return;
    }
    if (!isUserIn(topLevel)) // it is the same to him which part the host has active
        activate(topLevel, By::host);
}

static bool canTakeOver(const Window& window, const Window& former)
{
    return &window != &former && window.kind->number != CLASS_MENU && !window.has(WS_SAVEBITS) &&
           !window.destroying && isShowing(window) && isEnabled(window);
}

// The window that it belongs to, or a part of that; null when the user can't go on there.
static const Window* ownerAfter(const Window& topLevel)
{
    Window* owner = findWindow(topLevel.owner);
    if (!owner || !owner->queue)
        return nullptr;
    const Window& heir = lastPartOf(wholeOf(topLevelAround(*owner)));
    return canTakeOver(heir, topLevel) ? &heir : nullptr;
}

// The top-level window that comes after this one; null when that is for the host to say.
static const Window* nextTopLevel(const Window& topLevel)
{
    if (isManaged() && topLevel.minimized) // maybe together with its owner
        return nullptr;
    if (const Window* owner = ownerAfter(topLevel))
        return owner;
    if (isManaged()) { // it says nothing about one that it has never left
        const Window* active = findWindow(inputFocus.host);
        return active && canTakeOver(*active, topLevel) ? active : nullptr;
    }
    for (const Window* window = desktop().topChild; window; window = window->below)
        if (!window->isPartOfOwner && canTakeOver(*window, topLevel))
            return window;
    return nullptr;
}

// Null: there is none to go on in.
static const Window* frameBeside(const Window& frame)
{
    for (const Window* other = frame.parent->topChild; other; other = other->below)
        if (other != &frame && other->kind->number == CLASS_FRAME && hasTitleBar(*other) &&
            !other->destroying && !other->has(WS_MINIMIZED) && isShowing(*other) &&
            isEnabled(*other))
            return other;
    return nullptr;
}

WindowHandle frameAfter(WindowHandle minimized)
{
    CoreLock lock(coreMutex);
    Window* window = findWindow(minimized);
    if (!window)
        return 0;
    const Window* next = innerFrameAt(window) == window       ? frameBeside(*window)
                         : &topLevelAround(*window) == window ? ownerAfter(*window)
                                                              : nullptr;
    return next ? next->handle : 0;
}

// An owner that is still disabled as the window where the user was goes or hides. He goes on in it
// when it is enabled before he has done anything else.
static constinit struct
{
    WindowHandle owner;
    uint32_t presses;
} lateHeir{};

static bool isLateHeir(WindowHandle window)
{
    CoreLock lock(coreMutex);
    return !inputFocus.focus && lateHeir.owner == window && lateHeir.presses == pressCount();
}

// Its canvas knows it.
static bool isButtonThatHides(const Window& window)
{
    return window.kind->number == CLASS_BUTTON && !window.has(WS_VISIBLE);
}

void leaveEnded(Window& window)
{
    Window& top = topLevelAround(window);
    const Window* last = findWindow(top.lastFocus);
    if (&top == &window || !last || !contains(window, *last))
        return;
    if (Window* neighbour = neighbourOf(window))
        noteFocus(*neighbour);
}

// Of the frames inside a top-level window, the next one comes after one that goes.
WindowHandle heirOf(Window& window)
{
    const Window& top = topLevelAround(window);
    if (&top != &window && isShowing(top)) {
        if (const Window* next = titledFrameAt(&window) == &window ? frameBeside(window) : nullptr)
            return next->handle;
        Window* neighbour = isButtonThatHides(window) ? nullptr : neighbourOf(window);
        if (neighbour)
            noteFocus(*neighbour); // the frame passes the focus on to it
        const Window* frame = titledFrameAt(window.parent);
        return frame && canTakeOver(*frame, window) ? frame->handle : top.handle;
    }
    const Window* next = nextTopLevel(top);
    if (!next) {
        lateHeir = {top.owner, pressCount()};
        return 0;
    }
    const WindowHandle last = lastFocusOf(*next);
    return last ? last : next->handle;
}

void leaveHidden(WindowHandle hidden)
{
    WindowHandle heir;
    {
        CoreLock lock(coreMutex);
        Window* window = findWindow(hidden);
        const Window* focus = findWindow(inputFocus.focus);
        if (!window || !focus || !contains(*window, *focus) || isShowing(*focus))
            return;
        noteInterruption(*window);
        heir = heirOf(*window);
    }
    moveFocus(heir);
}

void offerFocusTo(WindowHandle window)
{
    const WindowHandle frame = WinQueryFocus(WINDOW_DESKTOP);
    if (frame != frameOf(frame))
        return;
    if (WinIsChild(lastFocusIn(frame), window) || WinWindowFromID(frame, FID_CLIENT) == window)
        notifyWindow(frame, WM_SETFOCUS, 0, 1); // as if it got it only now
}

void forgetInput(const Window& window)
{
    std::erase(activeInnerFrames(), window.handle);
    if (inputFocus.focus == window.handle)
        inputFocus.focus = 0;
    if (inputFocus.active == window.handle)
        inputFocus.active = 0;
    if (inputFocus.capture == window.handle)
        dropCapture();
}

bool WinSetFocus(WindowHandle, WindowHandle window)
{
    return moveFocus(window == WINDOW_DESKTOP ? 0 : window);
}

WindowHandle WinQueryFocus(WindowHandle)
{
    CoreLock lock(coreMutex);
    return inputFocus.focus;
}

WindowHandle WinQueryActiveWindow(WindowHandle)
{
    CoreLock lock(coreMutex);
    return inputFocus.active;
}

// The host's window that holds the pointer; for a hidden one it is the owner's.
static HostWindow* holderFor(Window& window)
{
    const Window& top = topLevelAround(window);
    Window* owner = top.host ? nullptr : findWindow(top.owner);
    return owner ? topLevelAround(*owner).host.get() : top.host.get();
}

bool WinSetCapture(WindowHandle, WindowHandle window)
{
    CoreLock lock(coreMutex);
    Window* target = window ? findWindow(window) : nullptr;
    if (window && (!target || !target->queue))
        return fail(WINERR_INVALID_WINDOW);
    inputFocus.capture = window;
    if (Host* host = screen().host)
        host->capturePointer(target ? holderFor(*target) : nullptr);
    return true;
}

WindowHandle WinQueryCapture(WindowHandle)
{
    CoreLock lock(coreMutex);
    return inputFocus.capture;
}

bool WinEnableWindow(WindowHandle window, bool enable)
{
    {
        CoreLock lock(coreMutex);
        Window* target = findWindow(window);
        if (!target || !target->queue)
            return fail(WINERR_INVALID_WINDOW);
        if (enable != target->has(WS_DISABLED))
            return true;
        if (!enable)
            noteInterruption(*target);
        target->style ^= WS_DISABLED;
        if (target->host)
            target->host->setEnabled(enable);
    }
    if (!enable)
        closeListIn(window);
    WinSendMsg(window, WM_ENABLE, enable, 0);
    if (enable && !endInterruption())
        isLateHeir(window) ? activate(window) : offerFocusTo(window);
    repaint(window);
    return true;
}

bool WinIsWindowEnabled(WindowHandle window)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    return target && !target->has(WS_DISABLED);
}
