// Wave audio: plays, records and edits sound files, and exchanges sound with the program.
//
//   IMMWaveAudio player;
//   player.load("bell.wav").play();
//
// The program's windows go on working while the constructor opens the device: one that is called in
// answer to a key lets the next keys come first. So a player is best made with its window.
#pragma once
#include "immaud.hpp"

class IMMWaveAudio : public IMMConfigurableAudio
{
public:
    explicit IMMWaveAudio(Boolean openNow = true, unsigned long deviceNumber = 0,
                          Boolean shareable = true);
    ~IMMWaveAudio() override;

    // How large a buffer for a stretch has to be.
    virtual unsigned long cutCopyBufferSize(const IMMTime& from = IMMTime(),
                                            const IMMTime& to = IMMTime()) const;
    // The buffer keeps its size and its header. While the device records, what it has by now can be
    // copied: a meter shows its end, and a file that grows with it outlives a power cut.
    // The format isn't told: another device plays the sound right when the buffer is given it.
    //   buffer.setFormat(player.format()).setChannels(player.channels());
    //   buffer.setSamplesPerSecond(player.samplesPerSecond());
    //   buffer.setBitsPerSample(player.bitsPerSample());
    virtual const IMMWaveAudio& copyToBuffer(IMMAudioBuffer& buffer,
                                             const IMMTime& from = IMMTime(),
                                             const IMMTime& to = IMMTime(),
                                             CallType call = wait) const;
    virtual IMMWaveAudio& cutToBuffer(IMMAudioBuffer& buffer, const IMMTime& from = IMMTime(),
                                      const IMMTime& to = IMMTime(), CallType call = wait);
    // What was cut or copied last: into the buffer, or from there.
    virtual const IMMWaveAudio& pasteToBuffer(IMMAudioBuffer& buffer, CallType call = wait) const;
    virtual IMMWaveAudio& copyFromBuffer(const IMMAudioBuffer& buffer, CallType call = wait);
    // Into the device's sound.
    virtual IMMWaveAudio& pasteFromBuffer(const IMMAudioBuffer& buffer,
                                          const IMMTime& from = IMMTime(),
                                          const IMMTime& to = IMMTime(), CallType call = wait);

    virtual Boolean supportsWaveFormat(unsigned long bitsPerSample, unsigned long samplesPerSecond,
                                       unsigned long channels,
                                       IMMAudioBuffer::Format format = IMMAudioBuffer::pcm,
                                       CallType call = wait) const;
    Boolean isValidDeviceName(const IString& name) const override;

private:
    void fill(IMMAudioBuffer& buffer, unsigned short command, unsigned long flags,
              const IMMTime& from, const IMMTime& to, const ICaller& caller) const;
    void take(const IMMAudioBuffer& buffer, unsigned short command, unsigned long flags,
              const IMMTime& from, const IMMTime& to, const ICaller& caller);
};
