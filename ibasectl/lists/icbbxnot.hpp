// Tells the observers of a combo box that the user has selected or chosen an item.
#pragma once
#include "iefldnot.hpp"

class IBaseComboBoxNotifyHandler : public IEntryFieldNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
