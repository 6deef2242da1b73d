/*
 * Opens the spaces through which windows are drawn and keeps each one pointed at the right part of
 * the right picture. For a window it walks outwards to the nearest one with a picture, summing up
 * the offset and cutting off what is covered. The result goes into a place shared with the open
 * space, so placeSpaces can move or blank it while the space is in use. Releasing a space takes it
 * off the list before it is closed.
 */
#include "platform/window/painting/spaces.h"
#include "platform/graphics/errors.h"
#include "platform/window/drawing.h"
#include "platform/window/messages/delivery.h"
#include "platform/window/painting/presparams.h"
#include <algorithm>

namespace {

// Which bits of the style count for as long as a space is open.
constexpr uint32_t CLIP_STYLES = WS_CLIPCHILDREN | WS_CLIPSIBLINGS | WS_PARENTCLIP;

struct OpenSpace
{
    SpaceHandle space;
    // A handle, since the window may die before the space is closed; the place then leads nowhere.
    WindowHandle window;
    // Fixed at opening, so a later change of the window's style does not alter its open spaces.
    uint32_t clipStyle;
    std::shared_ptr<WindowPlace> place;
    bool isOfScreen = false; // the window's part in a space of the whole screen
};

std::vector<OpenSpace>& openSpaces()
{
    // Never destroyed, so it can still be used while the program's static objects are being torn
    // down.
    static std::vector<OpenSpace>& only = *new std::vector<OpenSpace>;
    return only;
}

// Where a window draws at the moment.
struct Placement
{
    std::shared_ptr<Surface> surface; // null: nowhere
    // The window's lower left corner in the picture. Heights count upwards.
    PelPoint origin{};
    Area visible;
};

}

static bool isFrame(const Window& window)
{
    return window.kind && window.kind->number == CLASS_FRAME;
}

// The siblings in front, in the parent's coordinates.
static void cutOutSiblings(Area& area, const Window& window, bool onlyFrames = false)
{
    // The area must already be in the parent's coordinates, as the siblings' shapes are.
    for (const Window* front = window.above; front; front = front->above)
        if (front->appears() && (!onlyFrames || isFrame(*front)))
            area.cutOut(Area(front->shapeInParent()));
}

static bool hasPicture(const Window& window)
{
    return window.host || (&window == &desktop() && screen().surface);
}

// Meant for windows that pass hasPicture: for others without a host it gives the screen's surface,
// which may be null.
static const std::shared_ptr<Surface>& pictureOf(const Window& window)
{
    return window.host ? window.host->surface : screen().surface;
}

// From the window outwards to the one whose picture it lies in, cutting off what does not show.
static Placement placementOf(const Window& window, uint32_t clipStyle)
{
    Placement placement;
    if (!isShowing(window) || window.updatesOff)
        return placement;
    const Window* around = &window;
    // Such a window draws over its parent's whole area: the walk starts at the parent, and the
    // window's position there becomes the first offset.
    const bool byParent = clipStyle & WS_PARENTCLIP && window.parent && window.parent->queue;
    if (byParent) {
        around = window.parent;
        placement.origin = window.at;
        clipStyle = around->style;
    }
    placement.visible = Area(around->shape());
    // See-through children are not cut out, so what is drawn beneath them stays visible.
    if (clipStyle & WS_CLIPCHILDREN && !byParent)
        for (const Window* child = window.topChild; child; child = child->below)
            if (child->appears() && !child->isSeeThrough())
                placement.visible.cutOut(Area(child->shapeInParent()));

    while (!hasPicture(*around)) {
        // One paused window on the way out is enough to stop all drawing inside it.
        if (around->updatesOff || !around->parent)
            return {};
        // The move comes first, because the siblings and the parent's shape are both in the
        // parent's coordinates.
        placement.visible.move(around->at);
        placement.origin = {placement.origin.x + around->at.x, placement.origin.y + around->at.y};
        if (clipStyle & WS_CLIPSIBLINGS || around->parent == &desktop())
            cutOutSiblings(placement.visible, *around);
        else if (isFrame(*around->parent)) // its client or title bar
            cutOutSiblings(placement.visible, *around, true);
        around = around->parent;
        clipStyle = around->style;
        placement.visible.intersect(Area(around->shape()));
    }
    // The loop ends before it looks at the window with the picture, so its pause is checked here.
    if (around->updatesOff)
        return {};

    // A picture smaller than its window shows the upper part.
    placement.surface = pictureOf(*around);
    // With a picture 80 high and a window 100 high this is -20: the window's top edge falls on 80,
    // and its lowest 20 rows drop below 0 and are cut off.
    const int32_t missing = placement.surface->height - around->size.cy;
    placement.visible.move({0, missing});
    placement.origin.y += missing;
    placement.visible.intersect(
        Area(PelRect{0, 0, placement.surface->width, placement.surface->height}));
    return placement;
}

// A top-level window with a picture of its own, as a space of the whole screen sees it.
static Placement placementOnScreen(const Window& top)
{
    Placement placement = placementOf(top, 0);
    Area shown(top.shapeInParent());
    // The walk in placementOf ends at the window's own picture and never sees its siblings, yet on
    // the screen they cover it.
    cutOutSiblings(shown, top);
    // With the window at {100, 50} and no other offset the origin is {-100, -50}, so the screen
    // point {110, 60} meets the picture at {10, 10}.
    placement.origin = {placement.origin.x - top.at.x, placement.origin.y - top.at.y};
    shown.move(placement.origin);
    placement.visible.intersect(shown);
    return placement;
}

static bool isAt(const WindowPlace& place, const Placement& placement)
{
    return place.surface == placement.surface && place.origin.x == placement.origin.x &&
           place.origin.y == placement.origin.y &&
           pixman_region32_equal(const_cast<pixman_region32_t*>(&place.visible),
                                 placement.visible.get());
}

// Who draws holds the lock of the picture that the place had until now.
static void put(WindowPlace& place, const Placement& placement)
{
    // An unchanged place takes no locks and keeps its change count.
    if (isAt(place, placement))
        return;
    // Keeps the old surface alive until its lock is released: the lock is declared later and so
    // goes first.
    std::shared_ptr<Surface> before = place.surface;
    std::unique_lock<std::mutex> drawing;
    if (before)
        drawing = std::unique_lock(before->lock);
    // Taken after the picture's lock; the opposite order elsewhere could block both threads for
    // good.
    std::lock_guard guard(place.lock);
    place.surface = placement.surface;
    place.origin = placement.origin;
    pixman_region32_copy(&place.visible, placement.visible.get());
    ++place.changes;
}

// Has to run after whatever changes where windows may draw, as when updates are switched on or
// off.
void placeSpaces()
{
    for (OpenSpace& open : openSpaces()) {
        const Window* window = findWindow(open.window);
        if (!window)
            put(*open.place, Placement());
        else if (open.isOfScreen)
            put(*open.place, placementOnScreen(*window));
        else
            put(*open.place, placementOf(*window, open.clipStyle));
    }
}

void tellSpacesOfPainting(const Window& window)
{
    for (OpenSpace& open : openSpaces())
        if (open.window == window.handle)
            open.place->isPainted = window.painting > 0;
}

bool hasOpenSpaces() { return !openSpaces().empty(); }

SpaceHandle openWindowSpace(const Window& window, const Area* limit)
{
    auto place = std::make_shared<WindowPlace>();
    place->size = window.size;
    // A window without a queue, such as the desktop, draws over its children whatever its style
    // says.
    const uint32_t clipStyle = window.queue ? window.style & CLIP_STYLES : 0;
    put(*place, placementOf(window, clipStyle));
    place->isPainted = window.painting > 0;
    SpaceHandle space = openSpace(place, fontOf(window), limit ? limit->get() : nullptr);
    // Nothing is listed yet, so a failure leaves no entry behind.
    if (!space)
        return fail(GPIERR_NO_MEMORY);
    if (window.bidi != BIDI_STANDARD)
        setSpaceBidi(space, window.bidi);
    openSpaces().push_back({space, window.handle, clipStyle, std::move(place)});
    // Tells showDrawings that there is something to present.
    if (ownQueue)
        ownQueue->drew = true;
    return space;
}

SpaceHandle WinGetPS(WindowHandle window)
{
    CoreLock lock(coreMutex);
    Window* target = findWindow(window);
    return target ? openWindowSpace(*target, nullptr) : fail(WINERR_INVALID_WINDOW);
}

// Without a picture of the whole screen, drawing and reading reach the program's own windows.
SpaceHandle WinGetScreenPS(WindowHandle)
{
    CoreLock lock(coreMutex);
    if (hasPicture(desktop()))
        return openWindowSpace(desktop(), nullptr);

    auto screenPlace = std::make_shared<WindowPlace>();
    const Window* top = desktop().topChild;
    // Starts at the rearmost window, so the parts are listed from back to front.
    while (top && top->below)
        top = top->below;
    std::vector<OpenSpace> parts;
    for (; top; top = top->above)
        if (top->host) {
            auto place = std::make_shared<WindowPlace>();
            put(*place, placementOnScreen(*top));
            screenPlace->parts.push_back(place);
            // The space does not exist yet; its handle is filled in once openSpace has succeeded.
            parts.push_back({0, top->handle, 0, std::move(place), true});
        }
    const SpaceHandle space = openSpace(screenPlace, fontOf(desktop()));
    if (!space)
        return fail(GPIERR_NO_MEMORY);
    // One entry for the whole and one for each part, all with the same handle: three windows with
    // pictures make four entries, and WinReleasePS removes them together.
    openSpaces().push_back({space, WINDOW_DESKTOP, 0, std::move(screenPlace)});
    for (OpenSpace& part : parts) {
        part.space = space;
        openSpaces().push_back(std::move(part));
    }
    if (ownQueue)
        ownQueue->drew = true;
    return space;
}

bool WinReleasePS(SpaceHandle space)
{
    {
        CoreLock lock(coreMutex);
        // A space that is unknown or already released is refused here and never reaches
        // closeSpace.
        if (!std::erase_if(openSpaces(),
                           [=](const OpenSpace& open) { return open.space == space; }))
            return fail(GPIERR_INVALID_SPACE);
    }
    if (Host* host = screen().host)
        host->presentSoon();
    return closeSpace(space);
}

bool WinEndPaint(SpaceHandle space) { return WinReleasePS(space); }

void paintDesktop(Area area)
{
    const std::shared_ptr<Surface>& picture = screen().surface;
    if (!picture)
        return;
    // Only bare ground is filled, so windows that appear keep their pixels.
    for (const Window* top = desktop().topChild; top; top = top->below)
        if (top->appears())
            area.cutOut(Area(top->shapeInParent()));
    const uint32_t color = systemColor(SYSCLR_DESKTOP);
    std::lock_guard drawing(picture->lock);
    for (const PelRect& r : area.rectangles())
        for (int32_t y = r.bottom; y < r.top; ++y) {
            // Rows are stored from the top down: in a picture 600 high, y = 0 is row 599. The
            // stride counts pixels, not bytes, and the top and right edges are left out.
            uint32_t* row = picture->pixels + (picture->height - 1 - y) * picture->stride;
            std::fill(row + r.left, row + r.right, color);
        }
}
