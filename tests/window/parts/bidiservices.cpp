// Stands in for the services for text that runs from right to left. They note each attribute word
// with what it was set on, and show a text in capitals.
#include "platform/kernel/modules.h"
#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <cstring>
#include <map>

// Windows and spaces share this one table, so a window and a space with the same number share an
// entry. The map is never deleted and stays usable while other static objects are destroyed at
// exit.
static std::map<uint32_t, uint32_t>& attributes()
{
    static auto& attributes = *new std::map<uint32_t, uint32_t>;
    return attributes;
}

extern "C" {
uint32_t lastOptions;
uint32_t Win32QueryLangInfo(uint32_t window, uint32_t item, uint32_t, uint32_t)
{
    // A window without a word reads as 0, because [] adds a zero entry for it.
    return item == 32 ? attributes()[window] : 0;
}
uint32_t Win32SetLangInfo(uint32_t window, uint32_t item, uint32_t word, uint32_t mask,
                          uint32_t options, uint32_t)
{
    // Only a word with all three bits of 0xB0000000 set is kept, and without them: 0xB0000001 is
    // stored as 1. Another item, mask or word changes nothing, yet the caller gets 0 either way.
    if (item == 32 && mask == 0xF11333FF && (word & 0xB0000000) == 0xB0000000)
        attributes()[window] = word & ~0xB0000000, lastOptions = options;
    return 0;
}
uint32_t Gpi32QueryBidiAttr(uint32_t space) { return attributes()[space]; }
uint32_t Gpi32SetBidiAttr(uint32_t space, uint32_t word) { return attributes()[space] = word; }
}

// The layout object is just a copy of the locale's name, which transform compares; memory from
// strdup needs the free in destroy.
static void create(const char* locale, void** layout) { *layout = strdup(locale); }
static void destroy(void* layout) { free(layout); }
static void setValues(void*, const void*, uint32_t*) {}
static void transform(void* layout, const char* input, const uint32_t* length, char* output,
                      const uint32_t*, uint32_t*, void*, void*)
{
    const bool isHebrew = strcmp(static_cast<char*>(layout), "Iw_IL") == 0;
    // Writes exactly *length characters and adds no closing zero.
    std::transform(input, input + *length, output,
                   [=](char c) { return isHebrew ? toupper(c) : c; });
}

extern "C" const ModuleOrdinal moduleOrdinals[] = {{306, reinterpret_cast<void*>(create)},
                                                   {307, reinterpret_cast<void*>(destroy)},
                                                   {308, reinterpret_cast<void*>(transform)},
                                                   {310, reinterpret_cast<void*>(setValues)},
                                                   {0, nullptr}};
