// What the window system needs of the host's screen. Without a display there is no host: the
// desktop then has one picture, in which all top-level windows lie.
#pragma once
#include "platform/graphics/screen.h"
#include "platform/window/records.h"
#include <span>
#include <string>

// What the host's window manager takes a window for. It leaves popups alone.
enum class HostRole { popup, frame, dialog };

// A top-level window as the host sees it. Positions are desktop coordinates.
class HostWindow
{
public:
    virtual ~HostWindow() = default;
    std::shared_ptr<Surface> surface;
    PelRect where{}; // as the host has it
    bool minimized = false, maximized = false;
    PelRect normal{}; // where it lay before the host maximized it

    virtual void place(const PelRect& where) = 0; // the surface changes its size with it
    virtual bool show(bool visible) = 0;          // false: it was so before
    virtual void setOwner(HostWindow& owner) = 0; // in front of which it stays
    virtual void leaveOwner() = 0;                // until it gets one again
    virtual void moveToTop() = 0;
    virtual void moveToBottom() = 0; // of all on the screen
    virtual void moveBehind(HostWindow& front) = 0;
    virtual bool requestFocus() = 0; // false: not while it is hidden
    virtual void setTitle(const std::string& title) = 0;
    virtual void setIcon(PointerHandle icon) = 0;
    virtual void setMinimized(bool minimized) = 0;
    virtual void setMaximized(bool maximized) = 0;
    virtual void setListed(bool listed) = 0;    // in the host's task bar
    virtual void setUrgent(bool urgent) = 0;    // calls for the user's attention
    virtual void setModal(bool modal) = 0;      // keeps the user from its owner
    virtual void setEnabled(bool enabled) = 0;  // else the user can't give it the keyboard
    virtual void setSmallest(PelSize size) = 0; // for the user
    // The user moves or sizes it with the pressed mouse button, by the TrackFlag edges, until the
    // release comes as usual. False: not by the host.
    virtual bool letUserTrack(uint32_t edges, PelPoint pressedAt) = 0;
    virtual void showParts(std::span<const PelRect> parts) = 0;
    virtual void present() = 0; // what was drawn since the last time
    // The host asked at that time whether the program still works with the window.
    virtual void answerHost(uint32_t time) = 0;
};

class HostClipboard;
class HostDrag;

class Host
{
public:
    virtual ~Host() = default;
    virtual HostClipboard& clipboard() = 0;
    virtual HostDrag& drag() = 0;
    virtual PelPoint pointerPosition() = 0;
    // The top-level window, also one of another program; 0: neither.
    virtual WindowHandle windowUnderPointer() = 0;
    virtual void presentSoon() = 0;    // should nobody present until then
    virtual void notePresenting() = 0; // of all windows, which begins
    virtual void awaitPresented() = 0; // before their pictures change
    // The system colours that programs changed, for all programs on the screen.
    virtual void shareColors(std::span<const uint32_t> colors) = 0;

    virtual bool hasManager() const = 0; // that says which window becomes active
    virtual bool maximizes() const = 0;  // the manager, and places what it maximizes
    virtual bool isGone() const = 0;     // for good

    // By the host's clock. What the user did last in another program may be meant for this one,
    // whose next windows then get the keyboard.
    virtual uint32_t lastInput() const = 0;
    virtual void takeInputOf(uint32_t time) = 0;
    // When the user started the program, which speaks for him while it has no window; 0: it has
    // one, or runs for long. The program that it speaks to may take the keyboard, unless he has
    // gone on elsewhere since.
    virtual uint32_t startTime() = 0;
    virtual void takeStartOf(uint32_t time) = 0;

    // These come under the core's lock.

    // The owner may be null.
    virtual std::unique_ptr<HostWindow> makeWindow(WindowHandle window, const PelRect& where,
                                                   HostRole role, HostWindow* owner) = 0;
    virtual void setPointer(PointerHandle pointer) = 0;
    virtual void movePointer(PelPoint position) = 0;
    // All of the pointer's events come to the program; null: as usual again.
    virtual void capturePointer(HostWindow* window) = 0;
    // Where a window that lies there may spread out on its monitor, panels left free.
    virtual PelRect workArea(const PelRect& where) = 0;
    // All monitors together, as they are now. The desktop keeps the area that it began with.
    virtual PelRect area() const = 0;
};

// Looks for the host again when it has gone. Needs no lock.
void renewScreen();
