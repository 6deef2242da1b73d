// The window that the media services tell how a device is doing. Each device has its own.
#pragma once
#include "iobjwin.hpp"

class IMMDevice;

class IMMMessageWindow : public IObjectWindow
{
public:
    explicit IMMMessageWindow(IMMDevice* device) : served(device) {}
    IMMDevice* device() const { return served; }

    // The handler is not owned.
    IMMMessageWindow& setNotificationHandler(IWindowNotifyHandler* notifyHandler);

private:
    IMMDevice* const served;
};
