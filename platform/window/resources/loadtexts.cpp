// Texts from resources.
#include "platform/graphics/fonts/characters.h"
#include "platform/window/errors.h"
#include "platform/window/resources.h"
#include <algorithm>
#include <string.h>

static int32_t loadText(ModuleHandle module, ResourceKind kind, uint32_t id, int32_t size,
                        char* buffer)
{
    if (!buffer || size <= 0)
        return fail(WINERR_INVALID_PARAMETER);
    buffer[0] = 0;
    const Resource* found = findResource(module, kind, id);
    if (!found)
        return fail(WINERR_RESOURCE_NOT_FOUND);
    const std::string text =
        graphics::inProcessCodePage({static_cast<const char*>(found->data), found->size});
    // Callers see by the length that it was cut, so it may end within a character.
    const size_t length = std::min(text.size(), static_cast<size_t>(size) - 1);
    memcpy(buffer, text.data(), length);
    buffer[length] = 0;
    return static_cast<int32_t>(length);
}

int32_t WinLoadString(AnchorBlock, ModuleHandle module, uint32_t id, int32_t size, char* buffer)
{
    return loadText(module, RESOURCE_STRING, id, size, buffer);
}

int32_t WinLoadMessage(AnchorBlock, ModuleHandle module, uint32_t id, int32_t size, char* buffer)
{
    return loadText(module, RESOURCE_MESSAGE, id, size, buffer);
}
