/*
 * Wraps the scroll bar control of the window system. dataFor() packs range and visible count into
 * 16-bit numbers, which go to the window at creation or through setScrollBar() and are queried
 * back from it when needed; the object itself stores only the two increments. Two ranges must be
 * kept apart: scrollBoxRange() is all there is to see, while scrollRange() is where the box can
 * stand, which ends earlier because the last page is in sight as a whole.
 */
#include "iscrobar.hpp"
#include "classnotification.h"
#include "colorareas.h"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "icolor.hpp"
#include "iexcept.hpp"
#include "iscrbnot.hpp"
#include "platform/controls/scrollbar.h"
#include "styleflags.h"
#include <algorithm>

constinit const INotificationId IScrollBar::scrollBoxPositionId = "IScrollBar::scrollBoxPosition";

DEFAULT_STYLE(IScrollBar)

// ---- Making

IScrollBar::IScrollBar(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
                       const Style& style)
{
    // Checked before the call below dereferences the pointer.
    required(parent, "parent != 0",
             IExceptionLocation::in("iscroll", CONSTRUCTOR_OF(IScrollBar), 149));
    // With 25 of the numbers 1 to 100 in sight, the box can stand from 1 to 76.
    initialize(id, *parent, owner, {1, 100}, 25, 1, initial, style);
}

IScrollBar::IScrollBar(unsigned long id, IWindow* parent, IWindow* owner,
                       const IRange& scrollBoxRange, unsigned long visibleCount,
                       unsigned long scrollBoxPosition, const IRectangle& initial,
                       const Style& style)
{
    static constexpr auto function =
        "IScrollBar::IScrollBar(unsigned long,IWindow*,IWindow*,const IRange&,unsigned "
        "long,unsigned long,const IRectangle&,const Style&)";
    required(parent, "parent != 0", IExceptionLocation::in("iscroll", function, 177));
    initialize(id, *parent, owner, scrollBoxRange, visibleCount, scrollBoxPosition, initial, style);
}

IScrollBar::IScrollBar(unsigned long id, IWindow* parent) { wrapWindow(id, parent); }
IScrollBar::IScrollBar(const IWindowHandle& handle) { wrapWindow(handle); }

static std::uint16_t scrollBarNumber(long number)
{
    // Checked before the cast, which would quietly turn 65536 into 0.
    if (number < 0 || number > UINT16_MAX)
        IException::assertParameter("the numbers of an IScrollBar lie within 0 to 65535",
                                    IEXCEPTION_LOCATION());
    return static_cast<std::uint16_t>(number);
}

static ScrollBarData dataFor(const IRange& range, unsigned long visibleCount)
{
    // Bounds in reverse order are accepted: {99, 0} means the same as {0, 99}. The list form of
    // minmax returns copies, so nothing refers to the temporary bounds afterwards.
    auto [first, end] = std::minmax({range.lowerBound(), range.upperBound()});
    // Sorting has made -1 to 0 out of the empty range. Swapping back gives first 0 and a total of
    // -1 - 0 + 1 = 0; without it, -1 would be refused as a first number.
    if (range == IRange(0, -1)) // of a document without lines
        std::swap(first, end);
    const long total = end - first + 1, visible = visibleCount;
    ScrollBarData data;
    data.first = scrollBarNumber(first);
    // The last position that still fills the view: 0 to 999 with 20 visible gives 980. If there is
    // less than fits, the difference would fall below the first number, so the box is held there.
    data.last = scrollBarNumber(total < visible ? first : end - visible + 1);
    data.visible = scrollBarNumber(visible);
    data.total = scrollBarNumber(total);
    return data;
}

void IScrollBar::initialize(unsigned long id, IWindow& parent, IWindow* owner, const IRange& range,
                            unsigned long visibleCount, unsigned long position,
                            const IRectangle& initial, const Style& style)
{
    ScrollBarData data = dataFor(range, visibleCount);
    data.position = scrollBarNumber(position);
    ISize size = initial.size();
    // Only the thickness is given up, the width of a vertical bar or the height of a horizontal
    // one; the length stays as the caller wants it.
    if (style & autoSize)
        style& vertical ? size.setWidth(0) : size.setHeight(0);
    createControl(id, parent, owner, IRectangle(initial.bottomLeft(), size), style,
                  className(CLASS_SCROLLBAR), &data);
    // Must follow createControl(), as there is no window to disable before. setScrollBar() keeps
    // the same rule for an empty range.
    if (!data.total)
        disable();
}

unsigned long IScrollBar::platformStyleBits(const IWindow::Style& style, Boolean extendedOnly) const
{
    static_assert(vertical == SBS_VERT && autoSize == SBS_AUTOSIZE);
    const unsigned long bits = IControl::platformStyleBits(style, extendedOnly);
    // SBS_THUMBSIZE goes with each bar, whatever style was asked for, because the box is to show
    // the proportion of visible to total. These are ordinary style bits, so a query for the
    // extended ones must not contain them.
    return extendedOnly ? bits : bits | (style.windowBits() & SBS_OPTIONS) | SBS_THUMBSIZE;
}

// ---- What it shows

IScrollBar& IScrollBar::setScrollBar(const IRange& range, unsigned long visibleCount)
{
    // Worked out before anything is sent, so that a number out of bounds leaves the bar as it was.
    const ScrollBarData data = dataFor(range, visibleCount);
    // This message sets position and range together, so the present position has to be sent along
    // to keep it.
    sendEvent(SBM_SETSCROLLBAR, scrollBoxPosition(), IEventData(data.first, data.last));
    sendEvent(SBM_SETTHUMBSIZE, IEventData(data.visible, data.total));
    // A total of 0 disables the bar; another total enables it, even if it was disabled by the
    // caller before.
    enable(data.total);
    return *this;
}

IScrollBar& IScrollBar::setScrollBoxRange(const IRange& range)
{
    // An equal range returns early and leaves the enabled state alone. Otherwise the count is sent
    // again too, since both together decide where the box can stand.
    return range == scrollBoxRange() ? *this : setScrollBar(range, visibleCount());
}
IScrollBar& IScrollBar::setVisibleCount(unsigned long newCount)
{
    return newCount == visibleCount() ? *this : setScrollBar(scrollBoxRange(), newCount);
}

IScrollBar& IScrollBar::moveScrollBoxTo(unsigned long position)
{
    // No message for the same position, so IScrollBarNotifyHandler, which reacts to SBM_SETPOS,
    // has nothing to tell observers either.
    if (position != scrollBoxPosition())
        sendEvent(SBM_SETPOS, position);
    return *this;
}

void IScrollBar::windowData(WindowParams* parameters) const
{
    // Cleared first, because the lambda only adds flags. The pointers alone decide what is asked
    // for, and a size without a buffer is set to 0.
    parameters->status = 0;
    const auto ask = [=](const void* part, uint32_t& size, uint32_t status) {
        if (part)
            parameters->status |= status;
        else
            size = 0;
    };
    ask(parameters->text, parameters->textLength, PARAMS_TEXT | PARAMS_TEXTLENGTH);
    ask(parameters->presParams, parameters->presParamsSize,
        PARAMS_PRESPARAMS | PARAMS_PRESPARAMSSIZE);
    ask(parameters->controlData, parameters->controlDataSize,
        PARAMS_CONTROLDATA | PARAMS_CONTROLDATASIZE);
    if (!sendEvent(WM_QUERYWINDOWPARAMS, parameters))
        IException::throwGUIError(
            "WM_QUERYWINDOWPARAMS",
            IExceptionLocation::in("iscroll", "IScrollBar::windowData(_WNDPARAMS*) const", 405));
}

ScrollBarData IScrollBar::controlData() const
{
    ScrollBarData data;
    // Only the control data gets an address. The other pointers are null, so windowData() asks for
    // nothing else.
    WindowParams parameters{.controlDataSize = sizeof data, .controlData = &data};
    windowData(&parameters);
    return data;
}

IRange IScrollBar::scrollBoxRange() const
{
    const ScrollBarData data = controlData();
    // Rebuilt from the total, as data.last is the limit of the box and not of the contents. First
    // 0 and total 1000 give {0, 999}; a total of 0 gives {0, -1} again, the range that stands for
    // nothing.
    return {data.first, data.first + data.total - 1};
}

IRange IScrollBar::scrollRange() const
{
    const IEventResult range = sendEvent(SBM_QUERYRANGE);
    return {range.lowHalf(), range.highHalf()};
}

unsigned long IScrollBar::visibleCount() const { return controlData().visible; }
unsigned long IScrollBar::scrollBoxPosition() const { return sendEvent(SBM_QUERYPOS); }

unsigned long IScrollBar::pageScrollIncrement() const
{
    if (pageIncrement)
        return pageIncrement;
    // With 25 visible and a line of 1, a page is 24, so one line stays in sight for orientation.
    // If no more than a line is visible, the step is a line, as the unsigned difference would be 0
    // or wrap around.
    const unsigned long visible = visibleCount(), line = minScrollIncrement();
    return visible > line ? visible - line : line;
}

IScrollBar& IScrollBar::setMinScrollIncrement(unsigned long increment)
{
    lineIncrement = increment;
    return *this;
}
IScrollBar& IScrollBar::setPageScrollIncrement(unsigned long increment)
{
    pageIncrement = increment;
    return *this;
}

IBase::Boolean IScrollBar::isVertical() const { return style() & vertical.windowBits(); }

// ---- Look

static unsigned long systemValue(bool vertical, int32_t verticalValue, int32_t horizontalValue)
{
    return WinQuerySysValue(WINDOW_DESKTOP, vertical ? verticalValue : horizontalValue);
}
unsigned long IScrollBar::systemScrollBarWidth(Boolean vertical)
{
    return systemValue(vertical, SV_CXVSCROLL, SV_CYHSCROLL);
}
unsigned long IScrollBar::systemArrowSize(Boolean vertical)
{
    return systemValue(vertical, SV_CYVSCROLLARROW, SV_CXHSCROLLARROW);
}
unsigned long IScrollBar::systemScrollBoxSize(Boolean vertical)
{
    return systemValue(vertical, SV_CYVSLIDER, SV_CXHSLIDER);
}

ISize IScrollBar::calcMinimumSize() const
{
    const bool vertical = isVertical();
    // Leaves a track of three box lengths between the arrows: boxes of 20 and arrows of 16 need 3
    // * 20 + 2 * 16 = 92, before borders.
    const long length = 3 * systemScrollBoxSize(vertical) + 2 * systemArrowSize(vertical);
    const long thickness = systemScrollBarWidth(vertical);
    const ISize borders(2 * WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER),
                        2 * WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER));
    return borders + (vertical ? ISize(thickness, length) : ISize(length, thickness));
}

IColor IScrollBar::foregroundColor() const
{
    return color(PP_FOREGROUND, IGUIColor(IColor::disabledForeground));
}
IColor IScrollBar::hiliteForegroundColor() const
{
    return color(PP_HILITE_FOREGROUND, IGUIColor(IColor::buttonFace));
}

// In the order of the ColorArea enumerators; keep both in step.
static constexpr AreaColor colorAreas[] = {foregroundArea, hiliteForegroundArea, borderArea};

IColor IScrollBar::color(ColorArea area) const
{
    return colorOf(*this, area, colorAreas, "IScrollBar::color(ColorArea) const");
}
IScrollBar& IScrollBar::setColor(ColorArea area, const IColor& color)
{
    setColorOf(*this, area, colorAreas, color, "IScrollBar::setColor(ColorArea,const IColor&)");
    return *this;
}

// ---- Observers

IWindowNotifyHandler& IScrollBar::notifyHandler()
{
    // Made on first use and not deleted, so it is still there for bars that are destroyed while
    // the program ends.
    static IScrollBarNotifyHandler& handler = *new IScrollBarNotifyHandler;
    return handler;
}

IScrollBar& IScrollBar::enableNotification(Boolean enable)
{
    return enableNotificationOf(*this, enable);
}
