// Handles that the window system gives out. They name things and own nothing.
#pragma once
#include "ihandle.hpp"
#include "inotify.hpp"

using IEventParameter1 = IEventData;
using IEventParameter2 = IEventData;
using IEventResult = IEventData;

class IThreadId : public IHandle
{
public:
    using IHandle::IHandle;
    unsigned long asUnsigned() const { return value(); }
};

class IAnchorBlockHandle : public IHandle
{
public:
    using IHandle::IHandle;
};

class IPresSpaceHandle : public IHandle
{
public:
    using IHandle::IHandle;
};

class IRegionHandle : public IHandle
{
public:
    using IHandle::IHandle;
};

class IAccelTblHandle : public IHandle
{
public:
    using IHandle::IHandle;
};

class IMenuHandle : public IHandle
{
public:
    using IHandle::IHandle;
};

// A loaded library; 0 is the program itself.
class IModuleHandle : public IHandle
{
public:
    using IHandle::IHandle;
};

// Which windows of this program hear a broadcast. Another copy of it hears postEvent(), by the
// handle that it has left in a profile.
enum class BroadcastTo { descendants, frames, descendantFrames };

// Serves in all programs of the user that have a display. To the windows of others events carry
// numbers, no addresses: what is longer lies in a profile or a file.
class IWindowHandle : public IHandle
{
public:
    using IHandle::IHandle;

    Boolean isValid() const;
    void postEvent(unsigned long eventId, const IEventParameter1& parameter1 = {},
                   const IEventParameter2& parameter2 = {}) const;
    IEventResult sendEvent(unsigned long eventId, const IEventParameter1& parameter1 = {},
                           const IEventParameter2& parameter2 = {}) const;
    void postEvents(unsigned long eventId, const IEventParameter1& parameter1 = {},
                    const IEventParameter2& parameter2 = {},
                    BroadcastTo to = BroadcastTo::descendants) const;
    void sendEvents(unsigned long eventId, const IEventParameter1& parameter1 = {},
                    const IEventParameter2& parameter2 = {},
                    BroadcastTo to = BroadcastTo::descendants) const;
};

class IMessageQueueHandle : public IHandle
{
public:
    using IHandle::IHandle;

    void postEvent(unsigned long eventId, const IEventParameter1& parameter1 = {},
                   const IEventParameter2& parameter2 = {}) const;
    static void postEvent(const IMessageQueueHandle& queue, unsigned long eventId,
                          const IEventParameter1& parameter1, const IEventParameter2& parameter2);
    // To every message queue.
    static void postEvents(unsigned long eventId, const IEventParameter1& parameter1 = {},
                           const IEventParameter2& parameter2 = {});
};

class IProfileHandle : public IHandle
{
public:
    using IHandle::IHandle;
};
