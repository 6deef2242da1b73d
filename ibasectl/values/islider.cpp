/*
 * Adds a movable arm, buttons and detents to the control that IProgressIndicator manages. The
 * constructors have primaryTicks() or bothTicks() prepare the scales and leave the making of the
 * window to the base class. The other methods ask or tell the window directly, so the class has no
 * fields to keep in step with it. Refusals concerning detents become exceptions.
 */
#include "islider.hpp"
#include "defaultstyle.h"
#include "iexcept.hpp"
#include "platform/controls/slider.h"
#include "require.h"
#include "styleflags.h"

constinit const INotificationId ISlider::armTrackId = "ISlider::armTrack";

DEFAULT_STYLE(ISlider)

ISlider::ISlider(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
                 unsigned long ticks, unsigned long spacing, const Style& style)
{
    initialize(id, parent, owner, initial, primaryTicks(ticks, spacing, style), style);
}

ISlider::ISlider(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
                 unsigned long scale1Ticks, unsigned long scale1Spacing, unsigned long scale2Ticks,
                 unsigned long scale2Spacing, const Style& style)
{
    initialize(id, parent, owner, initial,
               bothTicks(scale1Ticks, scale1Spacing, scale2Ticks, scale2Spacing), style);
}

ISlider::ISlider(unsigned long id, IWindow* parent) { wrap(id, parent); }
ISlider::ISlider(const IWindowHandle& handle) { wrapWindow(handle); }

unsigned long ISlider::platformStyleBits(const IWindow::Style& style, Boolean extendedOnly) const
{
    // Bottom and left share a bit, as do top and right, so two checks against the window's
    // constants cover four names.
    static_assert(buttonsBottom == SLS_BUTTONSBOTTOM && buttonsTop == SLS_BUTTONSTOP &&
                  buttonsLeft == SLS_BUTTONSBOTTOM && buttonsRight == SLS_BUTTONSTOP);
    static constexpr unsigned long buttons = SLS_BUTTONSBOTTOM | SLS_BUTTONSTOP;
    const unsigned long bits = IProgressIndicator::platformStyleBits(style, extendedOnly);
    return extendedOnly ? bits : bits | (style.windowBits() & buttons);
}

ISlider::ButtonsPosition ISlider::buttonsPosition() const
{
    // The bit names a side only together with the direction: 0x20 is top on a vertical slider and
    // right on a horizontal one. If both bits are set, this test wins.
    if (style() & buttonsTop.windowBits())
        return isVertical() ? top : right;
    if (style() & buttonsBottom.windowBits())
        return isVertical() ? bottom : left;
    return none;
}

// ---- Detents

unsigned long ISlider::detentPosition(unsigned long detentId) const
{
    static constexpr unsigned short none = 0xFFFF;
    const auto offset = sendEvent(SLM_QUERYDETENTPOS, detentId).lowHalf();
    // 0xFFFF is the answer for a detent that is not there and would otherwise pass for an offset
    // of 65535.
    require(offset != none, "SLM_QUERYDETENTPOS", IEXCEPTION_LOCATION(),
            IException::invalidParameter);
    return offset;
}

unsigned long ISlider::addDetent(unsigned long offset)
{
    const unsigned long id = sendEvent(SLM_ADDDETENT, offset);
    // An id of 0 means that the window refused the detent, so callers get only ids other than 0.
    require(id, "SLM_ADDDETENT", IEXCEPTION_LOCATION(), IException::invalidParameter);
    return id;
}

ISlider& ISlider::removeDetent(unsigned long detentId)
{
    require(sendEvent(SLM_REMOVEDETENT, detentId), "SLM_REMOVEDETENT", IEXCEPTION_LOCATION(),
            IException::invalidParameter);
    return *this;
}

// ---- Arm

// The window system counts along the shaft and across it.
ISlider& ISlider::setArmSize(const ISize& size)
{
    // The extent along the shaft goes first, into the low half. On a vertical slider, an arm 20
    // wide and 10 high is sent as 10, 20.
    setSliderInfo(SLIDER_ARMSIZE, isVertical() ? IEventData(size.height(), size.width())
                                               : IEventData(size.width(), size.height()));
    return *this;
}

ISize ISlider::armSize() const
{
    // Undoes the order of setArmSize(): on a vertical slider the width is in the high half. The
    // two have to change together.
    const IEventData size = sliderInfo(SLIDER_ARMSIZE);
    return isVertical() ? ISize(size.highHalf(), size.lowHalf())
                        : ISize(size.lowHalf(), size.highHalf());
}
