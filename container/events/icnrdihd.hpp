// Draws parts of a container's objects, or what is behind them, while the container lets others
// draw (ICnrCtl::enableDrawItem and enableDrawBackground; for the cells of one column, but not its
// heading, its style IContainerColumn::ownerDraw). What a callback leaves the container draws.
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
//
// What is selected has the highlight's colours only while the container has the focus: else its text
// is as dark as the others, and a white one can't be read. container()->hasFocus() tells.
// The container's setBackgroundColor() is best near that of a ground which the program draws: how
// the container shows what is selected then goes by it, and is seen there.
//
// Cells in red, whose texts stand on one line with the container's own:
//
//   #include <icnrcol.hpp>
//   #include <igstring.hpp>
//   struct RedCells : ICnrDrawHandler
//   {
//       Boolean drawDetailsItem(ICnrDrawItemEvent& event) override
//       {
//           if (!event.object() || event.container()->isSelected(event.object()))
//               return false;
//           const IRectangle cell = event.itemRect();
//           const IFont font(event.container());
//           const long gap = (cell.height() - static_cast<long>(font.maxCharHeight())) / 2;
//           const IPair line(0, gap + static_cast<long>(font.maxDescender()));
//           IGraphicContext context(event.itemPresSpaceHandle());
//           context.setFont(font).setPenColor(IColor::Color::red);
//           const IString text = event.column()->dataAsString(event.object());
//           context.draw(IGString(text, cell.bottomLeft() + line).setClippingRect(cell));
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
