// Keep the parts of every spin button in step with it.
#pragma once
#include "isizehdr.hpp"
#include "ityphdr.hpp"

class IBaseSpinButton;

// Has them laid out anew when the spin button gets another size.
class ISpinButtonSizeHandler
    : public ITypedHandler<ISpinButtonSizeHandler, IBaseSpinButton, IResizeHandler>
{
public:
    static ISpinButtonSizeHandler& instance();

protected:
    ISpinButtonSizeHandler();
    Boolean windowResize(IResizeEvent& event) override;
};

// Gives the field the spin button's background.
class ISpinButtonPresParamHandler : public IHandler
{
public:
    static ISpinButtonPresParamHandler& instance();
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
