// What a control tells its owner.
#pragma once
#include "ievent.hpp"

class IControlEvent : public IEvent
{
public:
    explicit IControlEvent(const IEvent& event);
    virtual unsigned long controlId() const { return parameter1().lowHalf(); }
    unsigned long notificationCode() const { return parameter1().highHalf(); }
};
