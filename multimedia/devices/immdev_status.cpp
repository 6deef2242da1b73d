// What devices are asked and told about themselves.
#include "devicesteps.h"
#include "immdev.hpp"
#include "platform/media/mediaservices.h"

// ---- Abilities

unsigned long IMMDevice::askCapability(MediaQuestion& question, CallType call) const
{
    // The location names itemCapability also when a function such as supportsPlay asks, so the
    // exception for a device that isn't open doesn't tell which of them was called.
    requireOpen(IExceptionLocation::in("immdev",
                                       "IMMDevice::itemCapability(unsigned long,CallType) const"));
    return send(MEDIA_CAPABILITY, call | unsigned{CAN_ITEM}, question, userParameter());
}
// Doesn't throw an error of the services. The answer starts as 0 and stays so if they write none,
// so 0 can mean no as well as a failure; lastError tells them apart. A device that isn't open does
// throw.
unsigned long IMMDevice::itemCapability(unsigned long item, CallType call) const
{
    MediaQuestion question{{}, 0, static_cast<std::uint32_t>(item), 0};
    askCapability(question, call);
    return question.answer;
}
// The throwing counterpart of itemCapability. The caller passes its own location, so an error of
// the services names the function that was called. The question is a local, so its answer can be
// read even if an observer has deleted the device during the command.
unsigned long IMMDevice::capabilityOf(unsigned long item, CallType call,
                                      const IExceptionLocation& location,
                                      const char* callName) const
{
    MediaQuestion question{{}, 0, static_cast<std::uint32_t>(item), 0};
    requireSuccess(askCapability(question, call), location, callName);
    return question.answer;
}

IBase::Boolean IMMDevice::supportsCommand(IMMNotifyEvent::Command command, CallType call) const
{
    // The command stands in the last field and the item stays 0; CAN_COMMAND instead of CAN_ITEM
    // tells the services which of them counts.
    MediaQuestion question{{}, 0, 0, command};
    perform(MEDIA_CAPABILITY, call | unsigned{CAN_COMMAND}, question,
            IExceptionLocation::in(
                "immdev", "IMMDevice::supportsCommand(IMMNotifyEvent::Command,CallType) const"));
    return question.answer != 0;
}

// Defines a function that asks for one item and takes any answer but 0 as yes. The name is also
// put into the location as text: ABILITY(supportsPlay, CAN_PLAY) reports errors as
// "IMMDevice::supportsPlay(CallType) const".
#define ABILITY(name, item)                                                                        \
    IBase::Boolean IMMDevice::name(CallType call) const                                            \
    {                                                                                              \
        return capabilityOf(                                                                       \
                   item, call,                                                                     \
                   IExceptionLocation::in("immdev", "IMMDevice::" #name "(CallType) const")) != 0; \
    }
// A new ability needs its declaration in the class and a line here. The second argument has to be
// an item that MEDIA_CAPABILITY knows, since capabilityOf sends it as it is.
ABILITY(supportsEject, CAN_EJECT)
ABILITY(supportsDisableEject, CAN_LOCK)
ABILITY(supportsPlay, CAN_PLAY)
ABILITY(supportsDigitalTransfer, CAN_TRANSFER)
ABILITY(supportsRecord, CAN_RECORD)
ABILITY(supportsRecordInsertion, CAN_INSERT)
ABILITY(supportsSave, CAN_SAVE)
ABILITY(supportsVolumeAdjustment, CAN_SET_VOLUME)
ABILITY(supportsStreaming, CAN_STREAM)
ABILITY(supportsAudio, HAS_AUDIO)
ABILITY(supportsVideo, HAS_VIDEO)
ABILITY(requiresFiles, USES_FILES)

IMMDevice::DeviceType IMMDevice::deviceType(CallType call) const
{
    // The number isn't checked against the enumeration, so a caller that distinguishes types has
    // to expect one that isn't listed.
    return static_cast<DeviceType>(
        capabilityOf(DEVICE_TYPE, call,
                     IExceptionLocation::in("immdev", "IMMDevice::deviceType(CallType) const")));
}

IMMTime IMMDevice::prerollTime(CallType call) const
{
    const unsigned long time =
        capabilityOf(PREROLL_TIME, call,
                     IExceptionLocation::in("immdev", "IMMDevice::prerollTime(CallType) const"));
    // An answer of 0 means that there is no such time. It is turned into the invalid value, so
    // that callers can ask isValid instead of taking it for a time of length 0.
    return IMMTime(time ? time : +IMMTime::invalidValue);
}

unsigned long IMMDevice::prerollType(CallType call) const
{
    // Only the lowest byte is the type: an answer of 0x1203 gives 3.
    return capabilityOf(
               PREROLL_TYPE, call,
               IExceptionLocation::in("immdev", "IMMDevice::prerollType(CallType) const")) &
           0xFF;
}

IString IMMDevice::description(CallType call) const
{
    const IExceptionLocation here =
        IExceptionLocation::in("immdev", "IMMDevice::description(CallType) const");
    requireOpen(here);
    char text[41] = "";
    // The services are told of 40 characters, one fewer than the buffer has. It is filled with
    // zeros at the start, so the last one remains and ends the text even when all 40 are used.
    MediaText question{{}, text, sizeof text - 1};
    requireSuccess(send(MEDIA_INFORMATION, call | unsigned{INFORM_PRODUCT}, question), here);
    return text;
}

// ---- State

unsigned long IMMDevice::askStatus(MediaQuestion& question, CallType call) const
{
    static constexpr unsigned long itemGiven = 0x100;
    requireOpen(IExceptionLocation::in(
        "immdev", "IMMDevice::itemStatus(unsigned long,unsigned long,CallType) const"));
    return send(MEDIA_STATUS, call | itemGiven, question);
}
// The value is the argument of the item, such as the channel for STATUS_AUDIO. As with
// itemCapability, an error of the services isn't thrown: the answer may be 0 then, and lastError
// has the reason.
unsigned long IMMDevice::itemStatus(unsigned long item, unsigned long value, CallType call) const
{
    MediaQuestion question{
        {}, 0, static_cast<std::uint32_t>(item), static_cast<std::uint32_t>(value)};
    askStatus(question, call);
    return question.answer;
}
unsigned long IMMDevice::statusOf(unsigned long item, CallType call,
                                  const IExceptionLocation& location, const char* callName,
                                  unsigned long value) const
{
    MediaQuestion question{
        {}, 0, static_cast<std::uint32_t>(item), static_cast<std::uint32_t>(value)};
    // A question that waits is told to the observers of commands before this returns. The answer
    // is in a local, so it outlasts a device that one of them deletes.
    requireSuccess(askStatus(question, call), location, callName);
    return question.answer;
}

IMMDevice::Mode IMMDevice::mode(CallType call) const
{
    return static_cast<Mode>(statusOf(
        STATUS_MODE, call, IExceptionLocation::in("immdev", "IMMDevice::mode(CallType) const")));
}
IMMTime::Format IMMDevice::timeFormat(CallType call) const
{
    // The format is in the lowest byte: 0x0102 gives 2. What stands above it would make a number
    // that is no format.
    return static_cast<IMMTime::Format>(
        statusOf(STATUS_TIME_FORMAT, call,
                 IExceptionLocation::in("immdev", "IMMDevice::timeFormat(CallType) const")) &
        0xFF);
}
IMMSpeed::Format IMMDevice::speedFormat(CallType call) const
{
    return static_cast<IMMSpeed::Format>(
        statusOf(STATUS_SPEED_FORMAT, call,
                 IExceptionLocation::in("immdev", "IMMDevice::speedFormat(CallType) const")));
}
IBase::Boolean IMMDevice::isAcquired(CallType call) const
{
    // Asks the services, whereas isUseGranted only gives what the device has noted.
    return statusOf(STATUS_USE, call,
                    IExceptionLocation::in("immdev", "IMMDevice::isAcquired(CallType) const")) != 0;
}
IBase::Boolean IMMDevice::isAudioEnabled(AudioChannel channel, CallType call)
{
    // Whatever isn't left or right counts as all, so only 0, 1 or 2 goes to the services.
    const unsigned long side = channel == left || channel == right ? channel : all;
    return statusOf(
               STATUS_AUDIO, call,
               IExceptionLocation::in("immdev", "IMMDevice::isAudioEnabled(AudioChannel,CallType)"),
               "sendCommand", side) != 0;
}
unsigned long IMMDevice::volume(AudioChannel channel, CallType call) const
{
    const unsigned long volumes =
        statusOf(STATUS_VOLUME, wait,
                 IExceptionLocation::in("immdev", "IMMDevice::volume(AudioChannel,CallType) const"),
                 "sendCommand", call);
    // One answer holds both sides, the right one in the upper 16 bits. Left 80 and right 50 come
    // as 0x320050, which gives 0x32, or 50, for right and 0x50, or 80, for left. For all, the left
    // volume is answered.
    return channel == right ? volumes >> 16 : volumes & 0xFFFF;
}

// ---- Settings

IMMDevice& IMMDevice::setTimeFormat(IMMTime::Format format, CallType call)
{
    // One record serves all settings. It starts with zeros, and the flag in the command says which
    // field is meant, so field and flag have to be changed together.
    MediaSetting setting{};
    setting.timeFormat = format;
    perform(MEDIA_SET, call | unsigned{SET_TIME_FORMAT}, setting,
            IExceptionLocation::in("immdev", "IMMDevice::setTimeFormat(IMMTime::Format,CallType)"));
    return *this;
}

IMMDevice& IMMDevice::setSpeedFormat(IMMSpeed::Format format, CallType call)
{
    MediaSetting setting{};
    setting.speedFormat = format;
    perform(
        MEDIA_SET, call | unsigned{SET_SPEED_FORMAT}, setting,
        IExceptionLocation::in("immdev", "IMMDevice::setSpeedFormat(IMMSpeed::Format,CallType)"));
    return *this;
}

// Answers the flag for a change that takes its time.
static unsigned long setDuration(MediaSetting& setting, const IMMMillisecondTime& over)
{
    // An invalid time means a change without a duration: the field stays 0 and no flag is
    // answered. Otherwise the field and SET_OVER go together.
    if (!over.isValid())
        return 0;
    setting.over = static_cast<std::uint32_t>(over.commandValue());
    return SET_OVER;
}

IMMDevice& IMMDevice::setVolume(unsigned long volume, AudioChannel channel,
                                const IMMMillisecondTime& over, CallType call)
{
    MediaSetting setting{};
    setting.channel = channel;
    // Passed on as it is; keeping to 0 to 100 is up to the caller.
    setting.level = static_cast<std::uint32_t>(volume);
    // setDuration also writes into the record, so it has to be called before the record is sent.
    const unsigned long flags = setDuration(setting, over) | SET_AUDIO | SET_VOLUME;
    perform(
        MEDIA_SET, call | flags, setting,
        IExceptionLocation::in(
            "immdev",
            "IMMDevice::setVolume(unsigned long,AudioChannel,const IMMMillisecondTime&,CallType)"));
    return *this;
}

IMMDevice& IMMDevice::enableAudio(Boolean enable, AudioChannel channel,
                                  const IMMMillisecondTime& over, CallType call)
{
    MediaSetting setting{};
    setting.channel = channel;
    // Without SET_VOLUME the level in the record, which is 0 here, doesn't count: sound is
    // switched and the volume isn't set.
    const unsigned long flags =
        setDuration(setting, over) | SET_AUDIO | (enable ? SET_ON : SET_OFF);
    perform(MEDIA_SET, call | flags, setting,
            IExceptionLocation::in("immdev", "IMMDevice::enableAudio(IBase::Boolean,AudioChannel,"
                                             "const IMMMillisecondTime&,CallType)"));
    return *this;
}

IMMDevice& IMMDevice::disableAudio(AudioChannel channel, const IMMMillisecondTime& over,
                                   CallType call)
{
    // Checked here so that the exception names disableAudio; enableAudio would give its own name.
    // Errors of the services still bear the name of enableAudio.
    requireOpen(IExceptionLocation::in(
        "immdev", "IMMDevice::disableAudio(AudioChannel,const IMMMillisecondTime&,CallType)"));
    return enableAudio(false, channel, over, call);
}

// ---- Connections

static constexpr unsigned long byType = 0x800;

IBase::Boolean IMMDevice::isConnectorEnabled(ConnectorType type, CallType call) const
{
    MediaConnectorQuestion question{{}, 0, type, 0};
    requireSuccess(send(MEDIA_CONNECTOR, call | byType | CONNECTOR_ASK, question),
                   IExceptionLocation::in(
                       "immdev", "IMMDevice::isConnectorEnabled(ConnectorType,CallType) const"));
    // Errors have been thrown by now, so 0 means that the connector is off and not that the
    // question failed.
    return question.answer != 0;
}

IMMDevice& IMMDevice::enableConnector(ConnectorType type, Boolean enable, CallType call)
{
    const IExceptionLocation here = IExceptionLocation::in(
        "immdev", "IMMDevice::enableConnector(ConnectorType,IBase::Boolean,CallType)");
    requireOpen(here);
    MediaConnectorQuestion question{{}, 0, type, 0};
    // The type chooses the connector because of byType. As everywhere here, the error is thrown
    // only after send has returned, with a location made beforehand.
    requireSuccess(send(MEDIA_CONNECTOR, call | byType | (enable ? TURN_ON : TURN_OFF), question),
                   here);
    return *this;
}

IMMDevice& IMMDevice::disableConnector(ConnectorType type, CallType call)
{
    // Goes through the virtual function, so a class that overrides enableConnector changes this
    // one as well.
    return enableConnector(type, false, call);
}

IBase::Boolean IMMDevice::isConnectionSupported(ConnectorType type, CallType call) const
{
    // Two commands follow, the question for the type and the one for the connection. An observer
    // told of the first could delete the device before the second is sent, so both notifications
    // wait until this function returns. If it throws, they are dropped.
    const IMMDeviceSteps steps(*this);
    static constexpr unsigned long typeSupported = 0x40800;
    // The type is asked with wait whatever the caller chose, because the next question can't be
    // put without it.
    MediaConnectorInformation question{{}, 0, deviceType(wait), type, 0, 0};
    const unsigned long error = send(MEDIA_CONNECTOR_INFORMATION, call | typeSupported, question);
    // This one error is the answer no and isn't thrown, though lastError still gives it
    // afterwards. Other errors leave the question open and are thrown.
    if (error == MEDIA_NO_CONNECTION)
        return false;
    requireSuccess(error,
                   IExceptionLocation::in(
                       "immdev", "IMMDevice::isConnectionSupported(ConnectorType,CallType) const"));
    return true;
}

unsigned long IMMDevice::connectedDeviceId(ConnectorType type, CallType call) const
{
    static constexpr unsigned long deviceOfType = 0x8800;
    const IExceptionLocation here = IExceptionLocation::in(
        "immdev", "IMMDevice::connectedDeviceId(ConnectorType,CallType) const");
    requireOpen(here);
    MediaConnection question{{}, type, 0, 0, 0, 0, 0};
    requireSuccess(send(MEDIA_CONNECTION, call | deviceOfType, question), here);
    // The services fill in this field. It starts as 0, and an error has been thrown before it is
    // read.
    return question.device;
}
