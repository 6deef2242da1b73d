// The user moves or sizes a rectangle. Either a window follows at once, or four small windows on
// top of all others frame the rectangle, so that whatever paints meanwhile doesn't disturb it.
#include "platform/graphics/errors.h"
#include "platform/window/drawing.h"
#include "platform/window/messages/delivery.h"
#include "platform/window/windows/positions.h"
#include <algorithm>

constexpr uint32_t CLASS_TRACKFRAME = 0xFFFFFFF0;

namespace {

class Tracking
{
public:
    // The window that follows may be none.
    Tracking(WindowHandle window, TrackInfo& info, WindowHandle follower);
    ~Tracking();
    Tracking(const Tracking&) = delete;
    Tracking& operator=(const Tracking&) = delete;

    bool run();
    bool handle(uint32_t message, MessageWord p1, MessageWord p2);

private:
    void follow();
    void moveByKey(uint32_t key);
    void show();
    void frame(const PelRect& rectangle);
    void end(bool isAccepted)
    {
        running = false;
        accepted = isAccepted;
    }

    const WindowHandle window, follower;
    TrackInfo& info;
    const PelRect start;
    PelPoint grip{}, pointer{};
    WindowHandle sides[4]{};
    const WindowHandle captureBefore;
    WindowHandle keyTargetBefore = 0;
    bool running = true, accepted = false;
};

}

static __thread Tracking* current;

static MessageWord sideProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2)
{
    if (message == WM_PAINT) {
        Painting painting(window);
        const PelRect all = placeOf(window);
        WinFillRect(painting, &all, systemColor(SYSCLR_ACTIVE));
        return 0;
    }
    if (current && current->handle(message, p1, p2))
        return 1;
    return WinDefWindowProc(window, message, p1, p2);
}

static constinit WindowClass sideClass{.number = CLASS_TRACKFRAME, .procedure = sideProcedure};
ADD_WINDOW_CLASS(sideClass)

Tracking::Tracking(WindowHandle window, TrackInfo& info, WindowHandle follower)
    : window(window), follower(follower), info(info), start(info.track),
      captureBefore(WinQueryCapture(WINDOW_DESKTOP))
{
    if (ownQueue->press.held) { // the pointer may be far from there by now
        grip = ownQueue->press.position;
        WinQueryMsgPos(0, &pointer);
    } else { // nor does a key tell where it is
        WinQueryPointerPos(WINDOW_DESKTOP, &pointer);
        grip = pointer;
    }
    for (WindowHandle& side : sides)
        side =
            WinCreateWindow(WINDOW_DESKTOP, className(static_cast<ClassNumber>(CLASS_TRACKFRAME)),
                            "", WS_SAVEBITS, 0, 0, 0, 0, follower, WINDOW_TOP, 0, nullptr, nullptr);
    current = this;
    keyTargetBefore = setKeyTarget(sides[0]);
}

Tracking::~Tracking()
{
    current = nullptr;
    setKeyTarget(keyTargetBefore);
    WinSetCapture(WINDOW_DESKTOP, WinIsWindow(0, captureBefore) ? captureBefore : 0);
    for (WindowHandle side : sides)
        destroyQuietly(side);
    if (!accepted)
        info.track = start;
}

bool Tracking::run()
{
    follow();
    WinSetCapture(WINDOW_DESKTOP, sides[0]); // now that the host has a window for it, or its owner
    QueueMessage message;
    while (running && WinIsWindow(0, window) && (!follower || WinIsWindow(0, follower))) {
        if (!WinGetMsg(0, &message, 0, 0, 0)) { // the loop outside has to see it too
            WinPostQueueMsg(QUEUE_CURRENT, message.id, message.p1, message.p2);
            break;
        }
        WinDispatchMsg(0, &message);
    }
    if (!accepted && follower) {
        info.track = start;
        show();
    }
    return accepted;
}

bool Tracking::handle(uint32_t message, MessageWord p1, MessageWord p2)
{
    switch (message) {
    case WM_MOUSEMOVE:
        WinQueryMsgPos(0, &pointer);
        follow();
        return true; // the pointer's shape is the caller's
    case WM_BUTTON1UP:
    case WM_BUTTON2UP:
    case WM_BUTTON3UP:
        if (!ownQueue->press.held)
            end(true);
        return true;
    case WM_POINTERLOST: // a dialog has come up, and its end may be long in coming
        end(true);
        for (const WindowHandle side : sides)
            WinShowWindow(side, false);
        return true;
    case WM_CHAR:
        if (!(p1 & KEY_UP))
            moveByKey(highHalf(p2));
        return true;
    default:
        return false;
    }
}

static int32_t toGrid(int32_t distance, int32_t grid)
{
    return grid > 1 ? distance / grid * grid : distance;
}

// Keeps low and high edge between the limits by moving both.
static void keepInside(int32_t& low, int32_t& high, int32_t lowest, int32_t highest)
{
    const int32_t shift = std::max(lowest - low, 0) - std::max(high - highest, 0);
    low += shift;
    high += shift;
}

// Only the tracked edge gives way.
static void keepSize(int32_t& low, int32_t& high, bool movesLow, int32_t smallest, int32_t largest)
{
    const int32_t size = std::clamp(high - low, smallest, std::max(smallest, largest));
    (movesLow ? low : high) = movesLow ? high - size : low + size;
}

void Tracking::follow()
{
    const int32_t dx = toGrid(pointer.x - grip.x, info.cxGrid);
    const int32_t dy = toGrid(pointer.y - grip.y, info.cyGrid);
    const uint32_t edges = info.flags & TF_MOVE;
    PelRect& r = info.track;
    r = start;
    r.left += edges & TF_LEFT ? dx : 0;
    r.right += edges & TF_RIGHT ? dx : 0;
    r.bottom += edges & TF_BOTTOM ? dy : 0;
    r.top += edges & TF_TOP ? dy : 0;

    const PelRect& limit = info.boundary;
    const bool inside = info.flags & TF_INSIDE;
    if (edges == TF_MOVE) {
        if (inside) {
            keepInside(r.left, r.right, limit.left, limit.right);
            keepInside(r.bottom, r.top, limit.bottom, limit.top);
        }
    } else {
        if (inside)
            r = {std::max(r.left, limit.left), std::max(r.bottom, limit.bottom),
                 std::min(r.right, limit.right), std::min(r.top, limit.top)};
        if (edges & (TF_LEFT | TF_RIGHT))
            keepSize(r.left, r.right, edges & TF_LEFT, info.minimum.cx, info.maximum.cx);
        if (edges & (TF_BOTTOM | TF_TOP))
            keepSize(r.bottom, r.top, edges & TF_BOTTOM, info.minimum.cy, info.maximum.cy);
    }
    show();
}

// The pointer stays where it is, maybe at the edge of the screen.
void Tracking::moveByKey(uint32_t key)
{
    const int32_t stepX = std::max({info.cxKeyboard, info.cxGrid, 1});
    const int32_t stepY = std::max({info.cyKeyboard, info.cyGrid, 1});
    const PelPoint gripBefore = grip;
    const PelRect before = info.track;
    switch (key) {
    case VK_ESC:
        return end(false);
    case VK_ENTER:
    case VK_NEWLINE:
        return end(true);
    case VK_LEFT:
        grip.x += stepX;
        break;
    case VK_RIGHT:
        grip.x -= stepX;
        break;
    case VK_UP:
        grip.y -= stepY;
        break;
    case VK_DOWN:
        grip.y += stepY;
        break;
    default:
        return;
    }
    follow();
    if (info.track == before) // at a limit
        grip = gripBefore;
}

void Tracking::show()
{
    const PelRect& r = info.track;
    if (follower)
        WinSetWindowPos(follower, 0, r.left, r.bottom, widthOf(r), heightOf(r),
                        POS_MOVE | POS_SIZE);
    else
        frame(r);
}

// On the desktop, as far as the window's own part that shows there reaches. What lies beyond that
// stays at its edge: a window that is hidden would lose the mouse.
static PelRect keptInSight(WindowHandle window, PelRect place)
{
    CoreLock lock(coreMutex);
    for (const Window* around = findWindow(window); around && around->parent;
         around = around->parent) {
        const PelRect seen = around->shape();
        const auto kept = [](int32_t edge, int32_t low, int32_t high) {
            return std::max(low, std::min(edge, high));
        };
        place = moved(
            {kept(place.left, seen.left, seen.right), kept(place.bottom, seen.bottom, seen.top),
             kept(place.right, seen.left, seen.right), kept(place.top, seen.bottom, seen.top)},
            around->at);
    }
    return place;
}

void Tracking::frame(const PelRect& r)
{
    const int32_t cx = std::max(info.cxBorder, 1), cy = std::max(info.cyBorder, 1);
    const PelRect places[4] = {{r.left, r.bottom, r.right, r.bottom + cy},
                               {r.left, r.top - cy, r.right, r.top},
                               {r.left, r.bottom, r.left + cx, r.top},
                               {r.right - cx, r.bottom, r.right, r.top}};
    for (int i = 0; i < 4; ++i) {
        const PelRect p = keptInSight(window, places[i]);
        WinSetWindowPos(sides[i], WINDOW_TOP, p.left, p.bottom, widthOf(p), heightOf(p),
                        POS_MOVE | POS_SIZE | POS_ORDER | POS_SHOW | POS_NOADJUST);
    }
}

static bool track(WindowHandle window, TrackInfo* info, WindowHandle follower)
{
    if (!info || !WinIsWindow(0, window))
        return fail(WINERR_INVALID_PARAMETER);
    if (!ownQueue)
        return fail(WINERR_NO_QUEUE);
    if (current) // the user has one pointer
        return fail(WINERR_IN_USE);
    Tracking tracking(window, *info, follower);
    return tracking.run();
}

bool WinTrackRect(WindowHandle window, SpaceHandle, TrackInfo* info)
{
    return track(window, info, 0);
}

// Without a button held, by keys, the outline moves: the host then has no reason to tell us about a
// pointer outside our windows.
bool trackWindow(WindowHandle window, TrackInfo& info)
{
    const bool follows = WinGetKeyState(WINDOW_DESKTOP, VK_BUTTON1) && WinIsWindowShowing(window);
    return track(WinQueryWindow(window, QW_PARENT), &info, follows ? window : 0);
}

static bool isHeld() { return WinGetKeyState(WINDOW_DESKTOP, VK_BUTTON1); }

bool trackByHost(WindowHandle window, uint32_t edges)
{
    {
        CoreLock lock(coreMutex);
        const Window* target = findWindow(window);
        if (!target || !target->host || !ownQueue || !ownQueue->press.held ||
            !target->host->letUserTrack(edges, ownQueue->press.position))
            return false;
    }
    QueueMessage message;
    while (isHeld() && WinIsWindow(0, window)) {
        if (!WinGetMsg(0, &message, 0, 0, 0)) { // the loop outside has to see it too
            WinPostQueueMsg(QUEUE_CURRENT, message.id, message.p1, message.p2);
            break;
        }
        WinDispatchMsg(0, &message);
    }
    return true;
}
