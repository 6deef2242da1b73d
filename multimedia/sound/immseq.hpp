// Plays music that is written down as notes.
//
//   IMMSequencer player;
//   player.load("waltz.mid").play();
#pragma once
#include "immfilem.hpp"

class IMMSequencer : public IMMFileMedia
{
public:
    explicit IMMSequencer(Boolean openNow = true, unsigned long deviceNumber = 0,
                          Boolean shareable = true);
    IMMSequencer(unsigned long deviceId, const IString& alias);
    ~IMMSequencer() override;
    Boolean isValidDeviceName(const IString& name) const override;
};
