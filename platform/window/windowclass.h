// For window classes written inside the layer. A class is one pair of files:
//
//   struct Lamp : ClassData { bool lit = false; };                 // kept for each window
//   static MessageWord lampProcedure(WindowHandle window, uint32_t message, MessageWord p1,
//                                    MessageWord p2)
//   {
//       Lamp& lamp = dataOf<Lamp>(window);
//       ...
//       return WinDefWindowProc(window, message, p1, p2);
//   }
//   static constinit WindowClass lampClass{.number = CLASS_LAMP, .procedure = lampProcedure,
//                                          .makeData = makeData<Lamp>};
//   ADD_WINDOW_CLASS(lampClass)
//
// Every message that leaves a procedure may run programs' code, which may destroy the window. Its
// data then stays until the procedure has returned; for all else ask WinIsWindow. Programs throw
// exceptions through procedures: give back what you hold by scoped objects.
#pragma once
#include "platform/graphics/rectangles.h"
#include "platform/graphics/spaces.h"
#include "platform/window/window.h"
#include <memory>
#include <utility>
#include <vector>

struct ClassData
{
    virtual ~ClassData();

    // Of a scroll bar: false leaves the wheel to one further out.
    virtual bool takesWheel() const { return true; }
    // Of one of that size: how far its owner has scrolled, in pels. 0 where that can't be told, or
    // where each line is one of text.
    virtual int32_t pelsScrolled(PelSize /*bar*/) const { return 0; }
    // Whether a child may be visible, whoever shows it. Runs no program's code.
    virtual bool showsChild(WindowHandle) const { return true; }
    // Of a button: whether it is on.
    virtual bool isChecked() const { return false; }

    // Loaded for the window or one inside it, and destroyed with it.
    std::vector<BitmapHandle> loadedBitmaps;
    std::vector<PointerHandle> loadedPointers;
    std::shared_ptr<void> kept; // see keptBy()
};

template <class Data>
std::unique_ptr<ClassData> makeData()
{
    return std::make_unique<Data>();
}

// p2 of WM_CREATE.
struct Creation
{
    const char* text;
    const void* presParams;
};

// Windows of classes with higher numbers are parts of others, which alone make them.
constexpr uint32_t HIGHEST_CLASS = 0xFFFFFEFF;

struct WindowClass
{
    uint32_t number; // a ClassNumber
    WindowProcedure procedure;
    uint32_t addedStyle = 0; // for every new window
    uint32_t extraBytes = 0; // of window words from index 0 on
    std::unique_ptr<ClassData> (*makeData)() = nullptr;
    // A program wrote the style word. Runs no program's code, so it must not send.
    void (*styleWritten)(WindowHandle window, uint32_t oldStyle) = nullptr;
    // Windows with this style draw only a few lines, and what is behind them shows in between.
    bool (*isSeeThrough)(uint32_t style) = nullptr;
    // The focus went on from a window inside this one; 0 stands for those outside.
    void (*focusMoved)(WindowHandle window, WindowHandle from) = nullptr;
    const char* name = nullptr; // of a program's class; else "#" and the number
    WindowClass* next = nullptr;
};

// The class object must last. A number that is taken already keeps its class.
void addWindowClass(WindowClass& windowClass);
#define ADD_WINDOW_CLASS(object)                                                                   \
    [[gnu::constructor]] static void object##Added() { addWindowClass(object); }

// The data of a window of one of these classes; null for any other.
ClassData* classData(WindowHandle window);
// Inside the window's own procedure.
template <class Data>
Data& dataOf(WindowHandle window)
{
    return static_cast<Data&>(*classData(window));
}

// Reports to the owner, if there is one, with the control's present id.
MessageWord notifyOwner(WindowHandle window, uint32_t code, MessageWord p2 = 0);
// From there outwards, all hear where the user works, until one says that they stay as they are.
void tellKeyUsed(WindowHandle control, WindowHandle around);
// A colour of the window: its own or an inherited parameter, else the system colour.
int32_t windowColor(WindowHandle window, uint32_t parameter, int32_t systemColor);
uint32_t windowStyle(WindowHandle window);
PelSize windowSize(WindowHandle window);
PelRect placeOf(WindowHandle window); // the whole window, in its own coordinates
// Without painting anything. False for a dead window.
bool keepText(WindowHandle window, const char* text);

bool isInside(WindowHandle window, PelPoint point);
PelPoint pointerIn(WindowHandle window);
// Nobody tells a window that the pointer has left it, or that a dialog keeps the user from it now.
// This looks after it from time to time...
void watchPointer(WindowHandle window);
// ...until this answers true to a WM_TIMER with its id.
bool hasPointerLeft(WindowHandle window, MessageWord timer);

// Everything between its making and its end paints the window's update region. Colours are red <<
// 16 | green << 8 | blue.
class Painting
{
public:
    explicit Painting(WindowHandle window) : space(WinBeginPaint(window, 0, &area))
    {
        GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    }
    ~Painting() { WinEndPaint(space); }
    Painting(const Painting&) = delete;
    Painting& operator=(const Painting&) = delete;
    operator SpaceHandle() const { return space; }

    PelRect area{};

private:
    SpaceHandle space;
};

// Draws into the window outside a paint message, or measures its text. Colours as above.
class WindowSpace
{
public:
    explicit WindowSpace(WindowHandle window) : space(WinGetPS(window))
    {
        GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    }
    ~WindowSpace() { WinReleasePS(space); }
    WindowSpace(const WindowSpace&) = delete;
    WindowSpace& operator=(const WindowSpace&) = delete;
    operator SpaceHandle() const { return space; }

private:
    SpaceHandle space;
};

LAYER_CALLS_BEGIN
// For destructors: what programs' code throws when it hears of it goes no further.
void destroyQuietly(WindowHandle window) noexcept;
// Whether the window draws only a few lines or letters over what its parent has painted.
bool showsParent(WindowHandle window);
// For the system's own dialogs, which look the same whatever the colours of their owner.
void keepSystemColors(WindowHandle dialog);
// The frame around a window, itself included; 0 = none.
WindowHandle frameOf(WindowHandle window);
// 0 for programs' classes.
uint32_t classNumberOf(WindowHandle window);
// What goes with the window, such as pictures of the class libraries that it only names. Null when
// it is of a program's class or gone.
std::shared_ptr<void>* keptBy(WindowHandle window);
LAYER_CALLS_END

// Destroyed at the end of its scope, unless it is kept.
class TemporaryWindow
{
public:
    explicit TemporaryWindow(WindowHandle window) : window(window) {}
    ~TemporaryWindow() { destroyQuietly(window); }
    TemporaryWindow(const TemporaryWindow&) = delete;
    TemporaryWindow& operator=(const TemporaryWindow&) = delete;

    operator WindowHandle() const { return window; }
    WindowHandle keep() { return std::exchange(window, 0); }

private:
    WindowHandle window;
};

// Only this part of the window exists for the screen and the mouse, in the window's coordinates;
// null: all of it. A drop-down's list area is there for its list alone.
void setWindowPart(WindowHandle window, const PelRect* part);

// Accelerators. The function sees each key message before it is handed out: once for every window
// from the focus window up to its frame, after that window's own WM_TRANSLATEACCEL, and last for
// window 0, the queue. True: the message is rewritten or taken.
using KeyTranslator = bool (*)(WindowHandle window, QueueMessage& message);
void setKeyTranslator(KeyTranslator translator);

// Menus. While set, the calling thread's key messages go to this window instead of the focus
// window, whose focus stays. Answers the target before.
WindowHandle setKeyTarget(WindowHandle window);

// Where the user types into the window, in its coordinates. While it has the focus, the host's
// input method shows there what it makes of keys, and gives the finished text as typed characters.
void setTextCursor(WindowHandle window, const PelRect& place);

// Modal frames. A blocked top-level window gets no button and key input and is not activated by the
// user; a press on it brings the blocking window forward instead. Blocks nest.
void blockInput(WindowHandle topLevel, WindowHandle blocker);
void unblockInput(WindowHandle topLevel, WindowHandle blocker);
// It is enabled, as is all around it, and no modal frame keeps the user from it.
bool takesInput(WindowHandle window);

// The child of the desktop around a window, itself included; 0 = none.
WindowHandle topLevelOf(WindowHandle window);

// The top-level window that this one is a part of, as joinOwner says; else itself.
WindowHandle wholeOf(WindowHandle topLevel);

// The window inside the top-level window that had the focus last, if it can take it again; 0 =
// none.
WindowHandle lastFocusIn(WindowHandle topLevel);
// The field or list beside the one that the user was in last, which is hidden or disabled now; 0 =
// none.
WindowHandle besideLastIn(WindowHandle frame);
// Where the user goes on when only the title bar of a frame stays in sight: in a frame beside it,
// or in its owner. 0: there is none.
WindowHandle frameAfter(WindowHandle minimized);
// It is to have the focus when the frames around it are active again.
void noteFocus(WindowHandle window);
// As WinTrackRect, in the coordinates of the window's parent. A window on the screen follows the
// mouse at once.
bool trackWindow(WindowHandle window, TrackInfo& info);
// The host's window manager moves or sizes the top-level window until the mouse button is up. False
// when there is none that does, or no button began it.
bool trackByHost(WindowHandle window, uint32_t edges);

// What the host's window manager and task bar show of a top-level window.
void setHostIcon(WindowHandle topLevel, PointerHandle icon);
// Off the screen, to be brought back by the user from the host's task bar.
[[gnu::visibility("default")]] void setHostMinimized(WindowHandle topLevel, bool minimized);
// The same for one that the user hides: for its program it is hidden, and nothing else.
void putAway(WindowHandle topLevel, bool isAway);
void setHostMaximized(WindowHandle topLevel, bool maximized);
void setHostUrgent(WindowHandle topLevel, bool urgent);
// The host's window manager brought it back, and says what becomes active.
bool isBroughtBackByHost(WindowHandle topLevel);
// For those who size it by the host's means.
void setHostSmallest(WindowHandle topLevel, PelSize size);
// The host's window manager did it, and places the window itself.
bool isMaximizedByHost(WindowHandle topLevel);
// The same for one that the host has maximized no longer.
bool isRestoredByHost(WindowHandle topLevel);
// The window's place in its parent, or the one that it had before the host maximized it.
PelRect normalPlaceOf(WindowHandle window);
