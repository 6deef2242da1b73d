// Where a frame lies on the screen: moved and sized by the user, minimized, maximized, restored,
// and together with the frames it owns.
#include "platform/graphics/errors.h"
#include "platform/window/core/host.h"
#include "platform/window/dialogs.h"
#include "platform/window/drawing.h"
#include "platform/window/frames/frame.h"
#include "platform/window/frames/framebuttons.h"
#include "platform/window/frames/modal.h"
#include "platform/window/frames/titlebar.h"
#include "platform/window/messages/delivery.h"
#include "platform/window/windows/focus.h"
#include "platform/window/windows/positions.h"
#include "platform/window/windows/switchlist.h"
#include <algorithm>
#include <string.h>

static WindowHandle parentOf(WindowHandle frame) { return WinQueryWindow(frame, QW_PARENT); }

static void changeStyle(WindowHandle frame, uint32_t off, uint32_t on)
{
    WinSetWindowULong(frame, QWL_STYLE, (windowStyle(frame) & ~off) | on);
}

static void setPlace(WindowHandle frame, const WindowPosition& to)
{
    WinSetWindowPos(frame, 0, to.x, to.y, to.cx, to.cy, POS_MOVE | POS_SIZE);
}

static std::vector<WindowHandle> framesOwnedBy(WindowHandle frame)
{
    std::vector<WindowHandle> owned;
    CoreLock lock(coreMutex); // frames of other threads come and go
    for (const Window* window = desktop().topChild; window; window = window->below) {
        Window* owner = findWindow(window->owner);
        if (owner && window->kind->number == CLASS_FRAME && topLevelAround(*owner).handle == frame)
            owned.push_back(window->handle);
    }
    return owned;
}

// Owned frames are out of sight while their owner is.
static void showOwnedWith(WindowHandle frame)
{
    const uint32_t style = windowStyle(frame);
    const bool isAway = !(style & WS_VISIBLE) || style & WS_MINIMIZED;
    const std::vector<WindowHandle> owned = framesOwnedBy(frame);
    for (const WindowHandle window : owned)
        setHostMinimized(window, isAway || windowStyle(window) & WS_MINIMIZED);
    for (const WindowHandle window : owned) // the focus goes to none of the others
        leaveHidden(window);
}

// Without a place in a task bar, or inside another window, nothing would bring it back.
static bool canLeaveScreen(WindowHandle frame)
{
    const Host* host = screen().host;
    return parentOf(frame) == WINDOW_DESKTOP && (!host || (host->hasManager() && isListed(frame)));
}

static void saveRestorePlace(WindowHandle frame)
{
    if (windowStyle(frame) & (WS_MINIMIZED | WS_MAXIMIZED))
        return;
    const PelRect now = normalPlaceOf(frame);
    const std::pair<WindowWord, int32_t> words[] = {{QWS_XRESTORE, now.left},
                                                    {QWS_YRESTORE, now.bottom},
                                                    {QWS_CXRESTORE, widthOf(now)},
                                                    {QWS_CYRESTORE, heightOf(now)}};
    for (const auto& [word, value] : words)
        WinSetWindowUShort(frame, word, static_cast<uint16_t>(value));
}

static WindowPosition restorePlace(WindowHandle frame)
{
    CoreLock lock(coreMutex);
    const Window* its = findWindow(frame);
    return positionAt(its ? restorePlaceOf(*its) : PelRect{}, frame);
}

// What changed besides the place.
static void refresh(WindowHandle frame)
{
    WinSendMsg(frame, WM_UPDATEFRAME, ~uint32_t{0}, 0);
    WinInvalidateRect(WinWindowFromID(frame, FID_MINMAX), nullptr, true);
}

void minimizeFrame(WindowHandle frame)
{
    if (windowStyle(frame) & WS_MINIMIZED)
        return;
    saveRestorePlace(frame);
    WindowPosition small{};
    WinGetMinPosition(frame, &small, nullptr);
    changeStyle(frame, 0, WS_MINIMIZED);
    if (canLeaveScreen(frame)) {
        setHostMinimized(frame, true);
        showOwnedWith(frame);
        leaveHidden(frame);
    } else {
        showOwnedWith(frame);
        setPlace(frame, small);
        refresh(frame);
        const WindowHandle next = frameAfter(frame);
        if (WinIsChild(WinQueryFocus(WINDOW_DESKTOP), frame))
            WinSetFocus(WINDOW_DESKTOP, next ? next : frame);
    }
}

// Of several that come back together, the user has chosen one in the host's task bar. The host
// tells which, if it hasn't yet.
static bool isForHostToSay(WindowHandle frame)
{
    return isBroughtBackByHost(frame) && std::ranges::any_of(framesOwnedBy(frame), isListed);
}

// The user goes on in the frame, which is large again.
static void returnTo(WindowHandle frame, bool isForHost)
{
    if (!WinIsWindowShowing(frame))
        return;
    const WindowHandle topLevel = topLevelOf(frame);
    const WindowHandle chosen = chosenWith(topLevel);
    if (chosen || !isForHost)
        activate(chosen ? chosen : topLevel);
    passFocusOn(frame);
}

void maximizeFrame(WindowHandle frame)
{
    if ((windowStyle(frame) & (WS_MINIMIZED | WS_MAXIMIZED)) == WS_MAXIMIZED)
        return;
    saveRestorePlace(frame);
    WindowPosition large{};
    WinGetMaxPosition(frame, &large);
    const bool wasMinimized = windowStyle(frame) & WS_MINIMIZED,
               isPlaced = isMaximizedByHost(frame), isForHost = isForHostToSay(frame);
    changeStyle(frame, WS_MINIMIZED, WS_MAXIMIZED);
    setHostMinimized(frame, false);
    setHostMaximized(frame, true);
    showOwnedWith(frame);
    if (!isPlaced)
        setPlace(frame, large);
    refresh(frame);
    if (wasMinimized)
        returnTo(frame, isForHost);
}

void hideFrame(WindowHandle frame)
{
    if (windowStyle(frame) & WS_VISIBLE && canLeaveScreen(frame))
        putAway(frame, true);
    WinShowWindow(frame, false);
}

void showBroughtBack(WindowHandle frame)
{
    if (!(windowStyle(frame) & WS_VISIBLE) && isBroughtBackByHost(frame))
        WinShowWindow(frame, true);
}

// How much of a frame's title bar shows, from the left to the right.
static int32_t titleInSight(PelPoint at, PelSize size)
{
    const int32_t top = at.y + size.cy, right = at.x + size.cx;
    const PelRect room = workAreaAt({at.x, top - 1, right, top}); // on the title bar's monitor
    const bool isLevel = top <= room.top && top > room.bottom;
    return isLevel ? std::min(right, room.right) - std::max(at.x, room.left) : 0;
}

// Whether a frame that the user can size has no room on all monitors together.
static bool isTooLarge(WindowHandle frame, const WindowPosition& place)
{
    const PelRect screen = screenArea();
    return windowStyle(frame) & FS_SIZEBORDER &&
           (place.cx > widthOf(screen) || place.cy > heightOf(screen));
}

// What goes along with its owner out of sight, the user hasn't put there.
static void rememberTaken(WindowHandle frame)
{
    CoreLock lock(coreMutex);
    Window* its = findWindow(frame);
    if (its && !its->has(WS_VISIBLE))
        its->takenTo = its->at;
}

static bool wasTakenTo(WindowHandle frame, const WindowPosition& place)
{
    CoreLock lock(coreMutex);
    const Window* its = findWindow(frame);
    return its && its->takenTo == PelPoint{place.x, place.y};
}

// Where the user gets hold of the frame's title bar, and of a dialog's buttons, which end it. The
// monitor that it was on may have gone, or given way to a smaller one.
static void bringInReach(WindowHandle frame, WindowPosition& place)
{
    const bool shrinks = isTooLarge(frame, place),
               isWhole = windowStyle(frame) & FS_DLGBORDER || runsModally(frame) ||
                         wasTakenTo(frame, place);
    if (topLevelOf(frame) != frame || !WinWindowFromID(frame, FID_TITLEBAR) ||
        (titleInSight({place.x, place.y}, {place.cx, place.cy}) > 0 && !shrinks && !isWhole))
        return;
    const int32_t top = place.y + place.cy, right = place.x + place.cx;
    const PelRect room = workAreaAt({place.x, top - 1, right, top});
    PelRect client{place.x, place.y, right, top};
    if (WinCalcFrameRect(frame, &client, true) && intersect(client, room) == room)
        return; // it fills the screen, as its program wants
    if (shrinks) {
        place.cx = std::min(place.cx, widthOf(room));
        place.cy = std::min(place.cy, heightOf(room));
    }
    const PelPoint at = placeInRoom(room, {place.x, top - place.cy}, {place.cx, place.cy});
    place.x = at.x;
    place.y = at.y;
}

void restoreFrame(WindowHandle frame)
{
    const uint32_t style = windowStyle(frame);
    if (!(style & (WS_MINIMIZED | WS_MAXIMIZED)))
        return;
    const bool isPlaced = style & WS_MAXIMIZED && isRestoredByHost(frame),
               isForHost = isForHostToSay(frame);
    changeStyle(frame, WS_MINIMIZED | WS_MAXIMIZED, 0);
    setHostMinimized(frame, false);
    setHostMaximized(frame, false);
    showOwnedWith(frame);
    if (!isPlaced) {
        WindowPosition place = restorePlace(frame);
        bringInReach(frame, place);
        if (parentOf(frame) != WINDOW_DESKTOP)
            place.y = std::min(place.y, windowSize(parentOf(frame)).cy - place.cy);
        setPlace(frame, place);
    }
    refresh(frame);
    if (style & WS_MINIMIZED)
        returnTo(frame, isForHost);
}

// Minimized frames that stay in sight are title bars in a row at the lower left.
bool WinGetMinPosition(WindowHandle frame, WindowPosition* position, const PelPoint* point)
{
    if (!dynamic_cast<Frame*>(classData(frame)) || !position)
        return fail(WINERR_INVALID_PARAMETER);
    const PelSize border = borderOf(frame);
    const int32_t cx = scaled(240);
    const int32_t cy = titleHeight(frame) + 2 * border.cy;
    int32_t x = 0;
    const uint32_t siblings = WinBeginEnumWindows(parentOf(frame));
    while (const WindowHandle sibling = WinGetNextWindow(siblings)) {
        WindowPosition its{};
        if (sibling != frame && windowStyle(sibling) & WS_MINIMIZED &&
            WinQueryWindowPos(sibling, &its) && its.y == 0 && its.cy == cy)
            x = std::max(x, its.x + its.cx);
    }
    WinEndEnumWindows(siblings);
    *position = {POS_SIZE | POS_MOVE,  cy,         cx,    point ? point->y : 0,
                 point ? point->x : x, WINDOW_TOP, frame, {0, 0}};
    return true;
}

bool WinGetMaxPosition(WindowHandle frame, WindowPosition* position)
{
    if (!dynamic_cast<Frame*>(classData(frame)) || !position)
        return fail(WINERR_INVALID_PARAMETER);
    const WindowHandle parent = parentOf(frame);
    *position = positionAt(parent == WINDOW_DESKTOP ? workAreaOf(frame) : placeOf(parent), frame);
    return true;
}

// ---- Moving and sizing

PelSize smallestSizeOf(WindowHandle window)
{
    const auto* frame = dynamic_cast<const Frame*>(classData(window));
    const PelSize border = borderOf(window), wanted = frame ? frame->smallest : PelSize{};
    const int32_t title = titleHeight(window);
    const int32_t controls = title + frameButtonsWidth(WinWindowFromID(window, FID_MINMAX));
    return {std::max({5 * title + 2 * border.cx, controls + 2 * border.cx, wanted.cx}),
            std::max(title + 2 * border.cy, wanted.cy)};
}

void setSmallestSize(WindowHandle window, PelSize size)
{
    auto* frame = dynamic_cast<Frame*>(classData(window));
    if (!frame)
        return;
    frame->smallest = size;
    setHostSmallest(window, smallestSizeOf(window));
}

void describeTracking(WindowHandle frame, uint32_t flags, TrackInfo& info)
{
    WindowPosition now{};
    WinQueryWindowPos(frame, &now);
    const PelSize border = borderOf(frame), around = windowSize(parentOf(frame));
    const PelSize smallest = smallestSizeOf(frame);
    const int32_t step = scaled(8);
    info = {.cxBorder = std::max(border.cx, scaled(1)),
            .cyBorder = std::max(border.cy, scaled(1)),
            .cxGrid = 1,
            .cyGrid = 1,
            .cxKeyboard = step,
            .cyKeyboard = step,
            .track = {now.x, now.y, now.x + now.cx, now.y + now.cy},
            .boundary = {0, 0, around.cx, around.cy},
            .minimum = {std::min(smallest.cx, now.cx), std::min(smallest.cy, now.cy)},
            .maximum = {COORDINATE_LIMIT, COORDINATE_LIMIT},
            .flags = flags};
}

bool trackFrame(WindowHandle frame, uint32_t flags)
{
    TrackInfo info{}, usual{};
    describeTracking(frame, flags, usual);
    if (!WinSendMsg(frame, WM_QUERYTRACKINFO, flags, reinterpret_cast<MessageWord>(&info)))
        return false;
    // The host's window manager knows more places to go, but not what the program wants.
    if (!memcmp(&info, &usual, sizeof info) && trackByHost(frame, flags & TF_MOVE))
        return true;
    if (windowStyle(frame) & WS_MAXIMIZED || !trackWindow(frame, info))
        return false;
    const PelRect& r = info.track;
    WinSetWindowPos(frame, 0, r.left, r.bottom, widthOf(r), heightOf(r), POS_MOVE | POS_SIZE);
    return true;
}

uint32_t edgesAt(WindowHandle frame, MessageWord point)
{
    const uint32_t style = windowStyle(frame);
    if (!(style & FS_SIZEBORDER) || style & (WS_MAXIMIZED | WS_MINIMIZED))
        return 0;
    const auto [x, y] = pointOf(point);
    const PelSize size = windowSize(frame), border = borderOf(frame);
    const bool isOnBorder =
        x < border.cx || y < border.cy || x >= size.cx - border.cx || y >= size.cy - border.cy;
    if (!isOnBorder)
        return 0;
    const int32_t corner = scaled(20); // where two edges move together
    uint32_t edges = 0;
    if (x < corner)
        edges = TF_LEFT;
    else if (x >= size.cx - corner)
        edges = TF_RIGHT;
    if (y < corner)
        edges |= TF_BOTTOM;
    else if (y >= size.cy - corner)
        edges |= TF_TOP;
    return edges;
}

void keepInReach(WindowHandle frame, WindowPosition& wanted)
{
    if (!(wanted.flags & POS_SHOW) ||
        windowStyle(frame) & (WS_VISIBLE | WS_MINIMIZED | WS_MAXIMIZED))
        return;
    WindowPosition place{};
    WinQueryWindowPos(frame, &place);
    if (wanted.flags & POS_MOVE) {
        place.x = wanted.x;
        place.y = wanted.y;
    }
    if (wanted.flags & POS_SIZE) {
        place.cx = wanted.cx;
        place.cy = wanted.cy;
    }
    const WindowPosition given = place;
    bringInReach(frame, place);
    if (!memcmp(&place, &given, sizeof place))
        return;
    wanted.x = place.x;
    wanted.y = place.y;
    wanted.cx = place.cx;
    wanted.cy = place.cy;
    wanted.flags |= POS_MOVE | POS_SIZE;
}

// Whatever lies in front of the frame and of all that it owns.
static WindowHandle frontOf(WindowHandle frame, const std::vector<WindowHandle>& owned)
{
    CoreLock lock(coreMutex);
    const Window* front = findWindow(frame);
    do
        front = front ? front->above : nullptr;
    while (front && std::ranges::count(owned, front->handle));
    return front ? front->handle : WINDOW_TOP;
}

// With a frame that rises, managers raise them anyway, and some make active what is asked to rise.
static void takeInOrder(const std::vector<WindowHandle>& owned, WindowHandle frame)
{
    const Host* const host = screen().host;
    const WindowHandle front = frontOf(frame, owned);
    const bool isByHost = front == WINDOW_TOP && host && host->hasManager();
    const uint32_t flags = POS_ORDER | (isByHost ? POS_BY_HOST : 0u);
    for (size_t i = owned.size(); i-- > 0;) // the lowest first, so that their order stays
        runFor(owned[i],
               [=, window = owned[i]] { WinSetWindowPos(window, front, 0, 0, 0, 0, flags); });
}

namespace {
struct OwnerMove
{
    WindowPosition now, before;
    bool takesAll, isInSight;
};
}

static void moveWithOwner(WindowHandle window, const OwnerMove& owner)
{
    const auto& [now, before, takesAll, isInSight] = owner;
    WindowPosition its{};
    if (!WinQueryWindowPos(window, &its) || windowStyle(window) & WS_MAXIMIZED ||
        (!takesAll && windowStyle(window) & FS_NOMOVEWITHOWNER))
        return;
    PelPoint at{its.x + now.x - before.x, its.y + now.y - before.y};
    // It stays at hand when it lay at an edge, or far from where the program knew the frame; a
    // hidden one has time for that until it comes up, and goes back with the frame. Where that
    // comes up elsewhere than the program said, it is whole in sight.
    const PelSize size{its.cx, its.cy};
    const auto isAtHand = [&](PelPoint at) { return titleInSight(at, size) >= size.cx / 2; };
    const bool isShown = windowStyle(window) & WS_VISIBLE;
    if (takesAll || now.flags & POS_SHOW ||
        (isInSight && isShown && isAtHand({its.x, its.y}) && !isAtHand(at)))
        at = placeInRoom(workAreaAt({at.x, at.y, at.x + its.cx, at.y + its.cy}), at, size);
    WinSetWindowPos(window, 0, at.x, at.y, 0, 0, POS_MOVE);
    rememberTaken(window);
}

void takeOwnedAlong(WindowHandle frame, const WindowPosition& now, const WindowPosition& before)
{
    if (now.flags & (POS_SHOW | POS_HIDE))
        showOwnedWith(frame);
    const std::vector<WindowHandle> owned = framesOwnedBy(frame);
    if (now.flags & POS_ORDER)
        takeInOrder(owned, frame);
    if ((now.flags & (POS_MOVE | POS_SIZE)) != POS_MOVE)
        return;
    // Where the host's window manager puts the frame at first is no move.
    const Host* const host = screen().host;
    const bool takesAll =
        WinIsWindowVisible(frame) && host && host->hasManager() &&
        isDefaultPlace({before.x, before.y, before.x + before.cx, before.y + before.cy});
    const bool isInSight = titleInSight({now.x, now.y}, {before.cx, before.cy}) > 0;
    const OwnerMove move{now, before, takesAll, isInSight};
    for (const WindowHandle window : owned)
        runFor(window, [=] { moveWithOwner(window, move); });
}
