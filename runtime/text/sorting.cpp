#include <stdint.h>
#include <stdlib.h>
#include <string.h>

// How elements are moved: as one word where they are one, else by pieces.
template <class Word>
struct WordElements
{
    typedef Word Loose __attribute__((aligned(1), may_alias));

    size_t size() const { return sizeof(Word); }
    void swap(char* one, char* other) const
    {
        Word kept = *reinterpret_cast<Loose*>(one);
        *reinterpret_cast<Loose*>(one) = *reinterpret_cast<Loose*>(other);
        *reinterpret_cast<Loose*>(other) = kept;
    }
    // Puts the last element first and moves the others up by one.
    void rotate(char* first, char* last) const
    {
        Word kept = *reinterpret_cast<Loose*>(last);
        for (; last != first; last -= sizeof(Word))
            *reinterpret_cast<Loose*>(last) = *reinterpret_cast<Loose*>(last - sizeof(Word));
        *reinterpret_cast<Loose*>(first) = kept;
    }
};

struct AnyElements
{
    static constexpr size_t PIECE = 64;

    size_t size() const { return bytes; }
    void swap(char* one, char* other) const
    {
        char kept[PIECE];
        for (size_t done = 0; done < bytes; done += PIECE) {
            size_t piece = bytes - done < PIECE ? bytes - done : PIECE;
            memcpy(kept, one + done, piece);
            memcpy(one + done, other + done, piece);
            memcpy(other + done, kept, piece);
        }
    }
    void rotate(char* first, char* last) const
    {
        for (; last != first; last -= bytes)
            swap(last, last - bytes);
    }

    size_t bytes;
};

template <class Elements>
class Sorter
{
public:
    Sorter(Elements elements, _compare_t compare)
        : elements(elements), compare(compare), size(elements.size())
    {}

    // The smaller part is sorted at once and the larger one next, so the stack stays low.
    void sort(char* first, size_t count)
    {
        while (count > FEW) {
            size_t lower = part(first, count);
            char* pivot = first + lower * size;
            size_t upper = count - lower - 1;
            if (lower < upper) {
                sort(first, lower);
                first = pivot + size;
                count = upper;
            } else {
                sort(pivot + size, upper);
                count = lower;
            }
        }
        sortFew(first, count);
    }

    bool isSorted(const char* first, size_t count) const
    {
        for (size_t i = 1; i < count; ++i, first += size)
            if (compare(first, first + size) > 0)
                return false;
        return true;
    }

private:
    enum : size_t { FEW = 8, BLOCK = 64 };

    void sortFew(char* first, size_t count)
    {
        for (size_t i = 1; i < count; ++i) {
            char* element = first + i * size;
            char* place = element;
            while (place != first && compare(place - size, element) > 0)
                place -= size;
            if (place != element)
                elements.rotate(place, element);
        }
    }

    char* someElement(char* first, size_t count)
    {
        random = (random * 211 + 1663) % 7875;
        return first + random * (count - 1) / 7875 * size;
    }

    // The middle one of three.
    char* choosePivot(char* first, size_t count)
    {
        char* one = someElement(first, count);
        char* two = someElement(first, count);
        char* three = someElement(first, count);
        if (compare(one, two) > 0) {
            char* kept = one;
            one = two;
            two = kept;
        }
        if (compare(two, three) <= 0)
            return two;
        return compare(one, three) > 0 ? one : three;
    }

    // Where elements of a block lie that belong to the other side.
    struct Misplaced
    {
        uint8_t offsets[BLOCK];
        size_t first = 0, count = 0;
    };

    // Answers how many elements are before the pivot in the end. Comparisons first note what is
    // misplaced and then it is exchanged: no branch depends on their outcome.
    size_t part(char* first, size_t count)
    {
        elements.swap(first, choosePivot(first, count));
        const char* pivot = first;
        char* low = first + size;          // below: belongs to the left
        char* high = first + count * size; // from here on: belongs to the right
        char *lowBase = low, *highBase = high;
        Misplaced left, right;
        while (low < high) {
            size_t unknown = (high - low) / size;
            size_t fromLeft = left.count ? 0 : right.count ? unknown : unknown - unknown / 2;
            size_t fromRight = right.count ? 0 : unknown - fromLeft;
            if (fromLeft) {
                left.first = 0;
                lowBase = low;
                if (fromLeft > BLOCK)
                    fromLeft = BLOCK;
                for (size_t i = 0; i < fromLeft; ++i, low += size) {
                    left.offsets[left.count] = i;
                    left.count += compare(low, pivot) >= 0;
                }
            }
            if (fromRight) {
                right.first = 0;
                highBase = high;
                if (fromRight > BLOCK)
                    fromRight = BLOCK;
                for (size_t i = 0; i < fromRight; ++i) {
                    high -= size;
                    right.offsets[right.count] = i + 1;
                    right.count += compare(high, pivot) <= 0;
                }
            }
            size_t pairs = left.count < right.count ? left.count : right.count;
            for (size_t i = 0; i < pairs; ++i)
                elements.swap(lowBase + left.offsets[left.first + i] * size,
                              highBase - right.offsets[right.first + i] * size);
            left.first += pairs;
            left.count -= pairs;
            right.first += pairs;
            right.count -= pairs;
        }
        // One side may still have some, next to the border or behind others that are in place.
        while (left.count) {
            low -= size;
            elements.swap(lowBase + left.offsets[left.first + --left.count] * size, low);
        }
        while (right.count) {
            elements.swap(highBase - right.offsets[right.first + --right.count] * size, low);
            low += size;
        }
        elements.swap(first, low - size);
        return (low - first) / size - 1;
    }

    const Elements elements;
    const _compare_t compare;
    const size_t size;
    size_t random = 0;
};

template <class Elements>
static void sort(void* first, size_t count, Elements elements, _compare_t compare)
{
    Sorter sorter(elements, compare);
    if (!sorter.isSorted(static_cast<char*>(first), count))
        sorter.sort(static_cast<char*>(first), count);
}

void qsort(void* first, size_t count, size_t size, _compare_t compare)
{
    if (count < 2 || !size)
        return;
    if (size == 4)
        sort(first, count, WordElements<uint32_t>(), compare);
    else if (size == 8)
        sort(first, count, WordElements<uint64_t>(), compare);
    else if (size == 16)
        sort(first, count, WordElements<unsigned __int128>(), compare);
    else
        sort(first, count, AnyElements{size}, compare);
}
