// Turns clicks and keys on custom buttons into latching and clicking.
#pragma once
#include "ihandler.hpp"

class ICustomButton;
class IPoint;

class ICustomButtonLatchHandler : public IHandler
{
public:
    static ICustomButtonLatchHandler& instance();
    Boolean dispatchHandlerEvent(IEvent& event) override;

private:
    static void latchByClick(ICustomButton& button, const IPoint& pointer);
};
