// A device whose sound can have the format that the program wants. A file brings its own when it is
// loaded, so that of a new one is set afterwards, before anything is recorded.
#pragma once
#include "immaubuf.hpp"
#include "immrecrd.hpp"

struct WaveSetting;

class IMMConfigurableAudio : public IMMRecordable
{
public:
    using IMMRecordable::IMMRecordable;

    unsigned long samplesPerSecond(CallType call = wait) const;
    unsigned long bytesPerSecond(CallType call = wait) const;
    unsigned long blockAlignment(CallType call = wait) const;
    unsigned long channels(CallType call = wait) const;
    unsigned long bitsPerSample(CallType call = wait) const;
    IMMAudioBuffer::Format format(CallType call = wait) const;

    virtual IMMConfigurableAudio& setBytesPerSecond(unsigned long bytes, CallType call = wait);
    virtual IMMConfigurableAudio& setBitsPerSample(unsigned long bits, CallType call = wait);
    virtual IMMConfigurableAudio& setBlockAlignment(unsigned long alignment, CallType call = wait);
    virtual IMMConfigurableAudio& setChannels(unsigned long channels, CallType call = wait);
    virtual IMMConfigurableAudio& setFormat(IMMAudioBuffer::Format format, CallType call = wait);
    virtual IMMConfigurableAudio& setSamplesPerSecond(unsigned long samples, CallType call = wait);

protected:
    // The device's own number for an item or a setting of wave audio.
    virtual unsigned long deviceItem(unsigned long item) const { return item; }

private:
    unsigned long query(unsigned long item, CallType call, const ICaller& caller) const;
    void set(unsigned long flag, unsigned long value, CallType call, WaveSetting& setting,
             const ICaller& caller);
};
