// An item of an open menu that the user drags out, onto a tool bar for one. Its object is the id of
// the command.
#pragma once
#include "idmitem.hpp"

class ISubmenu;

class IDMMenuItem : public IDMItem
{
public:
    explicit IDMMenuItem(IDMSourceOperation* operation);
    explicit IDMMenuItem(const Handle& item) : IDMItem(item) {}
    ~IDMMenuItem() override;

    static Boolean generateSourceItems(IDMSourceOperation* operation);
    unsigned long supportedOperationsFor(const IString& selectedRMF) const override;
    Boolean sourceEnd(IDMSourceEndEvent& event) override; // the menu closes

private:
    void take(ISubmenu& menu, unsigned long id);
    void restore();

    Boolean isHeldOpen = false; // the menu, by this item
};
