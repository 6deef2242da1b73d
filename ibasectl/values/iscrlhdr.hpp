// Scrolling by the user. A scroll bar tells its owner; without callbacks of its own, a handler just
// moves the box.
//
//   struct Lines : IScrollHandler
//   {
//       IScrollHandler& moveScrollBox(IScrollEvent& event) override
//       {
//           IScrollHandler::moveScrollBox(event);
//           canvas.refresh(); // which draws from scrollBoxPosition() on
//           return *this;
//       }
//   };
#pragma once
#include "ihandler.hpp"

class IScrollBar;

class IScrollEvent : public IEvent
{
public:
    explicit IScrollEvent(const IEvent& event);

    // Null when the scroll bar has no object.
    IScrollBar* scrollBarWindow() const;
    // Only when the user moves the box itself.
    unsigned long newScrollBoxPosition() const;
    // How far the box may follow, from where it was.
    long scrollAmount() const;

private:
    long oldPosition;
};

class IScrollHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean lineUp(IScrollEvent& event);
    virtual Boolean lineDown(IScrollEvent& event);
    virtual Boolean pageUp(IScrollEvent& event);
    virtual Boolean pageDown(IScrollEvent& event);
    virtual Boolean lineLeft(IScrollEvent& event);
    virtual Boolean lineRight(IScrollEvent& event);
    virtual Boolean pageLeft(IScrollEvent& event);
    virtual Boolean pageRight(IScrollEvent& event);
    virtual Boolean scrollBoxTrack(IScrollEvent& event);
    virtual Boolean scrollBoxPosition(IScrollEvent& event);
    virtual Boolean endScroll(IScrollEvent& event);
    virtual IScrollHandler& moveScrollBox(IScrollEvent& event);
};
