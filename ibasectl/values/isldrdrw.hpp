// Lets a program draw the parts of sliders that have IProgressIndicator::handleDrawItem. Attached
// to the slider or to its owner.
//
//   #include <igrafctx.hpp>
//   #include <igshapes.hpp>
//   struct RoundArm : ISliderDrawHandler
//   {
//       Boolean drawArm(IDrawItemEvent& event) override
//       {
//           IGraphicContext context(event.itemPresSpaceHandle());
//           return context.draw(IGEllipse(event.itemRect())), true;
//       }
//   };
#pragma once
#include "idrawevt.hpp"
#include "ihandler.hpp"

class ISliderDrawHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    // False: the slider draws the part itself.
    virtual Boolean drawShaft(IDrawItemEvent& event);
    virtual Boolean drawRibbonStrip(IDrawItemEvent& event);
    virtual Boolean drawArm(IDrawItemEvent& event);
    virtual Boolean drawBackground(IDrawItemEvent& event);
};
