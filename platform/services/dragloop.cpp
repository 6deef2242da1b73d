// The user drags: from the call of DrgDrag until the button comes up.
#include "platform/services/dragpointer.h"
#include "platform/window/delivery.h"
#include "platform/window/errors.h"
#include "platform/window/focus.h"
#include "platform/window/host.h"
#include "platform/window/peers.h"
#include "platform/window/windows.h"

namespace {

class Drag
{
public:
    Drag(DragInfo& info, std::span<const DragImage> images, std::shared_ptr<const void> underWay);
    ~Drag();
    Drag(const Drag&) = delete;

    WindowHandle run();

private:
    void followUser();
    void takeInput(const QueueMessage& message);
    void takeKey(uint16_t key);
    void follow(PelPoint pointer, uint16_t keys);
    WindowHandle findTarget(PelPoint pointer) const;
    void ask();
    void leave();
    void letGo();
    MessageWord tell(WindowHandle window, uint32_t message, MessageWord p2 = 0);
    DragPointer::Sign sign() const;

    DragInfo& info;
    const std::shared_ptr<const void> underWay; // as long as the information is needed
    const uint16_t wanted; // by the source, unless the user wants something else
    DragPointer picture;
    const WindowHandle captor, captureBefore, keyTargetBefore;

    uint16_t modifiers = 0;
    WindowHandle over = 0;  // was asked, and has to hear of the end
    MessageWord answer = 0; // of that window
    WindowHandle topLevel;  // under the pointer, maybe of another program
    std::shared_ptr<const SentMessage> lastTold; // to another program
    bool running = true, dropped = false;
};

// The user has one pointer.
std::atomic<bool> isDragging;

class OnlyDrag : public SharedScope
{
public:
    ~OnlyDrag() override
    {
        if (isMine)
            isDragging = false;
    }
    const bool isMine = !isDragging.exchange(true);
};

constexpr uint16_t MODIFIERS = KEY_SHIFT | KEY_CTRL;

uint16_t operationFor(uint16_t keys, uint16_t usual)
{
    switch (keys & MODIFIERS) {
    case KEY_CTRL:
        return DRAG_COPY;
    case KEY_SHIFT:
        return DRAG_MOVE;
    case MODIFIERS:
        return DRAG_LINK;
    default:
        return usual;
    }
}

bool isOperation(uint16_t code)
{
    return code == DRAG_COPY || code == DRAG_MOVE || code == DRAG_LINK;
}

uint16_t heldModifiers()
{
    return (WinGetKeyState(WINDOW_DESKTOP, VK_SHIFT) ? KEY_SHIFT : 0) |
           (WinGetKeyState(WINDOW_DESKTOP, VK_CTRL) ? KEY_CTRL : 0);
}

bool isInput(uint32_t message)
{
    return (message >= WM_MOUSEMOVE && message <= WM_CHAR) ||
           (message >= WM_CHORD && message <= WM_CONTEXTMENU);
}

Drag::Drag(DragInfo& info, std::span<const DragImage> images, std::shared_ptr<const void> underWay)
    : info(info), underWay(std::move(underWay)), wanted(info.operation), picture(images),
      captor(ownQueue->press.window), captureBefore(WinQueryCapture(WINDOW_DESKTOP)),
      keyTargetBefore(setKeyTarget(captor)), topLevel(ownQueue->pointerOver)
{
    WinSetCapture(WINDOW_DESKTOP, captor);
}

Drag::~Drag()
{
    setKeyTarget(keyTargetBefore);
    if (WinQueryCapture(WINDOW_DESKTOP) == captor)
        WinSetCapture(WINDOW_DESKTOP, WinIsWindow(0, captureBefore) ? captureBefore : 0);
}

// Also when a window's code throws, every window that was asked hears of the end.
WindowHandle Drag::run()
{
    PendingException exception;
    exception.run([this] { followUser(); });
    if (!dropped)
        exception.run([this] { leave(); });
    exception.raise();
    return dropped ? over : 0;
}

void Drag::followUser()
{
    PelPoint start;
    WinQueryMsgPos(0, &start);
    follow(start, heldModifiers());
    QueueMessage message;
    while (running && WinIsWindow(0, info.source) && WinQueryCapture(WINDOW_DESKTOP) == captor) {
        if (!WinGetMsg(0, &message, 0, 0, 0)) { // the loop outside has to see it too
            WinPostQueueMsg(QUEUE_CURRENT, message.id, message.p1, message.p2);
            break;
        }
        if (isInput(message.id))
            takeInput(message);
        else
            WinDispatchMsg(0, &message);
    }
}

void Drag::takeInput(const QueueMessage& message)
{
    if (message.id == WM_MOUSEMOVE)
        topLevel = screen().host ? screen().host->windowUnderPointer() : ownQueue->pointerOver;
    if (message.id != WM_CHAR)
        follow(message.pointer, highHalf(message.p2) & MODIFIERS);
    else if (message.p1 & KEY_UP || !(message.p1 & KEY_VIRTUAL))
        follow(info.position, heldModifiers());
    else
        takeKey(highHalf(message.p2));
    if (running && !ownQueue->press.held)
        letGo();
}

void Drag::takeKey(uint16_t key)
{
    if (key == VK_F1 && over)
        tell(over, WM_DROPHELP);
    running = key != VK_F1 && key != VK_ESC;
    if (running)
        follow(info.position, heldModifiers());
}

WindowHandle Drag::findTarget(PelPoint pointer) const
{
    if (screen().host && !topLevel)
        return 0;
    return isForeign(topLevel) ? peerTargetAt(topLevel, pointer) : targetAt(topLevel, pointer);
}

void Drag::follow(PelPoint pointer, uint16_t keys)
{
    const bool isStill =
        pointer.x == info.position.x && pointer.y == info.position.y && keys == modifiers;
    // A program that hangs can't say where it has the target now.
    if (isStill && isForeign(over) && !ownQueue->press.held)
        return;
    const WindowHandle target = findTarget(pointer);
    info.position = pointer;
    modifiers = keys;
    if (isStill && target == over)
        return;
    if (target != over)
        leave();
    over = target;
    ask();
}

void Drag::ask()
{
    info.operation = operationFor(modifiers, wanted);
    answer = over ? tell(over, WM_DRAGOVER, halves(info.position.x, info.position.y)) : 0;
    picture.show(sign());
}

DragPointer::Sign Drag::sign() const
{
    if (lowHalf(answer) != DROP_ALLOWED)
        return DragPointer::REFUSED;
    const uint16_t operation = isOperation(highHalf(answer)) ? highHalf(answer) : info.operation;
    return operation == DRAG_COPY   ? DragPointer::COPIES
           : operation == DRAG_LINK ? DragPointer::LINKS
                                    : DragPointer::PLAIN;
}

void Drag::leave()
{
    answer = 0;
    if (const WindowHandle left = std::exchange(over, 0))
        tell(left, WM_DRAGLEAVE);
}

// A program that hangs hears everything in its order when it comes round. Nobody waits that long.
MessageWord Drag::tell(WindowHandle window, uint32_t message, MessageWord p2)
{
    const auto p1 = reinterpret_cast<MessageWord>(&info);
    if (!isForeign(window))
        return WinSendMsg(window, message, p1, p2);
    const bool hangs =
        lastTold && !lastTold->done && programOf(lastTold->window) == programOf(window);
    lastTold = sendAndGoOn(window, message, p1, p2, underWay);
    return awaitAnswer(*lastTold, programOf(window), hangs ? 0 : PATIENCE);
}

void Drag::letGo()
{
    running = false;
    dropped = over && lowHalf(answer) == DROP_ALLOWED;
    if (dropped && isOperation(highHalf(answer)))
        info.operation = highHalf(answer);
}

}

WindowHandle DrgDrag(WindowHandle source, DragInfo* info, const DragImage* images, uint32_t count,
                     int32_t, void*)
{
    const auto underWay = std::make_shared<DragUnderWay>(info);
    if (!underWay->isKnown || !WinIsWindow(0, source) || (count && !images))
        return fail(WINERR_INVALID_PARAMETER);
    if (!ownQueue)
        return fail(WINERR_NO_QUEUE);
    const OnlyDrag only;
    if (!only.isMine)
        return fail(WINERR_IN_USE);
    if (!ownQueue->press.held) // let go already
        return 0;

    const WindowHandle target = Drag(*info, std::span(images, count), underWay).run();
    if (target)
        sendAndGoOn(target, WM_DROP, reinterpret_cast<MessageWord>(info), 0, underWay);
    return target;
}

SpaceHandle DrgGetPS(WindowHandle window) { return WinGetPS(window); }
bool DrgReleasePS(SpaceHandle space) { return WinReleasePS(space); }
