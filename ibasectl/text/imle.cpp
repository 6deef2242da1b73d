/*
 * Turns the calls on a multi-line edit into messages to its window: making and wrapping the
 * control, its flags and limit, word wrap and layout, font, colours and observers. The state is
 * asked of the window anew each time; only showsUpdates is kept in the object, because UpdatePause
 * reads it. Refusals of some messages become exceptions, others are passed over. The constructors
 * also hook the field to the shared pointer handler, and the destructor takes it off again.
 */
#include "imle.hpp"
#include "classnotification.h"
#include "colorareas.h"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "ifont.hpp"
#include "imle_data.h"
#include "imlenot.hpp"
#include "imoushdr.hpp"
#include "librarymessages.h"
#include "platform/controls/multilineedit.h"
#include "platform/graphics/graphics.h"
#include "require.h"
#include "styleflags.h"
#include "windowspace.h"

constinit const INotificationId IMultiLineEdit::dataUpdateId = "IMultiLineEdit::dataUpdate";
constinit const INotificationId IMultiLineEdit::limitId = "IMultiLineEdit::limit";

DEFAULT_STYLE(IMultiLineEdit)

// ---- Making

IMultiLineEdit::IMultiLineEdit(unsigned long id, IWindow* parent, IWindow* owner,
                               const IRectangle& initial, const Style& style)
{
    required(parent, "pwndParent!=0",
             IExceptionLocation::in("imle", CONSTRUCTOR_OF(IMultiLineEdit)));
    createControl(id, *parent, owner, initial, style, className(CLASS_MLE));
    setEditRegion();
    IControlPointerHandler::instance().handleEventsFor(this);
}

IMultiLineEdit::IMultiLineEdit(unsigned long id, IWindow* parentDialog)
{
    wrapWindow(id, parentDialog);
    setEditRegion();
    IControlPointerHandler::instance().handleEventsFor(this);
}

IMultiLineEdit::IMultiLineEdit(const IWindowHandle& handle)
{
    wrapWindow(handle);
    // No edit region is set here, unlike in the constructors above: a field wrapped by its handle
    // keeps the region it has.
    IControlPointerHandler::instance().handleEventsFor(this);
}

IMultiLineEdit::~IMultiLineEdit()
{
    IControlPointerHandler::instance().stopHandlingEventsFor(this);
}

unsigned long IMultiLineEdit::platformStyleBits(const IWindow::Style& style,
                                                Boolean extendedOnly) const
{
    // The styles are handed to the window as they are, so their bits have to equal the platform's;
    // a change of either stops the build here.
    static_assert(wordWrap == MLS_WORDWRAP && border == MLS_BORDER &&
                  verticalScroll == MLS_VSCROLL && horizontalScroll == MLS_HSCROLL &&
                  readOnly == MLS_READONLY && ignoreTab == MLS_IGNORETAB);
    const unsigned long bits = ITextControl::platformStyleBits(style, extendedOnly);
    return extendedOnly ? bits : bits | (style.windowBits() & MLS_OPTIONS);
}

// ---- State

IMultiLineEdit& IMultiLineEdit::setLimit(unsigned long newLimit)
{
    // This message answers nonzero when it fails, the other way round from MLM_SETWRAP and
    // MLM_SETFONT.
    if (newLimit != limit())
        require(!sendEvent(MLM_SETTEXTLIMIT, newLimit), "MLM_SETTEXTLIMIT",
                IExceptionLocation::in("imle", "IMultiLineEdit::setLimit(unsigned long)"));
    return *this;
}

// No limit is -1, the largest number.
unsigned long IMultiLineEdit::limit() const { return sendEvent(MLM_QUERYTEXTLIMIT); }

IMultiLineEdit& IMultiLineEdit::enableDataUpdate(Boolean enable)
{
    if (enable != isWriteable())
        sendEvent(MLM_SETREADONLY, !enable);
    return *this;
}
IMultiLineEdit& IMultiLineEdit::disableDataUpdate() { return enableDataUpdate(false); }
IBase::Boolean IMultiLineEdit::isWriteable() const { return !sendEvent(MLM_QUERYREADONLY); }

IMultiLineEdit& IMultiLineEdit::setChangedFlag(Boolean changed)
{
    sendEvent(MLM_SETCHANGED, changed);
    return *this;
}
IMultiLineEdit& IMultiLineEdit::resetChangedFlag() { return setChangedFlag(false); }
IBase::Boolean IMultiLineEdit::isChanged() const { return sendEvent(MLM_QUERYCHANGED); }

IMultiLineEdit& IMultiLineEdit::enableUpdate(Boolean enable)
{
    // showsUpdates follows only what the window accepted. With it false, UpdatePause does nothing,
    // so that no step in between turns the refresh on again while the caller wants it off.
    if (sendEvent(enable ? MLM_ENABLEREFRESH : MLM_DISABLEREFRESH))
        showsUpdates = enable;
    return *this;
}
IMultiLineEdit& IMultiLineEdit::disableUpdate() { return enableUpdate(false); }

// ---- Layout

IMultiLineEdit& IMultiLineEdit::enableWordWrap(Boolean enable)
{
    if (enable != isWordWrap())
        require(sendEvent(MLM_SETWRAP, enable), "MLM_SETWRAP",
                IExceptionLocation::in("imle", "IMultiLineEdit::enableWordWrap(Boolean)"));
    return *this;
}
IMultiLineEdit& IMultiLineEdit::disableWordWrap() { return enableWordWrap(false); }
IBase::Boolean IMultiLineEdit::isWordWrap() const { return sendEvent(MLM_QUERYWRAP); }

IMultiLineEdit& IMultiLineEdit::setTab(unsigned long pels)
{
    // The answer is read as a signed number, for a negative one means failure; unsigned it would
    // pass any test against 0.
    require(static_cast<long>(sendEvent(MLM_SETTABSTOP, pels).word()) >= 0, "MLM_SETTABSTOP",
            IExceptionLocation::in("imle", "IMultiLineEdit::setTab(unsigned long)"));
    return *this;
}

void IMultiLineEdit::setFormatRectangle(const ISize& size, unsigned long flags,
                                        const ICaller& caller)
{
    const PelSize pels{static_cast<int32_t>(size.width()), static_cast<int32_t>(size.height())};
    // Ends on every way out, also when the exception below is thrown, so the refresh does not stay
    // off.
    const UpdatePause pause(*this);
    // Matching the window involves no size from the caller, so its failure is an access error;
    // with a size given, it is an invalid parameter.
    if (!sendEvent(MLM_SETFORMATRECT, &pels, flags))
        IException::throwLibraryError(
            LibraryMessage::editRegionNotSet, IExceptionLocation::in("imle", caller),
            flags == FORMAT_MATCHWINDOW ? IException::accessError : IException::invalidParameter);
}

IMultiLineEdit& IMultiLineEdit::setEditRegion()
{
    setFormatRectangle({}, FORMAT_MATCHWINDOW, "IMultiLineEdit::setEditRegion()");
    return *this;
}
IMultiLineEdit& IMultiLineEdit::setEditRegion(const ISize& size)
{
    setFormatRectangle(size, FORMAT_WIDTH | FORMAT_HEIGHT,
                       "IMultiLineEdit::setEditRegion(const ISize&)");
    return *this;
}
IMultiLineEdit& IMultiLineEdit::setEditRegionWidth(long width)
{
    setFormatRectangle({width, 0}, FORMAT_WIDTH, "IMultiLineEdit::setEditRegionWidth(long)");
    return *this;
}
IMultiLineEdit& IMultiLineEdit::setEditRegionHeight(long height)
{
    setFormatRectangle({0, height}, FORMAT_HEIGHT, "IMultiLineEdit::setEditRegionHeight(long)");
    return *this;
}

static PelSize editRegion(const IMultiLineEdit& edit)
{
    // Starts at zero, so both sides read 0 if the window fills in nothing.
    PelSize size{};
    uint32_t flags = 0;
    edit.sendEvent(MLM_QUERYFORMATRECT, &size, &flags);
    return size;
}
unsigned long IMultiLineEdit::editRegionWidth() const { return editRegion(*this).cx; }
unsigned long IMultiLineEdit::editRegionHeight() const { return editRegion(*this).cy; }

unsigned long IMultiLineEdit::numberOfVisibleLines() const
{
    const unsigned long height = sendEvent(MLM_QUERYLINEHEIGHT);
    // Whole lines only: a region 100 high with lines of 16 gives 6. A line height of 0 would
    // divide by zero.
    return height ? editRegionHeight() / height : 0;
}

// ---- Look

// A scalable font is as large as the window's device needs it.
static void setSize(FontAttributes& font, long points, WindowHandle window)
{
    const IWindowSpace space(window);
    int32_t dotsPerInch[2] = {};
    // Two values from CAPS_HORIZONTAL_FONT_RES on: the horizontal resolution, then the vertical.
    DevQueryCaps(GpiQueryDevice(space), CAPS_HORIZONTAL_FONT_RES, 2, dotsPerInch);
    font.fsFontUse |= FONT_USE_TRANSFORMABLE;
    // A point is 1/72 inch: 12 points at 96 dots per inch make 96 * 12 / 72 = 16 pels. Multiplying
    // first matters, as 96 / 72 alone would be cut to 1.
    font.lAveCharWidth = static_cast<int32_t>(dotsPerInch[0] * points / 72);
    font.lMaxBaselineExt = static_cast<int32_t>(dotsPerInch[1] * points / 72);
}

IMultiLineEdit& IMultiLineEdit::setFont(const IFont& font)
{
    // A copy, since the flags and sizes below are for this window and must not get into the
    // caller's font.
    FontAttributes attributes = *font.fontAttrs();
    if (attributes.fsSelection & FONT_OUTLINE)
        attributes.fsFontUse |= FONT_USE_OUTLINE;
    if (font.isVectorOnly())
        setSize(attributes, font.pointSize(), handle());
    require(sendEvent(MLM_SETFONT, &attributes), "MLM_SETFONT",
            IExceptionLocation::in("imle", "IMultiLineEdit::setFont(const IFont&)"));
    setLayoutChanged(fontChanged);
    return *this;
}

IMultiLineEdit& IMultiLineEdit::resetFont()
{
    sendEvent(MLM_SETFONT);
    IControl::resetFont();
    return *this;
}

IColor IMultiLineEdit::foregroundColor() const
{
    return color(PP_FOREGROUND, IGUIColor(isWriteable() ? IColor::windowText : IColor::outputText));
}
IColor IMultiLineEdit::backgroundColor() const
{
    return color(PP_BACKGROUND, IGUIColor(IColor::entryFieldBackground));
}

// Both the getter and the setter below take their areas from this one table, so they know the same
// ones.
static constexpr AreaColor colorAreas[] = {foregroundArea, backgroundArea, borderArea};

IColor IMultiLineEdit::color(ColorArea area) const
{
    return colorOf(*this, area, colorAreas, "IMultiLineEdit::color(ColorArea) const");
}

IMultiLineEdit& IMultiLineEdit::setColor(ColorArea area, const IColor& color)
{
    setColorOf(*this, area, colorAreas, color, "IMultiLineEdit::setColor(ColorArea,const IColor&)");
    return *this;
}

// ---- Observers

IWindowNotifyHandler& IMultiLineEdit::notifyHandler()
{
    // Made at the first call and never deleted, so it is still there for fields that go at the
    // program's end.
    static IMultiLineEditNotifyHandler& handler = *new IMultiLineEditNotifyHandler;
    return handler;
}

IMultiLineEdit& IMultiLineEdit::enableNotification(Boolean enable)
{
    return enableNotificationOf(*this, enable);
}
