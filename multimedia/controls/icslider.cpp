/*
 * Wraps the platform's dial control by turning each setting, query and picture change into a CSM_
 * message. Nothing is cached: queries ask the dial each time, so they also see what the user has
 * turned. Each message result goes through require(), which raises an error naming the message
 * when the dial refuses. A dial is either created here, after its window class is registered, or
 * wrapped around a window that exists. Observers are served by one notify handler that the dials
 * share.
 */
#include "icslider.hpp"
#include "classnotification.h"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "icslnot.hpp"
#include "iexcept.hpp"
#include "ireslib.hpp"
#include "mediamodules.h"
#include "platform/controls/dial.h"
#include "require.h"
#include "screenscale.h"

// constinit has these ids ready before any dynamic initialization, so static objects elsewhere can
// use them in their constructors.
constinit const INotificationId ICircularSlider::valueId = "ICircularSlider::value";
constinit const INotificationId ICircularSlider::trackId = "ICircularSlider::track";

DEFAULT_STYLE(ICircularSlider)

// ---- Making

ICircularSlider::ICircularSlider(unsigned long id, IWindow* parent, IWindow* owner,
                                 const IRectangle& initial, const Style& style)
{
    // Has to come first, as createControl() below dereferences the parent.
    required(parent, "parent!=0",
             IExceptionLocation::in("icslider", CONSTRUCTOR_OF(ICircularSlider), 96));
    // A static local runs the registration once, when the first dial is created this way. It must
    // come before createControl(), which needs the window class by name.
    [[maybe_unused]] static const bool isRegistered = mmRegisterCircularSlider();
    createControl(id, *parent, owner, initial, style, className(CLASS_DIAL));
}

ICircularSlider::ICircularSlider(unsigned long id, IWindow* parent) { wrapWindow(id, parent); }
ICircularSlider::ICircularSlider(const IWindowHandle& handle) { wrapWindow(handle); }

// The dial leaves out what its own bits name, and shows what the class styles name.
unsigned long ICircularSlider::platformStyleBits(const IWindow::Style& style,
                                                 Boolean extendedOnly) const
{
    // The three class styles together give 0x7. With title and value wanted, extendedStyle() has
    // 0x5 of these, and ~0x5 & 0x7 adds 0x2, which tells the dial to leave out its buttons. With
    // all three wanted nothing is added. When only extended bits are asked for, the answer of the
    // base class passes through as it is.
    static constexpr unsigned long parts = (classStyle1 | classStyle2 | classStyle4).extendedBits();
    const unsigned long bits = ITextControl::platformStyleBits(style, extendedOnly);
    return extendedOnly ? bits
                        : bits | (style.windowBits() & DLS_OPTIONS) | (~extendedStyle() & parts);
}

ISize ICircularSlider::calcMinimumSize() const { return {scaled(100), scaled(70)}; }

// ---- Settings

ICircularSlider& ICircularSlider::setArmRange(const IRange& range)
{
    require(sendEvent(CSM_SETRANGE, range.lowerBound(), range.upperBound()), "CSM_SETRANGE",
            IExceptionLocation::in("icslider", "ICircularSlider::setArmRange(const IRange&)", 301));
    return *this;
}

ICircularSlider& ICircularSlider::setValue(long value)
{
    require(sendEvent(CSM_SETVALUE, value), "CSM_SETVALUE",
            IExceptionLocation::in("icslider", "ICircularSlider::setValue(long)", 314));
    return *this;
}

ICircularSlider& ICircularSlider::setRotationIncrement(unsigned long increment)
{
    // One message sets increment and tick spacing together, so the present spacing is read and
    // sent back with the new increment. Without it, a change of one would overwrite the other. The
    // query can raise an error of its own before anything is set.
    require(sendEvent(CSM_SETINCREMENT, increment, tickSpacing()), "CSM_SETINCREMENT",
            IExceptionLocation::in("icslider",
                                   "ICircularSlider::setRotationIncrement(unsigned long)", 329));
    return *this;
}

ICircularSlider& ICircularSlider::setTickSpacing(unsigned long spacing)
{
    // The counterpart of setRotationIncrement(): here the increment is read and sent back
    // unchanged.
    require(
        sendEvent(CSM_SETINCREMENT, rotationIncrement(), spacing), "CSM_SETINCREMENT",
        IExceptionLocation::in("icslider", "ICircularSlider::setTickSpacing(unsigned long)", 344));
    return *this;
}

IRange ICircularSlider::armRange() const
{
    // The dial writes through these pointers, so the variables must have exactly its 16-bit width.
    // They are signed, so bounds below zero come back as such.
    std::int16_t lower = 0, upper = 0;
    require(sendEvent(CSM_QUERYRANGE, &lower, &upper), "CSM_QUERYRANGE",
            IExceptionLocation::in("icslider", "ICircularSlider::armRange() const", 222));
    return {lower, upper};
}

long ICircularSlider::value() const
{
    std::int16_t value = 0;
    require(sendEvent(CSM_QUERYVALUE, &value), "CSM_QUERYVALUE",
            IExceptionLocation::in("icslider", "ICircularSlider::value() const", 237));
    return value;
}

unsigned long ICircularSlider::radius() const
{
    std::uint16_t radius = 0;
    require(sendEvent(CSM_QUERYRADIUS, &radius), "CSM_QUERYRADIUS",
            IExceptionLocation::in("icslider", "ICircularSlider::radius() const", 252));
    return radius;
}

unsigned long ICircularSlider::rotationIncrement() const
{
    // The message fills in both numbers, so both need a place to go even though one is dropped.
    std::uint16_t increment = 0, spacing = 0;
    require(sendEvent(CSM_QUERYINCREMENT, &increment, &spacing), "CSM_QUERYINCREMENT",
            IExceptionLocation::in("icslider", "ICircularSlider::rotationIncrement() const", 269));
    return increment;
}

unsigned long ICircularSlider::tickSpacing() const
{
    std::uint16_t increment = 0, spacing = 0;
    require(sendEvent(CSM_QUERYINCREMENT, &increment, &spacing), "CSM_QUERYINCREMENT",
            IExceptionLocation::in("icslider", "ICircularSlider::tickSpacing() const", 286));
    return spacing;
}

// ---- Pictures

static BitmapHandle bitmapOf(const IBitmapHandle& bitmap)
{
    // The unary plus makes the wrapper yield its plain handle value, which the cast then turns
    // into the platform's type.
    return static_cast<BitmapHandle>(+bitmap);
}
static IBitmapHandle load(const IResourceId& id)
{
    return id.resourceLibrary().loadBitmap(id, true);
}

ICircularSlider& ICircularSlider::setDecrementBitmaps(const IBitmapHandle& first,
                                                      const IBitmapHandle& second)
{
    // Names the two minus pictures only; the plus members keep their defaults. One message serves
    // both pairs, and setIncrementBitmaps() fills in the other half.
    const DialPictures pictures{.minus = bitmapOf(first), .minusPressed = bitmapOf(second)};
    require(sendEvent(CSM_SETBITMAPNDATA, &pictures), "CSM_SETBITMAPNDATA",
            IExceptionLocation::in(
                "icslider",
                "ICircularSlider::setDecrementBitmaps(const IBitmapHandle&,const IBitmapHandle&)",
                391));
    return *this;
}
ICircularSlider& ICircularSlider::setDecrementBitmaps(const IResourceId& first,
                                                      const IResourceId& second)
{
    // The loaded handles are temporaries that last until the whole call is over, so they are still
    // there while the dial makes its copies.
    return setDecrementBitmaps(load(first), load(second));
}

ICircularSlider& ICircularSlider::setIncrementBitmaps(const IBitmapHandle& first,
                                                      const IBitmapHandle& second)
{
    const DialPictures pictures{.plus = bitmapOf(first), .plusPressed = bitmapOf(second)};
    require(sendEvent(CSM_SETBITMAPNDATA, &pictures), "CSM_SETBITMAPNDATA",
            IExceptionLocation::in(
                "icslider",
                "ICircularSlider::setIncrementBitmaps(const IBitmapHandle&,const IBitmapHandle&)",
                414));
    return *this;
}
ICircularSlider& ICircularSlider::setIncrementBitmaps(const IResourceId& first,
                                                      const IResourceId& second)
{
    return setIncrementBitmaps(load(first), load(second));
}

// ---- Observers

IWindowNotifyHandler& ICircularSlider::notifyHandler()
{
    // Made at the first call and deliberately never deleted, so it is still there for dials that
    // are destroyed while the program's static objects go.
    static ICircularSliderNotifyHandler& handler = *new ICircularSliderNotifyHandler;
    return handler;
}

ICircularSlider& ICircularSlider::enableNotification(Boolean enable)
{
    return enableNotificationOf(*this, enable);
}
