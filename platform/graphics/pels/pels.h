// The pels of a shape. All that it does, painting, measuring, hit testing and becoming a region,
// starts from the same ones.
#pragma once
#include "platform/graphics/records.h"
#include <span>
#include <stddef.h>
#include <vector>

namespace graphics {

class Pels
{
public:
    Pels() = default;
    explicit Pels(const PelRect& box) : box(box) {}

    // Forgets all. The next ones lie in the box.
    void begin(const PelRect& newBox)
    {
        box = newBox;
        rows.clear();
        mask.clear();
        isFromMask = false;
    }
    void add(const PelRect& pels)
    {
        if (rows.size() == rows.capacity())
            makeRoom();
        rows.push_back(pels);
    }
    std::span<const PelRect> all()
    {
        if (!mask.empty())
            takeFromMask();
        return rows;
    }
    // Whether a pel may lie in several of the rectangles.
    bool mayOverlap() const { return rows.size() > 1 && !isFromMask; }

private:
    void makeRoom();
    void keepInMask();
    void addToMask(const PelRect& pels);
    void takeFromMask();

    PelRect box{};
    std::vector<PelRect> rows;
    // Shapes that cross themselves much cover the same pels again and again: many rectangles become
    // a bit for each pel of the box.
    std::vector<uint64_t> mask;
    size_t wordsInRow = 0;
    bool isFromMask = false;
};

}
