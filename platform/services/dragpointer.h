// What the user sees of a drag: the pointer with the dragged things hanging on it and a sign of
// what letting go would do. All of it is the pointer's picture, so no window comes between the
// pointer and the target, and nothing lags behind.
#pragma once
#include "platform/graphics/pictures/systempictures.h"
#include "platform/services/drag.h"
#include <map>
#include <span>

class DragPointer
{
public:
    // Looks at the images here only.
    explicit DragPointer(std::span<const DragImage> images);
    ~DragPointer();
    DragPointer(const DragPointer&) = delete;

    enum Sign { REFUSED, PLAIN, COPIES, LINKS };
    void show(Sign sign);

private:
    PointerHandle make(Sign sign) const;

    graphics::Artwork things;
    std::map<Sign, PointerHandle> made;
    const PointerHandle before;
};
