#include "platform/kernel/devicelines.h"
#include "platform/kernel/memory/uses.h"
#include <algorithm>

static void removeDead(DeviceLine& line)
{
    uint32_t known = 0; // to live; many devices may be one program's
    const auto isDead = [&known](const DeviceUser& user) {
        if (user.process != known && isAlive(user.process))
            known = user.process;
        return user.process != known;
    };
    const DeviceUser* const end = std::remove_if(line.users, line.users + line.count, isDead);
    line.count = static_cast<uint32_t>(end - line.users);
}

// Null when nobody stands there.
static DeviceLine* findLine(uint64_t device)
{
    for (DeviceLine& line : area().deviceLines)
        if (line.count && line.device == device) {
            removeDead(line);
            return line.count ? &line : nullptr;
        }
    return nullptr;
}

static DeviceLine* startLine(uint64_t device)
{
    for (DeviceLine& line : area().deviceLines) {
        removeDead(line);
        if (line.count)
            continue;
        line.device = device;
        line.state = 0;
        return &line;
    }
    return nullptr;
}

// The end of the line when he doesn't stand there.
static DeviceUser* findUser(DeviceLine& line, uint32_t user)
{
    const uint32_t process = ownProcessInArea();
    return std::find_if(line.users, line.users + line.count, [&](const DeviceUser& other) {
        return other.process == process && other.number == user;
    });
}

static void tellOfChange()
{
    ++area().deviceLineChanges;
    futexWake(area().deviceLineChanges, EVERYBODY, Reach::machine);
}

bool enterDeviceLine(uint64_t device, uint32_t user, DeviceSharing sharing)
{
    if (!hasArea())
        return false;
    const AreaLocked lock;
    const uint32_t process = ownProcessInArea();
    DeviceLine* line = findLine(device);
    if (!line)
        line = startLine(device);
    if (!process || !line || line->count == DEVICE_USERS ||
        std::any_of(line->users, line->users + line->count,
                    [](const DeviceUser& other) { return other.sharing == DEVICE_KEPT; }))
        return false;
    std::copy_backward(line->users, line->users + line->count, line->users + line->count + 1);
    line->users[0] = {process, user, sharing, true};
    ++line->count;
    tellOfChange();
    return true;
}

bool changeDeviceLine(uint64_t device, uint32_t user, DeviceWish wish)
{
    const AreaLocked lock;
    DeviceLine* const line = findLine(device);
    if (!line)
        return false;
    DeviceUser* const end = line->users + line->count;
    DeviceUser* const self = findUser(*line, user);
    if (self == end)
        return false;
    switch (wish) {
    case DEVICE_TAKE: {
        const bool isKept = std::any_of(line->users, end, [self](const DeviceUser& other) {
            return &other != self && other.wants && other.sharing == DEVICE_KEPT;
        });
        if (isKept)
            return false;
        self->wants = true;
        std::rotate(line->users, self, self + 1);
        break;
    }
    case DEVICE_WAIT:
        if (self->wants)
            return true;
        self->wants = true;
        std::rotate(self, self + 1, end);
        break;
    case DEVICE_GIVE_UP:
        self->wants = false;
        break;
    case DEVICE_CLOSE:
        std::copy(self + 1, end, self);
        --line->count;
        break;
    }
    tellOfChange();
    return true;
}

bool isServedInLine(uint64_t device, uint32_t user)
{
    const AreaLocked lock;
    DeviceLine* const line = findLine(device);
    if (!line)
        return false;
    DeviceUser* const self = findUser(*line, user);
    if (self == line->users + line->count || !self->wants)
        return false;
    const auto isInWay = [self](const DeviceUser& other) {
        return other.wants && (other.sharing != DEVICE_SHARED || self->sharing != DEVICE_SHARED);
    };
    return std::none_of(line->users, self, isInWay);
}

uint32_t deviceLineState(uint64_t device)
{
    const AreaLocked lock;
    const DeviceLine* const line = findLine(device);
    return line ? line->state : 0;
}
void setDeviceLineState(uint64_t device, uint32_t state)
{
    const AreaLocked lock;
    if (DeviceLine* const line = findLine(device))
        line->state = state;
}

uint32_t deviceLineChanges() { return area().deviceLineChanges; }

void sleepUntilDeviceLinesChange(uint32_t seen, uint32_t timeout)
{
    futexWait(area().deviceLineChanges, seen, Deadline(timeout), Reach::machine);
}
