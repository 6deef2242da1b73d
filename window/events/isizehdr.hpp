// A window's new size.
//
//   struct Sizes : IResizeHandler
//   {
//       Boolean windowResize(IResizeEvent& event) override
//       {
//           area = event.newSize();
//           return false; // others may want to know it
//       }
//       ISize area;
//   };
#pragma once
#include "ihandler.hpp"
#include "ipair.hpp"

class IResizeEvent : public IEvent
{
public:
    explicit IResizeEvent(const IEvent& event) : IEvent(event) {}
    ISize newSize() const;
    ISize oldSize() const;
};

class IResizeHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean windowResize(IResizeEvent& event) = 0;
};
