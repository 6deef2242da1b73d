// Accelerator tables, and what they make of keys.
#include "platform/window/accelerators.h"
#include "platform/graphics/errors.h"
#include "platform/graphics/letters.h"
#include "platform/window/core/core.h"
#include "platform/window/frames.h"
#include "platform/window/menus.h"
#include <algorithm>
#include <map>
#include <string.h>

namespace {

struct Table
{
    uint16_t codePage;
    std::vector<Accelerator> entries;
};

// Taken for a moment, also under the core's lock.
constinit std::mutex tablesMutex;
std::map<AccelTableHandle, std::shared_ptr<const Table>>& tables()
{
    static auto& only = *new std::map<AccelTableHandle, std::shared_ptr<const Table>>;
    return only;
}

AccelTableHandle enterTable(Table table)
{
    static AccelTableHandle last = 0;
    auto entered = std::make_shared<const Table>(std::move(table));
    std::lock_guard guard(tablesMutex);
    tables()[++last] = std::move(entered);
    return last;
}

// Null for a dead one.
std::shared_ptr<const Table> findTable(AccelTableHandle handle)
{
    std::lock_guard guard(tablesMutex);
    auto found = tables().find(handle);
    return found == tables().end() ? nullptr : found->second;
}

// The keys that every queue has until a program sets others.
AccelTableHandle systemKeys()
{
    constexpr uint16_t F1 = VK_F1, F4 = VK_F1 + 3;
    static const AccelTableHandle only =
        enterTable({0,
                    {{AF_VIRTUALKEY | AF_HELP, F1, 0},
                     {AF_VIRTUALKEY | AF_ALT | AF_SYSCOMMAND, F4, SC_CLOSE},
                     {AF_VIRTUALKEY | AF_ALT | AF_SYSCOMMAND, VK_SPACE, SC_SYSMENU}}});
    return only;
}

AccelTableHandle tableInForce(WindowHandle window)
{
    if (!window)
        return ownQueue ? ownQueue->accelerators.value_or(systemKeys()) : 0;
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    return target ? target->accelerators : 0;
}

// ---- Matching

// By the bytes that a key holds, first one low.
char32_t characterOfBytes(uint16_t key)
{
    const char bytes[] = {static_cast<char>(key), static_cast<char>(key >> 8)};
    std::string_view text(bytes, bytes[1] ? 2 : 1);
    return takeCharacter(text);
}

char32_t characterIn(const Accelerator& entry)
{
    const char32_t codePoint = codePointIn(entry);
    return codePoint ? codePoint : characterOfBytes(entry.key);
}

// With Ctrl or Alt, a capital letter means the same key as its small one, unless the table has
// both.
bool needsShift(const Accelerator& entry, const Table& table)
{
    const char32_t letter = characterIn(entry), small = graphics::lowerCase(letter);
    if (entry.flags & AF_SHIFT || letter == small)
        return entry.flags & AF_SHIFT;
    constexpr uint16_t strokeFlags = AF_CHAR | AF_SHIFT | AF_CONTROL | AF_ALT;
    return !(entry.flags & (AF_CONTROL | AF_ALT)) ||
           std::ranges::any_of(table.entries, [&](const Accelerator& other) {
               return !((other.flags ^ entry.flags) & strokeFlags) && characterIn(other) == small;
           });
}

// The shift key alone tells capital letters from small ones, so that caps lock changes nothing. Of
// other characters, as "?", it is a part.
bool isCharacter(const Accelerator& entry, const Table& table, char32_t typed, uint16_t modifiers)
{
    const char32_t character = characterIn(entry);
    const bool hasShift = modifiers & KEY_SHIFT;
    if (graphics::hasCase(character))
        return graphics::lowerCase(character) == graphics::lowerCase(typed) &&
               needsShift(entry, table) == hasShift;
    return character == typed && (!(entry.flags & AF_SHIFT) || hasShift);
}

bool matches(const Accelerator& entry, const Table& table, const QueueMessage& key, char32_t typed)
{
    const uint16_t flags = lowHalf(key.p1);
    const bool isLone = flags & KEY_UP && flags & KEY_LONE;
    const auto sameModifiers = [&](uint16_t which) {
        return entry.flags & AF_LONEKEY || (entry.flags & which) == (flags & which);
    };
    if (entry.flags & AF_LONEKEY ? !isLone : flags & KEY_UP)
        return false;
    if (entry.flags & AF_CHAR)
        return sameModifiers(KEY_CTRL | KEY_ALT) && isCharacter(entry, table, typed, flags);
    const bool isKey = entry.flags & AF_VIRTUALKEY
                           ? entry.key && virtualKeyOf(key.p1, key.p2) == entry.key
                           : (key.p1 >> 24 & 0xFF) == entry.key;
    return isKey && sameModifiers(KEY_SHIFT | KEY_CTRL | KEY_ALT);
}
static_assert(int{AF_SHIFT} == KEY_SHIFT && int{AF_CONTROL} == KEY_CTRL && int{AF_ALT} == KEY_ALT);

// The command's item in a menu of the frame is greyed, or all of its menu.
bool isDisabled(const Accelerator& entry, WindowHandle window)
{
    const FramePart part = entry.flags & AF_SYSCOMMAND ? FID_SYSMENU : FID_MENU;
    const WindowHandle menu = WinWindowFromID(frameOf(window), part);
    return !(entry.flags & AF_HELP) && isItemDisabled(menu, entry.command);
}

// By the thread's keys: the active window. The system's own dialogs, whose buttons have numbers
// like the program's commands, name another one.
WindowHandle commandedWindow()
{
    constexpr int deepest = 100; // two help windows may name each other
    WindowHandle window = WinQueryActiveWindow(WINDOW_DESKTOP);
    for (int depth = 0; depth < deepest; ++depth) {
        const auto named = static_cast<WindowHandle>(WinSendMsg(window, WM_QUERYCOMMANDED, 0, 0));
        if (named == window)
            break;
        window = named;
    }
    return window;
}

bool translate(WindowHandle window, QueueMessage& message)
{
    const std::shared_ptr<const Table> table = findTable(tableInForce(window));
    if (!table)
        return false;
    const auto find = [&](char32_t typed) {
        return std::ranges::find_if(table->entries, [&](const Accelerator& entry) {
            return matches(entry, *table, message, typed);
        });
    };
    const char32_t character = characterOf(message.p2), shortcut = shortcutCharacterOf(message.p1);
    auto hit = find(character ? character : characterOfBytes(lowHalf(message.p2)));
    if (hit == table->entries.end() && shortcut)
        hit = find(shortcut);
    if (hit == table->entries.end())
        return false;

    const uint32_t command = hit->flags & AF_HELP         ? WM_HELP
                             : hit->flags & AF_SYSCOMMAND ? WM_SYSCOMMAND
                                                          : WM_COMMAND;
    if (command != WM_HELP) // which is about the window with the focus
        message.window = window                  ? window
                         : command == WM_COMMAND ? commandedWindow()
                                                 : WinQueryActiveWindow(WINDOW_DESKTOP);
    message.id = isDisabled(*hit, message.window) ? uint32_t{WM_NULL} : command;
    message.p1 = hit->command;
    message.p2 = halves(SOURCE_ACCELERATOR, 0);
    return true;
}

}

[[gnu::constructor]] static void offerTranslation() { setKeyTranslator(translate); }

AccelTableHandle WinCreateAccelTable(AnchorBlock, const AcceleratorTable* table)
{
    if (!table)
        return fail(WINERR_INVALID_PARAMETER);
    const Accelerator* entries = table->entries();
    return enterTable({table->codePage, {entries, entries + table->count}});
}

AccelTableHandle WinLoadAccelTable(AnchorBlock anchor, ModuleHandle module, uint32_t id)
{
    const Resource* found = neededResource(module, RESOURCE_ACCELERATORS, id);
    if (!found)
        return 0;
    const auto* table = static_cast<const AcceleratorTable*>(found->data);
    if (found->size < sizeof *table ||
        found->size < sizeof *table + table->count * sizeof(Accelerator))
        return fail(WINERR_RESOURCE_DAMAGED);
    return WinCreateAccelTable(anchor, table);
}

uint32_t WinCopyAccelTable(AccelTableHandle handle, AcceleratorTable* buffer, uint32_t size)
{
    const std::shared_ptr<const Table> table = findTable(handle);
    if (!table)
        return fail(WINERR_NOT_FOUND);
    const size_t entriesSize = table->entries.size() * sizeof(Accelerator);
    const auto needed = static_cast<uint32_t>(sizeof *buffer + entriesSize);
    if (!buffer)
        return needed;
    if (size < sizeof *buffer)
        return fail(WINERR_INVALID_PARAMETER);
    const size_t fitting =
        std::min<size_t>(table->entries.size(), (size - sizeof *buffer) / sizeof(Accelerator));
    *buffer = {static_cast<uint16_t>(fitting), table->codePage};
    std::copy_n(table->entries.begin(), fitting, reinterpret_cast<Accelerator*>(buffer + 1));
    return static_cast<uint32_t>(sizeof *buffer + fitting * sizeof(Accelerator));
}

bool WinDestroyAccelTable(AccelTableHandle table)
{
    if (table == systemKeys())
        return true; // other threads use it
    std::lock_guard guard(tablesMutex);
    return tables().erase(table) || fail(WINERR_NOT_FOUND);
}

bool WinSetAccelTable(AnchorBlock, AccelTableHandle table, WindowHandle window)
{
    if (table && !findTable(table))
        return fail(WINERR_NOT_FOUND);
    if (!window) {
        if (!ownQueue)
            return fail(WINERR_NO_QUEUE);
        ownQueue->accelerators = table;
        return true;
    }
    CoreLock lock(coreMutex);
    Window* target = findWindow(window);
    if (!target)
        return fail(WINERR_INVALID_WINDOW);
    target->accelerators = table;
    return true;
}

AccelTableHandle WinQueryAccelTable(AnchorBlock, WindowHandle window)
{
    const AccelTableHandle table = tableInForce(window);
    return findTable(table) ? table : 0;
}
