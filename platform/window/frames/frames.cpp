// The frame class: how a frame is made, and what it does with its messages by itself.
#include "platform/window/frames.h"
#include "platform/graphics/errors.h"
#include "platform/window/dialogs.h"
#include "platform/window/frames/frame.h"
#include "platform/window/frames/framebuttons.h"
#include "platform/window/frames/modal.h"
#include "platform/window/frames/systemmenu.h"
#include "platform/window/frames/titlebar.h"
#include "platform/window/frames/windowlist.h"
#include "platform/window/menus/menumode.h"
#include "platform/window/resources.h"
#include "platform/window/windows/focus.h"

// Runs a frame window from its creation to its end by answering its messages. Control goes through
// frameProcedure: WM_CREATE makes the parts, loads the resources and lays them out, later messages
// go to a helper, and what is left over goes to WinDefWindowProc. The state lies in the window's
// Frame data and in its style and flag words, which functions outside the procedure read and
// change too. Several actions are sent back to the window as messages instead of being called, so
// that a procedure laid over this one can change or refuse them.
enum : uint32_t { FLASH_TIMER = 0x8001, FLASH_INTERVAL = 500 };

// Frees just what loadResources loaded. An icon that came with WM_SETICON is held in another field
// and stays with whoever set it.
Frame::~Frame()
{
    if (loadedIcon)
        WinDestroyPointer(loadedIcon);
    if (loadedAccelerators)
        WinDestroyAccelTable(loadedAccelerators);
}

// The flag is set after WinCreateWindow has returned, so a dialog still counts as a plain frame
// during WM_CREATE. Later it decides whether WM_COMMAND and WM_CLOSE dismiss the window.
bool isDialog(WindowHandle frame) { return WinQueryWindowUShort(frame, QWS_FLAGS) & FF_DIALOGBOX; }

// ---- Creation. Each step answers the error that ends it, or 0.

static uint32_t makePart(WindowHandle frame, ClassNumber number, FramePart id, uint32_t style,
                         const void* controlData = nullptr)
{
    // Parts start without place or size; formatFrame gives them both at the end of create. The
    // frame is parent and owner at once, so the parts report to it.
    const WindowHandle part =
        WinCreateWindow(frame, className(number), nullptr, WS_VISIBLE | style, 0, 0, 0, 0, frame,
                        WINDOW_TOP, id, controlData, nullptr);
    return part ? 0 : uint32_t{WINERR_INVALID_CLASS};
}

// A frame that the user can close gets a button for it.
static uint32_t buttonsFor(uint32_t flags)
{
    // 0 tells makeParts to make no button window. FCF_MINBUTTON with FCF_SYSMENU gives
    // BUTTON_MINIMIZE and BUTTON_CLOSE together.
    uint32_t buttons = 0;
    if (flags & FCF_HIDEBUTTON)
        buttons |= BUTTON_HIDE;
    if (flags & FCF_MINBUTTON)
        buttons |= BUTTON_MINIMIZE;
    if (flags & FCF_MAXBUTTON)
        buttons |= BUTTON_MAXIMIZE;
    if (flags & FCF_SYSMENU)
        buttons |= BUTTON_CLOSE;
    return buttons;
}

// Makes the parts one after the other and stops at the first error, as each later test begins with
// !error.
static uint32_t makeParts(WindowHandle frame, const FrameCreation& creation)
{
    constexpr uint32_t verticalBar = 1;
    const uint32_t flags = creation.flags, buttons = buttonsFor(flags);
    uint32_t error = 0;
    if (flags & FCF_TITLEBAR)
        error = makePart(frame, CLASS_TITLEBAR, FID_TITLEBAR, 0);
    // The & binds tighter than the &&, so the flag is tested by itself, and the menu is made only
    // if it is set.
    if (!error && flags & FCF_SYSMENU && !makeSystemMenu(frame))
        error = WINERR_INVALID_CLASS;
    // The control data points to a local variable, so the new window has to read it while it is
    // being created.
    if (!error && buttons)
        error = makePart(frame, CLASS_FRAMEBUTTONS, FID_MINMAX, 0, &buttons);
    if (!error && flags & FCF_VERTSCROLL)
        error = makePart(frame, CLASS_SCROLLBAR, FID_VERTSCROLL, verticalBar);
    if (!error && flags & FCF_HORZSCROLL)
        error = makePart(frame, CLASS_SCROLLBAR, FID_HORZSCROLL, 0);
    // Menu, icon and accelerators share one resource number; their resource types tell them apart.
    if (!error && flags & FCF_MENU && !WinLoadMenu(frame, creation.module, creation.resource))
        error = WINERR_RESOURCE_NOT_FOUND;
    return error;
}

// Here the window's style says what to load, not the creation flags. Each handle is stored in the
// frame before it is tested, so after a later error ~Frame still finds what was loaded.
static uint32_t loadResources(WindowHandle window, Frame& frame, const FrameCreation& creation)
{
    const uint32_t style = windowStyle(window);
    if (style & FS_ICON) {
        frame.loadedIcon = WinLoadPointer(WINDOW_DESKTOP, creation.module, creation.resource);
        if (!frame.loadedIcon)
            return WINERR_RESOURCE_NOT_FOUND;
        // Two fields for one handle: this one is what the frame shows and may be replaced,
        // loadedIcon is what it has to free.
        frame.icon = frame.loadedIcon;
    }
    if (style & FS_ACCELTABLE) {
        frame.loadedAccelerators = WinLoadAccelTable(0, creation.module, creation.resource);
        if (!frame.loadedAccelerators)
            return WINERR_RESOURCE_NOT_FOUND;
        WinSetAccelTable(0, frame.loadedAccelerators, window);
    }
    return 0;
}

// Takes title and icon as they are now, so it has to come after loadResources.
static void enterInWindowList(WindowHandle window, const Frame& frame)
{
    SwitchEntry entry{.window = window,
                      .icon = frame.icon,
                      .visibility = SWITCH_VISIBLE,
                      .jump = SWITCH_JUMPABLE};
    WinQueryWindowProcess(window, &entry.process, nullptr);
    // The size of the array bounds the copy; a longer title is cut.
    WinQueryWindowText(window, sizeof entry.title, entry.title);
    WinCreateSwitchEntry(0, &entry);
}

// The style may ask for a frame that comes up minimized or maximized.
static void beginAs(WindowHandle window, uint32_t wanted)
{
    // Both bits are taken out first, so that the calls below find a frame that is in neither state
    // yet. If both were asked for, the frame is maximized and then minimized.
    WinSetWindowULong(window, QWL_STYLE, windowStyle(window) & ~wanted);
    if (wanted & WS_MAXIMIZED)
        maximizeFrame(window);
    if (wanted & WS_MINIMIZED)
        minimizeFrame(window);
}

// The order matters: the window list needs the loaded icon, and the parts are laid out before the
// frame is maximized or minimized. An error ends the creation with its number, 0 lets it go on.
static uint32_t create(WindowHandle window, const FrameCreation* wanted)
{
    Frame& frame = dataOf<Frame>(window);
    // A frame created without control data takes the same steps with a default record.
    const FrameCreation creation = wanted ? *wanted : FrameCreation{};
    if (uint32_t error = makeParts(window, creation))
        return error;
    if (uint32_t error = loadResources(window, frame, creation))
        return error;
    if (windowStyle(window) & FS_TASKLIST)
        enterInWindowList(window, frame);
    formatFrame(window);
    beginAs(window, windowStyle(window) & (WS_MAXIMIZED | WS_MINIMIZED));
    return 0;
}

// ---- Activation and focus

// All of the title at once: the program may be busy for a while now.
static void showActive(WindowHandle window, bool active)
{
    // Changes just the look, not which window is active. That is why flash can use it to show a
    // state that is not the true one.
    if (const WindowHandle bar = WinWindowFromID(window, FID_TITLEBAR))
        WinSendMsg(bar, TBM_SETHILITE, active, 0);
    repaintTitle(window);
    for (const FramePart part : {FID_SYSMENU, FID_MINMAX})
        if (const WindowHandle inTitle = WinWindowFromID(window, part))
            WinUpdateWindow(inTitle);
}

// A frame has no use for the focus itself and hands it to an item inside.
void passFocusOn(WindowHandle window)
{
    if (windowStyle(window) & WS_MINIMIZED && WinIsWindowShowing(window))
        return; // all but the title bar is out of sight
    // Without an heir the frame keeps the focus. It is also left alone if the focus is no longer
    // at the frame, for then another window has it by now.
    const WindowHandle heir = focusHeirOf(window);
    if (!heir || WinQueryFocus(WINDOW_DESKTOP) != window)
        return;
    if (heir == lastItemIn(window))
        WinSetFocus(WINDOW_DESKTOP, heir);
    else
        focusByKey(heir);
}

// Switching on sets the flag and starts a timer whose ticks come back as WM_TIMER and go to flash.
// The flag outlives the call, so beginToShow can tell the host again.
bool WinFlashWindow(WindowHandle window, bool on)
{
    // The cast gives null for windows of another class and for a null pointer, so both end in the
    // same error.
    if (!dynamic_cast<Frame*>(classData(window)))
        return fail(WINERR_INVALID_WINDOW);
    const uint16_t flags = WinQueryWindowUShort(window, QWS_FLAGS);
    WinSetWindowUShort(
        window, QWS_FLAGS,
        static_cast<uint16_t>(on ? flags | FF_FLASHWINDOW : flags & ~FF_FLASHWINDOW));
    setHostUrgent(window, on);
    if (on)
        return WinStartTimer(0, window, FLASH_TIMER, FLASH_INTERVAL);
    // The timer stops first; then the true state is shown, as the last tick may have left the
    // title in the wrong one.
    WinStopTimer(0, window, FLASH_TIMER);
    showActive(window, isActive(window));
    return true;
}

static void flash(WindowHandle window)
{
    Frame& frame = dataOf<Frame>(window);
    // With a tick every 500 milliseconds, lit and unlit together take one second.
    frame.flashLit = !frame.flashLit;
    showActive(window, frame.flashLit);
}

// ---- The mouse on the border

static void showEdgePointer(uint32_t edges)
{
    // An edge pair such as TF_LEFT and TF_TOP is both horizontal and vertical, but not rising, and
    // gets the NWSE pointer. TF_LEFT alone gets WE. The rising corners are lower left and upper
    // right.
    const bool isHorizontal = edges & (TF_LEFT | TF_RIGHT);
    const bool isVertical = edges & (TF_BOTTOM | TF_TOP);
    const bool isRising = edges == (TF_LEFT | TF_BOTTOM) || edges == (TF_RIGHT | TF_TOP);
    const SystemPointer pointer = isHorizontal && isVertical
                                      ? isRising ? POINTER_SIZE_NESW : POINTER_SIZE_NWSE
                                  : isVertical ? POINTER_SIZE_NS
                                               : POINTER_SIZE_WE;
    // The false asks for the system's own pointer, not a copy, so there is nothing to destroy
    // afterwards.
    WinSetPointer(WINDOW_DESKTOP, WinQuerySysPointer(WINDOW_DESKTOP, pointer, false));
}

// ---- Text and icon

// Of all that the frame shows, only its title changes.
static bool setText(WindowHandle window, WindowParams* params)
{
    // False means that there is no text here, and frameProcedure then gives the whole record to
    // the default procedure.
    if (!params || !(params->status & PARAMS_TEXT))
        return false;
    keepText(window, params->text);
    if (const WindowHandle title = WinWindowFromID(window, FID_TITLEBAR))
        WinInvalidateRect(title, nullptr, true);
    // The rest goes on in a copy without the text bit: the text is not handled twice, and the
    // sender's record stays as it was.
    WindowParams others = *params;
    others.status &= ~PARAMS_TEXT;
    return WinDefWindowProc(window, WM_SETWINDOWPARAMS, reinterpret_cast<MessageWord>(&others), 0);
}

static void setIcon(WindowHandle window, PointerHandle icon)
{
    // The former icon is not destroyed here, as it may belong to someone else.
    dataOf<Frame>(window).icon = icon;
    setHostIcon(window, icon);
    if (const WindowHandle menu = WinWindowFromID(window, FID_SYSMENU))
        WinInvalidateRect(menu, nullptr, true);
}

// ---- Commands

static void runSystemCommand(WindowHandle window, uint16_t command)
{
    // Commands that are not listed do nothing. Size and move are sent as WM_TRACKFRAME, which lets
    // a message box that is not movable refuse SC_MOVE.
    switch (command) {
    case SC_SIZE:
        WinSendMsg(window, WM_TRACKFRAME, TF_RIGHT | TF_BOTTOM, 0);
        break;
    case SC_MOVE:
        WinSendMsg(window, WM_TRACKFRAME, TF_MOVE, 0);
        break;
    case SC_MINIMIZE:
        return minimizeFrame(window);
    case SC_MAXIMIZE:
        showBroughtBack(window);
        return maximizeFrame(window);
    case SC_RESTORE:
        showBroughtBack(window);
        return restoreFrame(window);
    case SC_CLOSE:
        // The question belongs to the command alone; a WM_CLOSE that is sent directly does not ask
        // it.
        if (canCloseFrame(window))
            WinSendMsg(window, WM_CLOSE, 0, 0);
        break;
    case SC_SYSMENU:
        if (const WindowHandle menu = WinWindowFromID(window, FID_SYSMENU))
            startMenuMode(menu, 0, true);
        break;
    case SC_WINDOWLIST:
        return showWindowList(window);
    case SC_HIDE:
        return hideFrame(window);
    }
}

// ---- Place and visibility

static void beginToShow(WindowHandle window, const Frame& frame)
{
    // Icon, smallest size and urgency may have changed while the frame was hidden, so the host is
    // told all of them again.
    putAway(window, false);
    setHostIcon(window, frame.icon);
    setHostSmallest(window, smallestSizeOf(window));
    setHostUrgent(window, WinQueryWindowUShort(window, QWS_FLAGS) & FF_FLASHWINDOW);
    // A frame inside another window, a disabled one, or one whose parent is hidden does not become
    // active by being shown.
    if (WinIsWindowShowing(window) && topLevelOf(window) == window && WinIsWindowEnabled(window))
        activate(window);
}

static void positionChanged(WindowHandle window, const WindowPosition* records)
{
    // The first record is the new place, the second the former one. A mere move needs no new
    // layout, but owned windows are told of both.
    const WindowPosition now = records[0], before = records[1];
    if (now.flags & POS_SIZE)
        formatFrame(window);
    takeOwnedAlong(window, now, before);
}

// A return ends the handling with that answer; a break leaves the message to the default
// procedure. WinDefDlgProc comes here too, so dialogs share these cases.
MessageWord frameProcedure(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
{
    Frame& frame = dataOf<Frame>(window);
    switch (message) {
    case WM_CREATE:
        return create(window, reinterpret_cast<const FrameCreation*>(p1));
    case WM_DESTROY:
        endModalRun(window);
        // Frames without FS_TASKLIST may have no entry, for which the handle is 0.
        if (const uint32_t entry = WinQuerySwitchHandle(window, 0))
            WinRemoveSwitchEntry(entry);
        showActive(window, false); // frames that it owns may still ask the user
        return 0;

    case WM_QUERYFRAMECTLCOUNT:
        return countParts(window);
    case WM_FORMATFRAME:
        return p1 ? placeParts(window, reinterpret_cast<WindowPosition*>(p1),
                               reinterpret_cast<PelRect*>(p2))
                  : 0;
    case WM_UPDATEFRAME:
        formatFrame(window);
        return 0;
    case WM_CALCFRAMERECT:
        if (!p1)
            return 0;
        // The low half of p2 gives the direction: nonzero from the frame to its inside, 0 the
        // other way. The rectangle is changed in place.
        calculateRect(window, *reinterpret_cast<PelRect*>(p1), lowHalf(p2));
        return 1;
    case WM_SETBORDERSIZE:
        // The places of the parts depend on the border, hence the new layout at once.
        frame.border = PelSize{lowHalf(p1), lowHalf(p2)};
        formatFrame(window);
        return 1;
    case WM_QUERYBORDERSIZE: {
        const PelSize border = borderOf(window);
        if (p1)
            *reinterpret_cast<PelPoint*>(p1) = {border.cx, border.cy};
        return p1 != 0;
    }
    case WM_PAINT:
        paintFrame(window);
        return 0;

    case WM_ACTIVATE:
        // Who heard of it first may have led the user on.
        showActive(window, lowHalf(p1) && isActive(window));
        return 0;
    case WM_SETFOCUS:
        // The message also comes when the focus leaves; just its arrival is passed on.
        if (lowHalf(p2) && !leavesSpentButton(static_cast<WindowHandle>(p1), window))
            passFocusOn(window);
        return 0;
    case WM_SHOW:
        if (lowHalf(p1))
            beginToShow(window, frame);
        return 0;
    case WM_ADJUSTWINDOWPOS:
        // The record is corrected in place, before the window takes the new position.
        if (p1)
            keepInReach(window, *reinterpret_cast<WindowPosition*>(p1));
        return 0;
    case WM_WINDOWPOSCHANGED:
        if (p1)
            positionChanged(window, reinterpret_cast<const WindowPosition*>(p1));
        return 0;
    case WM_TIMER:
        // Ticks of other timers end here without effect.
        if (p1 == FLASH_TIMER)
            flash(window);
        return 0;
    case WM_PRESPARAMCHANGED:
    case WM_SYSCOLORCHANGE:
        WinInvalidateRect(window, nullptr, false);
        return 0;

    case WM_SETWINDOWPARAMS:
        if (setText(window, reinterpret_cast<WindowParams*>(p1)))
            return 1;
        break;
    case WM_SETICON:
        setIcon(window, static_cast<PointerHandle>(p1));
        return 1;
    case WM_QUERYICON:
        return frame.icon;

    case WM_QUERYTRACKINFO:
        if (p2)
            describeTracking(window, static_cast<uint32_t>(p1), *reinterpret_cast<TrackInfo*>(p2));
        return p2 != 0;
    case WM_TRACKFRAME:
        return trackFrame(window, static_cast<uint32_t>(p1));
    case WM_MOUSEMOVE:
        // Within the frame there are no edges, and the default procedure chooses the pointer.
        if (const uint32_t edges = edgesAt(window, p1)) {
            showEdgePointer(edges);
            return 1;
        }
        break;
    case WM_BUTTON1DOWN:
        // The default handling of a click comes before tracking, which begins only on an edge.
        WinDefWindowProc(window, message, p1, p2);
        if (const uint32_t edges = edgesAt(window, p1))
            WinSendMsg(window, WM_TRACKFRAME, edges, 0);
        return 1;

    case WM_CHAR:
        // The frame's own keys come first. A frame inside a larger one then passes the key to that
        // one; the comparison keeps a frame from sending it to itself without end.
        if (useFrameKey(window, p1, p2))
            return 1;
        if (const WindowHandle whole = wholeOf(window); whole != window)
            return WinSendMsg(whole, message, p1, p2);
        if (WinQueryWindow(window, QW_PARENT) == WINDOW_DESKTOP)
            return 0; // not the owner's business
        break;
    case WM_CONTEXTMENU:
        return 0;
    case WM_INITMENU:
        // What is greyed when the menu opens is undone at WM_MENUEND, so the two cases have to
        // stay a pair.
        if (lowHalf(p1) == SC_SYSMENU)
            greySystemMenu(window, static_cast<WindowHandle>(p2));
        return 0;
    case WM_MENUEND:
        if (lowHalf(p1) == SC_SYSMENU)
            ungreySystemMenu(static_cast<WindowHandle>(p2));
        return 0;
    case WM_SYSCOMMAND:
        runSystemCommand(window, lowHalf(p1));
        return 0;
    case WM_COMMAND:
        // The command's number becomes the dialog's result. A plain frame ignores commands.
        if (isDialog(window))
            WinDismissDlg(window, lowHalf(p1));
        return 0;
    case WM_CLOSE:
        // A dismissed dialog may still exist, and whoever ran it destroys it, as WinMessageBox
        // does. A plain frame is destroyed right here.
        isDialog(window) ? WinDismissDlg(window, DIALOG_CANCEL) : WinDestroyWindow(window);
        return 0;
    }
    return WinDefWindowProc(window, message, p1, p2);
}

// The extra bytes end just behind the default button's handle, so QWL_DEFBUTTON has to remain the
// last of the window words. With constinit the record is complete before any code runs that
// registers it.
static constinit WindowClass frameClass{.number = CLASS_FRAME,
                                        .procedure = frameProcedure,
                                        .addedStyle = WS_CLIPCHILDREN | WS_CLIPSIBLINGS,
                                        .extraBytes = QWL_DEFBUTTON + sizeof(WindowHandle),
                                        .makeData = makeData<Frame>,
                                        .focusMoved = moveEmphasis};
ADD_WINDOW_CLASS(frameClass)

bool WinCalcFrameRect(WindowHandle frame, PelRect* rectangle, bool toClient)
{
    if (!rectangle)
        return fail(WINERR_INVALID_PARAMETER);
    // Sent as a message, so a procedure laid over the frame's can have its say in the result.
    return WinSendMsg(frame, WM_CALCFRAMERECT, reinterpret_cast<MessageWord>(rectangle), toClient);
}
