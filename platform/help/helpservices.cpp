/*
 * Keeps the process's help instances and connects them with the window system. Each instance
 * belongs to an object window, whose procedure passes messages on to HelpInstance::hear and
 * removes the instance when the window is destroyed. A hook catches the user's questions, walks
 * from the focus outward to a frame that an instance serves, works out topic and item, and has
 * that instance explain them. The list is guarded by one lock, which is held for searching and
 * changing it but not while an instance works.
 */
#include "platform/help/helpservices.h"
#include "platform/graphics/errors.h"
#include "platform/help/helpinstance.h"
#include "platform/window/windowclass.h"
#include <algorithm>
#include <mutex>

// All instances of the process. Each is used by the thread that made it.
static std::mutex& tableLock()
{
    // Never destroyed, so the lock can still be used while the process ends and other statics go.
    static auto& only = *new std::mutex;
    return only;
}
static std::vector<std::unique_ptr<HelpInstance>>& instances()
{
    static auto& all = *new std::vector<std::unique_ptr<HelpInstance>>;
    return all;
}

template <class Test>
static HelpInstance* findInstance(const Test& test)
{
    // The lock covers the search alone, not the use of the result. It can't be taken twice by a
    // thread, so a test must not look for instances itself.
    std::lock_guard guard(tableLock());
    const auto found =
        std::ranges::find_if(instances(), [&](const auto& one) { return test(*one); });
    return found == instances().end() ? nullptr : found->get();
}

HelpInstance* HelpInstance::find(WindowHandle window)
{
    return findInstance([=](const HelpInstance& one) { return one.window == window; });
}
HelpInstance* HelpInstance::serving(WindowHandle frame)
{
    return findInstance(
        [=](const HelpInstance& one) { return std::ranges::count(one.frames, frame) != 0; });
}

// ---- Asking

// Up the parents, then from the top window to its owner.
static WindowHandle windowAround(WindowHandle window)
{
    const WindowHandle parent = WinQueryWindow(window, QW_PARENT);
    return parent == WINDOW_DESKTOP ? WinQueryWindow(window, QW_OWNER) : parent;
}

// 0: none.
static WindowHandle servedFrameAround(WindowHandle window)
{
    // Ends at the window itself if it is served, so a frame finds its own instance.
    while (window && !HelpInstance::serving(window))
        window = windowAround(window);
    return window;
}

// A dialog may have its own entry in the table.
static uint32_t topicFor(const HelpTable& table, WindowHandle window, WindowHandle served,
                         uint32_t item)
{
    // The served frame must lie around the window, since the walk ends there. On the way, the
    // first frame with a page for the item or a general page gives the topic; otherwise the served
    // frame does.
    for (; window != served; window = windowAround(window))
        if (const uint32_t id = WinQueryWindowUShort(window, QWS_ID);
            frameOf(window) == window && (table.pageFor(id, item) || table.generalPage(id)))
            return id;
    return WinQueryWindowUShort(served, QWS_ID);
}

// The field in a combo box or spin button has a number that no program gave it.
static WindowHandle controlAround(WindowHandle focus)
{
    const WindowHandle around = WinQueryWindow(focus, QW_PARENT);
    const uint32_t kind = classNumberOf(around);
    return kind == CLASS_COMBOBOX || kind == CLASS_SPINBUTTON ? around : focus;
}

// The control with the focus, or what lies around it in its frame and is the first in the table.
static uint32_t itemWithFocus(const HelpTable& table, WindowHandle focus, WindowHandle served)
{
    const WindowHandle control = controlAround(focus);
    // The walk stays inside the innermost frame. For the field of a combo box with id 20 it begins
    // at the box, so 20 is tried first, then the ids of the windows around it.
    for (WindowHandle window = control; window != served && window != frameOf(window);
         window = WinQueryWindow(window, QW_PARENT))
        if (const uint32_t item = WinQueryWindowUShort(window, QWS_ID);
            table.pageFor(topicFor(table, window, served, item), item))
            return item;
    return WinQueryWindowUShort(control, QWS_ID);
}

// The window system calls this when no window has dealt with the user's question.
static bool answerQuestion(int32_t mode, uint32_t, uint32_t item, const PelRect*)
{
    const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
    const WindowHandle asking = focus ? focus : WinQueryActiveWindow(WINDOW_DESKTOP);
    const WindowHandle frame = servedFrameAround(asking);
    HelpInstance* const instance = HelpInstance::serving(frame);
    // No instance serves the windows around, so the question stays unanswered.
    if (!instance)
        return false;
    // Item 0 means that the caller names none, and the focus has to tell.
    if (!item)
        item = itemWithFocus(instance->table, focus, frame);
    return instance->explain(frame, topicFor(instance->table, asking, frame, item), item, mode);
}

// ---- Entries

static MessageWord instanceProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                     MessageWord p2)
{
    HelpInstance* const instance = HelpInstance::find(window);
    // Messages arrive while the window is being created, before its instance is in the list.
    if (!instance)
        return WinDefWindowProc(window, message, p1, p2);
    if (message != WM_DESTROY)
        return instance->hear(message, p1, p2);
    // Each instance has set the hook once, so each releases it once.
    WinReleaseHook(0, QUEUE_CURRENT, HK_HELP, answerQuestion, 0);
    // Declared before the guard, so it is destroyed after the lock is released. Destroying the
    // instance also destroys the viewer's window, and messages sent meanwhile may look up
    // instances, which would wait forever for a lock held here.
    std::unique_ptr<HelpInstance> gone;
    std::lock_guard guard(tableLock());
    const auto place =
        std::ranges::find(instances(), instance, &std::unique_ptr<HelpInstance>::get);
    gone = std::move(*place);
    instances().erase(place);
    return 0;
}

WindowHandle Win32CreateHelpInstance(AnchorBlock anchor, HelpCreation* creation)
{
    static constexpr char className[] = "HelpInstance";
    static const bool isReady = WinRegisterClass(anchor, className, instanceProcedure, 0, 0);
    if (!isReady || !creation || creation->size != sizeof *creation)
        return 0;
    HelpTable table;
    // The id is in the low half: 0xFFFF0005 means table 5, and 0 means no table. A failure returns
    // before there is a window to clean up.
    if (creation->table && !table.load(creation->tableModule, lowHalf(creation->table)))
        return 0;
    const WindowHandle window = WinCreateWindow(WINDOW_OBJECT, className, "", 0, 0, 0, 0, 0, 0,
                                                WINDOW_TOP, 0, nullptr, nullptr);
    if (!window)
        return 0;
    // Made before the lock is taken, because the constructor reads the help files.
    auto instance = std::make_unique<HelpInstance>(window, std::move(table), *creation);
    std::lock_guard guard(tableLock());
    instances().push_back(std::move(instance));
    WinSetHook(anchor, QUEUE_CURRENT, HK_HELP, answerQuestion, 0);
    return window;
}

bool Win32AssociateHelpInstance(WindowHandle window, WindowHandle frame)
{
    if (!WinIsWindow(0, frame))
        return fail(WINERR_INVALID_WINDOW);
    // A frame has one instance at most, so the former one gives it up first. Associating again
    // also makes the frame the latest, which counts when no active window is known.
    if (HelpInstance* const before = HelpInstance::serving(frame))
        std::erase(before->frames, frame);
    HelpInstance* const instance = HelpInstance::find(window);
    if (instance)
        instance->frames.push_back(frame);
    // Window 0 is allowed and only ends the association.
    return instance || !window || fail(WINERR_INVALID_WINDOW);
}

bool Win32DestroyHelpInstance(WindowHandle window)
{
    // The check keeps other windows from being destroyed. The instance itself goes when its
    // procedure gets WM_DESTROY.
    return HelpInstance::find(window) && WinDestroyWindow(window);
}

bool Win32LoadHelpTable(WindowHandle window, uint32_t id, ModuleHandle module)
{
    HelpInstance* const instance = HelpInstance::find(window);
    return instance ? instance->table.load(module, id) : fail(WINERR_INVALID_WINDOW);
}

WindowHandle Win32QueryHelpInstance(WindowHandle window)
{
    const HelpInstance* const instance = HelpInstance::serving(servedFrameAround(window));
    return instance ? instance->window : 0;
}
