// Draws animated buttons: as custom buttons, with the picture over the text.
#pragma once
#include "icustdrw.hpp"

class IAnimatedButtonDrawHandler : public ICustomButtonDrawHandler
{
public:
    static IAnimatedButtonDrawHandler& instance();

protected:
    IAnimatedButtonDrawHandler() = default;
    void drawText(ICustomButtonDrawEvent& event) override;
};
