// Events of frame windows.
#pragma once
#include "ievent.hpp"
#include "irect.hpp"

class IFrameWindow;

class IFrameEvent : public IEvent
{
public:
    explicit IFrameEvent(const IEvent& event);
    // Null for a window that is no object of a frame class.
    IFrameWindow* frame() const { return frameWindow; }

private:
    IFrameWindow* frameWindow;
};

// The frame lays its parts out: parameter 1 is the array of their places.
class IFrameFormatEvent : public IFrameEvent
{
public:
    using IFrameEvent::IFrameEvent;
    // What is left for the client, in the window system's coordinates. That is known in
    // IFrameHandler::formatExtensions(); in format() these do nothing.
    IRectangle clientRectangle() const;
    void setClientRectangle(const IRectangle& rectangle);
};
