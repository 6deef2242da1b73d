/*
 * Registers multimedia controls through entry points that are looked up by name in a library when
 * first needed.
 */
#include "immplat.h"
#include "idynlib.hpp"
#include "platform/media/multimediacontrols.h"

static const IDynamicLinkLibrary& mmControlsLibrary()
{
    // Not deleted, so the entry points kept below stay valid.
    static const IDynamicLinkLibrary& services = *new IDynamicLinkLibrary(MULTIMEDIA_CONTROLS);
    return services;
}

// Each use is a lambda of its own with its own static, so each name is looked up once.
#define ENTRY(library, name)                                                                       \
    [] {                                                                                           \
        static const auto entry = reinterpret_cast<decltype(&name)>(library().procAddress(#name)); \
        return entry;                                                                              \
    }()

bool mmRegisterCircularSlider() { return ENTRY(mmControlsLibrary, WinRegisterCircularSlider)(); }
bool mmRegisterSelectionSlider() { return ENTRY(mmControlsLibrary, WinRegisterSelectionSlider)(); }
bool mmRegisterGraphicButton() { return ENTRY(mmControlsLibrary, WinRegisterGraphicButton)(); }
