// What holds for the sound of the whole system. Each setting has a current value and a saved one.
//
//   IMMMasterAudio().setVolume(30).saveVolume();
#pragma once
#include "immdev.hpp"

// Only declared, so the constructor and the destructor, which need the whole type, can't be
// written inline here.
class IMMMasterAudioDevice;

// Keeps no setting itself but asks or tells the services each time. So a short-lived object, as in
// the example, is enough, and nothing has to be refreshed when another program changes the volume.
class IMMMasterAudio : public IStandardNotifier
{
public:
    // Two separate bits, 14 and 15, that go straight into the flags of a request.
    enum SettingSource : std::uint32_t { current = 0x4000, saved = 0x8000 };

    IMMMasterAudio();
    ~IMMMasterAudio() override;
    // Each object owns its device alone; the const pointer rules out moving too.
    IMMMasterAudio(const IMMMasterAudio&) = delete;
    IMMMasterAudio& operator=(const IMMMasterAudio&) = delete;

    virtual IMMMasterAudio& enableSpeakers(Boolean enable = true,
                                           IMMDevice::CallType call = IMMDevice::wait);
    virtual IMMMasterAudio& disableSpeakers(IMMDevice::CallType call = IMMDevice::wait);
    virtual IMMMasterAudio& saveSpeakersSetting(IMMDevice::CallType call = IMMDevice::wait);
    Boolean areSpeakersEnabled(SettingSource source = current,
                               IMMDevice::CallType call = IMMDevice::wait) const;

    virtual IMMMasterAudio& enableHeadphones(Boolean enable = true,
                                             IMMDevice::CallType call = IMMDevice::wait);
    virtual IMMMasterAudio& disableHeadphones(IMMDevice::CallType call = IMMDevice::wait);
    virtual IMMMasterAudio& saveHeadphonesSetting(IMMDevice::CallType call = IMMDevice::wait);
    Boolean areHeadphonesEnabled(SettingSource source = current,
                                 IMMDevice::CallType call = IMMDevice::wait) const;

    // From 0 to 100.
    virtual IMMMasterAudio& setVolume(unsigned long volume,
                                      IMMDevice::CallType call = IMMDevice::wait);
    virtual IMMMasterAudio& saveVolume(IMMDevice::CallType call = IMMDevice::wait);
    unsigned long volume(SettingSource source = current,
                         IMMDevice::CallType call = IMMDevice::wait) const;

private:
    // Const even for the setters, since it changes the system's state and not a member.
    unsigned long perform(IMMDevice::CallType call, unsigned long flags, unsigned long level,
                          const ICaller& caller) const;

    // Set by the constructor and never replaced, so perform uses it without testing for null.
    const std::unique_ptr<IMMMasterAudioDevice> device;
};
