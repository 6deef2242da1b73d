/*
 * Takes a program's media calls and passes them to the device that their number means.
 * mciSendString() opens a device: it finds the kind, adds the device to the list of open ones,
 * enters the line that programs share and starts its use. mciSendCommand() then finds it by number
 * and lets it obey, changes its place in the line, or closes it. After an opening, a closing or a
 * change of place, settleUses() asks the open devices anew, and a thread started by followUses()
 * does so when a line changes elsewhere.
 */
#include "platform/media/mediaservices.h"
#include "platform/kernel/exceptions.h"
#include "platform/kernel/textbuffer.h"
#include "platform/media/devices/amplifiermixer.h"
#include "platform/media/devices/digitalvideo.h"
#include "platform/media/devices/discdrive.h"
#include "platform/media/devices/sequencer.h"
#include "platform/media/devices/waveaudio.h"
#include "platform/media/sound/masteraudio.h"
#include <algorithm>
#include <ctype.h>
#include <map>
#include <sstream>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <strings.h>
#include <unistd.h>

// ---- The devices that are open

namespace {

using Device = std::shared_ptr<MediaDevice>;
using MakeDevice = Device (*)(uint16_t number, WindowHandle user);

// The open devices by number, shared by all threads. find() and all() give out shared pointers, so
// a device lives on while a caller works with it, even if remove() takes it out meanwhile, and the
// caller needn't hold this lock.
class OpenDevices
{
public:
    // Numbers are used again only when all others have been.
    Device add(MakeDevice make, WindowHandle user, uint16_t& number)
    {
        const std::lock_guard guard(lock);
        // latest wraps from 65535 to 0, and 0 is skipped because it stands for no device. After
        // 65535 the next number is thus 1, or the first free one after it.
        do
            ++latest;
        while (latest == 0 || devices.contains(latest));
        number = latest;
        const Device device = make(number, user);
        if (device)
            devices[number] = device;
        return device;
    }
    Device find(uint16_t number)
    {
        const std::lock_guard guard(lock);
        const auto found = devices.find(number);
        return found == devices.end() ? nullptr : found->second;
    }
    std::vector<Device> all()
    {
        const std::lock_guard guard(lock);
        std::vector<Device> found;
        for (const auto& [number, device] : devices)
            found.push_back(device);
        return found;
    }
    void remove(uint16_t number)
    {
        const std::lock_guard guard(lock);
        devices.erase(number);
    }

private:
    std::mutex lock;
    std::map<uint16_t, Device> devices;
    uint16_t latest = 0;
};

}

static OpenDevices& openDevices()
{
    // This is never destroyed, because the follower's thread and the exit handler still use it
    // while the program ends.
    static OpenDevices& only = *new OpenDevices;
    return only;
}

// ---- The use of devices

// Whether all devices of the program can be used.
static bool settleUses()
{
    bool areServed = true;
    // settleUse() stands before areServed in the condition so that every device is asked, even
    // after one has answered false.
    for (const Device& device : openDevices().all())
        areServed = device->settleUse() && areServed;
    return areServed;
}

// Another program may take a device or give it up at any time; one that dies tells nobody.
static void followUses()
{
    constexpr uint32_t whileWaiting = 1000;
    static const SoundRun& follower = *new SoundRun(
        0,
        [](const SoundRun&) {
            for (;;) {
                // The count is taken before the devices are asked, so that a change in between
                // shows as a difference and isn't slept through. While a device is busy or not
                // served the sleep is limited, so that it gets another look without any change.
                const uint32_t seen = deviceLineChanges();
                sleepUntilDeviceLinesChange(seen, settleUses() ? WAIT_FOREVER : whileWaiting);
            }
        },
        [] {});
    static_cast<void>(follower);
}

// What was to be saved without waiting is saved, too, when the program ends at once with its
// devices open. In a child of it nobody would end the work.
static void finishAtExit()
{
    static const pid_t program = getpid();
    [[maybe_unused]] static const int isReady = atexit([] {
        // fork() copies the handler into a child but not the threads that do the work.
        if (getpid() != program)
            return;
        putOffSignals(TIME_TO_SAVE);
        for (const Device& device : openDevices().all())
            device->finishFile();
    });
}

// ---- Opening

template <class Kind>
static Device make(uint16_t number, WindowHandle user)
{
    return std::make_shared<Kind>(number, user);
}

template <MediaDeviceType type>
static Device makeDrive(uint16_t number, WindowHandle user)
{
    return DiscDrive::isThere() ? std::make_shared<DiscDrive>(number, user, type) : nullptr;
}

struct DeviceKind
{
    const char* name;
    MakeDevice make;
    // Both disc kinds take their line from the place of the drive, so CDAUDIO and CDXA compete for
    // the same one.
    bool isDrive = false;

    // The same for all who mean the same device.
    uint64_t line() const { return std::hash<std::string>()(isDrive ? DiscDrive::place() : name); }
    DeviceSharing sharing(bool isShareable) const
    {
        if (!isShareable)
            return DEVICE_KEPT;
        return isDrive ? DEVICE_LENT : DEVICE_SHARED;
    }
};

// Null when there is no such device. Of each kind there is only the first.
static const DeviceKind* kindOf(const std::string& name)
{
    static constexpr DeviceKind kinds[] = {
        {"AMPMIX", make<AmplifierMixer>},        {"CDAUDIO", makeDrive<DEVICE_AUDIO_CD>, true},
        {"CDXA", makeDrive<DEVICE_CD_XA>, true}, {"DIGITALVIDEO", make<DigitalVideo>},
        {"SEQUENCER", make<Sequencer>},          {"WAVEAUDIO", make<WaveAudio>},
    };
    // Case doesn't matter, and 01 may follow the name: waveaudio and WaveAudio01 are both found,
    // WAVEAUDIO02 isn't.
    for (const auto& kind : kinds)
        if (strcasecmp(name.c_str(), kind.name) == 0 ||
            strcasecmp(name.c_str(), (std::string(kind.name) + "01").c_str()) == 0)
            return &kind;
    return nullptr;
}

uint32_t mciSendString(const char* text, char* buffer, uint16_t size, WindowHandle window,
                       uint16_t userWord)
{
    // One form is understood: open, the kind, perhaps shareable, alias with a name, then wait or
    // notify, as in "open cdaudio shareable alias disc notify". A word that is lacking leaves its
    // string as it was, so the check below refuses the text.
    std::istringstream words(text ? text : "");
    std::string open, name, word, alias, call;
    words >> open >> name >> word;
    const bool isShareable = word == "shareable";
    if (isShareable)
        words >> word;
    words >> alias >> call;
    if (open != "open" || word != "alias" || (call != "wait" && call != "notify"))
        return MEDIA_BAD_TEXT;
    const DeviceKind* const kind = kindOf(name);
    if (!kind)
        return MEDIA_NO_SUCH_DEVICE;

    uint16_t number = 0;
    const Device device = openDevices().add(kind->make, window, number);
    if (!device)
        return MEDIA_NO_SUCH_DEVICE;
    const uint64_t line = kind->line();
    // When the line can't be entered, the device leaves the list again, so that its number doesn't
    // stay open.
    if (!enterDeviceLine(line, number, kind->sharing(isShareable))) {
        openDevices().remove(number);
        return MEDIA_IN_USE;
    }
    if (buffer && size)
        snprintf(buffer, size, "%u", number);
    // The window hears that the opening has ended before startUse() can post USE_GAINED. The
    // opening succeeds even if the device isn't served yet.
    CommandEnd(number, MEDIA_OPEN, call == "wait" ? CALL_WAIT : CALL_NOTIFY, window, userWord)
        .reach(END_SUCCESS);
    device->startUse(line);
    // Entering the line can cost another device of this program its use, so all of them are asked.
    settleUses();
    followUses();
    finishAtExit();
    return MEDIA_OK;
}

// The one that all sound goes through. It is opened by the first question, and by the first after
// it was closed.
static uint16_t connectedAmplifier()
{
    static std::mutex lock;
    static uint16_t number = 0;
    const std::lock_guard guard(lock);
    // The amplifier gets no line, so it can be used from the start. The lock keeps two first
    // questions from opening two amplifiers.
    if (!number || !openDevices().find(number))
        openDevices().add(make<AmplifierMixer>, 0, number)->startUse(0);
    return number;
}

// ---- Commands

uint32_t mciSendCommand(uint16_t number, uint16_t command, uint32_t flags, void* block,
                        uint16_t userWord)
{
    // add() never gives out 0, so that number is free to mean the master audio, which needs no
    // open device.
    const bool isMaster = number == 0 && command == MEDIA_MASTER_AUDIO;
    const Device device = openDevices().find(number);
    if (!device && !isMaster)
        return MEDIA_NOT_OPEN;
    if (!block)
        return MEDIA_BAD_PARAMETER;
    if (isMaster)
        return obeyMasterAudio(flags, *static_cast<MediaMaster*>(block));
    auto* const request = static_cast<MediaBlock*>(block);
    const auto call = static_cast<CallType>(flags & (CALL_NOTIFY | CALL_WAIT));
    const auto end = std::make_shared<CommandEnd>(number, command, call, request->window, userWord);
    if (command == MEDIA_ACQUIRE || command == MEDIA_RELEASE) {
        const DeviceWish wish = flags & ACQUIRE_IN_LINE ? DEVICE_WAIT : DEVICE_TAKE;
        const uint32_t error =
            device->changeUse(command == MEDIA_RELEASE ? DEVICE_GIVE_UP : wish, request->window);
        // This also posts USE_GAINED to a window that changeUse() has just added, if the device is
        // served from now on.
        settleUses();
        if (!error)
            end->reach(END_SUCCESS);
        return error;
    }
    if (command != MEDIA_CLOSE) {
        const uint32_t error = device->obey({command, flags, request, userWord, end});
        if (!error && command == MEDIA_CONNECTION)
            static_cast<MediaConnection*>(request)->device = connectedAmplifier();
        return error;
    }

    // The device leaves the list first, so new commands no longer find it. One that found it
    // earlier gets MEDIA_NOT_OPEN once close() has run.
    openDevices().remove(number);
    device->close();
    settleUses();
    end->reach(END_SUCCESS);
    return MEDIA_OK;
}

// ---- Errors

uint32_t mciGetErrorString(uint32_t error, char* buffer, uint16_t size)
{
    static constexpr struct
    {
        MediaError error;
        const char* text;
    } texts[] = {
        {MEDIA_BAD_TEXT, "The media services don't understand the text."},
        {MEDIA_NO_SUCH_DEVICE, "There is no such media device."},
        {MEDIA_NOT_OPEN, "The media device isn't open."},
        {MEDIA_UNKNOWN_COMMAND, "The media device doesn't have this command."},
        {MEDIA_BAD_PARAMETER, "The command doesn't make sense to the media device."},
        {MEDIA_BAD_TIME, "The times don't fit together."},
        {MEDIA_BAD_FORMAT, "The media device can't play this format."},
        {MEDIA_OTHER_FORMAT, "What is there already has another format."},
        {MEDIA_NO_FILE_NAME, "No file has been named yet."},
        {MEDIA_FILE_NOT_FOUND, "The file wasn't found."},
        {MEDIA_FILE_DAMAGED, "The file can't be read, or is of another kind."},
        {MEDIA_FILE_NOT_WRITTEN, "The file can't be written."},
        {MEDIA_READ_ONLY, "The file was opened for reading only."},
        {MEDIA_NO_CUE_POINT, "There is no cue point at this time."},
        {MEDIA_DOOR_LOCKED, "The door of the drive is locked."},
        {MEDIA_NO_MEDIUM, "There is no disc in the drive."},
        {MEDIA_IN_USE, "Another program keeps the media device to itself."},
        {MEDIA_NO_MICROPHONE, "There is no microphone to record from."},
        {MEDIA_USE_LOST, "Another program uses the media device."},
        {MEDIA_BUFFER_TOO_SMALL, "The answer is longer than the buffer."},
        {MEDIA_NO_CONNECTION, "The media device has no such connection."},
        {MEDIA_NOTHING_TO_UNDO, "There is nothing to undo."},
        {MEDIA_NOTHING_TO_REDO, "There is nothing to redo."},
    };
    const auto* const found =
        std::ranges::find(texts, error, [](const auto& entry) { return uint32_t{entry.error}; });
    // MEDIA_OK and unknown numbers aren't in the table. For them, and without room for an answer,
    // nothing is written.
    if (found == std::end(texts) || !buffer || !size)
        return MEDIA_BAD_PARAMETER;
    copyText(found->text, buffer, size);
    return MEDIA_OK;
}
