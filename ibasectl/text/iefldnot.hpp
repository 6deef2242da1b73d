// Tells the observers of an entry field its new limit, whether the user may change it now, and how
// characters are typed.
#pragma once
#include "itxctnot.hpp"

class IEntryFieldNotifyHandler : public ITextControlNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
