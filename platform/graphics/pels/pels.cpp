/*
 * Gathers rectangles and gives them out again. Once the list is full at 65536 or more, it is
 * folded into a bit mask over the box and emptied for later ones. Asking for all then folds in the
 * remainder, turns the bits back into rows and gives up the mask. Where the box is empty or too
 * large for a mask, the list just grows.
 */
#include "platform/graphics/pels/pels.h"
#include "platform/graphics/pels/area.h"
#include <algorithm>
#include <bit>

namespace graphics {

static constexpr int32_t bitsInWord = 64;

void Pels::makeRoom()
{
    constexpr size_t few = 64, many = 1 << 16;
    if (rows.size() >= many)
        keepInMask();
    else
        rows.reserve(std::max(few, 2 * rows.size()));
}

void Pels::keepInMask()
{
    constexpr int64_t largest = 1 << 30;
    if (mask.empty()) {
        const int64_t width = int64_t{box.right} - box.left, height = int64_t{box.top} - box.bottom;
        if (isEmpty(box) || width > largest / height)
            return;
        // A word more than a width of 128 needs; takeFromMask steps through the same number.
        wordsInRow = static_cast<size_t>(width / bitsInWord + 1);
        mask.resize(wordsInRow * static_cast<size_t>(height));
    }
    for (const PelRect& pels : rows)
        addToMask(pels);
    rows.clear();
}

void Pels::addToMask(const PelRect& pels)
{
    const PelRect r = intersect(pels, box);
    if (isEmpty(r))
        return;
    // The last pel is inclusive here. From 60 up to 70, the head covers bits 60 to 63 of the first
    // word and the tail bits 0 to 5 of the next.
    const auto first = static_cast<uint32_t>(r.left - box.left),
               last = static_cast<uint32_t>(r.right - box.left - 1);
    const uint64_t head = ~uint64_t{0} << first % bitsInWord,
                   tail = ~uint64_t{0} >> (bitsInWord - 1 - last % bitsInWord);
    for (int32_t y = r.bottom; y < r.top; ++y) {
        uint64_t* row = &mask[wordsInRow * static_cast<size_t>(y - box.bottom)];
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

// Each pel once, row by row.
void Pels::takeFromMask()
{
    keepInMask();
    const uint64_t* word = mask.data();
    for (int32_t y = box.bottom; y < box.top; ++y) {
        const size_t start = rows.size();
        // Adding the lowest set bit carries through its run of ones, so the AND clears just that
        // run: 01110110 becomes 01110000.
        for (int32_t x = box.left; x <= box.right; x += bitsInWord, ++word)
            for (uint64_t rest = *word; rest; rest &= rest + (rest & -rest)) {
                const int begin = std::countr_zero(rest), length = std::countr_one(rest >> begin);
                const int32_t left = x + begin;
                // A run that goes on in the next word is joined; the start keeps it from joining
                // the row below.
                if (rows.size() > start && rows.back().right == left)
                    rows.back().right += length;
                else
                    rows.push_back({left, y, left + length, y + 1});
            }
    }
    mask = {};
    isFromMask = true;
}

}
