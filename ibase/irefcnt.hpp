// Use counts: objects that delete themselves when their last user lets go, and pointers that count.
//
//   struct Work : IRefCounted
//   {
//       int done = 0;
//   };
//   IReference<Work> mine = new Work, yours = mine; // the last of them deletes it
//   ++yours->done;
#pragma once
#include "ivbase.hpp"
#include <concepts>
#include <utility>

class IReferenceCounter
{
public:
    static void increment(long& count) { __atomic_add_fetch(&count, 1, __ATOMIC_RELAXED); }
    // Tells whether users are left.
    static IBase::Boolean decrement(long& count)
    {
        return __atomic_sub_fetch(&count, 1, __ATOMIC_ACQ_REL) != 0;
    }
    static unsigned long numberOfProcessors();
};

// Starts with one use, which belongs to whoever made the object.
class IRefCounted : public IVBase
{
public:
    IRefCounted() = default;
    IRefCounted(const IRefCounted&) {}
    IRefCounted& operator=(const IRefCounted&) { return *this; }
    virtual void addRef();
    virtual void removeRef();

protected:
    ~IRefCounted() override = default;

    long useCount = 1;
};

// The caller's own signature tells the class of the object.
[[noreturn]] void throwEmptyReference(const char* signature, const char* operation);

// Takes over the first use of a new object; each copy adds one. Made from a plain pointer to an
// object that has users already, it would take a use that is theirs: sharing() adds one.
template <class Object>
class IReference
{
public:
    IReference(Object* newObject = nullptr) : object(newObject) {}
    // Adds a use to an object that others hold, too.
    static IReference sharing(Object* object)
    {
        if (object)
            object->addRef();
        return object;
    }
    IReference(const IReference& other) : object(other.object)
    {
        if (object)
            object->addRef();
    }
    IReference(IReference&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
    // To an object of a derived class.
    template <std::derived_from<Object> Derived>
    IReference(IReference<Derived> other) : object(std::exchange(other.object, nullptr))
    {}
    ~IReference()
    {
        if (object)
            object->removeRef();
    }
    IReference& operator=(IReference other) noexcept
    {
        std::swap(object, other.object);
        return *this;
    }

    Object& operator*() const { return *checked("operator*()"); }
    Object* operator->() const { return checked("operator->()"); }
    explicit operator bool() const { return object != nullptr; }

private:
    template <class Other>
    friend class IReference;

    Object* checked(const char* operation) const
    {
        if (!object)
            throwEmptyReference(__PRETTY_FUNCTION__, operation);
        return object;
    }

    Object* object;
};
