/*
 * Switches, saves and reports the sound settings of the whole system. Every public method ends in
 * perform, which sends MEDIA_MASTER_AUDIO with flags that say what is meant and what is to happen
 * to it. The questions use the answer that perform returns, and the settings drop it. Changing and
 * saving are separate requests, so a value has to be set first and saved afterwards if it is to be
 * the saved one.
 */
#include "immmaud.hpp"
#include "platform/media/mediaservices.h"

// The enumerators are put into the flags without translation, so a difference has to stop the
// build. The unary plus makes plain integers of them, which can be compared across enumerations.
static_assert(+IMMMasterAudio::current == +MASTER_ASK_CURRENT);
static_assert(+IMMMasterAudio::saved == +MASTER_ASK_SAVED);

// The services always have it, as number 0.
class IMMMasterAudioDevice : public IMMDevice
{
public:
    IMMMasterAudioDevice() : IMMDevice(0, IString()) {}
};

IMMMasterAudio::IMMMasterAudio() : device(std::make_unique<IMMMasterAudioDevice>()) {}
// Defined here, where IMMMasterAudioDevice is complete: the header only declares it, and
// unique_ptr can't delete an incomplete type.
IMMMasterAudio::~IMMMasterAudio() = default;

unsigned long IMMMasterAudio::perform(IMMDevice::CallType call, unsigned long flags,
                                      unsigned long level, const ICaller& caller) const
{
    MediaMaster block{{}, 0, static_cast<std::uint32_t>(level)};
    // The outcome is read from the device, not from the call, so the check has to follow before
    // the device is used for anything else.
    device->sendCommand(MEDIA_MASTER_AUDIO, call | flags, &block);
    if (const unsigned long error = device->lastError())
        IMMDevice::throwMediaError(error, "sendCommand", IExceptionLocation::in("immmaud", caller));
    return block.answer;
}

static unsigned long turned(IBase::Boolean on) { return on ? TURN_ON : TURN_OFF; }

// ---- Speakers

IMMMasterAudio& IMMMasterAudio::enableSpeakers(Boolean enable, IMMDevice::CallType call)
{
    perform(call, turned(enable) | MASTER_SPEAKERS, 0,
            "IMMMasterAudio::enableSpeakers(IBase::Boolean,IMMDevice::CallType)");
    return *this;
}
IMMMasterAudio& IMMMasterAudio::disableSpeakers(IMMDevice::CallType call)
{
    // Takes the virtual way, so an override of enableSpeakers handles both directions.
    return enableSpeakers(false, call);
}
IMMMasterAudio& IMMMasterAudio::saveSpeakersSetting(IMMDevice::CallType call)
{
    // Names neither on nor off: it is the present state that gets saved.
    perform(call, MASTER_SPEAKERS | MASTER_SAVE, 0,
            "IMMMasterAudio::saveSpeakersSetting(IMMDevice::CallType)");
    return *this;
}
IBase::Boolean IMMMasterAudio::areSpeakersEnabled(SettingSource source,
                                                  IMMDevice::CallType call) const
{
    // The source is a flag itself: saved adds 0x8000 to MASTER_SPEAKERS. An answer other than 0
    // counts as enabled.
    return perform(call, +source | MASTER_SPEAKERS, 0,
                   "IMMMasterAudio::areSpeakersEnabled(SettingSource,IMMDevice::CallType) const") !=
           0;
}

// ---- Headphones

IMMMasterAudio& IMMMasterAudio::enableHeadphones(Boolean enable, IMMDevice::CallType call)
{
    // Differs from the request for the speakers only in MASTER_HEADPHONES, so a change to one of
    // them usually belongs in both.
    perform(call, turned(enable) | MASTER_HEADPHONES, 0,
            "IMMMasterAudio::enableHeadphones(IBase::Boolean,IMMDevice::CallType)");
    return *this;
}
IMMMasterAudio& IMMMasterAudio::disableHeadphones(IMMDevice::CallType call)
{
    return enableHeadphones(false, call);
}
IMMMasterAudio& IMMMasterAudio::saveHeadphonesSetting(IMMDevice::CallType call)
{
    perform(call, MASTER_HEADPHONES | MASTER_SAVE, 0,
            "IMMMasterAudio::saveHeadphonesSetting(IMMDevice::CallType)");
    return *this;
}
IBase::Boolean IMMMasterAudio::areHeadphonesEnabled(SettingSource source,
                                                    IMMDevice::CallType call) const
{
    return perform(
               call, +source | MASTER_HEADPHONES, 0,
               "IMMMasterAudio::areHeadphonesEnabled(SettingSource,IMMDevice::CallType) const") !=
           0;
}

// ---- Volume

IMMMasterAudio& IMMMasterAudio::setVolume(unsigned long volume, IMMDevice::CallType call)
{
    // The only request that carries a level: setVolume(30) puts 30 into the block, while the
    // others pass 0.
    perform(call, MASTER_VOLUME, volume,
            "IMMMasterAudio::setVolume(unsigned long,IMMDevice::CallType)");
    return *this;
}
IMMMasterAudio& IMMMasterAudio::saveVolume(IMMDevice::CallType call)
{
    // The 0 just fills the parameter and isn't a volume to be saved.
    perform(call, MASTER_VOLUME | MASTER_SAVE, 0,
            "IMMMasterAudio::saveVolume(IMMDevice::CallType)");
    return *this;
}
unsigned long IMMMasterAudio::volume(SettingSource source, IMMDevice::CallType call) const
{
    return perform(call, +source | MASTER_VOLUME, 0,
                   "IMMMasterAudio::volume(SettingSource,IMMDevice::CallType) const");
}
