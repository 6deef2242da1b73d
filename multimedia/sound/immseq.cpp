/*
 * Gives the file media base its device type and accepts device names that begin with it, in upper
 * or lower case.
 */
#include "immseq.hpp"

IMMSequencer::IMMSequencer(Boolean openNow, unsigned long deviceNumber, Boolean shareable)
    : IMMFileMedia("Sequencer", openNow, deviceNumber, shareable)
{}
IMMSequencer::IMMSequencer(unsigned long deviceId, const IString& alias)
    : IMMFileMedia(deviceId, alias)
{}

IMMSequencer::~IMMSequencer() { waitForCompanions(); }

IBase::Boolean IMMSequencer::isValidDeviceName(const IString& name) const
{
    return IString::upperCase(name).indexOf("SEQUENCER") == 1;
}
