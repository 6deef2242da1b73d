#include "iiarrseq.hpp"
#include <utility>

unsigned IArrayRing::open(unsigned offset)
{
    if (offset < span - offset) {
        first = placeAt(size - 1);
        for (unsigned moved = 0; moved < offset; ++moved)
            moveSlot(placeAt(moved + 1), placeAt(moved));
    } else {
        for (unsigned moved = span; moved > offset; --moved)
            moveSlot(placeAt(moved - 1), placeAt(moved));
    }
    ++span;
    return placeAt(offset);
}

void IArrayRing::close(unsigned offset)
{
    if (offset < span - offset) {
        for (unsigned moved = offset; moved > 0; --moved)
            moveSlot(placeAt(moved - 1), placeAt(moved));
        first = placeAt(1);
    } else {
        for (unsigned moved = offset + 1; moved < span; ++moved)
            moveSlot(placeAt(moved), placeAt(moved - 1));
    }
    --span;
}

void ICircularArraySequenceImpl::removeAt(IArrayPosition position)
{
    destroySlot(position.index);
    close(offsetOf(position.index));
}

INumber ICircularArraySequenceImpl::removeAll(IElementFunction predicate)
{
    const unsigned before = span;
    unsigned seen = 0, kept = 0;
    auto keep = [&] {
        if (kept != seen)
            moveSlot(placeAt(seen), placeAt(kept));
        ++kept;
    };
    try {
        for (; seen < before; ++seen) {
            if (predicate(addressAt({placeAt(seen), true})))
                destroySlot(placeAt(seen));
            else
                keep();
        }
    } catch (...) {
        for (; seen < before; ++seen)
            keep();
        span = kept;
        throw;
    }
    span = kept;
    return before - kept;
}

void IGappedArraySequenceImpl::removeAt(IArrayPosition position)
{
    makeGap(position.index);
    --count;
    // Gaps lie only between elements.
    while (span && isGap(placeAt(span - 1)))
        destroySlot(placeAt(--span));
    while (span && isGap(first)) {
        destroySlot(first);
        first = placeAt(1);
        --span;
    }
}

void IGappedArraySequenceImpl::removeAll()
{
    count = 0;
    destroySlots();
}

bool IGappedArraySequenceImpl::settle(unsigned offset, int direction,
                                      IArrayPosition& position) const
{
    while (offset < span && isGap(placeAt(offset)))
        offset += direction;
    position = {offset < span ? placeAt(offset) : 0, offset < span};
    return position.valid;
}

bool IGappedArraySequenceImpl::isConsistent() const
{
    INumber found = 0;
    for (unsigned offset = 0; offset < span; ++offset)
        found += !isGap(placeAt(offset));
    return span <= size && found == count &&
           (!span || (!isGap(first) && !isGap(placeAt(span - 1))));
}
