// Who of the user's programs uses which device. All who have a device open stand in its line. Whoever
// is first has it; those behind him have it, too, as long as all in front of them share it. Who has
// died stands in no line.
#pragma once
#include "platform/kernel/calls.h"
#include <stdint.h>

enum DeviceSharing : uint32_t {
    DEVICE_SHARED,
    DEVICE_LENT, // used by one at a time, until another takes it
    DEVICE_KEPT, // used by one, and nobody else may open it
};
enum DeviceWish : uint32_t {
    DEVICE_TAKE, // go to the head of the line; refused when the device is kept by another
    DEVICE_WAIT, // until all who want the device now have given it up
    DEVICE_GIVE_UP,
    DEVICE_CLOSE, // leave the line
};

LAYER_CALLS_BEGIN
// The device is known by any number that means it in all processes, its user by one of the calling
// process's. New users go to the head. False when the device is kept, or too many use devices.
bool enterDeviceLine(uint64_t device, uint32_t user, DeviceSharing sharing);
bool changeDeviceLine(uint64_t device, uint32_t user, DeviceWish wish);
bool isServedInLine(uint64_t device, uint32_t user);

// A word that belongs to the device. 0 when somebody opens it whom nobody precedes.
uint32_t deviceLineState(uint64_t device);
void setDeviceLineState(uint64_t device, uint32_t state);

// How often any line has changed, and sleeping until one does.
uint32_t deviceLineChanges();
void sleepUntilDeviceLinesChange(uint32_t seen, uint32_t timeout);
LAYER_CALLS_END
