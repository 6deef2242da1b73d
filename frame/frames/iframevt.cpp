#include "iframevt.hpp"
#include "iframe.hpp"

IFrameEvent::IFrameEvent(const IEvent& event)
    : IEvent(event), frameWindow(dynamic_cast<IFrameWindow*>(event.window()))
{}

static PelRect* clientRecordOf(const IEvent& event)
{
    return reinterpret_cast<PelRect*>(event.parameter2().word());
}

IRectangle IFrameFormatEvent::clientRectangle() const
{
    const PelRect* client = clientRecordOf(*this);
    return client ? IRectangle(*client) : IRectangle();
}

void IFrameFormatEvent::setClientRectangle(const IRectangle& rectangle)
{
    if (PelRect* client = clientRecordOf(*this))
        *client = rectangle.asRECTL();
}
