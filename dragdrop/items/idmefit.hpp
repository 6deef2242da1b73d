// Text of an entry field. Takes the place of the text that is there.
#pragma once
#include "idmtxtit.hpp"

class IDMEntryFieldItem : public IDMTextItem
{
public:
    explicit IDMEntryFieldItem(IDMSourceOperation* operation);
    explicit IDMEntryFieldItem(const Handle& item) : IDMTextItem(item) {}

    // False when there is no text.
    static Boolean generateSourceItems(IDMSourceOperation* operation);
    Boolean targetDrop(IDMTargetDropEvent& event) override;
};
