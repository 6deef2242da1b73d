/*
 * Collects rectangles of pels in a bitmap and gives them back as rectangles that do not overlap.
 * Adding only sets bits, so pels that are covered twice count once. Both directions rely on one
 * layout: rows from the bottom up, with the lowest bit of a row's first word at the box's left
 * side.
 */
#include "platform/graphics/shapes/pelmask.h"
#include "platform/graphics/pels/area.h"
#include <algorithm>
#include <bit>

namespace graphics {

PelMask::PelMask(const PelRect& box)
    : box(box), wordsInRow(static_cast<size_t>(box.right - box.left) / bitsInWord + 1),
      words(wordsInRow * static_cast<size_t>(box.top - box.bottom))
{}

void PelMask::add(const PelRect& pels)
{
    const PelRect r = intersect(pels, box);
    if (isEmpty(r))
        return;
    const auto first = static_cast<uint32_t>(r.left - box.left),
               last = static_cast<uint32_t>(r.right - box.left - 1);
    // For pels 3 to 6 of one word, head has the bits from 3 up and tail those up to 6, so both
    // together leave just the four.
    const uint64_t head = ~uint64_t{0} << first % bitsInWord,
                   tail = ~uint64_t{0} >> (bitsInWord - 1 - last % bitsInWord);
    for (int32_t y = r.bottom; y < r.top; ++y) {
        uint64_t* row = &words[wordsInRow * static_cast<size_t>(y - box.bottom)];
        uint64_t* word = row + first / bitsInWord;
        uint64_t* const end = row + last / bitsInWord;
        if (word == end) {
            *word |= head & tail;
            continue;
        }
        *word++ |= head;
        std::fill(word, end, ~uint64_t{0});
        *end |= tail;
    }
}

void PelMask::addTo(Pels& pels) const
{
    const uint64_t* word = words.data();
    for (int32_t y = box.bottom; y < box.top; ++y) {
        // Runs are joined over the end of a word, but not with the row before.
        const size_t start = pels.size();
        // Takes in box.right because each row has one word more than its full ones.
        for (int32_t x = box.left; x <= box.right; x += bitsInWord, ++word)
            for (uint64_t rest = *word; rest; rest &= rest + (rest & -rest)) {
                const int begin = std::countr_zero(rest), length = std::countr_one(rest >> begin);
                const int32_t left = x + begin;
                if (pels.size() > start && pels.back().right == left)
                    pels.back().right += length;
                else
                    pels.push_back({left, y, left + length, y + 1});
            }
    }
}

}
