#include "icvkeyhd.hpp"
#include "childsearch.h"
#include "handlercalls.h"
#include "icanvas.hpp"
#include "idlgitem.hpp"
#include "iexcept.hpp"
#include "ikeyhdr.hpp"
#include "ivport_focus.h"
#include "ivwrect.hpp"
#include "librarymessages.h"
#include "platform/controls/button.h"
#include "platform/window/dialogs.h"
#include "platform/window/frames.h"

// Posted to a canvas that gains the focus, which goes on to one of its items.
static constexpr unsigned long focusEnters = 0xFFE2;

ICVKeyboardHandler& ICVKeyboardHandler::instance()
{
    static ICVKeyboardHandler& handler = *new ICVKeyboardHandler;
    return handler;
}

ICVKeyboardHandler::ICVKeyboardHandler()
    : ITypedHandler({HANDLER_CALLS_HERE("icvhdr", ICVKeyboardHandler, ICanvas)})
{}

static unsigned long dialogCode(const IWindowHandle& window)
{
    return window.sendEvent(WM_QUERYDLGCODE);
}

static void takeDefault(const IWindowHandle& button)
{
    if (dialogCode(button) & DLGC_DEFAULT)
        button.sendEvent(BM_SETDEFAULT, false);
}

// Whoever is asked for something here may end the canvas, so its handle stands for it.

static IWindowHandle frameDefaultOf(const IWindowHandle& canvas)
{
    const IWindowHandle frame = canvas.sendEvent(WM_QUERYFOCUSCHAIN, CHAIN_FRAME).word();
    return frame ? defaultButtonOf(frame) : 0;
}

IWindowHandle ICVKeyboardHandler::origDefaultButtonHandle(const IWindow* canvas)
{
    if (!canvas)
        IException::assertParameter("canvas != 0", IEXCEPTION_LOCATION());
    return frameDefaultOf(canvas->handle());
}

// One button at a time: those in the canvas, the frame's own and the one with the focus give way.
static void makeDefault(const IWindowHandle& canvas, const IWindowHandle& button)
{
    const IWindowHandle own = frameDefaultOf(canvas); // goes by who looks like it
    if (dialogCode(button) & DLGC_PUSHBUTTON)
        button.sendEvent(BM_SETDEFAULT, true);
    auto giveWay = [&](const IWindowHandle& other) {
        if (other && other != button)
            takeDefault(other);
    };
    forEachChild(canvas, giveWay);
    giveWay(own);
    giveWay(WinQueryFocus(WINDOW_DESKTOP));
}

// The focus is about to leave its window.
static void restoreDefault(const IWindowHandle& canvas, const IWindowHandle& focus)
{
    if (const IWindowHandle own = frameDefaultOf(canvas))
        makeDefault(canvas, own);
    else if (focus)
        takeDefault(focus);
}

// The Enter key presses the push button with the focus, else the frame's own default button. The
// program may have named another one since the button got the focus.
static void followFocus(const IWindowHandle& canvas, const IWindowHandle& newFocus)
{
    if (dialogCode(newFocus) & (DLGC_PUSHBUTTON | DLGC_DEFAULT))
        makeDefault(canvas, newFocus);
    else
        restoreDefault(canvas, WinQueryFocus(WINDOW_DESKTOP));
}

// The program may end the canvas on hearing of it, so this comes last.
static void selectRadioButton(const IWindowHandle& window)
{
    if (dialogCode(window) & DLGC_RADIOBUTTON &&
        !(WinQueryWindowULong(window, QWL_STYLE) & BS_NOCURSORSELECT))
        window.sendEvent(BM_CLICK, true);
}

void ICVKeyboardHandler::buttonSetup(const IWindow* canvas, const IWindowHandle& window,
                                     State state, Boolean clickRadioButton)
{
    if (!canvas)
        IException::assertParameter("pcvCanvas != 0", IEXCEPTION_LOCATION());
    switch (state) {
    case entering:
    case moving:
        followFocus(canvas->handle(), window);
        if (clickRadioButton)
            selectRadioButton(window);
        break;
    case leaving:
        restoreDefault(canvas->handle(), window);
        break;
    default:
        IException::throwLibraryError(
            LibraryMessage::notPossible,
            IExceptionLocation::in("icvkeyhd",
                                   "ICVKeyboardHandler::buttonSetup(const IWindow*,const "
                                   "IWindowHandle&,State,IBase::Boolean)"),
            IException::invalidParameter, IException::unrecoverable);
    }
}

static bool hasSelectionInGroup(const IWindowHandle& radioButton)
{
    return static_cast<long>(radioButton.sendEvent(BM_QUERYCHECKINDEX).word()) >= 0;
}

static bool isFrameClient(const ICanvas& canvas)
{
    const IWindow* parent = canvas.parent();
    return canvas.id() == FID_CLIENT && parent && parent->isFrameWindow();
}

static bool isDown(VirtualKey key)
{
    static constexpr uint16_t down = 0x8000;
    return WinGetKeyState(WINDOW_DESKTOP, key) & down;
}

// A class of a program's own may say so.
static bool isTabStopItself(const ICanvas& canvas)
{
    return canvas.isTabStop() && !findChild(canvas, isTabStopWindow);
}

// The focus goes on to the first item, or to the last when the user goes backwards. A page that
// comes up with the focus shows its beginning all the same.
static void enter(const ICanvas& window)
{
    if (!window.hasFocus() && !(isFrameClient(window) && window.parent()->hasFocus()))
        return;
    if (!(window.style() & WS_VISIBLE)) // any more
        return;
    window.isTabStop(); // no layout may have run yet
    const bool isBackwards = isDown(VK_BACKTAB);
    const IWindowHandle canvas = window.handle();
    IWindowHandle item =
        enumDialogItem(canvas, 0, isBackwards ? DLGITEM_LASTTAB : DLGITEM_FIRSTTAB);
    if (!item && isTabStopItself(window))
        item = canvas;
    if (const IWindow* parent = window.parent(); !item && parent)
        item = enumDialogItem(parent->handle(), canvas,
                              isBackwards ? DLGITEM_PREVIOUSTAB : DLGITEM_NEXTTAB);
    if (const IWindowHandle beside = besideInterruptedIn(canvas))
        item = beside;
    if (!item)
        return;
    followFocus(canvas, item);
    if (item == canvas)
        return;
    if (isBackwards || isDown(VK_TAB)) {
        focusInSight(item); // without an answer that the user hasn't given
        return;
    }
    focusByKey(item);
    if (!item.isValid()) // the program may end it on hearing of the focus
        return;
    if (!hasSelectionInGroup(item))
        selectRadioButton(item);
}

IBase::Boolean ICVKeyboardHandler::dispatchHandlerEvent(IEvent& event)
{
    switch (event.eventId()) {
    case WM_SETFOCUS:
        if (!event.parameter2().lowHalf())
            return false;
        if (!leavesSpentButton(event.parameter1().word(), event.handle()) &&
            !leavesSpentButton(interruptedIn(event.handle()), event.handle()))
            event.handle().postEvent(focusEnters);
        return true;
    case focusEnters:
        enter(static_cast<const ICanvas&>(*event.window()));
        return true;
    case WM_QUERYTABSTOP:
        event.setResult(isTabStopItself(static_cast<const ICanvas&>(*event.window())));
        return true;
    case WM_CHAR:
        return offerAs<IKeyboardEvent>(event, [this](IKeyboardEvent& event) { return key(event); });
    default:
        return false;
    }
}

// Asks the canvas, and if that knows no answer the other windows of the frame that it belongs to.
template <class Query>
static IWindowHandle askAround(const IWindowHandle& canvas, const Query& query)
{
    const IWindow* object = IWindow::windowWithHandle(canvas, true);
    if (const IWindowHandle answer = object ? query(*object) : IWindowHandle())
        return answer;
    const IWindow* owner = IWindow::windowWithHandle(WinQueryWindow(canvas, QW_OWNER), true);
    if (!owner || !owner->isFrameWindow())
        return {};
    return askChildren(*owner, [&](const IWindow& other) {
        return other.handle() == canvas ? IWindowHandle() : query(other);
    });
}

// A text stands for the control that follows it, and for no other one while that is disabled.
static IWindowHandle controlAfter(const IWindowHandle& text)
{
    const IWindowHandle parent = WinQueryWindow(text, QW_PARENT);
    const IWindowHandle control = WinEnumDlgItem(parent, text, DLGITEM_NEXTTAB); // or the first one
    const IWindowHandle before = findChild(
        parent, [&](const IWindowHandle& child) { return child == text || child == control; });
    return before == text && WinIsWindowEnabled(control) ? control : IWindowHandle();
}

static bool useMnemonic(const IWindowHandle& canvas, unsigned short character)
{
    if (!character)
        return false;
    IWindowHandle match = askAround(
        canvas, [=](const IWindow& window) { return window.matchForMnemonic(character); });
    if (match && dialogCode(match) & DLGC_STATIC)
        match = controlAfter(match);
    if (!match)
        return false;
    followFocus(canvas, match);
    focusInSight(match);
    if (dialogCode(match) & DLGC_RADIOBUTTON)
        selectRadioButton(match);
    else
        match.sendEvent(BM_CLICK, true);
    return true;
}

static bool pressDefaultButton(const IWindowHandle& canvas)
{
    // The mouse moves the focus without telling the canvas.
    if (const IWindowHandle focus = WinQueryFocus(WINDOW_DESKTOP))
        followFocus(canvas, focus);
    const IWindowHandle button =
        askAround(canvas, [](const IWindow& window) { return window.defaultPushButton(); });
    clickByKey(button);
    return button;
}

// Whether a step to the target would go round inside the canvas instead of on to what follows it.
static bool wraps(const IWindowHandle& canvas, const IWindowHandle& focus,
                  const IWindowHandle& target, bool isForwards)
{
    const IWindowHandle end =
        enumDialogItem(canvas, 0, isForwards ? DLGITEM_FIRSTTAB : DLGITEM_LASTTAB);
    if (target != end)
        return false;
    auto holdsFocus = [&](const IWindowHandle& child) {
        return child == focus || WinIsChild(focus, child);
    };
    const IWindowHandle first = findChild(
        canvas, [&](const IWindowHandle& child) { return child == target || holdsFocus(child); });
    return isForwards ? first == target : holdsFocus(first);
}

static IWindowHandle nextInGroup(const IWindowHandle& canvas, const IWindowHandle& item,
                                 unsigned long code)
{
    const IWindowHandle first = enumDialogItem(canvas, item, code);
    IWindowHandle next = first;
    while (next && isPassedByArrows(next)) {
        next = enumDialogItem(canvas, next, code);
        if (next == first)
            return {};
    }
    return next;
}

// The canvas has the focus itself once the button that was pressed is disabled, as Stop in a
// player. The keys go on from there.
static IWindowHandle startOfKeys(const IWindowHandle& canvas, const IWindowHandle& focus)
{
    if (focus != canvas)
        return focus;
    if (const IWindowHandle left = spentButtonIn(canvas))
        return left;
    return findChild(canvas,
                     [&](const IWindowHandle& child) { return leavesSpentButton(child, canvas); });
}

static unsigned long stepOf(IKeyboardEvent::VirtualKey key)
{
    switch (key) {
    case IKeyboardEvent::tab:
        return DLGITEM_NEXTTAB;
    case IKeyboardEvent::backTab:
        return DLGITEM_PREVIOUSTAB;
    case IKeyboardEvent::left:
    case IKeyboardEvent::up:
        return DLGITEM_PREVIOUS;
    case IKeyboardEvent::right:
    case IKeyboardEvent::down:
        return DLGITEM_NEXT;
    default:
        IException::throwGUIError(
            "IKeyboardEvent::VirtualKey",
            IExceptionLocation::in("icvkeyhd",
                                   "ICVKeyboardHandler::handleCursorMovement(IKeyboardEvent&)"),
            IException::invalidParameter);
        return ~0ul;
    }
}

IBase::Boolean ICVKeyboardHandler::handleCursorMovement(IKeyboardEvent& event)
{
    const IWindowHandle canvas = event.handle();
    const IWindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
    if (!focus || !WinIsChild(focus, canvas))
        return false;
    if (leadsOnFromSpentButton(canvas, event.parameter1(), event.parameter2()))
        return true;

    const unsigned long step = stepOf(event.virtualKey());
    const bool isTab = step == DLGITEM_NEXTTAB || step == DLGITEM_PREVIOUSTAB;
    if (isTab)
        event.window()->isTabStop(); // the children may have changed since the latest layout
    const IWindowHandle start = startOfKeys(canvas, focus);
    const IWindowHandle target = isTab ? enumDialogItem(canvas, start ? start : focus, step)
                                       : nextInGroup(canvas, start, step);
    if (!target)
        return false;
    if (isTab && start && wraps(canvas, start, target, step == DLGITEM_NEXTTAB)) {
        restoreDefault(canvas, focus);
        return false;
    }
    if (target == focus) // alone: the arrow keys are for the view port then
        return isTab || !dynamic_cast<const IViewRectangle*>(event.window());
    followFocus(canvas, target);
    focusInSight(target);
    if (!isTab)
        selectRadioButton(target);
    return true;
}

// The whole character where the event tells it; its first bytes stand beside it.
static unsigned short characterOf(const IKeyboardEvent& event)
{
    const uint32_t codePoint = characterOf(event.parameter2());
    return codePoint ? codePoint : event.parameter2().lowHalf();
}

IBase::Boolean ICVKeyboardHandler::key(IKeyboardEvent& event)
{
    if (event.isUpTransition())
        return false;
    const IWindowHandle canvas = event.handle();
    const bool isShortcut = event.isAltDown() && !event.isVirtualKey();
    const bool isPlain = event.isCharacter() && !isOnlyText(event.parameter1()) &&
                         !expectsLetters(WinQueryFocus(WINDOW_DESKTOP));
    // Who presses Ctrl+C or Ctrl+S means no button.
    if (!event.isCtrlDown() && (isPlain || isShortcut) &&
        (useMnemonic(canvas, characterOf(event)) ||
         useMnemonic(canvas, shortcutCharacterOf(event.parameter1()))))
        return true;
    if (!virtualKeyOf(event.parameter1(), event.parameter2()))
        return false;
    switch (event.virtualKey()) {
    case IKeyboardEvent::tab:
    case IKeyboardEvent::backTab:
    case IKeyboardEvent::left:
    case IKeyboardEvent::up:
    case IKeyboardEvent::right:
    case IKeyboardEvent::down:
        return handleCursorMovement(event);
    case IKeyboardEvent::enter:
    case IKeyboardEvent::newLine:
        return pressDefaultButton(canvas);
    default:
        return false;
    }
}
