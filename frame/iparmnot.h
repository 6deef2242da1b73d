// Tells the observers of a window about presentation parameters of its own kind.
#pragma once
#include "ictlnote.h"
#include "iwinnhdr.hpp"
#include <span>

class IParameterNotifyHandler : public IWindowNotifyHandler
{
public:
    struct Notification
    {
        unsigned long parameter;
        const INotificationId* id;
    };
    IParameterNotifyHandler(ControlNote note, std::span<const Notification> notifications)
        : note(note), notifications(notifications)
    {}
    Boolean dispatchHandlerEvent(IEvent& event) override;

private:
    const Notification* find(unsigned long parameter) const;

    ControlNote note;
    std::span<const Notification> notifications;
};
