// Colours, fonts, layout flags and minimum sizes of windows.
#include "icolor.hpp"
#include "iexcept.hpp"
#include "ifont.hpp"
#include "iwindow_data.h"
#include "librarymessages.h"
#include "platform/window/frames.h"

IWindow& IWindow::setColor(unsigned long parameter, const IColor& color)
{
    const int32_t rgb = color.asRGBLong();
    WinSetPresParam(handle(), parameter, sizeof rgb, &rgb);
    return *this;
}

static bool queryColor(WindowHandle window, unsigned long parameter, int32_t& rgb)
{
    return WinQueryPresParam(window, parameter, 0, nullptr, sizeof rgb, &rgb, 0);
}

static IColor colorOf(int32_t rgb) { return IColor(rgb >> 16, rgb >> 8, rgb); }

IColor IWindow::color(unsigned long parameter, const IColor& defaultColor) const
{
    int32_t rgb;
    return queryColor(handle(), parameter, rgb) ? colorOf(rgb) : defaultColor;
}

IColor IWindow::color(unsigned long parameter) const
{
    int32_t rgb;
    if (!queryColor(handle(), parameter, rgb))
        IException::throwLibraryError(
            LibraryMessage::noAreaColor,
            IExceptionLocation::in("iwindow3", "IWindow::color(unsigned long) const", 269));
    return colorOf(rgb);
}

IWindow& IWindow::resetColor(unsigned long parameter)
{
    if (!WinRemovePresParam(handle(), parameter))
        IException::throwGUIError(
            "WinRemovePresParam",
            IExceptionLocation::in("iwindow3", "IWindow::resetColor(unsigned long)", 820));
    return *this;
}

#define WINDOW_COLOR(getter, setter, resetter, parameter, area)                                    \
    IColor IWindow::getter() const { return color(parameter, IGUIColor(IColor::area)); }           \
    IWindow& IWindow::setter(const IColor& color) { return setColor(parameter, color); }           \
    IWindow& IWindow::resetter() { return resetColor(parameter); }

WINDOW_COLOR(foregroundColor, setForegroundColor, resetForegroundColor, PP_FOREGROUND, windowText)
WINDOW_COLOR(backgroundColor, setBackgroundColor, resetBackgroundColor, PP_BACKGROUND,
             windowBackground)
WINDOW_COLOR(borderColor, setBorderColor, resetBorderColor, PP_BORDER, windowFrame)
WINDOW_COLOR(shadowColor, setShadowColor, resetShadowColor, PP_SHADOW, shadow)
WINDOW_COLOR(disabledForegroundColor, setDisabledForegroundColor, resetDisabledForegroundColor,
             PP_DISABLED_FOREGROUND, disabledForeground)
WINDOW_COLOR(disabledBackgroundColor, setDisabledBackgroundColor, resetDisabledBackgroundColor,
             PP_DISABLED_BACKGROUND, windowBackground)
WINDOW_COLOR(hiliteForegroundColor, setHiliteForegroundColor, resetHiliteForegroundColor,
             PP_HILITE_FOREGROUND, hiliteForeground)
WINDOW_COLOR(hiliteBackgroundColor, setHiliteBackgroundColor, resetHiliteBackgroundColor,
             PP_HILITE_BACKGROUND, hiliteBackground)
WINDOW_COLOR(activeColor, setActiveColor, resetActiveColor, PP_ACTIVE, activeColor)
WINDOW_COLOR(inactiveColor, setInactiveColor, resetInactiveColor, PP_INACTIVE, inactiveColor)

static ISize characterSizeOf(const IFont& font)
{
    return ISize(font.avgCharWidth(), font.maxCharHeight());
}

IWindow& IWindow::setFont(const IFont& font)
{
    data->characterSize = characterSizeOf(font);
    font.setWindowFont(this); // an observer may delete this window
    return *this;
}

IWindow& IWindow::resetFont()
{
    data->characterSize = ISize();         // until it is asked for
    WinRemovePresParam(handle(), PP_FONT); // an observer may delete this window
    return *this;
}

IFont IWindow::font() const { return IFont(this); }

ISize IWindow::characterSize() const
{
    if (data->characterSize.width() == 0 || data->layout & fontChanged) {
        data->characterSize = characterSizeOf(font());
        data->layout &= ~fontChanged;
    }
    return data->characterSize;
}

static bool hasOwnFont(WindowHandle window)
{
    char start[16];
    return WinQueryPresParam(window, PP_FONT, 0, nullptr, sizeof start, start, PRESPARAM_OWN);
}

IWindow& IWindow::setLayoutChanged(unsigned long flags, unsigned long flagsToClear)
{
    data->layout = (data->layout & ~flagsToClear) | flags;
    const bool tellsFont = flags & fontChanged && !(flags & sizeChanged);
    const bool isFixed = data->fixedMinimumSize != ISize(-1, -1);
    const bool tellsMinimumSize =
        flags & minimumSizeChanged && (data->isFixingMinimumSize || !isFixed);
    if (!tellsFont && !tellsMinimumSize && !(flags & (sizeChanged | windowDeleted)))
        return *this;

    IWindow* parent = this->parent();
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
        if (parent && parent == owner() && !hasOwnFont(handle()))
            parentFlags |= childFontChanged;
        data->layout &= ~childFontChanged;
    }
    if (parent && parentFlags)
        parent->setLayoutChanged(parentFlags);
    return *this;
}

IBase::Boolean IWindow::isLayoutChanged(unsigned long flags) const { return data->layout & flags; }
IRectangle IWindow::layoutRectangle() const { return rect(); }

// Who is asked for the size may delete the window instead.
ISize IWindow::minimumSize(Boolean ignoreFixedSize) const
{
    if (!ignoreFixedSize && data->fixedMinimumSize != ISize(-1, -1)) {
        data->layout &= ~minimumSizeChanged;
        return data->fixedMinimumSize;
    }
    if (data->layout & (minimumSizeChanged | layoutNeeded) || data->minimumSize == ISize() ||
        !isMinimumSizeCachingEnabled()) {
        const IWindowHandle window = windowHandle;
        const ISize needed = calcMinimumSize();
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
    data->minimumSize = size;
    return *this;
}
