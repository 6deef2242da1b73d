/*
 * Turns a change of the four title text colours into a notification for the title's observers,
 * then hands every event on to the text control handler, whose answer is returned.
 */
#include "ititlnot.hpp"
#include "ititle.hpp"
#include "parameternotes.h"
#include "platform/window/window.h"

IWindowNotifyHandler& ITitle::notifyHandler()
{
    // Made at first use and never deleted, so the reference stays good even while static objects
    // are destroyed.
    static ITitleNotifyHandler& handler = *new ITitleNotifyHandler;
    return handler;
}

IBase::Boolean ITitleNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    static constexpr ParameterNotification notifications[] = {
        {PP_ACTIVE_TEXT, &ITitle::activeTextForegroundColorId},
        {PP_ACTIVE_TEXT_BACKGROUND, &ITitle::activeTextBackgroundColorId},
        {PP_INACTIVE_TEXT, &ITitle::inactiveTextForegroundColorId},
        {PP_INACTIVE_TEXT_BACKGROUND, &ITitle::inactiveTextBackgroundColorId},
    };
    notifyOfParameter(event, ControlNote::titleColor, notifications);
    return ITextControlNotifyHandler::dispatchHandlerEvent(event);
}
