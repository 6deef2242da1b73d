// What a frame window keeps.
#pragma once
#include "iframe.hpp"
#include "platform/window/frames.h"
#include <map>

// Posted by a frame to itself: its own window is to be destroyed.
constexpr unsigned long destroyFrame = 0xFFF6;

struct IFrameWindowData
{
    enum Flag : std::uint32_t {
        destroysOnClose = 0x1,
        modal = 0x4,
        formatPending = 0x8,
        dialogFrame = 0x10,    // its controls are its children
        closeProcessed = 0x40, // the program's handlers were asked
        destructionPosted = 0x80,
        closeTold = 0x100, // to observers and the client
        deleteAfterModalLoop = 0x400
    };

    static IFrameWindowData& of(const IFrameWindow& frame) { return *frame.frameData; }

    ~IFrameWindowData()
    {
        if (extensions)
            for (IFrameExtension* extension : *extensions)
                delete extension;
    }
    bool has(std::uint32_t flag) const { return flags & flag; }
    void set(std::uint32_t flag, bool on = true) { flags = on ? flags | flag : flags & ~flag; }

    std::uint32_t flags = destroysOnClose;
    std::unique_ptr<IFrameExtensionList> extensions;
    unsigned long result = 0;
    ISize givenSize; // by the system, until the frame shows
    IPointerHandle icon, mousePointer;
    std::vector<IToolBar*> toolBars;                                  // not the frame's own
    void (*applyBidiToToolBars)(const IFrameWindow& frame) = nullptr; // comes with the first
    std::map<unsigned long, unsigned long> keyedValues;               // of menu items, by item
    bool ignoresNextBidiChange = false;
};
