// Names that stand for numbers: clipboard formats and device aliases.
#include "platform/graphics/errors.h"
#include "platform/kernel/textbuffer.h"
#include "platform/window/window.h"
#include <algorithm>
#include <map>
#include <mutex>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <string>

enum : uint32_t { SYSTEM_TABLE = 1, FIRST_ATOM = 0xC000, LAST_ATOM = 0xFFFF, LAST_NUMBER = 6 };

namespace {

struct Atom
{
    std::string name;
    uint32_t uses;
};

struct AtomTable
{
    std::mutex lock;
    std::map<uint32_t, Atom> atoms;

    auto find(const char* name)
    {
        return std::find_if(atoms.begin(), atoms.end(),
                            [=](const auto& entry) { return entry.second.name == name; });
    }
};

}

static AtomTable& table()
{
    static AtomTable& only = *new AtomTable;
    return only;
}

// "#1" to "#6" are the atoms 1 to 6, in no need of being added. 0 for another name.
static uint32_t numberAtom(const char* name)
{
    if (name[0] != '#' || strlen(name) != 2)
        return 0;
    const uint32_t number = name[1] - '0';
    return number >= 1 && number <= LAST_NUMBER ? number : 0;
}

uint32_t WinQuerySystemAtomTable() { return SYSTEM_TABLE; }

uint32_t WinFindAtom(uint32_t, const char* name)
{
    if (!name || !*name)
        return fail(WINERR_INVALID_PARAMETER);
    if (uint32_t number = numberAtom(name))
        return number;
    std::lock_guard guard(table().lock);
    auto found = table().find(name);
    return found == table().atoms.end() ? fail(WINERR_NOT_FOUND) : found->first;
}

uint32_t WinAddAtom(uint32_t, const char* name)
{
    if (!name || !*name)
        return fail(WINERR_INVALID_PARAMETER);
    if (uint32_t number = numberAtom(name))
        return number;
    std::lock_guard guard(table().lock);
    auto found = table().find(name);
    if (found != table().atoms.end()) {
        ++found->second.uses;
        return found->first;
    }
    uint32_t atom = FIRST_ATOM;
    for (const auto& [used, entry] : table().atoms)
        if (used == atom)
            ++atom;
    if (atom > LAST_ATOM)
        return fail(WINERR_SYSTEM_LIMIT);
    table().atoms[atom] = {name, 1};
    return atom;
}

uint32_t WinDeleteAtom(uint32_t, uint32_t atom)
{
    if (atom >= 1 && atom <= LAST_NUMBER)
        return 0;
    std::lock_guard guard(table().lock);
    auto found = table().atoms.find(atom);
    if (found == table().atoms.end()) {
        fail(WINERR_NOT_FOUND);
        return atom;
    }
    if (--found->second.uses == 0)
        table().atoms.erase(found);
    return 0;
}

uint32_t WinQueryAtomName(uint32_t, uint32_t atom, char* buffer, uint32_t size)
{
    if (!buffer || !size)
        return fail(WINERR_INVALID_PARAMETER);
    char number[3];
    const char* name = nullptr;
    std::lock_guard guard(table().lock);
    if (atom >= 1 && atom <= LAST_NUMBER) {
        snprintf(number, sizeof number, "#%u", atom);
        name = number;
    } else if (auto found = table().atoms.find(atom); found != table().atoms.end()) {
        name = found->second.name.c_str();
    }
    if (!name)
        return fail(WINERR_NOT_FOUND);
    return static_cast<uint32_t>(copyText(name, buffer, size));
}
