// What is dropped on a tool bar beside its buttons: a button, or a menu item that becomes one. It
// goes to the end.
#pragma once
#include "idmitem.hpp"

class IDMToolBarItem : public IDMItem
{
public:
    explicit IDMToolBarItem(const Handle& item) : IDMItem(item) {}
    Boolean targetDrop(IDMTargetDropEvent& event) override;
};
