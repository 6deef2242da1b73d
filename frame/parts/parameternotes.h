// Tells the observers of a window about presentation parameters of its own kind.
#pragma once
#include "controlnotes.h"
#include "inotify.hpp"
#include <span>

struct ParameterNotification
{
    unsigned long parameter;
    const INotificationId* id;
};

void notifyOfParameter(const IEvent& event, ControlNote note,
                       std::span<const ParameterNotification> notifications);
