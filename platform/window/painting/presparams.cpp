/*
 * Stores the colours and fonts set on windows and finds the value that holds for a window. A
 * lookup takes the window's own value or walks through parents and owners, refusing inherited
 * letters that could not be read on the ground met on the way. Setting or removing a value tells
 * the window and those below it that have none of their own. Messages go out only after the lock
 * is released.
 */
#include "platform/window/painting/presparams.h"
#include "platform/graphics/errors.h"
#include "platform/window/drawing.h"
#include "platform/window/messages/delivery.h"
#include "platform/window/windowclass.h"
#include <algorithm>
#include <string.h>

// The pointer leads into the window's list and holds only until that list changes.
static const PresParam* ownParam(const Window& window, uint32_t id)
{
    for (const PresParam& param : window.presParams)
        if (param.id == id)
            return &param;
    return nullptr;
}

// From the parent; where that is none of the program's windows, from the owner.
static const Window* inheritsFrom(const Window& window, uint32_t id)
{
    if (window.parent && window.parent->queue)
        return window.parent;
    // A window that keeps the system colours still takes its owner's font, and a parent among the
    // program's windows comes before this rule.
    if (window.hasSystemColors && id != PP_FONT)
        return nullptr;
    const Window* owner = findWindow(window.owner);
    return owner && owner->queue ? owner : nullptr;
}

// The system's own ground for dialogs and tool bars.
static bool isUsualGround(int32_t color)
{
    return color == systemColor(SYSCLR_DIALOG) || color == systemColor(SYSCLR_MENU);
}

// A missing value or one shorter than a colour gives the fallback. The bytes are copied because
// text data need not be aligned for a number.
static int32_t colorIn(const PresParam* param, int32_t otherwise)
{
    if (param && param->data.size() >= sizeof otherwise)
        memcpy(&otherwise, param->data.data(), sizeof otherwise);
    return otherwise;
}

// Light letters, which a frame has for its dark ground, are lost in its dialogs and tool bars.
static bool areLostOn(int32_t ground, const PresParam& letters)
{
    return ground != NO_COLOR && isUsualGround(ground) &&
           !isReadOn(ground, colorIn(&letters, ground));
}

const PresParam* findPresParam(const Window& window, uint32_t id)
{
    // Owners may form a ring.
    constexpr int deepest = 1000;
    int32_t ground = NO_COLOR;
    const Window* from = &window;
    for (int depth = 0; from && depth < deepest; ++depth, from = inheritsFrom(*from, id)) {
        // The window's own letters are never refused, as no ground is known at the first step.
        // Refused letters end the search: the caller then uses its default, not a value from
        // further out.
        if (const PresParam* param = ownParam(*from, id))
            return areLostOn(ground, *param) ? nullptr : param;
        // Noted after the letters of the same window were looked for, so a window's letters are
        // not judged by its own ground, only by one nearer to the asker.
        if (id == PP_FOREGROUND && ground == NO_COLOR)
            ground = colorIn(ownParam(*from, PP_BACKGROUND), NO_COLOR);
    }
    return nullptr;
}

// The text belongs to the parameter and is valid only while the lock is held and the value stays.
const char* fontOf(const Window& window)
{
    const PresParam* font = findPresParam(window, PP_FONT);
    return font ? font->data.c_str() : lookFont();
}

void keepSystemColors(WindowHandle dialog)
{
    CoreLock lock(coreMutex);
    if (Window* window = findWindow(dialog))
        window->hasSystemColors = true;
}

static void collectHeirs(const Window& window, uint32_t id, std::vector<WindowHandle>& heirs)
{
    // Owners may form a ring, and a window can be reached twice; this ends the recursion and keeps
    // each message single.
    if (std::find(heirs.begin(), heirs.end(), window.handle) != heirs.end())
        return;
    heirs.push_back(window.handle);
    // A child with its own value shields everything that inherits through it.
    for (const Window* child = window.topChild; child; child = child->below)
        if (!ownParam(*child, id))
            collectHeirs(*child, id, heirs);
    for (const Window* root : {&desktop(), &objectRoot()})
        for (const Window* owned = root->topChild; owned; owned = owned->below)
            if (owned->owner == window.handle && !ownParam(*owned, id))
                collectHeirs(*owned, id, heirs);
}

// The window hears of it, then everyone who inherits the value.
static void tellHeirs(CoreLock& lock, const Window& window, uint32_t id)
{
    std::vector<WindowHandle> heirs;
    collectHeirs(window, id, heirs);
    // The procedures that get the message may call back into functions that take the lock. Handles
    // are kept because a window may be gone by its turn.
    lock.unlock();
    for (WindowHandle heir : heirs)
        WinSendMsg(heir, WM_PRESPARAMCHANGED, id, 0);
}

bool WinSetPresParam(WindowHandle window, uint32_t id, uint32_t length, const void* data)
{
    if (!id || (!data && length))
        return fail(WINERR_INVALID_PARAMETER);
    // Callers give the length of a font's text one too long.
    if (id == PP_FONT && length)
        length = static_cast<uint32_t>(strnlen(static_cast<const char*>(data), length));

    CoreLock lock(coreMutex);
    Window* target = findWindow(window);
    if (!target || !target->queue)
        return fail(WINERR_INVALID_WINDOW);
    std::string value(static_cast<const char*>(data), length);
    // Replaced in place, so a window has at most one value for each id.
    if (const PresParam* own = ownParam(*target, id))
        const_cast<PresParam*>(own)->data = std::move(value);
    else
        target->presParams.push_back({id, std::move(value)});
    tellHeirs(lock, *target, id);
    return true;
}

bool WinRemovePresParam(WindowHandle window, uint32_t id)
{
    CoreLock lock(coreMutex);
    Window* target = findWindow(window);
    if (!target || !target->queue)
        return fail(WINERR_INVALID_WINDOW);
    // Erased before anyone is told, so a lookup made in answer to the message finds the inherited
    // value.
    if (!std::erase_if(target->presParams, [=](const PresParam& param) { return param.id == id; }))
        return fail(WINERR_NOT_FOUND);
    tellHeirs(lock, *target, id);
    return true;
}

uint32_t WinQueryPresParam(WindowHandle window, uint32_t id, uint32_t id2, uint32_t* foundId,
                           uint32_t size, void* buffer, uint32_t options)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    if (!target || (!buffer && size))
        return fail(WINERR_INVALID_WINDOW);
    auto find = [&](uint32_t wanted) {
        return options & PRESPARAM_OWN ? ownParam(*target, wanted) : findPresParam(*target, wanted);
    };
    // The first id wins even from a distant parent; the second is tried only when the first is
    // found nowhere.
    const PresParam* param = find(id);
    if (!param && id2)
        param = find(id2);
    if (!param)
        return 0;
    if (foundId)
        *foundId = param->id;
    // A text comes with its NUL.
    const size_t length = param->data.size() + (param->id == PP_FONT);
    // A font text of 3 letters counts as 4 bytes. With a buffer of 3 the letters are copied
    // without the NUL and 3 is returned.
    const uint32_t copied = static_cast<uint32_t>(std::min<size_t>(length, size));
    if (copied)
        memcpy(buffer, param->data.c_str(), copied);
    return copied;
}

int32_t windowColor(WindowHandle window, uint32_t parameter, int32_t systemIndex)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    const PresParam* param = target ? findPresParam(*target, parameter) : nullptr;
    const int32_t usual = systemColor(systemIndex), color = colorIn(param, usual);
    // The ground of a dialog or a tool bar is not that of the fields in it.
    const bool isOthersGround = systemIndex == SYSCLR_FIELD_BACKGROUND && isUsualGround(color) &&
                                !ownParam(*target, parameter);
    // A field in a dialog with the usual dialog colour would inherit that colour; it gets the
    // system's field background instead, unless the colour was set on the field itself.
    return isOthersGround ? usual : color;
}
