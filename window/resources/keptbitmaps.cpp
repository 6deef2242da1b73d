/*
 * Collects bitmap handles in a list that the window's slot owns, created on first need; a null
 * bitmap or a window without a slot changes nothing.
 */
#include "keptbitmaps.h"
#include "platform/window/windowclass.h"
#include <algorithm>

void keepWithWindow(const IWindowHandle& window, const IBitmapHandle& bitmap)
{
    using Bitmaps = std::vector<IBitmapHandle>;
    std::shared_ptr<void>* const kept = bitmap ? keptBy(window) : nullptr;
    if (!kept)
        return;
    if (!*kept)
        *kept = std::make_shared<Bitmaps>();
    auto& all = *static_cast<Bitmaps*>(kept->get());
    if (std::find(all.begin(), all.end(), bitmap) == all.end())
        all.push_back(bitmap);
}
