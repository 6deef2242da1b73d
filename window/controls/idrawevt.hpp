// A control lets its owner draw an item.
#pragma once
#include "ictlevt.hpp"
#include "irect.hpp"

struct OwnerItem;

class IDrawItemEvent : public IControlEvent
{
public:
    explicit IDrawItemEvent(const IEvent& event);

    virtual IPresSpaceHandle itemPresSpaceHandle() const;
    virtual unsigned long itemId() const;
    virtual IRectangle itemRect() const;

protected:
    // What the control and its owner tell each other.
    OwnerItem& item() const { return *record; }

private:
    OwnerItem* record;
};
