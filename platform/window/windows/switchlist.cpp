/*
 * Keeps the list of switch entries by handle and passes each change on to the host window of the
 * entry's window. The list has its own lock, which is freed before showInTaskBar takes the core
 * lock, so the two are not held together here. Callers get copies of entries, which later changes
 * don't touch.
 */
#include "platform/window/windows/switchlist.h"
#include "platform/graphics/errors.h"
#include "platform/window/core/core.h"
#include <algorithm>
#include <map>
#include <string.h>

namespace {

struct SwitchList
{
    std::mutex lock;
    std::map<uint32_t, SwitchEntry> entries;
    uint32_t last = 0;
};

}

static SwitchList& list()
{
    // Made with new and not deleted, so it is still there for threads that run while the program
    // ends.
    static SwitchList& only = *new SwitchList;
    return only;
}

std::string titleOf(const SwitchEntry& entry)
{
    // A title that fills its whole field has no closing zero, so the length is bounded. If it is
    // all blanks, the search gives npos, and npos + 1 is 0: the title becomes empty.
    std::string title(entry.title, strnlen(entry.title, sizeof entry.title));
    title.resize(title.find_last_not_of(' ') + 1);
    return title;
}

static void showInTaskBar(const SwitchEntry& entry, bool listed)
{
    CoreLock lock(coreMutex);
    const Window* window = findWindow(entry.window);
    if (!window || !window->host)
        return;
    // An empty title leaves the host's title as it was.
    if (const std::string title = titleOf(entry); listed && !title.empty())
        window->host->setTitle(title);
    window->host->setListed(listed);
}

static bool isListed(const SwitchEntry& entry) { return entry.visibility == SWITCH_VISIBLE; }

std::vector<SwitchEntry> listedWindows()
{
    std::vector<SwitchEntry> listed;
    std::lock_guard guard(list().lock);
    for (const auto& [handle, entry] : list().entries)
        if (isListed(entry))
            listed.push_back(entry);
    return listed;
}

bool isListed(WindowHandle window)
{
    std::lock_guard guard(list().lock);
    return std::ranges::any_of(list().entries, [=](const auto& entry) {
        return entry.second.window == window && isListed(entry.second);
    });
}

uint32_t WinQuerySwitchHandle(WindowHandle window, uint32_t)
{
    std::lock_guard guard(list().lock);
    // If a window has several entries, the one with the lowest handle is found, as the map is
    // sorted.
    for (const auto& [handle, entry] : list().entries)
        if (entry.window == window)
            return handle;
    return 0;
}

uint32_t WinCreateSwitchEntry(AnchorBlock, const SwitchEntry* entry)
{
    if (!entry)
        return fail(WINERR_INVALID_PARAMETER);
    uint32_t handle;
    {
        std::lock_guard guard(list().lock);
        handle = ++list().last;
        list().entries[handle] = *entry;
    }
    showInTaskBar(*entry, isListed(*entry));
    return handle;
}

uint32_t WinQuerySwitchEntry(uint32_t handle, SwitchEntry* entry)
{
    std::lock_guard guard(list().lock);
    auto found = list().entries.find(handle);
    if (found == list().entries.end() || !entry) {
        fail(WINERR_NOT_FOUND);
        return WINERR_NOT_FOUND;
    }
    *entry = found->second;
    return 0;
}

uint32_t WinChangeSwitchEntry(uint32_t handle, const SwitchEntry* entry)
{
    {
        std::lock_guard guard(list().lock);
        auto found = list().entries.find(handle);
        if (found == list().entries.end() || !entry) {
            fail(WINERR_NOT_FOUND);
            return WINERR_NOT_FOUND;
        }
        found->second = *entry;
    }
    showInTaskBar(*entry, isListed(*entry));
    return 0;
}

uint32_t WinRemoveSwitchEntry(uint32_t handle)
{
    // The copy tells which window to take off the task bar once the entry is gone. It is made
    // before the guard below, because WinQuerySwitchEntry takes the same lock, which can't be
    // taken twice.
    SwitchEntry removed;
    if (uint32_t error = WinQuerySwitchEntry(handle, &removed))
        return error;
    {
        std::lock_guard guard(list().lock);
        list().entries.erase(handle);
    }
    showInTaskBar(removed, false);
    return 0;
}
