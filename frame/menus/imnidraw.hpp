// Lets a program draw the items of its menus that have IMenuItem::drawItem. The handler is attached
// to the menu's owner.
//
//   #include <igrafctx.hpp>
//   #include <igshapes.hpp>
//   struct Colors : IMenuDrawItemHandler
//   {
//       Boolean setSize(IMenuDrawItemEvent&, ISize& size) override
//       {
//           size = {60, 20};
//           return true;
//       }
//       Boolean draw(IMenuDrawItemEvent& event, DrawFlag&) override
//       {
//           IGraphicContext context(event.itemPresSpaceHandle());
//           context.setFillColor(IColor(long(event.itemId()))).draw(IGRectangle(event.itemRect()));
//           return true; // the menu adds check mark and highlight
//       }
//   };
#pragma once
#include "idrawevt.hpp"
#include "ihandler.hpp"
#include "istyle.hpp"

class IMenuDrawItemEvent : public IDrawItemEvent
{
public:
    using IDrawItemEvent::IDrawItemEvent;

    // Draw all of it; or only the highlight has come or gone. In draw() only the first holds.
    Boolean isDrawItem() const;
    Boolean isHighlighted() const;
    Boolean isUnhighlighted() const;

    Boolean isFramed() const;
    Boolean isChecked() const;
    Boolean isDisabled() const;

private:
    friend class IMenuDrawItemHandler; // answers by the record
};

// Callbacks answer whether they did it.
class IMenuDrawItemHandler : public IHandler
{
public:
    using DrawFlag = IStyleOf<IMenuDrawItemHandler>;
    static constexpr DrawFlag drawnHighlight{0, 1};
    static constexpr DrawFlag drawnChecked{0, 2};
    static constexpr DrawFlag drawnDisabled{0, 4};

    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean setSize(IMenuDrawItemEvent& event, ISize& size);
    // The flags tell what the menu need not add itself.
    virtual Boolean draw(IMenuDrawItemEvent& event, DrawFlag& drawn);
    virtual Boolean highlight(IMenuDrawItemEvent& event);
    virtual Boolean unhighlight(IMenuDrawItemEvent& event);

private:
    Boolean measure(IMenuDrawItemEvent& event);
    Boolean drawAll(IMenuDrawItemEvent& event);
    Boolean changeHighlight(IMenuDrawItemEvent& event);
};
