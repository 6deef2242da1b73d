/*
 * Forwards calls to functions of two platform modules that are loaded on first use. Each
 * forwarding function gets its entry point through ENTRY, which asks one of the two library
 * functions for the module and keeps the address for later calls.
 */
#include "mediamodules.h"
#include "idynlib.hpp"
#include "platform/media/mediaservices.h"
#include "platform/media/multimediacontrols.h"

static const IDynamicLinkLibrary& mmMediaControlLibrary()
{
    // Never deleted, so the module stays loaded and the addresses kept by ENTRY stay good. If
    // loading throws, the static remains uninitialized and the next call tries again.
    static const IDynamicLinkLibrary& services = *new IDynamicLinkLibrary(MEDIA_SERVICES);
    return services;
}
static const IDynamicLinkLibrary& mmControlsLibrary()
{
    static const IDynamicLinkLibrary& services = *new IDynamicLinkLibrary(MULTIMEDIA_CONTROLS);
    return services;
}

// Each use is a lambda of its own and so has its own static pointer. The name serves twice:
// decltype takes the function's type from its declaration without calling it, and #name is the
// text looked up in the module.
#define ENTRY(library, name)                                                                       \
    [] {                                                                                           \
        static const auto entry = reinterpret_cast<decltype(&name)>(library().procAddress(#name)); \
        return entry;                                                                              \
    }()

unsigned long mmSendCommand(unsigned short deviceId, unsigned short command, unsigned long flags,
                            void* block, unsigned short userWord)
{
    return ENTRY(mmMediaControlLibrary, mciSendCommand)(
        deviceId, command, static_cast<std::uint32_t>(flags), block, userWord);
}
unsigned long mmSendString(const char* text, char* buffer, unsigned short size,
                           unsigned long window, unsigned short userWord)
{
    return ENTRY(mmMediaControlLibrary, mciSendString)(text, buffer, size,
                                                       static_cast<WindowHandle>(window), userWord);
}
unsigned long mmGetErrorString(unsigned long error, char* buffer, unsigned short size)
{
    return ENTRY(mmMediaControlLibrary, mciGetErrorString)(static_cast<std::uint32_t>(error),
                                                           buffer, size);
}

bool mmRegisterCircularSlider() { return ENTRY(mmControlsLibrary, WinRegisterCircularSlider)(); }
bool mmRegisterSelectionSlider() { return ENTRY(mmControlsLibrary, WinRegisterSelectionSlider)(); }
bool mmRegisterGraphicButton() { return ENTRY(mmControlsLibrary, WinRegisterGraphicButton)(); }
