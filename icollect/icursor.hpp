// Cursors stand on an element of a collection, or on none. Moving past either end leaves a cursor
// invalid, and so does removing its element, except that in an array it moves on to the following
// one.
#pragma once

class ICollectionCursor
{
public:
    virtual ~ICollectionCursor();
    virtual bool setToFirst() = 0;
    virtual bool setToNext() = 0;
    virtual bool isValid() const = 0;
    virtual void invalidate() = 0;
    virtual void copy(const ICollectionCursor& other) = 0; // of the same kind of collection
    virtual bool operator==(const ICollectionCursor& other) const = 0;
};

template <class Element>
class IElementCursor : public ICollectionCursor
{
public:
    virtual Element& element() const = 0;
};

template <class Element>
class IOrderedElementCursor : public IElementCursor<Element>
{
public:
    virtual bool setToLast() = 0;
    virtual bool setToPrevious() = 0;
};
