/*
 * Wraps the platform's push button and keeps its options in the window's style bits, so the
 * queries read the live window and no copy can go stale. Construction turns the style into
 * platform bits, and the enable methods switch those bits later. The default button is the
 * exception: it is recorded in the frame as well, and enableDefault keeps both places in step.
 */
#include "ipushbut.hpp"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "iexcept.hpp"
#include "platform/controls/button.h"
#include "platform/window/window.h"
#include "styleflags.h"

DEFAULT_STYLE(IPushButton)

IPushButton::IPushButton(unsigned long id, IWindow* parent, IWindow* owner,
                         const IRectangle& initial, const Style& style)
{
    required(parent, "parent!=0",
             IExceptionLocation::in("ipushbut", CONSTRUCTOR_OF(IPushButton), 251));
    createControl(id, *parent, owner, initial, style, className(CLASS_BUTTON));
}

IPushButton::IPushButton(unsigned long id, IWindow* parent) { wrapWindow(id, parent); }
IPushButton::IPushButton(const IWindowHandle& handle) { wrapWindow(handle); }

unsigned long IPushButton::platformStyleBits(const IWindow::Style& style,
                                             Boolean extendedOnly) const
{
    // The header writes these styles as plain numbers. The bits are passed on unchanged below, so
    // they have to equal the platform's.
    static_assert(help == BS_HELP && systemCommand == BS_SYSCOMMAND &&
                  defaultButton == BS_DEFAULT && noBorder == BS_NOBORDER);
    const unsigned long bits = IButton::platformStyleBits(style, extendedOnly);
    return extendedOnly ? bits : bits | (style.windowBits() & BS_OPTIONS);
}

ISize IPushButton::calcMinimumSize() const
{
    static constexpr long edges = 9, gap = 2;
    // With borders of 1 this adds 9 + 2 = 11 to the width of the text and 9 to its height.
    return roomForText() + ISize(edges * WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER) + gap,
                                 edges * WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER));
}

// The frame keeps its default button in mind while other buttons have the focus.
IPushButton& IPushButton::enableDefault(Boolean enable)
{
    // The message is sent just for a change, but the frame's entry below is written even when the
    // button already has the style.
    if (isDefault() != enable)
        sendEvent(BM_SETDEFAULT, enable);
    const IWindowHandle frame = frameOf(handle());
    if (!frame)
        return *this;
    if (enable)
        WinSetWindowULong(frame, QWL_DEFBUTTON, handle());
    else if (WinQueryWindowULong(frame, QWL_DEFBUTTON) == handle())
        WinSetWindowULong(frame, QWL_DEFBUTTON, 0);
    return *this;
}
IPushButton& IPushButton::disableDefault() { return enableDefault(false); }
IBase::Boolean IPushButton::isDefault() const { return style() & defaultButton.windowBits(); }

IPushButton& IPushButton::enableHelp(Boolean enable)
{
    switchStyle(help.windowBits(), enable);
    return *this;
}
IPushButton& IPushButton::disableHelp() { return enableHelp(false); }
IBase::Boolean IPushButton::isHelp() const { return style() & help.windowBits(); }

IPushButton& IPushButton::enableSystemCommand(Boolean enable)
{
    switchStyle(systemCommand.windowBits(), enable);
    return *this;
}
IPushButton& IPushButton::disableSystemCommand() { return enableSystemCommand(false); }
IBase::Boolean IPushButton::isSystemCommand() const { return style() & systemCommand.windowBits(); }

IPushButton& IPushButton::enableBorder(Boolean enable)
{
    // The style is stored inverted, as noBorder, hence the negation. A call that changes nothing
    // causes no repaint.
    if (switchStyle(noBorder.windowBits(), !enable))
        refresh();
    return *this;
}
IPushButton& IPushButton::disableBorder() { return enableBorder(false); }
IBase::Boolean IPushButton::hasBorder() const { return !(style() & noBorder.windowBits()); }
