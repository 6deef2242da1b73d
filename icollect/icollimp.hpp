// What the compiled collections share. They know positions and the addresses of elements; the
// templates in icollect.hpp give the elements their type.
#pragma once
#include "icollexc.hpp"
#include <concepts>
#include <cstdint>
#include <memory>
#include <type_traits>

using INumber = std::uint32_t; // counts of elements, and positions from 1

// Calls a function object that lives longer than the call it is passed to.
template <class Signature>
class IFunctionRef;

template <class Result, class... Arguments>
class IFunctionRef<Result(Arguments...)>
{
public:
    template <class Function>
    IFunctionRef(const Function& function)
        : object(const_cast<void*>(static_cast<const void*>(std::addressof(function)))),
          forward([](void* object, Arguments... arguments) -> Result {
              return (*static_cast<Function*>(object))(arguments...);
          })
    {}
    Result operator()(Arguments... arguments) const { return forward(object, arguments...); }

private:
    void* object;
    Result (*forward)(void*, Arguments...);
};

using IElementFunction = IFunctionRef<bool(void* element)>;
using ICompareFunction = IFunctionRef<int(const void* one, const void* other)>;

// The operations that need no more of a collection than its positions, in iteration order. Impl has
// setToFirst, setToNext, removeAt, numberOfElements, and a virtual addressAt.
template <class Impl, class PositionType>
class ICollectionImpl
{
public:
    using Position = PositionType; // converts to bool; false stands on no element

    bool isEmpty() const { return impl().numberOfElements() == 0; }
    bool isFull() const { return false; }
    bool isBounded() const { return false; }

    // Ends at the first false and answers it.
    bool allElementsDo(IElementFunction function) const
    {
        Position position{};
        for (bool more = impl().setToFirst(position); more; more = impl().setToNext(position))
            if (!function(impl().addressAt(position)))
                return false;
        return true;
    }

    // Removes the elements for which the predicate is true and tells how many there were.
    INumber removeAll(IElementFunction predicate)
    {
        const INumber before = impl().numberOfElements();
        Position position{};
        for (bool more = impl().setToFirst(position); more;) {
            Position current = position;
            more = impl().setToNext(position);
            if (predicate(impl().addressAt(current)))
                impl().removeAt(current);
        }
        return before - impl().numberOfElements();
    }

    // What a cursor needs to be used.
    bool isValidPosition(const Position& position) const { return static_cast<bool>(position); }
    // Whether this is one of the positions that a walk visits.
    bool isPosition(const Position& sought) const
    {
        Position position{};
        for (bool more = impl().setToFirst(position); more; more = impl().setToNext(position))
            if (position == sought)
                return true;
        return false;
    }

protected:
    Impl& impl() { return static_cast<Impl&>(*this); }
    const Impl& impl() const { return static_cast<const Impl&>(*this); }
};

// Adds what an order gives: Impl also has setToLast and setToPrevious.
template <class Impl, class PositionType>
class IOrderedCollectionImpl : public ICollectionImpl<Impl, PositionType>
{
public:
    using Position = PositionType;

    // From the nearer end. The position is within 1 and the number of elements.
    void setToPosition(INumber number, Position& position) const
    {
        const INumber count = this->impl().numberOfElements();
        if (number <= count / 2) {
            this->impl().setToFirst(position);
            for (; number > 1; --number)
                this->impl().setToNext(position);
        } else {
            this->impl().setToLast(position);
            for (; number < count; ++number)
                this->impl().setToPrevious(position);
        }
    }
    INumber position(Position position) const
    {
        INumber number = 1;
        while (this->impl().setToPrevious(position))
            ++number;
        return number;
    }
    bool isFirstAt(const Position& position) const
    {
        Position first{};
        return this->impl().setToFirst(first) && first == position;
    }
    bool isLastAt(const Position& position) const
    {
        Position last{};
        return this->impl().setToLast(last) && last == position;
    }

    // The first comparison that is not 0 decides, else the numbers of elements.
    int compare(const Impl& other, ICompareFunction compareElements) const
    {
        const Impl& self = this->impl();
        Position mine{}, its{};
        bool more = self.setToFirst(mine), itsMore = other.setToFirst(its);
        for (; more && itsMore; more = self.setToNext(mine), itsMore = other.setToNext(its))
            if (int result = compareElements(self.addressAt(mine), other.addressAt(its)))
                return result;
        return Impl::compareNumbers(self.numberOfElements(), other.numberOfElements());
    }

    static int compareNumbers(INumber mine, INumber its) { return static_cast<int>(mine - its); }
};

// For handlers of any exception: one that tells of a lack of memory leaves a report with this
// location in the log before it goes on.
void reportOutOfMemory(const IExceptionLocation& location);
