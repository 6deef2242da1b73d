/*
 * Reads the device, the outcome and the error text out of the media events.
 */
#include "immevent.hpp"
#include "immowin.hpp"
#include "mediamodules.h"
#include "platform/media/mediaservices.h"

IMMDevice* IMMDeviceBaseEvent::device() const
{
    const auto* const receiver = dynamic_cast<IMMMessageWindow*>(window());
    return receiver ? receiver->device() : nullptr;
}

IMMNotifyEvent::NotificationType IMMNotifyEvent::notificationType() const
{
    // Numbers below 3 are outcomes themselves, the rest are errors: 1 gives superseded, 300 gives
    // error.
    return errorId() < error ? static_cast<NotificationType>(errorId()) : error;
}

IString IMMNotifyEvent::errorText(unsigned long errorId)
{
    char text[513];
    return mmGetErrorString(errorId, text, sizeof text) == 0 ? text : "";
}

IBase::Boolean IMMPassDeviceEvent::isGainingUse() const
{
    return parameter2().lowHalf() == USE_GAINED;
}
