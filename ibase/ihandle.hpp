// A handle that the platform gave out. Copies name the same thing; nobody owns it.
#pragma once
#include "istring.hpp"
#include <concepts>

class IHandle : public IBase
{
public:
    IHandle(unsigned long value = 0) : handle(value) {}

    unsigned long value() const { return handle; }
    operator unsigned long() const { return handle; }
    IString asString() const;
    IString asDebugInfo() const;

private:
    unsigned long handle;
};

template <std::derived_from<IHandle> Handle>
struct std::hash<Handle>
{
    std::size_t operator()(const IHandle& handle) const noexcept { return handle.value(); }
};
