// Hears what happens to the pages of notebooks. Attached to the notebook or to its owner.
//
//   struct Pages : IPageHandler
//   {
//       Boolean select(IPageSelectEvent& event) override
//       {
//           top = event.pageHandle();
//           return false; // others may want to know it
//       }
//       IPageHandle top;
//   };
#pragma once
#include "idrawevt.hpp"
#include "ihandler.hpp"
#include "inotebk.hpp"

class IHelpWindow;

// The notebook has another size.
class IPageEvent : public IControlEvent
{
public:
    using IControlEvent::IControlEvent;
    virtual IPageHandle pageHandle() const; // the one on top
    virtual INotebook* notebook() const;
};

class IPageSelectEvent : public IPageEvent
{
public:
    using IPageEvent::IPageEvent;
    IPageHandle pageHandle() const override;
    IPageHandle previousPageHandle() const;
};

class IPageHelpEvent : public IPageEvent
{
public:
    using IPageEvent::IPageEvent;
    IPageHandle pageHandle() const override;
    // That of the notebook. Null when there is none.
    IHelpWindow* helpWindow() const;
};

// The page is gone already.
class IPageRemoveEvent : public IPageEvent
{
public:
    using IPageEvent::IPageEvent;
    IPageHandle pageHandle() const override { return {}; }
    IWindow* pageWindow() const;
    IBitmapHandle tabBitmap() const;
};

// A tab without text or bitmap is to be drawn.
class IPageDrawItemEvent : public IDrawItemEvent
{
public:
    using IDrawItemEvent::IDrawItemEvent;
    unsigned long itemId() const override;
    virtual IPageHandle pageHandle() const { return itemId(); }
};

class IPageHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean help(IPageHelpEvent& event);
    virtual Boolean resized(IPageEvent& event);
    virtual Boolean deleted(IPageRemoveEvent& event);
    virtual Boolean drawTab(IPageDrawItemEvent& event);
    virtual Boolean select(IPageSelectEvent& event);
};
