/*
 * Opens a drive of the type "CDXA" as a device with removable media, and adds the product code of
 * its disc and a check of device names.
 */
#include "immcdxa.hpp"
#include "platform/media/mediaservices.h"

static constexpr char driveType[] = "CDXA";

IMMCDXA::IMMCDXA(Boolean openNow, unsigned long deviceNumber, Boolean shareable)
    : IMMRemovableMedia(driveType, openNow, deviceNumber, shareable)
{}
IMMCDXA::IMMCDXA(unsigned long deviceId, const IString& alias) : IMMRemovableMedia(deviceId, alias)
{}

IMMCDXA::~IMMCDXA() { waitForCompanions(); }

IBase::Boolean IMMCDXA::isValidDeviceName(const IString& name) const
{
    // Positions count from 1, so the name must begin with the type, in either case: "cdxa01"
    // passes, "MYCDXA" gives 3 and fails.
    return IString::upperCase(name).indexOf(driveType) == 1;
}

IString IMMCDXA::upc(CallType call) const
{
    return discText(INFORM_PRODUCT_CODE, 256, call,
                    IExceptionLocation::in("immcdxa", "IMMCDXA::upc(IMMDevice::CallType) const"));
}
