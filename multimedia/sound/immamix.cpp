/*
 * Reads and changes the settings of an amplifier mixer through the media services. The questions
 * go through query, which demands an open device before it asks for a status; the numeric settings
 * go through set, which sends a filled block with MEDIA_SET. Monitoring has a path of its own,
 * since it is switched on or off and has no level. Each public method hands down its own
 * signature, so that a failure can be reported under the name that the program called.
 */
#include "immamix.hpp"
#include "platform/media/mediaservices.h"

// Has to stay in upper case, because isValidDeviceName looks for it in a name turned to upper
// case.
static constexpr char mixerType[] = "AMPMIX";

IMMAmpMixer::IMMAmpMixer(Boolean openNow, unsigned long deviceNumber, Boolean shareable)
    : IMMDevice(mixerType)
{
    if (openNow)
        openOnThread(deviceNumber, shareable);
}
IMMAmpMixer::IMMAmpMixer(unsigned long deviceId, const IString& alias) : IMMDevice(deviceId, alias)
{}

// The wait stands here because the object is still a whole IMMAmpMixer: once this body has ended,
// virtual calls no longer reach the overrides of this class.
IMMAmpMixer::~IMMAmpMixer() { waitForCompanions(); }

IBase::Boolean IMMAmpMixer::isValidDeviceName(const IString& name) const
{
    // Positions count from 1 and 0 means not found, so the name has to begin with the type:
    // "ampmix01" gives 1 and is valid, "myampmix" gives 3 and isn't.
    return IString::upperCase(name).indexOf(mixerType) == 1;
}

// ---- Questions

unsigned long IMMAmpMixer::query(unsigned long item, CallType call, const ICaller& caller,
                                 const char* callName) const
{
    const IExceptionLocation location = IExceptionLocation::in("immamix", caller);
    requireOpen(location);
    return statusOf(item, call, location, callName);
}

unsigned long IMMAmpMixer::balance(CallType call) const
{
    // Names another call for the error report than the default that the other questions use.
    return query(STATUS_BALANCE, call, "IMMAmpMixer::balance(IMMDevice::CallType) const",
                 "itemStatus");
}
unsigned long IMMAmpMixer::bass(CallType call) const
{
    return query(STATUS_BASS, call, "IMMAmpMixer::bass(IMMDevice::CallType) const");
}
unsigned long IMMAmpMixer::gain(CallType call) const
{
    return query(STATUS_GAIN, call, "IMMAmpMixer::gain(IMMDevice::CallType) const");
}
unsigned long IMMAmpMixer::pitch(CallType call) const
{
    return query(STATUS_PITCH, call, "IMMAmpMixer::pitch(IMMDevice::CallType) const");
}
unsigned long IMMAmpMixer::treble(CallType call) const
{
    return query(STATUS_TREBLE, call, "IMMAmpMixer::treble(IMMDevice::CallType) const");
}
IBase::Boolean IMMAmpMixer::isMonitoringEnabled(CallType call) const
{
    return query(STATUS_MONITORING, call,
                 "IMMAmpMixer::isMonitoringEnabled(IMMDevice::CallType) const") != 0;
}

// ---- Settings

void IMMAmpMixer::set(unsigned long item, unsigned long value, CallType call, const ICaller& caller)
{
    // The braces zero whatever isn't set below. For setBass(70), level and value both become 70,
    // and the item goes into the block as well as into the flags.
    MediaSetting setting{};
    setting.level = setting.value = static_cast<std::uint32_t>(value);
    setting.item = static_cast<std::uint32_t>(item);
    perform(MEDIA_SET, call | item | SET_AUDIO, setting, IExceptionLocation::in("immamix", caller));
}

IMMAmpMixer& IMMAmpMixer::setBalance(unsigned long balance, CallType call)
{
    set(SET_BALANCE, balance, call, "IMMAmpMixer::setBalance(unsigned long,IMMDevice::CallType)");
    return *this;
}
IMMAmpMixer& IMMAmpMixer::setBass(unsigned long bass, CallType call)
{
    set(SET_BASS, bass, call, "IMMAmpMixer::setBass(unsigned long,IMMDevice::CallType)");
    return *this;
}
IMMAmpMixer& IMMAmpMixer::setGain(unsigned long gain, CallType call)
{
    set(SET_GAIN, gain, call, "IMMAmpMixer::setGain(unsigned long,IMMDevice::CallType)");
    return *this;
}
IMMAmpMixer& IMMAmpMixer::setPitch(unsigned long pitch, CallType call)
{
    set(SET_PITCH, pitch, call, "IMMAmpMixer::setPitch(unsigned long,IMMDevice::CallType)");
    return *this;
}
IMMAmpMixer& IMMAmpMixer::setTreble(unsigned long treble, CallType call)
{
    set(SET_TREBLE, treble, call, "IMMAmpMixer::setTreble(unsigned long,IMMDevice::CallType)");
    return *this;
}

IMMAmpMixer& IMMAmpMixer::enableMonitoring(Boolean enable, CallType call)
{
    // Here the block names only the item. The new state is in the flags, as SET_ON or SET_OFF, so
    // level and value stay 0.
    MediaSetting setting{};
    setting.item = MONITOR_AMPLIFIER;
    perform(MEDIA_SET, call | unsigned{SET_ITEM} | (enable ? SET_ON : SET_OFF), setting,
            IExceptionLocation::in(
                "immamix", "IMMAmpMixer::enableMonitoring(IBase::Boolean,IMMDevice::CallType)"));
    return *this;
}
// Goes through the virtual enableMonitoring, so an override of that also sees the switching off.
IMMAmpMixer& IMMAmpMixer::disableMonitoring(CallType call) { return enableMonitoring(false, call); }
