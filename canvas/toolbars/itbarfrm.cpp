#include "itbarfrm.hpp"
#include "iapp.hpp"
#include "icmdhdr.hpp"
#include "iframhdr.hpp"
#include "itbar_dragging.h"
#include "itbar_messages.h"
#include "platform/window/frames.h"
#include "resources/panelres/pictures.h"
#include "screenscale.h"
#include "smallfont.h"

// Also the width of the buttons in it.
static int32_t titleHeight() { return static_cast<int32_t>(scaled(19)); }

// How much lower the title bar is than that of other frames.
static long titleReduction()
{
    return WinQuerySysValue(WINDOW_DESKTOP, SV_CYTITLEBAR) - titleHeight();
}

class IToolBarFrameHandler : public IFrameHandler
{
public:
    static IToolBarFrameHandler& instance()
    {
        static IToolBarFrameHandler& handler = *new IToolBarFrameHandler;
        return handler;
    }
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    Boolean closed(IFrameEvent& event) override;
    Boolean command(ICommandEvent& event) override;
    Boolean format(IFrameFormatEvent& event) override;
    Boolean calcRect(IFrameEvent& event) override;
};

// The title bar moves the tool bar, which may lead it to a side of the owner. A frame that was
// minimized takes up what the tool bar needs by now.
IBase::Boolean IToolBarFrameHandler::dispatchHandlerEvent(IEvent& event)
{
    const auto toolBar = [&] { return static_cast<IToolBarFrame*>(event.window())->toolBar(); };
    switch (event.eventId()) {
    case WM_TRACKFRAME:
        if (!toolBar() || !toolBar()->isDragDropEnabled())
            return false;
        event.setResult(IToolBarDrag(*toolBar()).run());
        return true;
    case WM_UPDATEFRAME:
        if (toolBar())
            toolBar()->setLayoutChanged(IWindow::minimumSizeChanged);
        return false;
    case WM_CONTROLPOINTER: // over a button: the program's frame may have help for it
        if (!event.window()->owner() ||
            WinWindowFromID(event.handle(), event.parameter1().lowHalf()))
            return false;
        event.setResult(event.window()->owner()->sendEvent(event));
        return true;
    default:
        return IFrameHandler::dispatchHandlerEvent(event);
    }
}

IBase::Boolean IToolBarFrameHandler::closed(IFrameEvent& event)
{
    const bool isClosedByUser = event.eventId() != WM_DESTROY;
    IToolBar* const toolBar = static_cast<IToolBarFrame*>(event.frame())->toolBar();
    if (!toolBar)
        return false;
    if (!isClosedByUser)
        return true;
    toolBar->postEvent(TBM_REQUEST, TBR_HIDE); // this frame goes then, and is still at work
    if (IWindow* owner = event.frame()->owner())
        owner->setFocus();
    return true;
}

// Those of the tool bar's buttons are for the program's frame.
IBase::Boolean IToolBarFrameHandler::command(ICommandEvent& event)
{
    auto& frame = static_cast<IToolBarFrame&>(*event.window());
    switch (event.commandId()) {
    case TBF_PIN: {
        const unsigned long loose = IFrameWindow::noMoveWithOwner.windowBits(), now = frame.style();
        frame.setStyle(frame.pinButton.isLatched() ? now & ~loose : now | loose);
        break;
    }
    case TBF_FOLD:
        if (IToolBar* toolBar = frame.toolBar())
            toolBar->setExpanded(!toolBar->isExpanded());
        break;
    default:
        if (IWindow* owner = frame.owner())
            event.setResult(owner->sendEvent(event));
    }
    return true;
}

// The buttons lie in the title bar; one that is too short does without them.
IBase::Boolean IToolBarFrameHandler::format(IFrameFormatEvent& event)
{
    const unsigned long count = defaultProcedure(event);
    auto* const places = reinterpret_cast<WindowPosition*>(event.parameter1().word());
    const IWindowPosRecordArray records(reinterpret_cast<IWindowPosRecord*>(places), count);
    const auto placeOf = [&](FramePart part) -> WindowPosition& {
        return places[records.indexOfId(part)];
    };
    // A folded frame has no room for a higher title bar in the first place.
    WindowPosition &title = placeOf(FID_TITLEBAR), &menu = placeOf(FID_SYSMENU);
    const int32_t lower = title.cy - titleHeight(), narrower = menu.cx - titleHeight();
    for (WindowPosition* place : {&title, &menu}) {
        place->y += lower;
        place->cy -= lower;
    }
    menu.cx -= narrower;
    title.x -= narrower;
    title.cx += narrower;
    if (records.indexOfId(FID_CLIENT) < count)
        placeOf(FID_CLIENT).cy += lower;

    const WindowPosition wholeTitle = title;
    const unsigned long newCount = formatExtensions(event, count);
    if (wholeTitle.cx < 2 * titleHeight()) {
        title = wholeTitle;
        for (unsigned long index = count; index < newCount; ++index)
            places[index].cx = places[index].cy = 0;
    }
    event.setResult(newCount);
    return true;
}

IBase::Boolean IToolBarFrameHandler::calcRect(IFrameEvent& event)
{
    auto& rectangle = *reinterpret_cast<PelRect*>(event.parameter1().word());
    const bool isToClient = event.parameter2().lowHalf();
    event.setResult(defaultProcedure(event));
    rectangle.top += isToClient ? titleReduction() : -titleReduction();
    return true;
}

// ---- The frame

static IResourceId ownBitmap(unsigned long id)
{
    return {id, IApplication::current().resourceLibrary()};
}

static constexpr IToolBarButton::Style buttonStyle =
    IToolBarButton::bitmapView | IButton::noPointerFocus | IWindow::visible;

IToolBarFrame::IToolBarFrame(unsigned long id, IFrameWindow* owner)
    : IFrameWindow(id, nullptr, owner, {}, noMoveWithOwner | border | titleBar | systemMenu),
      titleWindow(this), pinButton(TBF_PIN, this, this, {}, buttonStyle | ICustomButton::latchable),
      foldButton(TBF_FOLD, this, this, {}, buttonStyle)
{
    joinOwner(handle());
    // The buttons beside its title are the pin and the arrow.
    WinDestroyWindow(WinWindowFromID(handle(), FID_MINMAX));
    useSmallFont(titleWindow);
    setBackgroundColor(titleWindow.inactiveColor()); // which the buttons take over
    titleWindow.setStyle(titleWindow.style() | TBS_MIRRORED);
    pinButton.setBitmap(ownBitmap(LibraryPicture::loose))
        .setLatchedBitmap(ownBitmap(LibraryPicture::pinned));
    showExpanded(true);
    IToolBarFrameHandler::instance().handleEventsFor(this);
    for (IWindow* button : {&pinButton, &foldButton})
        addExtension(button, rightOfTitleBar, titleHeight());
}

IToolBarFrame::~IToolBarFrame() { removeHandler(&IToolBarFrameHandler::instance()); }

IToolBarFrame& IToolBarFrame::setTitle(const char* text)
{
    titleWindow.setText(text);
    return *this;
}

IToolBarFrame& IToolBarFrame::setTitle(const IResourceId& text)
{
    return setTitle(text.resourceLibrary().loadString(text));
}

IToolBarFrame& IToolBarFrame::showExpanded(Boolean expanded)
{
    foldButton.setBitmap(ownBitmap(expanded ? LibraryPicture::fold : LibraryPicture::unfold));
    return *this;
}
