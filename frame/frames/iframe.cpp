// The life of a frame window, its parts and its client.
#include "iframe.hpp"
#include "classnotification.h"
#include "colorareas.h"
#include "defaultstyle.h"
#include "iapp.hpp"
#include "icolor.hpp"
#include "icoordsy.hpp"
#include "ierrinfo.hpp"
#include "iexcept.hpp"
#include "iframe_data.h"
#include "iframhdr.hpp"
#include "irecohdr.hpp"
#include "ithread.hpp"
#include "librarymessages.h"
#include "platform/graphics/errors.h"
#include "platform/window/dialogs.h"
#include "platform/window/namedbits.h"
#include "styleflags.h"
#include "windowwatch.h"
#include <atomic>

DEFAULT_STYLE(IFrameWindow)

static constinit std::atomic<IWindow::SiblingOrder> ordering = IWindow::onTopOfSiblings;

// The default argument of create() asks this at each call, so a change reaches frames created
// afterwards and not those that exist. The value is atomic, hence threads can read and set it
// without a lock.
IWindow::SiblingOrder IFrameWindow::defaultOrdering() { return ordering; }
void IFrameWindow::setDefaultOrdering(SiblingOrder order) { ordering = order; }

IFrameWindow::IFrameWindow(const IResourceId& id, const Style& style)
    : IFrameWindow(nullptr, id, style)
{}

IFrameWindow::IFrameWindow(const char* title, const IResourceId& id, const Style& style)
    : frameData(std::make_shared<IFrameWindowData>())
{
    initialize(id, style, nullptr, nullptr, nullptr, title);
}

IFrameWindow::IFrameWindow(const IResourceId& id, IWindow* parent, IWindow* owner,
                           const IRectangle& initialRectangle, const Style& style,
                           const char* title)
    : frameData(std::make_shared<IFrameWindowData>())
{
    initialize(id, style, parent, owner, &initialRectangle, title);
}

IFrameWindow::IFrameWindow(const Style& style, const IResourceId& id)
    : IFrameWindow(nullptr, id, style)
{}

IFrameWindow::IFrameWindow(unsigned long id, FrameSource source)
    : IFrameWindow(IResourceId(id), nullptr, nullptr, source)
{}

IFrameWindow::IFrameWindow(const IResourceId& id, IWindow* owner, FrameSource source)
    : IFrameWindow(id, nullptr, owner, source)
{}

IFrameWindow::IFrameWindow(const IResourceId& id, IWindow* parent, IWindow* owner,
                           FrameSource source)
    : frameData(std::make_shared<IFrameWindowData>())
{
    tryToLoadDialog(id, parent, owner, source);
}

IFrameWindow::IFrameWindow(const IWindowHandle& frame)
    : frameData(std::make_shared<IFrameWindowData>())
{
    setAutoDestroyWindow(false);
    // A frame without a child that has the id FID_CLIENT is taken for a dialog, which decides its
    // default background colours.
    startFrame(frame, !WinWindowFromID(frame, FID_CLIENT));
}

IFrameWindow::~IFrameWindow()
{
    // A modal loop that still runs has nothing left to delete.
    frameData->set(IFrameWindowData::deleteAfterModalLoop, false);
    removeHandler(&IFrameHandler::defaultHandler());
    removeHandler(&IRecoordHandler::defaultHandler());
}

void IFrameWindow::startFrame(const IWindowHandle& frame, Boolean isDialog)
{
    frameData->set(IFrameWindowData::dialogFrame, isDialog);
    // Both handlers are in place before the frame starts to handle events, so that the first event
    // finds them already.
    addHandler(&IRecoordHandler::defaultHandler());
    addHandler(&IFrameHandler::defaultHandler());
    startHandlingEventsFor(frame);
}

unsigned long IFrameWindow::windowStyle(const Style& style)
{
    // The constants have the values of the window system's own bits, so a mask does the whole
    // translation. A new style with another value has to be mapped by hand. dialogBackground,
    // 0x1000, lies outside the mask 0xFFFF89FF and is dropped here; creationFlags() passes it on
    // in another form.
    static_assert(resourceIcon == FS_ICON && resourceAccelerator == FS_ACCELTABLE &&
                  shellPosition == FS_SHELLPOSITION && taskListEntry == FS_TASKLIST &&
                  noByteAlign == FS_NOBYTEALIGN && noMoveWithOwner == FS_NOMOVEWITHOWNER &&
                  systemModal == FS_SYSMODAL && dialogBorder == FS_DLGBORDER &&
                  border == FS_BORDER && sizingBorder == FS_SIZEBORDER &&
                  dbcsStatusArea == FS_DBE_APPSTAT && animated == WS_ANIMATE &&
                  maximized == WS_MAXIMIZED && minimized == WS_MINIMIZED &&
                  windowStyleMask == (0xFFFF0000 | namedBits<FrameStyle>));
    return (style & windowStyleMask).windowBits();
}

unsigned long IFrameWindow::creationFlags(const Style& style)
{
    static_assert(titleBar.extendedBits() == FCF_TITLEBAR &&
                  systemMenu.extendedBits() == FCF_SYSMENU && menuBar.extendedBits() == FCF_MENU &&
                  minimizeButton.extendedBits() == FCF_MINBUTTON &&
                  maximizeButton.extendedBits() == FCF_MAXBUTTON &&
                  verticalScroll.extendedBits() == FCF_VERTSCROLL &&
                  horizontalScroll.extendedBits() == FCF_HORZSCROLL);
    // Extended bits that the system knows by the same value go through unchanged. The styles below
    // need a translation, two of them because they stand in the window half of the style. The
    // class default {0x8808, 0x33} thus gives title bar, system menu and both size buttons from
    // 0x33, and FCF_DBE_APPSTAT from the window bit 0x8000.
    unsigned long flags = style.extendedBits() & namedBits<FrameCreationFlag>;
    if (style & hideButton)
        flags |= FCF_HIDEBUTTON;
    if (style & dialogBackground)
        flags |= FCF_AUTOICON;
    if (style & dbcsStatusArea)
        flags |= FCF_DBE_APPSTAT;
    return flags;
}

unsigned long IFrameWindow::platformStyleBits(const IWindow::Style& style,
                                              Boolean extendedOnly) const
{
    if (!extendedOnly)
        return windowStyle(style);
    // The extended half comes from the object and not from the argument. Its lower bits go through
    // creationFlags(), its upper 16 are added as they are.
    const auto extended = static_cast<uint32_t>(extendedStyle());
    return creationFlags({style.windowBits(), extended}) | (extended & 0xFFFF0000);
}

// One status area serves a frame and the frames in it.
static bool liesInStatusArea(IWindow* window)
{
    // Climbs to the nearest frame, which may be the given window itself. Without a parent, or when
    // the desktop is reached first, the answer is no, and creationOf() leaves the flag for a
    // status area in place.
    while (window && window != IWindow::desktopWindow() && !window->isFrameWindow())
        window = window->parent();
    return window && window != IWindow::desktopWindow() && window->style() & FS_DBE_APPSTAT;
}

static FrameCreation creationOf(const IResourceId& id, unsigned long flags, IWindow* parent)
{
    FrameCreation creation;
    creation.flags = liesInStatusArea(parent) ? flags & ~FCF_DBE_APPSTAT : flags;
    creation.module = id.resourceLibrary().handle();
    creation.resource = id;
    return creation;
}

// Made hidden and in its normal place: the rest follows when the object is ready for it.
void IFrameWindow::initialize(const IResourceId& id, const Style& style, IWindow* parent,
                              IWindow* owner, const IRectangle* initialRectangle, const char* title)
{
    // These bits are held back from the creation. takeInitialState() carries out the first three
    // by calls, and the shell position is replaced by the rectangle from nextShellRect().
    static constexpr unsigned long laterBits =
        WS_VISIBLE | WS_MINIMIZED | WS_MAXIMIZED | FS_SHELLPOSITION;
    // Has to come before platformStyleBits(), which reads these bits back from the object. It also
    // comes before the early return, so a derived class that makes its window later finds them.
    setExtendedStyle(extendedStyle() | style.extendedBits());
    if (style & deferCreation)
        return;
    IThread::current().initializeGUI();

    const FrameCreation creation = creationOf(id, platformStyleBits(style, true), parent);
    // shellPosition wins over a rectangle that was passed. The pointer is tested and not the
    // rectangle, so an empty one counts as a place, too, and the frame keeps that size.
    const bool isPlaced = initialRectangle && !(style & shellPosition);
    IString text = title;
    // Only a null title is looked up by the resource id; an empty one stays empty.
    if (!title && style & titleBar)
        text = id.resourceLibrary().tryToLoadString(id);
    // While a constructor of IFrameWindow runs, this virtual call ends in IFrameWindow::create(),
    // even if a derived class overrides it.
    create(id, text, platformStyleBits(style) & ~laterBits, className(CLASS_FRAME),
           (parent ? parent : desktopWindow())->handle(), owner ? owner->handle() : IWindowHandle(),
           isPlaced ? *initialRectangle : nextShellRect(), &creation);
    // Remembered so that makeRoomForClient() can tell later whether somebody has changed the size
    // since. For a placed frame it stays empty, which switches the growing off.
    if (!isPlaced)
        frameData->givenSize = size();
    takeInitialState(style);
}

void IFrameWindow::takeInitialState(const Style& style)
{
    // The mark makes the first show() lay out the parts. Showing comes last below, when the frame
    // already has its colours and its state. With both minimized and maximized set, minimized
    // wins.
    frameData->set(IFrameWindowData::formatPending);
    if (style & dialogBackground) {
        resetBackgroundColor();
        resetDisabledBackgroundColor();
    }
    if (style & minimized)
        minimize();
    else if (style & maximized)
        maximize();
    if (style & visible)
        show();
}

IWindowHandle IFrameWindow::create(unsigned long id, const char* text, unsigned long style,
                                   const char* windowClass, const IWindowHandle& parent,
                                   const IWindowHandle& owner, const IRectangle& initialRectangle,
                                   const void* controlData, const void* presentationParameters,
                                   SiblingOrder order)
{
    // Done here as well as in initialize(), since a derived class that deferred the creation calls
    // this directly.
    IThread::current().initializeGUI();
    const IWindowHandle frame =
        IWindow::create(id, text, style, windowClass, parent, owner, initialRectangle, controlData,
                        presentationParameters, order);
    startFrame(frame, false);
    return frame;
}

void IFrameWindow::tryToLoadDialog(const IResourceId& id, IWindow* parent, IWindow* owner,
                                   FrameSource source)
{
    static constexpr IExceptionLocation location = IExceptionLocation::in(
        "iframe", "IFrameWindow::tryToLoadDialog(const IResourceId&,IWindow*,IWindow*,FrameSource)",
        0);
    // The range test relies on dialogResource being the first enumerator and tryDialogResource the
    // last. A new one belongs between them, or the test has to change.
    if (source < dialogResource || tryDialogResource < source)
        IException::throwLibraryError(LibraryMessage::notPossible, location,
                                      IException::invalidParameter);
    IThread::current().initializeGUI();
    if (source == noDialogResource)
        return initialize(id, defaultStyle(), parent, owner);

    const IWindowHandle dialog = WinLoadDlg(
        (parent ? parent : desktopWindow())->handle(), owner ? owner->handle() : IWindowHandle(),
        WinDefDlgProc, id.resourceLibrary().handle(), id, nullptr);
    if (dialog)
        return startFrame(dialog, true);
    const IGUIErrorInfo error("ILOADDLG");
    // Only tryDialogResource goes on to an ordinary frame, and only when there is no such
    // template. One that exists but can't be loaded throws in either case, so a damaged resource
    // doesn't pass for a missing one.
    if (source == dialogResource || error.errorId() != WINERR_RESOURCE_NOT_FOUND)
        IException::throwError(error, location, IException::accessError, IException::recoverable,
                               IException::windowSystemGroup);
    initialize(id, defaultStyle(), parent, owner);
}

void IFrameWindow::close() { postEvent(WM_CLOSE); }

IFrameWindow& IFrameWindow::setDestroyOnClose(Boolean destroy)
{
    frameData->set(IFrameWindowData::destroysOnClose, destroy);
    return *this;
}
IBase::Boolean IFrameWindow::willDestroyOnClose() const
{
    return frameData->has(IFrameWindowData::destroysOnClose);
}

// ---- The client

IWindowHandle IFrameWindow::clientHandle() const { return WinWindowFromID(handle(), FID_CLIENT); }

IWindow* IFrameWindow::client() const
{
    const IWindowHandle client = clientHandle();
    return client ? windowWithHandle(client, true) : nullptr;
}

IFrameWindow& IFrameWindow::setClient(IWindow* newClient)
{
    if (newClient == this)
        IException::assertParameter(
            "newClient != this",
            IExceptionLocation::in("iframe", "IFrameWindow::setClient(IWindow*)"));
    // Replacing the client moves the focus, and a handler that hears of it may delete this frame.
    // The watch tells that without touching the object. For the same client only the layout is
    // done again.
    const IWindowWatch self(*this);
    if (clientHandle() != (newClient ? newClient->handle() : IWindowHandle()))
        replaceClient(newClient);
    if (!self.isGone())
        reformat();
    return *this;
}

// The former client stays alive, out of sight. Who hears that it loses the focus may delete both.
// The frame itself has the focus when there was nobody to take it, as after the end of a client.
void IFrameWindow::replaceClient(IWindow* newClient)
{
    const IWindowHandle former = clientHandle();
    const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
    const bool hadFocus = focus && (focus == handle() || WinIsChild(focus, former));
    // Both objects are looked up by address before they are used again. A null client is tested
    // ahead of this, as the frame then simply stays without one.
    const auto isOver = [&] { return !isWindowObject(this) || !isWindowObject(newClient); };
    if (isVisible())
        disableUpdate();
    // The frame takes the focus before the former client leaves, so the focus doesn't go out of
    // sight with it.
    if (hadFocus)
        setFocus();
    if (former)
        WinSetParent(former, WINDOW_OBJECT, false);
    if (!newClient || isOver())
        return;
    newClient->setParent(this);
    if (isOver())
        return;
    // clientHandle() finds the client by this id alone. The former one keeps the same id, so it
    // must have left the frame before the new one gets it.
    newClient->setId(FID_CLIENT);
    // A minimized frame keeps the focus itself and doesn't hand it to a client that isn't to be
    // seen.
    if (hadFocus && !isMinimized())
        newClient->setFocus();
}

// It hears nothing when a window around it that was hidden shows.
void IFrameWindow::reformat()
{
    frameData->set(IFrameWindowData::formatPending);
    // A hidden frame only keeps the mark; its next show() acts on it.
    if (style() & WS_VISIBLE)
        show();
}

IFrameWindow& IFrameWindow::updateFormat()
{
    static constexpr unsigned long allParts = 0xFFFFFFFF;
    if (frameData->has(IFrameWindowData::formatPending)) {
        // Cleared before the event is sent: a change made during the layout sets the mark anew and
        // isn't lost, and a nested call without such a change does nothing.
        frameData->set(IFrameWindowData::formatPending, false);
        sendEvent(WM_UPDATEFRAME, allParts);
    }
    return *this;
}

// A frame whose size is nobody's wish comes up large enough for its client, and wide enough for
// what lies above and below that, if there is room.
void IFrameWindow::makeRoomForClient()
{
    // Taking the size out empties it, so this happens once at most, even if the program's code
    // shows the frame again from within minimumSize().
    const ISize given = std::exchange(frameData->givenSize, ISize());
    const IWindowWatch self(*this);
    // The frame stays as it is if it was given a rectangle, has been through here before, has
    // another size by now, or has no client.
    const IWindow* const inside = given == ISize() || size() != given ? nullptr : client();
    ISize least = inside ? inside->minimumSize() : ISize(); // the program may reckon it
    if (!inside || self.isGone())
        return;
    if (extensionList())
        for (const IFrameExtension* extension : *extensionList()) {
            if (extension->location() != aboveClient && extension->location() != belowClient)
                continue;
            // Only the width counts, as the height 0 never raises the maximum. A client of 300 by
            // 200 below a tool bar 420 wide asks for 420 by 200.
            least = least.maximum({extension->window()->minimumSize().width(), 0});
            // The list belongs to the frame, so the loop must end before it steps on if
            // minimumSize() led to the frame's deletion.
            if (self.isGone())
                return;
        }
    const PelRect room = workAreaOf(handle());
    const ISize whole(room.right - room.left, room.top - room.bottom);
    // What the client needs is cut to the work area, then the larger of that and the present size
    // is taken, so the frame never shrinks. With 640 by 400 given, 500 by 600 needed and a room of
    // 1280 by 800, it becomes 640 by 600.
    const ISize needed = frameRectFor({IPoint(), least}).size().minimum(whole);
    const PelSize wanted = ISize(given.maximum(needed)).asSIZEL();
    WindowPosition now{};
    WinQueryWindowPos(handle(), &now);
    // Native positions count from the lower edge, so y goes down by what the height gains, and the
    // upper edge is kept. A frame at y 300 that grows from 400 to 600 asks for y 100: its top is
    // at 700 before and after. placeInRoom() has the last word on the place.
    const PelPoint at = placeInRoom(room, {now.x, now.y + now.cy - wanted.cy}, wanted);
    WinSetWindowPos(handle(), 0, at.x, at.y, wanted.cx, wanted.cy, POS_MOVE | POS_SIZE);
}

IFrameWindow& IFrameWindow::show(Boolean show)
{
    // Size, layout and showing follow in this order, so that the parts are laid out for the final
    // size before the frame is seen. The first two can run the program's code, hence the watch is
    // asked after each. Hiding goes straight to the last step.
    const IWindowWatch self(*this);
    if (show)
        makeRoomForClient(); // before a notebook takes the size of its page for what it needs
    if (show && !self.isGone())
        updateFormat();
    if (!self.isGone())
        IWindow::show(show);
    return *this;
}

IFrameWindow& IFrameWindow::moveSizeToClient(const IRectangle& clientRectangle)
{
    moveSizeTo(frameRectFor(clientRectangle));
    return *this;
}

IRectangle IFrameWindow::clientRectFor(const IRectangle& frameRectangle) const
{
    PelRect rectangle = ICoordinateOrigin::toNative(frameRectangle, parentSize()).asRECTL();
    // The last argument gives the direction: true reckons the client from the frame, false in
    // frameRectFor() the frame from the client. Both work in the parent's coordinates. A failure
    // gives an empty rectangle here, while frameRectFor() throws.
    if (!WinCalcFrameRect(handle(), &rectangle, true))
        return {};
    return ICoordinateOrigin::toApplication(rectangle, parentSize());
}

IRectangle IFrameWindow::frameRectFor(const IRectangle& clientRectangle) const
{
    PelRect rectangle = ICoordinateOrigin::toNative(clientRectangle, parentSize()).asRECTL();
    if (!WinCalcFrameRect(handle(), &rectangle, false))
        IException::throwGUIError(
            "WinCalcFrameRect",
            IExceptionLocation::in("iframe",
                                   "IFrameWindow::frameRectFor(const IRectangle&) const"));
    return ICoordinateOrigin::toApplication(rectangle, parentSize());
}

// ---- Parts and looks

IWindowHandle IFrameWindow::frameControlHandle(const Style& part) const
{
    // The three button styles lead to the same control, since one window holds them all. The
    // comparison is for equality, so a combination such as titleBar with systemMenu finds nothing
    // and gives an empty handle.
    static constexpr struct
    {
        Style style;
        FramePart id;
    } parts[] = {
        {titleBar, FID_TITLEBAR},
        {systemMenu, FID_SYSMENU},
        {menuBar, FID_MENU},
        {hideButton, FID_MINMAX},
        {minimizeButton, FID_MINMAX},
        {maximizeButton, FID_MINMAX},
        {verticalScroll, FID_VERTSCROLL},
        {horizontalScroll, FID_HORZSCROLL},
    };
    for (const auto& known : parts)
        if (known.style == part)
            return WinWindowFromID(handle(), known.id);
    return {};
}

IBase::Boolean IFrameWindow::isDialog() const { return windowUShort(QWS_FLAGS) & FF_DIALOGBOX; }
const std::vector<IToolBar*>& IFrameWindow::toolBarList() const { return frameData->toolBars; }

IPointerHandle IFrameWindow::icon() const { return sendEvent(WM_QUERYICON).word(); }

IFrameWindow& IFrameWindow::setIcon(const IPointerHandle& icon)
{
    sendEvent(WM_SETICON, icon.value());
    frameData->icon = icon;
    return *this;
}

IFrameWindow& IFrameWindow::setIcon(const IResourceId& icon)
{
    const bool isShared = !(style() & resourceIcon.windowBits());
    return setIcon(icon.resourceLibrary().loadIcon(icon, isShared));
}
IFrameWindow& IFrameWindow::setIcon(unsigned long icon) { return setIcon(IResourceId(icon)); }

static IGUIColor backgroundOf(bool isDialog)
{
    return IGUIColor(isDialog ? IColor::dialogBackground : IColor::windowBackground);
}

IColor IFrameWindow::backgroundColor() const
{
    // Either sign is enough for a dialog's colour: the mark that startFrame() has set, or the flag
    // on the window itself. A wrapped frame without a client may have only the mark.
    return color(PP_BACKGROUND,
                 backgroundOf(frameData->has(IFrameWindowData::dialogFrame) || isDialog()));
}

IColor IFrameWindow::disabledBackgroundColor() const
{
    return color(PP_DISABLED_BACKGROUND,
                 backgroundOf(frameData->has(IFrameWindowData::dialogFrame) || isDialog()));
}

IFrameWindow& IFrameWindow::resetBackgroundColor()
{
    // Sets the dialog colour outright, whatever kind of frame this is. takeInitialState() relies
    // on that for the style dialogBackground.
    setBackgroundColor(backgroundOf(true));
    return *this;
}

IFrameWindow& IFrameWindow::resetDisabledBackgroundColor()
{
    setDisabledBackgroundColor(backgroundOf(true));
    return *this;
}

// The entries stand in the order of the enumeration ColorArea: active has the value 4, and
// activeArea is the fifth entry. Whoever adds an area keeps the two in step.
static constexpr AreaColor colorAreas[] = {
    backgroundArea, foregroundArea, shadowArea, disabledBackgroundArea,
    activeArea,     inactiveArea,   borderArea};

IColor IFrameWindow::color(ColorArea area) const
{
    return colorOf(*this, area, colorAreas, "IFrameWindow::color(ColorArea) const", "ibappobs");
}
IFrameWindow& IFrameWindow::setColor(ColorArea area, const IColor& color)
{
    setColorOf(*this, area, colorAreas, color, "IFrameWindow::setColor(ColorArea,const IColor&)",
               "ibappobs");
    return *this;
}

IFrameWindow& IFrameWindow::enableNotification(Boolean enable)
{
    return enableNotificationOf(*this, enable);
}
