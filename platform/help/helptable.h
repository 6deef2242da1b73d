// Which page explains what in a program's windows: a resource, as the resource compiler makes it.
#pragma once
#include "platform/kernel/modules.h"

class HelpTable
{
public:
    bool load(ModuleHandle module, uint32_t id);
    explicit operator bool() const { return table; }

    // Of an item in a frame; 0: none.
    uint32_t pageFor(uint32_t frame, uint32_t item) const;
    uint32_t generalPage(uint32_t frame) const;

private:
    struct Frame;
    Frame find(uint32_t frame) const;

    const Resource* table = nullptr;
};
