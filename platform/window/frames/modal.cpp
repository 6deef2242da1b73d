#include "platform/window/frames/modal.h"
#include "platform/graphics/errors.h"
#include "platform/window/core/core.h"
#include "platform/window/frames.h"
#include "platform/window/messages/delivery.h"
#include "platform/window/windows/focus.h"
#include <algorithm>
#include <atomic>

namespace {

// While it lasts, the user can't reach the frame's owner.
class ModalRun : public SharedScope
{
public:
    explicit ModalRun(WindowHandle frame);
    ~ModalRun() override;

    // The newest one of the frame; null when it isn't running.
    static ModalRun* find(WindowHandle frame);
    void release();
    void end(uint32_t itsResult);

    const WindowHandle frame;
    const QueueHandle queue = ownQueue->handle;
    uint32_t result = 0;
    std::atomic<bool> isOver = false;

private:
    std::vector<WindowHandle> blocked;
};

// Guards the list and the runs in it.
constinit std::mutex runsMutex;
std::vector<ModalRun*>& runs()
{
    static auto& only = *new std::vector<ModalRun*>;
    return only;
}

std::vector<WindowHandle> otherTopLevels(WindowHandle frame)
{
    std::vector<WindowHandle> others;
    CoreLock lock(coreMutex);
    for (const Window* top = desktop().topChild; top; top = top->below)
        if (top->handle != frame)
            others.push_back(top->handle);
    return others;
}

// A frame that lies inside its owner can't be cut off together with it.
std::vector<WindowHandle> windowsToBlock(WindowHandle frame)
{
    if (windowStyle(frame) & FS_SYSMODAL)
        return otherTopLevels(topLevelOf(frame));
    const WindowHandle owner = wholeOf(topLevelOf(WinQueryWindow(frame, QW_OWNER)));
    return owner && owner != topLevelOf(frame) ? std::vector{owner} : std::vector<WindowHandle>{};
}

ModalRun::ModalRun(WindowHandle frame) : frame(frame), blocked(windowsToBlock(frame))
{
    for (const WindowHandle window : blocked)
        blockInput(window, frame);
    std::lock_guard guard(runsMutex);
    runs().push_back(this);
}

ModalRun::~ModalRun()
{
    std::lock_guard guard(runsMutex);
    release();
    std::erase(runs(), this);
}

ModalRun* ModalRun::find(WindowHandle frame)
{
    const auto newest = std::find_if(runs().rbegin(), runs().rend(),
                                     [=](const ModalRun* run) { return run->frame == frame; });
    return newest == runs().rend() ? nullptr : *newest;
}

void ModalRun::release()
{
    for (const WindowHandle window : blocked)
        unblockInput(window, frame);
    blocked.clear();
}

void ModalRun::end(uint32_t itsResult)
{
    result = itsResult;
    isOver = true;
    release();
    WinPostQueueMsg(queue, WM_NULL, 0, 0);
}

bool isDismissed(WindowHandle frame)
{
    return WinQueryWindowUShort(frame, QWS_FLAGS) & FF_DLGDISMISSED;
}

std::vector<WindowHandle> dialogsOwnedBy(WindowHandle frame)
{
    std::vector<WindowHandle> owned;
    std::lock_guard guard(runsMutex);
    for (const ModalRun* run : runs())
        if (topLevelOf(WinQueryWindow(run->frame, QW_OWNER)) == frame)
            owned.push_back(run->frame);
    return owned;
}

// They would go out of sight with the frame, where nobody could answer them.
void cancelDialogsOf(WindowHandle frame)
{
    for (const WindowHandle dialog : dialogsOwnedBy(frame)) {
        WinSendMsg(dialog, WM_CLOSE, 0, 0);
        if (runsModally(dialog) && !isDismissed(dialog)) // it insists on an answer
            WinDismissDlg(dialog, DIALOG_CANCEL);
    }
}

// Ends the run's frame, whoever did it, and gives its place to the owner.
void finish(WindowHandle frame, uint32_t result)
{
    const WindowHandle owner = topLevelOf(WinQueryWindow(frame, QW_OWNER));
    const bool wasActive = WinQueryActiveWindow(WINDOW_DESKTOP) == topLevelOf(frame);
    {
        std::lock_guard guard(runsMutex);
        if (ModalRun* run = ModalRun::find(frame))
            run->end(result);
    }
    WinShowWindow(frame, false);
    // One that the user has minimized stays away: he has only answered a reminder.
    if (owner && wasActive && WinIsWindowShowing(owner) && !isUserIn(owner))
        activate(owner);
}

// One window is asked to close, or the whole program ends: then false.
bool passOnQuit(const QueueMessage& message)
{
    const auto window = static_cast<WindowHandle>(message.p2);
    if (window)
        WinPostMsg(window, WM_SYSCOMMAND, SC_CLOSE, halves(SOURCE_OTHER, 0));
    else
        WinPostQueueMsg(QUEUE_CURRENT, WM_QUIT, message.p1, 0);
    return window;
}

}

uint32_t WinProcessDlg(WindowHandle frame)
{
    if (frameOf(frame) != frame || !frame)
        return fail(WINERR_INVALID_WINDOW);
    if (!ownQueue)
        return fail(WINERR_NO_QUEUE);
    if (isDismissed(frame))
        return 0;

    ModalRun run(frame);
    WinShowWindow(frame, true);
    const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
    if (!WinIsChild(focus, frame))
        WinSetFocus(WINDOW_DESKTOP, frame);
    else if (!WinSendMsg(focus, EM_QUERYSEL, 0, 0)) // the program has chosen no place in its text
        focusByKey(focus);
    endGesture();
    QueueMessage message;
    while (!run.isOver && WinIsWindow(0, frame) && !isDismissed(frame) && ownQueue)
        if (WinGetMsg(0, &message, 0, 0, 0))
            WinDispatchMsg(0, &message);
        else if (!passOnQuit(message))
            break;
    return run.result;
}

bool WinDismissDlg(WindowHandle frame, uint32_t result)
{
    if (frameOf(frame) != frame || !frame)
        return fail(WINERR_INVALID_WINDOW);
    // Whoever runs the dialog may be about to wait for the thread that ends it.
    runFor(frame, [=] {
        const uint16_t flags = WinQueryWindowUShort(frame, QWS_FLAGS);
        WinSetWindowUShort(frame, QWS_FLAGS, flags | FF_DLGDISMISSED);
        if (!(flags & FF_DLGDISMISSED)) // else one of them may have sent us here
            cancelDialogsOf(frame);
        finish(frame, lowHalf(result));
    });
    return true;
}

bool runsModally(WindowHandle frame)
{
    std::lock_guard guard(runsMutex);
    return ModalRun::find(frame);
}

void endModalRun(WindowHandle frame)
{
    if (runsModally(frame))
        finish(frame, 0);
}
