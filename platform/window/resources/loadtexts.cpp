// Texts from resources.
#include "platform/graphics/errors.h"
#include "platform/kernel/characters.h"
#include "platform/kernel/textbuffer.h"
#include "platform/window/resources.h"

static int32_t loadText(ModuleHandle module, ResourceKind kind, uint32_t id, int32_t size,
                        char* buffer)
{
    // Checked first, because the next step writes a byte and the size is later cast to an unsigned
    // type.
    if (!buffer || size <= 0)
        return fail(WINERR_INVALID_PARAMETER);
    // A caller that ignores the answer finds an empty text, not old contents, when the resource is
    // missing.
    buffer[0] = 0;
    const Resource* found = neededResource(module, kind, id);
    if (!found)
        return 0;
    // Converted before it is cut, so the size limits the bytes of the converted text, not those in
    // the resource.
    const std::string text =
        inProcessCodePage({static_cast<const char*>(found->data), found->size});
    // Callers see by the length that it was cut, so it may end within a character.
    return static_cast<int32_t>(copyText(text, buffer, static_cast<size_t>(size)));
}

int32_t WinLoadString(AnchorBlock, ModuleHandle module, uint32_t id, int32_t size, char* buffer)
{
    return loadText(module, RESOURCE_STRING, id, size, buffer);
}

int32_t WinLoadMessage(AnchorBlock, ModuleHandle module, uint32_t id, int32_t size, char* buffer)
{
    return loadText(module, RESOURCE_MESSAGE, id, size, buffer);
}
