/*
 * Wraps the platform's slider control as an indicator whose arm the program moves. The
 * constructors reduce their tick arguments to one SliderData, and initialize() creates the window
 * from it and then colours it. The class keeps no fields of its own: styles are read from the
 * window's style bits, and ticks, shaft and arm are queried from the window by message, so these
 * calls need an existing window. Refused messages end in exceptions. Setting ticks or moving the
 * arm can run observer code that deletes the object, so those paths watch for that before going
 * on.
 */
#include "iprogind.hpp"
#include "classnotification.h"
#include "colorareas.h"
#include "defaultstyle.h"
#include "icolor.hpp"
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "iprgnot.hpp"
#include "ireslib.hpp"
#include "librarymessages.h"
#include "platform/controls/slider.h"
#include "require.h"
#include "screenscale.h"
#include "styleflags.h"
#include "windowwatch.h"
#include <algorithm>
#include <memory>

// With constinit these ids are set at compile time, so constructors of static objects in other
// files can already use them.
constinit const INotificationId IProgressIndicator::scaleId = "IProgressIndicator::scale";
constinit const INotificationId IProgressIndicator::armTickOffsetId =
    "IProgressIndicator::armTickOffset";
constinit const INotificationId IProgressIndicator::armPixelOffsetId =
    "IProgressIndicator::armPixelOffset";
constinit const INotificationId IProgressIndicator::armChangeId = "IProgressIndicator::armChange";

DEFAULT_STYLE(IProgressIndicator)

// ---- Making

static constexpr IStyleBits readOnly{SLS_READONLY, 0};

// SliderData holds 16-bit numbers. 65535 still passes; 65536 is reported here, because the cast
// alone would turn it into 0.
static std::uint16_t sliderNumber(unsigned long number)
{
    if (number > UINT16_MAX)
        IException::assertParameter(
            "an IProgressIndicator has at most 65535 ticks, with as many pels between",
            IEXCEPTION_LOCATION());
    return static_cast<std::uint16_t>(number);
}

SliderData IProgressIndicator::bothTicks(unsigned long scale1Ticks, unsigned long scale1Spacing,
                                         unsigned long scale2Ticks, unsigned long scale2Spacing)
{
    return {.scale1Ticks = sliderNumber(scale1Ticks),
            .scale1Spacing = sliderNumber(scale1Spacing),
            .scale2Ticks = sliderNumber(scale2Ticks),
            .scale2Spacing = sliderNumber(scale2Spacing)};
}

// Puts the ticks on the scale that the style makes primary and leaves the other without any. With
// 101 ticks, spacing 0 and primaryScale2 the result is 0, 0, 101, 0; without that style it is 101,
// 0, 0, 0.
SliderData IProgressIndicator::primaryTicks(unsigned long ticks, unsigned long spacing,
                                            const IStyleBits& style)
{
    return style & primaryScale2 ? bothTicks(0, 0, ticks, spacing)
                                 : bothTicks(ticks, spacing, 0, 0);
}

IProgressIndicator::IProgressIndicator(unsigned long id, IWindow* parent, IWindow* owner,
                                       const IRectangle& initial, unsigned long ticks,
                                       unsigned long spacing, const Style& style)
{
    // The read-only bit is added here and not in initialize(), so a derived class that calls
    // initialize() itself decides whether its slider gets it.
    initialize(id, parent, owner, initial, primaryTicks(ticks, spacing, style), style | readOnly);
}

IProgressIndicator::IProgressIndicator(unsigned long id, IWindow* parent, IWindow* owner,
                                       const IRectangle& initial, unsigned long scale1Ticks,
                                       unsigned long scale1Spacing, unsigned long scale2Ticks,
                                       unsigned long scale2Spacing, const Style& style)
{
    initialize(id, parent, owner, initial,
               bothTicks(scale1Ticks, scale1Spacing, scale2Ticks, scale2Spacing), style | readOnly);
}

IProgressIndicator::IProgressIndicator(unsigned long id, IWindow* parent) { wrap(id, parent); }
IProgressIndicator::IProgressIndicator(const IWindowHandle& handle) { wrapWindow(handle); }

void IProgressIndicator::initialize(unsigned long id, IWindow* parent, IWindow* owner,
                                    const IRectangle& initial, const SliderData& ticks,
                                    const IStyleBits& style)
{
    // The parent is dereferenced in the next statement, so a null one has to be stopped first. The
    // owner is passed on as a pointer and isn't checked here.
    required(parent, "parent!=0", IEXCEPTION_LOCATION());
    createControl(id, *parent, owner, initial, style, className(CLASS_SLIDER), &ticks);
    // The default colour is looked up by handle, so this has to follow the creation of the window.
    setBackgroundColor(defaultColorFor(handle()));
}

void IProgressIndicator::wrap(unsigned long id, IWindow* parent)
{
    wrapWindow(id, parent);
    setBackgroundColor(defaultColorFor(handle()));
}

// The class's style values equal the platform's, so they can be passed through by a mask instead
// of a table. The static_assert holds that equality: a changed constant stops the build. When only
// extended bits are asked for, the slider's bits are left out, since they belong to the ordinary
// style.
unsigned long IProgressIndicator::platformStyleBits(const IWindow::Style& style,
                                                    Boolean extendedOnly) const
{
    static_assert(vertical == SLS_VERTICAL && alignBottom == SLS_BOTTOM && alignTop == SLS_TOP &&
                  alignLeft == SLS_BOTTOM && alignRight == SLS_TOP &&
                  snapToTickMark == SLS_SNAPTOINCREMENT && handleDrawItem == SLS_OWNERDRAW &&
                  ribbonStrip == SLS_RIBBONSTRIP && homeTop == SLS_HOMETOP &&
                  homeRight == SLS_HOMETOP && primaryScale2 == SLS_PRIMARYSCALE2);
    const unsigned long bits = IControl::platformStyleBits(style, extendedOnly);
    return extendedOnly ? bits : bits | (style.windowBits() & SLS_OPTIONS);
}

// ---- Look

IProgressIndicator& IProgressIndicator::switchAndRefresh(const Style& style, Boolean on)
{
    // Repaints only if switchStyle() answers true; setPrimaryScale() ties its notification to the
    // same answer.
    if (switchStyle(style.windowBits(), on))
        refresh();
    return *this;
}

IProgressIndicator& IProgressIndicator::setHomePosition(HomePosition position)
{
    // homeTop and homeRight are the same bit, 0x200, so one switch serves horizontal and vertical
    // sliders alike.
    return switchAndRefresh(homeTop, position != homeBottomLeft);
}

IProgressIndicator& IProgressIndicator::setPrimaryScale(Scale scale)
{
    // Observers get the new scale as the event's data, and hear nothing when switchStyle() answers
    // false. The notification comes last but for the return, after the refresh.
    if (switchStyle(primaryScale2.windowBits(), scale != scale1)) {
        refresh();
        notifyObservers(INotificationEvent(scaleId, *this, true, scale));
    }
    return *this;
}

IProgressIndicator& IProgressIndicator::enableSnapToTick(Boolean enable)
{
    return switchAndRefresh(snapToTickMark, enable);
}
IProgressIndicator& IProgressIndicator::disableSnapToTick() { return enableSnapToTick(false); }

IProgressIndicator& IProgressIndicator::enableRibbonStrip(Boolean enable)
{
    return switchAndRefresh(ribbonStrip, enable);
}
IProgressIndicator& IProgressIndicator::disableRibbonStrip() { return enableRibbonStrip(false); }

IProgressIndicator& IProgressIndicator::enableDrawItem(Boolean enable)
{
    return switchAndRefresh(handleDrawItem, enable);
}
IProgressIndicator& IProgressIndicator::disableDrawItem() { return enableDrawItem(false); }

IProgressIndicator::HomePosition IProgressIndicator::homePosition() const
{
    return style() & homeTop.windowBits() ? homeTopRight : homeBottomLeft;
}
IProgressIndicator::Scale IProgressIndicator::primaryScale() const
{
    return style() & primaryScale2.windowBits() ? scale2 : scale1;
}
IProgressIndicator::Alignment IProgressIndicator::alignment() const
{
    // Left shares its bit with bottom, and right with top, so the answer holds for both
    // directions. If both bits are set, bottom or left wins; with neither the shaft is centred.
    if (style() & alignBottom.windowBits())
        return shaftBottomLeft;
    return style() & alignTop.windowBits() ? shaftTopRight : shaftCentered;
}
IBase::Boolean IProgressIndicator::isSnapToTickEnabled() const
{
    return style() & snapToTickMark.windowBits();
}
IBase::Boolean IProgressIndicator::hasRibbonStrip() const
{
    return style() & ribbonStrip.windowBits();
}
IBase::Boolean IProgressIndicator::isDrawItem() const
{
    return style() & handleDrawItem.windowBits();
}
IBase::Boolean IProgressIndicator::isVertical() const { return style() & vertical.windowBits(); }

ISize IProgressIndicator::calcMinimumSize() const
{
    // The long side follows the direction: 100 by 30 lying, 30 by 100 standing, each scaled for
    // the screen.
    return isVertical() ? ISize(scaled(30), scaled(100)) : ISize(scaled(100), scaled(30));
}

IColor IProgressIndicator::backgroundColor() const
{
    return color(PP_BACKGROUND, IGUIColor(IColor::disabledForeground));
}

// Listed in the order of the enum ColorArea: background, foreground, border. Keep the two in step
// when adding an area.
static constexpr AreaColor colorAreas[] = {backgroundArea, foregroundArea, borderArea};

IColor IProgressIndicator::color(ColorArea area) const
{
    return colorOf(*this, area, colorAreas, "IProgressIndicator::color(ColorArea) const");
}
IProgressIndicator& IProgressIndicator::setColor(ColorArea area, const IColor& color)
{
    setColorOf(*this, area, colorAreas, color,
               "IProgressIndicator::setColor(ColorArea,const IColor&)");
    return *this;
}

// ---- Ticks

SliderData IProgressIndicator::ticks() const
{
    SliderData data;
    // The window writes its ticks through the controlData pointer into the local data, which is
    // returned only if the message succeeds.
    WindowParams parameters{.status = PARAMS_CONTROLDATA | PARAMS_CONTROLDATASIZE,
                            .controlDataSize = sizeof data,
                            .controlData = &data};
    if (!sendEvent(WM_QUERYWINDOWPARAMS, &parameters))
        IException::throwLibraryError(LibraryMessage::ticksNotRead, IEXCEPTION_LOCATION(),
                                      IException::accessError);
    return data;
}

void IProgressIndicator::setTicks(const SliderData& ticks)
{
    // The parameter is const, so the message gets a pointer to a copy of its own.
    SliderData data = ticks;
    WindowParams parameters{
        .status = PARAMS_CONTROLDATA, .controlDataSize = sizeof data, .controlData = &data};
    // The watch has to exist before the message is sent, since the object may be gone when
    // sendEvent() returns.
    const IWindowWatch self(*this);
    if (!sendEvent(WM_SETWINDOWPARAMS, &parameters))
        IException::throwLibraryError(LibraryMessage::ticksNotSet, IEXCEPTION_LOCATION(),
                                      IException::accessError);
    if (!self.isGone()) // who hears of the arm's new place may delete the object
        refresh();
}

IProgressIndicator& IProgressIndicator::setTicks(unsigned long scale1Ticks,
                                                 unsigned long scale2Ticks,
                                                 unsigned long scale1Spacing,
                                                 unsigned long scale2Spacing)
{
    // The arguments come as both counts and then both spacings, but bothTicks() wants them in
    // pairs by scale. So setTicks(11, 5, 0, 20) becomes bothTicks(11, 0, 5, 20).
    setTicks(bothTicks(scale1Ticks, scale1Spacing, scale2Ticks, scale2Spacing));
    return *this;
}

IProgressIndicator& IProgressIndicator::setTicks(Scale scale, unsigned long count,
                                                 unsigned long spacing)
{
    // One message sets both scales, so the other scale's values are read first and written back.
    // With 11, 10, 5, 20 in place, setTicks(scale2, 6, 0) writes 11, 10, 6, 0.
    const SliderData old = ticks();
    setTicks(scale == scale1 ? bothTicks(count, spacing, old.scale2Ticks, old.scale2Spacing)
                             : bothTicks(old.scale1Ticks, old.scale1Spacing, count, spacing));
    return *this;
}

unsigned long IProgressIndicator::numberOfTicks(Scale scale) const
{
    return scale == scale1 ? ticks().scale1Ticks : ticks().scale2Ticks;
}
unsigned long IProgressIndicator::tickSpacing(Scale scale) const
{
    return scale == scale1 ? ticks().scale1Spacing : ticks().scale2Spacing;
}

IProgressIndicator& IProgressIndicator::setTickLength(unsigned long tick, unsigned long length)
{
    require(sendEvent(SLM_SETTICKSIZE, IEventData(tick, length)), "SLM_SETTICKSIZE",
            IEXCEPTION_LOCATION(), IException::invalidParameter);
    return *this;
}
IProgressIndicator& IProgressIndicator::setTickLength(unsigned long length)
{
    // EVERY_TICK takes the place of a tick number, so one message sets them all.
    return setTickLength(EVERY_TICK, length);
}

// Marks a failed query in the low half of the result. Zero can't serve for that, as it is a valid
// length for a tick or a text.
static constexpr unsigned short noAnswer = 0xFFFF;

unsigned long IProgressIndicator::tickLength(unsigned long tick) const
{
    const auto length = sendEvent(SLM_QUERYTICKSIZE, tick).lowHalf();
    require(length != noAnswer, "SLM_QUERYTICKSIZE", IEXCEPTION_LOCATION(),
            IException::invalidParameter);
    return length;
}

IPoint IProgressIndicator::tickPosition(unsigned long tick) const
{
    const IEventResult place = sendEvent(SLM_QUERYTICKPOS, tick);
    // A zero in either half counts as failure here and raises invalidParameter.
    require(place.lowHalf() && place.highHalf(), "SLM_QUERYTICKPOS", IEXCEPTION_LOCATION(),
            IException::invalidParameter);
    const IPoint point(place.lowHalf(), place.highHalf());
    // The window answers in its native coordinates; the control's size is needed to convert them
    // when the application counts from another origin.
    return ICoordinateOrigin::isConversionNeeded() ? ICoordinateOrigin::toApplication(point, size())
                                                   : point;
}

IProgressIndicator& IProgressIndicator::setTickText(unsigned long tick, const char* text)
{
    require(sendEvent(SLM_SETSCALETEXT, tick, text), "SLM_SETSCALETEXT", IEXCEPTION_LOCATION(),
            IException::invalidParameter);
    return *this;
}
IProgressIndicator& IProgressIndicator::setTickText(unsigned long tick, const IResourceId& text)
{
    // The loaded string is a temporary that lives until the inner call has returned, long enough
    // for the message.
    return setTickText(tick, text.resourceLibrary().loadString(text.id()));
}

unsigned long IProgressIndicator::tickTextLength(unsigned long tick) const
{
    // Room 0 and no buffer ask for the length alone. The terminating zero isn't counted, which is
    // why getTickText() adds 1.
    const auto length = sendEvent(SLM_QUERYSCALETEXT, IEventData(tick, 0)).lowHalf();
    require(length != noAnswer, "SLM_QUERYSCALETEXT", IEXCEPTION_LOCATION(),
            IException::invalidParameter);
    return length;
}

char* IProgressIndicator::getTickText(unsigned long tick, char* buffer, unsigned long size) const
{
    // A missing buffer or a size of 0 both lead to a new array, so a buffer passed with size 0
    // stays unused and the returned pointer is a different one. The caller frees the new array
    // with delete[].
    if (!buffer || !size) {
        size = tickTextLength(tick) + 1;
        buffer = new char[size]{};
    }
    // The room travels in a 16-bit half beside the tick. A size of 70000 is sent as 65535;
    // uncapped it would be cut to 4464.
    const auto room = std::min(size, 0xFFFFul);
    const auto length = sendEvent(SLM_QUERYSCALETEXT, IEventData(tick, room), buffer).lowHalf();
    require(length != noAnswer, "SLM_QUERYSCALETEXT", IEXCEPTION_LOCATION(),
            IException::invalidParameter);
    return buffer;
}

IString IProgressIndicator::tickText(unsigned long tick) const
{
    // Takes over the array that getTickText() makes when called without a buffer. The result is
    // built before the array is freed.
    const std::unique_ptr<char[]> text(getTickText(tick));
    return text.get();
}

// ---- Shaft and arm

unsigned long IProgressIndicator::sliderInfo(unsigned long attribute) const
{
    // The answer is one number that often packs two 16-bit halves; the callers take it apart with
    // IEventData.
    return sendEvent(SLM_QUERYSLIDERINFO, attribute);
}

void IProgressIndicator::setSliderInfo(unsigned long attribute, unsigned long value)
{
    require(sendEvent(SLM_SETSLIDERINFO, attribute, value), "SLM_SETSLIDERINFO",
            IEXCEPTION_LOCATION(), IException::invalidParameter);
}

ISize IProgressIndicator::shaftSize() const
{
    // The low half is the length along the shaft and the high half its breadth, whatever the
    // direction. With 200 and 12 a horizontal shaft is 200 wide and 12 high, a vertical one 12
    // wide and 200 high.
    const IEventData size = sliderInfo(SLIDER_SHAFTSIZE);
    return isVertical() ? ISize(size.highHalf(), size.lowHalf())
                        : ISize(size.lowHalf(), size.highHalf());
}

IPoint IProgressIndicator::shaftPosition() const
{
    const IEventData place = sliderInfo(SLIDER_SHAFTPOSITION);
    // The whole rectangle is converted, not just the point: which corner is the bottom left
    // depends on the origin, so the shaft's height matters too.
    const IRectangle shaft(IPoint(place.lowHalf(), place.highHalf()), shaftSize());
    return (ICoordinateOrigin::isConversionNeeded()
                ? ICoordinateOrigin::toApplication(shaft, size())
                : shaft)
        .bottomLeft();
}

IProgressIndicator& IProgressIndicator::setShaftPosition(const IPoint& position)
{
    // The reverse of shaftPosition(): the present size completes the rectangle, which is made
    // native before its left and bottom are packed into one number.
    IRectangle shaft(position, shaftSize());
    if (ICoordinateOrigin::isConversionNeeded())
        shaft = ICoordinateOrigin::toNative(shaft, size());
    setSliderInfo(SLIDER_SHAFTPOSITION, IEventData(shaft.left(), shaft.bottom()));
    return *this;
}

IProgressIndicator& IProgressIndicator::setShaftBreadth(unsigned long breadth)
{
    setSliderInfo(SLIDER_SHAFTSIZE, breadth);
    return *this;
}

unsigned long IProgressIndicator::armRange() const
{
    // One attribute carries both the range and the offset. An answer of 0x00C80032 means a range
    // of 200 pels with the arm at 50.
    return IEventData(sliderInfo(SLIDER_ARMOFFSET)).highHalf();
}
unsigned long IProgressIndicator::armPixelOffset() const
{
    return IEventData(sliderInfo(SLIDER_ARMOFFSET)).lowHalf();
}
unsigned long IProgressIndicator::armTickOffset() const
{
    return IEventData(sliderInfo(SLIDER_ARMTICK)).lowHalf();
}

// Observers hear of it from the window first, and may delete the object.
void IProgressIndicator::moveArm(unsigned long attribute, unsigned long place,
                                 const INotificationId& id)
{
    const IWindowWatch self(*this);
    // Throws if the window refuses the place, so observers don't hear of a move that failed.
    setSliderInfo(attribute, place);
    if (!self.isGone())
        notifyObservers(INotificationEvent(id, *this, true, place));
}

IProgressIndicator& IProgressIndicator::moveArmToTick(unsigned long tick)
{
    // An arm that already stands on the tick gets no message and its observers no event: at tick
    // 30, moveArmToTick(30) does nothing.
    if (tick != armTickOffset())
        moveArm(SLIDER_ARMTICK, tick, armTickOffsetId);
    return *this;
}

IProgressIndicator& IProgressIndicator::moveArmToPixel(unsigned long offset)
{
    // Pixel moves are reported under armPixelOffsetId alone by this class; an observer that waits
    // for armTickOffsetId doesn't hear of them from here.
    if (offset != armPixelOffset())
        moveArm(SLIDER_ARMOFFSET, offset, armPixelOffsetId);
    return *this;
}

// ---- Observers

IWindowNotifyHandler& IProgressIndicator::notifyHandler()
{
    // One handler serves all these controls and is deliberately never deleted, so it can still be
    // used while static objects are destroyed at exit.
    static IProgressIndicatorNotifyHandler& handler = *new IProgressIndicatorNotifyHandler;
    return handler;
}

IProgressIndicator& IProgressIndicator::enableNotification(Boolean enable)
{
    return enableNotificationOf(*this, enable);
}
