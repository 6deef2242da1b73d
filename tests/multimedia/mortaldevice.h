// A device that may go whatever it tells of: a new one is used again and again, and deleted by its
// observer one notification later each time, until it stays.
#pragma once
#include "immdev.hpp"
#include "iobservr.hpp"
#include <memory>

template <class Device>
class MortalDevice : public IObserver
{
public:
    // The use is one call to the device, and what comes of it.
    template <class Use>
    static void outlives(const Use& use)
    {
        for (int patience = 1;; ++patience) {
            MortalDevice owner(patience);
            use(owner.device);
            if (owner.device)
                return;
        }
    }

private:
    explicit MortalDevice(int patience) : patience(patience)
    {
        device->enableNotification().addObserver(*this);
    }
    ~MortalDevice() override
    {
        if (device)
            device->removeObserver(*this);
    }
    IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
    {
        if (event.id() != IStandardNotifier::deleteId && --patience == 0)
            device.reset();
        return *this;
    }

    std::unique_ptr<Device> device = std::make_unique<Device>();
    int patience;
};
