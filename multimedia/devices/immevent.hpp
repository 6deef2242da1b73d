// What the media services tell the window of a device.
#pragma once
#include "ievent.hpp"
#include "immtime.hpp"

class IMMDevice;

class IMMDeviceBaseEvent : public IEvent
{
public:
    explicit IMMDeviceBaseEvent(const IEvent& event) : IEvent(event) {}
    // Null when the window has no object.
    IMMDevice* device() const;
};

// A command has ended, or something else has put an end to it.
class IMMNotifyEvent : public IMMDeviceBaseEvent
{
public:
    using IMMDeviceBaseEvent::IMMDeviceBaseEvent;

    enum Command : std::uint8_t {
        open = 1,
        close,
        play = 4,
        seek,
        stop,
        pause,
        information,
        capability,
        status,
        set = 12,
        step,
        record,
        save = 16,
        cue,
        cuePoint = 19,
        positionTracking,
        load = 22,
        acquire,
        release,
        masterAudio,
        discTable,
        connector = 28,
        resume,
        connectorInformation = 31,
        connection = 33,
        deleteSelection = 53,
        cut,
        paste,
        copy,
        redo,
        undo,
    };
    enum NotificationType { successful, superseded, aborted, error };

    Command command() const { return static_cast<Command>(parameter2().highHalf()); }
    NotificationType notificationType() const;
    unsigned long errorId() const { return parameter1().lowHalf(); }
    unsigned short userParameter() const { return parameter1().highHalf(); }

    // Empty when the services have none.
    static IString errorText(unsigned long errorId);
};

// Another program has taken the device, or this one has it again.
class IMMPassDeviceEvent : public IMMDeviceBaseEvent
{
public:
    using IMMDeviceBaseEvent::IMMDeviceBaseEvent;
    Boolean isGainingUse() const;
};

// Both kinds of position count 3,000 a second, whatever the device's time format is. Whole
// milliseconds are position().mediaTime() / 3.
class IMMPositionChangeEvent : public IMMDeviceBaseEvent
{
public:
    using IMMDeviceBaseEvent::IMMDeviceBaseEvent;
    IMMTime position() const { return IMMTime(parameter2()); }
    unsigned short userParameter() const { return parameter1().lowHalf(); }
};

class IMMCuePointEvent : public IMMDeviceBaseEvent
{
public:
    using IMMDeviceBaseEvent::IMMDeviceBaseEvent;
    IMMTime position() const { return IMMTime(parameter2()); }
    unsigned short userParameter() const { return parameter1().lowHalf(); }
};

class IMMDeviceEvent : public IMMDeviceBaseEvent
{
public:
    using IMMDeviceBaseEvent::IMMDeviceBaseEvent;
    unsigned short eventCode() const { return parameter1().lowHalf(); }
    unsigned long eventData() const { return parameter2(); }
};
