/*
 * Reads a help table from a resource and looks up pages in it. The resource holds 16-bit numbers:
 * how many frames, then for each its id, general page and number of items, followed by pairs of
 * item and page.
 */
#include "platform/help/helptable.h"
#include "platform/graphics/errors.h"
#include "platform/window/resources/resourcereader.h"
#include <algorithm>

bool HelpTable::load(ModuleHandle module, uint32_t id)
{
    const Resource* const resource = neededResource(module, RESOURCE_HELP_TABLE, id);
    if (!resource)
        return false;
    ResourceReader reader(*resource);
    std::vector<Frame> found;
    for (uint32_t left = reader.take16(); left && !reader.isDamaged(); --left) {
        // Braces evaluate their parts from left to right, so the reads follow the resource's
        // order.
        Frame frame{reader.take16(), reader.take16(), {}};
        for (uint32_t items = reader.take16(); items && !reader.isDamaged(); --items)
            frame.items.push_back({reader.take16(), reader.take16()});
        found.push_back(std::move(frame));
    }
    if (reader.isDamaged())
        return fail(WINERR_RESOURCE_DAMAGED);
    frames = std::move(found);
    return true;
}

HelpTable::Frame HelpTable::find(uint32_t frame) const
{
    const auto found = std::ranges::find(frames, frame, &Frame::id);
    // An unknown frame becomes an empty one, which makes both lookups answer 0.
    return found == frames.end() ? Frame() : *found;
}

uint32_t HelpTable::generalPage(uint32_t frame) const { return find(frame).generalPage; }

uint32_t HelpTable::pageFor(uint32_t frame, uint32_t item) const
{
    const Frame found = find(frame);
    const auto place = std::ranges::find(found.items, item, &Item::id);
    return place == found.items.end() ? 0 : place->page;
}
