// Handlers for what controls of several kinds have in common. They are attached to the control or
// to its owner.
//
//   struct Changes : IEditHandler
//   {
//       Boolean edit(IControlEvent&) override { return isSaved = false; }
//       bool isSaved = true;
//   } changes;
//   changes.handleEventsFor(&canvas); // hears of all fields that it owns
#pragma once
#include "ictlevt.hpp"
#include "ihandler.hpp"

// Something was selected, or chosen with a double click or the Enter key.
class ISelectHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    // For a button the same as a selection, unless it is overridden.
    virtual Boolean enter(IControlEvent& event);
    virtual Boolean selected(IControlEvent& event);
};

// The arm of a slider moves, or has come to rest, by the user or the program. Who moves it all the
// time, as to show how far a sound has played, remembers meanwhile that the news is his own, and
// leaves it alone from moving() to positionChanged(): the user has it in his hand.
class ISliderArmHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean moving(IControlEvent& event);
    virtual Boolean positionChanged(IControlEvent& event);
};

// The contents have changed, by the user or the program. A handler may correct what is typed, as
// into capital letters: text that it sets in edit() leaves the cursor where the user writes.
class IEditHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean edit(IControlEvent& event) = 0;
};

// For fields, lists, spin buttons, sliders and containers. Buttons, combo boxes and controls of a
// program's own tell their observers of IWindow::focusId instead.
class IFocusHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean gotFocus(IControlEvent& event);
    virtual Boolean lostFocus(IControlEvent& event);
};

// A combo box is about to show its list.
class IShowListHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean listShown(IControlEvent& event) = 0;
};
