// Root of the classes with virtual functions.
#pragma once
#include "ibase.hpp"

class IVBase : public IBase
{
public:
    virtual ~IVBase() = default;
    virtual IString asString() const;
    virtual IString asDebugInfo() const;
};
