// A device with a door, whose medium can be taken out. While the device can be used, handlers and
// observers hear when a medium comes or goes.
#pragma once
#include "immplayd.hpp"
#include "itimer.hpp"

class IMMRemovableMediaHandler;
class IMMRemovableMediaNotifyHandler;

class IMMRemovableMedia : public IMMPlayableDevice
{
public:
    // The event data is 1 when a medium has come, 0 when it has gone.
    static const INotificationId mediaLoadedId;

    explicit IMMRemovableMedia(const IString& deviceType, Boolean openNow = true,
                               unsigned long deviceNumber = 0, Boolean shareable = true);
    IMMRemovableMedia(unsigned long deviceId, const IString& alias);
    ~IMMRemovableMedia() override;

    Boolean isMediaPresent(CallType call = wait) const;
    virtual IMMRemovableMedia& openDoor(Boolean open = true, CallType call = wait);
    virtual IMMRemovableMedia& closeDoor(CallType call = wait);
    virtual IMMRemovableMedia& lockDoor(Boolean lock = true, CallType call = wait);
    virtual IMMRemovableMedia& unlockDoor(CallType call = wait);

    IMMRemovableMedia& enableNotification(Boolean enable = true) override;
    IMMRemovableMedia& setNotificationHandler(IMMRemovableMediaNotifyHandler* notifyHandler);
    IMMRemovableMediaNotifyHandler* notificationHandler() const;

    // Looks once a second whether there is a medium.
    void startMediaPoll();
    void stopMediaPoll();
    void checkMedia();

protected:
    // What the disc tells about itself, as far as the answer has room.
    IString discText(unsigned long flag, unsigned long room, CallType call,
                     const IExceptionLocation& location) const;

private:
    void attachHandler();
    unsigned long mediumNumber() const; // 0: there is none

    std::unique_ptr<IMMRemovableMediaHandler> handler; // starts and stops the timer
    ITimer pollTimer;
    unsigned long knownMedium = 0;
};
