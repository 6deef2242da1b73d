/*
 * Two shared handlers that react to a new size and to a new background. Both answer false, so the
 * event goes on to whoever comes next. Each is made when instance() is first called and stays
 * until the program ends.
 */
#include "ispinprt.hpp"
#include "handlercalls.h"
#include "ispinbas.hpp"
#include "platform/controls/spinbutton.h"

ISpinButtonSizeHandler& ISpinButtonSizeHandler::instance()
{
    static ISpinButtonSizeHandler& handler = *new ISpinButtonSizeHandler;
    return handler;
}

ISpinButtonSizeHandler::ISpinButtonSizeHandler()
    : ITypedHandler({HANDLER_CALLS_HERE("ispinprt", ISpinButtonSizeHandler, IBaseSpinButton),
                     "spinButton != 0"})
{}

IBase::Boolean ISpinButtonSizeHandler::windowResize(IResizeEvent& event)
{
    const auto* const position = reinterpret_cast<const WindowPosition*>(event.parameter1().word());
    // With parameter 2 zero the position is not looked at, and the adjustment is asked for in any
    // case.
    const bool isAdjusted = event.parameter2() && !(position->flags & POS_NOADJUST);
    if (!isAdjusted)
        event.handle().sendEvent(WM_ADJUSTWINDOWPOS, event.parameter1());
    return false;
}

ISpinButtonPresParamHandler& ISpinButtonPresParamHandler::instance()
{
    static ISpinButtonPresParamHandler& handler = *new ISpinButtonPresParamHandler;
    return handler;
}

IBase::Boolean ISpinButtonPresParamHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() != WM_PRESPARAMCHANGED || event.parameter1() != PP_BACKGROUND)
        return false;
    const WindowHandle spinButton = event.handle(), field = WinWindowFromID(spinButton, SPIN_FIELD);
    std::int32_t color;
    // When the query finds no color, the field's earlier copy has to go, or it would keep the old
    // background.
    if (WinQueryPresParam(spinButton, PP_BACKGROUND, 0, nullptr, sizeof color, &color,
                          PRESPARAM_OWN))
        WinSetPresParam(field, PP_BACKGROUND, sizeof color, &color);
    else
        WinRemovePresParam(field, PP_BACKGROUND);
    return false;
}
