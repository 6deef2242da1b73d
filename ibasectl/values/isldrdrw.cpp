/*
 * Sorts WM_DRAWITEM events by the part of the slider to be drawn and passes each known part to its
 * virtual function. What that function returns becomes both the result of the event, which tells
 * the slider whether to draw the part itself, and the answer of the handler.
 */
#include "isldrdrw.hpp"
#include "notificationcode.h"
#include "platform/controls/slider.h"

IBase::Boolean ISliderDrawHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() != WM_DRAWITEM)
        return false;
    return offerAs<IDrawItemEvent>(event, [this](IDrawItemEvent& item) -> Boolean {
        // Other controls send WM_DRAWITEM to their owner as well, and their item ids may have the
        // same values, so the class is checked first.
        if (notificationOf(item).windowClass != CLASS_SLIDER)
            return false;
        const auto answer = [&](Boolean isDrawn) {
            item.setResult(isDrawn);
            return isDrawn;
        };
        switch (item.itemId()) {
        case SDA_RIBBONSTRIP:
            return answer(drawRibbonStrip(item));
        case SDA_SLIDERSHAFT:
            return answer(drawShaft(item));
        case SDA_BACKGROUND:
            return answer(drawBackground(item));
        case SDA_SLIDERARM:
            return answer(drawArm(item));
        default:
            return false;
        }
    });
}

IBase::Boolean ISliderDrawHandler::drawShaft(IDrawItemEvent&) { return false; }
IBase::Boolean ISliderDrawHandler::drawRibbonStrip(IDrawItemEvent&) { return false; }
IBase::Boolean ISliderDrawHandler::drawArm(IDrawItemEvent&) { return false; }
IBase::Boolean ISliderDrawHandler::drawBackground(IDrawItemEvent&) { return false; }
