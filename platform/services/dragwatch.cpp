// A program may die while it drags. The window that the pointer was over hears of the end from
// here.
#include "platform/kernel/windowprograms.h"
#include "platform/services/drag.h"
#include "platform/window/core/core.h"

constexpr uint32_t CLASS_DRAGWATCH = 0xFFFFFFF4;

namespace {

struct Watch : ClassData
{
    std::shared_ptr<DragInfo> drag; // at which the window may look once more
    WindowHandle target = 0;
    uint32_t program = 0;
    uint64_t key = 0; // of the program; 0: it had died before the window heard of the drag
};

}

static __thread WindowHandle watcher; // of the calling thread

static MessageWord watchProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                  MessageWord p2)
{
    if (message != WM_TIMER)
        return WinDefWindowProc(window, message, p1, p2);
    const Watch& watch = dataOf<Watch>(window);
    if (!watch.key || keyOfWindowProgram(watch.program) != watch.key) {
        destroyQuietly(std::exchange(watcher, 0));
        WinSendMsg(watch.target, WM_DRAGLEAVE, reinterpret_cast<MessageWord>(watch.drag.get()), 0);
    }
    return 0;
}

static constinit WindowClass watchClass{
    .number = CLASS_DRAGWATCH, .procedure = watchProcedure, .makeData = makeData<Watch>};
ADD_WINDOW_CLASS(watchClass)

// The information stays, whatever becomes of the program.
static std::shared_ptr<DragInfo> hold(DragInfo* drag)
{
    return DrgAccessDraginfo(drag) ? std::shared_ptr<DragInfo>(drag, DrgFreeDraginfo) : nullptr;
}

static void startWatch(const SentMessage& message, const std::shared_ptr<DragInfo>& drag)
{
    watcher = WinCreateWindow(WINDOW_OBJECT, className(ClassNumber{CLASS_DRAGWATCH}), nullptr, 0, 0,
                              0, 0, 0, 0, WINDOW_TOP, 0, nullptr, nullptr);
    auto* const watch = static_cast<Watch*>(classData(watcher));
    if (!watch)
        return;
    watch->drag = drag;
    watch->target = message.window;
    watch->program = message.program;
    watch->key = keyOfWindowProgram(message.program);
    WinStartTimer(0, watcher, 1, 1000);
}

bool watchDrag(SentMessage& message)
{
    if (message.id != WM_DRAGOVER && message.id != WM_DRAGLEAVE && message.id != WM_DROP)
        return true;
    const std::shared_ptr<DragInfo> drag = hold(reinterpret_cast<DragInfo*>(message.p1));
    if (!drag)
        return false;
    message.held = drag;
    destroyQuietly(std::exchange(watcher, 0));
    if (message.id == WM_DRAGOVER)
        startWatch(message, drag);
    if (message.id == WM_DROP)
        screen().host->takeInputOf(static_cast<uint32_t>(std::exchange(message.p2, 0)));
    return true;
}
