// Tells the observers of a notebook that one of its colours has changed.
#pragma once
#include "iwinnhdr.hpp"

class INotebookNotifyHandler : public IWindowNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
