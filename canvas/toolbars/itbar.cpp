/*
 * Makes and ends tool bars and changes how they look. The view, the drag permission and the hiding
 * of wide windows live in extended style bits; a change there is passed to the windows as a
 * message, leads to a new fit, or both. Changes of size go through setLayoutChanged(), which also
 * adapts the floating frame. Handlers called on the way may end the tool bar, so members are used
 * afterwards only once it is known to be still there.
 */
#include "itbar.hpp"
#include "childsearch.h"
#include "defaultstyle.h"
#include "ibidiset.hpp"
#include "iexcept.hpp"
#include "iframe_data.h"
#include "itbar_canvashandler.h"
#include "itbar_messages.h"
#include "itbarbut.hpp"
#include "itbarfrm.hpp"
#include "mirroring.h"
#include "platform/window/window.h"
#include "require.h"
#include "windowwatch.h"

// ---- What new tool bars are like

DEFAULT_STYLE(IToolBar)

constinit static ISize currentMargin(7, 4);
ISize IToolBar::defaultMargin() { return currentMargin; }
void IToolBar::setDefaultMargin(const ISize& margin) { currentMargin = margin; }

constinit static long currentPad = -1; // neighbours share an edge
long IToolBar::defaultPad() { return currentPad; }
void IToolBar::setDefaultPad(long pad) { currentPad = pad; }

constinit static unsigned long currentGroupPad = 8;
unsigned long IToolBar::defaultGroupPad() { return currentGroupPad; }
void IToolBar::setDefaultGroupPad(unsigned long pad) { currentGroupPad = pad; }

// ---- Making

static constexpr unsigned long views =
    (IToolBar::bitmapView | IToolBar::textView | IToolBar::bitmapAndTextView).extendedBits();

// Bitmap and text asked for one by one are the view with both.
static unsigned long withOneView(unsigned long style)
{
    // Either the combined bit or both single ones give the combined bit alone: 0x4000 with 0x8000
    // becomes 0x10000. One single view stays, and so do the bits that are no views.
    static constexpr unsigned long both = IToolBar::bitmapAndTextView.extendedBits();
    static constexpr unsigned long either = views & ~both;
    return style & both || (style & either) == either ? (style & ~either) | both : style;
}

// It starts out under the object window, with the frame only as its owner; isAttached stays false
// until it is taken into the frame. The frame is kept by handle, so that its end can be noticed
// later.
IToolBar::IToolBar(unsigned long id, IFrameWindow& frame, Location location,
                   Boolean groupWithPreceding, const Style& style)
    : ISetCanvas(id, objectWindow(), &frame), frameHandle(frame.handle()), ownId(id),
      place(location), verticalMargin(currentMargin)
{
    keepChildrenOrder();
    setExtendedStyle(extendedStyle() | withOneView(style.extendedBits()));
    setPad(ISize(currentPad, currentPad)).setGroupPad(currentGroupPad).setMargin(currentMargin);
    enableGroup(!groupWithPreceding);
    if (hasBidiSettings(frame))
        IBidiSettings(frame).apply(*this);
}

IToolBar::IToolBar(unsigned long id, IFrameWindow* frame, Location location,
                   Boolean groupWithPreceding, const Style& style)
    : IToolBar(id, required(frame, "frame != 0", IEXCEPTION_LOCATION()), location,
               groupWithPreceding, style)
{}

// Arguments may be evaluated in either order, so the constructor below checks the pointer in each
// one that uses it. Should the followed tool bar's frame be gone, the constructor it delegates to
// refuses the null.
static IToolBar& followed(IToolBar* toolBar, const IExceptionLocation& location)
{
    return required(toolBar, "toolBarToFollow != 0", location);
}

IToolBar::IToolBar(unsigned long id, IToolBar* toolBarToFollow, Boolean groupWithPreceding,
                   const Style& style)
    : IToolBar(id, followed(toolBarToFollow, IEXCEPTION_LOCATION()).frame(),
               followed(toolBarToFollow, IEXCEPTION_LOCATION()).place, groupWithPreceding, style)
{}

IToolBar::~IToolBar()
{
    // One that was never attached is in no frame's list and has no handler to remove.
    if (!isAttached)
        return;
    if (IFrameWindow* const frame = this->frame())
        std::erase(IFrameWindowData::of(*frame).toolBars, this);
    removeHandler(&IToolBarCanvasHandler::instance());
    // An exception that left a destructor would end the program.
    try {
        if (isValid())
            survivesParking();
    } catch (...) { // of a handler that hears of it; it is logged
    }
}

IFrameWindow* IToolBar::frame() const
{
    // Looked up anew on each call, so callers must expect null once the frame is gone.
    return dynamic_cast<IFrameWindow*>(windowWithHandle(frameHandle));
}

// ---- Its look

IToolBar& IToolBar::setButtonView(ButtonView view)
{
    // The order must be that of ButtonView, whose value is the index. As unsigned, a negative view
    // is too large as well and is ignored like any other unknown one.
    static constexpr Style styles[] = {bitmapView, textView, bitmapAndTextView};
    if (static_cast<unsigned>(view) >= std::size(styles))
        return *this;
    changeExtendedStyle((extendedStyle() & ~views) | styles[view].extendedBits());
    const IWindowWatch self(*this);
    // The windows hear of the view first, so that the new fit goes by the sizes they have with it.
    tellWindows(viewMessage());
    if (!self.isGone())
        survivesNewFit();
    return *this;
}

IToolBar::ButtonView IToolBar::buttonView() const
{
    // A style without any view bit counts as bitmap and text.
    const unsigned long style = extendedStyle();
    if (style & bitmapView.extendedBits())
        return bitmapOnly;
    return style & textView.extendedBits() ? textOnly : bitmapAndText;
}

unsigned long IToolBar::viewMessage() const
{
    // This relies on the three messages following each other in the order of ButtonView.
    return TBM_SHOWBITMAP + static_cast<unsigned long>(buttonView());
}

IToolBar& IToolBar::setExpanded(Boolean expand)
{
    if (std::exchange(expanded, expand) == expand)
        return *this;
    // The focus has to leave before the windows lose their room. If that ends the tool bar, not
    // even ownFrame may be read.
    if (!expand && !survivesLosingFocus())
        return *this;
    if (ownFrame)
        ownFrame->showExpanded(expand);
    // Since newLayout contains minimumSizeChanged, the empty size of a collapsed tool bar reaches
    // its surroundings, and a floating frame is fitted again.
    setLayoutChanged(newLayout);
    return *this;
}
IToolBar& IToolBar::collapse() { return setExpanded(false); }

IToolBar& IToolBar::enableDragDrop(Boolean enable)
{
    // The bit forbids dragging, hence the negation. Only permission is told to the windows; taking
    // it back sends nothing.
    if (switchExtendedStyle(noDragDrop.extendedBits(), !enable) && enable)
        tellWindows(TBM_REQUEST, TBR_ALLOWDRAG);
    return *this;
}
IToolBar& IToolBar::disableDragDrop() { return enableDragDrop(false); }
IBase::Boolean IToolBar::isDragDropEnabled() const
{
    return !(extendedStyle() & noDragDrop.extendedBits());
}

IToolBar& IToolBar::enableWideWindowHiding(Boolean enable)
{
    if (switchExtendedStyle(hideWideWindows.extendedBits(), enable))
        survivesNewFit();
    return *this;
}
IToolBar& IToolBar::disableWideWindowHiding() { return enableWideWindowHiding(false); }
IBase::Boolean IToolBar::isWideWindowHidingEnabled() const
{
    return extendedStyle() & hideWideWindows.extendedBits();
}

// While it floats, its frame follows at once.
IToolBar& IToolBar::setLayoutChanged(unsigned long flags, unsigned long flagsToClear)
{
    // The handle is fetched beforehand, because after the call below this object may no longer
    // exist. Its address is then only compared, not followed.
    const IWindowHandle window = isValid() ? handle() : IWindowHandle();
    ISetCanvas::setLayoutChanged(flags, flagsToClear);
    if (windowWithHandle(window, true) != this) // who was asked or told may have ended it
        return *this;
    // Flags that merely ask for a layout leave the floating frame as it is; only a changed minimum
    // size alters what it must hold.
    if (ownFrame && ownFrame->isValid() && flags & (minimumSizeChanged | childMinimumSizeChanged))
        fitFloatingFrame();
    return *this;
}

// Without windows it has room for one bitmap.
ISize IToolBar::calcMinimumSize() const
{
    if (!expanded)
        return {};
    // The condition accepts whatever it meets, so this asks whether there is a child at all.
    if (findChild(*this, [](const IWindowHandle&) { return true; }))
        return ISetCanvas::calcMinimumSize();
    static constexpr long edges = 5;
    static constexpr ISize gap(10, 16);
    // With a bitmap of 20 by 20 and borders of 1, this makes 20 + 10 + 5 = 35 by 20 + 16 + 5 = 41.
    return IToolBarButton::standardBitmapSize() + gap +
           ISize(edges * WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER),
                 edges * WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER));
}
