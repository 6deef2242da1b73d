// What containers tell of the user, for the callbacks of ICnrHandler.
#pragma once
#include "ictlevt.hpp"

class ICnrCtl;
class ICnrObj;
class IContainerColumn;

class ICnrEvent : public IControlEvent
{
public:
    using IControlEvent::IControlEvent;
    unsigned long containerId() const { return controlId(); }
};

// A double click or the Enter key.
class ICnrEnterEvent : public ICnrEvent
{
public:
    using ICnrEvent::ICnrEvent;
    ICnrObj* object() const;
    Boolean hasObject() const { return object(); }
    Boolean keyFlag() const; // it was the key
};

class ICnrEmphasisEvent : public ICnrEvent
{
public:
    using ICnrEvent::ICnrEvent;
    enum EmphasisType { cursored = 1, inUse = 2, selected = 4 };
    ICnrObj* object() const;
    Boolean changed(EmphasisType emphasis) const;
};

class ICnrScrollEvent : public ICnrEvent
{
public:
    using ICnrEvent::ICnrEvent;
    long amount() const; // in pels, down or to the right
    Boolean isVertical() const;
    Boolean isHorizontal() const;
    Boolean isLeft() const; // of the bar between columns
    Boolean isRight() const;
};

// The view comes near an end of the objects, or has reached it.
class ICnrQueryDeltaEvent : public ICnrEvent
{
public:
    using ICnrEvent::ICnrEvent;
    Boolean isDeltaTop() const;
    Boolean isDeltaBottom() const;
    Boolean isDeltaHome() const;
    Boolean isDeltaEnd() const;
};

class ICnrHelpEvent : public ICnrEvent
{
public:
    using ICnrEvent::ICnrEvent;
    // What is edited, or else what the cursor stands on.
    ICnrObj* object() const;
    IContainerColumn* column() const;

private:
    ICnrCtl* container() const;
};
