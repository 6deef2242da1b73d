/*
 * Keeps a tool bar as a canvas that is docked at a side of a frame's client, in a container shared
 * with the bars there, or floats in a small frame of its own. It stays under the object window
 * until attached; later moves go through park(), which gives up the old container or frame, and
 * settle(), which finds the new one. The windows are listed as handles and looked up afresh, since
 * they may end meanwhile. Adding runs through take() and settleIn(), and refreshWindowFit() turns
 * the list into the order of the children. Calls that may run handlers are guarded by an
 * IWindowWatch.
 */
#include "itbar.hpp"
#include "ibidiset.hpp"
#include "ibidiwin.h"
#include "ichildrn.h"
#include "icollexc.hpp"
#include "icolor.hpp"
#include "icoordsy.hpp"
#include "idmhndlr.hpp"
#include "iexcept.hpp"
#include "iframdat.h"
#include "itbarbut.hpp"
#include "itbarcnr.hpp"
#include "itbarfrm.hpp"
#include "itbarhdr.h"
#include "itbarmsg.h"
#include "iwinwtch.h"
#include "platform/window/window.h"
#include <algorithm>

static constexpr unsigned long newLayout =
    IWindow::minimumSizeChanged | IWindow::layoutNeeded | IWindow::layoutWhenVisible;

// Null when there is none, or when the current one has gone meanwhile.
template <class Element>
static Element* elementAfter(const std::vector<Element*>& all, const Element* current)
{
    // The current element is only compared by address and not looked into, so a pointer to a
    // window that has ended may be passed.
    const auto found = std::ranges::find(all, current);
    return found == all.end() || found + 1 == all.end() ? nullptr : found[1];
}

template <class Element>
static Element* firstOf(const std::vector<Element*>& all)
{
    return all.empty() ? nullptr : all.front();
}

template <class Element>
static bool contains(const std::vector<Element*>& all, const Element* element)
{
    return std::ranges::find(all, element) != all.end();
}

// ---- What new tool bars are like

constinit static IToolBar::Style currentDefaultStyle = IToolBar::classDefaultStyle;
IToolBar::Style IToolBar::defaultStyle() { return currentDefaultStyle; }
void IToolBar::setDefaultStyle(const Style& style) { currentDefaultStyle = style; }

// Meant for a bar that stands upright: lieAlong() swaps it for one that lies flat, so (7, 4)
// becomes (4, 7) above or below the client.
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

static IFrameWindow& required(IFrameWindow* frame)
{
    if (!frame)
        IException::assertParameter("frame != 0", IEXCEPTION_LOCATION());
    return *frame;
}

static IToolBar& required(IToolBar* toolBar)
{
    if (!toolBar)
        IException::assertParameter("toolBarToFollow != 0", IEXCEPTION_LOCATION());
    return *toolBar;
}

static constexpr unsigned long views =
    (IToolBar::bitmapView | IToolBar::textView | IToolBar::bitmapAndTextView).extendedBits();

// Bitmap and text asked for one by one are the view with both.
static unsigned long withOneView(unsigned long style)
{
    // bitmapView and textView together become bitmapAndTextView, and next to bitmapAndTextView
    // either of them is dropped. One alone stays, and a style with none stays so too, which
    // buttonView() reads as bitmap and text.
    static constexpr unsigned long both = IToolBar::bitmapAndTextView.extendedBits();
    static constexpr unsigned long either = views & ~both;
    return style & both || (style & either) == either ? (style & ~either) | both : style;
}

// The bar begins as a child of the object window with the frame as its owner, and only remembers
// its place; attachToFrame() takes it there. The frame is kept as a handle, so that frame() can
// tell when it has gone.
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
    : IToolBar(id, required(frame), location, groupWithPreceding, style)
{}

IToolBar::IToolBar(unsigned long id, IToolBar* toolBarToFollow, Boolean groupWithPreceding,
                   const Style& style)
    : IToolBar(id, required(required(toolBarToFollow).frame()), required(toolBarToFollow).place,
               groupWithPreceding, style)
{}

IToolBar::~IToolBar()
{
    if (!isAttached)
        return;
    // Leaves the list first, so that handlers run by park() do not find a half-ended bar through
    // the frame.
    if (IFrameWindow* const frame = this->frame())
        std::erase(IFrameWindowData::of(*frame).toolBars, this);
    removeHandler(&IToolBarCanvasHandler::instance());
    try {
        if (isValid())
            park();
    } catch (...) { // of a handler that hears of it; it is logged
    }
}

IFrameWindow* IToolBar::frame() const
{
    return dynamic_cast<IFrameWindow*>(windowWithHandle(frameHandle));
}

// ---- The place in the frame

IToolBar& IToolBar::attachToFrame()
{
    IFrameWindow* const frame = this->frame();
    if (isAttached || !frame)
        return *this;
    // Set before settle(), because code reached from there may ask for container(), which would
    // otherwise start the attaching again. container(), floatingFrame() and take() call this
    // function each time and count on the flag.
    isAttached = true;
    setBackgroundColor(IGUIColor(IColor::menuBackground));
    setAlignment(centerCenter);
    addHandler(&IToolBarCanvasHandler::instance());
    IDMHandler::enableDropOn(this);
    IFrameWindowData::of(*frame).toolBars.push_back(this);
    settle();
    return *this;
}

IToolBar& IToolBar::setLocation(Location location)
{
    if (!isAttached) {
        place = location;
        return attachToFrame();
    }
    if (location == place || !frame())
        return *this;
    // The old container or frame must be given up first: dock() and floatFreely() each set only
    // their own of side and ownFrame, so without park() a bar could hold both. A bar that was
    // collapsed comes back expanded.
    park();
    place = location;
    expanded = true;
    settle();
    return *this;
}

// lieAlong() runs only for a docked place, so a floating bar keeps the orientation and margin of
// the side it left. With a place that is neither, the bar stays under the object window.
void IToolBar::settle()
{
    if (isDocked())
        dock();
    else if (place == floating)
        floatFreely();
}

// Out of sight, until it gets another place.
void IToolBar::park()
{
    framePosition = floatingPosition();
    if (IFrameWindow* const frame = this->frame();
        frame && WinIsChild(WinQueryFocus(WINDOW_DESKTOP), handle()))
        frame->setFocus();
    setParent(objectWindow());
    setOwner(frame()); // it may have gone when it got the focus
    setId(ownId);
    // Bars that stay behind in the container close the gap. If no other bar shares it, the reset
    // below ends it, and its destructor takes it off the frame.
    if (side)
        side->setLayoutChanged(layoutNeeded | layoutWhenVisible);
    side.reset();
    ownFrame.reset();
}

// The index is the value of the docked IToolBar::Location, so the order must match that
// enumeration: createContainer() reads sides[place], and locationAt() goes back, from leftOfClient
// to 2.
static constexpr IFrameExtension::Location sides[] = {
    IFrameExtension::aboveClient, IFrameExtension::belowClient, IFrameExtension::leftOfClient,
    IFrameExtension::rightOfClient};

IToolBar::Location IToolBar::locationAt(IFrameExtension::Location side)
{
    return static_cast<Location>(std::ranges::find(sides, side) - std::begin(sides));
}

void IToolBar::dock()
{
    lieAlong(place);
    side = containerOfSide();
    if (!side)
        side = createContainer(frame());
    setParent(side.get());
    positionBehindSiblings();
    side->setLayoutChanged(layoutNeeded | layoutWhenVisible);
}

// Also called by a container that moves to another side with its bars, which is why it sets the
// place itself. The windows are fitted again because too wide ones are hidden only while the bar
// is vertical.
void IToolBar::lieAlong(Location location)
{
    place = location;
    const bool isVertical = location == leftOfClient || location == rightOfClient;
    setDeckOrientation(isVertical ? vertical : horizontal);
    setMargin(isVertical ? verticalMargin : ISize(verticalMargin.height(), verticalMargin.width()));
    setLayoutChanged(newLayout);
    refreshWindowFit();
}

std::shared_ptr<IToolBarContainer> IToolBar::containerOfSide() const
{
    for (const IToolBar* other : frame()->toolBarList())
        if (other != this && other->place == place && other->side)
            return other->side;
    return nullptr;
}

std::shared_ptr<IToolBarContainer> IToolBar::createContainer(IFrameWindow* frame)
{
    if (!isDocked())
        return nullptr;
    auto container = std::make_shared<IToolBarContainer>(place, frame, sides[place]);
    if (hasBidiSettings(*frame))
        IBidiSettings(*frame).apply(*container);
    return container;
}

IToolBarContainer* IToolBar::container() const
{
    const_cast<IToolBar*>(this)->attachToFrame();
    return side.get();
}

// Without a neighbour at its side it starts a row of its own behind all others.
void IToolBar::goBehind(const IWindowHandle& neighbour)
{
    if (!side)
        return;
    if (neighbour != handle() && WinQueryWindow(neighbour, QW_PARENT) == side->handle())
        disableGroup().positionBehindSibling(neighbour);
    else
        enableGroup().positionBehindSiblings();
    side->setLayoutChanged(layoutNeeded | layoutWhenVisible);
}

void IToolBar::goBefore(IToolBar* neighbour)
{
    const IFrameWindow* const frame = this->frame();
    if (!side || neighbour == this || !frame || !contains(frame->toolBarList(), neighbour) ||
        neighbour->side != side)
        return;
    // Two moves do it: the bar goes behind its neighbour, and the neighbour then behind the bar.
    // With A B C, putting C before B leaves A B C at first and then gives A C B. If the neighbour
    // started a row, the bar now starts it instead.
    enableGroup(neighbour->isGroup());
    neighbour->disableGroup();
    positionBehindSibling(neighbour->handle());
    neighbour->positionBehindSibling(handle());
    side->setLayoutChanged(layoutNeeded | layoutWhenVisible);
}

// ---- Floating

std::unique_ptr<IToolBarFrame> IToolBar::createFloatingFrame(IFrameWindow* frame)
{
    static constexpr unsigned long floatingFrameId = 1000;
    auto newFrame = std::make_unique<IToolBarFrame>(floatingFrameId, frame);
    if (hasBidiSettings(*frame))
        IBidiSettings(*frame).apply(*newFrame);
    return newFrame;
}

void IToolBar::floatFreely()
{
    refreshWindowFit();
    ownFrame = createFloatingFrame(frame());
    ownFrame->setTitle(title);
    setOwner(ownFrame.get());
    ownFrame->setClient(this);
    // Fitting comes before placing, because it may lower the frame's origin to hold the upper left
    // corner, which would spoil a position set earlier.
    fitFloatingFrame();
    setFloatingPosition(framePosition);
    ownFrame->show().positionOnSiblings();
}

void IToolBar::floatAt(const IPoint& pointOnDesktop)
{
    // Set first in either case: a bar that floats already is moved at once and setLocation() then
    // has nothing to do, while for a docked one park() finds no floating frame and keeps this
    // position for floatFreely().
    setFloatingPosition(mapPoint(pointOnDesktop, desktopWindow()->handle(), frameHandle));
    setLocation(floating);
}

// Its upper left corner stays in place.
void IToolBar::fitFloatingFrame()
{
    const IWindowWatch self(*this);
    const ISize needed = expanded ? minimumSize() : ISize(size().width(), 0);
    if (self.isGone() || !ownFrame) // who was asked may have ended it
        return;
    const ISize newSize = ownFrame->frameRectFor(IRectangle(needed)).size();
    const IRectangle before = ownFrame->rect();
    // Where coordinates count upwards, the origin is the lower corner and has to go down by the
    // growth: bottom 100 and height 50 become 80 and 70, so the top stays at 150. Counted from the
    // top, the origin is the corner that stays.
    const long growth = newSize.height() - before.height();
    const bool isMeasuredFromTop = ICoordinateOrigin::isConversionNeeded();
    ownFrame->moveSizeTo(
        {before.bottomLeft() - IPoint(0, isMeasuredFromTop ? 0 : growth), newSize});
}

IToolBar& IToolBar::setFloatingPosition(const IPoint& position)
{
    framePosition = position;
    if (ownFrame)
        ownFrame->moveTo(mapPoint(position, frameHandle, desktopWindow()->handle()));
    return *this;
}

IPoint IToolBar::floatingPosition() const
{
    if (!ownFrame || !ownFrame->isValid() || !frame())
        return framePosition;
    return mapPoint(ownFrame->position(), desktopWindow()->handle(), frameHandle);
}

IToolBar& IToolBar::setFloatingTitle(const char* newTitle)
{
    title = newTitle;
    if (ownFrame)
        ownFrame->setTitle(title);
    return *this;
}
IToolBar& IToolBar::setFloatingTitle(const IResourceId& newTitle)
{
    return setFloatingTitle(newTitle.resourceLibrary().loadString(newTitle));
}

IToolBarFrame* IToolBar::floatingFrame() const
{
    const_cast<IToolBar*>(this)->attachToFrame();
    return ownFrame.get();
}

// ---- The windows in it

IWindow* IToolBar::windowOf(const Member& member) const
{
    // An entry counts only while its window still has the expected parent: this bar, or the object
    // window if it was hidden as too wide. Windows that ended or were given another parent drop
    // out of windows() though their entry is still listed.
    IWindow* const window = windowWithHandle(member.window);
    const IWindow* const usual = member.isTooWide ? objectWindow() : this;
    return window && window->parent() == usual ? window : nullptr;
}

std::vector<IWindow*> IToolBar::windows() const
{
    std::vector<IWindow*> own;
    for (const Member& member : members)
        if (IWindow* window = windowOf(member))
            own.push_back(window);
    return own;
}

static void setGroup(IWindow& window, bool startsGroup)
{
    static constexpr unsigned long group = IControl::group.windowBits();
    const unsigned long style = window.style();
    window.setStyle(startsGroup ? style | group : style & ~group);
}

// The first window of a group starts it.
void IToolBar::joinGroup(IWindow& window)
{
    // The window must already be in the list. Before a window that starts a group it takes over
    // that start; before another it joins the middle; at the end it joins the last group, and
    // starts one only if it is alone.
    IWindow* const next = elementAfter(windows(), &window);
    const bool isFirst = next ? next->isGroup() : windows().front() == &window;
    setGroup(window, isFirst);
    if (next && isFirst)
        setGroup(*next, false);
}

// The window after it starts its group from now on.
void IToolBar::release(const IWindow& window)
{
    // Has to run while the window is still listed and has its old parent, or its successor could
    // not be found. For a newcomer there is no successor and nothing to erase, so take() can call
    // it either way.
    if (IWindow* next = elementAfter(windows(), &window); next && window.isGroup())
        setGroup(*next, true);
    std::erase_if(members, [&](const Member& member) { return member.window == window.handle(); });
}

void IToolBar::take(IWindow& window, const IWindow* next)
{
    attachToFrame();
    if (next == &window)
        next = elementAfter(windows(), next);
    const IWindowHandle follower = next ? next->handle() : IWindowHandle();
    release(window);
    window.setParent(this);
    // The null handle of a missing follower is not in the list, so the window goes to the end. The
    // old entry was released above, so none is listed twice.
    members.insert(std::ranges::find(members, follower, &Member::window), {window.handle()});
}

static unsigned long messageFor(IToolBar::ButtonView view)
{
    // Relies on the messages for bitmap, text and both having consecutive numbers in the order of
    // ButtonView; IToolBarButtonDrawHandler subtracts in the same way.
    return TBM_SHOWBITMAP + static_cast<unsigned long>(view);
}

// The window hears how it is to look and what the user may do with it.
IToolBar& IToolBar::settleIn(const IWindow& window)
{
    const IWindowWatch self(*this);
    const IWindowHandle added = window.handle();
    added.sendEvent(messageFor(buttonView()));
    if (!self.isGone() && isDragDropEnabled())
        added.sendEvent(TBM_REQUEST, TBR_ALLOWDRAG);
    if (self.isGone())
        return *this;
    refreshWindowFit();
    setLayoutChanged(newLayout);
    return *this;
}

IToolBar& IToolBar::insert(IWindow* window, const IWindow* next, Boolean startGroup)
{
    take(*window, next);
    if (startGroup)
        setGroup(*window, true);
    else
        joinGroup(*window);
    return settleIn(*window);
}

IToolBar& IToolBar::addAsFirst(IWindow* window, Boolean startGroup)
{
    return insert(window, firstOf(windows()), startGroup);
}
IToolBar& IToolBar::addAsLast(IWindow* window, Boolean startGroup)
{
    return insert(window, nullptr, startGroup);
}
IToolBar& IToolBar::addBefore(IWindow* window, IWindow* reference, Boolean startGroup)
{
    return insert(window, reference, startGroup);
}
IToolBar& IToolBar::addAfter(IWindow* window, IWindow* reference, Boolean startGroup)
{
    // With A B C, adding B after A finds B itself as the next one, which take() replaces with C,
    // so B stays. A reference that is not in the bar means the end.
    take(*window, elementAfter(windows(), reference));
    // joinGroup() would not do here: behind the last window of a group it would put the new one at
    // the start of the next group.
    setGroup(*window, startGroup);
    return settleIn(*window);
}

IToolBar& IToolBar::remove(IWindow* window)
{
    // The window is not ended, only parked under the object window. One that is not in the bar is
    // left alone, so the move functions also work for newcomers.
    if (!contains(windows(), window))
        return *this;
    release(*window);
    window->setParent(objectWindow());
    setLayoutChanged(newLayout);
    return *this;
}

static void requireOther(const IWindow* window, const IWindow* reference, const char* function)
{
    if (window == reference)
        IException::assertParameter("window != referenceWindow", {"itbar", function, __LINE__});
}

IToolBar& IToolBar::moveAsFirst(IWindow* window, Boolean startGroup)
{
    return remove(window).addAsFirst(window, startGroup);
}
IToolBar& IToolBar::moveAsLast(IWindow* window, Boolean startGroup)
{
    return remove(window).addAsLast(window, startGroup);
}
IToolBar& IToolBar::moveAfter(IWindow* window, IWindow* reference, Boolean startGroup)
{
    requireOther(window, reference, "IToolBar::moveAfter(IWindow*,IWindow*,IBase::Boolean)");
    return remove(window).addAfter(window, reference, startGroup);
}
IToolBar& IToolBar::moveBefore(IWindow* window, IWindow* reference, Boolean startGroup)
{
    requireOther(window, reference, "IToolBar::moveBefore(IWindow*,IWindow*,IBase::Boolean)");
    return remove(window).addBefore(window, reference, startGroup);
}

// Width matters only where it takes room from the client. One that is just as wide as allowed stays
// where it is.
IToolBar& IToolBar::refreshWindowFit()
{
    static constexpr long widest = defaultWidthLimit();
    const bool hidesWide = isWideWindowHidingEnabled() && deckOrientation() == vertical;
    const IWindowWatch self(*this);
    IWindowHandle previous = WINDOW_TOP;
    // Asking for a size may run handlers that add or remove windows, so the loop goes over a copy
    // and looks each entry up again before changing it.
    for (const Member& each : std::vector(members)) {
        IWindow* const window = windowOf(each);
        const long width = window && hidesWide ? window->minimumSize().width() : 0;
        if (self.isGone()) // who was asked may have ended it
            return *this;
        const auto member = std::ranges::find(members, each.window, &Member::window);
        if (member == members.end() || !windowOf(*member))
            continue;
        // If the limit were 100, a width of 101 hides a window and 99 brings it back, while at 100
        // it keeps its state. When hiding is off the width counts as 0, which brings back what was
        // hidden.
        const bool isTooWide = member->isTooWide ? width >= widest : width > widest;
        if (std::exchange(member->isTooWide, isTooWide) != isTooWide)
            window->setParent(isTooWide ? objectWindow() : this);
        if (isTooWide)
            continue;
        window->positionBehindSibling(previous);
        previous = window->handle();
    }
    return *this;
}

// ---- Its look

void IToolBar::tellWindows(unsigned long message, unsigned long parameter) const
{
    for (const Member& member : std::vector(members)) // each may end others
        if (const IWindow* window = windowOf(member))
            window->sendEvent(message, parameter);
}

IToolBar& IToolBar::setButtonView(ButtonView view)
{
    static constexpr Style styles[] = {bitmapView, textView, bitmapAndTextView};
    if (static_cast<unsigned>(view) >= std::size(styles))
        return *this;
    // Changed before the windows are told, so that one that asks buttonView() in reply hears the
    // new view.
    changeExtendedStyle((extendedStyle() & ~views) | styles[view].extendedBits());
    const IWindowWatch self(*this);
    tellWindows(messageFor(view));
    if (self.isGone())
        return *this;
    refreshWindowFit();
    setLayoutChanged(newLayout);
    return *this;
}

IToolBar::ButtonView IToolBar::buttonView() const
{
    const unsigned long style = extendedStyle();
    if (style & bitmapView.extendedBits())
        return bitmapOnly;
    return style & textView.extendedBits() ? textOnly : bitmapAndText;
}

IToolBar& IToolBar::setExpanded(Boolean expand)
{
    if (std::exchange(expanded, expand) == expand)
        return *this;
    if (ownFrame)
        ownFrame->showExpanded(expand);
    // This also fits the floating frame, which goes by the expanded flag, so the flag has to be
    // set before.
    setLayoutChanged(newLayout);
    return *this;
}
IToolBar& IToolBar::collapse() { return setExpanded(false); }

IToolBar& IToolBar::enableDragDrop(Boolean enable)
{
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
    if (switchExtendedStyle(hideWideWindows.extendedBits(), enable)) {
        refreshWindowFit();
        setLayoutChanged(newLayout);
    }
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
    ISetCanvas::setLayoutChanged(flags, flagsToClear);
    if (ownFrame && ownFrame->isValid() && flags & (minimumSizeChanged | childMinimumSizeChanged))
        fitFloatingFrame();
    return *this;
}

// Without windows it has room for one bitmap.
ISize IToolBar::calcMinimumSize() const
{
    if (!expanded)
        return {};
    // Windows hidden as too wide are not children, so a bar holding only those counts as empty.
    // With borders of one pel it then measures the bitmap plus 15 by 21: the gap of 10 by 16 and
    // five borders each way.
    if (findChild(*this, [](const IWindowHandle&) { return true; }))
        return ISetCanvas::calcMinimumSize();
    static constexpr long edges = 5;
    static constexpr ISize gap(10, 16);
    return IToolBarButton::standardBitmapSize() + gap +
           ISize(edges * WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER),
                 edges * WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER));
}

// ---- The cursors

IBase::Boolean IToolBar::WindowCursor::setToFirst()
{
    current = firstOf(toolBar.windows());
    return current;
}
IBase::Boolean IToolBar::WindowCursor::setToNext()
{
    // After the current window has left the bar this ends the walk with null, so step on before
    // removing a window.
    current = elementAfter(toolBar.windows(), current);
    return current;
}
IBase::Boolean IToolBar::WindowCursor::isValid() const
{
    return contains(toolBar.windows(), current);
}

IBase::Boolean IToolBar::FrameCursor::setToFirst()
{
    current = firstOf(frame->toolBarList());
    return current;
}
IBase::Boolean IToolBar::FrameCursor::setToNext()
{
    current = elementAfter(frame->toolBarList(), current);
    return current;
}
IBase::Boolean IToolBar::FrameCursor::isValid() const
{
    return contains(frame->toolBarList(), current);
}

IWindow* IToolBar::windowAt(const WindowCursor& cursor) const
{
    if (&cursor.toolBar != this)
        throwCursorInvalid(cursorNotForThisText, "itbar", __LINE__);
    if (!cursor.isValid())
        IException::throwLibraryError(
            3, {"itbar", "IToolBar::windowAt(const WindowCursor&) const", __LINE__},
            IException::invalidParameter);
    return cursor.current;
}

IToolBar* IToolBar::toolBarAt(const FrameCursor& cursor)
{
    if (!cursor.isValid())
        IException::throwLibraryError(3, {"itbar", "IToolBar::toolBarAt(const FrameCursor&)", 2562},
                                      IException::invalidParameter);
    return cursor.current;
}
