// Moves the focus on from a field that asks for it when a character fills the field.
#pragma once
#include "ihandler.hpp"

class IEntryFieldAutoTabHandler : public IHandler
{
public:
    static IEntryFieldAutoTabHandler& instance();
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
