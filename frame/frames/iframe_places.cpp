// Where a frame lies in each of its states, its border, and the pointer over it.
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "iframe_data.h"
#include "ithread.hpp"

IFrameWindow& IFrameWindow::maximize()
{
    sendEvent(WM_SYSCOMMAND, SC_MAXIMIZE);
    return *this;
}
IFrameWindow& IFrameWindow::minimize()
{
    sendEvent(WM_SYSCOMMAND, SC_MINIMIZE);
    return *this;
}
IFrameWindow& IFrameWindow::restore()
{
    postEvent(WM_SYSCOMMAND, SC_RESTORE);
    return *this;
}
IBase::Boolean IFrameWindow::isMaximized() const { return style() & WS_MAXIMIZED; }
IBase::Boolean IFrameWindow::isMinimized() const { return style() & WS_MINIMIZED; }

static IRectangle rectangleOf(const WindowPosition& position)
{
    return {IPoint(position.x, position.y), ISize(position.cx, position.cy)};
}

IRectangle IFrameWindow::maximizeRect() const
{
    WindowPosition position{};
    if (!WinGetMaxPosition(handle(), &position))
        IException::throwGUIError(
            "IQUERYMAXPOSITION",
            IExceptionLocation::in("iframe", "IFrameWindow::maximizeRect() const"));
    return ICoordinateOrigin::toApplication(rectangleOf(position), parentSize());
}

IRectangle IFrameWindow::minimizeRect() const
{
    WindowPosition position{};
    if (!WinGetMinPosition(handle(), &position, nullptr))
        IException::throwGUIError(
            "IQUERYMINPOSITION",
            IExceptionLocation::in("iframe", "IFrameWindow::minimizeRect() const"));
    return ICoordinateOrigin::toApplication(rectangleOf(position), parentSize());
}

// Frames may lie left of the desktop's origin or below it.
IRectangle IFrameWindow::restoreRect() const
{
    auto word = [this](WindowWord index) { return static_cast<std::int16_t>(windowUShort(index)); };
    const IRectangle native(IPoint(word(QWS_XRESTORE), word(QWS_YRESTORE)),
                            ISize(word(QWS_CXRESTORE), word(QWS_CYRESTORE)));
    return ICoordinateOrigin::toApplication(native, parentSize());
}

IFrameWindow& IFrameWindow::setRestoreRect(const IRectangle& rectangle)
{
    const IRectangle native = ICoordinateOrigin::toNative(rectangle, parentSize());
    auto setWord = [this](WindowWord index, long value) {
        setWindowData(index, static_cast<unsigned short>(value));
    };
    setWord(QWS_XRESTORE, native.left());
    setWord(QWS_YRESTORE, native.bottom());
    setWord(QWS_CXRESTORE, native.width());
    setWord(QWS_CYRESTORE, native.height());
    return *this;
}

IRectangle IFrameWindow::nextShellRect()
{
    static constexpr uint32_t placedAnyway = 4619;
    WindowPosition position{};
    const uint32_t answer = WinQueryTaskSizePos(IThread::current().anchorBlock(), 0, &position);
    if (answer && answer != placedAnyway)
        IException::throwGUIError(
            "WinQueryTaskSizePos",
            IExceptionLocation::in("iframe", "IFrameWindow::nextShellRect()"));
    return ICoordinateOrigin::toApplication(rectangleOf(position), desktopWindow()->size());
}

IFrameWindow& IFrameWindow::beginFlashing()
{
    if (!WinFlashWindow(handle(), true))
        IException::throwGUIError(
            "WinFlashWindow", IExceptionLocation::in("iframe", "IFrameWindow::beginFlashing()"));
    return *this;
}
IFrameWindow& IFrameWindow::endFlashing()
{
    if (!WinFlashWindow(handle(), false))
        IException::throwGUIError("WinFlashWindow",
                                  IExceptionLocation::in("iframe", "IFrameWindow::endFlashing()"));
    return *this;
}
IBase::Boolean IFrameWindow::isFlashing() const { return windowUShort(QWS_FLAGS) & FF_FLASHWINDOW; }

ISize IFrameWindow::borderSize() const
{
    PelPoint border{};
    sendEvent(WM_QUERYBORDERSIZE, &border);
    return {border.x, border.y};
}
unsigned long IFrameWindow::borderWidth() const { return borderSize().width(); }
unsigned long IFrameWindow::borderHeight() const { return borderSize().height(); }

IFrameWindow& IFrameWindow::setBorderSize(unsigned long width, unsigned long height)
{
    if (!(style() & sizingBorder.windowBits()))
        IException::assertState(
            "this->style() & IFrameWindow::sizingBorder.asUnsignedLong()",
            IExceptionLocation::in("iframe",
                                   "IFrameWindow::setBorderSize(unsigned long,unsigned long)"));
    sendEvent(WM_SETBORDERSIZE, width, height);
    return *this;
}
IFrameWindow& IFrameWindow::setBorderSize(unsigned long size) { return setBorderSize(size, size); }
IFrameWindow& IFrameWindow::setBorderSize(const ISize& size)
{
    return setBorderSize(size.width(), size.height());
}
IFrameWindow& IFrameWindow::setBorderWidth(unsigned long width)
{
    return setBorderSize(width, borderHeight());
}
IFrameWindow& IFrameWindow::setBorderHeight(unsigned long height)
{
    return setBorderSize(borderWidth(), height);
}

IPointerHandle IFrameWindow::mousePointer() const { return frameData->mousePointer; }

// Controls ask for the pointer when the mouse moves next. Until then the frame's is shown from
// here; when it ends, a move to where the mouse is brings back their own.
IFrameWindow& IFrameWindow::setMousePointer(const IPointerHandle& pointer)
{
    frameData->mousePointer = pointer;
    PelPoint mouse;
    if (!isValid() || !WinQueryPointerPos(WINDOW_DESKTOP, &mouse))
        return *this;
    const WindowHandle under = WinWindowFromPoint(WINDOW_DESKTOP, &mouse, true);
    if (under != handle() && !WinIsChild(under, handle()))
        return *this;
    if (pointer) {
        WinSetPointer(WINDOW_DESKTOP, pointer);
    } else {
        WinMapWindowPoints(WINDOW_DESKTOP, under, &mouse, 1);
        WinPostMsg(under, WM_MOUSEMOVE, pointWord(mouse), 0);
    }
    return *this;
}
