// Tells the observers of a window about presentation parameters of its own kind.
#pragma once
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
    // The mark tells this handler's postponed notifications from others.
    IParameterNotifyHandler(unsigned short mark, std::span<const Notification> notifications)
        : mark(mark), notifications(notifications)
    {}
    Boolean dispatchHandlerEvent(IEvent& event) override;

private:
    const Notification* find(unsigned long parameter) const;

    unsigned short mark;
    std::span<const Notification> notifications;
};
