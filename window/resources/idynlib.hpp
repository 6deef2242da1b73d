// A library that is loaded while the program runs, for its functions and its resources. Objects
// that name the same library share it; it goes with the last of them.
//
//   const IDynamicLinkLibrary math("libm.so.6");
//   const auto cosine = reinterpret_cast<double (*)(double)>(math.procAddress("cos"));
#pragma once
#include "ireslib.hpp"
#include <memory>

class IDLLModule;

class IDynamicLinkLibrary : public IResourceLibrary
{
public:
    // Null names no library; resources then come from the program itself.
    explicit IDynamicLinkLibrary(const char* name);
    // One that is loaded already, and stays so.
    explicit IDynamicLinkLibrary(const IModuleHandle& handle);
    IDynamicLinkLibrary(const IDynamicLinkLibrary& other);
    IDynamicLinkLibrary& operator=(IDynamicLinkLibrary other);
    ~IDynamicLinkLibrary() override;
    IString asString() const override;
    IString asDebugInfo() const override;

    IString fileName() const override;
    Boolean isOpen() const override;
    IModuleHandle handle() const override;

    // By the name, else by the name in capital letters.
    void* procAddress(const char* name) const;
    void* procAddress(unsigned long ordinal) const;
    Boolean isEntryPoint32Bit(const char* name) const;
    Boolean isEntryPoint32Bit(unsigned long ordinal) const;

    // The first use loads the library, the last one lets it go.
    virtual void addRef();
    virtual void removeRef();
    // The uses there are then, 0 for a library that no object names.
    static unsigned long addRef(const IModuleHandle& handle);
    static unsigned long removeRef(const IModuleHandle& handle);

private:
    std::shared_ptr<IDLLModule> module;
};
