#include "itbar_dragging.h"
#include "iapp.hpp"
#include "icoordsy.hpp"
#include "iframe.hpp"
#include "itbar_messages.h"
#include "itbarcnr.hpp"
#include "itbarfrm.hpp"
#include "itimer.hpp"
#include "platform/window/frames.h"
#include "resources/panelres/pictures.h"
#include <algorithm>

class IToolBarDrag::Tick : public ITimerFn
{
public:
    explicit Tick(IToolBarDrag& drag) : drag(drag) {}
    void run(unsigned long) override { drag.lookAround(); }

private:
    IToolBarDrag& drag;
};

// Looks around again and again, as long as it lives. Handlers may end the drag with an exception.
class IToolBarDrag::Watch
{
public:
    explicit Watch(IToolBarDrag& drag) : timer(IReference<ITimerFn>(new Tick(drag)), interval) {}
    ~Watch() { timer.stop(); }
    Watch(const Watch&) = delete;
    Watch& operator=(const Watch&) = delete;

private:
    static constexpr unsigned long interval = 100;
    ITimer timer;
};

// On the desktop, in the window system's coordinates.
static PelRect placeOf(const IWindowHandle& window)
{
    PelRect place;
    WinQueryWindowRect(window, &place);
    WinMapWindowPoints(window, WINDOW_DESKTOP, reinterpret_cast<PelPoint*>(&place), 2);
    return place;
}

static void setPointer(const IPointerHandle& pointer)
{
    WinSetPointer(WINDOW_DESKTOP, pointer.value());
}

// The tool bar may lie in a frame that goes over this, and which is still at work.
void IToolBarDrag::postMove() const
{
    moved.postEvent(TBM_REQUEST, TBR_MOVE, *side);
    auto* const next = dynamic_cast<IToolBar*>(IWindow::windowWithHandle(neighbour));
    if (next && isBefore)
        moved.postEvent(TBM_REQUEST, TBR_GOBEFORE, next);
    else
        moved.postEvent(TBM_REQUEST, TBR_GOBEHIND, neighbour.value());
}

bool IToolBarDrag::run(const IPoint& beside)
{
    static constexpr std::int32_t line = 2, step = 8;
    const IWindowHandle window =
        toolBar()->floatingFrame() ? toolBar()->floatingFrame()->handle() : moved;
    TrackInfo info{.cxBorder = line,
                   .cyBorder = line,
                   .cxKeyboard = step,
                   .cyKeyboard = step,
                   .track = IRectangle(placeOf(window)).moveBy(beside).asRECTL(),
                   .flags = TF_MOVE};
    bool isDropped;
    {
        const Watch watch(*this);
        isDropped = WinTrackRect(WINDOW_DESKTOP, 0, &info);
    }
    if (isDropped)
        lookAround();
    setPointer(ISystemPointerHandle(ISystemPointerHandle::arrow));

    IToolBar* const toolBar = this->toolBar();
    if (!isDropped || !toolBar)
        return false;
    if (side)
        postMove();
    else
        toolBar->floatAt(
            ICoordinateOrigin::toApplication(info.track, IWindow::desktopWindow()->size())
                .bottomLeft());
    return true;
}

static IToolBar::Location nearestSide(const PelRect& frame, const PelPoint& pointer)
{
    const struct
    {
        std::int32_t distance;
        IToolBar::Location side;
    } sides[] = {{frame.right - pointer.x, IToolBar::rightOfClient},
                 {pointer.x - frame.left, IToolBar::leftOfClient},
                 {pointer.y - frame.bottom, IToolBar::belowClient},
                 {frame.top - pointer.y, IToolBar::aboveClient}};
    return std::ranges::min_element(sides, {}, [](const auto& side) { return side.distance; })
        ->side;
}

// The border of a frame is narrow, and a maximized one has none: its title bar, its menu bar and
// what else lies around the client stand for the nearest side, too, and so does the edge of the
// screen, where the client of a maximized frame begins.
static bool liesAroundClient(const IFrameWindow& frame, const IWindowHandle& window,
                             const PelPoint& pointer)
{
    const long border = WinQuerySysValue(WINDOW_DESKTOP, SV_CXSIZEBORDER);
    const IRectangle inside = IRectangle(placeOf(frame.handle())).shrinkBy(border);
    return WinIsChild(window, frame.handle()) &&
           (!WinIsChild(window, frame.clientHandle()) || !inside.contains(IPoint(pointer)));
}

void IToolBarDrag::lookAround()
{
    const IToolBar* const toolBar = this->toolBar();
    PelPoint pointer;
    WinQueryPointerPos(WINDOW_DESKTOP, &pointer);
    const IWindowHandle window = WinWindowFromPoint(WINDOW_DESKTOP, &pointer, true);
    if (!toolBar || !toolBar->frame() || WinIsChild(window, moved))
        return;
    const IFrameWindow& frame = *toolBar->frame();
    side.reset();
    neighbour = 0;
    findToolBarAt(frame, window, pointer);
    if (!side && liesAroundClient(frame, window, pointer))
        side = nearestSide(placeOf(frame.handle()), pointer);
    showPointer();
}

void IToolBarDrag::findToolBarAt(const IFrameWindow& frame, const IWindowHandle& window,
                                 const PelPoint& pointer)
{
    for (const IToolBar* other : frame.toolBarList()) {
        if (!other->container() || !WinIsChild(window, other->container()->handle()))
            continue;
        side = other->location();
        if (!WinIsChild(window, other->handle()))
            continue; // the next one may lie there
        neighbour = other->handle();
        const PelRect place = placeOf(neighbour);
        isBefore = pointer.x < (place.left + place.right) / 2;
        return;
    }
}

// The library's pointers for a place beside another tool bar and for one at the bare side follow
// the order of the locations.
void IToolBarDrag::showPointer()
{
    const IResourceLibrary& library = IApplication::current().resourceLibrary();
    IPointerHandle next;
    if (side) {
        const unsigned long first =
            neighbour ? LibraryPointer::besideToolBar : LibraryPointer::atSide;
        next = library.loadPointer(first + *side);
    }
    if (!next)
        next = ISystemPointerHandle(side ? ISystemPointerHandle::application
                                         : ISystemPointerHandle::arrow);
    setPointer(next);
    shown = next;
}
