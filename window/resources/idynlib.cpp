#include "idynlib.hpp"
#include "idynlib_module.h"
#include "iexcept.hpp"
#include "ilnseq.hpp"
#include "ireslock.hpp"
#include "platform/kernel/modules.h"

using ModulePointer = std::shared_ptr<IDLLModule>;
using IDLLModuleSet = ILinkedSequence<ModulePointer>;

static IDLLModuleSet& modules()
{
    static IDLLModuleSet& modules = *new IDLLModuleSet;
    return modules;
}

template <class Condition>
static ModulePointer findModule(const Condition& matches)
{
    for (const ModulePointer& module : modules())
        if (matches(*module))
            return module;
    return nullptr;
}

static ModulePointer moduleWithName(const IString& name)
{
    return findModule([&](const IDLLModule& module) { return module.name == name; });
}

static ModulePointer moduleWithHandle(unsigned long handle)
{
    return findModule([=](const IDLLModule& module) { return handle && module.handle == handle; });
}

// Only with a use: one that cannot be loaded leaves nothing.
static ModulePointer addModule(IDLLModule* module)
{
    ModulePointer added(module);
    added->addRef();
    modules().add(added);
    return added;
}

static void throwFailure(ReturnCode code, const IString& call, const ICaller& caller)
{
    IException::throwSystemError(code, call, IExceptionLocation::in("ireslib1", caller));
}

static IString nameOf(ModuleHandle handle, const ICaller& caller)
{
    char name[512];
    const ReturnCode code = DosQueryModuleName(handle, sizeof name, name);
    if (code != NO_ERROR)
        throwFailure(code, "DosQueryModuleName", caller);
    return name;
}

// ---- Life

IDynamicLinkLibrary::IDynamicLinkLibrary(const char* name)
{
    if (!name)
        return;
    IResourceLock lock(tableLock());
    module = moduleWithName(name);
    if (module)
        module->addRef();
    else
        module = addModule(new IDLLModule(name));
}

IDynamicLinkLibrary::IDynamicLinkLibrary(const IModuleHandle& handle)
{
    if (!handle)
        return;
    IResourceLock lock(tableLock());
    module = moduleWithHandle(handle);
    if (module)
        module->addRef();
    else
        module = addModule(new IDLLModule(
            nameOf(handle, "IDynamicLinkLibrary::IDynamicLinkLibrary(const IModuleHandle&)"),
            handle));
}

IDynamicLinkLibrary::IDynamicLinkLibrary(const IDynamicLinkLibrary& other)
    : IResourceLibrary(other), module(other.module)
{
    IDynamicLinkLibrary::addRef();
}

IDynamicLinkLibrary& IDynamicLinkLibrary::operator=(IDynamicLinkLibrary other)
{
    std::swap(module, other.module);
    return *this;
}

// A failure is logged when it is thrown; the library counts as gone all the same.
IDynamicLinkLibrary::~IDynamicLinkLibrary()
{
    if (!module)
        return;
    IResourceLock lock(tableLock());
    try {
        module->removeRef();
    } catch (const IException&) {
    }
    if (module->useCount == 0)
        modules().removeAll([this](const ModulePointer& other) { return other == module; });
}

void IDynamicLinkLibrary::addRef()
{
    IResourceLock lock(tableLock());
    if (module)
        module->addRef();
}

void IDynamicLinkLibrary::removeRef()
{
    IResourceLock lock(tableLock());
    if (module)
        module->removeRef();
}

unsigned long IDynamicLinkLibrary::addRef(const IModuleHandle& handle)
{
    IResourceLock lock(tableLock());
    const ModulePointer module = moduleWithHandle(handle);
    return module ? module->addRef() : 0;
}

unsigned long IDynamicLinkLibrary::removeRef(const IModuleHandle& handle)
{
    IResourceLock lock(tableLock());
    const ModulePointer module = moduleWithHandle(handle);
    return module ? module->removeRef() : 0;
}

// ---- What it is

IString IDynamicLinkLibrary::asString() const
{
    return "IDynamicLinkLibrary(Filename(" + fileName() + "))";
}
IString IDynamicLinkLibrary::asDebugInfo() const { return asString(); }

IString IDynamicLinkLibrary::fileName() const
{
    return nameOf(handle(), "IDynamicLinkLibrary::fileName() const");
}

IBase::Boolean IDynamicLinkLibrary::isOpen() const { return handle() != 0; }
IModuleHandle IDynamicLinkLibrary::handle() const
{
    return module ? module->handle : IModuleHandle();
}

// ---- Its functions

void* IDynamicLinkLibrary::procAddress(const char* name) const
{
    void* address;
    if (DosQueryProcAddr(handle(), 0, name, &address) == NO_ERROR)
        return address;
    const ReturnCode code = DosQueryProcAddr(handle(), 0, IString(name).upperCase(), &address);
    if (code != NO_ERROR)
        throwFailure(code, "DosQueryProcAddr: " + IString(name),
                     "IDynamicLinkLibrary::procAddress(const char*) const");
    return address;
}

void* IDynamicLinkLibrary::procAddress(unsigned long ordinal) const
{
    void* address;
    const ReturnCode code = DosQueryProcAddr(handle(), ordinal, nullptr, &address);
    if (code != NO_ERROR)
        throwFailure(code, "DosQueryProcAddr #: " + IString(ordinal),
                     "IDynamicLinkLibrary::procAddress(unsigned long) const");
    return address;
}

static bool isEntryPoint32Bit(ModuleHandle module, unsigned long ordinal, const char* name,
                              const IString& call, const ICaller& caller)
{
    uint32_t type;
    const ReturnCode code = DosQueryProcType(module, ordinal, name, &type);
    if (code != NO_ERROR)
        throwFailure(code, call, caller);
    return type == 1;
}

IBase::Boolean IDynamicLinkLibrary::isEntryPoint32Bit(const char* name) const
{
    return ::isEntryPoint32Bit(handle(), 0, name, "DosQueryProcType: " + IString(name),
                               "IDynamicLinkLibrary::isEntryPoint32Bit(const char*) const");
}

IBase::Boolean IDynamicLinkLibrary::isEntryPoint32Bit(unsigned long ordinal) const
{
    return ::isEntryPoint32Bit(handle(), ordinal, nullptr,
                               "DosQueryProcType #: " + IString(ordinal),
                               "IDynamicLinkLibrary::isEntryPoint32Bit(unsigned long) const");
}
