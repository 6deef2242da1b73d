/*
 * Supplies the handler that reports a menu's colour changes to observers, by matching presentation
 * parameters with notification ids.
 */
#include "imnunot.hpp"
#include "imenu.hpp"
#include "parameternotes.h"
#include "platform/window/window.h"

IWindowNotifyHandler& IMenu::notifyHandler()
{
    // Made at the first call and never deleted, so it can still be used while the program ends.
    static IMenuNotifyHandler& handler = *new IMenuNotifyHandler;
    return handler;
}

IBase::Boolean IMenuNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    static constexpr ParameterNotification notifications[] = {
        {PP_MENU_FOREGROUND, &IMenu::foregroundColorId},
        {PP_MENU_BACKGROUND, &IMenu::backgroundColorId},
        {PP_MENU_HILITE_FOREGROUND, &IMenu::hiliteForegroundColorId},
        {PP_MENU_HILITE_BACKGROUND, &IMenu::hiliteBackgroundColorId},
        {PP_MENU_DISABLED_FOREGROUND, &IMenu::disabledForegroundColorId},
        {PP_MENU_DISABLED_BACKGROUND, &IMenu::disabledBackgroundColorId},
    };
    // Colours come first; the base class then sees the same event and decides the result.
    notifyOfParameter(event, ControlNote::menuColor, notifications);
    return IWindowNotifyHandler::dispatchHandlerEvent(event);
}
