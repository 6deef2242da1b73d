// The amplifier that the program's sound passes on its way out. Settings go from 0 to 100; 50
// leaves the sound as it is.
//
//   IMMAmpMixer mixer;
//   mixer.setBass(70).setBalance(50);
#pragma once
#include "immdev.hpp"

class IMMAmpMixer : public IMMDevice
{
public:
    explicit IMMAmpMixer(Boolean openNow = true, unsigned long deviceNumber = 0,
                         Boolean shareable = true);
    IMMAmpMixer(unsigned long deviceId, const IString& alias);
    ~IMMAmpMixer() override;

    unsigned long balance(CallType call = wait) const; // 0 is left
    unsigned long bass(CallType call = wait) const;
    unsigned long gain(CallType call = wait) const;
    unsigned long pitch(CallType call = wait) const;
    unsigned long treble(CallType call = wait) const;
    virtual IMMAmpMixer& setBalance(unsigned long balance, CallType call = wait);
    virtual IMMAmpMixer& setBass(unsigned long bass, CallType call = wait);
    virtual IMMAmpMixer& setGain(unsigned long gain, CallType call = wait);
    virtual IMMAmpMixer& setPitch(unsigned long pitch, CallType call = wait);
    virtual IMMAmpMixer& setTreble(unsigned long treble, CallType call = wait);

    // Whether what comes in is heard at once.
    Boolean isMonitoringEnabled(CallType call = wait) const;
    virtual IMMAmpMixer& enableMonitoring(Boolean enable = true, CallType call = wait);
    virtual IMMAmpMixer& disableMonitoring(CallType call = wait);
    Boolean isValidDeviceName(const IString& name) const override;

private:
    unsigned long query(unsigned long item, CallType call, const ICaller& caller,
                        const char* callName = "sendCommand") const;
    void set(unsigned long item, unsigned long value, CallType call, const ICaller& caller);
};
