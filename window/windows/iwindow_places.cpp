// Where windows lie: among their siblings and in their parents.
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "iwindow_data.h"

static WindowPosition positionOf(WindowHandle window)
{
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
    if (ICoordinateOrigin::isConversionNeeded())
        return moveSizeTo(IRectangle(position, size()));
    WinSetWindowPos(handle(), 0, position.x(), position.y(), 0, 0, POS_MOVE | POS_NOADJUST);
    return *this;
}

IWindow& IWindow::sizeTo(const ISize& size)
{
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
    return firstFrameControl <= id && id <= lastFrameControl && isFrameWindow();
}

IWindow& IWindow::positionOnSiblings() { return positionBehindSibling(WINDOW_TOP); }
IWindow& IWindow::positionBehindSiblings() { return positionBehindSibling(WINDOW_BOTTOM); }

IWindow& IWindow::positionBehindSibling(const IWindowHandle& sibling)
{
    WinSetWindowPos(handle(), sibling, 0, 0, 0, 0, POS_ORDER);
    return *this;
}
