// The name of a window class. Predefined classes are numbers from 0xFFFF0000 on that stand where a
// name would; their names are "#" and the number.
#pragma once
#include "iguihndl.hpp"
#include "istring.hpp"

class IWindowClassName : public IVBase
{
public:
    explicit IWindowClassName(const IWindowHandle& window);
    IWindowClassName(const char* nameOrClassId);

    IString asString() const override { return name; }
    // The number of a predefined class, else the address of the name.
    unsigned long classId() const;

    Boolean operator==(const char* nameOrClassId) const;
    Boolean operator==(const IWindowClassName& other) const { return name == other.name; }

private:
    IString name;
};
