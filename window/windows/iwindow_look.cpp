// Colours and fonts of windows.
#include "icolor.hpp"
#include "iexcept.hpp"
#include "ifont.hpp"
#include "iwindow_data.h"
#include "librarymessages.h"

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
