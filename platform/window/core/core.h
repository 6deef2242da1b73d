// What the files of the window system share: the windows, the queues, and the one lock that guards
// both. A message takes the lock once at most, and nothing long happens under it. No program's code
// ever runs while it is held: after a call into a window procedure, look every handle up again.
#pragma once
#include "platform/graphics/bidi.h"
#include "platform/graphics/pels/area.h"
#include "platform/graphics/surface.h"
#include "platform/window/accelerators.h"
#include "platform/window/core/host.h"
#include "platform/window/core/inputevent.h"
#include "platform/window/windowclass.h"
#include <algorithm>
#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

using graphics::Area;

extern std::mutex coreMutex;
using CoreLock = std::unique_lock<std::mutex>;

struct MessageQueue;

struct PresParam
{
    uint32_t id;
    std::string data;
};

struct Window
{
    WindowHandle handle;
    MessageQueue* queue = nullptr; // of the thread that owns it; null for desktop and object root
    const WindowClass* kind = nullptr;
    std::atomic<WindowProcedure> procedure = nullptr;
    uint32_t style = 0;
    uint16_t id = 0;
    uint32_t bidi = BIDI_STANDARD;
    WindowHandle owner = 0;

    Window* parent = nullptr;
    Window *above = nullptr, *below = nullptr; // neighbours in the order of the siblings
    Window *topChild = nullptr, *bottomChild = nullptr;
    Window* paintedChild = nullptr; // where the search for what to paint goes on
    uint32_t searchRound = 0;       // in this round of its queue
    PelPoint at{};                  // lower left corner in the parent
    PelSize size{};
    struct
    {
        int32_t from = 0, to = 0;
    } lowered; // where a frame was and is at the bottom since its parent has less room for it
    std::optional<PelPoint> takenTo; // where its owner went with a frame that was hidden
    std::optional<PelRect> part;     // of the window that exists on the screen; else all of it

    std::string text;
    std::vector<PresParam> presParams;
    std::vector<uint8_t> words;
    std::unique_ptr<ClassData> data;

    Area update;              // what is to be painted, in the window's coordinates
    Area pausedUpdate;        // what a pause inside the window's own paint message added
    bool updateBelow = false; // the window or one inside it may have something to paint
    bool updatesOff = false;
    bool creating = true;
    bool destroying = false;
    bool silent = false;  // has heard WM_DESTROY, which is the last of all
    bool isOwner = false; // has been one
    bool dead = false;
    int32_t painting = 0;    // paint messages in progress
    uint32_t paintRound = 0; // of its queue, at the latest paint message that was fetched
    int32_t calls = 0;       // procedure calls in progress, on the owning thread

    // Children of the desktop.
    std::unique_ptr<HostWindow> host; // null on the memory screen and before the first show
    bool minimized = false;
    bool isPutAway = false;          // hidden by the user, who finds it in the host's task bar
    bool hasSystemColors = false;    // whatever its owner has
    bool isPartOfOwner = false;      // to the user
    std::vector<PelRect> shownParts; // else all of it
    std::vector<WindowHandle> blockers;
    WindowHandle lastFocus = 0; // inside it
    uint32_t presses = 0;       // of keys and mouse buttons while it was active

    AccelTableHandle accelerators = 0; // maybe destroyed

    explicit Window(WindowHandle handle) : handle(handle) {}
    bool has(uint32_t styleBits) const { return style & styleBits; }
    bool appears() const { return has(WS_VISIBLE) && !minimized; } // where its parent does
    bool isSeeThrough() const { return kind && kind->isSeeThrough && kind->isSeeThrough(style); }
    // Whether the parent may draw where the child is, which then has to paint after it.
    bool drawsUnder(const Window& child) const
    {
        return !has(WS_CLIPCHILDREN) || child.isSeeThrough();
    }
    PelRect inside() const { return {0, 0, size.cx, size.cy}; }
    PelRect inParent() const { return moved(inside(), at); }
    PelRect shape() const { return part ? intersect(*part, inside()) : inside(); }
    PelRect shapeInParent() const { return moved(shape(), at); }
    // The point is in the parent's coordinates.
    bool covers(PelPoint point) const
    {
        const auto holds = [&](const PelRect& area) { return isInside(moved(area, at), point); };
        return appears() && holds(shape()) &&
               (shownParts.empty() || std::ranges::any_of(shownParts, holds));
    }
};

// A message that a thread sent to a window of another one.
struct SentMessage
{
    SentMessage(WindowHandle window, uint32_t id, MessageWord p1, MessageWord p2, uint32_t sender)
        : window(window), id(id), p1(p1), p2(p2), sender(sender)
    {}

    WindowHandle window;
    uint32_t id;
    MessageWord p1, p2;
    uint32_t sender; // the thread that waits; 0 = nobody
    MessageWord answer = 0;
    std::atomic<bool> done = false;
    uint32_t program = 0, number = 0; // when the sender is in another process
    std::shared_ptr<const void> held; // what the receiver needs until it has dealt with the message
};

struct Timer
{
    WindowHandle window;
    uint32_t id;
    uint32_t interval;
    uint64_t due;
};

struct MessageQueue
{
    QueueHandle handle;
    uint32_t thread;
    std::deque<std::shared_ptr<SentMessage>> sent;
    std::deque<QueueMessage> posted;
    std::deque<InputEvent> input;
    std::deque<QueueMessage> ready; // input whose window is known
    std::vector<Timer> timers;
    uint32_t paintRound = 1;               // begins when all windows had their turn, and at timers
    bool isTimersTurn = true;              // all had theirs since the latest one
    bool hasPainted = false;               // what is not shown yet
    std::vector<WindowHandle> paintAtOnce; // synchronous windows with something to paint
    std::vector<HelpHook> helpHooks;       // newest last
    PelPoint messagePosition{};
    uint32_t messageTime = 0;
    WindowHandle pointerOver = 0; // at the last input event: the top-level window, as the host says
    WindowHandle keyTarget = 0;
    std::optional<AccelTableHandle> accelerators; // else the system\'s own keys
    Press press;                                  // the last one of a mouse button
    bool drew = false;                            // since the pictures were last shown
    bool idle = false;                            // the last peek found nothing
    bool ending = false;
};

// The number in the handles of the process's windows.
extern uint32_t windowProgram;

// Null for a thread without one.
extern __thread MessageQueue* ownQueue __attribute__((tls_model("initial-exec")));

// What the user's input goes to, in all of the process.
struct InputFocus
{
    WindowHandle focus = 0, active = 0, capture = 0;
    QueueHandle pressed = 0; // that the last press of a mouse button went to
    WindowHandle host = 0;   // that the host made active
    WindowHandle asked = 0;  // for which the program has asked the host since
    bool elsewhere = false;  // another program is active
    PelPoint pointer{};
    PointerHandle shape = 0; // that the pointer has
    WindowHandle edited = 0; // the last window that told where its text cursor is
    PelRect textCursor{};    // there
};
extern InputFocus inputFocus;

// Windows of the calling thread that it has lately sent messages to. It needs no lock for them:
// only the thread itself destroys its windows.
extern __thread Window* recentWindows[8] __attribute__((tls_model("initial-exec")));
inline Window*& recentPlaceOf(WindowHandle handle) { return recentWindows[handle % 8]; }
inline Window* findRecentWindow(WindowHandle handle)
{
    Window* recent = recentPlaceOf(handle);
    return recent && recent->handle == handle ? recent : nullptr;
}

// All functions below need the lock.

Window& desktop();
Window& objectRoot();
Window* findWindow(WindowHandle handle);                  // also the two above; null for a dead one
WindowHandle enterWindow(std::unique_ptr<Window> window); // gives it its handle
void removeWindow(Window& window);
std::vector<WindowHandle> windowsOf(const MessageQueue& queue);

MessageQueue* findQueue(QueueHandle handle);
const std::vector<MessageQueue*>& allQueues();
void enterQueue(MessageQueue& queue);
void removeQueue(MessageQueue& queue);

// Behind the sibling in front; null: to the top.
void link(Window& window, Window& parent, Window* front);
void unlink(Window& window);
Window& topLevelAround(Window& window); // the child of the desktop or the object root
bool contains(const Window& outer, const Window& inner); // also itself
bool isVisible(const Window& window);
bool isShowing(const Window& window);
bool isEnabled(const Window& window); // with all windows around it
PelPoint originOnDesktop(const Window& window);
