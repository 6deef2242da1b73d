// A device that plays, records or mixes. Commands go to the media services; how they end comes back
// through a window of the thread that made the device, so that thread has to run its message loop.
//
// A device counts as open once that thread has heard that it can be used. Making one throws while
// another program keeps the device to itself. Where that may be, open it afterwards:
//
//   #include <immwave.hpp>
//   IMMWaveAudio player(false);
//   try {
//       player.openOnThread("", true);
//   } catch (const IAccessError& error) {
//       // say IMMNotifyEvent::errorText(error.errorId()), and go on without sound
//   }
//
// The text of the error itself begins with the call or the file that it is about.
#pragma once
#include "iexcept.hpp"
#include "immevent.hpp"
#include "immspeed.hpp"
#include "inotify.hpp"
#include "istring.hpp"
#include <atomic>
#include <functional>
#include <memory>
#include <optional>

class IMMDeviceHandler;
class IMMDeviceNotifyHandler;
class IMMMessageWindow;
struct MediaBlock;
struct MediaQuestion;

class IMMDevice : public IStandardNotifier
{
public:
    // How a command is called: it returns at once, without or with a notification when it has
    // ended, or it returns when it has ended.
    enum CallType : std::uint8_t { noWait, notify, wait };
    enum ShareMode : std::uint32_t { anyUse };
    enum OpenState : std::uint8_t { closed, opened, openFailed };
    enum Mode : std::uint8_t { notReady = 1, paused, playing, stopped, recording };
    enum AudioChannel : std::uint8_t { all, left, right };
    enum ConnectorType : std::uint8_t { waveStream = 1 };
    enum DeviceType : std::uint16_t {
        audioCD = 1,
        videoTape,
        cdXA,
        sequencer,
        amplifierMixer,
        digitalTape,
        waveAudio,
        audioTape,
        tuner,
        digitalVideo,
        videoDisc,
        animation,
        speakers,
        headphones,
        microphone,
        monitor,
        lineIn,
        otherDevice = 0xFFFF,
    };

    // The event data is the address of the event. Questions such as position() are commands, too:
    // an observer of commandNotifyId that asks one looks at IMMNotifyEvent::command() first, or it
    // is called again and again until the stack is full.
    static const INotificationId commandNotifyId, passDeviceId, positionChangeId, cuePointId,
        deviceEventId;

    // Not open yet.
    explicit IMMDevice(const IString& deviceName);
    // A device that is open already.
    IMMDevice(unsigned long deviceId, const IString& alias);
    ~IMMDevice() override;
    IMMDevice(const IMMDevice&) = delete;
    IMMDevice& operator=(const IMMDevice&) = delete;

    // Without a name the device's own. The number chooses among several devices of a kind.
    virtual IMMDevice& open(const IString& name, Boolean shareable, CallType call = wait);
    virtual IMMDevice& open(unsigned long deviceNumber, Boolean shareable, CallType call = wait);
    // Returns when the device can be used. The caller's windows go on working meanwhile.
    virtual IMMDevice& openOnThread(const IString& name, Boolean shareable, CallType call = wait);
    virtual IMMDevice& openOnThread(unsigned long deviceNumber, Boolean shareable);
    virtual IMMDevice& close(CallType call = wait);
    Boolean isOpen() const;
    // Opening does nothing with another name.
    virtual Boolean isValidDeviceName(const IString& name) const;
    // Each opening takes a new name that no other program has.
    void makeUniqueAlias();
    static void nextUniqueAlias(IString& alias);
    static void releaseAlias(const IString& alias);

    // Takes the device from whoever has it, or stands in line and is told when its turn has come;
    // gives it up.
    virtual IMMDevice& acquire(ShareMode mode = anyUse, Boolean queue = false,
                               CallType call = wait);
    virtual IMMDevice& release(CallType call = wait);
    // Takes messages of the device away that the calling thread has not seen yet: 0 for all kinds.
    virtual IMMDevice& removeNotifications(unsigned short messageId = 0);

    // Commands as the media services have them. Errors are answered and kept as the last error.
    unsigned long sendCommand(unsigned short command, unsigned long flags, void* block,
                              unsigned short userParameter) const;
    unsigned long sendCommand(unsigned short command, unsigned long flags, void* block) const;
    void sendString(const IString& text, IString& answer, unsigned short userParameter) const;
    void sendString(const IString& text, IString& answer) const;
    unsigned long lastError() const { return error; }
    void setLastError(unsigned long newError) { error = static_cast<std::uint32_t>(newError); }
    static void throwMediaError(unsigned long error, const char* callName,
                                const IExceptionLocation& location,
                                IException::ExceptionType type = IException::accessError,
                                IException::Severity severity = IException::recoverable);

    // Any question about the state or the abilities, by its number. Keeps the error.
    unsigned long itemStatus(unsigned long item, unsigned long value, CallType call) const;
    unsigned long itemCapability(unsigned long item, CallType call) const;

    unsigned long deviceId() const { return id == beingOpened ? 0 : id.load(); }
    IString deviceName() const { return name; }
    IString alias() const { return aliasName; }
    OpenState openState() const { return state; }
    void setOpenState(OpenState newState) { state = newState; }
    Boolean isUseGranted() const { return hasUse; }
    void setUseGranted(Boolean isGranted) { hasUse = isGranted; }
    Boolean closeOnDestroy() const { return closesOnDestroy; }
    void setCloseOnDestroy(Boolean close) { closesOnDestroy = close; }
    // Comes back with the notifications of commands.
    unsigned short userParameter() const { return userWord; }
    void setUserParameter(unsigned short parameter) { userWord = parameter; }

    // What the device can do.
    Boolean supportsCommand(IMMNotifyEvent::Command command, CallType call = wait) const;
    Boolean supportsEject(CallType call = wait) const;
    Boolean supportsDisableEject(CallType call = wait) const;
    Boolean supportsPlay(CallType call = wait) const;
    Boolean supportsDigitalTransfer(CallType call = wait) const;
    Boolean supportsRecord(CallType call = wait) const;
    Boolean supportsRecordInsertion(CallType call = wait) const;
    Boolean supportsSave(CallType call = wait) const;
    Boolean supportsVolumeAdjustment(CallType call = wait) const;
    Boolean supportsStreaming(CallType call = wait) const;
    Boolean supportsAudio(CallType call = wait) const;
    Boolean supportsVideo(CallType call = wait) const;
    Boolean requiresFiles(CallType call = wait) const;
    DeviceType deviceType(CallType call = wait) const;
    IMMTime prerollTime(CallType call = wait) const; // not valid when there is none
    unsigned long prerollType(CallType call = wait) const;
    IString description(CallType call = wait) const;

    // How it is doing.
    virtual Mode mode(CallType call = wait) const;
    IMMTime::Format timeFormat(CallType call = wait) const;
    IMMSpeed::Format speedFormat(CallType call = wait) const;
    Boolean isAcquired(CallType call = wait) const;
    Boolean isAudioEnabled(AudioChannel channel = all, CallType call = wait);
    virtual unsigned long volume(AudioChannel channel = all, CallType call = wait) const;

    virtual IMMDevice& setTimeFormat(IMMTime::Format format, CallType call = wait);
    virtual IMMDevice& setSpeedFormat(IMMSpeed::Format format, CallType call = wait);
    // Volumes go from 0 to 100. A change can take some time.
    virtual IMMDevice& setVolume(unsigned long volume, AudioChannel channel = all,
                                 const IMMMillisecondTime& over = IMMTime(), CallType call = wait);
    virtual IMMDevice& enableAudio(Boolean enable = true, AudioChannel channel = all,
                                   const IMMMillisecondTime& over = IMMTime(),
                                   CallType call = wait);
    virtual IMMDevice& disableAudio(AudioChannel channel = all,
                                    const IMMMillisecondTime& over = IMMTime(),
                                    CallType call = wait);

    // What it is connected with.
    virtual IMMDevice& enableConnector(ConnectorType type, Boolean enable = true,
                                       CallType call = wait);
    virtual IMMDevice& disableConnector(ConnectorType type, CallType call = wait);
    Boolean isConnectorEnabled(ConnectorType type, CallType call = wait) const;
    Boolean isConnectionSupported(ConnectorType type, CallType call = wait) const;
    unsigned long connectedDeviceId(ConnectorType type, CallType call = wait) const;

    // Observers hear of what the device does while notification is enabled.
    IMMDevice& enableNotification(Boolean enable = true) override;
    IMMDevice& setNotificationHandler(IMMDeviceNotifyHandler* notifyHandler);
    IMMDeviceNotifyHandler* notificationHandler() const;
    IMMMessageWindow* messageWindow() const { return window.get(); }

protected:
    // Sends a command on a thread of its own and dispatches the calling thread's messages
    // meanwhile, until the device has heard of its end. Answers the error; nothing when the program
    // has deleted the device meanwhile. Another thread than the device's sends the command itself.
    std::optional<unsigned long> runBeside(unsigned short command,
                                           const std::function<void(CallType call)>& send);
    // First thing in the destructor of a class whose functions are called so.
    void waitForCompanions();

    void requireOpen(const IExceptionLocation& location) const;
    // Who hears that a command has ended may delete the device. So errors come as answers.
    static void requireSuccess(unsigned long error, const IExceptionLocation& location,
                               const char* callName = "sendCommand");
    // As sendCommand, for the records of the platform: the block gets the device's window.
    unsigned long send(unsigned short command, unsigned long flags, MediaBlock& block,
                       unsigned short userParameter = 0) const;
    unsigned long askStatus(MediaQuestion& question, CallType call) const;
    unsigned long askCapability(MediaQuestion& question, CallType call) const;
    // Throw the error that is answered.
    unsigned long statusOf(unsigned long item, CallType call, const IExceptionLocation& location,
                           const char* callName = "sendCommand", unsigned long value = 0) const;
    unsigned long capabilityOf(unsigned long item, CallType call,
                               const IExceptionLocation& location,
                               const char* callName = "sendCommand") const;
    // The device has to be open. Throws the error that is answered.
    void perform(unsigned short command, unsigned long flags, MediaBlock& block,
                 const IExceptionLocation& location) const;

private:
    friend class IMMDeviceHandler;
    friend class IMMPlayerPanel;
    struct Companion;
    void noteEndOfCommand(const IMMNotifyEvent& event);
    void noteEndOfOpening(const IMMNotifyEvent& event);
    void noteEndOfCompanion(const IEvent& event);
    void tellOfFailure(unsigned short command, unsigned long failure) const;
    unsigned long shut(CallType call);
    IString numberedName(unsigned long deviceNumber) const;
    void notifyOfEnd(unsigned short command) const;
    void tellFollowers(unsigned short command) const;

    std::unique_ptr<IMMMessageWindow> window;
    std::unique_ptr<IMMDeviceHandler> handler; // keeps the state current
    const IString typeName;                    // which the numbers of devices stand behind
    IString aliasName, name;
    static constexpr std::uint32_t beingOpened = UINT32_MAX;
    std::atomic<std::uint32_t> id = 0;
    mutable std::atomic<std::uint32_t> error = 0;
    std::atomic<OpenState> state = closed;
    std::atomic<Boolean> hasUse = false;
    std::uint16_t userWord = 0;
    Boolean closesOnDestroy = true;
    Companion* companion = nullptr; // the latest
    std::atomic<bool> isFollowed = false;
};
