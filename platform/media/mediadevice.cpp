/*
 * Passes commands to a device, refuses most of them while another program has its use, and reports
 * how they end. The device's lock covers carrying a command out but not waiting for its end. An
 * end is reached once, whoever comes first, and then wakes those who wait and tells the window
 * that asked to be notified.
 */
#include "platform/media/mediadevice.h"
#include <string.h>

// Packs the words as the message has them: device 3 with command 4 gives 0x00040003.
CommandEnd::CommandEnd(uint16_t device, uint16_t command, CallType call, WindowHandle window,
                       uint16_t userWord)
    : listener(call == CALL_NOTIFY ? window : 0), userWord(MessageWord{userWord} << 16),
      commandWord(device | MessageWord{command} << 16)
{}

void CommandEnd::reach(MediaEnd end)
{
    if (isReached.exchange(true))
        return;
    if (listener)
        WinPostMsg(listener, MM_COMMAND_ENDED, end | userWord, commandWord);
    isReached.notify_all();
}

void MediaDevice::tellUser(MediaUse use) const
{
    if (user)
        WinPostMsg(user, MM_USE, number, use);
}

void MediaDevice::giveUse()
{
    // The exchange lets only a real change send a message.
    if (!hasUse.exchange(true))
        tellUser(USE_GAINED);
}
void MediaDevice::takeUse()
{
    if (hasUse.exchange(false))
        tellUser(USE_LOST);
}

void MediaDevice::close()
{
    const std::lock_guard guard(lock);
    stop();
}

// Whether a device can be asked this while another program uses it.
static bool isFree(const MediaRequest& request)
{
    return request.command == MEDIA_RELEASE ||
           (request.command == MEDIA_STATUS && request.as<MediaQuestion>().item == STATUS_USE);
}

uint32_t MediaDevice::obey(MediaRequest request)
{
    // Kept apart because perform may take the request's own. If that is still there afterwards,
    // the command is already done; otherwise its end comes later.
    const std::shared_ptr<CommandEnd> end = request.end;
    std::unique_lock guard(lock);
    if (request.command == MEDIA_ACQUIRE)
        giveUse();
    else if (!hasUse && !isFree(request))
        return MEDIA_USE_LOST;
    if (const uint32_t error = perform(request))
        return error;
    guard.unlock();

    if (request.end)
        end->reach(END_SUCCESS);
    else if (request.has(CALL_WAIT))
        end->wait();
    return MEDIA_OK;
}

uint32_t MediaDevice::answerText(const MediaRequest& request, const std::string& text)
{
    auto& answer = request.as<MediaText>();
    // The terminating null needs room too: a text of 3 characters asks for 4 bytes.
    if (!answer.buffer || text.size() >= answer.size) {
        answer.size = static_cast<uint32_t>(text.size() + 1);
        return MEDIA_BUFFER_TOO_SMALL;
    }
    memcpy(answer.buffer, text.c_str(), text.size() + 1);
    return MEDIA_OK;
}

void MediaDevice::setSound(const MediaRequest& request, Volume& volume)
{
    const auto& setting = request.as<MediaSetting>();
    const uint32_t over = request.has(SET_OVER) ? setting.over : 0;
    if (request.has(SET_VOLUME))
        volume.setLevel(setting.channel, setting.level, over);
    if (request.has(SET_ON | SET_OFF))
        volume.enable(setting.channel, request.has(SET_ON), over);
}
