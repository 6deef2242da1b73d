#include "platform/help/helptable.h"
#include <string.h>

// Its items follow, each with its page.
struct HelpTable::Frame
{
    uint16_t id, generalPage, itemCount;
    const char* items;
};

bool HelpTable::load(ModuleHandle module, uint32_t id)
{
    table = findResource(module, RESOURCE_HELP_TABLE, id);
    return table;
}

static uint16_t number(const char* from)
{
    uint16_t value;
    memcpy(&value, from, sizeof value);
    return value;
}

HelpTable::Frame HelpTable::find(uint32_t wanted) const
{
    if (!table)
        return {};
    const auto* at = static_cast<const char*>(table->data);
    uint16_t left = number(at);
    for (at += 2; left; --left) {
        const Frame frame{number(at), number(at + 2), number(at + 4), at + 6};
        if (frame.id == wanted)
            return frame;
        at += 6 + 4 * frame.itemCount;
    }
    return {};
}

uint32_t HelpTable::generalPage(uint32_t frame) const { return find(frame).generalPage; }

uint32_t HelpTable::pageFor(uint32_t frame, uint32_t item) const
{
    const Frame found = find(frame);
    for (uint16_t i = 0; i < found.itemCount; ++i)
        if (number(found.items + 4 * i) == item)
            return number(found.items + 4 * i + 2);
    return 0;
}
