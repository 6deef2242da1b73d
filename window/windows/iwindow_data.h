// What a window object keeps, and the list of its handlers.
#pragma once
#include "ihandler.hpp"
#include "ilnseq.hpp"
#include "iobservr.hpp"
#include "iwindow.hpp"
#include "platform/window/window.h"
#include <memory>

struct IHandlerEntry
{
    IHandler* handler; // null once another thread has destroyed it
    bool isRemoved;    // during a dispatch; the outermost one drops the entry
};
using IWindowHandlerList = ILinkedSequence<IHandlerEntry>; // the latest attached first

struct INotificationRecord
{
    IObserverList observers;
    IWindowNotifyHandler* handler = nullptr;
    bool isEnabled = false;
};

// What the first word of a window points at while window-word lookup is on.
struct IObjectWord
{
    std::uint32_t magic = 0x10C1DA7A;
    IWindow* window;
};

// Outlives its window object while a dispatch still needs it.
struct IWindowData
{
    enum Flag : std::uint32_t {
        autoDelete = 0x1,  // the object goes when its window is destroyed
        autoDestroy = 0x2, // the window goes with its object
        destroyed = 0x4,   // the window is gone or going
        primary = 0x8,     // top-level and without owner
        inWindowSet = 0x10,
        dispatching = 0x20,
        deleteAfterDispatch = 0x40,
        cachesMinimumSize = 0x400
    };

    IWindowData(IWindow& object, std::uint32_t flags)
        : object(&object), flags(flags), word{.window = &object}
    {}
    bool has(std::uint32_t flag) const { return flags & flag; }
    void set(std::uint32_t flag, bool on = true) { flags = on ? flags | flag : flags & ~flag; }
    void addUse() { ++uses; }
    void removeUse()
    {
        if (--uses == 0)
            delete this;
    }
    // A walk may stand on the entry.
    void markRemoved(IHandlerEntry& entry) { entry.isRemoved = hasRemovedHandlers = true; }
    void dropRemovedHandlers();

    IWindow* object; // null once it is deleted
    std::uint32_t flags;
    unsigned uses = 1;
    unsigned long layout = 0;
    unsigned long helpId = 0;
    unsigned long extendedStyle = 0;
    WindowProcedure savedProcedure = WinDefWindowProc;
    std::unique_ptr<IWindowHandlerList> handlers;
    bool hasRemovedHandlers = false;
    ISize fixedMinimumSize{-1, -1};
    ISize minimumSize;
    ISize characterSize;
    bool isFixingMinimumSize = false;
    std::unique_ptr<INotificationRecord> notification;
    IAccelTblHandle accelerators;
    IObjectWord word;
};

// One walk through a window's handlers. An event knows the walk that calls a handler with it, so
// that the handler can have the rest of the list called first.
class IHandlerWalk
{
public:
    explicit IHandlerWalk(IWindowData& window);
    // Behind the handler that the other walk is calling.
    IHandlerWalk(IWindowData& window, const IHandlerWalk& running);
    // True when a handler has dealt with the event.
    bool offer(IEvent& event, const IExceptionLocation& failure,
               const IExceptionLocation& destroyed);

private:
    bool callHandlers(IEvent& event);
    bool isConsumed(IException& exception, IEvent& event, const IExceptionLocation& location);

    IWindowData& window;
    IWindowHandlerList::Iterator position;
    const bool hadWindow;
    // The program's object whose command ended with an exception.
    const void* failed = nullptr;
};

// The window procedure of every window that has an object.
MessageWord libraryWindowProc(WindowHandle window, uint32_t id, MessageWord p1, MessageWord p2);
// What threads remember of windows and their objects no longer holds.
void forgetFoundWindows();
