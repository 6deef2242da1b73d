// Hears what the user does with the objects of a container. Unless a callback is overridden, the
// object itself hears of it (ICnrObj::handleOpen and the like).
//
//   struct Opening : ICnrHandler
//   {
//       Boolean enter(ICnrEnterEvent& event) override { return opened = event.object(), true; }
//       ICnrObj* opened = nullptr; // as after a double click beside the objects
//   } opening;
//   ICnrCtl container(1, &frame, &frame);
//   opening.handleEventsFor(&container);
//
// Which one it is of several containers event.controlWindow() tells; event.window() is its owner.
#pragma once
#include "icnrctl.hpp"
#include "icnrevt.hpp"
#include "ityphdr.hpp"

class ICnrHandler : public ITypedHandler<ICnrHandler, ICnrCtl>
{
public:
    ICnrHandler();
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean enter(ICnrEnterEvent& event);
    virtual Boolean help(ICnrHelpEvent& event); // shows the panel of the column or object
    // For each object: what asks for all that are selected does so once, by an event that it posts.
    virtual Boolean selectedChanged(ICnrEmphasisEvent& event);
    virtual Boolean inUseChanged(ICnrEmphasisEvent& event);
    // First for the object that has lost the cursor, then for the one that has it: cursoredObject()
    // tells which. Not when an object is removed that has the cursor, which goes to a neighbour
    // then: who shows what the cursor stands on asks cursoredObject() afterwards. The first object
    // gets it when the focus comes and no other has it: a tree that leads through pages begins with
    // setCursor().
    virtual Boolean cursoredChanged(ICnrEmphasisEvent& event);
    virtual Boolean collapsed(ICnrObj* object, ICnrCtl* container);
    virtual Boolean expanded(ICnrObj* object, ICnrCtl* container);
    virtual Boolean scrolled(ICnrScrollEvent& event);
    virtual Boolean queryDelta(ICnrQueryDeltaEvent& event);

private:
    Boolean emphasisChanged(ICnrEmphasisEvent& event);
};
