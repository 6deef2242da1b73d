// Tells the observers of a slider that its arm moves or has come to rest.
#pragma once
#include "iwinnhdr.hpp"

class IProgressIndicatorNotifyHandler : public IWindowNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
