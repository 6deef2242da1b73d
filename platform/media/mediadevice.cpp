#include "platform/media/mediadevice.h"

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
