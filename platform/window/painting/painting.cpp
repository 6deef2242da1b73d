/*
 * Keeps for each window the area that is still to be painted and turns it into paint messages. An
 * invalidated area is clipped to what shows, spread over the window and those inside it, and
 * stored in their update areas, while updateBelow marks the path from the root down to them. The
 * search for the next window follows that mark, and the area stays until WinBeginPaint takes it or
 * it is validated. Synchronous windows go on a list in their queue, which paintAtOnce works off
 * once the lock is free.
 */
#include "platform/window/painting/painting.h"
#include "platform/graphics/errors.h"
#include "platform/window/painting/spaces.h"

// A pause holds for everything inside the paused window, so the whole chain of parents counts.
static bool isPaused(const Window& window)
{
    for (const Window* w = &window; w; w = w->parent)
        if (w->updatesOff || w->creating)
            return true;
    return false;
}

static bool mayPaint(const Window& window)
{
    return !window.update.empty() && isShowing(window) && !isPaused(window);
}

static void addUpdate(Window& window, const Area& area)
{
    if (window.silent)
        return;
    // A window that turned its updates off during its own paint message collects new areas apart.
    // WinBeginPaint still takes them in, and endPaintMessage drops what is left.
    bool pausedInPaint = window.painting && window.updatesOff;
    (pausedInPaint ? window.pausedUpdate : window.update).add(area);
    // A marked window has marked parents all the way up, so the walk can stop at the first mark.
    // Clearing a mark while a child still has one would break this and hide the child from the
    // search.
    for (Window* w = &window; w && !w->updateBelow; w = w->parent)
        w->updateBelow = true;

    // Another thread paints its own windows and only has to be woken. A window already in its
    // paint message is not listed, or it would be painted again from within.
    if (window.queue != ownQueue)
        wake(*window.queue);
    else if (window.has(WS_SYNCPAINT) && !window.painting)
        ownQueue->paintAtOnce.push_back(window.handle);
}

// The area is in the window's own coordinates and is trimmed before it is recorded. A window
// without a queue gets no message: its ground is filled at once.
static void spread(Window& window, Area& area, bool children)
{
    area.intersect(Area(window.shape()));
    if (area.empty())
        return;
    if (window.queue)
        addUpdate(window, area);
    else
        paintDesktop(area);

    const PelRect bounds = area.bounds();
    for (Window* child = window.topChild; child; child = child->below) {
        // Without children asked for, only those that the window draws under are reached, since
        // its painting would spoil them. Below such a child everything is included.
        if (!child->appears() || (!children && !window.drawsUnder(*child)) ||
            isEmpty(intersect(bounds, child->shapeInParent())))
            continue;
        Area part = area;
        // Into the child's coordinates: with the child at {10, 20}, the point {15, 25} becomes {5,
        // 5}.
        part.move({-child->at.x, -child->at.y});
        spread(*child, part, true);
    }
}

// What the windows around it let show.
static PelRect shownPart(const Window& window)
{
    PelRect part = window.shape();
    // With the window at {10, 20} and its parent at {5, 5}, the corner is {-10, -20} for the
    // parent and {-15, -25} for the one around that.
    PelPoint corner{}; // of the parent, from the window's own
    for (const Window* w = &window; w->parent && w->parent->queue; w = w->parent) {
        corner = {corner.x - w->at.x, corner.y - w->at.y};
        part = intersect(part, moved(w->parent->shape(), corner));
    }
    return part;
}

void invalidate(Window& window, Area area, bool children)
{
    if (!isShowing(window))
        return;
    // What a see-through window no longer covers is for the one behind it to paint.
    Window* painter = &window;
    // Each step trims to the see-through window and moves the area into its parent's coordinates.
    // One that is in its paint message keeps the area for itself.
    while (painter->isSeeThrough() && !painter->painting && painter->parent->queue) {
        area.intersect(Area(painter->shape()));
        area.move(painter->at);
        painter = painter->parent;
    }
    area.intersect(Area(shownPart(*painter)));
    spread(*painter, area, children);
}

// Unmarked branches are skipped. The parents keep their marks, which the next fruitless search
// lowers if nothing else is left there.
void forgetUpdates(Window& window)
{
    if (!window.updateBelow)
        return;
    window.updateBelow = false;
    window.update.clear();
    for (Window* child = window.topChild; child; child = child->below)
        forgetUpdates(*child);
}

// What was to be painted may have moved out of sight: only what shows now counts.
void invalidateAll(Window& window)
{
    // A hidden window keeps its updates, as invalidate would add nothing in their place.
    if (isShowing(window))
        forgetUpdates(window);
    invalidate(window, Area(window.inside()), true);
}

// Paints asked for during a pause were taken off the list without effect, so they must be listed
// again when it ends.
void wantPaintAtOnce(Window& window)
{
    if (!window.updateBelow)
        return;
    if (window.has(WS_SYNCPAINT) && window.queue == ownQueue && !window.update.empty())
        ownQueue->paintAtOnce.push_back(window.handle);
    for (Window* child = window.topChild; child; child = child->below)
        wantPaintAtOnce(*child);
}

static int paintMessages = 0; // that threads are in
bool isPainting() { return paintMessages > 0; }

void beginPaintMessage(Window& window)
{
    ++paintMessages;
    // Paint messages can nest, so this is a depth: only the outermost one changes how the spaces
    // draw.
    if (++window.painting == 1)
        tellSpacesOfPainting(window);
}

// What the windows around it have been told to paint meanwhile covers the window, which then comes
// once more.
void endPaintMessage(Window& window)
{
    --paintMessages;
    if (--window.painting > 0)
        return;
    window.pausedUpdate.clear();
    tellSpacesOfPainting(window);
    PelPoint corner{}; // of the one around it, from the window's own
    for (const Window* w = &window; w->parent && w->parent->queue == window.queue; w = w->parent) {
        corner = {corner.x - w->at.x, corner.y - w->at.y};
        if (w->parent->update.empty() || !w->parent->drawsUnder(*w))
            continue;
        // The parent's pending area, moved into this window's coordinates. The parent will draw
        // there later, so the window and its children must follow.
        Area covered = w->parent->update;
        covered.move(corner);
        spread(window, covered, true);
    }
}

// Parents first, children from the bottom up, on from the one that was painted last. One that had
// its turn in this round comes again when all others had theirs.
static Window* nextToPaint(Window& window, const MessageQueue& queue, const MessageFilter& filter,
                           Window*& again)
{
    // The marks stay in place here, so the branch is found again once it shows or its pause ends.
    if (!window.updateBelow || !window.appears() || window.updatesOff || window.creating)
        return nullptr;
    if (window.queue == &queue && !window.update.empty() &&
        filter.accepts(window.handle, WM_PAINT)) {
        // A window not yet painted in this round wins at once. The first one that was is only
        // remembered, in case the search finds no other.
        if (window.paintRound != queue.paintRound)
            return &window;
        if (!again)
            again = &window;
    }

    bool somethingLeft = !window.update.empty();
    // The remembered child counts only within the round that set it; otherwise the walk begins at
    // the bottom.
    const bool goesOn = window.paintedChild && window.searchRound == queue.paintRound;
    Window* const start = goesOn ? window.paintedChild : window.bottomChild;
    // Goes round once: with A, B, C from the bottom up and B as the start, the order is B, C, A.
    for (Window* child = start; child;) {
        if (Window* next = nextToPaint(*child, queue, filter, again)) {
            window.paintedChild = child;
            window.searchRound = queue.paintRound;
            return next;
        }
        // Read after the child's own search, which may just have lowered its mark.
        somethingLeft |= child->updateBelow;
        child = child->above ? child->above : window.bottomChild;
        if (child == start)
            break;
    }
    // Reached only when nothing in here could be returned at once. The mark stays for windows of
    // other queues, filtered ones and paused ones.
    window.updateBelow = somethingLeft;
    return nullptr;
}

Window* findPaint(MessageQueue& queue, const MessageFilter& filter, QueueMessage& message)
{
    Window* again = nullptr;
    Window* window = nextToPaint(desktop(), queue, filter, again);
    if (!window)
        window = again;
    // The update area is left alone, so the window is found again until it is validated or begins
    // to paint.
    if (window)
        message = {window->handle, WM_PAINT, 0, 0, 0, inputFocus.pointer};
    return window;
}

// Looks at windows of all queues and, unlike nextToPaint, changes no marks.
static bool waitsForPaint(const Window& window)
{
    if (!window.updateBelow || !window.appears() || window.updatesOff || window.creating)
        return false;
    if (window.queue && !window.update.empty())
        return true;
    for (const Window* child = window.topChild; child; child = child->below)
        if (waitsForPaint(*child))
            return true;
    return false;
}

bool isPaintDue() { return waitsForPaint(desktop()); }

// Takes a handle and checks everything anew, because a procedure called before may have painted,
// hidden or destroyed the window.
static void paint(WindowHandle handle)
{
    CoreLock lock(coreMutex);
    Window* window = findWindow(handle);
    if (window && window->queue == ownQueue && !window->painting && mayPaint(*window))
        callProcedure(lock, *window, WM_PAINT, 0, 0);
}

// Those around the window that would paint over it afterwards, or are to paint at once too.
static void paintAround(WindowHandle handle)
{
    std::vector<WindowHandle> around;
    {
        CoreLock lock(coreMutex);
        const Window* window = findWindow(handle);
        for (const Window* w = window; w && w->parent && w->parent->queue; w = w->parent)
            if (w->parent->drawsUnder(*w) || w->parent->has(WS_SYNCPAINT))
                around.push_back(w->parent->handle);
    }
    // Collected from the inside out, painted from the outside in, so that no parent draws over a
    // finished child.
    for (size_t i = around.size(); i-- > 0;)
        paint(around[i]);
}

static void paintWithChildren(WindowHandle handle)
{
    paint(handle);
    // Read after the window's own paint, which may have invalidated children. Handles survive the
    // release of the lock, pointers need not.
    std::vector<WindowHandle> children;
    {
        CoreLock lock(coreMutex);
        const Window* window = findWindow(handle);
        for (const Window* c = window ? window->bottomChild : nullptr; c; c = c->above)
            if (c->updateBelow)
                children.push_back(c->handle);
    }
    for (WindowHandle child : children)
        paintWithChildren(child);
}

// The lock must not be held here, since each paint takes it.
void paintAtOnce()
{
    while (ownQueue && !ownQueue->paintAtOnce.empty()) {
        WindowHandle window = ownQueue->paintAtOnce.back();
        // Taken off before painting, as procedures may add entries meanwhile and a later pop would
        // lose one of those. A second entry for a painted window does nothing.
        ownQueue->paintAtOnce.pop_back();
        paintAround(window);
        paint(window);
    }
}

void repaint(WindowHandle window)
{
    {
        CoreLock lock(coreMutex);
        if (Window* target = findWindow(window))
            invalidateAll(*target);
    }
    paintAtOnce();
}

void showDrawings()
{
    if (!ownQueue || !ownQueue->drew || !screen().host)
        return;
    CoreLock lock(coreMutex);
    // While a space is open, drawing can go on without further notice, so the next call has to
    // present again.
    ownQueue->drew = hasOpenSpaces();
    screen().host->notePresenting();
    for (Window* top = desktop().topChild; top; top = top->below)
        if (top->host)
            top->host->present();
}

bool WinUpdateWindow(WindowHandle window)
{
    {
        CoreLock lock(coreMutex);
        Window* target = findWindow(window);
        if (!target)
            return fail(WINERR_INVALID_WINDOW);
        // Only the owner's thread may run the window's procedure, so the request goes there.
        if (target->queue && target->queue != ownQueue)
            return requestFromOwner(lock, *target, REQUEST_UPDATE);
    }
    paintAround(window);
    paintWithChildren(window);
    return true;
}

static Area areaOrAll(const Window& window, const PelRect* rectangle)
{
    return Area(rectangle ? bounded(*rectangle) : window.inside());
}

bool WinInvalidateRect(WindowHandle window, const PelRect* rectangle, bool children)
{
    {
        CoreLock lock(coreMutex);
        Window* target = findWindow(window);
        if (!target)
            return fail(WINERR_INVALID_WINDOW);
        invalidate(*target, areaOrAll(*target, rectangle), children);
    }
    paintAtOnce();
    return true;
}

bool showsParent(WindowHandle window)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    return target && target->isSeeThrough();
}

// Leaves updateBelow set even if nothing remains; nextToPaint lowers it on its next way through.
static void validate(Window& window, const Area& area, bool children)
{
    window.update.cutOut(area);
    window.pausedUpdate.cutOut(area);
    if (!children)
        return;
    for (Window* child = window.topChild; child; child = child->below) {
        Area part = area;
        part.move({-child->at.x, -child->at.y});
        validate(*child, part, true);
    }
}

bool WinValidateRect(WindowHandle window, const PelRect* rectangle, bool children)
{
    CoreLock lock(coreMutex);
    Window* target = findWindow(window);
    if (!target)
        return fail(WINERR_INVALID_WINDOW);
    validate(*target, areaOrAll(*target, rectangle), children);
    return true;
}

static Area wholeUpdate(const Window& window)
{
    Area area = window.update;
    area.add(window.pausedUpdate);
    return area;
}

static PelRect boundsOf(const Area& area) { return area.empty() ? PelRect{} : area.bounds(); }

bool WinQueryUpdateRect(WindowHandle window, PelRect* rectangle)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    if (!target || !rectangle)
        return fail(WINERR_INVALID_WINDOW);
    *rectangle = boundsOf(wholeUpdate(*target));
    return true;
}

bool WinQueryUpdateRegion(WindowHandle window, RegionHandle region)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    if (!target)
        return fail(WINERR_INVALID_WINDOW);
    return setRegionShape(region, wholeUpdate(*target).get()) || fail(GPIERR_INVALID_REGION);
}

SpaceHandle WinBeginPaint(WindowHandle window, SpaceHandle, PelRect* rectangle)
{
    CoreLock lock(coreMutex);
    Window* target = findWindow(window);
    if (!target)
        return fail(WINERR_INVALID_WINDOW);
    // Taken before both areas are cleared, for it limits the space and is reported to the caller.
    Area area = wholeUpdate(*target);
    target->update.clear();
    target->pausedUpdate.clear();
    if (rectangle)
        *rectangle = boundsOf(area);
    return openWindowSpace(*target, &area);
}

bool WinEnableWindowUpdate(WindowHandle window, bool enable)
{
    {
        CoreLock lock(coreMutex);
        Window* target = findWindow(window);
        if (!target || !target->queue)
            return fail(WINERR_INVALID_WINDOW);
        if (target->updatesOff == !enable)
            return true;
        target->updatesOff = !enable;
        // A paused window draws nowhere, so open spaces must lose or regain their place.
        placeSpaces();
        if (enable)
            wantPaintAtOnce(*target);
        // What was invalidated during the pause was passed over by the search, so the owner has to
        // look again.
        if (enable && target->queue != ownQueue)
            wake(*target->queue);
    }
    paintAtOnce();
    return true;
}
