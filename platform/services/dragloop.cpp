// The user drags: from the call of DrgDrag until the button comes up.
#include "platform/graphics/errors.h"
#include "platform/services/dragcourse.h"
#include "platform/services/dragpointer.h"
#include "platform/services/hostdrag.h"
#include "platform/window/core/host.h"
#include "platform/window/messages/delivery.h"
#include "platform/window/messages/input.h"
#include "platform/window/messages/peers.h"
#include <optional>
#include <utility>

namespace {

// The state of one drag. The constructor takes the capture and the keys for the window of the
// press, run handles messages until the drag ends, and the destructor gives both back, also when a
// window's code throws.
class Drag
{
public:
    Drag(DragInfo& info, std::span<const DragImage> images, std::shared_ptr<DragUnderWay> underWay);
    ~Drag();
    Drag(const Drag&) = delete;

    WindowHandle run();

private:
    void followUser();
    void takeInput(const QueueMessage& message);
    void takeKey(uint16_t key);
    void follow(PelPoint pointer, uint16_t keys);
    WindowHandle findTarget(PelPoint pointer) const;
    void letGo();
    uint16_t agreed() const; // the operation that a drop would do; 0: none
    DragPointer::Sign sign() const;

    DragInfo& info;
    const uint16_t wanted; // by the source, unless the user wants something else
    DragCourse course;
    HostDrag* const others; // windows of other toolkits; null when they can't use the data
    std::optional<DragPointer> picture;
    // The order matters: setKeyTarget is called with captor while keyTargetBefore is being set, so
    // captor has to be declared before it.
    const WindowHandle captor, captureBefore, keyTargetBefore;

    uint16_t modifiers = 0;
    WindowHandle topLevel; // under the pointer
    bool running = true;
    WindowHandle taker = 0; // of the drop
};

// The user has one pointer.
std::atomic<bool> isDragging;

// Claims the pointer for one drag. The first to exchange the flag finds false and owns it; a
// second finds true, and its destructor leaves the flag to the owner.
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

// Null without a host or without a format to offer; the drag then stays among the windows of this
// window system.
HostDrag* beginWithOthers(DragInfo& info, std::shared_ptr<DragUnderWay> underWay)
{
    Host* const host = screen().host;
    if (!host)
        return nullptr;
    auto offer = std::make_shared<DragOffer>(info, std::move(underWay));
    if (offer->formats().empty())
        return nullptr;
    host->drag().begin(std::move(offer));
    return &host->drag();
}

// Members are set in the order of their declaration: course copies underWay before others moves it
// away, and captureBefore is read before the body changes the capture.
Drag::Drag(DragInfo& info, std::span<const DragImage> images,
           std::shared_ptr<DragUnderWay> underWay)
    : info(info), wanted(info.operation), course(info, underWay),
      others(beginWithOthers(info, std::move(underWay))), picture(std::in_place, images),
      captor(ownQueue->press.window), captureBefore(WinQueryCapture(WINDOW_DESKTOP)),
      keyTargetBefore(setKeyTarget(captor)), topLevel(topLevelUnderPointer())
{
    WinSetCapture(WINDOW_DESKTOP, captor);
    ownQueue->press.carries = true;
}

Drag::~Drag()
{
    ownQueue->press.carries = false;
    if (others)
        others->end();
    setKeyTarget(keyTargetBefore);
    picture.reset(); // from the window that has the pointer still
    // If another window has taken the capture meanwhile, it keeps it. The earlier holder may have
    // been destroyed during the drag; then nobody gets the capture.
    if (WinQueryCapture(WINDOW_DESKTOP) == captor)
        WinSetCapture(WINDOW_DESKTOP, WinIsWindow(0, captureBefore) ? captureBefore : 0);
}

// Also when a window's code throws, every window that was asked hears of the end.
WindowHandle Drag::run()
{
    PendingException exception;
    exception.run([this] { followUser(); });
    // Without a taker, the window that was asked last hears that the drag has left. After a drop,
    // end has already cleared it, and it gets WM_DROP from DrgDrag instead.
    if (!taker)
        exception.run([this] { course.leave(); });
    exception.raise();
    return taker;
}

void Drag::followUser()
{
    PelPoint start;
    WinQueryMsgPos(0, &start);
    // Asks the window that is under the pointer already, without waiting for the mouse to move.
    follow(start, heldModifiers());
    QueueMessage message;
    // The drag also ends, without a drop, when the source is destroyed or another window takes the
    // capture.
    while (running && WinIsWindow(0, info.source) && WinQueryCapture(WINDOW_DESKTOP) == captor) {
        picture->show(sign());
        if (!WinGetMsg(0, &message, 0, 0, 0)) { // the loop outside has to see it too
            WinPostQueueMsg(QUEUE_CURRENT, message.id, message.p1, message.p2);
            break;
        }
        // Input steers the drag and goes to no window. Other messages are dispatched, so windows
        // keep working meanwhile.
        if (isInput(message.id))
            takeInput(message);
        else
            WinDispatchMsg(0, &message);
    }
}

void Drag::takeInput(const QueueMessage& message)
{
    if (message.id == WM_MOUSEMOVE)
        topLevel = topLevelUnderPointer();
    // Mouse messages bring their own position and modifiers. A key that comes up, or one without a
    // virtual key, leaves the pointer where it was but may have changed the modifiers.
    if (message.id != WM_CHAR)
        follow(message.pointer, highHalf(message.p2) & MODIFIERS);
    else if (message.p1 & KEY_UP || !(message.p1 & KEY_VIRTUAL))
        follow(info.position, heldModifiers());
    else
        takeKey(highHalf(message.p2));
    // Tested after follow, so that the drop goes to the window at the position of this last
    // message. A key that has just ended the drag prevents the drop.
    if (running && !ownQueue->press.held)
        letGo();
}

void Drag::takeKey(uint16_t key)
{
    if (key == VK_F1)
        course.askForHelp();
    // F1 and Esc both end the drag without a drop; with F1 the target is asked for help first.
    // Other keys, such as Ctrl, go on and may change the operation.
    running = key != VK_F1 && key != VK_ESC;
    if (running)
        follow(info.position, heldModifiers());
}

WindowHandle Drag::findTarget(PelPoint pointer) const
{
    // With a host, no top-level window means that the pointer is over none of this window system's
    // windows; the drag then belongs to others.
    if (screen().host && !topLevel)
        return 0;
    return isForeign(topLevel) ? peerTargetAt(topLevel, pointer) : targetAt(topLevel, pointer);
}

void Drag::follow(PelPoint pointer, uint16_t keys)
{
    // The exchange clears the flag, so one scroll counts once. It has the target asked again
    // although pointer and keys are as before.
    const bool hasScrolled = std::exchange(ownQueue->press.scrolled, false);
    const bool isStill = !hasScrolled && pointer.x == info.position.x &&
                         pointer.y == info.position.y && keys == modifiers;
    // A program that hangs can't say where it has the target now.
    if (isStill && isForeign(course.target()) && !ownQueue->press.held)
        return;
    const WindowHandle target = findTarget(pointer);
    // Set after the comparison with the old position and before ask, which sends the new one to
    // the target.
    info.position = pointer;
    modifiers = keys;
    // A still pointer can come over another window, for example when one closes. Only with the
    // same target is there nothing to say.
    if (isStill && target == course.target())
        return;
    course.moveTo(target);
    course.ask(operationFor(modifiers, wanted));
    // Over a window of this system the others hear that the drag has left them. Elsewhere they get
    // the operation that ask has just put into the information, which it does even without a
    // target.
    if (others && topLevel)
        others->leave();
    else if (others)
        others->moveTo(pointer, info.operation);
}

uint16_t Drag::agreed() const
{
    return course.target() ? course.agreed() : others ? others->agreed() : uint16_t{0};
}

DragPointer::Sign Drag::sign() const
{
    const uint16_t operation = agreed();
    return !operation               ? DragPointer::REFUSED
           : operation == DRAG_COPY ? DragPointer::COPIES
           : operation == DRAG_LINK ? DragPointer::LINKS
                                    : DragPointer::PLAIN;
}

void Drag::letGo()
{
    running = false;
    const uint16_t operation = course.target() ? course.agreed()
                               : others        ? others->drop()
                                               : uint16_t{0};
    // Nobody agreed, so taker stays 0 and run sends the leave.
    if (!operation)
        return;
    info.operation = operation;
    // end forgets the target, so no leave follows its drop. The desktop stands for a window of
    // another toolkit, whose drop was made above.
    taker = course.target() ? course.end() : WINDOW_DESKTOP;
}

}

bool isUserDragging() { return isDragging; }
bool isPressToDrag() { return dragButton() == 1 && ownQueue && !ownQueue->press.dragged; }

void selectByPress()
{
    if (ownQueue && ownQueue->press.button == 1)
        ownQueue->press.selects = true;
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

    // Read before Drag takes the capture, because endPress needs the window that held it during
    // the press.
    const WindowHandle holder = WinQueryCapture(WINDOW_DESKTOP);
    WindowHandle target = 0;
    PendingException exception;
    // The Drag is destroyed within this statement, so capture and keys are given back before the
    // press ends and before the target hears WM_DROP.
    exception.run([&] { target = Drag(*info, std::span(images, count), underWay).run(); });
    exception.run([=] { endPress(holder); });
    // Sent without waiting for the target. underWay goes along with the message, so the
    // information outlives this call. The desktop gets none, since the other toolkit has its drop
    // already. An exception is raised only afterwards, so that it can't cost the target its
    // message.
    if (target && target != WINDOW_DESKTOP)
        sendAndGoOn(target, WM_DROP, reinterpret_cast<MessageWord>(info),
                    isForeign(target) ? screen().host->lastInput() : 0, underWay);
    exception.raise();
    return target;
}

SpaceHandle DrgGetPS(WindowHandle window) { return WinGetPS(window); }
bool DrgReleasePS(SpaceHandle space) { return WinReleasePS(space); }
