/*
 * Runs the commands sent to one media device, one after the other under its lock, and tells its
 * windows when it may be used and when no longer. obey() hands a command to perform() of the
 * derived class, then runs what is left beside the caller or finishes at once. CommandEnd carries
 * the result to the listening window or to the thread in wait(). hasUse remembers whether the
 * device is served in its line; lookForUse() compares the two, and on a change pauses or resumes
 * the device and posts the news.
 */
#include "platform/media/devices/mediadevice.h"
#include "platform/kernel/characters.h"
#include <algorithm>
#include <string.h>

CommandEnd::CommandEnd(uint16_t device, uint16_t command, CallType call, WindowHandle window,
                       uint16_t userWord)
    : listener(call == CALL_NOTIFY ? window : 0), userWord(MessageWord{userWord} << 16),
      commandWord(device | MessageWord{command} << 16)
{}

void CommandEnd::reach(uint32_t end)
{
    uint32_t before = notYet;
    // The exchange succeeds just once, so the first end counts and a later one neither posts a
    // message nor alters the result.
    if (!reached.compare_exchange_strong(before, end))
        return;
    if (listener)
        WinPostMsg(listener, MM_COMMAND_ENDED, end | userWord, commandWord);
    reached.notify_all();
}

uint32_t CommandEnd::wait() const
{
    reached.wait(notYet);
    return reached < MEDIA_BAD_TEXT ? +MEDIA_OK : reached.load();
}

void MediaDevice::tellUsers(MediaUse use) const
{
    for (const WindowHandle user : users)
        WinPostMsg(user, MM_USE, number, use);
}

void MediaDevice::startUse(uint64_t newLine)
{
    const std::lock_guard guard(lock);
    line = newLine;
    // Without a line nobody competes, so the device is in use from the start and nothing is
    // posted. With a line it begins as not served, so that being served at once counts as a
    // change.
    hasUse = !line;
    lookForUse();
}

// A device that is busy looks for itself with its next command.
bool MediaDevice::settleUse()
{
    // A command may hold the lock for long, so this doesn't wait for it; the false that comes back
    // makes followUses() look again after a while.
    const std::unique_lock guard(lock, std::try_to_lock);
    return guard && !isBusy() && lookForUse();
}

// The caller must hold the lock. The device and its windows hear of changes alone, so this may be
// asked as often as needed.
bool MediaDevice::lookForUse()
{
    const bool isServed = line ? isServedInLine(line, number) : hasUse;
    if (isServed == hasUse)
        return hasUse;
    hasUse = isServed;
    if (hasUse)
        goOn();
    else
        interrupt();
    tellUsers(hasUse ? USE_GAINED : USE_LOST);
    return hasUse;
}

uint32_t MediaDevice::changeUse(DeviceWish wish, WindowHandle window)
{
    const std::lock_guard guard(lock);
    if (line && !changeDeviceLine(line, number, wish))
        return MEDIA_IN_USE;
    if (wish == DEVICE_GIVE_UP) {
        if (!isBusy())
            lookForUse(); // it is silent when the call returns
        return MEDIA_OK;
    }
    if (std::ranges::count(users, window))
        return MEDIA_OK;
    std::erase_if(users, [](WindowHandle user) { return !WinIsWindow(0, user); });
    users.push_back(window);
    // lookForUse() tells of changes only, so a window that joins while the device is served must
    // be told here.
    if (hasUse)
        WinPostMsg(window, MM_USE, number, USE_GAINED);
    return MEDIA_OK;
}

void MediaDevice::close()
{
    std::unique_lock guard(lock);
    beside.reset();
    isClosed = true;
    stop();
    if (line)
        changeDeviceLine(line, number, DEVICE_CLOSE);
    line = 0;
    // finish() may run the program's code, which may send this device a command. One thread can't
    // take the lock twice, so it is given back first.
    guard.unlock();
    finish();
}

void MediaDevice::finishFile()
{
    const std::lock_guard guard(lock);
    beside.reset();
}

// Whether a device can be asked this while another program uses it. Who watches the drive shall not
// take it.
static bool isFree(const MediaRequest& request)
{
    if (request.command != MEDIA_STATUS)
        return false;
    const uint32_t item = request.as<MediaQuestion>().item;
    return item == STATUS_USE || item == STATUS_MEDIUM_NUMBER;
}

// Who shows how the device is doing shall not wait for a file.
bool MediaDevice::answerWhileBusy(const MediaRequest& request) const
{
    if (request.command != MEDIA_STATUS)
        return false;
    auto& question = request.as<MediaQuestion>();
    if (question.item == STATUS_MODE)
        question.answer = MODE_NOT_READY;
    else if (question.item == STATUS_USE)
        question.answer = hasUse;
    else
        return false;
    return true;
}

uint32_t MediaDevice::obey(MediaRequest request)
{
    // perform() may move the end out of the request for a command that goes on, so a copy is kept
    // for the lines below.
    const std::shared_ptr<CommandEnd> end = request.end;
    std::unique_lock guard(lock);
    if (isBusy() && answerWhileBusy(request)) {
        end->reach(END_SUCCESS);
        return MEDIA_OK;
    }
    beside.reset();
    if (isClosed)
        return MEDIA_NOT_OPEN;
    if (!lookForUse() && !isFree(request))
        return MEDIA_USE_LOST;
    if (const uint32_t error = perform(request))
        return error;
    // The rest runs beside the caller and reaches the end with its own result; a caller that waits
    // does it itself, still under the lock.
    if (request.rest && !request.has(CALL_WAIT)) {
        beside = std::make_unique<SoundRun>(
            0, [end, rest = std::move(request.rest)](SoundRun&) { end->reach(rest()); }, [] {});
        return MEDIA_OK;
    }
    if (const uint32_t error = request.rest ? request.rest() : MEDIA_OK)
        return error;
    guard.unlock();
    finish();

    // An end still in the request means that perform() didn't take it, so the command is complete.
    // Otherwise what goes on will reach it, and the caller waits without the lock so that other
    // threads can still send commands.
    if (request.end)
        end->reach(END_SUCCESS);
    else if (request.has(CALL_WAIT))
        return end->wait();
    return MEDIA_OK;
}

uint32_t MediaDevice::answerText(const MediaRequest& request, const std::string& utf8)
{
    const std::string text = processText(utf8);
    auto& answer = request.as<MediaText>();
    // size counts the closing zero. Five characters need 6: with a size of 5 nothing is copied,
    // and size comes back as 6.
    if (!answer.buffer || text.size() >= answer.size) {
        answer.size = static_cast<uint32_t>(text.size() + 1);
        return MEDIA_BUFFER_TOO_SMALL;
    }
    memcpy(answer.buffer, text.c_str(), text.size() + 1);
    return MEDIA_OK;
}

uint32_t MediaDevice::answerAbility(const MediaRequest& request, MediaDeviceType type,
                                    Numbers commands, Numbers abilities)
{
    auto& question = request.as<MediaQuestion>();
    if (request.has(CAN_COMMAND))
        question.answer = std::ranges::count(commands, question.value) != 0;
    else if (question.item == DEVICE_TYPE)
        question.answer = type;
    else
        question.answer = std::ranges::count(abilities, question.item) != 0;
    return MEDIA_OK;
}

uint32_t MediaDevice::refuse(const MediaRequest& request)
{
    switch (request.command) {
    case MEDIA_CONNECTOR:
    case MEDIA_CONNECTOR_INFORMATION:
    case MEDIA_CONNECTION:
        return MEDIA_NO_CONNECTION;
    }
    return MEDIA_UNKNOWN_COMMAND;
}

void MediaDevice::setSound(const MediaRequest& request, Volume& volume)
{
    const auto& setting = request.as<MediaSetting>();
    const uint32_t over = request.has(SET_OVER) ? setting.over : 0;
    if (request.has(SET_VOLUME))
        volume.setLevel(setting.channel, setting.level, over);
    // When both flags are set, on wins.
    if (request.has(SET_ON | SET_OFF))
        volume.enable(setting.channel, request.has(SET_ON), over);
}
