#include "platform/window/core/core.h"
#include "platform/window/core/windowtable.h"

std::mutex coreMutex;
uint32_t windowProgram = 127; // which no program that others reach has
__thread MessageQueue* ownQueue;
__thread Window* recentWindows[8];
InputFocus inputFocus;

namespace {

struct Core
{
    Window desktop{WINDOW_DESKTOP}, objectRoot{WINDOW_OBJECT};
    WindowTable windows;
    std::vector<MessageQueue*> queues;

    Core()
    {
        for (Window* root : {&desktop, &objectRoot}) {
            root->style = WS_VISIBLE | WS_CLIPCHILDREN;
            root->creating = false;
            windows.add(root->handle, *root);
        }
        desktop.size = screen().size;
    }
};

Core& core()
{
    static Core& only = *new Core;
    return only;
}

}

Window& desktop() { return core().desktop; }
Window& objectRoot() { return core().objectRoot; }

Window* findWindow(WindowHandle handle) { return core().windows.find(handle); }

// 8 bits of the handle tell the process, the others only rise, so that a dead handle stays dead.
WindowHandle enterWindow(std::unique_ptr<Window> window)
{
    constexpr uint32_t firstNumber = 0x100, numberMask = 0xFFFFFF;
    static uint32_t last = firstNumber - 1;
    do
        last = last == numberMask ? firstNumber : last + 1;
    while (findWindow(windowProgram << 24 | last));

    window->handle = windowProgram << 24 | last;
    core().windows.add(window->handle, *window);
    return window.release()->handle;
}

void removeWindow(Window& window)
{
    core().windows.remove(window.handle);
    if (findRecentWindow(window.handle))
        recentPlaceOf(window.handle) = nullptr;
}

std::vector<WindowHandle> windowsOf(const MessageQueue& queue)
{
    std::vector<WindowHandle> found;
    core().windows.forEach([&](const Window& window) {
        if (window.queue == &queue)
            found.push_back(window.handle);
    });
    return found;
}

const std::vector<MessageQueue*>& allQueues() { return core().queues; }

MessageQueue* findQueue(QueueHandle handle)
{
    if (handle == QUEUE_CURRENT)
        return ownQueue;
    for (MessageQueue* queue : core().queues)
        if (queue->handle == handle)
            return queue;
    return nullptr;
}

void enterQueue(MessageQueue& queue)
{
    static QueueHandle last = QUEUE_CURRENT;
    queue.handle = ++last;
    core().queues.push_back(&queue);
}

void removeQueue(MessageQueue& queue) { std::erase(core().queues, &queue); }

void link(Window& window, Window& parent, Window* front)
{
    window.parent = &parent;
    window.above = front;
    window.below = front ? front->below : parent.topChild;
    (window.above ? window.above->below : parent.topChild) = &window;
    (window.below ? window.below->above : parent.bottomChild) = &window;
}

void unlink(Window& window)
{
    (window.above ? window.above->below : window.parent->topChild) = window.below;
    (window.below ? window.below->above : window.parent->bottomChild) = window.above;
    if (window.parent->paintedChild == &window)
        window.parent->paintedChild = window.above;
    window.parent = window.above = window.below = nullptr;
}

Window& topLevelAround(Window& window)
{
    Window* top = &window;
    while (top->parent && top->parent->parent)
        top = top->parent;
    return *top;
}

bool contains(const Window& outer, const Window& inner)
{
    const Window* around = &inner;
    while (around && around != &outer)
        around = around->parent;
    return around;
}

static bool allHave(const Window* window, bool (*quality)(const Window&))
{
    for (; window; window = window->parent)
        if (!quality(*window))
            return false;
    return true;
}

bool isVisible(const Window& window)
{
    return allHave(&window, [](const Window& w) { return w.has(WS_VISIBLE); });
}

bool isShowing(const Window& window)
{
    return contains(desktop(), window) &&
           allHave(&window, [](const Window& w) { return w.appears(); });
}

bool isEnabled(const Window& window)
{
    return allHave(&window, [](const Window& w) { return !w.has(WS_DISABLED); });
}

PelPoint originOnDesktop(const Window& window)
{
    PelPoint origin{};
    for (const Window* w = &window; w->parent; w = w->parent)
        origin = {origin.x + w->at.x, origin.y + w->at.y};
    return origin;
}
