// Tells the observers of a text control that the user has changed the text.
#pragma once
#include "iwinnhdr.hpp"

class ITextControlNotifyHandler : public IWindowNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
