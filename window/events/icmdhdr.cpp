/*
 * Sends WM_COMMAND to command() and WM_SYSCOMMAND to systemCommand(), and tells from the second
 * parameter where a command came from.
 */
#include "icmdhdr.hpp"
#include "platform/window/window.h"

ICommandEvent::CommandSource ICommandEvent::source() const
{
    // The forwarded flag is masked out first, so that a command passed on still shows its source;
    // unknown numbers count as other.
    switch (parameter2().lowHalf() & ~forwarded) {
    case 1:
        return pushButton;
    case 2:
        return menu;
    case 3:
        return accelerator;
    default:
        return other;
    }
}

IBase::Boolean ICommandHandler::dispatchHandlerEvent(IEvent& event)
{
    switch (event.eventId()) {
    case WM_COMMAND:
        return offerAs<ICommandEvent>(event,
                                      [this](ICommandEvent& event) { return command(event); });
    case WM_SYSCOMMAND:
        return offerAs<ICommandEvent>(
            event, [this](ICommandEvent& event) { return systemCommand(event); });
    default:
        return false;
    }
}

IBase::Boolean ICommandHandler::command(ICommandEvent&) { return false; }
IBase::Boolean ICommandHandler::systemCommand(ICommandEvent&) { return false; }
