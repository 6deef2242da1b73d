// Text that is dragged out of a field, its selection or else all of it, and into another one.
#pragma once
#include "idmitem.hpp"

class IDMTextItem : public IDMItem
{
public:
    // The address of the contents, an IString.
    void* object() const override;

protected:
    IDMTextItem(IDMSourceOperation* operation, const IString& text);
    // Keeps the ways that lead into this process.
    explicit IDMTextItem(const Handle& item);

    // The operation carries the item from now on.
    static Boolean addTo(IDMSourceOperation* operation, IDMTextItem* item);
};
