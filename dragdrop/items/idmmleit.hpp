// Text of a multi-line edit field. Goes where the cursor is.
#pragma once
#include "idmtxtit.hpp"

class IDMMLEItem : public IDMTextItem
{
public:
    explicit IDMMLEItem(IDMSourceOperation* operation);
    explicit IDMMLEItem(const Handle& item) : IDMTextItem(item) {}

    // False when there is no text.
    static Boolean generateSourceItems(IDMSourceOperation* operation);
    Boolean targetDrop(IDMTargetDropEvent& event) override;
};
