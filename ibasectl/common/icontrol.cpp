/*
 * Creates the window of a control and changes its style bits afterwards. The switches for group
 * and tab stop go through switchStyle() to changeStyle(), which writes the style only when it
 * differs and answers whether it did; extended styles have a like path of their own. The frame
 * around a window decides which default background a control gets.
 */
#include "icontrol.hpp"
#include "icolor.hpp"
#include "platform/window/window.h"
#include "styleflags.h"

void IControl::createControl(unsigned long id, IWindow& parent, IWindow* owner,
                             const IRectangle& initial, const IStyleBits& style,
                             const char* windowClass, const void* controlData)
{
    // The header writes these two styles as numbers; the build stops here should they differ from
    // the platform's.
    static_assert(group == WS_GROUP && tabStop == WS_TABSTOP);
    // Must come before platformStyleBits(), which may read the extended style from the object, as
    // that of the setting buttons does. Bits that were set earlier stay.
    setExtendedStyle(extendedStyle() | style.extendedBits());
    startHandlingEventsFor(create(id, nullptr, platformStyleBits(style), windowClass,
                                  parent.handle(), owner ? owner->handle() : IWindowHandle(),
                                  initial, controlData));
}

IBase::Boolean IControl::changeStyle(unsigned long newStyle)
{
    if (newStyle == style())
        return false;
    setStyle(newStyle);
    return true;
}

IBase::Boolean IControl::changeExtendedStyle(unsigned long newStyle)
{
    if (newStyle == extendedStyle())
        return false;
    setExtendedStyle(newStyle);
    return true;
}

static unsigned long switched(unsigned long style, unsigned long bits, bool on)
{
    // Switching 0x10000 off in 0x30000 leaves 0x20000; the other bits are not touched.
    return on ? style | bits : style & ~bits;
}

IBase::Boolean IControl::switchStyle(unsigned long bits, Boolean on)
{
    return changeStyle(switched(style(), bits, on));
}
IBase::Boolean IControl::switchExtendedStyle(unsigned long bits, Boolean on)
{
    return changeExtendedStyle(switched(extendedStyle(), bits, on));
}

IControl& IControl::enableGroup(Boolean enable)
{
    switchStyle(group.windowBits(), enable);
    return *this;
}
IControl& IControl::disableGroup() { return enableGroup(false); }
IBase::Boolean IControl::isGroup() const { return style() & group.windowBits(); }

IControl& IControl::enableTabStop(Boolean enable)
{
    switchStyle(tabStop.windowBits(), enable);
    return *this;
}
IControl& IControl::disableTabStop() { return enableTabStop(false); }
IBase::Boolean IControl::isTabStop() const { return style() & tabStop.windowBits(); }

IWindowHandle IControl::frameOf(const IWindowHandle& window)
{
    return window.sendEvent(WM_QUERYFOCUSCHAIN, CHAIN_FRAME).word();
}

IColor IControl::defaultColorFor(const IWindowHandle& window)
{
    static constexpr uint16_t isDialog = 0x100;
    const IWindowHandle frame = frameOf(window);
    // The frame is tested before its flags are read; without one the window background is the
    // answer.
    if (frame && WinQueryWindowUShort(frame, QWS_FLAGS) & isDialog)
        return IGUIColor(IColor::dialogBackground);
    return IGUIColor(IColor::windowBackground);
}
