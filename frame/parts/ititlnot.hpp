// Tells a title's observers also of the colours of its text.
#pragma once
#include "itxctnot.hpp"

class ITitleNotifyHandler : public ITextControlNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
