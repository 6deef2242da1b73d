// Colours and fonts of windows.
#include "icolor.hpp"
#include "iexcept.hpp"
#include "ifont.hpp"
#include "iwindow_data.h"
#include "librarymessages.h"
#include "parametercolors.h"

// Reads and writes the colours and fonts of a window as its presentation parameters, so the system
// keeps the values and no copy of a colour is held here. Only the character size is cached in the
// window's data: setFont fills it, resetFont empties it, and characterSize() measures again when
// it is empty or the font has changed.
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

// The shifts bring each part down to the lowest byte: 0x00FF8040 gives 0xFF, 0xFF80 and 0xFF8040,
// which end in FF, 80 and 40.
static IColor colorOf(int32_t rgb) { return IColor(rgb >> 16, rgb >> 8, rgb); }

IColor IWindow::color(unsigned long parameter, const IColor& defaultColor) const
{
    int32_t rgb;
    return queryColor(handle(), parameter, rgb) ? colorOf(rgb) : defaultColor;
}

IColor IWindow::color(unsigned long parameter) const
{
    int32_t rgb;
    // With no default to fall back on, a colour that can't be read is an error here.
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

PARAMETER_COLOR(IWindow, foreground, Foreground, PP_FOREGROUND, windowText)
PARAMETER_COLOR(IWindow, background, Background, PP_BACKGROUND, windowBackground)
PARAMETER_COLOR(IWindow, border, Border, PP_BORDER, windowFrame)
PARAMETER_COLOR(IWindow, shadow, Shadow, PP_SHADOW, shadow)
PARAMETER_COLOR(IWindow, disabledForeground, DisabledForeground, PP_DISABLED_FOREGROUND,
                disabledForeground)
PARAMETER_COLOR(IWindow, disabledBackground, DisabledBackground, PP_DISABLED_BACKGROUND,
                windowBackground)
PARAMETER_COLOR(IWindow, hiliteForeground, HiliteForeground, PP_HILITE_FOREGROUND, hiliteForeground)
PARAMETER_COLOR(IWindow, hiliteBackground, HiliteBackground, PP_HILITE_BACKGROUND, hiliteBackground)
PARAMETER_COLOR(IWindow, active, Active, PP_ACTIVE, activeColor)
PARAMETER_COLOR(IWindow, inactive, Inactive, PP_INACTIVE, inactiveColor)

static ISize characterSizeOf(const IFont& font)
{
    return ISize(font.avgCharWidth(), font.maxCharHeight());
}

IWindow& IWindow::setFont(const IFont& font)
{
    // Stored before the font is set, because the data may be gone afterwards.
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
    // A width of 0 means not measured yet. The flag fontChanged is set by dispatching when the
    // font parameter changes, also when that didn't go through setFont.
    if (data->characterSize.width() == 0 || data->layout & fontChanged) {
        data->characterSize = characterSizeOf(font());
        // Cleared so that the next call uses the cache. Anyone who asks
        // isLayoutChanged(fontChanged) after this no longer sees the change.
        data->layout &= ~fontChanged;
    }
    return data->characterSize;
}
