/*
 * Keeps graphics in order as a sequence of pointers, and finds them by position, by id or by a
 * point. The editing methods hand their work to the sequence and return the list, so that calls
 * can be chained. A cursor wraps one of the sequence's own and passes over elements that it wasn't
 * made to look for. The hit queries set such a cursor from one end and take the first match. Since
 * only pointers are kept, a graphic must live as long as it is in a list.
 */
#include "iglist.hpp"
#include "graphiclook.h"
#include "iexcept.hpp"

IGraphicContext& IGList::drawOn(IGraphicContext& context) const { return context.draw(*this); }

IGraphic* IGList::topGraphicUnderPoint(const IPoint& point, IGraphicContext& context)
{
    // The cursor changes how the context draws only until this method returns. The result points
    // to the graphic itself, not into the cursor, and so outlasts it.
    Cursor cursor(*this, context, point);
    return cursor.setToLast() ? &graphicAt(cursor) : nullptr;
}

IGraphic* IGList::bottomGraphicUnderPoint(const IPoint& point, IGraphicContext& context)
{
    Cursor cursor(*this, context, point);
    return cursor.setToFirst() ? &graphicAt(cursor) : nullptr;
}

// ---- Its graphics

IGList& IGList::addAsFirst(IGraphic& graphic) { return graphics.addAsFirst(&graphic), *this; }
IGList& IGList::addAsLast(IGraphic& graphic) { return graphics.addAsLast(&graphic), *this; }
IGList& IGList::addAsNext(const Cursor& cursor, IGraphic& graphic)
{
    // The cursor is const, but its place is mutable, so the sequence can move it to the new
    // graphic. Nothing checks here that this is one the cursor looks for.
    return graphics.addAsNext(&graphic, cursor.place), *this;
}
IGList& IGList::addAsPrevious(const Cursor& cursor, IGraphic& graphic)
{
    return graphics.addAsPrevious(&graphic, cursor.place), *this;
}
IGList& IGList::addAtPosition(unsigned long position, IGraphic& graphic)
{
    return graphics.addAtPosition(position, &graphic), *this;
}
IGList& IGList::replaceAt(const Cursor& cursor, IGraphic& graphic)
{
    return graphics.replaceAt(cursor.place, &graphic), *this;
}

IGList& IGList::removeFirst() { return graphics.removeFirst(), *this; }
IGList& IGList::removeLast() { return graphics.removeLast(), *this; }
IGList& IGList::removeAtPosition(unsigned long position)
{
    return graphics.removeAtPosition(position), *this;
}
IGList& IGList::removeAt(const Cursor& cursor) { return graphics.removeAt(cursor.place), *this; }
IGList& IGList::removeAll() { return graphics.removeAll(), *this; }
IGList& IGList::removeAllWithId(unsigned long id)
{
    // An id of 0 matches all graphics whose id was never set, as 0 is what they start with.
    graphics.removeAll([=](const IGraphic* graphic) { return graphic->id() == id; });
    return *this;
}

unsigned long IGList::numberOfGraphics() const { return graphics.numberOfElements(); }
IBase::Boolean IGList::isEmpty() const { return graphics.isEmpty(); }
IBase::Boolean IGList::isListAt(const Cursor& cursor) const
{
    // Classes derived from IGList count as lists too.
    return dynamic_cast<const IGList*>(&graphicAt(cursor)) != nullptr;
}
IGraphic& IGList::firstGraphic() const { return *graphics.firstElement(); }
IGraphic& IGList::lastGraphic() const { return *graphics.lastElement(); }
IGraphic& IGList::graphicAt(const Cursor& cursor) const
{
    return *graphics.elementAt(cursor.place);
}
IGraphic& IGList::graphicAtPosition(unsigned long position) const
{
    return *graphics.elementAtPosition(position);
}

IRectangle IGList::boundingRect(const Cursor& cursor) const
{
    // Only the constructor that takes a point sets the context. Cursors for all graphics or for an
    // id have none to measure in.
    if (!cursor.context)
        IException::assertState(
            "cursor looks for hits",
            IExceptionLocation::in("iglist", "IGList::boundingRect(const IGList::Cursor&) const"));
    // The cursor's look is still in force on this context, so the list's own transform is part of
    // the result.
    return graphicAt(cursor).boundingRect(*cursor.context);
}

IGList& IGList::sort(long (*compare)(IGraphic* const& one, IGraphic* const& other))
{
    return graphics.sort(compare), *this;
}

// ---- Cursor

IGList::Cursor::Cursor(const IGList& list) : place(list.graphics) {}
// The id is optional, so looking for id 0 differs from looking for no id.
IGList::Cursor::Cursor(const IGList& list, unsigned long id) : place(list.graphics), id(id) {}
IGList::Cursor::Cursor(const IGList& list, IGraphicContext& context, const IPoint& point)
    : place(list.graphics), context(&context), point(point),
      look(std::make_unique<IGraphicLook>(context, list))
{}
// Defined here because the header only declares IGraphicLook, and the unique_ptr needs the whole
// type to delete it.
IGList::Cursor::~Cursor() = default;

IBase::Boolean IGList::Cursor::isSought(IGraphic& graphic) const
{
    // Hit testing is asked about first, which spares drawing a graphic that can't be hit.
    if (context)
        return graphic.isHitTestingEnabled() && graphic.containsPoint(*context, point);
    return !id || graphic.id() == *id;
}

IBase::Boolean IGList::Cursor::seek(Step step)
{
    // Stays put if the current graphic already matches. With the ids 5, 7, 5 and a cursor for 5,
    // setToNext() steps from the first to the 7, and this loop goes on to the third. Past the end
    // the place is invalid, which ends the loop and gives false.
    while (isValid() && !isSought(*place.element()))
        (place.*step)();
    return isValid();
}

IBase::Boolean IGList::Cursor::setToFirst()
{
    place.setToFirst();
    return seek(&IGListSequence::Cursor::setToNext);
}
IBase::Boolean IGList::Cursor::setToLast()
{
    place.setToLast();
    return seek(&IGListSequence::Cursor::setToPrevious);
}
IBase::Boolean IGList::Cursor::setToNext()
{
    // Leaves the current graphic before seeking; otherwise seek() would find the same one again.
    place.setToNext();
    return seek(&IGListSequence::Cursor::setToNext);
}
IBase::Boolean IGList::Cursor::setToPrevious()
{
    place.setToPrevious();
    return seek(&IGListSequence::Cursor::setToPrevious);
}
IBase::Boolean IGList::Cursor::isValid() const { return place.isValid(); }
void IGList::Cursor::invalidate() { place.invalidate(); }
