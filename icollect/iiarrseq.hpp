// Sequences in an array that is used as a ring, without their element type. Inserting and removing
// move the smaller side of the ring by one place.
#pragma once
#include "icollimp.hpp"

struct IArrayPosition
{
    unsigned index = 0; // place in the array
    bool valid = false;
    explicit operator bool() const { return valid; }
    bool operator==(const IArrayPosition&) const = default;
};

// The occupied places run from the first on, past the end of the array to its start.
class IArrayRing
{
public:
    // Both leave slots where they were, for other values. The second place was free before, or the
    // places had slots. Neither fails.
    virtual void extendSlot(unsigned from, unsigned to) = 0;
    virtual void moveSlots(unsigned from, unsigned to, unsigned count) = 0;
    virtual void destroySlot(unsigned place) = 0;
    virtual void destroySlots() = 0; // all the occupied ones
    // A larger array, in which the occupied places start at 0.
    virtual void enlarge(unsigned newSize) = 0;

protected:
    ~IArrayRing() = default;

    unsigned placeAt(unsigned offset) const
    {
        const unsigned toEnd = size - first;
        return offset < toEnd ? first + offset : offset - toEnd;
    }
    unsigned offsetOf(unsigned place) const
    {
        return place >= first ? place - first : place + size - first;
    }
    bool isOccupied(unsigned place) const { return place < size && offsetOf(place) < span; }
    // One more slot, in front of the one at an offset behind the first. It has any value.
    void open(unsigned offset);
    void remove(unsigned offset);
    // The slots from one offset up to another, in as few runs as the ring allows.
    void moveTowardFirst(unsigned begin, unsigned end, unsigned distance = 1);
    void moveTowardLast(unsigned begin, unsigned end);

    unsigned first = 0;
    unsigned span = 0; // occupied places
    unsigned size = 0;
};

// Elements lie without gaps, so positions are computed.
class ICircularArraySequenceImpl
    : public IOrderedCollectionImpl<ICircularArraySequenceImpl, IArrayPosition>,
      public IArrayRing
{
public:
    INumber numberOfElements() const { return span; }

    // Answers the position of the following element.
    IArrayPosition removeAt(IArrayPosition position);
    void removeAll() { destroySlots(); }
    INumber removeAll(IElementFunction predicate);

    bool setToFirst(IArrayPosition& position) const { return setToOffset(0, position); }
    bool setToLast(IArrayPosition& position) const { return setToOffset(span - 1, position); }
    bool setToNext(IArrayPosition& position) const
    {
        return setToOffset(offsetOf(position.index) + 1, position);
    }
    bool setToPrevious(IArrayPosition& position) const
    {
        return setToOffset(offsetOf(position.index) - 1, position);
    }
    void setToPosition(INumber number, IArrayPosition& position) const
    {
        setToOffset(number - 1, position);
    }
    INumber position(IArrayPosition position) const { return offsetOf(position.index) + 1; }
    // Whether an element lies there; a cursor may have outlived its own.
    bool isValidIndex(unsigned place) const { return isOccupied(place); }
    bool isValidPosition(IArrayPosition position) const
    {
        return position.valid && isValidIndex(position.index);
    }
    static int compareNumbers(INumber mine, INumber its) { return (mine > its) - (mine < its); }
    bool isConsistent() const { return span <= size && (size == 0 || first < size); }

    virtual void* addressAt(IArrayPosition position) const = 0;

protected:
    ~ICircularArraySequenceImpl() = default;

private:
    bool setToOffset(unsigned offset, IArrayPosition& position) const
    {
        position = {offset < span ? placeAt(offset) : 0, offset < span};
        return position.valid;
    }
};

// Removed elements leave gaps, so that the positions of all others hold. Gaps go when the room is
// needed.
class IGappedArraySequenceImpl
    : public IOrderedCollectionImpl<IGappedArraySequenceImpl, IArrayPosition>,
      public IArrayRing
{
public:
    INumber numberOfElements() const { return count; }

    // Answers the position of the following element.
    IArrayPosition removeAt(IArrayPosition position);
    void removeAll();
    using IOrderedCollectionImpl::removeAll;

    bool setToFirst(IArrayPosition& position) const { return settle(0, 1, position); }
    bool setToLast(IArrayPosition& position) const { return settle(span - 1, -1, position); }
    bool setToNext(IArrayPosition& position) const
    {
        return settle(offsetOf(position.index) + 1, 1, position);
    }
    bool setToPrevious(IArrayPosition& position) const
    {
        return settle(offsetOf(position.index) - 1, -1, position);
    }
    bool isValidIndex(unsigned place) const { return isOccupied(place) && !isGap(place); }
    bool isValidPosition(IArrayPosition position) const
    {
        return position.valid && isValidIndex(position.index);
    }
    static int compareNumbers(INumber mine, INumber its) { return (mine > its) - (mine < its); }
    bool isConsistent() const;

    virtual void* addressAt(IArrayPosition position) const = 0;
    virtual bool isGap(unsigned place) const = 0;
    virtual void makeGap(unsigned place) = 0;

protected:
    ~IGappedArraySequenceImpl() = default;

    INumber countElements() const;

    INumber count = 0;

private:
    // The first element from an offset on, in a direction.
    bool settle(unsigned offset, int direction, IArrayPosition& position) const;
};
