/*
 * Asks for and sets the sound format of a device that may number its items in its own way. Both
 * directions pass the wave audio number through the virtual deviceItem, which by default gives it
 * back unchanged. query asks for the status of the translated item. set compares the translation
 * with the original and chooses between a typed wave setting and a general pair of item and value.
 * The public setters are produced by the SETTING macro, which prepares for both.
 */
#include "immaud.hpp"
#include "platform/media/mediaservices.h"

// ---- Questions

unsigned long IMMConfigurableAudio::query(unsigned long item, CallType call,
                                          const ICaller& caller) const
{
    const IExceptionLocation location = IExceptionLocation::in("immaud", caller);
    // Comes before deviceItem, so a device is asked for its numbers only when it is open.
    requireOpen(location);
    return statusOf(deviceItem(item), call, location);
}

unsigned long IMMConfigurableAudio::samplesPerSecond(CallType call) const
{
    return query(STATUS_SAMPLES_PER_SECOND, call,
                 "IMMConfigurableAudio::samplesPerSecond(IMMDevice::CallType) const");
}
unsigned long IMMConfigurableAudio::bytesPerSecond(CallType call) const
{
    return query(STATUS_BYTES_PER_SECOND, call,
                 "IMMConfigurableAudio::bytesPerSecond(IMMDevice::CallType) const");
}
unsigned long IMMConfigurableAudio::blockAlignment(CallType call) const
{
    return query(STATUS_BLOCK_ALIGNMENT, call,
                 "IMMConfigurableAudio::blockAlignment(IMMDevice::CallType) const");
}
unsigned long IMMConfigurableAudio::channels(CallType call) const
{
    return query(STATUS_CHANNELS, call,
                 "IMMConfigurableAudio::channels(IMMDevice::CallType) const");
}
unsigned long IMMConfigurableAudio::bitsPerSample(CallType call) const
{
    return query(STATUS_BITS_PER_SAMPLE, call,
                 "IMMConfigurableAudio::bitsPerSample(IMMDevice::CallType) const");
}
IMMAudioBuffer::Format IMMConfigurableAudio::format(CallType call) const
{
    // Only the low 16 bits are the tag: an answer of 0x00020001 would give 1, which is pcm.
    return static_cast<IMMAudioBuffer::Format>(
        query(STATUS_FORMAT_TAG, call, "IMMConfigurableAudio::format(IMMDevice::CallType) const") &
        0xFFFF);
}

// ---- Settings

// A device with numbers of its own takes the setting as an item.
void IMMConfigurableAudio::set(unsigned long flag, unsigned long value, CallType call,
                               WaveSetting& setting, const ICaller& caller)
{
    const IExceptionLocation location = IExceptionLocation::in("immaud", caller);
    const unsigned long item = deviceItem(flag);
    // The number is unchanged, so the block that the setter filled goes out as it is:
    // setChannels(2) sends SET_CHANNELS with 2 in channels.
    if (item == flag)
        return perform(MEDIA_SET, call | flag, setting, location);
    // A fresh block, because the caller's has a wave field filled in. The flag isn't sent here;
    // SET_ITEM and the item number take its place.
    WaveSetting translated{};
    translated.item = static_cast<std::uint32_t>(item);
    translated.value = static_cast<std::uint32_t>(value);
    perform(MEDIA_SET, call | unsigned{SET_ITEM}, translated, location);
}

// The value is passed twice: converted to the width of its field for the typed setting, and as a
// plain number for a device that takes items. The function and type are also turned into text for
// the error location, so the type has to be spelled as it should appear there.
#define SETTING(function, type, field, flag)                                                       \
    IMMConfigurableAudio& IMMConfigurableAudio::function(type value, CallType call)                \
    {                                                                                              \
        WaveSetting setting{};                                                                     \
        setting.field = static_cast<decltype(setting.field)>(value);                               \
        set(flag, value, call, setting,                                                            \
            "IMMConfigurableAudio::" #function "(" #type ",IMMDevice::CallType)");                 \
        return *this;                                                                              \
    }
SETTING(setSamplesPerSecond, unsigned long, samplesPerSecond, SET_SAMPLES_PER_SECOND)
SETTING(setBytesPerSecond, unsigned long, bytesPerSecond, SET_BYTES_PER_SECOND)
SETTING(setBlockAlignment, unsigned long, blockAlignment, SET_BLOCK_ALIGNMENT)
SETTING(setFormat, IMMAudioBuffer::Format, formatTag, SET_FORMAT_TAG)
SETTING(setChannels, unsigned long, channels, SET_CHANNELS)
SETTING(setBitsPerSample, unsigned long, bitsPerSample, SET_BITS_PER_SAMPLE)
