/*
 * Holds what spin buttons of numbers and of texts have in common: making or wrapping the window,
 * options, spinning, the field, layout and cursors. Both ways of getting a window end in
 * attachHandlers(), which the destructor undoes. Most options live in the style bits of the window
 * and are read back from there, while limits, values and texts travel in messages. Changes that
 * affect the space needed are reported through setLayoutChanged(). A cursor holds a position
 * together with the version of the texts it was set for.
 */
#include "ispinbas.hpp"
#include "icolor.hpp"
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "ifont.hpp"
#include "imoushdr.hpp"
#include "ispinprt.hpp"
#include "platform/controls/spinbutton.h"
#include "platform/graphics/errors.h"
#include "require.h"
#include "screenscale.h"
#include "styleflags.h"
#include "tabkey.h"
#include "windowtext.h"
#include "windowwatch.h"
#include <algorithm>
#include <string>

constinit const INotificationId IBaseSpinButton::valueId = "IBaseSpinButton::value";
constinit const INotificationId IBaseSpinButton::textId = "IBaseSpinButton::text";

// ---- Making

void IBaseSpinButton::initialize(unsigned long id, IWindow* parent, IWindow* owner,
                                 const IRectangle& initial, const IStyleBits& style)
{
    // Checked before the next line dereferences the pointer.
    required(parent, "parent!=0", IEXCEPTION_LOCATION());
    createControl(id, *parent, owner, initial, style, className(CLASS_SPINBUTTON));
    attachHandlers();
}

void IBaseSpinButton::wrap(unsigned long id, IWindow* parent)
{
    wrapWindow(id, parent);
    attachHandlers();
}

void IBaseSpinButton::wrap(const IWindowHandle& handle)
{
    wrapWindow(handle);
    attachHandlers();
}

void IBaseSpinButton::attachHandlers()
{
    // These are shared instances that the button doesn't own. Each one attached here has to be
    // detached in the destructor, or it would go on referring to a button that is gone.
    ISpinButtonSizeHandler::instance().handleEventsFor(this);
    IControlPointerHandler::instance().handleEventsFor(this);
    addHandler(&ISpinButtonPresParamHandler::instance());
}
IBaseSpinButton::~IBaseSpinButton()
{
    removeHandler(&ISpinButtonPresParamHandler::instance());
    ISpinButtonSizeHandler::instance().stopHandlingEventsFor(this);
    IControlPointerHandler::instance().stopHandlingEventsFor(this);
}

unsigned long IBaseSpinButton::platformStyleBits(const IWindow::Style& style,
                                                 Boolean extendedOnly) const
{
    static_assert(master == SPBS_MASTER && readOnly == SPBS_READONLY &&
                  leftAlign == SPBS_JUSTLEFT && rightAlign == SPBS_JUSTRIGHT &&
                  noBorder == SPBS_NOBORDER && fastSpin == SPBS_FASTSPIN);
    unsigned long bits = IControl::platformStyleBits(style, extendedOnly);
    if (extendedOnly)
        return bits;
    // Masked, so that only the options of a spin button reach the window from this style.
    bits |= style.windowBits() & SPBS_OPTIONS;
    // A servant is a button without the master bit. This has to come after the style bits are
    // merged in, as they may contain it.
    if (extendedStyle() & servant.extendedBits())
        bits &= ~static_cast<unsigned long>(SPBS_MASTER);
    if (extendedStyle() & centerAlign.extendedBits())
        bits |= SPBS_JUSTCENTER;
    return bits;
}

// ---- Options

IBaseSpinButton& IBaseSpinButton::enable(Boolean enable)
{
    // Enabling sends messages whose handlers may delete this object. The handle is therefore
    // copied beforehand, and the object is used again only if the watch says it still exists.
    const IWindowWatch self(*this);
    const IWindowHandle window = handle();
    IControl::enable(enable);
    if (!self.isGone())
        refresh();
    // The focus is in the entry field, a child window, so comparing handles would not find it. Tab
    // moves the focus on, so that the user's keys don't end in a disabled button. Only the copied
    // handle is used here.
    if (!enable && WinIsChild(WinQueryFocus(WINDOW_DESKTOP), window)) // the field has it
        pressTab(window);
    return *this;
}

IBaseSpinButton& IBaseSpinButton::enableDataUpdate(Boolean enable)
{
    // The bit means read only, so the sense is reversed. The window is redrawn only if the bit has
    // changed.
    if (switchStyle(readOnly.windowBits(), !enable))
        refresh();
    return *this;
}
IBaseSpinButton& IBaseSpinButton::disableDataUpdate() { return enableDataUpdate(false); }

IBaseSpinButton& IBaseSpinButton::enableFastSpin(Boolean enable)
{
    switchStyle(fastSpin.windowBits(), enable);
    return *this;
}
IBaseSpinButton& IBaseSpinButton::disableFastSpin() { return enableFastSpin(false); }

IBaseSpinButton& IBaseSpinButton::enableBorder(Boolean enable)
{
    if (switchStyle(noBorder.windowBits(), !enable))
        refresh();
    return *this;
}
IBaseSpinButton& IBaseSpinButton::disableBorder() { return enableBorder(false); }

IBaseSpinButton& IBaseSpinButton::setAlignment(Alignment alignment)
{
    // Indexed by Alignment, so the order must follow its values; the range check below protects
    // the access.
    static constexpr unsigned long bits[] = {SPBS_JUSTLEFT, SPBS_JUSTRIGHT, SPBS_JUSTCENTER};
    // The old alignment must be cleared first: the center bits serve as the mask for all three,
    // and adding right to left would otherwise give center.
    if (alignment >= left && alignment <= center &&
        changeStyle((style() & ~static_cast<unsigned long>(SPBS_JUSTCENTER)) | bits[alignment]))
        refresh();
    return *this;
}

IBaseSpinButton::Alignment IBaseSpinButton::alignment() const
{
    switch (style() & SPBS_JUSTCENTER) {
    case SPBS_JUSTLEFT:
        return left;
    case SPBS_JUSTRIGHT:
        return right;
    default:
        return center;
    }
}

IBase::Boolean IBaseSpinButton::hasBorder() const { return !(style() & noBorder.windowBits()); }
IBase::Boolean IBaseSpinButton::isFastSpin() const { return style() & fastSpin.windowBits(); }
IBase::Boolean IBaseSpinButton::isWriteable() const { return !(style() & readOnly.windowBits()); }
IBase::Boolean IBaseSpinButton::isMaster() const { return style() & master.windowBits(); }

IBaseSpinButton& IBaseSpinButton::setLimit(unsigned long limit)
{
    if (!sendEvent(SPBM_SETTEXTLIMIT, limit))
        IException::throwGUIError("SPBM_SETTEXTLIMIT", IEXCEPTION_LOCATION(),
                                  IException::invalidParameter);
    // Stored only after the window has accepted the limit. The layout is marked because the
    // minimum size is worked out from the limit.
    mostCharacters = limit;
    setLayoutChanged(minimumSizeChanged);
    return *this;
}

IBaseSpinButton& IBaseSpinButton::setMaster(IBaseSpinButton& master)
{
    // Both roles are checked before sending, so a button in the wrong role is reported as the
    // caller's mistake and not as a failure of the window.
    if (!isServant())
        IException::assertState("isServant()", IEXCEPTION_LOCATION());
    if (!master.isMaster())
        IException::assertParameter("master.isMaster()", IEXCEPTION_LOCATION());
    if (!sendEvent(SPBM_SETMASTER, IEventData(master.handle())))
        IException::throwGUIError("SPBM_SETMASTER", IEXCEPTION_LOCATION());
    return *this;
}

// ---- Spinning

IBaseSpinButton& IBaseSpinButton::spinDown(unsigned long steps)
{
    if (!sendEvent(SPBM_SPINDOWN, steps))
        IException::throwGUIError("SPBM_SPINDOWN", IEXCEPTION_LOCATION(),
                                  IException::invalidRequest);
    return *this;
}
IBaseSpinButton& IBaseSpinButton::spinUp(unsigned long steps)
{
    if (!sendEvent(SPBM_SPINUP, steps))
        IException::throwGUIError("SPBM_SPINUP", IEXCEPTION_LOCATION(), IException::invalidRequest);
    return *this;
}

IBase::Boolean IBaseSpinButton::holdsNumbers() const { return style() & SPBS_NUMERICONLY; }

void IBaseSpinButton::setLimits(const IRange& limits, Boolean keepNumber)
{
    // Equal bounds are allowed and leave a single number to choose.
    if (limits.lowerBound() > limits.upperBound())
        IException::assertParameter("aNewRange.lowerBound() <= aNewRange.upperBound()",
                                    IEXCEPTION_LOCATION());
    // Overriding sets the limits without touching the current number, even if it lies outside
    // them. The upper limit goes first, and limits() reads them in the same order.
    sendEvent(keepNumber ? SPBM_OVERRIDESETLIMITS : SPBM_SETLIMITS, limits.upperBound(),
              limits.lowerBound());
}

IRange IBaseSpinButton::limits() const
{
    // The window writes 32-bit numbers through these addresses, so they can't be of type long,
    // which may be wider.
    std::int32_t upper, lower;
    if (!sendEvent(SPBM_QUERYLIMITS, &upper, &lower))
        IException::throwGUIError("SPBM_QUERYLIMITS", IEXCEPTION_LOCATION());
    return {lower, upper};
}

IBase::Boolean IBaseSpinButton::showTexts(const std::vector<IString>& texts)
{
    // Only pointers are collected; the characters remain with the caller's strings, which must
    // live until the message has been handled.
    std::vector<const char*> pointers(texts.begin(), texts.end());
    // An empty list is sent as one empty text, so the window gets a usable address and a count of
    // at least 1.
    if (pointers.empty())
        pointers.push_back("");
    // Handling the message may delete the button; after that, only the local result is touched.
    const IWindowWatch self(*this);
    const bool isDone = sendEvent(SPBM_SETARRAY, pointers.data(), pointers.size()) != 0;
    if (isDone && !self.isGone())
        setLayoutChanged(minimumSizeChanged);
    return isDone;
}

IBase::Boolean IBaseSpinButton::setCurrent(long value)
{
    // Caught here because narrowing would change the number: where long has 64 bits, 4294967297
    // would become 1 and might be accepted.
    if (value != static_cast<std::int32_t>(value))
        return fail(WINERR_INVALID_PARAMETER); // like all that are out of range
    return sendEvent(SPBM_SETCURRENTVALUE, value) != 0;
}

std::optional<long> IBaseSpinButton::fieldValue(Boolean correct) const
{
    std::int32_t value;
    // The 0 is the size of a text buffer. Without one, the window stores a number at the address.
    // The high half decides whether the window may correct the contents of the field on the way.
    const IEventData update(0, correct ? SPIN_ALWAYSUPDATE : SPIN_DONOTUPDATE);
    // On failure the value may not have been written, so an empty result is returned without
    // reading it.
    if (!sendEvent(SPBM_QUERYVALUE, &value, update))
        return {};
    return value;
}

IWindowHandle IBaseSpinButton::field() const { return handleWithParent(SPIN_FIELD, handle()); }
IString IBaseSpinButton::fieldText() const { return windowText(field()); }
void IBaseSpinButton::setFieldText(const char* text)
{
    // The same text is not set again, so a repeated call leaves the field alone.
    if (fieldText() != text)
        WinSetWindowText(field(), text);
}

// Only a number that the button takes as its own gets its leading zeros.
void IBaseSpinButton::setFieldNumber(long number)
{
    // Without the padding style, setCurrent() is not even called and the plain digits are written.
    // With it, they are the fallback for a refused number: 150 with limits of 0 to 99 is shown as
    // 150.
    if (!(style() & SPBS_PADWITHZEROS) || !setCurrent(number))
        setFieldText(IString(number));
}

// ---- Look

IBaseSpinButton& IBaseSpinButton::setLayoutChanged(unsigned long flags, unsigned long flagsToClear)
{
    // The minimum size is measured with the font, so a new font changes it as well. The flag is
    // added before the base class gets to see the flags.
    if (flags & fontChanged)
        flags |= minimumSizeChanged;
    IControl::setLayoutChanged(flags, flagsToClear);
    return *this;
}

IColor IBaseSpinButton::foregroundColor() const
{
    return color(PP_FOREGROUND, IGUIColor(isWriteable() ? IColor::windowText : IColor::outputText));
}

// Of what is to be seen up to its last character, which may be wider than average ones: as many
// digits as there can be, or the widest text.
long IBaseSpinButton::contentWidth(const IFont& font) const
{
    // Enough for the longest 32-bit number, -2147483648, with its sign. A limit of 3 measures
    // three zeros.
    static constexpr unsigned long mostDigits = 11;
    if (holdsNumbers())
        return static_cast<long>(
            font.textWidth(std::string(std::min(limit(), mostDigits), '0').c_str()));
    unsigned long widest = 0;
    for (const IString& text : texts)
        widest = std::max(widest, font.textWidth(text.subString(1, limit())));
    return static_cast<long>(widest);
}

// Room for the text and the arrows, though not for more than a number of characters.
ISize IBaseSpinButton::calcMinimumSize() const
{
    static constexpr long arrows = 17, margins = 3, mostShown = 35, borders = 3;
    const IFont font(this);
    const auto character = static_cast<long>(font.avgCharWidth());
    // Capped before the multiplication below, so that a huge limit can't overflow the product.
    const auto count = static_cast<long>(std::min(limit(), 0xFFFFul));
    // Takes the larger of two estimates: the limit in average characters, and the measured width
    // of the widest contents. The second one helps short fields, where a few wide characters make
    // a difference.
    const long width = std::max(widened(count * character, limit()) + scaled(arrows),
                                contentWidth(font) + scaled(arrows + margins));
    // With an average character of 8 pels, a limit of 255 would ask for over 2000; this cuts it to
    // 35 * 8 = 280. The border is added afterwards and is not subject to the cut.
    ISize size(std::min(width, mostShown * character), static_cast<long>(font.maxCharHeight()));
    if (hasBorder())
        size += ISize(borders * WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER),
                      static_cast<long>(font.xHeight()));
    return size;
}

// A canvas aligns the button by its field.
IRectangle IBaseSpinButton::layoutRectangle() const
{
    if (!hasBorder())
        return IControl::layoutRectangle();
    const long height = static_cast<long>(IFont(this).maxCharHeight());
    // Worked out in native coordinates, which count from the bottom up: with the bottom at 10 and
    // characters 16 high, the rectangle reaches to 26. Conversion comes last, because adding the
    // height upwards is right only before it.
    const IRectangle whole = nativeRect();
    const IRectangle inner(whole.bottomLeft(), IPoint(whole.right(), whole.bottom() + height));
    return ICoordinateOrigin::isConversionNeeded()
               ? ICoordinateOrigin::toApplication(inner, parentSize())
               : inner;
}

// ---- Cursors

IBase::Boolean IBaseSpinButton::TextCursor::isValid() const
{
    // Position 0 marks a cursor that points nowhere. One set for another version of the texts is
    // invalid too, as its number may now belong to a different text.
    return position && version == spinButton->textVersion();
}

unsigned long IBaseSpinButton::TextCursor::index() const
{
    if (!isValid())
        IException::assertParameter("cursor.isValid()", IEXCEPTION_LOCATION());
    // Positions count from 1 and the texts from 0, so position 3 is index 2. The check above also
    // keeps 0 - 1 from wrapping around.
    return position - 1;
}

// 0 and places behind the last text are invalid.
IBase::Boolean IBaseSpinButton::TextCursor::setTo(unsigned long newPosition)
{
    // Taking over the version makes an outdated cursor usable again. With 3 texts, position 3 is
    // kept and 4 becomes 0.
    version = spinButton->textVersion();
    position = newPosition <= spinButton->texts.size() ? newPosition : 0;
    return isValid();
}
IBase::Boolean IBaseSpinButton::TextCursor::setToFirst() { return setTo(1); }
// Without texts this sets position 0, so the cursor is invalid and the answer is false.
IBase::Boolean IBaseSpinButton::TextCursor::setToLast() { return setTo(spinButton->texts.size()); }
IBase::Boolean IBaseSpinButton::TextCursor::setToNext()
{
    // Going on from the last of 3 texts gives 4, which is invalid and ends a loop; the call after
    // that starts over at the first.
    return isValid() ? setTo(position + 1) : setToFirst();
}
IBase::Boolean IBaseSpinButton::TextCursor::setToPrevious()
{
    // From the first text this sets 1 - 1 = 0, which is invalid; the next call then begins at the
    // last text.
    return isValid() ? setTo(position - 1) : setToLast();
}
