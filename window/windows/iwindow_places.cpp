// Where windows lie, among their siblings and in their parents, and what a layout asks of them.
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "iwindow_data.h"
#include "platform/window/frames.h"

// Reads and sets the places of windows, and passes news about their layout up to the parent. The
// system works in native coordinates; when ICoordinateOrigin asks for conversion, places are
// converted against the size of the parent on the way in and out, and moveTo and sizeTo both go
// through moveSizeTo. In the layout half, setLayoutChanged records flags and tells the parent,
// while minimumSize() uses those flags to decide whether its cached size still holds. Observers
// and size calculations may delete the window on the way, so handles are copied beforehand.
static WindowPosition positionOf(WindowHandle window)
{
    // Zeroed first, so that a failed query doesn't hand out stray values.
    WindowPosition position{};
    WinQueryWindowPos(window, &position);
    return position;
}

static ISize sizeOf(WindowHandle window)
{
    const WindowPosition position = positionOf(window);
    return {position.cx, position.cy};
}

ISize IWindow::size() const { return sizeOf(handle()); }

ISize IWindow::parentSize() const
{
    const WindowHandle parent = WinQueryWindow(handle(), QW_PARENT);
    // A window without a parent is measured against the desktop.
    return sizeOf(parent ? parent : WINDOW_DESKTOP);
}

IRectangle IWindow::nativeRect() const
{
    const WindowPosition position = positionOf(handle());
    return {IPoint(position.x, position.y), ISize(position.cx, position.cy)};
}

IRectangle IWindow::rect() const
{
    if (!ICoordinateOrigin::isConversionNeeded())
        return nativeRect();
    return ICoordinateOrigin::toApplication(nativeRect(), parentSize());
}

IPoint IWindow::position() const { return rect().bottomLeft(); }

IWindow& IWindow::moveTo(const IPoint& position)
{
    // The conversion takes a whole rectangle, so even a plain move needs the present size.
    if (ICoordinateOrigin::isConversionNeeded())
        return moveSizeTo(IRectangle(position, size()));
    WinSetWindowPos(handle(), 0, position.x(), position.y(), 0, 0, POS_MOVE | POS_NOADJUST);
    return *this;
}

IWindow& IWindow::sizeTo(const ISize& size)
{
    // Keeping the place in application coordinates can shift the native corner, so the window has
    // to be moved as well as sized.
    if (ICoordinateOrigin::isConversionNeeded())
        return moveSizeTo(IRectangle(position(), size));
    WinSetWindowPos(handle(), 0, 0, 0, size.width(), size.height(), POS_SIZE | POS_NOADJUST);
    return *this;
}

IWindow& IWindow::moveSizeTo(const IRectangle& rectangle)
{
    IRectangle place = rectangle;
    if (ICoordinateOrigin::isConversionNeeded())
        place = ICoordinateOrigin::toNative(rectangle, parentSize());
    WinSetWindowPos(handle(), 0, place.left(), place.bottom(), place.width(), place.height(),
                    POS_MOVE | POS_SIZE | POS_NOADJUST);
    return *this;
}

IPoint IWindow::mapPoint(const IPoint& point, const IWindowHandle& from, const IWindowHandle& to)
{
    const bool converts = ICoordinateOrigin::isConversionNeeded();
    // Each side converts with its own window: the point becomes native by the size of the source,
    // is mapped, and is turned back by the size of the target.
    PelPoint mapped =
        (converts ? ICoordinateOrigin::toNative(point, sizeOf(from)) : point).asPOINTL();
    WinMapWindowPoints(from, to, &mapped, 1);
    return converts ? ICoordinateOrigin::toApplication(mapped, sizeOf(to)) : IPoint(mapped);
}

IPoint IWindow::pointerPosition()
{
    PelPoint position{};
    WinQueryPointerPos(WINDOW_DESKTOP, &position);
    return ICoordinateOrigin::toApplication(position, sizeOf(WINDOW_DESKTOP));
}

void IWindow::setPointerPosition(const IPoint& position)
{
    const IPoint native = ICoordinateOrigin::toNative(position, sizeOf(WINDOW_DESKTOP));
    WinSetPointerPos(WINDOW_DESKTOP, native.x(), native.y());
}

IBase::Boolean IWindow::arrangesChild(const IWindowHandle& child) const
{
    static constexpr uint16_t firstFrameControl = 0x8002, lastFrameControl = 0x8008;
    const uint16_t id = WinQueryWindowUShort(child, QWS_ID);
    // Both ends belong to the range: 0x8008 is a frame control, 0x8009 is not.
    return firstFrameControl <= id && id <= lastFrameControl && isFrameWindow();
}

IWindow& IWindow::positionOnSiblings() { return positionBehindSibling(WINDOW_TOP); }
IWindow& IWindow::positionBehindSiblings() { return positionBehindSibling(WINDOW_BOTTOM); }

IWindow& IWindow::positionBehindSibling(const IWindowHandle& sibling)
{
    // Only the order changes; the zeros for place and size are ignored without POS_MOVE and
    // POS_SIZE.
    WinSetWindowPos(handle(), sibling, 0, 0, 0, 0, POS_ORDER);
    return *this;
}

// ---- Layout

static bool hasOwnFont(WindowHandle window)
{
    char start[16];
    // The text itself is dropped; what counts is whether the window has such a parameter.
    return WinQueryPresParam(window, PP_FONT, 0, nullptr, sizeof start, start, PRESPARAM_OWN);
}

IWindow& IWindow::setLayoutChanged(unsigned long flags, unsigned long flagsToClear)
{
    // Clearing comes first, so a flag that is in both arguments ends up set.
    data->layout = (data->layout & ~flagsToClear) | flags;
    // When the size changes in the same call, the parent hears of the size and not of the font.
    const bool tellsFont = flags & fontChanged && !(flags & sizeChanged);
    const bool isFixed = data->fixedMinimumSize != ISize(-1, -1);
    // With a fixed minimum size, a new calculated one makes no difference to the parent. Only
    // setMinimumSize, which changes the fixed size itself, gets its news through.
    const bool tellsMinimumSize =
        flags & minimumSizeChanged && (data->isFixingMinimumSize || !isFixed);
    if (!tellsFont && !tellsMinimumSize && !(flags & (sizeChanged | windowDeleted)))
        return *this;

    IWindow* parent = this->parent();
    // The desktop and the object window arrange nothing, so the news ends here.
    if (parent == desktopWindow() || parent == objectWindow())
        parent = nullptr;
    unsigned long parentFlags = 0;
    if (flags & sizeChanged)
        parentFlags |= childSizeChanged;
    if (flags & windowDeleted)
        parentFlags |= childDeleted;
    if (tellsMinimumSize)
        parentFlags |= childMinimumSizeChanged;
    if (tellsFont) {
        // The font is news for the parent only if it is also the owner and the window has no font
        // of its own.
        if (parent && parent == owner() && !hasOwnFont(handle()))
            parentFlags |= childFontChanged;
        data->layout &= ~childFontChanged;
    }
    // The parent is given only flags about its child, which this method records without telling
    // the next parent, so the news climbs one level.
    if (parent && parentFlags)
        parent->setLayoutChanged(parentFlags);
    return *this;
}

IBase::Boolean IWindow::isLayoutChanged(unsigned long flags) const { return data->layout & flags; }
IRectangle IWindow::layoutRectangle() const { return rect(); }

// Who is asked for the size may delete the window instead.
ISize IWindow::minimumSize(Boolean ignoreFixedSize) const
{
    // A size of -1 by -1 stands for no fixed size.
    if (!ignoreFixedSize && data->fixedMinimumSize != ISize(-1, -1)) {
        data->layout &= ~minimumSizeChanged;
        return data->fixedMinimumSize;
    }
    // An empty cached size means that nothing has been calculated yet.
    if (data->layout & (minimumSizeChanged | layoutNeeded) || data->minimumSize == ISize() ||
        !isMinimumSizeCachingEnabled()) {
        // Copied because the members may be gone after calcMinimumSize().
        const IWindowHandle window = windowHandle;
        const ISize needed = calcMinimumSize();
        // Looks the window up by the copied handle, in all threads, before any member is touched
        // again.
        if (windowWithHandle(window, true) != this)
            return needed;
        data->minimumSize = needed;
        data->layout &= ~minimumSizeChanged;
    }
    return data->minimumSize;
}

IWindow& IWindow::setMinimumSize(const ISize& size)
{
    const IWindowHandle window = windowHandle;
    // Lets setLayoutChanged tell the parent although a fixed size is now set. With 200 by 100,
    // isFixed is true, and without this flag the parent would not hear of it.
    data->isFixingMinimumSize = true;
    data->fixedMinimumSize = size;
    setLayoutChanged(minimumSizeChanged); // an observer may delete this window
    if (windowWithHandle(window, true) == this) {
        data->isFixingMinimumSize = false;
        setSmallestSize(window, size.asSIZEL());
    }
    return *this;
}

IWindow& IWindow::resetMinimumSize()
{
    // Must come before setLayoutChanged, which keeps quiet towards the parent while a size is
    // fixed.
    data->fixedMinimumSize = ISize(-1, -1);
    data->minimumSize = ISize();
    setSmallestSize(windowHandle, {});
    return setLayoutChanged(minimumSizeChanged);
}

ISize IWindow::calcMinimumSize() const { return {100, 100}; }
IBase::Boolean IWindow::isMinimumSizeCachingEnabled() const
{
    return data->has(IWindowData::cachesMinimumSize);
}
ISize IWindow::minimumSizeCache() const { return data->minimumSize; }
IWindow& IWindow::setMinimumSizeCache(const ISize& size)
{
    // Leaves minimumSizeChanged alone: while that flag is set, minimumSize() calculates anew and
    // overwrites this value.
    data->minimumSize = size;
    return *this;
}
