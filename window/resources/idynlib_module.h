// A loaded library, shared by the objects that name it. Changed under
// IResourceLibrary::tableLock().
#pragma once
#include "iguihndl.hpp"

class IDLLModule : public IBase
{
public:
    explicit IDLLModule(const IString& name) : name(name) {}
    // One that is loaded already. A use that nobody gives back keeps it so.
    IDLLModule(const IString& name, const IModuleHandle& handle)
        : name(name), handle(handle), useCount(1)
    {}
    IString asString() const;

    // The first use loads the library, the last one lets it go. Both answer the uses there are.
    unsigned long addRef();
    unsigned long removeRef();

    IString name; // as it was first asked for
    IModuleHandle handle;
    unsigned long useCount = 0;
};
