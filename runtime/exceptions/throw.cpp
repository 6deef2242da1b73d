/*
 * Carries the throw and catch calls of compiled programs over to the host's C++ run time. __Throw
 * hands it a copy of the object, and __CatchMatch compares the current exception with the encoded
 * type of a catch clause. Type names are compared as text, and addresses are adjusted to the base
 * class that was asked for. What a clause receives may lie in crtLocal, so it belongs to one
 * thread and lasts until the next call that writes it.
 */
#include "runtime/core/crtlocaldata.hpp"
#include <cxxabi.h>
#include <exception>
#include <string.h>
#include <terminate.h>
#include <throw.h>

void __Throw(const __ThrowInfo* info, const void* object)
{
    void* thrown = abi::__cxa_allocate_exception(info->size);
    try {
        info->copy(thrown, object);
    } catch (...) {
        // __cxa_throw has not taken over the memory yet, so it is freed here, and the exception
        // from the copying goes out instead.
        abi::__cxa_free_exception(thrown);
        throw;
    }
    abi::__cxa_throw(thrown, const_cast<std::type_info*>(info->type), info->destroy);
}

void __ReThrow(int)
{
    if (!abi::__cxa_current_exception_type())
        terminate();
    throw;
}

void** __CurrentException()
{
    // The one member of an exception pointer is the object's address.
    std::exception_ptr current = std::current_exception();
    static_assert(sizeof current == sizeof crtLocal.currentException);
    // Copies only the address, without a reference of its own. It stays valid while the exception
    // is being handled, and is null if there is none.
    __builtin_memcpy(&crtLocal.currentException, &current, sizeof current);
    return &crtLocal.currentException;
}

void __CleanupCatch() { crtLocal.caughtPointer = nullptr; }

// A type of a catch clause, or what a pointer in one points to.
struct CaughtType
{
    explicit CaughtType(const char* text)
        : isConst(*text == 'C'), isVolatile(text[isConst] == 'V'), name(text + isConst + isVolatile)
    {}
    bool isConst;
    bool isVolatile;
    const char* name;
};

static bool hasName(const std::type_info& type, const char* name)
{
    return strcmp(type.name(), name) == 0;
}

// The class itself or one that it derives from.
static const abi::__class_type_info* findClass(const std::type_info* type, const char* name)
{
    auto* derived = dynamic_cast<const abi::__class_type_info*>(type);
    if (derived && hasName(*derived, name))
        return derived;
    if (auto* single = dynamic_cast<const abi::__si_class_type_info*>(type))
        return findClass(single->__base_type, name);
    if (auto* several = dynamic_cast<const abi::__vmi_class_type_info*>(type))
        for (unsigned i = 0; i < several->__base_count; ++i)
            if (auto* found = findClass(several->__base_info[i].__base_type, name))
                return found;
    return nullptr;
}

// Moves the address from an object to its part of that type, as a conversion of the language would.
static bool convert(const std::type_info& type, const char* name, void*& object)
{
    if (hasName(type, name))
        return true;
    const abi::__class_type_info* base = findClass(&type, name);
    // Fails too if the base is ambiguous or not public, as a catch clause requires.
    return base && type.__do_upcast(base, &object);
}

static void* matchPointer(const abi::__pointer_type_info& thrown, const CaughtType& caught,
                          void* object)
{
    // A catch clause may add const or volatile to the pointee but not drop them.
    if ((thrown.__flags & abi::__pbase_type_info::__const_mask && !caught.isConst) ||
        (thrown.__flags & abi::__pbase_type_info::__volatile_mask && !caught.isVolatile))
        return nullptr;
    void* pointer = *static_cast<void**>(object);
    bool isFunction = thrown.__pointee->__is_function_p();
    bool anyObject = hasName(typeid(void), caught.name) && !isFunction;
    if (!anyObject && !convert(*thrown.__pointee, caught.name, pointer))
        return nullptr;
    // The clause gets the address of a pointer. The adjusted one needs a place of its own, or the
    // thrown pointer would change for later clauses.
    crtLocal.caughtPointer = pointer;
    return &crtLocal.caughtPointer;
}

void* __CatchMatch(const char* text)
{
    const std::type_info* thrown = abi::__cxa_current_exception_type();
    if (!thrown)
        return nullptr;
    void* object = *__CurrentException();
    // A reference matches like the type itself. For "PCc" the P is found here, and the rest gives
    // a const pointee named "c".
    CaughtType caught(*text == 'R' ? text + 1 : text);
    auto* pointer = dynamic_cast<const abi::__pointer_type_info*>(thrown);
    if (pointer && *caught.name == 'P')
        return matchPointer(*pointer, CaughtType(caught.name + 1), object);
    return convert(*thrown, caught.name, object) ? object : nullptr;
}
