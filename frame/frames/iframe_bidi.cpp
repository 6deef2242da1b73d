#include "iframe_bidi.h"
#include "ibidiset.hpp"
#include "iframe_data.h"
#include "itbar_messages.h"
#include "itbarfrm.hpp"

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

// Those that lie elsewhere.
static void applyToToolBars(const IFrameWindow& frame)
{
    const IBidiSettings settings(frame);
    for (const IToolBar* toolBar : frame.toolBarList()) {
        if (toolBar->container())
            continue;
        settings.apply(*toolBar);
        if (const IToolBarFrame* toolFrame = toolBar->floatingFrame())
            settings.apply(*toolFrame, false);
    }
}

void followBidiChange(const IEvent& event)
{
    auto* frame = dynamic_cast<IFrameWindow*>(event.window());
    if (!frame)
        return;
    bool& isIgnored = IFrameWindowData::of(*frame).ignoresNextBidiChange;
    switch (event.eventId()) {
    case WM_BIDI_ATTRIBUTES:
        if (!std::exchange(isIgnored, false))
            frame->postEvent(frameBidiMessage, true);
        break;
    case frameBidiMessage:
        if (event.parameter1())
            applyToParts(*frame);
        else
            isIgnored = true;
        break;
    case TBM_REQUEST:
        if (event.parameter1() == TBR_FOLLOWBIDI)
            applyToToolBars(*frame);
    }
}
