// The pels of shapes that lie over each other, as a bit for each.
#pragma once
#include "platform/graphics/pels/outline.h"

namespace graphics {

class PelMask
{
public:
    explicit PelMask(const PelRect& box);
    // What lies in the box.
    void add(const PelRect& pels);
    // Each pel once, row by row.
    void addTo(Pels& pels) const;

private:
    static constexpr int32_t bitsInWord = 64;

    const PelRect box;
    const size_t wordsInRow;
    std::vector<uint64_t> words;
};

}
