// Passes on to its owner what a window has no use for itself.
#pragma once
#include "ibase.hpp"

class IEvent;
class IWindow;

// Null when nobody is there to take it.
IWindow* takingOwner(const IWindow& window);

// A frame offers its own commands to the client first, so one that comes back is not passed again.
IBase::Boolean passCommand(IEvent& event, const IWindow& window);
