// Sets the program's amplifier, and lets its user hear what the microphone hears.
#pragma once
#include "platform/media/devices/mediadevice.h"
#include "platform/media/sound/soundrun.h"

class AmplifierMixer : public MediaDevice
{
public:
    using MediaDevice::MediaDevice;

private:
    uint32_t perform(MediaRequest& request) override;
    void stop() override { monitor.reset(); }
    void interrupt() override;
    void goOn() override;
    uint32_t answerCapability(const MediaRequest& request) const;
    uint32_t answerStatus(const MediaRequest& request) const;
    uint32_t set(const MediaRequest& request);
    uint32_t enableMonitoring(bool enable);

    std::unique_ptr<SoundRun> monitor;
    bool isInterrupted = false;
};
