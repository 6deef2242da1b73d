// Which page explains what in a program's windows: a resource, as the resource compiler makes it.
#pragma once
#include "platform/kernel/modules.h"
#include <vector>

class HelpTable
{
public:
    // What was loaded before stays when there is no such table, or a damaged one.
    bool load(ModuleHandle module, uint32_t id);

    // Of an item in a frame; 0: none.
    uint32_t pageFor(uint32_t frame, uint32_t item) const;
    uint32_t generalPage(uint32_t frame) const;

private:
    struct Item
    {
        uint16_t id, page;
    };
    struct Frame
    {
        uint16_t id = 0, generalPage = 0;
        std::vector<Item> items;
    };
    Frame find(uint32_t frame) const;

    std::vector<Frame> frames;
};
