/*
 * Exchanges sound between a wave device and the program's buffers, and asks whether the device can
 * handle a format. Copy, cut and paste share two helpers: fill brings sound from the device into a
 * buffer, and take sends a buffer's sound to the device. Both describe the memory, its size and a
 * header in a MediaEdit. fill doesn't enlarge a buffer, so a caller that doesn't know the length
 * of a stretch asks cutCopyBufferSize first and makes the buffer that large.
 */
#include "immwave.hpp"
#include "platform/media/mediaservices.h"
#include <cstring>
#include <vector>

static constexpr char waveType[] = "WAVEAUDIO";

IMMWaveAudio::IMMWaveAudio(Boolean openNow, unsigned long deviceNumber, Boolean shareable)
    : IMMConfigurableAudio(waveType, openNow, deviceNumber, shareable)
{}

IMMWaveAudio::~IMMWaveAudio() { waitForCompanions(); }

IBase::Boolean IMMWaveAudio::isValidDeviceName(const IString& name) const
{
    // Only the beginning counts: "WaveAudio01" is valid, while a name with the type further in, or
    // without it, isn't.
    return IString::upperCase(name).indexOf(waveType) == 1;
}

// ---- Between the device and the program

static AudioHeader headerOf(const IMMAudioBuffer& buffer)
{
    AudioHeader header;
    // The string that header() returns is gone after this statement, so its bytes are copied and
    // not pointed to. Copying also avoids reading them through a pointer of another type.
    std::memcpy(&header, static_cast<const char*>(buffer.header()), sizeof header);
    return header;
}

void IMMWaveAudio::fill(IMMAudioBuffer& buffer, unsigned short command, unsigned long flags,
                        const IMMTime& from, const IMMTime& to, const ICaller& caller) const
{
    // A copy for the device to work with. It isn't written back, which is why the buffer keeps its
    // own header.
    AudioHeader header = headerOf(buffer);
    // The buffer's size on entry is all the room the device gets. If it delivers 600 bytes into a
    // buffer of 1000, the other 400 stay blanks and the size stays 1000.
    std::vector<char> room(buffer.size(), ' ');
    MediaEdit edit{
        {},     valueOf(from), valueOf(to), room.data(), static_cast<std::uint32_t>(room.size()),
        &header};
    perform(command, flags | flagsFor(from, to) | TO_PROGRAM, edit,
            IExceptionLocation::in("immwave", caller));
    // Comes last, so that the buffer still has its old data when perform throws.
    buffer.setData(room.data(), room.size());
}

void IMMWaveAudio::take(const IMMAudioBuffer& buffer, unsigned short command, unsigned long flags,
                        const IMMTime& from, const IMMTime& to, const ICaller& caller)
{
    AudioHeader header = headerOf(buffer);
    // The named string keeps the bytes alive while edit points to them; a temporary would be gone
    // before the command is sent.
    const IString data = buffer.data(); // which the device only reads
    MediaEdit edit{{},
                   valueOf(from),
                   valueOf(to),
                   const_cast<char*>(static_cast<const char*>(data)),
                   static_cast<std::uint32_t>(data.length()),
                   &header};
    perform(command, flags | flagsFor(from, to) | FROM_PROGRAM, edit,
            IExceptionLocation::in("immwave", caller));
}

unsigned long IMMWaveAudio::cutCopyBufferSize(const IMMTime& from, const IMMTime& to) const
{
    const IExceptionLocation here = IExceptionLocation::in(
        "immwave", "IMMWaveAudio::cutCopyBufferSize(const IMMTime&,const IMMTime&) const");
    requireOpen(here);
    // One byte of room is offered on purpose, to make the device say how much it needs. The
    // question is a copy even when a cut is planned, because a copy leaves the sound as it is.
    char room;
    AudioHeader header{};
    MediaEdit edit{{}, valueOf(from), valueOf(to), &room, sizeof room, &header};
    const unsigned long error =
        sendCommand(MEDIA_COPY, CALL_WAIT | TO_PROGRAM | flagsFor(from, to), &edit);
    // Too small a buffer is the expected answer here and no failure; dataSize then holds the size
    // needed. Other errors are reported.
    if (error != MEDIA_BUFFER_TOO_SMALL)
        requireSuccess(error, here);
    return edit.dataSize;
}

const IMMWaveAudio& IMMWaveAudio::copyToBuffer(IMMAudioBuffer& buffer, const IMMTime& from,
                                               const IMMTime& to, CallType call) const
{
    fill(buffer, MEDIA_COPY, call, from, to,
         "IMMWaveAudio::copyToBuffer(IMMAudioBuffer&,const IMMTime&,const "
         "IMMTime&,IMMDevice::CallType) const");
    return *this;
}
IMMWaveAudio& IMMWaveAudio::cutToBuffer(IMMAudioBuffer& buffer, const IMMTime& from,
                                        const IMMTime& to, CallType call)
{
    // The same way as a copy, but with a command that takes the stretch out of the device's sound,
    // so this method isn't const.
    fill(buffer, MEDIA_CUT, call, from, to,
         "IMMWaveAudio::cutToBuffer(IMMAudioBuffer&,const IMMTime&,const "
         "IMMTime&,IMMDevice::CallType)");
    return *this;
}
const IMMWaveAudio& IMMWaveAudio::pasteToBuffer(IMMAudioBuffer& buffer, CallType call) const
{
    // Default times stand for no stretch, since the source isn't a part of the device's sound.
    fill(buffer, MEDIA_PASTE, call, IMMTime(), IMMTime(),
         "IMMWaveAudio::pasteToBuffer(IMMAudioBuffer&,IMMDevice::CallType) const");
    return *this;
}
IMMWaveAudio& IMMWaveAudio::copyFromBuffer(const IMMAudioBuffer& buffer, CallType call)
{
    take(buffer, MEDIA_COPY, call, IMMTime(), IMMTime(),
         "IMMWaveAudio::copyFromBuffer(const IMMAudioBuffer&,IMMDevice::CallType)");
    return *this;
}
IMMWaveAudio& IMMWaveAudio::pasteFromBuffer(const IMMAudioBuffer& buffer, const IMMTime& from,
                                            const IMMTime& to, CallType call)
{
    take(buffer, MEDIA_PASTE, call, from, to,
         "IMMWaveAudio::pasteFromBuffer(const IMMAudioBuffer&,const IMMTime&,const "
         "IMMTime&,IMMDevice::CallType)");
    return *this;
}

IBase::Boolean IMMWaveAudio::supportsWaveFormat(unsigned long bitsPerSample,
                                                unsigned long samplesPerSecond,
                                                unsigned long channels,
                                                IMMAudioBuffer::Format format, CallType call) const
{
    static constexpr std::uint32_t waveFormats = 17;
    // One question covers the whole combination: 16, 44100, 2 and pcm ask about 16-bit stereo at
    // 44100 samples per second, not about each number alone. The answer starts as 0, which means
    // no.
    WaveQuestion question{};
    question.item = waveFormats;
    question.bitsPerSample = static_cast<std::uint32_t>(bitsPerSample);
    question.formatTag = format;
    question.samplesPerSecond = static_cast<std::uint32_t>(samplesPerSecond);
    question.channels = static_cast<std::uint32_t>(channels);
    perform(MEDIA_CAPABILITY, call | unsigned{CAN_ITEM | CAN_WAVE_FORMAT}, question,
            IExceptionLocation::in(
                "immwave", "IMMWaveAudio::supportsWaveFormat(unsigned long,unsigned long,unsigned "
                           "long,IMMAudioBuffer::Format,IMMDevice::CallType) const"));
    return question.answer != 0;
}
