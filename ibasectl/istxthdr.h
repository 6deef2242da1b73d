// Paints static texts.
#pragma once
#include "ipainhdr.hpp"

// Shared through instance(); of the handler's work it overrides only the painting.
class IStaticTextHandler : public IPaintHandler
{
public:
    static IStaticTextHandler& instance();

protected:
    Boolean paintWindow(IPaintEvent& event) override;
};
