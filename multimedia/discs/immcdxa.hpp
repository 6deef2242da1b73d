// A drive for discs that hold sound beside data.
//
//   IMMCDXA drive;
//   const IString code = drive.upc();
#pragma once
#include "immremed.hpp"

class IMMCDXA : public IMMRemovableMedia
{
public:
    explicit IMMCDXA(Boolean openNow = true, unsigned long deviceNumber = 0,
                     Boolean shareable = true);
    IMMCDXA(unsigned long deviceId, const IString& alias);
    ~IMMCDXA() override;

    // The product code of the disc; empty when it has none.
    IString upc(CallType call = wait) const;
    Boolean isValidDeviceName(const IString& name) const override;
};
