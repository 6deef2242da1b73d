// Tells the observers of a multi-line edit field its new limit, and whether the user may change it
// now.
#pragma once
#include "itxctnot.hpp"

class IMultiLineEditNotifyHandler : public ITextControlNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
