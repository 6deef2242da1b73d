/*
 * Turns the methods of window and queue handles into calls of the window system, with value() as
 * the target. Posting puts a message into a queue and returns, sending waits until it has been
 * handled. Posts and broadcasts give their result to require(), together with the name of the
 * system function and the place to report; sendEvent() returns the receiver's answer instead.
 */
#include "iguihndl.hpp"
#include "iexcept.hpp"
#include "ithread.hpp"
#include "platform/window/window.h"
#include "require.h"

// Translates the audience into system flags; posted and sent broadcasts share it, so both reach
// the same windows for the same value.
static uint32_t broadcastFlags(BroadcastTo to)
{
    switch (to) {
    case BroadcastTo::descendants:
        return BROADCAST_DESCENDANTS;
    case BroadcastTo::frames:
        return BROADCAST_FRAMES;
    // descendantFrames arrives here and needs both bits, as it joins the two conditions.
    default:
        return BROADCAST_DESCENDANTS | BROADCAST_FRAMES;
    }
}

IBase::Boolean IWindowHandle::isValid() const
{
    // One positive answer is enough. The second question, which needs the current thread's anchor
    // block, is put only when the first yields 0.
    return WinQueryAnchorBlock(value()) || WinIsWindow(IThread::current().anchorBlock(), value());
}

// Returns before the event is handled. A parameter that carries an address must therefore point to
// something that outlives this call, not to a local of the caller.
void IWindowHandle::postEvent(unsigned long eventId, const IEventParameter1& parameter1,
                              const IEventParameter2& parameter2) const
{
    require(WinPostMsg(value(), eventId, parameter1, parameter2), "WinPostMsg",
            IExceptionLocation::in(
                "ihandle",
                "IWindowHandle::postEvent(unsigned long,const IEventParameter1&,const "
                "IEventParameter2&) const",
                163),
            IException::invalidParameter);
}

IEventResult IWindowHandle::sendEvent(unsigned long eventId, const IEventParameter1& parameter1,
                                      const IEventParameter2& parameter2) const
{
    // The result is not checked: 0 may be a proper answer of the receiver and cannot be told from
    // a failure.
    return WinSendMsg(value(), eventId, parameter1, parameter2);
}

void IWindowHandle::postEvents(unsigned long eventId, const IEventParameter1& parameter1,
                               const IEventParameter2& parameter2, BroadcastTo to) const
{
    // Without BROADCAST_SEND the message is posted to the windows, so no answers come back and the
    // rule for addresses in postEvent() holds here too.
    require(WinBroadcastMsg(value(), eventId, parameter1, parameter2, broadcastFlags(to)),
            "WinBroadcastMsg",
            IExceptionLocation::in(
                "ihandle",
                "IWindowHandle::postEvents(unsigned long,const IEventParameter1&,const "
                "IEventParameter2&,BroadcastTo) const",
                191),
            IException::invalidParameter);
}

void IWindowHandle::sendEvents(unsigned long eventId, const IEventParameter1& parameter1,
                               const IEventParameter2& parameter2, BroadcastTo to) const
{
    // BROADCAST_SEND is what sets this call apart from postEvents(): the windows have dealt with
    // the message when it returns.
    require(WinBroadcastMsg(value(), eventId, parameter1, parameter2,
                            BROADCAST_SEND | broadcastFlags(to)),
            "WinBroadcastMsg",
            IExceptionLocation::in(
                "ihandle",
                "IWindowHandle::sendEvents(unsigned long,const IEventParameter1&,const "
                "IEventParameter2&,BroadcastTo) const",
                125),
            IException::invalidParameter);
}

void IMessageQueueHandle::postEvent(unsigned long eventId, const IEventParameter1& parameter1,
                                    const IEventParameter2& parameter2) const
{
    // The message goes to a queue and names no window, so it is for the loop that reads the queue,
    // not for a window procedure.
    require(WinPostQueueMsg(value(), eventId, parameter1, parameter2), "WinPostQueueMsg",
            IExceptionLocation::in(
                "ihandle",
                "IMessageQueueHandle::postEvent(unsigned long,const IEventParameter1&,const "
                "IEventParameter2&) const",
                228),
            IException::invalidParameter);
}

// Serves a queue given as an argument. This overload has no default parameters, so both must be
// written out.
void IMessageQueueHandle::postEvent(const IMessageQueueHandle& queue, unsigned long eventId,
                                    const IEventParameter1& parameter1,
                                    const IEventParameter2& parameter2)
{
    require(WinPostQueueMsg(queue.value(), eventId, parameter1, parameter2), "WinPostQueueMsg",
            IExceptionLocation::in(
                "ihandle",
                "IMessageQueueHandle::postEvent(const IMessageQueueHandle&,unsigned long,const "
                "IEventParameter1&,const IEventParameter2&)",
                240),
            IException::invalidParameter);
}

void IMessageQueueHandle::postEvents(unsigned long eventId, const IEventParameter1& parameter1,
                                     const IEventParameter2& parameter2)
{
    // No window is the starting point here, hence the 0; BROADCAST_QUEUES selects the receivers.
    require(WinBroadcastMsg(0, eventId, parameter1, parameter2, BROADCAST_QUEUES),
            "WinBroadcastMsg",
            IExceptionLocation::in(
                "ihandle",
                "IMessageQueueHandle::postEvents(unsigned long,const IEventParameter1&,const "
                "IEventParameter2&)",
                251),
            IException::invalidParameter);
}
