#include "iguihndl.hpp"
#include "iexcept.hpp"
#include "ithread.hpp"
#include "platform/window/window.h"

static uint32_t broadcastFlags(BroadcastTo to)
{
    switch (to) {
    case BroadcastTo::descendants:
        return BROADCAST_DESCENDANTS;
    case BroadcastTo::frames:
        return BROADCAST_FRAMES;
    default:
        return BROADCAST_DESCENDANTS | BROADCAST_FRAMES;
    }
}

static void require(bool done, const char* callName, const char* function, unsigned long line)
{
    if (!done)
        IException::throwGUIError(callName, IExceptionLocation::in("ihandle", function, line),
                                  IException::invalidParameter);
}

IBase::Boolean IWindowHandle::isValid() const
{
    return WinQueryAnchorBlock(value()) || WinIsWindow(IThread::current().anchorBlock(), value());
}

void IWindowHandle::postEvent(unsigned long eventId, const IEventParameter1& parameter1,
                              const IEventParameter2& parameter2) const
{
    require(WinPostMsg(value(), eventId, parameter1, parameter2), "WinPostMsg",
            "IWindowHandle::postEvent(unsigned long,const IEventParameter1&,const "
            "IEventParameter2&) const",
            163);
}

IEventResult IWindowHandle::sendEvent(unsigned long eventId, const IEventParameter1& parameter1,
                                      const IEventParameter2& parameter2) const
{
    return WinSendMsg(value(), eventId, parameter1, parameter2);
}

void IWindowHandle::postEvents(unsigned long eventId, const IEventParameter1& parameter1,
                               const IEventParameter2& parameter2, BroadcastTo to) const
{
    require(WinBroadcastMsg(value(), eventId, parameter1, parameter2, broadcastFlags(to)),
            "WinBroadcastMsg",
            "IWindowHandle::postEvents(unsigned long,const IEventParameter1&,const "
            "IEventParameter2&,BroadcastTo) const",
            191);
}

void IWindowHandle::sendEvents(unsigned long eventId, const IEventParameter1& parameter1,
                               const IEventParameter2& parameter2, BroadcastTo to) const
{
    require(WinBroadcastMsg(value(), eventId, parameter1, parameter2,
                            BROADCAST_SEND | broadcastFlags(to)),
            "WinBroadcastMsg",
            "IWindowHandle::sendEvents(unsigned long,const IEventParameter1&,const "
            "IEventParameter2&,BroadcastTo) const",
            125);
}

void IMessageQueueHandle::postEvent(unsigned long eventId, const IEventParameter1& parameter1,
                                    const IEventParameter2& parameter2) const
{
    require(WinPostQueueMsg(value(), eventId, parameter1, parameter2), "WinPostQueueMsg",
            "IMessageQueueHandle::postEvent(unsigned long,const IEventParameter1&,const "
            "IEventParameter2&) const",
            228);
}

void IMessageQueueHandle::postEvent(const IMessageQueueHandle& queue, unsigned long eventId,
                                    const IEventParameter1& parameter1,
                                    const IEventParameter2& parameter2)
{
    require(WinPostQueueMsg(queue.value(), eventId, parameter1, parameter2), "WinPostQueueMsg",
            "IMessageQueueHandle::postEvent(const IMessageQueueHandle&,unsigned long,const "
            "IEventParameter1&,const IEventParameter2&)",
            240);
}

void IMessageQueueHandle::postEvents(unsigned long eventId, const IEventParameter1& parameter1,
                                     const IEventParameter2& parameter2)
{
    require(WinBroadcastMsg(0, eventId, parameter1, parameter2, BROADCAST_QUEUES),
            "WinBroadcastMsg",
            "IMessageQueueHandle::postEvents(unsigned long,const IEventParameter1&,const "
            "IEventParameter2&)",
            251);
}
