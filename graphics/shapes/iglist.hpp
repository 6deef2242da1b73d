// Graphics that are drawn, moved and hit as one, the first at the bottom. The list refers to them;
// they stay their makers'.
//
//   #include <igshapes.hpp>
//   #include <igstring.hpp>
//   IGRectangle border({0, 0, 100, 40});
//   IGString title("Hello", {10, 10});
//   IGList picture;
//   picture.addAsLast(border).addAsLast(title).drawOn(context);
//   const bool isOnTitle = picture.topGraphicUnderPoint({15, 12}, context) == &title;
#pragma once
#include "igraphic.hpp"
#include "ilnseq.hpp"
#include <memory>

class IGraphicLook;

using IGListSequence = ILinkedSequence<IGraphic*>;

class IGList : public IGraphic
{
public:
    class Cursor;

    IGList() = default;
    explicit IGList(IGraphic& graphic) { graphics.add(&graphic); }
    IGraphicContext& drawOn(IGraphicContext& context) const override;

    // Null when the point hits none. It counts pels, as that of the mouse does, whatever units the
    // context has.
    virtual IGraphic* topGraphicUnderPoint(const IPoint& point, IGraphicContext& context);
    virtual IGraphic* bottomGraphicUnderPoint(const IPoint& point, IGraphicContext& context);

    // Positions count from 1. A cursor that something is added at moves to it.
    virtual IGList& addAsFirst(IGraphic& graphic);
    virtual IGList& addAsLast(IGraphic& graphic);
    virtual IGList& addAsNext(const Cursor& cursor, IGraphic& graphic);
    virtual IGList& addAsPrevious(const Cursor& cursor, IGraphic& graphic);
    virtual IGList& addAtPosition(unsigned long position, IGraphic& graphic);
    virtual IGList& replaceAt(const Cursor& cursor, IGraphic& graphic);

    virtual IGList& removeFirst();
    virtual IGList& removeLast();
    virtual IGList& removeAtPosition(unsigned long position);
    // Leaves the cursor invalid.
    virtual IGList& removeAt(const Cursor& cursor);
    virtual IGList& removeAll();
    virtual IGList& removeAllWithId(unsigned long id);

    virtual unsigned long numberOfGraphics() const;
    virtual Boolean isEmpty() const;
    virtual Boolean isListAt(const Cursor& cursor) const;
    virtual IGraphic& firstGraphic() const;
    virtual IGraphic& lastGraphic() const;
    virtual IGraphic& graphicAt(const Cursor& cursor) const;
    virtual IGraphic& graphicAtPosition(unsigned long position) const;
    using IGraphic::boundingRect;
    // What the graphic at a cursor that looks for hits covers.
    virtual IRectangle boundingRect(const Cursor& cursor) const;

    // The function answers a negative number, 0 or a positive number, as the first of its graphics
    // goes before, with or behind the second.
    virtual IGList& sort(long (*compare)(IGraphic* const& one, IGraphic* const& other));

private:
    IGListSequence graphics;
};

// Walks through all graphics of a list, those with an id, or those that a point hits. It stands on
// none until it is set.
class IGList::Cursor : public IVBase
{
public:
    explicit Cursor(const IGList& list);
    Cursor(const IGList& list, unsigned long id);
    // While it lives, the context draws with the list's own attributes and transform.
    Cursor(const IGList& list, IGraphicContext& context, const IPoint& point);
    Cursor(const Cursor&) = delete;
    ~Cursor() override;

    // Whether there was such a graphic.
    virtual Boolean setToFirst();
    virtual Boolean setToNext();
    virtual Boolean setToPrevious();
    virtual Boolean setToLast();
    virtual Boolean isValid() const;
    virtual void invalidate();

private:
    friend IGList;
    using Step = bool (IGListSequence::Cursor::*)();

    // Goes on from where it stands to the nearest graphic that it looks for.
    Boolean seek(Step step);
    Boolean isSought(IGraphic& graphic) const;

    mutable IGListSequence::Cursor place;
    std::optional<unsigned long> id;
    IGraphicContext* context = nullptr;
    IPoint point;
    std::unique_ptr<IGraphicLook> look;
};
