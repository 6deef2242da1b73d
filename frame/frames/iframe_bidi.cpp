#include "iframe_bidi.h"
#include "bidimessages.h"
#include "ibidiset.hpp"
#include "iframe_data.h"

// The client has settings of its own.
static void applyToParts(IFrameWindow& frame)
{
    const IBidiSettings settings(frame);
    IWindow::ChildCursor cursor(frame);
    for (bool more = cursor.setToFirst(); more; more = cursor.setToNext()) {
        const IWindow* child = IWindow::windowWithHandle(frame.childAt(cursor), true);
        if (child && child->id() != FID_CLIENT)
            settings.apply(*child, true, true);
    }
}

void followBidiChange(const IEvent& event)
{
    auto* frame = dynamic_cast<IFrameWindow*>(event.window());
    if (!frame)
        return;
    IFrameWindowData& data = IFrameWindowData::of(*frame);
    switch (event.eventId()) {
    case WM_BIDI_ATTRIBUTES:
        if (!std::exchange(data.ignoresNextBidiChange, false))
            frame->postEvent(frameBidiMessage, true);
        break;
    case frameBidiMessage:
        if (event.parameter1())
            applyToParts(*frame);
        else
            data.ignoresNextBidiChange = true;
        break;
    case toolBarBidiMessage:
        if (event.parameter1() == toolBarBidiCode && data.applyBidiToToolBars)
            data.applyBidiToToolBars(*frame);
    }
}
