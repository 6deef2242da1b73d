#include "ivport.hpp"
#include "childsearch.h"
#include "colorareas.h"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "ibidiset.hpp"
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "iscrobar.hpp"
#include "ivporhdr.hpp"
#include "ivport_focus.h"
#include "ivwrect.hpp"
#include "librarymessages.h"
#include "platform/window/dialogs.h"
#include "platform/window/window.h"
#include "windowwatch.h"
#include <algorithm>
#include <bit>
#include <optional>

constinit const INotificationId IViewPort::viewWindowSizeId = "IViewPort::viewWindowSize";

DEFAULT_STYLE(IViewPort)

enum : unsigned long { VERTICAL_BAR = 0x70C9, HORIZONTAL_BAR, VIEW_RECTANGLE }; // ids

// ---- Making

static constexpr unsigned verticalShift = 3; // from the bits of the horizontal bar
static constexpr unsigned long asNeeded = 0x1, always = 0x2, barChoices = 0x7;

static void requireOneChoice(const IViewPort::Style& style)
{
    const auto horizontal = style.extendedBits() & barChoices;
    const auto vertical = style.extendedBits() >> verticalShift & barChoices;
    if (std::popcount(horizontal) > 1 || std::popcount(vertical) > 1)
        IException::throwLibraryError(
            LibraryMessage::stylesExclude,
            IExceptionLocation::in("ivport", CONSTRUCTOR_OF(IViewPort), 202),
            IException::invalidParameter);
}

IViewPort::IViewPort(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
                     const Style& style)
    : horizontal{.isVertical = false}, vertical{.isVertical = true}
{
    requireOneChoice(style);
    initialize(id, parent, owner, initial, style);
    makeBar(horizontal, HORIZONTAL_BAR);
    makeBar(vertical, VERTICAL_BAR);
    rectangle = std::make_unique<IViewRectangle>(VIEW_RECTANGLE, this, this, IRectangle(),
                                                 IWindow::visible);
    rectangle->positionOnSiblings();

    IViewPortResizeHandler::instance().handleEventsFor(this);
    IViewPortScrollHandler::instance().handleEventsFor(this);
    IViewPortKeyboardHandler::instance().handleEventsFor(this);
    if (style & noViewWindowFill) {
        IViewPortPaintHandler::instance().handleEventsFor(this);
        IViewRectanglePaintHandler::instance().handleEventsFor(rectangle.get());
    }
    wasMirrored = isMirrored(*this);
    isReady = true;
    setLayoutChanged(layoutNeeded | minimumSizeChanged);
}

// Hidden until it is needed. A line is half a character.
void IViewPort::makeBar(Direction& direction, unsigned long id)
{
    const bool isVertical = direction.isVertical;
    const long thickness = IScrollBar::systemScrollBarWidth(isVertical);
    direction.bar = std::make_unique<IScrollBar>(
        id, this, this, isVertical ? IRectangle(thickness, 0) : IRectangle(0, thickness),
        IControl::group | (isVertical ? IScrollBar::vertical : IScrollBar::horizontal));
    direction.bar->setMinScrollIncrement(direction.along(characterSize()) / 2);
    direction.bar->disable();
}

IViewPort::~IViewPort()
{
    isReady = false; // the parts that go are not laid out
    IViewPortResizeHandler::instance().stopHandlingEventsFor(this);
    IViewPortScrollHandler::instance().stopHandlingEventsFor(this);
    IViewPortKeyboardHandler::instance().stopHandlingEventsFor(this);
    removeHandler(&IViewPortPaintHandler::instance());
    rectangle->removeHandler(&IViewRectanglePaintHandler::instance());
}

// ---- The view window

IWindowHandle IViewPort::viewWindow()
{
    IWindowHandle found;
    const auto take = [&](const IWindowHandle& candidate, unsigned long line) {
        if (found)
            IException::throwLibraryError(
                LibraryMessage::severalViewPortWindows,
                IExceptionLocation::in("ivport", "IViewPort::viewWindow()", line));
        found = candidate;
    };
    const IWindowHandle own[] = {vertical.bar->handle(), horizontal.bar->handle(),
                                 rectangle->handle()};
    forEachChild(*this, [&](const IWindowHandle& child) {
        if (std::ranges::find(own, child) == std::end(own))
            take(child, 438);
    });
    const bool isNew = found;
    forEachChild(*rectangle, [&](const IWindowHandle& child) { take(child, 464); });
    if (isNew)
        adopt(found);
    return found;
}

void IViewPort::adopt(const IWindowHandle& handle)
{
    std::optional<IWindow> foreign;
    IWindow* window = windowWithHandle(handle);
    if (!window)
        window = &foreign.emplace(handle);
    window->setParent(rectangle.get());
    if (rectangle->hasFocus())
        window->setFocus();
}

// How large it is, or is going to be.
ISize IViewPort::measure(const IWindowHandle& handle)
{
    if (!handle)
        return sizeByProgram = ISize();
    const IWindow* window = windowWithHandle(handle);
    if (!window)
        return IWindow(handle).size();
    if (hasGivenSize())
        return givenSize;
    if (const ISize now = window->size(); now != layoutSize())
        sizeByProgram = now;
    const ISize least = sizeByProgram; // who is asked next may end this
    return followsMinimumSize() ? ISize(window->minimumSize().maximum(least)) : least;
}

bool IViewPort::isExpandable() const
{
    return extendedStyle() & expandableViewWindow.extendedBits() && !hasGivenSize();
}

bool IViewPort::followsMinimumSize() const
{
    return isExpandable() || (!hasGivenSize() && sizeByProgram == ISize());
}

ISize IViewPort::viewWindowSize() const
{
    if (hasGivenSize())
        return givenSize;
    return const_cast<IViewPort*>(this)->survivesFullLayout() ? layoutSize() : ISize();
}

bool IViewPort::survivesFullLayout()
{
    const IWindowWatch self(*this);
    auto* canvas = isReady ? dynamic_cast<ICanvas*>(windowWithHandle(viewWindow())) : nullptr;
    if (canvas)
        settle(*canvas);
    return !self.isGone() && survivesLayout();
}

IViewPort& IViewPort::setViewWindowSize(const ISize& newSize)
{
    if (newSize == givenSize)
        return *this;
    givenSize = newSize;
    setLayoutSize(newSize);
    const IWindowWatch self(*this);
    const ISize told = newSize;
    setLayoutChanged(layoutNeeded | layoutWhenVisible);
    if (!self.isGone())
        notifyObservers(INotificationEvent(viewWindowSizeId, *this, true, &told));
    return *this;
}

IRectangle IViewPort::visibleRectangle() const
{
    const ISize whole = layoutSize(), shown = rectangle->size();
    const IPoint corner(horizontal.offset, whole.height() - vertical.offset - shown.height());
    return ICoordinateOrigin::toApplication(IRectangle(corner, shown), whole);
}

IPoint IViewPort::viewOrigin() const
{
    const ISize whole = layoutSize();
    return ICoordinateOrigin::toApplication(
        IPoint(horizontal.offset, whole.height() - vertical.offset), whole);
}

IViewPort& IViewPort::setViewOrigin(const IPoint& corner)
{
    const ISize whole = layoutSize();
    const IPoint native = ICoordinateOrigin::toNative(corner, whole);
    horizontal.offset = native.x();
    vertical.offset = whole.height() - native.y();
    return *this;
}

// ---- The scroll bars

long IViewPort::Direction::along(const ISize& size) const
{
    return isVertical ? size.height() : size.width();
}

// Bars count with 16 bits; on large view windows each of their steps is several pels.
static long pelsPerStep(long whole)
{
    static constexpr long mostSteps = 0x8000;
    return whole < mostSteps ? 1 : whole / mostSteps + 1;
}

void IViewPort::Direction::show(long whole, long visible)
{
    const long step = pelsPerStep(whole);
    if (step > 1) {
        const long line = bar->minScrollIncrement();
        bar->setPageScrollIncrement(visible > line ? visible - line : line);
    }
    bar->setScrollBar({1, std::max(whole / step, 1l)}, visible / step);
    bar->enable(visible < whole);
    offset = std::clamp(offset, 0l, std::max(whole - visible, 0l));
    moveBox(whole, visible);
}

// The box stands at an end only when the view does.
void IViewPort::Direction::moveBox(long whole, long visible) const
{
    const long step = pelsPerStep(whole), end = whole - visible;
    long position = offset / step;
    if (position == 0 && offset > 0)
        position = 1;
    else if (position > 0 && position == end / step && offset < end)
        --position;
    bar->moveScrollBoxTo(position + 1);
}

// Each bar takes room, which may make the other one necessary.
IViewPort& IViewPort::arrangeScrollBars()
{
    const ISize all = size(), measured = layoutSize();
    const bool stretches = isExpandable();
    const ISize thickness(vertical.bar->size().width(), horizontal.bar->size().height());
    ISize bars;
    const auto visible = [&] { return ISize((all - bars).maximum(ISize())); };
    const auto whole = [&] { return stretches ? ISize(visible().maximum(measured)) : measured; };
    const auto needsBar = [&](const Direction& direction) {
        const unsigned long choice = extendedStyle() >> (direction.isVertical ? verticalShift : 0);
        return choice & always ||
               (choice & asNeeded && direction.along(visible()) < direction.along(whole()));
    };
    for (int round = 0; round < 2; ++round) {
        if (needsBar(horizontal))
            bars.setHeight(thickness.height());
        if (needsBar(vertical))
            bars.setWidth(thickness.width());
    }
    if (windowWithHandle(viewWindow())) // others keep their size
        setLayoutSize(whole());
    for (Direction* direction : {&horizontal, &vertical})
        direction->show(direction->along(whole()), direction->along(visible()));

    IWindowPosBuffer places(this);
    const auto place = [&](IWindow* child, const IRectangle& rectangle, bool isShown) {
        if (isShown)
            places.moveSizeTo(child, rectangle).show(child);
        else
            places.hide(child);
    };
    const IPoint corner(visible().width(), bars.height()); // where the bars meet
    place(rectangle.get(), {0, corner.y(), corner.x(), corner.y() + visible().height()}, true);
    place(horizontal.bar.get(), {IPoint(), corner}, bars.height());
    place(vertical.bar.get(), {corner, ISize(bars.width(), visible().height())}, bars.width());
    places.apply(true);
    return *this;
}

// ---- Layout

IViewPort& IViewPort::setLayoutChanged(unsigned long flags, unsigned long flagsToClear)
{
    const bool concernsLayout = flags & (childSizeChanged | childDeleted) ||
                                (flags & childMinimumSizeChanged && followsMinimumSize());
    flags &= ~(childSizeChanged | childDeleted | childMinimumSizeChanged);
    ICanvas::setLayoutChanged(
        concernsLayout ? withLayoutFor(flags | childMinimumSizeChanged) : flags, flagsToClear);
    return *this;
}

// Where text runs from right to left, the view keeps to its right edge.
class IViewPort::ReadingEdge
{
public:
    explicit ReadingEdge(IViewPort& port)
        : port(port), edge(port.visibleRectangle().right()),
          wasScrollable(port.horizontal.bar->isEnabled())
    {}
    void restore() const
    {
        const bool isMirrored = ::isMirrored(port);
        const bool hasTurned = std::exchange(port.wasMirrored, isMirrored) != isMirrored;
        if (!port.horizontal.bar->isEnabled())
            return;
        const long whole = port.layoutSize().width();
        const IRectangle visible = port.visibleRectangle();
        if (wasScrollable && hasTurned)
            port.scrollHorizontalTo(whole - visible.right());
        else if (isMirrored)
            port.scrollHorizontalTo(wasScrollable ? std::max(edge - visible.width(), 0l) : whole);
    }

private:
    IViewPort& port;
    const long edge;
    const bool wasScrollable;
};

IViewPort& IViewPort::layout()
{
    if (!isReady || !isLayoutChanged(layoutNeeded))
        return *this;
    const RunningLayout running(*this);
    const ReadingEdge edge(*this);
    const IWindowHandle window = viewWindow();
    const ISize needed = measure(window);
    if (running.isOver())
        return *this;
    isTabStop(); // as the view window is
    if (isMirrored(*horizontal.bar))
        IBidiSettings(*horizontal.bar).setShapeOption(0).apply(*horizontal.bar);

    setLayoutSize(needed);
    arrangeScrollBars();
    if (running.isOver())
        return *this;
    if (IWindow* object = windowWithHandle(window); object && !hasGivenSize())
        if (object->size() != layoutSize())
            object->sizeTo(layoutSize());
    if (running.isOver())
        return *this;
    if (window.isValid())
        placeViewWindow(window, rectangle->rect());
    if (running.isOver())
        return *this;
    setLayoutChanged(0, layoutNeeded);
    edge.restore();
    return *this;
}

// Counted from the lower left corner of the rectangle.
IViewPort& IViewPort::placeViewWindow(const IWindowHandle& window, const IRectangle& rectangle)
{
    const ISize whole = layoutSize();
    const bool isAtRight = isMirrored(*this) && !horizontal.bar->isEnabled();
    IWindowPosBuffer places(this->rectangle.get());
    places.moveTo(window, {isAtRight ? rectangle.width() - whole.width() : -horizontal.offset,
                           rectangle.height() + vertical.offset - whole.height()});
    places.apply();
    return *this;
}

// An outer view port may ask while this one is being made.
ISize IViewPort::calcMinimumSize() const
{
    if (!isReady)
        return {};
    return horizontal.bar->minimumSize() + vertical.bar->minimumSize();
}

// ---- Scrolling

IViewPort& IViewPort::scrollVerticalTo(unsigned long offset) { return scrollTo(vertical, offset); }
IViewPort& IViewPort::scrollHorizontalTo(unsigned long offset)
{
    return scrollTo(horizontal, offset);
}

IViewPort& IViewPort::scrollTo(Direction& direction, unsigned long offset)
{
    const IWindowWatch self(*this);
    const ISize all = viewWindowSize();
    if (self.isGone())
        return *this;
    const long whole = direction.along(all);
    const long visible = direction.along(rectangle->size());
    if (visible >= whole)
        return *this;
    direction.offset = std::min<unsigned long>(offset, whole - visible);
    const IWindowHandle window = viewWindow();
    if (window && !self.isGone())
        placeViewWindow(window, rectangle->rect());
    if (!self.isGone())
        direction.moveBox(whole, visible);
    return *this;
}

IViewPort::Direction* IViewPort::directionOf(const IScrollBar* bar)
{
    return bar == vertical.bar.get()     ? &vertical
           : bar == horizontal.bar.get() ? &horizontal
                                         : nullptr;
}

void IViewPort::scroll(const Direction& direction, long offset)
{
    const unsigned long start = std::max(offset, 0l);
    direction.isVertical ? scrollVerticalTo(start) : scrollHorizontalTo(start);
}

bool IViewPort::scrollBy(const Direction& direction, unsigned command)
{
    const bool isPage = command == SCROLL_PAGEUP || command == SCROLL_PAGEDOWN;
    const bool isBack = command == SCROLL_PAGEUP || command == SCROLL_LINEUP;
    const long distance =
        isPage ? direction.bar->pageScrollIncrement() : direction.bar->minScrollIncrement();
    scroll(direction, direction.offset + (isBack ? -distance : distance));
    return true;
}

// Where the box can go no further, the view ends.
void IViewPort::followBox(const Direction& direction, long position)
{
    const IWindowWatch self(*this);
    const ISize all = viewWindowSize();
    if (self.isGone())
        return;
    const long hidden = direction.along(all) - direction.along(rectangle->size());
    const long last = direction.bar->scrollRange().upperBound();
    scroll(direction, last > 1 ? (position - 1) * hidden / (last - 1) : 0);
}

// How far to scroll until all from start to end shows in the room, or at least the start. What
// fills the room already stays, and so does what has no room while the user works in a part of it.
static long distanceTo(long start, long end, long room, bool isInUse)
{
    const bool isLarge = end - start > room, showsPart = start < room && end > 0;
    if ((start <= 0 && end >= room) || (isInUse && isLarge && showsPart))
        return 0;
    return start < 0 || isLarge ? start : std::max(end - room, 0l);
}

void IViewPort::scrollTo(const IWindowHandle& inside, bool isInUse)
{
    const IWindowWatch self(*this);
    if (!survivesFullLayout())
        return;
    PelRect place{};
    WinQueryWindowRect(inside, &place);
    PelPoint corners[] = {{place.left, place.bottom}, {place.right, place.top}};
    WinMapWindowPoints(inside, rectangle->handle(), corners, 2);
    const ISize room = rectangle->size();
    const long sideways = distanceTo(corners[0].x, corners[1].x, room.width(), isInUse);
    const long down = distanceTo(room.height() - corners[1].y, room.height() - corners[0].y,
                                 room.height(), isInUse);
    if (sideways)
        scroll(horizontal, horizontal.offset + sideways);
    if (down && !self.isGone())
        scroll(vertical, vertical.offset + down);
}

void focusInSight(const IWindowHandle& window)
{
    focusByKey(window);
    IWindowHandle around = window;
    while ((around = WinQueryWindow(around, QW_PARENT)))
        if (auto* port = dynamic_cast<IViewPort*>(IWindow::windowWithHandle(around)))
            port->scrollTo(window, false);
}

// ---- Colours

IColor IViewPort::color(ColorArea area) const
{
    requireOnlyArea(area, "area == IViewPort::fillBackground", "IViewPort::color(ColorArea) const");
    return backgroundColor();
}

IViewPort& IViewPort::setColor(ColorArea area, const IColor& color)
{
    requireOnlyArea(area, "area == IViewPort::fillBackground",
                    "IViewPort::setColor(ColorArea,const IColor&)");
    setBackgroundColor(color);
    return *this;
}
