#include "platform/window/windows/classes.h"
#include "platform/graphics/bitmaps.h"
#include "platform/graphics/errors.h"
#include "platform/window/core/core.h"
#include <algorithm>
#include <map>
#include <stdio.h>
#include <stdlib.h>

static constinit std::mutex classMutex;
static WindowClass* predefined; // filled while libraries are loaded

static std::map<std::string, WindowClass>& programClasses()
{
    static auto& only = *new std::map<std::string, WindowClass>;
    return only;
}

void addWindowClass(WindowClass& windowClass)
{
    std::lock_guard guard(classMutex);
    windowClass.next = predefined;
    predefined = &windowClass;
}

static const WindowClass* findNumber(uint32_t number)
{
    for (const WindowClass* c = predefined; c; c = c->next)
        if (c->number == number)
            return c;
    return nullptr;
}

const WindowClass* findClass(const char* nameOrNumber)
{
    std::lock_guard guard(classMutex);
    if (const uint32_t number = classNumber(nameOrNumber))
        return findNumber(number);
    if (!nameOrNumber)
        return nullptr;
    if (*nameOrNumber == '#')
        return findNumber(0xFFFF0000 + static_cast<uint32_t>(atoi(nameOrNumber + 1)));
    auto found = programClasses().find(nameOrNumber);
    return found == programClasses().end() ? nullptr : &found->second;
}

bool WinRegisterClass(AnchorBlock, const char* name, WindowProcedure procedure, uint32_t style,
                      uint32_t extraBytes)
{
    constexpr uint32_t mostExtraBytes = 0x10000;
    if (!name || !*name || !procedure || extraBytes > mostExtraBytes)
        return fail(WINERR_INVALID_PARAMETER);
    std::lock_guard guard(classMutex);
    WindowClass windowClass{
        .number = 0, .procedure = procedure, .addedStyle = style, .extraBytes = extraBytes};
    auto [entry, isNew] = programClasses().try_emplace(name, windowClass);
    if (isNew)
        entry->second.name = entry->first.c_str();
    return isNew || fail(WINERR_INVALID_CLASS);
}

int32_t WinQueryClassName(WindowHandle window, int32_t size, char* buffer)
{
    const WindowClass* kind;
    {
        CoreLock lock(coreMutex);
        const Window* target = findWindow(window);
        if (!target || !target->kind || !buffer || size <= 0)
            return fail(WINERR_INVALID_WINDOW);
        kind = target->kind;
    }
    int32_t length = kind->name ? snprintf(buffer, size, "%s", kind->name)
                                : snprintf(buffer, size, "#%u", kind->number & 0xFFFF);
    return std::min(length, size - 1);
}

ClassData::~ClassData()
{
    for (const BitmapHandle bitmap : loadedBitmaps)
        GpiDeleteBitmap(bitmap);
    for (const PointerHandle pointer : loadedPointers)
        WinDestroyPointer(pointer);
}

std::shared_ptr<void>* keptBy(WindowHandle window)
{
    ClassData* const data = classData(window);
    return data ? &data->kept : nullptr;
}

MessageWord notifyOwner(WindowHandle window, uint32_t code, MessageWord p2)
{
    WindowHandle owner;
    uint16_t id;
    {
        CoreLock lock(coreMutex);
        const Window* control = findWindow(window);
        if (!control)
            return 0;
        owner = control->owner;
        id = control->id;
    }
    return WinSendMsg(owner, WM_CONTROL, halves(id, code), p2);
}

uint32_t windowStyle(WindowHandle window)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    return target ? target->style : 0;
}

uint32_t classNumberOf(WindowHandle window)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    return target && target->kind ? target->kind->number : 0;
}

PelSize windowSize(WindowHandle window)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    return target ? target->size : PelSize{};
}

PelRect placeOf(WindowHandle window)
{
    const PelSize size = windowSize(window);
    return {0, 0, size.cx, size.cy};
}

WindowHandle frameOf(WindowHandle window)
{
    CoreLock lock(coreMutex);
    for (const Window* w = findWindow(window); w && w->kind; w = w->parent)
        if (w->kind->number == CLASS_FRAME)
            return w->handle;
    return 0;
}

WindowHandle topLevelOf(WindowHandle window)
{
    CoreLock lock(coreMutex);
    Window* target = findWindow(window);
    if (!target || !contains(desktop(), *target) || target == &desktop())
        return 0;
    return topLevelAround(*target).handle;
}

// ---- The pointer

bool isInside(WindowHandle window, PelPoint point) { return isInside(placeOf(window), point); }

PelPoint pointerIn(WindowHandle window)
{
    PelPoint pointer;
    WinQueryPointerPos(WINDOW_DESKTOP, &pointer);
    WinMapWindowPoints(WINDOW_DESKTOP, window, &pointer, 1);
    return pointer;
}

enum : uint32_t { LEAVE_TIMER = 100, LEAVE_INTERVAL = 60 }; // milliseconds

void watchPointer(WindowHandle window) { WinStartTimer(0, window, LEAVE_TIMER, LEAVE_INTERVAL); }

bool hasPointerLeft(WindowHandle window, MessageWord timer)
{
    return timer == LEAVE_TIMER && !(isInside(window, pointerIn(window)) && takesInput(window)) &&
           WinStopTimer(0, window, LEAVE_TIMER);
}
