#include "platform/window/windows/positions.h"
#include "platform/graphics/errors.h"
#include "platform/window/frames.h"
#include "platform/window/painting/painting.h"
#include "platform/window/painting/spaces.h"
#include "platform/window/windows/focus.h"
#include "platform/window/windows/switchlist.h"
#include <algorithm>
#include <atomic>
#include <string.h>

// p2 of WM_WINDOWPOSCHANGED when the window changed its record in WM_ADJUSTWINDOWPOS.
constexpr uint32_t POSCHANGED_ADJUSTED = 1;

int32_t inLimits(int32_t coordinate)
{
    return std::clamp(coordinate, -COORDINATE_LIMIT, +COORDINATE_LIMIT);
}

WindowPosition describe(const Window& window)
{
    return {0,
            window.size.cy,
            window.size.cx,
            window.at.y,
            window.at.x,
            window.above ? window.above->handle : WINDOW_TOP,
            window.handle,
            {0, 0}};
}

void uncover(Window& parent, const PelRect& rectangle)
{
    if (&parent != &desktop() || !screen().host) // the host sees to its own screen
        invalidate(parent, Area(rectangle), true);
}

bool raiseToTop(Window& window, bool isByHost)
{
    if (!window.above)
        return false;
    Window& parent = *window.parent;
    unlink(window);
    link(window, parent, nullptr);
    if (!window.host)
        invalidateAll(window);
    else if (!isByHost)
        window.host->moveToTop();
    placeSpaces();
    return true;
}

// Frames and programs' own classes are the host's windows like any other. Menus, fly-over texts and
// the like belong to one of those and come and go by themselves.
static bool isManaged(const Window& window)
{
    return !window.has(WS_SAVEBITS) && (window.kind->number == CLASS_FRAME || !window.kind->number);
}

static bool isDialog(const Window& window)
{
    uint16_t flags = 0;
    if (window.kind->number == CLASS_FRAME)
        memcpy(&flags, &window.words[QWS_FLAGS], sizeof flags);
    return flags & FF_DIALOGBOX;
}

PelRect restorePlaceOf(const Window& frame)
{
    if (frame.kind->number != CLASS_FRAME)
        return {};
    const auto word = [&](WindowWord index) {
        int16_t value;
        memcpy(&value, &frame.words[index], sizeof value);
        return value;
    };
    const int32_t x = word(QWS_XRESTORE), y = word(QWS_YRESTORE);
    return {x, y, x + word(QWS_CXRESTORE), y + word(QWS_CYRESTORE)};
}

static HostRole roleOf(const Window& window)
{
    return !isManaged(window) ? HostRole::popup
           : isDialog(window) ? HostRole::dialog
                              : HostRole::frame;
}

bool isAwayAlone(const Window& window)
{
    return window.minimized && (window.has(WS_MINIMIZED) || window.isPutAway);
}

void tellHostOfOwned(Window& owner)
{
    for (Window* window = desktop().bottomChild; window; window = window->above) {
        Window* its = findWindow(window->owner);
        if (window == &owner || !window->host || !its || &topLevelAround(*its) != &owner ||
            isAwayAlone(*window))
            continue;
        window->host->setOwner(*owner.host);
        if (window->appears() || !screen().host->hasManager()) // some bring back what is to rise
            window->host->moveToTop();
    }
}

void showOnHost(Window& window)
{
    Host* host = screen().host;
    if (!host || window.parent != &desktop())
        return;
    if (!window.host && window.has(WS_VISIBLE)) {
        Window* owner = findWindow(window.owner);
        window.host = host->makeWindow(window.handle, window.inParent(), roleOf(window),
                                       owner ? topLevelAround(*owner).host.get() : nullptr);
        window.host->setTitle(window.text);
        tellHostWhetherModal(window);
        window.host->setEnabled(!window.has(WS_DISABLED));
        window.host->setMinimized(window.minimized);
        window.host->setMaximized(window.has(WS_MAXIMIZED));
        window.host->setListed(window.kind->number != CLASS_FRAME || isListed(window.handle));
    }
    const bool isKnown = window.has(WS_VISIBLE) || window.isPutAway;
    if (window.host && window.host->show(isKnown) && isKnown)
        tellHostOfOwned(window);
}

Window* siblingInFront(const Window& parent, WindowHandle behind)
{
    if (behind == WINDOW_TOP)
        return nullptr;
    Window* front = findWindow(behind);
    return front && front->parent == &parent ? front : parent.bottomChild;
}

static bool changesOrder(const Window& window, WindowHandle behind)
{
    const Window* front = siblingInFront(*window.parent, behind);
    return front != &window && front != window.above;
}

static bool mayShow(const Window& window)
{
    return !window.parent->data || window.parent->data->showsChild(window.handle);
}

static uint32_t realChanges(const Window& window, const WindowPosition& wanted)
{
    uint32_t changes = 0;
    if (wanted.flags & POS_SIZE && (wanted.cx != window.size.cx || wanted.cy != window.size.cy))
        changes |= POS_SIZE;
    if (wanted.flags & POS_MOVE && (wanted.x != window.at.x || wanted.y != window.at.y))
        changes |= POS_MOVE;
    if (wanted.flags & POS_ORDER && changesOrder(window, wanted.behind))
        changes |= POS_ORDER;
    const bool show = wanted.flags & POS_SHOW, hide = wanted.flags & POS_HIDE;
    if (show && !window.has(WS_VISIBLE) && mayShow(window))
        changes |= POS_SHOW;
    if (hide && !show && window.has(WS_VISIBLE))
        changes |= POS_HIDE;
    return changes;
}

static void reorder(Window& window, WindowHandle behind, bool isByHost)
{
    Window& parent = *window.parent;
    Window* front = siblingInFront(parent, behind);
    unlink(window);
    link(window, parent, front);
    if (!window.host || isByHost)
        return;
    if (behind == WINDOW_BOTTOM)
        return window.host->moveToBottom();
    while (front && !(front->host && front->appears() && isManaged(*front)))
        front = front->above;
    front ? window.host->moveBehind(*front->host) : window.host->moveToTop();
}

// For one that is at that end of the program's windows already: others' may lie there, too.
static void passOtherPrograms(const Window& window, WindowHandle behind)
{
    if (window.host && behind == WINDOW_TOP)
        window.host->moveToTop();
    if (window.host && behind == WINDOW_BOTTOM)
        window.host->moveToBottom();
}

void endPauses(Window& window)
{
    window.updatesOff = false;
    for (Window* child = window.topChild; child; child = child->below)
        endPauses(*child);
}

static void change(Window& window, uint32_t changes, const WindowPosition& wanted)
{
    const PelRect before = window.inParent();
    const bool covered = window.has(WS_VISIBLE);
    if (changes & POS_MOVE)
        window.at = {wanted.x, wanted.y};
    if (changes & POS_SIZE)
        window.size = {wanted.cx, wanted.cy};
    if (changes & POS_ORDER)
        reorder(window, wanted.behind, wanted.flags & POS_BY_HOST);
    if (changes & POS_SHOW) {
        window.style |= WS_VISIBLE;
        endPauses(window);
    }
    if (changes & POS_HIDE) {
        window.style &= ~WS_VISIBLE;
        forgetUpdates(window);
    }

    if (window.host && changes & (POS_MOVE | POS_SIZE))
        window.host->place(window.inParent());
    if (changes & (POS_SHOW | POS_HIDE))
        showOnHost(window);
    if (covered)
        uncover(*window.parent, before);
    if (!window.host || changes & (POS_SIZE | POS_SHOW))
        invalidateAll(window);
    placeSpaces();
}

namespace {

struct Change
{
    WindowPosition records[2]; // new, old
    uint32_t adjusted;
};

}

// The window may change the record; its handle and the caller's wish not to be asked stay.
static bool adjust(WindowPosition& wanted)
{
    if (wanted.flags & POS_NOADJUST)
        return false;
    WindowPosition asked = wanted;
    WinSendMsg(wanted.window, WM_ADJUSTWINDOWPOS, reinterpret_cast<MessageWord>(&wanted), 0);
    wanted.window = asked.window;
    return memcmp(&asked, &wanted, sizeof asked);
}

static void putInLimits(WindowPosition& wanted)
{
    wanted.x = inLimits(wanted.x);
    wanted.y = inLimits(wanted.y);
    wanted.cx = std::max(inLimits(wanted.cx), 0);
    wanted.cy = std::max(inLimits(wanted.cy), 0);
}

// For a window that is visible already. Showing ends a pause of updates; and a program may have set
// the bit in the style word, which alone shows nothing.
static void showAgain(Window& window)
{
    showOnHost(window);
    if (!window.updatesOff)
        return;
    endPauses(window);
    placeSpaces();
    invalidateAll(window);
}

// Where the host has the window by now, so that it isn't asked for anything.
static void takeFromHost(WindowPosition& wanted, const Window& window)
{
    const PelRect r = window.host ? window.host->where : window.inParent();
    wanted.x = r.left;
    wanted.y = r.bottom;
    wanted.cx = widthOf(r);
    wanted.cy = heightOf(r);
}

static void apply(WindowPosition wanted, std::vector<Change>& changes)
{
    putInLimits(wanted);
    const bool adjusted = adjust(wanted);
    putInLimits(wanted);

    CoreLock lock(coreMutex);
    Window* window = findWindow(wanted.window);
    if (!window || !window->queue)
        return;
    if (wanted.flags & POS_BY_HOST)
        takeFromHost(wanted, *window);
    if (wanted.flags & POS_SHOW && window->has(WS_VISIBLE))
        showAgain(*window);
    uint32_t flags = realChanges(*window, wanted);
    if (wanted.flags & POS_ORDER && !(flags & POS_ORDER) && !(wanted.flags & POS_BY_HOST))
        passOtherPrograms(*window, wanted.behind);
    if (!flags)
        return;
    WindowPosition before = describe(*window);
    change(*window, flags, wanted);
    WindowPosition now = describe(*window);
    now.flags = flags | (wanted.flags & POS_NOADJUST);
    changes.push_back({{now, before}, adjusted ? POSCHANGED_ADJUSTED : 0});
}

// What fills its parent goes on doing so, unless the parent has given it another place. Other
// frames keep their title bars in sight: they give way to the upper edge, and come back with it.
static PelRect placeInResized(Window& frame, const WindowPosition& now,
                              const WindowPosition& before)
{
    const PelSize size = frame.size;
    if (frame.has(WS_MAXIMIZED) && !frame.at.x && !frame.at.y && size.cx == before.cx &&
        size.cy == before.cy)
        return {0, 0, now.cx, now.cy};
    const bool isLowered = frame.at.y == frame.lowered.to;
    if (!now.cy || (!isLowered && frame.at.y + size.cy > before.cy))
        return frame.inParent();
    const int32_t usual = isLowered ? frame.lowered.from : frame.at.y;
    frame.lowered = {usual, std::min(usual, now.cy - size.cy)};
    return moved(frame.inside(), {frame.at.x, frame.lowered.to});
}

static void fitFramesInside(const WindowPosition& now, const WindowPosition& before)
{
    std::vector<WindowPosition> places;
    {
        CoreLock lock(coreMutex);
        const Window* parent = findWindow(now.window);
        for (Window* child = parent ? parent->topChild : nullptr; child; child = child->below) {
            if (child->kind->number != CLASS_FRAME)
                continue;
            const PelRect place = placeInResized(*child, now, before);
            if (place != child->inParent())
                places.push_back(positionAt(place, child->handle));
        }
    }
    if (!places.empty())
        WinSetMultWindowPos(0, places.data(), static_cast<uint32_t>(places.size()));
}

static void tell(Change& change)
{
    const WindowPosition now = change.records[0];
    if (now.flags & (POS_SHOW | POS_HIDE))
        WinSendMsg(now.window, WM_SHOW, now.flags & POS_SHOW ? 1 : 0, 0);
    WinSendMsg(now.window, WM_WINDOWPOSCHANGED, reinterpret_cast<MessageWord>(change.records),
               change.adjusted);
    if (now.flags & POS_SIZE) {
        MessageWord size = halves(now.cx, now.cy);
        WinSendMsg(now.window, WM_SIZE, size, size);
        fitFramesInside(now, change.records[1]);
    }
}

namespace {
// Whoever is done leaves the memory to the next: for many windows, fresh memory takes as long as
// all the rest.
class Changes
{
public:
    Changes() : own(spare.exchange(nullptr))
    {
        if (!own)
            own = std::make_unique<std::vector<Change>>();
    }
    ~Changes()
    {
        own->clear();
        delete spare.exchange(own.release());
    }
    Changes(const Changes&) = delete;
    Changes& operator=(const Changes&) = delete;
    std::vector<Change>& operator*() const { return *own; }

private:
    static inline constinit std::atomic<std::vector<Change>*> spare;
    std::unique_ptr<std::vector<Change>> own;
};
}

static void placeListIn(WindowHandle around, bool staysOpen)
{
    WindowHandle comboBox = 0;
    {
        CoreLock lock(coreMutex);
        const Window* list = findWindow(inputFocus.capture); // it holds the pointer
        const Window* box = list && list->parent == &desktop() ? findWindow(list->owner) : nullptr;
        const Window* outer = findWindow(around);
        if (box && box->kind && box->kind->number == CLASS_COMBOBOX && outer &&
            contains(*outer, *box))
            comboBox = box->handle;
    }
    if (comboBox)
        WinSendMsg(comboBox, CBM_SHOWLIST, staysOpen, 0);
}

void closeListIn(WindowHandle around) { placeListIn(around, false); }

static void applyAll(const WindowPosition* positions, uint32_t count)
{
    const Changes memory;
    std::vector<Change>& changes = *memory;
    changes.reserve(count);
    for (uint32_t i = 0; i < count; ++i)
        apply(positions[i], changes);
    for (Change& change : changes)
        tell(change);
    for (const Change& change : changes) {
        if (change.records[0].flags & POS_MOVE)
            placeListIn(change.records[0].window, positions->flags & POS_BY_HOST);
        if (change.records[0].flags & POS_HIDE)
            leaveHidden(change.records[0].window);
        if (change.records[0].flags & POS_SHOW && !endInterruption())
            offerFocusTo(change.records[0].window);
    }
    paintAtOnce();
}

static bool areAlive(const WindowPosition* positions, uint32_t count)
{
    CoreLock lock(coreMutex);
    return std::all_of(positions, positions + count, [](const WindowPosition& position) {
        const Window* window = findWindow(position.window);
        return window && window->queue;
    });
}

bool WinSetMultWindowPos(AnchorBlock, const WindowPosition* positions, uint32_t count)
{
    if (!positions && count)
        return fail(WINERR_INVALID_PARAMETER);
    if (!areAlive(positions, count))
        return fail(WINERR_INVALID_WINDOW);
    applyAll(positions, count);
    return true;
}

bool WinSetWindowPos(WindowHandle window, WindowHandle behind, int32_t x, int32_t y, int32_t cx,
                     int32_t cy, uint32_t flags)
{
    const WindowPosition position{flags, cy, cx, y, x, behind, window, {0, 0}};
    return WinSetMultWindowPos(0, &position, 1);
}

void followHost(WindowHandle topLevel)
{
    const WindowPosition position{.flags = POS_MOVE | POS_SIZE | POS_NOADJUST | POS_BY_HOST,
                                  .window = topLevel};
    applyAll(&position, 1);
}

// True when there is nothing to tell the window.
static bool isShownAs(WindowHandle window, bool show)
{
    CoreLock lock(coreMutex);
    Window* target = findWindow(window);
    if (!target || !target->queue || target->has(WS_VISIBLE) != show)
        return false;
    if (show)
        showAgain(*target);
    return true;
}

bool WinShowWindow(WindowHandle window, bool show)
{
    if (isShownAs(window, show)) {
        if (!show) // its program wants it to be gone for good
            putAway(window, false);
        paintAtOnce();
        return true;
    }
    return WinSetWindowPos(window, 0, 0, 0, 0, 0, show ? POS_SHOW : POS_HIDE);
}

void setWindowPart(WindowHandle window, const PelRect* part)
{
    {
        CoreLock lock(coreMutex);
        Window* target = findWindow(window);
        if (!target || !target->parent)
            return;
        const PelRect before = target->shapeInParent();
        target->part = part ? std::optional(*part) : std::nullopt;
        if (target->has(WS_VISIBLE))
            uncover(*target->parent, before);
        invalidateAll(*target);
        placeSpaces();
    }
    paintAtOnce();
}

bool WinQueryWindowPos(WindowHandle window, WindowPosition* position)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    if (!target || !position)
        return fail(WINERR_INVALID_WINDOW);
    *position = describe(*target);
    position->flags = POS_SIZE | POS_MOVE | (target->has(WS_VISIBLE) ? POS_SHOW : POS_HIDE);
    return true;
}

bool WinQueryWindowRect(WindowHandle window, PelRect* rectangle)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    if (!target || !rectangle)
        return fail(WINERR_INVALID_WINDOW);
    *rectangle = target->inside();
    return true;
}

bool WinIsWindowVisible(WindowHandle window)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    return target && isVisible(*target);
}

bool WinIsWindowShowing(WindowHandle window)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    return target && isShowing(*target);
}

bool WinMapWindowPoints(WindowHandle from, WindowHandle to, PelPoint* points, int32_t count)
{
    CoreLock lock(coreMutex);
    const Window* source = findWindow(from);
    const Window* target = findWindow(to);
    if (!source || !target || (!points && count > 0))
        return fail(WINERR_INVALID_WINDOW);
    const PelPoint a = originOnDesktop(*source), b = originOnDesktop(*target);
    for (int32_t i = 0; i < count; ++i) {
        const PelPoint point = bounded(points[i]);
        points[i] = {point.x + a.x - b.x, point.y + a.y - b.y};
    }
    return true;
}

static const Window* deepestAt(const Window& window, PelPoint point, bool deeper)
{
    for (const Window* child = window.topChild; child; child = child->below)
        if (child->covers(point))
            return deeper ? deepestAt(*child, {point.x - child->at.x, point.y - child->at.y}, true)
                          : child;
    return &window;
}

WindowHandle WinWindowFromPoint(WindowHandle window, const PelPoint* point, bool children)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    if (!target || !point)
        return fail(WINERR_INVALID_WINDOW);
    const Window* found = deepestAt(*target, *point, children);
    // Monitors that were added since the program began lie outside the desktop's own area.
    const bool isOnNewMonitor = target == &desktop() && found != target;
    return isOnNewMonitor || isInside(target->shape(), *point) ? found->handle : 0;
}
