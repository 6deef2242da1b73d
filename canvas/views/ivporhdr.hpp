// What users do with view ports, and how these are painted. One handler of each kind serves all
// view ports.
#pragma once
#include "ikeyhdr.hpp"
#include "ipainhdr.hpp"
#include "iscrlhdr.hpp"
#include "isizehdr.hpp"
#include "ityphdr.hpp"
#include "ivport.hpp"

class IViewRectangle;

// Scrolls the view as the view port's own scroll bars ask for it.
class IViewPortScrollHandler
    : public ITypedHandler<IViewPortScrollHandler, IViewPort, IScrollHandler>
{
public:
    static IViewPortScrollHandler& instance();
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    IViewPortScrollHandler();

    Boolean lineUp(IScrollEvent& event) override { return scrollVertically(event); }
    Boolean lineDown(IScrollEvent& event) override { return scrollVertically(event); }
    Boolean pageUp(IScrollEvent& event) override { return scrollVertically(event); }
    Boolean pageDown(IScrollEvent& event) override { return scrollVertically(event); }
    Boolean lineLeft(IScrollEvent& event) override { return scrollHorizontally(event); }
    Boolean lineRight(IScrollEvent& event) override { return scrollHorizontally(event); }
    Boolean pageLeft(IScrollEvent& event) override { return scrollHorizontally(event); }
    Boolean pageRight(IScrollEvent& event) override { return scrollHorizontally(event); }
    Boolean scrollBoxTrack(IScrollEvent& event) override { return trackScrollBox(event); }

    // False when the scroll bar is none of the view port's.
    virtual Boolean scrollVertically(IScrollEvent& event);
    virtual Boolean scrollHorizontally(IScrollEvent& event);
    virtual Boolean trackScrollBox(IScrollEvent& event);
};

// The arrow keys and the page keys scroll, with Ctrl the page keys do so sideways.
class IViewPortKeyboardHandler
    : public ITypedHandler<IViewPortKeyboardHandler, IViewPort, IKeyboardHandler>
{
public:
    static IViewPortKeyboardHandler& instance();

protected:
    IViewPortKeyboardHandler();
    Boolean virtualKeyPress(IKeyboardEvent& event) override;
};

class IViewPortResizeHandler
    : public ITypedHandler<IViewPortResizeHandler, IViewPort, IResizeHandler>
{
public:
    static IViewPortResizeHandler& instance();

protected:
    IViewPortResizeHandler();
    Boolean windowResize(IResizeEvent& event) override;
};

// Leave out what the children cover, so that it is not painted twice.
class IViewPortPaintHandler : public ITypedHandler<IViewPortPaintHandler, IViewPort, IPaintHandler>
{
public:
    static IViewPortPaintHandler& instance();

protected:
    IViewPortPaintHandler();
    Boolean paintWindow(IPaintEvent& event) override;
};

class IViewRectanglePaintHandler
    : public ITypedHandler<IViewRectanglePaintHandler, IViewRectangle, IPaintHandler>
{
public:
    static IViewRectanglePaintHandler& instance();

protected:
    IViewRectanglePaintHandler();
    Boolean paintWindow(IPaintEvent& event) override;
};
