// Painting. The event knows what has to be painted, and lends a presentation space that draws only
// there. All that the event tells and draws counts from the lower left, whatever ICoordinateOrigin
// says.
//
//   #include <igrafctx.hpp>
//   #include <igshapes.hpp>
//   struct Drawing : IPaintHandler
//   {
//       Boolean paintWindow(IPaintEvent& event) override
//       {
//           event.clearBackground(IColor::white);
//           IGraphicContext(event.presSpaceHandle()).draw(IGEllipse({50, 50}, 40));
//           return true;
//       }
//   } drawing;
//   drawing.handleEventsFor(&canvas);
#pragma once
#include "ihandler.hpp"
#include "irect.hpp"

class IColor;
class IGraphicContext;

class IPaintEvent : public IEvent
{
public:
    explicit IPaintEvent(const IEvent& event);
    ~IPaintEvent() override;

    IRectangle rect() const { return updateRectangle; }
    // Taken from the window at the first call. None when there is nothing to paint.
    virtual IPresSpaceHandle presSpaceHandle() const;
    // A space of the caller's, who keeps it.
    IPaintEvent& setGraphicContext(const IPresSpaceHandle& space,
                                   Boolean clipToUpdateRegion = true);
    IPaintEvent& setGraphicContext(const IGraphicContext& context,
                                   Boolean clipToUpdateRegion = true);
    // Has the space draw only what has to be painted.
    void initializeGC() const;

    IPaintEvent& clearBackground(const IRectangle& area, const IColor& color);
    IPaintEvent& clearBackground(const IColor& color);
    IPaintEvent& drawText(const char* text, const IPoint& point, const IColor& color);

private:
    void unclip() const;
    void release();

    IRectangle updateRectangle;
    mutable IPresSpaceHandle space;
    mutable IHandle clipRegion; // that we put into the space
    Boolean isGiven = false;
};

class IPaintHandler : public IHandler
{
public:
    // Has a canvas place its children.
    static constexpr unsigned long layoutMessage = 0xFFE3;

    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    // True: all is painted. False lets the window paint itself.
    virtual Boolean paintWindow(IPaintEvent& event) = 0;
};
