// Draws parts of a container's objects, or what is behind them, while the container lets others
// draw (ICnrCtl::enableDrawItem and enableDrawBackground). What a callback leaves the container
// draws.
//
//   #include <igrafctx.hpp>
//   #include <igshapes.hpp>
//   struct Paper : ICnrDrawHandler
//   {
//       Boolean drawBackground(ICnrPaintBackgroundEvent& event) override
//       {
//           IGraphicContext context(event.presSpaceHandle());
//           context.setFillColor(IColor::yellow).draw(IGRectangle(event.backgroundRect()));
//           return true;
//       }
//   };
#pragma once
#include "icnrctl.hpp"
#include "idrawevt.hpp"
#include "ityphdr.hpp"

class IContainerColumn;
struct GroundPaint;
struct OwnedPart;

class ICnrDrawItemEvent : public IDrawItemEvent
{
public:
    using IDrawItemEvent::IDrawItemEvent;
    enum ItemPart { text, icon, treeIcon, detailsItem, title };
    virtual ICnrObj* object() const; // null for headings and the title
    virtual ICnrCtl* container() const;
    virtual IContainerColumn* column() const; // of a cell or heading
    virtual ItemPart itemPart() const;

private:
    const OwnedPart& part() const;
};

class ICnrPaintBackgroundEvent : public IEvent
{
public:
    explicit ICnrPaintBackgroundEvent(const IEvent& event);
    virtual IPresSpaceHandle presSpaceHandle() const;
    virtual unsigned long viewWindowId() const; // which of the container's windows
    virtual IRectangle backgroundRect() const;

private:
    const GroundPaint* ground;
};

class ICnrDrawHandler : public ITypedHandler<ICnrDrawHandler, ICnrCtl>
{
public:
    ICnrDrawHandler();
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean drawText(ICnrDrawItemEvent&) { return false; }
    virtual Boolean drawIcon(ICnrDrawItemEvent&) { return false; }
    virtual Boolean drawTreeIcon(ICnrDrawItemEvent&) { return false; }
    virtual Boolean drawDetailsItem(ICnrDrawItemEvent&) { return false; }
    virtual Boolean drawTitle(ICnrDrawItemEvent&) { return false; }
    virtual Boolean drawBackground(ICnrPaintBackgroundEvent&) { return false; }

private:
    Boolean drawPart(ICnrDrawItemEvent& event);
};
