// Lets a program draw the items of its list boxes that have IListBox::drawItem. The handler is
// attached to the list box or to its owner.
//
//   #include <igrafctx.hpp>
//   #include <igshapes.hpp>
//   struct Colors : IListBoxDrawItemHandler
//   {
//       Boolean setItemHeight(unsigned long& height) override { return height = 20, true; }
//       Boolean drawItem(IListBoxDrawItemEvent& event, DrawFlag&) override
//       {
//           IGraphicContext context(event.itemPresSpaceHandle());
//           context.setFillColor(IColor(long(event.itemId()))).draw(IGRectangle(event.itemRect()));
//           return true; // the list box adds the selection
//       }
//   };
//
// It does so by inverting the item. Where colors have to be told apart, drawItem() sets the flag
// drawnSelection and draws the selection itself, as do highlightItem() and unhighlightItem().
#pragma once
#include "idrawevt.hpp"
#include "ihandler.hpp"
#include "istyle.hpp"

class IBaseListBox;

class IListBoxDrawItemEvent : public IDrawItemEvent
{
public:
    using IDrawItemEvent::IDrawItemEvent;

    // Draw all of it; or only the selection has come or gone.
    Boolean isDrawItem() const;
    Boolean isHighlighted() const;
    Boolean isUnhighlighted() const;
    Boolean isSelected() const;

    // The list box need not show the selection itself.
    void setSelectionDrawn(Boolean drawn = true) { selectionDrawn = drawn; }
    Boolean isSelectionDrawn() const { return selectionDrawn; }

private:
    friend class IListBoxDrawItemHandler; // answers by the record
    Boolean selectionDrawn = false;
};

// Asks for the size of an item.
class IMeasureItemEvent : public IControlEvent
{
public:
    using IControlEvent::IControlEvent;

    unsigned long itemIndex() const { return parameter2().lowHalf(); }
    ISize itemSize() const { return {result().highHalf(), result().lowHalf()}; }
    void setItemSize(const ISize& size);
};

// Callbacks answer whether they did it.
class IListBoxDrawItemHandler : public IHandler
{
public:
    using DrawFlag = IStyleOf<IListBoxDrawItemHandler>;
    static constexpr DrawFlag drawnSelection{0, 1};

    using IHandler::handleEventsFor;
    // The list box has its item height at once.
    virtual IListBoxDrawItemHandler& handleEventsFor(IBaseListBox* listBox);
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean setItemHeight(unsigned long& height); // of all items
    // The flag tells what the list box need not add itself.
    virtual Boolean drawItem(IListBoxDrawItemEvent& event, DrawFlag& drawn);
    virtual Boolean highlightItem(IListBoxDrawItemEvent& event);
    virtual Boolean unhighlightItem(IListBoxDrawItemEvent& event);

    // These call those above.
    virtual Boolean measureItemEvent(IMeasureItemEvent& event);
    virtual Boolean drawItemEvent(IListBoxDrawItemEvent& event);
    virtual Boolean highlightItemEvent(IListBoxDrawItemEvent& event);
    virtual Boolean unhighlightItemEvent(IListBoxDrawItemEvent& event);

private:
    Boolean draw(IListBoxDrawItemEvent& event);
    Boolean measure(IEvent& event);
};
