// Tells the observers of a list box that the user has selected or chosen an item.
#pragma once
#include "iwinnhdr.hpp"

class IBaseListBoxNotifyHandler : public IWindowNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
